#pragma once

#include <optional>
#include <vector>

#include "reports/gains/gains_account.h"
#include "store/capital_assets.h"

namespace quay {

// What the reports on gains say.
using GainsStatement = std::vector<GainsAccount>;

struct GainsTax {
  struct Band {
    double percent;
    mm_buffer gains, tax;
  };
  std::vector<Band> bands;  // one for each rate, from the lowest
  mm_buffer rounding;       // before 2000 the bands cut their tax, and what is due is rounded up
  mm_buffer due;            // as in the tax computation
};
GainsTax gains_tax_of_last_run(std::int32_t client_id, int tax_year);

// Nothing when the bands don't hold the taxable gains, or don't lead to the tax that is due.
std::optional<GainsStatement> capital_gains_statement(const PersonalTax::ClientGains& gains, const GainsTax& tax,
                                                      int tax_year);

GainsStatement foreign_tax_statement(const YearOfGains& year);

}  // namespace quay
