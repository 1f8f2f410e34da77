#include <gtest/gtest.h>

#include <string>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// Who earns up to £1,000 a year from trades, or from rents, needn't be taxed on it, but has to say so.

namespace quay {
namespace {

std::string client_earning(const std::string& trades, const char* year, const std::string& words) {
  return R"({"client": {"reference": "A", "surname": "Ames", "date_of_birth": "1970-01-01")" +
         (trades.empty() ? "" : R"(, "trades": [)" + trades + "]") + R"(}, "years": {")" + year + "\": {" + words +
         "}}}";
}

std::string trade(const char* name, const std::string& figures) {
  return R"({"name": ")" + std::string(name) +
         R"(", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "cash_basis": true, )" + figures + "}}";
}

TEST(ExemptIncome, TheImportWarnsOfRentsAndCasualEarnings) {
  const auto rent = [](const char* list, int rent, const std::string& more = "") {
    return '"' + std::string(list) + R"(": {"address": "B", "rent": )" + std::to_string(rent) + more + "}";
  };
  const auto abroad = [&](int amount) { return rent("foreign_properties", amount, R"(, "country": "FRA")"); };
  const auto repairs = [](int amount) {
    return R"(, "expenses": {"kind": "repairs", "amount": )" + std::to_string(amount) + "}";
  };
  const auto claim = [](const char* allowance) {
    return R"(, "uk_property_claims": {"property_allowance": )" + std::string(allowance) + "}";
  };
  const auto earned = [](int amount, const char* more = "") {
    return R"("other_income": {"source": "B", "kind": "casual_earnings", "amount": )" + std::to_string(amount) + more +
           "}";
  };
  const auto sold = [](const char* kind, int proceeds, int cost, const char* more = "") {
    return R"("disposals": {"asset": "B", "date": "2024-07-01", "kind": ")" + std::string(kind) + R"(", "proceeds": )" +
           std::to_string(proceeds) + R"(, "cost": )" + std::to_string(cost) + more + "}";
  };
  const char* const uk = "uk_properties";
  const auto earned_twice = [](const char* of_first, const char* of_second) {
    return strprintf(R"("other_income": [{"source": "B", "kind": "casual_earnings", "amount": 400%s},
        {"source": "C", "kind": "casual_earnings", "amount": 500%s}])",
                     of_first, of_second);
  };
  const auto home_loan = [](int amount) {
    return strprintf(R"(, "expenses": {"kind": "residential_finance_costs", "amount": %d})", amount);
  };
  const std::string exempt_rents = R"("property_allowance" under "uk_property_claims")",
                    exempt_earnings = "casual earnings and takings of up to £1,000", none = R"(, "expenses": 0)",
                    taxed = "or 0 to have them taxed; 0 also if the client's or the spouse's employer";
  const struct {
    const char* year;
    std::string words, warning, trades = "";
  } cases[] = {
      {"2025", rent(uk, 1000), exempt_rents},
      {"2025", rent(uk, 1000) + claim("1000"), ""},
      {"2025", rent(uk, 1000) + claim("0"), ""},
      {"2018", rent(uk, 2000, R"(, "share": 50)"), exempt_rents},
      {"2017", rent(uk, 1000), ""},
      {"2025", rent(uk, 1001), ""},
      {"2025", rent(uk, 900, repairs(899)), exempt_rents},
      {"2025", rent(uk, 900, repairs(900)), ""},
      {"2025", rent(uk, 900, R"(, "kind": "rent_a_room")"), ""},
      {"2025", rent(uk, 900, R"(, "kind": "holiday_letting")"), R"("holiday_property_allowance" under "uk_prop)"},
      {"2025", rent(uk, 600) + claim("600") + ", " + abroad(400), R"("property_allowance" under "foreign_prop)"},
      {"2025", rent(uk, 600) + ", " + abroad(401), ""},
      {"2025", rent(uk, 900, R"(, "reverse_premium": 101)"), ""},
      {"2025", R"("uk_properties": [{"address": "B", "rent": 0}, {"address": "C", "rent": 900}])", "uk_properties 2: "},
      {"2025", R"("uk_properties": [{"address": "B", "rent": 400}, {"address": "C", "rent": 900, "share": 50}])",
       "£850.00 in all"},
      {"2025", rent(uk, 900, home_loan(900)), taxed},
      {"2025", rent(uk, 900, home_loan(901)), "taxed and carry the finance costs forward; 0 also"},
      {"2025", rent(uk, 900, R"(, "kind": "not_commercial")" + home_loan(901)), taxed},
      {"2025", abroad(900) + R"(, "foreign_lease_premiums": {"address": "C", "country": "FRA", "premium": 101})", ""},
      {"2026", abroad(900) + R"(, "foreign_property_claims": {"claims_foreign_income_relief": true})", ""},
      {"2025", sold("other", 6000, 500), "up to £6,000 is exempt"},
      {"2025", sold("other", 12000, 500, R"(, "share": 50)"), "up to £6,000 is exempt"},
      {"2025", sold("other", 7000, 500), "Enter the rest, £4833.33"},
      {"2025", sold("other", 7000, 500, R"(, "reliefs": {"kind": "other", "amount": 4833.33})"), ""},
      {"2025", sold("other", 6000, 500, R"(, "reliefs": [])"), ""},
      {"2025", sold("other", 7000, 5334), ""},
      {"2025", sold("other", 5000, 5000), ""},
      {"2025", sold("listed_shares", 5000, 500), ""},
      {"2025", earned(1000), exempt_earnings},
      {"2025", earned(1001), ""},
      {"2025", earned(600, R"(, "expenses": 600)"), ""},
      {"2025", earned(600, R"(, "expenses": 0)"), ""},
      {"2017", earned(600), ""},
      {"2025", earned_twice("", ""), "£900.00 in all"},
      {"2025", earned_twice(R"(, "expenses": 400)", ""), "£500.00 in all"},
      {"2025", earned_twice(R"(, "expenses": 400)", R"(, "share": 50)"), "£500.00 in all"},
      {"2025", earned_twice(R"(, "expenses": 900)", ""), ""},
      {"2025", earned_twice(none.c_str(), none.c_str()), ""},
      {"2024", earned(600), exempt_earnings, trade("C", R"("turnover": 500)")},
      {"2025", earned(600), "", trade("C", R"("turnover": 500)")},
      {"2025", earned(600), exempt_earnings, trade("C", R"("turnover": 300, "expenses": {"motor": 300})")},
      {"2025", earned(600), "", trade("C", R"("turnover": 300, "expenses": {"motor": 301})")},
      {"2025", earned(600), "", trade("C", R"("profit": 100)")},
  };
  for (const auto& test : cases) {
    const std::string file = client_earning(test.trades, test.year, test.words);
    SCOPED_TRACE(file);
    const auto imported = ProgramInPractice().import({file});
    EXPECT_TRUE(imported.is_done) << imported.messages;
    EXPECT_EQ(imported.messages.find("Warning: ") != std::string::npos, !test.warning.empty()) << imported.messages;
    EXPECT_NE(imported.messages.find(test.warning), std::string::npos) << imported.messages;
  }
}

