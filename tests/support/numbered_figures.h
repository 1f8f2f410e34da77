#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "taxdata/numbered_figures.h"

namespace quay {

// Tests speak in numbers, and so prove the names.
inline double data_figure(std::int32_t data_id) {
  return data_figure(Datum{data_id});
}
inline double result_figure(std::int32_t store_id) {
  return result_figure(Result{store_id});
}
inline bool result_was_stored(const TaxFigures& figures, std::int32_t store_id) {
  return result_was_stored(figures, Result{store_id});
}

// Figures of a test's own in place of a client's: data ids with values, and a note of what was stored. Only the ids
// that the test names exist. One at a time.
class NumberedFigures {
 public:
  explicit NumberedFigures(const std::map<std::int32_t, double>& figures,
                           const std::vector<std::int32_t>& store_ids = {});
  ~NumberedFigures();
  NumberedFigures(const NumberedFigures&) = delete;
  NumberedFigures& operator=(const NumberedFigures&) = delete;

  FigureTables tables() const;
  void set(std::int32_t id, double value);  // of an id that exists

  std::vector<std::pair<std::int32_t, double>> stored;  // in the order of the calls
  double result(std::int32_t store_id) const;           // the last value stored; throws when there is none

 private:
  std::map<std::int32_t, std::size_t> slots_;
  std::vector<DataGetterRow> data_;
  std::vector<ResultStoreRow> results_;
};

}  // namespace quay
