#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// Papers come one by one, and the next year begins as a copy of the last. What an import takes out of the practice, and
// what a copied year still has, is told.

namespace quay {
namespace {

std::string ames(const std::string& years, const std::string& of_client = "") {
  return R"({"client": {"reference": "A", "surname": "Ames")" + of_client + R"(}, "years": {)" + years + "}}";
}
std::string in_2025(const std::string& words) {
  return ames("\"2025\": {" + words + "}");
}

// What the last import tells.
std::string told_after(ProgramInPractice& program, const std::vector<std::string>& files) {
  std::string told;
  for (const std::string& file : files) {
    const auto imported = program.import({file});
    EXPECT_TRUE(imported.is_done) << file << imported.messages;
    told = imported.messages;
  }
  return told;
}

std::string liability(ProgramInPractice& program) {
  const auto report = program.run({"report", "tax-computation", "--client", "A", "--year", "2025"});
  const auto total = report.printed.find("Total liability");
  return total == std::string::npos
             ? report.messages
             : CollapseSpaces(report.printed.substr(total, report.printed.find('\n', total) - total));
}

TEST(ImportedAgain, ALatePaperInAFileOfItsOwnIsAnsweredWithWhatGoes) {
  const std::string first = in_2025(R"("employments": [{"employer": "Harbour Tools Ltd", "pay": 60000,
      "tax_deducted": 11432, "benefits": [{"kind": "medical_insurance", "amount": 840}]}],
      "uk_interest": [{"payer": "Northern Savings", "gross": 2000}], "tax_code": {"earlier_underpayment": 900},
      "uk_properties": {"address": "B", "rent": 9000}, "payments_on_account": 0)"),
                    late = in_2025(R"("employments": [{"employer": "Second Ltd", "pay": 5000, "tax_deducted": 1000}],
      "uk_interest": {"payer": "Late Bank", "gross": 700}, "uk_properties": [], "payments_on_account": 0)");
  ProgramInPractice program;
  const std::string told = told_after(program, {first, late});
  for (const char* line :
       {"leaves out what the practice had of 2025, so it no longer counts.",
        "at the beginning of \"2025\", \"employments\":\n    { \"employer\": \"Harbour Tools Ltd\", \"pay\": 60000, "
        "\"tax_deducted\": 11432, \"benefits\": [ { \"kind\": \"medical_insurance\", \"amount\": 840 } ] },\n",
        "in \"2025\", in place of \"uk_interest\":\n    \"uk_interest\": [ { \"payer\": \"Northern Savings\", "
        "\"gross\": 2000 }, { \"payer\": \"Late Bank\", \"gross\": 700 } ],\n",
        "at the beginning of \"2025\":\n    \"tax_code\": { \"earlier_underpayment\": 900 },\n"}) {
    EXPECT_NE(told.find(line), std::string::npos) << line << '\n' << told;
  }
  EXPECT_EQ(told.find("uk_properties"), std::string::npos) << told;
  // As somebody in a hurry copies it, with the comma that each line ends in.
  const std::string completed = in_2025(R"("tax_code": {"earlier_underpayment": 900}, "employments": [
      {"employer": "Harbour Tools Ltd", "pay": 60000, "tax_deducted": 11432, "benefits": [{"kind": "medical_insurance",
      "amount": 840}]}, {"employer": "Second Ltd", "pay": 5000, "tax_deducted": 1000}], "uk_interest": [
      {"payer": "Northern Savings", "gross": 2000}, {"payer": "Late Bank", "gross": 700}, ], "uk_properties": [],
      "payments_on_account": 0, )");
  EXPECT_EQ(told_after(program, {completed}), "1 client imported\n");
  // 37,700 at 20%, 15,570 of the earnings and 2,200 of the interest at 40%, and 900, less 12,432 deducted.
  EXPECT_EQ(liability(program), "Total liability £3,116.00");
}

