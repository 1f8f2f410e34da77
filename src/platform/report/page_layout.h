#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/report/row.h"

namespace quay {

// Places are the width of one character of plain text, from the left edge of the page; heights are lines of it.

struct PlacedText {
  double left = 0;
  double width = 0;
  std::string text;
  int attribute = 0;
  // Of a figure whose last digit stands at its column's right; else 0.
  int column_end = 0;
  double room = 0;      // free space before it
  double fraction = 0;  // width from its decimal point on
  bool aligns_whole_page = false;
};

struct PlacedRule {
  double left = 0;
  double width = 0;
  Rule rule = Rule::kSingle;
};

// One line of a box.
struct PlacedFrame {
  double left = 0;
  double width = 0;
  bool is_first = true, is_last = true;
};

struct Line {
  double height = 1;
  double type_size = 1;  // below 1 for a row that is wider than the page
  std::vector<PlacedText> texts;
  std::vector<PlacedRule> rules;
  std::vector<PlacedFrame> frames;
  std::vector<int> bars;
  bool with_next = false;      // a page doesn't end after it
  bool with_previous = false;  // a page doesn't start with it

  bool is_blank() const { return texts.empty() && rules.empty() && frames.empty() && bars.empty(); }
};

// How large things are on a page.
class Typography {
 public:
  virtual ~Typography() = default;
  virtual double page_width() const = 0;
  virtual bool fits_page() const = 0;  // a wider row is squeezed into the page
  virtual double text_width(std::string_view text, int attribute) const = 0;
  virtual double text_height(int attribute) const = 0;
  virtual double space_before(int attribute) const = 0;
  virtual double rule_height() const = 0;
  virtual double blank_height() const = 0;
  virtual double space_before_frame() const { return 0; }
  virtual double bars_height() const { return 1; }
};

// Wraps and aligns the columns of a row.
std::vector<Line> lay_out(const Row& row, const Typography& type);

// Moves the whole pounds that stand with pence in one column of one section or page, so that all line up at the decimal
// point.
void line_up_points(std::vector<Line>& lines);

}  // namespace quay
