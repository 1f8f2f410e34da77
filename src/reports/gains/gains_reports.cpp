#include "reports/gains/gains_reports.h"

#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "reports/gains/gains_statement.h"
#include "reports/layouts.h"

namespace quay {
namespace {

bool refuse(const std::string& why) {
  screen().message("Personal Tax", why);
  return false;
}

std::optional<PersonalTax::ClientGains> current_gains() {
  return PersonalTax::gains_of(current_client().int_ref(), current_client().tax_year);
}

bool print(const std::string& title, const GainsStatement& statement) {
  ReportBlock block{"Capital Gains"};
  if (!OpenReport(block)) return false;
  SetClientHeaderCallback([title](bool first_page) {
    rp_print("%a%s%s\n\n", kReportTitle, title, title_suffix(first_page));
    const ColumnsInUse columns(kComputationHeadingColumns);
    rp_columnheadingon();
    rp_print("@     £@     £\n", kFirstMoney, kSecondMoney);
    rp_columnheadingoff();
  });
  {
    ComputationReport report(current_client().client_id, current_client().tax_year, false);
    const ReportColumns columns(report, kComputationColumns);
    for (const GainsAccount& account : statement) account.print(report);
  }
  return CloseReport();
}

}  // namespace

bool PrintCapitalGainsComputation() {
  const int tax_year = current_client().tax_year;
  const auto gains = current_gains();
  if (!gains) return refuse(strprintf("The client has no capital gains or losses in %d.", tax_year));
  const GainsTax tax = gains_tax_of_last_run(current_client().client_id, tax_year);
  const auto statement = capital_gains_statement(*gains, tax, tax_year);
  if (!statement) return refuse("The bands of the gains don't add up to the tax that was computed.");
  return print("Capital Gains Computation", *statement);
}

bool PrintForeignTaxCreditReliefForCapitalGains() {
  const auto gains = current_gains();
  const GainsStatement statement = gains ? foreign_tax_statement(gains->year) : GainsStatement();
  if (statement.empty()) {
    return refuse(strprintf("The client has no gains that were taxed abroad in %d.", current_client().tax_year));
  }
  return print("Foreign Tax Credit Relief for Capital Gains", statement);
}

}  // namespace quay
