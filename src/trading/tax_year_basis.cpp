#include "trading/tax_year_basis.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "rules/tax_years.h"
#include "trading/sole_trade_year.h"

namespace PersonalTax {

quay::DayNumber GetLastAPEndDateForBPs(const bp_defn& basis, int days) {
  return std::min(basis.dates.end - days, basis.left == quay::kNoDate ? quay::kOpenEnd : basis.left);
}

namespace Trades::TaxYearBasis::TransitionPeriod {
namespace {

using namespace quay;

std::optional<SoleTradeYear> year_of_involvement(std::int32_t involvement, int tax_year) {
  const std::vector<Trade> trades = trades_of(current_client().int_ref());
  const auto trade = std::ranges::find(trades, involvement, &Trade::number);
  auto year = trade == trades.end() ? std::nullopt : year_of_business(*trade, tax_year);
  return year && year->lacks_accounts ? std::nullopt : year;
}

ap_defn part_in(const AccountPeriod& period, const Period& days) {
  return {period, period.DaysIn(days), apportion(1, period.DaysIn(days), period.days()).amount};
}

BasisPart part_of_basis(const SoleTradeYear& year, const Period& days) {
  BasisPart part{days};
  for (const TradeAccounts& accounts : year.periods) {
    if (accounts.period.DaysIn(days) == 0) continue;
    part.periods.push_back({part_in(accounts.period, days), accounts.result(), accounts.result_in(days)});
  }
  return part;
}

TransitionBasisCalculation calculation_of(const TradeYear& year) {
  return {year.transition_profit, year.transition_profit_carried_forward, year.loss_against_profit,
          year.loss_against_transition_profit};
}

std::optional<Period> standard_part_of(const bp_defn& basis) {
  if (!basis.is_transition_bp) return std::nullopt;
  if (const auto model = GetTransitionBPData(basis.involvement_no)) return model->standard_part.dates;
  exgen_error(0, "A transition basis period has no figures of 2024");
  return std::nullopt;
}

}  // namespace

void SetCurrencyFields(std::int32_t client_id, int tax_year) {
  current_client().client_id = client_id;
  SetReportTaxYear(tax_year);
}

std::optional<TransitionBasisModel> GetTransitionBPData(std::int32_t involvement) {
  const auto year = year_of_involvement(involvement, kTransitionYear);
  if (!year) return std::nullopt;
  return TransitionBasisModel{part_of_basis(*year, year->basis.standard_part()),
                              part_of_basis(*year, year->basis.transition_part.value_or(Period()))};
}

std::optional<TaxYearBasisModel> GetTaxYearBasis(std::int32_t involvement, int tax_year) {
  const auto year = tax_year < kFirstYearOfTaxYearBasis ? std::nullopt : year_of_involvement(involvement, tax_year);
  if (!year) return std::nullopt;
  return TaxYearBasisModel{part_of_basis(*year, year->basis.days_taxed), calculation_of(year->result)};
}

std::optional<TransitionBasisCalculation> CreateTPPCalculationFromBasisData(const bp_defn& basis) {
  const int tax_year = tax_year_of(basis.dates.end);
  const auto year = tax_year < kTransitionYear ? std::nullopt : year_of_involvement(basis.involvement_no, tax_year);
  if (!year) return std::nullopt;
  return calculation_of(year->result);
}

void OverwriteAPDaysUsedAndFactorForTransitionBP(bp_defn& basis) {
  const auto days = standard_part_of(basis);
  if (!days) return;
  for (ap_defn& each : basis.periods) {
    each = part_in(each.period, *days);
    if (each.days_used == 0) return;
  }
}

void OverwriteAPDaysUsedAndFactorForTransitionAP(const bp_defn& basis, ap_defn& period) {
  if (const auto days = standard_part_of(basis)) period = part_in(period.period, *days);
}

}  // namespace Trades::TaxYearBasis::TransitionPeriod
}  // namespace PersonalTax
