#pragma once

#include "return/pages.h"

namespace quay {

// The sections of the foreign pages that list income source by source. Online HMRC takes only so many lines in each:
// more sources stand as two sums, with and without a claim to relief, and are listed in a note.
class ForeignIncomeSourceHelper {
 public:
  explicit ForeignIncomeSourceHelper(PersonalTaxReturn& filler) : filler_(filler) {}

  void write_income() const;                    // savings, dividends, pensions, income of persons abroad
  void write_tax_paid_on_other_income() const;  // which other pages show
  void write_income_of_settlors_trusts() const;

  struct Category;

 private:
  void write(const Category& category) const;

  PersonalTaxReturn& filler_;
};

}  // namespace quay
