#pragma once

#include <map>
#include <vector>

#include "platform/money/money.h"
#include "rules/gains/disposal.h"

namespace quay {

// From a year's disposals to the gains that bear tax. The tax itself depends on the client's income, and is left to the
// tax rules.

// Gains that have had a claim so far. Each of the two has a limit for life: s169N, s169VC.
using ClaimedGains = std::map<GainsClaim, double>;

struct GainsFacts {
  std::vector<Disposal> disposals = {};
  double attributed_gains = 0;  // of trusts, s87: they bear the rates of the year's beginning
  // The parts of the year's losses: ITA 2007 s131, s132(1). The second relieves the year before.
  double losses_against_income = 0, losses_against_earlier_income = 0;
  double trading_losses = 0;  // claimed against gains: s261B
  double earlier_losses = 0;
  ClaimedGains claimed_before = {};
  double exempt_amount = 0;

  double all_losses_against_income() const { return losses_against_income + losses_against_earlier_income; }
};

// Gains that bear the same rates. Until 2010 all are ordinary.
enum class GainsBand { kOrdinary, kBeforeJune2010, kFromOctober2024, kHomes, kCarriedInterest, kClaims };

struct LossesUsed {
  double of_year = 0, of_trade = 0, earlier = 0;
  double total() const { return of_year + of_trade + earlier; }
};

struct WorkedDisposal {
  Disposal facts;
  GainOrLoss figures;
  double claimed = 0;      // the part of the gain that the limit of its claim has room for
  double four_ninths = 0;  // what the claim took off the gain, before 23 June 2010
  double gain = 0;         // after that; 0 of a loss
  double loss = 0;         // above zero
  double netted = 0;       // is off both the gain and the loss: a business is sold as a whole, s169N(1)
  bool is_netted_with_other_days = false;
  LossesUsed losses_used = {};
  double percent_chargeable = 100;
  double tapered_gain = 0;      // after losses
  double credit_above_tax = 0;  // of the claim for foreign tax; known once the tax is

  double credit_allowed() const { return facts.foreign_tax_credit - credit_above_tax; }
  double gain_after_losses() const { return gain - losses_used.total(); }
  // It may only meet gains on disposals to the same person: s18.
  bool is_loss_with_connection() const { return is_positive(loss) && !facts.particulars.connection.empty(); }
};

struct YearOfGains {
  struct Band {
    double before_losses = 0, after_losses = 0;  // before the exempt amount; the second after taper
  };

  GainsFacts facts;
  std::vector<WorkedDisposal> disposals = {};  // as they were entered
  WorkedDisposal attributed = {};              // the gains of trusts that losses meet: none until 2025
  double gains = 0, losses = 0;
  LossesUsed losses_used = {};
  double tapered_gains = 0;              // after losses
  std::map<GainsBand, Band> bands = {};  // with the attributed gains
  ClaimedGains claimed_to_date = {};

  Band band(GainsBand which) const { return bands.contains(which) ? bands.at(which) : Band(); }
  double attributed_gains_apart() const { return facts.attributed_gains - attributed.gain; }
  double before_exempt_amount() const { return tapered_gains + attributed_gains_apart(); }
  double taxable_gains() const;
  double unused_losses_of_year() const { return losses - facts.all_losses_against_income() - losses_used.of_year; }
  double unused_earlier_losses() const { return facts.earlier_losses - losses_used.earlier; }
  double losses_carried_forward() const { return unused_losses_of_year() + unused_earlier_losses(); }
};

// The losses of the year are used in full, earlier ones only down to the exempt amount (s1K). Both meet the gains first
// on which they save most (s1F): those with the highest rate, or with the least taper.
YearOfGains work_out_gains(GainsFacts facts, const RatesData& rates);

// Percent of the gain, where the basic rate band has no room for it.
double most_tax_on(const WorkedDisposal& disposal, const RatesData& rates);

// The most that can be set against income: the year's losses on unlisted shares.
double losses_on_unlisted_shares(const std::vector<Disposal>& disposals);

}  // namespace quay
