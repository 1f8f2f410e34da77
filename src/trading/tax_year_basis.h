#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "rules/trades/accounting_dates.h"

// For other modules of the suite: how a trade or partnership of the current client is taxed in 2024 and after. The
// answers are worked out from the practice's records when they are asked for, and are the caller's to keep. What can't
// be read throws DataException.

namespace PersonalTax {

// An accounting period, with its part of a basis period.
struct ap_defn {
  quay::AccountPeriod period;
  int days_used = 0;
  double factor = 0;
};

struct bp_defn {
  std::int32_t involvement_no = 0;
  quay::DayNumber left = quay::kNoDate;
  quay::Period dates;
  bool is_transition_bp = false;
  std::vector<ap_defn> periods = {};
};

// A partner's are the same.
using pap_defn = ap_defn;
using pbp_defn = bp_defn;

// The day that the accounts must reach, when they may end so many `days` before the basis period does.
quay::DayNumber GetLastAPEndDateForBPs(const bp_defn& basis, int days);

namespace Trades::TaxYearBasis {

struct BasisAccountingPeriod : ap_defn {
  double net_profit = 0;  // of the whole accounts, for tax
  double profit = 0;      // of the days used
};

struct BasisPart {
  quay::Period dates;
  std::vector<BasisAccountingPeriod> periods = {};
};

struct TransitionBasisModel {
  BasisPart standard_part;
  BasisPart transition_part;  // empty for a basis period that has none
};

// The year's part of the transition profit, and the losses brought forward that the year uses.
struct TransitionBasisCalculation {
  double transition_profit = 0;
  double transition_profit_carried_forward = 0;
  double loss_against_profit = 0;
  double loss_against_transition_profit = 0;
};

struct TaxYearBasisModel {
  BasisPart basis;  // its dates follow late accounting dates
  TransitionBasisCalculation calculation;
};

// None for an involvement that isn't the client's, that the year doesn't tax, or whose accounts don't cover the year.
namespace TransitionPeriod {

void SetCurrencyFields(std::int32_t client_id, int tax_year);  // for the whole engine

std::optional<TransitionBasisModel> GetTransitionBPData(std::int32_t involvement);
std::optional<TaxYearBasisModel> GetTaxYearBasis(std::int32_t involvement, int tax_year);           // none before 2025
std::optional<TransitionBasisCalculation> CreateTPPCalculationFromBasisData(const bp_defn& basis);  // none before 2024

// In a transition basis period, only the days of its standard part count. Without a model the periods stay as they
// are, and an error is reported. The first stops after a period that has no such days.
void OverwriteAPDaysUsedAndFactorForTransitionBP(bp_defn& basis);
void OverwriteAPDaysUsedAndFactorForTransitionAP(const bp_defn& basis, ap_defn& period);

}  // namespace TransitionPeriod
}  // namespace Trades::TaxYearBasis
}  // namespace PersonalTax
