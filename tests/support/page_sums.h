#pragma once

#include <string>
#include <vector>

namespace quay {

// Adds up a report that was printed as text, as its reader would with a pencil, and answers each line that is wrong.
//
// - A total is a figure under a single rule, or one without a caption. It is the sum of the figures above it, back to a
//   heading, a blank line, an earlier total or a change of column; or the first of them less the others. A caption that
//   begins with "Less" takes its figure off. In a table each column is added up on its own. A double rule ends a sum.
// - "1,000 @ 20%" or "1,000 x 20% =" gives the figure of its line, rounded either way. "Amount used is 95/365", or
//   "@ 9%" on a line of its own, leaves that part of the figure above it.
// - In a tax computation a total with a pound sign leaves nothing out, and the bands hold the taxable income.
std::vector<std::string> wrong_sums(const std::string& page);

}  // namespace quay
