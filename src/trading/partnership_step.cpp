#include "trading/partnership_step.h"

#include <algorithm>

#include "engine/output/box_notes.h"
#include "prepare/losses_carried_back.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/residence.h"
#include "taxdata/tax_data.h"
#include "trading/carried_amounts.h"
#include "trading/migration_records.h"
#include "trading/partnership_year.h"
#include "trading/sole_trade_records.h"
#include "trading/taxed_income.h"

namespace quay {
namespace {

using namespace partnership_page;
using namespace PersonalTax::Data;

constexpr MoneyField kTotalled[] = {kNonSavingsIncome,
                                    kTaxableProfit,
                                    kUkSavings,
                                    kForeignSavings,
                                    kOtherForeignProfit,
                                    kOffshoreFunds,
                                    kTaxedSavings,
                                    kDividends,
                                    kForeignTaxOffDividends,
                                    kLossAgainstIncome,
                                    kPropertyLossAgainstIncome,
                                    kHolidayLettingsLossAgainstIncome,
                                    kOverlapReliefOnUntaxedIncome,
                                    kPropertyFinanceCosts,
                                    kPropertyFinanceCostsBroughtForward,
                                    kPropertyFinanceCostsAllowed,
                                    kForeignFinanceCosts,
                                    kForeignFinanceCostsBroughtForward,
                                    kForeignFinanceCostsAllowed,
                                    kIncomeTaxDeducted,
                                    kSubcontractorDeductions,
                                    kDividendTaxCredits,
                                    kAllTaxDeducted,
                                    kNotionalTax,
                                    kTransitionProfit,
                                    kTransitionProfitOf2024,
                                    kLossAgainstTransitionProfit,
                                    kProfitUnderForeignIncomeClaim,
                                    kSavingsUnderForeignIncomeClaim,
                                    kOffshoreFundsUnderForeignIncomeClaim,
                                    kOtherForeignUnderForeignIncomeClaim,
                                    kDividendsUnderForeignIncomeClaim,
                                    kOtherTaxedUnderForeignIncomeClaim};

void add_to_totals(Record& totals, const Record& page) {
  for (const MoneyField field : kTotalled) totals.add(field, page.money(field));
  for (const RealField field : {kOverlapReliefOnUkSavings, kOverlapReliefOnForeignSavings}) {
    totals.set_real(field, totals.real(field) + page.real(field));
  }
}

// A pass may have to do without a source that bore foreign tax, to learn what UK tax it adds.
void RecordPartnershipTaxDeducted(PartnershipYear& year) {
  const IncomeByKind left_out = RecordTradeIncomeTaxedAtSource(year.share.trade, year.share.tax_year());
  for (const MoneyField field : {kShare, kAdjustedProfit, kProfitAfterLosses, kTaxableProfit, kNonSavingsIncome}) {
    year.page.add(field, minus(left_out.profit));
  }
  year.page.add(kForeignSavings, minus(left_out.interest));
  year.page.add(kDividends, minus(left_out.dividends));
}

void WriteCashBasisWithdrawalNotes(const SoleTradeYear& share) {
  const ChangeOfBasis& change = share.change_of_basis;
  if (is_zero(change.catch_up_charge) && is_zero(change.catch_up_later())) return;
  const auto line = [&](const std::string& text) {
    constexpr int kAdditionalInformationBox = 0;
    WriteBoxNote("%WCB " + text, kPartnershipNotes, share.trade.business(), share.trade.number(),
                 kAdditionalInformationBox, ReturnPage::PartnershipFull4);
  };
  line("Adjustment on withdrawal of cash basis");
  line("Share of adjustment\t" + FormatAmountWithCommas(change.catch_up_total));
  line("Charged to tax in earlier years\t" + FormatAmountWithCommas(change.catch_up_earlier));
  line("Charged to tax this year\t" + FormatAmountWithCommas(change.catch_up_charge));
}

void write_back(const PartnershipYear& year) {
  using namespace trade_overlap;
  const Trade& trade = year.share.trade;
  const int tax_year = year.share.tax_year();
  quay::write_back(year.share, year.page.money(kLossCarriedForward));
  bring_untaxed_overlap_forward(trade, tax_year + 1, year.untaxed_overlap_carried_forward);
  if (tax_year != kTransitionYear) return;
  trade.change(trade_overlap::layout(), trade.overlap_record(), tax_year, [&](Record& overlap) {
    overlap.set_money(kRelievedOnUkSavings, year.untaxed_relief.uk_savings);
    overlap.set_money(kRelievedOnForeignSavings, year.untaxed_relief.foreign_savings);
    overlap.set_money(kRelievedOnUntaxedIncome, year.untaxed_relief.other_income);
    overlap.set_money(kRelievedOnOtherIncome, year.untaxed_relief.excess);
  });
}

void WritePartnershipMigrationRecords(const PartnershipYear& year) {
  const SoleTradeYear& share = year.share;
  const Trade& trade = share.trade;
  if (share.tax_year() < kFirstYearOfMigrationRecords) return;
  auto basis = basis_for_migration(share, share.periods.back());
  basis.SetBasisPeriodAdjustment(year.page.money(kBasisAdjustment));
  basis.SetOverlapProfitArising(year.page.real(kOverlapArising));
  basis.SetOverlapReliefUsed(year.page.real(kOverlapReliefUsed));
  basis.SetOverlapProfitBroughtForward(year.page.real(kOverlapBroughtForward) +
                                       year.page.real(kUntaxedOverlapBroughtForward));
  basis.set_record_number(1, trade.business());
  migration_records().bases.push_back(basis);
  if (!share.figures.transition && share.tax_year() < kFirstYearOfTaxYearBasis) return;

  auto transition = transition_for_migration(share, share.periods.back());
  transition.SetOverlapReliefUsedUKUntaxedSavings(year.untaxed_relief.uk_savings);
  transition.SetOverlapReliefUsedForUntaxedSavings(year.untaxed_relief.foreign_savings);
  transition.SetOverlapReliefUsedUntaxedIncome(year.untaxed_relief.other_income);
  transition.SetOverlapReliefUsedOtherIncome(year.untaxed_relief.excess);
  transition.set_record_number(1, trade.business());
  migration_records().transitions.push_back(transition);
}

void WritePartnershipTransitionYearData(const PartnershipYear& year) {
  const Trade& trade = year.share.trade;
  if (year.share.tax_year() != kTransitionYear) return;
  TransitionYearTradeComputationData data;
  data.SetTransitionPeriodStartDate(year.share.basis.dates.start);
  data.SetAdjustedUKSavingsIncome(year.page.money(kUkSavings));
  data.SetAdjustedForeignSavingsIncome(year.page.money(kForeignSavings));
  data.SetOtherUntaxedIncome(year.page.money(kUntaxedIncome) + year.untaxed_relief.other_income);
  TransitionYearTradeComputationDA(trade.client(), kTransitionYear, trade.number()).Update(data);
}

void warn_of_time_abroad(const PartnershipYear& year) {
  const Trade& trade = year.share.trade;
  const std::string abroad = time_abroad(data_of<ResidenceDA>(trade.client(), year.share.tax_year()));
  const mm_buffer relieved = year.page.sum({kSavingsUnderForeignIncomeClaim, kOtherForeignUnderForeignIncomeClaim,
                                            kOffshoreFundsUnderForeignIncomeClaim, kDividendsUnderForeignIncomeClaim});
  const mm_buffer income =
      year.page.sum({kUkSavings, kForeignSavings, kTaxedSavings, kDividends, kOtherForeignProfit, kOffshoreFunds}) -
      relieved;
  if (!is_positive(income) || abroad.empty()) return;
  warn(trade.name() + ":  " + abroad +
       ", but the share of interest, dividends and foreign income is taxed in full. Enter only what the UK "
       "taxes.");
}

void count_pages(const std::vector<PartnershipYear>& years) {
  const auto full = static_cast<int>(std::ranges::count_if(years, &PartnershipYear::needs_full_pages));
  Record& main_return = main_return_areas().main_return;
  main_return.set_integer(main_return_page::kPartnershipFullPages, full);
  main_return.set_integer(main_return_page::kPartnershipShortPages, static_cast<int>(years.size()) - full);
}

}  // namespace

void ComputePartnershipIncome(const PMCO_INT_REF& client, int tax_year, const PersonalTax::Adjustments* adjustments) {
  std::vector<PartnershipYear> years = partnership_years(client, tax_year, adjustments);
  for (const PartnershipYear& year : years) {
    for (const Warning& warning : year.share.warnings) excep_save(warning.code, kNoKind, warning.text);
  }
  std::erase_if(years, [](const PartnershipYear& year) { return year.share.lacks_accounts; });
  count_pages(years);

  Record& totals = tax_data().PartnershipTotals;
  totals.clear();
  const bool writes_back = run_writes_back(adjustments);
  std::int32_t sequence = basis_period_page::kFirstSequenceOfPartnerships;
  for (PartnershipYear& year : years) {
    const Trade& trade = year.share.trade;
    warn_of_time_abroad(year);
    warn_of_loss_carried_back(
        trade.name(), SavedTax::kIncomeTaxAndClass4,
        loss_against_earlier_years(year.share) + year.page.money(kHolidayLettingsLossCarriedBack));
    RecordPartnershipTaxDeducted(year);
    write_return_record(year.page, client.id, kRecord, trade.business(), trade.number(), year.needs_full_pages);
    sequence = write_basis_period(year.share, sequence);
    write_change_of_basis(trade, tax_year, year.share.change_of_basis, writes_back);
    WriteCashBasisWithdrawalNotes(year.share);
    add_to_totals(totals, year.page);
    if (writes_back) write_back(year);
    if (adjustments) continue;
    WritePartnershipMigrationRecords(year);
    WritePartnershipTransitionYearData(year);
  }
}

}  // namespace quay
