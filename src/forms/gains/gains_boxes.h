#pragma once

// The entries of the boxes that the capital gains pages fill by hand. Their rows are in gains_layouts.cpp.
namespace quay::forms::gains {

inline constexpr int kYearOfTaperDesign = 1999, kFirstYearOfEightPages = 2000;

// A table of disposals has these entries from its first one on. Those between kPercent and kLastColumn name fields.
enum Column : int { kAsset, kFurtherText, kClass, kBusiness, kPercent, kLastColumn = 19 };
inline constexpr int kGainsTable = 0, kMixedUseTable = 20, kLossesTable = 40;

// Of whichever page has them.
enum Box { kTotalGains = 60, kTotalLosses, kGainsAfterTaper, kAttributedGains, kInformation };

// The first page of 1997 and 1998.
enum NetBox { kNetGains = 65, kNetLosses };

// The short page, from 2000.
enum ShortBox { kAfterLosses = 65, kTradingLosses, kAfterTradingLosses, kEarlierLosses, kBeforeExemptAmount };

// Pages 4 to 6 have these for each of two disposals.
enum DetailsBox : int { kAddress, kValuationChecked, kDescription, kConnection, kValuation, kDetailsBoxes };

// The questions of page 8: Yes, and in the next entry No.
enum Question { kHasEstimates = 70, kHasReliefs = 72, kHasConnectedLosses = 74 };

}  // namespace quay::forms::gains
