#include <algorithm>
#include <initializer_list>
#include <utility>

#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/gains/disposal_details.h"
#include "forms/gains/disposal_table.h"
#include "forms/gains/gains_boxes.h"
#include "forms/gains/gains_designs.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "store/gains_relief.h"

namespace quay::forms::gains {
namespace {

namespace page = gains_page;

// From 2001 the value of March 1982 counts as a valuation.
bool has_value_of_1982(const Record& summary) {
  return current_client().tax_year > kFirstYearOfEightPages && summary.integer(page::kHeldInMarch1982Count) != 0;
}

// The short page serves only listed shares without taper or reliefs.
bool needs_facing_pages(const Record& summary) {
  const auto is_counted = [&](NumberField count) { return summary.integer(count) != 0; };
  return std::ranges::any_of(
             std::initializer_list<NumberField>{page::kUnlistedCount, page::kLandCount, page::kOtherCount,
                                                page::kRelievedCount, page::kHasBusinessTaper, page::kTaperedCount},
             is_counted) ||
         is_positive(summary.money(page::kAttributedGains)) || has_value_of_1982(summary);
}

// The steps end as soon as the gains are below the exempt amount.
void fill_short_totals(Boxes& boxes, const Record& summary) {
  const double exempt = PersonalTax::GetCGExemptAmount(current_client().tax_year, current_client().client_id);
  const mm_buffer after_losses = summary.money(page::kGains) - summary.money(page::kLosses);
  const mm_buffer after_trading_losses = after_losses - summary.money(page::kTradingLossesUsed);
  boxes.money(kTotalGains, summary.money(page::kGains));
  boxes.money(kTotalLosses, summary.money(page::kLosses));
  boxes.money(kAfterLosses, after_losses);
  if (is_below(after_losses, exempt)) return boxes.money(kBeforeExemptAmount, not_below_zero(after_losses));
  boxes.money(kTradingLosses, summary.money(page::kTradingLossesUsed));
  if (is_below(after_trading_losses, exempt)) return boxes.money(kBeforeExemptAmount, {});
  boxes.money(kAfterTradingLosses, after_trading_losses);
  boxes.money(kEarlierLosses, summary.money(page::kAllEarlierLossesUsed));
  boxes.money(kBeforeExemptAmount, not_below_zero(summary.money(page::kGainsBeforeExemptAmount)));
}

void print_short_page(ReturnPrint& print, const YearOfDisposals& year, RowNotes& notes) {
  DisposalRows rows = year.in_one_table();
  notes.take_from(rows);
  DisposalTable table(kGainsTable, DisposalTable::kPlain, std::move(rows));
  do {
    Form form = print.form();
    Boxes& boxes = form[ReturnPage::CapitalGains2000_1];
    table.fill(boxes, notes);
    if (table.is_done()) fill_short_totals(boxes, year.summary);
    print.print(form, 1, 1);
  } while (!table.is_done());
}

// Answers the list that the rows then refer to.
Lines take_references(DisposalRows& rows, char letter) {
  Lines list;
  for (DisposalRow& row : rows) {
    if (row.reference == 0) continue;
    const std::string reference = strprintf("%c%02d", letter, row.reference);
    list.push_back("Ref " + reference + " (" + TruncateWithEllipsis(row.asset, 40) + ") " +
                   joined_texts({row.note, row.text}, ", "));
    row.text = "Refer to " + reference;
  }
  return list;
}

Lines take_references(YearOfDisposals& year) {
  Lines lines;
  add_paragraph(lines, take_references(year.gains, 'G'),
                "GAINS ON ASSETS WITHOUT MIXED (BUSINESS AND NON-BUSINESS) USE");
  add_paragraph(lines, take_references(year.mixed_use, 'M'),
                "GAINS ON ASSETS MIXED (BUSINESS AND NON-BUSINESS) USE ASSETS");
  add_paragraph(lines, take_references(year.losses, 'L'), "LOSSES");
  return lines;
}

void print_summary_page(ReturnPrint& print, const Record& summary) {
  Form form = print.form();
  Boxes& boxes = form[ReturnPage::CapitalGains2000_8];
  const auto answer = [&](Question question, bool is_yes) { boxes.answer(question + 1, question, is_yes); };
  answer(kHasEstimates, summary.integer(page::kEstimatedCount) != 0 || has_value_of_1982(summary));
  answer(kHasReliefs, summary.integer(page::kRelievedCount) != 0);
  answer(kHasConnectedLosses, summary.integer(page::kConnectedLossesCount) != 0);
  boxes.copy(summary);
  print.print(form, 8, 8);
}

}  // namespace

void PrintCapitalGainsSection(ReturnPrint& print) {
  YearOfDisposals year = read_disposals();
  TruncateMoneyToPounds(year);
  RowNotes notes;
  Lines references;
  if (needs_facing_pages(year.summary)) {
    references = take_references(year);
    print.print(print.form(), 1, 1);
    print_facing_pages(print, ReturnPage::CapitalGains2000_2, year, notes);
  } else {
    print_short_page(print, year, notes);
    print.print(print.form(), 2, 3);
  }
  const Lines texts_of_shares = print_details_pages(print);

  Lines lines = valuations_of_listed_shares();
  add_paragraph(lines, notes_of_year(), "Additional Information");
  add_paragraph(lines, references);
  add_paragraph(lines, notes.lines());
  add_paragraph(lines, texts_of_shares, "OTHER SHARES OR SECURITIES TRANSACTIONS");
  add_paragraph(lines, year.split_notes, "NOTES FOR BOX 8.3");
  add_paragraph(lines, trusts_of_gains(), "NOTES FOR BOX 8.4");
  print_information(print, 7, ReturnPage::CapitalGains2000_7, std::move(lines));
  print_summary_page(print, year.summary);
}

}  // namespace quay::forms::gains
