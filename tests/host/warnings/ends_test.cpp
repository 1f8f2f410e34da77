#include <gtest/gtest.h>

#include <string>
#include <tuple>
#include <vector>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

// A warning names the word that ends it, and ends with it. Each row has a text of the warning, what brings it, and the
// same with that word. Add yours at the end of its kind.

namespace quay {
namespace {

// Client files in the order of their import. Between them a year may stand, "2024": the final print of client A's.
using Steps = std::vector<std::string>;

struct EndingWarning {
  const char* warning;
  Steps brings, ends;
};

std::string year(int tax_year, const std::string& words) {
  return strprintf(R"("%d": {%s})", tax_year, words.c_str());
}

std::string client(const std::string& years, const std::string& of_client = "", const char* reference = "A") {
  return strprintf(R"({"client": {"reference": "%s", "surname": "Ames"%s}, "years": {%s}})", reference,
                   of_client.c_str(), years.c_str());
}

// What the last import tells, and the computation of each client's last year.
std::string told_after(const Steps& steps) {
  ProgramInPractice program;
  const auto compute = [&](const std::string& reference, const std::string& tax_year, const char* status) {
    const auto answer =
        program.run({"report", "tax-computation", "--client", reference, "--year", tax_year, "--status", status});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return answer.messages;
  };
  std::string told;
  for (const std::string& step : steps) {
    if (!step.starts_with("{")) {
      compute("A", step, "final");
      continue;
    }
    const auto imported = program.import({step});
    EXPECT_TRUE(imported.is_done) << step << imported.messages;
    told = imported.messages;
  }
  for (const std::string& line : split(program.run({"clients"}).printed, '\n')) {
    if (!line.empty()) told += compute(line.substr(0, line.find(' ')), line.substr(line.size() - 4), "draft");
  }
  return CollapseSpaces(replace_all(told, "\n", " "));
}

void expect_to_end(const std::vector<EndingWarning>& rows) {
  for (const auto& [warning, brings, ends] : rows) {
    const std::string told = told_after(brings), told_in_the_end = told_after(ends);
    EXPECT_NE(told.find(warning), std::string::npos) << brings.back() << '\n' << told;
    EXPECT_EQ(told_in_the_end.find(warning), std::string::npos) << ends.back() << '\n' << told_in_the_end;
  }
}

TEST(WarningsEnd, OfTrades) {
  const auto accounts = [](int tax_year, const std::string& words, const std::string& of_trade = "") {
    return Steps{client(
        year(tax_year, ""),
        strprintf(
            R"(, "trades": {"name": "T"%s, "accounts": {"from": "%d-04-06", "until": "%d-04-05", "turnover": 42000,
            %s}})",
            of_trade.c_str(), tax_year - 1, tax_year, words.c_str()))};
  };
  const auto allowances = [&](int tax_year, const char* kind, const char* more = "") {
    return accounts(tax_year,
                    strprintf(R"("capital_allowances": 900, "capital_allowances_on": {"%s": 900}%s)", kind, more));
  };
  const char *const cash = R"(, "cash_basis": true)", *const traditional = R"(, "cash_basis": false)";
  const std::string costs = R"("expenses": {"other": 38000})", few_costs = R"("expenses": {"office": 500})";
  const char* const only_cars = "are only for cars on the cash basis";
  // The pool of the year before.
  const auto after_traditional = [&](const char* words) {
    Steps steps = accounts(2025, words);
    steps.front() = replace_all(steps.front(), R"("accounts": {)", R"("accounts": [{"from": "2023-04-06",
        "until": "2024-04-05", "turnover": 42000, "capital_allowances": 1098}, {)");
    steps.front() = replace_all(steps.front(), "}}}, ", "}]}}, ");
    return steps;
  };
  const auto without_allowances = [](const Steps& steps) {
    return Steps{replace_all(steps.front(), R"(, "capital_allowances": 1098)", "")};
  };
  const auto with_profit = [&](const char* words) {
    Steps steps = accounts(2025, words);
    steps.front() = replace_all(steps.front(), R"("turnover": 42000,)", "");
    return steps;
  };
  const char* const pool = "the whole pool of capital allowances brought forward";
  const auto builder = [&](const char* words, const char* claims = "") {
    return Steps{replace_all(accounts(2025, words).front(), R"("2025": {)",
                             strprintf(R"("2025": {"trades": {"name": "T"%s})", claims))};
  };
  const char* const off_the_profit = "come off the profit, not off the tax";
  const char* const deductions = R"("deductions": 8400)";
  expect_to_end({
      {pool, after_traditional(R"("capital_allowances": 900)"),
       after_traditional(R"("expenses": {"other": 5002}, "cash_basis": true)")},
      {pool, after_traditional(R"("expenses": {"office": 5002})"), after_traditional(R"("cash_basis": false)")},
      {pool, without_allowances(after_traditional(R"("expenses": {"office": 5002})")),
       without_allowances(after_traditional(R"("cash_basis": true)"))},
      {only_cars, accounts(2025, R"("capital_allowances": 900)"), accounts(2025, R"("expenses": {"other": 900})")},
      {only_cars, allowances(2026, "annual_investment", cash), allowances(2026, "annual_investment", traditional)},
      {only_cars, allowances(2020, "annual_investment", cash), allowances(2020, "other", cash)},
      {only_cars, accounts(2025, R"("capital_allowances": 900)"), allowances(2025, "zero_emission_cars")},
      {only_cars, allowances(2025, "main_rate"), allowances(2025, "main_rate", cash)},
      {only_cars, accounts(2025, R"("capital_allowances": 3900)"),
       allowances(2025, "main_rate", R"(, "expenses": {"other": 3000}, "cash_basis": true)")},
      {"and deduct from the \"profit\", in place of", with_profit(R"("profit": 9000, "capital_allowances": 900)"),
       with_profit(R"("profit": 8100, "cash_basis": true)")},
      {off_the_profit, builder(deductions), builder(deductions, R"(, "subcontractor_tax": 0)")},
      {off_the_profit, builder(deductions), builder(R"("deductions": 0)", R"(, "subcontractor_tax": 8400)")},
      {off_the_profit, builder(R"("deductions": 1260)"), builder(R"("deductions": 1259)")},
      {off_the_profit, builder(R"("deductions": 12600)"), builder(R"("deductions": 12601)")},
      {off_the_profit, accounts(2012, deductions), after_traditional(deductions)},
      {"look like traditional accounts", accounts(2025, R"("expenses": {"bad_debts": 900})"),
       accounts(2025, R"("expenses": {"bad_debts": 900}, "cash_basis": false)")},
      {"other expenses is quite large", accounts(2025, costs),
       accounts(2025, costs + R"(, "other_expenses_checked": true)")},
      {"other expenses is quite large", accounts(2012, costs),
       accounts(2012, costs, R"(, "business": {"foster_carer": true})")},
      {"trading expenses of less than £1,000", accounts(2025, few_costs),
       accounts(2025, few_costs + R"(, "trading_allowance": 0)")},
      {"trading expenses of less than £1,000", accounts(2018, few_costs),
       accounts(2018, R"("trading_allowance": 1000)")},
  });
}

