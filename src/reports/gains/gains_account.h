#pragma once

#include <string>
#include <vector>

#include "reports/computation_report.h"

namespace quay {

// A titled column of amounts. Its totals are the sums of the lines above them, so that what is printed adds up.
class GainsAccount {
 public:
  explicit GainsAccount(std::string title) : title_(std::move(title)) {}

  void note(std::string text);
  void add(std::string caption, const mm_buffer& amount);  // unless it is zero
  void start(std::string caption, const mm_buffer& amount);
  void deduct(std::string caption, const mm_buffer& amount) { add(std::move(caption), minus(amount)); }
  void subtotal(std::string caption);  // unless no line has come since the last one, or the first
  void close(std::string caption);     // the total, in the second column

  mm_buffer total() const { return total_; }
  void print(ComputationReport& report) const;

 private:
  enum class Kind { kNote, kAmount, kSubtotal, kTotal };
  struct Line {
    Kind kind;
    std::string caption;
    mm_buffer amount = {};
  };

  std::string title_;
  std::vector<Line> lines_;
  mm_buffer total_;
  int amounts_in_total_ = 0;  // a subtotal counts as one
};

}  // namespace quay
