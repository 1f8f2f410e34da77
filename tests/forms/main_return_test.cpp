#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "platform/text/text.h"
#include "tests/support/printed_return.h"

namespace quay {
namespace {

using testing::IsNotSubstring;
using testing::IsSubstring;

constexpr const char* kOneJob = R"("employments": [{"employer": "Harbour Tools", "pay": 20000, "tax_deducted": 3000}])";

std::string job_and(const std::string& words) {
  return std::string(kOneJob) + ", " + words;
}

// So many lines of the box for additional information.
std::string information_of(int lines) {
  std::string text;
  for (int line = 1; line <= lines; ++line) text += strprintf("L%03d", line) + std::string(90, '.') + " ";
  return R"("additional_information": {"text": ")" + text + "\"}";
}

// Pay of 20,000 less the personal allowance, through the starting and the basic rate, less 3,000 deducted.
TEST(MainReturn, TheTaxDueIsThatOfTheLaw) {
  constexpr struct {
    int year, pages;
    const char* due;
  } kYears[] = {
      {1997, 8, "740.40"},   // 16,235: 3,900 at 20%, 12,335 at 24%
      {1998, 8, "546.65"},   // 15,955: 4,100 at 20%, 11,855 at 23%
      {1999, 8, "506.15"},   // 15,805: 4,300
      {2000, 8, "407.95"},   // 15,665: 1,500 at 10%, 14,165 at 23%
      {2001, 8, "252.90"},   // 15,615: 1,520 at 10%, 14,095 at 22%
      {2002, 10, "176.70"},  // 15,465: 1,880
      {2003, 10, "154.30"},  // 15,385: 1,920
      {2004, 10, "149.50"},  // 15,385: 1,960
      {2005, 10, "113.70"},  // 15,255: 2,020
      {2006, 10, "72.30"},   // 15,105: 2,090
      {2007, 10, "34.30"},   // 14,965: 2,150
  };
  for (const auto& [year, pages, due] : kYears) {
    const PrintedReturn printed(year, kOneJob);
    EXPECT_EQ(printed.box(kMainReturn, "18.3"), due) << year << printed.answer.messages;
    EXPECT_EQ(printed.count(kMainReturn), pages) << year;
  }
}

TEST(MainReturn, TheFrontNamesTheTaxpayer) {
  const PrintedReturn printed(2003, kOneJob, R"("date_of_death": "2003-04-05",
      "address": {"line_1": "1 Rue Haute", "town": "Lille", "postcode": "59000", "country": "France"})");
  EXPECT_EQ(printed.filled(kMainReturn, 1),
            "Name and address=Mr John Alan Smith\n1 Rue Haute\nLille\nFrance\n59000 Tax reference (UTR)=1123456789 "
            "National Insurance number=AB123456C");
  for (const char* text : {"J A Smith (1123456789)", "TAXPAYER DECEASED (Died 5/4/03)", "Not an HMRC form."})
    EXPECT_PRED_FORMAT2(IsSubstring, text, printed.answer.printed);
  EXPECT_PRED_FORMAT2(IsNotSubstring, "invalid UTR", printed.answer.messages);
}

TEST(MainReturn, AWrongTaxReferenceGetsAWarningAndNoBarcode) {
  const PrintedReturn printed(2003, kOneJob, R"("utr": "2123456789")");
  EXPECT_TRUE(printed.pages.at(0).content.barcode.empty());
  EXPECT_PRED_FORMAT2(IsSubstring, "The client has an invalid UTR, please check.", printed.answer.messages);
}

TEST(MainReturn, NoIsTickedOnlyUntil2002) {
  const std::string ticked = "1=X Was the taxpayer an employee, a director or an office holder?=X";
  EXPECT_EQ(PrintedReturn(2003, kOneJob).filled(kMainReturn, 2), ticked + " 9.1=X");
  const std::string earlier = PrintedReturn(2002, kOneJob).filled(kMainReturn, 2);
  EXPECT_TRUE(earlier.starts_with(ticked));
  EXPECT_EQ(std::ranges::count(earlier, '='), 3 + 12);
}

TEST(MainReturn, Question6_1IsOfOffshoreFundsTrustsAndTransfers) {
  const std::pair<const char*, const char*> kAnswers[] = {
      {R"("offshore_gains_and_benefits": {"source": "Jersey trust", "amount": 9000})", "X"},
      {R"("foreign_entity_income": {"entity": "Isle Ltd", "country": "Jersey", "gross": 5000})", "X"},
      {R"("foreign_pages": {"income_omitted": 500})", "X"},
      {R"("foreign_pensions": {"payer": "A", "country": "France", "gross": 5000})", ""}};
  for (const auto& [words, answer] : kAnswers) EXPECT_EQ(PrintedReturn(2001, words).box(kMainReturn, "6.1"), answer);
}

TEST(MainReturn, IncomeAndReliefsStandInTheBoxesOfTheirYear) {
  const std::string words = job_and(R"("uk_interest": [{"payer": "N", "gross": 500}],
      "uk_dividends": [{"amount": 900, "tax_credit": 100}], "gift_aid": [{"charity": "C", "amount": 780}],
      "pensions": [{"payer": "North", "gross": 1000, "tax_deducted": 220}, {"payer": "South", "gross": 50.5}])");
  const PrintedReturn early(2001, words);
  EXPECT_EQ(early.filled(kMainReturn, 3), "10.0=X 10.1=500.00 10.15=900.00 10.16=100.00 10.17=1,000.00");
  EXPECT_EQ(early.box(kMainReturn, "15.6"), "780.00");
  EXPECT_EQ(early.box(kMainReturn, "11.14"), "(no such box)");

  const PrintedReturn late(2004, words);
  EXPECT_EQ(late.filled(kMainReturn, 4),
            "11.0=X 11.10=830.00 11.11=220.00 11.12=1,050.00 11.14=North £1000.00\nSouth £50.50");
  EXPECT_EQ(late.filled(kMainReturn, 5), "15A.0=X 15A.1=780.00 15A.5=780.00");
}

TEST(MainReturn, ADeficiencyWithoutAGainHasItsBox) {
  const std::string words = job_and(R"("life_policy_deficiencies": {"company": "A", "amount": 5000})");
  for (const auto& [year, box] : {std::pair{1997, "12.9"}, {2000, "12.12"}, {2001, "12.9"}, {2007, "12.9"}}) {
    const PrintedReturn printed(year, words);
    EXPECT_EQ(printed.box(kMainReturn, box), "5,000.00") << year;
    EXPECT_EQ(printed.box(kMainReturn, "12.0"), "X") << year;
  }
}

TEST(MainReturn, PayersThatDoNotFitGoOnInTheAdditionalInformation) {
  std::string payers;
  for (const char name : std::string("ABCDE")) payers += strprintf(R"(,{"payer": "%c", "gross": 10})", name);
  const PrintedReturn printed(2003, R"("pensions": [)" + payers.substr(1) + "]");
  EXPECT_EQ(printed.box(kMainReturn, "11.14"), "A £10.00\nB £10.00\nC £10.00\nContinued in additional info.");
  EXPECT_EQ(printed.box(kMainReturn, "23.5"), "NOTES FOR BOX 11.14\nD £10.00\nE £10.00");
}

TEST(MainReturn, AllowancesAreClaimed) {
  const std::string wife =
      R"("marriage": {"spouse_forenames": "Mary", "spouse_surname": "Smith", "spouse_sex": "female",
      "spouse_date_of_birth": "1930-01-02", "date": "1980-06-01"})";
  EXPECT_EQ(PrintedReturn(2000, kOneJob, wife).filled(kMainReturn, 6), "16.0=X 16.5=Mary Smith 16.7=02/01/1930");
  EXPECT_EQ(PrintedReturn(2004, kOneJob, wife).filled(kMainReturn, 6), "16.0=X 16.4=02/01/1930 16.5=Mary Smith");
  const std::string husband = replace_all(replace_all(wife, "Mary", "Tom"), "female", "male") + R"(, "sex": "female")";
  EXPECT_EQ(PrintedReturn(2004, kOneJob, husband).filled(kMainReturn, 6), "");
  EXPECT_EQ(PrintedReturn(2004, kOneJob, replace_all(wife, "1930", "1950")).filled(kMainReturn, 6), "");
  EXPECT_EQ(
      PrintedReturn(2003, job_and(R"("childrens_tax_credit": {"child_born": "1995-02-03"})")).filled(kMainReturn, 6),
      "16.0=X 16.14=03/02/1995 16.15=X");
  EXPECT_EQ(
      PrintedReturn(2000, job_and(R"("additional_personal_allowance": {"child": "Tom"})")).box(kMainReturn, "16.16"),
      "Tom");
}

