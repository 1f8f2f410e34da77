#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// A computation file in the form in which it is evaluated. Every box, figure, constant and calculation has its place in
// one row of values, the boxes first, and each name in the file is resolved to a place. A box knows only the boxes
// above it, and its steps stand in the order in which they need one another. What the file names and doesn't define has
// a place that holds no number, so whatever is worked out from it is no number either.
using Place = std::uint32_t;

struct Range {
  std::uint32_t begin = 0;
  std::uint32_t end = 0;
};

enum class Arithmetic : std::uint8_t { None, Multiply, Divide, Add, Minus };

enum class Comparison : std::uint8_t {
  None,
  YesNo,  // `left` is the question
  GreaterThan,
  Equal,
  LessThan,
  GreaterThanOrEqual,
  LessThanOrEqual,
  Unknown
};

struct CompOperation {
  Arithmetic kind = Arithmetic::None;
  Place left = 0, right = 0;
};

struct CompIf {
  Comparison comparison = Comparison::None;
  Place left = 0, right = 0, result = 0;
};

struct CompElse {
  bool present = false;
  Place result = 0;
};

struct CompComplex {
  Place place = 0;
  bool non_negative = false;
  CompOperation operation;
  CompIf condition;
  CompElse otherwise;
};

struct PlaceSum {
  Place place = 0;
  Range summed;  // in `lists`
};

struct TaxBoxCalculation {
  Place place = 0;
  double sign = 0;
};

struct Rounding {
  bool rounds = false;
  int places = 0;
  int mode = 0;
};

struct BoxProgram {
  std::string name;
  Range sums, calculations, terms;  // worked out in this order
  Rounding rounding;
  bool non_negative = false;
  bool lacks_calculation = false;  // a calculation in it names one that isn't defined
};

struct StoreDataEntry {
  std::string box_name;
  std::int32_t box = -1;  // none has that name
  double sign = 1;
  std::int32_t store_id = 0;
  std::size_t line = 0;
};

struct FigureUse {
  std::int32_t id = 0;
  Place place = 0;
  bool counts_as_data = false;  // of a client, when it isn't 0
  std::size_t box = 0;          // the first that reads it
  std::size_t line = 0;
};

// What is wrong with a computation file, and where.
class LoadCompException : public std::logic_error {
 public:
  LoadCompException(const std::string& text, const std::string& path, std::size_t line = 0,
                    const std::string& box = {});
};

struct ComputationProgram {
  std::vector<BoxProgram> boxes;
  std::vector<PlaceSum> sums;
  std::vector<CompComplex> calculations;
  std::vector<TaxBoxCalculation> terms;
  std::vector<Place> lists;
  std::vector<double> values;  // as they are before the figures are read
  Place missing_calculation = 0;
  std::vector<FigureUse> figures;
  std::vector<StoreDataEntry> stores;
  // Why loading ended early. The boxes and stores before that are there.
  std::optional<LoadCompException> error;
};

// `path` only names the file in errors.
std::shared_ptr<const ComputationProgram> parse_computation(const std::string& path, std::string_view text);

// Reads the file. While its text is the same, whatever its date, what was read before or compiled by the build is taken
// for it. A missing file has no boxes and no error.
std::shared_ptr<const ComputationProgram> load_computation(const std::string& path);

}  // namespace quay
