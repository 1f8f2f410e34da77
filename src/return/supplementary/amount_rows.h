#pragma once

#include <initializer_list>
#include <limits>

#include "return/entry_store.h"

namespace quay {

// A box of a page, and the tax years whose page has it.
struct AmountRow {
  const char* element;
  mm_buffer amount;
  int from = 0, until = std::numeric_limits<int>::max();
};

inline void write_amounts(const EntryGroup& group, int tax_year, std::initializer_list<AmountRow> rows) {
  for (const AmountRow& row : rows) {
    if (tax_year >= row.from && tax_year <= row.until) group.amount(row.element, row.amount);
  }
}

}  // namespace quay
