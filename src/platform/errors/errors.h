#pragma once

#include <functional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// What the system reports about itself: internal errors with a fixed code, and failed record operations.
struct ErrorReport {
  int code = 0;
  std::string text;
  int severity = 0;
  std::string file;  // source file of the caller
  unsigned line = 0;
};

using ErrorSink = std::function<void(const ErrorReport&)>;

// Reports an internal error and returns: the caller goes on, but the run or command that it is in has failed.
void exgen_error(int code, std::string_view text, int severity = 0,
                 const std::source_location& where = std::source_location::current());

// Tells of something odd that does the figures no harm. Nothing fails by it.
void log_note(std::string_view text);

// The system can't go on without something that the practice lacks. It ends the exported entry that was called.
class FatalSetupError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Collects reports while it lives, in place of showing them.
class ReportedErrors {
 public:
  ReportedErrors();
  ~ReportedErrors();
  ReportedErrors(const ReportedErrors&) = delete;
  ReportedErrors& operator=(const ReportedErrors&) = delete;

  const std::vector<ErrorReport>& all() const { return reports_; }
  bool has(int code) const;

 private:
  std::vector<ErrorReport> reports_;
  ErrorSink before_;
};

// How many errors were reported since the process began. A caller that must not take a failure for success compares it.
std::size_t reported_error_count();

}  // namespace quay
