#include "prepare/employment/employments.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/employment/employment.h"
#include "prepare/income_source.h"
#include "prepare/year_sources.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "store/migration_results.h"
#include "taxdata/ceased_sources.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {

std::vector<Record> Employment::year_records(int type) const {
  return read_year_records(type, involvement.number);
}

namespace {

using PersonalTax::Data::BusinessData;
using PersonalTax::Data::InvolvementData;
using PersonalTax::Data::InvolvementsDA;

constexpr int kEmploymentRecord = 2, kDirector = 2;

constexpr std::initializer_list<std::int32_t> kEarningsAndLumpSums = {
    31010, 31015, 31020, 31025, 31030, 31035, 31040, 31045, 31050, 31055, 31060, 31065,
    31070, 31075, 31080, 31085, 31090, 31093, 31097, 31100, 31105, 31110, 31115};
// In the order in which they give way when they are more than the income.
constexpr std::initializer_list<std::int32_t> kDeductions = {31155, 31150, 31140, 31135, 31130, 31125, 31120};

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

double sum(const Record& record, std::initializer_list<std::int32_t> fields) {
  double total = 0;
  for (const std::int32_t field : fields) total += record.amount(field);
  return total;
}

void add_all(Record& total, std::initializer_list<std::int32_t> fields, const Record& record) {
  for (const std::int32_t field : fields) total.add(field, record.money(field));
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
  delete_return_records(current_client().client_id, kEmploymentRecord, kEmploymentRecord);
  delete_income_sources({kEmploymentSource});
  tax_data().EmploymentRecordCopy.clear();
  for (const std::int32_t total : {42038, 42040, 42042, 42044}) main_return_areas().planner.set_money(total, {});
}

void EmploymentStep::note_latest(const InvolvementData& involvement) {
  if (latest_start_ > involvement.started) return;
  latest_start_ = involvement.started;
  main_return_areas().planner.set_integer(42045, involvement.business.number);
}

// Kept for whoever takes the client over.
void keep_car_benefit(const Employment& employment) {
  using namespace PersonalTax::Data;
  if (GetFacsformYear() < 2020) return;
  const mm_buffer car = employment.record.money(31050), fuel = employment.record.money(31055);
  MigrationCarBenefitCalcDA access(current_client().int_ref(), GetFacsformYear(), employment.involvement.number);
  const bool exists = access.Read();
  MigrationCarBenefitCalcData kept = access.get_Data();
  if (car.amount <= 0 && fuel.amount <= 0) {
    if (exists) access.Delete();
  } else if (ttdoubcmp(kept.GetCarBenefit(), car) != 0 || ttdoubcmp(kept.GetFuelBenefit(), fuel) != 0) {
    kept.SetCarBenefit(car);
    kept.SetFuelBenefit(fuel);
    access.Write(kept);
  }
}

// Of the record before it is rounded.
mm_buffer taxed_earnings(const Record& record) {
  return sum(record, {31010, 31015, 31020, 31030, 31035, 31040, 31045, 31050, 31055, 31060, 31065, 31070, 31075, 31080,
                      31085, 31100, 31105}) -
         sum(record, kDeductions);
}

CForeignTaxReliefManager::SourceKey tracker_key(const InvolvementData& involvement) {
  return {involvement.involved.kind, involvement.involved.id, involvement.kind, involvement.number,
          involvement.started};
}

void track(const InvolvementData& involvement, const mm_buffer& gross, const mm_buffer& foreign_tax, int kind) {
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  tracker.AddTaxDeducted(foreign_tax);
  if (!tracker.IsCollecting()) return;
  const double rate = ttdoubcmp(gross.amount, 0) > 0 ? foreign_tax.amount / gross.amount : 0;
  tracker.AddEntry(tracker_key(involvement), rate, gross.amount, foreign_tax.amount, kind);
  tracker.AddToLastEntryGross(gross);
  tracker.AddToLastEntryTax(foreign_tax);
}

void EmploymentStep::write_income_source(const ForeignTaxedEarnings& earnings, const mm_buffer& gross, const char* code,
                                         const char* box, int income_kind) {
  Record source(fac_layout_35100_204());
  source.set_text(35100, earnings.country);
  source.set_money(35105, gross);
  source.set_money(35110, earnings.uk_tax);
  source.set_money(35115, earnings.foreign_tax);
  source.set_money(35120, gross);
  source.set_yes(35135, true);
  source.set_text(35140, code);
  source.set_text(35185, box);
  source.set_integer(35190, income_kind);
  RoundIncomeSourceRecord(source);
  WriteIncomeSourceRecord(source, CalcSourceRateKey(source), kEmploymentSource, source_number_++);
  main_return_areas().main_return.set_yes(30060, true);
}

void EmploymentStep::track_foreign_tax(const Employment& employment) {
  constexpr int kLumpSum = 16, kPayEntry = 1, kLumpSumEntry = 2;
  if (employment.pay.claims_relief()) {
    const mm_buffer gross = taxed_earnings(employment.record);
    track(employment.involvement, gross, employment.pay.foreign_tax, kPayEntry);
    write_income_source(employment.pay, gross, "E1", "1.0", kOtherIncome);
  }
  if (employment.lump_sum.claims_relief()) {
    const mm_buffer gross = employment.lump_sum_after_exemption;
    track(employment.involvement, gross, employment.lump_sum.foreign_tax, kLumpSumEntry);
    write_income_source(employment.lump_sum, gross, "E2", "1.29", kLumpSum);
  }
}

void round_employment(Record& record) {
  round_fields(record, {31010, 31015, 31020, 31030, 31035, 31040, 31045, 31050, 31055, 31060,
                        31065, 31070, 31075, 31080, 31085, 31100, 31105, 31110, 31120, 31171},
               TruncateForYear);
  round_fields(record, {31025, 31115}, RoundUpForYear);
  round_fields(record, {31090, 31093, 31097, 31125, 31130, 31135, 31140, 31150, 31155}, RoundUpPounds);
}

// Deductions count up to the income of their own employment.
void cap_deductions(Record& record) {
  const double income = sum(record, {31010, 31015, 31020, 31030, 31035, 31040, 31045, 31050, 31055, 31060, 31065, 31075,
                                     31080, 31085, 31171});
  double excess = std::max(sum(record, kDeductions) - income, 0.0);
  for (const std::int32_t field : kDeductions) {
    if (ttdoubcmp(excess, 0) == 0) return;
    const double left = record.amount(field) - excess;
    record.set_money(field, std::max(left, 0.0));
    excess = std::max(-left, 0.0);
  }
}

void add_to_totals(Record record) {
  Record& totals = tax_data().EmploymentRecordCopy;
  cap_deductions(record);
  add_all(totals, kEarningsAndLumpSums, record);
  add_all(totals, kDeductions, record);
  add_all(totals, {31160, 31168, 31169, 31170, 31171}, record);
  if (totals.text(31167).empty()) totals.set_text(31167, record.text(31167));
}

void finish_record(Employment& employment) {
  Record& record = employment.record;
  round_employment(record);
  add_all(record, kEarningsAndLumpSums, employment.deductible_benefits);
  add_all(record, kDeductions, employment.deductible_benefits);
  use_hmrc_benefits(employment);
  write_return_record(record, current_client().client_id, kEmploymentRecord, employment.involvement.number);
  add_to_totals(record);
}

// A non-resident's directorship must be declared even when it paid nothing.
void check_unpaid_director(const InvolvementData& involvement) {
  if (involvement.kind != kDirector || GetFacsformYear() < 2003) return;
  Record residence(fac_layout_7600_412());
  if (!ReadResidenceRecord(residence) || residence.text(7600) != "N") return;
  main_return_areas().main_return.set_yes(30098, true);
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
  for (const std::int32_t field : {31090, 31093, 31110, 31115}) employment.record.set_money(field, {});
  employment.lump_sum = {};
}

void EmploymentStep::prepare(const InvolvementData& involvement) {
  note_latest(involvement);
  Employment employment(involvement);
  employment.record.set_yes(31005, involvement.business.is_close_company && involvement.kind == kDirector);
  bool found = read_hmrc_benefits(employment);
  for (const SubStep& step : kSubSteps) {
    if (current_client().tax_year >= step.first_tax_year) found |= step.prepare(employment);
  }
  keep_car_benefit(employment);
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
  main_return_areas().main_return.set_integer(30010, std::min(step.record_count(), kMostInOneByte));
}

}  // namespace quay
