#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/report/report_pages.h"

namespace quay {

// An open report: prints into the current row, and hands finished rows to the pages.
class Report {
 public:
  explicit Report(const ReportBlock& block);

  const ReportBlock& block() const { return block_; }

  void print(std::string_view format, const PrintArguments& arguments);
  void go_to(int column);
  void draw_rule(Rule rule, int width);
  void draw_bars(const std::vector<int>& widths);
  void end_row();
  void throw_page();

  void set_header(std::function<void()> print) { header_ = std::move(print); }
  void set_footer(std::function<void()> print) { footer_ = std::move(print); }
  void set_heading(bool on) { heading_ = on; }
  int page_number();
  ReportPages& pages() { return pages_; }

  std::string finish();  // the whole file

 private:
  // The row that is being printed.
  struct Pen {
    Row row;
    int left = 0;       // of the current column
    int attribute = 0;  // 0: that of the column
  };

  class Aside;

  void furnish(Page& page);
  std::vector<Line> furniture(const std::function<void()>& print);
  std::vector<RP_COLUMN> columns() const;
  void touch_row();
  Cell& cell();
  int attribute();
  void print_step(const FormatStep& step, const PrintArgument* given);
  void print_text(std::string_view text);
  void print_figure(double value, std::string_view specification);

  ReportBlock block_;
  std::unique_ptr<PageWriter> writer_;
  ReportPages pages_;
  std::function<void()> header_;
  std::function<void()> footer_;
  Pen pen_;
  bool heading_ = false;
  bool number_asked_ = false;  // by the header or footer of the page that begins
  bool in_footer_ = false;
  std::vector<Line>* furniture_ = nullptr;  // where rows go while a header or footer prints
};

}  // namespace quay
