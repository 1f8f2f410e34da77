#include "reports/supplements/foreign_tax_credit_report.h"

#include <algorithm>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/report_output.h"
#include "engine/rounding.h"
#include "platform/dates/date_difference.h"
#include "records/fields/foreign.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/session_files.h"
#include "reports/report_frame.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace credit = foreign_tax_credit_source;

enum Column {
  kIncomeColumn = 1001,
  kTotalIncomeColumn,
  kAllowanceColumn,
  kTopSlicingColumn,
  kForeignTaxColumn,
  kUkTaxColumn,
  kCreditColumn
};

struct PageSize {
  int width, of_figures;
};
constexpr PageSize kWidePage{130, 12}, kNarrowPage{80, 9};

struct FtcrSourceRow {
  std::string description;
  Record figures;

  double income() const { return figures.amount(credit::kForeignIncome); }
  double rate() const { return is_zero(income()) ? 0 : std::max(figures.amount(credit::kForeignTax), 0.0) / income(); }
};

bool CompareFtcrSources(const FtcrSourceRow& a, const FtcrSourceRow& b) {
  return std::tuple(a.rate(), a.income()) < std::tuple(b.rate(), b.income());
}

std::string description_of(const Record& source) {
  using namespace income_source_page;
  const std::string kind = source.text(source.text(kCategory).empty() ? kCode : kCategory);
  return source.text(kCountry).empty() ? kind : kind + " (" + source.text(kCountry) + ")";
}

// In the order in which they were left out: the highest foreign rate first.
std::vector<FtcrSourceRow> read_rows(std::int32_t client_id) {
  std::vector<std::pair<Key, std::string>> claims;
  walk_return_records(income_source_page::layout(), client_id, income_source_page::kRecord,
                      [&](const Key& key, Record& source) {
                        if (source.yes(income_source_page::kClaimsForeignTaxRelief))
                          claims.emplace_back(key, description_of(source));
                        return true;
                      });
  std::vector<FtcrSourceRow> rows;
  for (const auto& [key, description] : claims) {
    Record figures(credit::layout());
    if (read_return_record(figures, client_id, credit::kRecord, key[2], key[3], key[4]))
      rows.push_back({description, figures});
  }
  std::ranges::stable_sort(rows, CompareFtcrSources);
  std::ranges::reverse(rows);
  return rows;
}

class ForeignTaxCreditReport {
 public:
  ForeignTaxCreditReport(const CurrentClientContext& client, PageSize page)
      : page_(page),
        entered_(entered_foreign_tax_credit()),
        rows_(read_rows(client.client_id)),
        report_(client.client_id, client.tax_year, false),
        shows_allowance_(client.client.date_of_birth != kNoDate &&
                         WholeYearsBetween(client.client.date_of_birth, client.year_end) > 65),
        shows_top_slicing_(!tax_data().SlicingItems.empty()) {}

  void print() {
    head_pages("Foreign Tax Credit Relief");
    const ColumnsInUse columns(BuildFtcrColumns());
    print_headings();
    if (entered_) {
      mm_buffer relief = *entered_;
      if (tax_data().ComputationFileFound) RoundUpPounds(relief);
      print_total(relief);
      print_note(
          "Note: No computation produced because an override figure has been entered under the additional information "
          "section for foreign income.");
    } else {
      const mm_buffer relief = print_sources();
      report_.underline({kCreditColumn});
      print_total(relief, title_suffix(true));
      print_note(explanation());
    }
  }

 private:
  bool shows(Column column) const {
    return column == kAllowanceColumn ? shows_allowance_ : column != kTopSlicingColumn || shows_top_slicing_;
  }

  // On the narrow page no word of a heading may be broken.
  int width_of(Column column) const {
    if (column == kTopSlicingColumn) return page_.of_figures - 2;
    return column == kUkTaxColumn ? page_.of_figures + 1 : page_.of_figures;
  }

  std::vector<RP_COLUMN> BuildFtcrColumns() const {
    std::vector<RP_COLUMN> columns{{kCaption, page_.width, 0}};
    for (const Column column : {kIncomeColumn, kTotalIncomeColumn, kAllowanceColumn, kTopSlicingColumn,
                                kForeignTaxColumn, kUkTaxColumn, kCreditColumn}) {
      if (!shows(column)) continue;
      const int width = width_of(column);
      columns.back().gap = 1;
      columns.front().width -= width + 1;
      columns.push_back({column, width, 0, kPlain, 2, 2});
    }
    return columns;
  }

