#include "forms/foreign/source_table.h"

#include <algorithm>
#include <string>

#include "engine/client/current_client.h"
#include "platform/report/report_writer.h"
#include "platform/text/text.h"
#include "records/fields/income_source.h"
#include "records/session_files.h"

namespace quay::forms {
namespace {

using Columns = std::vector<BoxRow>;
using Sources = std::vector<Record>;

bool is_country(const BoxRow& column) {
  return column.content.field.number == income_source_page::kCountry.number;
}

MoneyField amount_in(const BoxRow& column) {
  return MoneyField(column.content.field.number);
}

std::string text_of(const Record& source, const BoxRow& column) {
  const std::int32_t field = column.content.field.number;
  if (column.content.kind == kMoney) return figure_text(source.amount(amount_in(column)), "de:2 co:ye");
  if (column.content.kind == kTick) return source.yes(AnswerField(field)) ? "Y" : "N";
  return CollapseSpaces(trim(source.text(TextField(field))));
}

Record totals_of(const Sources& sources, const Columns& columns) {
  Record totals(income_source_page::layout());
  for (const BoxRow& column : columns) {
    if (column.content.kind != kMoney) continue;
    for (const Record& source : sources) totals.add(amount_in(column), source.money(amount_in(column)));
  }
  return totals;
}

// A long name takes more than one.
int lines_needed(const Sources& sources, const Columns& columns) {
  std::size_t all = 0;
  for (const Record& source : sources) {
    std::size_t lines = 1;
    for (const BoxRow& column : columns) {
      if (column.content.kind == kText)
        lines = std::max(lines, wrapped({text_of(source, column)}, column.content.width).size());
    }
    all += lines;
  }
  return static_cast<int>(all);
}

class Schedule {
 public:
  Schedule(Columns columns, Sources sources, bool has_totals)
      : columns_(std::move(columns)), sources_(std::move(sources)), has_totals_(has_totals) {}

  void operator()() const {
    const ColumnsInUse in_use(layout());
    print_headings();
    for (const Record& source : sources_) {
      if (rp_linesleft() < kLinesForLastSource) {
        rp_throwpage();
        print_headings();
      }
      print_line([&](const BoxRow& column) { return text_of(source, column); });
    }
    if (has_totals_) print_totals();
  }

 private:
  static constexpr int kLinesForLastSource = 6;  // so that the totals never stand alone

  static int id_of(const BoxRow& column) { return 1000 + column.entry; }

  std::vector<RP_COLUMN> layout() const {
    constexpr int kGap = 2, kLeft = 1, kRight = 2;
    std::vector<RP_COLUMN> layout;
    for (const BoxRow& column : columns_) {
      const int width = std::max(column.content.width, static_cast<int>(column.caption.size()));
      layout.push_back({.id = id_of(column),
                        .width = width,
                        .gap = kGap,
                        .text_side = column.content.kind == kMoney ? kRight : kLeft});
    }
    return layout;
  }

  void print_line(const std::function<std::string(const BoxRow&)>& text) const {
    for (const BoxRow& column : columns_) rp_print("@%s", id_of(column), text(column));
    rp_print("\n");
  }

  void print_headings() const {
    rp_columnheadingon();
    print_line([](const BoxRow& column) { return std::string(column.caption); });
    rp_columnheadingoff();
  }

  void rule_off_amounts(int lines) const {
    for (const BoxRow& column : columns_) {
      if (column.content.kind != kMoney) continue;
      rp_gotocolumn(id_of(column));
      rp_printIBM(lines, -1);
    }
    rp_flushlb();
  }

  void print_totals() const {
    Record totals = totals_of(sources_, columns_);
    totals.set_text(income_source_page::kCountry, "Totals :");
    rule_off_amounts(1);
    print_line([&](const BoxRow& column) { return column.content.kind == kTick ? "" : text_of(totals, column); });
    rule_off_amounts(2);
  }

  Columns columns_;
  Sources sources_;
  bool has_totals_;
};

}  // namespace

std::vector<IncomeSource> read_income_sources() {
  constexpr std::size_t kKindPart = 3;
  std::vector<IncomeSource> sources;
  walk_return_records(income_source_page::layout(), current_client().client_id, income_source_page::kRecord,
                      [&](const Key& key, const Record& figures) {
                        sources.push_back({key[kKindPart], figures});
                        return true;
                      });
  return sources;
}

void fill_source_table(Boxes& boxes, const SourceTable& table, const std::vector<IncomeSource>& sources,
                       int form_year) {
  Sources listed;
  for (const IncomeSource& source : sources) {
    if (table.lists(source, form_year)) listed.push_back(source.figures);
  }
  if (listed.empty()) return;

  Columns columns;
  for (const BoxRow& column : table.columns()) {
    const bool is_uk_tax = column.content.field.number == income_source_page::kUkTax.number;
    if (boxes.has(column.entry) || (is_uk_tax && form_year == table.year_of_uk_tax_on_schedule)) {
      columns.push_back(column);
    }
  }
  const int first = table.columns().front().entry, last = table.columns().back().entry;
  const int country = std::ranges::find_if(table.columns(), is_country)->entry;
  if (lines_needed(listed, columns) <= boxes.room(country)) {
    for (const Record& source : listed) {
      boxes.copy(source, first, last);
      boxes.next_row(first, last);
    }
    return;
  }
  if (table.has_totals) boxes.copy(totals_of(listed, columns), first, last);
  boxes.refer_to_sheet(country, table.schedule_title, Schedule(columns, std::move(listed), table.has_totals));
}

}  // namespace quay::forms
