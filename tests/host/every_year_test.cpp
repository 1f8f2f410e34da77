#include <gtest/gtest.h>

#include <ostream>
#include <string>
#include <vector>

#include "platform/text/text.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "tests/support/page_figure.h"
#include "tests/support/page_sums.h"
#include "tests/support/plain_tax_bill.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

// Words of a client's year, and the years that know them. PAID is a day in the year.
struct Words {
  const char* text;
  int from = 0, until = 9999;
};

struct Client {
  const char* name;
  std::string person;
  std::vector<Words> words;
};

constexpr const char* kOldCouple = R"("sex": "male", "date_of_birth": "1930-01-01",
    "marriage": {"spouse_surname": "B", "spouse_sex": "female", "date": "1960-01-01"})";
constexpr const char* kYoungCouple = R"("sex": "male", "date_of_birth": "1970-01-01",
    "marriage": {"spouse_surname": "B", "spouse_sex": "female", "date": "2000-01-01"})";

// With accounts for each of the tax years.
std::string trader(const char* person, int profit, int first_year = kFirstYearOfNewReturn,
                   int last_year = GetMaxTaxYear()) {
  std::string accounts;
  for (int year = first_year; year <= last_year; ++year) {
    accounts += strprintf(R"(%s{"from": "%d-04-06", "until": "%d-04-05", "profit": %d})", accounts.empty() ? "" : ", ",
                          year - 1, year, profit);
  }
  return strprintf(R"(%s, "trades": {"name": "A", "started": "%d-04-06", "accounts": [)", person, first_year - 1) +
         accounts + "]}";
}

