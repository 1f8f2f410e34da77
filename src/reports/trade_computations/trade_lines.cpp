#include "reports/trade_computations/trade_lines.h"

#include "records/fields/self_employment.h"

namespace quay::trade_report {
namespace {

constexpr RP_COLUMN kTextColumns[] = {{1000, 80, 0}};
constexpr RP_COLUMN kLongCaptionColumns[] = {{1000, 61, 1}, {kOuter, 12, 0, 10, 2, 4}};

void draw(std::initializer_list<int> columns, int kind) {
  const ColumnsInUse in_use(kFigureColumns);
  for (const int column : columns) {
    rp_gotocolumn(column);
    rp_printIBM(kind, 12);
  }
  rp_flushlb();
}

}  // namespace

void text(std::string_view line, int attribute) {
  const ColumnsInUse columns(kTextColumns);
  rp_print("%a%s\n", attribute, line);
}

void title(std::string_view line, int attribute) {
  blank_line();
  text(line, attribute);
}

void line(std::string_view caption, int column, const mm_buffer& figure, std::string_view format) {
  const ColumnsInUse columns(column == kOuter ? std::span<const RP_COLUMN>(kLongCaptionColumns) : kFigureColumns);
  rp_print("%s@%um\n", caption, column, figure, format);
}

void rule(std::initializer_list<int> columns) {
  draw(columns, 1);
}

void double_rule(std::initializer_list<int> columns) {
  draw(columns, 2);
}

void blank_line() {
  rp_print("\n");
}

std::string dates_text(const Period& period) {
  return long_date(period.start) + " to " + long_date(period.end);
}

Period PrintedBasisPeriod::dates() const {
  return {page.date(basis_period_page::kStart), page.date(basis_period_page::kEnd)};
}

bool PrintedBasisPeriod::is_transition() const {
  return page.integer(basis_period_page::kIsTransition) != 0;
}

}  // namespace quay::trade_report
