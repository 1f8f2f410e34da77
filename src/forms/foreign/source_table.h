#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "forms/core/form.h"

// The tables of the foreign pages: a line for each source of income, or a schedule when they don't all fit.
namespace quay::forms {

struct IncomeSource {
  std::int32_t kind;  // IncomeSourceKind, or the type of the year record that it was read from
  Record figures;
};

// Of the current client, by their rate of foreign tax.
std::vector<IncomeSource> read_income_sources();

struct SourceTable {
  // A table(), then its columns: their entries follow each other, and each names a field of income_source_page.
  std::span<const BoxRow> rows;
  std::string_view schedule_title;
  bool (*lists)(const IncomeSource& source, int form_year);
  bool has_totals = true;
  int year_of_uk_tax_on_schedule = 0;  // whose page has no column for it

  std::span<const BoxRow> columns() const { return rows.subspan(1); }
};

// All its sources stand on the page, or all on a schedule. Then the page has only their totals, and names the sheet.
void fill_source_table(Boxes& boxes, const SourceTable& table, const std::vector<IncomeSource>& sources, int form_year);

}  // namespace quay::forms
