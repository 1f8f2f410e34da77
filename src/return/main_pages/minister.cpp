// SA102M: the page of a minister of religion. HMRC checks its sums to the penny, so nothing on it is rounded.

#include "engine/client/year_records.h"
#include "records/fields/employment.h"
#include "records/fields/ministers.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "rules/ministers.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = ministers_page;

void fill_income(const PersonalTaxReturn& filler, const EntryGroup& boxes, const Record& totals) {
  using namespace ministers_stipend;
  const Record stipend = read_year_record(kRecord);
  boxes.text("NatureOfPost", filler.cleanupName(stipend.text(kPost), kLengthOfNames));
  boxes.amount("SalaryOrStipend", stipend.money(kStipend));
  boxes.amount("PayrolledBenefits", stipend.money(kPayrolledBenefits));
  boxes.amount("TaxTakenOffSalaryStipend", stipend.money(kTaxOnStipend));
  boxes.amount("TotalClass1NICableEarnings", stipend.money(kEarningsForNic));
  boxes.amount("FeesAndOfferings", stipend.money(kFees));
  if (filler.m_taxYear == employment_page::kYearOfPensionPayments) {
    boxes.amount("PensionContributionPaymentFromHMRC", stipend.money(kPensionPaymentFromHmrc));
  }
  boxes.amount("VicarageManseExpenses", totals.money(page::kServicesPaid));
  boxes.amount("PersonalExpensesEtcPaid", stipend.money(kPersonalExpensesPaid));
  boxes.amount("RoundSumExpensesAndRentAllowances", stipend.money(kAllowances));
  boxes.amount("TaxTakenOffRoundSumExpenses", stipend.money(kTaxOnAllowances));
  boxes.amount("OtherIncomeFromPost", stipend.sum({kDilapidations, kGiftsAndGrants, kBalancingCharges, kOtherIncome}));
  boxes.amount("TaxTakenOffOtherIncome", stipend.sum({kTaxOnGiftsAndGrants, kTaxOnOtherIncome}));
  boxes.amount("TotalIncomeAsMinisterOfReligion", totals.money(page::kEarnings));
}

void fill_benefits(const EntryGroup& boxes, const Record& totals) {
  using namespace ministers_benefits;
  const Record benefits = read_year_record(kRecord);
  boxes.amount("VicarageServicesBenefit", totals.money(page::kServicesProvided));
  boxes.amount("CarProvided", totals.money(page::kCars));
  boxes.amount("FuelForCarProvided", totals.money(page::kCarFuel));
  boxes.amount("InterestFreeLoans", benefits.money(kLoans));
  boxes.amount("ExpensesPaymentsMade", benefits.money(kExpensesReceived));
  boxes.amount("OtherBenefits", benefits.money(kOtherBenefits));
  boxes.amount("TotalBenefitsAndExpenses", totals.money(page::kBenefits));
}

void fill_expenses(const EntryGroup& boxes, const Record& totals, const Record& expenses) {
  using namespace ministers_expenses;
  boxes.amount("TravellingExpensesAndCapitalAllowances", expenses.sum({kTravel, kCapitalAllowances}));
  boxes.amount("MaintenanceAndRepairsEtc", expenses.money(kUpkeep));
  boxes.amount("RentExpenses", expenses.money(kRent));
  boxes.amount("SecretarialAssistance", expenses.money(kSecretarialHelp));
  boxes.amount("OtherExpenses", expenses.sum({kOtherExpenses, kBox1M30, kBox1M31}));
  boxes.amount("TotalExpensesPaid", totals.money(page::kExpenses));
}

// Only where the limit on services takes something off the earnings.
void fill_limit_on_services(const EntryGroup& boxes, const Record& totals, const Record& expenses) {
  using namespace ministers_expenses;
  const mm_buffer untaxed = minus(totals.money(page::kServicesAdjustment));
  if (!is_positive(untaxed)) return;
  const mm_buffer services = totals.sum({page::kServicesPaid, page::kServicesProvided});
  const mm_buffer gross = totals.money(page::kTaxedEarnings) - services;
  const mm_buffer net = gross + expenses.money(kBackPayReceivedLater) - totals.money(page::kExpenses) -
                        expenses.sum({kBackPayOfEarlierYears, kPensionContributions});
  const mm_buffer made_good = smaller(expenses.money(kServicesMadeGood), limit_on_services(net, 0));
  boxes.amount("GrossIncome", gross);
  boxes.amount("BackpayReceivedAfterYearEnd", expenses.money(kBackPayReceivedLater));
  boxes.amount("EarlierYearsBackpayReceivedInYear", expenses.money(kBackPayOfEarlierYears));
  boxes.amount("PensionSchemePayments", expenses.money(kPensionContributions));
  boxes.amount("NetIncome", not_below_zero(net));
  boxes.amount("TenPercentOfNetIncome", services - untaxed + made_good);
  boxes.amount("AmountPaidTowardServiceBenefit", made_good);
  boxes.amount("PaymentsMadeAndServiceBenefitReceived", services);
  boxes.amount("ServiceBenefitCap", untaxed);
}

}  // namespace

void FillSA102M(PersonalTaxReturn& filler) {
  const Record& totals = tax_data().MinistersRecordCopy;
  const Record expenses = read_year_record(ministers_expenses::kRecord);
  const EntryGroup boxes("SA102M");
  boxes.open();
  fill_income(filler, boxes.below("Income"), totals);
  fill_benefits(boxes.below("BenefitsAndExpensePaymentsToYou"), totals);
  boxes.amount_or_nil("IncomeBenefitsAndExpensesReceived", totals.money(page::kTaxedEarnings));
  fill_expenses(boxes.below("ExpensesPaidByYou"), totals, expenses);
  fill_limit_on_services(boxes.below("ServiceBenefitCap"), totals, expenses);
  boxes.amount("OtherIncome_ChaplaincyAndOtherIncome", totals.money(page::kOtherIncome));
  boxes.amount("OtherIncome_TaxTakenOfOtherIncome", totals.money(page::kTaxOnOtherIncome));
  boxes.amount("TaxableIncome_TaxableIncomeMinusExpenses",
               not_below_zero(totals.sum({page::kNetEarnings, page::kOtherIncome})));
  boxes.amount("TaxableIncome_TotalTaxTakenOff", totals.money(page::kTaxDeducted));
}

}  // namespace quay
