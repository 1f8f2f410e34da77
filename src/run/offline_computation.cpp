#include "run/offline_computation.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"
#include "prepare/gains/foreign_tax_credits.h"
#include "records/fields/capital_gains.h"
#include "records/fields/main_return.h"
#include "rules/gains/gains_years.h"
#include "rules/tax_years.h"
#include "run/capital_gains.h"
#include "run/tax_figure.h"
#include "store/gains_relief.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

// Foreign income that isn't to be taxed in this pass.
std::map<int, double*> income_left_out(TaxData& figures) {
  auto& left_out = figures.NicFigures;
  return {{tracked::kNonSavings, &left_out[NicFigure::kNonSavingsLeftOut]},
          {tracked::kLumpSums, &left_out[NicFigure::kLumpSumsLeftOut]},
          {tracked::kDividendsWithoutCredit, &left_out[NicFigure::kDividendsWithoutCreditLeftOut]},
          {tracked::kSavings, &left_out[NicFigure::kSavingsLeftOut]},
          {tracked::kRemittedDividends, &left_out[NicFigure::kRemittedDividendsLeftOut]},
          {tracked::kDividends, &left_out[NicFigure::kDividendsLeftOut]},
          {tracked::kFurtherSavings, &figures.RunFigure2},
          {tracked::kFurtherDividends, &figures.RunFigure1},
          {tracked::kForeignEstate, &left_out[NicFigure::kNonSavingsLeftOut]},
          {tracked::kProperty, &left_out[NicFigure::kNonSavingsLeftOut]},
          {tracked::kLloyds, &left_out[NicFigure::kNonSavingsLeftOut]},
          {tracked::kEntity, &left_out[NicFigure::kNonSavingsLeftOut]}};
}

SundryFigure place_of_extra(int kind) {
  if (kind == tracked::kEntity) return SundryFigure::kFinanceCostsLeftOut;
  return kind == tracked::kForeignEstate ? SundryFigure::kExtraLeftOut : SundryFigure::kTaxPaidByEstatesLeftOut;
}

using TrackedSource = CForeignTaxReliefManager::TrackedSource;

void leave_out(TaxData& figures, const TrackedSource& source) {
  const bool taxed_as_remitted = (source.kind == tracked::kSavings || source.kind == tracked::kDividends) &&
                                 figures.Rates.tax_year() >= 2009 && figures.Residence.get_ClaimingRemittanceBasis();
  *income_left_out(figures).at(taxed_as_remitted ? tracked::kNonSavings : source.kind) += source.gross;
  auto& parts = figures.SundryFigures;
  parts[place_of_extra(source.kind)] += source.extra;
  if (source.kind == tracked::kProperty) parts[SundryFigure::kForeignPropertyLeftOut] += source.gross;
  if (source.kind == tracked::kLloyds) parts[SundryFigure::kLloydsProfitLeftOut] += source.gross;
}

void leave_nothing_out(TaxData& figures) {
  using enum SundryFigure;
  for (const auto& [kind, income] : income_left_out(figures)) *income = 0;
  for (const auto part :
       {kExtraLeftOut, kTaxPaidByEstatesLeftOut, kFinanceCostsLeftOut, kForeignPropertyLeftOut, kLloydsProfitLeftOut}) {
    figures.SundryFigures[part] = 0;
  }
}

// The credit is the last of the reductions, and limited by what a source adds after the others: TIOPA 2010 s36.
double tax_before_foreign_tax_credit() {
  const double tax =
      result_figure(Result::kIncomeTaxCharged) - result_figure(Result::kReductionsBeforeForeignTaxCredit);
  return std::max(tax, 0.0) + result_figure(Result::kCreditsOfIncomeLeftOut);
}

double in_pounds(double relief) {
  return ttround(relief, 0, kRoundUp);
}

void warn_of_better_order(double credit, double in_better_order) {
  if (!is_above(in_better_order, credit)) return;
  warn_about_return(strprintf(
      "Foreign Income\nThe credit for foreign tax is £%.0f, with the income of the highest foreign rate taken "
      "first. Another order, which the client may choose, gives £%.0f: to claim it, enter that as "
      "\"foreign_tax_credit\" in \"foreign_pages\"",
      credit, in_better_order));
}

// Whether it is due hangs on all the client's income, also where the tax without some of it is asked for.
std::int32_t marriage_allowance_that_is_due(const TaxData& figures) {
  const bool is_due =
      result_figure(Result::kAllowanceGivenToTheSpouse) + result_figure(Result::kAllowanceReceivedFromTheSpouse) > 0;
  return is_due ? figures.MarriageAllowanceTransfer : 0;
}

