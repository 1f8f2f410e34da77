#include "engine/output/text_output.h"

#include <algorithm>

#include "engine/engine_state.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr RP_COLUMN figure(int id, int width, int gap = 0) {
  return {id, width, gap, 10, 2, 2};
}

constexpr RP_COLUMN kLifePolicies[] = {{1000, 45, 1}, {1001, 7, 2}, {1002, 11, 3}, {1003, 11, 0}};
constexpr RP_COLUMN kTransitionPeriods[] = {
    {1000, 10, 1}, figure(1001, 11), figure(1002, 8, 1), figure(1003, 11), figure(1004, 11)};
constexpr RP_COLUMN kTradeColumns[] = {{1000, 10, 1},   figure(1001, 9),    figure(1002, 9), figure(1003, 9),
                                       figure(1004, 9), figure(1005, 7, 1), figure(1006, 9), figure(1007, 9)};
constexpr RP_COLUMN kCaptionAndFigure[] = {{1000, 40, 1}, figure(1001, 10)};
constexpr RP_COLUMN kCapitalGains[] = {{1000, 30, 1}, {1001, 17, 2}, {1002, 17, 2}, {1003, 11, 0}};

constexpr struct {
  std::string_view name;
  std::span<const RP_COLUMN> columns;
} TabbedLayoutTable[] = {{"LAP", kLifePolicies},
                         {"TRP", kTransitionPeriods},
                         {"TRC", kTradeColumns},
                         {"WCB", kCaptionAndFigure},
                         {"CGT", kCapitalGains}};

bool goes_to_report(const BoxPlace& place) {
  return place.mode == kToForm && place.boxes.empty();
}

int print_line(std::string_view line) {
  rp_print("%s\n", line);
  return 1;
}

int output_line(std::string_view line, const BoxPlace& place) {
  constexpr int kFreeWidth = 78;
  if (const auto columns = FindTabbedLayout(line)) {
    if (goes_to_report(place)) return PrintTabbedSheet(line, *columns);
    const bool in_box = place.mode == kToForm;
    const int width = in_box ? place.boxes[static_cast<std::size_t>(place.index)].width : kFreeWidth;
    return PrintTabbedNonSheet(line, *columns, width, place);
  }
  return goes_to_report(place) ? print_line(line) : String2Output(line, place);
}

// A line break behind a text also makes an empty line.
std::vector<std::string_view> lines_of(std::string_view text) {
  std::vector<std::string_view> lines;
  for (std::size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1)) {
    if (end > 0) lines.push_back(text.substr(0, end));
    lines.push_back({});
  }
  if (!text.empty() || lines.empty()) lines.push_back(text);
  return lines;
}

// Lays fields out in columns that are narrower than on the report, and gathers what is too long for them.
class ScaledColumns {
 public:
  ScaledColumns(std::span<const RP_COLUMN> columns, int width) : columns_(columns) {
    int total = 0;
    for (const RP_COLUMN& column : columns) total += column.width + column.gap;
    percent_ = total == 0 ? 0 : std::min(width * 100 / total, 100);
  }

  void add(std::string_view line) {
    const std::vector<std::string> fields = split(line, '\t');
    int end = 0;
    for (std::size_t i = 0; i < fields.size(); ++i) {
      text_ += fields[i];
      if (i + 1 == fields.size() || i >= columns_.size()) continue;
      end += columns_[i].width;
      close_column(columns_[i], end);
      end += columns_[i].gap;
    }
  }

  const std::string& text() const { return text_; }
  const std::string& rest() const { return rest_; }  // for the next line, under the same columns

 private:
  std::size_t scaled(int places) const { return static_cast<std::size_t>(places * percent_ / 100); }

  void close_column(const RP_COLUMN& column, int end) {
    const std::size_t target = scaled(end);
    if (target == 0) exgen_error(3149, "Column is zero length (PrintTabbedNonSheet)");
    if (character_count(text_) > target && target > 0) cut_at(target, scaled(column.width));
    rest_ += '\t';
    if (text_.empty()) text_ = ".";
    const std::size_t next = target + scaled(column.gap), used = character_count(text_);
    if (used < next) text_.append(next - used, ' ');
  }

  // At the last blank within the column, if there is one.
  void cut_at(std::size_t target, std::size_t width) {
    const std::string fitting = first_characters(text_, target);
    const std::size_t blank = text_.rfind(' ', fitting.size());
    const bool is_in_column = blank != text_.npos && character_count(fitting.substr(blank)) <= width;
    const std::size_t end = is_in_column ? blank : fitting.size();
    rest_ += text_.substr(is_in_column ? end + 1 : end);
    text_.resize(end);
  }

  std::span<const RP_COLUMN> columns_;
  int percent_ = 0;
  std::string text_, rest_;
};

std::ptrdiff_t letters_in(std::string_view text) {
  return std::ranges::count_if(text, [](char c) { return c != ' ' && c != '\t'; });
}

}  // namespace

int Text2Output(std::string_view text, const BoxPlace& place) {
  int answer = 0;
  for (const std::string_view line : lines_of(text)) answer = output_line(line, place);
  return answer;
}

int Lines2Output(const std::array<std::string, 10>& lines, const BoxPlace& place) {
  const auto last = std::find_if(lines.rbegin(), lines.rend(), [](const std::string& line) { return !line.empty(); });
  bool has_failed = false;
  for (auto line = lines.begin(); line != last.base(); ++line) {
    has_failed |= (goes_to_report(place) ? Text2Output(*line, place) : RawString2Output(*line, place)) == -1;
  }
  const bool any_written = last != lines.rend();
  if (place.mode == kToForm && any_written && !has_failed) {
    goes_to_report(place) ? print_line("") : RawString2Output("\n", place);
  }
  if (place.mode == kToLodgement && lodgement_builder) lodgement_builder->end_text();
  return has_failed;
}

int PrintHeaderText(std::string_view header, const BoxPlace& place) {
  std::string& last = engine_state().last_header;
  if (header == last) return 0;
  last = header;
  if (!goes_to_report(place)) return Text2Output(header, place);
  print_line(header);
  return 0;
}

void ResetHeaderText() {
  engine_state().last_header.clear();
}

std::optional<std::span<const RP_COLUMN>> FindTabbedLayout(std::string_view& line) {
  const std::size_t end = line.find(' ');
  if (!line.starts_with('%') || end == line.npos) return std::nullopt;
  for (const auto& layout : TabbedLayoutTable) {
    if (line.substr(1, end - 1) != layout.name) continue;
    line.remove_prefix(end + 1);
    return layout.columns;
  }
  return std::nullopt;
}

int PrintTabbedSheet(std::string_view line, std::span<const RP_COLUMN> columns) {
  const ColumnsInUse in_use(columns);
  const std::vector<std::string> fields = split(line, '\t');
  for (std::size_t i = 0; i < std::min(fields.size(), columns.size()); ++i) rp_print("@%s", columns[i].id, fields[i]);
  rp_print("\n");
  return 1;
}

int PrintTabbedNonSheet(std::string_view line, std::span<const RP_COLUMN> columns, int width, const BoxPlace& place) {
  ScaledColumns scaled(columns, width);
  scaled.add(line);
  const int answer = RawString2Output(scaled.text(), place);
  const std::ptrdiff_t left = letters_in(scaled.rest());
  if (left == 0) return answer;
  // A column can be too narrow for a single letter.
  if (left == letters_in(line)) return answer + String2Output(replace_all(scaled.rest(), "\t", " "), place);
  return answer + PrintTabbedNonSheet(scaled.rest(), columns, width, place);
}

}  // namespace quay
