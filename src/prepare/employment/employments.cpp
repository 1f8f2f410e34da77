#include "prepare/employment/employments.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <span>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/employment/company_cars.h"
#include "prepare/employment/employment.h"
#include "prepare/income_source.h"
#include "prepare/year_sources.h"
#include "records/fields/employment.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/fields/planner.h"
#include "records/fields/residence.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "store/migration_results.h"
#include "store/return_details.h"
#include "taxdata/ceased_sources.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {

std::vector<Record> Employment::year_records(YearRecordType type) const {
  return read_year_records(type, involvement.number);
}

void write_earnings_source(Record source, const ForeignTaxedEarnings& earnings, const mm_buffer& gross,
                           std::int32_t number) {
  source.set_text(income_source_page::kCountry, earnings.country);
  source.set_money(income_source_page::kGross, gross);
  source.set_money(income_source_page::kUkTax, earnings.uk_tax);
  source.set_money(income_source_page::kForeignTax, earnings.foreign_tax);
  source.set_money(income_source_page::kTaxable, gross);
  source.set_yes(income_source_page::kClaimsForeignTaxRelief, true);
  RoundIncomeSourceRecord(source);
  WriteIncomeSourceRecord(source, CalcSourceRateKey(source), kEmploymentSource, number);
  main_return_areas().main_return.set_yes(main_return_page::kHasForeignPages, true);
}

namespace {

using PersonalTax::Data::BusinessData;
using PersonalTax::Data::InvolvementData;
using PersonalTax::Data::InvolvementsDA;

using namespace employment_page;

constexpr int kFirstYearOfUnpaidDirectors = 2003;

constexpr std::array kTaxes{kTaxDeducted, kTaxOnLumpSums};
constexpr std::array kTaxFreeLumpSums{kLumpSumExemption, kForeignServiceAndDisability, kTaxFreeRetirementLumpSums};
constexpr auto kIncomeAndTax = joined(kPayAndBenefits, kTaxFreeLumpSums, kTaxableLumpSums, kTaxes);
constexpr std::array kOtherTotals{kStudentLoanDeducted, kPostgraduateLoanDeducted, kEarningsForNic, kNicPaid,
                                  kPensionPaymentFromHmrc};

struct SubStep {
  bool (*prepare)(Employment& employment);
  int first_tax_year = 0;
};
constexpr SubStep kSubSteps[] = {
    {PrepareEmploymentDeductions},
    {PrepareSeafarersDeductions, 2022},
    {PreparePayAndTax},
    {PrepareBenefits},
    {PrepareCompanyCars},
    {PrepareLumpSums},
    {PrepareEmploymentExpenses},
};

void add_all(Record& total, std::span<const MoneyField> fields, const Record& record) {
  for (const MoneyField field : fields) total.add(field, record.money(field));
}

// One run's work over all employments.
class EmploymentStep {
 public:
  EmploymentStep();
  void prepare(const InvolvementData& involvement);
  int record_count() const { return record_count_; }

 private:
  void note_latest(const InvolvementData& involvement);
  void write_income_source(const ForeignTaxedEarnings& earnings, const mm_buffer& gross, const char* code,
                           const char* box, int income_kind);
  void track_foreign_tax(const Employment& employment);

