#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// Natural entries that bill a client wrongly. Each is told by the import or with the computation, and silenced by the
// word that the warning names.

namespace quay {
namespace {

struct Entry {
  int tax_year;
  std::string words;           // of that year
  std::string of_client = "";  // with a comma before it
};

std::string told_of(const Entry& entry) {
  ProgramInPractice program;
  const std::string file = strprintf(R"({"client": {"reference": "A", "surname": "Ames"%s}, "years": {"%d": {%s}}})",
                                     entry.of_client.c_str(), entry.tax_year, entry.words.c_str());
  const auto imported = program.import({file});
  EXPECT_TRUE(imported.is_done) << file << imported.messages;
  const std::string year = std::to_string(entry.tax_year);
  const auto computed = program.run({"report", "tax-computation", "--client", "A", "--year", year});
  EXPECT_TRUE(computed.is_done) << file << computed.messages;
  return CollapseSpaces(replace_all(imported.messages + computed.printed + computed.messages, "\n", " "));
}

std::string job(int pay, const std::string& words = "") {
  return strprintf(R"("employments": {"employer": "B", "pay": %d%s})", pay, words.c_str());
}

std::string options(int amount, const std::string& words = "") {
  return job(60000) + strprintf(R"(, "share_schemes": {"scheme": "B", "kind": "approved", "event": "exercise",
      "amount": %d%s})",
                                amount, words.c_str());
}

std::string redundancy(int amount, const std::string& words) {
  return job(20000, strprintf(R"(, "lump_sum": {"redundancy": %d, "tax_deducted": 900%s})", amount, words.c_str()));
}

std::string home_sold(const char* date, int gain, const std::string& words = "") {
  return job(60000) + strprintf(R"(, "disposals": {"asset": "Flat", "kind": "residential_property", "date": "%s",
      "gain": %d%s})",
                                date, gain, words.c_str());
}

Entry subcontractor(int tax_year, int turnover, int tax, const char* from = "04-06", const char* until = "04-05") {
  return {tax_year, strprintf(R"("trades": {"name": "T", "subcontractor_tax": %d})", tax),
          strprintf(R"(, "trades": {"name": "T", "accounts": {"from": "%d-%s", "until": "%d-%s", "turnover": %d}})",
                    tax_year - 1, from, tax_year, until, turnover)};
}

Entry motor(const char* disallowable) {
  return {2025, "",
          strprintf(R"(, "trades": {"name": "T", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
              "turnover": 90000, "expenses": {"motor": 4000}, "disallowable": {"motor": %s}}})",
                    disallowable)};
}

Entry cash_accounts(int tax_year, int interest, const char* words = R"("cash_basis": true)") {
  return {tax_year, "",
          strprintf(R"(, "trades": {"name": "T", "accounts": {"from": "%d-04-06", "until": "%d-04-05",
              "turnover": 30000, "expenses": {"interest": %d}, %s}})",
                    tax_year - 1, tax_year, interest, words)};
}

const std::string kOld = R"(, "date_of_birth": "1930-01-01")";
Entry pensioner(int tax_year, double amount, const std::string& of_client = kOld) {
  return {tax_year, strprintf(R"("state_pension": {"amount": %.2f})", amount), of_client};
}

Entry child_benefit(int tax_year, double amount, int children) {
  return {tax_year, job(90000) + strprintf(R"(, "child_benefit": {"amount": %.2f, "children": %d})", amount, children)};
}

std::string minister(const char* words) {
  return strprintf(R"("minister": {"post": "Vicar", "stipend": 30000%s})", words);
}