TEST(ImportedAgain, EachEntryAndEachWordThatGoesIsTold) {
  const std::string job = R"({"employer": "B", "pay": 60000, "tax_deducted": 11432)",
                    accounts = R"({"from": "2024-04-06", "until": "2025-04-05", "turnover": 50000)";
  const auto shop = [&](const std::string& of_accounts, const std::string& of_trade, const std::string& of_year) {
    return ames("\"2025\": {" + of_year + "}",
                R"(, "trades": {"name": "Shop", "accounts": )" + accounts + of_accounts + "}" + of_trade + "}");
  };
  const auto jobs = [&](const std::string& words) { return in_2025(R"("employments": [)" + job + words + "}]"); };
  const struct {
    std::string before, now;
    const char *place, *line;
  } cases[] = {
      {jobs(R"(, "cars": [{"model": "C", "registered": "2022-01-01", "list_price": 9000, "fuel": "petrol",
          "co2": 120}])"),
       jobs(""), R"("2025", "employments", B)", R"("cars": [ { "model": "C", "registered")"},
      {jobs(R"(, "benefits": [{"kind": "travel", "amount": 5}, {"kind": "other", "amount": 7}])"),
       jobs(R"(, "benefits": [{"kind": "other", "amount": 9}])"), R"("2025", "employments", B, "benefits")",
       R"({ "kind": "travel", "amount": 5 })"},
      {shop("", "", R"("trades": {"name": "Shop", "subcontractor_tax": 7600})"),
       shop("", "", R"("trades": {"name": "Shop"})"), R"("2025", "trades", Shop)", R"("subcontractor_tax": 7600)"},
      {shop(R"(, "expenses": {"motor": 900})", "", ""), shop("", "", ""),
       R"("client", "trades", Shop, "accounts", 6 April 2024 to 5 April 2025)", R"("expenses": { "motor": 900 })"},
      {shop(R"(, "expenses": {"motor": 900})", "", ""), replace_all(shop("", "", ""), "50000", "51000"),
       R"("client", "trades", Shop, "accounts", 6 April 2024 to 5 April 2025)", R"("expenses": { "motor": 900 })"},
      {in_2025(R"("state_pension": {"amount": 9000, "lump_sum": 700})"),
       in_2025(R"("state_pension": {"amount": 9100})"), R"("2025", "state_pension")", R"("lump_sum": 700)"},
      {shop("", R"(, "business": {"description": "Joiner"})", ""), shop("", "", ""), R"("client", "trades", Shop)",
       R"("business": { "description": "Joiner" })"},
      {in_2025(R"("tax_code": {"earlier_underpayment": 90, "already_refunded": 7})"),
       in_2025(R"("tax_code": {"earlier_underpayment": 90})"), R"("2025", "tax_code")", R"("already_refunded": 7)"},
      {jobs(""), in_2025(""), R"("2025")", R"("employments": [ { "employer": "B")"},
      {ames("\"2025\": {}", R"(, "title": "Mrs", "forenames": "Ann Mary", "address": {"postcode": "LS1 4AB"})"),
       ames("\"2025\": {}"), R"("client")",
       R"("title": "Mrs",)"
       "\n    "
       R"("forenames": "Ann Mary",)"},
      {ames(R"("2024": {}, "2025": {"capital_gains": {"losses_brought_forward": 900}})"), in_2025(""), R"("2025")",
       R"("capital_gains": { "losses_brought_forward": 900 })"},
      {in_2025(R"("uk_properties": {"address": "B", "rent": 9000, "share": 50})"),
       in_2025(R"("disposals": {"asset": "B", "kind": "land", "date": "2024-06-01", "proceeds": 70000, "cost": 60000,
          "share": 50})"),
       R"("2025")", R"("uk_properties": [ { "address": "B", "rent": 9000, "share": 50 } ])"},
      {in_2025(R"("employments": [{"employer": "B", "pay": 12000}])"),
       in_2025(R"("uk_dividends": [{"payer": "B", "amount": 12000}])"), R"("2025")",
       R"("employments": [ { "employer": "B", "pay": 12000 } ])"},
      // Two sales of one holding, and two accounts with a bank.
      {in_2025(R"("disposals": [{"asset": "B", "kind": "listed_shares", "date": "2024-06-01", "proceeds": 70000,
          "cost": 60000}])"),
       in_2025(R"("disposals": [{"asset": "B", "kind": "listed_shares", "date": "2024-09-01", "proceeds": 80000,
          "cost": 50000}])"),
       R"("2025", "disposals")", R"({ "asset": "B", "kind": "listed_shares", "date": "2024-06-01")"},
      {in_2025(R"("uk_interest": [{"payer": "B", "gross": 500}, {"payer": "B", "gross": 700}])"),
       in_2025(R"("uk_interest": [{"payer": "B", "gross": 700}])"), R"("2025", "uk_interest")",
       R"({ "payer": "B", "gross": 500 })"},
  };
  for (const auto& test : cases) {
    ProgramInPractice program;
    const std::string told = told_after(program, {test.before, test.now});
    const std::string line = std::string("at the beginning of ") + test.place + ":\n    " + test.line;
    EXPECT_NE(told.find(line), std::string::npos) << line << '\n' << told;
    EXPECT_EQ(told_after(program, {test.now}), "1 client imported\n");
  }
}