  int record_count_ = 0;
  int source_number_ = 1;
  DayNumber latest_start_ = kNoDate;
};

// A run may carry out the step several times.
EmploymentStep::EmploymentStep() {
  SetSourceCeasedInYear(false);
  delete_return_records(current_client().client_id, employment_page::kRecord, employment_page::kRecord);
  delete_income_sources({kEmploymentSource});
  tax_data().EmploymentRecordCopy.clear();
  tax_data().PayrolledBenefits.clear();
  for (const MoneyField total : {planner_page::kEmploymentIncome, planner_page::kTaxOnEmployment,
                                 planner_page::kEmploymentDeductions, planner_page::kLumpSums})
    main_return_areas().planner.set_money(total, {});
}

void EmploymentStep::note_latest(const InvolvementData& involvement) {
  if (latest_start_ > involvement.started) return;
  latest_start_ = involvement.started;
  main_return_areas().planner.set_integer(planner_page::kLatestEmployer, involvement.business.number);
}

// Of the record before it is rounded.
mm_buffer taxed_earnings(const Record& record) {
  return record.sum(kEarningsForForeignTaxRelief) - record.sum(kDeductions);
}

CForeignTaxReliefManager::SourceKey tracker_key(const InvolvementData& involvement) {
  return {involvement.involved.kind, involvement.involved.id, involvement.kind, involvement.number,
          involvement.started};
}

void EmploymentStep::write_income_source(const ForeignTaxedEarnings& earnings, const mm_buffer& gross, const char* code,
                                         const char* box, int income_kind) {
  Record source(income_source_page::layout());
  source.set_text(income_source_page::kCode, code);
  source.set_text(income_source_page::kBox, box);
  source.set_integer(income_source_page::kIncomeKind, income_kind);
  write_earnings_source(source, earnings, gross, source_number_++);
}

void warn_of_lump_sums_without_credit(const Employment& employment) {
  if (is_zero(employment.record.sum({kLumpSumsTaxedInFull, kRetirementLumpSums}))) return;
  warn_about_return("The foreign tax on the lump sums from " + employment.involvement.business.name +
                    " is credited against the tax on redundancy pay only. Enter foreign tax on the other lump sums "
                    "with that on the pay.");
}

void EmploymentStep::track_foreign_tax(const Employment& employment) {
  if (employment.pay.claims_relief()) {
    const mm_buffer gross = taxed_earnings(employment.record);
    track_source(tracker_key(employment.involvement), gross, employment.pay.foreign_tax, tracked::kNonSavings);
    write_income_source(employment.pay, gross, "E1", "1.0", kOtherIncome);
  }
  if (employment.lump_sum.claims_relief()) {
    const mm_buffer gross = employment.lump_sum_after_exemption;
    track_source(tracker_key(employment.involvement), gross, employment.lump_sum.foreign_tax, tracked::kLumpSums);
    write_income_source(employment.lump_sum, gross, "E2", "1.29", kLumpSumIncome);
    warn_of_lump_sums_without_credit(employment);
  }
}

void round_employment(Record& record) {
  round_fields(record, joined(kPayAndBenefits, kTaxableLumpSums), TruncateForYear);
  round_fields(record, {kForeignEarningsNotTaxed, kPensionPaymentFromHmrc}, TruncateForYear);
  round_fields(record, kTaxes, RoundUpForYear);
  round_fields(record, joined(kTaxFreeLumpSums, kExpenses), RoundUpPounds);
  round_fields(record, {kSeafarersDeduction, kForeignTaxDeducted}, RoundUpPounds);
}

mm_buffer deductions_above_earnings(const Record& record) {
  return excess(record.sum(kDeductions), record.sum(kEarningsThatBearDeductions));
}

void warn_of_unused_deductions(const Employment& employment) {
  const mm_buffer too_much = deductions_above_earnings(employment.record);
  if (!is_positive(too_much)) return;
  warn_about_return("The deductions of the employment with " + employment.involvement.business.name +
                    " exceed its pay and benefits by " + Mega2Text(too_much) + ". That part has no relief.");
}

// Deductions count up to the income of their own employment. The last of them gives way first.
void cap_deductions(Record& record) {
  mm_buffer too_much = deductions_above_earnings(record);
  for (const MoneyField field : kDeductions | std::views::reverse) {
    if (is_zero(too_much)) return;
    const double deduction = record.amount(field);
    record.set_money(field, excess(deduction, too_much));
    too_much = excess(too_much, deduction);
  }
}

void add_to_totals(Record record) {
  Record& totals = tax_data().EmploymentRecordCopy;
  cap_deductions(record);
  add_all(totals, kIncomeAndTax, record);
  add_all(totals, kDeductions, record);
  add_all(totals, kOtherTotals, record);
  if (totals.letter(kLumpSumTaxIsInPay) == 0) totals.set_letter(kLumpSumTaxIsInPay, record.letter(kLumpSumTaxIsInPay));
}

// The tax doesn't need them, but HMRC has asked the directors since 2026.
void warn_of_unknown_close_company(const InvolvementData& involvement) {
  using namespace PersonalTax::Data;
  const int tax_year = current_client().tax_year;
  if (!asks_for_close_company(involvement, tax_year)) return;
  CloseCompanyDA company(current_client().int_ref(), tax_year, involvement.number);
  company.Read();
  if (company.get_Data().is_complete()) return;
  warn_about_return("HMRC asks the directors of " + involvement.business.name +
                    " for details of that close company. Enter \"company_number\", \"shareholding\" and "
                    "\"company_dividends\", the last two even if they are 0. The year's \"uk_dividends\" must have "
                    "these dividends, too.");
}

void finish_record(Employment& employment) {
  Record& record = employment.record;
  round_employment(record);
  add_all(record, kIncomeAndTax, employment.deductible_benefits);
  add_all(record, kDeductions, employment.deductible_benefits);
  use_hmrc_benefits(employment);
  write_return_record(record, current_client().client_id, employment_page::kRecord, employment.involvement.number);
  warn_of_unused_deductions(employment);
  add_to_totals(record);
}

// For student loans: see payrolled_benefits.
void take_payrolled_benefits(const Employment& employment) {
  const std::int32_t number = employment.involvement.number;
  const mm_buffer marked = tax_data().PayrolledBenefits[number] =
      to_pence(employment.payrolled_benefits, kRoundNearest);
  const mm_buffer counted = payrolled_benefits(current_client().int_ref(), current_client().tax_year, number);
  if (is_zero(counted) || !is_below(counted, marked)) return;
  warn_about_return(
      strprintf("%s: \"payrolled_benefits\" of £%.2f stand for all benefits within the pay, but those "
                "marked as \"payrolled\" come to £%.2f.",
                employment.involvement.business.name.c_str(), counted.amount, marked.amount));
}

// A non-resident's directorship must be declared even when it paid nothing.
void check_unpaid_director(const InvolvementData& involvement) {
  if (!involvement.is_directorship() || GetFacsformYear() < kFirstYearOfUnpaidDirectors) return;
  Record residence(residence::layout());
  if (!ReadResidenceRecord(residence) || residence.letter(residence::kIsResident) != 'N') return;
  main_return_areas().main_return.set_yes(main_return_page::kIsUnpaidNonResidentDirector, true);
  WriteBoxNote(
      strprintf("Non-resident director of %s but received no remuneration.", involvement.business.name.c_str()),
      kMainReturnNotes, 0, 0, kWholePage, ReturnPage::Employment1);
}

bool read_hmrc_benefits(Employment& employment) {
  PersonalTax::Data::HMRCBenefitsSummaryDA access(current_client().int_ref(), GetFacsformYear(),
                                                  employment.involvement.number);
  if (access.Read()) employment.hmrc_benefits = access.get_Data();
  return employment.hmrc_benefits.has_value();
}

void forget_lump_sum(Employment& employment) {
  for (const MoneyField field :
       {kLumpSumExemption, kForeignServiceAndDisability, kTaxableCompensation, kTaxOnLumpSums}) {
    employment.record.set_money(field, {});
  }
  employment.lump_sum = {};
}

void EmploymentStep::prepare(const InvolvementData& involvement) {
  note_latest(involvement);
  Employment employment(involvement);
  employment.record.set_yes(kIsCloseCompanyDirector,
                            involvement.business.is_close_company && involvement.is_directorship());
  bool found = read_hmrc_benefits(employment);
  for (const SubStep& step : kSubSteps) {
    if (current_client().tax_year >= step.first_tax_year) found |= step.prepare(employment);
  }
  take_payrolled_benefits(employment);
  if (found || PersonalTax::Data::is_declared_without_income(involvement, current_client().tax_year))
    warn_of_unknown_close_company(involvement);
  keep_car_benefit<PersonalTax::Data::MigrationCarBenefitCalcDA>(employment.record.money(kCars),
                                                                 employment.record.money(kCarFuel), involvement.number);
  if (!foreign_tax_relief().HasEntry(tracker_key(involvement))) {
    if (employment.pay.claims_relief()) return;
    if (employment.lump_sum.claims_relief()) forget_lump_sum(employment);
  }
  track_foreign_tax(employment);
  if (found) {
    finish_record(employment);
    ++record_count_;
  } else {
    check_unpaid_director(involvement);
  }
}

// Less may be due on account for the next year after a partnership has ended.
void note_ended_partnerships(const CurrentClientContext& client) {
  InvolvementsDA trades(client.int_ref());
  trades.Read(InvolvementsDA::kTrades, client.year_start, client.year_end);
  for (const InvolvementData& trade : trades.get_Trades()) {
    const bool has_ended = trade.ended != kNoDate && trade.ended <= client.year_end;
    if (has_ended && trade.business.kind != BusinessData::kSoleTrade) SetSourceCeasedInYear(true);
  }
}

}  // namespace

void PrepareEmploymentData() {
  constexpr int kMostInOneByte = 127;
  const CurrentClientContext& client = current_client();
  EmploymentStep step;
  note_ended_partnerships(client);
  InvolvementsDA employments(client.int_ref());
  employments.Read(InvolvementsDA::kEmployments, client.year_start, client.year_end);
  for (const InvolvementData& employment : employments.get_Employments()) {
    if (employment.business.number != 0) step.prepare(employment);
  }
  check_lump_sum_exemptions();
  main_return_areas().main_return.set_integer(main_return_page::kEmploymentPages,
                                              std::min(step.record_count(), kMostInOneByte));
}

}  // namespace quay
