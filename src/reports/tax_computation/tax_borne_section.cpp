#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <span>
#include <string>

#include "platform/text/text.h"
#include "records/fields/computation_totals.h"
#include "reports/layouts.h"
#include "reports/tax_computation/sections.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

using enum Result;

constexpr int kRate = 1004;  // a column of kTaxBorneColumns

// A result of the computation file, and where the online result has it.
struct BandResult {
  std::optional<Result> store = {};
  std::string_view key = {};
};

enum BandRate {
  kNothing,
  // Of what isn't savings or dividends, by the nation whose rates the client pays.
  kStarter,
  kBasic,
  kIntermediate,
  kHigher,
  kAdvanced,
  kAdditional,
  kSavingsStarting,
  kSavingsBasic,
  kSavingsHigher,
  kSavingsAdditional,
  kDividendOrdinary,
  kDividendUpper,
  kDividendAdditional
};

struct Band {
  const char* caption;
  BandResult income;
  BandRate rate;
  BandResult tax = {};
  MoneyField income_line = {}, tax_line = {};  // under which the figures are kept
};

constexpr Band kNonSavings[] = {
    {"Starter rate", {kIncomeAtTheStarterRate, "taxablePaySSR"}, kStarter, {kTaxAtTheStarterRate, "taxOnPaySSR"}},
    {"Basic rate", {kIncomeAtTheBasicRate, "taxablePayBR"}, kBasic, {kTaxAtTheBasicRate, "taxOnPayBR"}},
    {"Intermediate rate",
     {kIncomeAtTheIntermediateRate, "taxablePaySIR"},
     kIntermediate,
     {kTaxAtTheIntermediateRate, "taxOnPaySIR"}},
    {"Higher rate", {kIncomeAtTheHigherRate, "taxablePayHR"}, kHigher, {kTaxAtTheHigherRate, "taxOnPayHR"}},
    {"Advanced rate", {kIncomeAtTheAdvancedRate}, kAdvanced, {kTaxAtTheAdvancedRate}},
    {"Additional rate",
     {kIncomeAtTheAdditionalRate, "taxablePayAHR"},
     kAdditional,
     {kTaxAtTheAdditionalRate, "taxOnPayAHR"}},
};
constexpr Band kSavings[] = {
    {"Starting rate",
     {kSavingsAtTheStartingRate, "taxableIntSR"},
     kSavingsStarting,
     {kTaxOnSavingsAtTheStartingRate, "taxOnIntSR"},
     computation_totals::kIncomeAtStartingRate,
     computation_totals::kTaxAtStartingRate},
    {"Personal savings allowance", {kSavingsWithinTheAllowance}, kNothing},
    {"Basic rate",
     {kSavingsAtTheBasicRate, "taxableIntBR"},
     kSavingsBasic,
     {kTaxOnSavingsAtTheBasicRate, "taxOnIntBR"},
     computation_totals::kIncomeAtBasicRate,
     computation_totals::kTaxAtBasicRate},
    {"Higher rate",
     {kSavingsAtTheHigherRate, "taxableIntHR"},
     kSavingsHigher,
     {kTaxOnSavingsAtTheHigherRate, "taxOnIntHR"},
     computation_totals::kIncomeAtHigherRate,
     computation_totals::kTaxAtHigherRate},
    {"Additional rate",
     {kSavingsAtTheAdditionalRate, "taxableIntAHR"},
     kSavingsAdditional,
     {kTaxOnSavingsAtTheAdditionalRate, "taxOnIntAHR"},
     computation_totals::kIncomeAtAdditionalRate,
     computation_totals::kTaxAtAdditionalRate},
};
constexpr Band kDividends[] = {
    {"Dividend allowance (Basic rate)", {kFreeDividendsAtTheOrdinaryRate, "divsTaxfreeBR"}, kNothing},
    {"Dividend allowance (Higher rate)", {kFreeDividendsAtTheUpperRate, "divsTaxfreeHR"}, kNothing},
    {"Dividend allowance (Additional rate)", {kFreeDividendsAtTheAdditionalRate, "divsTaxfreeAHR"}, kNothing},
    {"Basic rate",
     {kDividendsAtTheOrdinaryRate, "taxableDivsBR"},
     kDividendOrdinary,
     {kTaxOnDividendsAtTheOrdinaryRate, "taxOnDivsBR"},
     computation_totals::kIncomeAtDividendRate,
     computation_totals::kTaxAtDividendRate},
    {"Higher rate",
     {kDividendsAtTheUpperRate, "taxableDivsHR"},
     kDividendUpper,
     {kTaxOnDividendsAtTheUpperRate, "taxOnDivsHR"},
     computation_totals::kIncomeAtDividendUpperRate,
     computation_totals::kTaxAtDividendUpperRate},
    {"Additional rate",
     {kDividendsAtTheAdditionalRate, "taxableDivsAHR"},
     kDividendAdditional,
     {kTaxOnDividendsAtTheAdditionalRate, "taxOnDivsAHR"},
     computation_totals::kIncomeAtDividendAdditionalRate,
     computation_totals::kTaxAtDividendAdditionalRate},
};
constexpr Band kLumpSums[] = {
    {"Starter rate", {kLumpSumsAtTheStarterRate}, kStarter, {kTaxOnLumpSumsAtTheStarterRate}},
    {"Basic rate", {kLumpSumsAtTheBasicRate}, kBasic, {kTaxOnLumpSumsAtTheBasicRate}},
    {"Intermediate rate", {kLumpSumsAtTheIntermediateRate}, kIntermediate, {kTaxOnLumpSumsAtTheIntermediateRate}},
    {"Higher rate", {kLumpSumsAtTheHigherRate}, kHigher, {kTaxOnLumpSumsAtTheHigherRate}},
    {"Advanced rate", {kLumpSumsAtTheAdvancedRate}, kAdvanced, {kTaxOnLumpSumsAtTheAdvancedRate}},
    {"Additional rate", {kLumpSumsAtTheAdditionalRate}, kAdditional, {kTaxOnLumpSumsAtTheAdditionalRate}},
};
constexpr Band kPolicyGains[] = {
    {"Starting rate", {kPolicyGainsAtTheStartingRate}, kSavingsStarting, {kTaxOnPolicyGainsAtTheStartingRate}},
    {"Personal savings allowance", {kFreePolicyGainsAtTheBasicRate}, kNothing},
    {"Basic rate", {kPolicyGainsAtTheBasicRate}, kSavingsBasic, {kTaxOnPolicyGainsAtTheBasicRate}},
    {"Nil rate HR", {kFreePolicyGainsAtTheHigherRate}, kNothing},
    {"Higher rate", {kPolicyGainsAtTheHigherRate}, kSavingsHigher, {kTaxOnPolicyGainsAtTheHigherRate}},
    {"Additional rate", {kPolicyGainsAtTheAdditionalRate}, kSavingsAdditional, {kTaxOnPolicyGainsAtTheAdditionalRate}},
};

