#include <map>

#include "engine/client/current_client.h"
#include "forms/core/information.h"
#include "forms/main_return/pages.h"
#include "platform/text/text.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/pensions.h"
#include "store/hmrc_pensions.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay::forms::main_return {
namespace {

using namespace main_return_page;

enum IncomeBox { kOtherSavingsNetBox = 13, kOtherSavingsTaxBox = 14, kLumpSumTax = 15, kLumpSum = 16, kPayers = 0 };

constexpr int kOtherGrossBox = 3;

constexpr std::string_view kWithTax = "After tax|Tax|Before tax";

constexpr BoxRow kSavings[] = {
    grid("Question 10: UK savings and investments", "No|Yes"),
    {kNo, "2003:-", "Was there any such income?", kTick},
    {kYes, "10.0", kBeside, kTick},

    grid("Interest", kWithTax),
    {2, "10.1", "From banks and building societies, without tax taken off", kUntaxedInterest, 2},
    {3, "10.2", "From banks and building societies, with tax taken off", kTaxedInterestNet},
    {4, "10.3", kBeside, kTaxedInterestTax},
    {5, "10.4", kBeside, kTaxedInterestGross},
    {6, "10.5", "From unit trusts and investment companies", kUnitTrustInterestNet},
    {7, "10.6", kBeside, kUnitTrustInterestTax},
    {8, "10.7", kBeside, kUnitTrustInterestGross},
    {9, "10.8", "National Savings, without tax taken off", kUntaxedNationalSavings, 2},
    {10, "10.9", "National Savings bonds, with tax taken off", kNationalSavingsNet},
    {11, "10.10", kBeside, kNationalSavingsTax},
    {12, "10.11", kBeside, kNationalSavingsGross},
    {kOtherSavingsNetBox, "10.12", "Other income from savings", kOtherSavingsNet},
    {kOtherSavingsTaxBox, "10.13", kBeside, kOtherSavingsTax},
    {15, "10.14", kBeside, kOtherSavingsGross},

    grid("Dividends", "Dividend|Credit or notional tax|Together"),
    {16, "10.15", "From UK companies", kCompanyDividends},
    {17, "10.16", kBeside, kCompanyDividendsCredit},
    {18, "10.17", kBeside, kCompanyDividendsGross},
    {19, "10.18", "From unit trusts and investment companies", kUnitTrustDividends},
    {20, "10.19", kBeside, kUnitTrustDividendsCredit},
    {21, "10.20", kBeside, kUnitTrustDividendsGross},
    {22, "10.21", "Scrip dividends", kStockDividends},
    {23, "10.22", kBeside, kStockDividendsTax},
    {24, "10.23", kBeside, kStockDividendsGross},
    {25, "10.24 2000:-", "Foreign income dividends from UK companies", kForeignIncomeDividends},
    {26, "10.25 2000:-", kBeside, kForeignIncomeDividendsTax},
    {27, "10.26 2000:-", kBeside, kForeignIncomeDividendsGross},
    {28, "10.27 2000:-", "Foreign income dividends from unit trusts", kUnitTrustForeignIncomeDividends},
    {29, "10.28 2000:-", kBeside, kUnitTrustForeignIncomeDividendsTax},
    {30, "10.29 2000:-", kBeside, kUnitTrustForeignIncomeDividendsGross},
    {31, "10.30 2000:10.24", "Non-qualifying distributions, and loans written off", kNonQualifyingDistributions},
    {32, "10.31 2000:10.25", kBeside, kNonQualifyingDistributionsTax},
    {33, "10.32 2000:10.26", kBeside, kNonQualifyingDistributionsGross},
};

constexpr BoxRow kPensions[] = {
    grid("Question 11: UK pensions and state benefits", "No|Yes"),
    {kNo, "2003:-", "Was there a taxable pension or benefit?", kTick},
    {kYes, "11.0", kBeside, kTick},

    grid("", kWithTax),
    {2, "11.1", "State Pension", kStatePension, 2},
    {kLumpSumTax, "- 2007:11.1A", "State Pension lump sum", kMoney, 1},
    {kLumpSum, "- 2007:11.1B", kBeside, kMoney},
    {3, "11.2", "Widow's or bereavement pension", kBereavementAllowance, 2},
    {4, "11.3", "Widowed parent's allowance", kWidowedParentsAllowance, 2},
    {5, "11.4", "Industrial death benefit pension", kIndustrialDeathBenefit, 2},
    {6, "11.5", "Jobseeker's allowance", kJobseekersAllowance, 2},
    {7, "11.6", "Carer's allowance", kCarersAllowance, 2},
    {8, "11.7", "Statutory pay paid by the state", kStatutoryPay, 2},
    {10, "11.8", "Taxable incapacity benefit", kIncapacityBenefitTax, 1},
    {9, "11.9", kBeside, kIncapacityBenefit},
    {11, "11.10", "Other pensions and annuities", kOtherPensionsNet},
    {13, "11.11", kBeside, kOtherPensionsTax},
    {12, "11.12", kBeside, kOtherPensionsGross},
    {14, "11.13", "Deduction from these", kOtherPensionsDeduction, 2},
};

constexpr BoxRow kPensionPayers[] = {
    {kPayers, "- 2002:11.14", "Who paid the other pensions, if several did", sized(kText, 4, 50)},
};

constexpr BoxRow kPolicyGains[] = {
    grid("Question 12: life policies and the like", "No|Yes"),
    {kNo, "2003:-", "Was there any of the following?", kTick},
    {kYes, "12.0", kBeside, kTick},

    grid("", "Received|Exempt|Taxable"),
    {2, "12.1 2001:-", "Maintenance or alimony", kMaintenanceReceived},
    {3, "12.2 2001:-", kBeside, kMaintenanceExempt},
    {4, "12.3 2001:-", kBeside, kMaintenanceTaxable},

    grid("", "Years|Tax|Gain"),
    {5, "12.4 2001:12.1", "Gains without tax treated as paid", if_positive(kUntaxedPolicyYears)},
    {6, "12.5 2001:12.2", kBeside, kUntaxedPolicyGains, 2},
    {7, "12.6 2001:12.3", "Gains with tax treated as paid", if_positive(kTaxedPolicyYears)},
    {8, "12.7 2001:12.4", kBeside, kTaxedPolicyNotionalTax},
    {9, "12.8 2001:12.5", kBeside, kTaxedPolicyGains},
    {15, "- 2000:12.9 2001:12.6", "Gains on policies in void ISAs", if_positive(kVoidIsaPolicyYears)},
    {16, "- 2000:12.10 2001:12.7", kBeside, kVoidIsaPolicyTax},
    {17, "- 2000:12.11 2001:12.8", kBeside, kVoidIsaPolicyGains},
    {10, "12.9 2000:12.12 2001:12.9", "Deficiency relief", kDeficiencyRelief, 2},

    grid("", kWithTax),
    {11, "12.10 2000:12.13 2001:12.10", "Surplus pension contributions repaid", kPensionRefundsNet},
    {12, "12.11 2000:12.14 2001:12.11", kBeside, kPensionRefundsTax},
    {13, "12.12 2000:12.15 2001:12.12", kBeside, kPensionRefundsGross},
};

constexpr BoxRow kOtherIncome[] = {
    grid("Question 13: other income", "No|Yes"),
    {kNo, "2003:-", "Was there any other taxable income?", kTick},
    {kYes, "13.0", kBeside, kTick},
    {8, "- 2003:13.1A", "It is after the enhanced capital allowances claimed", kBox13_1A, 1},

    grid("", kWithTax),
    {2, "13.1", "Other income", kOtherIncomeNet},
    {4, "13.2", kBeside, kOtherIncomeTax},
    {kOtherGrossBox, "13.3", kBeside, kOtherIncomeGross},

    grid("", "Brought forward|Used|Carried forward"),
    {5, "13.4", "Losses", kOtherLossesBroughtForward},
    {6, "13.5", kBeside, kOtherLossesUsed},
    {7, "13.6", kBeside, kOtherLossesCarriedForward},
};

void fill_savings(Boxes& boxes, const Record& figures) {
  fill_question(boxes, figures, kHasSavingsIncome);
  if (IsMegaSet(figures.money(kOtherSavingsGross))) return;
  boxes.clear(kOtherSavingsNetBox);
  boxes.clear(kOtherSavingsTaxBox);
}

// These forms have no box for its expenses, so they ask for what is left after them.
void fill_other_income(Boxes& boxes, Record figures) {
  const mm_buffer received = figures.money(kOtherIncomeGross);
  const mm_buffer expenses = smaller(data_figure(Datum::kExpensesOfOtherIncome), received);
  if (is_positive(expenses)) {
    figures.add(kOtherIncomeGross, minus(expenses));
    figures.add(kOtherIncomeNet, minus(expenses));
    figures.set_money(kOtherLossesUsed, smaller(figures.money(kOtherLossesUsed), received - expenses));
    write_printed_note({kNotes}, boxes, kOtherGrossBox,
                       strprintf("Income of £%.2f, less expenses of £%.2f", received.amount, expenses.amount));
  }
  fill_question(boxes, figures, kHasOtherIncome);
}

// A pension names its payer itself, or hangs under one.
std::vector<std::string> pension_payers() {
  PersonalTax::Data::OtherPensionsDA access(current_client().int_ref(), current_client().tax_year);
  access.Read();
  std::map<std::string, mm_buffer> paid_by;
  for (const Record& pension : read_year_records(other_pension::kRecord)) {
    if (pension.yes(other_pension::kIsDeduction)) continue;
    std::string name = pension.text(other_pension::kPayersName);
    for (const auto& payer : access.get_Payers()) {
      if (payer.get_RecordNumber() == pension.integer(other_pension::kPayer)) name = payer.get_PensionPayerName();
    }
    paid_by[name] += pension.money(other_pension::kGross);
  }
  std::vector<std::string> lines;
  for (const auto& [name, paid] : paid_by) lines.push_back(name + strprintf(" £%.2f", paid.amount));
  return lines;
}

void fill_pension_payers(Boxes& boxes) {
  const std::vector<std::string> lines = pension_payers();
  if (lines.size() < 2 || boxes.try_lines(kPayers, lines)) return;

  auto line = lines.begin();
  for (; std::ssize(wrapped({*line}, boxes.width(kPayers))) < boxes.room(kPayers); ++line) boxes.text(kPayers, *line);
  boxes.text(kPayers, "Continued in additional info.");
  for (; line != lines.end(); ++line) write_printed_note({kNotes}, boxes, kPayers, *line);
}

}  // namespace

constexpr Rows kSavingsRows = kSavings, kPensionsRows = kPensions, kPensionPayersRows = kPensionPayers,
               kPolicyGainsRows = kPolicyGains, kOtherIncomeRows = kOtherIncome;

void fill_question(Boxes& boxes, const Record& figures, AnswerField answer) {
  boxes.answer(kNo, kYes, figures.yes(answer));
  boxes.copy(figures);
}

void fill_income(Form& form, const Record& figures) {
  fill_savings(form[ReturnPage::SavingsQuestion10], figures);

  Boxes& pensions = form[ReturnPage::PensionsQuestion11];
  fill_question(pensions, figures, kHasPensionsOrBenefits);
  pensions.money(kLumpSumTax, tax_data().Unrecorded.StatePensionTax);
  pensions.money(kLumpSum, tax_data().Unrecorded.StatePensionLumpSum);
  fill_pension_payers(form[ReturnPage::PensionsBox11_14]);

  fill_question(form[ReturnPage::OtherIncomeQuestion12], figures, kHasPolicyGainsOrRefunds);
  fill_other_income(form[ReturnPage::OtherIncomeQuestion13], figures);
}

}  // namespace quay::forms::main_return
