#include "store/gains_relief.h"

#include <algorithm>
#include <array>

#include "records/fields/capital_gains.h"
#include "records/session_files.h"

namespace PersonalTax {

CGT_FTCR::CGT_FTCR(std::int32_t client_id, const quay::Record& summary, const quay::RatesData& rates,
                   double annual_exempt_amount)
    : client_id_(client_id) {
  using namespace quay;
  struct Band {
    MoneyField gains;
    TaxPercentEntry rate;
    double* exemption;
  };
  std::array bands = {Band{gains_page::kCarriedInterestBand, kCarriedInterestHigherRate, &carried_interest_},
                      Band{gains_page::kHomesBand, kGainsHomesHigherRate, &homes_},
                      Band{gains_page::kOrdinaryBand, kGainsHigherRate, &basic_band_},
                      Band{gains_page::kBandBeforeJune2010, kGainsBasicBandRate, &lower_band_},
                      Band{gains_page::kClaimsBand, kGainsBusinessDisposalRate, &business_disposals_}};
  const auto& percents = rates.GetTaxPercents();
  std::stable_sort(bands.begin(), bands.end(),
                   [&](const Band& a, const Band& b) { return percents[a.rate] > percents[b.rate]; });
  double left = annual_exempt_amount;
  for (const Band& band : bands) {
    *band.exemption = std::clamp(summary.amount(band.gains), 0.0, left);
    left -= *band.exemption;
  }
}

double CGT_FTCR::GetTotalFTCRonGains() const {
  using namespace quay;
  double credits = 0;
  walk_return_records(gain_row::layout(), client_id_, gain_row::kRecord, [&](const Key&, Record& gain) {
    credits += gain.amount(gain_row::kForeignTaxCredit);
    return true;
  });
  return credits;
}

double exempt_amount(const Data::ResidenceData& residence, const quay::RatesData& rates) {
  const bool taxed_as_remitted = residence.get_ClaimingRemittanceBasis() &&
                                 !residence.get_IncomeCapGainLessThan2000() && !residence.get_ClaimPersonalAllowance();
  const bool given_up = taxed_as_remitted || Data::claims_foreign_regime(residence);
  return given_up ? 0 : rates.GetMiscellaneous().annual_exempt_amount;
}

double GetCGExemptAmount(std::int32_t tax_year, std::int32_t client_id) {
  Data::ResidenceDA residence({quay::PMCO_INT_REF::kClient, client_id}, tax_year);
  residence.Read();
  return exempt_amount(residence.get_Data(), quay::GetRates(tax_year));
}

}  // namespace PersonalTax
