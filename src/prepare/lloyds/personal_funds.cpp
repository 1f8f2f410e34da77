#include <string>
#include <string_view>

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/assessed_income.h"
#include "prepare/lloyds/lloyds.h"
#include "prepare/tax_limit.h"
#include "prepare/year_sources.h"
#include "records/fields/lloyds.h"
#include "records/iterators.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace lloyds_page;

constexpr int kFirstYearOfUkTaxOnForeignDividends = 2005, kFirstYearOfCreditOnForeignDividends = 2009;

// The funds' year is the calendar year, so that two tax years have dividends from before a change of their tax.

bool is_before_dividend_rates(DayNumber paid) {
  return current_tax_year() == kFirstYearOfDividendRates && paid <= date_to_int(5, 4, kFirstYearOfDividendRates - 1);
}

bool is_before_credits_ended(DayNumber paid) {
  return paid != kNoDate && paid <= date_to_int(5, 4, kFirstYearOfDividendAllowance - 1);
}

// What the tax on a row is checked against, until 2000.
enum class Rate { kOfInterest, kOfDividends, kOfEarlierDividends };

double LloydsTaxRate(Rate rate) {
  if (rate == Rate::kOfEarlierDividends && current_tax_year() == kFirstYearOfDividendRates) {
    return GetRates(current_tax_year() - 1).GetTaxPercents()[kStartingRate];
  }
  return GetTaxLimitRate(current_tax_year(),
                         rate == Rate::kOfInterest ? TaxedIncome::Interest : TaxedIncome::Dividends);
}

void add_net(Record& page, const TaxedRow& row, const mm_buffer& net, const mm_buffer& tax) {
  page.add(row.net, net);
  page.add(row.tax, tax);
}

// Of a row whose net amount and tax were gathered. The box is named in a warning about its tax.
void gross_up(Record& page, const TaxedRow& row, std::string_view box, Rate rate) {
  round_fields(page, {row.net}, TruncateForYear);
  round_fields(page, {row.tax}, RoundUpForYear);
  if (IsMegaSet(page.money(row.tax)))
    check_tax_limit(page, box, TaxedAmount::AfterTax, row.net, row.tax, LloydsTaxRate(rate));
  page.set_money(row.gross, page.sum({row.net, row.tax}));
  round_fields(page, {row.gross}, RoundUpFrom2008);
}

// UK interest

void add_untaxed_accounts(Record& page) {
  using namespace lloyds_untaxed_account;
  constexpr BasisFields kBasis{kOpened, kClosed, kPriorYearIncome, kTaxpayerElection, kRevenueElection};
  for (const YearAccount& account : read_year_accounts(lloyds_institution::kRecord, lloyds_untaxed_account::kRecord,
                                                       lloyds_untaxed_interest::kRecord)) {
    const std::string description =
        describe_untaxed_account(account.institution.text(lloyds_institution::kName), account.record.text(kNumber));
    page.add(kUntaxedInterest,
             assess_income(account, kBasis, account.total(lloyds_untaxed_interest::kAmount), description).amount);
  }
}

void AddLloydsInterestPairs(YearRecordType account_type, YearRecordType entry_type, Record& page) {
  using namespace lloyds_account_interest;
  for (const YearSource& account : read_year_sources(account_type, entry_type)) {
    if (account.record.yes(lloyds_account::kIsPaidGross)) {
      page.add(kUntaxedInterest, account.total(kPaidGross));
    } else {
      add_net(page, kTaxedInterestRow, account.total(kNet), account.total(kTax));
    }
  }
}

void ComputeLloydsBox3L3(Record& page) {
  add_untaxed_accounts(page);
  AddLloydsInterestPairs(lloyds_account::kOfBank, lloyds_account_interest::kOfBank, page);
  AddLloydsInterestPairs(lloyds_account::kOfBuildingSociety, lloyds_account_interest::kOfBuildingSociety, page);
  AddLloydsInterestPairs(lloyds_account::kOfDepositTaker, lloyds_account_interest::kOfDepositTaker, page);
  AddLloydsInterestPairs(lloyds_account::kOfOtherPayer, lloyds_account_interest::kOfOtherPayer, page);
  round_fields(page, {kUntaxedInterest}, TruncateForYear);
  gross_up(page, kTaxedInterestRow, "3L.3", Rate::kOfInterest);
}

