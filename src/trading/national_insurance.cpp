#include "trading/national_insurance.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/fields/lloyds.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/state_pension_age.h"
#include "rules/tax_years.h"
#include "store/class_4_details.h"
#include "store/residence.h"
#include "taxdata/tax_data.h"
#include "trading/change_of_basis.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr std::size_t kBusinessPart = 2, kInvolvementPart = 3, kSequencePart = 4;  // of a page's key

double as_returned(const mm_buffer& deduction, int tax_year) {
  return tax_year >= kFirstYearInPounds ? to_pounds(deduction, kRoundUp).amount : deduction.amount;
}

double transition_profit_of_partner(const Record& page, int tax_year) {
  using namespace partnership_page;
  if (tax_year >= kFirstYearOfTaxYearBasis) return page.amount(kTransitionProfit);
  const bool has_profit = is_above(to_pounds(page.money(kTransitionPartProfit), kTruncate),
                                   to_pounds(page.money(kOverlapAgainstTransitionPart), kTruncate));
  return has_profit ? page.amount(kTransitionProfitOf2024) : 0;
}

void hand_over_sole_trades(const CalcClass4Nic& class_4) {
  using enum SelfEmploymentFigure;
  auto& figures = tax_data().SelfEmploymentFigures;
  figures[kProfit] = class_4.GetSelfEmpTaxableProfit();
  figures[kLossesAgainstIncome] = class_4.GetLossOffset();
  figures[kCashBasisAdjustment] = class_4.GetSelfEmpAdjCashBasis();
  figures[kTransitionProfit] = class_4.GetSelfEmpSpreadTransitionProfitTreatedAsArising();
  figures[kLossesAgainstTransition] = class_4.GetSelfEmpLossBroughtForwardUsedAgainstSpreadTransitionProfit();
  figures[kRelievedAsForeignIncome] = class_4.GetSelfEmpAmountClaimedFIGRegime();
  figures[kSubcontractorDeductions] = class_4.GetSubContractors();
  figures[kOtherTaxTakenOff] = class_4.GetTaxOffTradeIncome();
}

void hand_over_class_4(const CalcClass4Nic& class_4) {
  using enum Class4NicPage;
  TaxData& figures = tax_data();
  figures.SelfEmploymentFigures[SelfEmploymentFigure::kPartnershipCashBasisAdjustment] = class_4.GetPartAdjCashBasis();
  figures.SelfEmploymentFigures[SelfEmploymentFigure::kClass4Adjustment] = class_4.GetTotalAdjustment(kAny).amount;
  figures.ReliefFigures[ReliefFigure::kClass4Deferred] = class_4.DefermentApplies(kAny);
  figures.ReliefFigures[ReliefFigure::kExceptedFromClass4] = class_4.ExceptionApplies(kAny);
}

// Losses brought forward meet the ordinary profit first, and then what a change of basis adds to it.
double left_by_losses(const ChangeOfBasis& change, double profit_after_losses) {
  return std::min(change.of_year(), std::max(profit_after_losses, 0.0));
}

bool SkipReturnDueToTradingAllowance(const InvolvementTotalOffset& trade, int tax_year) {
  return tax_year >= kFirstYearOfTradingAllowance && trade.trading_allowance_claimed &&
         !is_positive(trade.class_4_profit) && !trade.trading_allowance_forms_required;
}

// Whether the pages that stand in the return data for the client are of this year and of the practice in use.
bool has_pages_of(const PMCO_INT_REF& client, int tax_year) {
  return !tax_data().is_of_other_practice() &&
         RecordWalk(&return_data(), {client.id, basis_period_marker::kRecord.number, tax_year}, 3).next();
}

double result_of(const PMCO_INT_REF& client, int tax_year, Result result) {
  return tax_data().is_of(client, tax_year) ? tax_data().result(result) : 0;
}

}  // namespace