TEST(DoubtfulEntries, AreToldUntilTheWordIsSaid) {
  const std::string payrolled = R"(, "payrolled_benefits": 900, )";
  const std::string loan = R"(, "student_loan": "plan_2")";
  const std::string abroad = R"("residence": {"uk_resident": false}, )";
  const std::string land_sold = replace_all(home_sold("2024-08-01", 40000), "residential_property", "land");
  // By days only 30,575 of the turnover are this year's, but the tax may be on all of it.
  const Entry first_accounts = {2025, R"("trades": {"name": "T", "subcontractor_tax": 8000})",
                                R"(, "trades": {"name": "T", "started": "2024-07-01", "accounts": {
                                    "from": "2024-07-01", "until": "2025-06-30", "turnover": 40000}})"};
  const struct {
    std::string warning;
    std::vector<Entry> doubtful, right;
  } cases[] = {
      {"Say \"student_loan_deducted\"",
       {{2025, job(30000) + loan},
        {2025, minister("") + loan},
        {2025, job(9000) + ", " + minister(R"(, "student_loan_deducted": 243)") + loan},
        {2003, job(12000) + R"(, "student_loan": "plan_1")"},
        {2021, job(20000) + R"(, "student_loan": "plan_4")"}},
       {{2025, job(30000, R"(, "student_loan_deducted": 0)") + loan},
        {2025, minister(R"(, "student_loan_deducted": 0)") + loan},
        {2025, job(27000) + loan},
        {2025, job(30000) + R"(, "student_loan": "none")"},
        {2022, job(20000) + R"(, "student_loan": "plan_4")"},
        {2019, job(30000, R"(, "part_time_teacher": true)") + loan},
        {2025, R"("employments": [{"employer": "B", "pay": 20000}, {"employer": "C", "pay": 20000}])" + loan}}},
      {"Say \"postgraduate_loan_deducted\"",
       {{2025, job(30000) + R"(, "postgraduate_loan": true)"}},
       {{2025, job(30000, R"(, "postgraduate_loan_deducted": 0)") + R"(, "postgraduate_loan": true)"}}},
      {"Say \"in_pay\"",
       {{2025, options(60000)}, {2001, options(900)}},
       {{2025, options(900, R"(, "in_pay": false)")},
        {2025, options(900, R"(, "unlisted": true)")},
        {2025, options(60001)}}},
      {"Say here \"payrolled\"",
       {{2025, job(60000, payrolled + R"("benefits": {"kind": "medical_insurance", "amount": 900})")},
        {2026, job(60000, payrolled + R"("vans": {"model": "V", "registered": "2020-01-01", "fuel": "diesel"})")}},
       {{2025,
         job(60000, payrolled + R"("benefits": {"kind": "medical_insurance", "amount": 900, "payrolled": false})")},
        {2025, job(60000, R"(, "benefits": {"kind": "medical_insurance", "amount": 900})")}}},
      {"say 0 as \"exemption\"",
       {{2025, redundancy(15000, "")}, {2005, redundancy(29000, "")}, {2025, redundancy(31000, "")}},
       {{2025, redundancy(15000, R"(, "exemption": 0)")},
        {2025, redundancy(15000, R"(, "exemption": 30000)")},
        {2025, redundancy(15000, R"(, "other": 4000)")},
        {2025, redundancy(45000, "")}}},
      {"with a UK property return",
       {{2025, home_sold("2024-08-01", 40000)}, {2021, home_sold("2020-04-06", 12301)}, {2025, abroad + land_sold}},
       {{2025, home_sold("2024-08-01", 40000, R"(, "tax_paid": 0)")},
        {2025, home_sold("2024-08-01", 3000)},
        {2025, land_sold},
        {2025, home_sold("2024-08-01", 40000, R"(, "foreign_tax": 900, "foreign_tax_credit": 900)")},
        {2020, home_sold("2020-04-05", 40000)}}},
      // A half of 40,000 at 24%, and at 28%.
      {"gain bears £4800.00 at most",
       {{2025, home_sold("2024-08-01", 40000, R"(, "share": 50, "tax_paid": 8900)")}},
       {}},
      {"gain bears £5600.00 at most",
       {{2022, home_sold("2021-08-01", 40000, R"(, "share": 50, "tax_paid": 8900)")}},
       {}},
      {"enter only the client's part", {}, {{2025, home_sold("2024-08-01", 40000, R"(, "tax_paid": 8900)")}}},
      // Of a half of 100,000, after 3,000, or of 50,000 after 12,300. The whole would bear 17,460 at least.
      {"enter the client's \"share\" of it",
       {{2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 11280)")},
        {2022, home_sold("2021-08-01", 50000, R"(, "tax_paid": 3556)")}},
       {{2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 11280, "share": 100)")},
        {2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 11280, "share": 50)")},
        {2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 17460)")},
        {2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 0)")},
        {2025, home_sold("2024-08-01", 100000, R"(, "tax_paid": 11280)") +
                   R"(, "capital_gains": {"losses_brought_forward": 50000})"}}},
      // Of 40,000 contractors pay 32,000, or 28,000.
      {"add the tax to \"turnover\"",
       {subcontractor(2025, 32000, 8000), subcontractor(2016, 28000, 12000),
        subcontractor(2019, 32000, 8000, "04-01", "03-31")},
       {subcontractor(2025, 40000, 8000), subcontractor(2016, 40000, 12000),
        subcontractor(2019, 32000, 8000, "02-01", "01-31"), first_accounts}},
      {"looks like a percentage",
       {motor("25"), motor("100")},
       {motor("25.00"), motor("25.50"), motor("0"), motor("800")}},
      {"what a week brings", {pensioner(2026, 230.25), pensioner(1999, 64.70)}, {pensioner(2026, 11973)}},
      {"what four weeks bring",
       {pensioner(2025, 884.80), pensioner(2025, 600.40), {2025, R"("state_pension": {"amount": 885})", kOld}},
       {pensioner(2025, 884.80, R"(, "date_of_birth": "1958-08-01")"),
        pensioner(2025, 884.80, R"(, "date_of_birth": "1930-01-01", "date_of_death": "2024-05-04")"),
        pensioner(2025, 884.80, ""), pensioner(2025, 3000), pensioner(2025, 600.00)}},
      // For the first child and another, 25.60 and 16.95.
      {"what a week brings", {child_benefit(2025, 42.55, 2)}, {child_benefit(2025, 42.55, 1)}},
      {"what four weeks bring",
       {child_benefit(2025, 170.20, 2), child_benefit(2014, 81.20, 1)},
       {child_benefit(2025, 2212.60, 2), child_benefit(2025, 170.00, 2)}},
      // 13 weeks of 20.30 and 13.40.
      {"is more than the £438.10",
       {child_benefit(2013, 1752.40, 2), child_benefit(2013, 440.00, 2)},
       {child_benefit(2013, 438.10, 2), child_benefit(2013, 439.00, 2)}},
      {"is more than the £", {}, {child_benefit(2014, 1752.40, 2)}},
      {"only £500 a year",
       {cash_accounts(2014, 501), cash_accounts(2024, 2000)},
       {cash_accounts(2014, 500), cash_accounts(2013, 2000), cash_accounts(2025, 2000),
        cash_accounts(2020, 2000, R"("cash_basis": false)"), cash_accounts(2020, 2000, R"("other_income": 0)"),
        cash_accounts(2020, 2000, R"("cash_basis": true, "disallowable": {"interest": 0})")}},
  };
  for (const auto& [warning, doubtful, right] : cases) {
    for (const Entry& entry : doubtful) {
      const std::string told = told_of(entry);
      EXPECT_NE(told.find(warning), std::string::npos) << entry.words << entry.of_client << told;
    }
    for (const Entry& entry : right) {
      const std::string told = told_of(entry);
      EXPECT_EQ(told.find(warning), std::string::npos) << entry.words << entry.of_client << told;
    }
  }
}

