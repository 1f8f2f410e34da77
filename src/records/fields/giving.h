#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

namespace quay::gift_aid_charity {

inline constexpr YearRecordType kRecord{10019};
inline constexpr auto& layout = fac_layout_3500_51;

inline constexpr TextField kName{3500};
inline constexpr AnswerField kIsRegular{3502};     // 'N': single gifts
inline constexpr NumberField kCountsInYear{3503};  // the tax year before, when its gifts are carried back

}  // namespace quay::gift_aid_charity

namespace quay::gift_aid_payment {

inline constexpr YearRecordType kRecord{10020};
inline constexpr auto& layout = fac_layout_3550_24;

inline constexpr MoneyField kAmount{3550};
inline constexpr DateField kDate{3551};  // one after the year brings the gift back into it
inline constexpr AnswerField kCharityPlace{3553};

inline constexpr char kOutsideUk = 'F';

}  // namespace quay::gift_aid_payment

namespace quay::covenant {

inline constexpr YearRecordType kRecord{10015};
inline constexpr auto& layout = fac_layout_3300_57;

inline constexpr AnswerField kPayee{3301};
inline constexpr AnswerField kCharityPlace{3305};

inline constexpr char kCharity = 'C', kOutsideUk = 'F';

}  // namespace quay::covenant

namespace quay::covenant_payment {

inline constexpr YearRecordType kRecord{10016};
inline constexpr auto& layout = fac_layout_3350_28;

inline constexpr MoneyField kAmount{3350};

}  // namespace quay::covenant_payment

// Shares, land or buildings given to charity.
namespace quay::gift_of_assets {

inline constexpr YearRecordType kRecord{10040};
inline constexpr auto& layout = fac_layout_9350_42;

inline constexpr MoneyField kValue{9350};
inline constexpr MoneyField kReceived{9351};  // for it
inline constexpr MoneyField kCosts{9352};
inline constexpr AnswerField kKind{9354};
inline constexpr AnswerField kCharityPlace{9355};

inline constexpr char kShares = 'S', kOutsideUk = 'F';

}  // namespace quay::gift_of_assets

namespace quay::annual_payee {

inline constexpr YearRecordType kRecord{10025};
inline constexpr auto& layout = fac_layout_3800_176;

inline constexpr TextField kName{3800};

}  // namespace quay::annual_payee

namespace quay::annual_payment {

inline constexpr YearRecordType kRecord{10026};
inline constexpr auto& layout = fac_layout_3850_28;

inline constexpr DateField kDate{3850};
inline constexpr MoneyField kAmount{3851};
inline constexpr AnswerField kStatedAs{3853};
inline constexpr NumberField kFlags{3854};

inline constexpr char kGross = 'G';  // else after basic-rate tax
inline constexpr int kPatentRoyalty = 0x01;

}  // namespace quay::annual_payment

// Who was paid patent royalties in full.
namespace quay::royalty_payee {

inline constexpr YearRecordType kRecord{166};

}  // namespace quay::royalty_payee

namespace quay::royalty_payment {

inline constexpr YearRecordType kRecord{167};
inline constexpr auto& layout = fac_layout_11110_26;

inline constexpr MoneyField kAmount{11111};

}  // namespace quay::royalty_payment
