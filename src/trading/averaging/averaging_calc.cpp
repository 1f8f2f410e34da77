#include "trading/averaging/averaging_calc.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "platform/money/money.h"

namespace PersonalTax {

void FarmersAveragingCalc::AddInvolvement(Involvement involvement) {
  involvements_.push_back(std::move(involvement));
}

FarmersAveragingCalc::Involvement* FarmersAveragingCalc::GetInvolvement(std::int32_t number) {
  const auto found = std::ranges::find(involvements_, number, &Involvement::number);
  return found == involvements_.end() ? nullptr : &*found;
}

int FarmersAveragingCalc::MaximumAveragingPeriod() const {
  int years = 1;
  for (const Involvement& each : involvements_) {
    if (each.logic.GetAveragingApplies()) years = std::max(years, each.logic.GetPeriodLength());
  }
  return years;
}

Adjustments FarmersAveragingCalc::adjustments_of(int tax_year, bool with_claims) const {
  Adjustments adjustments;
  for (const Involvement& each : involvements_) {
    const double amount =
        each.logic.added_by_earlier_claims(tax_year) + (with_claims ? each.logic.added_by_claim(tax_year) : 0);
    adjustments.push_back(std::make_unique<FarmersAveragingAdjustment>(each.number, amount));
  }
  return adjustments;
}

void FarmersAveragingCalc::SetTaxLiabilities(std::vector<TaxLiability> liabilities) {
  liabilities_ = std::move(liabilities);
}

const FarmersAveragingCalc::TaxLiability* FarmersAveragingCalc::GetTaxLiability(int tax_year) const {
  const auto found = std::ranges::find(liabilities_, tax_year, &TaxLiability::tax_year);
  return found == liabilities_.end() ? nullptr : &*found;
}

void FarmersAveragingCalc::SetRequiresRefresh() {
  for (TaxLiability& liability : liabilities_) liability.requires_refresh = true;
}

bool FarmersAveragingCalc::has_all_liabilities() const {
  return std::ssize(liabilities_) == MaximumAveragingPeriod() - 1;
}

double FarmersAveragingCalc::GetTaxOverpayment() const {
  double total = 0;
  for (const TaxLiability& liability : liabilities_) total += liability.overpaid();
  return quay::to_pence(total, quay::kRoundNearest).amount;
}

}  // namespace PersonalTax
