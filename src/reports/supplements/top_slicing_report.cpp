#include "reports/supplements/top_slicing_report.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string>

#include "engine/client/current_client.h"
#include "reports/layouts.h"
#include "reports/report_frame.h"
#include "reports/supplements/stored_lines.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using enum Result;

constexpr int kFirstYearByBands = 2018, kLastYearOfNominatedIncome = 2015;

// An amount, a rate or a number of years, and what they give, which ends where the money of kComputationColumns does.
constexpr int kAmountColumn = kFirstMoney, kRateColumn = kMarker, kTaxColumn = kSecondMoney;
constexpr RP_COLUMN kRateColumns[] = {
    {kCaption, 39, 1}, {kAmountColumn, 12, 1, 10, 2, 4}, {kRateColumn, 10, 0, 10, 2, 4}, {kTaxColumn, 15, 1, 10, 2, 4}};

struct SlicedBand {
  std::string_view caption;
  Result amount;
  TaxPercentEntry rate;
  std::optional<Result> tax = {};  // none at a nil rate
  unsigned look = 0;               // kNegated: the tax comes off
};

void print_bands(ComputationReport& report, std::span<const SlicedBand> bands) {
  const bool is_by_bands = current_client().tax_year >= kFirstYearByBands;
  const ReportColumns columns(report, kRateColumns);
  for (const SlicedBand& band : bands) {
    const mm_buffer amount = result_figure(band.amount), tax = band.tax ? result_figure(*band.tax) : 0;
    report.Print("@%s@%um@%s %lf%%%s@%um\n", kCaption, band.caption, kAmountColumn, amount,
                 exact_format(to_pence(amount, kTruncate)), kRateColumn, is_by_bands ? "x" : "@",
                 tax_data().Rates.GetTaxPercents()[band.rate], is_by_bands ? " =" : "", kTaxColumn,
                 band.look & kNegated ? minus(tax) : tax, kPence);
  }
}

std::string_view format_of_gain(const mm_buffer& amount) {
  return exact_format(amount) == kPounds ? kPoundsWithSign : kPenceWithSign;
}

void print_gains_of_kind(ComputationReport& report, int kind, std::string_view heading) {
  const auto& gains = tax_data().SlicingItems;
  if (std::ranges::count(gains, kind, &GainsDataForTSR::kind) == 0) return;
  print_heading(report, heading, kBold);
  for (const GainsDataForTSR& gain : gains) {
    if (gain.kind != kind) continue;
    report.Print("@  Company: %s\n", kCaption, gain.company);
    report.Print("@  Policy: %s@%um@%d @%um\n", kCaption, gain.policy, kAmountColumn, gain.amount,
                 format_of_gain(gain.amount), kRateColumn, gain.years, kTaxColumn, gain.sliced_gain,
                 format_of_gain(gain.sliced_gain));
  }
}

void print_gain_details(ComputationReport& report) {
  constexpr std::string_view kKinds[] = {"Gains from chargeable event certificates",
                                         "Gains from capital redemption",
                                         "Gains from life annuity",
                                         "Gains from life assurance policies",
                                         "Gains from foreign life assurance policies",
                                         "Gains from void ISAs"};
  if (tax_data().SlicingItems.empty()) return;
  const KeptTogether block(report);
  const ReportColumns columns(report, kRateColumns);
  report.Print("%a%s\n\n", kSubheading, "Gain Details");
  rp_columnheadingon();
  report.Print("@Description@Amount@Term@Sliced Gain\n", kCaption, kAmountColumn, kRateColumn, kTaxColumn);
  rp_columnheadingoff();
  report.blank_line();
  int kind = 0;
  for (const std::string_view heading : kKinds) print_gains_of_kind(report, ++kind, heading);
  report.underline({kAmountColumn, kTaxColumn});
  mm_buffer all_gains;  // with the pence that the tax leaves out
  for (const GainsDataForTSR& gain : tax_data().SlicingItems) all_gains += gain.amount;
  report.Print("@%um@%um\n\n", kAmountColumn, all_gains, format_of_gain(all_gains), kTaxColumn,
               result_figure(kAllYearlyParts), format_of_gain(result_figure(kAllYearlyParts)));
}