struct BandKind {
  const char* heading;
  bool names_nation;
  std::span<const Band> bands;
};
constexpr BandKind kKinds[] = {
    {"Non-savings income", true, kNonSavings},
    {"Savings income", false, kSavings},
    {"Dividends income", false, kDividends},
    {"Lump Sum Payments", true, kLumpSums},
    {"Chargeable event gains (with Notional Tax)", false, kPolicyGains},
};

// Where a band's rate comes from: a result, or an entry of the year's rates, offline; a key of the online rates.
struct RateSource {
  BandRate rate;
  std::optional<Result> store;
  TaxPercentEntry entry;
  std::string_view key, scottish_key = {};
};
constexpr RateSource kRates[] = {
    {kStarter, kNonSavingsStarterRate, {}, {}, "ssrRate"},
    {kBasic, kNonSavingsBasicRate, {}, "brRate", "sbrRate"},
    {kIntermediate, kNonSavingsIntermediateRate, {}, {}, "sirRate"},
    {kHigher, kNonSavingsHigherRate, {}, "hrRate", "shrRate"},
    {kAdvanced, kNonSavingsAdvancedRate, {}, {}},
    {kAdditional, kNonSavingsAdditionalRate, {}, "ahrRate", "sahrRate"},
    {kSavingsStarting, {}, kStartingRate, "srRate"},
    {kSavingsBasic, {}, kSavingsRate, "brRate"},
    {kSavingsHigher, {}, kSavingsHigherRate, "hrRate"},
    {kSavingsAdditional, {}, kSavingsAdditionalRate, "ahrRate"},
    {kDividendOrdinary, {}, kDividendOrdinaryRate, "divBrRate"},
    {kDividendUpper, {}, kDividendUpperRate, "divHrRate"},
    {kDividendAdditional, {}, kDividendAdditionalRate, "divArRate"},
};

