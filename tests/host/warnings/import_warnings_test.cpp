#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// What a newcomer writes in good faith, and what would give a wrong figure if nobody spoke up.

namespace quay {
namespace {

std::string file_with(const std::string& of_client, const std::string& years) {
  return R"({"client": {"reference": "A", "surname": "Ames")" + of_client + R"(}, "years": {)" + years + "}}";
}

// An empty warning stands for none at all.
void expect_warning(const std::string& told, const std::string& warning) {
  EXPECT_EQ(told.find("Warning: ") != std::string::npos, !warning.empty()) << told;
  EXPECT_NE(told.find(warning), std::string::npos) << told;
}

TEST(ImportWarnings, TellWhatTheFileShows) {
  const auto accounts = [](const std::string& words, const std::string& until = "2025-04-05") {
    return file_with(R"(, "trades": {"name": "B", "accounts": {"from": "2024-01-01", "until": ")" + until +
                         R"(", "turnover": 900, )" + words + "}}",
                     "");
  };
  const auto letting = [](const std::string& words, const std::string& year = "2025") {
    return file_with("", '"' + year + R"(": {"uk_properties": {"address": "B", "rent": 900000, )" + words + "}}");
  };
  const auto car = [](const std::string& registered, const std::string& fuel) {
    return file_with("", R"("2026": {"employments": {"employer": "B", "cars": {"model": "C", "list_price": 9000,
        "co2": 120, "registered": ")" +
                             registered + R"(", "fuel": ")" + fuel + R"("}}})");
  };
  const auto gift = [](const std::string& year, const std::string& words) {
    return file_with("", '"' + year + R"(": {"disposals": {"asset": "B", "kind": "unlisted_shares", "date": ")" +
                             std::to_string(std::stoi(year) - 1) + R"(-06-01", )" + words + "}}");
  };
  const auto allowance = [&](const std::string& amount, const std::string& expenses) {
    return replace_all(letting(R"("expenses": [)" + expenses + "]"), "}}}",
                       R"(}, "uk_property_claims": {"property_allowance": )" + amount + "}}}");
  };
  const std::string repairs = R"({"kind": "repairs", "amount": 900})";
  const std::string home_loan = R"({"kind": "residential_finance_costs", "amount": )";
  const std::string depreciation = R"("expenses": {"depreciation": 50}, )";
  const std::string interest = R"("expenses": {"kind": "finance_costs", "amount": 500})";
  const struct {
    std::string file, warning;
  } cases[] = {
      {accounts(depreciation + R"("cash_basis": false)"), "expenses, depreciation: is deducted from the profit"},
      {accounts(depreciation + R"("cash_basis": false, "disallowable": {"depreciation": 0})"), ""},
      {accounts(depreciation + R"("disallowable": {"depreciation": 50})"), "returned on the cash basis"},
      {accounts(R"("capital_allowances": 50)", "2024-04-05"), ""},
      {letting(interest), "expenses: is deducted in full"},
      {letting(interest, "2017"), ""},
      {letting(interest + R"(, "kind": "holiday_letting")"), ""},
      {replace_all(letting(interest), "uk_properties\": {", R"(foreign_properties": {"country": "FRA", )"),
       "expenses: is deducted in full"},
      {allowance("1000", repairs), ""},
      {allowance("1000", repairs + ", " + home_loan + "200}"), "£1100.00 that are entered save more if the rents bear"},
      {allowance("1000", repairs + ", " + home_loan + "400}"), "£1300.00 that are entered save more at every rate"},
      {allowance("0", repairs + ", " + home_loan + "300}"), ""},
      {gift("2025", R"("proceeds": 0, "cost": 100000)"), "proceeds: makes a loss of all that it cost"},
      {gift("2025", R"("proceeds": 0, "cost": 100000, "became_worthless": false)"), ""},
      {gift("2005", R"("proceeds": 0, "cost": 100000)"), "say \"estimated\""},
      {gift("2005", R"("proceeds": 0, "cost": 100000, "estimated": false)"), ""},
      {gift("2025", R"("proceeds": 100000, "cost": 100000)"), ""},
      {letting(R"("share": 0.5)"), "share: is less than one per cent"},
      {letting(R"("share": 1)"), ""},
      {car("2021-01-01", "diesel"), "fuel: bears the diesel supplement"},
      {car("2020-12-31", "diesel"), ""},
      {car("2021-01-01", "clean_diesel"), ""},
      {car("2021-01-01", "diesel_with_supplement"), ""},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.file);
    const auto imported = ProgramInPractice().import({test.file});
    EXPECT_TRUE(imported.is_done);
    expect_warning(imported.messages, test.warning);
  }
}

