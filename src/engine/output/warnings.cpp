#include "engine/output/warnings.h"

#include <cstdarg>

#include "engine/client/client_details.h"
#include "engine/engine_state.h"
#include "platform/text/text.h"
#include "records/fields/warnings.h"
#include "records/session_files.h"

namespace quay {
namespace {

Record new_warning(std::uint32_t code, std::string_view text) {
  Record warning(saved_warning::layout());
  warning.set_integer(saved_warning::kCode, static_cast<std::int32_t>(code));
  warning.set_text(saved_warning::kText, text);
  return warning;
}

void walk_warnings(const std::function<bool(const Key&, const Record&)>& visit) {
  walk_return_records(saved_warning::layout(), current_client().client_id, saved_warning::kRecord, visit);
}

std::uint32_t kinds_of(const Key& key) {
  return static_cast<std::uint32_t>(key[3]);
}

// The same step may run several times before the client's warnings are cleared.
bool is_known(const Record& warning, std::uint32_t kind_mask) {
  bool known = false;
  walk_warnings([&](const Key& key, const Record& other) {
    known = kinds_of(key) == kind_mask &&
            other.integer(saved_warning::kCode) == warning.integer(saved_warning::kCode) &&
            other.text(saved_warning::kText) == warning.text(saved_warning::kText);
    return !known;
  });
  return known;
}

void save(const Record& warning, std::uint32_t kind_mask) {
  if (!engine_state().warnings_on || is_known(warning, kind_mask)) return;
  RecordFile& file = return_data();
  file.key = {current_client().client_id, saved_warning::kRecord, excep_count() + 1, kind_mask};
  if (file.insert(warning) != status::Ok) BTError(&file, "excep_save", 3086);
}

}  // namespace

void excep_save(std::uint32_t code, std::uint32_t kind_mask, std::string_view text) {
  Record warning = new_warning(code, text);
  warning.set_text(saved_warning::kClientReference, current_client().client_reference);
  warning.set_text(saved_warning::kClientName, ExceptionClientName(current_client().client));
  save(warning, kind_mask);
}

void excep_err(std::uint32_t code, const char* format, ...) {
  std::va_list arguments;
  va_start(arguments, format);
  const std::string text = vstrprintf(format, arguments);
  va_end(arguments);
  save(new_warning(code, text), kNoKind);
}

void excep_enable(bool on) {
  engine_state().warnings_on = on;
}

void excep_clear(std::uint32_t kind_mask) {
  delete_return_records(current_client().client_id, saved_warning::kRecord, saved_warning::kRecord,
                        [kind_mask](const Key& key) { return (kinds_of(key) & kind_mask) != 0; });
}

std::int32_t excep_count() {
  std::int32_t highest = 0;
  walk_warnings([&](const Key& key, const Record&) {
    highest = key[2];
    return true;
  });
  return highest;
}

std::vector<Warning> read_warnings() {
  std::vector<Warning> warnings;
  walk_warnings([&](const Key&, const Record& warning) {
    warnings.push_back({static_cast<std::uint32_t>(warning.integer(saved_warning::kCode)),
                        warning.text(saved_warning::kHeading), warning.text(saved_warning::kText)});
    return true;
  });
  return warnings;
}

}  // namespace quay
