#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace quay {

// The settings file of a practice, TT.INI: sections in square brackets, `key = value` lines, `;` before a comment.
// Names are found without regard to case.
class IniFile {
 public:
  static std::optional<IniFile> open(const std::filesystem::path& path);

  int get_int(std::string_view section, std::string_view key, int otherwise) const;
  std::string get_string(std::string_view section, std::string_view key, std::string_view otherwise,
                         std::size_t most_bytes) const;
  bool get_bool(std::string_view section, std::string_view key, bool otherwise) const;

 private:
  const std::string* find(std::string_view section, std::string_view key) const;
  std::map<std::string, std::string> values_;  // "section\nkey" in lower case
};

// Where a practice lives. Both directories are one for the command-line program.
struct TK_CONF {
  std::filesystem::path system_directory;  // "Tax Files" with the computation files, compfigs.txt
  std::filesystem::path data_directory;    // the practice's records and its TT.INI
  friend bool operator==(const TK_CONF&, const TK_CONF&) = default;
};

// Answers the configuration that the host set, or nothing before it did.
const std::optional<TK_CONF>& config_read();
void set_configuration(std::optional<TK_CONF> configuration);

// The data that comes with the program: rates, layouts, the word table, the sample practice.
std::filesystem::path program_data_directory();
// The part of it that the build makes from sources: computation files.
std::filesystem::path built_data_directory();

}  // namespace quay
