#include "host/mistakes/account_checks.h"

#include <algorithm>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// An amount of 0, or only such amounts.
bool is_nothing(const JsonValue& said) {
  return said.kind == JsonValue::Kind::Single ? said.value == 0 : std::ranges::all_of(said.members, is_nothing);
}

void refuse_beside(const JsonValue& accounts, const std::string& word, std::initializer_list<const char*> others,
                   FileMistakes& mistakes) {
  for (const char* other : others) {
    const JsonValue* said = accounts.member(other);
    if (said && !is_nothing(*said)) mistakes.add(*said, "can't stand beside \"" + word + "\"");
  }
}

void check_disallowable(const JsonValue& accounts, FileMistakes& mistakes) {
  const JsonValue *expenses = accounts.member("expenses"), *disallowable = accounts.member("disallowable");
  if (!disallowable || (!expenses && mistakes.are_in(accounts))) return;
  for (const JsonValue& part : disallowable->members) {
    if (is_above(part.value.get<double>(), expenses ? pounds_in(*expenses, part.name) : 0)) {
      mistakes.add(part, "is more than the expense that it is a part of");
    }
  }
}

// Until 2007 the parts count, and later the total.
void check_balancing_charges(const JsonValue& accounts) {
  const JsonValue* parts = accounts.member("balancing_charges_on");
  if (!parts || is_nothing(*parts)) return;
  if (is_equal(sum_in(accounts, parts->name), pounds_in(accounts, "balancing_charges"))) return;
  throw ClientFileError(*parts, "doesn't add up to \"balancing_charges\"");
}

// Until 2007 all of it is told apart.
void check_kinds_of_allowances(const JsonValue& accounts, int tax_year) {
  constexpr std::string_view kOldKinds[] = {"cars", "plant"}, kKindsOfAnyYear[] = {"buildings", "other"};
  const JsonValue* parts = accounts.member("capital_allowances_on");
  if (!parts || is_nothing(*parts)) return;
  const bool is_old = tax_year < kFirstYearOfNewReturn;
  for (const JsonValue& part : parts->members) {
    if (is_nothing(part) || std::ranges::count(kKindsOfAnyYear, part.name) > 0) continue;
    if ((std::ranges::count(kOldKinds, part.name) > 0) == is_old) continue;
    throw ClientFileError(part, is_old ? "is for accounts that end after 5 April 2007. Earlier ones have \"cars\", "
                                         "\"plant\", \"buildings\" and \"other\""
                                       : "is for accounts that end before 6 April 2007. Later ones have "
                                         "\"annual_investment\", \"main_rate\", \"special_rate\" and more");
  }
  const double total = pounds_in(accounts, "capital_allowances"), sum = sum_in(accounts, parts->name);
  if (is_zero(total) && !is_zero(sum)) {
    throw ClientFileError(*parts, "only tells apart what stands in \"capital_allowances\": enter their sum there");
  }
  if (is_old && !is_equal(sum, total)) throw ClientFileError(*parts, "doesn't add up to \"capital_allowances\"");
  if (is_above(sum, total)) throw ClientFileError(*parts, "is more than \"capital_allowances\", of which it is a part");
}

void check_sum_of_expenses(const JsonValue& accounts) {
  const JsonValue* expenses = accounts.member("expenses");
  const JsonValue* total = expenses ? expenses->member("total") : nullptr;
  if (!total || is_nothing(*total)) return;
  for (const JsonValue& other : expenses->members) {
    if (&other == total || is_nothing(other)) continue;
    throw ClientFileError(other, "can't stand beside \"total\", which is the sum of all expenses");
  }
  const JsonValue* disallowable = accounts.member("disallowable");
  if (!disallowable || is_nothing(*disallowable)) return;
  throw ClientFileError(*disallowable, "can't stand beside the \"total\" of the expenses: leave it out of that");
}

void check_balance_sheet(const JsonValue& accounts, int tax_year) {
  const JsonValue *sheet = accounts.member("balance_sheet"), *cash_basis = accounts.member("cash_basis");
  if (!sheet || is_nothing(*sheet)) return;
  if (!(cash_basis ? cash_basis->value.get<bool>() : tax_year >= kFirstYearOfTaxYearBasis)) return;
  throw ClientFileError(*sheet,
                        "is for traditional accounts, and these are on the cash basis. If they aren't, say "
                        "\"cash_basis\": false");
}

void check_accounts(const JsonValue& accounts, FileMistakes& mistakes) {
  const bool is_sound = !mistakes.are_in(accounts);
  const JsonValue* allowance = accounts.member("trading_allowance");
  if (accounts.member("profit")) {
    refuse_beside(accounts, "profit",
                  {"turnover", "other_income", "expenses", "disallowable", "additions", "deductions",
                   "trading_allowance", "excludes_vat"},
                  mistakes);
  }
  if (allowance && !is_nothing(*allowance)) {
    refuse_beside(accounts, "trading_allowance", {"expenses", "disallowable", "capital_allowances"}, mistakes);
  }
  const auto are_sound = [&](std::initializer_list<const char*> words) {
    return std::ranges::none_of(words, [&](const char* word) {
      const JsonValue* said = accounts.member(word);
      return said && mistakes.are_in(*said);
    });
  };
  if (are_sound({"expenses", "disallowable"}) && mistakes.none_from([&] { check_sum_of_expenses(accounts); })) {
    check_disallowable(accounts, mistakes);
  }
  if (are_sound({"balancing_charges", "balancing_charges_on"})) {
    mistakes.none_from([&] { check_balancing_charges(accounts); });
  }
  if (accounts.member("until") && are_sound({"until"})) {
    const int tax_year = tax_year_of(day_in(accounts, "until"));
    if (are_sound({"capital_allowances", "capital_allowances_on"})) {
      mistakes.none_from([&] { check_kinds_of_allowances(accounts, tax_year); });
    }
    if (are_sound({"cash_basis", "balance_sheet"})) {
      mistakes.none_from([&] { check_balance_sheet(accounts, tax_year); });
    }
  }
  if (is_sound && !accounts.member("profit") && !accounts.member("turnover")) {
    mistakes.add(accounts, "lacks \"turnover\" or \"profit\"");
  }
}

}  // namespace

void check_trade_accounts(const JsonValue& client, FileMistakes& mistakes) {
  for (const JsonValue& trade : entries_of(client, "trades")) {
    for (const JsonValue& accounts : entries_of(trade, "accounts")) check_accounts(accounts, mistakes);
  }
}

}  // namespace quay