void ComputeLloydsBox3L5B(Record& page) {
  using namespace lloyds_national_savings_interest;
  for (const YearSource& savings :
       read_year_sources(lloyds_national_savings::kRecord, lloyds_national_savings_interest::kRecord)) {
    const bool is_taxed =
        savings.record.integer(lloyds_national_savings::kKind) == lloyds_national_savings::kTaxedBonds;
    add_net(page, kNationalSavingsRow, savings.total(kAmount), is_taxed ? savings.total(kTax) : mm_buffer());
  }
  gross_up(page, kNationalSavingsRow, "3L.5B", Rate::kOfInterest);
}

void ComputeLloydsBox3L7(Record& page) {
  constexpr TaxedRow row = kUnitTrustInterestRow;
  for (const YearSource& trust : read_year_sources(lloyds_unit_trust::kRecord, lloyds_unit_trust_interest::kRecord)) {
    page.add(row.gross, trust.total(lloyds_unit_trust_interest::kGross));
    page.add(row.tax, trust.total(lloyds_unit_trust_interest::kTax));
  }
  round_fields(page, {row.tax}, RoundUpForYear);
  round_fields(page, {row.gross}, RoundUpFrom2008);
  check_tax_limit(page, "3L.7", TaxedAmount::BeforeTax, row.gross, row.tax, TaxedIncome::Interest);
  page.set_money(row.net, page.money(row.gross) - page.money(row.tax));
  round_fields(page, {row.net}, TruncateForYear);
}

void ComputeLloydsBox3L10(Record& page) {
  using namespace lloyds_securities_interest;
  WELD_SINGLE found(current_tax_year(), current_client().client_id, lloyds_securities_interest::kRecord,
                    lloyds_securities_interest::layout());
  while (found.get()) add_net(page, kSecuritiesRow, found.record().money(kNet), found.record().money(kTax));
  gross_up(page, kSecuritiesRow, "3L.10", Rate::kOfInterest);
}

// The accrued income scheme. In pence in every year.
void ComputeLloydsOtherAmounts(Record& page) {
  const mm_buffer charges = total_of_records(lloyds_accrued_charge::kRecord,
                                             {lloyds_accrued_charge::kAmount, lloyds_accrued_charge::kFurtherAmount});
  const mm_buffer reliefs = total_of_records(lloyds_accrued_relief::kRecord,
                                             {lloyds_accrued_relief::kAmount, lloyds_accrued_relief::kFurtherAmount}) +
                            total_of_records(lloyds_other_relief::kRecord, {lloyds_other_relief::kAmount});
  page.set_money(kAccruedCharges, to_pence(charges, kTruncate));
  page.set_money(kAccruedReliefs, to_pence(reliefs, kRoundUp));
  page.set_money(kAccruedIncome, page.money(kAccruedCharges) - page.money(kAccruedReliefs));
}

// UK dividends

struct Dividend {
  mm_buffer amount, tax;
  DayNumber paid;
};

// A row of dividends, and the row of those among them that were paid before their tax changed.
struct DividendRows {
  TaxedRow later, earlier;
  std::string_view box;
};
constexpr DividendRows kOfCompanies{kCompanyDividendsRow, kEarlierCompanyDividendsRow, "3L.19"};
constexpr DividendRows kOfUnitTrusts{kUnitTrustDividendsRow, kEarlierUnitTrustDividendsRow, "3L.22"};
constexpr DividendRows kInStock{kStockDividendsRow, kEarlierStockDividendsRow, "3L.27"};
constexpr DividendRows kNonQualifying{kDistributionsRow, kEarlierDistributionsRow, "3L.36"};

void add_dividend(Record& page, const DividendRows& rows, const Dividend& dividend) {
  add_net(page, is_before_dividend_rates(dividend.paid) ? rows.earlier : rows.later, dividend.amount, dividend.tax);
}

// In 2017 those that still had a credit stand in both rows.
void add_cash_dividend(Record& page, const DividendRows& rows, const Dividend& dividend) {
  add_dividend(page, rows, dividend);
  if (current_tax_year() == kFirstYearOfDividendAllowance && is_before_credits_ended(dividend.paid)) {
    page.add(rows.earlier.net, dividend.amount);
  }
}