// In 2003 the couple's allowance of 5,465 is larger than the credit of 5,290, and in 2002 that of 5,365 than 5,200.
TEST(MainReturn, AChildrensTaxCreditThatIsIgnoredHasNoBox) {
  const char* couple = R"("date_of_birth": "1934-03-14", "marriage": {"spouse_surname": "B", "date": "1980-06-01"})";
  for (const int year : {2002, 2003}) {
    const PrintedReturn printed(
        year, job_and(R"("childrens_tax_credit": {"child_born": "1995-02-03", "unused_by_partner": 100})"), couple);
    EXPECT_PRED_FORMAT2(IsSubstring, "CTC has been ignored", printed.answer.messages);
    EXPECT_EQ(printed.box(kMainReturn, "16.5"), "B");
    for (const char* box : {"16.14", "16.15", "16.29", "16.33"}) EXPECT_EQ(printed.box(kMainReturn, box), "") << box;
  }
}

// The tax of 2002 is 3,176.70.
std::string paid(const char* tax) {
  return replace_all(kOneJob, "3000", tax);
}

TEST(MainReturn, OnlyAResidentRepaysAStudentLoanWithTheTax) {
  const std::string loan = job_and(R"("student_loan": "plan_1")");
  EXPECT_EQ(PrintedReturn(2007, loan).box(kMainReturn, "17.0"), "X");
  EXPECT_EQ(PrintedReturn(2007, loan + R"(, "residence": {"uk_resident": false})").box(kMainReturn, "17.0"), "");
}

