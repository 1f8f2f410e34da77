#include "run/online_switch.h"

#include <algorithm>
#include <optional>

#include "engine/environment.h"
#include "platform/records/record_file.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/main_return.h"
#include "run/online_calculation.h"
#include "store/finance_costs.h"
#include "store/trade_figures.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;
using namespace Telemetry::TaxCalc;

void log_fallback(const std::string& reason) {
  if (online_calculation().log) {
    online_calculation().log("Intelligent Switch - Falling back to Offline Tax Calculation due to " + reason);
  }
}

bool is_toggle_enabled(const std::string& name) {
  const OnlineCalculation& service = online_calculation();
  const bool enabled = service.is_enabled && service.is_enabled(name);
  if (!enabled) log_fallback(name + " Feature Toggle");
  return enabled;
}

bool HasResidentialFinanceCosts(const PMCO_INT_REF& client, int tax_year, const Record& partnerships) {
  using namespace partnership_page;
  const StoreKey key{client, tax_year};
  return is_positive(partnerships.sum({kPropertyFinanceCosts, kPropertyFinanceCostsBroughtForward, kForeignFinanceCosts,
                                       kForeignFinanceCostsBroughtForward})) ||
         record_exists(UKPropertyResidentialFinanceCostsData::stored_class(), key) ||
         record_exists(ForeignPropertyResidentialFinanceCostsData::stored_class(), key) ||
         record_exists(TrustResidentialFinanceCostsData::stored_class(), key);
}

// Over how many years a trade's profits are averaged: 0 when they aren't. Nothing without such data of the year.
template <typename Access>
std::optional<int> averaging_years(const CurrentClientContext& client, const TradeData& trade) {
  Access year(client.int_ref(), client.tax_year, trade.number);
  if (!year.Read()) return std::nullopt;
  return year.get_Data().get_IsAveragingCalculated() ? year.get_Data().get_Averaging_period() : 0;
}

bool FarmersOrCreativeAveragingPeriodLength(const CurrentClientContext& client, int years) {
  InvolvementsDA involvements(client.int_ref());
  involvements.Read(InvolvementsDA::kTrades, client.year_start, client.year_end);
  return std::ranges::any_of(involvements.get_Trades(), [&](const TradeData& trade) {
    const auto of_partner = averaging_years<PartnershipTaxYearDA>(client, trade);
    return (of_partner ? of_partner : averaging_years<SoleTradeTaxYearDA>(client, trade)) == years;
  });
}

}  // namespace

bool may_go_online(TriggerSourceId trigger, int run_kind) {
  if (!online_calculation().is_connected || (run_kind == kWhatIfRun && trigger == kTaxComputation)) return false;
  return trigger == kTaxComputation || trigger == kOtherOnlineCommand || trigger == kRepaymentClaim;
}

IntelligentSwitch::IntelligentSwitch(const CurrentClientContext& client, TriggerSourceId trigger,
                                     const TaxData& figures)
    : tax_year_(client.tax_year), run_kind_(client.run_kind), trigger_(trigger) {
  const Record& main_return = main_return_areas().main_return;
  using namespace main_return_page;
  constexpr NumberField kTradingPages[] = {kSelfEmploymentPages, kPartnershipFullPages, kPartnershipShortPages};
  trading_ = std::ranges::any_of(kTradingPages, [&](NumberField pages) { return main_return.integer(pages) > 0; }) ||
             figures.ReturnStatusValue > 0 || figures.MainReturnFlagsCopy.integer(kSelfEmploymentPages) > 0;
  property_ = main_return.yes(kHasPropertyPages);
  foreign_ = main_return.yes(kHasForeignPages) || figures.GetTotalFtcrOnGains() > 0;
  capital_gains_ = main_return.yes(kHasCapitalGainsPages);
  finance_costs_ = HasResidentialFinanceCosts(client.int_ref(), tax_year_, figures.PartnershipTotals);
  two_year_averaging_ = FarmersOrCreativeAveragingPeriodLength(client, 2);
  five_year_averaging_ = FarmersOrCreativeAveragingPeriodLength(client, 5);
}

bool IntelligentSwitch::UseOfflineCalculation() const {
  return !may_go_online(trigger_, run_kind_) || !is_available() || !income_is_supported();
}

bool IntelligentSwitch::is_available() const {
  const OnlineCalculation& service = online_calculation();
  const OthersMayWrite waiting;
  if (!service.is_connected()) {
    log_fallback("Lack of Network Connection");
    return false;
  }
  return is_toggle_enabled("Tax-Individual.Computation.IsOnlineTaxCalcAvailable") &&
         (tax_year_ < 2022 || is_year_toggle_enabled("MainTaxCalculationEnabled"));
}

bool IntelligentSwitch::is_year_toggle_enabled(const char* name) const {
  return is_toggle_enabled("Tax-Individual.Computation." + std::to_string(tax_year_) + "." + name);
}

bool IntelligentSwitch::income_is_supported() const {
  const std::pair<bool, const char*> kinds[] = {{trading_, "IsSelfEmploymentEnabled"},
                                                {capital_gains_, "IsCapitalAssetsEnabled"},
                                                {property_, "IsLandAndPropertyEnabled"},
                                                {foreign_, "IsForeignIncomeEnabled"},
                                                {finance_costs_, "IsResidentialFinanceCostEnabled"}};
  const auto is_present = [](const auto& kind) { return kind.first; };
  if (std::none_of(std::begin(kinds), std::end(kinds), is_present)) return true;
  return std::all_of(std::begin(kinds), std::end(kinds),
                     [this](const auto& kind) { return !kind.first || is_year_toggle_enabled(kind.second); }) &&
         averaging_is_supported();
}

bool IntelligentSwitch::averaging_is_supported() const {
  if (tax_year_ <= 2020) return !two_year_averaging_ && !five_year_averaging_;
  return !five_year_averaging_ &&
         (!two_year_averaging_ || is_year_toggle_enabled("IsFarmersOrCreativeAveragingTwoYearsEnabled"));
}

}  // namespace quay
