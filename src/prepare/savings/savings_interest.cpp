#include "prepare/savings/savings_interest.h"

#include <algorithm>
#include <array>
#include <string>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/assessed_income.h"
#include "prepare/other_income.h"
#include "prepare/tax_limit.h"
#include "prepare/year_sources.h"
#include "records/main_return.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {
namespace {

int tax_year() {
  return current_client().tax_year;
}

// Since 2017 interest without tax was paid in full.
bool paid_in_full(const Record& entry, std::int32_t tax) {
  constexpr int kFirstYear = 2017;
  return tax_year() >= kFirstYear && ttdoubcmp(entry.amount(tax), 0) == 0;
}

void report_to_tracker(double gross, double tax) {
  foreign_tax_relief().AddNonResidentAmountA(gross);
  foreign_tax_relief().AddNonResidentAmountB(tax);
}

void answer_savings_question(MainReturnAreas& areas, std::initializer_list<MoneyField> amounts) {
  if (answer_question(areas.main_return, 30100, amounts)) areas.planner.set_integer(42007, 1);
}

void add_untaxed_accounts(MainReturnAreas& areas) {
  constexpr BasisFields kBasis{4852, 4853, 4855, 4856, 4857};
  for (const YearAccount& account : read_year_accounts(20, 22, 67)) {
    std::string description = "UK bank Interest not taxed before receipt\n" + account.institution.text(750) + "\n";
    const std::string number = account.record.text(4854);
    if (!number.empty()) description += "Bank Account no: " + number + "\n";
    const mm_buffer interest = assess_income(account, kBasis, account.total(902), description).amount;
    areas.main_return.add(30101, interest);
    areas.planner.add(42004, interest);
  }
}

void AddTaxedInterestRecords(int account_type, int entry_type, MainReturnAreas& areas) {
  for (const YearSource& account : read_year_sources(account_type, entry_type)) {
    const bool untaxed = account.record.yes(1304);
    for (const Record& entry : account.entries) {
      if (!untaxed && !paid_in_full(entry, 1306)) {
        add_fields(areas.main_return, {{30102, 1302}, {30103, 1306}}, entry, account.share);
        continue;
      }
      const std::int32_t interest = untaxed || IsMegaSet(entry.money(1305)) ? 1305 : 1302;
      add_fields(areas.main_return, {{30101, interest}}, entry, account.share);
      add_fields(areas.planner, {{42004, interest}}, entry, account.share);
      areas.planner.set_yes(42006, true);
    }
  }
}

// Other savings fall into ten categories, numbered as the fields that hold the deduction charged to each.
constexpr std::int32_t kFirstDeduction = 43100;
using NetByCategory = std::array<double, 10>;
constexpr std::size_t kAnnuities = 5;

// Annuities count as other savings until 2007, and since then like interest of a bank.
void AddSavingsRecords43_50(MainReturnAreas& areas, NetByCategory* net = nullptr) {
  for (const YearSource& annuity : read_year_sources(43, 50)) {
    for (const Record& entry : annuity.entries) {
      const mm_buffer gross = times(entry.money(2201), annuity.share);
      const mm_buffer tax = times(entry.money(2202), annuity.share);
      areas.planner.add(42024, gross);
      areas.planner.add(42025, tax);
      if (net) {
        areas.main_return.add(30114, gross);
        areas.main_return.add(30113, tax);
        net->at(kAnnuities) += (gross - tax).amount;
      } else if (paid_in_full(entry, 2202)) {
        areas.main_return.add(30101, gross);
      } else {
        areas.main_return.add(30102, gross - tax);
        areas.main_return.add(30103, tax);
      }
    }
  }
}

// 70 pounds of an ordinary account's interest were free of tax until 2011.
void DeductNationalSavingsExemption(mm_buffer& interest, int tax_year) {
  constexpr int kLastYear = 2011;
  constexpr double kExempt = 70;
  if (tax_year <= kLastYear) interest.amount -= kExempt;
  interest.amount = std::max(interest.amount, 0.0);
}

struct SavingsRecords {
  int source_type;
  int entry_type;
  std::int32_t gross;
  std::int32_t tax;
  std::size_t taxed_category;
  std::size_t untaxed_category;
  std::int32_t planner_gross;  // of what was taxed
  std::int32_t planner_tax;
};
constexpr SavingsRecords kOtherSavings[] = {
    {41, 48, 1701, 1702, 1, 2, 42001, 42002},  // loans
    {42, 49, 1801, 1802, 3, 4, 42024, 42025},  // government securities
    {77, 78, 1801, 1802, 8, 9, 42001, 42002},  // other securities
    {59, 60, 2600, 2601, 6, 7, 42001, 42002},  // other income that counts as savings
};

void AddSavingsRecordPair(const SavingsRecords& records, MainReturnAreas& areas, NetByCategory& net) {
  for (const YearSource& source : read_year_sources(records.source_type, records.entry_type)) {
    if (records.source_type == kOtherIncomeType && !is_savings_income(source.record)) continue;
    for (const Record& entry : source.entries) {
      const mm_buffer gross = times(entry.money(records.gross), source.share);
      const mm_buffer tax = times(entry.money(records.tax), source.share);
      areas.main_return.add(30114, gross);
      areas.main_return.add(30113, tax);
      const bool taxed = ttdoubcmp(tax.amount, 0) != 0;
      net[taxed ? records.taxed_category : records.untaxed_category] += (gross - tax).amount;
      areas.planner.add(taxed ? records.planner_gross : 42004, gross);
      if (taxed) areas.planner.add(records.planner_tax, tax);
    }
  }
}

void AddUntaxedOtherSavings(MainReturnAreas& areas) {
  constexpr BasisFields kBasis{954, 955, 957, 958, 959};
  const std::int32_t total = tax_year() < kFirstYearInPounds ? 30114 : 30101;
  const double before = areas.main_return.amount(total);
  for (const YearSource& source : read_year_sources(24, 25)) {
    const std::string description =
        "Other Income Savings interest (not taxed)\nSource desc: " + source.record.text(950) + "\n";
    const mm_buffer interest = assess_income(source, kBasis, source.total(1000), description).amount;
    areas.main_return.add(total, interest);
    areas.planner.add(42004, interest);
  }
  if (total == 30101) {
    round_fields(areas.main_return, {total}, TruncateForYear);
    foreign_tax_relief().AddNonResidentAmountA(areas.main_return.amount(total) - before);
  }
}

// The part of a deduction that an income bears.
double AllocateSavingsDeduction(double& remaining, double net) {
  const double charged = std::clamp(net, 0.0, remaining);
  remaining -= charged;
  return charged;
}

void charge_deduction(MainReturnAreas& areas, double deduction, const NetByCategory& net) {
  struct Charge {
    std::size_t category;
    std::int32_t planner_field;
  };
  constexpr Charge kOrder[] = {{3, 42024}, {4, 42004}, {8, 42001}, {9, 42004}, {6, 42001},
                               {7, 42004}, {1, 42001}, {2, 42004}, {5, 42024}};
  for (const Charge& charge : kOrder) {
    const double charged = AllocateSavingsDeduction(deduction, net[charge.category]);
    areas.savings_deduction.set_money(kFirstDeduction + static_cast<std::int32_t>(charge.category), charged);
    areas.planner.add(charge.planner_field, -charged);
  }
}

void take_off(Record& main_return, std::int32_t field, double deduction) {
  mm_buffer value = main_return.money(field);
  value.amount = std::max(value.amount - deduction, 0.0);
  main_return.set_money(field, value);
}

}  // namespace

