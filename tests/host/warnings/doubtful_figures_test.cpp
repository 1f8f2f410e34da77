#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

// Where the program can't be sure of a figure it says so, and where it can, it doesn't follow a wrong entry.

namespace quay {
namespace {

struct DoubtfulClient {
  int tax_year;
  std::string words;           // of that year
  std::string of_client = "";  // each with a comma before it, like the next
  std::string earlier_years = "";
};

std::string file_of(const DoubtfulClient& client) {
  const bool has_age = client.of_client.find("\"date_of_birth\"") != std::string::npos;
  return strprintf(R"({"client": {"reference": "D1", "surname": "Doubt" %s %s}, "years": {"%d": {%s} %s}})",
                   has_age ? "" : R"(, "date_of_birth": "1970-01-01")", client.of_client.c_str(), client.tax_year,
                   client.words.c_str(), client.earlier_years.c_str());
}

ProgramInPractice::Answer computation_of(const DoubtfulClient& client, std::vector<std::string> options = {}) {
  ProgramInPractice program;
  const auto imported = program.import({file_of(client)});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  options.insert(options.begin(),
                 {"report", "tax-computation", "--client", "D1", "--year", std::to_string(client.tax_year)});
  auto answer = program.run(options);
  EXPECT_TRUE(answer.is_done) << answer.messages;
  EXPECT_EQ(wrong_sums(answer.printed), std::vector<std::string>()) << answer.printed;
  return answer;
}

// With one blank between words, however the lines were broken or set.
bool tells(const std::string& text, const std::string& words) {
  return CollapseSpaces(replace_all(text, "\n", " ")).find(words) != std::string::npos;
}

std::string job_paying(int pay) {
  return strprintf(R"("employments": {"employer": "A", "pay": %d})", pay);
}

std::string pension_of(int pay, int paid, int by_employer) {
  return job_paying(pay) +
         strprintf(R"(, "personal_pensions": {"paid": %d, "paid_by_employer": %d})", paid, by_employer);
}

std::string late_marriage(const char* words) {
  return std::string(R"("state_pension": {"amount": 30000})") + words;
}
const std::string kLateBride = R"(, "sex": "female", "date_of_birth": "1934-01-01",
    "marriage": {"spouse_surname": "B", "spouse_sex": "male", "date": "2006-01-01"})";

const std::string kCoupleOf1950 = R"(, "sex": "male", "date_of_birth": "1926-01-01",
    "marriage": {"spouse_surname": "B", "spouse_sex": "female", "date": "1950-01-01"})";
std::string surplus_of(int pension, int given) {
  return strprintf(R"("state_pension": {"amount": %d}, "surplus_couples_allowance_given": %d)", pension, given);
}

std::string share_loss(int tax_year, int claimed) {
  return job_paying(20000) + strprintf(R"(, "disposals": {"asset": "A", "kind": "unlisted_shares",
      "date": "%d-09-01", "proceeds": 0, "cost": 45000}, "capital_gains": {"losses_against_income": %d})",
                                       tax_year - 1, claimed);
}

std::string trader_of(int tax_year) {
  return strprintf(R"(, "trades": {"name": "A", "accounts": {"from": "%d-04-06", "until": "%d-04-05",
      "profit": 40000}})",
                   tax_year - 1, tax_year);
}

std::string born(const char* day, const char* more = "") {
  return strprintf(R"(, "date_of_birth": "%s"%s)", day, more);
}

const std::string kAllowanceReceived = job_paying(30000) + R"(, "marriage_allowance": "received")";
std::string divorced_on(const char* day) {
  return strprintf(R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01", "divorced": "%s"})", day);
}

const std::string kTradeBegunAtALoss = R"(, "trades": {"name": "A", "started": "2022-04-06", "accounts": [
    {"from": "2022-04-06", "until": "2023-04-05", "profit": -9000},
    {"from": "2023-04-06", "until": "2024-04-05", "profit": 30000}]})";

std::string transition_at_a_loss(const char* on_cash_basis) {
  return strprintf(R"(, "trades": {"name": "A", "accounts": [{"from": "2022-01-01", "until": "2022-12-31", "profit": 1},
      {"from": "2023-01-01", "until": "2023-12-31", "profit": -9000, "cash_basis": %s},
      {"from": "2024-01-01", "until": "2024-12-31", "profit": -9000}]})",
                   on_cash_basis);
}

