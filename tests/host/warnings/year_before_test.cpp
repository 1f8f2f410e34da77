#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// What the year before had, and this year leaves out or says otherwise.

namespace quay {
namespace {

struct ClientOfTwoYears {
  std::string before, now;     // the words of 2024 and 2025
  std::string of_client = "";  // each with a comma before it
};

std::string two_years(const ClientOfTwoYears& client) {
  return R"({"client": {"reference": "Y1", "surname": "Years", "date_of_birth": "1970-01-01")" + client.of_client +
         R"(}, "years": {"2024": {)" + client.before + R"(}, "2025": {)" + client.now + "}}}";
}

std::string on_one_line(const std::string& text) {
  return CollapseSpaces(replace_all(text, "\n", " "));
}

class YearsInPractice {
 public:
  std::string import(const std::string& file) {
    const auto answer = program_.import({file});
    EXPECT_TRUE(answer.is_done) << answer.messages << file;
    return on_one_line(answer.messages);
  }
  std::string computation(int tax_year, const char* status = "draft") {
    const auto answer = program_.run(
        {"report", "tax-computation", "--client", "Y1", "--year", std::to_string(tax_year), "--status", status});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    page_ = on_one_line(answer.printed);
    const std::size_t first = answer.messages.find("Warning:");
    return first == std::string::npos ? "" : on_one_line(answer.messages.substr(first));
  }
  const std::string& page() const { return page_; }

