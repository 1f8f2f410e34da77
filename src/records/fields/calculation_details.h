#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What the client's year says about paying the tax. One a year.
namespace quay::calculation_details {

inline constexpr YearRecordType kRecord{40002};
inline constexpr auto& layout = fac_layout_7850_127;

inline constexpr AnswerField kCollectThroughTaxCode{7851};
inline constexpr AnswerField kCollectOtherIncomeThroughTaxCode{7861};  // the tax on next year's
inline constexpr MoneyField kEarlierUnderpaymentInCode{7852};          // collected through this year's tax code
inline constexpr MoneyField kUnderpaymentForLaterCode{7853};           // of this year
inline constexpr MoneyField kOtherDebtInCode{7862};

inline constexpr MoneyField kAlreadyRefunded{7854};
inline constexpr MoneyField kRefundedByHmrcsFigures{7863};
inline constexpr AnswerField kUsesHmrcsRefund{7864};

// Changes to the tax of earlier years that this year's claims bring. Below zero: more is due.
inline constexpr MoneyField kEarlierYearsOverpaid{7856};
inline constexpr MoneyField kOverpaidByAveraging{7860};
inline constexpr MoneyField kReclaimedNow{7859};  // of the next year

}  // namespace quay::calculation_details