TEST(WarningsEnd, OfPensions) {
  const auto retired = [](int tax_year, const char* words) {
    return Steps{client(year(tax_year, words), R"(, "date_of_birth": "1930-01-01")")};
  };
  const auto saver = [](int tax_year, const char* words) {
    return Steps{client(year(tax_year, std::string(R"("employments": {"employer": "B", "pay": 150000},
        "personal_pensions": {"paid": 64000})") +
                                           words))};
  };
  const auto nurse = [](int tax_year, const char* words, const char* job = R"({"employer": "B", "pay": 60000})") {
    return Steps{
        client(year(tax_year, strprintf(R"("employments": %s, "employers_scheme": {"paid": 6000%s})", job, words)))};
  };
  const auto charge = [](const char* kind, const char* reference) {
    return Steps{client(year(2026, strprintf(R"("pension_scheme_charges": {"charges": {"kind": "%s", "amount": 9000,
        "tax_paid": 500}%s})",
                                             kind, reference)))};
  };
  const auto excess = [](const char* words) {
    return Steps{client(year(2025, strprintf(R"("pension_charges": {"annual_allowance_excess": 9000%s})", words)))};
  };
  const Steps unnamed = charge("annual_allowance_excess", "");
  const char *const scheme = "Enter that as \"scheme_reference\"", *const reference = R"(, "scheme_reference": "1")";
  const char* const taken_by_payroll = "off the P60's pay already. Say \"deducted_from_pay\"";
  expect_to_end({
      {taken_by_payroll, nurse(2025, ""), nurse(2025, R"(, "deducted_from_pay": false)")},
      {taken_by_payroll, nurse(1998, ""), nurse(1998, "", "[]")},
      {scheme, excess(R"(, "paid_by_scheme": 500)"), excess(R"(, "paid_by_scheme": 500, "scheme_reference": "1")")},
      {scheme, excess(R"(, "paid_by_scheme": 500)"), excess("")},
      {scheme, unnamed, charge("annual_allowance_excess", reference)},
      {scheme, charge("transferred_abroad", ""), charge("unauthorised_payment", "")},
      {"leaves out what the practice had of 2026",
       {unnamed[0], charge("transferred_abroad", reference)[0]},
       {unnamed[0], charge("annual_allowance_excess", reference)[0]}},
      {"no state pension has been entered", retired(2025, ""), retired(2025, R"("state_pension": 0)")},
      {"no state pension has been entered", retired(2005, ""), retired(2005, R"("state_pension": [])")},
      {"above the annual allowance", saver(2025, ""),
       saver(2025, R"(, "pension_charges": {"annual_allowance_excess": 0})")},
      {"above the annual allowance", saver(2026, ""),
       saver(2026, R"(, "pension_scheme_charges": {"charges": {"kind": "annual_allowance_excess", "amount": 0}})")},
  });
}

TEST(WarningsEnd, OfPropertyAndGains) {
  const auto home = [](int tax_year, const char* words, const char* more = R"("residence": {"uk_resident": false})",
                       const char* kind = "residential_property") {
    return Steps{client(year(tax_year, strprintf(R"("disposals": {"asset": "B", "kind": "%s", "date": "%d-08-01",
        "proceeds": 300000, "cost": 200000%s}, %s)",
                                                 kind, tax_year - 1, words, more)))};
  };
  const auto letting = [](int tax_year, const char* words, const char* more_expenses = "") {
    return Steps{client(year(tax_year, strprintf(R"("uk_properties": {"address": "B", "rent": 9000%s,
        "expenses": [{"kind": "finance_costs", "amount": 500}%s]})",
                                                 words, more_expenses)))};
  };
  const auto gift = [](const char* words, const char* kind = "unlisted_shares", int tax_year = 2025) {
    return Steps{client(year(tax_year, strprintf(R"("disposals": {"asset": "B", "kind": "%s", "date": "%d-08-01",
        "cost": 9000, %s})",
                                                 kind, tax_year - 1, words)))};
  };
  const auto allowance = [](const std::string& expenses, int claimed = 1000) {
    return Steps{client(year(2025, strprintf(R"("uk_properties": {"address": "B", "rent": 9000%s},
        "uk_property_claims": {"property_allowance": %d})",
                                             expenses.c_str(), claimed)))};
  };
  const auto costs = [](const char* kind, int amount, int repairs = 0) {
    return strprintf(R"(, "expenses": [{"kind": "repairs", "amount": %d}, {"kind": "%s", "amount": %d}])", repairs,
                     kind, amount);
  };
  const auto room = [&](int tax_year, const std::string& expenses, const char* kind = "rent_a_room") {
    return Steps{client(year(tax_year, strprintf(R"("uk_properties": {"address": "B", "kind": "%s", "rent": 8900%s})",
                                                 kind, expenses.c_str())))};
  };
  const char *const room_costs_more = "They save more at every rate of tax: say the kind \"letting\"",
                    *const room_costs_less = "It saves more: take them out";
  const auto villa = [](const char* kind) {
    return Steps{client(year(2026, strprintf(R"("foreign_properties": {"address": "B", "country": "France",
        "rent": 9000, "expenses": {"kind": "%s", "amount": 500}})",
                                             kind)))};
  };
  const auto sold_after_loss_on_shares = [](int tax_year, const char* words) {
    return Steps{client(strprintf(R"("%d": {"disposals": {"asset": "A", "kind": "listed_shares", "date": "%d-06-01",
        "gain": -30000}}, "%d": {"disposals": {"asset": "B", "kind": "residential_property", "date": "%d-06-01",
        "gain": 40000}, "residence": {"uk_resident": false}%s})",
                                  tax_year - 1, tax_year - 2, tax_year, tax_year - 1, words))};
  };
  const auto sold = [&](int tax_year, const char* words, const char* more_lettings = "") {
    const std::string lettings =
        strprintf(R"("uk_properties": [{"address": "B, Leeds", "rent": 9000%s}%s])", words, more_lettings);
    return home(tax_year, "", lettings.c_str());
  };
  const auto agent = [&](int tax_year, const char* words) {
    return Steps{client(year(tax_year, strprintf(R"("uk_properties": {"address": "B", "rent": 9000,
        "tax_deducted": 900}%s)",
                                                 words)))};
  };
  const char *const ceased = "Say \"income_ceased\"", *const taken_off_rent = "An agent's fees are \"expenses\"";
  const char* const none_on_land = R"(, "capital_gains": {"losses_brought_forward": 0})";
  const char* const left = R"("residence": {"split_year": true, "split_year_date": "2024-09-01"})";
  const char* const left_and_taxed = R"("residence": {"split_year": true, "split_year_date": "2024-09-01"},
      "capital_gains": {"all_chargeable": true})";
  const char *const abroad = "every disposal is taxed", *const own = R"("residence": {})";
  const auto security = [](const char* asset, const char* words = "") {
    return Steps{client(year(2025, strprintf(R"("disposals": {"asset": "%s", "kind": "listed_shares",
        "date": "2024-08-01", "gain": 9000%s})",
                                             asset, words)))};
  };
  const auto business = [](int tax_year, const char* kind, const char* words, const char* asset = "Salon") {
    return Steps{client(year(tax_year - 3, R"("employments": {"employer": "Marsh Ltd", "pay": 0, "director": true})") +
                            ", " +
                            year(tax_year, strprintf(R"("disposals": {"asset": "%s", "kind": "%s",
        "date": "%d-08-01", "gain": 90000%s})",
                                                     asset, kind, tax_year - 1, words)),
                        strprintf(R"(, "trades": {"name": "T", "ended": "%d-04-06", "accounts": {"from": "%d-04-06",
        "until": "%d-04-06", "profit": 9000}})",
                                  tax_year - 4, tax_year - 5, tax_year - 4))};
  };
  const char *const claim = "of the client's own trade", *const none = R"(, "claim": "none")",
                    *const shares = "unlisted_shares", *const of_marsh = "90 shares (Marsh Limited)";
  const auto tools = [](int count, const char* words) {
    std::string sales;
    for (int i = 1; i <= count; ++i) {
      sales += strprintf(R"({"asset": "Tool %d", "kind": "other", "date": "2024-08-01", "gain": 9000%s}%s)", i,
                         i == count ? words : "", i == count ? "" : ", ");
    }
    return Steps{client(year(2025, "\"disposals\": [" + sales + "]"), R"(, "trades": {"name": "T",
        "ended": "2024-04-30", "accounts": {"from": "2024-04-06", "until": "2024-04-30", "profit": 900}})")};
  };
  const char* const old_price = "is taxed only on what it gained since 5 April";
  expect_to_end({
      {claim, business(2025, "other", ""), business(2025, "other", none)},
      {claim, business(2009, "land", ""), business(2009, "land", R"(, "claim": "business_asset_disposal")")},
      {claim, business(2025, "other", ""), business(2025, shares, "")},
      {claim, business(2025, shares, "", of_marsh), business(2025, shares, none, of_marsh)},
      {claim, business(2025, shares, "", of_marsh), business(2025, shares, "", "Marshall Limited")},
      {claim, business(2025, shares, "", of_marsh), business(2025, "residential_property", "", "9 Marsh Road")},
      {"Tool 1 and other sales lack \"claim\"", tools(4, ""), tools(4, none)},
      {"Tool 1 and other sales", tools(5, R"(, "claim": "business_asset_disposal")"), tools(3, "")},
      {"Tool 2: if it was", tools(3, ""), tools(4, "")},
      {old_price, home(2016, ""), home(2016, R"(, "estimated": false)")},
      {old_price, home(2025, R"(, "acquired": "2015-04-05")"), home(2025, R"(, "acquired": "2015-04-06")")},
      {old_price, home(2020, "", R"("residence": {"uk_resident": false})", "land"),
       home(2019, "", R"("residence": {"uk_resident": false})", "land")},
      {"the client's only home throughout", home(2025, "", own), home(2025, R"(, "tax_paid": 0)", own)},
      {"the client's only home throughout", home(2025, "", own),
       home(2025, R"(, "reliefs": {"kind": "private_residence", "amount": 9000})", own)},
      {"gilts and VCT shares", security("Treasury 4.25% 2027"), security("Treasury 4.25% 2027", R"(, "reliefs": [])")},
      {"gilts and VCT shares", security("Hill VCT plc"), security("Treasury Wine Estates")},
      {"a dividend of a VCT",
       {client(year(2025, R"("uk_dividends": {"payer": "Hill VCT plc", "amount": 900})"))},
       {client(year(2025, R"("uk_dividends": {"amount": 900})"))}},
      {ceased, sold(2025, ""), sold(2025, R"(, "income_ceased": true)")},
      {ceased, sold(2008, ""), sold(2008, R"(, "income_ceased": false)")},
      {ceased, sold(2025, "", R"(, {"address": "C", "income_ceased": true})"), sold(2025, "", R"(, {"address": "C"})")},
      {taken_off_rent, agent(2025, ""), agent(2025, R"(, "residence": {"uk_resident": false})")},
      {taken_off_rent, agent(1998, ""), agent(1998, R"(, "residence": {"uk_resident": true})")},
      {taken_off_rent, agent(2025, ""), agent(2025, R"(, "residence": {"split_year": true})")},
      {abroad, home(2025, R"(, "tax_paid": 0)"), home(2025, R"(, "tax_paid": 17000)")},
      {abroad, home(2015, ""), home(2016, "")},
      {abroad, home(2019, "", R"("residence": {"uk_resident": false})", "land"),
       home(2020, "", R"("residence": {"uk_resident": false})", "land")},
      {abroad, home(2025, "", left, "listed_shares"), home(2025, "", left_and_taxed, "listed_shares")},
      {"can only use earlier losses on homes in", sold_after_loss_on_shares(2019, ""),
       sold_after_loss_on_shares(2019, none_on_land)},
      {"can only use earlier losses on homes and other land in", sold_after_loss_on_shares(2025, ""),
       sold_after_loss_on_shares(2025, none_on_land)},
      // A half of 100,000, less 40,000 or 20,000, at 24%.
      {"So too with the \"reliefs\"",
       home(2025, R"(, "share": 50, "tax_paid": 6480, "reliefs": {"kind": "private_residence", "amount": 40000})", own),
       home(2025, R"(, "share": 50, "tax_paid": 6480, "reliefs": {"kind": "private_residence", "amount": 20000})",
            own)},
      // The tax on a half of the gain.
      {"enter the client's \"share\" of it", home(2025, R"(, "tax_paid": 11280)", own),
       home(2025, R"(, "tax_paid": 11280, "share": 100)", own)},
      {"makes a loss of all that it cost", gift(R"("proceeds": 0)"), gift(R"("proceeds": 9000)")},
      {"makes a loss of all that it cost", gift(R"("proceeds": 0)"),
       gift(R"("proceeds": 0, "became_worthless": true)")},
      {"and nothing came in for it", gift(R"("proceeds": 0, "became_worthless": false)", "residential_property"),
       gift(R"("proceeds": 0.01)", "residential_property")},
      {"and nothing came in for it", gift(R"("proceeds": 0, "estimated": true)", "land", 2005),
       gift(R"("proceeds": 9000)", "land", 2005)},
      {"at every rate of tax. Take the allowance out", allowance(costs("repairs", 3000)),
       allowance(costs("repairs", 3000), 0)},
      {"at every rate of tax. Take the allowance out", allowance(costs("residential_finance_costs", 6000, 400)),
       allowance(costs("residential_finance_costs", 6000, 400), 0)},
      // 20% of 1,000, against 600 at the client's rate.
      {"less than 34% tax: then take the allowance out, else the \"expenses\"",
       allowance(costs("residential_finance_costs", 1000, 400)), allowance("")},
      {room_costs_more, room(2025, costs("repairs", 8000)), room(2025, costs("repairs", 8000), "letting")},
      {room_costs_more, room(2010, costs("residential_finance_costs", 4300)),
       room(2010, costs("residential_finance_costs", 4300), "letting")},
      {room_costs_less, room(2025, costs("repairs", 7000)), room(2025, "")},
      // 20% of 4,500, against 3,100 at the client's rate.
      {"less than 30% tax: then say the kind \"letting\" in place of \"rent_a_room\", else take them out",
       room(2025, costs("finance_costs", 4500, 4400)), room(2025, "")},
      {"For a home, say \"residential_finance_costs\"", villa("finance_costs"), villa("residential_finance_costs")},
      {"for a holiday letting, \"kind\"", letting(2025, ""), letting(2025, R"(, "kind": "holiday_letting")")},
      {"For a shop, add", letting(2026, ""),
       letting(2026, "", R"(, {"kind": "residential_finance_costs", "amount": 0})")},
  });
}

