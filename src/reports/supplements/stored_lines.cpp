#include "reports/supplements/stored_lines.h"

#include <stdexcept>

#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

std::string_view format_of(unsigned look) {
  if (look & kInPence) return look & kWithPoundSign ? kPenceWithSign : kPence;
  return look & kWithPoundSign ? kPoundsWithSign : kPounds;
}

}  // namespace

void print_stored_line(ComputationReport& report, const StoredLine& line) {
  const mm_buffer figure = line.figure ? result_figure(*line.figure) : 0;
  if (line.look & kUnlessZero && is_zero(figure)) return;
  if (line.look & kRuleAbove) report.underline({line.column});
  report.Print("@%a%s", kCaption, line.look & kInBold ? kBold : kPlain, line.caption);
  if (line.figure) {
    report.Print("@%um", line.column, line.look & kNegated ? minus(figure) : figure, format_of(line.look));
  }
  if (!(line.look & kRowGoesOn)) report.Print("\n");
  if (line.look & kRuleBelow) report.underline({line.column});
  if (line.look & kDoubleRuleBelow) report.double_underline({line.column});
  if (line.look & kSpaceBelow) report.blank_line();
}

void print_stored_lines(ComputationReport& report, std::span<const StoredLine> lines) {
  for (const StoredLine& line : lines) print_stored_line(report, line);
}

void require_stored(Result result) {
  if (result_was_stored(tax_data(), result)) return;
  throw std::runtime_error("The year's computation file didn't work out the figures of this report.");
}

std::string_view exact_format(const mm_buffer& amount) {
  if (is_equal(amount, to_pounds(amount, kTruncate))) return kPounds;
  return is_equal(amount, to_pence(amount, kTruncate)) ? kPence : kFourDecimals;
}

}  // namespace quay
