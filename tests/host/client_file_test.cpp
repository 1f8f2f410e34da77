#include "host/import/client_file.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <ctime>
#include <fstream>
#include <thread>

#include "engine/client/spouse.h"
#include "host/reading/json_text.h"
#include "platform/text/text.h"
#include "records/client_changes.h"
#include "records/client_years.h"
#include "records/iterators.h"
#include "records/tax_account.h"
#include "store/benefit_charges.h"
#include "store/involvements.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "tests/support/clients.h"
#include "tests/support/numbered_figures.h"
#include "tests/support/practice.h"
#include "tests/support/printed_reports.h"
#include "tests/support/process.h"
#include "tests/support/same_money.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr const char* kAnn =
    R"({ "client": { "reference": "BAKER01", "title": "Mrs", "forenames": "Ann Mary", "surname": "Baker",
                     "sex": "female", "date_of_birth": "1975-03-14", "utr": "1234567895" },
         "years": YEARS })";

std::string ann(const std::string& years) {
  return replace_all(kAnn, "YEARS", years);
}

class ClientFile : public testing::Test {
 protected:
  ImportResult import(const std::string& text) {
    const auto path = folder_ / "client.json";
    std::ofstream(path) << text;
    std::set<std::string> others;
    return import_client_file(path, others);
  }

  // What the message says when the text is refused.
  std::string refusal(const std::string& text) {
    try {
      import(text);
    } catch (const ClientFileError& error) {
      return error.what();
    }
    return "";
  }

  std::int32_t id_of(std::string_view reference) { return FindClientIdByReference(reference).value_or(0); }
  PMCO_INT_REF ann_ref() { return {PMCO_INT_REF::kClient, id_of("BAKER01")}; }

  Practice practice_;
  TemporaryDirectory folder_;
};

TEST_F(ClientFile, FillsTheRecordsThatTheComputationReads) {
  import(ann(R"({ "2025": {
      "uk_interest": [ { "payer": "Northern Savings", "gross": 500, "share": 50 }, { "payer": "Harbour Bank", "gross": 7 } ],
      "uk_dividends": { "payer": "Unit trust", "amount": 2500.25 },
      "child_benefit": { "amount": 1331.2, "children": 1 },
      "employments": [ { "employer": "Harbour Tools Ltd", "pay": 40000, "started": "2023-05-01",
                         "benefits": [ { "kind": "car", "amount": 3000 }, { "kind": "other", "amount": 12 } ],
                         "lump_sum": { "redundancy": 20000, "exemption": 0 } } ] } })"));
  const std::int32_t client = id_of("BAKER01");
  EXPECT_EQ(read_client(client)->initials, "A M");
  EXPECT_EQ(read_client_details(client)->tax_reference, "1234567895");

  WELD_GPC interest(2025, client, 20, 22, 67);
  ASSERT_TRUE(interest.next_gparent() && interest.next_parent() && interest.next_child());
  EXPECT_EQ(interest.grandparent().text(750), "Northern Savings");
  EXPECT_EQ(interest.parent().real(10528), 50);
  EXPECT_TRUE(interest.parent().yes(10526));
  EXPECT_EQ(interest.child().amount(902), 500);
  ASSERT_TRUE(interest.next_gparent() && interest.next_parent() && interest.next_child());
  EXPECT_EQ(interest.child().amount(902), 7);

  WELD_SINGLE dividends(2025, client, 37);
  ASSERT_TRUE(dividends.get());
  EXPECT_EQ(dividends.record().amount(1400), 2500.25);
  EXPECT_EQ(dividends.record().text(1405), "C");
  PersonalTax::Data::HighIncomeChildBenefitChargeDA child_benefit(ann_ref(), 2025);
  EXPECT_TRUE(child_benefit.Read());
  EXPECT_EQ(child_benefit.get_Data().getNumOfChildren(), 1);

  PersonalTax::Data::InvolvementsDA involvements(ann_ref());
  ASSERT_TRUE(involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, kNoDate, kNoDate));
  const std::int32_t employment = involvements.get_Employments().front().number;
  const auto record = [&](int type, std::int32_t number) {
    return practice_.get("WELD2025.ttl", {client, type, employment, number}, year_layout(type));
  };
  EXPECT_EQ(record(1, 0).amount(2), 40000);
  EXPECT_EQ(record(6, 0).money(314), mm_buffer(0, 'N'));
  WELD_SINGLE benefits(2025, client, 3);
  ASSERT_TRUE(benefits.get());
  EXPECT_EQ(benefits.key()[2], employment);
  EXPECT_EQ(benefits.record().integer(154), 29);
  ASSERT_TRUE(benefits.get());
  EXPECT_EQ(benefits.record().amount(155), 12);
}

