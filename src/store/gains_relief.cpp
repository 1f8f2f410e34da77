#include "store/gains_relief.h"

#include <algorithm>
#include <array>

#include "records/fields/capital_gains.h"

namespace PersonalTax {

CGT_FTCR::CGT_FTCR(const quay::Record& summary, const quay::RatesData& rates, double annual_exempt_amount) {
  using namespace quay::gains_page;
  struct Band {
    quay::MoneyField gains;
    quay::TaxPercentEntry rate;
    double* exemption;
  };
  std::array bands = {Band{kCarriedInterestBand, quay::kCarriedInterestHigherRate, &carried_interest_},
                      Band{kHomesBand, quay::kGainsHomesHigherRate, &homes_},
                      Band{kOrdinaryBand, quay::kGainsHigherRate, &basic_band_},
                      Band{kBandBeforeJune2010, quay::kGainsBasicBandRate, &lower_band_},
                      Band{kClaimsBand, quay::kGainsBusinessDisposalRate, &business_disposals_}};
  const auto& percents = rates.GetTaxPercents();
  std::stable_sort(bands.begin(), bands.end(),
                   [&](const Band& a, const Band& b) { return percents[a.rate] > percents[b.rate]; });
  double left = annual_exempt_amount;
  for (const Band& band : bands) {
    *band.exemption = std::clamp(summary.amount(band.gains), 0.0, left);
    left -= *band.exemption;
  }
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