bool claims_an_allowance(const PersonalTax::Data::ResidenceData& residence) {
  return residence.get_ClaimPersonalAllowance() || residence.get_ClaimPAonDoubleTaxationAreement();
}

}  // namespace

OfflineComputation::OfflineComputation(ComputationRun& run)
    : run_(run), boxes_(run.computation_file, run.tax_year, run.trigger, figure_tables()) {}

void OfflineComputation::compute() {
  boxes_.LoadComp();
  tax_data().RoundPensionChargeFigures(run_.tax_year);
  run_boxes();
  if (run_.tax_year >= kFirstYearOfNewReturn) set_exempt_amount_against_gains();
  credit_foreign_tax();
  if (tax_data().NicFigures[NicFigure::kLimitPass] == 1) find_normal_liability();
  if (run_.tax_year >= 2022) store_gains_summary(run_.client.id, run_.tax_year);
  keep_results();
}

void OfflineComputation::run_boxes() {
  boxes_.RunComputation();
  if (run_.tax_year < kTransitionYear || !(result_figure(Result::kTransitionProfit) > 0)) return;
  tax_data().ClearAccumulatedResults();
  tax_data().RerunFlag = true;
  boxes_.RunComputation();
  tax_data().RerunFlag = false;
}

void OfflineComputation::run_boxes_again() {
  tax_data().ClearAccumulatedResults();
  run_boxes();
}

void OfflineComputation::set_exempt_amount_against_gains() {
  write_gains_bands(run_.client.id);
  limit_credits_on_gains();
  mark_foreign_pages_of_gains();
  tax_gains_after_exempt_amount();
  store_gains_summary(run_.client.id, run_.tax_year);
  if (run_.tax_year >= kFirstYearOfGainsBands) write_gains_bands(run_.client.id);
}

void OfflineComputation::tax_gains_after_exempt_amount() {
  TaxData& figures = tax_data();
  figures.CreateCgtFtcr(run_.client.id, PersonalTax::GetCGExemptAmount(run_.tax_year, run_.client.id));
  if (run_.tax_year >= kFirstYearOfGainsBands) reduce_gains_by_exempt_amount(figures);
  run_boxes_again();
}

void OfflineComputation::limit_credits_on_gains() {
  Record& summary = tax_data().CapitalGainsSummaryCopy;
  const Record of_all_gains = summary;
  const auto credits = limit_foreign_tax_credits_on_gains(run_.client, run_.tax_year, [&](const Record& gains) {
    summary = gains;
    tax_gains_after_exempt_amount();
    return result_figure(Result::kGainsTaxBeforeCredit);
  });
  summary = of_all_gains;
  if (credits) summary.set_money(gains_page::kForeignTaxCredit, *credits);
}

void OfflineComputation::credit_foreign_tax() {
  std::vector<TrackedSource> sources;
  std::int32_t& marriage_allowance = tax_data().MarriageAllowanceTransfer;
  const auto entered_allowance = std::exchange(marriage_allowance, marriage_allowance_that_is_due(tax_data()));
  const double tax_with_all = tax_before_foreign_tax_credit();
  double tax_without_any = tax_with_all;
  run_.tracker.SetFirstTotal(result_figure(Result::kTotalIncomeOfAllSources) - result_figure(Result::kDeductions));
  run_.tracker.CreditSources(tax_with_all, [&](const TrackedSource& source) {
    sources.push_back(source);
    tax_without_any = tax_without(source);
    return CForeignTaxReliefManager::BoxResult{tax_without_any, result_figure(Result::kTopSlicingRelief),
                                               result_figure(Result::kPersonalAllowanceLeft)};
  });
  const bool has_sources = !sources.empty();
  const double in_better_order = credit_in_better_order(std::move(sources), tax_with_all, tax_without_any);
  leave_nothing_out(tax_data());
  marriage_allowance = entered_allowance;
  if (take_foreign_tax_credit(has_sources, in_better_order)) run_boxes_again();
}

// And without those that were left out before it.
double OfflineComputation::tax_without(const TrackedSource& source) {
  leave_out(tax_data(), source);
  run_boxes_again();
  return tax_before_foreign_tax_credit();
}

// The law lets the client choose the order (TIOPA 2010 s36), but here it is fixed. In any order all sources together
// bear the same UK tax, so another one helps only where some of that is left, and some foreign tax too.
double OfflineComputation::credit_in_better_order(std::vector<TrackedSource> sources, double tax_with_all,
                                                  double tax_without_any) {
  const double credit = run_.tracker.GetBalanceFloored().amount;
  double foreign_tax = 0;
  for (const TrackedSource& source : sources) foreign_tax += source.foreign_tax;
  const double most = std::min(foreign_tax, tax_with_all - tax_without_any);
  if (!is_above(in_pounds(most), in_pounds(credit)) || entered_foreign_tax_credit()) return credit;
  return std::max(credit, credit_in_best_order(std::move(sources), tax_with_all));
}