TEST(ExemptIncome, TheComputationWarnsOfTradesTogether) {
  const auto expenses = [](int takings, int spent, const char* more = "") {
    return R"("turnover": )" + std::to_string(takings) + R"(, "expenses": {"motor": )" + std::to_string(spent) + "}" +
           more;
  };
  const char *const exempt = "of all trades together, are exempt", *const small_expenses = "expenses of less than";
  const struct {
    std::string trades;
    const char* warning;
    std::string words = "";
  } cases[] = {
      {trade("A", R"("turnover": 1000)"), exempt},
      {trade("A", R"("turnover": 1000, "trading_allowance": 1000)"), nullptr},
      {trade("A", R"("turnover": 1000, "trading_allowance": 0)"), nullptr},
      {trade("A", expenses(900, 900)), nullptr},
      {trade("A", R"("profit": 900)"), nullptr},
      {trade("A", R"("turnover": 600)") + "," + trade("B", R"("turnover": 400)"), exempt},
      {trade("A", R"("turnover": 600)") + "," + trade("B", R"("turnover": 401)"), small_expenses},
      {trade("A", R"("turnover": 600, "trading_allowance": 600)") + "," + trade("B", R"("turnover": 400)"), exempt},
      {trade("A", expenses(400, 400)), nullptr,
       R"("other_income": {"source": "B", "kind": "casual_earnings", "amount": 500, "expenses": 0})"},
      {trade("A", R"("turnover": 600)"), small_expenses,
       R"("other_income": {"source": "B", "kind": "casual_earnings", "amount": 401, "expenses": 0})"},
      {trade("A", R"("turnover": 5000, "trading_allowance": 1000)"), nullptr,
       R"("other_income": {"source": "B", "kind": "casual_earnings", "amount": 900, "expenses": 400})"},
      {trade("A", R"("turnover": 2400)"), small_expenses},
      {trade("A", expenses(14250, 999)), small_expenses},
      {trade("A", expenses(14250, 999, R"(, "trading_allowance": 0)")), nullptr},
      {trade("A", expenses(14250, 999, R"(, "capital_allowances": 1)")), nullptr},
      {trade("A", expenses(14250, 500)) + "," + trade("B", expenses(1860, 499)), small_expenses},
      {trade("A", expenses(14250, 3424)) + "," + trade("B", expenses(1860, 960)), nullptr},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.trades);
    ProgramInPractice program;
    ASSERT_TRUE(program.import({client_earning(test.trades, "2025", test.words)}).is_done);
    const auto told = program.run({"report", "tax-computation", "--client", "A", "--year", "2025"}).messages;
    for (const char* warning : {exempt, small_expenses}) {
      EXPECT_EQ(told.find(warning) != std::string::npos, warning == test.warning) << told;
    }
  }
}

