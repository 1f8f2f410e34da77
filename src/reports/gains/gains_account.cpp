#include "reports/gains/gains_account.h"

namespace quay {

void GainsAccount::note(std::string text) {
  lines_.push_back({Kind::kNote, std::move(text)});
}

void GainsAccount::add(std::string caption, const mm_buffer& amount) {
  if (!is_zero(amount)) start(std::move(caption), amount);
}

void GainsAccount::start(std::string caption, const mm_buffer& amount) {
  lines_.push_back({Kind::kAmount, std::move(caption), amount.amount});
  total_ = to_pence(total_ + amount, kRoundNearest);
  ++amounts_in_total_;
}

void GainsAccount::subtotal(std::string caption) {
  if (amounts_in_total_ < 2) return;
  lines_.push_back({Kind::kSubtotal, std::move(caption), total_});
  amounts_in_total_ = 1;
}

void GainsAccount::close(std::string caption) {
  lines_.push_back({Kind::kTotal, std::move(caption), total_});
}

void GainsAccount::print(ComputationReport& report) const {
  const KeptTogether block(report);
  report.Print("%a%s\n", kSectionTitle, title_);
  for (const Line& line : lines_) {
    if (line.kind == Kind::kSubtotal || line.kind == Kind::kTotal) report.underline({kFirstMoney});
    ComputationLine printed{.caption = line.caption, .even_zero = true};
    if (line.kind != Kind::kNote) (line.kind == Kind::kTotal ? printed.second : printed.first) = line.amount;
    report.PrintLineTwoDecimals(printed);
  }
  report.blank_line();
}

}  // namespace quay
