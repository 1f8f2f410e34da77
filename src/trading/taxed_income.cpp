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

void claim_relief(const Record& income, const CForeignTaxReliefManager::SourceKey& key, int tax_year) {
  const mm_buffer gross = income.money(kGross), tax = income.money(kTax);
  Record source(income_source_page::layout());
  source.set_text(income_source_page::kCountry,
                  income.text(tax_year >= kFirstYearOfNewReturn ? kCountry : kCountryUntil2007));
  source.set_money(income_source_page::kTaxable, gross);
  source.set_money(income_source_page::kForeignTax, tax);
  source.set_yes(income_source_page::kClaimsForeignTaxRelief, true);
  source.set_text(income_source_page::kCode, "SE");
  RoundIncomeSourceRecord(source);

  track_source(key, gross, tax, tracked::kNonSavings);
  WriteIncomeSourceRecord(source, CalcSourceRateKey(gross.amount, tax.amount), kSelfEmploymentSource, 1);
  main_return_areas().main_return.set_yes(main_return_page::kHasForeignPages, true);
}

}  // namespace

mm_buffer RecordTradeIncomeTaxedAtSource(const Trade& trade, int tax_year) {
  constexpr std::size_t kPartsOfTradeYear = 4, kPartsOfSource = 5;
  const BusinessRecordType type = trade.is_partnership() ? kPartnersRecord : kRecord;
  RecordWalk walk(&trade.business_records(), {trade.client().id, type, tax_year, trade.number()}, kPartsOfTradeYear);
  mm_buffer left_out;
  for (Record income(layout()); walk.next(income);) {
    if (!income.yes(kClaimsRelief)) continue;
    const CForeignTaxReliefManager::SourceKey key(walk.key(), kPartsOfSource);
    if (foreign_tax_relief().HasEntry(key)) {
      claim_relief(income, key, tax_year);
    } else {
      left_out += income.money(kGross);
    }
  }
  return left_out;
}

}  // namespace quay