// 5% of the premiums in the first year, for which the insurer may name no gain.
TEST(WarningsEnd, OfWithdrawalsFromALifePolicy) {
  const auto bond = [](const char* more) {
    return Steps{client(year(2025, strprintf(R"("life_policies": {"company": "Quay Life", "taken_out": "2024-06-01",
        "premiums": 100000, "tax_treated_as_paid": true, "withdrawals": {"date": "2025-01-10", "amount": 5000}%s})",
                                             more)))};
  };
  const char *const certificate = "in the tax year of the event that it names", *const none = "leave the policy out.";
  expect_to_end({
      {certificate, bond(""), {client(year(2025, ""))}},
      {none, bond(""), bond(R"(, "ended": "2025-03-01", "proceeds": 110000)")},
  });
}

// Of 1,000 the payer took 200.
TEST(WarningsEnd, OfSavingsAfterTax) {
  const auto income = [](int tax_year, const char* list, const char* name, const char* word, int amount,
                         int tax = 200) {
    return Steps{client(year(
        tax_year, strprintf(R"("%s": {"%s": "B", "%s": %d, "tax_deducted": %d})", list, name, word, amount, tax)))};
  };
  std::vector<EndingWarning> rows;
  for (const auto& [tax_year, list, name, word] : {std::tuple(2025, "private_loan_interest", "borrower", "gross"),
                                                   {2003, "unit_trust_interest", "payer", "gross"},
                                                   {2026, "purchased_annuities", "payer", "gross"},
                                                   {2012, "gilt_interest", "security", "gross"},
                                                   {2018, "securities_interest", "security", "gross"},
                                                   {2025, "other_income", "source", "amount"}}) {
    rows.push_back({"Enter that before tax, £1000.00", income(tax_year, list, name, word, 800),
                    income(tax_year, list, name, word, 1000)});
  }
  // Property income of investment trusts bears the basic rate, which was higher then.
  rows.push_back({"Enter that before tax, £1000.00", income(2008, "other_income", "source", "amount", 780, 220),
                  income(2008, "other_income", "source", "amount", 1000, 220)});
  expect_to_end(rows);
}

TEST(WarningsEnd, OfResidenceAndForeignTax) {
  const auto living_in = [](const char* postcode, const char* words) {
    return Steps{
        client(year(2025, words), strprintf(R"(, "address": {"line_1": "1 Quay", "postcode": "%s"})", postcode))};
  };
  const auto taxed_abroad = [](const char* list, int tax) {
    return Steps{client(year(2025, strprintf(R"("%s": {"payer": "B", "country": "USA", "gross": 910,
        "foreign_tax": %d, "claims_foreign_tax_relief": true})",
                                             list, tax)))};
  };
  const auto non_resident = [](const char* words) {
    return Steps{client(year(2025, strprintf(R"("residence": {"uk_resident": false%s})", words)))};
  };
  const char* const treaty = "most treaties leave a non-resident's pension untaxed here";
  expect_to_end({
      {"\"other\" if they are right", living_in("TD15 1AA", ""),
       living_in("TD15 1AA", R"("taxpayer_status": "other")")},
      {"\"other\" if that is right", living_in("LL11 1AA", ""), living_in("LL11 1AA", R"("taxpayer_status": "other")")},
      {"more than 15% of the income", taxed_abroad("foreign_dividends", 138), taxed_abroad("foreign_dividends", 137)},
      {"more than 15% of the income", taxed_abroad("foreign_interest", 138), taxed_abroad("foreign_interest", 137)},
      {"without the personal allowance", non_resident(""), non_resident(R"(, "claims_personal_allowance": false)")},
      {treaty, non_resident(R"(}, "state_pension": {"amount": 9000)"),
       non_resident(R"(, "tax_relieved_by_treaty": 0}, "state_pension": {"amount": 9000)")},
      {treaty, non_resident(R"(}, "pensions": {"payer": "B", "gross": 9000)"),
       non_resident(R"(}, "pensions": {"payer": "B", "gross": 0)")},
  });
}

