#include "host/program.h"

namespace quay {
namespace {

constexpr const char* kImportHelp =
    R"(Adds the client of each file to the practice, and makes the practice if there is none yet. A client who is there
already is replaced, with the tax years that the file holds; other years, the tax account and what was printed stay. A
file with a mistake in it is refused as a whole, and the message says where the mistake is.

A client file is written like this. --words lists everything that it can say.

  { "client": { "reference": "BAKER01", "forenames": "Ann", "surname": "Baker" },
    "years": { "2025": {
        "employments": [ { "employer": "Harbour Tools Ltd", "pay": 40000, "tax_deducted": 5486 } ],
        "uk_interest": [ { "payer": "Northern Savings", "gross": 500 } ] } } })";

constexpr const char* kClientsHelp =
    R"(Lists the reference and name of every client, and the tax years for which the practice holds data. A tax year is
named by the calendar year in which it ends: 2025 is 6 April 2024 to 5 April 2025.)";

constexpr const char* kReportHelp =
    R"(Computes the client's tax year and prints a report of it: here, or with --to into a file, in the format of its
extension. A file that is there already is replaced only when it is an earlier report.

  quayvoxr report tax-computation --client BAKER01 --year 2025
  quayvoxr report tax-computation --client BAKER01 --year 2025 --to baker.pdf
  quayvoxr report batch-returns --year 2025 --to return.pdf    (every client: return-BAKER01.pdf ...)

A report is a draft, with the payments that fall due and without the allocation of allowances, unless you say otherwise.
An interim or final one is noted in the client's records.

"quayvoxr report" lists the reports. Warnings go to the standard error, each beginning with "Warning:". What a report
needs to ask is answered with no, unless you are there to answer.)";

constexpr const char* kFiguresHelp =
    R"(Computes the client's tax year and prints every figure as JSON: the boxes of the calculation by name, and the results
that reports and returns read by number, after the warnings. A year before 2008 has no boxes, and gives the lines of its
worksheets. For comparing and checking; people read a report.)";

constexpr const char* kWindowHelp =
    "Opens the report window: choose a client and a tax year, then reports from its menu.";

}  // namespace

std::span<const HostCommand> host_commands() {
  static const HostCommand commands[] = {
      {"import",
       "FILE...",
       "add clients from client files, or replace them",
       kImportHelp,
       {},
       {"words"},
       import_clients},
      {"clients", "", "list the clients and their tax years", kClientsHelp, {}, {}, list_clients},
      {"report",
       "REPORT",
       "print a client's tax computation or another report",
       kReportHelp,
       {"client REF", "year YEAR"},
       {"output text|pdf|csv", "to FILE", "status draft|interim|final", "payments yes|no", "allocation yes|no"},
       print_report},
      {"figures",
       "",
       "print every figure of a client's tax year, as JSON",
       kFiguresHelp,
       {"client REF", "year YEAR"},
       {},
       print_figures},
      {"", "", "choose a client, a tax year and a report from the menu", kWindowHelp, {}, {}, open_report_window},
  };
  return commands;
}

}  // namespace quay
