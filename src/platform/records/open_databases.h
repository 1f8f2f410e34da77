#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "platform/records/database.h"

namespace quay {

// The databases that this process has open: one connection for each practice, however its directory is written, and one
// for each scratch file. A forked child starts with none.

std::shared_ptr<Database> open_practice(const std::filesystem::path& directory);
void make_or_complete_practice(const std::filesystem::path& directory, const std::vector<FileDefinition>& files);

std::shared_ptr<Database> find_scratch(const std::filesystem::path& directory, std::string_view name);  // null: none
std::shared_ptr<Database> make_scratch(const std::filesystem::path& directory, std::string_view name);
void remove_scratch(const std::shared_ptr<Database>& scratch);

// The failure that a call of the store met last, for its report.
const DatabaseFailure& last_failure();
int remember_failure(const DatabaseFailure& failure);  // answers its status

template <typename Operation>
int status_of_attempt(Operation operation) {
  try {
    return operation();
  } catch (const DatabaseFailure& failure) {
    return remember_failure(failure);
  }
}

}  // namespace quay
