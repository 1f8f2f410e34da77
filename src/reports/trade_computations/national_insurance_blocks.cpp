#include "platform/text/text.h"
#include "records/session_files.h"
#include "reports/trade_computations/trade_lines.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"
#include "trading/national_insurance.h"

namespace quay::trade_report {
namespace {

constexpr int kFirstYearOfAdditionalRate = 2004;
constexpr auto kAnyPage = Class4NicPage::kAny;

// Until 2007 a Lloyd's profit and an adjustment have pence, and Class 4 is charged on them.
std::string_view format_of_profits(const CalcClass4Nic& class_4) {
  const auto is_whole = [](const mm_buffer& amount) { return is_equal(amount, to_pounds(amount, kTruncate)); };
  return is_whole(class_4.lloyds_profit()) && is_whole(class_4.GetTotalAdjustment(kAnyPage)) ? kWhole : kWithPence;
}

void print_profits(const CalcClass4Nic& class_4, double lower_limit) {
  const std::string_view format = format_of_profits(class_4);
  for (const EMPLOYMENTDETAILS& business : class_4.GetEmpContainer())
    line(business.name, kInner, business.profit, format);
  if (is_positive(class_4.lloyds_profit())) line("Lloyds Underwriters", kInner, class_4.lloyds_profit(), format);
  const mm_buffer adjustment = class_4.GetTotalAdjustment(kAnyPage);
  if (!is_zero(adjustment)) line("Adjustment to profit", kInner, minus(adjustment), format);
  rule({kInner});
  line("", kInner, class_4.GetTotalProfit() + lower_limit, format);
}

void print_band(double percent, double profit, std::string_view format, double contributions) {
  const ColumnsInUse columns(kFigureColumns);
  rp_print("%s@%um@%um\n", strprintf("Class 4 NIC @ %.4g%% on", percent), kInner, profit, format, kOuter, contributions,
           kWithPence);
}

void print_contributions(const CalcClass4Nic& class_4, int tax_year) {
  const auto& rates = year_rates().GetNICs();
  const std::string_view format = format_of_profits(class_4);
  const bool is_above_band = !is_below(class_4.GetTotalProfit() + rates[kClass4LowerLimit], rates[kClass4UpperLimit]);
  print_profits(class_4, rates[kClass4LowerLimit]);
  if (is_above_band && tax_year < kFirstYearOfAdditionalRate) {
    double_rule({kInner});
    line("Upper earnings limit", kInner, rates[kClass4UpperLimit], format);
  }
  line("Less: lower earnings limit", kInner, -rates[kClass4LowerLimit], format);
  rule({kInner});
  if (is_above_band && tax_year >= kFirstYearOfAdditionalRate) {
    line("", kInner, class_4.GetTotalProfit(), format);
    rule({kInner});
  }
  if (is_positive(class_4.GetChargeableBasic()))
    print_band(rates[kClass4MainRate], class_4.GetChargeableBasic(), format, class_4.GetBasicCharge());
  if (is_positive(class_4.GetAdditionalCharge())) {
    print_band(rates[kClass4AdditionalRate], class_4.GetChargeableAdditional(), format, class_4.GetAdditionalCharge());
  }
  const mm_buffer total = class_4.GetTotalC4NIC(kAnyPage);
  if (is_positive(class_4.GetClassOneNicPaid())) {
    line("Adjustment for Class 2 NICs due and Class 1 NICs paid", kOuter,
         total - class_4.GetBasicCharge() - class_4.GetAdditionalCharge(), kWithPence);
  }
  double_rule({kInner, kOuter});
  line("Total Class IV NIC", kOuter, total, kWithPence);
  double_rule({kOuter});
}

}  // namespace

void PrintClass4NicBlock(int tax_year) {
  const CalcClass4Nic& class_4 = GetC4nicObject();
  const OnOnePage block;
  title("Class IV National Insurance contributions", kPartTitle);
  if (class_4.is_pensioner()) return text("    Client is a pensioner; no contributions are due");
  const mm_buffer profits = to_pounds(class_4.GetPreAdjustedProfit(), kTruncate);
  if (!is_above(profits, year_rates().GetNICs()[kClass4LowerLimit])) {
    return text("    Total profits of " + figure_text(profits.amount, kWholeWithSign) +
                " are below the lower earnings level");
  }
  if (is_positive(class_4.GetTotalC4NIC(kAnyPage))) print_contributions(class_4, tax_year);
  if (class_4.ExceptionApplies(kAnyPage)) {
    text("This client is excepted from making class 4 NIC");
  } else if (class_4.DefermentApplies(kAnyPage)) {
    text("This client has been granted deferment of class 4 NIC");
  }
}

void PrintClass2NicBlock(const PMCO_INT_REF& client, int tax_year) {
  if (tax_year < kFirstYearOfClass2InReturn) return;
  const CalcClass2Nic class_2(client.id, tax_year);
  const bool is_due = is_positive(class_2.get_NicDue());
  const bool has_small_profits = is_below(class_2.get_TotalProfits(), year_rates().GetNICs()[kClass2ProfitsThreshold]);
  const bool counts_as_paid =
      is_positive(tax_data().result(Result::kClass2TreatedAsPaid)) && !GetC4nicObject().is_pensioner();
  if (!class_2.get_VoluntaryPayments() && !is_due && !has_small_profits && !counts_as_paid) return;

  const OnOnePage block;
  title("Class 2 National Insurance contributions", kPartTitle);
  if (counts_as_paid) return line("Class 2 NIC treated as paid", kOuter, 0, kWithPence);
  if (class_2.get_VoluntaryPayments()) text("Client has made voluntary Class 2 NIC payments");
  if (is_due) {
    line("Total Class 2 NIC due", kOuter, class_2.get_NicDue(), kWithPence);
    double_rule({kOuter});
  } else if (has_small_profits) {
    text("    Total Profits of " + figure_text(class_2.get_TotalProfits().amount, kWholeWithSign) +
         " are below the annual limit");
  }
}

}  // namespace quay::trade_report
