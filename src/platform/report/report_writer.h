#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/report/print_format.h"

// Reports are printed row by row into the columns of a layout, and written when they close: as text, PDF or CSV.
// One report is open at a time. A report that can't be written whole leaves no file, and an older one as it was.
namespace quay {

enum class ReportFormat { kText, kPdf, kCsv };

inline constexpr const char* kPdfCreator = "quayvoxr";  // as each PDF tells it

struct OutputChoice {
  ReportFormat format = ReportFormat::kText;
  std::filesystem::path file = {};  // none: standard output
};

struct ReportBlock {
  std::string title;
  bool wide = false;  // a landscape page, for rows of up to 130 characters
  OutputChoice output = {};
};

// What the report writer needs of the host. By default nobody answers.
struct ReportHooks {
  // How the user says where a report goes. The name is a proposal.
  std::function<std::optional<OutputChoice>(const ReportBlock& report, std::string_view file_name)> choose_output;
};
ReportHooks& report_hooks();

// Puts the user's choice into the block. False: cancelled, and nothing is to be printed.
bool rp_selectoutput_withdefaultfilenames(ReportBlock& report, std::string_view file_name = {});

void rp_openVV(const ReportBlock& report);
// True when the report was written. After a failure the user has seen the message. A report that the user stopped
// isn't written, and that is no error.
bool rp_close();
std::size_t rp_written();  // how many reports were written since the process began
void rp_abandon();         // drops the open report, if there is one, and writes nothing

void rp_clearuserquit();
void rp_stopbyuser();
bool rp_userquit();

// Called for each page of the open report when its first row is printed. They print as everybody does, and the layout
// selected before is selected again after them.
void rp_setheader(std::function<void()> print);
void rp_setfooter(std::function<void()> print);
void rp_throwpage();  // the next row starts a new page; does nothing on a page without rows
int rp_linesleft();
int rp_pageno();  // PDF pages are numbered at their foot, unless the header or footer asks for the number

// Rows that stand together on one page, if one page can hold them. A second start within a block extends it.
void rp_bufferon();
void rp_bufferoff(bool throw_away = false);

// A column of a layout. Texts stand at its left (1) or right (2, 4), and figures at its left (1) or with their last
// digits in line. With text side 2 and figure side 4 the closing bracket of a negative figure has a place in the
// column, else it stands in the gap after it.
struct RP_COLUMN {
  int id = 0;
  int width = 0;       // in characters
  int gap = 0;         // after the column
  int attribute = 10;  // of "%a": 10 plain, 11 bold, 41 section title, 42 report title
  int text_side = 1;
  int figure_side = 1;
  int framed_lines = 0;  // above 0: a box of at least so many lines is drawn round the column, in the gaps beside it
  bool aligns_whole_page = false;  // its decimal points, and not only those of a section
};

// Attributes for what is filled into a box: letters of one width, the second in a paler ink.
inline constexpr int kTyped = 60, kTypedPale = 61;

int rp_columnset(std::span<const RP_COLUMN> columns);
int rp_selectset(int set);  // answers the set selected before. 0 is one column, 1000, of the page's width
int rp_currentset();
void rp_destroyset(int set);

// Selects a layout while it lives.
class ColumnsInUse {
 public:
  explicit ColumnsInUse(std::span<const RP_COLUMN> columns)
      : set_(rp_columnset(columns)), before_(rp_selectset(set_)) {}
  ~ColumnsInUse() {
    rp_selectset(before_);
    rp_destroyset(set_);
  }
  ColumnsInUse(const ColumnsInUse&) = delete;
  ColumnsInUse& operator=(const ColumnsInUse&) = delete;

 private:
  int set_;
  int before_;
};

// Prints into the current row, as `print_format.h` tells. Text is added to what the column holds already, and long text
// wraps within its column. A format that isn't written in the source goes through `rp_vprint`.
void rp_vprint(std::string_view format, const PrintArguments& arguments);
template <typename... Arguments>
void rp_print(PrintFormat<std::type_identity_t<Arguments>...> format, const Arguments&... arguments) {
  rp_vprint(format.text, {PrintArgument(arguments)...});
}

void rp_gotocolumn(int column);
void rp_flushlb();  // ends the row; a row without text is a blank line
// Draws a rule in the current column, or across the page when the row is still untouched. -1 is the full width.
void rp_printIBM(int kind, int width);  // 1 single, 2 double

// A row of its own: bars and the spaces between them in turn, each so many modules wide. Only a PDF shows it.
void rp_barcode(const std::vector<int>& widths);

// Rows between these are column headings: bold, and in line at their foot.
void rp_columnheadingon();
void rp_columnheadingoff();

// Notes a final print in the practice's `reports.log`, once the open report is written.
struct ReportLogEntry {
  std::uint32_t report_code = 0;
  std::int32_t client_id = 0;
  DayNumber year_end = 0;
};
void rp_log_report(const ReportLogEntry& entry);

}  // namespace quay
