#include "forms/gains/disposal_details.h"

#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/gains/disposal_table.h"
#include "forms/gains/gains_boxes.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"

namespace quay::forms::gains {
namespace {

namespace details = disposal_details;

// Gains first, then losses.
std::vector<Record> details_of(details::Kind kind) {
  std::vector<Record> found;
  walk_return_records(details::layout(), current_client().client_id, details::kRecord,
                      [&](const Key& key, const Record& disposal) {
                        if (key[2] == kind || key[2] == kind + details::kAddedForLoss) found.push_back(disposal);
                        return true;
                      });
  return found;
}

// Empty when there is nothing to tell.
std::string FormatValuationText(const Record& disposal) {
  const mm_buffer amount = disposal.money(details::kValuation);
  const CalendarDate day = int_to_date(disposal.date(details::kValuedOn));
  if (day.year == 0 && !is_positive(amount)) return {};
  const std::string when = day.year == 0 ? "" : strprintf("on %d/%d/%d ", day.day, day.month, day.year);
  return strprintf("The valuation, £%.2f took place ", amount.amount) + when + "because " +
         disposal.text(details::kReasonForValuation);
}

std::string on_one_line(const std::string& text, std::string_view between_lines = " ") {
  return replace_all(replace_all(text, "\r", ""), "\n", between_lines);
}

std::string client_note_of(const Record& disposal) {
  const std::int32_t note = disposal.integer(details::kClientNote);
  const auto& load = suite().load_client_note;
  return note > 0 && load ? load(note).value_or("") : "";
}

std::string text_of_shares(const Record& disposal) {
  const std::string remark = disposal.text(details::kRemarkOnShares);
  const std::string company = disposal.text(details::kAsset) + (remark.empty() ? "" : " (" + remark + ")");
  const std::int32_t count = disposal.integer(details::kShareCount);
  const std::string shares =
      joined_texts({count > 0 ? std::to_string(count) : "", disposal.text(details::kShareClass)}, " ");
  const std::string sale = shares.empty() ? company : shares + " shares were sold in " + company;
  return on_one_line(joined_texts({sale, client_note_of(disposal)}, ". "));
}

std::string address_of(const Record& disposal) {
  const std::string postcode = disposal.text(details::kPostcode);
  if (postcode.empty()) return on_one_line(disposal.text(details::kAddress), ", ");
  std::string address;
  for (const TextField line : details::kAddressLines) address = joined_texts({address, disposal.text(line)}, ", ");
  return joined_texts({address, postcode}, ", ");
}

void describe_shares(Boxes& boxes, int entry, const Record& disposal, Lines& too_long) {
  if (boxes.try_text(entry, text_of_shares(disposal))) return;
  const std::string number = std::to_string(too_long.size() + 1);
  too_long.push_back("Note " + number + ": " + text_of_shares(disposal));
  boxes.text(entry, "See additional information - Note " + number);
}

void describe_asset(Boxes& boxes, int entry, const Record& disposal) {
  const std::string reliefs = disposal.text(details::kReliefs);
  boxes.text(entry, joined_texts({on_one_line(disposal.text(details::kAsset)),
                                  reliefs.empty() ? "" : "Additional Information - " + reliefs,
                                  on_one_line(disposal.text(details::kFurtherDescription))},
                                 "\n"));
}

void write_particulars(Boxes& boxes, int first, const Record& disposal) {
  boxes.text(first + kAddress, address_of(disposal));
  boxes.text(first + kConnection, disposal.text(details::kConnection));
  if (!disposal.yes(details::kIsValued)) return;
  if (disposal.yes(details::kValuationWasChecked)) return boxes.tick(first + kValuationChecked);
  boxes.text(first + kValuation, FormatValuationText(disposal));
}

void print_details(ReturnPrint& print, int number, ReturnPage page, details::Kind kind, Lines& too_long) {
  const std::vector<Record> disposals = details_of(kind);
  auto next = disposals.begin();
  do {
    Form form = print.form();
    for (int first = 0; first <= kDetailsBoxes && next != disposals.end(); first += kDetailsBoxes, ++next) {
      kind == details::kUnlistedShares ? describe_shares(form[page], first + kDescription, *next, too_long)
                                       : describe_asset(form[page], first + kDescription, *next);
      write_particulars(form[page], first, *next);
    }
    print.print(form, number, number);
  } while (next != disposals.end());
}

}  // namespace

Lines print_details_pages(ReturnPrint& print) {
  Lines too_long;
  print_details(print, 4, ReturnPage::CapitalGains2000_4, details::kUnlistedShares, too_long);
  print_details(print, 5, ReturnPage::CapitalGains2000_5, details::kLand, too_long);
  print_details(print, 6, ReturnPage::CapitalGains2000_6, details::kOtherAsset, too_long);
  return too_long;
}

Lines valuations_of_listed_shares() {
  Lines lines;
  for (const Record& disposal : details_of(details::kValuedListedShares)) {
    const std::string asset = TruncateWithEllipsis(disposal.text(details::kAsset), 70);
    const std::string valuation = FormatValuationText(disposal);
    if (disposal.yes(details::kValuationWasChecked)) {
      add_paragraph(lines, {asset + " - CG34 has been submitted"});
    } else if (!valuation.empty()) {
      add_paragraph(lines, {asset, valuation});
    }
  }
  return lines;
}

}  // namespace quay::forms::gains