// What the practice keeps once for all years, a later year's file changes in those before it.
TEST(ImportWarnings, AFileThatChangesOtherYearsSaysSo) {
  const auto shop = [](const std::string& accounts, const std::string& years) {
    return file_with(R"(, "trades": {"name": "Shop", "started": "2010-10-01", "accounts": [)" + accounts + "]}", years);
  };
  const std::string to_2023 = R"({"from": "2022-10-01", "until": "2023-09-30", "profit": 40000})",
                    to_2024 = R"({"from": "2023-10-01", "until": "2024-09-30", "profit": 43920, "cash_basis": true})",
                    to_2026 = R"({"from": "2024-10-01", "until": "2025-09-30", "profit": 36500},
                        {"from": "2025-10-01", "until": "2026-09-30", "profit": 36500})";
  const std::string three_years = R"("2024": {}, "2025": {}, "2026": {})";
  const auto job = [](const std::string& year, const std::string& words) {
    return '"' + year + R"(": {"employments": {"employer": "B", "pay": 900, )" + words + "}}";
  };
  const std::string was_director = job("2025", R"("paye_reference": "108/A", "director": true)"),
                    is_employee = job("2026", R"("paye_reference": "475/B")");
  const std::string mill = file_with(R"(, "partnerships": {"name": "Mill", "ended": "2024-04-05", "accounts": )" +
                                         std::string(R"({"from": "2023-04-06", "until": "2024-04-05", "profit": 9}})"),
                                     R"("2024": {})");
  const std::string gift_carried_back =
      R"("2025": {"gift_aid": {"charity": "B", "amount": 800, "counts_in": "year_before"}})";
  const struct {
    std::vector<std::string> files;
    std::string warning;
  } cases[] = {
      {{shop(to_2023 + "," + to_2024, R"("2024": {})"), file_with("", R"("2024": {})")},
       "doesn't name Shop, but that of an earlier import stays, and counts in 2024. Name it under \"trades\""},
      {{shop(to_2023 + "," + to_2024, R"("2024": {})"), file_with("", R"("2024": {"trades": {"name": "Shop"}})")}, ""},
      {{mill, file_with("", R"("2024": {})")}, "Name it under \"partnerships\""},
      {{mill, file_with("", R"("2025": {})")}, ""},
      {{shop(to_2023 + "," + to_2024 + "," + to_2026, three_years), shop(to_2026, R"("2026": {})")},
       "accounts of Shop from 1 October 2022 to 30 September 2024, so the practice no longer has them. Tax years 2024, "
       "2025 need them, and 2026 what those carry forward."},
      {{shop(to_2023 + "," + to_2024, R"("2024": {})"), shop(to_2023, "")},
       "from 1 October 2023 to 30 September 2024, so the practice no longer has them. Tax years 2024 need them."},
      {{shop(to_2023 + "," + to_2024 + "," + to_2026, R"("2026": {})"), shop(to_2026, R"("2026": {})")}, ""},
      {{shop(to_2023 + "," + to_2024, R"("2024": {})"), shop(to_2023 + "," + to_2024 + "," + to_2026, three_years)},
       ""},
      {{shop(R"({"from": "2024-04-06", "until": "2025-04-05", "profit": 9})", R"("2025": {})"),
        shop(R"({"from": "2024-04-06", "until": "2025-03-31", "profit": 9})", R"("2025": {})")},
       ""},
      {{file_with("", was_director + "," + is_employee)},
       "on the return of 2025 \"paye_reference\" is 475/B, not 108/A, and \"director\" is false, not true."},
      {{file_with("", job("2024", R"("paye_reference": "108/A")") + "," + job("2025", R"("paye_reference": "108/A")")),
        file_with("", is_employee)},
       "on the return of 2024, 2025 \"paye_reference\" is 475/B, not 108/A."},
      {{file_with("", was_director), file_with("", is_employee)}, "on the return of 2025 \"paye_reference\" is 475/B"},
      {{file_with("", was_director), file_with("", job("2025", R"("paye_reference": "475/B", "director": false)"))},
       ""},
      {{file_with("", job("2025", R"("payroll_number": "7")")), file_with("", is_employee)}, ""},
      {{file_with("", job("2025", R"("paye_reference": "108/A", "director": true, "close_company": false,
                          "ended": "2025-04-05")") +
                          "," + job("2026", R"("paye_reference": "475/B", "started": "2025-04-06")"))},
       ""},
      {{file_with("", job("2024", R"("tips": 9)") + "," + job("2025", R"("ended": "2024-12-31")")),
        file_with("", job("2026", R"("tips": 9)"))},
       "on the return of 2025 \"ended\" is missing, not 2024-12-31."},
      {{file_with("", job("2025", R"("tips": 9)") + "," + job("2026", R"("ended": "2025-12-31")")),
        file_with("", job("2025", R"("tips": 8)"))},
       ""},
      {{file_with("", job("2025", R"("ended": "2025-06-30")") + "," + job("2026", R"("ended": "2025-07-31")"))}, ""},
      {{file_with("", R"("2024": {}, )" + gift_carried_back), file_with("", R"("2025": {})")}, "Import 2024 again"},
      {{file_with("", gift_carried_back)}, "£800.00 brings its relief in 2024"},
      {{file_with("", gift_carried_back), file_with("", R"("2025": {"gift_aid": []})")}, ""},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.files.back());
    ProgramInPractice program;
    std::string told;
    for (const std::string& file : test.files) {
      const auto imported = program.import({file});
      EXPECT_TRUE(imported.is_done);
      told = imported.messages;
    }
    expect_warning(told, test.warning);
  }
}

