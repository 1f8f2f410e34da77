#include "host/commands/program.h"

namespace quay {
namespace {

constexpr const char* kImportHelp =
    R"(Adds the client of each file to the practice, and makes the practice if there is none yet. A client who is there
already is replaced, with the tax years that the file holds; other years, the tax account and what was printed stay. A
file with a mistake in it is refused as a whole, and the message says where the mistake is.

A client file is written like this. A tax year is named by the calendar year in which it ends; a trade and its accounts
stand under "client".

  { "client": { "reference": "BAKER01", "forenames": "Ann", "surname": "Baker", "utr": "1234567895",
        "trades": [ { "name": "Baker Design", "accounts": [
            { "from": "2024-04-06", "until": "2025-04-05", "turnover": 9000, "expenses": { "office": 1200 } } ] } ] },
    "years": { "2025": {
        "employments": [ { "employer": "Harbour Tools Ltd", "paye_reference": "108/H2329",
            "pay": 40000, "tax_deducted": 5486, "benefits": [ { "kind": "car", "amount": 6200 } ] } ],
        "uk_interest": [ { "payer": "Northern Savings", "gross": 500 } ],
        "uk_properties": [ { "address": "7 Mill Lane", "rent": 9600,
            "expenses": [ { "kind": "residential_finance_costs", "amount": 2800 } ] } ],
        "disposals": [ { "asset": "Quay plc", "kind": "listed_shares", "date": "2025-01-20",
            "proceeds": 15000, "cost": 9000 } ] } } }

--words lists everything that it can say, goes through a paper line by line, or tells what it can say of a topic:

  quayvoxr import --words P11D
  quayvoxr import --words company car)";

constexpr const char* kClientsHelp =
    R"(Lists the reference and name of every client, and the tax years for which the practice holds data. A tax year is
named by the calendar year in which it ends: 2025 is 6 April 2024 to 5 April 2025.)";

constexpr const char* kReportHelp =
    R"(Computes the client's tax year and prints a report of it: here, or with --to into a file, in the format of its
extension. A file that is there already is replaced only when it is an earlier report.

  quayvoxr report tax-computation --client BAKER01 --year 2025
  quayvoxr report tax-return --client BAKER01 --year 2025 --to baker.pdf
  quayvoxr report electronic-return --client BAKER01 --year 2025 --to baker.xml --output pdf > baker-to-sign.pdf
  quayvoxr report batch-returns --year 2025 --to return.pdf    (every client: return-BAKER01.pdf ...)

The reports:

  tax-computation      income, tax, National Insurance and what is due when
  trade-computation    from the accounts of trades and partnerships to the year's profit
  capital-gains        each disposal, losses and the tax on gains
  all-computations     the tax computation with those of the client's trades, foreign tax credits, loans and gains
  tax-return           the entries of the return; batch-returns prints them for all clients. From 2008 to 2023 they end
                       with the declaration to sign
  electronic-return    from 2024 the entries with IRmark and declaration, to sign; HMRC's document goes into the file, and
                       isn't sent

  averaging, capped-reliefs, child-benefit-charge, finance-costs, foreign-tax-credit, foreign-tax-credit-gains,
  student-loan, top-slicing-relief          how one line of the tax computation comes about
  working-sheet-sa151, working-sheet-sa154  the calculation of 1997 to 1999

A report is a draft, with the payments that fall due and without the allocation of allowances, unless you say otherwise.
An interim or final computation or return enters what is due in the client's tax account, where the next year finds its
payments on account.

Warnings go to the standard error, each beginning with "Warning:". What a report needs to ask is answered with no,
unless you are there to answer.)";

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
