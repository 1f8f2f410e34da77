#include "host/likely_mistakes.h"

#include <algorithm>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

using Doubts = std::vector<std::string>;

void doubt(Doubts& doubts, const JsonValue& said, const std::string& text) {
  doubts.push_back("Warning: " + line_and_place(said) + ": " + text);
}

// Null for none, and for 0.
const JsonValue* amount_in(const JsonValue* object, std::string_view word) {
  const JsonValue* said = object ? object->member(word) : nullptr;
  return said && !is_zero(said->value.get<double>()) ? said : nullptr;
}

bool is_of_kind(const JsonValue& entry, const char* kind) {
  const JsonValue* said = entry.member("kind");
  return said && said->value == kind;
}

void doubt_expenses_not_added_back(Doubts& doubts, const JsonValue& accounts) {
  const JsonValue* disallowable = accounts.member("disallowable");
  for (const char* word : {"depreciation", "entertainment"}) {
    const JsonValue* expense = amount_in(accounts.member("expenses"), word);
    if (!expense || (disallowable && disallowable->member(word))) continue;
    doubt(doubts, *expense,
          "is deducted from the profit. Say under \"disallowable\" how much of it doesn't count for tax, if only 0");
  }
}

// The cash basis knows neither depreciation nor bad debts, and capital allowances only on cars.
void doubt_cash_basis(Doubts& doubts, const JsonValue& accounts) {
  const DayNumber until = read_iso_date(accounts.member("until")->value.get<std::string>()).value_or(kNoDate);
  if (accounts.member("cash_basis") || until < tax_year_start(kFirstYearOfTaxYearBasis)) return;
  const JsonValue* expenses = accounts.member("expenses");
  if (amount_in(expenses, "depreciation") || amount_in(expenses, "bad_debts") ||
      amount_in(&accounts, "capital_allowances")) {
    doubt(doubts, accounts,
          "look like traditional accounts, but are returned on the cash basis. Say \"cash_basis\", true or false");
  }
}

// Most let property is a home, whose interest only reduces the tax. Who uses both words knows them apart.
void doubt_finance_costs(Doubts& doubts, const JsonValue& property) {
  const auto expenses = entries_of(property, "expenses");
  const auto is_residential = [](const JsonValue& expense) { return is_of_kind(expense, "residential_finance_costs"); };
  if (is_of_kind(property, "holiday_letting") || std::ranges::any_of(expenses, is_residential)) return;
  for (const JsonValue& expense : expenses) {
    if (!is_of_kind(expense, "finance_costs")) continue;
    doubt(doubts, expense, "is deducted in full, as for a shop. For a home, say \"residential_finance_costs\"");
  }
}

void doubt_share(Doubts& doubts, const JsonValue& entry) {
  const JsonValue* share = amount_in(&entry, "share");
  if (share && share->value.get<double>() < 1) doubt(doubts, *share, "is less than one per cent; a half is 50");
}

void doubt_year(Doubts& doubts, const JsonValue& year) {
  for (const JsonValue& subject : year.members) {
    for (const JsonValue& entry : entries_of(year, subject.name)) doubt_share(doubts, entry);
  }
  if (std::stoi(year.name) < kFirstYearOfRestrictedFinanceCosts) return;
  for (const JsonValue& property : entries_of(year, "uk_properties")) doubt_finance_costs(doubts, property);
}

}  // namespace

std::vector<std::string> likely_mistakes(const JsonValue& file) {
  Doubts doubts;
  for (const JsonValue& trade : entries_of(*file.member("client"), "trades")) {
    for (const JsonValue& accounts : entries_of(trade, "accounts")) {
      doubt_expenses_not_added_back(doubts, accounts);
      doubt_cash_basis(doubts, accounts);
    }
  }
  if (const JsonValue* years = file.member("years")) {
    for (const JsonValue& year : years->members) doubt_year(doubts, year);
  }
  return doubts;
}

}  // namespace quay