TEST(DoubtfulFigures, WarnAndSoundOnesDoNot) {
  const std::string loss_claim = job_paying(30000) + R"(, "trades": {"name": "A", "loss_against_income": 5000})";
  const std::string two_lettings = R"("uk_properties": {"address": "A", "rent": 9000},
      "uk_property_claims": {"property_allowance": 1000}, "foreign_properties": {"address": "B", "country": "FRA",
      "rent": 9000)";
  const std::string estate = R"("estate_income": {"estate": "A", "kind": "non_repayable_savings", "gross": 1000})";
  const auto firm = [](int rents) {
    return strprintf(R"(, "partnerships": {"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
        "profit": 40000, "uk_property": %d}})",
                     rents);
  };
  const auto two_trades = [](const char* second) {
    return strprintf(R"(, "trades": [{"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
        "turnover": 3000, "trading_allowance": 1000}}, {"name": "B", "accounts": {"from": "2024-04-06",
        "until": "2025-04-05", "turnover": 9000 %s}}])",
                     second);
  };
  const std::string small_trade = R"(, "trades": [{"name": "A", "accounts": {"from": "2024-04-06",
      "until": "2025-04-05", "turnover": 400, "trading_allowance": 1000}})";
  const auto beside_small_trade = [&](const char* words) {
    return small_trade + strprintf(R"(, {"name": "B", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
        "turnover": 30000 %s}}])",
                                   words);
  };
  const auto earned_casually = [](int expenses) {
    return strprintf(R"("other_income": {"source": "B", "kind": "casual_earnings", "amount": 9000, "expenses": %d})",
                     expenses);
  };
  const auto two_halves = [](int first, int second) {
    return strprintf(R"(, "trades": {"name": "A", "accounts": [
        {"from": "2024-04-06", "until": "2024-09-30", "turnover": 15000, "trading_allowance": %d},
        {"from": "2024-10-01", "until": "2025-04-05", "turnover": 15000, "trading_allowance": %d}]})",
                     first, second);
  };
  const auto sale = [](int gain) {
    return strprintf(R"("disposals": {"asset": "A", "kind": "other", "date": "2024-06-01", "proceeds": %d,
        "cost": 5000, "connection": "Sister"})",
                     5000 + gain);
  };
  const auto sales_to_sister = [](int loss) {
    return strprintf(R"("disposals": [{"asset": "A", "kind": "other", "date": "2024-06-01", "gain": %d,
        "connection": "Sister"}, {"asset": "B", "kind": "other", "date": "2024-07-01", "gain": 6000,
        "connection": "sister"}, {"asset": "C", "kind": "other", "date": "2024-07-01", "gain": 9000}])",
                     -loss);
  };
  const auto annuity = [](int pay) {
    return job_paying(pay) + R"(, "annual_payments": {"paid_to": "A", "amount": 780})";
  };
  const std::string winter_payment = job_paying(70000) + R"(, "winter_payments": {"amount": 200})";
  const std::string scottish = job_paying(30000) + R"(, "taxpayer_status": "scottish")";
  const auto let_at_a_loss = [](const char* is_traditional) {
    return job_paying(30000) + strprintf(R"(, "uk_properties": {"address": "A", "rent": 1000,
        "traditional_accounting": %s, "expenses": {"kind": "capital_allowances", "amount": 4000}},
        "uk_property_claims": {"loss_against_income": 3000})",
                                         is_traditional);
  };
  const auto blind_surplus = [](const char* way, int amount) {
    return job_paying(30000) + strprintf(R"(, "surplus_blind_allowance_%s": %d)", way, amount);
  };
  const std::string small_balance = R"(, "2022": {"employments": {"employer": "A", "pay": 17570, "tax_deducted": 500},
      "tax_code": {"takes_small_balance": true}})";
  const std::string foreseen_underpayment = R"(, "2023": {"tax_code": {"later_underpayment": 300}})";
  const std::string married = R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01"})";
  const std::string died = R"(, "date_of_death": "2025-04-05")";
  const auto job_with = [](int pay, const char* more) {
    return strprintf(R"("employments": {"employer": "A", "pay": %d %s})", pay, more);
  };
  const auto exempt_beside = [](int pay) {
    return strprintf(R"("employments": [{"employer": "A", "pay": 60000, "ni_earnings": 0},
        {"employer": "B", "pay": %d}])",
                     pay);
  };
  const std::string trade = trader_of(2025);
  const std::string letting = R"("uk_properties": {"address": "A", "rent": 30000})";
  const auto after_a_break = [](const char* expense) {
    return strprintf(R"(, "2024": {}, "2023": {"uk_properties": {"address": "B", "expenses": {"kind": "%s",
        "amount": 900}}})",
                     expense);
  };
  // 20,000 off a profit of 45,000 saves 4,000 of income tax and 1,800 of Class 4.
  const std::string profit_and_loss = R"("accounts": [{"from": "2023-04-06", "until": "2024-04-05", "profit": 45000},
      {"from": "2024-04-06", "until": "2025-04-05", "profit": -20000, "cash_basis": false}]})";
  const std::string lost = R"(, "trades": {"name": "A", )" + profit_and_loss;
  const std::string lost_at_the_end = R"(, "trades": {"name": "A", "ended": "2025-04-05", )" + profit_and_loss;
  const std::string lost_by_firm = R"(, "partnerships": {"name": "A", )" + profit_and_loss;
  const auto saves = [](int tax) { return strprintf(R"(, "earlier_years_tax_overpaid": %d)", tax); };
  const std::string carried_back = R"("trades": {"name": "A", "loss_carried_back": 20000})";
  const std::string terminal_loss = R"("trades": {"name": "A", "loss_used_otherwise": 20000})";
  const std::string of_firm = R"("partnerships": {"name": "A", "loss_carried_back": 20000})";
  const std::string of_lloyds = R"("lloyds": {"syndicate_losses": 5000, "loss_carried_back": 5000})";
  const std::string of_shares = R"("disposals": {"asset": "A", "kind": "unlisted_shares", "date": "2024-06-01",
      "gain": -900}, "capital_gains": {"losses_against_earlier_income": 700})";
  const std::string of_holidays = R"("uk_properties": {"address": "A", "kind": "holiday_letting", "rent": 100,
      "expenses": {"kind": "repairs", "amount": 900}}, "uk_property_claims": {"holiday_loss_carried_back": 800})";
  const auto fare = [&](const char* answers) {
    return job_with(60000, (R"(, "benefits": {"kind": "travel", "amount": 2000)" + std::string(answers) + "}").c_str());
  };
  const auto insured = [&](int pay, const char* payrolled) {
    return R"("student_loan": "plan_2", )" + job_with(pay, strprintf(R"(, "student_loan_deducted": 963,
                                      "benefits": {"kind": "medical_insurance", "amount": 2000, "payrolled": %s})",
                                                                     payrolled)
                                                               .c_str());
  };
  const auto redundancy = [](const char* first, const char* second = R"("redundancy": 0)") {
    return strprintf(R"("employments": [{"employer": "A", "lump_sum": {%s}}, {"employer": "a", "lump_sum": {%s}}])",
                     first, second);
  };
  const char* const paid_before = R"(, "2024": {"employments": {"employer": "A", "lump_sum": {"redundancy": 25000}}})";
  const auto ministers = [](int exemption) {
    return strprintf(R"("minister": {"post": "A", "lump_sum": {"redundancy": 40000, "exemption": %d}})", exemption);
  };
  const auto relieved = [](double tax) {
    return strprintf(R"("residence": {"uk_resident": false, "tax_relieved_by_treaty": %.2f},
        "pensions": {"payer": "A", "gross": 10000, "tax_deducted": 1000})",
                     tax);
  };
  const std::string put_off_pension = R"(, "state_pension": {"amount": 100, "lump_sum": 4000})";
  const std::string policy_gain =
      R"("life_policy_gains": {"company": "A", "gain": 4000, "years": 4, "tax_treated_as_paid": true})";
  const std::string gilt = R"("gilt_interest": {"security": "A", "gross": 5000})";
  const auto interest_from_abroad = [](const char* more) {
    return strprintf(R"("foreign_interest": {"payer": "A", "country": "USA", "gross": 8000%s})", more);
  };
  const std::string letting_abroad = R"("foreign_properties": {"address": "A", "country": "FRA", "rent": 900})";
  const std::string arrived = R"(, "residence": {"split_year": true, "split_year_date": "2025-09-01",
      "claims_foreign_income_relief": true})";
  const char* const relieved_income = R"(, "claims_foreign_income_relief": true)";
  const auto sale_abroad = [](const char* relief) {
    return strprintf(R"("disposals": {"asset": "A", "kind": "listed_shares", "date": "2025-10-15", "proceeds": 30000,
        "cost": 10000, "reliefs": {"kind": "%s", "amount": 20000}})",
                     relief);
  };
  const std::string firm_abroad = R"(, "partnerships": {"name": "A", "accounts": {"from": "2025-04-06",
      "until": "2026-04-05", "profit": 9000, "foreign_interest": 800}})";
  const auto estate_abroad = [](const char* more) {
    return strprintf(R"("foreign_estate_income": {"estate": "A", "gross": 700 %s})", more);
  };
  const auto trade_beside = [](const char* more) {
    return strprintf(R"(, "trades": [{"name": "Old", "ended": "2025-04-05", "accounts": {"from": "2024-04-06",
        "until": "2025-04-05", "profit": 30000}} %s])",
                     more);
  };
  const std::string going_on = trade_beside(R"(, {"name": "New", "accounts": {"from": "2024-04-06",
      "until": "2025-04-05", "profit": 9000}})");
  const auto trade_until = [](const char* day) {
    return strprintf(R"(, "date_of_death": "2024-09-30", "trades": {"name": "A", "ended": "%s",
        "accounts": {"from": "2024-04-06", "until": "%s", "profit": 9000}})",
                     day, day);
  };
  const auto two_accounts = [](const char* first, const char* from = "2025-04-06",
                               const char* second = R"(, "trading_allowance": 1000)") {
    return strprintf(R"(, "trades": {"name": "A", "accounts": [
        {"from": "%s", "until": "2025-12-31", %s},
        {"from": "2026-01-01", "until": "2026-12-31", "turnover": 9000 %s}]})",
                     from, first, second);
  };
  const auto firms = [](int profit, int loss) {
    const auto firm = [](const char* name, int result) {
      return strprintf(R"({"name": "%s", "started": "2021-04-06", "ended": "2022-04-05",
          "accounts": {"from": "2021-04-06", "until": "2022-04-05", "profit": %d}})",
                       name, result);
    };
    return R"(, "partnerships": [)" + firm("B", profit) + ", " + firm("C", -loss) + "]";
  };
  const char* const carried_back_to_2022 = R"(, "2023": {"trades": {"name": "A", "loss_carried_back": 9000}},
      "2022": {"partnerships": {"name": "C", "loss_against_income": 3000}})";
  const char* const with_allowance = R"("turnover": 6000, "trading_allowance": 1000)";
  const char* const great_costs = R"(, "expenses": {"wages": 90000})";
  const char* const with_wages = R"("turnover": 6000, "expenses": {"wages": 3000})";
  const char* const small = R"("turnover": 600, "trading_allowance": 1000)";
  const std::string all_2025 = two_accounts(R"("turnover": 9000, "trading_allowance": 1000)", "2025-01-01", "");
  const auto adjusted = [](int by) { return strprintf(R"("trades": {"name": "A", "basis_adjustment": %d})", by); };
  const std::string died_before_a_sale = R"(, "date_of_death": "2024-05-31")";
  const struct {
    const char* warning;
    DoubtfulClient doubtful, sound;
  } cases[] = {
      {"£20000 of the loss relieves earlier years",
       {2025, carried_back, lost},
       {2025, carried_back + saves(5800), lost}},
      {"£20000 of the loss relieves earlier years",
       {2025, of_firm, lost_by_firm},
       {2025, of_firm + saves(0), lost_by_firm}},
      {"£20000 of the loss relieves earlier years",
       {2025, terminal_loss, lost_at_the_end},
       {2025, terminal_loss, lost}},
      {"£5000 of the loss relieves earlier years", {2025, of_lloyds}, {2025, of_lloyds + saves(900)}},
      {"£800 of the loss relieves earlier years", {2011, of_holidays}, {2011, of_holidays + saves(160)}},
      {"£700 of the loss relieves earlier years, but the tax that it saves them is missing. Work it out, less what",
       {2025, of_shares},
       {2025, of_shares + saves(140)}},
      {"its £2000.00 isn't deducted",
       {2025, fare(R"(, "payrolled": true, "deductible": true)")},
       {2025, fare(R"(, "payrolled": true)")}},
      // In 2017 it is deducted.
      {"isn't deducted",
       {2018, fare(R"(, "payrolled": true, "deductible": true)")},
       {2017, fare(R"(, "payrolled": true, "deductible": true)")}},
      // 9% of 38,000 - 27,295 is 963. The return has had a box for such benefits since 2025.
      {"on £2000.00 of payrolled benefits", {2024, insured(40000, "true")}, {2024, insured(38000, "false")}},
      {"on £2000.00 of payrolled benefits", {2018, insured(40000, "true")}, {2025, insured(40000, "true")}},
      {"£50000 of the compensation is free of tax",
       {2025, redundancy(R"("redundancy": 25000)", R"("redundancy": 25000)")},
       {2025, redundancy(R"("redundancy": 25000)", R"("redundancy": 25000, "exemption": 5000)")}},
      {"so that this year has £30000 in all",
       {2005, redundancy(R"("redundancy": 50000, "exemption": 40000)")},
       {2005, redundancy(R"("redundancy": 50000, "exemption": 30000)")}},
      {"with that of earlier years, but one employer's payments share £30,000. Enter \"exemption\" under "
       "\"lump_sum\", so that this year has £5000",
       {2025, redundancy(R"("redundancy": 9000)"), "", paid_before},
       {2025, redundancy(R"("redundancy": 5000)"), "", paid_before}},
      {"£30001 of the compensation", {2025, ministers(30001)}, {2025, ministers(30000)}},
      // Without allowances the pension bears 20%; before, 10% of 2,020 and 22% of 7,980, or 10% of 1,500 and 23% of
      // 8,500.
      {"the income bears only £1957.60", {2005, relieved(1957.61)}, {2005, relieved(1957.60)}},
      {"the income bears only £2105.00", {2000, relieved(2105.01)}, {2000, relieved(2105)}},
      {"the income bears only £2000.00", {2025, relieved(2000.01)}, {2025, relieved(2000)}},
      // The state pension is excluded, but its lump sum bears 20%.
      {"the income bears only £2800.00",
       {2025, relieved(2800.01) + put_off_pension},
       {2025, relieved(2800) + put_off_pension}},
      // Until 1999 no such relief comes off, of which another warning tells.
      {"would be repaid", {2000, relieved(9000)}, {1999, relieved(9000)}},
      // 95 of 365 days of 9,000 are 2,342. The allowance would have 1,000 and 260.
      {"£260 too much of it. Enter a \"basis_adjustment\" of 2342",
       {2026, "", two_accounts(with_allowance)},
       {2026, adjusted(2342), two_accounts(with_allowance)}},
      {"only one of them. Enter a \"basis_adjustment\" of 2342",
       {2026, "", two_accounts(with_wages)},
       {2026, adjusted(2342), two_accounts(with_wages)}},
      {"only one of them. Enter a \"basis_adjustment\" of 2342",
       {2026, "", two_accounts(R"("profit": 3000)")},
       {2026, adjusted(2342), two_accounts(R"("profit": 3000)")}},
      {"enter in its place the \"expenses\" of those accounts",
       {2026, "", two_accounts(with_allowance, "2025-04-06", great_costs)},
       {2026, "",
        two_accounts(R"("turnover": 6000, "expenses": {"office": 400}, "trading_allowance": 0)", "2025-04-06",
                     great_costs)}},
      // An allowance takes no more than the 600: 600 + 2,342 - 1,000.
      {"Enter a \"basis_adjustment\" of 1942 to take £140 more off",
       {2026, "", two_accounts(small)},
       {2026, adjusted(1942), two_accounts(small)}},
      // The profit of 2025 is that of the tax year.
      {"Enter a \"basis_adjustment\" of 0 to take £260 more off", {2026, "", all_2025}, {2026, adjusted(0), all_2025}},
      {"Enter that day as \"ended\"", {2025, "", trade_until("2024-10-01")}, {2025, "", trade_until("2024-09-30")}},
      {"It is the estate's",
       {2025, sale(1000), died_before_a_sale},
       {2025, sale(1000), R"(, "date_of_death": "2024-06-01")"}},
      // An employer's contributions need no earnings.
      {"contribution_limits", {2025, pension_of(9000, 8000, 0)}, {2025, pension_of(10000, 8000, 40000)}},
      {"£60001 are above the annual allowance",
       {2025, pension_of(90000, 8000, 50001)},
       {2025, pension_of(90000, 8000, 50000)}},
      // An adjusted income of 340,000 takes 40,000 off the allowance.
      {"which seems to be £20000",
       {2025, pension_of(300000, 0, 40000)},
       {2025, pension_of(300000, 0, 40000) + R"(, "pension_charges": {"annual_allowance_excess": 20000})"}},
      {"annual_allowance_excess",
       {2026, pension_of(90000, 0, 70000)},
       {2026, pension_of(90000, 0, 70000) +
                  R"(, "pension_scheme_charges": {"charges": {"kind": "annual_allowance_excess", "amount": 10000}})"}},
      {"beside the expenses of other lettings",
       {2025, two_lettings + R"(, "expenses": {"kind": "repairs", "amount": 500}})"},
       {2025, two_lettings + "}"}},
      {"beside the expenses of another trade. Both are deducted here: take the allowance out",
       {2025, "", two_trades(R"(, "expenses": {"wages": 2000})")},
       {2025, "", two_trades("")}},
      {"another trade. Both are deducted here: take the expenses out",
       {2025, "", two_trades(R"(, "expenses": {"wages": 900})")},
       {2025, "", two_trades(R"(, "expenses": {"wages": 1000})")}},
      // A trade of 400 can take no more of the allowance.
      {"Enter up to £600 more as \"trading_allowance\"",
       {2025, "", beside_small_trade(R"(, "expenses": {"office": 300})")},
       {2025, "", beside_small_trade(R"(, "trading_allowance": 600)")}},
      {"£600 of the trading allowance is left for the casual earnings",
       {2025, earned_casually(0), small_trade + "]"},
       {2025, earned_casually(600), small_trade + "]"}},
      {"exceeds £1000",
       {2025, earned_casually(601), small_trade + "]"},
       {2025, earned_casually(600), small_trade + "]"}},
      {"exceeds £1000", {2025, "", two_halves(1001, 0)}, {2025, "", two_halves(1000, 1000)}},
      {"£1000 too much of it. Enter a \"basis_adjustment\" of 15000",
       {2025, "", two_halves(1000, 1000)},
       {2025, "", two_halves(1500, 1000)}},
      {"this tax year has £400 too much of it",
       {2025, earned_casually(600), two_halves(400, 400)},
       {2025, earned_casually(200), two_halves(400, 400)}},
      {"connected person", {2025, sale(-1000)}, {2025, sale(1000)}},
      {"connected person", {2025, sales_to_sister(6001)}, {2025, sales_to_sister(6000)}},
      {"£9000 were set against other income",
       {2024, "", kTradeBegunAtALoss, R"(, "2023": {"trades": {"name": "A", "loss_carried_back": 9000}})"},
       {2024, "", kTradeBegunAtALoss, R"(, "2023": {})"}},
      // The firm earned 5,000 in the year before. Of that its other loss has met 3,000.
      {"£4000 were set against other income",
       {2024, "", kTradeBegunAtALoss + firms(5000, 0), carried_back_to_2022},
       {2024, "", kTradeBegunAtALoss + firms(9000, 0), carried_back_to_2022}},
      {"£7000 were set against other income",
       {2024, "", kTradeBegunAtALoss + firms(5000, 3000), carried_back_to_2022},
       {2024, "", kTradeBegunAtALoss + firms(12000, 3000), carried_back_to_2022}},
      {"a loss on the cash basis",
       {2024, loss_claim, transition_at_a_loss("true")},
       {2024, loss_claim, transition_at_a_loss("false")}},
      {"£1500 of a firm's rents",
       {2025, R"("student_loan": "plan_2")", firm(1500)},
       {2025, R"("student_loan": "plan_2")", firm(0)}},
      {"the partner with the higher income",
       {2025, late_marriage(""), kLateBride},
       {2025, late_marriage(R"(, "married_couples_allowance_received": "none")"), kLateBride}},
      {"than the client has",
       {2025, blind_surplus("given", 1000), married},
       {2025, blind_surplus("given", 1000) + R"(, "blind_persons_allowance": {"registered_with": "A"})", married}},
      {"above the whole allowance",
       {2025, blind_surplus("received", 3071), married},
       {2025, blind_surplus("received", 3070), married}},
      // 3,000 of income above the personal allowance leaves 70 of the 3,070.
      {"to use all but £70.00",
       {2025,
        job_paying(15570) +
            R"(, "surplus_blind_allowance_given": 71, "blind_persons_allowance": {"registered_with": "A"})",
        married},
       {2025,
        job_paying(15570) +
            R"(, "surplus_blind_allowance_given": 70, "blind_persons_allowance": {"registered_with": "A"})",
        married}},
      // A tax of 286 uses 2,860 of the 11,080, in 2005 one of 1,000 all of the 5,725.
      {"to use all but £8220.00",
       {2025, surplus_of(14000, 8221), kCoupleOf1950},
       {2025, surplus_of(14000, 8220), kCoupleOf1950}},
      {"to use all but £0.00",
       {2005, surplus_of(20000, 1), kCoupleOf1950},
       {2005, surplus_of(20000, 0), kCoupleOf1950}},
      {"to use all but £0.00",
       {1999, surplus_of(20000, 1), kCoupleOf1950},
       {1999, surplus_of(20000, 0), kCoupleOf1950}},
      {"£25000.00 of the losses on shares", {2025, share_loss(2025, 45000)}, {2025, share_loss(2025, 20000)}},
      {"£25000.00 of the losses on shares", {2006, share_loss(2006, 45000)}, {2006, share_loss(2006, 20000)}},
      {"wants to pay Class 2 voluntarily",
       {2025, R"("national_insurance": {"class_2_voluntary": true})"},
       {2025, R"("national_insurance": {"class_2_voluntary": true}, "lloyds": {"syndicate_losses": 9})"}},
      {"Class 2 of £100.00 was entered",
       {2025, R"("national_insurance": {"class_2_amount": 100})", trader_of(2025)},
       {2024, R"("national_insurance": {"class_2_amount": 100})", trader_of(2024)}},
      // A woman born in May 1953 has her pension from 6 November 2016, and pays Class 2 until then.
      {"Enter the client's \"sex\"",
       {2014, "", trader_of(2014) + born("1950-03-01", R"(, "title": "Mrs")")},
       {2014, "", trader_of(2014) + born("1950-03-01", R"(, "sex": "female")")}},
      {"Enter the client's \"sex\"",
       {2017, "", trader_of(2017) + born("1953-05-10")},
       {2017, "", trader_of(2017) + born("1953-05-10", R"(, "title": "Mr")")}},
      {"Enter the client's \"sex\"",
       {1998, "", trader_of(1998) + born("1937-04-06")},
       {1998, "", trader_of(1998) + born("1937-04-07")}},
      {"The client has died",
       {2025, job_paying(30000), died},
       {2025, job_paying(30000) + R"(, "reduced_payments_on_account": {"each": 0, "reason": "Died"})", died}},
      {"non-repayable savings", {2025, estate + R"(, "residence": {"uk_resident": false})"}, {2025, estate}},
      {"their marriage ended",
       {2025, kAllowanceReceived, divorced_on("2024-04-05")},
       {2025, kAllowanceReceived, divorced_on("2024-06-01")}},
      {"counts and is taxed as a resident",
       {2025, job_paying(30000) + R"(, "residence": {"claims_personal_allowance": true, "resident_in": "FRA"})"},
       {2025, job_paying(30000) + R"(, "residence": {"claims_personal_allowance": true, "uk_resident": false})"}},
      {"agreement as a non-resident, but",
       {2025, job_paying(30000) + R"(, "residence": {"tax_relieved_by_treaty": 500})"},
       {2025, job_paying(30000) + R"(, "residence": {"tax_relieved_by_treaty": 500, "uk_resident": false})"}},
      {"agreement as a non-resident, but",
       {2025, job_paying(30000) + R"(, "residence": {"tax_relieved_by_treaty": 500})"},
       {2025, job_paying(30000) + R"(, "residence": {"tax_relieved_as_resident_elsewhere": 500})"}},
      {"taxed as a non-resident. Leave out",
       {2025,
        job_paying(30000) + R"(, "residence": {"tax_relieved_as_resident_elsewhere": 500, "uk_resident": false})"},
       {2025, job_paying(30000) + R"(, "residence": {"tax_relieved_by_treaty": 500, "uk_resident": false})"}},
      {"repays the Student Loans Company",
       {2025, R"("student_loan": "plan_2", "residence": {"uk_resident": false})"},
       {2025, R"("student_loan": "plan_2")"}},
      {"all gains on life policies are taxed",
       {2025, policy_gain + R"(, "residence": {"uk_resident": false})"},
       {2025, policy_gain}},
      {"for a part of the year only, but all gains on life policies",
       {2025, policy_gain + R"(, "residence": {"split_year": true, "split_year_date": "2024-09-01"})"},
       {2025, policy_gain + R"(, "residence": {"uk_resident": false})"}},
      {"the interest on gilts is taxed", {2025, gilt + R"(, "residence": {"uk_resident": false})"}, {2025, gilt}},
      {"£8000.00 from abroad isn't relieved",
       {2026, interest_from_abroad("") + R"(, "residence": {"claims_foreign_income_relief": true})"},
       {2026, interest_from_abroad(R"(, "claims_foreign_income_relief": true)")}},
      {"£8000.00 from abroad isn't relieved",
       {2026, interest_from_abroad("") + R"(, "residence": {"claims_foreign_income_relief": true})"},
       {2026, interest_from_abroad(R"(, "claims_foreign_income_relief": false)") +
                  R"(, "residence": {"claims_foreign_income_relief": true})"}},
      {"£900.00 from abroad isn't relieved",
       {2026, letting_abroad + R"(, "residence": {"claims_foreign_gains_relief": true})"},
       {2026, letting_abroad + R"(, "foreign_property_claims": {"claims_foreign_income_relief": true})"}},
      // The claim needs what it relieves.
      {"leave out what isn't chargeable",
       {2026, interest_from_abroad("") + arrived},
       {2026, interest_from_abroad(relieved_income) + arrived}},
      {"every disposal is taxed",
       {2026, sale_abroad("other") + arrived},
       {2026, sale_abroad("new_resident") + arrived}},
      {"£800.00 of a firm's income from abroad isn't relieved",
       {2026, job_paying(20000) + arrived, firm_abroad},
       {2026, R"("partnerships": {"name": "A", "foreign_interest": {"relieved_for_new_resident": 800}})" + arrived,
        firm_abroad}},
      {"£700.00 of estates abroad isn't relieved",
       {2026, estate_abroad("") + arrived},
       {2026, estate_abroad(R"(, "claims_relief_for_new_residents": true)") + arrived}},
      {"reduce to zero", {2025, "", trade_beside("")}, {2025, "", going_on}},
      {"reduce to zero", {2025, "", trade_beside("")}, {2025, letting, trade_beside("")}},
      {"reduce to zero", {2025, "", trade_beside("")}, {2025, letting_abroad, trade_beside("")}},
      {"reduce to zero",
       {2025, "", trade_beside("")},
       {2025, "", trade_beside("") + R"(, "partnerships": {"name": "Old & Son", "started": "2025-04-06"})"}},
      {"reduce to zero",
       {2025, "", trade_beside("")},
       {2025, R"("reduced_payments_on_account": {"each": 0, "reason": "Retired"})", trade_beside("")}},
      {"enter \"reduced_payments_on_account\"",
       {2025, "", going_on},
       {2025, R"("reduced_payments_on_account": {"each": 100, "reason": "Old has ended"})", going_on}},
      {"for residents only", {2025, scottish + R"(, "residence": {"uk_resident": false})"}, {2025, scottish}},
      {"once the client is 75",
       {2025, pension_of(30000, 800, 0), R"(, "date_of_birth": "1950-04-05")"},
       {2025, pension_of(30000, 800, 0), R"(, "date_of_birth": "1950-04-06")"}},
      {"the cash basis doesn't allow", {2025, let_at_a_loss("false")}, {2025, let_at_a_loss("true")}},
      // The profit leaves 10,270 at 6% of the maximum, which Class 1 at 8% fills with a pay of 20,272.50.
      {"the Class 1 of an employment", {2025, job_paying(20273), trade}, {2025, job_paying(20272), trade}},
      {"the Class 1 of an employment",
       {2025, job_paying(60000), trade},
       {2025, job_with(60000, R"(, "ni_paid": 3016)"), trade}},
      {"the Class 1 of an employment", {2025, exempt_beside(20273), trade}, {2025, exempt_beside(20272), trade}},
      // In the 163 days until then the payroll's threshold is 5,613.45, of which a director has all.
      {"the Class 1 of an employment",
       {2025, job_with(13316, R"(, "ended": "2024-09-15")"), trade},
       {2025, job_with(13315, R"(, "ended": "2024-09-15")"), trade}},
      {"the Class 1 of an employment",
       {2025, job_with(20000, R"(, "started": "2024-11-01")"), trade},
       {2025, job_with(20000, R"(, "started": "2024-11-01", "director": true)"), trade}},
      {"are all of the pay",
       {2025, job_with(30000, R"(, "ni_earnings": 30000)"), trade},
       {2025, job_with(30000, R"(, "ni_earnings": 17430)"), trade}},
      {"a year without a letting",
       {2025, letting, "", after_a_break("repairs")},
       {2025, letting + R"(, "uk_property_claims": {"loss_brought_forward": 900})", "", after_a_break("repairs")}},
      {"a year without a letting",
       {2025, letting, "", after_a_break("residential_finance_costs")},
       {2024, letting, "",
        R"(, "2023": {"uk_properties": {"address": "A", "expenses": {"kind": "repairs", "amount": 900}}})"}},
      {"the client is too young for one",
       {2026, winter_payment, R"(, "date_of_birth": "1959-09-22")"},
       {2026, winter_payment, R"(, "date_of_birth": "1959-09-21")"}},
      // 20% of 5,000, less 500. HMRC collects a balance after two years, and a foreseen underpayment in the next.
      {"2022 has put £500.00 into this year's tax code",
       {2024, job_paying(30000), "", small_balance},
       {2024, job_paying(30000) + R"(, "tax_code": {"earlier_underpayment": 500})", "", small_balance}},
      {"2023 has put £300.00 into this year's tax code",
       {2024, job_paying(30000), "", foreseen_underpayment},
       {2025, job_paying(30000), "", foreseen_underpayment}},
      {"2022 and 2023 have put £800.00 into this year's tax code",
       {2024, job_paying(30000), "", small_balance + foreseen_underpayment},
       {2024, job_paying(30000) + R"(, "tax_code": {"earlier_underpayment": 800})", "",
        small_balance + foreseen_underpayment}},
      {"Annual payments of £400.00", {2005, annuity(600)}, {2005, annuity(1000)}},
  };
  for (const auto& [warning, doubtful, sound] : cases) {
    const std::string warned = computation_of(doubtful).messages, unwarned = computation_of(sound).messages;
    EXPECT_TRUE(tells(warned, warning)) << warning << '\n' << warned;
    EXPECT_FALSE(tells(unwarned, warning)) << unwarned;
  }
}

