#include "reports/tax_computation/tax_computation.h"

#include <memory>

#include "engine/client/current_client.h"
#include "engine/engine_state.h"
#include "engine/environment.h"
#include "engine/output/report_output.h"
#include "engine/output/warnings.h"
#include "platform/dates/dates.h"
#include "platform/host/host_window.h"
#include "platform/records/record_file.h"
#include "platform/screen/screen.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/fields/computation_totals.h"
#include "reports/layouts.h"
#include "reports/tax_computation/before_2000.h"
#include "reports/tax_computation/payments_warnings.h"
#include "reports/tax_computation/sections.h"
#include "rules/tax_years.h"
#include "session/print_records.h"
#include "session/progress_update.h"
#include "session/report_options.h"
#include "worksheets/amounts.h"
#include "worksheets/marriage_allowance_status.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

constexpr const char *kNothingToPrint = "There is nothing to print!", *kInProgress = "Computation in progress...";
constexpr int kFinalEvent = 507, kInterimEvent = 510;  // of the client's history

void PrintComputationPageHeading(ComputationYear& year, bool first_page) {
  year.report.Print("%aPersonal Tax Computation%s\n\n", kReportTitle, title_suffix(first_page));
  const ReportColumns columns(year.report, kComputationHeadingColumns);
  rp_columnheadingon();
  year.report.Print("@     £@     £\n", kFirstMoney, kSecondMoney);
  rp_columnheadingoff();
}

mm_buffer print_net_income(ComputationYear& year) {
  const KeptTogether block(year.report);
  const mm_buffer income = PrintIncomeSection(year);
  const mm_buffer net = income - PrintDeductionsSection(year);
  year.report.underline({kSecondMoney});
  year.report.PrintLineYearFormat({.second = net, .even_zero = true, .line_id = computation_totals::kNetIncome});
  return net;
}

void print_taxable_income(ComputationYear& year, const mm_buffer& net_income, const mm_buffer& allowances) {
  const mm_buffer taxable = year.figure(excess(net_income, allowances), "taxableIncome");
  year.report.underline({kSecondMoney});
  year.report.PrintLine({.second = taxable, .even_zero = true, .line_id = computation_totals::kTaxableIncome},
                        shows_pence(taxable, year.tax_year) ? kPenceWithSign : kPoundsWithSign);
}

void print_income(ComputationYear& year) {
  if (year.tax_year >= 2019 && data_figure(Datum::kAllocatesAllowances) != 0) {
    const KeptTogether block(year.report);
    const mm_buffer income = PrintIncomeSection(year);
    print_taxable_income(year, income - PrintDeductionsAndAllowances(year), {});
  } else {
    const mm_buffer net_income = print_net_income(year);
    const KeptTogether block(year.report);
    if (const auto allowances = PrintAllowancesSection(year)) print_taxable_income(year, net_income, *allowances);
  }
  year.report.double_underline({kSecondMoney});
  year.report.blank_line();
}

bool is_compared_with_gifts(const ComputationYear& year) {
  return year.tax_year < 2020 && year.gift_aid_tax() > 0;
}

// Before 2022, tax that was changed after the bands is shown as a plain figure here, and again after the reliefs. So is
// tax that gifts are compared with, since the reliefs come off it first, be it that none of them is used, and a
// non-resident's limit cuts it.
bool differs_from_tax_charged(const ComputationYear& year) {
  if (is_compared_with_gifts(year) && year.shows_limit_on_liability()) return true;
  if (is_compared_with_gifts(year) && result_was_stored(tax_data(), Result::kTaxToCompareWithTheLimit) &&
      (!is_equal(year.income_tax_due, result_figure(Result::kTaxToCompareWithTheLimit)) ||
       is_positive(result_figure(Result::kUnusedReliefForInvestments)))) {
    return true;
  }
  return year.tax_year < 2022 &&
         !is_equal(year.income_tax_due, year.updated_result(Result::kIncomeTaxCharged, "taxCharged"));
}

