#pragma once

#include <string>
#include <vector>

#include "return/document.h"

namespace quay {

// Why HMRC would refuse a document whose values are each sound, by data/return/checks.txt. Each says what to mend.
std::vector<std::string> boxes_that_disagree(const DocumentElement& document, int tax_year);

}  // namespace quay