TEST(WarningsEnd, OfCouples) {
  const auto couple = [](const std::string& years_of_a, const std::string& years_of_b) {
    return Steps{client("", "", "B"), client(years_of_a, R"(, "marriage": {"spouse": "B", "date": "2010-01-01"})"),
                 client(years_of_b, "", "B")};
  };
  const auto job = [](int pay, const std::string& more) {
    return strprintf(R"("employments": {"employer": "B", "pay": %d}%s)", pay, more.c_str());
  };
  const std::string none = R"(, "marriage_allowance": "none")", received = R"(, "marriage_allowance": "received")",
                    given = R"(, "marriage_allowance": "given")";
  // B gives the allowance, until A pays more than the basic rate.
  const auto outgrown = [&](const std::string& of_a, const std::string& of_b, int pay_of_a = 60000) {
    return couple(year(2024, job(30000, received)) + ", " + year(2025, job(pay_of_a, of_a)),
                  year(2024, job(9000, given)) + ", " + year(2025, job(9000, of_b)));
  };
  const char *const barred_for_a = "Client is paying tax above the basic rate",
                    *const barred_for_b = "the spouse can't receive it",
                    *const untold = "2024 has \"marriage_allowance\"";
  const auto once_worth_it = [&](int pay_of_a) {
    return couple(year(2024, job(30000, received)) + ", " + year(2025, job(pay_of_a, "")),
                  year(2024, job(9000, given)) + ", " + year(2025, job(12000, "")));
  };
  // Last year's "none" doesn't take a new claim away unseen.
  const auto claimed_anew = [&](const std::string& of_a) {
    return couple(year(2024, job(30000, none)) + ", " + year(2025, job(30000, of_a)),
                  year(2024, job(9000, "")) + ", " + year(2025, job(9000, given)));
  };
  const auto lane = [](int share) {
    return strprintf(R"("uk_properties": {"address": "7 Mill Lane", "rent": 9000, "share": %d})", share);
  };
  const auto account = [](int interest, const char* share) {
    return strprintf(R"(, "uk_interest": {"payer": "Quay Bank", "gross": %d%s})", interest, share);
  };
  const auto bond = [](const char* share) {
    return strprintf(R"("life_policy_gains": {"company": "Quay Life", "gain": 20000, "years": 4,
        "tax_treated_as_paid": true%s})",
                     share);
  };
  const auto half_of_account = [&](int interest, int pay_of_b, const std::string& of_b) {
    return couple(year(2025, job(20000, account(interest, R"(, "share": 50)"))), year(2025, job(pay_of_b, of_b)));
  };
  const auto beside_own = [](const char* more) {
    return strprintf(R"(, "uk_interest": [{"payer": "Quay Bank 123", "gross": 6000}%s])", more);
  };
  const auto half_of_800_in_2022 = [&](int pay_of_b) {
    return couple(year(2022, job(20000, account(800, R"(, "share": 50)"))), year(2022, job(pay_of_b, "")));
  };
  const char *const no_account = "doesn't have that account", *const scottish = R"(, "taxpayer_status": "scottish")";
  const auto old_couple = [](const char* sex) {
    return Steps{
        client(year(2025, R"("state_pension": {"amount": 20000})"), strprintf(R"(, "date_of_birth": "1934-01-01"%s,
        "marriage": {"spouse_surname": "Ames", "date": "1960-01-01"})",
                                                                              sex))};
  };
  // The file of B is the older one, and that of A tells of the marriage.
  const auto told_before_marriage = [&](const std::string& of_b) {
    return Steps{client(year(2025, job(9000, of_b)), "", "B"),
                 client(year(2025, job(60000, received)), R"(, "marriage": {"spouse": "B", "date": "2010-01-01"})")};
  };
  const auto once_divorced = [](const char* now) {
    const auto married = [](const char* end) {
      return client(year(2025, ""), strprintf(R"(, "marriage": {"spouse_surname": "B", "date": "2010-01-01"%s})", end));
    };
    return Steps{married(R"(, "divorced": "2023-05-01")"), married(now)};
  };
  expect_to_end({
      {"no longer counts: \"divorced\": \"2023-05-01\"", once_divorced(""),
       once_divorced(R"(, "divorced": "2023-05-01")")},
      {"that of the husband", old_couple(""), old_couple(R"(, "sex": "male")")},
      {barred_for_a, told_before_marriage(""), told_before_marriage(none)},
      {barred_for_a, outgrown(received, given), outgrown(none, given)},
      {barred_for_a, outgrown(received, given), outgrown(received, none)},
      {barred_for_b, outgrown(received, given), outgrown(none, given)},
      {barred_for_b, outgrown(received, given), outgrown(received, none)},
      {untold, outgrown("", "", 30000), outgrown(none, "", 30000)},
      {untold, outgrown("", "", 30000), outgrown("", none, 30000)},
      {untold, outgrown("", "", 30000), outgrown("", "")},
      {"no marriage allowance passes in 2025", claimed_anew(none), claimed_anew("")},
      {"The other way round the couple would pay", couple(year(2025, job(30000, given)), year(2025, job(5000, ""))),
       couple(year(2025, job(30000, received)), year(2025, job(5000, "")))},
      {"costs this couple £245 more", couple(year(2025, job(13105, given)), year(2025, job(12605, ""))),
       couple(year(2025, job(13105, none)), year(2025, job(12605, none)))},
      // It would save A 146 and cost B 138, or save 126.
      {untold, once_worth_it(13300), once_worth_it(13200)},
      {"doesn't have that letting", couple(year(2025, lane(50)), year(2025, "")),
       couple(year(2025, lane(50)), year(2025, lane(0)))},
      {no_account, half_of_account(9000, 60000, ""), half_of_account(9000, 60000, account(9000, R"(, "share": 0)"))},
      {no_account, half_of_account(9000, 60000, ""), half_of_account(9000, 60000, account(4500, ""))},
      {no_account, half_of_account(1002, 60000, ""), half_of_account(1000, 60000, "")},
      {no_account, half_of_account(2002, 30000, ""), half_of_account(2000, 30000, "")},
      {no_account, half_of_account(20002, 8570, ""), half_of_account(20000, 8570, "")},
      // The interest itself reaches above the basic rate limit.
      {no_account, half_of_account(1002, 49970, ""), half_of_account(1000, 49970, "")},
      {no_account, half_of_account(2002, 46000, scottish), half_of_account(2000, 46000, scottish)},
      // The additional rate began at 150,000, and interest took away personal allowance from 100,000 on.
      {no_account, half_of_800_in_2022(100500), half_of_800_in_2022(130000)},
      {no_account, half_of_800_in_2022(99700), half_of_800_in_2022(99600)},
      {no_account, half_of_800_in_2022(149700), half_of_800_in_2022(149600)},
      // An own account at the same bank can hold the rest only when it is large enough.
      {no_account, half_of_account(9000, 60000, account(100, "")), half_of_account(9000, 60000, account(4600, ""))},
      {no_account, half_of_account(9000, 60000, beside_own("")),
       half_of_account(9000, 60000, beside_own(R"(, {"payer": "Quay Bank", "gross": 9000, "share": 50})"))},
      {"more than 100% of it", couple(year(2025, bond("")), year(2025, bond(""))),
       couple(year(2025, bond(R"(, "share": 50)")), year(2025, bond(R"(, "share": 50)")))},
      {"more than 100% of it", couple(year(2025, bond("")), year(2025, bond(R"(, "share": 50)"))),
       couple(year(2025, bond(R"(, "policy": "1")")), year(2025, bond(R"(, "policy": "2")")))},
  });
}