void add_company_dividends(Record& page) {
  using namespace lloyds_dividend;
  for (const Record& record : read_year_records(lloyds_dividend::kRecord)) {
    const Dividend dividend{record.money(kAmount), record.money(kTax), record.date(kPaid)};
    const char kind = record.letter(kKind);
    if (kind == kCash) add_cash_dividend(page, kOfCompanies, dividend);
    if (kind == kStock) add_dividend(page, kInStock, dividend);
    if (kind == lloyds_dividend::kForeignIncome)
      add_net(page, kForeignIncomeDividendsRow, dividend.amount, dividend.tax);
  }
}

void add_unit_trust_dividends(Record& page) {
  using namespace lloyds_unit_trust_dividend;
  for (const Record& record : read_year_records(lloyds_unit_trust_dividend::kRecord)) {
    const Dividend dividend{record.money(kAmount), record.money(kTax), record.date(kPaid)};
    const char kind = record.letter(kKind);
    if (kind == lloyds_dividend::kCash) add_cash_dividend(page, kOfUnitTrusts, dividend);
    if (kind == lloyds_dividend::kForeignIncome)
      add_net(page, kUnitTrustForeignIncomeDividendsRow, dividend.amount, dividend.tax);
  }
}

void add_distributions(Record& page) {
  using namespace lloyds_distribution;
  const bool has_credit = current_tax_year() <= kFirstYearOfDividendAllowance;
  for (const Record& record : read_year_records(lloyds_distribution::kRecord)) {
    const Dividend dividend{record.money(kAmount), record.money(kTax), record.date(kPaid)};
    if (record.yes(kIsQualifying)) {
      add_cash_dividend(page, kOfCompanies, {dividend.amount, has_credit ? dividend.tax : mm_buffer(), dividend.paid});
    } else {
      add_dividend(page, kNonQualifying, dividend);
    }
  }
}

void gross_up(Record& page, const DividendRows& rows) {
  if (current_tax_year() == kFirstYearOfDividendRates) {
    gross_up(page, rows.earlier, std::string(rows.box) + "A", Rate::kOfEarlierDividends);
  } else {
    round_fields(page, {rows.earlier.net}, TruncateForYear);
  }
  gross_up(page, rows.later, rows.box, Rate::kOfDividends);
}

// Income from abroad

void add_foreign_income(Record& page, const ForeignRow& row, const Record& entry) {
  using namespace lloyds_foreign_income;
  add_fields(page, {{row.amount, kAmount}, {row.foreign_tax, kTaxAbroad}, {row.uk_tax, kUkTax}}, entry);
}

void finish_foreign_row(Record& page, const ForeignRow& row) {
  round_fields(page, {row.foreign_tax, row.uk_tax}, RoundUpForYear);
  round_fields(page, {row.amount}, RoundUpFrom2008);
  page.set_money(row.net, excess(page.money(row.amount), page.sum({row.foreign_tax, row.uk_tax})));
  round_fields(page, {row.net}, TruncateForYear);
}

void add_foreign_records(Record& page, const ForeignRow& row, YearRecordType type) {
  for (const Record& entry : read_year_records(type)) add_foreign_income(page, row, entry);
  finish_foreign_row(page, row);
}

bool was_paid_in_time_of_credit(const Record& dividend) {
  if (current_tax_year() >= kFirstYearOfDividendAllowance)
    return is_before_credits_ended(dividend.date(lloyds_foreign_income::kPaid));
  return current_tax_year() >= kFirstYearOfCreditOnForeignDividends;
}

// Answers their tax credit, a ninth: ITTOIA 2005 s397A.
mm_buffer add_foreign_dividends(Record& page) {
  using namespace lloyds_foreign_income;
  mm_buffer with_credit, without_credit;
  for (const YearSource& company : read_year_sources(lloyds_foreign_company::kRecord, kOfDividends)) {
    for (const Record& dividend : company.entries) {
      add_foreign_income(
          page, is_before_dividend_rates(dividend.date(kPaid)) ? kEarlierForeignDividendsRow : kForeignDividendsRow,
          dividend);
      if (!was_paid_in_time_of_credit(dividend)) continue;
      (company.record.yes(lloyds_foreign_company::kHasNoCredit) ? without_credit : with_credit) +=
          dividend.sum({kAmount, kTaxAbroad, kUkTax});
    }
  }
  finish_foreign_row(page, kEarlierForeignDividendsRow);
  finish_foreign_row(page, kForeignDividendsRow);
  const mm_buffer credit = to_pounds(with_credit.amount / 9, kTruncate);
  tax_data().ForeignLloydsFigures[ForeignLloydsFigure::kLloydsDividendsWithoutCredit] = without_credit.amount;
  tax_data().ForeignLloydsFigures[ForeignLloydsFigure::kCreditOnLloydsDividends] = credit.amount;
  return credit;
}

}  // namespace

