#include "prepare/gains/capital_gains_step.h"

#include <algorithm>
#include <set>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "prepare/gains/gains_records.h"
#include "prepare/losses_carried_back.h"
#include "records/fields/capital_gains.h"
#include "records/fields/main_return.h"
#include "records/session_files.h"
#include "rules/gains/gains_years.h"
#include "rules/tax_years.h"
#include "store/employment.h"
#include "store/involvements.h"
#include "store/residence.h"
#include "store/told_year.h"

namespace quay {
namespace {

void warn_about(const WorkedDisposal& disposal, const RatesData& rates) {
  const Disposal& facts = disposal.facts;
  if (const DayNumber died = current_client().client.date_of_death; died != kNoDate && facts.sold > died) {
    warn_about_gains(facts.asset + ": the client died on " + long_date(died) +
                     ", before this disposal. It is the estate's " + "(TCGA 1992 s62): leave it out.");
  }
  const double gain = disposal.figures.result;
  if (facts.claim != GainsClaim::kNone && is_below(disposal.claimed, gain - disposal.netted)) {
    warn_about_gains(facts.asset + ": " + Mega2Text(gain - disposal.netted - disposal.claimed) +
                     " of the gain is above the lifetime limit of its claim, and is taxed in full.");
  }
  if (facts.claim != GainsClaim::kNone && is_positive(disposal.loss)) {
    warn_about_gains(facts.asset +
                     ": the business was sold at a loss in all, for which there is no relief. Take \"claim\" out of " +
                     "its disposals.");
  } else if (disposal.is_netted_with_other_days) {
    warn_about_gains(
        facts.asset + ": the loss is set against gains with a claim on other days. If they are of another business, " +
        "this one was sold at a loss in all, for which there is no relief: take \"claim\" out of its disposals.");
  }
  if (has_taper(rates) && facts.acquired == kNoDate && is_positive(gain)) {
    warn_about_gains(facts.asset + ": the gain has no taper relief, since it isn't known when the asset was acquired.");
  }
}

void warn_of_losses_with_connections(const std::vector<WorkedDisposal>& disposals) {
  for (const WorkedDisposal& disposal : disposals) {
    if (!disposal.is_loss_with_connection()) continue;
    double gains = 0;
    for (const WorkedDisposal& other : disposals) {
      const bool is_to_same_person =
          equal_ignoring_case(other.facts.particulars.connection, disposal.facts.particulars.connection);
      if (is_to_same_person) gains += other.gain - other.loss;
    }
    if (!is_below(gains, 0)) continue;
    warn_about_gains(disposal.facts.asset +
                     ": the loss is set against all gains. If the buyer is a connected person, it may only meet " +
                     "gains on disposals to that person (TCGA 1992 s18): then lower its \"cost\" until those of the " +
                     "year cover all such losses; without any, leave it out.");
  }
}

// A gain on a home here is taxed within weeks of the sale, and once more with the year's return unless that tax is
// told. So is one on other land of somebody who lives abroad: FA 2019 Sch 2.
void warn_of_property_returns(const YearOfGains& year, bool is_resident, const RatesData& rates) {
  if (rates.tax_year() < kFirstYearOfPropertyReturns) return;
  std::vector<WorkedDisposal> properties = year.disposals;
  std::erase_if(properties, [&](const WorkedDisposal& disposal) {
    const Disposal& facts = disposal.facts;
    const bool is_taxed_early =
        facts.kind == AssetKind::kResidential || (facts.kind == AssetKind::kLand && !is_resident);
    return !is_taxed_early || facts.foreign_tax > 0 || facts.has_relief_of_new_resident();
  });
  double taxed = -year.facts.exempt_amount, paid = 0, most = 0;
  for (const WorkedDisposal& property : properties) {
    taxed += property.gain_after_losses();
    paid += property.facts.tax_paid.value_or(0);
    most += property.gain * most_tax_on(property, rates) / 100;
  }
  if (is_above(paid, most)) {
    const bool may_relieve_all_owners = std::ranges::any_of(properties, [](const WorkedDisposal& property) {
      return property.facts.share_percent < 100 && !property.facts.reliefs.empty();
    });
    warn_about_gains(
        strprintf("\"tax_paid\" on property is £%.2f, but the client's own gain bears £%.2f at most. If that is "
                  "the tax of all owners, enter only the client's part.",
                  paid, most) +
        (may_relieve_all_owners ? " So too with the \"reliefs\", which \"share\" doesn't divide." : ""));
  }
  for (const WorkedDisposal& property : properties) {
    if (property.facts.tax_paid || !is_positive(taxed) || !is_positive(property.gain_after_losses())) continue;
    const bool is_land = property.facts.kind == AssetKind::kLand;
    if (!is_land && is_zero(property.facts.relief(GainsRelief::kPrivateResidence))) {
      warn_about_gains(
          property.facts.asset +
          ": leave it out if it was the client's only home throughout, as it isn't taxed. If the client once lived "
          "there, enter \"private_residence\" among its \"reliefs\". The tax that was paid with a UK property return "
          "soon after the sale is \"tax_paid\"; say 0 if there was none, as for one abroad.");
      continue;
    }
    warn_about_gains(
        property.facts.asset + ": a gain on " + (is_land ? "land" : "a home") +
        " in the United Kingdom is taxed soon after the sale, with a UK property return, and here once more. Enter "
        "that tax as \"tax_paid\"; 0 if there was none, as for one abroad.");
  }
}

using Told = std::optional<JsonValue>;

// The assets of those disposals in a client's file. A share of 100 stands in no record, nor does a claim of "none".
template <typename Condition>
std::set<std::string> assets_told(const Told& told, Condition is_meant) {
  std::set<std::string> assets;
  if (!told) return assets;
  for (const JsonValue& disposal : entries_of(*told, "disposals")) {
    if (is_meant(disposal)) assets.insert(text_in(disposal, "asset"));
  }
  return assets;
}

constexpr int kYearsOfClaim = 3;  // after a trade has ended: s169I(4)

// "200 shares of Marsh Ltd" name "marsh", but not "mar".
bool names_company(const std::string& asset, const std::string& company) {
  const std::vector<std::string> words = split(asset, ' ');
  for (auto first = words.begin(); first != words.end(); ++first) {
    std::string name;
    for (auto last = first; last != words.end() && name.size() < company.size(); ++last) {
      name += letters_and_digits(*last);
      if (name == company) return true;
    }
  }
  return false;
}

std::vector<std::string> directors_companies(const PMCO_INT_REF& client, int tax_year, const Told& told) {
  using namespace PersonalTax::Data;
  std::vector<std::string> companies;
  for (int year = tax_year - kYearsOfClaim; year <= tax_year; ++year) {
    const Told told_then = year == tax_year ? told : told_year(client, year);
    if (!told_then) continue;
    for (const JsonValue& job : entries_of(*told_then, "employments")) {
      if (says_yes(&job, "director")) companies.push_back(name_of_company(job, "employer"));
    }
  }
  return companies;
}

bool has_ended_trade(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  InvolvementsDA trades(client);
  trades.Read(InvolvementsDA::kTrades, tax_year_start(tax_year - kYearsOfClaim), tax_year_end(tax_year));
  return std::ranges::any_of(trades.get_Trades(), [&](const TradeData& trade) {
    return trade.ended != kNoDate && trade.ended <= tax_year_end(tax_year);
  });
}

// The sales at a gain that may be of a business that the client has given up: s169H.
std::vector<const Disposal*> sales_of_business(const YearOfGains& year, const PMCO_INT_REF& client, int tax_year,
                                               const Told& told) {
  const bool has_ended = has_ended_trade(client, tax_year);
  const std::vector<std::string> companies = directors_companies(client, tax_year, told);
  std::vector<const Disposal*> sales;
  for (const WorkedDisposal& disposal : year.disposals) {
    const Disposal& facts = disposal.facts;
    if (facts.kind == AssetKind::kResidential || !is_positive(disposal.gain)) continue;
    const bool may_be_of_trade = has_ended && (facts.kind == AssetKind::kOther || facts.kind == AssetKind::kLand);
    const auto is_its_company = [&](const std::string& company) { return names_company(facts.asset, company); };
    if (may_be_of_trade || std::ranges::any_of(companies, is_its_company)) sales.push_back(&facts);
  }
  return sales;
}

void warn_of_missing_claims(const YearOfGains& year, const PMCO_INT_REF& client, int tax_year, const Told& told) {
  if (tax_year < kFirstYearOfEntrepreneursRelief || !is_positive(year.taxable_gains())) return;
  constexpr std::size_t kFew = 3;
  const auto unanswered = assets_told(told, [](const JsonValue& sale) { return !sale.member("claim"); });
  const auto refused = assets_told(told, [](const JsonValue& sale) { return says(&sale, "claim", "none"); });
  std::size_t claimed = 0;
  bool has_refused = false;
  std::vector<std::string> asked;
  for (const Disposal* sale : sales_of_business(year, client, tax_year, told)) {
    has_refused = has_refused || refused.contains(sale->asset);
    if (sale->claim != GainsClaim::kNone) {
      ++claimed;
    } else if (unanswered.contains(sale->asset)) {
      asked.push_back(sale->asset);
    }
  }
  // Of many sales one "none" answers for all. Further ones answered for their own sale, and don't make many of few.
  const bool are_many = claimed + asked.size() + (has_refused ? 1 : 0) > kFew;
  if (are_many && has_refused) return;
  if (are_many && asked.size() > 1) {
    warn_about_gains(
        asked.front() +
        " and other sales lack \"claim\". Say \"business_asset_disposal\" at each part of the client's own trade, or "
        "of 5% of a trading company where the client worked, held for two years (until 2019 one), but not at "
        "goodwill sold to the own company since 3 December 2014. Then \"none\" at one of them answers for the rest.");
    return;
  }
  for (const std::string& asset : asked) {
    warn_about_gains(
        asset +
        ": if it was a part of the client's own trade, or 5% of a trading company where the client worked, held for "
        "two years (until 2019 one), say \"claim\": \"business_asset_disposal\" for the lower rate. If not, say "
        "\"none\", as for goodwill sold to the client's own company since 3 December 2014.");
  }
}

// Each owner of a home pays the tax on the own part. So where half of the tax is missing, the gain may be that of all.
void warn_of_gains_of_all_owners(const YearOfGains& year, const RatesData& rates, const Told& told) {
  const auto undivided = assets_told(told, [](const JsonValue& home) { return !home.member("share"); });
  for (const WorkedDisposal& home : year.disposals) {
    const double paid = home.facts.tax_paid.value_or(0);
    const double taxed = home.gain_after_losses() - year.facts.exempt_amount;
    if (home.facts.kind != AssetKind::kResidential || !is_positive(paid)) continue;
    if (is_above(paid, taxed * most_tax_on(home, rates) / 100 / 2)) continue;
    if (!undivided.contains(home.facts.asset)) continue;
    warn_about_gains(
        home.facts.asset +
        ": \"tax_paid\" is half of what the gain bears, or less. If the gain is that of all owners, enter the client's "
        "\"share\" of it; if it is the client's own, say 100.");
  }
}

// Wherever the owner lives, homes and land in the United Kingdom are taxed: TCGA 1992 s14D, and since 2020 s1A(3).
bool is_taxed_of_everybody(const Disposal& property, int tax_year) {
  const bool is_abroad = !property.is_reported() && (property.tax_paid || property.foreign_tax > 0);
  return !is_abroad && ((property.kind == AssetKind::kResidential && tax_year >= kFirstYearOfNonResidentsHomes) ||
                        (property.kind == AssetKind::kLand && tax_year >= kFirstYearOfNonResidentsLand));
}

void warn_of_time_abroad(const PersonalTax::ClientGains& gains, const std::string& abroad, int tax_year) {
  const bool are_all_taxed_or_relieved = std::ranges::all_of(gains.year.facts.disposals, [&](const Disposal& disposal) {
    return disposal.has_relief_of_new_resident() || is_taxed_of_everybody(disposal, tax_year);
  });
  if (abroad.empty() || are_all_taxed_or_relieved || gains.entered.get_AllChargeable()) return;
  warn_about_gains(
      abroad +
      ", but every disposal is taxed: leave out those that aren't chargeable, and say \"all_chargeable\": true in "
      "\"capital_gains\".");
}

// Nobody can see on what a loss brought forward arose: TCGA 1992 s1E(2).
void warn_of_losses_from_before_time_abroad(const PersonalTax::ClientGains& gains, int tax_year) {
  if (gains.is_resident || tax_year < kFirstYearOfNonResidentsHomes || !is_positive(gains.year.losses_used.earlier) ||
      is_entered(gains.entered.get_LossesBroughtForward())) {
    return;
  }
  warn_about_gains(
      strprintf("The client isn't resident, and can only use earlier losses on homes%s in the United Kingdom. Enter "
                "these as \"losses_brought_forward\" in \"capital_gains\", be it 0, and all losses that are then left "
                "as \"losses_brought_forward\" of the next year of residence.",
                tax_year < kFirstYearOfNonResidentsLand ? "" : " and other land"));
}

void warn_about(const PersonalTax::ClientGains& gains, const PMCO_INT_REF& client, int tax_year) {
  const YearOfGains& year = gains.year;
  const RatesData rates = GetRates(tax_year);
  for (const WorkedDisposal& disposal : year.disposals) warn_about(disposal, rates);
  warn_of_losses_with_connections(year.disposals);
  if (is_above(year.facts.trading_losses, year.losses_used.of_trade)) {
    warn_about_gains("Only " + Mega2Text(year.losses_used.of_trade) +
                     " of the trading losses can be set against gains. The rest stays a loss of the trade.");
  }
  const auto residence = PersonalTax::Data::data_of<PersonalTax::Data::ResidenceDA>(client, tax_year);
  warn_of_property_returns(year, residence.get_UkResident(), rates);
  const Told told = PersonalTax::Data::told_year(client, tax_year);
  warn_of_gains_of_all_owners(year, rates, told);
  warn_of_missing_claims(year, client, tax_year, told);
  const auto& disposals = year.facts.disposals;
  warn_of_time_abroad(gains, time_abroad(residence), tax_year);
  warn_of_losses_from_before_time_abroad(gains, tax_year);
  if (residence.get_FigMakeClaimOnGains() && std::ranges::none_of(disposals, &Disposal::has_relief_of_new_resident)) {
    warn_about_gains(
        "The claim for foreign gains costs the allowances, but no disposal has a relief of the kind \"new_resident\".");
  }
  if (PersonalTax::Data::claims_foreign_regime(residence) && is_positive(year.losses)) {
    warn_about_gains("A new resident's claim costs the year's losses on assets abroad: leave such disposals out.");
  }
}

// Question 8 of the paper return. From 2004 its limits are those of TCGA 1992 s3A.
void answer_questions(Record& main_return, const YearOfGains& year, int tax_year) {
  constexpr int kFirstYearOfHigherLimit = 2004;
  mm_buffer proceeds;
  bool has_sold_home = false;
  for (const WorkedDisposal& disposal : year.disposals) {
    const auto& reliefs = disposal.facts.reliefs;
    const bool is_home = std::ranges::count(reliefs, GainsRelief::kPrivateResidence, &Disposal::Relief::kind) > 0;
    has_sold_home |= is_home;
    if (!is_home || is_positive(disposal.gain)) proceeds += disposal.figures.proceeds;
  }
  const double exempt = year.facts.exempt_amount;
  const bool uses_losses = is_positive(year.losses_used.of_year + year.losses_used.of_trade + year.losses_used.earlier);
  const double gains = uses_losses ? year.gains + year.facts.attributed_gains : year.before_exempt_amount();
  main_return.set_yes(main_return_page::kGainsQuestion8_0, has_sold_home);
  main_return.set_yes(main_return_page::kGainsQuestion8_1,
                      is_above(proceeds, exempt * (tax_year < kFirstYearOfHigherLimit ? 2 : 4)));
  main_return.set_yes(main_return_page::kGainsQuestion8_2, is_above(gains, exempt));
}

}  // namespace

void answer_gains_questions(Record& main_return, const PMCO_INT_REF& client, int tax_year) {
  if (tax_year >= kFirstYearOfNewReturn) return;
  if (const auto gains = PersonalTax::gains_of(client, tax_year)) answer_questions(main_return, gains->year, tax_year);
}

bool prepare_capital_gains(const PMCO_INT_REF& client, int tax_year) {
  const auto gains = PersonalTax::gains_of(client, tax_year);
  if (!gains) return false;
  write_return_record(gains_page_of(*gains, tax_year), client.id, gains_page::kRecord, tax_year);
  write_disposal_rows(gains->year, client.id, tax_year);
  warn_about(*gains, client, tax_year);
  warn_of_loss_carried_back("Unlisted shares", SavedTax::kIncomeTax, gains->year.facts.losses_against_earlier_income);
  const auto& entered = gains->entered;
  return !gains->year.disposals.empty() || entered.get_AttribGains() || entered.get_AddInfoYN() ||
         !is_zero(entered.get_LiabilityOfForeignTrusts()) || !is_zero(entered.get_Adjustment());
}

}  // namespace quay
