#pragma once

#include <array>
#include <string>
#include <vector>

#include "rules/trades/averaging.h"

namespace PersonalTax {

// One tax year of a trade, as averaging needs it. Whole pounds.
struct AveragingYearEntry {
  int tax_year = 0;
  bool is_held = false;  // by the practice: else its tax can't be known
  bool is_first = false;
  bool is_last = false;
  bool has_figures = false;
  bool uses_cash_basis = false;

  double profit = 0;              // after overlap relief, without transition profit; a loss is nil
  double entered_adjustment = 0;  // of averaging that was worked out by hand
  double losses_brought_forward = 0;
  double losses_used = 0;  // of those
  bool carries_own_loss_back = false;

  bool claims_averaging = false;
  int period_length = quay::kShortAveragingPeriod;
  // Of the losses brought forward, against the averaged profits of one to four years before.
  std::array<double, quay::kLongAveragingPeriod - 1> losses_carried_back = {};
};

// One trade's claim of one tax year. The claims of its earlier years are worked out again on the way, since a year
// counts with the profit that they left it: ITTOIA 2005 s222(2).
class FarmersAveragingLogic {
 public:
  struct YearDetail {
    int tax_year = 0;
    double profit = 0;
    double averaging_adjustment = 0;
    double losses_used = 0;
    double loss_carried_back = 0;  // by this claim; negative when it sets losses free
    double losses_unused = 0;      // of those brought forward to the year, before this claim

    double averaged_profit() const { return profit + averaging_adjustment; }
    double profit_after_losses() const;
  };

  // From the year of the claim back, as far as its period and those of the claims in it reach.
  FarmersAveragingLogic(std::vector<AveragingYearEntry> years, bool is_partner);

  void SetCalcAveraging(bool on);
  void SetPeriodLength(int years);
  bool SetLossCarriedBack(int tax_year, double amount);  // true when it is another amount than before

  int GetTaxYear() const { return years_.front().tax_year; }
  bool GetCalcAveraging() const { return years_.front().claims_averaging; }
  int GetPeriodLength() const { return years_.front().period_length; }
  bool GetUsedCashBasis() const { return years_.front().uses_cash_basis; }

  bool GetAveragingApplies() const { return !claim_.details.empty(); }
  const std::vector<std::string>& refusals() const { return claim_.refusals; }  // why it doesn't, in sentences
  std::vector<std::string> warnings() const;  // those, or what the user should look at
  double GetAverageProfit() const { return claim_.averaged.average; }
  bool GetMarginalReliefApplies() const { return claim_.averaged.has_marginal_relief; }
  const std::vector<YearDetail>& GetYearDetails() const { return claim_.details; }  // newest first
  double GetAveragingAdjustment() const;                                            // of the year of the claim
  double GetTotalLossesCarriedBack() const;

  // To the profit on an earlier year's own return: what the claims of the years in between add, and what this one adds
  // beyond that.
  double added_by_earlier_claims(int tax_year) const;
  double added_by_claim(int tax_year) const;

 private:
  struct Claim {
    std::vector<std::string> refusals = {};
    quay::AveragedProfits averaged = {};
    std::vector<YearDetail> details = {};
  };
  // A year after the claims so far.
  struct Standing {
    double profit = 0;
    double added_later = 0;
    double losses_from_later = 0;
    bool was_refused = false;  // its own claim
  };

  void work_out();
  Claim claim_of(std::size_t place) const;
  std::vector<std::string> obstacles(std::size_t place) const;

  std::vector<AveragingYearEntry> years_;
  bool is_partner_;
  std::vector<Standing> standings_;  // of those years
  Claim claim_;
};

}  // namespace PersonalTax