TEST(ImportedAgain, WhatARemovedBusinessHadInOtherYearsIsToldOnce) {
  const auto accounts = [](const char* name) {
    return strprintf(R"({"name": "%s", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": 30000}})",
                     name);
  };
  const auto client = [](const std::string& years, const std::string& trades) {
    return ames(years, R"(, "trades": [)" + trades + "]");
  };
  const std::string tax = R"("2025": {"trades": {"name": "Shop", "subcontractor_tax": 4000}})",
                    removed = client("\"2026\": {}", accounts("Store") + R"(, {"name": "Shop", "removed": true})");
  ProgramInPractice program;
  const std::string told = told_after(program, {client(tax, accounts("Shop")), removed});
  for (const char* line : {"import 2025 again with them under that one's name:\n  in \"2025\", \"trades\":\n    ",
                           R"({ "name": "Shop", "subcontractor_tax": 4000 })"}) {
    EXPECT_NE(told.find(line), std::string::npos) << line << '\n' << told;
  }
  EXPECT_EQ(told_after(program, {removed}).find("subcontractor_tax"), std::string::npos);
  EXPECT_EQ(told_after(program, {client(replace_all(tax, "Shop", "Store"), accounts("Store"))}), "1 client imported\n");
  // 17,430 at 20% and 6%, less 4,000.
  EXPECT_EQ(liability(program), "Total liability £531.80");
}

