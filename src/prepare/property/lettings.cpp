#include "prepare/property/lettings.h"

#include <array>

#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/property/expense_places.h"
#include "prepare/property/page_totals.h"
#include "prepare/year_sources.h"
#include "rules/property.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

namespace page = property_page;
namespace income = uk_property_income;
namespace expense = uk_property_expense;
using PersonalTax::Data::LetProperty;

constexpr int kFirstYearOfFlaggedAllowances = 2002;

mm_buffer income_of(const LetProperty& property, std::initializer_list<MoneyField> fields) {
  mm_buffer total;
  for (const Record& row : property.income) total += row.sum(fields);
  return times(total, client_share(property.record));
}

PropertyExpense category_of(const Record& row) {
  return static_cast<PropertyExpense>(row.integer(expense::kCategory));
}

mm_buffer whole_cost(const Record& row, double share) {
  return times(row.sum({expense::kAmount, expense::kResidentialFinanceCosts}), share);
}

mm_buffer GetExpenseValue(const Record& row, int tax_year) {
  return row.money(expense::kAmount) + deductible_finance_costs(row.money(expense::kResidentialFinanceCosts), tax_year);
}

std::string address_of(const LetProperty& property) {
  return property.record.text(uk_property::kAddress);
}

void add_other_income(Letting& letting, const LetProperty& property, bool claims_allowance) {
  const int kind = property.record.integer(uk_property::kKind);
  const mm_buffer rent = income_of(property, {income::kRent});
  if (kind == uk_property::kLeasePremium) {
    letting.page.add(page::kLeasePremiums,
                     taxable_lease_premium(rent, property.record.integer(uk_property::kLeaseYears)));
  } else {
    letting.page.add(page::kRents, rent);
  }
  letting.page.add(page::kRents, income_of(property, {income::kOtherIncome}));
  if (kind == uk_property::kRentARoom) letting.page.add(page::kRentARoomExempt, letting.page.money(page::kRents));
  letting.page.add(page::kReversePremiums, income_of(property, {income::kReversePremium}));
  letting.page.add(page::kBalancingCharges, income_of(property, {income::kBalancingCharges}));
  const bool deducts_expenses = !claims_allowance && kind != uk_property::kRentARoom;
  if (deducts_expenses) letting.page.add(page::kPrivateUse, income_of(property, {income::kPrivateUse}));
}

bool is_enhanced(const Record& row) {
  return row.integer(expense::kEnhancedAllowance) == 'Y';
}

// The row's flags tell two kinds of capital allowances from the others.
PropertyAllowanceFigure note_kind_of_allowance(Record& letting, const Record& row) {
  if (is_enhanced(row)) {
    letting.set_integer(page::kHasEnhancedAllowances, 1);
    return PropertyAllowanceFigure::kEnhanced;
  }
  if (!row.yes(expense::kRenovationAllowance)) return PropertyAllowanceFigure::kOther;
  letting.set_yes(page::kHasRenovationAllowances, true);
  return PropertyAllowanceFigure::kPremisesRenovation;
}

// Answers what was deducted.
mm_buffer add_other_expense(Letting& letting, const Record& row, double share, int tax_year) {
  ExpensePlaces places = places_of(category_of(row));
  const mm_buffer amount = times(GetExpenseValue(row, tax_year), share);
  if (places.category == PropertyExpense::kCapitalAllowances && tax_year >= kFirstYearOfFlaggedAllowances) {
    places.allowance = note_kind_of_allowance(letting.page, row);
  }
  if (places.other) letting.page.add(places.other, amount);
  if (places.allowance && tax_year >= kFirstYearOfNewReturn) letting.allowances[*places.allowance] += amount.amount;
  if (tax_year >= kFirstYearOfRestrictedFinanceCosts) {
    add_fields(letting.page, {{page::kResidentialFinanceCosts, expense::kRestrictedFinanceCosts}}, row, share);
  }
  return amount;
}

struct Expenses {
  Letting figures;
  mm_buffer total;
};