TEST(MainReturn, ARepaymentThatIsNotClaimedIsWarnedOfOnce) {
  PrintedReturn printed(2002, paid("3201.70"));
  const std::string warning = "There is a repayment of £25.00 in box 18.3, but Q19 has not been filled in.";
  EXPECT_EQ(printed.box(kMainReturn, "18.3"), "-25.00");
  EXPECT_EQ(printed.box(kMainReturn, "Is tax that was overpaid to be repaid?"), "X");
  EXPECT_EQ(printed.box(kMainReturn, "19.0"), "");
  EXPECT_PRED_FORMAT2(IsSubstring, warning, printed.answer.messages);
  EXPECT_PRED_FORMAT2(IsNotSubstring, "Q19", PrintedReturn(2002, paid("3186.70")).answer.messages);
}

TEST(MainReturn, ARepaymentGoesWhereTheClientSays) {
  const std::string account =
      R"("repayment_account": {"bank": "Northern", "sort_code": "112233", "number": "1234", "holder": "J Smith",
                               "roll_number": "B7"})";
  const std::string nominee = R"("repayment": {"to": "nominee", "nominee": "Ann Lee", "line_1": "1 Row"})";
  EXPECT_PRED_FORMAT2(IsSubstring, "19.0=X 19.1=X 19.3=Northern 19.6=J Smith 19.4=112233 19.5=00001234 19.7=B7",
                      PrintedReturn(2002, job_and(account)).filled(kMainReturn, 7));
  EXPECT_PRED_FORMAT2(IsSubstring, "19.0=X 19B.0=X 19B.9=X 19B.12=Ann Lee 19B.13=1 Row",
                      PrintedReturn(2005, job_and(nominee)).filled(kMainReturn, 8));
}

TEST(MainReturn, WhoOwesTaxHasNoRefundToGiveAway) {
  const PrintedReturn printed(2004, job_and(R"("refund_to_charity": {"up_to": 100})"));
  EXPECT_EQ(printed.box(kMainReturn, "19A.2"), "0.00");
  EXPECT_PRED_FORMAT2(IsSubstring, "exceeds actual refund", printed.answer.messages);
}

