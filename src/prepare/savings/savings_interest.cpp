#include "prepare/savings/savings_interest.h"

#include <algorithm>
#include <map>
#include <string>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/assessed_income.h"
#include "prepare/other_income.h"
#include "prepare/tax_limit.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/other_income.h"
#include "records/fields/planner.h"
#include "records/fields/savings.h"
#include "records/main_return.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {
namespace {

namespace page = main_return_page;

// Since banks stopped taking tax off, an entry without tax was paid in full, whatever its source says.
bool paid_in_full(const mm_buffer& tax) {
  return current_tax_year() >= kFirstYearOfSavingsAllowance && is_zero(tax);
}

// A non-resident's tax on savings is limited to what was taken off them: ITA 2007 s811.
void note_disregarded_income(double gross, double tax = 0) {
  foreign_tax_relief().AddNonResidentAmountA(gross);
  foreign_tax_relief().AddNonResidentAmountB(tax);
}

void answer_savings_question(MainReturnAreas& areas, std::initializer_list<MoneyField> amounts) {
  if (answer_question(areas.main_return, page::kHasSavingsIncome, amounts)) {
    areas.planner.set_integer(planner_page::kHasSavings, 1);
  }
}

// Banks and building societies

void add_untaxed_accounts(MainReturnAreas& areas) {
  using namespace untaxed_account;
  constexpr BasisFields kBasis{kOpened, kClosed, kPriorYearIncome, kTaxpayerElection, kRevenueElection};
  for (const YearAccount& account :
       read_year_accounts(savings_institution::kRecord, untaxed_account::kRecord, untaxed_account_interest::kRecord)) {
    const std::string description =
        describe_untaxed_account(account.institution.text(savings_institution::kName), account.record.text(kNumber));
    const mm_buffer interest =
        assess_income(account, kBasis, account.total(untaxed_account_interest::kAmount), description).amount;
    areas.main_return.add(page::kUntaxedInterest, interest);
    areas.planner.add(planner_page::kUntaxedInterest, interest);
  }
}

void AddTaxedInterestRecords(YearRecordType account_type, YearRecordType entry_type, MainReturnAreas& areas) {
  using namespace taxed_account_interest;
  for (const YearSource& account : read_year_sources(account_type, entry_type)) {
    const bool is_paid_gross = account.record.yes(taxed_account::kIsPaidGross);
    for (const Record& entry : account.entries) {
      if (!is_paid_gross && !paid_in_full(entry.money(kTax))) {
        areas.main_return.add(page::kTaxedInterestNet, account.share_of(entry, kNet));
        areas.main_return.add(page::kTaxedInterestTax, account.share_of(entry, kTax));
        continue;
      }
      const bool entered_as_gross = is_paid_gross || IsMegaSet(entry.money(kPaidGross));
      const mm_buffer interest = account.share_of(entry, entered_as_gross ? kPaidGross : kNet);
      areas.main_return.add(page::kUntaxedInterest, interest);
      areas.planner.add(planner_page::kUntaxedInterest, interest);
      areas.planner.set_yes(planner_page::kHasUntaxedBankInterest, true);
    }
  }
}

// National Savings

void add_taxed_bonds(Record& main_return, const YearSource& bonds) {
  using namespace national_savings_interest;
  for (const Record& entry : bonds.entries) {
    main_return.add(paid_in_full(entry.money(kTax)) ? page::kUntaxedNationalSavings : page::kNationalSavingsNet,
                    bonds.share_of(entry, kAmount));
    main_return.add(page::kNationalSavingsTax, bonds.share_of(entry, kTax));
  }
}

mm_buffer assess_untaxed_national_savings(const YearSource& savings) {
  using namespace national_savings;
  constexpr BasisFields kBasis{kOpened, kClosed, kPriorYearIncome, kTaxpayerElection, kRevenueElection};
  std::string description = "National Savings: " + savings.record.text(kName) + "\n";
  const std::string number = savings.record.text(kNumber);
  if (!number.empty()) description += "Account/Bond no.: " + number + "\n";
  return assess_income(savings, kBasis, savings.total(national_savings_interest::kAmount), description).amount;
}

// 70 pounds of an ordinary account's interest were free of tax until 2011.
void DeductNationalSavingsExemption(mm_buffer& interest, int tax_year) {
  constexpr int kLastYear = 2011;
  constexpr double kExempt = 70;
  interest = excess(interest, tax_year <= kLastYear ? kExempt : 0);
}

// Other savings

// Relief for accrued income is shared out among categories of savings.
struct Category {
  MoneyField relief;   // the part that it bears
  MoneyField planned;  // the planner's total that it counts in
  friend auto operator<=>(const Category&, const Category&) = default;
};
constexpr Category kTaxedGilts{savings_deduction_page::kTaxedGilts, planner_page::kGiltsAndAnnuities};
constexpr Category kUntaxedGilts{savings_deduction_page::kUntaxedGilts, planner_page::kUntaxedInterest};
constexpr Category kTaxedSecurities{savings_deduction_page::kTaxedSecurities, planner_page::kTaxedInterest};
constexpr Category kUntaxedSecurities{savings_deduction_page::kUntaxedSecurities, planner_page::kUntaxedInterest};
constexpr Category kTaxedOtherIncome{savings_deduction_page::kTaxedOtherIncome, planner_page::kTaxedInterest};
constexpr Category kUntaxedOtherIncome{savings_deduction_page::kUntaxedOtherIncome, planner_page::kUntaxedInterest};
constexpr Category kTaxedLoans{savings_deduction_page::kTaxedLoans, planner_page::kTaxedInterest};
constexpr Category kUntaxedLoans{savings_deduction_page::kUntaxedLoans, planner_page::kUntaxedInterest};
constexpr Category kAnnuities{savings_deduction_page::kAnnuities, planner_page::kGiltsAndAnnuities};
constexpr Category kOrderOfRelief[] = {kTaxedGilts,        kUntaxedGilts,     kTaxedSecurities,
                                       kUntaxedSecurities, kTaxedOtherIncome, kUntaxedOtherIncome,
                                       kTaxedLoans,        kUntaxedLoans,     kAnnuities};

using NetByCategory = std::map<Category, double>;

// Purchased life annuities count as other savings until 2007, and since then, without `net`, like interest of a bank.
void AddSavingsRecords43_50(MainReturnAreas& areas, NetByCategory* net = nullptr) {
  for (const YearSource& annuity : read_year_sources(life_annuity::kRecord, life_annuity_payment::kRecord)) {
    for (const Record& entry : annuity.entries) {
      const mm_buffer gross = annuity.share_of(entry, life_annuity_payment::kGross);
      const mm_buffer tax = annuity.share_of(entry, life_annuity_payment::kTax);
      areas.planner.add(planner_page::kGiltsAndAnnuities, gross);
      areas.planner.add(planner_page::kTaxOnGiltsAndAnnuities, tax);
      if (net) {
        areas.main_return.add(page::kOtherSavingsGross, gross);
        areas.main_return.add(page::kOtherSavingsTax, tax);
        (*net)[kAnnuities] += (gross - tax).amount;
      } else if (paid_in_full(entry.money(life_annuity_payment::kTax))) {
        areas.main_return.add(page::kUntaxedInterest, gross);
      } else {
        areas.main_return.add(page::kTaxedInterestNet, gross - tax);
        areas.main_return.add(page::kTaxedInterestTax, tax);
      }
    }
  }
}

struct SavingsRecords {
  YearRecordType source, entry;
  MoneyField gross, tax;
  Category taxed, untaxed;
  MoneyField planned_tax;
};
constexpr SavingsRecords kOtherSavings[] = {
    {loan_made::kRecord, loan_made_interest::kRecord, loan_made_interest::kGross, loan_made_interest::kTax, kTaxedLoans,
     kUntaxedLoans, planner_page::kTaxOnInterest},
    {interest_security::kOfGovernment, security_interest::kOfGovernment, security_interest::kGross,
     security_interest::kTax, kTaxedGilts, kUntaxedGilts, planner_page::kTaxOnGiltsAndAnnuities},
    {interest_security::kOfOtherIssuer, security_interest::kOfOtherIssuer, security_interest::kGross,
     security_interest::kTax, kTaxedSecurities, kUntaxedSecurities, planner_page::kTaxOnInterest},
    {other_income_source::kRecord, other_income_entry::kRecord, other_income_entry::kGross, other_income_entry::kTax,
     kTaxedOtherIncome, kUntaxedOtherIncome, planner_page::kTaxOnInterest},
};

void AddSavingsRecordPair(const SavingsRecords& records, MainReturnAreas& areas, NetByCategory& net) {
  for (const YearSource& source : read_year_sources(records.source, records.entry)) {
    if (records.source == other_income_source::kRecord && !is_savings_income(source.record)) continue;
    for (const Record& entry : source.entries) {
      const mm_buffer gross = source.share_of(entry, records.gross);
      const mm_buffer tax = source.share_of(entry, records.tax);
      areas.main_return.add(page::kOtherSavingsGross, gross);
      areas.main_return.add(page::kOtherSavingsTax, tax);
      const Category& category = is_zero(tax) ? records.untaxed : records.taxed;
      net[category] += (gross - tax).amount;
      areas.planner.add(category.planned, gross);
      if (!is_zero(tax)) areas.planner.add(records.planned_tax, tax);
    }
  }
}

// The new return has one box for all untaxed interest.
void AddUntaxedOtherSavings(MainReturnAreas& areas) {
  using namespace untaxed_source;
  constexpr BasisFields kBasis{kBegan, kEnded, kPriorYearIncome, kTaxpayerElection, kRevenueElection};
  const bool is_new_return = current_tax_year() >= kFirstYearOfNewReturn;
  const MoneyField box = is_new_return ? page::kUntaxedInterest : page::kOtherSavingsGross;
  const double before = areas.main_return.amount(box);
  for (const YearSource& source : read_year_sources(untaxed_source::kRecord, untaxed_source_interest::kRecord)) {
    const std::string description =
        "Other Income Savings interest (not taxed)\nSource desc: " + source.record.text(kName) + "\n";
    const mm_buffer interest =
        assess_income(source, kBasis, source.total(untaxed_source_interest::kAmount), description).amount;
    areas.main_return.add(box, interest);
    areas.planner.add(planner_page::kUntaxedInterest, interest);
  }
  if (is_new_return) {
    round_fields(areas.main_return, {box}, TruncateForYear);
    note_disregarded_income(areas.main_return.amount(box) - before);
  }
}

// The part of a deduction that an income bears.
double AllocateSavingsDeduction(double& remaining, double net) {
  const double charged = std::clamp(net, 0.0, remaining);
  remaining -= charged;
  return charged;
}

void relieve_accrued_income(MainReturnAreas& areas, double relief, NetByCategory& net) {
  if (const mm_buffer unused = excess(relief, areas.main_return.money(page::kOtherSavingsGross)); is_positive(unused)) {
    warn_about_return("The relief for accrued income exceeds the interest on securities by " + Mega2Text(unused) +
                      ". That part has no relief in this year.");
  }
  for (const MoneyField box : {page::kOtherSavingsGross, page::kOtherSavingsNet}) {
    areas.main_return.set_money(box, excess(areas.main_return.money(box), relief));
  }
  for (const Category& category : kOrderOfRelief) {
    const double borne = AllocateSavingsDeduction(relief, net[category]);
    areas.savings_deduction.set_money(category.relief, borne);
    areas.planner.add(category.planned, -borne);
  }
}

bool form_always_asks_for_net() {
  constexpr int kFirstYear = 2000;
  return GetFacsformYear() >= kFirstYear && GetFacsformYear() < kFirstYearOfNewReturn;
}

}  // namespace