// A profit of 6,725 earns it, unless a job does.
TEST(ExemptIncome, TheTradingAllowanceMayCostAYearOfStatePension) {
  const struct {
    std::string trades;
    bool costs_a_year;
    const char* words = "";
  } cases[] = {
      {trade("A", R"("turnover": 7600, "expenses": {"motor": 250})"), true},
      {trade("A", R"("turnover": 6725)"), true},
      {trade("A", R"("turnover": 6724)"), false},
      {trade("A", R"("turnover": 7724)"), true},
      {trade("A", R"("turnover": 7725)"), false},
      {trade("A", R"("turnover": 7600)"), false, R"("employments": {"employer": "B", "pay": 6396})"},
      {trade("A", R"("turnover": 7600)"), true, R"("employments": {"employer": "B", "pay": 6395})"},
      {trade("A", R"("turnover": 7600)"), false, R"("residence": {"uk_resident": false})"},
      {trade("A", R"("turnover": 7600)") + R"(], "partnerships": [{"name": "F", "accounts": {"from": "2024-04-06",
           "until": "2025-04-05", "profit": 2000}})",
       false},
  };
  for (const auto& [trades, costs_a_year, words] : cases) {
    ProgramInPractice program;
    ASSERT_TRUE(program.import({client_earning(trades, "2025", words)}).is_done);
    const auto told = program.run({"report", "tax-computation", "--client", "A", "--year", "2025"}).messages;
    EXPECT_EQ(told.find("or 0 to keep the year of state pension") != std::string::npos, costs_a_year) << told;
    EXPECT_EQ(told.find("or 0 if it isn't wanted; 0 also") != std::string::npos, !costs_a_year) << told;
    EXPECT_NE(told.find("pays any of it."), std::string::npos) << "it was cut: " << told;
  }
}

}  // namespace
}  // namespace quay