// The certificates tell the income after tax.
TEST(DoubtfulEntries, IncomeOfTrustsAndEstatesMayBeSaidAfterTax) {
  const auto income = [](int tax_year, const char* list, const char* kind, const char* words) {
    const std::string name = std::string(list) == "estate_income" ? "estate" : "trust";
    const std::string said = *kind ? strprintf(R"("kind": "%s", )", kind) : "";
    return Entry{tax_year, strprintf(R"("%s": {"%s": "B", %s%s})", list, name.c_str(), said.c_str(), words)};
  };
  const struct {
    int tax_year;
    const char *list, *kind, *net, *gross, *tax;
  } cases[] = {
      {2025, "discretionary_trusts", "", "5500", "10000", "4500"},
      {2005, "discretionary_trusts", "", "6000", "10000", "4000"},
      {2025, "trust_income", "savings", "800", "1000", "200"},
      {2007, "trust_income", "non_savings", "780", "1000", "220"},
      {1998, "trust_income", "non_savings", "660", "1000", "340"},
      {2025, "estate_income", "dividends", "912.50", "1000", "87.50"},
      {2018, "estate_income", "dividends", "925", "1000", "75"},
      {2015, "estate_income", "non_repayable_dividends", "900", "1000", "100"},
      {2025, "estate_income", "non_savings", "800", "1000", "200"},
  };
  const std::string warning = "Then say \"net\"";
  for (const auto& [tax_year, list, kind, net, gross, tax] : cases) {
    const auto said = [&](const char* word, const char* amount) {
      return told_of(
          income(tax_year, list, kind, strprintf(R"("%s": %s, "tax_deducted": %s)", word, amount, tax).c_str()));
    };
    const std::string after_tax = said("net", net);
    EXPECT_EQ(after_tax, said("gross", gross)) << list;
    EXPECT_EQ(after_tax.find(warning), std::string::npos) << after_tax;
    EXPECT_NE(said("gross", net).find(warning), std::string::npos) << list << " " << kind << " " << tax_year;
  }
  const std::string of_trust =
      told_of(income(2025, "trust_income", "non_savings", R"("net": 1100, "tax_deducted": 900)"));
  EXPECT_NE(of_trust.find("enter them among \"discretionary_trusts\""), std::string::npos) << of_trust;
  const auto refusal = [](const char* words) {
    return ProgramInPractice()
        .import({strprintf(R"({"client": {"reference": "A", "surname": "Ames"}, "years": {"2025":
            {"discretionary_trusts": {"trust": "B"%s}}}})",
                           words)})
        .messages;
  };
  EXPECT_NE(refusal("").find("lacks \"gross\""), std::string::npos);
  EXPECT_NE(refusal(R"(, "net": 5)").find("needs \"tax_deducted\""), std::string::npos);
  EXPECT_NE(refusal(R"(, "net": 5, "gross": 9, "tax_deducted": 4)").find("in place of \"gross\""), std::string::npos);
}

}  // namespace
}  // namespace quay