// From 2018: the tax on the gains and on one year's part, each band by band.
namespace by_bands {

constexpr SlicedBand kBandsOfGains[] = {
    {"Starting rate", kGainsOnTopAtTheStartingRate, kStartingRate},
    {"Personal savings allowance", kGainsOnTopWithinTheAllowance, kStartingRate},
    {"Basic rate", kGainsOnTopAtTheBasicRate, kSavingsRate, kTaxOnTopAtTheBasicRate},
    {"Higher rate", kGainsOnTopAtTheHigherRate, kSavingsHigherRate, kTaxOnTopAtTheHigherRate},
    {"Additional rate", kGainsOnTopAtTheAdditionalRate, kSavingsAdditionalRate, kTaxOnTopAtTheAdditionalRate},
};
constexpr SlicedBand kBandsOfParts[] = {
    {"Starting rate", kGainsOnTopAtTheStartingRateWithOneYearsPart, kStartingRate},
    {"Personal savings allowance", kGainsOnTopWithinTheAllowanceWithOneYearsPart, kStartingRate},
    {"Basic rate", kGainsOnTopAtTheBasicRateWithOneYearsPart, kSavingsRate, kTaxOnTopAtTheBasicRateWithOneYearsPart},
    {"Higher rate", kGainsOnTopAtTheHigherRateWithOneYearsPart, kSavingsHigherRate,
     kTaxOnTopAtTheHigherRateWithOneYearsPart},
    {"Additional rate", kGainsOnTopAtTheAdditionalRateWithOneYearsPart, kSavingsAdditionalRate,
     kTaxOnTopAtTheAdditionalRateWithOneYearsPart},
};
constexpr StoredLine kRelief[] = {
    {"Tax due on full gain(s)", kTaxDueOnTheGains, kTaxColumn, kInPence},
    {"Tax due on sliced gain(s)", kTaxDueOnAllParts, kTaxColumn, kInPence | kNegated},
    {"Top slicing relief due", kTopSlicingReliefAsReported, kTaxColumn,
     kInPence | kInBold | kRuleAbove | kDoubleRuleBelow},
};

void print_tax(ComputationReport& report, std::span<const SlicedBand> bands, Result charged,
               const SlicedBand& treated_as_paid, const StoredLine& due) {
  print_bands(report, bands);
  print_stored_line(report, {"Total income tax charged", charged, kTaxColumn, kInPence | kRuleAbove});
  print_bands(report, {&treated_as_paid, 1});
  print_stored_line(report, due);
}

void print_tax_on_gains(ComputationReport& report) {
  const KeptTogether block(report);
  rp_columnheadingon();
  report.Print("@£@£\n", kAmountColumn, kTaxColumn);
  rp_columnheadingoff();
  print_heading(report, "Calculate tax due on full gain(s)");
  print_tax(
      report, kBandsOfGains, kTaxOnTop,
      {"Basic rate liability", kTaxableGainsOnTop, kSavingsRate, kBasicRateTaxOnTheGains, kNegated},
      {"Tax due on full gain(s)", kTaxDueOnTheGains, kTaxColumn, kInPence | kRuleAbove | kRuleBelow | kSpaceBelow});
}

void print_tax_on_parts(ComputationReport& report) {
  const KeptTogether block(report);
  print_heading(report, "Calculate tax due on sliced gain(s)");
  print_tax(
      report, kBandsOfParts, kTaxOnTopWithOneYearsPart,
      {"Basic rate liability", kGainsOnTopWithOneYearsPart, kSavingsRate, kBasicRateTaxOnOneYearsPart, kNegated},
      {"Tax due on sliced gain(s) for 1 year", kTaxDueOnTheGainsWithOneYearsPart, kTaxColumn, kInPence | kRuleAbove});
  report.Print("@%s@x %um =@%um\n", kCaption, "Tax due on sliced gain(s) for all years", kRateColumn,
               result_figure(kYearsToBeShown), kFourDecimals, kTaxColumn, result_figure(kTaxDueOnAllParts), kPence);
  report.underline({kTaxColumn});
  report.blank_line();
}

void print(ComputationReport& report) {
  const ReportColumns columns(report, kRateColumns);
  print_gain_details(report);
  print_tax_on_gains(report);
  print_tax_on_parts(report);
  const KeptTogether block(report);
  print_heading(report, "Calculate top slicing relief");
  print_stored_lines(report, kRelief);
}

}  // namespace by_bands