// The next one counts from its registration.
TEST(WarningsEnd, OfCompanyVehicles) {
  const auto car = [](const char* until) {
    return Steps{client(year(2025, strprintf(R"("employments": {"employer": "B", "pay": 9000, "cars": [
        {"model": "Old", "registered": "2022-01-01", "fuel": "electric", "list_price": 30000%s},
        {"model": "Next", "registered": "2024-09-01", "fuel": "electric", "list_price": 30000}]})",
                                             until)))};
  };
  const auto van = [&](const char* until) {
    Steps steps = car(until);
    steps.front() = replace_all(replace_all(steps.front(), R"(, "list_price": 30000)", ""), "cars", "vans");
    return steps;
  };
  const char* const until = R"(, "until": "2024-08-31")";
  expect_to_end({
      {"The car Old still counts", car(""), car(until)},
      {"The van Old still counts", van(""), van(until)},
      {"is before this tax year", car(R"(, "until": "2024-04-05")"), car(until)},
      {"is before this tax year", van(R"(, "until": "2024-04-05")"), van(until)},
  });
}

TEST(WarningsEnd, OfLoans) {
  const auto of_employer = [](int at_start, int at_end, const char* words = "") {
    return Steps{client(year(2025, strprintf(R"("employments": {"employer": "B", "pay": 50000,
        "loans": {"balance_at_start": %d, "balance_at_end": %d%s}})",
                                             at_start, at_end, words)))};
  };
  const auto student = [](const char* loan, const char* of_old_job, int deducted = 780) {
    return year(2025, strprintf(R"(%s, "employments": [{"employer": "B", "pay": 9000%s},
        {"employer": "C", "pay": 27000, "student_loan_deducted": %d, "postgraduate_loan_deducted": %d}])",
                                loan, of_old_job, deducted, deducted));
  };
  const auto after_course = [&](const char* before, const char* now, int deducted = 780) {
    return Steps{client(year(2024, before) + ", " + student(now, "", deducted))};
  };
  const char *const plan = R"("student_loan": "plan_2")", *const no_plan = R"("student_loan": "none")",
                    *const postgraduate = R"("postgraduate_loan": true)",
                    *const not_postgraduate = R"("postgraduate_loan": false)";
  const char *const taken = "employments 1: the payroll may have taken", *const copied =
                                                                             "Change it if the course ended";
  expect_to_end({
      {"that day as \"ended\"", of_employer(50000, 0), of_employer(50000, 50000, R"(, "ended": "2024-10-05")")},
      {"that day as \"ended\"", of_employer(0, 0), of_employer(50000, 50000, R"(, "ended": "2024-10-05")")},
      {"that day as \"started\"", of_employer(0, 50000), of_employer(50000, 50000, R"(, "started": "2024-10-06")")},
      {taken, {client(student(plan, ""))}, {client(student(plan, R"(, "student_loan_deducted": 0)"))}},
      {taken, {client(student(plan, ""))}, {client(student(plan, "", 0))}},
      {taken, {client(student(plan, ""))}, {client(student(no_plan, ""))}},
      {taken, {client(student(postgraduate, ""))}, {client(student(not_postgraduate, ""))}},
      {"this year has no \"student_loan\"", {client(student(postgraduate, ""))}, {client(student(no_plan, ""))}},
      {copied, after_course(no_plan, no_plan), after_course(no_plan, plan)},
      {copied, after_course(no_plan, no_plan), after_course(no_plan, no_plan, 0)},
      {copied, after_course(no_plan, no_plan), after_course(plan, no_plan)},
      {copied, after_course(not_postgraduate, not_postgraduate), after_course(not_postgraduate, postgraduate)},
  });
}

// 2024 asked for 2,000 each, which were paid, and after its amendment for 3,000.
TEST(WarningsEnd, OfPaymentsOnAccount) {
  const auto amended = [](const char* paid) {
    const auto pension = [](int amount) { return strprintf(R"("state_pension": {"amount": %d})", amount); };
    const std::string born = R"(, "date_of_birth": "1940-01-01")";
    return Steps{client(year(2024, pension(32570)), born), "2024",
                 client(year(2024, pension(42570) + R"(, "amends_return": true)") + ", " +
                            year(2025, pension(42570) + strprintf(R"(, "payments_on_account": {"january": 2000,
                                "july": 2000%s})",
                                                                  paid)),
                        born),
                 "2024"};
  };
  // This year asks for none, but 2024 did.
  const auto earns_less = [](int profit, const char* words = "") {
    return client(year(2024, "") + ", " + year(2025, words), strprintf(R"(, "trades": {"name": "T", "accounts": [
        {"from": "2023-04-06", "until": "2024-04-05", "profit": 48000},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": %d, "cash_basis": false}]})",
                                                                       profit));
  };
  const char *const off_the_bill = "so none come off what is due. Print 2024 as final",
                    *const off_nothing = "so they are missing from the refund. Print 2024 as final";
  expect_to_end({
      {"say so with \"january_paid\" and \"july_paid\"", amended(""),
       amended(R"(, "january_paid": 2000, "july_paid": 2000)")},
      {off_the_bill, {earns_less(16000)}, {earns_less(16000), "2024"}},
      {off_nothing, {earns_less(9000)}, {earns_less(9000), "2024"}},
      {off_nothing, {earns_less(9000)}, {earns_less(9000, R"("payments_on_account": 0)")}},
  });
}

TEST(WarningsEnd, OfWhatALatePaperLeavesOut) {
  const std::string letting = year(2025, R"("student_loan": "plan_1", "uk_properties": {"address": "B", "rent": 9000},
      "payments_on_account": 0)"),
                    dividends = R"("uk_dividends": {"payer": "B", "amount": 900})";
  const auto after_letting = [&](const std::string& years, const std::string& of_client = "") {
    return Steps{client(letting), client(years, of_client)};
  };
  const std::string claim_and_letting =
      year(2025, R"("reduced_payments_on_account": {"each": 0, "reason": "C"}, "student_loan": "plan_1",
      "uk_properties": {"address": "B", "rent": 9000})");
  const auto after_numbers = [](const char* of_client) {
    return Steps{client(year(2025, ""), R"(, "utr": "1234567895", "ni_number": "AB123456C")"),
                 client(year(2025, ""), of_client)};
  };
  const char *const words = "leaves out what the practice had of 2025",
                    *const numbers = "leaves out what the practice had of the client";
  const Steps emptied = after_letting(year(2025, ""));
  expect_to_end({
      {words, after_letting(year(2025, dividends)),
       after_letting(year(2025, dividends + R"(, "student_loan": "none", "uk_properties": [])"))},
      {words, emptied, {emptied[0], emptied[1], emptied[1]}},
      {words, after_letting(year(2025, dividends)), after_letting(year(2024, dividends))},
      {"\"reduced_payments_on_account\"",
       {client(claim_and_letting), client(year(2025, dividends))},
       {client(claim_and_letting), client(letting)}},
      {numbers, after_numbers(""), after_numbers(R"(, "utr": "", "ni_number": "")")},
  });
}

TEST(WarningsEnd, OfANumberOfTwoClients) {
  const std::string numbers = R"(, "utr": "1234567895", "ni_number": "AB123456C")",
                    letting = year(2025, R"("uk_properties": {"address": "B", "rent": 9000})");
  const auto beside = [&](const std::string& of_client, const std::string& years) {
    return Steps{client(letting, numbers, "B"), client(years, of_client)};
  };
  const char *const utr = "utr: is also that of the client B", *const ni_number =
                                                                   "ni_number: is also that of the client B";
  const Steps same = beside(numbers, letting);
  expect_to_end({
      {utr, beside(R"(, "utr": "12345 67895")", letting), beside(R"(, "utr": "1640917352")", letting)},
      {ni_number, beside(R"(, "ni_number": "AB 12 34 56 C")", letting),
       beside(R"(, "ni_number": "AE482640C")", letting)},
      {utr, same, beside(numbers, year(2025, ""))},
      {utr, same, {same[0], client(year(2025, ""), numbers, "B"), same[1]}},
      {utr, same, {same[0], client(letting, R"(, "utr": "1640917352", "ni_number": "AE482640C")", "B"), same[1]}},
  });
}

