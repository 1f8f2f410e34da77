#include "forms/sections.h"
#include "forms/working_sheets/common_lines.h"

namespace quay::forms {
namespace {

using namespace sheet_lines;
using Sheet = WorkingSheetSA154Record;

bool has_gains(const SheetFigures& sheet) {
  return !is_zero(sheet.sa154.gains);
}
bool slices_matter(const SheetFigures& sheet) {
  return !is_zero(sheet.figures.policy_gains + sheet.figures.foreign_policy_gains) &&
         !is_zero(sheet.sa154.gains_above_basic_band);
}
bool slices_do_not_matter(const SheetFigures& sheet) {
  return !slices_matter(sheet);
}
mm_buffer after_relief_at_source(const SheetFigures& sheet) {
  return sheet.figures.taxable_income - sheet.figures.relieved_at_source;
}
mm_buffer income_and_gains_placed(const SheetFigures& sheet) {
  const Sheet& lines = sheet.sa154;
  return lines.top_slice + lines.at_lower_rate + lines.gains_in_lower_band + lines.room_for_gains;
}
mm_buffer not_counted(const SheetFigures& sheet) {
  return sheet.sa154.policy_gains_above_slices + sheet.figures.relieved_at_source;
}

constexpr SheetLine kTotalAtSource[] = {{"Total relieved at source", &Figures::relieved_at_source}};

constexpr SheetLine kAboveLowerBand[] = {
    {"Total allowances", &Figures::allowances},
    {"For page 3: income that may bear the basic rate"},
    {"Taxable income that comes before savings", &Sheet::before_savings},
    {"If it fills the lower rate band: ordinary income and lump sums", &Sheet::ordinary_and_lump_sums},
    {"   the band and the lump sums", &Sheet::lump_sums_on_full_band},
    {"If it doesn't: that income with the savings", &Sheet::with_savings},
    {"   if they fill the band, the band and the lump sums", &Sheet::lump_sums_on_band_with_savings},
    {"   if they don't, they and the lump sums", &Sheet::with_savings_and_lump_sums},
    {"Income that may bear the basic rate", &Sheet::for_basic_rate},
    {"For page 3: gains above the lower rate band"},
    {"Taxable income without savings, less relief at source", &Sheet::income_before_gains},
    {"If it is above the band: further tax on all gains", &Sheet::basic_rate_tax_on_all_gains},
    {"If it isn't: that income with the gains", &Sheet::income_and_gains},
    {"   gains in the band", &Sheet::gains_in_lower_band},
    {"   gains above the band", &Sheet::gains_above_lower_band},
    {"   further tax on them, up to the basic rate", &Sheet::basic_rate_tax_on_those_gains},
};

constexpr SheetLine kSlices[] = {
    {"The taxable income by its kinds"},
    {"Top slice: treated as taxed at the basic rate", &Sheet::top_slice},
    {"Taxable income below it", &Sheet::below_top_slice},
    {"Savings income with notional tax", &Sheet::notional_savings},
    {"   of which taxable", &Sheet::taxable_notional_savings},
    {"Taxable income below that", &Sheet::below_notional_savings},
    {"Other savings income", &Sheet::other_savings},
    {"   of which taxable", &Sheet::taxable_other_savings},
    {"Taxable income below all savings", &Sheet::below_savings},
    {"Total income", &Sheet::total_income},
    {"Less savings, lump sums and the top slice", &Sheet::special_income},
    {"Ordinary income", &Sheet::ordinary_income},
    {"   of which taxable in the lower rate band", &Sheet::ordinary_in_lower_band},
    {"Taxable income that is left", &Sheet::above_lower_band},
    {"Lump sums, and policy gains that bore no tax", &Sheet::lump_sums},
    {"   of which taxable", &Sheet::taxable_lump_sums},
    {"The rest: ordinary income above the band", &Sheet::ordinary_above_lower_band},
    {"Tax at the lower and basic rates"},
    {"Taxable income without the top slice", &Sheet::at_lower_rate},
    {"Tax on it at the lower rate", &Sheet::lower_rate_tax},
    {"Tax on the top slice at the basic rate", &Sheet::tax_on_top_slice},
    {"Income that may bear the basic rate, from page 2", &Sheet::for_basic_rate},
    {"The part above the lower rate band", &Sheet::at_basic_rate},
    {"Further tax on that, up to the basic rate", &Sheet::basic_rate_tax},
    {"Taxable gains", &Sheet::gains},
    {"Tax on the gains at the lower rate", &Sheet::lower_rate_gains_tax},
    {"Further tax on gains, up to the basic rate, from page 2", &Sheet::basic_rate_gains_tax},
    {"For page 5"},
    {"Income with lower rate gains, less reliefs at the higher rate", &Sheet::for_higher_rate},
};

constexpr SheetLine kRoomForGains[] = {
    {"For page 5: room for gains in the basic rate band"},
    {"Policy gains less their yearly slices", &Sheet::policy_gains_above_slices, has_gains},
    {"Basic rate limit, with deficiency relief", &Sheet::basic_rate_limit, has_gains},
    {"Without savings, when income fills the lower rate band"},
    {"What income uses of the limit", &Sheet::limit_used_without_savings, has_gains},
    {"Room that it leaves", &Sheet::room_without_savings, has_gains},
    {"Otherwise"},
    {"Taxable gains", &Sheet::gains_to_place, has_gains},
    {"Less gains in the lower rate band", &Sheet::gains_placed, has_gains},
    {"Gains that are left", &Sheet::gains_left, has_gains},
    {"Taxable income less relief at source", after_relief_at_source, has_gains},
    {"With lower rate gains, and policy gains as slices", &Sheet::limit_used, has_gains},
    {"Room that they leave", &Sheet::room, has_gains},
    {"In either case"},
    {"Room for gains", &Sheet::room_for_gains, has_gains},
};

constexpr SheetLine kHigherRate[] = {
    {"Income at the higher rate"},
    {"Income above the basic rate band", &Sheet::at_higher_rate},
    {"Further tax on that, from the basic to the higher rate", &Sheet::higher_rate_tax},
    {"Taxable savings income", &Sheet::taxable_savings},
    {"With the income that comes before it", &Sheet::up_to_top_of_savings},
    {"Basic rate limit, with reliefs, less lower rate gains", &Sheet::limit_for_savings},
    {"The part above that limit", &Sheet::above_limit_for_savings},
    {"Savings income in that part", &Sheet::savings_at_higher_rate},
    {"Further tax on those savings, up to the basic rate", &Sheet::tax_on_those_savings},
    {"Income tax: all the tax on income of pages 3 and 5", &Sheet::income_tax},
    {"Gains at the higher rate"},
    {"Taxable gains", &Sheet::gains},
    {"Room for gains, from page 4", &Sheet::room_for_gains},
    {"Gains above the lower rate band and that room", &Sheet::gains_above_basic_band},
    {"Further tax on them, from the basic to the higher rate", &Sheet::higher_rate_gains_tax, slices_do_not_matter},
    {"With policy gains: basic rate limit", &Sheet::limit_after_slicing, slices_matter},
    {"   top slice", &Sheet::top_slice, slices_matter},
    {"   other taxable income", &Sheet::at_lower_rate, slices_matter},
    {"   gains in the lower rate band", &Sheet::gains_in_lower_band, slices_matter},
    {"   gains in the basic rate band", &Sheet::room_for_gains, slices_matter},
    {"   those four together", income_and_gains_placed, slices_matter},
    {"   less relief at source, and policy gains above their slices", not_counted, slices_matter},
    {"   what is used of the limit", &Sheet::limit_used_after_slicing, slices_matter},
    {"   further room", &Sheet::room_after_slicing, slices_matter},
    {"   gains above it", &Sheet::gains_above_room_after_slicing, slices_matter},
    {"   further tax on them, from the basic to the higher rate", &Sheet::higher_rate_gains_tax, slices_matter},
    {"Liability for trusts abroad", &Sheet::liability_of_foreign_trusts},
    {"Capital gains tax: all the tax on gains of pages 3 and 5", &Sheet::gains_tax},
    {"For page 6"},
    {"Invested in venture capital trusts and enterprises", &Figures::investments},
};

constexpr SheetLine kFirstReliefs[] = {
    {"Total allowances that reduce the tax", &Figures::restricted_allowances},
    {"Reliefs"},
    {"Top slicing relief", &Sheet::top_slicing_relief},
    {"Relief on the investments", &Figures::relief_on_investments},
};

constexpr SheetLine kTaxDue[] = {{"Due for the year: the liability less tax paid, with gains tax", &Due::total_due}};

constexpr SheetLine kNextYear[] = {
    {"Payments on account of the next year"},
    {"Due for the year", &Due::total_due},
    {"Less capital gains tax", &Sheet::gains_tax},
};

const WorkingSheet kSheet({
    {kIncomeAndDeductions},
    {kReliefAtSource, kTotalAtSource, kAllowances, kAboveLowerBand},
    {kTaxableIncome, kSlices},
    {kRoomForGains},
    {kHigherRate},
    {kRestrictedAllowances, kFirstReliefs, kTaxAfterReliefs, kTaxPaid, kTaxDue},
    {kBalance, kNextYear, kPaymentsOnAccount},
});

void PrintWorkingSheetSA154(ReturnPrint& print) {
  kSheet.print(print);
}

}  // namespace

const ReturnSection kWorkingSheetSA154Section{kWorkingSheetSA154, kSheet.parts(), PrintWorkingSheetSA154};

}  // namespace quay::forms
