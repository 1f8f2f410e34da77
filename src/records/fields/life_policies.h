#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A life policy of a savings account that became void.
namespace quay::void_isa_policy {

inline constexpr YearRecordType kRecord{97};
inline constexpr auto& layout = fac_layout_8600_77;

inline constexpr TextField kCompany{8600};
inline constexpr MoneyField kGain{8601};
inline constexpr NumberField kYears{8602};
inline constexpr MoneyField kDeficiency{8603};

}  // namespace quay::void_isa_policy

// A refund of surplus voluntary contributions.
namespace quay::pension_refund {

inline constexpr YearRecordType kRecord{51};
inline constexpr auto& layout = fac_layout_2000_32;

inline constexpr MoneyField kGross{2001};

}  // namespace quay::pension_refund