void PrepareBoxes10_1To10_4(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  add_untaxed_accounts(areas);
  AddTaxedInterestRecords(32, 79, areas);
  AddTaxedInterestRecords(33, 80, areas);
  AddTaxedInterestRecords(34, 81, areas);
  AddTaxedInterestRecords(35, 82, areas);
  if (tax_year() >= kFirstYearInPounds) AddSavingsRecords43_50(areas);
  round_fields(main_return, {30101}, TruncateForYear);

  if (tax_year() >= kFirstYearInPounds && ttdoubcmp(main_return.amount(30102), 1) < 0) {
    main_return.set_money(30102, {});
    main_return.set_money(30103, {});
  }
  round_fields(main_return, {30103}, RoundUpPence);
  check_tax_limit(main_return, "10.3", TaxedAmount::AfterTax, 30102, 30103, TaxedIncome::Interest);
  main_return.set_money(30104, main_return.money(30102) + main_return.money(30103));
  round_fields(main_return, {30104}, TruncateForYear);
  if (tax_year() < kFirstYearInPounds) round_fields(main_return, {30102}, TruncatePence);

  foreign_tax_relief().AddNonResidentAmountA(main_return.amount(30101));
  report_to_tracker(main_return.amount(30104), main_return.amount(30103));
  answer_savings_question(areas, {30101, 30102, 30103, 30104});
}

