#pragma once

#include <cstdint>

namespace quay {

// For the suite's dialog of a property's income, in which a row holds one kind of amount only.
class PropertyIncomeUIValidation {
 public:
  // The amounts come in the order of the dialog; which of them it shows goes by the kind of the property.
  bool IsOKToCloseDialog(bool check, std::int32_t income_type, double a1, double a2, double a3, double a4, double a5,
                         double a6) const;
};

}  // namespace quay
