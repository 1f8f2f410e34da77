#include "platform/report/page_layout.h"

#include <algorithm>
#include <map>

#include "platform/text/text.h"

namespace quay {
namespace {

constexpr double kNoise = 1e-6;

bool is_title(int attribute) {
  constexpr int kTitles[] = {12, 13, 32, 41, 42, 43};
  return std::ranges::find(kTitles, attribute) != std::end(kTitles);
}

constexpr int kBold = 11;

class RowLayout {
 public:
  RowLayout(const Row& row, const Typography& type) : row_(row), type_(type) {
    double width = 0;
    for (const Cell& cell : row.cells) width = std::max<double>(width, cell.left + cell.column.width);
    has_figures_ = std::ranges::any_of(row.cells, &Cell::is_figure);
    const bool too_wide = type.fits_page() && width > type.page_width();
    if (too_wide || (row.fills_page && width > 0)) stretch_ = type.page_width() / width;
    if (too_wide) type_size_ = (1 + stretch_) / 2;
  }

  std::vector<Line> lines() {
    if (row_.page_rule != Rule::kNone) line(0).rules.push_back({0, type_.page_width(), row_.page_rule});
    std::vector<std::vector<PlacedText>> columns;
    std::size_t most = 0;
    for (const Cell& cell : row_.cells) {
      columns.push_back(cell.is_figure() ? std::vector{place_figure(cell)} : place_text(cell));
      most = std::max(most, columns.back().size());
    }
    for (std::size_t i = 0; i < columns.size(); ++i) {
      std::size_t at = row_.heading ? most - columns[i].size() : 0;
      for (const PlacedText& text : columns[i]) at = put(text, at, row_.cells[i]) + 1;
      if (row_.cells[i].rule != Rule::kNone) line(at).rules.push_back(place_rule(row_.cells[i]));
      if (row_.cells[i].column.framed_lines > 0) put_frame(row_.cells[i], at);
    }
    line(0).bars = row_.bars;
    finish();
    return lines_;
  }

 private:
  double left_of(const Cell& cell) const { return cell.left * stretch_; }
  double right_of(const Cell& cell) const { return (cell.left + cell.column.width) * stretch_; }
  double width_of(std::string_view text, int attribute) const { return type_.text_width(text, attribute) * type_size_; }

  // A title beside figures is the caption of a total.
  int attribute_of(const Paragraph& paragraph) const {
    return has_figures_ && is_title(paragraph.attribute) ? kBold : paragraph.attribute;
  }

  // Where the last digit of a figure ends.
  double figure_edge(const Cell& cell) const {
    const bool keeps_bracket_place = cell.column.text_side == 2 && cell.column.figure_side == 4;
    return right_of(cell) - (keeps_bracket_place ? stretch_ : 0);
  }

  PlacedText place_figure(const Cell& cell) const {
    const int attribute = attribute_of(cell.paragraphs.front());
    const std::string text(trim(cell.paragraphs.front().text));
    PlacedText placed{left_of(cell), width_of(text, attribute), text, attribute};
    if (cell.column.figure_side == 1) return placed;
    const std::string digits = text.substr(0, text.find_last_not_of(')') + 1);
    const double digits_width = width_of(digits, attribute);
    placed.left = figure_edge(cell) - digits_width;
    placed.column_end = cell.left + cell.column.width;
    placed.aligns_whole_page = cell.column.aligns_whole_page;
    placed.room = placed.left - left_of(cell);
    placed.fraction = digits_width - width_of(digits.substr(0, digits.find('.')), attribute);
    return placed;
  }

  std::vector<PlacedText> place_text(const Cell& cell) const {
    std::vector<PlacedText> placed;
    if (cell.is_blank()) return placed;
    for (const Paragraph& paragraph : cell.paragraphs) {
      const int attribute = attribute_of(paragraph);
      const double column = cell.column.width * stretch_;
      const double width = fits(paragraph.text, attribute, free_width(cell)) ? free_width(cell) : column;
      for (const std::string& text : wrap(paragraph.text, attribute, width))
        placed.push_back(cell.column.text_side == 1 ? place_left(cell, text, attribute)
                                                    : place_right(cell, text, attribute));
    }
    return placed;
  }

  // On paper a text may take the space that the figure beside it leaves.
  double free_width(const Cell& cell) const {
    const double column = cell.column.width * stretch_;
    if (!type_.fits_page() || row_.heading || cell.column.text_side != 1) return column;
    const auto next = std::ranges::find_if(
        row_.cells, [&](const Cell& other) { return other.left > cell.left && !other.is_blank(); });
    if (next == row_.cells.end() || !next->is_figure()) return column;
    return std::max(column, place_figure(*next).left - left_of(cell) - stretch_);
  }

  PlacedText place_left(const Cell& cell, std::string_view text, int attribute) const {
    text = strip_tail(text);
    return {left_of(cell), width_of(text, attribute), std::string(text), attribute};
  }

  // Blanks after a text keep their places, so that it can stand over the digits of figures.
  PlacedText place_right(const Cell& cell, std::string_view text, int attribute) const {
    const std::string_view shown = strip_tail(text);
    const double edge = row_.heading ? figure_edge(cell) : right_of(cell);
    const double width = width_of(shown, attribute);
    return {edge - static_cast<double>(text.size() - shown.size()) * stretch_ - width, width, std::string(shown),
            attribute};
  }

