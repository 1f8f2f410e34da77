#include <gtest/gtest.h>

#include <map>
#include <string>

#include "platform/text/text.h"
#include "tests/support/clients.h"
#include "tests/support/numbered_figures.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

enum Kind { kNonSavings = 9800, kSavings, kDividends, kLumpSums, kPolicyGains };  // as their results are numbered

struct Source {
  Kind kind;
  const char* list;   // of the client file
  const char* entry;  // GROSS, a fifth of it as TAX, and the rest as NET
};

constexpr Source kSources[] = {
    {kNonSavings, "employments", R"("employer": "A", "pay": GROSS, "tax_deducted": TAX)"},
    {kNonSavings, "employments", R"("employer": "B", "pay": 0, "tips": GROSS)"},
    {kNonSavings, "employments", R"("employer": "C", "pay": 0, "other_pay": GROSS)"},
    {kNonSavings, "employments", R"("employer": "D", "benefits": [ { "kind": "assets_given", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "E", "benefits": [ { "kind": "accommodation", "amount": GROSS } ])"},
    {kNonSavings, "employments",
     R"("employer": "F", "benefits": [ { "kind": "mileage_allowance", "amount": GROSS } ])"},
    {kNonSavings, "employments",
     R"("employer": "G", "benefits": [ { "kind": "medical_insurance", "amount": GROSS } ])"},
    {kNonSavings, "employments",
     R"("employer": "H", "benefits": [ { "kind": "expenses_payments", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "I", "benefits": [ { "kind": "car", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "J", "benefits": [ { "kind": "car_fuel", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "K", "benefits": [ { "kind": "van_fuel", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "L", "benefits": [ { "kind": "other", "amount": GROSS } ])"},
    {kNonSavings, "employments", R"("employer": "M", "lump_sum": { "retirement_benefits": GROSS })"},
    {kNonSavings, "employments", R"("employer": "N", "lump_sum": { "other": GROSS, "tax_deducted": TAX })"},
    {kLumpSums, "employments", R"("employer": "O", "lump_sum": { "redundancy": GROSS, "exemption": 0 })"},
    {kNonSavings, "state_pension", R"("amount": GROSS)"},
    {kNonSavings, "pensions", R"("payer": "A", "gross": GROSS, "tax_deducted": TAX)"},
    {kNonSavings, "state_benefits", R"("kind": "carers_allowance", "amount": GROSS)"},
    {kNonSavings, "state_benefits", R"("kind": "incapacity_benefit", "amount": GROSS, "tax_deducted": TAX)"},
    {kNonSavings, "jobseekers_allowance", R"("amount": GROSS)"},
    {kNonSavings, "other_income", R"("source": "A", "amount": GROSS, "tax_deducted": TAX)"},
    {kNonSavings, "other_income", R"("source": "B", "kind": "casual_earnings", "amount": GROSS)"},
    {kNonSavings, "post_cessation_receipts", R"("source": "A", "amount": GROSS)"},
    {kNonSavings, "income_taxed_abroad", R"("source": "A", "country": "FRA", "amount": GROSS)"},
    {kSavings, "uk_interest", R"("payer": "A", "gross": GROSS)"},
    {kSavings, "taxed_interest", R"("payer": "A", "net": NET, "tax_deducted": TAX)"},
    {kSavings, "national_savings", R"("kind": "investment_account", "interest": GROSS)"},
    {kSavings, "national_savings", R"("kind": "taxed_bond", "interest": NET, "tax_deducted": TAX)"},
    {kSavings, "unit_trust_interest", R"("payer": "A", "gross": GROSS)"},
    {kSavings, "unit_trust_interest", R"("payer": "B", "gross": GROSS, "tax_deducted": TAX)"},
    {kSavings, "purchased_annuities", R"("payer": "A", "gross": GROSS, "tax_deducted": TAX)"},
    {kSavings, "gilt_interest", R"("security": "A", "gross": GROSS)"},
    {kSavings, "securities_interest", R"("security": "A", "gross": GROSS, "tax_deducted": TAX)"},
    {kSavings, "private_loan_interest", R"("borrower": "A", "gross": GROSS)"},
    {kSavings, "other_interest", R"("payer": "A", "gross": GROSS)"},
    {kSavings, "accrued_income_charges", R"("amount": GROSS)"},
    {kSavings, "life_policy_gains", R"("company": "A", "gain": GROSS, "years": 2, "tax_treated_as_paid": false)"},
    {kPolicyGains, "life_policy_gains", R"("company": "B", "gain": GROSS, "years": 2, "tax_treated_as_paid": true)"},
    {kDividends, "uk_dividends", R"("amount": GROSS)"},
    {kDividends, "scrip_dividends", R"("amount": GROSS)"},
    {kDividends, "unit_trust_dividends", R"("amount": GROSS)"},
    {kDividends, "other_distributions", R"("amount": GROSS, "qualifying": true)"},
};

struct Expected {
  std::string year_of_client_file;
  std::map<Kind, double> income;
  double tax_deducted = 0;
};

Expected client_with_every_source() {
  Expected expected;
  std::map<std::string, std::string> lists;
  int tax = 100;  // no two sources have the same amount, so a difference tells which one is wrong
  for (const Source& source : kSources) {
    ++tax;
    std::string entry = replace_all(source.entry, "GROSS", std::to_string(5 * tax));
    entry = replace_all(replace_all(entry, "NET", std::to_string(4 * tax)), "TAX", std::to_string(tax));
    std::string& list = lists[source.list];
    list += (list.empty() ? "{" : ", {") + entry + "}";
    expected.income[source.kind] += 5 * tax;
    if (std::string_view(source.entry).find("TAX") != std::string_view::npos) expected.tax_deducted += tax;
  }
  for (const auto& [name, entries] : lists) {
    expected.year_of_client_file +=
        (expected.year_of_client_file.empty() ? "\"" : ", \"") + name + "\": [" + entries + "]";
  }
  return expected;
}

TEST(KindsOfIncome, AreEachTaxedOnceAndAsTheirKind) {
  const Expected expected = client_with_every_source();
  for (const int year : {2024, 2025, 2026}) {
    SCOPED_TRACE(year);
    TestHost host(year);
    import_client_text(
        R"({ "client": { "reference": "CARTER01", "surname": "Carter", "date_of_birth": "1970-01-01" }, "years": { ")" +
        std::to_string(year) + "\": {" + expected.year_of_client_file + "} } }");
    host.in_session([&] {
      EXPECT_EQ(host.compute("CARTER01"), 1);
      for (const auto& [kind, amount] : expected.income) EXPECT_EQ(result_figure(kind), amount) << kind;
      EXPECT_EQ(result_figure(9045), expected.tax_deducted);
    });
  }
}

}  // namespace
}  // namespace quay
