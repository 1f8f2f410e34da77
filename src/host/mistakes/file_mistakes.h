#pragma once

#include <string>
#include <vector>

#include "host/reading/json_text.h"

namespace quay {

// What is wrong in a client file. It is read to its end, so that all mistakes are told at once; but what may only
// follow from one isn't told as another.
class FileMistakes {
 public:
  void add(const JsonValue& where, std::string_view problem) { add(ClientFileError(where, problem)); }
  void add(const ClientFileError& mistake);
  // For what may be wrong in one place and missed in many: the first is told.
  void add_once(const JsonValue& where, std::string_view problem);

  // Runs a check that throws ClientFileError at a mistake. Answers whether there was none.
  template <typename Check>
  bool none_from(const Check& check) {
    try {
      check();
      return true;
    } catch (const ClientFileError& mistake) {
      add(mistake);
      return false;
    }
  }

  bool none() const { return found_.empty(); }
  bool are_in(const JsonValue& part) const;
  bool are_in(std::string_view place) const;

  // Throws ClientFileError with all of them in the order of their lines, if there are any.
  void refuse_file() const;

 private:
  std::vector<ClientFileError> found_;
};

}  // namespace quay
