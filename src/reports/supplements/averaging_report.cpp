#include "reports/supplements/averaging_report.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "reports/report_frame.h"
#include "session/averaging.h"

namespace quay {
namespace {

using PersonalTax::FarmersAveragingCalc, PersonalTax::FarmersAveragingLogic;
using YearDetail = FarmersAveragingLogic::YearDetail;
using TaxLiability = FarmersAveragingCalc::TaxLiability;

constexpr const char* kAveragingTitle = "Farmers' / Creative Averaging Computation";

// A column for each year, at the right of the page.
template <typename Year>
class YearTable {
 public:
  YearTable(ComputationReport& report, const std::vector<Year>& years, int width, std::string_view format)
      : report_(report), years_(years), format_(format), columns_(report, layout(width)) {
    for (std::size_t i = 0; i < years_.size(); ++i) report_.Print("@%d ", ids_[i], years_[i].tax_year);
    report_.Print("\n\n");
  }

  void row(std::string_view caption, const std::function<double(const Year&)>& figure) {
    report_.Print("@%s", kCaption, caption);
    for (std::size_t i = 0; i < years_.size(); ++i)
      report_.Print("@%um", ids_[i], mm_buffer(figure(years_[i])), format_);
    report_.Print("\n");
  }
  void underline() { report_.underline(ids_); }
  void double_underline() { report_.double_underline(ids_); }

 private:
  std::vector<RP_COLUMN> layout(int width) {
    constexpr int kPageWidth = 80;
    std::vector<RP_COLUMN> columns{{kCaption, kPageWidth - width * static_cast<int>(years_.size())}};
    while (ids_.size() < years_.size()) {
      ids_.push_back(columns.back().id + 1);
      columns.push_back({ids_.back(), width, 0, kPlain, 2, 4});
    }
    return columns;
  }

  ComputationReport& report_;
  const std::vector<Year>& years_;
  std::string_view format_;
  std::vector<int> ids_;
  ReportColumns columns_;
};

void print_text(ComputationReport& report, const std::string& text, int attribute = kPlain) {
  print_heading(report, text, attribute);
  report.blank_line();
}

void print_averaging(ComputationReport& report, const FarmersAveragingLogic& logic) {
  const std::vector<YearDetail>& years = logic.GetYearDetails();
  print_text(report, "Averaging Period:  " + std::to_string(logic.GetPeriodLength()) + " years");
  std::string sum;
  for (const YearDetail& year : years) sum += (sum.empty() ? "" : " + ") + figure_text(year.profit, kPoundsWithSign);
  print_text(report, "Averaged Profit: (" + sum + ") /" + std::to_string(years.size()) + " = " +
                         figure_text(logic.GetAverageProfit(), kPoundsWithSign));
  if (logic.GetMarginalReliefApplies()) print_text(report, "Marginal relief adjustment applied.");
  print_text(report, "Averaging Calculation:", kReportTitle);

  YearTable table(report, years, 11, kPoundsWithSign);
  table.row("Profit", &YearDetail::profit);
  table.row("Averaging adjustment", &YearDetail::averaging_adjustment);
  table.underline();
  table.row("Averaged profit", &YearDetail::averaged_profit);
  table.row("Losses used in the year",
            [](const YearDetail& year) { return year.averaged_profit() - year.profit_after_losses(); });
  table.underline();
  table.row("Profit after losses", &YearDetail::profit_after_losses);
  table.double_underline();
  report.blank_line();
}

void print_trade(ComputationReport& report, const FarmersAveragingCalc::Involvement& trade) {
  const KeptTogether section(report);
  print_text(report, trade.name + (trade.is_partnership ? "   Partnership" : "   Sole Trader"), kReportTitle);
  for (const std::string& why : trade.logic.refusals()) print_text(report, why);
  if (trade.logic.GetAveragingApplies()) print_averaging(report, trade.logic);
}

void print_tax(ComputationReport& report, const FarmersAveragingCalc& calc) {
  const std::vector<TaxLiability>& years = calc.GetTaxLiabilities();
  const KeptTogether section(report);
  print_text(report, "Tax Calculation:", kReportTitle);
  YearTable table(report, years, 13, kPenceWithSign);
  table.row("Tax liability for the year", &TaxLiability::before);
  table.row("Tax liability after averaging adjustment", &TaxLiability::after);
  table.underline();
  table.row(years.size() == 1 ? "Tax overpaid/underpaid:" : "Tax calculation adjustment", &TaxLiability::overpaid);
  table.double_underline();
  if (years.size() == 1) return;
  report.blank_line();
  print_heading(report, "Total tax overpaid/underpaid:  " + figure_text(calc.GetTaxOverpayment(), kPenceWithSign),
                kBold);
}

}  // namespace

bool PrintFarmersAveragingReport() {
  const FarmersAveragingCalc& calc = averaging_of_last_run();
  const auto claims = [](const FarmersAveragingCalc::Involvement& trade) { return trade.logic.GetCalcAveraging(); };
  if (std::ranges::none_of(calc.GetInvolvements(), claims))
    return refuse_report("No trade claims averaging in this year.");
  if (!calc.has_all_liabilities()) return refuse_report(kEarlierTaxIsUnknown);
  return print_on_its_own({kAveragingTitle}, [&] {
    head_pages(kAveragingTitle);
    ComputationReport report = report_of_current_year();
    for (const FarmersAveragingCalc::Involvement& trade : calc.GetInvolvements()) {
      if (claims(trade)) print_trade(report, trade);
    }
    if (!calc.GetTaxLiabilities().empty()) print_tax(report, calc);
  });
}

}  // namespace quay
