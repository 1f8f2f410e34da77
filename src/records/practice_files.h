#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "platform/records/record_file.h"

namespace quay {

// The data directory that the host has set. Throws std::logic_error when it has set none.
std::filesystem::path practice_directory();
// However its directory is written.
bool is_same_practice(const std::filesystem::path& one, const std::filesystem::path& other);

// Every shared record file of a practice. A new file is a new row of the table behind this.
const std::vector<FileDefinition>& practice_files();

// Records of the data store: the name of the class (40 bytes), the client's kind and id, the tax year and two numbers,
// then the members as JSON. The second key finds them by the first number.
inline constexpr const char* kDataStoreFile = "datastore.ttl";

// Answers a record status. A practice that exists is kept and gains the files that it lacks.
[[nodiscard]] int create_empty_practice(const std::filesystem::path& directory);

// A client data year file is made when the year's first data comes.
[[nodiscard]] int ensure_year_file(const std::filesystem::path& directory, int tax_year);
std::string year_file_name(int tax_year);  // WELD2024.ttl

// Writes four digits and ".ttl" behind the first four letters of a file name.
std::string& SetYearFileName(std::string& name, unsigned number);

// The return-data file of a session, under the name that it got.
FileDefinition return_data_definition(std::string name);

}  // namespace quay
