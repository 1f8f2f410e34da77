#pragma once

#include <functional>
#include <string>
#include <vector>

#include "taxdata/foreign_tax_relief.h"
#include "tests/support/practice.h"

namespace quay {

// One client's tax year, for a step of the computation to work on: put year records in, run the step, look at the
// fields that it left.
//
//   ClientYear year(2010);
//   year.put(40, 1, 0, {{10526, "Y"}, {10528, 50}});
//   year.put(47, 1, 1, {{1601, 200.0}});
//   year.run(PrepareMainReturnData);
//   expect_fields(main_return_areas().main_return, {{30107, 100}, {30100, "Y"}});
class ClientYear {
 public:
  static constexpr std::int32_t kClient = 7;

  explicit ClientYear(int tax_year);
  ~ClientYear();
  ClientYear(const ClientYear&) = delete;
  ClientYear& operator=(const ClientYear&) = delete;

  Practice& practice() { return practice_; }
  // a and b number the record, as records/year_links.h tells.
  void put(int type, std::int32_t a, std::int32_t b, FieldValues values);

  // With the year's files open, as in a computation run.
  void run(const std::function<void()>& step);
  std::vector<std::string> warnings() const;
  std::vector<std::string> notes(int note_type) const;  // each line after its box index: "17: text"

 private:
  Practice practice_;
  ForeignTaxReliefRun tracker_;
  int tax_year_;
};

void expect_fields(const Record& record, FieldValues expected);

}  // namespace quay
