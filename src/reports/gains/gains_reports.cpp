#include "reports/gains/gains_reports.h"

#include <stdexcept>

#include "engine/client/current_client.h"
#include "platform/text/text.h"
#include "prepare/gains/foreign_tax_credits.h"
#include "reports/gains/gains_statement.h"
#include "reports/layouts.h"
#include "reports/report_frame.h"

namespace quay {
namespace {

std::optional<PersonalTax::ClientGains> current_gains() {
  return PersonalTax::gains_of(current_client().int_ref(), current_client().tax_year);
}

std::optional<PersonalTax::ClientGains> gains_of_last_run() {
  auto gains = current_gains();
  if (gains) read_credits_allowed(gains->year, current_client().client_id);
  return gains;
}

GainsStatement statement_of_last_run(const PersonalTax::ClientGains& gains) {
  const int tax_year = current_client().tax_year;
  auto statement =
      capital_gains_statement(gains, gains_tax_of_last_run(current_client().client_id, tax_year), tax_year);
  if (!statement) throw std::runtime_error("The bands of the gains don't add up to the tax that was computed.");
  return *std::move(statement);
}

void print(const std::string& title, const GainsStatement& statement) {
  head_pages(title, print_pound_signs);
  ComputationReport report = report_of_current_year();
  const ReportColumns columns(report, kComputationColumns);
  for (const GainsAccount& account : statement) account.print(report);
}

}  // namespace

bool has_disposals() {
  const auto gains = current_gains();
  return gains && !gains->year.disposals.empty();
}

void AddCapitalGainsComputation() {
  print("Capital Gains Computation", statement_of_last_run(gains_of_last_run().value()));
}

bool PrintCapitalGainsComputation() {
  if (!current_gains()) {
    return refuse_report(strprintf("The client has no capital gains or losses in %d.", current_client().tax_year));
  }
  return print_on_its_own({"Capital Gains"}, AddCapitalGainsComputation);
}

bool PrintForeignTaxCreditReliefForCapitalGains() {
  const auto gains = gains_of_last_run();
  const GainsStatement statement = gains ? foreign_tax_statement(gains->year) : GainsStatement();
  if (statement.empty()) {
    return refuse_report(strprintf("The client has no gains that were taxed abroad in %d.", current_client().tax_year));
  }
  return print_on_its_own({"Capital Gains"}, [&] { print("Foreign Tax Credit Relief for Capital Gains", statement); });
}

}  // namespace quay
