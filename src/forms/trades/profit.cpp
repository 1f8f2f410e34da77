#include "forms/trades/page_set.h"
#include "forms/trades/shared_boxes.h"
#include "rules/tax_years.h"

// From the last accounts to the profit that is taxed. The figures are those of the tax computation.
namespace quay::forms::self_employment {
namespace {

enum ProfitBox {
  kBasisStart = 10,
  kBasisEnd,
  kIsOldTrade,
  kIsNewTrade,
  kOldProfit,
  kResult,
  kCharges,
  kAllowances,
  kAdjustment,
  kAveraging,
  kOldAdjustedProfit,
  kOldAveraging,
  kOldCharges,
  kOldAllowances,
  kProfit,
  kLoss,
  kLossAgainstIncome,
  kLossCarriedBack,
  kLossCarriedForward,
  kLossBroughtForward,
  kLossUsed,
  kProfitAfterLosses,
  kOtherIncome,
  kTaxableProfit,
  kIsProvisional,
  kOverlapBroughtForward = 36,
  kOverlapUsed,
  kOverlapCarriedForward,
  kChangeOfBasis,  // the run's note on the catch-up charge names it by this number
  kDeductedByContractors = 43,
  kOtherTaxDeducted,
  kLossUsedOtherwise
};

constexpr BoxRow kProfitBoxes[] = {
    heading("The basis period"),
    {kBasisStart, "3.68 1998:3.71 2001:3.74", "First day", kDate},
    {kBasisEnd, "3.69 1998:3.72 2001:3.75", "Last day", kDate},

    heading("A business that began before 6 April 1994"),
    {kIsOldTrade, "3.69A 1998:-", "The transitional rules apply", kTick},
    {kOldProfit, "3.70 1998:-", "Profit of these accounts", kMoney},
    {kOldAdjustedProfit, "3.71 1998:-", "Profit as adjusted for the tax year", kMoney},
    {kOldAveraging, "3.72 1998:-", "Adjustment for averaging", kMoney},
    {kOldCharges, "3.73 1998:-", "Balancing charges", kMoney},
    {kOldAllowances, "3.74 1998:-", "Less capital allowances", kMoney},

    heading("From the accounts to the tax year"),
    {kIsNewTrade, "3.69A 1998:-", "The current-year basis applies", kTick},
    {kResult, "3.75 1998:3.73 2001:3.76", "Profit or loss of these accounts", kMoney},
    {kCharges, "3.76 1998:-", "Balancing charges", kMoney},
    {kAllowances, "3.77 1998:-", "Less capital allowances", kMoney},
    {kAdjustment, "3.78 1998:3.74 2001:3.77", "Adjustment to arrive at the basis period", kMoney},
    {kOverlapBroughtForward, "- 1998:3.75 2001:3.78", "Overlap profit brought forward", kMoney},
    {kOverlapUsed, "- 1998:3.76 2001:3.79", "Less overlap relief used this year", kMoney},
    {kOverlapCarriedForward, "- 1998:3.77 2001:3.80", "Overlap profit carried forward", kMoney},
    {kAveraging, "3.79 1998:3.78 2001:3.81", "Adjustment for averaging", kMoney},
    {kChangeOfBasis, "- 2000:3.78A 2001:3.82", "Adjustment on a change of accounting basis", kMoney},

    heading("The year's profit or loss"),
    {kProfit, "3.80 1998:3.79 2001:3.83", "Net profit", kMoney},
    {kLoss, "3.81 1998:3.80 2001:3.84", "Allowable loss", kMoney},
    {kLossAgainstIncome, "3.82 1998:3.81 2001:3.85", "Loss set against other income of the year", kMoney},
    {kLossCarriedBack, "3.83 1998:3.82 2001:3.86", "Loss carried back", kMoney},
    {kLossUsedOtherwise, "", "Loss used otherwise, such as against gains", kMoney},
    {kLossCarriedForward, "3.84 1998:3.83 2001:3.87", "Loss carried forward", kMoney},
    {kLossBroughtForward, "3.85 1998:3.84 2001:3.88", "Loss brought forward", kMoney},
    {kLossUsed, "3.86 1998:3.85 2001:3.89", "Of that, used this year", kMoney},
    {kProfitAfterLosses, "3.87 1998:3.86 2001:3.90", "Profit after losses brought forward", kMoney},
    {kOtherIncome, "3.88 1998:3.87 2001:3.91", "Other business income", kMoney},
    {kTaxableProfit, "3.89 1998:3.88 2001:3.92", "Total taxable profit of this business", kMoney},
    {kIsProvisional, "- 1998:3.72A 2001:3.93", "That figure is provisional", kTick},
};

// On page 4 until 2000, then on page 3.
constexpr BoxRow kClass4Boxes[] = {
    heading("Class 4 National Insurance"),
    {kClass4Excepted, "3.90 1998:3.89 2001:3.94 2004:-", "Excepted, or deferred", kTick},
    {kClass4Excepted, "- 2004:3.94", "Excepted", kTick},
    {kClass4Deferred, "- 2004:3.95", "Deferred", kTick},
    {kClass4Deduction, "3.91 1998:3.90 2001:3.95 2004:3.96", "Adjustment to the profit that bears it", kMoney},
    {kClass4Due, "3.92 1998:3.91 2001:3.96 2004:-", "Contributions due", kMoney},

    heading("Tax taken off the income"),
    {kDeductedByContractors, "3.93 1998:3.92 2001:3.97", "By contractors in the construction industry", kMoney},
    {kOtherTaxDeducted, "- 1999:3.120 2001:3.98", "By others", kMoney},
};

void fill_transitional_adjustments(Boxes& boxes, const PageSet& set) {
  const BasisProfit& figures = set.year.figures;
  boxes.tick(kIsOldTrade);
  boxes.money(kOldProfit, set.figures.profit());
  boxes.money(kOldAdjustedProfit, not_below_zero(set.figures.profit() + figures.adjustment));
  boxes.money(kOldAveraging, set.year.claims.averaging_adjustment);
  boxes.money(kOldCharges, figures.balancing_charges);
  boxes.money(kOldAllowances, figures.capital_allowances);
}

void fill_adjustments(Boxes& boxes, const PageSet& set) {
  const SoleTradeYear& year = set.year;
  const double shown = set.SEFiguresSuppressed() ? 0 : set.result();
  boxes.tick(kIsNewTrade);
  boxes.money(kResult, shown);
  boxes.money(kCharges, set.figures.balancing_charges);
  boxes.money(kAllowances, set.figures.capital_allowances);
  boxes.money(kAdjustment, year.figures.adjustment + set.result() - shown);
  boxes.money(kOverlapBroughtForward, year.overlap_brought_forward.profit);
  boxes.money(kOverlapUsed, year.figures.overlap_used.profit);
  boxes.money(kOverlapCarriedForward, year.figures.overlap_carried_forward.profit);
  boxes.money(kAveraging, year.claims.averaging_adjustment);
  if (!is_zero(year.change_of_basis.of_year())) boxes.money(kChangeOfBasis, year.change_of_basis.of_year());
  if (year.change_of_basis.catch_up_lacks_total && boxes.has(kChangeOfBasis)) {
    warn_about_print(
        "The Cash Basis adjustment may be incorrect, please enter the details including Total and Yearly charge as "
        "appropriate");
  }
}

void fill_losses(Boxes& boxes, const SoleTradeYear& year) {
  const TradeYear& result = year.result;
  const double after_losses = result.trading_profit - year.claims.other_business_income;
  boxes.money(kProfit, after_losses + result.loss_against_profit);
  boxes.money(kLoss, result.loss);
  boxes.money(kLossAgainstIncome, result.loss_uses.against_income);
  boxes.money(kLossCarriedBack, result.loss_uses.carried_back);
  boxes.money(kLossUsedOtherwise, result.loss_uses.otherwise);
  boxes.money(kLossCarriedForward, result.loss_left);
  boxes.money(kLossBroughtForward, year.claims.loss_brought_forward);
  boxes.money(kLossUsed, result.loss_against_profit);
  boxes.money(kProfitAfterLosses, after_losses);
  boxes.money(kOtherIncome, year.claims.other_business_income);
}

}  // namespace

constexpr Rows kProfitRows = kProfitBoxes, kClass4Rows = kClass4Boxes;

void fill_profit(Boxes& boxes, const PageSet& set) {
  const SoleTradeYear& year = set.year;
  boxes.money(kTaxableProfit, year.result.trading_profit);
  boxes.tick(kIsProvisional, set.entered.get_Provisional());
  if (!set.shows_workings()) return;

  boxes.date(kBasisStart, year.basis.relevant_period.value_or(year.basis.dates).start);
  boxes.date(kBasisEnd, year.basis.dates.end);
  if (year.tax_year() == kYearOfTransitionalBasis && year.figures.rule != BasisRule::kCurrentYear) {
    fill_transitional_adjustments(boxes, set);
  } else {
    fill_adjustments(boxes, set);
  }
  fill_losses(boxes, year);
}

void fill_tax_deducted(Boxes& boxes, const PageSet& set) {
  const SoleTradeYear& year = set.year;
  const mm_buffer without_a_box = boxes.has(kOtherTaxDeducted) ? mm_buffer() : year.other_tax_deducted;
  boxes.money(kDeductedByContractors, year.deducted_by_contractors + without_a_box);
  boxes.money(kOtherTaxDeducted, year.other_tax_deducted);
}

}  // namespace quay::forms::self_employment
