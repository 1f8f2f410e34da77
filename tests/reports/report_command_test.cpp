#include "reports/report_command.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "platform/errors/errors.h"
#include "session/hooks.h"
#include "session/report_options.h"
#include "taxdata/tax_data.h"
#include "tests/support/printed_reports.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr int kTaxComputation = 3002;

struct OneClient {
  TestHost host{2024};
  PrintedReports reports;
};

TEST(ReportCommand, PrintsTheSelectedClientAsOftenAsAsked) {
  OneClient client;
  client.host.in_session([&] {
    client.host.command(kTaxComputation);
    EXPECT_NE(client.reports.contents().find("Personal Tax Computation"), std::string::npos);
    std::filesystem::remove(client.reports.file());
    client.host.command(kTaxComputation);
    EXPECT_NE(client.reports.contents(), "");
  });
  EXPECT_TRUE(client.host.screen.messages.empty());
}

TEST(ReportCommand, ComesOnceAtATime) {
  OneClient client;
  int asked = 0;
  session_hooks().choose_report_options = [&](std::string_view, ReportOptions&) {
    ++asked;
    client.host.command(kTaxComputation);  // the user presses again
    return true;
  };
  client.host.in_session([&] { client.host.command(kTaxComputation); });
  session_hooks().choose_report_options = nullptr;
  EXPECT_EQ(asked, 1);
}

TEST(ReportCommand, AWrongOnlineFigureEndsOneReportAndNotTheNext) {
  OneClient client;
  client.host.in_session([&] {
    TaxData::SetTaxDataCallback([](TaxData& figures) {
      figures.OnlineCalcOutput = nlohmann::json{{"incomeTotal", "much"}};
    });
    client.host.command(kTaxComputation);
    TaxData::SetTaxDataCallback(nullptr);
    EXPECT_EQ(client.host.screen.messages.size(), 1u);
    EXPECT_EQ(client.reports.contents(), "");

    tax_data().OnlineCalcOutput = nlohmann::json();
    const ReportedErrors errors;
    client.host.command(kTaxComputation);
    EXPECT_TRUE(errors.all().empty());
    EXPECT_NE(client.reports.contents(), "");
  });
}

TEST(ReportCommand, SaysWhichYearHasNoReport) {
  constexpr int kFinanceCosts = 3027;
  TestHost host(1999);
  host.in_session([&] { run_report_command(kFinanceCosts); });
  EXPECT_EQ(host.screen.messages, std::vector<std::string>{"This report is not available for 1999 in this version."});
}

}  // namespace
}  // namespace quay