void PrepareBoxes10_5To10_7(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const bool before_2017 = tax_year() < 2017;
  for (const YearSource& trust : read_year_sources(40, 47)) {
    for (const Record& entry : trust.entries) {
      add_fields(main_return, {{30106, 1602}}, entry, trust.share);
      const bool taxed = !before_2017 && !paid_in_full(entry, 1602);
      add_fields(main_return, {{taxed ? 30105 : 30107, 1601}}, entry, trust.share);
      if (taxed) add_fields(main_return, {{30105, 1602}}, entry, -trust.share);
    }
  }
  if (tax_year() < kFirstYearInPounds) round_fields(main_return, {30106}, RoundUpPence);
  round_fields(main_return, {30107}, TruncatePence);
  check_tax_limit(main_return, "10.6", TaxedAmount::BeforeTax, 30107, 30106, TaxedIncome::Interest);
  if (before_2017) main_return.set_money(30105, main_return.money(30107) - main_return.money(30106));
  round_fields(main_return, {30105}, TruncatePence);

  const double net_and_tax = before_2017 ? 0 : main_return.amount(30105) + main_return.amount(30106);
  report_to_tracker(main_return.amount(30107) + net_and_tax, main_return.amount(30106));
  answer_savings_question(areas, {30105, 30106, 30107});
}

void PrepareNationalSavingsBoxes(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  constexpr int kOrdinaryAccount = 1, kTaxedBonds = 6;
  constexpr BasisFields kBasis{852, 853, 856, 857, 858};
  mm_buffer ordinary, other;
  for (const YearSource& savings : read_year_sources(19, 66)) {
    const int kind = savings.record.integer(851);
    if (kind == kTaxedBonds) {
      for (const Record& entry : savings.entries) {
        add_fields(main_return, {{paid_in_full(entry, 4803) ? 30108 : 30109, 4800}, {30110, 4803}}, entry,
                   savings.share);
      }
      continue;
    }
    std::string description = "National Savings: " + savings.record.text(850) + "\n";
    const std::string number = savings.record.text(855);
    if (!number.empty()) description += "Account/Bond no.: " + number + "\n";
    (kind == kOrdinaryAccount ? ordinary : other) +=
        assess_income(savings, kBasis, savings.total(4800), description).amount;
  }
  areas.planner.add(42000, ordinary);
  areas.planner.add(42004, other);
  DeductNationalSavingsExemption(ordinary, tax_year());
  main_return.add(30108, ordinary + other);

  round_fields(main_return, {30108, 30109}, TruncateForYear);
  round_fields(main_return, {30110}, RoundUpPence);
  check_tax_limit(main_return, "10.10", TaxedAmount::AfterTax, 30109, 30110, TaxedIncome::Interest);
  main_return.set_money(30111, main_return.money(30109) + main_return.money(30110));
  round_fields(main_return, {30111}, TruncatePence);

  foreign_tax_relief().AddNonResidentAmountA(main_return.amount(30108));
  report_to_tracker(main_return.amount(30111), main_return.amount(30110));
  answer_savings_question(areas, {30108, 30109, 30110, 30111});
}

void PrepareBoxes10_12To10_14(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  NetByCategory net{};
  for (const SavingsRecords& records : kOtherSavings) AddSavingsRecordPair(records, areas, net);
  AddUntaxedOtherSavings(areas);
  if (tax_year() < kFirstYearInPounds) AddSavingsRecords43_50(areas, &net);
  // Charges on accrued income, less the reliefs. Until 1998 a positive balance is other income.
  const double accrued = SumWeldRecords64().amount - SumWeldRecords10014().amount;
  const double charge = tax_year() >= 1999 ? std::max(accrued, 0.0) : 0;
  if (tax_year() < kFirstYearInPounds) main_return.add(30114, charge);

  round_fields(main_return, {30113}, RoundUpPence);
  round_fields(main_return, {30114}, TruncatePence);
  check_tax_limit(main_return, "10.13", TaxedAmount::BeforeTax, 30114, 30113, TaxedIncome::Interest);
  const bool form_asks_for_net = GetFacsformYear() >= 2000 && GetFacsformYear() < kFirstYearInPounds;
  if (form_asks_for_net || ttdoubcmp(main_return.amount(30113), 0) != 0) {
    main_return.set_money(30112, main_return.money(30114) - main_return.money(30113));
    round_fields(main_return, {30112}, TruncateForYear);
  }
  if (tax_year() >= kFirstYearInPounds) main_return.add(30114, charge);

  const double deduction = std::max(-accrued, 0.0);
  take_off(main_return, 30114, deduction);
  take_off(main_return, 30112, deduction);
  charge_deduction(areas, deduction, net);
  report_to_tracker(main_return.amount(30114), main_return.amount(30113));
  answer_savings_question(areas, {30101, 30112, 30113, 30114});
}

}  // namespace quay