 private:
  ProgramInPractice program_;
  std::string page_;
};

std::string warnings_of_2025(const ClientOfTwoYears& client) {
  YearsInPractice practice;
  practice.import(two_years(client));
  return practice.computation(2025);
}

bool has(const std::string& text, const std::string& part) {
  return text.find(part) != std::string::npos;
}

std::string pay_of(int pay, const char* more = "") {
  return strprintf(R"("employments": {"employer": "A", "pay": %d%s})", pay, more);
}

struct Doubt {
  std::string warning;
  ClientOfTwoYears doubtful;
  std::vector<ClientOfTwoYears> sound;
};

void expect_warnings(const std::vector<Doubt>& cases) {
  for (const auto& [warning, doubtful, all_sound] : cases) {
    const std::string warned = warnings_of_2025(doubtful);
    EXPECT_TRUE(has(warned, warning)) << warning << '\n' << warned;
    for (const ClientOfTwoYears& sound : all_sound) {
      const std::string unwarned = warnings_of_2025(sound);
      EXPECT_FALSE(has(unwarned, warning)) << two_years(sound) << '\n' << unwarned;
    }
  }
}

TEST(YearBefore, HadWhatThisOneLeavesOut) {
  const std::string benefit = R"("child_benefit": {"amount": 2000, "children": 2})",
                    no_benefit = R"(, "child_benefit": 0)";
  const std::string blind = R"("blind_persons_allowance": {"registered_with": "Leeds"})";
  const std::string married = R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01"})";
  const std::string abroad = R"("residence": {"uk_resident": false})";
  const auto let = [](const char* address, const char* more = "") {
    return strprintf(R"("uk_properties": {"address": "%s", "rent": 9000%s})", address, more);
  };
  const auto letting = [&](const char* more) { return let("1 Mill Lane", more); };
  const auto job_at = [](const char* employer, const std::string& more) {
    return strprintf(R"("employments": {"employer": "%s", "pay": 9000%s})", employer, more.c_str());
  };
  const std::string benefits = R"(, "benefits": {"kind": "other", "amount": 500})",
                    reference = R"(, "paye_reference": "123/A4")";
  const auto sold_letting = [](const char* asset) {
    return strprintf(R"("uk_properties": {"address": "1 Mill Lane, Leeds", "rent": 3000},
        "disposals": {"asset": "%s", "kind": "residential_property", "date": "2023-09-01", "gain": 1})",
                     asset);
  };
  const char* const loan = R"(, "expenses": {"kind": "residential_finance_costs", "amount": 4000})";
  const std::string builder = R"(, "trades": {"name": "Ames", "started": "2015-04-06", "accounts": [
      {"from": "2023-04-06", "until": "2024-04-05", "turnover": 30000},
      {"from": "2024-04-06", "until": "2025-04-05", "turnover": 30000}]})";
  const auto ames = [](const char* more) { return strprintf(R"("trades": {"name": "Ames"%s})", more); };
  const auto earning = [&](int profit) {
    return replace_all(builder, R"("turnover": 30000)", strprintf(R"("profit": %d)", profit));
  };
  const auto class_2 = [](const char* answer) {
    return strprintf(R"("national_insurance": {"class_2_voluntary": %s})", answer);
  };
  const auto car = [](const char* model, const char* more) {
    return strprintf(
        R"({"model": "%s", "registered": "2022-01-01", "list_price": 30000, "fuel": "petrol", "co2": 99%s})", model,
        more);
  };
  const auto cars = [&](const std::string& all) { return pay_of(30000, (R"(, "cars": [)" + all + "]").c_str()); };
  const auto registered = [&](const char* model) { return replace_all(car(model, ""), "2022-01-01", "2024-09-01"); };
  const auto van = [](const char* model, const char* more) {
    return strprintf(R"({"model": "%s", "registered": "2022-01-01", "fuel": "diesel"%s})", model, more);
  };
  const auto vans = [&](const std::string& all) { return pay_of(30000, (R"(, "vans": [)" + all + "]").c_str()); };
  const auto pension = [](const char* words) {
    return strprintf(R"("personal_pensions": {"scheme": "S", %s})", words);
  };
  const auto gift = [](const char* words) {
    return strprintf(R"("gift_aid": [{"charity": "C", "amount": 400%s}])", words);
  };
  const auto sale_of_shares = [](int gain) {
    return strprintf(R"("disposals": {"asset": "A", "kind": "listed_shares", "date": "2024-06-01", "gain": %d}, )",
                     gain);
  };
  const std::string contributions = pension(R"("paid": 8000)"), scottish = R"(, "taxpayer_status": "scottish")";
  const std::string next_car = car("Next", R"(, "from": "2024-09-01")"),
                    ended_car = car("Old", R"(, "until": "2024-08-31")");
  expect_warnings({
      // The charge begins at 60,000.
      {"2024 has \"child_benefit\", but 2025 doesn't, so none is paid back. Enter it, or 0",
       {benefit, pay_of(60001)},
       {{benefit, pay_of(60000)}, {benefit, pay_of(70000) + no_benefit}, {no_benefit.substr(2), pay_of(70000)}}},
      // Plan 2 begins at 27,295, plan 1 at 24,990.
      {"\"student_loan\"",
       {R"("student_loan": "plan_2")", pay_of(27296)},
       {{R"("student_loan": "plan_2")", pay_of(27295)},
        {R"("student_loan": "plan_1")", pay_of(24990)},
        {R"("student_loan": "plan_2")", pay_of(40000) + R"(, "student_loan": "none")"}}},
      // Other income counts when it is above 2,000.
      {"\"student_loan\"",
       {R"("student_loan": "plan_1")", pay_of(22990) + R"(, "uk_interest": {"payer": "B", "gross": 2001})"},
       {{R"("student_loan": "plan_1")", pay_of(24990) + R"(, "uk_interest": {"payer": "B", "gross": 2000})"}}},
      {"\"postgraduate_loan\"",
       {R"("postgraduate_loan": true)", pay_of(21001)},
       {{R"("postgraduate_loan": true)", pay_of(21000)},
        {R"("postgraduate_loan": true)", pay_of(40000) + R"(, "postgraduate_loan": false)"}}},
      {"\"marriage_allowance\"",
       {R"("marriage_allowance": "received")", pay_of(50270), married},
       {{R"("marriage_allowance": "received")", pay_of(50280), married},
        {R"("marriage_allowance": "received")", pay_of(12570), married},
        {R"("marriage_allowance": "received")", pay_of(30000) + R"(, "marriage_allowance": "none")", married},
        {R"("marriage_allowance": "received")", pay_of(30000),
         R"(, "marriage": {"spouse_surname": "B", "date": "1995-01-01", "divorced": "2024-04-05"})"}}},
      {"\"blind_persons_allowance\"",
       {blind, pay_of(12571)},
       {{blind, pay_of(12570)}, {blind, pay_of(30000) + R"(, "blind_persons_allowance": 0)"}}},
      // The limit is 6,725. A job with 6,396 gives the year of state pension.
      {"2024 has \"class_2_voluntary\", but 2025 doesn't",
       {class_2("true"), pay_of(6395), earning(6724)},
       {{class_2("true"), pay_of(6396), earning(6724)},
        {class_2("true"), "", earning(6725)},
        {class_2("true"), class_2("false"), earning(900)},
        {class_2("false"), "", earning(900)},
        {class_2("true"), ""}}},
      {"\"class_2_voluntary\"",
       {class_2("true"), R"("lloyds": {"syndicate_losses": 9})"},
       {{class_2("true"), class_2("true") + R"(, "lloyds": {"syndicate_losses": 9})"}}},
      // The higher rates begin above 50,270, also that on gains.
      {"2024 has \"personal_pensions\", but 2025 doesn't, so no relief comes off. Enter it, or 0 if none was paid",
       {contributions, pay_of(50271)},
       {{contributions, pay_of(50270)},
        {contributions, pay_of(70000) + R"(, "personal_pensions": 0)"},
        {pension(R"("paid": 8000, "regular": false)"), pay_of(70000)},
        {pension(R"("paid": 0, "paid_by_employer": 8000)"), pay_of(70000)}}},
      {"\"personal_pensions\"",
       {contributions, sale_of_shares(10000) + pay_of(45000)},
       {{contributions, sale_of_shares(3000) + pay_of(45000)}}},
      // Scotland's intermediate rate begins above 26,561.
      {"\"gift_aid\"",
       {gift(""), pay_of(26562) + scottish},
       {{gift(""), pay_of(26561) + scottish},
        {gift(""), pay_of(50270)},
        {gift(R"(, "counts_in": "year_before")"), pay_of(70000)},
        {gift(R"(, "date": "2024-04-06")"), pay_of(70000)}}},
      {"\"residence\"",
       {abroad, pay_of(30000)},
       {{abroad, pay_of(30000) + R"(, "residence": {"uk_resident": true})"},
        {R"("residence": {"split_year": true, "split_year_date": "2023-09-01"})", pay_of(30000)}}},
      {"2024 has rent from 1 Mill Lane",
       {letting(""), pay_of(30000)},
       {{letting(""), R"("uk_properties": {"address": "1 Mill Lane", "rent": 0})"},
        {letting(""), R"("uk_properties": {"address": "1, Mill lane, Leeds", "rent": 9000})"},
        {letting(R"(, "income_ceased": true)"), pay_of(30000)}}},
      {"2024 has rent from 1 Mill Lane",
       {sold_letting("11 Mill Lane"), pay_of(30000)},
       {{sold_letting("1 Mill Lane"), pay_of(30000)}, {sold_letting("House at 1 Mill Lane"), pay_of(30000)}}},
      {"2024 has rent from Flat 1",
       {let("Flat 1"), let("Flat 12")},
       {{let("Flat 1"), let("Flat 1, 2 Mill Lane")}, {let("Rose Cottage"), let("Rose Cottage, 2 Mill Lane")}}},
      {"if it is there by another name, give it this one",
       {let("1 Mill Road"), let("1 Mill Rd")},
       {{let("1 Mill Road"), let("1 Mill Road")}}},
      {"2024 has rent from 4 Mill Lane, LS1 2AB",
       {let("4 Mill Lane, LS1 2AB"), let("14 Mill Lane, LS1 2AB")},
       {{let("4 Mill Lane, LS1 2AB"), let("4 Mill Lane LS12AB, Leeds")}}},
      {"2024 has \"benefits\" of Acme Limited, but 2025 doesn't",
       {job_at("Acme Ltd", benefits), job_at("Acme Limited", "")},
       {{job_at("Acme Ltd", benefits), job_at("Acme Limited", R"(, "benefits": 0)")},
        {job_at("Acme Ltd", benefits), job_at("Acme Tools Ltd", "")}}},
      {"2024 has \"benefits\"",
       {job_at("Acme Ltd", benefits + reference), job_at("Apex Ltd", reference)},
       {{job_at("Acme Ltd", benefits + reference + R"(, "ended": "2024-03-01")"), job_at("Apex Ltd", reference)}}},
      {"2024 has \"benefits\" of Apex Ltd, but 2025 doesn't",
       {job_at("Acme Ltd", benefits + reference), job_at("Apex Ltd", reference)},
       {{job_at("Acme Ltd", benefits + reference),
         R"("employments": [{"employer": "Acme Ltd", "pay": 9000, "benefits": 0},
             {"employer": "Apex Ltd", "pay": 9000, "paye_reference": "123/A4"}])"}}},
      {"\"share\" for 1 Mill Lane",
       {letting(R"(, "share": 50)"), letting("")},
       {{letting(R"(, "share": 50)"), letting(R"(, "share": 100)")}, {letting(R"(, "share": 100)"), letting("")}}},
      {"\"residential_finance_costs\" for 1 Mill Lane",
       {letting(loan), letting("")},
       {{letting(loan), letting(R"(, "expenses": {"kind": "residential_finance_costs", "amount": 0})")}}},
      {"\"subcontractor_tax\" for Ames",
       {ames(R"(, "subcontractor_tax": 6000)"), "", builder},
       {{ames(R"(, "subcontractor_tax": 6000)"), ames(R"(, "subcontractor_tax": 0)"), builder},
        {ames(""), "", builder}}},
      {"The car Old still counts after Next came on 1 September 2024",
       {"", cars(car("Old", "") + ", " + next_car)},
       {{"", cars(ended_car + ", " + next_car)},
        {"", cars(car("Old", "") + ", " + car("Next", ""))},
        {"", cars(car("Other", "") + ", " + ended_car + ", " + next_car)}}},
      {"The car Old still counts after Next came on 1 September 2024",
       {"", cars(car("Old", "") + ", " + registered("Next"))},
       {{"", cars(ended_car + ", " + registered("Next"))}}},
      {"The van Old still counts after Next came on 1 September 2024",
       {"", vans(van("Old", "") + ", " + van("Next", R"(, "from": "2024-09-01")"))},
       {{"", vans(van("Old", R"(, "until": "2024-08-31")") + ", " + van("Next", R"(, "from": "2024-09-01")"))}}},
      {"The van Old still counts after the client got Next",
       {"", vans(van("Old", "") + ", " + van("Next", ""))},
       {{"", vans(van("Old", R"(, "until": "2025-04-05")") + ", " + van("Next", ""))}}},
      {"The car Old of 2024 doesn't count in 2025",
       {cars(car("Old", "")), cars(next_car)},
       {{cars(car("Old", "")), cars(ended_car + ", " + next_car)},
        {cars(car("Old", R"(, "until": "2024-03-31")")), cars(next_car)},
        {cars(car("Old", "")), cars(car("Next", ""))}}},
  });
}