TEST_F(ClientFile, RemembersWhatWasSaidOfAYear) {
  import(ann(
      R"({ "2025": { "child_benefit": { "amount": 0, "children": 0 }, "uk_interest": { "payer": "A", "gross": 5, "share": 100 } } })"));
  const JsonValue told = PersonalTax::Data::told_year(ann_ref(), 2025).value();
  EXPECT_TRUE(says(told.member("child_benefit"), "amount", 0));
  ASSERT_EQ(entries_of(told, "uk_interest").size(), 1u);
  EXPECT_EQ(entries_of(told, "uk_interest")[0].member("share")->value, 100);
  EXPECT_TRUE(entries_of(told, "uk_dividends").empty());
  import(ann(R"({ "2025": {} })"));
  EXPECT_TRUE(PersonalTax::Data::told_year(ann_ref(), 2025).value().members.empty());
  EXPECT_FALSE(PersonalTax::Data::told_year(ann_ref(), 2024));
}

TEST_F(ClientFile, PutsThePaymentsOnAccountIntoTheTaxAccountOnce) {
  const auto balance_after = [&](const std::string& year) {
    import(ann("{ \"2025\": " + year + " }"));
    double balance = 0;
    const auto summary = open_record_file(practice_.directory(), "KELP4000.TTL");
    EXPECT_TRUE(OpenClientAccount(*summary, ann_ref(), &balance, true));
    ReleaseClientAccount(ann_ref());
    return balance;
  };
  EXPECT_EQ(balance_after(R"({ "payments_on_account": { "january": 548.18, "july": 548.18 } })"), 1096.36);
  EXPECT_EQ(balance_after(R"({ "payments_on_account": { "january": 548.18, "july": 300 } })"), 848.18);
  EXPECT_EQ(balance_after(R"({ "state_pension": { "amount": 9000 } })"), 848.18);
}

