#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "trading/adjustments.h"
#include "trading/averaging/averaging_logic.h"

namespace PersonalTax {

// The claims to averaging of all of a client's trades in one tax year, and what they do to the tax of earlier years.
// That tax is only kept here: session/averaging.h has it computed.
class FarmersAveragingCalc {
 public:
  struct Involvement {
    std::int32_t number;
    std::string name;
    bool is_partnership;
    FarmersAveragingLogic logic;
  };
  struct TaxLiability {
    int tax_year = 0;
    double before = 0;
    double after = 0;
    double class_2_before = 0;  // of those two
    double class_2_after = 0;
    bool requires_refresh = false;  // a claim has changed since `after` was computed

    double overpaid() const { return before - after; }
  };

  explicit FarmersAveragingCalc(int tax_year = 0) : tax_year_(tax_year) {}
  int GetTaxYear() const { return tax_year_; }

  void AddInvolvement(Involvement involvement);
  const std::vector<Involvement>& GetInvolvements() const { return involvements_; }
  Involvement* GetInvolvement(std::int32_t number);  // null when there is none
  int MaximumAveragingPeriod() const;                // of the claims that apply; 1 without any

  // For a run of an earlier year: as the claims of the years in between left it, and with this year's too.
  Adjustments CreateBeforeAdjustments(int tax_year) const { return adjustments_of(tax_year, false); }
  Adjustments CreateAdjustments(int tax_year) const { return adjustments_of(tax_year, true); }

  void SetTaxLiabilities(std::vector<TaxLiability> liabilities);
  const std::vector<TaxLiability>& GetTaxLiabilities() const { return liabilities_; }  // newest first
  const TaxLiability* GetTaxLiability(int tax_year) const;                             // null when there is none
  void SetRequiresRefresh();
  bool has_all_liabilities() const;
  double GetTaxOverpayment() const;  // below zero when more is due

 private:
  Adjustments adjustments_of(int tax_year, bool with_claims) const;

  int tax_year_;
  std::vector<Involvement> involvements_;
  std::vector<TaxLiability> liabilities_;
};

}  // namespace PersonalTax