// Banks, building societies and the like.
void PrepareBoxes10_1To10_4(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const bool is_new_return = current_tax_year() >= kFirstYearOfNewReturn;
  add_untaxed_accounts(areas);
  AddTaxedInterestRecords(taxed_account::kOfBank, taxed_account_interest::kOfBank, areas);
  AddTaxedInterestRecords(taxed_account::kOfBuildingSociety, taxed_account_interest::kOfBuildingSociety, areas);
  AddTaxedInterestRecords(taxed_account::kOfDepositTaker, taxed_account_interest::kOfDepositTaker, areas);
  AddTaxedInterestRecords(taxed_account::kOfOtherPayer, taxed_account_interest::kOfOtherPayer, areas);
  if (is_new_return) AddSavingsRecords43_50(areas);
  round_fields(main_return, {page::kUntaxedInterest}, TruncateForYear);

  // Less than a pound doesn't show, so its tax mustn't either.
  if (is_new_return && is_below(main_return.money(page::kTaxedInterestNet), 1)) {
    main_return.set_money(page::kTaxedInterestNet, {});
    main_return.set_money(page::kTaxedInterestTax, {});
  }
  round_fields(main_return, {page::kTaxedInterestTax}, RoundUpPence);
  check_tax_limit(main_return, "10.3", TaxedAmount::AfterTax, page::kTaxedInterestNet, page::kTaxedInterestTax,
                  TaxedIncome::Interest);
  main_return.set_money(page::kTaxedInterestGross, main_return.sum({page::kTaxedInterestNet, page::kTaxedInterestTax}));
  round_fields(main_return, {page::kTaxedInterestGross}, TruncateForYear);
  if (!is_new_return) round_fields(main_return, {page::kTaxedInterestNet}, TruncatePence);

  note_disregarded_income(main_return.amount(page::kUntaxedInterest));
  note_disregarded_income(main_return.amount(page::kTaxedInterestGross), main_return.amount(page::kTaxedInterestTax));
  answer_savings_question(
      areas, {page::kUntaxedInterest, page::kTaxedInterestNet, page::kTaxedInterestTax, page::kTaxedInterestGross});
}

