#include "reports/all_computations.h"

#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "reports/gains/gains_reports.h"
#include "reports/supplements/foreign_tax_credit_report.h"
#include "reports/supplements/student_loan_report.h"
#include "reports/tax_computation/tax_computation.h"
#include "reports/trade_computations/trade_computations.h"
#include "session/print_records.h"
#include "session/report_options.h"

namespace quay {
namespace {

struct FurtherComputation {
  bool (*applies)();
  void (*add)();  // prints into the open report, with a page heading and columns of its own
};

// In the order of their pages.
constexpr FurtherComputation kFurtherComputations[] = {
    {has_trade_computations, WriteTradeComputationsReport},
    {claims_foreign_tax_credit, AddForeignTaxCreditRelief},
    {has_loan_computation, AddStudentLoanComputation},
    {has_disposals, AddCapitalGainsComputation},
};

}  // namespace

bool PrintAllComputations() {
  ReportOptions options;
  ReportBlock report{"All Computations"};
  if (!ShowReportOptions("COMPUTATION STATUS", options) || !OpenReport(report)) return false;
  const UnfinishedReport guard;
  if (options.status == ReportOptions::kFinal) {
    rp_log_report({kComputationReportCode, current_client().client_id, current_client().year_end});
  }

  PrintRecords records(options.status);
  const auto tell_suite = AddTaxComputation(options);
  if (!tell_suite) return false;
  for (const FurtherComputation& computation : kFurtherComputations) {
    if (!computation.applies()) continue;
    rp_throwpage();
    computation.add();
  }
  return CloseReport([&](bool written) {
    if (records.settle(written)) tell_suite();
  });
}

}  // namespace quay
