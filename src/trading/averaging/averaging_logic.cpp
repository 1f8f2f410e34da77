#include "trading/averaging/averaging_logic.h"

#include <algorithm>
#include <span>
#include <utility>

#include "platform/money/money.h"
#include "platform/text/text.h"

namespace PersonalTax {
namespace {

using namespace quay;
using YearDetail = FarmersAveragingLogic::YearDetail;

std::string not_available(const std::string& why) {
  return "Farmers' averaging is not available " + why + ".";
}

std::vector<std::string> obstacles_in(const AveragingYearEntry& year, bool is_partner) {
  std::vector<std::string> why;
  if (year.is_first)
    why.emplace_back(is_partner ? "if you became a partner in the year" : "in the first year of trading");
  if (year.is_last)
    why.emplace_back(is_partner ? "if you ceased being a partner in the year" : "in the final year of trading");
  if (!why.empty()) return why;
  if (year.uses_cash_basis) return {"due to the use of cash basis"};
  if (!year.is_held) return {"with a tax year that the practice doesn't hold"};
  if (!year.has_figures) return {"without accounts for the whole basis period"};
  return {};
}

double room_for_losses(const YearDetail& year) {
  return std::max(year.averaged_profit() - year.losses_used, 0.0);
}

double losses_set_free(const YearDetail& year) {
  return std::max(year.losses_used - year.averaged_profit(), 0.0);
}

// No year takes more than its profit, or than was brought forward to it. What a lower profit no longer needs goes on
// to the later years: ITTOIA 2005 s224(1).
void carry_losses_back(const AveragingYearEntry& claim_year, std::vector<YearDetail>& details) {
  double moved = 0;
  for (std::size_t back = details.size() - 1; back > 0; --back) {
    YearDetail& year = details[back];
    year.losses_unused = std::max(std::min(year.losses_unused, claim_year.losses_brought_forward) - moved, 0.0);
    year.loss_carried_back =
        std::clamp(claim_year.losses_carried_back[back - 1], 0.0, std::min(room_for_losses(year), year.losses_unused)) -
        losses_set_free(year);
    moved += year.loss_carried_back;
  }
  details.front().losses_used = std::min(claim_year.losses_brought_forward - moved, details.front().averaged_profit());
}

}  // namespace

double YearDetail::profit_after_losses() const {
  return std::max(averaged_profit() - losses_used - loss_carried_back, 0.0);
}

FarmersAveragingLogic::FarmersAveragingLogic(std::vector<AveragingYearEntry> years, bool is_partner)
    : years_(std::move(years)), is_partner_(is_partner) {
  work_out();
}

void FarmersAveragingLogic::SetCalcAveraging(bool on) {
  years_.front().claims_averaging = on;
  work_out();
}

void FarmersAveragingLogic::SetPeriodLength(int years) {
  years_.front().period_length = years;
  work_out();
}

bool FarmersAveragingLogic::SetLossCarriedBack(int tax_year, double amount) {
  auto& losses = years_.front().losses_carried_back;
  const auto place = static_cast<std::size_t>(GetTaxYear() - 1 - tax_year);
  if (place >= losses.size() || is_equal(losses[place], amount)) return false;
  losses[place] = amount;
  work_out();
  return true;
}

void FarmersAveragingLogic::work_out() {
  standings_.clear();
  for (const AveragingYearEntry& year : years_)
    standings_.push_back({std::max(year.profit + year.entered_adjustment, 0.0)});
  standings_.front().profit = years_.front().profit;
  for (std::size_t place = years_.size() - 1; place > 0; --place) {
    const Claim earlier = claim_of(place);
    standings_[place].was_refused = !earlier.refusals.empty();
    for (std::size_t back = 0; back < earlier.details.size(); ++back) {
      const YearDetail& detail = earlier.details[back];
      Standing& standing = standings_[place + back];
      standing.profit = detail.averaged_profit();
      standing.losses_from_later += detail.loss_carried_back;
      if (back > 0) standing.added_later += detail.averaging_adjustment;
    }
  }
  claim_ = claim_of(0);
}

std::vector<std::string> FarmersAveragingLogic::obstacles(std::size_t place) const {
  const AveragingYearEntry& claim_year = years_[place];
  if (!may_average_over(claim_year.period_length, claim_year.tax_year)) {
    return {not_available(strprintf("over %d years in %d", claim_year.period_length, claim_year.tax_year))};
  }
  for (std::size_t back = 0; std::cmp_less(back, claim_year.period_length); ++back) {
    const AveragingYearEntry& year = years_.at(place + back);
    std::vector<std::string> found = obstacles_in(year, is_partner_);
    for (std::string& why : found) {
      why = not_available(why) + (back == 0 ? "" : strprintf(" The claim reaches back to %d.", year.tax_year));
    }
    if (!found.empty()) return found;
  }
  return {};
}

FarmersAveragingLogic::Claim FarmersAveragingLogic::claim_of(std::size_t place) const {
  const AveragingYearEntry& claim_year = years_[place];
  if (!claim_year.claims_averaging) return {};
  Claim claim{obstacles(place)};
  if (!claim.refusals.empty()) return claim;

  const auto period = std::span(standings_).subspan(place, static_cast<std::size_t>(claim_year.period_length));
  std::vector<double> profits;
  for (const Standing& year : period) profits.push_back(year.profit);
  claim.averaged = average_profits(profits, claim_year.tax_year);
  if (claim.averaged.profits.empty()) {
    return {{not_available("where the difference in profits between years is less than 25%")}};
  }
  for (std::size_t back = 0; back < period.size(); ++back) {
    const AveragingYearEntry& year = years_[place + back];
    const double used = year.losses_used + period[back].losses_from_later;
    claim.details.push_back({.tax_year = year.tax_year,
                             .profit = profits[back],
                             .averaging_adjustment = claim.averaged.profits[back] - profits[back],
                             .losses_used = used,
                             .losses_unused = std::max(year.losses_brought_forward - used, 0.0)});
  }
  carry_losses_back(claim_year, claim.details);
  return claim;
}

double FarmersAveragingLogic::GetAveragingAdjustment() const {
  return GetAveragingApplies() ? claim_.details.front().averaging_adjustment : 0;
}

double FarmersAveragingLogic::GetTotalLossesCarriedBack() const {
  double total = 0;
  for (const YearDetail& year : claim_.details) total += year.loss_carried_back;
  return total;
}

double FarmersAveragingLogic::added_by_earlier_claims(int tax_year) const {
  const auto place = static_cast<std::size_t>(GetTaxYear() - tax_year);
  return place < standings_.size() ? standings_[place].added_later - standings_[place].losses_from_later : 0;
}

double FarmersAveragingLogic::added_by_claim(int tax_year) const {
  const auto year = std::ranges::find(claim_.details, tax_year, &YearDetail::tax_year);
  return year == claim_.details.end() ? 0 : year->averaging_adjustment - year->loss_carried_back;
}

std::vector<std::string> FarmersAveragingLogic::warnings() const {
  std::vector<std::string> texts = claim_.refusals;
  const std::vector<YearDetail>& details = claim_.details;
  double entered = 0, taken = 0;
  for (const double loss : years_.front().losses_carried_back) entered += loss;
  for (const YearDetail& year : details) taken += std::max(year.loss_carried_back, 0.0);
  if (is_above(entered, taken)) {
    texts.push_back(
        strprintf("losses of £%.0f are set against averaged years, but only £%.0f can be.", entered, taken));
  }
  for (std::size_t back = 1; back < details.size(); ++back) {
    const YearDetail& year = details[back];
    if (const double due = std::min(room_for_losses(year), year.losses_unused);
        is_above(due, std::max(year.loss_carried_back, 0.0))) {
      texts.push_back(
          strprintf("the averaged profit of %d can take £%.0f of the losses brought forward. Enter what it takes as "
                    "loss_against_averaged_years.",
                    year.tax_year, due));
    }
    if (is_positive(losses_set_free(year))) {
      texts.push_back(
          strprintf("%d used £%.0f more of the losses brought forward than its averaged profit needs. They are "
                    "added to those brought forward to %d.",
                    year.tax_year, losses_set_free(year), GetTaxYear()));
    }
    if (standings_[back].was_refused) {
      texts.push_back(
          strprintf("the claim to averaging of %d is refused, so its profit counts as it was.", year.tax_year));
    }
    if (back + 1 < details.size() && !is_zero(years_[back].entered_adjustment)) {
      texts.push_back(
          strprintf("%d was averaged by hand, and what that did to the years before it isn't known. Please check.",
                    year.tax_year));
    }
    if (years_[back - 1].carries_own_loss_back) {
      texts.push_back(strprintf("the tax of %d is averaged without the loss that %d carries back. Please check.",
                                year.tax_year, year.tax_year + 1));
    }
  }
  return texts;
}

}  // namespace PersonalTax