TEST(WarningsEnd, OfAWrongTaxReference) {
  const auto of_client = [](const char* utr) {
    return Steps{client(year(2025, ""), strprintf(R"(, "utr": "%s")", utr))};
  };
  const auto of_firm = [](const char* utr) {
    return Steps{client(year(2025, ""), strprintf(R"(, "partnerships": [{"name": "F", "started": "2025-04-06"},
        {"name": "T", "started": "2025-04-06", "firm": {"utr": "%s"}}])",
                                                  utr))};
  };
  expect_to_end({
      {"line 1, client, utr: 1234567890 can't be right", of_client("1234567890"), of_client("12345 67895")},
      {"client, partnerships 2, firm, utr: 1234567890 can't be right", of_firm("1234567890"), of_firm("1234567895")},
      {"can't be right", of_client("0234567895"), of_client("")},
  });
}

TEST(WarningsEnd, OfUnequalPaymentsOnAccount) {
  const auto payments = [](int tax_year, int july, const char* paid = "") {
    return Steps{
        client(year(tax_year, strprintf(R"("payments_on_account": {"january": 3000, "july": %d%s})", july, paid)))};
  };
  const char* const unequal = "HMRC asks for two that are the same";
  expect_to_end({
      {unequal, payments(2025, 0), payments(2025, 0, R"(, "january_paid": 3000, "july_paid": 0)")},
      {unequal, payments(1998, 2000), payments(1998, 3000)},
      {unequal, payments(2005, 2998), payments(2005, 2999)},
      {unequal, payments(1998, 0), payments(1997, 0)},
  });
}

// 2024 leaves 2,286 to pay, and asks for half of it twice.
TEST(WarningsEnd, OfACopiedYear) {
  const std::string letting = R"("uk_properties": {"address": "B", "rent": 24000})",
                    none = R"(, "payments_on_account": 0)",
                    claim = R"(, "reduced_payments_on_account": {"each": 0, "reason": "C"})";
  const auto copied = [&](const std::string& of_2024, const std::string& of_2025) {
    return Steps{client(year(2024, letting + none)), "2024",
                 client(year(2024, letting + none + of_2024) + ", " + year(2025, letting + of_2025))};
  };
  const auto draft = [&](const std::string& of_2025) {
    return Steps{client(year(2024, letting + none) + ", " + year(2025, letting + of_2025))};
  };
  const auto draft_of_2006 = [&](const std::string& payments) {
    return client(year(2005, letting + none) + ", " + year(2006, letting + payments));
  };
  const char *const asked = "a first payment on account of £0.00, but 2024 asks for £1143.00",
                    *const amends = "Say \"amends_return\"";
  const std::string wrong = R"(, "payments_on_account": {"january": 700, "july": 700})",
                    none_asked = R"(, "payments_on_account": {"january": 0, "july": 0, "january_paid": 0,
      "july_paid": 0})";
  expect_to_end({
      {asked, copied("", none), copied(claim, none)},
      {asked, copied("", none), copied("", "")},
      {asked, draft(none), draft(R"(, "payments_on_account": {"january": 1143, "july": 1143})")},
      {asked, draft(none), {draft(none)[0], draft("")[0], "2024"}},
      {asked, draft(none), {draft(none)[0], "2024", draft("")[0]}},
      {asked, {draft(none)[0], "2024"}, {draft(none_asked)[0], "2024"}},
      {asked, {draft(wrong)[0], draft(none)[0]}, {draft(wrong)[0], draft(none_asked)[0]}},
      {"asks for", {draft_of_2006(wrong)}, {draft_of_2006(wrong), draft_of_2006(""), "2005"}},
      {"asks for", {draft_of_2006(wrong)}, {draft_of_2006(wrong), "2005", draft_of_2006("")}},
      {asked, copied("", R"(, "payments_on_account": {"january": 0, "july": 0})"), copied("", "")},
      {amends, copied(claim, ""), copied(claim + R"(, "amends_return": false)", "")},
      {amends, copied(claim, ""), copied(claim + R"(, "amends_return": true)", "")},
  });
}

// 2024 asked for 1,143 each until its claim. Then 2025 was final already.
TEST(WarningsEnd, OfAPrintThatNoLongerHolds) {
  const std::string letting = R"("uk_properties": {"address": "B", "rent": 24000})",
                    claim = R"(, "reduced_payments_on_account": {"each": 500, "reason": "C"})";
  const auto after_claim = [&](const Steps& more) {
    Steps steps{client(year(2024, letting) + ", " + year(2025, letting)), "2024", "2025",
                client(year(2024, letting + claim)), "2024"};
    steps.insert(steps.end(), more.begin(), more.end());
    return steps;
  };
  const std::string paid = letting + R"(, "payments_on_account": {"january": 1143, "july": 1143, "january_paid": 1143,
      "july_paid": 1143})";
  const char* const printed = "Since 2025 was printed";
  expect_to_end({
      {printed, after_claim({}), after_claim({"2025"})},
      {printed, after_claim({}), after_claim({client(year(2025, paid))})},
  });
}

// A bank's new name, and the 0 that a warning asks for, stand on no page.
TEST(WarningsEnd, OfAFileThatChangesAPrintedYear) {
  const auto changed = [](int tax_year, const std::string& before, const std::string& now) {
    return Steps{client(year(tax_year, before)), std::to_string(tax_year), client(year(tax_year, now))};
  };
  const auto accounts = [](const std::string& words) {
    const std::string shop = R"(, "trades": {"name": "T", "accounts": {"from": "2024-04-06", "until": "2025-04-05",
        "turnover": 9000, "expenses": {"office": 500})";
    return Steps{client(year(2025, ""), shop + "}}"), "2025", client(year(2025, ""), shop + words + "}}")};
  };
  const std::string job = R"("employments": {"employer": "B", "pay": 60000, "lump_sum": {"redundancy": 40000)",
                    all = job + "}}", bank = R"("uk_interest": {"payer": "B", "gross": 900)",
                    rents = R"("uk_properties": {"address": "B", "rent": 9000})",
                    losses = R"(, "uk_property_claims": {"loss_brought_forward": 0})",
                    pension = R"({"payer": "B", "gross": 900})", ended = R"({"payer": "C", "gross": 0})";
  // The return counts a letting that has any expense.
  const auto second_letting = [&](const char* words) {
    return changed(
        2025, rents,
        R"("uk_properties": [{"address": "B", "rent": 9000}, {"address": "C", "rent": 0)" + std::string(words) + "}]");
  };
  // It asks whether all have ended.
  const auto more_lettings = [&](int tax_year, const char* end, const char* had, const char* has) {
    const std::string first = strprintf(R"("uk_properties": [{"address": "B", "rent": 9000, %s})", end);
    return changed(tax_year, first + had + "]", first + has + "]");
  };
  const char *const ceased = R"("income_ceased": true)", *const one = R"(, {"address": "C", "rent": 0})",
                    *const two = R"(, {"address": "C", "rent": 0}, {"address": "D"})";
  const auto new_business = [&](const char* list, const char* started, const char* until) {
    return Steps{client(year(2025, rents)), "2025",
                 client(year(2026, ""), strprintf(R"(, "%s": {"name": "T", "started": "%s", "ended": "%s",
                     "accounts": {"from": "%s", "until": "%s", "profit": 900}})",
                                                  list, started, until, started, until))};
  };
  const auto without_start = [&](const Steps& later) {
    Steps steps{client(year(2025, rents)), "2025", client(year(2026, ""), R"(, "trades": {"name": "T",
        "accounts": {"from": "2025-04-06", "until": "2026-04-05", "profit": 900}})")};
    steps.insert(steps.end(), later.begin(), later.end());
    return steps;
  };
  const auto pensions = [&](int tax_year) {
    return changed(tax_year, "\"pensions\": " + pension, "\"pensions\": [" + pension + ", " + ended + "]");
  };
  const Steps with_2024{client(year(2024, rents) + ", " + year(2025, rents)), "2025",
                        client(year(2024, rents) + ", " + year(2025, rents + losses))};
  const char* const changes = "This file changes it: if that is right, print its computation and its return again";
  expect_to_end({
      {changes, changed(2025, bank + "}", replace_all(bank, "900", "901") + "}"),
       changed(2025, bank + "}", replace_all(bank, "\"B\"", "\"C\"") + "}")},
      {changes, changed(2025, bank + "}", bank + R"(, "share": 0})"),
       changed(2025, bank + "}", bank + R"(}, "uk_dividends": {"payer": "D", "amount": 0})")},
      {changes, accounts(R"(, "cash_basis": false)"),
       accounts(R"(, "other_expenses_checked": true, "trading_allowance": 0)")},
      {changes, changed(2025, all, all + R"(, "residence": {"uk_resident": false})"),
       changed(2025, all, all + R"(, "residence": {"split_year": false}, "state_pension": 0, "student_loan": "none")")},
      {changes, changed(2025, all, job + R"(, "exemption": 0}})"),
       changed(2025, all, job + R"(}, "director": false})")},
      {changes, changed(2025, all, all + R"(, "marriage_allowance": "none")"),
       changed(2025, all, all + R"(, "pension_charges": {"annual_allowance_excess": 0})")},
      {changes, changed(2026, all, all + R"(, "pension_scheme_charges": {"scheme_reference": "A", "charges": []})"),
       changed(2026, all, all + R"(, "pension_scheme_charges": {"charges": {"kind": "annual_allowance_excess",
           "amount": 0}})")},
      {changes, changed(2025, all, all + R"(, "amends_return": true)"),
       changed(2025, all, all + R"(, "amends_return": false)")},
      {changes, with_2024, changed(2025, rents, rents + losses)},
      {changes, pensions(2007), pensions(2025)},
      {changes, second_letting(R"(, "expenses": {"kind": "repairs", "amount": 0})"), second_letting("")},
      {changes, more_lettings(2025, ceased, "", one), more_lettings(2025, ceased, one, two)},
      {changes, more_lettings(2007, R"("let_until": "2007-04-05")", one, ""),
       more_lettings(2007, R"("let_until": "2007-04-06")", one, "")},
      {changes, new_business("trades", "2024-05-01", "2025-04-05"), new_business("trades", "2025-04-06", "2026-04-05")},
      {changes, new_business("partnerships", "2024-05-01", "2025-04-05"),
       new_business("partnerships", "2023-05-01", "2024-04-05")},
      {changes, without_start({new_business("trades", "2024-05-01", "2025-04-05").back()}), without_start({})},
  });
}

