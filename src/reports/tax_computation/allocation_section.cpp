#include <algorithm>
#include <numeric>

#include "engine/output/report_output.h"
#include "reports/layouts.h"
#include "reports/tax_computation/sections.h"
#include "taxdata/allocation.h"

namespace quay {
namespace {

using Amounts = ByKindOfIncome<double>;

constexpr std::int32_t kColumns[] = {1002, 1003, 1005, 1006, 1007};

bool is_overridden() {
  return data_figure(Datum::kAllocatesAllowances) != 0;
}

template <typename Id>
Amounts figures_of(double (*figure)(Id), const ByKindOfIncome<Id>& ids) {
  Amounts amounts;
  std::ranges::transform(ids, amounts.begin(), figure);
  return amounts;
}

Amounts extension(const ComputationYear& year, std::string_view object, const ByKindOfIncome<const char*>& keys) {
  Amounts amounts;
  std::ranges::transform(keys, amounts.begin(), [&](std::string_view key) {
    return year.online_in({"extensions", object}, key);
  });
  return amounts;
}

Amounts income_by_kind(const ComputationYear& year) {
  if (year.has_online_object({"extensions", "totalIncome"})) return extension(year, "totalIncome", kOnlineIncomeByKind);
  return figures_of(result_figure, kIncomeByKind);
}

// The rules follow it only as far as there are income and allowances.
Amounts own_allocation(const ComputationYear& year) {
  return year.is_online ? figures_of(data_figure, kOwnAllocationByKind) : figures_of(result_figure, kAllowancesByKind);
}

Amounts allowances(const ComputationYear& year) {
  if (year.has_online_object({"extensions", "allowances"}))
    return extension(year, "allowances", kOnlineAllowancesByKind);
  if (is_overridden()) return own_allocation(year);
  return year.is_online ? Amounts{} : figures_of(result_figure, kAllowancesByKind);
}

void print_headings(ComputationReport& report) {
  const ReportColumns columns(report, kAllocationHeadingColumns);
  rp_columnheadingon();
  report.Print(
      "@%aNon-Savings@%aSavings@%aDividends@%aLump Sum Payments@%aChargeable event gains (with notional tax)\n\n", 1002,
      kSubheading, 1003, kSubheading, 1005, kSubheading, 1006, kSubheading, 1007, kSubheading);
  rp_columnheadingoff();
}

void print_row(ComputationReport& report, std::string_view caption, const Amounts& amounts) {
  report.Print("@%s", kCaption, caption);
  for (std::size_t kind = 0; kind < amounts.size(); ++kind)
    report.Print("@%ulf", kColumns[kind], amounts[kind], kPoundsWithSign);
  report.Print("\n");
}

}  // namespace

void PrintAllocationOfAllowances(ComputationYear& year) {
  ComputationReport& report = year.report;
  if (report.IsQuiet()) return;
  SetClientHeaderCallback([](bool) { rp_print("%aPersonal Tax Computation (cont.)\n\n", kReportTitle); });
  const KeptTogether block(report);
  report.Print("%aAllocation of Allowances and Deductions\n", kSectionTitle);
  print_headings(report);

  const Amounts income = income_by_kind(year), allocated = allowances(year);
  Amounts taxable;
  std::ranges::transform(income, allocated, taxable.begin(), std::minus());
  {
    const ReportColumns columns(report, kAllocationColumns);
    const std::vector<int> all(std::begin(kColumns), std::end(kColumns));
    print_row(report, "Total Income", income);
    print_row(report, is_overridden() ? "Allowances*" : "Allowances", allocated);
    report.underline(all);
    print_row(report, "Taxable Income", taxable);
    report.underline(all);
  }
  if (is_overridden()) report.Print("*Default allocation overridden by the user\n");
}

mm_buffer PrintDeductionsAndAllowances(ComputationYear& year) {
  const Amounts allocated = own_allocation(year);
  const mm_buffer relief = result_figure(Result::kReliefBroughtForward);
  const mm_buffer others = std::accumulate(allocated.begin(), allocated.end(), 0.0);
  year.report.set_title("Deductions and Allowances");
  year.report.PrintLineYearFormat({.caption = "Brought forward income tax relief", .second = mm_buffer() - relief});
  year.report.PrintLineYearFormat(
      {.caption = "All other deductions and allowances", .second = mm_buffer() - others, .even_zero = true});
  return relief + others;
}

}  // namespace quay
