#include "worksheets/worksheets.h"

#include "engine/client/current_client.h"
#include "engine/remembered_values.h"
#include "records/main_return.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

void collect(Worksheet& sheet) {
  collect_income(sheet);
  WarnClass4NicDeferral(sheet);
  collect_deductions(sheet);
  ComputeWorksheetAllowances(sheet);
  GetReliefClaimFigures(sheet);
  set_off_allowances(sheet);
}

void tell_tracker(const Worksheet& sheet) {
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  if (tracker.IsCollecting()) {
    tracker.SetFirstTotal(sheet.income.total_income - sheet.income.deductions);
  } else {
    tracker.AddToCurrentEntryA(sheet.income.allowances);
    tracker.AddToCurrentEntryB(sheet.further.top_slicing_relief);
  }
}

void tax_income(Worksheet& sheet) {
  work_out_notional_tax(sheet);
  spread_over_bands(sheet);
  tax_bands(sheet);
  if (sheet.tax_year >= kFirstYearOfTaxCalculationGuide) {
    CalcTopSlicingRelief(sheet);
  } else {
    CalcTopSlicingReliefPre2001(sheet);
  }
  tell_tracker(sheet);
  if (foreign_tax_relief().final_pass()) {
    sheet.allowances.foreign_tax_credit = foreign_tax_relief().GetBalanceFloored();
  }
  cap_bonus_securities_relief(sheet);
  relieve_share_schemes_tax(sheet);
  set_off_top_slices(sheet);
}

void finish(Worksheet& sheet) {
  if (sheet.tax_year == 2001) {
    find_bands_for_gains_of_2001(sheet);
  } else {
    find_bands_for_gains(sheet);
  }
  tax_gains(sheet);
  sheet.student_loan = student_loan_repayment(sheet);
  reduce_tax(sheet);
  work_out_liability(sheet);
  work_out_balancing_payment(sheet);
  work_out_next_year_payments(sheet);
  if (sheet.tax_year < kFirstYearOfNewReturn) ComputeCgtRateBands(sheet.gains_tax);
  VOX_Env_Remember(kRememberedTotalTax, sheet.liability.total_due);
  foreign_tax_relief().SetLimit(sheet.liability.total_due.amount);
}

void finish_2000(Worksheet& sheet) {
  tax_gains_of_2000(sheet);
  write_gains_bands_of_2000(sheet);
  work_out_payments_of_2000(sheet);
  VOX_Env_Remember(kRememberedTotalTax, sheet.payments_due.total_due);
  foreign_tax_relief().SetLimit(sheet.payments_due.total_due.amount);
}

void store(const Worksheet& sheet) {
  write_result(sheet.by_band);
  write_result(sheet.income);
  write_result(sheet.tax_paid);
  write_result(sheet.further);
  write_result(sheet.allowances);
  write_result(sheet.dividend_credits_2000);
  if (sheet.tax_year >= kFirstYearOfTaxCalculationGuide) {
    write_result(sheet.liability);
    write_result(sheet.payments);
    write_result(sheet.next_year);
    write_result(sheet.bands_for_gains);
    write_result(sheet.gains_tax);
  } else {
    write_result(sheet.gains_tax_2000);
    write_result(sheet.payments_due);
  }
}

}  // namespace

Worksheet::Worksheet(int tax_year)
    : tax_year(tax_year), rates(GetRates(tax_year)), main_return(main_return_areas().main_return) {}

mm_buffer Worksheet::tax(const mm_buffer& amount, TaxPercentEntry rate) const {
  return tax_at(amount, percent(rate));
}

void RunWorksheetComputation(const mm_buffer& class_4) {
  Worksheet sheet(current_client().tax_year);
  sheet.liability.class_4 = class_4;
  collect(sheet);
  tax_income(sheet);
  if (sheet.tax_year >= kFirstYearOfTaxCalculationGuide) {
    finish(sheet);
  } else {
    finish_2000(sheet);
  }
  store(sheet);
}

mm_buffer GetWorksheetCapitalGainsTax() {
  const int tax_year = current_client().tax_year;
  if (tax_year < kFirstYearOfWorksheets) {
    WorkingSheetSA154Record sheet;
    read_result(sheet);
    return sheet.gains_tax;
  }
  if (tax_year == 2000) {
    GainsTax2000Result gains;
    read_result(gains);
    return gains.tax_due;
  }
  GainsTaxResult gains;
  read_result(gains);
  return gains.tax_due;
}

TopSlicing GetTopSlicingResults() {
  if (current_client().tax_year < kFirstYearOfWorksheets) {
    TaxByBandsRecord by_bands;
    read_result(by_bands);
    return {by_bands.policy_gain_slices, by_bands.top_slicing_relief};
  }
  FurtherFiguresResult further;
  read_result(further);
  return {further.policy_gain_slices, further.top_slicing_relief};
}

}  // namespace quay
