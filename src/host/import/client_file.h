#pragma once

#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "host/entries/entry_records.h"

namespace quay {

// A client as a file told of it.
struct ImportResult {
  std::string reference;
  std::vector<int> years;
  bool is_new = true;
  std::vector<std::string> warnings;
  std::vector<CouplesWarning> couples_warnings;  // which the spouse's file may end, if it comes in the same command
};

// By their references.
struct PeopleInFile {
  std::string client, spouse;
};
// Of whom the file tells, even one with mistakes. Empty when it doesn't say. Throws ClientFileError when there is none.
PeopleInFile people_in_client_file(const std::filesystem::path& file);

// Stores no more of the client than who it is, so that the spouse's file can name him or her before the own one comes.
// The mistakes in that one are told when it does.
void introduce_client(const std::string& reference, const std::filesystem::path& file);

// Adds the client, or replaces what the practice knows of him or her and of the years in the file. Print history and
// tax account stay. All of the file is stored or, when something in it can't be taken, nothing: then it throws
// ClientFileError with all its mistakes. `imported` holds the references that the same command has brought in, and
// gains this one. `introduce_spouse` is asked for a spouse whom the practice doesn't know yet.
ImportResult import_client_file(const std::filesystem::path& file, std::set<std::string>& imported,
                                const std::function<void(const std::string& reference)>& introduce_spouse = {});

}  // namespace quay
