#pragma once

#include <string>

#include "platform/report/report_writer.h"
#include "tests/support/temporary_directory.h"

namespace quay {

// Stands for the user's choice of output while it lives: every report goes to one file of the test's own.
class PrintedReports {
 public:
  explicit PrintedReports(ReportFormat format = ReportFormat::kText);
  ~PrintedReports();
  PrintedReports(const PrintedReports&) = delete;
  PrintedReports& operator=(const PrintedReports&) = delete;

  void open() const;  // a report with the title "Computation"
  const std::filesystem::path& file() const { return output_.file; }
  std::string contents() const;  // of the report written last; empty before

 private:
  TemporaryDirectory directory_;
  OutputChoice output_;
  decltype(report_hooks().choose_output) before_;
};

std::string file_contents(const std::filesystem::path& file);

}  // namespace quay
