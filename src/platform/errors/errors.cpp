#include "platform/errors/errors.h"

#include <algorithm>
#include <filesystem>

#include "platform/screen/screen.h"
#include "platform/text/text.h"

namespace quay {
namespace {

void show(const ErrorReport& report) {
  screen().message("Error " + std::to_string(report.code),
                   strprintf("%s (%s, line %u)", report.text.c_str(), report.file.c_str(), report.line));
}

ErrorSink& sink() {
  static ErrorSink current = show;
  return current;
}

std::size_t error_count = 0;

}  // namespace

void exgen_error(int code, std::string_view text, int severity, const std::source_location& where) {
  ++error_count;
  sink()(
      {code, std::string(text), severity, std::filesystem::path(where.file_name()).filename().string(), where.line()});
}

void log_note(std::string_view text) {
  screen().message("Note", text);
}

std::size_t reported_error_count() {
  return error_count;
}

ReportedErrors::ReportedErrors() : before_(sink()) {
  sink() = [this](const ErrorReport& report) { reports_.push_back(report); };
}

ReportedErrors::~ReportedErrors() {
  sink() = before_;
}

bool ReportedErrors::has(int code) const {
  return std::any_of(reports_.begin(), reports_.end(),
                     [code](const ErrorReport& report) { return report.code == code; });
}

}  // namespace quay
