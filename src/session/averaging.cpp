#include "session/averaging.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/environment.h"
#include "engine/output/warnings.h"
#include "engine/remembered_values.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"
#include "run/computation_run.h"
#include "session/other_year.h"
#include "store/return_dates.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "trading/averaging/averaging_records.h"
#include "trading/missing_facts.h"
#include "worksheets/marriage_allowance_status.h"
#include "worksheets/results.h"

namespace quay {
namespace {

using PersonalTax::FarmersAveragingCalc;

// Of the last run. They are collected with the tax, but a claim changes only tax: TMA 1970 Sch 1B para 3.
double student_loan_repayments() {
  if (tax_data().ComputationFileFound) {
    return result_figure(Result::kStudentLoanRepayment) + result_figure(Result::kPostgraduateLoanRepayment);
  }
  LiabilityResult sheet;
  return read_result(sheet) ? sheet.student_loan.amount : 0;
}

struct TaxOfYear {
  double total;
  double class_2;
};

// None when the accounts of any trade are missing, the run fails or it has no tax figure.
std::optional<TaxOfYear> GetAveragedYearTaxLiability(int tax_year, const PersonalTax::Adjustments& adjustments,
                                                     Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (!has_all_accounts(current_client().int_ref(), tax_year)) return std::nullopt;
  const OtherYear earlier(tax_year);
  current_client().run_kind = kWhatIfRun;
  mm_buffer total;
  if (!RunFullComputation(&adjustments, trigger) || !tax_data().has_tax_figure(tax_year) ||
      !VOX_Env_Recall(kRememberedTotalTax, total)) {
    return std::nullopt;
  }
  total -= marriage_allowance_still_to_come_off();
  return TaxOfYear{to_pence(total.amount - student_loan_repayments(), kTruncate).amount,
                   result_figure(Result::kClass2)};
}

}  // namespace

void FarmersAveraging::Calculate() {
  const PMCO_INT_REF client = current_client().int_ref();
  const std::size_t errors_before = reported_error_count();
  calc_ = read_averaging_claims(client, current_client().tax_year);
  StoreAveragingAdjustments(client, calc_);
  if (environment()->mode == kShortRun) return;
  RefreshCalculation();
  if (reported_error_count() == errors_before) StoreTaxOverpayment(client, calc_);
}

void FarmersAveraging::ProcessInvolvements() {
  calc_ = read_averaging_claims(current_client().int_ref(), current_client().tax_year, kLongAveragingPeriod);
}

void FarmersAveraging::SetCalcAveraging(std::int32_t involvement, bool on) {
  auto* trade = calc_.GetInvolvement(involvement);
  if (!trade) return;
  trade->logic.SetCalcAveraging(on);
  calc_.SetRequiresRefresh();
}

void FarmersAveraging::SetPeriodLength(std::int32_t involvement, int years) {
  auto* trade = calc_.GetInvolvement(involvement);
  if (!trade) return;
  trade->logic.SetPeriodLength(years);
  calc_.SetRequiresRefresh();
}

void FarmersAveraging::SetLossCarriedBack(std::int32_t involvement, int tax_year, double amount) {
  auto* trade = calc_.GetInvolvement(involvement);
  if (trade && trade->logic.SetLossCarriedBack(tax_year, amount)) calc_.SetRequiresRefresh();
}

void FarmersAveraging::RefreshCalculation() {
  std::vector<FarmersAveragingCalc::TaxLiability> liabilities;
  for (int back = 1; back < calc_.MaximumAveragingPeriod(); ++back) {
    const int year = calc_.GetTaxYear() - back;
    const auto* known = calc_.GetTaxLiability(year);
    const auto before = known ? TaxOfYear{known->before, known->class_2_before}
                              : GetAveragedYearTaxLiability(year, calc_.CreateBeforeAdjustments(year), trigger_);
    if (!before) break;
    const auto after = known && !known->requires_refresh
                           ? TaxOfYear{known->after, known->class_2_after}
                           : GetAveragedYearTaxLiability(year, calc_.CreateAdjustments(year), trigger_);
    if (!after) break;
    liabilities.push_back({year, before->total, after->total, before->class_2, after->class_2});
  }
  calc_.SetTaxLiabilities(std::move(liabilities));
}

void FarmersAveraging::save_warnings() const {
  for (const FarmersAveragingCalc::Involvement& trade : calc_.GetInvolvements()) {
    for (const std::string& text : trade.logic.warnings()) {
      warn(trade.name + ":  " + text);
    }
  }
  // HMRC's guidance says "tax and NICs" in one place, and "tax and Class 4" in another.
  for (const FarmersAveragingCalc::TaxLiability& year : calc_.GetTaxLiabilities()) {
    if (is_equal(year.class_2_before, year.class_2_after)) continue;
    warn(
        strprintf("Averaging changes the Class 2 of %d from £%.2f to £%.2f, and that is in the adjustment for "
                  "earlier years. Please check with HMRC: the year's state pension may rest on it.",
                  year.tax_year, year.class_2_before, year.class_2_after));
  }
  if (!calc_.has_all_liabilities() && environment()->mode != kShortRun) {
    warn(kEarlierTaxIsUnknown);
  }
  CheckFollowingYearFinalReturn();
}

void FarmersAveraging::CheckFollowingYearFinalReturn() const {
  if (!has_averaging_claim(current_client().int_ref(), calc_.GetTaxYear() + 1)) return;
  PersonalTax::Data::ReturnDatesDA following(current_client().int_ref(), calc_.GetTaxYear() + 1);
  if (!following.Read() || !following.GetReturnDates().is_final()) return;
  warn_about_return(
      "A final return has been produced for the following year. Changes to this year's details may affect any farmer's "
      "averaging calculations for the following year. You may need to re-generate the return for the following year.");
}

FarmersAveragingCalc& averaging_of_last_run() {
  static FarmersAveragingCalc calc;
  return calc;
}

}  // namespace quay
