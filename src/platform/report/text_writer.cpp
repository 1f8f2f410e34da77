#include <glib.h>

#include <algorithm>
#include <cmath>

#include "platform/report/report_pages.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr double kPageHeight = 62, kWidePageHeight = 42;

int places_of(std::string_view text) {
  int places = 0;
  for (const char* at = text.data(); at < text.data() + text.size(); at = g_utf8_next_char(at)) {
    const gunichar letter = g_utf8_get_char(at);
    if (!g_unichar_iszerowidth(letter)) places += g_unichar_iswide(letter) ? 2 : 1;
  }
  return places;
}

class TextWriter : public PageWriter, private Typography {
 public:
  explicit TextWriter(bool wide) : wide_(wide) {}

  double page_height() const override { return wide_ ? kWidePageHeight : kPageHeight; }
  std::vector<Line> lines_of(const Row& row) const override { return lay_out(row, *this); }

  std::string write(const std::vector<Page>& pages) const override {
    std::string file;
    for (const Page& page : pages) {
      if (!file.empty()) file += '\f';
      file += text_of(page.head) + text_of(page.body);
      const std::string foot = text_of(page.foot);
      if (!trim(foot).empty()) file += foot;
    }
    return file;
  }

 private:
  double page_width() const override { return wide_ ? kWidePagePlaces : kPagePlaces; }
  bool fits_page() const override { return false; }
  double text_width(std::string_view text, int) const override { return places_of(text); }
  double text_height(int) const override { return 1; }
  double space_before(int) const override { return 0; }
  double rule_height() const override { return 1; }
  double blank_height() const override { return 1; }

  static std::string text_of(const std::vector<Line>& lines) {
    std::string text;
    for (const Line& line : lines) text += text_of(line) + "\n";
    return text;
  }

  static std::string text_of(const Line& line) {
    std::vector<std::pair<int, std::string>> parts;
    for (const PlacedText& text : line.texts) parts.emplace_back(static_cast<int>(std::lround(text.left)), text.text);
    for (const PlacedRule& rule : line.rules)
      parts.emplace_back(static_cast<int>(std::lround(rule.left)),
                         std::string(static_cast<std::size_t>(rule.width), rule.rule == Rule::kDouble ? '=' : '-'));
    for (const PlacedFrame& frame : line.frames) {
      parts.emplace_back(static_cast<int>(std::lround(frame.left)) - 1, "[");
      parts.emplace_back(static_cast<int>(std::lround(frame.left + frame.width)), "]");
    }
    std::ranges::sort(parts);
    std::string all;
    for (const auto& [left, text] : parts) {
      all.append(static_cast<std::size_t>(std::max(0, left - places_of(all))), ' ');
      all += text;
    }
    return std::string(strip_tail(all));
  }

  bool wide_;
};

}  // namespace

std::unique_ptr<PageWriter> text_writer(const ReportBlock& report) {
  return std::make_unique<TextWriter>(report.wide);
}

}  // namespace quay