TEST(YearBefore, CountsInEveryYear) {
  const std::string file = two_years({pay_of(30000) + R"(, "blind_persons_allowance": {"registered_with": "Leeds"},
      "residence": {"uk_resident": false}, "personal_pensions": {"scheme": "S", "paid": 800},
      "gift_aid": {"charity": "C", "amount": 400})",
                                      pay_of(90000)});
  for (const int tax_year : {1998, 2000, 2007, 2008, 2026}) {
    YearsInPractice practice;
    practice.import(
        replace_all(replace_all(file, "2025", std::to_string(tax_year)), "2024", std::to_string(tax_year - 1)));
    const std::string warned = practice.computation(tax_year);
    for (const char* word : {"\"blind_persons_allowance\"", "\"residence\"", "\"personal_pensions\"", "\"gift_aid\""}) {
      EXPECT_TRUE(has(warned, std::to_string(tax_year - 1) + " has " + word)) << warned;
    }
  }
}

// An amount that is used up comes off once more when last year's words are copied.
TEST(YearBefore, LeavesAnotherAmountThanIsEntered) {
  const std::string builder = R"(, "trades": {"name": "Ames", "started": "2015-04-06", "accounts": [
      {"from": "2023-04-06", "until": "2024-04-05", "profit": 45000},
      {"from": "2024-04-06", "until": "2025-04-05", "profit": 45000, "cash_basis": false}]})";
  const auto ames = [](int loss) {
    return strprintf(R"("trades": {"name": "Ames", "loss_brought_forward": %d})", loss);
  };
  const auto letting = [](int loss) {
    return strprintf(R"("uk_properties": {"address": "1 Mill Lane", "rent": 9000},
        "uk_property_claims": {"loss_brought_forward": %d})",
                     loss);
  };
  const auto shop = [](const char* words) { return strprintf(R"("trades": {"name": "Shop"%s})", words); };
  const auto shopkeeper = [](const char* end) {
    return strprintf(R"(, "trades": {"name": "Shop", "started": "2010-01-01", %s"accounts": [
        {"from": "2023-01-01", "until": "2023-12-31", "profit": 50000},
        {"from": "2024-01-01", "until": "2024-04-05", "profit": 20000},
        {"from": "2024-04-06", "until": "2024-12-31", "profit": 40000}%s]})",
                     end, *end ? "" : R"(, {"from": "2025-01-01", "until": "2025-12-31", "profit": 60000})");
  };
  const auto shares = [](int loss) {
    return strprintf(R"("disposals": {"asset": "A", "kind": "listed_shares", "date": "2023-09-01", "gain": 16000},
        "capital_gains": {"losses_brought_forward": %d})",
                     loss);
  };
  const auto casual = [](int loss) {
    return strprintf(R"("other_income": {"source": "A", "kind": "other", "amount": 3000},
        "other_income_losses": {"brought_forward": %d, "used": %d})",
                     loss, std::min(loss, 3000));
  };
  const std::string abroad = R"(, "residence": {"uk_resident": false})",
                    loss_of_2025 = R"("capital_gains": {"losses_brought_forward": 12000})";
  const std::string old_loss = R"("capital_gains": {"losses_brought_forward": 9000})",
                    accounts_of_2024 = R"({"from": "2023-04-06", "until": "2024-04-05", "profit": 45000},)",
                    paid = pay_of(9000) + R"(, "payments_on_account": {"january": 3000, "july": 3000})";
  expect_warnings({
      {"2025 enters £20000.00 as \"loss_brought_forward\" of Ames, but 2024 leaves £0.00",
       {ames(20000), ames(20000), builder},
       {{ames(20000), "", builder}, {ames(20000), ames(0), builder}, {ames(50000), ames(5000), builder}}},
      {"£12000.00 as \"loss_brought_forward\" of \"uk_property_claims\", but 2024 leaves £3000.00 of it. If 2024 "
       "lacks older ones, enter them there; else leave the word out",
       {letting(12000), letting(12000)},
       {{letting(12000), letting(3000)}, {letting(21000), letting(12000)}}},
      // Of 20,000 a fifth was taxed.
      {"£8000.00 as \"transition_profit_brought_forward\" of Shop, but 2024 leaves £16000.00 of it. If 2024 lacks "
       "\"overlap_brought_forward\", enter it there; else leave the word out",
       {shop(""), shop(R"(, "transition_profit_brought_forward": 8000)"), shopkeeper("")},
       {{shop(R"(, "overlap_brought_forward": 10000)"), shop(R"(, "transition_profit_brought_forward": 8000)"),
         shopkeeper("")}}},
      // 2024 was imported later. Who goes on with a partner enters the rest for the partnership, and here 0.
      {"£0.00 as \"transition_profit_brought_forward\" of Shop, but 2024 leaves £16000.00",
       {shop(""), shop(R"(, "transition_profit_brought_forward": 0)"), shopkeeper("")},
       {{shop(""), "", shopkeeper("")},
        {shop(""), shop(R"(, "transition_profit_brought_forward": 0)"),
         shopkeeper(R"("ended": "2024-12-31", )") + R"(, "partnerships": {"name": "Shop & Son",
             "started": "2025-01-01", "accounts": {"from": "2025-01-01", "until": "2025-04-05", "profit": 9000}})"}}},
      {"Leave the word out, unless the client carries the business on with a partner, or alone after one",
       {shop(""), shop(R"(, "transition_profit_brought_forward": 4000)"), shopkeeper(R"("ended": "2024-12-31", )")},
       {{shop(""), "", shopkeeper(R"("ended": "2024-12-31", )")}}},
      // Of the gain 6,000 are exempt.
      {"£12000.00 as \"losses_brought_forward\" of \"capital_gains\", but 2024 leaves £2000.00",
       {shares(12000), loss_of_2025},
       {{shares(12000), ""},
        {pay_of(30000), old_loss},
        {shares(12000), loss_of_2025 + abroad},
        {shares(12000) + abroad, loss_of_2025}}},
      {"£5000.00 as \"brought_forward\" of \"other_income_losses\", as 2024 did, which has used £3000.00",
       {casual(5000), casual(5000)},
       {{casual(5000), casual(2000)}}},
      // Without its accounts nobody knows what 2024 asked for.
      {"2025 enters a first payment on account of £3000.00, but 2024 asks for",
       {pay_of(9000), paid, builder},
       {{pay_of(9000), paid, replace_all(builder, accounts_of_2024, "")}}},
  });
}

