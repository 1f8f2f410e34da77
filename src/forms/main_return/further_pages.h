#pragma once

#include "platform/records/record.h"

namespace quay::forms::main_return {

// How many sets of further pages go with the main return, as its page 2 and its declaration count them.
struct FurtherPages {
  explicit FurtherPages(const Record& figures);

  int employment;       // with a minister's
  int self_employment;  // with Lloyd's
  int partnership;
  bool share_schemes, property, foreign, trusts, gains, non_residence;
};

}  // namespace quay::forms::main_return