TEST(ImportedAgain, ACorrectionIsNoLoss) {
  const std::string
      shop = R"("trades": {"name": "Shop", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
      "profit": 9000}, "business": {"description": "Joiner"}})",
      claim =
          R"("uk_dividends": {"payer": "B", "amount": 9}, "reduced_payments_on_account": {"each": 0, "reason": "C"})";
  const std::string loss_of_2024 = R"("2024": {"disposals": {"asset": "B", "kind": "listed_shares",
      "date": "2023-06-01", "proceeds": 100, "cost": 1000}}, )";
  const auto expenses = [](const char* words) {
    return ames("\"2025\": {}", std::string(R"(, "trades": {"name": "Shop", "accounts": {"from": "2024-04-06",
        "until": "2025-04-05", )") + words +
                                    "}}");
  };
  const std::vector<std::string> cases[] = {
      {in_2025(R"("uk_interest": {"payer": "B", "gross": 500})"),
       in_2025(R"("uk_interest": {"payer": "B", "gross": 5})")},
      {in_2025(R"("uk_interest": {"payer": "B", "gross": 500})"),
       in_2025(R"("uk_interest": {"payer": "B", "gross": 0})")},
      {in_2025(R"("uk_interest": {"payer": "B", "gross": 500})"), in_2025(R"("uk_interest": [])")},
      {in_2025(R"("uk_interest": {"payer": "B", "gross": 500})"),
       in_2025(R"("foreign_interest": {"payer": "B", "country": "FRA", "gross": 500})")},
      {in_2025(R"("employments": {"employer": "B", "pay": 9000, "benefits": {"kind": "other", "amount": 9}})"),
       in_2025(R"("employments": {"employer": "B Ltd", "pay": 9000, "benefits": {"kind": "travel", "amount": 9}})")},
      {in_2025(R"("trust_income": {"trust": "B", "kind": "non_savings", "net": 800, "tax_deducted": 200})"),
       in_2025(R"("trust_income": {"trust": "B", "kind": "non_savings", "gross": 1000, "tax_deducted": 200})")},
      {in_2025(R"("capital_gains": {"losses_brought_forward": 900})"), ames(loss_of_2024 + "\"2025\": {}")},
      {expenses(R"("turnover": 50000, "expenses": {"motor": 900, "office": 100})"),
       expenses(R"("turnover": 50000, "expenses": {"total": 1000})")},
      {expenses(R"("turnover": 50000, "expenses": {"total": 1000})"),
       expenses(R"("turnover": 50000, "expenses": {"motor": 900, "office": 100})")},
      {expenses(R"("turnover": 50000, "expenses": {"motor": 900})"), expenses(R"("profit": 49100)")},
      {ames(R"("2025": {"trades": {"name": "Shop", "loss_brought_forward": 90}})", ", " + shop),
       ames(R"("2025": {})", R"(, "trades": {"name": "Shop", "removed": true})")},
      {ames(R"("2025": {"trades": {"name": "Shop", "loss_brought_forward": 90}})", ", " + shop),
       ames(R"("2025": {"trades": {"name": "Store", "loss_brought_forward": 90}})",
            ", " + replace_all(shop, "Shop\"", R"(Store", "former_name": "Shop")"))},
      {in_2025(claim), in_2025(R"("uk_dividends": {"payer": "B", "amount": 9})")},
      {in_2025(R"("uk_dividends": [{"payer": "Various", "amount": 2200}])"),
       in_2025(R"("uk_dividends": [{"payer": "C", "amount": 1200}, {"payer": "D", "amount": 1000}])")},
      {ames("\"2025\": {}", R"(, "address": {"line_1": "1 Elm Road", "county": "Kent", "postcode": "ME1 1AA"})"),
       ames("\"2025\": {}", R"(, "address": {"line_1": "2 Oak Road", "postcode": "LS1 4AB"})")},
  };
  for (const std::vector<std::string>& files : cases) {
    ProgramInPractice program;
    EXPECT_EQ(told_after(program, files).find("leaves out"), std::string::npos) << files.back();
  }
}

TEST(ImportedAgain, WhatStandsThereWithOtherFiguresIsToldBesideALoss) {
  const std::string contribution = R"("personal_pensions": {"gross": 5000})",
                    trust = R"("trust_income": {"trust": "B", "kind": "savings", "gross": 5000, "tax_deducted": 200})",
                    two = R"("personal_pensions": [{"gross": 5000}, {"gross": 1000}])";
  const struct {
    int tax_year;
    std::string before, now;
    const char* changed;  // empty: nothing has
  } cases[] = {
      {2025, R"("uk_interest": [{"payer": "B", "gross": 500}, {"payer": "C", "gross": 7}])",
       R"("uk_interest": [{"payer": "B", "gross": 900}, {"payer": "C", "gross": 7}])",
       "at the beginning of \"2025\", \"uk_interest\":\n    { \"payer\": \"B\", \"gross\": 500 },\n"},
      // The basic rate was 23% until 2000.
      {2025, contribution, R"("personal_pensions": {"paid": 800})", "[ { \"gross\": 5000 }, { \"paid\": 800 } ],\n"},
      {2025, contribution, R"("personal_pensions": {"paid": 4000})", ""},
      {1999, contribution, R"("personal_pensions": {"paid": 4000})", "[ { \"gross\": 5000 }, { \"paid\": 4000 } ],\n"},
      {1999, contribution, R"("personal_pensions": {"paid": 3850})", ""},
      {2025, two, R"("personal_pensions": [{"paid": 800}, {"paid": 4000}])", ""},
      {2025, trust, replace_all(trust, "\"gross\": 5000", "\"net\": 800"), "\"gross\": 5000, \"tax_deducted\": 200 }"},
      {2025, trust, replace_all(trust, "\"gross\": 5000", "\"net\": 4800"), ""},
      {2025, R"("state_pension": {"amount": 9000})", R"("state_pension": {"amount": 9100})", ""},
  };
  for (const auto& test : cases) {
    const auto file = [&](const std::string& words) {
      return ames(strprintf("\"%d\": {", test.tax_year) + words + "}");
    };
    ProgramInPractice program;
    const std::string told =
        told_after(program, {file(R"("gift_aid": {"charity": "D", "amount": 90}, )" + test.before), file(test.now)});
    EXPECT_NE(told.find("gift_aid"), std::string::npos) << told;
    EXPECT_EQ(told.find("Changed. ") != std::string::npos, *test.changed != 0) << told;
    EXPECT_NE(told.find(test.changed), std::string::npos) << told;
  }
}

// As a file does that has only the late paper.
TEST(ImportedAgain, AChangedAmountIsToldBesideDetailsOfTheClientThatGo) {
  const auto trader = [](const char* amount) {
    return strprintf(R"("trades": {"name": "Shop", "subcontractor_tax": %s})", amount);
  };
  const std::string shop = R"(, "trades": {"name": "Shop", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
      "profit": 9000}})";
  ProgramInPractice program;
  const std::string told = told_after(
      program, {ames("\"2025\": {" + trader("9280") + "}", shop + R"(, "title": "Mr")"), in_2025(trader("640"))});
  EXPECT_NE(told.find(R"({ "name": "Shop", "subcontractor_tax": 9280 })"), std::string::npos) << told;
}

