#pragma once

#include "platform/money/money.h"
#include "store/marriages.h"

namespace quay {

// Whether the client receives (1) or gives (2) a part of the personal allowance, or neither (0): as the client's record
// says, or as HMRC says where the record asks for that. A difference between the two is warned about.
int CheckMarriageAllowanceStatus(const PersonalTax::Data::MCATransferData& transfer);

// After a run. The total of 2016 is before the marriage allowance; of later years nothing is left to come off.
mm_buffer marriage_allowance_still_to_come_off();

}  // namespace quay