void ComputeLloydsBlock1(Record& page) {
  ComputeLloydsBox3L3(page);
  ComputeLloydsBox3L5B(page);
  ComputeLloydsBox3L7(page);
  ComputeLloydsBox3L10(page);
  ComputeLloydsOtherAmounts(page);
  page.set_money(kUkInterest, page.money(kUntaxedInterest));
  for (const TaxedRow& row : {kTaxedInterestRow, kNationalSavingsRow, kUnitTrustInterestRow, kSecuritiesRow}) {
    page.add(kTaxOnUkInterest, page.money(row.tax));
    page.add(kUkInterest, page.money(row.gross));
  }
  page.set_money(kUkInterestAfterAccruals, not_below_zero(page.sum({kUkInterest, kAccruedIncome})));
}

void ComputeLloydsBlock2(Record& page) {
  add_company_dividends(page);
  add_unit_trust_dividends(page);
  add_distributions(page);
  for (const DividendRows& rows : {kOfCompanies, kNonQualifying, kOfUnitTrusts, kInStock}) gross_up(page, rows);
  gross_up(page, kForeignIncomeDividendsRow, "3L.30", Rate::kOfEarlierDividends);
  gross_up(page, kUnitTrustForeignIncomeDividendsRow, "3L.33", Rate::kOfEarlierDividends);

  const auto add_up = [&](MoneyField gross, MoneyField tax, std::initializer_list<TaxedRow> rows) {
    for (const TaxedRow& row : rows) {
      page.add(gross, page.money(row.gross));
      page.add(tax, page.money(row.tax));
    }
  };
  add_up(kDividends, kTaxCredits, {kOfCompanies.later, kOfUnitTrusts.later});
  add_up(kEarlierDividends, kTaxOnEarlierDividends, {kOfCompanies.earlier, kOfUnitTrusts.earlier});
  add_up(kDividendsWithNotionalTax, kNotionalTax,
         {kInStock.later, kForeignIncomeDividendsRow, kUnitTrustForeignIncomeDividendsRow, kNonQualifying.later});
  add_up(kEarlierDividendsWithNotionalTax, kEarlierNotionalTax, {kInStock.earlier, kNonQualifying.earlier});
}

void ComputeLloydsBlock3(Record& page) {
  add_foreign_records(page, kForeignInterestRow, lloyds_foreign_income::kOfInterest);
  add_foreign_records(page, kOtherForeignIncomeRow, lloyds_foreign_income::kOfOtherIncome);
  const mm_buffer credit = add_foreign_dividends(page);
  for (const ForeignRow& row :
       {kForeignInterestRow, kOtherForeignIncomeRow, kEarlierForeignDividendsRow, kForeignDividendsRow}) {
    page.add(kForeignTaxOnFunds, page.money(row.foreign_tax));
    page.add(kForeignIncome, page.money(row.amount));
  }
  page.set_money(kUkTaxOnForeignIncome, page.sum({kForeignInterestRow.uk_tax, kOtherForeignIncomeRow.uk_tax,
                                                  kEarlierForeignDividendsRow.uk_tax}));
  if (current_tax_year() >= kFirstYearOfUkTaxOnForeignDividends)
    page.add(kUkTaxOnForeignIncome, page.money(kUkTaxOnForeignDividends));

  mm_buffer notional_tax_left_out;
  if (current_tax_year() >= kFirstYearOfCreditOnForeignDividends) {
    page.set_money(kForeignDividendsRow.net, not_below_zero(page.money(kForeignDividendsRow.amount) + credit));
    page.add(kForeignIncome, page.sum({kForeignDividendsRow.foreign_tax, kForeignDividendsRow.uk_tax}) + credit);
    notional_tax_left_out = page.money(kDistributionsRow.tax);
  }
  page.set_money(kIncomeOfFunds,
                 page.sum({kUkInterestAfterAccruals, kDividends, kEarlierDividends, kDividendsWithNotionalTax,
                           kEarlierDividendsWithNotionalTax, kForeignIncome}) -
                     notional_tax_left_out);
}

}  // namespace quay
