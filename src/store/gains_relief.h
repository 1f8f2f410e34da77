#pragma once

#include "platform/records/record.h"
#include "rules/rates.h"
#include "store/residence.h"

namespace PersonalTax {

// How the annual exempt amount is set against the gains of a year: those taxed at the highest rate come first.
class CGT_FTCR {
 public:
  // `summary` is the client's gains_page.
  CGT_FTCR(std::int32_t client_id, const quay::Record& summary, const quay::RatesData& rates,
           double annual_exempt_amount);

  double GetExemptionEntrepBand() const { return business_disposals_; }
  double GetExemptionLowerBand() const { return lower_band_; }
  double GetExemptionBasicBand() const { return basic_band_; }
  double GetExemptionResPropBand() const { return homes_; }
  double GetExemptionCarriedInterestBand() const { return carried_interest_; }

  // The credits for foreign tax that the client's gains in the return data claim.
  double GetTotalFTCRonGains() const;

 private:
  std::int32_t client_id_;
  double business_disposals_ = 0, lower_band_ = 0, basic_band_ = 0, homes_ = 0, carried_interest_ = 0;
};

// The annual exempt amount of a year, or 0 for a client who gave it up with a claim for foreign income or gains.
double exempt_amount(const Data::ResidenceData& residence, const quay::RatesData& rates);
double GetCGExemptAmount(std::int32_t tax_year, std::int32_t client_id);

}  // namespace PersonalTax