// Until 2017: the tax at the higher rates, less basic rate tax on the same income.
namespace at_higher_rates {

constexpr StoredLine kLeftOut[] = {
    {"Deductions", {}, kCaption, kInBold},
    {"Redundancy, Lump Sums and Compensation payments", kLumpSumsForTopSlicing, kFirstMoney, kNegated | kUnlessZero},
    {"Premiums for grants of lease", kLeasePremiumsForTopSlicing, kFirstMoney, kNegated | kUnlessZero},
    {"", kLeftOutOfTopSlicing, kSecondMoney, kNegated},
    {"", kIncomeWithoutLumpSums, kSecondMoney, kRuleAbove},
};
constexpr StoredLine kHigherRateIncomeLines[] = {
    {"Deductions and Allowances", {}, kCaption, kInBold},
    {"Allowances", kAllowancesForTopSlicing, kSecondMoney, kNegated},
    {"Gifts of investments and property to charity", kGiftsOfInvestmentsForTopSlicing, kSecondMoney,
     kNegated | kUnlessZero},
    {"Income for Top Slicing Relief", kTaxableIncomeForTopSlicing, kSecondMoney, kInBold | kRuleAbove | kSpaceBelow},
    {"Extended Basic Rate Band", kBasicRateLimitForGains, kSecondMoney, kInBold | kNegated},
    {"Higher Rate Income for Top Slicing Relief", kHigherRateIncome, kSecondMoney,
     kInBold | kRuleAbove | kRuleBelow | kSpaceBelow},
};
constexpr SlicedBand kBandsOfIncome[] = {
    {"", kIncomeForTheHigherRate, kHigherRate, kHigherRateTaxOnIncome},
    {"", kIncomeForTheAdditionalRate, kAdditionalRate, kAdditionalRateTaxOnIncome},
};
constexpr StoredLine kTaxOnIncome[] = {
    {"Higher rate tax payable on chargeable gain", {}, kSecondMoney, kInBold | kRuleAbove},
    {"(where value is 0, no TSR is due)", kTaxOnIncomeAboveTheBasicRate, kSecondMoney,
     kInPence | kDoubleRuleBelow | kSpaceBelow},
};
constexpr SlicedBand kBandsOfGains[] = {
    {"", kGainsAtTheAdditionalRateUntil2017, kAdditionalRate, kAdditionalRateOnTheGains},
    {"", kGainsAtTheHigherRateUntil2017, kHigherRate, kHigherRateOnTheGains},
};
constexpr SlicedBand kBasicRateOnGains[] = {
    {"", kGainsWithTheBasicRateOff, kBasicRate, kBasicRateOffTheGains, kNegated}};
constexpr StoredLine kPlaceOfParts[] = {
    {"Higher Rate liability on sliced gain", {}, kCaption, kInBold | kSpaceBelow},
    {"Total income", kIncomeWithoutLumpSums, kFirstMoney},
    {"Sliced gain", kAllYearlyParts, kFirstMoney, kInPence},
    {"", kIncomeWithThePartsAdded, kFirstMoney, kRuleAbove | kInPence | kWithPoundSign},
    {"Less", {}, kCaption, kInBold},
    {"Total gain", kGainsOfAllPolicies, kFirstMoney, kNegated},
    {"Deductions and Allowances", kTakenOffWithTheGains, kFirstMoney, kNegated},
    {"Extended basic rate band", kBasicRateLimitForGains, kFirstMoney, kNegated},
    {"Income in higher bands", kIncomeWithPartsAboveTheBasicRate, kFirstMoney,
     kInBold | kRuleAbove | kRuleBelow | kSpaceBelow},
    {"Sliced gain in higher rate bands", kPartsAboveTheBasicRate, kFirstMoney, kInBold},
    {"( lower of income in higher rate band and sliced gain )", {}, kCaption, kSpaceBelow},
    {"Other Income in higher rate band", {}, kCaption, kInBold},
    {"( Income in higher rate band ", kIncomeWithPartsAboveTheBasicRate, kFirstMoney},
    {"Less "},
    {"sliced gain in higher rate band )", kPartsAboveTheBasicRate, kFirstMoney, kNegated},
    {"", kOtherIncomeAboveTheBasicRate, kFirstMoney, kRuleAbove | kRuleBelow | kSpaceBelow},
    {"Unused higher rate band", {}, kCaption, kInBold},
    {"Tax due at 40% on income for TSR ", kIncomeForTheHigherRate, kFirstMoney},
    {"Less "},
    {"Other income in higher rate bands", kOtherIncomeAboveTheBasicRate, kFirstMoney},
    {"", kHigherRateBandLeftForTheParts, kFirstMoney, kInBold | kRuleAbove | kSpaceBelow},
};
constexpr SlicedBand kBandsOfParts[] = {
    {"Sliced gains in higher rate band", kGainsOnTopAtTheHigherRateWithOneYearsPart, kHigherRate,
     kTaxOnTopAtTheHigherRateWithOneYearsPart},
    {"Sliced gains in additional rate band", kGainsOnTopAtTheAdditionalRateWithOneYearsPart, kAdditionalRate,
     kTaxOnTopAtTheAdditionalRateWithOneYearsPart},
    {"Total sliced gains in higher and additional rate bands", kPartsWithTheBasicRateOff, kBasicRate,
     kBasicRateOffTheParts, kNegated},
};
constexpr StoredLine kFurtherTax[] = {
    {"Further tax due on annual equivalent of gains", kTaxDueOnTheGainsUntil2017, kSecondMoney, kInPence},
    {"Further tax due for 1 year", kTaxDueOnTheGainsWithOneYearsPart, kFirstMoney, kInPence},
};
constexpr StoredLine kRelief[] = {
    {"Further Tax due for all years", kTaxDueOnAllParts, kSecondMoney, kInPence | kNegated},
    {"Top Slicing Relief Due", kTopSlicingReliefAsReported, kSecondMoney,
     kInPence | kInBold | kRuleAbove | kDoubleRuleBelow},
};

void print_income(ComputationReport& report) {
  const KeptTogether block(report);
  rp_columnheadingon();
  print_pound_signs();
  rp_columnheadingoff();
  print_heading(report, "Income", kSectionTitle);
  print_stored_line(report, {"Total Income", kTotalIncomeForTopSlicing, kFirstMoney});
  if (current_client().tax_year <= kLastYearOfNominatedIncome) {
    print_stored_line(report, {"Nominated Income for Remittance Basis Charge", kNominatedIncome, kFirstMoney});
  }
  print_stored_line(report, {"", kIncomeForTopSlicing, kSecondMoney, kSpaceBelow});
  if (!is_zero(result_figure(kLeftOutOfTopSlicing))) print_stored_lines(report, kLeftOut);
  print_stored_lines(report, kHigherRateIncomeLines);
  print_heading(report, "Tax Due at Higher Rate on Income for Top Slicing Relief", kBold);
  print_bands(report, kBandsOfIncome);
  print_stored_lines(report, kTaxOnIncome);
}

void print_tax_on_gains(ComputationReport& report) {
  const KeptTogether block(report);
  print_heading(report, "Higher Rate liability on full gain", kBold);
  print_bands(report, kBandsOfGains);
  print_stored_line(report, {"", kHigherRatesOnTheGains, kTaxColumn, kInPence | kRuleAbove | kSpaceBelow});
  print_bands(report, kBasicRateOnGains);
  print_stored_line(report, {"Tax due at higher rates on full gain", kTaxDueOnTheGainsUntil2017, kTaxColumn,
                             kInPence | kWithPoundSign | kInBold | kRuleAbove | kSpaceBelow});
}

void print_relief(ComputationReport& report) {
  const KeptTogether block(report);
  print_bands(report, kBandsOfParts);
  report.blank_line();
  print_stored_lines(report, kFurtherTax);
  report.Print("@Appropriate fraction (%um / %um)@%um\n", kCaption, result_figure(kGainsOfAllPolicies), kPounds,
               result_figure(kAllYearlyParts), kPounds, kFirstMoney, result_figure(kYearsToBeShown), kFourDecimals);
  report.underline({kFirstMoney});
  print_stored_lines(report, kRelief);
}

void print(ComputationReport& report) {
  const ReportColumns columns(report, kComputationColumns);
  print_income(report);
  print_gain_details(report);
  print_tax_on_gains(report);
  {
    const KeptTogether block(report);
    print_stored_lines(report, kPlaceOfParts);
  }
  print_relief(report);
}

}  // namespace at_higher_rates
}  // namespace

bool WriteTopSlicingReliefReport() {
  require_stored(kTopSlicingReliefAsReported);
  return print_on_its_own({"Top Slicing Relief Report"}, [] {
    head_pages("Top Slicing Relief Calculation");
    ComputationReport report = report_of_current_year();
    current_client().tax_year >= kFirstYearByBands ? by_bands::print(report) : at_higher_rates::print(report);
  });
}

}  // namespace quay