TEST(YearBefore, MayHaveLeftALossThatThePracticeDoesNotKnow) {
  const auto only_2025 = [](const char* words, const char* more_years = "") {
    return strprintf(R"({"client": {"reference": "Y1", "surname": "Years", "trades": {"name": "Ames", "accounts": [
        {"from": "2023-04-06", "until": "2024-04-05", "profit": -9000},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 45000, "cash_basis": true}]}},
        "years": {"2025": {%s}%s}})",
                     words, more_years);
  };
  const char* const warning = "Ames: the accounts show a loss of £9000 for 2024";
  const auto warnings = [](const std::string& file) {
    YearsInPractice practice;
    practice.import(file);
    return practice.computation(2025);
  };
  EXPECT_TRUE(has(warnings(only_2025("")), warning)) << warnings(only_2025(""));
  EXPECT_FALSE(has(warnings(only_2025(R"("trades": {"name": "Ames", "loss_brought_forward": 0})")), warning));
  EXPECT_FALSE(has(warnings(only_2025("", R"(, "2024": {})")), warning));
}

// 20% of what exceeds 12,570, half of it on account of the next year.
std::string pension_of(int amount) {
  return strprintf(R"("state_pension": {"amount": %d})", amount);
}

TEST(YearBefore, AsksForThePaymentsOnAccountOfItsFinalPrint) {
  YearsInPractice practice;
  const std::string as_printed = two_years({pension_of(32570), pension_of(42570)});
  practice.import(as_printed);
  practice.computation(2024, "final");
  EXPECT_EQ(practice.computation(2025), "");

  practice.import(
      two_years({pension_of(32570), pension_of(42570) + R"(, "payments_on_account": {"january": 900, "july": 900})"}));
  const std::string copied = practice.computation(2025);
  EXPECT_TRUE(has(copied, "2025 enters a first payment on account of £900.00, but 2024 asks for £2000.00")) << copied;
  EXPECT_TRUE(has(copied, "enter it as \"reduced_payments_on_account\" of 2024")) << copied;
  EXPECT_EQ(practice.import(as_printed), "1 client imported ");
  EXPECT_EQ(practice.computation(2025), "");
  EXPECT_TRUE(has(practice.page(), "Payment on account due 31 July 2025 2,000.00")) << practice.page();

  const std::string changed = practice.import(two_years({pension_of(42570), pension_of(42570)}));
  EXPECT_TRUE(has(changed, "Warning: 2024 was printed")) << changed;
  const std::string outdated = practice.computation(2025);
  EXPECT_TRUE(has(outdated, "It asks for payments on account of £3000.00 each, but £2000.00 each")) << outdated;
  practice.computation(2024, "final");
  EXPECT_EQ(practice.computation(2025), "");

  practice.import(
      two_years({pension_of(42570), pension_of(42570) + R"(, "payments_on_account": {"january_paid": 3000})"}));
  EXPECT_TRUE(has(practice.computation(2025), "£3000.00 of the payments on account of 2025 isn't paid"));
}

