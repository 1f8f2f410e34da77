#include "tests/support/clients.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "host/import/client_file.h"
#include "tests/support/temporary_directory.h"

namespace quay {

void TestClient::store() const {
  EXPECT_EQ(write_client(reference, record, details), status::Ok);
}

void import_client_text(const std::string& client_file) {
  const TemporaryDirectory directory;
  std::ofstream(directory / "client.json") << client_file;
  std::set<std::string> imported;
  import_client_file(directory / "client.json", imported);
}

}  // namespace quay