void CalcClass4Nic::Reset() {
  figures_ = {};
  const ClientRecord person = read_client(client_.id).value_or(ClientRecord());
  figures_.pensioner =
      IsNicExemptByStateRetirementAge(person.gender == ClientRecord::kFemale, person.date_of_birth, tax_year_);
  figures_.exempt_by_age = figures_.pensioner || IsUnderSixteenAtYearStart(person.date_of_birth, tax_year_);
  figures_.non_resident = !data_of<ResidenceDA>(client_, tax_year_).get_UkResident();
  figures_.excepted = AutoExceptionApplied();
  if (const auto details = find_class_4_details(client_, class_4_details::kRecord, tax_year_, 0)) {
    take_details(*details);
    figures_.deferred = tax_year_ < kFirstYearOfClass2InReturn && details->yes(class_4_details::kDeferred);
    figures_.has_clients_details = true;
  }
}

void CalcClass4Nic::take_details(const Record& details) {
  using namespace class_4_details;
  figures_.excepted = details.yes(kExcepted) || figures_.exempt_by_age ||
                      (figures_.non_resident && !details.yes(kPaysThoughNotResident));
  figures_.entered_adjustment = as_returned(details.money(kAdjustment), tax_year_);
}

void CalcClass4Nic::take_details_of_business(std::int32_t involvement, bool is_partnership) {
  if (figures_.has_clients_details) return;
  const BusinessRecordType type = is_partnership ? class_4_details::kPartnersRecord : class_4_details::kTradesRecord;
  if (const auto details = find_class_4_details(client_, type, tax_year_, involvement)) take_details(*details);
}

// Until 2007 a page has the boxes even without a profit.
void CalcClass4Nic::claim_page(Class4NicPage page, double profit) {
  if (figures_.page != Class4NicPage::kAny) return;
  if (tax_year_ < kFirstYearOfNewReturn || is_positive(profit)) figures_.page = page;
}

void CalcClass4Nic::InitSelfEmpFigures() {
  if (!has_pages_of(client_, tax_year_)) return;
  SoleTradeTotals& totals = figures_.sole_trades;
  walk_return_records(trade_page::layout(), client_.id, trade_page::kRecord, [&](const Key&, Record& page) {
    totals.deducted_by_contractors += as_returned(page.money(trade_page::kDeductedByContractors), tax_year_);
    totals.other_tax_deducted += as_returned(page.money(trade_page::kOtherTaxDeducted), tax_year_);
    return true;
  });
  using namespace basis_period_page;
  walk_return_records(layout(), client_.id, kRecord, [&](const Key& key, Record& page) {
    if (key[kSequencePart] >= kFirstSequenceOfPartnerships || page.integer(kPeriodsExcluded)) return true;
    figures_.businesses.push_back({business_name(key[kBusinessPart])});
    add_basis_period(page, key[kInvolvementPart]);
    return true;
  });
}

void CalcClass4Nic::add_basis_period(const Record& page, std::int32_t number) {
  using namespace basis_period_page;
  const ChangeOfBasis change = change_of_basis_in_run(client_.id, number);
  const bool is_tax_year_basis = tax_year_ >= kFirstYearOfTaxYearBasis;
  const double profit = page.amount(kTradingProfit);
  const double transition_profit = page.amount(is_tax_year_basis ? kTransitionProfit : kTransitionProfitOf2024);
  const double taxable = profit - (transition_profit - page.amount(kLossAgainstTransitionProfit));

  SoleTradeTotals& totals = figures_.sole_trades;
  totals.profit += profit;
  totals.taxable_profit += taxable;
  totals.change_of_basis +=
      left_by_losses(change, taxable - page.sum({kOtherBusinessIncome, kDisguisedRemuneration}).amount);
  totals.transition_profit += transition_profit;
  totals.loss_against_transition_profit += page.amount(kLossAgainstTransitionProfit);
  if (tax_year_ >= kFirstYearOfReliefForNewResidents) {
    totals.under_foreign_income_claim += page.amount(kProfitUnderForeignIncomeClaim);
  }
  figures_.loss_offset += page.amount(kLossAgainstIncome);
  figures_.catch_up_charges[number] = change.catch_up_charge;
  figures_.businesses.back().profit = profit;
  involvement(number).class_4_profit = profit;
  involvement(number).loss_offset = page.amount(kLossAgainstIncome);
  take_details_of_business(number, false);
  claim_page(Class4NicPage::kSelfEmployment, profit);
}