TEST_F(ClientFile, IsRefusedWithPlaceAndReasonAndChangesNothing) {
  import(ann(R"({ "2025": { "state_pension": { "amount": 9000 } } })"));
  const struct {
    std::string text, message;
  } cases[] = {
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gros": 5 } ] } })"),
       "line 3, years 2025, uk_interest 1, gros: isn't a word that is known here; perhaps \"gross\""},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": "5" } ] } })"), "gross: must be an amount"},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": 0.005 } ] } })"), "no more than two decimals"},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": 58.500 } ] } })"),
       "gross: must be 58500 or have no more than two decimals"},
      {ann(R"({ "2005": { "personal_pensions": { "scheme": "A", "used_in_year_before": 80.01, "paid": 80 } } })"),
       "line 3, years 2005, personal_pensions, used_in_year_before: can't be more than \"paid\""},
      {ann(R"({ "2025": { "employments": { "employer": "A", "pay": 100, "tax_deducted": 151,
                                           "lump_sum": { "redundancy": 50 } } } })"),
       "tax_deducted: can't be more than \"pay\" and \"redundancy\""},
      {ann(R"({ "2025": { "employments": { "employer": "A", "started": "2024-06-02", "ended": "2024-06-01" } } })"),
       "ended: can't be before \"started\""},
      {ann(R"({ "2025": { "gift_aid": { "charity": "A", "amount": 5, "date": "2024-04-05" } } })"),
       "date: must be from 6 April 2024 to 5 April 2026"},
      {ann(R"({ "2025": { "state_benefits": { "kind": "carers_allowance", "amount": 900, "tax_deducted": 9 } } })"),
       "tax_deducted: doesn't go with the kind \"carers_allowance\""},
      {ann(R"({ "2025": { "other_income": { "source": "A", "kind": "pre_owned_assets", "amount": -9 } } })"),
       "amount: can't be negative with the kind \"pre_owned_assets\""},
      {ann(R"({ "2025": { "post_cessation_receipts": { "source": "A", "amount": 5, "taxed_in": 2018 } } })"),
       "taxed_in: must be a tax year from 2019 to 2024"},
      {ann(R"({ "2002": { "gift_aid": { "charity": "A", "amount": 5, "date": "2002-04-06" } } })"),
       "date: must be from 6 April 2001 to 5 April 2002"},
      {ann(R"({ "2025": { "gifts_of_shares_or_land": { "kind": "land", "value": 100, "received": 101 } } })"),
       "received: can't be more than \"value\""},
      {replace_all(ann("{}"), "1975", "2149"), "date_of_birth: can't be in the future"},
      {replace_all(ann("{}"), "1234567895", "123456789"), "utr: must have the form 9999999999"},
      {replace_all(ann("{}"), "utr", "ni_number"), "ni_number: must have the form AA999999A"},
      {replace_all(ann("{}"), "Mary", "Ren\\ufffd"), "forenames: has lost a letter: type it again (\"Ann Ren\uFFFD\")"},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": -5 } ] } })"), "gross: can't be negative"},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": 1e300 } ] } })"), "too large"},
      {ann(R"({ "2025": { "uk_interest": [ { "payer": "A" } ] } })"), "uk_interest 1: lacks \"gross\""},
      {ann(R"({ "2025": { "uk_interest": [ {} ] } })"), R"(lacks "payer", "gross")"},
      {ann(R"({ "2025": { "life_policies": { "company": "A", "taken_out": "2010-01-01", "premiums": 5,
            "tax_treated_as_paid": true, "ended": "2024-05-01" } } })"),
       "life_policies: lacks \"proceeds\""},
      {ann(R"({ "2025": { "life_policies": { "company": "A", "taken_out": "2010-01-01", "premiums": 5,
            "tax_treated_as_paid": true, "proceeds": 9 } } })"),
       "life_policies: lacks \"ended\""},
      {ann(R"({ "2025": { "uk_interest": [ 5 ] } })"), R"(such as { "payer": "...", "gross": 5 })"},
      {ann(R"({ "2025": { "self_employment": {} } })"), R"(perhaps "trades": [ ... ] under "client")"},
      {ann(R"({ "2025": { "colour": {} } })"), R"(--words "colour")"},
      {ann(R"({ "2025": { "capital_gains": 5 } })"), R"(1250.50 }; what was sold are the year's "disposals")"},
      {ann(R"({ "2025": { "gift_aid": { "charity": "C", "amount": 5, "abroad": true } } })"),
       "until 2024: a gift to a charity abroad has no relief in this year"},
      {ann(R"({ "2025": { "uk_dividends": { "amount": "–5" } } })"), "a loss is -5000, a cost or a tax 5000"},
      {ann(R"({ "2025": { "gift_aid": "5" } })"), R"(such as { "charity": "...", "amount": 1250.50 })"},
      {ann(R"({ "2025": { "reduced_payments_on_account": 0 } })"), R"(such as { "each": 0, "reason": "..." })"},
      {ann(R"({ "2025": { "gift_aid": { "charity": "A", "amount": 5, "date": "2025-02-30" } } })"), "must be a date"},
      {ann(R"({ "2025": { "uk_dividends": { "amount": 5, "tax_credit": 1 } } })"), "belongs to tax years until 2016"},
      {ann(R"({ "2025": { "employers_scheme": { "paid": 6000, "deducted_from_pay": true } } })"),
       "deducted_from_pay: must be false here. What the payroll took before tax is off the P60's pay already"},
      {ann(R"({ "2025": { "student_loan": "plan_9" } })"), R"(must be one of "plan_1", "plan_2", "plan_4")"},
      {ann(R"({ "2025": { "marriage_allowance": "given" } })"), "needs a marriage"},
      {ann(R"({ "2026": { "uk_dividends": { "amount": 9000 }, "employments": [
            { "employer": "A", "director": true, "company_dividends": 9000 },
            { "employer": "B", "director": true, "company_dividends": 0.01 } ] } })"),
       "employments 2, company_dividends: isn't taxed by itself"},
      {ann(R"({ "2025": { "employments": { "employer": "A", "ended": "2024-04-05" } } })"), "doesn't reach into"},
      {ann(R"({ "2025": {}, "2025": {} })"), "\"2025\" stands here twice"},
      {ann(R"({ "25": {} })"), "years 25: must be \"2025\""},
      {ann(R"({ "1066": {} })"), "must be a tax year from"},
      {R"({ "pay": 50,, })", "line 1: a comma too many"},
      {"{ \"payer\": \"Caf\xE9\" }", "encoding UTF-8"},
      {ann(std::string(100, '[') + std::string(100, ']')), "nested too deeply"},
      {"[]", "must begin with a curly bracket"},
      {R"({ "client": { "reference": "A LONG REFERENCE", "surname": "B" } })", "at most 10 letters long"},
      {R"({ "client": { "reference": "A", "surname": "B", "marriage": { "spouse": "John Kearns" } } })",
       "enter \"spouse_forenames\" and \"spouse_surname\""},
      {R"({ "client": { "reference": "A1", "surname": "Παπαδόπουλος" } })", "of other alphabets count two"},
      {R"({ "client": { "reference": "BAKER01", "forenames": "Tom", "surname": "Baker" } })",
       "BAKER01 belongs to another client, Ann Mary Baker"},
  };
  const std::string before = file_contents(practice_.directory() / kPracticeFileName);
  for (const auto& refused : cases) {
    EXPECT_NE(refusal(refused.text).find(refused.message), std::string::npos) << refused.text << "\n"
                                                                              << refusal(refused.text);
  }
  const std::string domicile = refusal(ann(R"({ "2026": { "residence": { "domiciled_in_uk": false } } })"));
  EXPECT_TRUE(domicile.ends_with("belongs to tax years until 2025: leave it out")) << domicile;
  EXPECT_TRUE(file_contents(practice_.directory() / kPracticeFileName) == before);
}