TEST(WarningsEnd, OfIncomeThatTheYearBeforeHad) {
  const auto two_years = [](int tax_year, const std::string& before, const std::string& now,
                            const std::string& of_client = "") {
    return Steps{client(year(tax_year - 1, before) + ", " + year(tax_year, now), of_client)};
  };
  const std::string job = R"("employments": {"employer": "B", "pay": 30000)",
                    savings = R"("uk_interest": {"payer": "B", "gross": 900}, "uk_dividends": {"amount": 90})",
                    pension = R"("pensions": {"payer": "B", "gross": 900})";
  const std::string all = job + "}, " + savings + ", " + pension;
  const char *const had_all = "\"employments\", \"pensions\", \"uk_interest\", \"uk_dividends\", but",
                    *const had_job = "2024 has \"employments\", but 2025 has nothing of that kind",
                    *const had_sipp = "has \"personal_pensions\"";
  const std::string sipp = R"("personal_pensions": {"scheme": "S", "paid": 8000})",
                    well_paid = R"("employments": {"employer": "B", "pay": 70000})",
                    gain =
                        R"("disposals": {"asset": "A", "kind": "listed_shares", "date": "2006-06-01", "gain": 90000})";
  const auto pensions = [](const char* payer, int gross) {
    return strprintf(R"("pensions": [{"payer": "B", "gross": 900}, {"payer": "%s", "gross": %d}])", payer, gross);
  };
  const char *const fewer_pensions = "2024 has 2 pensions, but 2025 has 1, without that of C",
                    *const had_benefits = "\"benefits\", \"cars\" of B";
  const std::string car = R"({"model": "M", "registered": "2022-01-01", "fuel": "electric", "list_price": 30000)",
                    petrol = job + R"(, "benefits": {"kind": "car_fuel", "amount": 900}})",
                    benefits =
                        job + R"(, "benefits": {"kind": "medical_insurance", "amount": 900}, "cars": )" + car + "}}",
                    no_benefits = job + R"(, "benefits": 0, "cars": 0})";
  const auto let = [](const char* kind, const char* expense) {
    return strprintf(R"("uk_properties": {"address": "B", "kind": "%s", "rent": 9000, "expenses": [%s]})", kind,
                     expense);
  };
  const auto villa = [](const char* list, const char* expense) {
    return strprintf(R"("%s": {"address": "B", "country": "France", "rent": 9000, "expenses": [%s]})", list, expense);
  };
  const char *const loan = R"({"kind": "finance_costs", "amount": 900})",
                    *const home_loan = R"({"kind": "residential_finance_costs", "amount": 0})",
                    *const had_loan = "2025 has \"finance_costs\" for B, but 2026 has none";
  const std::string cottage = let("holiday_letting", loan);
  expect_to_end({
      {had_all, two_years(2025, all, ""),
       two_years(2025, all, R"("employments": [], "pensions": [], "uk_interest": [], "uk_dividends": [])")},
      {had_all, two_years(1999, all, ""), two_years(1999, all, all)},
      {had_sipp, two_years(2026, sipp, well_paid), two_years(2026, sipp, well_paid + R"(, "personal_pensions": 0)")},
      {had_sipp, two_years(2026, sipp, well_paid, R"(, "date_of_birth": "1950-04-07")"),
       two_years(2026, sipp, well_paid, R"(, "date_of_birth": "1950-04-06")")},
      {had_sipp, two_years(2007, sipp, well_paid), two_years(2007, sipp, well_paid + ", " + sipp)},
      {had_sipp, two_years(2007, sipp, gain), two_years(2007, sipp, gain + R"(, "personal_pensions": 0)")},
      {had_job, two_years(2025, job + "}", ""), two_years(2025, job + R"(, "ended": "2024-03-31"})", "")},
      {had_job, two_years(2025, job + R"(, "ended": "2024-04-30"})", ""),
       two_years(2025, job + R"(, "ended": "2024-04-05"})", "")},
      {had_job, two_years(2025, job + "}", ""), two_years(2025, job + "}", "", R"(, "date_of_death": "2024-04-01")")},
      {fewer_pensions, two_years(2025, pensions("C", 900), pension),
       two_years(2025, pensions("C", 900), pensions("C", 0))},
      {fewer_pensions, two_years(2025, pensions("C", 900), pension),
       two_years(2025, pensions("C", 900), pensions("D", 900))},
      {had_benefits, two_years(2025, benefits, job + "}"), two_years(2025, benefits, no_benefits)},
      {had_benefits, two_years(2025, benefits, job + "}"),
       two_years(2025, benefits, job + R"(, "payrolled_benefits": 900})")},
      {"2024 has \"benefits\" of B", two_years(2025, petrol, job + R"(, "cars": )" + car + "}}"),
       two_years(2025, petrol, job + R"(, "cars": )" + car + R"(, "private_fuel": true}})")},
      {had_loan, two_years(2026, cottage, let("letting", "")), two_years(2026, cottage, let("letting", home_loan))},
      {had_loan, two_years(2026, cottage, let("letting", "")), two_years(2026, cottage, let("letting", loan))},
      {had_loan, two_years(2026, villa("eea_holiday_lettings", loan), villa("foreign_properties", "")),
       two_years(2026, villa("eea_holiday_lettings", loan), villa("foreign_properties", home_loan))},
      {"2024 has \"benefits\" of B", two_years(2025, petrol, job + R"(, "cars": )" + car + "}}"),
       two_years(2025, petrol, job + R"(, "cars": )" + car + R"(, "private_fuel_until": "2024-10-01"}})")},
      {"2024 has \"benefits\" of B", two_years(2025, petrol, job + R"(, "cars": )" + car + "}}"),
       two_years(2025, petrol, job + R"(, "cars": 0})")},
      {"2007 has \"uk_interest\", \"uk_dividends\"", two_years(2008, savings, ""),
       two_years(2008, savings, R"("other_interest": {"payer": "C", "gross": 9}, "scrip_dividends": {"amount": 9})")},
  });
}

