#pragma once

#include <string>

#include "records/clients.h"

namespace quay {

// A client of the test's practice with what most tests need; change the records before `store`.
struct TestClient {
  std::string reference = "BAKER01";
  ClientRecord record = {7, "Baker", "A", "Mrs", "Ann", "Ann", ClientRecord::kFemale, date_to_int(14, 3, 1975)};
  ClientDetails details = {"1234567895", "", {"", ""}, "AB123456C"};

  void store() const;
};

// Into the test's practice. Throws ClientFileError when it is refused.
void import_client_text(const std::string& client_file);

}  // namespace quay
