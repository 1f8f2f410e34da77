#include "run/capital_gains.h"

#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "records/session_files.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

constexpr int kSummaryRecord = 100, kBandRecord = 39;

void call(const std::function<bool()>& hook, std::string_view failure) {
  if (!hook || hook()) return;
  exgen_error(0, failure);
  excep_save(kCapitalAssetsWarning, kNoKind, failure);
}

}  // namespace

CapitalAssets& capital_assets() {
  static CapitalAssets hooks;
  return hooks;
}

void StartCapitalAssetsComputation() {
  call(capital_assets().compute_gains, "The capital gains could not be worked out");
}

void BringForwardCapitalLosses() {
  call(capital_assets().bring_losses_forward, "The capital losses could not be brought forward");
}

void load_gains_summary(std::int32_t client_id, int tax_year) {
  read_return_record(tax_data().CapitalGainsSummaryCopy, client_id, kSummaryRecord, tax_year);
}

void store_gains_summary(std::int32_t client_id, int tax_year) {
  Record stored(fac_layout_65000_1359());
  if (!read_return_record(stored, client_id, kSummaryRecord, tax_year)) return;
  write_return_record(tax_data().CapitalGainsSummaryCopy, client_id, kSummaryRecord, tax_year);
}

void reduce_gains_by_exempt_amount(TaxData& figures) {
  struct Band {
    std::int32_t gains, gains_after_exemption;
    double exemption;
  };
  const Band bands[] = {{65137, 65138, figures.GetCgtExemptionCarriedInterestBand()},
                        {65069, 65073, figures.GetCgtExemptionResPropBand()},
                        {65067, 65071, figures.GetCgtExemptionBasicBand()},
                        {65066, 65070, figures.GetCgtExemptionLowerBand()},
                        {65068, 65072, figures.GetCgtExemptionEntrepBand()}};
  Record& summary = figures.CapitalGainsSummaryCopy;
  for (const Band& band : bands) {
    summary.set_money(band.gains_after_exemption,
                      summary.money(band.gains) - mm_buffer(ttround(band.exemption, 0, kRoundNearest)));
  }
}

void write_gains_bands(std::int32_t client_id) {
  delete_return_records(client_id, kBandRecord, kBandRecord);
  ComputeCgtRateBands({});
}

}  // namespace quay