TEST_F(ClientFile, ThreeDecimalsAreTakenWhereTheyCantBeThousands) {
  import(ann(R"({ "2025": { "uk_interest": [ { "payer": "A", "gross": 1250.000, "share": 33.330 },
                                             { "payer": "B", "gross": 0.500 } ] } })"));
  WELD_GPC interest(2025, id_of("BAKER01"), 20, 22, 67);
  ASSERT_TRUE(interest.next_gparent() && interest.next_parent() && interest.next_child());
  EXPECT_EQ(interest.parent().real(10528), 33.33);
  EXPECT_EQ(interest.child().amount(902), 1250);
  ASSERT_TRUE(interest.next_gparent() && interest.next_parent() && interest.next_child());
  EXPECT_EQ(interest.child().amount(902), 0.5);
}

TEST_F(ClientFile, TellsAllItsMistakesAndNothingThatOnlyFollowsFromThem) {
  const std::string told = refusal(R"({
    "client": { "reference": "NASH01", "surname": "Nash", "utr": "12",
      "trades": { "name": "Joiner", "accounts": [
        { "from": "2023-04-06", "until": "2024-04-05", "turnovr": 9000 },
        { "from": "2024-04-06", "until": "5 April 2025", "turnover": 9000, "expenses": { "motor": "1" } },
        { "from": "2025-04-06", "until": "2026-04-05", "profit": 9000, "turnover": 9000 } ] } },
    "years": {
      "2024": { "trades": { "name": "Joinery", "loss_brought_forward": 5 } },
      "2024-25": {
        "marriage_allowance": "received",
        "employments": { "employer": "A", "pey": 100, "tax_deducted": 20 },
        "uk_interest": [ { "payer": "A", "gross": -1 }, { "gross": 5 } ],
        "disposals": [
          { "asset": "Flat", "kind": "land", "date": "2023-08-15", "proceeds": 5 },
          { "asset": "Car", "cost": 5 } ] } } })");
  std::string places;
  for (const std::string& line : split(told, '\n')) places += line.substr(0, line.find(": ")) + "\n";
  EXPECT_EQ(places, R"(12 mistakes
  line 2, client, utr
  line 4, client, trades, accounts 1, turnovr
  line 5, client, trades, accounts 2, until
  line 5, client, trades, accounts 2, expenses, motor
  line 6, client, trades, accounts 3, turnover
  line 9, years 2024-25
  line 11, years 2024-25, employments, pey
  line 12, years 2024-25, uk_interest 1, gross
  line 12, years 2024-25, uk_interest 2
  line 14, years 2024-25, disposals 1, date
  line 14, years 2024-25, disposals 1
  line 15, years 2024-25, disposals 2
)") << told;
  EXPECT_PRED_FORMAT2(testing::IsSubstring, R"(lacks "kind" ("listed_shares", )", told);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, R"("date" (such as "2025-04-05"))", told);
}

