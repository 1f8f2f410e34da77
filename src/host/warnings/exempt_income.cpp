#include <algorithm>
#include <optional>

#include "host/warnings/file_warnings.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "rules/property.h"
#include "rules/tax_years.h"
#include "trading/trades.h"

namespace quay {
namespace {

constexpr double kMostPropertyAllowance = 1000;

double clients_part(const JsonValue& entry, double amount) {
  return entry.member("share") ? amount * pounds_in(entry, "share") / 100 : amount;
}

// Rents (ITTOIA 2005 Part 6A). A firm's don't count.

struct Lettings {
  const char *list, *claims;
  bool are_for_holidays;
  const char* allowance() const { return are_for_holidays ? "holiday_property_allowance" : "property_allowance"; }
};
constexpr Lettings kLettings[] = {
    {"uk_properties", "uk_property_claims", false},
    {"uk_properties", "uk_property_claims", true},
    {"eea_holiday_lettings", "foreign_property_claims", true},
    {"foreign_properties", "foreign_property_claims", false},
};

struct Rents {
  const JsonValue* first = nullptr;
  double received = 0, spent = 0;
  double home_loans = 0;  // cost, but don't come off the profit
};

double receipts(const JsonValue& letting) {
  double sum = 0;
  for (const char* word : {"rent", "premium", "reverse_premium", "other_income", "balancing_charges"}) {
    sum += pounds_in(letting, word);
  }
  return clients_part(letting, sum);
}

// The finance costs of homes only reduce the tax, but for holiday lettings. What a letting to the family can't take of
// them is lost.
void add_expenses(Rents& rents, const JsonValue& letting, double received, bool is_for_holidays) {
  double spent = -clients_part(letting, pounds_in(letting, "private_use")), home_loans = 0;
  for (const JsonValue& expense : entries_of(letting, "expenses")) {
    const bool only_reduces_tax = !is_for_holidays && is_of_kind(expense, "residential_finance_costs");
    (only_reduces_tax ? home_loans : spent) += clients_part(letting, pounds_in(expense, "amount"));
  }
  if (is_of_kind(letting, "not_commercial")) home_loans = std::min(home_loans, std::max(received - spent, 0.0));
  rents.spent += spent;
  rents.home_loans += home_loans;
}

Rents rents_of(const JsonValue& year, const Lettings& lettings) {
  Rents rents;
  const bool are_all_for_holidays = std::string_view(lettings.list) == "eea_holiday_lettings";
  for (const JsonValue& letting : entries_of(year, lettings.list)) {
    const bool is_for_holidays = are_all_for_holidays || is_of_kind(letting, "holiday_letting");
    if (is_for_holidays != lettings.are_for_holidays || is_of_kind(letting, "rent_a_room")) continue;
    const double received = receipts(letting);
    if (!rents.first && is_positive(received)) rents.first = &letting;
    rents.received += received;
    add_expenses(rents, letting, received, is_for_holidays);
  }
  return rents;
}

// For later years, but not beside the allowance.
bool leaves_finance_costs(const Rents& rents, int tax_year) {
  const LettingCosts relieved = costs_of_letting(rents.received, rents.spent, rents.home_loans, tax_year);
  return is_below(relieved.total(), rents.spent + rents.home_loans);
}

void warn_of_exempt_rents(FileWarnings& warnings, const JsonValue& year) {
  double all = 0;
  for (const Lettings& lettings : kLettings) all += rents_of(year, lettings).received;
  for (const JsonValue& lease : entries_of(year, "foreign_lease_premiums")) all += receipts(lease);
  if (is_above(all, kMostPropertyAllowance)) return;
  for (const Lettings& lettings : kLettings) {
    const Rents rents = rents_of(year, lettings);
    const JsonValue* claims = year.member(lettings.claims);
    if (!is_above(rents.received, rents.spent) || (claims && claims->member(lettings.allowance()))) continue;
    if (says_yes(claims, "claims_foreign_income_relief")) continue;  // a new resident isn't taxed on them
    warnings.add(
        *rents.first,
        strprintf("is taxed, though rents of up to £1,000 a year are exempt. Enter the client's part of them, "
                  "£%.2f in all, as \"%s\" under \"%s\", or 0 to have them taxed%s%s",
                  rents.received, lettings.allowance(), lettings.claims,
                  leaves_finance_costs(rents, std::stoi(year.name)) ? " and carry the finance costs forward" : "",
                  kPaymentsWithoutAllowance));
  }
}

// It is one allowance for all lettings, and takes the place of the costs of all: ITTOIA 2005 s783BH.
void warn_of_costs_beside_allowance(FileWarnings& warnings, const JsonValue& year) {
  const int tax_year = std::stoi(year.name);
  std::vector<const JsonValue*> allowances;
  LettingCosts costs;
  mm_buffer claimed;
  for (const Lettings& lettings : kLettings) {
    const JsonValue* claims = year.member(lettings.claims);
    if (says_yes(claims, "claims_foreign_income_relief")) continue;
    if (const JsonValue* allowance = amount_in(claims, lettings.allowance())) {
      allowances.push_back(allowance);
      claimed += allowance->value.get<double>();
    }
    const Rents rents = rents_of(year, lettings);
    costs.add(costs_of_letting(rents.received, smaller(rents.spent, rents.received), rents.home_loans, tax_year));
  }
  const double rate = rate_up_to_which_costs_save_more(costs, claimed, tax_year);
  if (is_zero(rate)) return;
  for (const JsonValue* allowance : allowances) {
    warnings.add(*allowance,
                 "takes the place of all costs, and the " + Mega2Text(costs.total()) + " that are entered save more " +
                     (is_below(rate, kAnyRate)
                          ? strprintf("if the rents bear less than %.0f%% tax: then take the allowance out, else the "
                                      "\"expenses\"",
                                      rate)
                          : "at every rate of tax. Take the allowance out"));
  }
}

// Casual earnings, which share an allowance with all trades. Of trades the computation warns.

// Of accounts that touch the year. None when only their profit is told, or one has a loss, which the allowance costs.
std::optional<double> takings_around(const JsonValue& client, int tax_year) {
  double takings = 0;
  for (const JsonValue& trade : entries_of(client, "trades")) {
    for (const JsonValue& accounts : entries_of(trade, "accounts")) {
      if (day_in(accounts, "until") < tax_year_start(tax_year) || day_in(accounts, "from") > tax_year_end(tax_year)) {
        continue;
      }
      const double taken = pounds_in(accounts, "turnover") + pounds_in(accounts, "other_income"),
                   spent = sum_in(accounts, "expenses") - sum_in(accounts, "disallowable") +
                           pounds_in(accounts, "capital_allowances");
      if (accounts.member("profit") || is_above(spent, taken)) return std::nullopt;
      takings += taken;
    }
  }
  return takings;
}

void warn_of_exempt_earnings(FileWarnings& warnings, const JsonValue& year, const JsonValue& client) {
  double earned = 0, spent = 0;
  const JsonValue* first = nullptr;
  for (const JsonValue& income : entries_of(year, "other_income")) {
    const double part = clients_part(income, pounds_in(income, "amount"));
    if (!is_of_kind(income, "casual_earnings") || !is_positive(part)) continue;
    if (!first && !income.member("expenses")) first = &income;
    earned += part;
    spent += clients_part(income, pounds_in(income, "expenses"));
  }
  if (!first || !is_below(spent, earned)) return;
  const auto takings = takings_around(client, std::stoi(year.name));
  if (!takings || is_above(earned + *takings, kMostTradingAllowance)) return;
  const double left = (earned - spent) / clients_part(*first, 1);  // a share divides the expenses, too
  warnings.add(*first,
               strprintf("is taxed, though casual earnings and takings of up to £1,000 a year in all are exempt. Enter "
                         "the trading allowance, £%.2f in all, as \"expenses\", or 0 to have them taxed%s",
                         left, kPaymentsWithoutAllowance));
}

// Gains on personal possessions (TCGA 1992 s262). The kind has other things, too.
void warn_of_exempt_possession(FileWarnings& warnings, const JsonValue& disposal) {
  constexpr double kMostExempt = 6000;
  if (!is_of_kind(disposal, "other") || !disposal.member("proceeds") || disposal.member("reliefs")) return;
  const double proceeds = clients_part(disposal, pounds_in(disposal, "proceeds"));
  const double cost = clients_part(disposal, pounds_in(disposal, "cost") + pounds_in(disposal, "indexation"));
  const double taxable = std::max(proceeds - kMostExempt, 0.0) * 5 / 3;
  const double exempt = proceeds - cost - taxable;
  if (!is_positive(exempt)) return;
  warnings.add(
      disposal,
      (is_zero(taxable)
           ? "is taxed, though the gain on a personal possession that is sold for up to £6,000 is exempt. Leave it out"
           : "is taxed in full, though the gain on a personal possession is at most five thirds of what it was sold "
             "for above £6,000. Enter the rest, " +
                 Mega2Text(exempt) + ", among its \"reliefs\" as \"other\"") +
          std::string(", or say \"reliefs\": [] if it isn't such a thing as jewellery or a painting"));
}

bool names_trust(const JsonValue& entry, std::string_view word) {
  const std::string name = lower_case(text_in(entry, word));
  return name.find("vct") != std::string::npos || name.find("venture capital trust") != std::string::npos;
}

// "Treasury 4.25% 2027"
bool names_gilt(const JsonValue& disposal) {
  const std::string asset = lower_case(text_in(disposal, "asset"));
  const auto has = [&](std::string_view part) { return asset.find(part) != std::string::npos; };
  return has("%") && (has("treasury") || has("gilt") || has("ukt"));
}

// Securities of the state, and shares of venture capital trusts: TCGA 1992 s115, s151A.
void warn_of_exempt_security(FileWarnings& warnings, const JsonValue& disposal) {
  if (disposal.member("reliefs") || (!names_trust(disposal, "asset") && !names_gilt(disposal))) return;
  warnings.add(disposal,
               "a gain or loss on gilts and VCT shares doesn't count. Leave it out, or say \"reliefs\": [] if it is a "
               "fund or a foreign bond");
}

// ITTOIA 2005 s709
void warn_of_exempt_dividend(FileWarnings& warnings, const JsonValue& dividend) {
  if (!names_trust(dividend, "payer") || !amount_in(&dividend, "amount")) return;
  warnings.add(dividend,
               "a dividend of a VCT isn't taxed, so leave the entry out. Only if it is, as on shares above the yearly "
               "£200,000, leave out just the \"payer\"");
}

}  // namespace

void warn_of_exempt_income(FileWarnings& warnings, const JsonValue& client, const JsonValue& year) {
  for (const JsonValue& disposal : entries_of(year, "disposals")) {
    warn_of_exempt_possession(warnings, disposal);
    warn_of_exempt_security(warnings, disposal);
  }
  for (const JsonValue& dividend : entries_of(year, "uk_dividends")) warn_of_exempt_dividend(warnings, dividend);
  if (std::stoi(year.name) < kFirstYearOfTradingAllowance) return;
  warn_of_exempt_rents(warnings, year);
  warn_of_costs_beside_allowance(warnings, year);
  warn_of_exempt_earnings(warnings, year, client);
}

}  // namespace quay
