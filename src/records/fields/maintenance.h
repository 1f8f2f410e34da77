#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Who paid the client maintenance, until 2000.
namespace quay::maintenance_payer {

inline constexpr YearRecordType kRecord{57};

}  // namespace quay::maintenance_payer

namespace quay::maintenance_received {

inline constexpr YearRecordType kRecord{58};
inline constexpr auto& layout = fac_layout_2500_28;

inline constexpr MoneyField kAmount{2500};
inline constexpr MoneyField kExempt{2503};

}  // namespace quay::maintenance_received

// An agreement or court order under which the client pays a former spouse.
namespace quay::maintenance_arrangement {

inline constexpr YearRecordType kRecord{10017};
inline constexpr auto& layout = fac_layout_3400_216;

inline constexpr TextField kName{3400};
inline constexpr DateField kMade{3404};
inline constexpr DateField kAmended{3410};
inline constexpr AnswerField kRules{3406};
inline constexpr DateField kFormerSpousesBirthday{3415};

inline constexpr char kOldRules = 'O';  // made before 15 March 1988

}  // namespace quay::maintenance_arrangement

// A year's payment, among the business records: {client, type, arrangement, date}.
namespace quay::maintenance_payment {

inline constexpr BusinessRecordType kRecord{201};
inline constexpr auto& layout = fac_layout_2050_10;

inline constexpr MoneyField kAmount{2050};

}  // namespace quay::maintenance_payment