TEST(ImportedAgain, ALatePaperDoesntExcuseWhatWasRightInBothYears) {
  const std::string shares = R"("venture_capital_trusts": {"name": "V", "amount": 10000})";
  ProgramInPractice program;
  const std::string told = told_after(program, {ames("\"2024\": {" + shares + "}, \"2025\": {" + shares + "}"),
                                                in_2025(R"("uk_interest": {"payer": "B", "gross": 500})")});
  EXPECT_NE(told.find(R"("venture_capital_trusts": [ { "name": "V", "amount": 10000 } ])"), std::string::npos) << told;
}

TEST(ImportedAgain, ACopiedYearTellsWhatItStillHas) {
  const std::string year = R"("employments": {"employer": "B", "pay": %s, "tax_deducted": 11432},
      "personal_pensions": [{"scheme": "Quay", "paid": 16000, "regular": false}, {"scheme": "NEST", "paid": 900}],
      "venture_capital_trusts": {"name": "V", "amount": 10000}, "tax_code": {"earlier_underpayment": 900},
      "uk_properties": {"address": "1 Elm Road", "rent": 9000, "income_ceased": true, "expenses": [
        {"kind": "repairs", "amount": 2817}, {"kind": "legal_fees", "amount": 501}, {"kind": "insurance", "amount": 811},
        {"kind": "replacing_domestic_items", "amount": 9.99}]}, "child_benefit": {"amount": 2074.8, "children": 2},
      "state_benefits": {"kind": "carers_allowance", "amount": 3991}, "jobseekers_allowance": {"amount": 900},
      "student_loan": "none", "uk_interest": {"payer": "C", "gross": %s}, "additional_information": {"text": "Sold in October."})";
  const auto with = [&](const char* pay, const char* interest) { return strprintf(year.c_str(), pay, interest); };
  const auto two_years = [&](const std::string& now) {
    return ames(R"("2024": {)" + with("60000", "320.45") + R"(}, "2025": {)" + now + "}");
  };
  const char* const copied = R"(
  2025, "employments", B: "tax_deducted": 11432
  2025, "personal_pensions", Quay: "paid": 16000
  2025, "venture_capital_trusts", V: "amount": 10000
  2025, "tax_code": "earlier_underpayment": 900
  2025, "uk_properties", 1 Elm Road: "rent": 9000
  2025, "uk_properties", 1 Elm Road, "expenses", repairs: "amount": 2817
  2025, "uk_properties", 1 Elm Road, "expenses", legal_fees: "amount": 501
  2025, "uk_properties", 1 Elm Road, "expenses", replacing_domestic_items: "amount": 9.99
  2025, "child_benefit": "amount": 2074.8
  2025, "state_benefits", carers_allowance: "amount": 3991
  2025, "jobseekers_allowance": "amount": 900
  2025, "uk_interest": all entries
  2025, "additional_information"
)";
  ProgramInPractice program;
  const std::string told = told_after(program, {two_years(with("61500", "320.45"))});
  EXPECT_NE(told.find(copied), std::string::npos) << told;
  EXPECT_EQ(told_after(program, {two_years(with("61500", "320.45"))}), "1 client imported\n");
  // Who takes out what there wasn't again isn't asked to put it back, not even beside a new account.
  const std::string corrected = R"("employments": {"employer": "B", "pay": 61500, "tax_deducted": 12032},
      "personal_pensions": {"scheme": "NEST", "paid": 900}, "student_loan": "none",
      "uk_interest": [{"payer": "C", "gross": 640.12}, {"payer": "D", "gross": 9}])";
  EXPECT_EQ(told_after(program, {two_years(corrected)}), "1 client imported\n");
}

