#include "trading/taxed_income.h"

#include "platform/records/record_walk.h"
#include "prepare/income_source.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/fields/self_employment.h"
#include "records/main_return.h"
#include "rules/tax_years.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {
namespace {

using namespace trade_taxed_income;

RecordWalk walk_taxed_income(const Trade& trade, int tax_year) {
  constexpr std::size_t kPartsOfTradeYear = 4;
  const BusinessRecordType type = trade.is_partnership() ? kPartnersRecord : kRecord;
  return RecordWalk(&trade.business_records(), {trade.client().id, type, tax_year, trade.number()}, kPartsOfTradeYear);
}

struct IncomeKind {
  int for_tracker;
  mm_buffer IncomeByKind::*left_out;
};

IncomeKind TaxDeductedIncomeKind(const Record& income) {
  if (income.letter(kKind) == kInterest) return {tracked::kFurtherSavings, &IncomeByKind::interest};
  if (income.letter(kKind) == kDividends) return {tracked::kFurtherDividends, &IncomeByKind::dividends};
  return {tracked::kNonSavings, &IncomeByKind::profit};
}

void claim_relief(const Trade& trade, const Record& income, const CForeignTaxReliefManager::SourceKey& key,
                  int tax_year) {
  const mm_buffer gross = income.money(kGross), tax = income.money(kTax);
  Record source(income_source_page::layout());
  source.set_text(income_source_page::kCountry,
                  income.text(tax_year >= kFirstYearOfNewReturn ? kCountry : kCountryUntil2007));
  source.set_money(income_source_page::kTaxable, gross);
  source.set_money(income_source_page::kForeignTax, tax);
  source.set_yes(income_source_page::kClaimsForeignTaxRelief, true);
  source.set_text(income_source_page::kCode, trade.is_partnership() ? "PN" : "SE");
  RoundIncomeSourceRecord(source);

  track_source(key, gross, tax, TaxDeductedIncomeKind(income).for_tracker);
  WriteIncomeSourceRecord(source, CalcSourceRateKey(gross.amount, tax.amount),
                          trade.is_partnership() ? kPartnershipSource : kSelfEmploymentSource, 1);
  main_return_areas().main_return.set_yes(main_return_page::kHasForeignPages, true);
}

}  // namespace

IncomeByKind RecordTradeIncomeTaxedAtSource(const Trade& trade, int tax_year) {
  constexpr std::size_t kPartsOfSource = 5;
  RecordWalk walk = walk_taxed_income(trade, tax_year);
  IncomeByKind left_out;
  for (Record income(layout()); walk.next(income);) {
    if (!income.yes(kClaimsRelief)) continue;
    const CForeignTaxReliefManager::SourceKey key(walk.key(), kPartsOfSource);
    if (foreign_tax_relief().HasEntry(key)) {
      claim_relief(trade, income, key, tax_year);
    } else {
      left_out.*TaxDeductedIncomeKind(income).left_out += income.money(kGross);
    }
  }
  return left_out;
}

TaxedAbroad taxed_abroad(const Trade& trade, int tax_year) {
  RecordWalk walk = walk_taxed_income(trade, tax_year);
  TaxedAbroad sums;
  for (Record income(layout()); walk.next(income);) {
    const auto kind = TaxDeductedIncomeKind(income).left_out;
    if (income.yes(kClaimsRelief)) {
      sums.with_credit.*kind += income.money(kGross);
    } else if (kind == &IncomeByKind::profit && tax_year >= kFirstYearOfNewReturn) {
      sums.tax_as_expense += income.money(kTax);
    } else {
      sums.unrelieved_tax += income.money(kTax);
    }
  }
  return sums;
}

double GetPartnershipForeignTaxDeduction(const Trade& trade, int tax_year) {
  return to_pounds(taxed_abroad(trade, tax_year).tax_as_expense, kRoundUp).amount;
}

}  // namespace quay
