#pragma once

#include <string>
#include <vector>

#include "reports/computation_report.h"

namespace quay {

// A titled list of amounts that is collected first, and printed with or without its total. One without lines prints
// nothing.
class Section {
 public:
  enum SignRule { kNegates = 0, kKeeps = 1 };  // of the total: deductions are collected as positive amounts

  Section(ComputationReport& report, SignRule sign) : Section(report, "", sign) {}
  Section(ComputationReport& report, std::string title, SignRule sign)
      : report_(report), title_(std::move(title)), sign_(sign) {}

  enum LineMode { kAlways = 0, kUnlessZero = 1 };
  void AddLine(std::string caption, const mm_buffer& amount, LineMode mode = kAlways);

  void PrintLines(int column);      // kFirstMoney or kSecondMoney, with their own signs
  void PrintWithTotal(int column);  // of the total; a single line is its own total
  mm_buffer GetTotal() const;
  bool has_lines() const { return !lines_.empty(); }

 private:
  struct Line {
    std::string caption;
    mm_buffer amount;
  };
  void print(const std::string& caption, const mm_buffer& amount, int column);

  ComputationReport& report_;
  std::string title_;
  SignRule sign_;
  std::vector<Line> lines_;
};

}  // namespace quay