// It is paid back out of an income above 35,000.
TEST(WarningsEnd, OfWinterPayments) {
  const auto pensioner = [](const char* words, int pension = 35001, const char* of_client = R"("1959-09-21")") {
    return Steps{client(year(2026, strprintf(R"("pensions": {"payer": "B", "gross": %d}%s)", pension, words)),
                        std::string(R"(, "date_of_birth": )") + of_client)};
  };
  const char* const winter = "Enter it as \"winter_payments\"";
  expect_to_end({
      {winter, pensioner(""), pensioner(R"(, "winter_payments": 0)")},
      {winter, pensioner(""), pensioner(R"(, "winter_payments": {"amount": 200})")},
      {winter, pensioner(""), pensioner(R"(, "residence": {"uk_resident": false})")},
      {winter, pensioner(""), pensioner("", 35000)},
      {winter, pensioner(""), pensioner("", 35001, R"("1959-09-22")")},
      {winter, pensioner("", 35001, R"("1940-01-01", "date_of_death": "2025-09-15")"),
       pensioner("", 35001, R"("1940-01-01", "date_of_death": "2025-09-14")")},
  });
}

TEST(WarningsEnd, OfTheClientsOwnCompany) {
  const auto company = [](int tax_year, const char* payer, const char* words = "", const char* employer = "Marsh Ltd") {
    return Steps{client(year(tax_year, strprintf(R"("employments": {"employer": "%s", "pay": 9000%s},
        "uk_dividends": {"payer": "%s", "amount": 900})",
                                                 employer, words, payer)))};
  };
  const char *const director = "Say \"director\"", *const close = "Say \"close_company\"",
                    *const is_director = R"(, "director": true)", *const is_close = R"(, "close_company": true)";
  // The later year's word holds for both.
  const auto years_of_director = [](const char* first, const char* second) {
    const char* const job = R"("employments": {"employer": "Marsh Ltd", "director": true%s})";
    return Steps{client(year(2024, strprintf(job, first)) + ", " + year(2025, strprintf(job, second)))};
  };
  expect_to_end({
      {director, company(2025, "Marsh Limited"), company(2025, "Marsh Limited", R"(, "director": false)")},
      {director, company(2003, "MARSH"), company(2003, "MARSH", is_director)},
      {director, company(2025, "Marsh Ltd"), company(2025, "Marshall Ltd")},
      {director, company(2025, "Marsh Ltd"), company(2025, "Marsh plc", "", "Marsh plc")},
      {close, company(2026, "B", is_director), company(2026, "B", R"(, "director": true, "close_company": false)")},
      {close, company(1997, "B", is_director), company(1997, "B", R"(, "director": true, "close_company": true)")},
      {close, company(2025, "B", is_director), company(2025, "B", R"(, "director": false)")},
      {close, years_of_director("", ""), years_of_director("", is_close)},
      {close, company(2026, "B", is_director), company(2026, "B", is_director, "Marsh plc")},
  });
  const auto two_years = [](int tax_year, const char* words_before, const std::string& jobs) {
    return Steps{client(year(tax_year - 1, strprintf(R"("employments": {"employer": "Marsh Ltd", "director": true,
        "close_company": true%s})",
                                                     words_before)) +
                        ", " + year(tax_year, "\"employments\": " + jobs))};
  };
  const char *const unnamed = "2026 doesn't name that close company",
                    *const other_job = R"({"employer": "B", "pay": 9})",
                    *const reference = R"(, "paye_reference": "1/A")", *const none = R"(, "paye_reference": "None")";
  // Both are run under one payroll.
  const std::string one = R"({"employer": "Fen Ltd", "paye_reference": "1/A"})";
  const auto two_companies = [](const std::string& jobs) {
    return Steps{client(R"("2025": {"employments": [{"employer": "Marsh Ltd", "director": true, "close_company": true,
        "paye_reference": "1/A"}, {"employer": "Fen Ltd", "paye_reference": "1/A"}]})" +
                        (", " + year(2026, "\"employments\": [" + jobs + "]")))};
  };
  expect_to_end({
      {unnamed, two_years(2026, "", other_job), two_years(2026, "", R"({"employer": "Marsh Limited"})")},
      {unnamed, two_years(2026, R"(, "ended": "2025-04-06")", other_job),
       two_years(2026, R"(, "ended": "2025-04-05")", other_job)},
      {unnamed, two_years(2026, none, R"({"employer": "B", "paye_reference": "None"})"),
       two_years(2026, reference, R"({"employer": "B", "paye_reference": "1/A"})")},
      {unnamed, two_companies(one), two_companies(one + R"(, {"employer": "Marsh Ltd"})")},
      {unnamed, two_companies(one), two_companies(R"({"employer": "Fen Holdings", "paye_reference": "1/A"})")},
      {unnamed, two_years(2026, "", other_job), two_years(2026, "", "0")},
      {unnamed, two_years(2026, "", other_job), two_years(2025, "", other_job)},
  });
}

TEST(WarningsEnd, OfANewAddress) {
  const auto moved = [](const char* postcode, const char* words = "", const char* moved_before = "") {
    const auto at = [](const char* code, const char* more) {
      return client(year(2025, ""), strprintf(R"(, "address": {"postcode": "%s"%s})", code, more));
    };
    return Steps{at("BA1 1AA", moved_before), at(postcode, words)};
  };
  const char *const new_one = "enter the day as \"moved_in\"", *const in_2020 = R"(, "moved_in": "2020-01-01")";
  const Steps corrected = moved("BA1 1AB");
  expect_to_end({
      {new_one, corrected, moved("BA1 1AB", in_2020)},
      {new_one, corrected, {corrected[0], corrected[1], corrected[1]}},
      {new_one, moved("BA1 1AB", in_2020, in_2020), moved("ba11aa", in_2020, in_2020)},
  });
}

TEST(WarningsEnd, OfGiftsRelievedInTwoYears) {
  const auto gifts = [](const char* words, const char* more_gifts = "") {
    return Steps{
        client(year(2024, R"("gift_aid": {"charity": "C", "amount": 800, "date": "2024-06-01"})") + ", " +
               year(2025, strprintf(R"("gift_aid": [{"charity": "C", "amount": 800%s}%s])", words, more_gifts)))};
  };
  const char* const twice = "2024 has relief for the gift of £800.00 to C, too";
  const char* const carried_back = R"(, "counts_in": "year_before")";
  expect_to_end({
      {twice, gifts(""), gifts(carried_back)},
      {twice, gifts(R"(, "date": "2024-06-01")"), gifts(R"(, "date": "2024-07-01")")},
      {twice, gifts(""), gifts(carried_back, R"(, {"charity": "C", "amount": 800})")},
      {twice, gifts(R"(, "date": "2024-06-01")", R"(, {"charity": "C", "amount": 800, "date": "2024-07-01",
          "counts_in": "year_before"})"),
       gifts(R"(, "date": "2024-08-01")")},
  });
}

TEST(WarningsEnd, OfLongAccounts) {
  const auto accounts = [](const char* list, const char* from) {
    return Steps{client(year(2025, ""), strprintf(R"(, "%s": {"name": "T", "accounts": {"from": "%s",
        "until": "2025-04-05", "profit": 900}})",
                                                  list, from))};
  };
  const char* const are_long = "are those of more than 18 months";
  expect_to_end({
      {are_long, accounts("trades", "2023-10-05"), accounts("trades", "2023-10-06")},
      {are_long, accounts("partnerships", "2023-04-06"), accounts("partnerships", "2024-04-06")},
  });
}

// A printed year that loses its trade is billed as nothing.
TEST(WarningsEnd, OfBusinessesThatAFileDoesNotName) {
  const auto with = [](int tax_year, const std::string& trades) {
    return client(year(tax_year, ""), R"(, "trades": [)" + trades + "]");
  };
  const auto accounts = [](int tax_year) {
    return strprintf(R"("accounts": {"from": "%d-04-06", "until": "%d-04-05", "profit": 30000})", tax_year - 1,
                     tax_year);
  };
  const std::string plumbing = R"({"name": "Plumbing", )" + accounts(2025) + "}",
                    heating = R"({"name": "Heating", "started": "2025-04-06", )" + accounts(2026) + "}",
                    renamed = R"({"name": "Heating", "former_name": "Plumbing", "accounts": [)" +
                              accounts(2025).substr(12) + ", " + accounts(2026).substr(12) + "]}",
                    removed = R"({"name": "Plumbing", "removed": true})";
  expect_to_end({
      {"doesn't name Plumbing",
       {with(2025, plumbing), client(year(2025, ""))},
       {with(2025, plumbing), with(2025, removed)}},
      {"2025 was printed",
       {with(2025, plumbing), "2025", with(2026, heating + ", " + removed)},
       {with(2025, plumbing), "2025", with(2026, renamed)}},
  });
}

}  // namespace
}  // namespace quay
