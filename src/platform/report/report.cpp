#include "platform/report/report.h"

#include <algorithm>
#include <utility>

#include "platform/errors/errors.h"
#include "platform/report/column_sets.h"
#include "platform/text/printable.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr int kFirstColumn = 1000;
constexpr int kColumnHeading = 51, kPageTitle = 32, kReportTitle = 42;
constexpr std::string_view kMoney = "de:2 co:ye ne:br";

std::unique_ptr<PageWriter> writer_for(const ReportBlock& report) {
  switch (report.output.format) {
    case ReportFormat::kPdf:
      return pdf_writer(report);
    case ReportFormat::kCsv:
      return csv_writer();
    case ReportFormat::kText:
      break;
  }
  return text_writer(report);
}

std::string character(std::int64_t code) {
  return code == 0 ? std::string() : std::string(1, static_cast<char>(code));
}

}  // namespace

Report::Report(const ReportBlock& block)
    : block_(block), writer_(writer_for(block)), pages_(*writer_, [this](Page& page) { furnish(page); }) {}

void Report::print(std::string_view format, const PrintArguments& arguments) {
  std::size_t taken = 0;
  for (std::string_view rest = format; !rest.empty();) {
    const FormatStep step = next_step(rest);
    for (char wanted : step.arguments) {
      if (taken < arguments.size() && argument_fits(wanted, arguments[taken++].kind())) continue;
      exgen_error(0, "A print format and its arguments differ: " + std::string(format));
      return;
    }
    print_step(step, arguments.data() + taken - step.arguments.size());
  }
}

void Report::print_step(const FormatStep& step, const PrintArgument* given) {
  switch (step.kind) {
    case FormatStep::kText:
      return print_text(step.text);
    case FormatStep::kEndOfRow:
      return end_row();
    case FormatStep::kLineBreak:
      return print_text("\n");
    case FormatStep::kColumn:
      return go_to(static_cast<int>(given->whole()));
    case FormatStep::kAttribute:
      pen_.attribute = static_cast<int>(given->whole());
      return;
    case FormatStep::kString:
      return print_text(printable(given->text()));
    case FormatStep::kCharacter:
      return print_text(printable(character(given->whole())));
    case FormatStep::kNumber:
      return print_figure(given->number(), {});
    case FormatStep::kMoney:
      return print_figure(given->number(), kMoney);
    case FormatStep::kFigure:
      return print_figure(given[0].number(), given[1].text());
    case FormatStep::kToday:
      return print_text(long_date(today()));
    case FormatStep::kDate:
      return print_text(date_text(static_cast<DayNumber>(given[0].whole()), given[1].text(), given[2].text()));
    case FormatStep::kUnknown:
      return;
  }
}

void Report::print_text(std::string_view text) {
  pen_.row.heading |= heading_ || pen_.attribute == kColumnHeading;
  cell().add_text(text, attribute());
}

void Report::print_figure(double value, std::string_view specification) {
  pen_.row.heading |= heading_;
  const std::string plain = std::string(specification) + " cs:no co:no ne:no";
  cell().add_figure(figure_text(value, specification), figure_text(value, plain), attribute());
}

int Report::attribute() {
  if (furniture_ && pen_.attribute == kReportTitle) return kPageTitle;
  if (pen_.attribute != 0) return pen_.attribute;
  return heading_ ? kColumnHeading : cell().column.attribute;
}

std::vector<RP_COLUMN> Report::columns() const {
  if (!selected_columns().empty()) return selected_columns();
  return {{kFirstColumn, block_.wide ? kWidePagePlaces : kPagePlaces}};
}

// Gives the row the columns of the selected layout. One that begins where the row has a column already is that column.
void Report::touch_row() {
  int left = 0;
  for (const RP_COLUMN& column : columns()) {
    const auto place = std::ranges::lower_bound(pen_.row.cells, left, {}, &Cell::left);
    if (place == pen_.row.cells.end() || place->left != left) pen_.row.cells.emplace(place, column, left);
    left += column.width + column.gap;
  }
}

Cell& Report::cell() {
  if (pen_.row.cells.empty()) touch_row();
  return *std::ranges::find(pen_.row.cells, pen_.left, &Cell::left);
}

void Report::go_to(int column) {
  touch_row();
  int left = 0;
  for (const RP_COLUMN& candidate : columns()) {
    if (candidate.id == column) {
      pen_.left = left;
      return;
    }
    left += candidate.width + candidate.gap;
  }
  exgen_error(0, strprintf("The selected layout has no column %d", column));
}

void Report::draw_rule(Rule rule, int width) {
  const bool across_page = pen_.row.cells.empty() && width < 0;
  cell().rule = across_page ? Rule::kNone : rule;
  cell().rule_width = width;
  if (across_page) pen_.row.page_rule = rule;
}

void Report::draw_bars(const std::vector<int>& widths) {
  if (!pen_.row.cells.empty()) end_row();
  pen_.row.bars = widths;
  end_row();
}

void Report::end_row() {
  Row row = std::exchange(pen_, {}).row;
  if (!furniture_) return pages_.add(row);
  row.fills_page = in_footer_;
  for (Line& line : writer_->lines_of(row)) furniture_->push_back(std::move(line));
}

void Report::throw_page() {
  if (!pen_.row.cells.empty()) end_row();
  pages_.end_page();
}

int Report::page_number() {
  number_asked_ = true;
  return std::max(1, static_cast<int>(pages_.page_count()));
}

void Report::furnish(Page& page) {
  number_asked_ = false;
  page.head = furniture(header_);
  in_footer_ = true;
  page.foot = furniture(footer_);
  in_footer_ = false;
  page.prints_its_number = number_asked_;
  if (page.foot.empty()) page.foot.emplace_back();
  page.foot.emplace(page.foot.begin());  // a blank line between the last row and the foot
}

// Lets a header or footer print beside the row that the body has begun.
class Report::Aside {
 public:
  Aside(Report& report, std::vector<Line>& lines)
      : report_(report),
        pen_(std::exchange(report.pen_, {})),
        heading_(std::exchange(report.heading_, false)),
        set_(rp_currentset()) {
    report.furniture_ = &lines;
  }
  ~Aside() {
    report_.furniture_ = nullptr;
    report_.pen_ = std::move(pen_);
    report_.heading_ = heading_;
    rp_selectset(set_);
  }
  Aside(const Aside&) = delete;
  Aside& operator=(const Aside&) = delete;

 private:
  Report& report_;
  Pen pen_;
  bool heading_;
  int set_;
};

std::vector<Line> Report::furniture(const std::function<void()>& print) {
  std::vector<Line> lines;
  const Aside aside(*this, lines);
  if (print) print();
  if (!pen_.row.cells.empty()) end_row();
  return lines;
}

std::string Report::finish() {
  if (!pen_.row.cells.empty()) end_row();
  return writer_->write(pages_.take());
}

}  // namespace quay