// Every order of the sources with the most foreign tax is tried, after the others. Those still taxed tell what the next
// one bears, whatever went before, so a computation for each selection of them is enough.
double OfflineComputation::credit_in_best_order(std::vector<TrackedSource> sources, double tax_with_all) {
  constexpr std::size_t kMostInEveryOrder = 6;
  std::ranges::stable_sort(sources, {}, &TrackedSource::foreign_tax);
  const std::size_t others = sources.size() - std::min(sources.size(), kMostInEveryOrder);
  const auto credit_for = [&](std::size_t source, double tax_with_it, double tax_without_it) {
    return std::clamp(tax_with_it - tax_without_it, 0.0, sources[source].foreign_tax);
  };

  leave_nothing_out(tax_data());
  double credit_of_others = 0;
  for (std::size_t source = 0; source < others; ++source) {
    const double tax_with_it = std::exchange(tax_with_all, tax_without(sources[source]));
    credit_of_others += credit_for(source, tax_with_it, tax_with_all);
  }

  std::vector<double> tax(std::size_t{1} << (sources.size() - others)), credit(tax.size());
  for (std::size_t taxed = 0; taxed < tax.size(); ++taxed) {  // a bit for each source
    leave_nothing_out(tax_data());
    for (std::size_t source = 0; source < sources.size(); ++source) {
      if (source < others || !(taxed >> (source - others) & 1)) leave_out(tax_data(), sources[source]);
    }
    run_boxes_again();
    tax[taxed] = tax_before_foreign_tax_credit();
    for (std::size_t source = others; source < sources.size(); ++source) {
      const std::size_t without_it = taxed & ~(std::size_t{1} << (source - others));
      if (without_it == taxed) continue;
      credit[taxed] = std::max(credit[taxed], credit[without_it] + credit_for(source, tax[taxed], tax[without_it]));
    }
  }
  return credit_of_others + credit.back();
}

// Whether the boxes must take account of it.
bool OfflineComputation::take_foreign_tax_credit(bool has_sources, double in_better_order) {
  TaxData& figures = tax_data();
  const bool has_foreign_pages =
      figures.MainReturnFlagsCopy.yes(main_return_page::kHasForeignPages) || run_.tax_year < kFirstYearOfNewReturn;
  const auto entered = has_foreign_pages ? entered_foreign_tax_credit() : std::nullopt;
  if (has_foreign_pages && (has_sources || entered)) {
    figures.TrackerBalance = in_pounds(entered.value_or(run_.tracker.GetBalanceFloored()).amount);
    figures.TrackerBalanceFromYearData = entered.has_value();
    if (!entered) warn_of_better_order(figures.TrackerBalance, in_pounds(in_better_order));
  }
  return has_sources || entered;
}

// The limit on a non-resident's liability is known by now. What would be due without it goes into the same results, and
// the computation file takes the lower of both.
void OfflineComputation::find_normal_liability() {
  TaxData& figures = tax_data();
  const bool has_allowance = claims_an_allowance(figures.Residence);
  if (run_.tax_year < kFirstYearOfNewReturn && !has_allowance) return;
  const double limit = result_figure(Result::kTaxToCompareWithTheLimit);
  figures.NicFigures[NicFigure::kLimitOnLiability] = limit;
  if (!has_allowance) figures.Rates.GetAllowances()[kPersonalAllowance] = 0;
  figures.NicFigures[NicFigure::kLimitPass] = 0;
  figures.NicFigures[NicFigure::kNormalLiabilityPass] = 1;
  run_boxes_again();

  const double normal_liability = result_figure(Result::kTaxToCompareWithTheLimit);
  const bool is_limited = is_above(normal_liability, limit);
  if (run_.tax_year == 2021) figures.Exclusion131 = is_limited;
  if (run_.tax_year == 2023) figures.Exclusion143 = ttdoubcmp(normal_liability, limit) >= 0;
  // The report shows the limit: until 2021 only when it is the lower.
  if (run_.tax_year >= 2022 || is_limited) figures.NicFigures[NicFigure::kLimitPass] = 1;
  if (run_.tax_year >= kFirstYearOfGainsBands) write_gains_bands(run_.client.id);
}

void OfflineComputation::keep_results() {
  tax_data().Residence.set_Remit_adjustments(result_figure(Result::kRemittanceBasisChargeOnGains));  // for the return
  computed_boxes() = *boxes_.GetBoxList();
  tax_data().NoReturnPagesFlag = !boxes_.SignificantDataFound();
  run_.has_figures = !boxes_.Failed();
}

}  // namespace quay
