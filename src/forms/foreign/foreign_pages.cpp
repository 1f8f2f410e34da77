#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "forms/core/addresses.h"
#include "forms/core/information.h"
#include "forms/core/return_print.h"
#include "forms/foreign/foreign_boxes.h"
#include "forms/sections.h"
#include "records/fields/foreign_property.h"
#include "records/fields/foreign_sources.h"
#include "records/fields/main_return.h"
#include "records/session_files.h"
#include "store/foreign_claims.h"
#include "store/property.h"

namespace quay::forms {
namespace {

using namespace foreign;
using namespace PersonalTax::Data;
using Lines = std::vector<std::string>;

constexpr std::string_view kInformationSheet = "Foreign Schedule Additional Information";

bool has_kind(const IncomeSource& source, YearRecordType type) {
  return source.kind == type.number;
}

bool stands_with_dividends(const IncomeSource& source, int form_year) {
  return form_year >= kFirstYearOfDividendTables && source.figures.integer(income_source_page::kIsDividend) == 1;
}

bool is_savings(const IncomeSource& source, int form_year) {
  return has_kind(source, foreign_security::kRecord) && !stands_with_dividends(source, form_year);
}
bool is_dividends(const IncomeSource& source, int form_year) {
  return has_kind(source, foreign_security::kRecord) && stands_with_dividends(source, form_year);
}
bool is_remitted(const IncomeSource& source, int) {
  return source.kind == kForeignSecuritySource;
}
bool is_pension(const IncomeSource& source, int) {
  return has_kind(source, foreign_pension::kRecord);
}
bool is_benefit(const IncomeSource& source, int) {
  return has_kind(source, foreign_benefit::kRecord);
}
bool is_letting(const IncomeSource& source, int) {
  return has_kind(source, foreign_property::kRecord);
}
bool is_premium(const IncomeSource& source, int form_year) {
  return has_kind(source, foreign_lease::kRecord) && form_year >= kFirstYearOfPremiumsTable;
}
// Once there is a page 5, page 2 has only its result.
bool is_property_income(const IncomeSource& source, int form_year) {
  if (has_kind(source, foreign_lease::kRecord)) return !is_premium(source, form_year);
  return form_year < kFirstYearOfPage5 ? is_letting(source, form_year) : source.kind == kPooledForeignPropertySource;
}
bool is_entity_income(const IncomeSource& source, int form_year) {
  return has_kind(source, foreign_entity::kRecord) && !stands_with_dividends(source, form_year);
}
bool is_entity_dividends(const IncomeSource& source, int form_year) {
  return has_kind(source, foreign_entity::kRecord) && stands_with_dividends(source, form_year);
}
bool claims_relief_for_other_page(const IncomeSource& source, int) {
  constexpr std::int32_t kKinds[] = {kEmploymentSource,  kForeignEstateSource, kSelfEmploymentSource,
                                     kPartnershipSource, kOtherIncomeSource,   kLloydsSource};
  return std::ranges::count(kKinds, source.kind) > 0 &&
         source.figures.yes(income_source_page::kClaimsForeignTaxRelief) &&
         is_positive(source.figures.money(income_source_page::kTaxable));
}

constexpr std::string_view kSavingsSchedule = "Foreign Schedule, Savings :";
constexpr std::string_view kEntitySchedule = "Foreign Schedule, Income Received From Overseas Entity :";

constexpr SourceTable kTablesOfPage1[] = {
    {kSavingsRows, kSavingsSchedule, is_savings, true, kYearOfUkTaxWithoutBox},
    {kDividendRows, kSavingsSchedule, is_dividends, true, kYearOfUkTaxWithoutBox}};
constexpr SourceTable kTablesOfPage2[] = {
    {kPensionRows, "Foreign Schedule, Pensions :", is_pension},
    {kBenefitRows, "Foreign Schedule, Social Security Benefits :", is_benefit},
    {kPropertyRows, "Foreign Schedule, Properties:", is_property_income},
    {kPremiumRows, "Foreign Schedule, Chargeable Premiums:", is_premium},
    {kRemittedRows, "Foreign Schedule, Remittance Basis Savings :", is_remitted},
    {kEntityRows, kEntitySchedule, is_entity_income},
    {kEntityDividendRows, kEntitySchedule, is_entity_dividends},
};
constexpr SourceTable kIncomeElsewhere{
    kIncomeElsewhereRows,
    "Foreign Schedule, Other Incomes Reported Elsewhere on the Tax Return :", claims_relief_for_other_page, false};
constexpr SourceTable kLettingsByCountry{kCountryRows, "Foreign Schedule Property Details", is_letting, false};

void fill_address(Boxes& boxes, const Record& property) {
  using namespace foreign_property_page;
  Lines lines;
  for (const TextField line : {foreign_property_page::kAddress, kSecondLine, kThirdLine, kTown, kPostcode})
    lines.push_back(property.text(line));
  if (boxes.try_text(foreign::kAddress, joined_texts({lines[0], lines[1], lines[2], lines[3], lines[4]}, ", "))) return;
  lines.push_back(property.text(kCountry));
  std::erase(lines, "");
  boxes.refer_to_sheet(foreign::kAddress, "Foreign Schedule Property Address", std::move(lines));
}

// Of the properties that share a page.
Lines addresses_of_pool() {
  Lines lines;
  read_box_notes(kForeignPropertyNotes, 0, 0, [&](const BoxNoteLine& note) {
    if (lines.empty()) lines.push_back("Additional Property Information");
    if (!note.text.empty() || !lines.back().empty()) lines.push_back(note.text);
    return true;
  });
  return lines;
}

class ForeignPages {
 public:
  explicit ForeignPages(ReturnPrint& print) : print_(print), year_(print.form_year()) {}