void print_income_tax_due(ComputationYear& year, const mm_buffer& tax, MoneyField line_id) {
  {
    const ReportColumns columns(year.report, kComputationMarkerColumns);
    if (is_compared_with_gifts(year)) year.report.Print("@%a%s", kMarker, kBold, "A");
    year.report.Print("@%a%s", kCaption, kBold, "Income Tax Due");
    year.report.PrintLineTwoDecimals({.second = tax, .even_zero = true, .line_id = line_id});
  }
  year.report.blank_line();
}

void print_income_tax(ComputationYear& year) {
  const KeptTogether block(year.report);
  year.tax_year >= kFirstYearOfScottishBands ? WriteTaxBorne2019(year) : WriteTaxBorne2000(year);
  year.report.underline({kFirstMoney});
  if (differs_from_tax_charged(year)) {
    year.report.PrintLineTwoDecimals(
        {.first = year.income_tax_due, .even_zero = true, .line_id = computation_totals::kIncomeTaxDue});
  } else {
    print_income_tax_due(year, year.income_tax_due, computation_totals::kIncomeTaxDue);
  }
  year.running_tax = year.income_tax_due;
}

// The profit of the change to the tax-year basis bears a tax of its own.
void print_transition_tax(ComputationYear& year) {
  if (year.tax_year < kTransitionYear) return;
  const double profit =
                   data_figure(Datum::kTransitionProfitOfPartnerships) + data_figure(Datum::kTransitionProfitOfTrades),
               tax = result_figure(Result::kTaxOnTransitionProfit);
  if (profit <= 0 && tax <= 0) return;
  const double after_losses = result_figure(Result::kTransitionProfit);
  const std::string caption = "Tax due on transition profit of " + figure_text(after_losses, kPoundsWithSign);
  year.report.PrintLineTwoDecimals({.caption = caption, .first = tax, .even_zero = true});
  year.report.blank_line();
}

void print_reliefs(ComputationYear& year) {
  mm_buffer restricted;
  {
    const KeptTogether block(year.report);
    restricted = PrintRateRestrictedRelief(year);
  }
  const KeptTogether block(year.report);
  year.running_tax += restricted + WriteOtherRelief(year, restricted);
}

void print_tax_credits(ComputationYear& year) {
  ComputationReport& report = year.report;
  if (year.is_online && year.tax_year <= 2021) {
    const mm_buffer tax = year.online("taxOnExcludedInc");
    report.PrintLineTwoDecimals({.caption = "Tax on excluded income", .first = tax});
    year.running_tax += tax;
  }
  if (year.tax_year > 2000 && year.gift_aid_tax() != 0 && differs_from_tax_charged(year)) {
    report.underline({kFirstMoney});
    print_income_tax_due(year, year.running_tax, {});
  }
  const mm_buffer credits = year.tax_year == 2000 ? PrintTaxCredits2000(year) : PrintTaxCredits(year);
  if (report.IsQuiet())
    report.PrintLineTwoDecimals({.second = credits, .even_zero = true, .line_id = computation_totals::kTaxCredits});
  year.running_tax += credits;
  if (year.tax_year == 2000 && !is_positive(year.due_2000.tax_on_excluded_income)) {
    year.running_tax = not_below_zero(year.running_tax);
  }
}

using YearInPrint = std::shared_ptr<ComputationYear>;  // page headings print from it as long as the report is open

template <typename Hook, typename... Arguments>
void tell(const Hook& hook, Arguments... arguments) {
  if (!hook) return;
  const OthersMayWrite waiting;
  hook(arguments...);
}

// Null when the last run left nothing to print. Whoever gets a year is working on the client.
YearInPrint read_year(bool quiet) {
  const CurrentClientContext& client = current_client();
  if (!tax_data().has_tax_figure(client.tax_year)) return nullptr;
  auto year = std::make_shared<ComputationYear>(client.client_id, client.tax_year, quiet);
  if (year->read_results()) {
    if (run_is_told()) tell(suite().mark_client_in_use, client.client_id, client.tax_year);
    return year;
  }
  if (!quiet) screen().status(kNothingToPrint);
  return nullptr;
}