TEST(DoubtfulFigures, Class4OfAPensionerAsksForADateOfBirth) {
  ProgramInPractice program;
  const std::string client = R"("reference": "D1", "surname": "Doubt")" + kTradeBegunAtALoss;
  const std::string years = R"("years": {"2024": {"state_pension": {"amount": 9000}}})";
  ASSERT_TRUE(program.import({R"({"client": {)" + client + "}, " + years + "}"}).is_done);
  const std::string messages = program.run({"report", "tax-computation", "--client", "D1", "--year", "2024"}).messages;
  EXPECT_TRUE(tells(messages, "Enter \"date_of_birth\"")) << messages;
}

// The weeks of 2024 run from Sunday 9 April 2023 to Saturday 6 April 2024, at 3.45 each.
TEST(DoubtfulFigures, Class2CountsWeeksFromSundayToSaturday) {
  const struct {
    const char *started, *ended, *line;
  } cases[] = {
      {"2023-10-01", "2024-04-05", "Class 2 NIC 93.15"},  // from a Sunday: 27 weeks
      {"2023-09-30", "2024-04-05", "Class 2 NIC 96.60"},
      {"2023-04-06", "2023-09-30", "Class 2 NIC 86.25"},  // to a Saturday: 25 weeks
      {"2023-04-06", "2023-10-01", "Class 2 NIC 89.70"},
      {"2023-04-06", "2024-04-05", "Class 2 NIC 179.40"},
  };
  for (const auto& [started, ended, line] : cases) {
    const std::string trade = strprintf(R"(, "trades": {"name": "A", "started": "%s", "ended": "%s",
        "accounts": {"from": "%s", "until": "%s", "profit": 20000}})",
                                        started, ended, started, ended);
    const std::string page = computation_of({2024, "", trade}).printed;
    EXPECT_TRUE(tells(page, line)) << line << '\n' << page;
  }
}

