#include "prepare/main_return_step.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "platform/dates/dates.h"
#include "prepare/foreign/foreign_income.h"
#include "prepare/hooks.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

// What the steps left behind: their return-data records, notes and figures.
struct Traces {
  std::vector<std::pair<Key, std::string>> records;
  std::vector<std::string> notes;
  std::vector<double> figures;
  std::size_t items;
  friend bool operator==(const Traces&, const Traces&) = default;
};

Traces traces() {
  Traces found;
  const std::pair<const Layout*, int> kinds[] = {
      {&fac_layout_30010_47(), 1},  {&fac_layout_30100_331(), 1}, {&fac_layout_30200_183(), 1},
      {&fac_layout_30300_133(), 1}, {&fac_layout_30400_82(), 1},  {&fac_layout_30500_261(), 1},
      {&fac_layout_30600_316(), 1}, {&fac_layout_35000_207(), 7}, {&fac_layout_35100_204(), 35}};
  for (const auto& [layout, type] : kinds) {
    walk_return_records(*layout, ClientYear::kClient, type, [&](const Key& key, Record& record) {
      found.records.emplace_back(key, std::string(reinterpret_cast<const char*>(record.bytes()), layout->length()));
      return true;
    });
  }
  read_box_notes(kMainReturnNotes, 0, 0, [&](const BoxNoteLine& line) {
    found.notes.push_back(line.text);
    return true;
  });
  const TaxData& data = tax_data();
  found.figures.assign(data.SundryFigures.by_number().begin(), data.SundryFigures.by_number().end());
  const UnrecordedAmounts& unrecorded = data.Unrecorded;
  for (const mm_buffer& amount :
       {unrecorded.StatePensionLumpSum, unrecorded.StatePensionTax, unrecorded.BenefitKind9Amount,
        unrecorded.BenefitKind9Tax, unrecorded.NonUkSchemePayments, unrecorded.OneOffSchemePayments,
        unrecorded.PatentRoyaltiesPaidNet, unrecorded.PatentRoyaltyPayments, data.ReliefsMoney}) {
    found.figures.push_back(amount.amount);
  }
  found.items = data.OtherIncomeItems.size() + data.OtherIncomeTexts1.size() + data.OtherIncomeTexts2.size() +
                data.ReliefItems1.size() + data.ReliefItems2.size() + data.ReliefRecordList.size() +
                data.ReliefRecordList2.size() + data.ReliefRecordList3.size();
  return found;
}

TEST(MainReturnStep, GivesTheSameFiguresWhenItRunsAgain) {
  ClientYear year(2010);
  year.put(32, 1, 0, {{1301, "Deposit"}});
  year.put(79, 1, 1, {{1302, 80}, {1306, 20}});
  year.put(37, 1, 0, {{1405, "C"}, {1400, 900}, {1401, 100}});
  year.put(97, 1, 0, {{8600, "Harbour Life"}, {8601, 1000}, {8602, 5}});
  year.put(97, 2, 0, {{8600, "Mutual"}, {8601, 500}, {8602, 5}});
  year.put(59, 1, 0, {{2550, "Old trade"}, {2554, 5}});
  year.put(60, 1, 1, {{2600, 300}, {2602, 2010}, {2605, 20}});
  year.put(60, 1, 2, {{2600, 200}, {2602, 2009}});
  year.put(94, 1, 0, {{8300, "Royalties"}, {8312, "Y"}});
  year.put(95, 1, 1, {{8350, 1000}, {8351, 150}});
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  const Traces first = traces();
  EXPECT_EQ(first.records.size(), 9);
  EXPECT_EQ(first.notes.size(), 3);
  EXPECT_EQ(first.items, 3);
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  EXPECT_EQ(traces(), first);
}

