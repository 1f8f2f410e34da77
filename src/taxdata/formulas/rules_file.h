#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "taxdata/figure_tables.h"

namespace quay {

struct ComputationText {
  std::string xml;
  std::vector<std::string> errors;  // "FILE:LINE: what is wrong"; with any of them the text isn't to be used
  std::map<std::string, std::int32_t> figures;  // the first number of each figure that the year's rules name
};

// Turns a tax year's rules, with the pieces that they include, into its computation file. docs/computation-files.md
// tells how rules are written.
ComputationText write_computation(const std::filesystem::path& rules, int tax_year, const FigureTables& figures);

}  // namespace quay
