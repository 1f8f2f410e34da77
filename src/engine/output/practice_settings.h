#pragma once

#include "platform/records/record.h"

namespace quay {

// Puts what TT.INI says in place of what a record of the practice's options has (records/fields/practice.h).
void take_practice_settings(Record& options);

}  // namespace quay