// 2024 bears 20% and 9% of 35,430, and asks for half of it twice; 2025 20% and 6% of 3,430.
TEST(YearBefore, AsksForPaymentsThatMakeARefundOfTheBill) {
  const auto trader = [](int profit_of_2024, const char* words = "") {
    return two_years({words, "",
                      strprintf(R"(, "trades": {"name": "T", "accounts": [
        {"from": "2023-04-06", "until": "2024-04-05", "profit": %d},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 16000, "cash_basis": false}]})",
                                profit_of_2024)});
  };
  const char* const unknown = "No payments on account of 2025 are known, so none come off what is due";
  YearsInPractice practice;
  practice.import(trader(48000));
  EXPECT_TRUE(has(practice.computation(2025), unknown));
  EXPECT_TRUE(has(practice.page(), "Balancing payment due by 31 January 2026 891.80")) << practice.page();
  practice.computation(2024, "final");
  EXPECT_FALSE(has(practice.computation(2025), unknown));
  EXPECT_TRUE(has(practice.page(), "Tax refund (9,382.90)")) << practice.page();

  const char* const claim = R"("reduced_payments_on_account": {"each": 0, "reason": "C"})";
  const std::string died = R"("surname": "Years", "date_of_death": "2024-04-05")";
  for (const std::string& asks_for_none :
       {trader(15000), trader(48000, claim), replace_all(trader(48000), R"("surname": "Years")", died)}) {
    YearsInPractice other;
    other.import(asks_for_none);
    EXPECT_FALSE(has(other.computation(2025), "payments on account")) << asks_for_none;
  }
}