TEST(ImportedAgain, CopiedInterestIsToldBesideThatOfAnotherBank) {
  const auto two_years = [](const char* interest) {
    const std::string same = R"({"payer": "C", "gross": 2411.37}, {"payer": "D", "gross": 2410.10},
        {"payer": "E", "gross": 99.99}], "taxed_interest": [{"payer": "F", "net": 100.11, "tax_deducted": 25.02}],
        "uk_dividends": [{"payer": "G", "amount": 512.34}, {"payer": "H", "amount": %s}],
        "pension_charges": {"annual_allowance_excess": 5123})",
                      year = R"({"uk_interest": [{"payer": "B", "gross": %s}, )" + same + "}";
    return ames("\"2024\": " + strprintf(year.c_str(), "1713", "9") +
                ", \"2025\": " + strprintf(year.c_str(), interest, "8"));
  };
  const char* const copied = R"(
  2025, "uk_interest", C: "gross": 2411.37
  2025, "taxed_interest": all entries
  2025, "pension_charges": "annual_allowance_excess": 5123
)";
  ProgramInPractice program;
  const std::string told = told_after(program, {two_years("1500")});
  EXPECT_NE(told.find(copied), std::string::npos) << told;
  // Whoever has left it once isn't asked again, whether it was told by itself or with its list.
  EXPECT_EQ(told_after(program, {two_years("1600")}), "1 client imported\n");
  ProgramInPractice other;
  EXPECT_NE(told_after(other, {two_years("1713")}).find("\"uk_interest\": all entries"), std::string::npos);
  EXPECT_EQ(told_after(other, {two_years("1500")}), "1 client imported\n");
}

TEST(ImportedAgain, ACopiedEntryIsKnownUnderAnotherNameAndDate) {
  const auto year = [](int tax_year, const char* employer, const char* pay) {
    return strprintf(R"("%d": {"employments": {"employer": "%s", "pay": %s, "lump_sum": {"redundancy": 46000}},
        "disposals": {"asset": "C", "kind": "listed_shares", "date": "%d-08-01", "proceeds": 9000, "cost": 100}})",
                     tax_year, employer, pay, tax_year - 1);
  };
  ProgramInPractice program;
  const std::string told = told_after(program, {ames(year(2024, "B", "30000") + ", " + year(2025, "D", "31000"))});
  EXPECT_NE(told.find("\n  2025, \"employments\", D, \"lump_sum\": \"redundancy\": 46000\n  2025, \"disposals\", C: "
                      "\"proceeds\": 9000\n"),
            std::string::npos)
      << told;
}

