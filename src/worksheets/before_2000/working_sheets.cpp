#include "worksheets/before_2000/working_sheets.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "engine/remembered_values.h"
#include "records/fields/capital_gains.h"
#include "records/fields/residence.h"
#include "records/fields/working_sheets.h"
#include "records/session_files.h"
#include "taxdata/foreign_tax_relief.h"
#include "worksheets/amounts.h"
#include "worksheets/before_2000/steps.h"
#include "worksheets/payments_due.h"
#include "worksheets/steps.h"

namespace quay {
namespace {

void write_band(const TaxBandRow& band, int number) {
  using namespace tax_band;
  Record record(layout());
  record.set_integer(kNumber, number);
  record.set_real(kPercent, band.percent);
  record.set_real(kSize, band.size);
  record.set_real(kSizeBeforeAdjustments, band.initial_size);
  record.set_money(kIncome, band.income);
  record.set_money(kTaxOnIncome, band.tax_on_income());
  record.set_money(kGains, band.gains);
  record.set_money(kTaxOnGains, band.tax_on_gains());
  write_return_record(record, current_client().client_id, kRecord, number);
}

void write_adjustments(const TaxBandRow& band, int number) {
  using namespace band_adjustment;
  int count = 0;
  for (const TaxBandRow::Adjustment& adjustment : band.adjustments) {
    Record record(layout());
    record.set_integer(kBand, number);
    record.set_text(kReason, adjustment.reason);
    record.set_money(kAmount, adjustment.amount);
    write_return_record(record, current_client().client_id, kRecord, number, ++count);
  }
}

TaxByBandsRecord ComputeTaxByBands(const GatheredYear& year, const ThreeRates& rates) {
  const TaxBandTable bands = fill_tax_bands(year.kinds, rates);
  TaxByBandsRecord result;
  result.gains_tax = year.liability_of_foreign_trusts;
  result.policy_gain_slices = year.kinds.policy_gain_slices;
  result.top_slicing_relief = CalcTopSlicingReliefOnBands(year.kinds, bands);
  int number = 0;
  for (const TaxBandRow& band : bands) {
    result.income_tax += band.tax_on_income();
    result.gains_tax += band.tax_on_gains();
    write_band(band, ++number);
    write_adjustments(band, number);
  }
  return result;
}

void tell_tracker(const WorkingSheetFigures& figures, const TaxByBandsRecord& by_bands) {
  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  if (tracker.IsCollecting()) {
    tracker.SetFirstTotal(figures.net_income + figures.relieved_at_source);
  } else {
    tracker.AddToCurrentEntryA(figures.allowances);
    tracker.AddToCurrentEntryB(by_bands.top_slicing_relief);
  }
  // Relief that finds no tax is lost, and a source that it covers adds none.
  tracker.AddPassTax(excess(by_bands.income_tax, by_bands.top_slicing_relief + figures.relief_on_investments +
                                                     figures.relief_on_allowances + figures.notional_tax));
}

LimitOnLiability limit_on_liability(const Worksheet& sheet, const GatheredYear& year) {
  const WorkingSheetFigures& figures = year.figures;
  const ExcludedIncome& excluded = year.excluded;
  IncomeAndGains rest = year.kinds;
  rest.ordinary = excess(rest.ordinary, excluded.state_benefits);
  rest.savings = excess(rest.all_savings(), excluded.savings);
  rest.notional_savings = rest.gains = {};
  rest.taxable_income = excess(figures.income_before_allowances, excluded.state_benefits + excluded.savings);

  const ThreeRates rates(sheet.rates);
  const TaxBandTable bands = fill_tax_bands(rest, rates);
  mm_buffer tax;
  for (const TaxBandRow& band : bands) tax += band.tax_on_income();
  const mm_buffer on_payments = tax_at(figures.home_loan_interest + figures.maintenance_relieved,
                                       sheet.rates.GetMiscellaneous().married_couples_relief_percent);
  const mm_buffer reliefs =
      CalcTopSlicingReliefOnBands(rest, bands) + figures.relief_on_investments + on_payments +
      excess(year.notional_tax_on_all, excluded.notional_tax + notional_tax_not_paid(rest, rates));
  return {excluded.tax_deducted, excess(tax, reliefs)};
}

TaxDuePaymentsRecord ComputeTaxDueAndPayments(Worksheet& sheet, const GatheredYear& year,
                                              const WorkingSheetSA154Record& tax) {
  const WorkingSheetFigures& figures = year.figures;
  const CForeignTaxReliefManager& tracker = foreign_tax_relief();
  if (tracker.final_pass()) sheet.allowances.foreign_tax_credit = tracker.GetBalanceFloored();

  PaymentsDueInput input;
  input.income_tax = tax.income_tax;
  input.reliefs = figures.relief_on_investments + figures.relief_on_allowances + tax.top_slicing_relief;
  input.tax_credits = figures.notional_tax;
  // The sheet's lines are rounded up, and what pays their tax is cut.
  constexpr double kRoundingOfLines = 0.05;
  const mm_buffer left = input.income_tax - input.reliefs - input.tax_credits;
  if (is_positive(input.tax_credits) && is_below(left, kRoundingOfLines)) input.tax_credits += not_below_zero(left);
  check_surplus_given(sheet, input.income_tax, input.reliefs + input.tax_credits);
  input.foreign_tax_credit = foreign_tax_credit(sheet);
  input.paid_after_tax = figures.covenants_and_gifts;
  input.class_4 = figures.class_4;
  input.tax_deducted = figures.tax_deducted;
  input.further_liability = figures.partnership_tax_of_1997;
  input.gains_tax = tax.gains_tax;
  if (tracker.non_resident() && is_positive(year.excluded.state_benefits + year.excluded.savings)) {
    input.limit = limit_on_liability(sheet, year);
  }
  return ComputePaymentsDue(input);
}

void warn_of_treaty_relief() {
  const mm_buffer relief = read_year_record(residence::kRecord).sum(residence::kTreatyReliefs);
  if (!is_positive(relief)) return;
  warn_about_return("The relief of " + Mega2Text(relief) +
                    " under a double taxation agreement isn't taken off the tax: the working sheets of this year have "
                    "no line for it.");
}

}  // namespace

void RunWorkingSheets(const mm_buffer& class_4) {
  Worksheet sheet(current_client().tax_year);
  const ThreeRates rates(sheet.rates);
  const GatheredYear year = gather_year(sheet, class_4);
  const WorkingSheetSA151Record sa151 = ComputeWorkingSheetSA151(year, rates);
  const TaxByBandsRecord by_bands = ComputeTaxByBands(year, rates);
  const WorkingSheetSA154Record sa154 = ComputeWorkingSheetSA154(year, rates, by_bands);
  CheckComputationIntegrity(year.figures, sa151, sa154, by_bands);
  warn_of_treaty_relief();

  tell_tracker(year.figures, by_bands);
  const TaxDuePaymentsRecord due = ComputeTaxDueAndPayments(sheet, year, sa154);
  VOX_Env_Remember(kRememberedTotalTax, due.total_due);

  write_result(year.figures);
  write_result(sa151);
  write_result(by_bands);
  write_result(sa154);
  write_result(due);
}

}  // namespace quay