// Unit trusts. Since their interest may be paid in full, the gross box holds only that, and the net box the rest.
void PrepareBoxes10_5To10_7(MainReturnAreas& areas) {
  constexpr MoneyField kNet = page::kUnitTrustInterestNet, kTax = page::kUnitTrustInterestTax,
                       kGross = page::kUnitTrustInterestGross;
  Record& main_return = areas.main_return;
  const bool all_in_gross_box = current_tax_year() < kFirstYearOfSavingsAllowance;
  for (const YearSource& trust : read_year_sources(unit_trust::kRecord, unit_trust_interest::kRecord)) {
    for (const Record& entry : trust.entries) {
      const mm_buffer gross = trust.share_of(entry, unit_trust_interest::kGross);
      const mm_buffer tax = trust.share_of(entry, unit_trust_interest::kTax);
      main_return.add(kTax, tax);
      if (all_in_gross_box || paid_in_full(entry.money(unit_trust_interest::kTax))) {
        main_return.add(kGross, gross);
      } else {
        main_return.add(kNet, gross - tax);
      }
    }
  }
  if (current_tax_year() < kFirstYearOfNewReturn) round_fields(main_return, {kTax}, RoundUpPence);
  round_fields(main_return, {kGross}, TruncatePence);
  check_tax_limit(main_return, "10.6", TaxedAmount::BeforeTax, kGross, kTax, TaxedIncome::Interest);
  if (all_in_gross_box) main_return.set_money(kNet, main_return.money(kGross) - main_return.money(kTax));
  round_fields(main_return, {kNet}, TruncatePence);

  const mm_buffer income = all_in_gross_box ? main_return.money(kGross) : main_return.sum({kNet, kTax, kGross});
  note_disregarded_income(income.amount, main_return.amount(kTax));
  answer_savings_question(areas, {kNet, kTax, kGross});
}