TEST_F(ClientFile, OfATradeThatIsMissingOneYearTells) {
  const std::string told =
      refusal(ann(R"({ "2024": { "trades": { "name": "Shop" } }, "2025": { "trades": { "name": "Shop" } } })"));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "years 2024, trades: names a trade that the client doesn't have", told);
  EXPECT_EQ(told.find("2025"), std::string::npos);
}

TEST_F(ClientFile, ReplacesItsYearsAndKeepsTheRest) {
  import(ann(R"({ "2024": { "state_pension": { "amount": 8000 } },
                  "2025": { "state_pension": { "amount": 9000 }, "child_benefit": { "amount": 5, "children": 1 },
                            "maintenance": { "paid_to": "Bob", "payments": { "date": "2024-05-01", "amount": 5 } } } })"));
  const std::int32_t client = id_of("BAKER01");
  PersonalTax::Data::ReturnDatesData printed;
  printed.SetFinalReturn(738000);
  PersonalTax::Data::ReturnDatesDA(ann_ref(), 2025).Write(printed);
  const FileTime changed = GetNewestChangeStamp(client);

  const ImportResult again = import(ann(R"({ "2025": { "state_pension": { "amount": 9100 } } })"));
  EXPECT_FALSE(again.is_new);
  EXPECT_EQ(id_of("BAKER01"), client);
  EXPECT_GT(GetNewestChangeStamp(client), changed);
  EXPECT_EQ(years_of_client(client), (std::vector<int>{2024, 2025}));
  for (const auto& [year, amount] : {std::pair(2024, 8000.0), std::pair(2025, 9100.0)}) {
    WELD_SINGLE pensions(year, client, 68);
    ASSERT_TRUE(pensions.get());
    EXPECT_EQ(pensions.record().amount(5356), amount);
    EXPECT_FALSE(pensions.get());
  }
  using namespace PersonalTax::Data;
  EXPECT_FALSE(HighIncomeChildBenefitChargeDA(ann_ref(), 2025).Read());
  ReturnDatesDA dates(ann_ref(), 2025);
  EXPECT_TRUE(dates.Read());
  EXPECT_EQ(dates.GetReturnDates().GetFinalReturn(), 738000);
  const auto listed = practice_.open("KELP2010.ttl");
  listed->key = {client, 201};
  EXPECT_FALSE(listed->read(op::Greater) == status::Ok && listed->key.starts_like({client, 201}, 2));
}

TEST_F(ClientFile, OneEmployerIsOneEmploymentInAllYears) {
  const std::string job = R"({ "employments": [ { "employer": "Harbour Tools Ltd", "pay": 1 } ] })";
  const std::string two =
      R"({ "employments": [ { "employer": "harbour tools ltd" }, { "employer": "Harbour Tools Ltd" } ] })";
  import(ann("{ \"2024\": " + job + ", \"2025\": " + two + " }"));
  import(ann("{ \"2026\": " + job + " }"));
  PersonalTax::Data::InvolvementsDA involvements(ann_ref());
  involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, kNoDate, kNoDate);
  EXPECT_EQ(involvements.get_Employments().size(), 2u);

  const std::string left =
      R"({ "2024": { "employments": { "employer": "Harbour Tools Ltd", "ended": "2024-01-31" } } })";
  EXPECT_NE(refusal(ann(left)).find("for tax year 2026, outside the dates of the employment"), std::string::npos);
}

