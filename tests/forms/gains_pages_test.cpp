#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "forms/core/return_print.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"
#include "tests/support/printed_return.h"

namespace quay {
namespace {

using testing::IsSubstring;

constexpr FormSection kGains = kCapitalGainsPages;

// The boxes of a name on all pages, line below line.
std::string all_boxes(const PrintedReturn& printed, std::string_view name) {
  std::string all;
  for (int nth = 0; printed.box(kGains, name, nth) != "(no such box)"; ++nth)
    all += printed.box(kGains, name, nth) + "\n";
  return all;
}

TEST(GainsPages, TheShortPageEndsWhereTheGainsAreBelowTheExemptAmount) {
  const std::string disposals = R"("disposals": [
      {"asset": "Mill plc", "kind": "listed_shares", "date": "2000-06-01", "acquired": "2000-01-01", "proceeds": 13000.6,
       "cost": 1000, "note": "A rights issue"},
      {"asset": "Quay plc", "kind": "listed_shares", "date": "2000-07-01", "proceeds": 500, "cost": 1500}], )";
  {
    const PrintedReturn printed(2001, disposals + R"("capital_gains": {"trading_losses": 5000})");
    EXPECT_EQ(printed.filled(kGains, 1),
              "Asset=Mill plc\nQuay plc Disposed of=01/06/2000\n01/07/2000 Proceeds=13,000.00\n500.00 "
              "Reliefs and further information=See Note [1] Gain or loss=12,000.00\n-1,000.00 "
              "8.F1=12,000.00 8.F2=1,000.00 8.F3=11,000.00 8.F4=5,000.00");
    EXPECT_EQ(printed.box(kGains, "8.F7"), "0.00");
    EXPECT_EQ(printed.filled(kGains, 2) + printed.filled(kGains, 3), "");
    EXPECT_EQ(printed.box(kGains, "8.22"), "Note [1]: A rights issue");
  }
  const PrintedReturn printed(
      2001, disposals + R"("capital_gains": {"trading_losses": 1000, "losses_brought_forward": 300})");
  EXPECT_PRED_FORMAT2(IsSubstring, "8.F4=1,000.00 8.F5=10,000.00 8.F6=300.00 8.F7=9,700.00", printed.filled(kGains, 1));
  EXPECT_EQ(printed.box(kGains, "8.8"), "2,500.00");
  EXPECT_EQ(printed.box(kMainReturn, "8.1") + "|" + printed.box(kMainReturn, "8.2"), "|X");
}

// (60,000 - 10,000 - 2,000 - 3,000) x 25% + 1,000 - 7,900 = 4,350, of which 1,960 at 10% and the rest at 20%: 674.
TEST(GainsPages, FromTheDisposalsToTheTax) {
  const PrintedReturn printed(2004, R"("capital_gains": {"attributed_gains": 1000, "attributed_by": "Ash Trust"},
    "disposals": [
      {"asset": "Shop", "kind": "land", "address": "1 Quay, Bath", "date": "2003-06-01", "acquired": "1990-01-01",
       "proceeds": 60000, "cost": 10000, "business_asset": true, "reliefs": [{"kind": "roll_over", "amount": 2000}],
       "connection": "Sister", "valuation": 60000, "valued_on": "2003-06-01", "reason_for_valuation": "it was a gift"},
      {"asset": "Mill Ltd", "kind": "unlisted_shares", "number_of_shares": 40, "class_of_shares": "ordinary",
       "date": "2003-07-01", "acquired": "2001-02-03", "proceeds": 1000, "cost": 4000, "valuation_checked": true}])");
  EXPECT_EQ(printed.filled(kGains, 1), "");
  EXPECT_EQ(printed.box(kGains, "Acquired, or 16/3/98"), "16/03/1998");
  EXPECT_EQ(printed.filled(kGains, 3),
            "Reliefs and further information=Refer to G01 Gain after reliefs=48,000.00 Bus.=Bus % after taper=25 "
            "Less losses of the year=3,000.00 Gain after losses=45,000.00 Gain after taper=11,250.00 8.1=48,000.00 "
            "8.2=3,000.00 8.3=11,250.00 8.4B=1,000.00 8.4=1,000.00 8.4C=12,250.00");
  EXPECT_EQ(printed.filled(kGains, 4), "8.U1=40 ordinary shares were sold in Mill Ltd 8.UA=X");
  EXPECT_EQ(printed.filled(kGains, 5),
            "8.L1=1 Quay, Bath 8.L2=Shop\nAdditional Information - Roll-over relief £2000.00 8.L3=Sister "
            "8.L4=The valuation, £60000.00 took place on 1/6/2003 because it was a gift");
  EXPECT_PRED_FORMAT2(IsSubstring, "Ref G01 (Shop) Roll-over relief £2000.00", printed.box(kGains, "8.22"));
  EXPECT_PRED_FORMAT2(IsSubstring, "cannot be set off\nAsh Trust", printed.box(kGains, "8.22"));
  EXPECT_EQ(printed.filled(kGains, 8),
            "8.B=X 8.G=X 8.U=1 8.L=1 8.T=1 8.7=12,250.00 8.8=4,350.00 8.10=3,000.00 8.11=3,000.00");
  EXPECT_EQ(printed.box(kMainReturn, "18.3"), "674.00");
}

