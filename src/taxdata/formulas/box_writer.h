#pragma once

#include <map>
#include <set>
#include <string>

#include "taxdata/formulas/formula.h"

namespace quay {

// What a name in a formula stands for.
struct Meaning {
  enum class Kind {
    Box,       // worked out further up
    Client,    // a figure of the client
    Given,     // a rate, or a switch of the run
    Constant,  // a number that is the same for everybody in the year
    Absent     // of other years: it counts as 0
  };

  Kind kind = Kind::Box;
  std::string data_ids;  // of Client and Given, joined by plus signs
  double number = 0;     // of a Constant
  std::string place;     // where it is defined
  bool used = false;
};
using Names = std::map<std::string, Meaning>;

// The box of a computation file that works out the formula. Marks the names that it uses, and collects the client's
// figures that stand only inside calculations, where they don't tell that the client has data. Throws FormulaError.
std::string write_box(const std::string& name, const Formula& formula, Names& names,
                      std::set<std::string>& unseen_data);

std::string escape_xml(std::string text);

}  // namespace quay