TEST(MainReturn, ACharityNoLongerGetsARefundOfAnyYear) {
  for (const int year : {2004, 2007}) {
    EXPECT_PRED_FORMAT2(IsSubstring, "HMRC pays no refund of any year to a charity",
                        PrintedReturn(year, job_and(R"("refund_to_charity": {})")).answer.messages);
  }
}

TEST(MainReturn, AdditionalInformationRunsOnAndIsNeverLost) {
  const struct {
    int year, lines;
    const char *box, *ends_with;
  } kCases[] = {{2001, 13, "23.6", "See attached sheet M01A"},
                {2003, 37, "23.5", "Continued on page 10"},
                {2003, 70, "23.5", "See attached sheet M01A"},
                {2006, 24, "23.9", "....."},
                {2006, 25, "23.9", "See attached sheet M01A"}};
  for (const auto& [year, lines, box, ends_with] : kCases) {
    const PrintedReturn printed(year, job_and(information_of(lines)));
    const std::string& text = printed.answer.printed;
    EXPECT_TRUE(printed.box(kMainReturn, box).ends_with(ends_with)) << year << " " << lines;
    for (int line = 1; line <= lines; ++line) {
      const std::string mark = strprintf("L%03d", line);
      EXPECT_TRUE(text.find(mark) != text.npos && text.find(mark) == text.rfind(mark)) << year << " " << mark;
    }
  }
}

TEST(MainReturn, SchemesBeyondThreeAndASignatoryOfEarlyYearsAreNotes) {
  std::string schemes;
  for (int i = 1; i <= 4; ++i) schemes += strprintf(R"(,{"reference": "R%d", "year_of_advantage": 200%d})", i, i);
  const PrintedReturn late(2005, job_and(R"("avoidance_schemes": [)" + schemes.substr(1) + "]"));
  EXPECT_EQ(late.box(kMainReturn, "23.5"), "R1\nR2\nR3");
  EXPECT_EQ(late.box(kMainReturn, "23.7"), "NOTES FOR BOX 23.5\nTax Avoidance Schemes\nR4 2004");

  const PrintedReturn early(2001,
                            job_and(R"("signatory": {"name": "Ann Lee", "capacity": "Executor", "town": "Bath"})"));
  EXPECT_EQ(early.box(kMainReturn, "24.2"), "Executor");
  EXPECT_EQ(early.box(kMainReturn, "23.6"),
            "NOTES FOR BOX 24.2\nName of person you are signing for:\nJohn Alan Smith\nName and Address of "
            "signatory:\nAnn Lee\nBath.");
}

TEST(MainReturn, ADividendWithoutAVoucherHasItsCredit) {
  const char* dividend = R"("uk_dividends": {"amount": 900})";
  EXPECT_EQ(PrintedReturn(1999, dividend).box(kMainReturn, "10.16"), "225.00");
  const PrintedReturn printed(2007, dividend);
  EXPECT_EQ(printed.box(kMainReturn, "10.16"), "100.00");
  EXPECT_EQ(printed.box(kMainReturn, "10.17"), "1,000.00");
}

// HMRC works the tax out from the boxes, so what changes it must stand in one.
TEST(MainReturn, WhatChangesTheTaxStandsInABox) {
  const PrintedReturn other(2004,
                            R"("other_income": {"source": "A", "amount": 5000, "expenses": 400, "tax_deducted": 100})");
  EXPECT_EQ(other.filled(kMainReturn, 4), "13.0=X 13.1=4,500.00 13.2=100.00 13.3=4,600.00");
  EXPECT_EQ(other.box(kMainReturn, "23.5"), "NOTES FOR BOX 13.3\nIncome of £5000.00, less expenses of £400.00");
  EXPECT_EQ(PrintedReturn(
                2003, R"("childrens_tax_credit": {"child_born": "1995-02-03", "half": true, "unused_by_partner": 500})")
                .filled(kMainReturn, 6),
            "16.0=X 16.14=03/02/1995 16.15=X 16.24=X 16.29=X 16.33=500.00");
  EXPECT_EQ(
      PrintedReturn(2000, R"("additional_personal_allowance": {"child": "Tom", "share": 25})").filled(kMainReturn, 6),
      "16.0=X 16.16=Tom 16.21=25");
}

