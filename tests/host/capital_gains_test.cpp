#include <gtest/gtest.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <tuple>

#include "engine/output/warnings.h"
#include "host/import/client_file.h"
#include "host/reading/json_text.h"
#include "platform/text/text.h"
#include "prepare/gains/capital_gains_step.h"
#include "records/clients.h"
#include "tests/support/client_year.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

std::string client_with(const std::string& years) {
  return R"({ "client": { "reference": "SELLER1", "surname": "Seller" }, "years": )" + years + "}";
}

struct Case {
  std::string tax_year;
  double tax = 0;
  std::string years;
};

std::vector<Case> read_cases() {
  std::vector<Case> cases;
  std::ifstream file("tests/host/gains_cases.txt");
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.starts_with('#')) continue;
    if (std::isdigit(line.front())) {
      cases.push_back({line.substr(0, 4), std::stod(line.substr(4)), ""});
    } else {
      cases.back().years += line;
    }
  }
  return cases;
}

// The figure of the row that begins so, in a report for spreadsheets.
std::optional<double> figure_of(const std::string& page, const std::string& caption) {
  for (const std::string& row : split(page, '\n')) {
    if (!row.starts_with(caption)) continue;
    return std::stod(row.substr(row.find_first_not_of(',', row.find(','))));
  }
  return std::nullopt;
}

using GainsCase = testing::TestWithParam<Case>;

TEST_P(GainsCase, BothComputationsShowTheTax) {
  ProgramInPractice program;
  const auto imported = program.import({client_with(GetParam().years)});
  ASSERT_TRUE(imported.is_done) << imported.messages;
  for (const char* name : {"tax-computation", "capital-gains"}) {
    const auto report =
        program.run({"report", name, "--client", "SELLER1", "--year", GetParam().tax_year, "--output", "csv"});
    const std::string page = replace_all(report.printed, "Capital gains tax", "Capital Gains Tax");  // until 1999
    EXPECT_EQ(figure_of(page, "Capital Gains Tax"), GetParam().tax) << report.printed << report.messages;
  }
}

INSTANTIATE_TEST_SUITE_P(Gains, GainsCase, testing::ValuesIn(read_cases()), [](const auto& info) {
  return "in_" + info.param.tax_year + "_" + std::to_string(info.index);
});

// Acme's 10,000 and Brea's 5,000 were taxed abroad, and the flat's 16,000 wasn't. What is due is the tax on the flat
// alone, unless a credit is less than its gain adds.
TEST(GainTaxedAbroad, HasNoMoreCreditThanItAddsToTheTax) {
  struct Year {
    int tax_year, pay, credit_of_acme;
    double due;
    bool is_cut;
  };
  for (const Year& year :
       {Year{2024, 1, 3000, 1800, true},  // they bear 10%, though the flat bears 18%
        Year{2024, 1, 900, 1900, false}, Year{2024, 90000, 3000, 2800, true}, Year{2009, 1, 3000, 1152, true}}) {
    SCOPED_TRACE(year.due);
    ProgramInPractice program;
    program.import(
        {client_with(replace_all(strprintf(R"({ "%d": { "employments": { "employer": "A", "pay": %d }, "disposals": [
        { "asset": "Acme", "kind": "other", "date": "DAY", "gain": 10000, "foreign_tax": 3000, "foreign_tax_credit": %d },
        { "asset": "Brea", "kind": "other", "date": "DAY", "gain": 5000, "foreign_tax": 1400, "foreign_tax_credit": 1400 },
        { "asset": "Flat", "kind": "residential_property", "date": "DAY", "gain": 16000 } ] } })",
                                           year.tax_year, year.pay, year.credit_of_acme),
                                 "DAY", strprintf("%d-06-01", year.tax_year - 1)))});
    const std::string tax_year = std::to_string(year.tax_year);
    // It isn't printed unless its lines lead to the tax.
    const auto report = program.run({"report", "capital-gains", "--client", "SELLER1", "--year", tax_year});
    ASSERT_TRUE(report.is_done) << report.messages;
    EXPECT_EQ(report.messages.find("Acme: the credit") != std::string::npos, year.is_cut) << report.messages;
    const auto figures = program.run({"figures", "--client", "SELLER1", "--year", tax_year});
    EXPECT_NEAR(nlohmann::json::parse(figures.printed)["results"]["9036"].get<double>(), year.due, 0.001);
  }
}

