#include "platform/report/report_pages.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";  // spreadsheets take other files for an old code page
constexpr double kEndless = 1e9;

// A spreadsheet runs a cell that begins like a formula. Numbers are let through, and negative amounts.
bool looks_like_formula(std::string_view text) {
  constexpr std::string_view kMinusPounds = "-£";
  const std::size_t begin = text.starts_with(kMinusPounds) ? kMinusPounds.size() : 1;
  return text.find_first_of("=+-@") == 0 && text.find_first_not_of("0123456789.,", begin) != text.npos;
}

std::string field(const Cell& cell) {
  if (cell.is_figure()) return cell.plain_figure();
  std::string text(trim(cell.text()));
  if (looks_like_formula(text)) text.insert(0, "'");
  if (text.find_first_of(",\"\n") == text.npos) return text;
  return "\"" + replace_all(text, "\"", "\"\"") + "\"";
}

// One endless page with a record for each row that says something.
class CsvWriter : public PageWriter {
 public:
  double page_height() const override { return kEndless; }

  std::vector<Line> lines_of(const Row& row) const override {
    std::string record;
    bool blank = true;
    for (const Cell& cell : row.cells) {
      if (&cell != &row.cells.front()) record += ',';
      record += field(cell);
      blank = blank && trim(cell.text()).empty();
    }
    if (blank) return {};
    Line line;
    line.texts.push_back({0, 0, record, 0});
    return {line};
  }

  std::string write(const std::vector<Page>& pages) const override {
    std::string file(kUtf8Mark);
    for (const Page& page : pages)
      for (const auto* part : {&page.head, &page.body})
        for (const Line& line : *part)
          for (const PlacedText& record : line.texts) file += record.text + "\r\n";
    return file;
  }
};

}  // namespace

std::unique_ptr<PageWriter> csv_writer() {
  return std::make_unique<CsvWriter>();
}

}  // namespace quay
