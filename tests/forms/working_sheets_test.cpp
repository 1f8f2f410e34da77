#include <gtest/gtest.h>

#include <string>

#include "tests/support/printed_return.h"

namespace quay {
namespace {

class PrintedSheet : public PrintedReturn {
 public:
  PrintedSheet(const char* command, int tax_year, std::string_view words) : PrintedReturn(tax_year, words) {
    pages.clear();
    answer = program.run({"report", command, "--client", "SMITH01", "--year", std::to_string(tax_year)});
  }
};

constexpr const char *kShort = "working-sheet-sa151", *kLong = "working-sheet-sa154";

TEST(ShortWorkingSheet, GoesFromIncomeToThePaymentsOnAccount) {
  const PrintedSheet sheet(kShort, 1998, R"(
      "employments": {"employer": "A", "pay": 28100, "tax_deducted": 4900, "expenses": {"kind": "travel", "amount": 100}},
      "own_voluntary_contributions": {"paid": 770}, "uk_dividends": {"amount": 4000, "tax_credit": 1000})");
  ASSERT_TRUE(sheet.answer.is_done) << sheet.answer.messages;
  EXPECT_EQ(sheet.pages.size(), 3u);
  const std::pair<const char*, const char*> boxes[] = {
      {"The first, after expenses", "28,000.00"},
      {"Income of the others", ""},
      {"Income after deductions", "32,000.00"},
      {"Taxable income", "28,955.00"},
      {"Tax on all of it at the lower rate", "5,791.00"},
      {"Further tax on that, up to the basic rate", "595.65"},               // (23,955 - 4,100) x 3%
      {"Further tax on that, from the basic to the higher rate", "315.35"},  // (28,955 - 1,000 - 26,100) x 17%
      {"Further tax on those savings, up to the basic rate", "55.65"},
      {"Income tax", "6,757.65"},
      {"To pay", "857.65"},
      {"A fifth of that: none are due on less", "1,351.53"},
      {"Each payment on account, before any claim to reduce it", ""}};
  for (const auto& [caption, amount] : boxes) EXPECT_EQ(sheet.box(kWorkingSheetSA151, caption), amount) << caption;
}

TEST(ShortWorkingSheet, LeavesTheHigherRatesEmptyWithinTheLowerBand) {
  const PrintedSheet sheet(kShort, 1997, R"("employments": {"employer": "A", "pay": 7665})");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "Income tax"), "780.00");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "Taxable income without it"), "");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "Each payment on account, before any claim to reduce it"), "390.00");
}

TEST(ShortWorkingSheet, TakesOffTheNotionalTaxOfWhatAllowancesCover) {
  const PrintedSheet sheet(kShort, 1998, R"("scrip_dividends": {"amount": 32000, "notional_tax": 8000})");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "On scrip dividends and the like"), "8,000.00");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "Less that on income which deductions and allowances cover"), "809.00");
  EXPECT_EQ(sheet.box(kWorkingSheetSA151, "Total notional tax"), "7,191.00");
}

constexpr const char* kBothGains = R"("employments": {"employer": "A", "pay": 4195},
    "disposals": {"asset": "A", "kind": "other", "date": "1999-01-10", "gain": 31800},
    "life_policy_gains": {"company": "A", "gain": 30000, "years": 10, "tax_treated_as_paid": true})";

TEST(LongWorkingSheet, GivesGainsTheRoomThatSlicedPolicyGainsLeave) {
  const PrintedSheet sheet(kLong, 1999, kBothGains);
  ASSERT_TRUE(sheet.answer.is_done) << sheet.answer.messages;
  EXPECT_EQ(sheet.pages.size(), 7u);
  const std::pair<const char*, const char*> boxes[] = {
      {"Policy gains less their yearly slices", "27,000.00"},
      {"Room for gains", "22,800.00"},
      {"Further tax on them, from the basic to the higher rate", ""},
      {"   further room", "1,300.00"},
      {"   further tax on them, from the basic to the higher rate", "153.00"},
      {"Top slicing relief", "493.00"},
      {"To pay", "5,903.00"}};
  for (const auto& [caption, amount] : boxes) EXPECT_EQ(sheet.box(kWorkingSheetSA154, caption), amount) << caption;
}

TEST(WorkingSheets, AreRefusedWhereTheyDoNotApply) {
  const struct {
    const char* command;
    int tax_year;
    const char *words, *message;
  } cases[] = {
      {kShort, 1999, kBothGains, "TCWS not appropriate for clients with Life Assurance Gains"},
      {kShort, 1999, R"("employments": {"employer": "A", "lump_sum": {"redundancy": 40000}})", "with Lump Sums"},
      {kShort, 1999, R"("disposals": {"asset": "A", "kind": "other", "date": "1999-01-10", "gain": 9000})",
       "with Capital Gains Tax"},
      {kLong, 1997, R"("state_pension": {"amount": 9000})", "Option not available for this year"},
      {kLong, 2000, R"("state_pension": {"amount": 9000})", "not valid from year 2000 onwards"},
  };
  for (const auto& refused : cases) {
    const PrintedSheet sheet(refused.command, refused.tax_year, refused.words);
    EXPECT_FALSE(sheet.answer.is_done);
    EXPECT_TRUE(sheet.pages.empty());
    EXPECT_NE(sheet.answer.messages.find(refused.message), std::string::npos) << sheet.answer.messages;
  }
}

}  // namespace
}  // namespace quay