class GainsRecords : public testing::Test {
 protected:
  void import(int tax_year, const std::string& words) {
    import_client_text(client_with("{ \"" + std::to_string(tax_year) + "\": {" + words + "} }"));
  }
  void prepare(int tax_year, const std::string& words) {
    import(tax_year, words);
    tax_year_ = tax_year;
    client_ = FindClientIdByReference("SELLER1").value();
    prepare_capital_gains({PMCO_INT_REF::kClient, client_}, tax_year);
  }
  Record page() { return practice_.get_return({client_, 100, tax_year_}, fac_layout_65000_1359()); }
  Record gain(int number) { return practice_.get_return({client_, 101, 0, 0, number}, fac_layout_65200_1036()); }
  Record loss(int number) { return practice_.get_return({client_, 102, 0, 0, number}, fac_layout_65400_581()); }
  Record details(int kind) { return practice_.get_return({client_, 105, kind, 1}, fac_layout_65700_1408()); }

  Practice practice_;
  std::int32_t client_ = 0;
  int tax_year_ = 0;
};

TEST_F(GainsRecords, In1997EarlierLossesAreFromBeforeSelfAssessment) {
  prepare(1997, R"("capital_gains": { "losses_brought_forward": 5000 }, "disposals": [
      { "asset": "Plot", "kind": "land", "acquired": "1980-05-01", "date": "1996-06-01", "proceeds": 30000.50,
        "cost": 12000, "indexation": 9000, "estimated": true },
      { "asset": "Hill Ltd", "kind": "unlisted_shares", "date": "1996-07-01", "proceeds": 0, "cost": 700 } ])");
  expect_fields(page(), {{65000, 9000.5},
                         {65011, 700},
                         {65012, 700},
                         {65007, 2000.5},
                         {65008, 6300},
                         {65009, 0},
                         {65021, 5000},
                         {65022, 2000.5},
                         {65023, 0},
                         {65024, 2999.5},
                         {65035, 1},
                         {65036, 1},
                         {65038, 1},
                         {65041, 1},
                         {65071, 0}});
  expect_fields(gain(1),
                {{65200, "Plot"}, {65202, "Y"}, {65203, "Y"}, {65206, 30000.5}, {65208, 9000.5}, {65238, "L"}});
  expect_fields(loss(1), {{65400, "Hill Ltd"}, {65401, "Y"}, {65408, 700}, {65418, "U"}});
  expect_fields(details(3), {{65700, "Plot"}, {65713, "Y"}});
  expect_fields(details(6), {{65700, "Hill Ltd"}});
}

TEST_F(GainsRecords, In1999LossesComeBeforeTaper) {
  prepare(1999, R"("capital_gains": { "losses_brought_forward": 3000, "trading_losses": 500 }, "disposals": [
      { "asset": "Shop", "kind": "other", "acquired": "1990-05-01", "date": "1998-06-01", "gain": 50000,
        "business_asset": true, "reliefs": { "kind": "retirement", "amount": 28000 } },
      { "asset": "Northern plc", "kind": "listed_shares", "acquired": "1990-05-01", "date": "1998-06-01", "gain": 2500 },
      { "asset": "Western plc", "kind": "listed_shares", "date": "1998-07-01", "gain": -1000 } ])");
  expect_fields(gain(1), {{65208, 22000},
                          {65209, "B"},
                          {65211, 0},
                          {65213, 2000},
                          {65214, 20000},
                          {65215, 18500},
                          {65207, "Y"},
                          {65216, "Retirement relief £28000.00"},
                          {65241, 1}});
  EXPECT_EQ(gain(1).real(65210), 92.5);
  expect_fields(gain(2), {{65211, 1000}, {65212, 500}, {65213, 1000}, {65215, 0}, {65241, 0}});
  expect_fields(page(), {{65000, 24500},
                         {65002, 18500},
                         {65006, 500},
                         {65008, 18500},
                         {65009, 11700},
                         {65018, 3000},
                         {65019, 3000},
                         {65034, 2},
                         {65037, 1},
                         {65039, 1},
                         {65040, 1}});
}

