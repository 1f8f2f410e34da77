#include <gtest/gtest.h>

#include <functional>
#include <optional>

#include "platform/screen/screen.h"
#include "return/return_text.h"
#include "return/tax_return.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using PersonalTax::PersonalTaxReturn;

PersonalTaxReturn filler_of(int year, bool internet) {
  PersonalTaxReturn filler;
  filler.m_taxYear = year;
  filler.m_internetReturn = internet;
  return filler;
}

TEST(ReturnText, KeepsWhatItsReturnMayHold) {
  const std::string text = "Zoë é [b]:\t£5;\x01\n";
  EXPECT_EQ(filler_of(2010, true).cleanupString(text), "Zoe é (b)- GBP5,\n");
  EXPECT_EQ(filler_of(2009, true).cleanupString(text, 9), "Zoe é (b)");
  EXPECT_EQ(filler_of(2025, true).cleanupName(text, 5), "Zoe e");
  EXPECT_EQ(filler_of(2025, true).cleanupName("5½ Rue À", 99), "5 1/2 Rue A");
  EXPECT_EQ(filler_of(2025, false).cleanupString(text, 3), "Zoë é [b]:\t£5;\n");
  EXPECT_EQ(document_text("Nguyễn & Łuczak…\n(2½%+VAT), 50%? “Œuvre”"),
            "Nguyen & Luczak... (2 1/2 per cent plus VAT), 50 per cent (query) 'OEuvre'");
  EXPECT_EQ(document_text("~5⅔"), "about 5 2/3");
  EXPECT_EQ(letters_left_out("Zoë Анна-Мария Müller © π%"), "Анна Мария π");
  EXPECT_EQ(plain_amount(2500000) + ' ' + plain_amount(12345.6) + ' ' + plain_amount(0), "2,500,000 12,345.60 0");
}

TEST(ReturnText, NotesStandUnderTheirTitles) {
  for (const bool internet : {true, false}) {
    PersonalTaxReturn filler = filler_of(2025, internet);
    filler.AddInfo("Nothing", "");
    filler.AddInfo("Pay", "One");
    filler.AddInfo("", "Two");
    EXPECT_EQ(filler.m_additionalInfo,
              "Additional Information for Pay\n" + std::string(internet ? 1 : 30, '-') + "\nOne\n\nTwo");
  }
}

struct FilingCase {
  const char* says;
  int year, other_year;
  bool asks;
  int action;
  std::function<void(PersonalTaxReturn&, double)> test;  // acts on 1, and not on 0
};

void make_non_resident() {
  tax_data().Residence.set_UkResident(false);
  tax_data().NicFigures[NicFigure::kLimitPass] = 1;
}

const FilingCase kFilingCases[] = {
    {"FPS21", 2013, 2012, false, 0,
     [](auto& f, double x) { f.TestPartnershipLossEarlierYearsOffsetExclusion(5, 5, x); }},
    {"FPS23", 2025, 2012, false, 0,
     [](auto& f, double x) { f.TestPartnershipLossEarlierYearsOffsetExclusion(x, 5, 5); }},
    {"within a Partnership", 2025, -1, false, 0,
     [](auto& f, double x) { f.TestUKlandPropertyLossBfwdExceedsOtherIncomeIncExclusion(90 + x, -100, 20, 10); }},
    {"ID 56", 2024, 2025, true, 9,
     [](auto& f, double x) {
       f.TestSpecial56({100, 0, 500, -300, 200, x});
     }},
    {"ID 57", 2024, 2023, true, 10,
     [](auto& f, double x) {
       f.TestSpecial57({0, 100, 500, -400, x, 0});
     }},
    {"ID 59", 2024, 2025, true, 11, [](auto& f, double x) { f.TestSpecial59(x); }},
    {"ID 129", 2022, 2023, true, 0,
     [](auto& f, double x) {
       f.m_shortPartnershipLossFlags = {{1, {true, true}}, {2, {false, x > 0}}};
       f.TestExclusion129();
     }},
    {"Rental Income", 2012, 2013, false, 0,
     [](auto& f, double x) {
       tax_data().PropertyRecordCopy2.set_money(34120, 100 + x);
       tax_data().PropertyRecordCopy3.set_money(34115, 100);
       f.TestTaxExceedsPropertyIncExclusion();
     }},
    {"ID 26", 2010, 2009, false, 0, [](auto& f, double x) { f.TestSpecial26(5, 101 + x, 1000); }},
    {"TRU18", 2011, 2012, false, 0, [](auto& f, double x) { f.TestEstateIncomeDividendExclusion(x); }},
    {"TRU10", 2012, 2013, false, 0,
     [](auto& f, double x) {
       make_non_resident();
       f.TestTaxDueOnTrustIncNonResExclusion(x);
     }},
    {"TRU12", 2013, 2014, false, 0,
     [](auto& f, double x) {
       make_non_resident();
       tax_data().IncomeChargeableOnSettlorsTotals.set_DividendTrustNetAmount(x);
       f.TestNonResidentTaxExcludedIncomeTRU12Exclusion();
     }},
    {"ID 64", 2017, 2018, true, 0,
     [](auto& f, double x) {
       tax_data().CapitalGainsSummaryCopy.set_money(65051, 500);
       tax_data().CapitalGainsSummaryCopy.set_money(65102, 600);
       tax_data().CapitalGainsSummaryCopy.set_money(65014, 100 + x);
       f.TestCGTCapitalLossOffsetAgainstOtherIncomeExclusion();
     }},
};

std::optional<int> action_of(const FilingCase& filing, int year, bool internet, double figure) {
  PersonalTaxReturn filler = filler_of(year, internet);
  std::optional<int> action;
  tax_data().Reset();
  try {
    filing.test(filler, figure);
  } catch (const PersonalTax::ReturnAbortedException& aborted) {
    action = aborted.action();
  }
  tax_data().Reset();
  return action;
}

TEST(FilingTests, ActOnlineInTheirYearsAndCasesOnly) {
  for (const FilingCase& filing : kFilingCases) {
    SCOPED_TRACE(filing.says);
    RecordingScreen screen;
    EXPECT_EQ(action_of(filing, filing.year, false, 1), std::nullopt);
    EXPECT_EQ(action_of(filing, filing.other_year, true, 1), std::nullopt);
    EXPECT_EQ(action_of(filing, filing.year, true, 0), std::nullopt);
    EXPECT_EQ(action_of(filing, filing.year, true, 1), filing.action);
    const std::vector<std::string>& shown = filing.asks ? screen.questions : screen.messages;
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_NE(shown[0].find(filing.says), std::string::npos);

    screen.answers = {'Y'};
    EXPECT_EQ(action_of(filing, filing.year, true, 1).has_value(), !filing.asks);
  }
}

}  // namespace
}  // namespace quay