// In 2004 the boxes tell beneficiaries from settlors, and so changed places.
TEST(GainsPages, EachKindOfTrustHasABoxAndItsName) {
  for (const auto& [year, resident, abroad] : {std::tuple(2003, "8.4A", "8.4B"), std::tuple(2004, "8.4B", "8.4A")}) {
    SCOPED_TRACE(year);
    const PrintedReturn printed(year, R"("capital_gains": {"attributed_gains": 10000, "attributed_by": "Ash Trust",
        "attributed_from_abroad": true, "other_attributed_gains": 3000, "other_attributed_by": "Oak Trust"})");
    EXPECT_EQ(printed.box(kGains, abroad), "10,000.00") << printed.answer.messages;
    EXPECT_EQ(printed.box(kGains, resident), "3,000.00");
    EXPECT_EQ(printed.box(kGains, "8.4"), "13,000.00");
    EXPECT_PRED_FORMAT2(IsSubstring, "Ash Trust", printed.box(kGains, "8.22"));
    EXPECT_PRED_FORMAT2(IsSubstring, "Oak Trust", printed.box(kGains, "8.22"));
  }
}

TEST(GainsPages, TheFirstDesignNetsGainsAndLosses) {
  const PrintedReturn printed(1998, R"("disposals": [
      {"asset": "Vase", "kind": "other", "date": "1997-06-01", "gain": 1000.5},
      {"asset": "Mill Ltd", "kind": "unlisted_shares", "date": "1997-07-01", "proceeds": 1000, "cost": 4000}])");
  EXPECT_EQ(printed.filled(kGains, 1),
            "8.1=1,000.50 8.2=3,000.00 8.4=1,999.50 8.10=3,000.00 8.11=1,000.50 8.14=1,999.50 8.20=1,999.50");
  EXPECT_EQ(printed.filled(kGains, 2),
            "Asset=Vase\nMill Ltd Unlisted=\nX Proceeds=\n1,000.00 Gain or loss=1,000.50\n-3,000.00 8.21A=1,000.50 "
            "8.21B=3,000.00");
  EXPECT_PRED_FORMAT2(IsSubstring, "Vase: the return asks for the proceeds", printed.answer.messages);
}

TEST(GainsPages, LossesAgainstIncomeLeaveTheGainsIn1997) {
  const PrintedReturn printed(1997, R"("capital_gains": {"losses_against_income": 500}, "disposals": [
      {"asset": "Vase", "kind": "other", "date": "1996-06-01", "proceeds": 30000, "cost": 10000},
      {"asset": "Mill Ltd", "kind": "unlisted_shares", "date": "1996-07-01", "proceeds": 500, "cost": 2000}])");
  EXPECT_PRED_FORMAT2(IsSubstring, "8.1=20,000.00 8.2=1,000.00 8.3=19,000.00 8.7=19,000.00", printed.filled(kGains, 1));
}

// Every third is a loss of 100, the others are gains of 900. Some names are too long for the table of losses.
std::string sixty_disposals(int tax_year, bool only_listed) {
  const char* kinds[] = {"listed_shares", "unlisted_shares", "land", "other"};
  std::string words;
  for (int n = 0; n < 60; ++n) {
    std::string asset = strprintf("Asset%02d", n);
    for (int word = 0; word < n % 10; ++word) asset += " with_many_letter";
    words += strprintf(R"(%s{"asset": "%s", "kind": "%s", "date": "%d-06-01", "acquired": "%d-05-01", "proceeds": 1000,
                             "cost": %d, "note": "About%02d"})",
                       n ? "," : "", asset.c_str(), kinds[only_listed ? 0 : n % 4], tax_year - 1, tax_year - 1,
                       n % 3 ? 100 : 1100, n);
  }
  return R"("disposals": [)" + words + "]";
}