const Client kClients[] = {
    {"Rich",
     kYoungCouple,
     {{R"("employments": {"employer": "A", "pay": 90000, "tax_deducted": 25000,
            "benefits": {"kind": "medical_insurance", "amount": 900}, "lump_sum": {"redundancy": 50000, "exemption": 30000}},
          "uk_interest": {"payer": "A", "gross": 2500}, "taxed_interest": {"payer": "A", "net": 800, "tax_deducted": 200},
          "unit_trust_interest": {"payer": "A", "gross": 1000, "tax_deducted": 200},
          "uk_dividends": {"amount": 27001}, "scrip_dividends": {"amount": 901}, "unit_trust_dividends": {"amount": 451},
          "life_policy_gains": [{"company": "A", "gain": 40000, "years": 8, "tax_treated_as_paid": true},
                                {"company": "B", "gain": 3000, "years": 2, "tax_treated_as_paid": false}],
          "other_income": {"source": "A", "amount": 5000, "expenses": 400, "tax_deducted": 100},
          "income_taxed_abroad": {"source": "A", "amount": 4000, "foreign_tax": 400, "claims_foreign_tax_relief": true},
          "personal_pensions": {"paid": 4000}, "retirement_annuities": {"paid": 900},
          "gift_aid": {"charity": "A", "amount": 800}, "gifts_of_shares_or_land": {"kind": "shares", "value": 500},
          "loan_interest": {"lender": "A", "paid": 900}, "post_cessation_expenses": {"trade": "A", "amount": 700},
          "annual_payments": {"paid_to": "A", "date": "PAID", "amount": 780},
          "death_benefit_payments": {"kind": "trade_union", "amount": 100},
          "venture_capital_trusts": {"amount": 1000}, "enterprise_investments": {"company": "A", "amount": 2000},
          "disposals": {"asset": "Flat", "kind": "other", "date": "PAID", "gain": 40000},
          "student_loan": "plan_1", "tax_code": {"earlier_underpayment": 100})"},
      {R"("pension_charges": {"annual_allowance_excess": 9000, "unauthorised_payments": 1000})", 0, 2025},
      {R"("child_benefit": {"amount": 1000, "children": 1}, "seed_enterprise_investments": {"company": "A", "amount": 500})",
       2013},
      {R"("pre_incorporation_losses": {"amount": 600}, "patent_royalties": {"paid_to": "A", "amount": 300})", 2014},
      {R"("social_investments": {"amount": 1000})", 2015, 2023},
      {R"("taxpayer_status": "scottish")", 2017}}},
    {"TraderWithProperty",
     trader(kYoungCouple, 52001),
     {{R"("uk_properties": [{"address": "A", "rent": 9000.50, "tax_deducted": 100, "expenses": {"kind": "repairs", "amount": 700}},
                            {"address": "B", "kind": "lease_premium", "rent": 10000, "lease_years": 11}],
          "uk_dividends": {"amount": 901},
          "student_loan": "plan_1")"},
      {R"("trades": {"name": "A", "subcontractor_tax": 800})"},
      {R"("uk_property_claims": {"finance_costs_brought_forward": 500})", 2019}}},
    {"Beneficiary", kYoungCouple, {{R"("employments": {"employer": "A", "pay": 38000},
          "discretionary_trusts": {"trust": "A", "gross": 2000.50, "tax_deducted": 900.23},
          "trust_income": [{"trust": "B", "kind": "savings", "gross": 2000, "tax_deducted": 400},
                           {"trust": "C", "kind": "dividends", "gross": 9000, "tax_deducted": 900}],
          "settlements": {"trust": "D", "non_savings_net": 800, "non_savings_tax": 200, "dividends_net": 900, "dividends_tax": 100},
          "estate_income": {"estate": "A", "kind": "non_savings", "gross": 2000, "tax_deducted": 400},
          "foreign_estate_income": {"estate": "B", "gross": 2000, "uk_tax": 100})"}}},
    {"BeneficiaryWithMoreReliefThanTax",
     kYoungCouple,
     {{R"("foreign_estate_income": {"estate": "B", "gross": 13000, "uk_tax": 2600})"}}},
    {"WithLossesAboveTheLimit",
     kYoungCouple,
     {{R"("employments": {"employer": "A", "pay": 165000}, "loan_interest": {"lender": "A", "paid": 20000},
          "post_cessation_expenses": {"trade": "A", "amount": 60000})"},
      {R"("pre_incorporation_losses": {"amount": 600})", 2014}}},
    {"Pensioner", kOldCouple, {{R"("state_pension": {"amount": 7000, "lump_sum": 5000, "lump_sum_tax": 1000},
          "pensions": {"payer": "A", "gross": 17001, "tax_deducted": 2000}, "uk_interest": {"payer": "A", "gross": 3000},
          "uk_dividends": {"amount": 900}, "blind_persons_allowance": {"registered_with": "A"})"}}},
    {"WhoGivesMoreThanTheTaxCovers",
     kOldCouple,
     {{R"("state_pension": {"amount": 9000}, "uk_interest": {"payer": "A", "gross": 4000},
          "disposals": {"asset": "Flat", "kind": "other", "date": "PAID", "gain": 14000},
          "uk_dividends": {"amount": 9000}, "gift_aid": {"charity": "A", "amount": 12000})"}}},
    {"WithTheSpousesAllowance",
     kYoungCouple,
     {{R"("employments": {"employer": "A", "pay": 20000, "tax_deducted": 900}, "uk_dividends": {"amount": 900})"},
      {R"("marriage_allowance": "received")", 2016}}},
    {"NonResidentWithinTheLimit",
     kYoungCouple,
     {{R"("residence": {"uk_resident": false}, "employments": {"employer": "A", "pay": 20000},
          "taxed_interest": {"payer": "A", "net": 24000, "tax_deducted": 6000}, "uk_dividends": {"amount": 18000})"}}},
    {"NonResidentWithAllowances",
     kYoungCouple,
     {{R"("residence": {"uk_resident": false, "claims_personal_allowance": true},
          "employments": {"employer": "A", "pay": 20000}, "uk_interest": {"payer": "A", "gross": 300},
          "uk_dividends": {"amount": 900})"}}},
    {"WithIncomeFromAbroad", kOldCouple, {{R"("state_pension": {"amount": 9000}, "uk_dividends": {"amount": 900},
          "foreign_dividends": [{"payer": "A", "country": "USA", "gross": 31001, "foreign_tax": 4650, "claims_foreign_tax_relief": true},
                                {"payer": "B", "country": "DEU", "gross": 700, "foreign_tax": 105, "remitted": true}],
          "foreign_interest": {"payer": "A", "country": "CHE", "gross": 2500, "tax_deducted": 300},
          "foreign_pensions": {"payer": "A", "country": "CAN", "gross": 8005, "foreign_tax": 800},
          "foreign_policy_gains": {"company": "A", "gain": 6000, "years": 3},
          "foreign_properties": {"address": "A", "country": "FRA", "rent": 7000, "foreign_tax": 900,
            "claims_foreign_tax_relief": true, "expenses": {"kind": "residential_finance_costs", "amount": 2000}})"}}},
    {"OnTheRemittanceBasis",
     kYoungCouple,
     {{R"("employments": {"employer": "A", "pay": 60000},
          "foreign_dividends": {"payer": "A", "country": "USA", "gross": 900, "foreign_tax": 135, "claims_foreign_tax_relief": true})"},
      {R"("residence": {"claims_remittance_basis": true, "resident_7_of_9_years": true})", 2009, 2025}}},
};

void PrintTo(const Client& client, std::ostream* text) {
  *text << client.name;
}

std::string file_of(const Client& client, int first_year = kFirstYearOfNewReturn, int last_year = GetMaxTaxYear()) {
  std::string years;
  for (int year = first_year; year <= last_year; ++year) {
    std::string words;
    for (const Words& some : client.words) {
      if (some.from <= year && year <= some.until) words += (words.empty() ? "" : ", ") + std::string(some.text);
    }
    years += strprintf(R"(%s"%d": {)", years.empty() ? "" : ", ", year) +
             replace_all(words, "PAID", strprintf("%d-01-15", year)) + "}";
  }
  return R"({"client": {"reference": "EVERY01", "surname": "Carter", )" + client.person + R"(}, "years": {)" + years +
         "}}";
}

// A report that explains a line of the tax computation.
struct Supplement {
  const char* command;
  int first_year;
  const char *line_of_computation, *last_line;
  int first_year_added_up = 0;  // its page before that has steps that are no sums
};
const Supplement kSupplements[] = {
    {"student-loan", 2012, "Student Loan Repayments due", "Student Loan Repayments due"},
    {"child-benefit-charge", 2013, "High Income Child Benefit", "Tax charge on Child Benefit"},
    {"top-slicing-relief", 2014, "Top slicing relief", "Top slicing relief due", 2018},
    {"capped-reliefs", 2016, "Income tax relief", "Total allowable relief"},
};

class EveryYearWithRules : public testing::TestWithParam<Client> {};

TEST_P(EveryYearWithRules, HasAComputationThatAddsUp) {
  ProgramInPractice program;
  const auto imported = program.import({file_of(GetParam())});
  ASSERT_TRUE(imported.is_done) << imported.messages;
  for (int year = kFirstYearOfNewReturn; year <= GetMaxTaxYear(); ++year) {
    const auto report =
        program.run({"report", "tax-computation", "--client", "EVERY01", "--year", std::to_string(year)});
    EXPECT_TRUE(report.is_done) << year << report.messages;
    EXPECT_EQ(wrong_sums(report.printed), std::vector<std::string>()) << report.printed;
  }
}

// The tax rules are held against the same plain code elsewhere; here the way from the words to the page is.
TEST(EveryYearOfATradingLandlord, EndsInTheTotalThatTheLawAsks) {
  for (int year = kFirstYearOfNewReturn; year <= GetMaxTaxYear(); ++year) {
    const Client client = {
        "",
        trader(kYoungCouple, 95000, year, year),
        {{R"("uk_properties": {"address": "A", "rent": 9000}, "uk_interest": {"payer": "A", "gross": 3000},
                                "uk_dividends": {"amount": 9000}, "gift_aid": {"charity": "A", "amount": 3120})"}}};
    PlainTaxBill::Client plain;
    plain.profit = 95000;
    plain.income = {104000, 3000, year <= 2016 ? 10000.0 : 9000, 0};
    plain.gifts = year == 2008 ? 4000 : 3900;
    const RatesData rates(year);
    const PlainTaxBill bill(rates, plain);
    // Allowances do most good against the profits here.
    PlainIncomeTax::Amounts taxable = plain.income;
    taxable[PlainIncomeTax::kNonSavings] =
        bill.income_tax().taxable_income() - taxable[PlainIncomeTax::kSavings] - taxable[PlainIncomeTax::kDividends];

    ProgramInPractice program;
    ASSERT_TRUE(program.import({file_of(client, year, year)}).is_done);
    const std::string page =
        program.run({"report", "tax-computation", "--client", "EVERY01", "--year", std::to_string(year)}).printed;
    EXPECT_NEAR(figure_of_line(page, "Total liability").value_or(0), bill.total(taxable), 0.001) << page;
  }
}

// 8,000 of the premium are income. Without them 21,615 of the gain lie above the basic rate band, and none of its
// tenth.
TEST(TopSlicingRelief, LeavesLeasePremiumsOut) {
  const Client client = {"", kYoungCouple, {{R"("employments": {"employer": "A", "pay": 34000},
      "uk_properties": {"address": "A", "kind": "lease_premium", "rent": 10000, "lease_years": 11},
      "life_policy_gains": {"company": "A", "gain": 30000, "years": 10, "tax_treated_as_paid": true})"}}};
  ProgramInPractice program;
  ASSERT_TRUE(program.import({file_of(client, 2016, 2016)}).is_done);
  const std::string page =
      program.run({"report", "top-slicing-relief", "--client", "EVERY01", "--year", "2016"}).printed;
  EXPECT_EQ(figure_of_line(page, "Premiums for grants of lease"), 8000);
  EXPECT_EQ(figure_of_line(page, "Top slicing relief due"), 4323);
}

TEST(EveryYearWithSupplements, EndsEachInTheFigureOfTheComputation) {
  const Client client = {"",
                         kYoungCouple,
                         {{R"("employments": {"employer": "A", "pay": 48000.60, "student_loan_deducted": 500,
            "expenses": {"kind": "travel", "amount": 300.40}, "seafarers_deduction": 400,
            "lump_sum": {"redundancy": 32000, "other": 700}},
          "pensions": {"payer": "A", "gross": 1500}, "jobseekers_allowance": {"amount": 200},
          "uk_properties": {"address": "A", "rent": 3000}, "other_income": {"source": "A", "amount": 500},
          "taxed_interest": {"payer": "A", "net": 800, "tax_deducted": 200}, "uk_dividends": {"amount": 901},
          "unit_trust_interest": {"payer": "A", "gross": 1000, "tax_deducted": 200},
          "life_policy_gains": {"company": "A", "gain": 140000, "years": 7, "tax_treated_as_paid": true},
          "personal_pensions": {"paid": 4000}, "retirement_annuities": {"paid": 900}, "employers_scheme": {"paid": 100},
          "gift_aid": {"charity": "A", "amount": 800}, "gifts_of_shares_or_land": {"kind": "shares", "value": 500},
          "loan_interest": {"lender": "A", "paid": 900}, "post_cessation_expenses": {"trade": "A", "amount": 700},
          "death_benefit_payments": {"kind": "trade_union", "amount": 100}, "student_loan": "plan_1")"},
                          {R"("child_benefit": {"amount": 1076.40, "children": 1})", 2013}}};
  for (int year = kSupplements[0].first_year; year <= GetMaxTaxYear(); ++year) {
    ProgramInPractice program;  // of one year: each report would work out the earlier ones again
    const auto imported = program.import({file_of(client, year, year)});
    ASSERT_TRUE(imported.is_done) << imported.messages;
    const auto print = [&](const char* command) {
      return program.run({"report", command, "--client", "EVERY01", "--year", std::to_string(year)});
    };
    const std::string computation = print("tax-computation").printed;
    for (const Supplement& supplement : kSupplements) {
      if (year < supplement.first_year) continue;
      const auto report = print(supplement.command);
      const auto figure = figure_of_line(report.printed, supplement.last_line);
      EXPECT_GT(figure, 0) << year << report.messages << report.printed;
      EXPECT_EQ(figure, figure_of_line(computation, supplement.line_of_computation)) << report.printed << computation;
      if (year < supplement.first_year_added_up) continue;
      EXPECT_EQ(wrong_sums(report.printed), std::vector<std::string>()) << report.printed;
    }
  }
}

// Nearly every amount has pence, which each report must leave out as the computation does.
TEST(Supplements, AddUpForAPartnerAndUnderwriterWithTrustsAndIncomeFromAbroad) {
  for (const int year : {2015, 2026}) {
    const Client client = {
        "",
        strprintf(R"("partnerships": {"name": "A", "started": "%d-04-06", "accounts": {"from": "%d-04-06",
            "until": "%d-04-05", "profit": 42000, "uk_interest": 300.50, "uk_property": 600.60}})",
                  year - 1, year - 1, year),
        {{R"("employments": {"employer": "A", "pay": 9000.70, "tips": 100.60},
          "partnerships": {"name": "A", "dividends": {"amount": 1000.60}, "taxed_interest": {"gross": 500.60}},
          "lloyds": {"syndicate_losses": 3000.20, "loss_against_income": 3000},
          "trust_income": {"trust": "A", "kind": "savings", "gross": 1000.60, "tax_deducted": 200},
          "settlor_interested_trusts": {"trust": "B", "amount": 4000},
          "foreign_dividends": {"payer": "A", "country": "USA", "gross": 1900.60},
          "foreign_properties": {"address": "A", "country": "FRA", "rent": 2000.60},
          "uk_properties": {"address": "A", "rent": 1500.60}, "uk_interest": {"payer": "A", "gross": 100.60},
          "uk_dividends": {"amount": 901.50}, "close_company_loans_written_off": {"amount": 900},
          "gift_aid": {"charity": "A", "amount": 300.30},
          "student_loan": "plan_1", "child_benefit": {"amount": 1076.40, "children": 1})"}}};
    ProgramInPractice program;
    const auto imported = program.import({file_of(client, year, year)});
    ASSERT_TRUE(imported.is_done) << imported.messages;
    for (const char* command : {"student-loan", "child-benefit-charge"}) {
      const auto report = program.run({"report", command, "--client", "EVERY01", "--year", std::to_string(year)});
      EXPECT_TRUE(report.is_done) << year << report.messages;
      EXPECT_EQ(wrong_sums(report.printed), std::vector<std::string>()) << report.printed;
    }
  }
}

TEST(StudentLoanReport, AsksNothingOfAClientWithoutALoan) {
  ProgramInPractice program;
  ASSERT_TRUE(
      program.import({file_of({"", kYoungCouple, {{R"("employments": {"employer": "A", "pay": 30000})"}}})}).is_done);
  const auto print = [&](const char* command) {
    return program.run({"report", command, "--client", "EVERY01", "--year", "2019"}).printed;
  };
  EXPECT_EQ(figure_of_line(print("student-loan"), "Student Loan Repayments due"), 0);
  EXPECT_EQ(print("all-computations"), print("tax-computation"));
}

INSTANTIATE_TEST_SUITE_P(Clients, EveryYearWithRules, testing::ValuesIn(kClients), testing::PrintToStringParamName());

}  // namespace
}  // namespace quay