void PrepareNationalSavingsBoxes(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  mm_buffer ordinary, other;
  for (const YearSource& savings : read_year_sources(national_savings::kRecord, national_savings_interest::kRecord)) {
    const int kind = savings.record.integer(national_savings::kKind);
    if (kind == national_savings::kTaxedBonds) {
      add_taxed_bonds(main_return, savings);
    } else {
      (kind == national_savings::kOrdinaryAccount ? ordinary : other) += assess_untaxed_national_savings(savings);
    }
  }
  areas.planner.add(planner_page::kOrdinaryAccountInterest, ordinary);
  areas.planner.add(planner_page::kUntaxedInterest, other);
  DeductNationalSavingsExemption(ordinary, current_tax_year());
  main_return.add(page::kUntaxedNationalSavings, ordinary + other);

  round_fields(main_return, {page::kUntaxedNationalSavings, page::kNationalSavingsNet}, TruncateForYear);
  round_fields(main_return, {page::kNationalSavingsTax}, RoundUpPence);
  check_tax_limit(main_return, "10.10", TaxedAmount::AfterTax, page::kNationalSavingsNet, page::kNationalSavingsTax,
                  TaxedIncome::Interest);
  main_return.set_money(page::kNationalSavingsGross,
                        main_return.sum({page::kNationalSavingsNet, page::kNationalSavingsTax}));
  round_fields(main_return, {page::kNationalSavingsGross}, TruncatePence);

  note_disregarded_income(main_return.amount(page::kUntaxedNationalSavings));
  note_disregarded_income(main_return.amount(page::kNationalSavingsGross),
                          main_return.amount(page::kNationalSavingsTax));
  answer_savings_question(areas, {page::kUntaxedNationalSavings, page::kNationalSavingsNet, page::kNationalSavingsTax,
                                  page::kNationalSavingsGross});
}

