#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/records/record.h"

namespace quay::forms::gains {

// A disposal as a table shows it.
struct DisposalRow {
  Record figures;                          // a gain_row, also of a loss, whose amount is then in kGain
  std::optional<Record> second_line = {};  // of an asset with mixed use: only amounts and the percentage
  std::string asset, text, note;           // the text stands in the row, the note among the additional information
  int reference = 0;                       // from 2000 the row names both by this number
};
using DisposalRows = std::vector<DisposalRow>;

// What the run left for the current client, in the order of its records.
struct YearOfDisposals {
  Record summary;  // a gains_page
  DisposalRows gains, mixed_use, losses;
  // For each disposal that was worked out in two parts, before and from 6 April 2000, the lines that tell them.
  std::vector<std::string> split_notes = {};

  DisposalRows in_one_table() const;  // the losses last, and below zero
};
YearOfDisposals read_disposals();

// From 2000 the pages show no pence.
void TruncateMoneyToPounds(Record& record);
void TruncateMoneyToPounds(YearOfDisposals& year);

}  // namespace quay::forms::gains