TEST(MainReturn, ReliefOnBonusSecuritiesHasABoxBeforeItHasANumber) {
  EXPECT_EQ(PrintedReturn(2000, job_and(R"("bonus_securities_relief": 100)"))
                .box(kMainReturn, "Relief on the redemption of bonus shares or securities"),
            "100.00");
}

TEST(MainReturn, ContributionsBroughtBackHaveTheirBoxAndStayWithinTheLimit) {
  const std::string paid = R"("personal_pensions": {"paid": 780, "brought_back": 390},
      "retirement_annuities": {"paid": 900, "brought_back": 200})";
  EXPECT_EQ(PrintedReturn(2004, job_and(paid)).filled(kMainReturn, 5),
            "14.0=X 14.1=1,100.00 14.4=200.00 14.5=1,100.00 14.6=1,500.00 14.8=500.00 14.9=1,500.00");
  EXPECT_EQ(
      PrintedReturn(2004, job_and(paid + R"(, "contribution_limits": {"pensions": 1200})")).box(kMainReturn, "14.9"),
      "1,200.00");
}

TEST(MainReturn, In2007ContributionsAreWithoutWhatIsCarriedBack) {
  EXPECT_EQ(PrintedReturn(2007, job_and(R"("personal_pensions": {"paid": 1560, "used_in_year_before": 780},
      "retirement_annuities": {"paid": 900, "used_in_year_before": 100})"))
                .filled(kMainReturn, 5),
            "14.0=X 14.1=1,000.00 14.2=800.00");
}

TEST(MainReturn, ASurplusAllowanceIsClaimedOnlyWhereTheComputationGivesIt) {
  const std::string surplus = job_and(R"("surplus_couples_allowance_received": 500)");
  const std::string marriage = R"("marriage": {"spouse_surname": "B", "date": "1980-06-01"})";
  const PrintedReturn entitled(2000, surplus, marriage);
  EXPECT_EQ(entitled.filled(kMainReturn, 6), "16.0=X 16.5=B 16.26=X 16.28=500.00");
  EXPECT_EQ(entitled.box(kMainReturn, "18.3"), "160.95");  // 407.95 less a tenth of 1,970 and 500
  EXPECT_PRED_FORMAT2(IsNotSubstring, "left out", entitled.answer.messages);

  const PrintedReturn too_young(2004, surplus, marriage);
  EXPECT_EQ(too_young.filled(kMainReturn, 6), "");
  EXPECT_PRED_FORMAT2(IsSubstring, "A surplus allowance is left out", too_young.answer.messages);
  EXPECT_EQ(
      PrintedReturn(2004, surplus + R"(, "surplus_blind_allowance_received": 300)", marriage).filled(kMainReturn, 6),
      "16.0=X 16.15=X 16.16=300.00");
}

TEST(MainReturn, ThePracticeIsContactAndNominee) {
  PrintedReturn printed(2004, job_and(R"("repayment": {"to": "agent"})"));
  EXPECT_PRED_FORMAT2(IsSubstring, "Agent name is required", printed.answer.messages);
  std::ofstream(printed.program.folder() / "practice" / "TT.INI", std::ios::app)
      << "\n[Agent]\nName=Pike & Co\nAddress1=1 Quay Street\nPostcode=BS1 1AA\nPhone=0117 1\n";
  printed.print_again();
  EXPECT_PRED_FORMAT2(
      IsSubstring,
      "19B.9=X 19B.10=X 19B.11=SMITH01 19B.12=Pike & Co 19B.13=1 Quay Street Postcode=BS1 1AA 22.2=0117 1 "
      "The agent's name and address=Pike & Co\n1 Quay Street. Postcode=BS1 1AA",
      printed.filled(kMainReturn, 8));
}

}  // namespace
}  // namespace quay