double percent_of_band(const ComputationYear& year, BandRate rate) {
  const auto* source = std::ranges::find(kRates, rate, &RateSource::rate);
  if (source == std::end(kRates)) return 0;
  const nlohmann::json& online = *tax_data().OnlineRates;
  const bool is_scottish_rate = source->store && year.is_scottish();
  const std::string_view key = is_scottish_rate ? source->scottish_key : source->key;
  if (year.is_online && !key.empty() && online.contains(key)) return online.at(key).get<double>() * 100;
  if (source->store) return result_figure(*source->store) * 100;
  return online.empty() ? year.percent(source->entry) : 0;
}

std::string_view GetRateDecimalsSpec(double rate) {
  const auto is_whole = [](double value) { return is_equal(value, std::round(value)); };
  return is_whole(rate) ? "de:0" : is_whole(rate * 10) ? "de:1" : "de:2";
}

mm_buffer amount(const ComputationYear& year, const BandResult& result) {
  if (!result.store) return {};
  if (result.store == kSavingsWithinTheAllowance && year.is_online) {
    return year.online("incomeSavingsTaxfreeBR") + year.online("incomeSavingsTaxfreeHR");
  }
  return result.key.empty() ? result_figure(*result.store) : year.updated_result(*result.store, result.key);
}

void PrintBandLineInColumns(ComputationYear& year, const Band& band) {
  const mm_buffer income = amount(year, band.income), tax = amount(year, band.tax);
  year.income_tax_due += tax;
  if (is_zero(income)) return;
  const double rate = percent_of_band(year, band.rate);
  year.report.Print("@%s", kCaption, band.caption);
  year.report.PrintById(band.income_line, income, "@%um@%@", kFirstMoney, income, kPounds, kMarker);
  year.report.PrintById(band.tax_line, tax, "@%ulf%%@%um\n", kRate, rate, GetRateDecimalsSpec(rate), kSecondMoney, tax,
                        kPence);
}

std::string heading_of(const ComputationYear& year, const BandKind& kind) {
  if (!kind.names_nation) return kind.heading;
  constexpr int kWelsh = PersonalTax::Data::TaxpayerStatusRateOfIncomeTaxData::kWelsh;
  const char* nation = year.is_scottish() ? "Scottish" : year.taxpayer_status() == kWelsh ? "Welsh" : "UK";
  return strprintf("%s (%s income tax rates)", kind.heading, nation);
}

void print_heading(ComputationYear& year, const BandKind& kind) {
  const ReportColumns columns(year.report, kComputationColumns);
  year.report.Print("%a%s\n", kSubheading, heading_of(year, kind));
}

}  // namespace

void WriteTaxBorne2019(ComputationYear& year) {
  const ReportColumns columns(year.report, kTaxBorneColumns);
  year.report.set_title("Tax Borne");
  year.report.print_title();
  bool any_printed = false;
  for (const BandKind& kind : kKinds) {
    const bool is_due =
        std::ranges::any_of(kind.bands, [&](const Band& band) { return is_positive(amount(year, band.income)); });
    if (!is_due) continue;
    if (any_printed) year.report.blank_line();
    print_heading(year, kind);
    for (const Band& band : kind.bands) PrintBandLineInColumns(year, band);
    any_printed = true;
  }
  if (!any_printed) year.report.Print("@%um\n", kSecondMoney, mm_buffer(), kPence);
  if (year.has_online("taxCharged")) year.income_tax_due = year.online("taxCharged");
}

}  // namespace quay