void CalcClass4Nic::InitLloydsFigures() {
  if (!has_pages_of(client_, tax_year_)) return;
  walk_return_records(lloyds_page::layout(), client_.id, lloyds_page::kRecord, [&](const Key&, Record& page) {
    mm_buffer profit = page.money(lloyds_page::kTaxableProfit);
    TruncateForYear(profit);  // as the tax rules take it
    figures_.lloyds_profit += profit.amount;
    figures_.loss_offset += page.amount(lloyds_page::kLossAgainstIncome);
    claim_page(Class4NicPage::kLloyds, figures_.lloyds_profit);
    return false;
  });
}

void CalcClass4Nic::InitPartnerFigures() {
  if (!has_pages_of(client_, tax_year_)) return;
  walk_return_records(partnership_page::layout(), client_.id, partnership_page::kRecord,
                      [&](const Key& key, Record& page) {
                        figures_.businesses.push_back({business_name(key[kBusinessPart])});
                        add_partnership(page, key[kInvolvementPart]);
                        return true;
                      });
  // The partnership page counts overlap relief among the losses that is none of the trade.
  using namespace basis_period_page;
  walk_return_records(layout(), client_.id, kRecord, [&](const Key& key, Record& page) {
    if (key[kSequencePart] < kFirstSequenceOfPartnerships) return true;
    figures_.loss_offset += page.amount(kLossAgainstIncome);
    involvement(key[kInvolvementPart]).loss_offset = page.amount(kLossAgainstIncome);
    return true;
  });
}

void CalcClass4Nic::add_partnership(const Record& page, std::int32_t number) {
  using namespace partnership_page;
  const mm_buffer transition_profit =
      excess(transition_profit_of_partner(page, tax_year_), page.money(kLossAgainstTransitionProfit));
  const double profit = not_below_zero(page.money(kTaxableProfit) + transition_profit).amount;

  figures_.partnerships_profit += profit;
  figures_.partnerships_change_of_basis +=
      left_by_losses(change_of_basis_in_run(client_.id, number), page.amount(kProfitAfterLosses));
  figures_.businesses.back().profit = profit;
  involvement(number).is_partnership = true;
  take_details_of_business(number, true);
  claim_page(Class4NicPage::kPartnership, profit);
}

void CalcClass4Nic::CalcChargeableProfit() {
  figures_.adjusted_profit = GetPreAdjustedProfit() - figures_.loss_offset - figures_.entered_adjustment;
}

void CalcClass4Nic::CalcC4Amounts() {
  using enum Class4Liability;
  const Class4Liability liability = figures_.excepted ? kExcepted : figures_.deferred ? kDeferred : kFull;
  figures_.charge = class_4_charge(figures_.adjusted_profit, liability, GetRates(tax_year_));
}

// What a change of basis adds is no profit for National Insurance: ITTOIA 2005 s232(3).
double CalcClass4Nic::GetPreAdjustedProfit() const {
  return excess(GetSelfEmpProfit() + figures_.lloyds_profit + figures_.partnerships_profit, change_of_basis()).amount;
}

mm_buffer CalcClass4Nic::GetTotalC4NIC(Class4NicPage page) const {
  if (page == Class4NicPage::kAny && tax_year_ >= kFirstYearOfClass2InReturn) {
    return result_of(client_, tax_year_, Result::kClass4);
  }
  return is_shown_on(page) ? GetBasicCharge() + GetAdditionalCharge() : 0;
}