Expenses read_other_expenses(const LetProperty& property, int tax_year) {
  const double share = client_share(property.record);
  Expenses expenses;
  mm_buffer tenants_costs;
  for (const Record& row : property.expenses) {
    if (!places_of(category_of(row)).counts_for_other_lettings(tax_year)) {
      warn_of_expense_left_out(address_of(property), whole_cost(row, share));
      continue;
    }
    const mm_buffer amount = add_other_expense(expenses.figures, row, share, tax_year);
    expenses.total += amount;
    if (category_of(row) == PropertyExpense::kTenantsCosts) tenants_costs += amount;
  }
  const bool has_rent = property.record.integer(uk_property::kKind) != uk_property::kLeasePremium;
  if (property.record.yes(uk_property::kClaimsWearAndTear) && has_rent && tax_year <= kLastYearOfWearAndTear) {
    const mm_buffer allowance = wear_and_tear_allowance(income_of(property, {income::kRent}), tenants_costs);
    expenses.figures.page.add(page::kWearAndTear, allowance);
    expenses.total += allowance;
  }
  return expenses;
}

bool is_commercial(const Record& property) {
  return property.integer(uk_property::kKind) != uk_property::kLetting ||
         property.integer(uk_property::kLettingBasis) != uk_property::kNotCommercial;
}

// A letting below the market's rent makes no loss: its expenses count up to the rent and what private use adds back.
constexpr std::array kMostExpenses{page::kRents, page::kPrivateUse};

Letting capped_expenses(Record receipts, const Record& property) {
  warn_about_return(property.text(uk_property::kAddress) + "\n" + property.text(uk_property::kAddressLine2) + "\n" +
                    property.text(uk_property::kAddressLine3) +
                    "\nThe above property is not a commercial let so the total expenses have been capped and entered "
                    "on the tax form as 'other expenses'");
  round_fields(receipts, kMostExpenses, TruncateForYear);
  Letting capped;
  capped.page.set_money(page::kOtherExpenses, receipts.sum(kMostExpenses));
  return capped;
}

// Its finance costs are among those expenses, so they reduce the tax only on what the others leave.
void cap_finance_costs(Record& expenses, const mm_buffer& left, const LetProperty& property) {
  const mm_buffer costs = expenses.money(page::kResidentialFinanceCosts);
  warn_of_expense_left_out(address_of(property), excess(costs, left));
  expenses.set_money(page::kResidentialFinanceCosts, smaller(costs, left));
}

Letting with_receipts(const LetProperty& property) {
  Letting letting;
  letting.receipts = income_of(property, {income::kRent, income::kOtherIncome, income::kBalancingCharges});
  letting.page.add(page::kTaxDeducted, income_of(property, {income::kTaxDeducted}));
  return letting;
}

}  // namespace

Letting& Letting::operator+=(const Letting& other) {
  for (MoneyField field : amounts_of_property_page()) page.add(field, other.page.money(field));
  for (AnswerField flag : {property_page::kHolidayHasSpecialAllowances, property_page::kHasRenovationAllowances}) {
    if (other.page.yes(flag)) page.set_yes(flag, true);
  }
  if (other.page.integer(property_page::kHasEnhancedAllowances))
    page.set_integer(property_page::kHasEnhancedAllowances, 1);
  for (std::size_t kind = 0; kind < allowances.by_number().size(); ++kind) {
    allowances.by_number()[kind] += other.allowances.by_number()[kind];
  }
  receipts += other.receipts;
  return *this;
}

Letting read_holiday_letting(const LetProperty& property, bool claims_allowance, int tax_year) {
  Letting letting = with_receipts(property);
  letting.page.add(page::kHolidayIncome,
                   income_of(property, {income::kRent, income::kOtherIncome, income::kReversePremium}));
  letting.page.add(page::kHolidayBalancingCharges, income_of(property, {income::kBalancingCharges}));
  if (claims_allowance) return letting;

  letting.page.add(page::kHolidayPrivateUse, income_of(property, {income::kPrivateUse}));
  // It deducts the cost of furniture, for which holiday lettings have no relief: ITTOIA 2005 s307B, s311A.
  const bool has_cash_basis =
      tax_year >= kFirstYearOfPropertyAllowance && !property.record.yes(uk_property::kTraditionalAccounting);
  for (const Record& row : property.expenses) {
    const mm_buffer amount = whole_cost(row, client_share(property.record));
    const bool is_furniture = category_of(row) == PropertyExpense::kReplacingDomesticItems;
    const MoneyField field =
        is_furniture && has_cash_basis ? page::kHolidayOtherExpenses : places_of(category_of(row)).uk_holiday;
    if (field) {
      letting.page.add(field, amount);
    } else {
      const bool has_annual_investment = tax_year >= places_of(PropertyExpense::kAnnualInvestment).first_tax_year;
      const char* const allowance = has_annual_investment ? "annual_investment" : "capital_allowances";
      warn_of_expense_left_out(address_of(property), amount, is_furniture ? allowance : "");
    }
    if (category_of(row) == PropertyExpense::kCapitalAllowances &&
        (is_enhanced(row) || row.yes(expense::kRenovationAllowance))) {
      letting.page.set_yes(page::kHolidayHasSpecialAllowances, true);
    }
  }
  return letting;
}

