#pragma once

#include "host/mistakes/file_mistakes.h"

namespace quay {

// Notes contributions that the payroll took, where they would be deducted once more.
void check_employers_schemes(const JsonValue& year, FileMistakes& mistakes);

}  // namespace quay