  PlacedRule place_rule(const Cell& cell) const {
    const int places = cell.rule_width < 0 ? cell.column.width : std::min(cell.rule_width, cell.column.width);
    const double width = places * stretch_;
    return {cell.column.text_side == 1 ? left_of(cell) : right_of(cell) - width, width, cell.rule};
  }

  // Breaks at blanks, and within a word only when it is wider than the column. Further lines are indented like the
  // first.
  std::vector<std::string> wrap(std::string rest, int attribute, double width) const {
    std::vector<std::string> lines;
    const std::string indent(std::min(rest.find_first_not_of(' '), rest.size()), ' ');
    while (!fits(rest, attribute, width)) {
      std::size_t end = indent.size();
      for (std::size_t next = rest.find(' ', end); next != rest.npos && fits(rest.substr(0, next), attribute, width);
           next = rest.find(' ', next + 1))
        end = next;
      if (end == indent.size()) end = longest_cut(rest, end, attribute, width);
      lines.push_back(rest.substr(0, end));
      const std::string remaining(trim(std::string_view(rest).substr(end)));
      if (remaining.empty()) return lines;
      rest = indent + remaining;
    }
    lines.push_back(rest);
    return lines;
  }

  bool fits(std::string_view text, int attribute, double width) const {
    return width_of(strip_tail(text), attribute) <= width + kNoise;
  }

  // At least one character after the indentation.
  std::size_t longest_cut(const std::string& text, std::size_t indent, int attribute, double width) const {
    std::size_t end = indent;
    for (std::size_t next = end; next < text.size();) {
      do ++next;
      while (next < text.size() && (text[next] & 0xC0) == 0x80);
      if (end > indent && !fits(text.substr(0, next), attribute, width)) break;
      end = next;
    }
    return end;
  }

  // A text too wide for its column grows into free space beside it, or moves down.
  std::size_t put(const PlacedText& text, std::size_t at, const Cell& cell) {
    const double margin = text.left < left_of(cell) - kNoise ? stretch_ : 0;
    while (taken(line(at), text.left - margin, text.left + text.width)) ++at;
    if (!text.text.empty()) line(at).texts.push_back(text);
    return at;
  }

  // A box grows with a text that needs more lines.
  void put_frame(const Cell& cell, std::size_t lines_of_text) {
    const std::size_t count = std::max(lines_of_text, static_cast<std::size_t>(cell.column.framed_lines));
    for (std::size_t at = 0; at < count; ++at)
      line(at).frames.push_back({left_of(cell), right_of(cell) - left_of(cell), at == 0, at + 1 == count});
  }

  static bool taken(const Line& line, double left, double right) {
    return std::ranges::any_of(line.texts, [&](const PlacedText& other) {
      return other.left < right - kNoise && left + kNoise < other.left + other.width;
    });
  }

  Line& line(std::size_t at) {
    if (lines_.size() <= at) lines_.resize(at + 1);
    return lines_[at];
  }

  void finish() {
    for (Line& line : lines_) {
      line.type_size = type_size_;
      line.height = line.is_blank() ? type_.blank_height() : type_.rule_height();
      line.with_previous = line.texts.empty() && !line.rules.empty();
      line.with_next = row_.heading || &line != &lines_.back();
      for (const PlacedRule& rule : line.rules) line.with_next |= rule.rule == Rule::kSingle;
      for (const PlacedText& text : line.texts) {
        const double space = &line == &lines_.front() ? type_.space_before(text.attribute) : 0;
        line.height = std::max(line.height, type_.text_height(text.attribute) + space);
        line.with_next |= is_title(text.attribute);
      }
      if (!line.frames.empty()) line.height = 1 + (line.frames.front().is_first ? type_.space_before_frame() : 0);
      if (!line.bars.empty()) line.height = type_.bars_height();
    }
  }

  const Row& row_;
  const Typography& type_;
  double stretch_ = 1;    // of the row's width to that of the page
  double type_size_ = 1;  // type shrinks less than the space between it
  bool has_figures_ = false;
  std::vector<Line> lines_;
};

}  // namespace

std::vector<Line> lay_out(const Row& row, const Typography& type) {
  return RowLayout(row, type).lines();
}

void line_up_points(std::vector<Line>& lines) {
  using Columns = std::map<int, std::vector<PlacedText*>>;
  const auto line_up = [](Columns& columns) {
    for (auto& [end, figures] : columns) {
      double widest = 0;
      for (const PlacedText* figure : figures) widest = std::max(widest, figure->fraction);
      const auto shift = [widest](const PlacedText* figure) { return widest - figure->fraction; };
      if (std::ranges::any_of(figures, [&](const auto* figure) { return shift(figure) > std::max(0.0, figure->room); }))
        continue;
      for (PlacedText* figure : figures) figure->left -= shift(figure);
    }
    columns.clear();
  };
  Columns of_section, of_page;
  for (Line& line : lines) {
    const bool starts_section = std::ranges::any_of(line.texts, is_title, &PlacedText::attribute);
    if (line.is_blank() || starts_section) line_up(of_section);
    for (PlacedText& text : line.texts)
      if (text.column_end > 0) (text.aligns_whole_page ? of_page : of_section)[text.column_end].push_back(&text);
  }
  line_up(of_section);
  line_up(of_page);
}

}  // namespace quay