TEST_F(GainsRecords, In2025EachClassHasItsTotals) {
  prepare(2025, R"("capital_gains": { "relief_claimed_before": 100 }, "disposals": [
      { "asset": "Flat", "kind": "residential_property", "date": "2024-06-01", "proceeds": 90000, "cost": 50000,
        "reliefs": { "kind": "private_residence", "amount": 10000 }, "tax_paid": 6000, "reference": "XA1" },
      { "asset": "Fund", "kind": "carried_interest", "date": "2024-06-01", "proceeds": 800, "cost": 0 },
      { "asset": "Coins", "kind": "cryptoassets", "date": "2024-12-01", "proceeds": 700, "cost": 100, "tax_paid": 50,
        "reference": "RT2" },
      { "asset": "Firm", "kind": "unlisted_shares", "date": "2024-06-01", "proceeds": 5000, "cost": 1000,
        "claim": "business_asset_disposal" },
      { "asset": "Stake", "kind": "unlisted_shares", "date": "2024-06-01", "proceeds": 3000, "cost": 1000,
        "claim": "investors" },
      { "asset": "Plc", "kind": "listed_shares", "date": "2024-06-01", "proceeds": 100, "cost": 1100 } ])");
  expect_fields(page(), {{65089, 2},   {65093, 90000}, {65094, 800},  {65095, 50000}, {65096, 30000}, {65136, 800},
                         {65097, "Y"}, {65126, 30000}, {65127, 6000}, {65139, 1},     {65142, 600},   {65146, 600},
                         {65147, 50},  {65144, "N"},   {65037, 1},    {65053, 4000},  {65150, 4000},  {65128, 4100},
                         {65035, 1},   {65052, 2000},  {65122, 2000}, {65077, 6000},  {65101, 1000},  {65152, 600},
                         {65137, 0},   {65069, 29800}, {65067, 600},  {65068, 6000}});
  expect_fields(gain(1), {{65283, "Y"}, {65285, "XA1"}, {65278, "N"}});
  expect_fields(gain(3), {{65283, "N"}, {65280, "RT2"}, {65278, "Y"}});
}

TEST_F(GainsRecords, WhatIsClaimedInVainIsWarnedOf) {
  prepare(2025, R"("capital_gains": { "relief_claimed_before": 999000, "trading_losses": 9000 }, "disposals": [
      { "asset": "Firm", "kind": "other", "date": "2024-06-01", "gain": 5000, "claim": "business_asset_disposal" },
      { "asset": "Acme", "kind": "other", "date": "2024-06-01", "gain": 1000 } ])");
  prepare(2024, R"("disposals": [
      { "asset": "Trade", "kind": "other", "date": "2023-06-01", "gain": 5000, "claim": "business_asset_disposal" },
      { "asset": "Shop", "kind": "land", "date": "2023-06-01", "gain": -6000, "claim": "business_asset_disposal" } ])");
  prepare(2023, R"("disposals": [
      { "asset": "Firm", "kind": "other", "date": "2022-07-01", "gain": 5000, "claim": "business_asset_disposal" },
      { "asset": "Yard", "kind": "land", "date": "2022-06-01", "gain": -3000, "claim": "business_asset_disposal" } ])");
  std::string all;
  for (const Warning& warning : read_warnings()) all += replace_all(warning.text, "\n", " ");
  for (const char* part :
       {"Firm: £4000.00 of the gain is above", "Only £6000.00 of the trading", "Shop: the business was sold at a loss",
        "Yard: the loss is set against gains with a claim"}) {
    EXPECT_NE(all.find(part), all.npos) << all;
  }
}