TEST_F(ClientFile, AClientWhoRejoinsAnEmployerHasTwoEmployments) {
  const std::string left = R"("2023": { "employments": { "employer": "A", "pay": 1, "ended": "2022-09-30" } })",
                    rejoined = R"("2025": { "employments": { "employer": "A", "pay": 2, "started": "2024-10-01" } })",
                    stayed = R"("2026": { "employments": { "employer": "A", "pay": 3 } })";
  EXPECT_NE(refusal(ann("{" + left + "," + stayed + "}")).find("and \"started\" in that of rejoining"),
            std::string::npos);
  for (const std::string& years : {rejoined, left, left + "," + rejoined + "," + stayed}) {
    SCOPED_TRACE(years);
    import(ann("{" + years + "}"));
  }
  PersonalTax::Data::InvolvementsDA involvements(ann_ref());
  involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, kNoDate, kNoDate);
  EXPECT_EQ(involvements.get_Employments().size(), 2u);
  for (const auto& [tax_year, jobs] : {std::pair(2023, 1u), {2024, 0u}, {2025, 1u}, {2026, 1u}}) {
    involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, tax_year_start(tax_year),
                      tax_year_end(tax_year));
    EXPECT_EQ(involvements.get_Employments().size(), jobs) << tax_year;
  }
}

// Each of these would go untaxed, or a directorship untold.
TEST_F(ClientFile, NoIncomeIsLeftOutsideTheDatesOfItsEmployment) {
  const std::string joined = R"("2026": { "employments": { "employer": "A", "pay": 1, "started": "2025-06-01" } })",
                    left = R"("2025": { "employments": { "employer": "A", "pay": 1, "ended": "2024-12-31" } })";
  const auto job = [](const char* tax_year, const char* words) {
    return strprintf(R"("%s": { "employments": { "employer": "A", %s } })", tax_year, words);
  };
  for (const char* income :
       {R"("lump_sum": { "redundancy": 60000 })", R"("benefits": { "kind": "other", "amount": 9 })",
        R"("cars": { "model": "M", "registered": "2020-01-01", "list_price": 9, "fuel": "electric" })",
        R"("expenses": { "kind": "other", "amount": 9 })"}) {
    SCOPED_TRACE(income);
    EXPECT_NE(refusal(ann("{" + job("2025", income) + "," + joined + "}")).find("income of A for tax year 2025"),
              std::string::npos);
  }
  import(ann("{" + job("2026", R"("director": true, "close_company": true)") + "}"));
  EXPECT_NE(refusal(ann("{" + left + "}")).find("income of A for tax year 2026"), std::string::npos);
  import(ann("{" + job("2026", R"("director": true)") + "}"));
  import(ann("{" + left + "}"));
}

TEST_F(ClientFile, TheEndThatALaterYearSaysStaysUntilThatIsImportedAgain) {
  const auto job = [](int tax_year, const char* words) {
    return strprintf(R"("%d": { "employments": { "employer": "A", "pay": 1%s } })", tax_year, words);
  };
  const auto end_after = [&](const std::string& years) {
    import(ann("{" + years + "}"));
    PersonalTax::Data::InvolvementsDA involvements(ann_ref());
    involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, kNoDate, kNoDate);
    return iso_date(involvements.get_Employments().at(0).ended);
  };
  EXPECT_EQ(end_after(job(2024, "") + "," + job(2025, R"(, "ended": "2024-12-31")")), "2024-12-31");
  EXPECT_EQ(end_after(job(2023, "") + "," + job(2024, "")), "2024-12-31");
  EXPECT_EQ(end_after(job(2024, "") + "," + job(2026, "")), "");  // where the client is back
  EXPECT_EQ(end_after(job(2026, R"(, "ended": "2025-12-31")")), "2025-12-31");
  EXPECT_EQ(end_after(job(2025, "") + "," + job(2026, "")), "");
}