mm_buffer CalcClass4Nic::GetTotalAdjustment(Class4NicPage page) const {
  if (figures_.excepted || !is_shown_on(page)) return {};
  const bool page_takes_it_off = page != Class4NicPage::kAny && tax_year_ >= 2002 && tax_year_ <= 2008;
  return figures_.loss_offset + figures_.entered_adjustment + (page_takes_it_off ? 0 : change_of_basis());
}

double CalcClass4Nic::GetClassOneNicPaid() const {
  return tax_year_ < kFirstYearOfClass2InReturn ? 0 : result_of(client_, tax_year_, Result::kClass1ThatLowersClass4);
}

InvolvementTotalOffset& CalcClass4Nic::involvement(std::int32_t number) {
  const auto found = std::ranges::find(involvements_, number, &InvolvementTotalOffset::involvement);
  return found != involvements_.end() ? *found : involvements_.emplace_back(InvolvementTotalOffset{number});
}

InvolvementTotalOffset CalcClass4Nic::entry_of(std::int32_t number) const {
  const auto found = std::ranges::find(involvements_, number, &InvolvementTotalOffset::involvement);
  return found != involvements_.end() ? *found : InvolvementTotalOffset();
}

void CalcClass4Nic::set_flag(std::int32_t number, bool InvolvementTotalOffset::*flag, bool on) {
  for (InvolvementTotalOffset& entry : involvements_) {
    if (entry.involvement == number) entry.*flag = on;
  }
}

void CalcClass4Nic::set_InvolvementTotalOffsetFullFormsRequired(std::int32_t number, bool on) {
  set_flag(number, &InvolvementTotalOffset::full_forms_required, on);
}

bool CalcClass4Nic::get_InvolvementTotalOffsetFullFormsRequired(std::int32_t number) const {
  return entry_of(number).full_forms_required;
}

void CalcClass4Nic::set_InvolvementTotalOffsetTradingAllowanceClaimed(std::int32_t number, bool on) {
  set_flag(number, &InvolvementTotalOffset::trading_allowance_claimed, on);
}

bool CalcClass4Nic::get_InvolvementTotalOffsetTradingAllowanceFormsClaimed(std::int32_t number) const {
  return entry_of(number).trading_allowance_claimed;
}

void CalcClass4Nic::set_InvolvementTotalOffsetTradingAllowanceFormsRequired(std::int32_t number, bool on) {
  set_flag(number, &InvolvementTotalOffset::trading_allowance_forms_required, on);
}

bool CalcClass4Nic::get_InvolvementTotalOffsetTradingAllowanceFormsRequired(std::int32_t number) const {
  return entry_of(number).trading_allowance_forms_required;
}

double CalcClass4Nic::GetInvolvementAdjustments(std::int32_t number) const {
  double adjustments = std::max(figures_.entered_adjustment, 0.0);
  if (figures_.catch_up_charges.contains(number)) adjustments += figures_.catch_up_charges.at(number);
  const InvolvementTotalOffset entry = entry_of(number);
  return adjustments + (is_positive(entry.class_4_profit) ? entry.loss_offset : 0);
}

void CalcClass4Nic::CheckInvolvementTotalOffsetFullFormsProperties() {
  using Entry = InvolvementTotalOffset;
  const auto has_profit = [](const Entry& entry) { return !entry.is_partnership && is_positive(entry.class_4_profit); };
  const auto shows_adjustment = [&](const Entry& entry) { return has_profit(entry) && entry.full_forms_required; };
  if (std::ranges::none_of(involvements_, [](const Entry& entry) { return is_positive(entry.loss_offset); }) ||
      std::ranges::any_of(involvements_, shows_adjustment)) {
    return;
  }
  const auto first = std::ranges::find_if(involvements_, has_profit);
  if (first != involvements_.end()) first->full_forms_required = true;
}

bool CalcClass4Nic::has_pages(const InvolvementTotalOffset& entry, bool full) const {
  return !entry.is_partnership && !SkipReturnDueToTradingAllowance(entry, tax_year_) &&
         entry.full_forms_required == full;
}

int CalcClass4Nic::count_pages(bool full) const {
  return static_cast<int>(std::ranges::count_if(
      involvements_, [&](const InvolvementTotalOffset& entry) { return has_pages(entry, full); }));
}