// Securities and everything else, with the accrued income scheme: ITA 2007 Part 12.
void PrepareBoxes10_12To10_14(MainReturnAreas& areas) {
  constexpr MoneyField kNet = page::kOtherSavingsNet, kTax = page::kOtherSavingsTax, kGross = page::kOtherSavingsGross;
  Record& main_return = areas.main_return;
  const bool is_new_return = current_tax_year() >= kFirstYearOfNewReturn;
  NetByCategory net;
  for (const SavingsRecords& records : kOtherSavings) AddSavingsRecordPair(records, areas, net);
  AddUntaxedOtherSavings(areas);
  if (!is_new_return) AddSavingsRecords43_50(areas, &net);

  // The old return counts a charge in the net box too.
  const mm_buffer accrued = accrued_income();
  const mm_buffer charge =
      current_tax_year() >= kFirstYearOfAccruedIncomeAsSavings ? not_below_zero(accrued) : mm_buffer();
  if (!is_new_return) main_return.add(kGross, charge);
  round_fields(main_return, {kTax}, RoundUpPence);
  round_fields(main_return, {kGross}, TruncatePence);
  check_tax_limit(main_return, "10.13", TaxedAmount::BeforeTax, kGross, kTax, TaxedIncome::Interest);
  if (form_always_asks_for_net() || !is_zero(main_return.money(kTax))) {
    main_return.set_money(kNet, main_return.money(kGross) - main_return.money(kTax));
    round_fields(main_return, {kNet}, TruncateForYear);
  }
  if (is_new_return) main_return.add(kGross, charge);
  relieve_accrued_income(areas, not_below_zero(minus(accrued)).amount, net);

  note_disregarded_income(main_return.amount(kGross), main_return.amount(kTax));
  answer_savings_question(areas, {page::kUntaxedInterest, kNet, kTax, kGross});
}

}  // namespace quay