TEST(GainsPages, SixtyDisposalsStandOnceOnTheSchedule) {
  const PrintedReturn printed(1997, sixty_disposals(1997, false));
  EXPECT_EQ(printed.filled(kGains, 2), "Asset=See attached sheet CG01A Proceeds=60,000.00 Gain or loss=36,000.00");
  EXPECT_GT(occurrences(CollapseSpaces(printed.answer.printed), "Estimate March 82 Relief Further Information"), 0);
  for (int n = 0; n < 60; ++n) {
    EXPECT_EQ(occurrences(printed.answer.printed, strprintf("Asset%02d", n)), 1) << n;
    EXPECT_EQ(occurrences(printed.answer.printed, strprintf("About%02d", n)), 1) << n;
  }
}

// The lines of a column, table by table: a table of gains runs across two pages.
std::vector<std::string> column(const PrintedReturn& printed, std::string_view caption) {
  std::map<std::string, std::vector<std::string>> tables;
  for (const auto& page : printed.pages) {
    for (const FormBlock& block : page.content.blocks) {
      const auto box = std::ranges::find(block.boxes, caption, &FormBox::caption);
      if (box == block.boxes.end()) continue;
      for (int line = 0; line < box->lines; ++line)
        tables[block.heading].push_back(box->text(static_cast<std::size_t>(line)));
    }
  }
  std::vector<std::string> lines;
  for (const auto& [heading, table] : tables) lines.insert(lines.end(), table.begin(), table.end());
  return lines;
}

std::string text_beside(const PrintedReturn& printed, const std::string& asset) {
  const std::vector<std::string> assets = column(printed, "Asset");
  const auto row = std::ranges::find_if(assets, [&](const std::string& line) { return line.starts_with(asset); });
  return column(printed, "Reliefs and further information").at(static_cast<std::size_t>(row - assets.begin()));
}

TEST(GainsPages, SixtyDisposalsStandOnceAndPointToTheirOwnNotes) {
  for (const auto& [year, only_listed] : {std::pair{1999, false}, {2003, false}, {2003, true}}) {
    SCOPED_TRACE(year);
    const PrintedReturn printed(year, sixty_disposals(year, only_listed));
    const std::string assets = all_boxes(printed, "Asset");
    const std::vector<std::string> notes = split(all_boxes(printed, year == 1999 ? "8.999" : "8.22"), '\n');
    for (int n = 0; n < 60; ++n) {
      const std::string asset = strprintf("Asset%02d", n), text = text_beside(printed, asset);
      EXPECT_EQ(occurrences(assets, asset), 1) << asset;
      const std::string number = text.substr(text.rfind(' ') + 1);
      const auto note = std::ranges::find_if(notes, [&](const std::string& line) {
        return line.starts_with("Note " + number) || line.starts_with("Ref " + number);
      });
      ASSERT_NE(note, notes.end()) << asset << ": " << text;
      EXPECT_TRUE(note->ends_with(strprintf("About%02d", n))) << asset << ": " << *note;
    }
    EXPECT_EQ(trim(all_boxes(printed, only_listed ? "8.F1" : "8.1")), "36,000.00");
    if (year == 2003 && !only_listed) {
      EXPECT_EQ(occurrences(all_boxes(printed, "What was disposed of"), "Asset"), 45);
    }
  }
}

Record part_of_shop(NumberField part, double gain) {
  using namespace gain_row;
  Record record(layout());
  record.set_text(kAsset, "Shop");
  record.set_date(kAcquired, date_to_int(1, 1, 1997));
  record.set_date(kSold, date_to_int(30, 6, 2000));
  record.set_integer(part, 1);
  record.set_integer(kDaysOfBothParts, 816);
  record.set_integer(kDaysFromApril2000, 86);
  record.set_money(kTaperedGain, gain);
  return record;
}

constexpr const char* kVase = R"("disposals": [{"asset": "Vase", "kind": "other", "date": "2000-06-01", "gain": 1}])";

// For records to which no client file leads: they are put in while the main return is printed.
void print_with_records(PrintedReturn& printed, void (*write)(std::int32_t client)) {
  forms::page_observer() = [observe = forms::page_observer(), write](FormSection section, const FormPage& page,
                                                                     std::string_view subtitle) {
    observe(section, page, subtitle);
    if (section == kMainReturn && page.number == 1) write(current_client().client_id);
  };
  printed.print_again();
}

