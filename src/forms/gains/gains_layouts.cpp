#include <array>

#include "engine/client/current_client.h"
#include "forms/core/return_print.h"
#include "forms/gains/gains_boxes.h"
#include "forms/gains/gains_designs.h"
#include "forms/sections.h"
#include "records/field_lists.h"
#include "records/fields/capital_gains.h"
#include "store/capital_assets.h"

namespace quay::forms {
namespace gains {
namespace {

namespace page = gains_page;
namespace row = gain_row;

// Totals

constexpr BoxRow kNetGains1997[] = {
    heading("Gains and losses of the year"),
    {0, "8.1", "Total gains", page::kGains},
    {kTotalLosses, "8.2", "Losses set against them"},
    {kNetGains, "8.3", "Net gains"},
    {kNetLosses, "8.4", "Net losses"},
    {4, "8.5", "Trading losses set against the gains", page::kTradingLossesUsed},
    {5, "8.6", "Losses of earlier years set against them", page::kAllEarlierLossesUsed},
};

constexpr BoxRow kTaxableGains[] = {
    heading("Taxable gains"),
    {11, "8.7", "Total gains after losses and reliefs, with those of trusts", page::kGainsBeforeExemptAmount},
    {12, "8.8", "The same less the annual exempt amount", page::kTaxableGains},
    {13, "8.9", "Further tax on gains of trusts that are not resident", page::kLiabilityOfForeignTrusts},
};

constexpr BoxRow kLosses1997[] = {
    heading("Losses of earlier years"),
    {24, "8.10", "Brought forward", page::kOldLosses},
    {25, "8.11", "Used in this year", page::kOldLossesUsed},
    {27, "8.12", "Carried forward", page::kOldLossesCarriedForward},

    heading("Losses of this year"),
    {14, "8.13", "Total", page::kLosses},
    {15, "8.14", "Set against gains", page::kLossesUsed},
    {16, "8.15", "Set against gains of earlier years", page::kLossesCarriedBack},
    {19, "8.16", "Set against income", page::kAllLossesAgainstIncome},
    {20, "8.17", "Unused", page::kLossesUnused},
};

constexpr BoxRow kLosses[] = {
    heading("Losses of this year"),
    {14, "8.10", "Total", page::kLosses},
    {15, "8.11", "Set against gains", page::kLossesUsed},
    {16, "8.12", "Set against gains of earlier years", page::kLossesCarriedBack},
    {17, "8.13A", "Set against this year's income", page::kLossesAgainstIncome},
    {18, "8.13B", "Set against last year's income", page::kLossesAgainstEarlierIncome},
    {19, "8.13", "Set against income in all", page::kAllLossesAgainstIncome},
    {20, "8.14", "Unused", page::kLossesUnused},

    heading("Losses of earlier years"),
    {21, "8.15", "Brought forward from 1996-97 and later", page::kEarlierLosses},
    {22, "8.16", "Those of them used in this year", page::kEarlierLossesUsed},
    {23, "8.17", "Those of them still unused", page::kEarlierLossesUnused},
    {24, "8.18", "Brought forward from 1995-96 and earlier", page::kOldLosses},
    {25, "8.19", "Those of them used in this year", page::kOldLossesUsed},

    heading("Losses carried forward"),
    {26, "8.20", "Of 1996-97 and later (boxes 8.14 and 8.17)", page::kLossesCarriedForward},
    {27, "8.21", "Of 1995-96 and earlier", page::kOldLossesCarriedForward},
};

constexpr BoxRow kTotals1998[] = {
    heading("Totals"),
    {kTotalGains, "8.21A", "Gains"},
    {kTotalLosses, "8.21B", "Losses"},
};

constexpr BoxRow kTableTotals[] = {
    heading("Totals"),
    {kTotalGains, "8.1", "Gains", page::kGains},
    {kTotalLosses, "8.2", "Losses", page::kLosses},
    {kGainsAfterTaper, "8.3", "Gains after losses and taper", page::kGainsAfterLosses},
    {65, "8.4A 2004:-", "Gains attributed from trusts in the UK", page::kAttributedGainsFromJune2010},
    {66, "8.4B 2004:-", "Gains attributed from trusts abroad", page::kAttributedGainsBeforeJune2010},
    {65, "- 2004:8.4A", "Gains attributed to a beneficiary of trusts abroad", page::kAttributedGainsFromJune2010},
    {66, "- 2004:8.4B", "Gains attributed to a settlor", page::kAttributedGainsBeforeJune2010},
    {kAttributedGains, "8.4", "All attributed gains", page::kAttributedGains},
    {67, "8.5", "Trading losses used", page::kTradingLossesUsed},
    {68, "8.6", "Losses of earlier years used", page::kAllEarlierLossesUsed},
    {69, "8.4C", "Total gains (boxes 8.3 and 8.4)", page::kGainsBeforeExemptAmount},
};

constexpr BoxRow kShortTotals[] = {
    heading("Totals"),
    {kTotalGains, "8.F1", "Gains"},
    {kTotalLosses, "8.F2", "Losses"},
    {kAfterLosses, "8.F3", "Gains less losses"},
    {kTradingLosses, "8.F4", "Trading losses used"},
    {kAfterTradingLosses, "8.F5", "Box 8.F3 less box 8.F4"},
    {kEarlierLosses, "8.F6", "Losses of earlier years used"},
    {kBeforeExemptAmount, "8.F7", "Total gains after losses"},
};

constexpr BoxRow kQuestions[] = {
    grid("Questions", "Yes|No"),
    {kHasEstimates, "8.B", "Do the figures use estimates or valuations?", kTick},
    {kHasEstimates + 1, "2003:-", kBeside, kTick},
    {kHasReliefs, "8.G", "Are reliefs claimed?", kTick},
    {kHasReliefs + 1, "2003:-", kBeside, kTick},
    {kHasConnectedLosses, "- 2001:8.C", "Are there losses on disposals to connected persons?", kTick},
    {kHasConnectedLosses + 1, "- 2001: 2003:-", kBeside, kTick},

    heading("Number of disposals"),
    {7, "8.Q", "Listed shares and securities", if_positive(page::kListedCount)},
    {6, "8.U", "Other shares and securities", if_positive(page::kUnlistedCount)},
    {8, "8.L", "Land and property", if_positive(page::kLandCount)},
    {9, "8.O", "Other assets", if_positive(page::kOtherCount)},
    {10, "- 2003:8.T", "Gains of trusts", if_positive(page::kTrustGainsCount)},
};

// Tables of disposals

constexpr std::string_view kGainsTitle = "Gains on assets without mixed use";
constexpr std::string_view kMixedUseTitle = "Gains on assets with mixed business and other use";
constexpr int kLinesOfGains = 8, kLinesOfOthers = 4, kLinesUntil1998 = 10;
constexpr std::string_view kUntil1999 = "2000:-", kFrom2000 = "- 2000:";

// What was sold and when: the left of two facing pages.
constexpr auto asset_columns(int first, std::string_view title, int lines) {
  return std::to_array<BoxRow>({
      table(title, lines),
      {first + kAsset, "", "Asset", sized(kText, 1, 30)},
      {first + kClass, kFrom2000, "Type", sized(kText, 1, 1)},
      {first + 5, kUntil1999, "Unlisted", row::kIsUnlisted},
      {first + 6, "", "Est.", row::kIsEstimated},
      {first + 7, "", "Held in 1982", row::kWasHeldInMarch1982},
      {first + 8, "", "Acquired, or 16/3/98", if_set(row::kAcquired)},
      {first + 9, "", "Disposed of", if_set(row::kSold)},
      {first + 10, "", "Proceeds", if_set(row::kProceeds)},
  });
}

constexpr auto result_columns(int first, std::string_view result) {
  return std::to_array<BoxRow>({
      {first + 11, kUntil1999, "Relief", row::kHasRelief},
      {first + kFurtherText, "", "Reliefs and further information", sized(kText, 1, 50)},
      {first + 12, "", result, row::kGain},
  });
}

constexpr auto taper_columns(int first) {
  return std::to_array<BoxRow>({
      {first + kBusiness, "", "Bus.", sized(kText, 1, 3)},
      {first + kPercent, "", "% after taper", sized(kText, 1, 5)},
      {first + 13, "", "Less losses of the year", row::kLossesUsed},
      {first + 14, "", "Less trading losses", row::kTradingLossesUsed},
      {first + 15, "", "Less earlier losses", row::kEarlierLossesUsed},
      {first + 16, "", "Gain after losses", row::kGainAfterLosses},
      {first + kLastColumn, "", "Gain after taper", row::kTaperedGain},
  });
}

constexpr auto working_columns(int first, std::string_view title, int lines) {
  return joined(std::array{table(title, lines)}, result_columns(first, "Gain after reliefs"), taper_columns(first));
}

constexpr auto kGainsLeft = asset_columns(kGainsTable, kGainsTitle, kLinesOfGains);
constexpr auto kGainsRight = working_columns(kGainsTable, kGainsTitle, kLinesOfGains);
constexpr auto kMixedUseLeft = asset_columns(kMixedUseTable, kMixedUseTitle, kLinesOfOthers);
constexpr auto kMixedUseRight = working_columns(kMixedUseTable, kMixedUseTitle, kLinesOfOthers);
constexpr auto kLossColumns =
    joined(asset_columns(kLossesTable, "Losses", kLinesOfOthers), result_columns(kLossesTable, "Loss"));

constexpr auto kShortTable =
    joined(std::to_array<BoxRow>({
               table("Disposals, when all are of listed shares and none has taper or reliefs", kLinesOfGains),
               {kAsset, "", "Asset", sized(kText, 1, 50)},
               {6, "", "Est.", row::kIsEstimated},
               {7, "", "Held in 1982", row::kWasHeldInMarch1982},
               {9, "", "Disposed of", row::kSold},
               {10, "", "Proceeds", if_set(row::kProceeds)},
           }),
           result_columns(kGainsTable, "Gain or loss"));

constexpr auto kTable1997 = joined(std::to_array<BoxRow>({
                                       table("Disposals", kLinesUntil1998),
                                       {kAsset, "", "Asset", sized(kText, 1, 50)},
                                       {5, "", "Unlisted", row::kIsUnlisted},
                                       {6, "", "Est.", row::kIsEstimated},
                                       {7, "", "Held in 1982", row::kWasHeldInMarch1982},
                                       {10, "", "Proceeds", if_set(row::kProceeds)},
                                   }),
                                   result_columns(kGainsTable, "Gain or loss"));

// Details of disposals, and additional information

// The labels are in the order of DetailsBox.
constexpr auto details_rows(int first, std::string_view title, std::array<std::string_view, kDetailsBoxes> labels) {
  constexpr int kWidth = 80;
  return std::to_array<BoxRow>({
      heading(title),
      {first + kAddress, labels[kAddress], "Address", sized(kText, 2, kWidth)},
      {first + kDescription, labels[kDescription], "What was disposed of", sized(kText, 3, kWidth)},
      {first + kConnection, labels[kConnection], "Connection with the seller or the buyer", sized(kText, 2, kWidth)},
      {first + kValuationChecked, labels[kValuationChecked], "A valuation was sent in on form CG34", kTick},
      {first + kValuation, labels[kValuation], "Any other valuation", sized(kText, 3, kWidth)},
  });
}

constexpr auto kShareDetails =
    joined(details_rows(0, "Unlisted shares or securities", {"-", "8.UA", "8.U1", "8.U2", "8.U3"}),
           details_rows(kDetailsBoxes, "A second disposal", {"-", "8.UB", "8.U4", "8.U5", "8.U6"}));
constexpr auto kLandDetails =
    joined(details_rows(0, "Land and property", {"8.L1", "8.LA", "8.L2", "8.L3", "8.L4"}),
           details_rows(kDetailsBoxes, "A second disposal", {"8.L5", "8.LB", "8.L6", "8.L7", "8.L8"}));
constexpr auto kOtherDetails =
    joined(details_rows(0, "Other assets", {"-", "8.MA", "8.M1", "8.M2", "8.M3"}),
           details_rows(kDetailsBoxes, "A second disposal", {"-", "8.MB", "8.M4", "8.M5", "8.M6"}));

constexpr BoxRow kInformation1997[] = {
    heading("Additional information"),
    {kInformation, "", "About gains and losses", sized(kText, 12, kWidestBox)},
};
constexpr BoxRow kInformationPage[] = {
    heading("Additional information"),
    {kInformation, "8.999 2001:8.22", "About gains and losses", sized(kText, 45, kWidestBox)},
};

using enum ReturnPage;

constexpr PagePart kParts[] = {
    {1, CapitalGains1997_1, kNetGains1997, 1997, 1998},
    {1, CapitalGains1997_1, kTaxableGains, 1997, 1998},
    {1, CapitalGains1997_1, kLosses1997, 1997, 1997},
    {1, CapitalGains1997_1, kLosses, 1998, 1998},
    {2, CapitalGains1997_2, kTable1997, 1997, 1998},
    {2, CapitalGains1997_2, kTotals1998, 1998, 1998},
    {2, CapitalGains1997_2, kInformation1997, 1997, 1998},

    {1, CapitalGains1999_1, kTaxableGains, 1999, 1999},
    {1, CapitalGains1999_1, kLosses, 1999, 1999},
    {2, CapitalGains1999_2, kGainsLeft, 1999, 1999},
    {2, CapitalGains1999_2, kMixedUseLeft, 1999, 1999},
    {2, CapitalGains1999_2, kLossColumns, 1999, 1999},
    {3, CapitalGains1999_2, kGainsRight, 1999, 1999},
    {3, CapitalGains1999_2, kMixedUseRight, 1999, 1999},
    {3, CapitalGains1999_2, kTableTotals, 1999, 1999},
    {4, CapitalGains1999_4, kInformationPage, 1999, 1999},

    {1, CapitalGains2000_1, kShortTable, 2000},
    {1, CapitalGains2000_1, kShortTotals, 2000},
    {2, CapitalGains2000_2, kGainsLeft, 2000},
    {2, CapitalGains2000_2, kMixedUseLeft, 2000},
    {2, CapitalGains2000_2, kLossColumns, 2000},
    {3, CapitalGains2000_2, kGainsRight, 2000},
    {3, CapitalGains2000_2, kMixedUseRight, 2000},
    {3, CapitalGains2000_2, kTableTotals, 2000},
    {4, CapitalGains2000_4, kShareDetails, 2000},
    {5, CapitalGains2000_5, kLandDetails, 2000},
    {6, CapitalGains2000_6, kOtherDetails, 2000},
    {7, CapitalGains2000_7, kInformationPage, 2000},
    {8, CapitalGains2000_8, kQuestions, 2000},
    {8, CapitalGains2000_8, kTaxableGains, 2000},
    {8, CapitalGains2000_8, kLosses, 2000},
};

void warn_of_missing_proceeds() {
  for (const Disposal& disposal : PersonalTax::disposals_of(current_client().int_ref(), current_client().tax_year)) {
    if (disposal.gain)
      warn_about_print(disposal.asset + ": the return asks for the proceeds, but only the gain is known.");
  }
}

void print_design_of_year(ReturnPrint& print) {
  warn_of_missing_proceeds();
  if (print.form_year() >= kFirstYearOfEightPages) return PrintCapitalGainsSection(print);
  print.form_year() == kYearOfTaperDesign ? PrintCapitalGains1999Section(print) : PrintCapitalGains1997Section(print);
}

}  // namespace
}  // namespace gains

const ReturnSection kCapitalGainsSection{kCapitalGainsPages, gains::kParts, gains::print_design_of_year};

}  // namespace quay::forms
