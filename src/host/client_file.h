#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

namespace quay {

// A client as a file told of it.
struct ImportedClient {
  std::string reference;
  std::vector<int> years;
  bool is_new = true;
  std::vector<std::string> notes;  // for the user
};

// Adds the client, or replaces what the practice knows of him or her and of the years in the file. Print history and
// tax account stay. All of the file is stored or, when something in it can't be taken, nothing: then it throws
// ClientFileError. `imported` holds the references that the same command has brought in, and gains this one.
ImportedClient import_client_file(const std::filesystem::path& file, std::set<std::string>& imported);

}  // namespace quay
