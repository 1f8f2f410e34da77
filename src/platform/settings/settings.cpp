#include "platform/settings/settings.h"

#include <charconv>
#include <cstdlib>
#include <fstream>

#include "platform/text/text.h"

namespace quay {
namespace {

std::optional<TK_CONF>& configuration() {
  static std::optional<TK_CONF> current;
  return current;
}

std::string place(std::string_view section, std::string_view key) {
  return lower_case(section) + '\n' + lower_case(key);
}

// An installed program has all its data in one place.
std::optional<std::filesystem::path> installed_data_directory() {
  const char* place = std::getenv("QUAYVOXR_DATA");
  return place && *place ? std::optional<std::filesystem::path>(place) : std::nullopt;
}

}  // namespace

std::optional<IniFile> IniFile::open(const std::filesystem::path& path) {
  std::ifstream input(path);
  if (!input) return std::nullopt;
  IniFile file;
  std::string section;
  for (std::string line; std::getline(input, line);) {
    const std::string_view text = trim(line);
    if (text.empty() || text.front() == ';') continue;
    if (text.front() == '[') {
      section = trim(text.substr(1, text.find(']') - 1));
    } else if (const auto equals = text.find('='); equals != std::string_view::npos) {
      file.values_[place(section, trim(text.substr(0, equals)))] = trim(text.substr(equals + 1));
    }
  }
  return file;
}

const std::string* IniFile::find(std::string_view section, std::string_view key) const {
  const auto found = values_.find(place(section, key));
  return found == values_.end() ? nullptr : &found->second;
}

int IniFile::get_int(std::string_view section, std::string_view key, int otherwise) const {
  const std::string* value = find(section, key);
  int number = 0;
  if (!value || std::from_chars(value->data(), value->data() + value->size(), number).ec != std::errc()) {
    return otherwise;
  }
  return number;
}

std::string IniFile::get_string(std::string_view section, std::string_view key, std::string_view otherwise,
                                std::size_t most_bytes) const {
  const std::string* value = find(section, key);
  return std::string(cut_text(value ? std::string_view(*value) : otherwise, most_bytes));
}

bool IniFile::get_bool(std::string_view section, std::string_view key, bool otherwise) const {
  const std::string* value = find(section, key);
  if (!value || value->empty()) return otherwise;
  const char first = lower_case(*value).front();
  return first == '1' || first == 'y' || first == 't' || equal_ignoring_case(*value, "on");
}

const std::optional<TK_CONF>& config_read() {
  return configuration();
}
void set_configuration(std::optional<TK_CONF> value) {
  configuration() = std::move(value);
}

std::filesystem::path program_data_directory() {
  return installed_data_directory().value_or(QUAY_DATA_DIR);
}
std::filesystem::path built_data_directory() {
  return installed_data_directory().value_or(QUAY_BUILT_DATA_DIR);
}

}  // namespace quay