TEST(ImportWarnings, AnEmployeesComputationWarnsOfThem) {
  const std::string car =
      R"("cars": {"model": "M", "registered": "2022-01-01", "list_price": 9000, "fuel": "petrol", "co2": 120)";
  const struct {
    std::string of_job, of_year, warning;
  } cases[] = {
      {R"("ended": "2024-09-30", )" + car + "}", "", R"(ended on 30 September 2024, but its vehicle M has no "until")"},
      // For the box of payrolled benefits.
      {R"("ended": "2024-09-30", )" + car + R"(, "payrolled": true})", "", R"(its vehicle M has no "until")"},
      {R"("ended": "2024-09-30", )" + car + R"(, "until": "2024-10-31"})", "", ""},
      {R"("started": "2024-09-01", )" + car + "}", "", R"(has no "from")"},
      {R"("started": "2024-04-06", "ended": "2025-04-05", )" + car + "}", "", ""},
      {R"("student_loan_deducted": 900)", "", R"(has no "student_loan")"},
      {R"("student_loan_deducted": 900)", R"(, "student_loan": "plan_2")", ""},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.of_job + test.of_year);
    ProgramInPractice program;
    const std::string job = R"({"employer": "B", "pay": 40000, "tax_deducted": 5486, )" + test.of_job + "}";
    ASSERT_TRUE(program.import({file_with("", R"("2025": {"employments": )" + job + test.of_year + "}")}).is_done);
    expect_warning(program.run({"report", "tax-computation", "--client", "A", "--year", "2025"}).messages,
                   test.warning);
  }
}

TEST(ImportWarnings, ADraftOfLastYearLeavesNoPaymentsOnAccount) {
  const std::string rents = R"({"employments": [], "uk_properties": {"address": "B", "rent": 30000}})";
  const auto job = [](const char* tax_deducted) {
    return R"({"employments": {"employer": "B", "pay": 32570, "tax_deducted": )" + std::string(tax_deducted) + "}}";
  };
  // Of the tax on the pay, 4,000, nothing is left, or 999, or 1,000. Only the last asks for payments on account.
  const struct {
    int year;
    std::string last_year;
    bool asked;
  } cases[] = {{2025, rents, true},       {2025, job("4000"), false}, {2025, job("3001"), false},
               {2025, job("3000"), true}, {2007, job("5600"), false}, {2008, job("5600"), false},
               {2001, job("6000"), false}};
  for (const auto& [year, last_year, asked] : cases) {
    SCOPED_TRACE(std::to_string(year) + last_year);
    ProgramInPractice program;
    const std::string before = std::to_string(year - 1), now = std::to_string(year);
    const std::string first_year = replace_all(last_year, "}}", R"(}, "payments_on_account": 0})");
    ASSERT_TRUE(
        program.import({file_with("", '"' + before + "\": " + first_year + ", \"" + now + "\": " + rents)}).is_done);
    const auto told = [&](const std::string& of_year, const char* status) {
      return program.run({"report", "tax-computation", "--client", "A", "--year", of_year, "--status", status})
          .messages;
    };
    expect_warning(told(before, "draft"), "");
    expect_warning(told(now, "draft"), asked ? "No payments on account of " + now + " are known" : "");
    expect_warning(told(before, "final"), "");
    expect_warning(told(now, "draft"), "");
  }
}

TEST(ImportWarnings, NoReportPassesForAnotherFormat) {
  ProgramInPractice program;
  ASSERT_TRUE(program.import({file_with("", R"("2025": {"state_pension": {"amount": 20000}})")}).is_done);
  for (const char* name : {"return.xml", "return.DOCX"}) {
    const auto file = program.folder() / name;
    const auto answer = program.run({"report", "tax-return", "--client", "A", "--year", "2025", "--to", file});
    EXPECT_FALSE(answer.is_done);
    EXPECT_NE(answer.messages.find("a report is .txt, .pdf or .csv"), std::string::npos) << answer.messages;
    EXPECT_FALSE(std::filesystem::exists(file));
  }
}

}  // namespace
}  // namespace quay