// 2025 bears 6,000. 2024 asked for 2,000 each, and after the claim for 1,500.
TEST(YearBefore, MayAskForLessOnceThePaymentsAreEntered) {
  const auto balance_after_claim = [](const char* paid) {
    YearsInPractice practice;
    const std::string of_2025 = pension_of(42570) + strprintf(R"(, "payments_on_account": {%s})", paid),
                      claim =
                          R"(, "amends_return": false, "reduced_payments_on_account": {"each": 1500, "reason": "C"})";
    practice.import(two_years({pension_of(32570), pension_of(42570)}));
    practice.computation(2024, "final");
    practice.import(two_years({pension_of(32570) + claim, of_2025}));
    practice.computation(2024, "final");
    EXPECT_EQ(practice.computation(2025), "");
    const std::string page = practice.page();
    practice.import(two_years({pension_of(32570) + claim, of_2025}));
    EXPECT_EQ(practice.computation(2025), "");
    const std::string balance = "Balancing payment due for 2024-2025 ";
    const auto figure = [&](const std::string& text) { return text.substr(text.find(balance) + balance.size(), 8); };
    EXPECT_EQ(figure(practice.page()), figure(page));
    return figure(page);
  };
  EXPECT_EQ(balance_after_claim(R"("january_paid": 2000, "july_paid": 1000)"), "3,000.00");
  // HMRC has kept what was paid before.
  EXPECT_EQ(balance_after_claim(R"("january_paid": 2000, "july_paid": 2000)"), "2,000.00");
}

// Dividends of 70,000 bear 9,870.12 in 2024 and 9,913.87 in 2025, and ask for half of it twice.
TEST(YearBefore, NamesTheLaterPrintThatItChanges) {
  YearsInPractice practice;
  const std::string dividends = R"("uk_dividends": {"amount": 70000})", none = R"(, "payments_on_account": 0)",
                    lowered = R"(, "reduced_payments_on_account": {"each": 1000, "reason": "C"})";
  practice.import(two_years({dividends + none, dividends}));
  practice.computation(2024, "final");
  practice.computation(2025, "final");
  EXPECT_TRUE(has(practice.page(), "Total payment due by 31 January 2026 5,000.68")) << practice.page();
  EXPECT_EQ(practice.computation(2024, "final"), "");

  // As HMRC asked for them, a penny less.
  practice.import(
      two_years({dividends + none, dividends + R"(, "payments_on_account": {"january": 4935.05, "july": 4935.05})"}));
  EXPECT_EQ(practice.computation(2025), "");

  practice.import(two_years({dividends + none + lowered, dividends}));
  const std::string changed = practice.computation(2024, "final");
  EXPECT_TRUE(has(changed,
                  "Since 2025 was printed, its payments on account went from £4935.06 and £4935.06 to £1000.00 and "
                  "£1000.00. If others were paid"))
      << changed;
  EXPECT_TRUE(has(changed, "its return stays as it is")) << changed;
  EXPECT_TRUE(practice.computation(2025).starts_with(changed));
  EXPECT_EQ(practice.computation(2025, "final"), "");
  EXPECT_TRUE(has(practice.page(), "Total payment due by 31 January 2026 12,870.80")) << practice.page();

  const auto total_when_paid = [&](const char* january, const char* july) {
    practice.import(
        two_years({dividends + none + lowered,
                   dividends + strprintf(R"(, "payments_on_account": {"january": %s, "january_paid": %s, "july": %s,
                       "july_paid": %s})",
                                         january, january, july, july)}));
    practice.computation(2025, "final");
    EXPECT_EQ(practice.computation(2025), "");
    return practice.page();
  };
  EXPECT_TRUE(has(total_when_paid("4935.06", "4935.06"), "Total payment due by 31 January 2026 5,000.68"));
  EXPECT_TRUE(has(total_when_paid("4935.06", "0"), "Total payment due by 31 January 2026 9,935.74"));
}