TEST(MainReturnStep, GivesTheSamePensionsAndReliefsWhenItRunsAgain) {
  for (const int tax_year : {2013, 2015}) {
    SCOPED_TRACE(tax_year);
    const DayNumber paid = tax_year_end(tax_year);
    ClientYear year(tax_year);
    year.put(68, 1, 0, {{5356, 5000}, {5362, 100}, {5363, 20}});
    year.put(12, 1, 0, {{504, 9}, {505, 600}, {509, 60}});
    year.put(14, 1, 0, {{602, 1000}, {603, 200}});
    year.put(30014, 1, 0, {{4710, 80}, {4721, 50}, {4722, 'N'}});
    year.put(10017, 1, 0, {{3404, date_to_int(1, 2, 1990)}});
    year.put(10025, 1, 0, {{3800, "Ann Baker"}});
    year.put(10026, 1, 1, {{3850, paid}, {3851, 100}, {3854, 1}});
    year.put(166, 1, 0, {{11100, "Inventor"}});
    year.put(167, 1, 1, {{11111, 30}});
    year.put(10019, 1, 0, {{3500, "Lifeboats"}});
    year.put(10020, 1, 1, {{3550, 100}, {3551, paid}});
    year.put(10029, 1, 1, {{4052, 500}, {4054, tax_year}});
    year.put(10046, 1, 1, {{4052, 500}, {4054, tax_year}});
    PersonalTax::Data::PreIncorporationLossesData loss;
    loss.set_Value(250);
    PersonalTax::Data::PreIncorporationLossesDA(current_client().int_ref(), tax_year).Write({loss});
    PersonalTax::Data::SocialInvestmentTaxReliefData claim;
    claim.set_ClaimTaxYear(tax_year);
    PersonalTax::Data::SocialInvestmentTaxReliefDA(current_client().int_ref(), tax_year).Write({claim});

    year.run(PrepareMainReturnData);
    year.run(PrepareForeignIncomeData);
    const Traces first = traces();
    EXPECT_EQ(first.notes.size(), 1);
    EXPECT_EQ(first.items, tax_year == 2013 ? 2 : 4);
    year.run(PrepareMainReturnData);
    year.run(PrepareForeignIncomeData);
    EXPECT_EQ(traces(), first);
  }
}

TEST(MainReturnStep, StoresPensionsWithTheirTotalsForPlanning) {
  ClientYear year(2024);
  year.put(68, 1, 0, {{5356, 9627.80}});
  year.put(14, 1, 0, {{602, 12000.60}, {603, 2400.10}});
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  expect_fields(year.practice().get_return({ClientYear::kClient, 1}, fac_layout_30200_183()),
                {{30200, "Y"}, {30201, 9627}, {30210, 9599}, {30211, 2401}, {30212, 12000}});
  expect_fields(main_return_areas().planner,
                {{42008, 9627.80}, {42009, 1}, {42012, 1}, {42014, 12000.60}, {42016, 2400.10}});
}

TEST(MainReturnStep, StoresContributionsGivingAndLoanInterest) {
  ClientYear year(2024);
  year.put(30014, 1, 0, {{4710, 2880}});
  year.put(10019, 1, 0, {{3500, "Lifeboats"}});
  year.put(10020, 1, 1, {{3550, 400}, {3551, date_to_int(1, 6, 2023)}});
  year.put(10020, 1, 2, {{3550, 100}, {3551, date_to_int(10, 4, 2024)}});
  year.put(10006, 1, 0, {{2852, "N"}, {2858, 150.20}});
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  expect_fields(year.practice().get_return({ClientYear::kClient, 1}, fac_layout_30500_261()),
                {{30500, "Y"}, {30521, 3600}, {30524, 3600}});
  expect_fields(year.practice().get_return({ClientYear::kClient, 1}, fac_layout_30600_316()),
                {{30600, "Y"}, {30603, 151}, {30610, 400}, {30620, 100}, {30623, "Y"}, {30626, 500}});
}

TEST(MainReturnStep, OfAnEmptyYearLeavesTheQuestionsOpen) {
  ClientYear year(2024);
  year.run(PrepareMainReturnData);
  year.run(PrepareForeignIncomeData);
  const Record stored = year.practice().get_return({ClientYear::kClient, 1}, fac_layout_30100_331());
  expect_fields(stored, {{30100, ""}, {30101, 0}, {30134, 0}});
}

TEST(MainReturnStep, WarnsAboutALateReturnThatShouldPayThroughTheTaxCode) {
  struct Case {
    int form_year;
    bool electronic;
    DayNumber today;
    const char* month_and_box;  // empty: no warning
  };
  const Case cases[] = {
      {2005, true, date_to_int(31, 12, 2005), "December. Box 23.1"},
      {2005, true, date_to_int(30, 12, 2005), ""},
      {2001, false, date_to_int(1, 10, 2001), "September. Box 23.2"},
      {2000, false, date_to_int(1, 10, 2000), "September. Box 22.2"},
      {2000, false, date_to_int(30, 9, 2000), ""},
      {2008, false, date_to_int(1, 10, 2008), ""},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(short_date(expected.today));
    const FixedClock clock({expected.today});
    ClientYear year(expected.form_year);
    year.put(40002, 0, 0, {{7851, "Y"}});
    prepare_hooks().is_filing_electronically = [&] { return expected.electronic; };
    year.run(PrepareMainReturnData);
    prepare_hooks() = {};
    const std::string box = expected.month_and_box;
    ASSERT_EQ(year.warnings().size(), box.empty() ? 0 : 1);
    if (!box.empty()) {
      EXPECT_EQ(year.warnings()[0], "You cannot pay tax through the tax code if the return is submitted after 30th " +
                                        box +
                                        " is not ticked, please check before sending this return to the Revenue.\n");
    }
  }
}

}  // namespace
}  // namespace quay
