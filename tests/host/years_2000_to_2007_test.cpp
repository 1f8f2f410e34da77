#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

struct HandWorkedYear {
  const char* what;
  int tax_year;
  const char* words;
  const char* total;  // as the page has it
  const char* person = R"("date_of_birth": "1960-01-01")";
};

// In 2006 the allowance is 4,895, and the bands end at 2,090 and 32,400. Pay of 30,000 bears 5,272.30.
constexpr HandWorkedYear kHandWorkedYears[] = {
    {"a pension payment widens the band once, and the slice fits into it", 2006,
     R"("employments": {"employer": "A", "pay": 30000}, "personal_pensions": {"paid": 1560},
        "life_policy_gains": {"company": "A", "gain": 20000, "years": 10, "tax_treated_as_paid": true})",
     "£5,272.30"},
    // 2,090 at 10%, 23,015 at 22%, and 20% more on 22,705 of the gain. Without the lump sum none would bear it.
    {"top slicing leaves a lump sum out", 2006,
     R"("employments": {"employer": "A", "lump_sum": {"redundancy": 60000, "exemption": 30000}},
        "life_policy_gains": {"company": "A", "gain": 30000, "years": 5, "tax_treated_as_paid": true})",
     "£9,813.30"},
    // 4,832.30 on the pay and 2,141 on the gain, less the 2,541 that the gain would bear without the gift.
    {"top slicing leaves a gift of shares out", 2006,
     R"("employments": {"employer": "A", "pay": 30000}, "gifts_of_shares_or_land": {"kind": "shares", "value": 2000},
        "life_policy_gains": {"company": "A", "gain": 20000, "years": 10, "tax_treated_as_paid": true})",
     "£4,432.30"},
    // 2,090 at 10%, 35,310 at 22% and 17,705 at 40%.
    {"a policy's deficiency widens the basic rate band", 2006,
     R"("employments": {"employer": "A", "pay": 60000}, "life_policy_deficiencies": {"company": "A", "amount": 5000})",
     "£15,059.20"},
    // 3,072.30 on the pay. Of 91,500, 32,400 bear 20% and the rest 40%.
    {"a deficiency above the income leaves gains the whole basic rate band, and no more", 2006,
     R"("employments": {"employer": "A", "pay": 20000}, "life_policy_deficiencies": {"company": "A", "amount": 30000},
        "disposals": {"asset": "A", "kind": "other", "date": "2005-06-01", "gain": 100000})",
     "£33,192.30"},
    // The same beside a policy gain, of which only a slice of 5,000 counts. The pay bears 1,107.95, 1,052.90 and
    // 872.30; the whole band is 28,000, 28,400 and 32,400.
    {"nor beside a policy gain", 2000,
     R"("employments": {"employer": "A", "pay": 10000}, "life_policy_deficiencies": {"company": "A", "amount": 30000},
        "life_policy_gains": {"company": "B", "gain": 50000, "years": 10, "tax_treated_as_paid": true},
        "disposals": {"asset": "A", "kind": "other", "date": "1999-06-01", "gain": 60000})",
     "£16,667.95"},
    {"nor beside a policy gain", 2001,
     R"("employments": {"employer": "A", "pay": 10000}, "life_policy_deficiencies": {"company": "A", "amount": 30000},
        "life_policy_gains": {"company": "B", "gain": 50000, "years": 10, "tax_treated_as_paid": true},
        "disposals": {"asset": "A", "kind": "other", "date": "2000-06-01", "gain": 60000})",
     "£16,492.90"},
    {"nor beside a policy gain", 2006,
     R"("employments": {"employer": "A", "pay": 10000}, "life_policy_deficiencies": {"company": "A", "amount": 30000},
        "life_policy_gains": {"company": "B", "gain": 50000, "years": 10, "tax_treated_as_paid": true},
        "disposals": {"asset": "A", "kind": "other", "date": "2005-06-01", "gain": 60000})",
     "£14,992.30"},
    {"from 2005 a foreign policy has borne the savings rate on all of its gain", 2006,
     R"("employments": {"employer": "A", "pay": 30000},
        "foreign_policy_gains": {"company": "A", "gain": 5000, "years": 5, "tax_treated_as_paid": true})",
     "£5,272.30"},
    // The rent without an allowance: 2,090 at 10% and 910 at 22%.
    {"under a non-resident's limit the notional tax of scrip dividends pays no tax on rent", 2006,
     R"("residence": {"uk_resident": false}, "uk_properties": {"address": "A", "rent": 3000},
        "scrip_dividends": {"amount": 45000, "notional_tax": 5000})",
     "£409.20"},
    {"under the limit relief that finds no tax isn't repaid", 2000,
     R"("residence": {"uk_resident": false}, "uk_dividends": {"amount": 45000, "tax_credit": 5000},
        "enterprise_investments": {"company": "A", "amount": 1000})",
     "£0.00"},
    // 2,090 at 10% and 910 at 22%; the notional tax pays that on the dividends.
    {"a partnership's dividends stay within the limit, with their notional tax", 2006,
     R"("residence": {"uk_resident": false}, "uk_interest": {"payer": "A", "gross": 50000},
        "partnerships": {"name": "P", "dividends": {"amount": 1000, "notional_tax": 100}},
        "national_insurance": {"class_4_excepted": true})",
     "£409.20",
     R"("partnerships": {"name": "P", "started": "2005-04-06",
        "accounts": {"from": "2005-04-06", "until": "2006-04-05", "profit": 3000}})"},
    // Income brings the allowance down to 5,200. 1,880 at 10% and 14,425 at 22%, less 520.
    {"a couple's allowance and a children's tax credit of one size count once", 2002,
     R"("pensions": {"payer": "A", "gross": 20840}, "childrens_tax_credit": {"child_born": "1995-01-01"})", "£2,841.50",
     R"("sex": "male", "date_of_birth": "1933-01-01",
        "marriage": {"spouse_surname": "B", "spouse_sex": "female", "date": "1990-01-01"})"},
    // The allowance of 4,335 leaves 665 of the foreign dividends at 10%.
    {"the allowance goes against the dividends without a credit", 2000,
     R"("uk_dividends": {"amount": 9000, "tax_credit": 1000}, "foreign_dividends": {"payer": "A", "gross": 5000})",
     "£66.50"},
    // Allowances of 7,280 and 500 leave 2,150 at 10% and 9,070 at 22%, less 10% of 6,065.
    {"a blind wife's surplus doesn't cost a late marriage its allowance", 2007,
     R"("pensions": {"payer": "A", "gross": 19000}, "surplus_blind_allowance_received": 500)", "£1,603.90",
     R"("sex": "male", "date_of_birth": "1934-01-01",
        "marriage": {"spouse_surname": "B", "spouse_sex": "female", "date": "2006-01-01"})"},
    {"enterprise shares bring relief on 200,000 at most", 2006,
     R"("employments": {"employer": "A", "pay": 200000}, "enterprise_investments": {"company": "A", "amount": 250000})",
     "£31,959.20"},
    // It leaves the 220 that the charity gets back. 10,000 of gains bear 20% on 8,295, and 40%.
    {"relief for enterprise shares leaves the tax on gifts, also beside gains", 2006,
     R"("employments": {"employer": "A", "pay": 30000}, "enterprise_investments": {"company": "A", "amount": 50000},
        "gift_aid": {"charity": "A", "amount": 780},
        "disposals": {"asset": "A", "kind": "other", "date": "2005-06-01", "gain": 18500})",
     "£2,561.00"},
    // 50.00 more at 22%, less 10.01 of foreign tax.
    {"a share is taken in whole pence", 2006,
     R"("employments": {"employer": "A", "pay": 30000}, "income_taxed_abroad": {"source": "A", "amount": 100.01,
        "foreign_tax": 20.01, "claims_foreign_tax_relief": true, "share": 50})",
     "£5,273.29"},
    {"the relief for vocational training has a line", 2001,
     R"("employments": {"employer": "A", "pay": 20000}, "vocational_training": {"amount": 780})", "£3,032.90"},
    // 615 of pay and a slice of 100 leave 805 at 10% and 26,880 at 20% to the gains; 2,315 bear 40%.
    {"the bands of 2001 are as wide for gains beside a policy", 2001,
     R"("employments": {"employer": "A", "pay": 5000},
        "life_policy_gains": {"company": "A", "gain": 100, "years": 1, "tax_treated_as_paid": true},
        "disposals": {"asset": "A", "kind": "other", "acquired": "2001-01-01", "date": "2001-01-10", "gain": 37200})",
     "£6,444.00"},
};

