#include "forms/gains/gains_information.h"

#include <algorithm>
#include <utility>

#include "engine/client/current_client.h"
#include "forms/gains/gains_boxes.h"
#include "rules/gains/gains_years.h"
#include "store/capital_assets.h"

namespace quay::forms::gains {
namespace {

PersonalTax::Data::CapitalAssetsYearDataData entered_for_year() {
  using namespace PersonalTax::Data;
  return data_of<CapitalAssetsYearDataDA>(current_client().int_ref(), current_client().tax_year);
}

}  // namespace

void add_paragraph(Lines& lines, const Lines& paragraph, const std::string& heading) {
  if (paragraph.empty()) return;
  if (!lines.empty()) lines.emplace_back();
  if (!heading.empty()) lines.push_back(heading);
  lines.insert(lines.end(), paragraph.begin(), paragraph.end());
}

Lines notes_of_year() {
  const auto entered = entered_for_year();
  return entered.get_AddInfoYN() ? Lines{entered.get_AdditionalInfo()} : Lines();
}

Lines trusts_of_gains() {
  const auto entered = entered_for_year();
  if (!entered.get_AttribGains()) return {};
  const bool is_abroad = entered.get_AttributedFromAbroad();
  if (current_client().tax_year < kFirstYearOfSettlorsGainsApart) {
    return {is_abroad ? "Attributed Gains from non UK resident trusts" : "Attributed Gains from UK resident trusts",
            entered.get_UKTrustName()};
  }
  return {is_abroad ? "Attributed gains from non-resident trusts liable as beneficiary"
                    : "Attributed gains from settlor interested trusts where personal losses cannot be set off",
          entered.get_UKTrustName()};
}

void print_information(ReturnPrint& print, int page, ReturnPage boxes, Lines lines) {
  lines = wrapped(information_lines(std::move(lines), {{kCapitalGainsNotes}}), kWidestBox);
  auto next = lines.begin();
  do {
    Form form = print.form();
    const auto end = next + std::min<std::ptrdiff_t>(form[boxes].room(kInformation), lines.end() - next);
    put_information(form[boxes], kInformation, {next, end}, "Capital Gains Additional Information");
    print.print(form, page, page);
    next = end;
  } while (next != lines.end());
}

}  // namespace quay::forms::gains
