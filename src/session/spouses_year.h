#pragma once

#include <optional>

#include "platform/suite/suite.h"

namespace quay {

// The husband, wife or civil partner, where the practice holds the same year of both.

// Marriage allowance as it stands in a partner's year.
struct PassingAllowance {
  bool gives = false;
  double passed = 0;    // 0 when the partner can't give or receive it
  double given_up = 0;  // of the own allowance: nothing in the year in which the other one dies
};

// What marriage allowance would be worth to a partner.
struct AllowanceAtStake {
  double cost = 0;    // of giving it
  double saving = 0;  // by receiving it, as far as there is tax
};

// What the client's warnings need of the spouse's year.
struct SpousesYear {
  std::optional<PassingAllowance> passing;  // when marriage allowance passes from one to the other
  bool pays_above_basic_rate = false;
  AllowanceAtStake allowance;
  double untaxed_interest = 0;  // that the spouse could have beside the own
};
// Only when there is a question that it answers. It computes that year, so the current client's own run comes after it.
std::optional<SpousesYear> spouses_year_in_question(Telemetry::TaxCalc::TriggerSourceId trigger);

// By somebody's last run. Who pays more than the basic rate can neither give nor receive marriage allowance.
bool pays_above_basic_rate();
AllowanceAtStake allowance_at_stake();
double most_saved_by_marriage_allowance();

// By the client's last run: whether one of the two has child benefit, and its charge may belong to the other.
bool child_benefit_may_stand_with_wrong_spouse();
// Nothing without figures. It computes that year, so the client's own run has to come again.
std::optional<double> spouses_adjusted_net_income(Telemetry::TaxCalc::TriggerSourceId trigger);

// For after the client's last run.
void warn_of_marriage_allowance_to_wrong_partner(const SpousesYear& spouse);
void warn_of_child_benefit(double spouses_income);
void warn_of_shares(const std::optional<SpousesYear>& spouse);

}  // namespace quay
