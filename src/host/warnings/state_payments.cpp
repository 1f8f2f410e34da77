#include <cmath>

#include "host/warnings/file_warnings.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "rules/rates.h"
#include "rules/state_pension_age.h"
#include "rules/tax_years.h"

// What the state pays by the week: its letters and the bank's statements tell of one or four.

namespace quay {
namespace {

constexpr int kWeeksOfPayments[] = {1, 4};

// Weekly amounts have pence. So who writes 600.00 means what a year brought, and has seen the warning.
bool is_said_in_pounds(const JsonValue& amount) {
  const double said = amount.value.get<double>();
  return amount.value.is_number_float() && said == std::floor(said);
}

void warn_of_weeks(FileWarnings& warnings, const JsonValue& amount, int weeks) {
  warnings.add(amount,
               strprintf("looks like what %s. Enter what the whole year brought; if that is it, write %.0f.00",
                         weeks == 1 ? "a week brings" : "four weeks bring", std::floor(amount.value.get<double>())));
}

bool draws_pension_all_year(const JsonValue& client, int tax_year) {
  const DayNumber first = state_pension_date(says(&client, "sex", "female"), day_in(client, "date_of_birth")),
                  died = day_in(client, "date_of_death");
  return first != kNoDate && first <= tax_year_start(tax_year) && (died == kNoDate || died > tax_year_end(tax_year));
}

// Few have exactly the basic pension: some years are missing, or an additional pension comes on top.
void warn_of_state_pension(FileWarnings& warnings, const JsonValue& pension, const RatesData& rates) {
  constexpr double kLeast = 0.75, kMost = 2;
  const JsonValue* amount = amount_in(&pension, "amount");
  if (!amount || is_said_in_pounds(*amount)) return;
  for (const int weeks : kWeeksOfPayments) {
    const double basic = weeks * rates.figure("state_pension_weekly_rate"), said = amount->value.get<double>();
    if (said < kLeast * basic || said > kMost * basic) continue;
    warn_of_weeks(warnings, *amount, weeks);
  }
}

// The charge began on 7 January 2013.
void warn_of_benefit_before_charge(FileWarnings& warnings, const JsonValue& amount, double weekly) {
  constexpr int kWeeksOfCharge = 13;
  const double most = kWeeksOfCharge * weekly;
  if (!is_above(amount.value.get<double>(), std::ceil(most))) return;
  warnings.add(amount,
               strprintf("is more than the £%.2f that so many \"children\" brought from 7 January 2013 on. What came "
                         "before bears no charge: take it out of the \"amount\"",
                         most));
}

void warn_of_child_benefit(FileWarnings& warnings, const JsonValue& benefit, int tax_year) {
  const JsonValue* amount = amount_in(&benefit, "amount");
  const double children = pounds_in(benefit, "children");
  if (!amount || children < 1) return;
  const RatesData rates = GetRates(tax_year);
  const double weekly = rates.figure("child_benefit.weekly_by_date.0.eldest_or_only_child") +
                        (children - 1) * rates.figure("child_benefit.weekly_by_date.0.each_other_child");
  if (tax_year == kFirstYearOfChildBenefitCharge) warn_of_benefit_before_charge(warnings, *amount, weekly);
  if (is_said_in_pounds(*amount) || benefit.member("stopped")) return;
  for (const int weeks : kWeeksOfPayments) {
    if (std::abs(amount->value.get<double>() - weeks * weekly) >= 1) continue;
    warn_of_weeks(warnings, *amount, weeks);
  }
}

}  // namespace

void warn_of_state_payments(FileWarnings& warnings, const JsonValue& client, const JsonValue& year) {
  const int tax_year = std::stoi(year.name);
  if (const auto pensions = entries_of(year, "state_pension");
      pensions.size() == 1 && draws_pension_all_year(client, tax_year)) {
    warn_of_state_pension(warnings, pensions.front(), GetRates(tax_year));
  }
  if (const JsonValue* benefit = year.member("child_benefit")) warn_of_child_benefit(warnings, *benefit, tax_year);
}

}  // namespace quay