  void print() {
    Form form = print_.form();
    fill_income(form[ReturnPage::Foreign1], kTablesOfPage1);
    fill_page_2(form[ReturnPage::Foreign2]);
    fill_page_3(form[ReturnPage::Foreign3]);
    print_.print(form, 1, 3);
    print_properties();
    if (year_ >= kFirstYearOfPage5 && fill_page_5(form[ReturnPage::Foreign5])) print_.print(form, 5, 5);
  }

 private:
  void fill_income(Boxes& boxes, std::span<const SourceTable> tables) const {
    for (const SourceTable& table : tables) fill_source_table(boxes, table, sources_, year_);
    boxes.copy(totals_);
  }

  void fill_page_2(Boxes& boxes) const {
    fill_income(boxes, kTablesOfPage2);
    const mm_buffer dividends = boxes.has(kRemittedDividends) ? remitted_dividends() : mm_buffer();
    boxes.money(kRemittedDividends, dividends);
    boxes.money(kWithoutRemittedDividends, totals_.money(foreign_page::kOtherIncome) - dividends);
  }

  mm_buffer remitted_dividends() const {
    mm_buffer total;
    for (const IncomeSource& source : sources_) {
      if (is_remitted(source, year_) && stands_with_dividends(source, year_))
        total += source.figures.money(income_source_page::kTaxable);
    }
    return total;
  }

  void fill_page_3(Boxes& boxes) const {
    fill_source_table(boxes, kIncomeElsewhere, sources_, year_);
    if (const auto entered = entered_foreign_tax_credit()) {
      boxes.money(kRelief, *entered);
    } else if (run_record(main_return_page::pages_layout(), main_return_page::kRecord)
                   .yes(main_return_page::kClaimsForeignTaxRelief)) {
      boxes.money(kRelief, totals_.money(foreign_page::kForeignTaxRelief));
    }
    const Lines own = entered_.get_LinesList();
    put_information(boxes, kEarlyInformation,
                    year_ < kFirstYearOfPage5 ? information_lines(own, {{kForeignNotes}}) : own, kInformationSheet);
  }

  void print_properties() const {
    using namespace foreign_property_page;
    walk_return_records(layout(), client_.client_id, kRecord, [&](const Key&, const Record& property) {
      Form form = print_.form();
      Boxes& boxes = form[ReturnPage::ForeignProperty];
      fill_address(boxes, property);
      boxes.tick(kSeveralProperties, property.integer(kNumberOfProperties) > 1);
      boxes.copy(property);
      print_.print(form, 4, 4);
      return true;
    });
  }

  // False when it has nothing to say.
  bool fill_page_5(Boxes& boxes) const {
    Lines lines = addresses_of_pool();
    if (year_ >= kFirstYearOfNotesOnPage5) std::ranges::copy(entered_.get_LinesList(), std::back_inserter(lines));
    lines = information_lines(std::move(lines), {{kForeignNotes}});
    put_information(boxes, kInformation, lines, kInformationSheet);

    Record lettings(foreign_property_totals::layout());
    const bool has_lettings = read_return_record(lettings, client_.client_id, foreign_property_totals::kRecord);
    if (has_lettings) fill_property_totals(boxes, lettings);
    return has_lettings || !lines.empty();
  }

  void fill_property_totals(Boxes& boxes, const Record& lettings) const {
    using namespace foreign_property_totals;
    const mm_buffer against_income =
        data_of<ForeignPropertyLossDA>(client_.int_ref(), client_.tax_year).get_OffsetTotalIncome();
    if (lettings.integer(kCircumstances) == (kSeveralCountries | kTaxedAbroad)) {
      fill_source_table(boxes, kLettingsByCountry, sources_, year_);
      boxes.copy(lettings, kFirstOfCountries, kLastOfCountries);
      boxes.money(kCountriesAgainstIncome, against_income);
    } else {
      boxes.copy(lettings, kFirstOfPool, kLastOfPool);
      boxes.money(kPoolAgainstIncome, against_income);
    }
  }

  ReturnPrint& print_;
  const int year_;
  const CurrentClientContext& client_ = current_client();
  const Record totals_ = run_record(foreign_page::layout(), foreign_page::kRecord);
  const std::vector<IncomeSource> sources_ = read_income_sources();
  const ForeignAdditionalInfoData entered_ = data_of<ForeignAdditionalInfoDA>(client_.int_ref(), client_.tax_year);
};

void PrintForeignSection(ReturnPrint& print) {
  ForeignPages(print).print();
}

}  // namespace

const ReturnSection kForeignSection{kForeignPages, foreign::kParts, PrintForeignSection};

}  // namespace quay::forms