Letting read_other_letting(const LetProperty& property, bool claims_allowance, int tax_year) {
  Letting letting = with_receipts(property);
  add_other_income(letting, property, claims_allowance);
  if (claims_allowance || property.record.integer(uk_property::kKind) == uk_property::kRentARoom) return letting;

  Expenses expenses = read_other_expenses(property, tax_year);
  if (is_commercial(property.record)) return letting += expenses.figures;
  const mm_buffer most = letting.page.sum(kMostExpenses);
  cap_finance_costs(expenses.figures.page, excess(most, expenses.total), property);
  return letting += is_above(expenses.total, most) ? capped_expenses(letting.page, property.record) : expenses.figures;
}

LettingCosts costs_of_room(const LetProperty& property, int tax_year) {
  mm_buffer expenses = minus(income_of(property, {income::kPrivateUse})), home_loans;
  for (const Record& row : property.expenses) {
    const PropertyExpense category = category_of(row);
    const mm_buffer cost = whole_cost(row, client_share(property.record));
    if (!places_of(category).counts_for_other_lettings(tax_year)) {
      warn_of_expense_left_out(address_of(property), cost);
      continue;
    }
    const bool is_loan =
        category == PropertyExpense::kFinanceCosts || category == PropertyExpense::kResidentialFinanceCosts;
    (is_loan ? home_loans : expenses) += cost;
  }
  return costs_of_letting(with_receipts(property).receipts, expenses, home_loans, tax_year);
}

void warn_of_costs_of_rooms(const LettingCosts& costs, const mm_buffer& exempt, int tax_year) {
  if (!is_positive(costs.total())) return;
  const double rate = rate_up_to_which_costs_save_more(costs, exempt, tax_year);
  std::string advice = "It saves more: take them out";
  if (is_equal(rate, kAnyRate)) {
    advice = "They save more at every rate of tax: say the kind \"letting\" in place of \"rent_a_room\"";
  } else if (is_positive(rate)) {
    advice = strprintf(
        "They save more if the rents bear less than %.0f%% tax: then say the kind \"letting\" in place of "
        "\"rent_a_room\", else take them out",
        rate);
  }
  warn_about_return(strprintf("Rent-a-room relief of £%.2f takes the place of the expenses of £%.2f. %s", exempt.amount,
                              costs.total().amount, advice.c_str()));
}

void warn_of_answers_for_another_kind(const Record& property) {
  const auto warn = [&](const char* answer, const char* kind) {
    warn_about_return(strprintf("%s\n\"%s\" has no effect, since the letting's kind isn't \"%s\"",
                                property.text(uk_property::kAddress).c_str(), answer, kind));
  };
  const int kind = property.integer(uk_property::kKind);
  if (kind != uk_property::kLeasePremium && property.integer(uk_property::kLeaseYears) > 0) {
    warn("lease_years", "lease_premium");
  }
  if (kind != uk_property::kRentARoom && property.yes(uk_property::kRentARoomShared)) {
    warn("rent_a_room_shared", "rent_a_room");
  }
}

void warn_of_loss_that_may_not_qualify(const char* business, const mm_buffer& against_income,
                                       const mm_buffer& net_capital_allowances, bool is_on_cash_basis) {
  if (is_on_cash_basis && is_positive(against_income)) {
    warn_about_return(
        strprintf("A loss of £%.0f on %s has been set against income, which the cash basis doesn't "
                  "allow. Say \"traditional_accounting\", or take the claim out",
                  against_income.amount, business));
  }
  if (!is_above(against_income, net_capital_allowances)) return;
  warn_about_return(
      strprintf("A loss of £%.0f on %s has been set against income, but capital allowances made only £%.0f of it. "
                "The rest qualifies only if agricultural expenses made it",
                against_income.amount, business, net_capital_allowances.amount));
}

void warn_of_expense_left_out(const std::string& address, const mm_buffer& amount, const std::string& other_kind) {
  if (is_zero(amount)) return;
  warn_about_return(
      strprintf("%s\nAn expense of £%.2f has been left out: this kind of letting can't deduct it in this "
                "tax year",
                address.c_str(), amount.amount) +
      (other_kind.empty() ? "" : ". Enter its allowance, before any \"share\", as \"" + other_kind + '"'));
}

}  // namespace quay