TEST_F(GainsRecords, ADisposalThatCantBeIsRefusedWithItsPlace) {
  const std::pair<const char*, const char*> cases[] = {
      {R"("date": "2025-04-06", "gain": 1)", "date: must be from 6 April 2024 to 5 April 2025"},
      {R"("date": "2024-04-05", "gain": 1)", "date: must be from 6 April 2024"},
      {R"("date": "2024-06-01", "acquired": "2024-06-02", "gain": 1)", "date: can't be before \"acquired\""},
      {R"("date": "2024-06-01", "proceeds": 1)", "needs \"proceeds\" and \"cost\""},
      {R"("date": "2024-06-01", "cost": 0, "gain": 1)", "\"gain\" beside"},
      {R"("date": "2024-06-01", "gain": 1, "reliefs": { "kind": "lettings", "amount": 2 })", "more \"reliefs\""},
      {R"("date": "2024-06-01", "gain": 9, "reliefs": { "kind": "lettings", "amount": 2 })", "more \"lettings\""},
      {R"("date": "2024-06-01", "gain": 99000, "reliefs": [ { "kind": "lettings", "amount": 40001 },
          { "kind": "private_residence", "amount": 50000 } ])",
       "more \"lettings\""},
      {R"("date": "2024-06-01", "gain": -5, "reliefs": { "kind": "hold_over", "amount": 2 })", "is a loss"},
      {R"("date": "2024-06-01", "gain": 9, "foreign_tax": 1, "foreign_tax_credit": 2)", "more \"foreign_tax_credit\""},
      {R"("date": "2024-06-01", "gain": 9, "claim": "investors")", "for unlisted shares"},
      {R"("date": "2024-06-01", "gain": 9, "accrued": true)", "for carried interest"},
      {R"("date": "2024-06-01", "gain": 9, "asset_holding_company": true)", "only shares and securities"},
      {R"("date": "2024-06-01", "gain": 99, "reliefs": [ { "kind": "seed_reinvestment", "amount": 40 },
          { "kind": "other", "amount": 20 } ])",
       "than half of its gain"},
  };
  const auto refusal = [&](const std::string& words) -> std::string {
    try {
      import(2025, words);
    } catch (const ClientFileError& error) {
      return error.what();
    }
    return "";
  };
  const std::string first = R"("disposals": [ { "asset": "A", "kind": "land", "date": "2024-04-06", "gain": -9 })";
  for (const auto& [words, problem] : cases) {
    const std::string said = refusal(first + R"(, { "asset": "B", "kind": "land", )" + words + "} ]");
    EXPECT_NE(said.find("years 2025, disposals 2"), said.npos) << said;
    EXPECT_NE(said.find(problem), said.npos) << said;
  }
  const std::string stake = R"(, { "asset": "B", "kind": "unlisted_shares", "date": "2024-04-06", "gain": )";
  const std::pair<std::string, const char*> of_year[] = {
      {R"(], "capital_gains": { "losses_against_income": 9 })", "unlisted shares, £0.00"},
      {stake + R"(-9 } ], "capital_gains": { "losses_against_income": 5, "losses_against_earlier_income": 5 })",
       "unlisted shares, £9.00"},
      {stake + R"(200002, "reliefs": { "kind": "seed_reinvestment", "amount": 100001 } } ])", "allows, £100000.00"},
  };
  for (const auto& [words, problem] : of_year) {
    const std::string said = refusal(first + words);
    EXPECT_NE(said.find(problem), said.npos) << said;
  }
  EXPECT_FALSE(FindClientIdByReference("SELLER1"));
}

}  // namespace
}  // namespace quay