TEST(Years2000To2007, GiveTheTaxThatWasWorkedOutByHand) {
  ProgramInPractice program;
  int clients = 0;
  for (const HandWorkedYear& year : kHandWorkedYears) {
    SCOPED_TRACE(year.what);
    const std::string reference = strprintf("A%d", ++clients);
    const auto imported =
        program.import({strprintf(R"({"client": {"reference": "%s", "surname": "A", %s}, "years": {"%d": {%s}}})",
                                  reference.c_str(), year.person, year.tax_year, year.words)});
    ASSERT_TRUE(imported.is_done) << imported.messages;

    const std::string page = program
                                 .run({"report", "tax-computation", "--payments", "no", "--client", reference, "--year",
                                       std::to_string(year.tax_year)})
                                 .printed;
    EXPECT_NE(page.find(year.total, page.find("Total liability")), std::string::npos) << page;
    EXPECT_EQ(wrong_sums(page), std::vector<std::string>()) << page;

    // The return takes its total from the worksheets.
    const auto figures = program.run({"figures", "--client", reference, "--year", std::to_string(year.tax_year)});
    const auto sheets = nlohmann::json::parse(figures.printed)["worksheets"];
    const double total_due = sheets[year.tax_year == 2000 ? "TaxDuePaymentsRecord" : "LiabilityResult"]["total_due"];
    EXPECT_EQ(strprintf("£%.2f", total_due), replace_all(year.total, ",", ""));
  }
}

TEST(CouplesAllowances, PassOneWayInAYear) {
  const auto imported = ProgramInPractice().import({R"({
      "client": {"reference": "A", "surname": "A", "marriage": {"spouse_surname": "B", "date": "1960-01-01"}},
      "years": {"2005": {"surplus_couples_allowance_given": 1000, "surplus_blind_allowance_received": 500}}})"});
  EXPECT_FALSE(imported.is_done);
  EXPECT_NE(imported.messages.find("both received and given"), std::string::npos) << imported.messages;
}

}  // namespace
}  // namespace quay
