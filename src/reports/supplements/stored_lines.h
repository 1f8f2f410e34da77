#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "reports/computation_report.h"
#include "taxdata/figure_ids.h"

namespace quay {

inline constexpr std::string_view kFourDecimals = "co:ye de:4 ro:do ne:br";

// How a line looks, beside its words and its figure. They add up.
enum LineLook : unsigned {
  kInBold = 1 << 0,
  kNegated = 1 << 1,
  kInPence = 1 << 2,
  kWithPoundSign = 1 << 3,
  kRuleAbove = 1 << 4,
  kRuleBelow = 1 << 5,
  kDoubleRuleBelow = 1 << 6,
  kSpaceBelow = 1 << 7,
  kRowGoesOn = 1 << 8,  // with the figure of the next line
  kUnlessZero = 1 << 9,
};

// A line of a report that shows what the computation file stored. One without a figure is a heading.
struct StoredLine {
  std::string_view caption;
  std::optional<Result> figure = {};
  int column = kCaption;
  unsigned look = 0;
};

// Into the columns that are selected.
void print_stored_line(ComputationReport& report, const StoredLine& line);
void print_stored_lines(ComputationReport& report, std::span<const StoredLine> lines);

// Throws unless the last run stored this result: an online calculation leaves no workings, and they are no zeros.
void require_stored(Result result);

// Whole pounds, unless decimals are needed to follow a sum.
std::string_view exact_format(const mm_buffer& amount);

}  // namespace quay