// Nobody else can write in the practice meanwhile. Eight times as much may take eight times as long, but not 64 times.
TEST_F(ClientFile, TakesTimeByItsLengthOnly) {
  const struct {
    const char *text, *entry;
  } cases[] = {
      {R"({"client": {"reference": "A", "surname": "Ames"}, "years": {"2026": {"employments": [ENTRIES]}}})",
       R"({"employer": "Job NUMBER", "pay": 9})"},
      {R"({"client": {"reference": "B", "surname": "Ames", "trades": [ENTRIES]}, "years": {"2025": {}}})",
       R"({"name": "Trade NUMBER", "started": "2024-04-06"})"},
  };
  for (const auto& [text, entry] : cases) {
    SCOPED_TRACE(text);
    const auto time_for = [&](int count) {
      std::string entries;
      for (int i = 0; i < count; ++i) entries += (i == 0 ? "" : ",") + replace_all(entry, "NUMBER", std::to_string(i));
      const std::clock_t start = std::clock();
      import(replace_all(text, "ENTRIES", entries));
      return std::clock() - start;
    };
    time_for(1);  // reads the program's own data
    const std::clock_t few = time_for(100);
    EXPECT_LT(time_for(800), 20 * few);
  }
}

TEST_F(ClientFile, AMarriageBelongsToBothPartners) {
  import(ann(R"({ "2025": {} })"));
  const std::string tom =
      R"({ "client": { "reference": "BAKER02", "forenames": "Tom", "surname": "Baker", "sex": "male",
      "marriage": { "spouse": "BAKER01", "date": "2001-06-16" } },
      "years": { "2025": { "marriage_allowance": "received" } } })";
  import(tom);
  import(tom);
  import(ann(R"({ "2025": {} })"));
  using namespace PersonalTax::Data;
  for (const auto& [reference, status] : {std::pair("BAKER01", 2), std::pair("BAKER02", 1)}) {
    const PMCO_INT_REF client{PMCO_INT_REF::kClient, id_of(reference)};
    std::vector<MarriagesData> marriages;
    ASSERT_TRUE(MarriagesDA().Read(client, marriages));
    ASSERT_EQ(marriages.size(), 1u);
    EXPECT_EQ(marriages.front().get_PartnerB().id, id_of("BAKER01"));
    MCATransferDA transfer(client, 2025, marriages.front());
    ASSERT_TRUE(transfer.Read()) << reference;
    EXPECT_EQ(transfer.get_Data().get_MarriageAllowanceStatus(), status) << reference;
  }
}

TEST_F(ClientFile, AnImportThatIsKilledLeavesAllOrNothing) {
  constexpr std::size_t kEntries = 400;
  import(ann(R"({ "2025": { "jobseekers_allowance": { "amount": 1 } } })"));
  std::string entries;
  for (std::size_t i = 0; i < kEntries; ++i) entries += (i ? ", " : "") + std::string(R"({ "amount": 2 })");
  const std::string text = ann(R"({ "2025": { "jobseekers_allowance": [ )" + entries + " ] } }");
  int killed = 0;
  for (int delay = 1; delay < 400 && killed < 10; delay += delay / 4 + 1) {
    const pid_t process = start_process([&] {
      import(text);
      return 0;
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    kill(process, SIGKILL);
    if (exit_status(process) == 0) break;
    ++killed;
    std::size_t found = 0;
    WELD_SINGLE allowances(2025, id_of("BAKER01"), 69);
    while (allowances.get()) ++found;
    EXPECT_TRUE(found == 1 || found == kEntries) << found;
  }
  EXPECT_GT(killed, 2);
}

TEST(ClientFileOfAnOpenClient, ShowsInTheNextReport) {
  constexpr int kTotalIncome = 9026;
  TestHost host(2025);
  const auto import_interest = [](int amount) {
    import_client_text(strprintf(
        R"({ "client": { "reference": "CARTER1", "surname": "Carter" },
             "years": { "2025": { "uk_interest": { "payer": "Northern", "gross": %d } } } })",
        amount));
    return 0;
  };
  import_interest(20000);
  host.in_session([&] {
    for (const int amount : {20000, 21000}) {
      EXPECT_EQ(exit_status(start_process([&] { return import_interest(amount); })), 0);
      EXPECT_EQ(host.compute("CARTER1"), 1);
      EXPECT_EQ(result_figure(kTotalIncome), amount);
    }
  });
}

}  // namespace
}  // namespace quay