CalcClass4Nic& GetC4nicObject() {
  static CalcClass4Nic shared;
  shared.set_ClientNo(current_client().client_id);
  shared.set_TaxYear(current_client().tax_year);
  return shared;
}

void compute_class_4() {
  CalcClass4Nic& class_4 = GetC4nicObject();
  class_4.Reset();
  class_4.InitSelfEmpFigures();
  hand_over_sole_trades(class_4);  // before the losses of others are added
  class_4.InitLloydsFigures();
  class_4.InitPartnerFigures();
  class_4.CalcChargeableProfit();
  class_4.CalcC4Amounts();
  class_4.CheckInvolvementTotalOffsetFullFormsProperties();
  hand_over_class_4(class_4);
  if (current_client().tax_year < kFirstYearOfNewReturn) return;
  if (tax_data().ComputationFileFound && main_return_areas().main_return.integer(main_return_page::kLloydsPages) > 0) {
    tax_data().LoadClass2(current_client().int_ref(), current_client().tax_year, true);
  }
  main_return_areas().main_return.set_integer(main_return_page::kSelfEmploymentPages,
                                              class_4.get_InvolvementTotalOffsetFullFormsCount());
  tax_data().ReturnStatusValue = class_4.get_InvolvementTotalOffsetShortFormsCount();
}

// Class 4 ends with the tax year in which a person reaches the state pension age, Class 2 on that day.
void warn_of_contributions_as_a_man() {
  const ClientRecord& client = current_client().client;
  if (client.gender != 0 || letters_and_digits(client.title) == "mr") return;
  const int tax_year = current_client().tax_year;
  const DayNumber of_woman = state_pension_date(true, client.date_of_birth);
  if (of_woman == state_pension_date(false, client.date_of_birth) || of_woman > tax_year_end(tax_year)) return;
  const mm_buffer class_2 = tax_data().result(Result::kClass2);
  const bool would_pay_less = of_woman <= tax_year_start(tax_year)
                                  ? is_positive(class_2 + class_4_total())
                                  : is_positive(class_2) && tax_data().Class2AmountDueFlag;
  if (!would_pay_less) return;
  warn_about_return(
      "National Insurance is charged as for a man, whose state pension age is above that of a woman born on the same "
      "day. Enter the client's \"sex\".");
}

Class4NICData CalcClass2Nic::GetData(std::int32_t client_id, int tax_year) {
  Class4NICDA access({PMCO_INT_REF::kClient, client_id});
  const Class4NICData* settings = access.Read(tax_year);
  return settings ? *settings : Class4NICData();
}

CalcClass2Nic::CalcClass2Nic(std::int32_t client_id, int tax_year)
    : is_voluntary_(GetData(client_id, tax_year).get_C2Voluntary()) {
  if (!tax_data().is_of({PMCO_INT_REF::kClient, client_id}, tax_year)) return;
  total_profits_ = tax_data().result(Result::kProfitForNationalInsurance);
  due_ = tax_data().result(Result::kClass2);
}

bool has_weeks_of_class_2() {
  const CurrentClientContext& client = current_client();
  Class4NICData settings = CalcClass2Nic::GetData(client.client_id, client.tax_year);
  settings.set_TaxYear(client.tax_year);
  settings.set_C2Voluntary(true);
  const bool is_underwriter = tax_data().MainReturnFlagsCopy.integer(main_return_page::kLloydsPages) > 0;
  return is_positive(PersonalTax::Class2NicLogic::Get(client.client_id, settings, is_underwriter).GetAmountDue());
}

bool has_job_for_state_pension() {
  const double least_pay = year_rates().figure("national_insurance.class1.annual.lower_earnings_limit");
  return std::ranges::any_of(tax_data().GetStudentLoanEarnings(),
                             [&](const EmploymentEarnings& job) { return !is_below(job.p60_earnings, least_pay); });
}

}  // namespace quay
