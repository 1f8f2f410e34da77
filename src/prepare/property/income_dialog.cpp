#include "prepare/property/income_dialog.h"

#include "records/fields/property.h"

namespace quay {

bool PropertyIncomeUIValidation::IsOKToCloseDialog(bool check, std::int32_t income_type, double a1, double a2,
                                                   double a3, double a4, double a5, double a6) const {
  if (!check || income_type < uk_property::kLetting || income_type > uk_property::kLeasePremium) return true;
  const double last = income_type == uk_property::kLeasePremium ? a6 : a4;
  return (a1 > 0 || a5 > 0) + (a2 > 0) + (a3 > 0) + (last > 0) <= 1;
}

}  // namespace quay