TEST(GainsPages, ThePartsOfASplitDisposalMakeOneRow) {
  PrintedReturn printed(2001, kVase);
  print_with_records(printed, [](std::int32_t client) {
    write_return_record(part_of_shop(gain_row::kIsEarlierPart, 1000), client, gain_row::kRecord, 0, 1, 1);
    write_return_record(part_of_shop(gain_row::kIsLaterPart, 200.5), client, gain_row::kRecord, 0, 1, 2);
    Record mixed(gain_row::layout());
    mixed.set_text(gain_row::kAsset, "Barn");
    mixed.set_yes(gain_row::kHasMixedUse, true);
    mixed.set_money(gain_row::kTaperedGain, 5);
    mixed.set_money(gain_row::kSecondTaperedGain, 6);
    for (const int number : {1, 2}) write_return_record(mixed, client, gain_row::kRecord, 0, 2, number);
  });
  EXPECT_EQ(all_boxes(printed, "Gain after taper"), "1.00\n5.00\n6.00\n5.00\n6.00\n\n200.00\n1,000.00\n");
  EXPECT_EQ(CollapseSpaces(printed.box(kGains, "8.22")),
            "NOTES FOR BOX 8.3\nFinance Act 2000 calculation for Shop:\n6/4/1998 to 5/4/2000 (730 days) £1000.00\n"
            "6/4/2000 to 30/6/2000 (86 days) £200.50");
}

TEST(GainsPages, ATrustsGainShowsOnlyItsAmounts) {
  PrintedReturn printed(2001, kVase);
  print_with_records(printed, [](std::int32_t client) {
    Record gain = part_of_shop(gain_row::kNoteNumber, 700);
    gain.set_letter(gain_row::kClassLetter, 'T');
    gain.set_money(gain_row::kProceeds, 900);
    write_return_record(gain, client, gain_row::kRecord, 0, 0, 2);
  });
  EXPECT_EQ(trim(all_boxes(printed, "Type")), "O\nT");
  EXPECT_EQ(trim(all_boxes(printed, "Gain after taper")), "1.00\n700.00");
  EXPECT_EQ(trim(all_boxes(printed, "Disposed of")), "01/06/2000");
  EXPECT_EQ(trim(all_boxes(printed, "Proceeds") + all_boxes(printed, "Reliefs and further information")), "");
}

TEST(GainsPages, DetailsHaveTheirRemarksNotesAndAddressLines) {
  PrintedReturn printed(2001, kVase);
  suite().load_client_note = [](std::int32_t note) { return strprintf("Note\r\n%d", note); };
  print_with_records(printed, [](std::int32_t client) {
    using namespace disposal_details;
    Record shares(layout()), land(layout());
    shares.set_text(kAsset, "Mill Ltd");
    shares.set_integer(kShareCount, 50);
    shares.set_text(kRemarkOnShares, "a gift");
    shares.set_integer(kClientNote, 7);
    write_return_record(shares, client, kRecord, kUnlistedShares, 1);
    land.set_text(kAsset, "Field");
    land.set_text(kFurtherDescription, "Two acres");
    land.set_text(kAddress, "Long Lane\r\nWells");
    write_return_record(land, client, kRecord, kLand, 1);
    land.set_text(kAddressLines[0], "1 Quay");
    land.set_text(kAddressLines[3], "Bristol");
    land.set_text(kPostcode, "BS1 1AA");
    write_return_record(land, client, kRecord, kLand, 2);
  });
  suite().load_client_note = nullptr;
  EXPECT_EQ(printed.box(kGains, "8.U1"), "50 shares were sold in Mill Ltd (a gift). Note 7");
  EXPECT_EQ(printed.box(kGains, "8.L1"), "Long Lane, Wells");
  EXPECT_EQ(printed.box(kGains, "8.L2"), "Field\nTwo acres");
  EXPECT_EQ(printed.box(kGains, "8.L5"), "1 Quay, Bristol, BS1 1AA");
}

TEST(GainsPages, ALossWithAConnectionIsQuestioned) {
  const PrintedReturn printed(2003, R"("disposals": [
      {"asset": "Field", "kind": "land", "date": "2002-06-01", "proceeds": 1000, "cost": 5001, "connection": "My son"},
      {"asset": "Barn", "kind": "land", "date": "2002-06-01", "proceeds": 9000, "cost": 5000, "connection": "My son"}])");
  EXPECT_PRED_FORMAT2(IsSubstring, "Field: the loss is set against all gains", printed.answer.messages);
  EXPECT_EQ(occurrences(printed.answer.messages, "connected person"), 1);
  EXPECT_EQ(printed.box(kGains, "8.C"), "X");

  const PrintedReturn without_loss(2002, R"("disposals": 
      {"asset": "Barn", "kind": "land", "date": "2001-06-01", "proceeds": 9000, "cost": 5000, "connection": "My son"})");
  EXPECT_EQ(without_loss.box(kGains, "8.C"), "");
}

}  // namespace
}  // namespace quay
