#pragma once

#include "rules/tax_band_table.h"
#include "worksheets/results.h"
#include "worksheets/worksheet.h"

namespace quay {

// What the limit on a non-resident's liability leaves out.
struct ExcludedIncome {
  mm_buffer state_benefits;
  mm_buffer savings;  // with dividends, also those of trusts and estates
  mm_buffer tax_deducted, notional_tax;
};

// What the three calculations of a year before 2000 begin with.
struct GatheredYear {
  WorkingSheetFigures figures;
  WorkingSheetSA151Record savings;  // only its lines of savings income
  IncomeAndGains kinds;
  ExcludedIncome excluded;
  mm_buffer notional_tax_on_all;  // also on income that deductions and allowances cover
  mm_buffer liability_of_foreign_trusts;
};

// Income, deductions and allowances are collected as in later years, on `sheet`.
GatheredYear gather_year(Worksheet& sheet, const mm_buffer& class_4);

WorkingSheetSA151Record ComputeWorkingSheetSA151(const GatheredYear& year, const ThreeRates& rates);
// Top slicing relief has no lines on the sheet, and is taken from the bands.
WorkingSheetSA154Record ComputeWorkingSheetSA154(const GatheredYear& year, const ThreeRates& rates,
                                                 const TaxByBandsRecord& by_bands);

// Saves a warning for each tax on which the calculations differ by more than a pound.
void CheckComputationIntegrity(const WorkingSheetFigures& figures, const WorkingSheetSA151Record& sa151,
                               const WorkingSheetSA154Record& sa154, const TaxByBandsRecord& by_bands);

}  // namespace quay
