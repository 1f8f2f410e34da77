#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/report/report_writer.h"

namespace quay {

enum class Rule { kNone, kSingle, kDouble };

struct Paragraph {
  std::string text;
  int attribute = 0;  // of its first letter
};

// What was printed into one column of a row.
class Cell {
 public:
  Cell(const RP_COLUMN& column, int left) : column(column), left(left) {}

  void add_text(std::string_view text, int attribute);
  void add_figure(const std::string& shown, const std::string& plain, int attribute);

  bool is_blank() const;  // without text; it may have a rule
  // One figure and nothing else but a per cent sign.
  bool is_figure() const { return content_ == Content::kFigure; }
  const std::string& plain_figure() const { return plain_; }  // as a program reads it: -1234.50
  std::string text() const;                                   // as printed, with line breaks

  RP_COLUMN column;
  int left;  // characters before the column
  std::vector<Paragraph> paragraphs{{}};
  Rule rule = Rule::kNone;
  int rule_width = 0;

 private:
  enum class Content { kBlank, kFigure, kText };
  Content content_ = Content::kBlank;
  std::string plain_;
};

struct Row {
  std::vector<Cell> cells;  // from left to right
  bool heading = false;
  bool fills_page = false;       // its columns share the whole width of the page
  Rule page_rule = Rule::kNone;  // across the page
  std::vector<int> bars;         // of a barcode
};

}  // namespace quay
