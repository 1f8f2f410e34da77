#pragma once

#include <source_location>

namespace quay {

// The practice's shared files that runs, reports and forms use. Opens nest: the last close counts.
void OpenPrintFiles(const std::source_location& where = std::source_location::current());
void ClosePrintFiles(const std::source_location& where = std::source_location::current());

class PrintFiles {
 public:
  explicit PrintFiles(const std::source_location& where = std::source_location::current()) : where_(where) {
    OpenPrintFiles(where_);
  }
  ~PrintFiles() { ClosePrintFiles(where_); }
  PrintFiles(const PrintFiles&) = delete;
  PrintFiles& operator=(const PrintFiles&) = delete;

 private:
  std::source_location where_;
};

// The practice's choice of what heads the pages of a printed return, from TT.INI. 3: the name without a reference.
int TitleSelect();

}  // namespace quay
