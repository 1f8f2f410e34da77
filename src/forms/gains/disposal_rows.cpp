#include "forms/gains/disposal_rows.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <utility>

#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/core/return_print.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"

namespace quay::forms::gains {
namespace {

using namespace gain_row;

constexpr std::pair<MoneyField, MoneyField> kAmountsOfBothLines[] = {
    {kGain, kSecondGain},
    {kLossesUsed, kSecondLossesUsed},
    {kTradingLossesUsed, kSecondTradingLossesUsed},
    {kEarlierLossesUsed, kSecondEarlierLossesUsed},
    {kGainAfterLosses, kSecondGainAfterLosses},
    {kTaperedGain, kSecondTaperedGain},
};

DisposalRow row_of_gain(Record gain) {
  if (gain.date(kAcquiredAsPrinted) != kNoDate) gain.set_date(kAcquired, gain.date(kAcquiredAsPrinted));
  if (gain.yes(kIsValued)) gain.set_yes(kIsEstimated, true);
  return {gain, {}, gain.text(kAsset), gain.text(kReliefs), gain.text(kNote), gain.integer(kNoteNumber)};
}

DisposalRow row_of_loss(const Record& loss) {
  Record row(layout());
  row.set_letter(kClassLetter, loss.letter(loss_row::kClassLetter));
  row.set_yes(kIsUnlisted, loss.yes(loss_row::kIsUnlisted));
  row.set_yes(kIsEstimated, loss.yes(loss_row::kIsEstimated) || loss.yes(loss_row::kIsValued));
  row.set_yes(kWasHeldInMarch1982, loss.yes(loss_row::kWasHeldInMarch1982));
  row.set_date(kAcquired, loss.date(loss_row::kAcquiredAsPrinted));
  row.set_date(kSold, loss.date(loss_row::kSold));
  row.set_money(kProceeds, loss.money(loss_row::kProceeds));
  row.set_yes(kHasRelief, loss.yes(loss_row::kHasRelief));
  row.set_money(kGain, loss.money(loss_row::kLoss));
  return {row,
          {},
          loss.text(loss_row::kAsset),
          loss.text(loss_row::kReliefs),
          loss.text(loss_row::kNote),
          loss.integer(loss_row::kNoteNumber)};
}

DisposalRow row_of_mixed_use(const Record& gain) {
  DisposalRow row = row_of_gain(gain);
  Record& second = row.second_line.emplace(layout());
  for (const auto& [of_first, of_second] : kAmountsOfBothLines) second.set_money(of_first, gain.money(of_second));
  row.figures.set_real(kPercentChargeable, gain.real(kFirstPercent));
  second.set_real(kPercentChargeable, gain.real(kSecondPercent));
  row.text = joined_texts({row.text, gain.text(kSecondText)}, "; ");
  return row;
}

// A disposal whose asset became a business asset on 6 April 2000.
struct SplitDisposal {
  std::optional<Record> earlier, later;
};

DisposalRow CombineGainsRowParts(const Record& earlier, const Record& later) {
  DisposalRow row = row_of_gain(later);
  Record& second = row.second_line.emplace(layout());
  for (const auto& amounts : kAmountsOfBothLines) second.set_money(amounts.first, earlier.money(amounts.first));
  second.set_real(kPercentChargeable, earlier.real(kPercentChargeable));
  if (earlier.text(kReliefs) != row.text) row.text = joined_texts({row.text, earlier.text(kReliefs)}, "; ");
  if (earlier.text(kNote) != row.note) row.note = joined_texts({row.note, earlier.text(kNote)}, "; ");
  if (row.reference == 0) row.reference = earlier.integer(kNoteNumber);
  return row;
}

std::string period_text(DayNumber first, DayNumber last, int days, const Record& part) {
  const CalendarDate from = int_to_date(first), to = int_to_date(last);
  return strprintf("%%CGT %d/%d/%d to %d/%d/%d\t(%d days)\t", from.day, from.month, from.year, to.day, to.month,
                   to.year, days) +
         Mega2Text(part.money(kTaperedGain));
}

void add_split_notes(std::vector<std::string>& notes, const Record& earlier, const Record& later) {
  const DayNumber change = date_to_int(6, 4, 2000), taper_began = date_to_int(6, 4, 1998);
  const DayNumber acquired = row_of_gain(later).figures.date(kAcquired);
  const int later_days = later.integer(kDaysFromApril2000);
  notes.push_back("Finance Act 2000 calculation for " + later.text(kAsset) + ":");
  notes.push_back(
      period_text(std::max(acquired, taper_began), change - 1, later.integer(kDaysOfBothParts) - later_days, earlier));
  notes.push_back(period_text(change, later.date(kSold), later_days, later));
}

// Sold, acquired, the asset, and the number that the parts share: also the order of the notes.
using SplitKey = std::tuple<DayNumber, DayNumber, std::string, std::int32_t>;

void add_split_disposal(YearOfDisposals& year, const SplitDisposal& split) {
  const auto& [earlier, later] = split;
  if (earlier && later) add_split_notes(year.split_notes, *earlier, *later);
  if (earlier && later && !earlier->yes(kHasMixedUse) && !later->yes(kHasMixedUse))
    return year.mixed_use.push_back(CombineGainsRowParts(*earlier, *later));
  for (const std::optional<Record>* part : {&later, &earlier}) {
    if (*part) year.mixed_use.push_back((*part)->yes(kHasMixedUse) ? row_of_mixed_use(**part) : row_of_gain(**part));
  }
}

}  // namespace

YearOfDisposals read_disposals() {
  const CurrentClientContext& client = current_client();
  YearOfDisposals year{run_record(gains_page::layout(), gains_page::kRecord, client.tax_year), {}, {}, {}};
  std::map<SplitKey, SplitDisposal> splits;
  walk_return_records(layout(), client.client_id, kRecord, [&](const Key& key, const Record& gain) {
    DisposalRow row = row_of_gain(gain);
    if (gain.integer(kIsLaterPart) || gain.integer(kIsEarlierPart)) {
      SplitDisposal& split = splits[{gain.date(kSold), row.figures.date(kAcquired), row.asset, key[3]}];
      (gain.integer(kIsLaterPart) ? split.later : split.earlier) = gain;
    } else if (gain.yes(kHasMixedUse)) {
      year.mixed_use.push_back(row_of_mixed_use(gain));
    } else {
      year.gains.push_back(std::move(row));
    }
    return true;
  });
  for (const auto& [key, split] : splits) add_split_disposal(year, split);
  walk_return_records(loss_row::layout(), client.client_id, loss_row::kRecord, [&](const Key&, const Record& loss) {
    year.losses.push_back(row_of_loss(loss));
    return true;
  });
  return year;
}

DisposalRows YearOfDisposals::in_one_table() const {
  DisposalRows rows = gains;
  for (DisposalRow row : mixed_use) {
    if (const auto second = std::exchange(row.second_line, std::nullopt)) row.figures.add(kGain, second->money(kGain));
    rows.push_back(std::move(row));
  }
  for (DisposalRow row : losses) {
    row.figures.set_money(kGain, minus(row.figures.money(kGain)));
    rows.push_back(std::move(row));
  }
  return rows;
}

void TruncateMoneyToPounds(Record& record) {
  for (const Field& field : record.layout().fields()) {
    if (field.kind != FieldKind::Money) continue;
    record.set_money(MoneyField(field.id), to_pounds(record.money(MoneyField(field.id)), kTruncate));
  }
}

void TruncateMoneyToPounds(YearOfDisposals& year) {
  TruncateMoneyToPounds(year.summary);
  for (DisposalRows* rows : {&year.gains, &year.mixed_use, &year.losses}) {
    for (DisposalRow& row : *rows) {
      TruncateMoneyToPounds(row.figures);
      if (row.second_line) TruncateMoneyToPounds(*row.second_line);
    }
  }
}

}  // namespace quay::forms::gains