TEST(YearBefore, NamesTheLaterPrintWhoseFileEntersOtherPayments) {
  const std::string dividends = R"("uk_dividends": {"amount": 70000})",
                    lowered = R"(, "reduced_payments_on_account": {"each": 1000, "reason": "C"})";
  for (const bool were_paid : {false, true}) {
    YearsInPractice practice;
    const std::string entered = dividends + R"(, "payments_on_account": {"january": 4935, "july": 4935)" +
                                (were_paid ? R"(, "january_paid": 4935, "july_paid": 4935})" : "}");
    practice.import(two_years({dividends, entered}));
    practice.computation(2024, "final");
    practice.computation(2025, "final");
    practice.import(two_years({dividends + lowered, entered}));
    EXPECT_EQ(has(practice.computation(2024, "final"), "its file enters, £4935.00 and £4935.00"), !were_paid);
  }
}

// 2025 bears 9,913.87. Of its payments on account the final print of 2024 replaces none that its file enters.
TEST(YearBefore, LeavesAnEnteredPaymentOfNothing) {
  const std::string dividends = R"("uk_dividends": {"amount": 70000})";
  const struct {
    const char *payments, *balance, *named;
  } cases[] = {
      {"0", "9,913.87", "its file enters, nothing, but 2024 asks for £4935.06 and £4935.06. If HMRC asked for none"},
      {R"({"january": 0, "july": 900})", "9,013.87", "its file enters, £0.00 and £900.00, but"},
      {R"({"january": 4935.06, "july": 0})", "4,978.81", "its file enters, £4935.06 and £0.00, but"},
  };
  for (const auto& [payments, balance, named] : cases) {
    const std::string file = two_years({dividends, dividends + R"(, "payments_on_account": )" + payments});
    YearsInPractice practice;
    practice.import(file);
    practice.computation(2025, "final");
    const std::string warned = practice.computation(2024, "final");
    EXPECT_TRUE(has(warned, named)) << warned;
    for (int imports = 1; imports <= 2; ++imports) {
      practice.computation(2025);
      EXPECT_TRUE(has(practice.page(), std::string("Balancing payment due for 2024-2025 ") + balance))
          << practice.page();
      EXPECT_EQ(practice.import(file), "1 client imported ");
    }
  }
}

TEST(YearBefore, GivesThePaymentThatIsLeftOut) {
  const auto file = [](const char* dividends, const char* payments) {
    return two_years({strprintf(R"("uk_dividends": {"amount": %s})", dividends),
                      std::string(R"("uk_dividends": {"amount": 70000})") + payments});
  };
  constexpr const char* kJanuary = R"(, "payments_on_account": {"january": 900})";
  YearsInPractice practice;
  practice.import(file("12000", ""));
  practice.computation(2024, "final");
  practice.import(file("12000", kJanuary));
  practice.import(file("70000", kJanuary));
  practice.computation(2024, "final");
  practice.computation(2025);
  EXPECT_TRUE(has(practice.page(), "Balancing payment due for 2024-2025 4,078.81")) << practice.page();
}

// 2024 no longer asks for payments on account, and leaves 2,000 of its interest to 2025, whose tax stays.
TEST(YearBefore, MayChangeTheReturnOfALaterPrintButNotItsTax) {
  const auto landlord = [](int interest) {
    const auto year = [](int costs) {
      return strprintf(R"("employments": {"employer": "A", "pay": 20000, "tax_deducted": 1486},
          "uk_properties": {"address": "1 Mill Lane", "rent": 13000,
          "expenses": {"kind": "residential_finance_costs", "amount": %d}})",
                       costs);
    };
    return two_years({year(interest), year(16000)});
  };
  YearsInPractice practice;
  practice.import(landlord(7000));
  for (const int tax_year : {2024, 2025}) practice.computation(tax_year, "final");
  practice.import(landlord(15000));
  const std::string changed = practice.computation(2024, "final");
  EXPECT_TRUE(has(changed, "Since 2025 was printed, its payments on account went from")) << changed;
  EXPECT_TRUE(has(changed, "Print 2025 again")) << changed;
  EXPECT_FALSE(has(changed, "its return stays")) << changed;
}

