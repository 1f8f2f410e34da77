#include "run/capital_gains.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "prepare/gains/capital_gains_step.h"
#include "prepare/gains/capital_losses.h"
#include "records/client_years.h"
#include "records/fields/capital_gains.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "worksheets/worksheets.h"

namespace quay {

void StartCapitalAssetsComputation(const PMCO_INT_REF& client, int tax_year) {
  if (prepare_capital_gains(client, tax_year)) {
    Record& main_return = main_return_areas().main_return;
    main_return.set_yes(main_return_page::kHasCapitalGainsPages, true);
    answer_gains_questions(main_return, client, tax_year);
  }
  read_return_record(tax_data().CapitalGainsSummaryCopy, client.id, gains_page::kRecord, tax_year);
}

void reduce_gains_by_exempt_amount(TaxData& figures) {
  using namespace gains_page;
  struct Band {
    MoneyField gains, taxable;
    double exemption;
  };
  const Band bands[] = {{kCarriedInterestBand, kTaxableCarriedInterest, figures.GetCgtExemptionCarriedInterestBand()},
                        {kHomesBand, kTaxableHomes, figures.GetCgtExemptionResPropBand()},
                        {kOrdinaryBand, kTaxableOrdinary, figures.GetCgtExemptionBasicBand()},
                        {kBandBeforeJune2010, kTaxableBeforeJune2010, figures.GetCgtExemptionLowerBand()},
                        {kClaimsBand, kTaxableClaims, figures.GetCgtExemptionEntrepBand()}};
  Record& summary = figures.CapitalGainsSummaryCopy;
  for (const Band& band : bands) {
    summary.set_money(band.taxable, summary.money(band.gains) - to_pounds(band.exemption, kRoundNearest));
  }
}

void store_gains_summary(std::int32_t client_id, int tax_year) {
  Record stored(gains_page::layout());
  if (!read_return_record(stored, client_id, gains_page::kRecord, tax_year)) return;
  write_return_record(tax_data().CapitalGainsSummaryCopy, client_id, gains_page::kRecord, tax_year);
}

void write_gains_bands(std::int32_t client_id) {
  delete_return_records(client_id, tax_band::kRecord, tax_band::kRecord);
  ComputeCgtRateBands({});
}

void list_gains(TaxFigures& figures, std::int32_t client_id) {
  figures.CgtGainsRecords.clear();
  walk_return_records(gain_row::layout(), client_id, gain_row::kRecord, [&](const Key&, Record& row) {
    figures.CgtGainsRecords.push_back({row.integer(gain_row::kAssetNumber), row.amount(gain_row::kGain),
                                       row.amount(gain_row::kGainAfterLosses), row.amount(gain_row::kLossesUsed),
                                       row.amount(gain_row::kEarlierLossesUsed)});
    return true;
  });
  const Record& summary = figures.CapitalGainsSummaryCopy;
  figures.CgtTotalsRecord = {.income_losses_used = summary.amount(gains_page::kTradingLossesUsed),
                             .brought_forward_losses_used = summary.amount(gains_page::kAllEarlierLossesUsed),
                             .losses_against_income = summary.amount(gains_page::kLossesAgainstIncome),
                             .losses_against_earlier_income = summary.amount(gains_page::kLossesAgainstEarlierIncome)};
}

void BringForwardCapitalLosses() {
  const CurrentClientContext& current = current_client();
  const std::vector<int> years = years_of_client(current.client_id);
  const auto next = std::ranges::upper_bound(years, current.tax_year);
  if (next != years.end()) kCapitalLosses.carry(current.int_ref(), current.tax_year, *next);
}

}  // namespace quay
