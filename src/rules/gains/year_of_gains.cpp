#include "rules/gains/year_of_gains.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <tuple>

#include "platform/money/money.h"
#include "rules/gains/gains_years.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

using nlohmann::json;

const json& rates_on(DayNumber day, const RatesData& rates) {
  const json& periods = rates.group("capital_gains.rates_by_date");
  const auto has_not_ended = [day = iso_date(day)](const json& period) { return day <= period.at("to"); };
  const auto period = std::find_if(periods.begin(), periods.end(), has_not_ended);
  if (period == periods.end()) throw MissingRate("There are no rates for a gain of " + long_date(day));
  return *period;
}

double claim_figure(const Disposal& disposal, const char* figure, const RatesData& rates) {
  const std::string claim =
      disposal.claim == GainsClaim::kInvestors ? "investors_relief_" : "business_asset_disposal_relief_";
  const json& value = rates_on(disposal.sold, rates).at(claim + figure);
  if (value.is_null()) throw MissingRate("There is no " + claim + figure + " on " + long_date(disposal.sold));
  return value.get<double>();
}

double highest_rate(const Disposal& disposal, const RatesData& rates) {
  const char* kind = disposal.kind == AssetKind::kResidential       ? "residential_property"
                     : disposal.kind == AssetKind::kCarriedInterest ? "carried_interest"
                                                                    : "ordinary";
  return rates_on(disposal.sold, rates).at(kind).at("above_basic_rate_limit_percent").get<double>();
}

bool is_before_june_2010(DayNumber day) {
  return day < date_to_int(23, 6, 2010);
}

GainsBand ordinary_band_on(DayNumber day) {
  const int tax_year = tax_year_of(day);
  if (tax_year == kFirstYearOfGainsBands && is_before_june_2010(day)) return GainsBand::kBeforeJune2010;
  if (tax_year == kYearOfOctoberRates && day >= date_to_int(30, 10, 2024)) return GainsBand::kFromOctober2024;
  return GainsBand::kOrdinary;
}

// Of what no claim covers.
GainsBand band_of(const Disposal& disposal) {
  const int tax_year = tax_year_of(disposal.sold);
  const bool is_carried_interest = disposal.kind == AssetKind::kCarriedInterest;
  const bool has_own_rates = is_carried_interest || disposal.kind == AssetKind::kResidential;
  if (!has_own_rates || tax_year < kFirstYearOfRatesForHomes) return ordinary_band_on(disposal.sold);
  if (is_carried_interest && tax_year >= kFirstYearOfCarriedInterestApart) return GainsBand::kCarriedInterest;
  // The return counts a home with a claim among other property, and this is the band there that has its rates.
  if (tax_year == kYearOfOctoberRates && disposal.claim != GainsClaim::kNone) return GainsBand::kFromOctober2024;
  return GainsBand::kHomes;
}

WorkedDisposal work_out(const Disposal& disposal, const RatesData& rates) {
  WorkedDisposal worked{disposal, gain_or_loss(disposal)};
  worked.gain = std::max(0.0, worked.figures.result);
  worked.loss = std::max(0.0, -worked.figures.result);
  worked.percent_chargeable = percent_chargeable(disposal, rates);
  return worked;
}

// The limit is that of the day of the disposal, so the earlier ones come first. Of one day, those do that save the
// most, and losses spare a gain whose tax is paid by a credit for foreign tax.
std::vector<WorkedDisposal*> claims_by_day(YearOfGains& year, const RatesData& rates) {
  std::vector<WorkedDisposal*> claims;
  for (WorkedDisposal& disposal : year.disposals) {
    if (disposal.facts.claim != GainsClaim::kNone) claims.push_back(&disposal);
  }
  std::ranges::stable_sort(claims, {}, [&](const WorkedDisposal* disposal) {
    return std::tuple(disposal->facts.sold, -highest_rate(disposal->facts, rates), disposal->facts.foreign_tax_credit,
                      -disposal->gain);
  });
  return claims;
}

// Two businesses may be sold in a year, so a loss goes to the gains of its own day first.
void net_losses_of_business(const std::vector<WorkedDisposal*>& claims) {
  for (const bool of_any_day : {false, true}) {
    for (WorkedDisposal* lost : claims) {
      for (WorkedDisposal* gained : claims) {
        if (gained->facts.claim != lost->facts.claim) continue;
        if (!of_any_day && gained->facts.sold != lost->facts.sold) continue;
        const double netted = std::min(lost->loss, gained->gain);
        lost->loss -= netted;
        lost->netted += netted;
        lost->is_netted_with_other_days |= of_any_day && netted > 0;
        gained->gain -= netted;
        gained->netted += netted;
      }
    }
  }
}

void allow_claims(YearOfGains& year, const RatesData& rates) {
  const std::vector<WorkedDisposal*> claims = claims_by_day(year, rates);
  net_losses_of_business(claims);
  year.claimed_to_date = year.facts.claimed_before;
  for (WorkedDisposal* disposal : claims) {
    double& claimed = year.claimed_to_date[disposal->facts.claim];
    const double room = claim_figure(disposal->facts, "lifetime_limit", rates) - claimed;
    disposal->claimed = std::clamp(ttround(room, 0, kTruncate), 0.0, disposal->gain);
    claimed += disposal->claimed;
    if (!is_before_june_2010(disposal->facts.sold)) continue;
    disposal->four_ninths = ttround(disposal->claimed * 4 / 9, 0, kRoundUp);
    disposal->gain -= disposal->four_ninths;
  }
}

// A gain, or the part of one that has rates of its own.
struct Part {
  WorkedDisposal* disposal;
  GainsBand band;
  double rate;
  double gain;
  double left = gain;
};