// A loss of 2023 is 5,000 more. It comes off 2024's profit at 20% and 9%, and leaves nothing for 2025.
TEST(YearBefore, MayChangeTheTaxOfALaterPrint) {
  YearsInPractice practice;
  const auto with_loss = [](int loss) {
    return strprintf(R"({"client": {"reference": "Y1", "surname": "Ames", "trades": {"name": "T", "accounts": [
        {"from": "2022-04-06", "until": "2023-04-05", "profit": %d},
        {"from": "2023-04-06", "until": "2024-04-05", "profit": 41000},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 41000}]}}, "years": {"2023": {}, "2024": {}, "2025": {}}})",
                     -loss);
  };
  practice.import(with_loss(20000));
  for (const int tax_year : {2023, 2024, 2025}) practice.computation(tax_year, "final");
  practice.import(with_loss(25000));
  const std::string changed = practice.computation(2023, "final");
  EXPECT_TRUE(has(changed, "Since 2024 was printed, its tax fell by £1450.00. Say \"amends_return\" there")) << changed;
  EXPECT_FALSE(has(changed, "Since 2025")) << changed;
  const std::string then = practice.computation(2024, "final");
  EXPECT_TRUE(has(then, "The tax of 2024 fell by £1450.00 since its last interim or final print. Say")) << then;
  EXPECT_TRUE(has(then, "Since 2025 was printed")) << then;
  EXPECT_FALSE(has(practice.computation(2024, "interim"), "The tax of 2024"));
}

TEST(YearBefore, LeavesAPrintAloneThatTellsWhetherItIsAmended) {
  const auto with_loss = [](int loss, const char* words) {
    return two_years({strprintf(R"("trades": {"name": "T", "loss_brought_forward": %d})", loss), words,
                      R"(, "trades": {"name": "T", "accounts": [
        {"from": "2023-04-06", "until": "2024-04-05", "profit": 1000},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 41000}]})"});
  };
  for (const char* words : {"", R"("amends_return": false)", R"("amends_return": true)"}) {
    YearsInPractice practice;
    practice.import(with_loss(1000, words));
    practice.computation(2025, "final");
    practice.import(with_loss(6000, words));
    practice.computation(2024, "final");
    EXPECT_EQ(has(practice.computation(2025, "interim"), "The tax of 2025 fell"), words[0] == '\0') << words;
  }
}

TEST(YearBefore, PaymentsOnAccountMayBeUnpaidOrUnknown) {
  const auto payments = [](const char* paid) {
    return strprintf(R"(, "payments_on_account": {"january": 2000, "july": 2000%s})", paid);
  };
  const std::string trade = R"(, "trades": {"name": "Ames", "started": "%s", "accounts": {"from": "2024-04-06",
      "until": "2025-04-05", "profit": 40000}})";
  const struct {
    std::string words, of_client, warning;
  } cases[] = {
      // The tax is 500.
      {pension_of(15070) + payments(R"(, "january_paid": 0, "july_paid": 0)"), "", "So £500.00 is to pay for the year"},
      {pension_of(15070) + payments(R"(, "january_paid": 2000, "july_paid": 500)"), "", "£2000.00 is to get back"},
      {pension_of(15070) + payments(""), "", "The refund is right only if"},
      // The tax is 2,000, and 1,000 are on account of the next year.
      {pension_of(22570) + payments(R"(, "january_paid": 1400)"), "",
       "So £600.00 is to pay for the year, and £1600.00 in all by 31 January 2026."},
      {pension_of(22570) + payments(R"(, "january_paid": 2000, "july_paid": 200)"), "",
       "So £200.00 is to get back for the year, but £800.00 is to pay in all by 31 January 2026."},
      {pension_of(22570) + payments(""), "", "If not, £2000.00 is to pay for the year, and £3000.00 in all by"},
      {pension_of(15070) + payments(R"(, "january_paid": 2000, "july_paid": 2000)"), "", ""},
      {pension_of(32570) + payments(""), "", ""},
      {pension_of(31570) + payments(""), "", ""},  // 200 less, and 1,900 on account of the next year
      {pension_of(32570), "", "No payments on account of 2025 are known"},
      {pension_of(32570) + R"(, "payments_on_account": 0)", "", ""},
      {pension_of(15070), "", ""},
      {"", strprintf(trade.c_str(), "2020-04-06"), "No payments on account of 2025 are known"},
      {"", strprintf(trade.c_str(), "2024-04-06"), ""},
      {R"("uk_properties": {"address": "1 Mill Lane", "rent": 9000})", strprintf(trade.c_str(), "2024-04-06"),
       "No payments on account of 2025 are known"},
  };
  for (const auto& [words, of_client, warning] : cases) {
    YearsInPractice practice;
    practice.import(R"({"client": {"reference": "Y1", "surname": "Years", "date_of_birth": "1970-01-01")" + of_client +
                    R"(}, "years": {"2025": {)" + words + "}}}");
    const std::string warned = practice.computation(2025);
    EXPECT_TRUE(warning.empty() ? warned.empty() : has(warned, warning)) << words << '\n' << warned;
  }
}

}  // namespace
}  // namespace quay