TEST(DoubtfulFigures, APropertyAllowanceAboveTheLimitIsRefused) {
  const auto answer = ProgramInPractice().import({file_of({2025, R"("uk_properties": {"address": "A", "rent": 9000},
      "uk_property_claims": {"property_allowance": 1000.01})"})});
  EXPECT_FALSE(answer.is_done);
  EXPECT_TRUE(tells(answer.messages, "can't be more than £1000")) << answer.messages;
}

TEST(DoubtfulFigures, PagesHaveWhatTheLawGives) {
  const auto april_trade = R"(, "trades": {"name": "A", "started": "2025-04-02",
      "accounts": {"from": "2025-04-02", "until": "2026-04-01", "profit": 36500}})";
  const auto electing = R"("trades": {"name": "A", "apportions_late_date": true})";
  const struct {
    DoubtfulClient client;
    const char* line;
  } cases[] = {
      // The pay alone is taxed: 17,430 at 20%. A loss of 400 would take 80 off.
      {{2025,
        job_paying(30000) + R"(, "trades": {"name": "A", "averaging_adjustment": -900, "loss_against_income": 400})",
        R"(, "trades": {"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": 500}})"},
       "Income Tax Due 3,486.00"},
      // Four days at 100 are taxed only by election.
      {{2025, job_paying(30000), april_trade}, "Income Tax Due 3,486.00"},
      {{2025, job_paying(30000) + ", " + electing, april_trade}, "Income Tax Due 3,566.00"},
      // Of 2,000, losses take the 500 that the year's profit leaves of them.
      {{2025, job_paying(30000) + R"(, "trades": {"name": "A", "transition_profit_brought_forward": 8000,
            "loss_brought_forward": 1500})",
        R"(, "trades": {"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": 1000}})"},
       "transition profit of £1,500 300.00"},
      // The marriage allowance lasts through the year of a divorce.
      {{2025, kAllowanceReceived, divorced_on("2024-06-01")}, "Total liability £3,234.00"},
      {{2025, kAllowanceReceived, divorced_on("2024-04-05")}, "Total liability £3,486.00"},
      // A loss of 80,000 leaves 20,000 of its trade's transition profit, and no cap cuts it: 7,430 at 20% and 6%.
      {{2025, R"("trades": {"name": "A", "transition_profit_brought_forward": 400000, "loss_against_income": 80000})",
        R"(, "trades": {"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": -80000,
            "cash_basis": false}})"},
       "Total liability £1,931.80"},
      // In the year in which the spouse dies the giver keeps the whole allowance: ITA 2007 s55B(7).
      {{2025, job_paying(12570) + R"(, "marriage_allowance": "given")",
        R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01", "spouse_date_of_death": "2024-11-01"})"},
       "Total liability £0.00"},
      {{2025, job_paying(12570) + R"(, "marriage_allowance": "given")",
        R"(, "date_of_death": "2026-01-01", "marriage": {"spouse_surname": "B", "date": "1995-01-01",
            "widowed": "2024-11-01"})"},
       "Total liability £0.00"},
      // The wife has the whole allowance, 11,080 at 10%.
      {{2025, late_marriage(R"(, "married_couples_allowance_given": "none")"), kLateBride}, "1,108.00"},
      // A treaty is a claim of its own: 20,000 less 12,570 at 20%.
      {{2025, R"("uk_properties": {"address": "A", "rent": 20000},
            "residence": {"uk_resident": false, "under_double_taxation_agreement": true})"},
       "Income Tax Due 1,486.00"},
      // 3,154.30 less the children's tax credit of 529, which a domicile abroad doesn't cost.
      {{2003, job_paying(20000) + R"(, "childrens_tax_credit": {"child_born": "1995-01-01"},
            "residence": {"domiciled_in_uk": false})"},
       "Total liability £2,625.30"},
      // Both withdrawals of a day belong to the gain of 40,000. Its tax at 40% is 15,800 after the savings
      // allowance, of which 8,000 is treated as paid; 600 on each of ten slices leaves a relief of 1,800. The pay bears
      // 11,432.
      {{2025, job_paying(60000) + R"(, "life_policies": {"company": "A", "taken_out": "2014-08-01", "premiums": 100000,
            "ended": "2024-09-01", "proceeds": 130000, "tax_treated_as_paid": true, "withdrawals": [
            {"date": "2021-09-01", "amount": 7000}, {"date": "2021-09-01", "amount": 3000}]})"},
       "Total liability £17,432.00"},
      // A policy that runs on: 6,000 less 5% of the premiums for one year. The gain bears 40% but for the savings
      // allowance of 500, and 20% is treated as paid.
      {{2022, job_paying(60000) + R"(, "life_policies": {"company": "A", "taken_out": "2020-06-01", "premiums": 20000,
            "tax_treated_as_paid": true, "withdrawals": {"date": "2021-07-01", "amount": 6000}})"},
       "Total liability £12,232.00"},
      // 11,432 less a tenth of all payments, whatever the first of them was.
      {{2025, job_paying(60000) + R"(, "maintenance": {"paid_to": "A", "spouse_date_of_birth": "1930-01-01",
            "payments": [{"date": "2024-05-01", "amount": 0}, {"date": "2024-06-01", "amount": 2000},
            {"date": "2024-06-01", "amount": 1000}]})"},
       "Total liability £11,132.00"},
      // No Class 2 by the user's word: 7,430 at 20% and 9%.
      {{2024, R"("national_insurance": {"class_2_amount": 0})", R"(, "trades": {"name": "A",
            "accounts": {"from": "2023-04-06", "until": "2024-04-05", "profit": 20000}})"},
       "Total liability £2,154.70"},
      // By the user's word the first accounts are all of the year: 22,000 less 12,570 at 20%, and 7,430 at 6%.
      {{2025, R"("partnerships": {"name": "A", "basis_adjustment": 0, "uk_property": {"adjustment": 0}})",
        R"(, "partnerships": {"name": "A", "started": "2024-07-01", "accounts": [
            {"from": "2024-07-01", "until": "2024-12-31", "profit": 20000, "uk_property": 2000},
            {"from": "2025-01-01", "until": "2025-12-31", "profit": 36500, "uk_property": 3650}]})"},
       "Total liability £2,331.80"},
      // A fifth of 1,002, rounded up once.
      {{2025, job_paying(30000) + R"(, "void_isa_policy_gains": [{"company": "A", "gain": 501, "years": 1},
            {"company": "B", "gain": 501, "years": 1}])"},
       "201.00"},
  };
  for (const auto& [client, line] : cases) {
    const std::string page = computation_of(client).printed;
    EXPECT_TRUE(tells(page, line)) << line << '\n' << page;
  }
}

TEST(DoubtfulFigures, APageOf2016WithoutPaymentsTellsOfTheMarriageAllowance) {
  const std::string page =
      computation_of({2016, kAllowanceReceived, R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01"})"},
                     {"--payments", "no"})
          .printed;
  EXPECT_TRUE(tells(page, "Marriage allowance of £212.00 is still to come off")) << page;
}

}  // namespace
}  // namespace quay