// Of equal ones, a gain whose tax is paid by a credit for foreign tax comes last. Neither the tax nor the lines of a
// report depend on the order in which the disposals were entered.
std::vector<Part> parts_by_saving(YearOfGains& year, const RatesData& rates) {
  std::vector<Part> parts;
  const auto add_parts_of = [&](WorkedDisposal& disposal) {
    const auto add = [&](GainsBand band, double rate, double gain) { parts.push_back({&disposal, band, rate, gain}); };
    const Disposal& facts = disposal.facts;
    const double at_own_rate = is_before_june_2010(facts.sold) ? 0 : disposal.claimed;
    if (at_own_rate > 0) add(GainsBand::kClaims, claim_figure(facts, "percent", rates), at_own_rate);
    if (disposal.gain > at_own_rate) add(band_of(facts), highest_rate(facts, rates), disposal.gain - at_own_rate);
  };
  for (WorkedDisposal& disposal : year.disposals) add_parts_of(disposal);
  add_parts_of(year.attributed);
  std::ranges::stable_sort(parts, std::greater(), [](const Part& part) {
    return std::tuple(part.rate * part.disposal->percent_chargeable, -part.disposal->facts.foreign_tax_credit,
                      part.band, part.gain);
  });
  return parts;
}

// A trade's loss is one of the year, but no more of it is than the gains exceed all other losses by: s261C. The exempt
// amount goes first to gains that no loss meets.
LossesUsed losses_to_use(const YearOfGains& year) {
  const GainsFacts& facts = year.facts;
  LossesUsed used;
  const double gains = year.gains + year.attributed.gain;
  used.of_year = std::clamp(year.losses - facts.all_losses_against_income(), 0.0, gains);
  const double net_gains = gains - used.of_year;
  used.of_trade = std::clamp(net_gains - facts.earlier_losses, 0.0, facts.trading_losses);
  const double exempt = std::max(0.0, facts.exempt_amount - year.attributed_gains_apart());
  used.earlier = std::clamp(net_gains - used.of_trade - exempt, 0.0, facts.earlier_losses);
  return used;
}

void set_against(std::vector<Part>& parts, const LossesUsed& losses) {
  for (const auto kind : {&LossesUsed::of_year, &LossesUsed::of_trade, &LossesUsed::earlier}) {
    double loss = losses.*kind;
    for (Part& part : parts) {
      const double used = std::min(loss, part.left);
      part.disposal->losses_used.*kind += used;
      part.left -= used;
      loss -= used;
    }
  }
}

void taper_and_total(YearOfGains& year, const std::vector<Part>& parts, int tax_year) {
  const int places = tax_year < kFirstYearInPounds ? 2 : 0;
  for (const Part& part : parts) {
    const double tapered = ttround(part.left * part.disposal->percent_chargeable / 100, places, kTruncate);
    part.disposal->tapered_gain += tapered;
    year.tapered_gains += tapered;
    year.bands[part.band].before_losses += part.gain;
    year.bands[part.band].after_losses += tapered;
  }
  YearOfGains::Band& first_band = year.bands[ordinary_band_on(tax_year_start(tax_year))];
  first_band.before_losses += year.attributed_gains_apart();
  first_band.after_losses += year.attributed_gains_apart();
}

void round_in_clients_favour(GainsFacts& facts) {
  facts.attributed_gains = ttround(facts.attributed_gains, 0, kTruncate);
  const double all_against_income = ttround(facts.all_losses_against_income(), 0, kRoundUp);
  for (double* loss : {&facts.losses_against_income, &facts.trading_losses, &facts.earlier_losses}) {
    *loss = ttround(*loss, 0, kRoundUp);
  }
  // Rounded by itself, it could make more of them than there are losses.
  facts.losses_against_earlier_income = all_against_income - facts.losses_against_income;
}

}  // namespace

double YearOfGains::taxable_gains() const {
  return excess(before_exempt_amount(), facts.exempt_amount).amount;
}

YearOfGains work_out_gains(GainsFacts facts, const RatesData& rates) {
  if (rates.tax_year() >= kFirstYearInPounds) round_in_clients_favour(facts);
  YearOfGains year{std::move(facts)};
  for (const Disposal& disposal : year.facts.disposals) year.disposals.push_back(work_out(disposal, rates));
  allow_claims(year, rates);
  for (const WorkedDisposal& disposal : year.disposals) {
    year.gains += disposal.gain;
    year.losses += disposal.loss;
  }
  // Until 2025 no loss met the gains of trusts: FA 2025 Sch 12 para 53.
  if (rates.tax_year() > kLastYearOfAttributedGainsApart) {
    year.attributed = work_out({.sold = tax_year_start(rates.tax_year()), .gain = year.facts.attributed_gains}, rates);
  }
  year.losses_used = losses_to_use(year);
  std::vector<Part> parts = parts_by_saving(year, rates);
  set_against(parts, year.losses_used);
  taper_and_total(year, parts, rates.tax_year());
  return year;
}

double most_tax_on(const WorkedDisposal& disposal, const RatesData& rates) {
  const bool is_claimed = disposal.claimed > 0 && !is_below(disposal.claimed, disposal.gain);
  const double rate = is_claimed ? claim_figure(disposal.facts, "percent", rates) : highest_rate(disposal.facts, rates);
  return rate * disposal.percent_chargeable / 100;
}

double losses_on_unlisted_shares(const std::vector<Disposal>& disposals) {
  double losses = 0;
  for (const Disposal& disposal : disposals) {
    if (disposal.kind != AssetKind::kUnlistedShares || disposal.claim != GainsClaim::kNone) continue;
    losses += std::max(0.0, -gain_or_loss(disposal).result);
  }
  return losses;
}

}  // namespace quay