void tell_suite(std::int32_t client_id, int tax_year, char status) {
  if (status == ReportOptions::kDraft) return;
  tell(suite().note_event, client_id, tax_year, status == ReportOptions::kFinal ? kFinalEvent : kInterimEvent);
  if (status != ReportOptions::kFinal) return;
  tell(suite().lock_computation, client_id, tax_year);
  host_window().send(RegisterWindowMessage("UPDATE_VEK_LOCK_CONTROLS"));
}

// Answers the total liability.
mm_buffer print_tax(ComputationYear& year) {
  print_income(year);
  print_income_tax(year);
  print_transition_tax(year);
  print_reliefs(year);
  const KeptTogether block(year.report);
  PrintLimitOnLiability(year);
  print_tax_credits(year);
  return PrintLiability(year);
}

// In its first year it stands among the payments, and so isn't in the total.
void mention_marriage_allowance_credit(ComputationYear& year) {
  if (!year.has_marriage_allowance_credit()) return;
  year.report.Print("Marriage allowance of £%ulf is still to come off this total\n",
                    marriage_allowance_still_to_come_off(), "de:2 ro:ne");
}

void WriteTaxComputationReport(ComputationYear& year, const ReportOptions& options) {
  const ReportColumns columns(year.report, kComputationColumns);
  const mm_buffer total = print_tax(year);
  if (!year.report.IsQuiet()) update_cpt_latestX(CPT_COMP, {current_client().client_id, year.tax_year, options.status});
  {
    const KeptTogether block(year.report);
    PrintBasicRateBandAdjustments(year);
  }
  if (options.payments_on_account || engine_state().has_mined_data) {
    const KeptTogether block(year.report);
    const AmountsDue due = PrintPaymentsDue(year, total);
    if (!year.report.IsQuiet()) warn_of_payments_on_account(due);
  } else {
    mention_marriage_allowance_credit(year);
  }
  PrintRefundDonation(year, total);
  if (options.allocation_of_allowances) PrintAllocationOfAllowances(year);
  if (options.status != ReportOptions::kDraft) year.report.SaveFigures(year.taxpayer_status());
}

// What prints into the open report. Nothing when the last run left nothing to print.
std::function<void(const ReportOptions&)> find_computation() {
  if (current_client().tax_year < kFirstYearOfWorksheets) {
    auto print = tax_computation_before_2000();
    if (!print) screen().status(kNothingToPrint);
    return print;
  }
  const YearInPrint year = read_year(false);
  if (!year) return {};
  return [year](const ReportOptions& options) {
    SetClientHeaderCallback([year](bool first_page) { PrintComputationPageHeading(*year, first_page); });
    WriteTaxComputationReport(*year, options);
  };
}

}  // namespace

bool PrintTaxComputationReport() {
  const CurrentClientContext& client = current_client();
  excep_clear(kComputationReport);
  const auto print = find_computation();
  if (!print) return false;
  ReportOptions options;
  ReportBlock report{"Computation"};
  if (!ShowReportOptions("COMPUTATION STATUS", options) || !OpenReport(report)) return false;
  if (options.status == ReportOptions::kFinal)
    rp_log_report({kComputationReportCode, client.client_id, client.year_end});

  PrintRecords records(options.status);
  screen().status(kInProgress);
  print(options);
  const bool written = CloseReport([&](bool written) {
    if (records.settle(written)) tell_suite(client.client_id, client.tax_year, options.status);
  });
  screen().status(written ? "Computation complete." : "");
  return written;
}

std::function<void()> AddTaxComputation(const ReportOptions& options) {
  const auto print = find_computation();
  if (!print) return {};
  screen().status(kInProgress);
  print(options);
  return [client = current_client().client_id, tax_year = current_client().tax_year, status = options.status] {
    tell_suite(client, tax_year, status);
  };
}

void SetComputationReportDataMining(bool on) {
  engine_state().has_mined_data = on;
}

bool CaptureTaxComputation(const ReportOptions& options) {
  const YearInPrint year = read_year(true);
  if (!year) return false;
  WriteTaxComputationReport(*year, options);
  tell_suite(current_client().client_id, year->tax_year, options.status);
  return true;
}

std::optional<AmountsDue> amounts_due() {
  const YearInPrint year = read_year(true);
  if (!year) return std::nullopt;
  return PrintPaymentsDue(*year, print_tax(*year));
}

}  // namespace quay