  void print_headings() const {
    constexpr std::pair<Column, const char*> kHeadings[] = {
        {kIncomeColumn, "Foreign Income"},        {kTotalIncomeColumn, "Total Income"},
        {kAllowanceColumn, "Personal Allowance"}, {kTopSlicingColumn, "Top Slicing Relief"},
        {kForeignTaxColumn, "Foreign Tax Paid"},  {kUkTaxColumn, "Equivalent UK Tax"},
        {kCreditColumn, "Foreign Tax Credit"}};
    rp_columnheadingon();
    rp_print("@Description", kCaption);
    for (const auto& [column, heading] : kHeadings) {
      if (shows(column)) rp_print("@%s", int{column}, heading);
    }
    rp_flushlb();
    rp_columnheadingoff();
  }

  void figure(Column column, const mm_buffer& amount) const {
    if (shows(column))
      rp_print("@%um", int{column}, amount, column >= kForeignTaxColumn ? report_.year_format() : kPounds);
  }

  // Answers the relief. The return rounds only that up, so each row shows what it adds to the rounded sum.
  mm_buffer print_sources() const {
    if (rows_.empty()) return {};
    mm_buffer income = rows_.front().figures.money(credit::kStartingIncome), exact, shown;
    rp_print("@%aStarting income%a", kCaption, kBold, kPlain);
    figure(kTotalIncomeColumn, income);
    rp_flushlb();
    for (const auto& [description, figures] : rows_) {
      income -= figures.money(credit::kForeignIncome);
      exact += figures.money(credit::kCredit);
      mm_buffer rounded = exact;
      RoundUpForYear(rounded);
      const bool is_limited = is_below(figures.money(credit::kUkTax), figures.money(credit::kForeignTax));
      rp_print("@%s", kCaption, description);
      figure(kIncomeColumn, figures.money(credit::kForeignIncome));
      figure(kTotalIncomeColumn, income);
      figure(kAllowanceColumn, figures.money(credit::kAllowances));
      figure(kTopSlicingColumn, figures.money(credit::kTopSlicingRelief));
      figure(kForeignTaxColumn, figures.money(credit::kForeignTax));
      figure(kUkTaxColumn, is_limited ? rounded - shown : figures.money(credit::kUkTax));
      figure(kCreditColumn, rounded - shown);
      rp_flushlb();
      shown = rounded;
    }
    return shown;
  }

  void print_total(const mm_buffer& relief, std::string_view suffix = {}) const {
    // The caption takes the room of the figures that the total doesn't have. A spreadsheet still counts their columns.
    std::vector<RP_COLUMN> columns(BuildFtcrColumns().size(), {.width = 1});
    const int between = static_cast<int>(columns.size()) - 2;
    columns.front() = {kCaption, page_.width - page_.of_figures - 1 - between, 1, kBold};
    columns.back() = {kCreditColumn, page_.of_figures, 0, kBold, 2, 2};
    const ColumnsInUse total(columns);
    rp_print("@Total Foreign Tax Credit Relief%s", kCaption, suffix);
    figure(kCreditColumn, relief);
    rp_print("\n\n");
  }

  std::string explanation() const {
    std::string text =
        "Note: This is not a detailed foreign tax credit computation. The key elements have been shown in this table. "
        "The foreign income is sorted into order with the source taxed at the highest rate taken first. A series of "
        "tax computations take place, progressively removing each source of foreign income. The total income shown in "
        "the table is after deduction of the foreign income on that row. The foreign tax credit allowed is the lower "
        "of the foreign tax paid and the equivalent UK tax due on that source of foreign income. ";
    if (!shows_allowance_ && !shows_top_slicing_) return text;
    text += "The level of ";
    if (shows_allowance_) text += "personal allowance ";
    if (shows_allowance_ && shows_top_slicing_) text += "and ";
    if (shows_top_slicing_) text += "top slicing relief ";
    return text +
           "may change, as the sources of foreign income are progressively removed from the taxpayers total income.";
  }

  static void print_note(const std::string& text) {
    constexpr RP_COLUMN kNote[] = {{kCaption, kNarrowPage.width, 0}};
    const ColumnsInUse note(kNote);
    rp_print("%s\n", text);
  }

  const PageSize page_;
  const std::optional<mm_buffer> entered_;
  const std::vector<FtcrSourceRow> rows_;
  ComputationReport report_;
  const bool shows_allowance_, shows_top_slicing_;
};

}  // namespace

bool WriteForeignTaxCreditReliefReport() {
  ForeignTaxCreditReport report(current_client(), kWidePage);
  ReportBlock block{"Foreign tax credit", true};
  if (!OpenReport(block)) return false;
  report.print();
  return CloseReport();
}

bool claims_foreign_tax_credit() {
  return tax_data().MainReturnFlagsCopy.yes(main_return_page::kClaimsForeignTaxRelief);
}

void AddForeignTaxCreditRelief() {
  ForeignTaxCreditReport(current_client(), kNarrowPage).print();
}

}  // namespace quay