TEST(ImportedAgain, AnEarlierUseOfALimitForLifeIsToldAfterAYearThatUsedMoreOfIt) {
  const auto told_of = [](const char* claim, const char* used) {
    const std::string sale = R"({"disposals": {"asset": "C", "kind": "unlisted_shares", "date": "2023-08-01",
        "proceeds": 900000, "cost": 100)" +
                             std::string(claim) + "}, ",
                      limit = "\"capital_gains\": {" + std::string(used) + "}}";
    ProgramInPractice program;
    return told_after(program, {ames("\"2024\": " + sale + limit + ", \"2025\": {" + limit)});
  };
  const char* const claim = R"(, "claim": "business_asset_disposal")";
  const char* const none = R"("relief_claimed_before": 0)";
  EXPECT_NE(told_of(claim, none).find("\n  2025, \"capital_gains\": \"relief_claimed_before\": 0\n"),
            std::string::npos);
  EXPECT_EQ(told_of("", none).find("exactly as in the year before"), std::string::npos);
  EXPECT_EQ(told_of(claim, R"("investors_relief_claimed_before": 9)").find("exactly as in the year before"),
            std::string::npos);
}

TEST(ImportedAgain, WhatMayRightlyStayIsntTold) {
  const std::string year = R"("employments": {"employer": "B", "pay": 12570, "tax_deducted": 0, "director": true,
      "close_company": true, "benefits": {"kind": "medical_insurance", "amount": 841}}, "community_investments": {"name": "B", "date": "2022-06-01", "amount": 5000},
      "gilt_interest": {"security": "B", "gross": 412.50}, "uk_dividends": {"payer": "B", "amount": 37699.92},
      "national_savings": {"kind": "investment_account", "interest": 320.10}, "uk_interest": {"payer": "B", "gross": 61.23},
      "uk_properties": {"address": "B", "rent": 9001, "expenses": [
        {"kind": "residential_finance_costs", "amount": 3123.45}, {"kind": "repairs", "amount": 499.99},
        {"kind": "legal_fees", "amount": 1300}, {"kind": "replacing_domestic_items", "amount": 240}]})";
  const auto single_gift = [](const char* date) {
    return strprintf(R"(, "gift_aid": {"charity": "B", "amount": 120,
        "date": "%s", "regular": false})",
                     date);
  };
  ProgramInPractice program;
  const std::string told = told_after(program, {ames(R"("2024": {)" + year + single_gift("2023-12-20") +
                                                     R"(}, "2025": {)" + year + single_gift("2024-12-20") + "}")});
  EXPECT_EQ(told.find("exactly as in the year before"), std::string::npos) << told;
}

TEST(ImportedAgain, BenefitsAreToldOnlyWhereTheyRiseEachApril) {
  const auto told_of = [](int tax_year, const char* residence) {
    const std::string benefits = R"({"state_benefits": {"kind": "carers_allowance", "amount": 3441},
        "child_benefit": {"amount": 1076.40, "children": 1}, "residence": {)" +
                                 std::string(residence) + "}}";
    ProgramInPractice program;
    const std::string told = told_after(program, {ames('"' + std::to_string(tax_year - 1) + "\": " + benefits + ", \"" +
                                                       std::to_string(tax_year) + "\": " + benefits)});
    return told.find("exactly as in the year before") != std::string::npos;
  };
  EXPECT_FALSE(told_of(2020, ""));
  EXPECT_TRUE(told_of(2021, ""));
  EXPECT_FALSE(told_of(2021, R"("uk_resident": false, "claims_personal_allowance": true)"));
}

TEST(ImportedAgain, ACopiedCostDoesntExcuseThatItsLettingGoes) {
  const std::string job = R"("employments": {"employer": "B", "pay": 9000})",
                    letting = R"(, "uk_properties": {"address": "B", "rent": 9000, "expenses":
      {"kind": "repairs", "amount": 2817}})";
  ProgramInPractice program;
  const std::string told =
      told_after(program, {ames("\"2024\": {" + job + letting + "}, \"2025\": {" + job + letting + "}"), in_2025(job)});
  EXPECT_NE(told.find(R"("uk_properties": [ { "address": "B", "rent": 9000)"), std::string::npos) << told;
}

}  // namespace
}  // namespace quay
