#include "reports/section.h"

namespace quay {

void Section::AddLine(std::string caption, const mm_buffer& amount, LineMode mode) {
  if (mode == kAlways || !is_zero(amount)) lines_.push_back({std::move(caption), amount});
}

void Section::print(const std::string& caption, const mm_buffer& amount, int column) {
  ComputationLine line{.caption = caption, .even_zero = true};
  (column == kFirstMoney ? line.first : line.second) = amount;
  report_.PrintLineYearFormat(line);
}

void Section::PrintLines(int column) {
  if (!title_.empty() && !lines_.empty()) report_.Print("%a%s\n", kSectionTitle, title_);
  for (const Line& line : lines_) print(line.caption, line.amount, column);
}

void Section::PrintWithTotal(int column) {
  if (lines_.empty()) return;
  if (!title_.empty()) report_.Print("%a%s\n", kBold, title_);
  if (lines_.size() == 1) return print(lines_.front().caption, GetTotal(), column);
  for (const Line& line : lines_) print(line.caption, line.amount, kFirstMoney);
  report_.underline({kFirstMoney});
  print("", GetTotal(), column);
}

mm_buffer Section::GetTotal() const {
  mm_buffer total;
  for (const Line& line : lines_) total += line.amount;
  return sign_ == kNegates ? mm_buffer() - total : total;
}

}  // namespace quay
