#pragma once

#include <exception>

#include "platform/errors/errors.h"

namespace quay {

// No exception may reach a caller in another language. Each exported function catches them all and answers this:
//
//   int Entry() try { ... } catch (...) { return failed_entry(0); }
template <typename Answer>
Answer failed_entry(Answer answer, const std::source_location& where = std::source_location::current()) {
  try {
    throw;
  } catch (const std::exception& failure) {
    exgen_error(0, failure.what(), 0, where);
  } catch (...) {
    exgen_error(0, "An unknown failure", 0, where);
  }
  return answer;
}

}  // namespace quay
