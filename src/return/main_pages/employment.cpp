// SA102: a page for each employment.

#include "records/fields/employment.h"

#include "platform/text/text.h"
#include "records/session_files.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "return/return_text.h"
#include "store/additional_information.h"
#include "store/employment.h"
#include "store/involvements.h"
#include "store/return_details.h"
#include "taxdata/employment_earnings.h"

namespace quay {
namespace {

using namespace employment_page;
using namespace PersonalTax::Data;

void fill_pay(const EntryGroup& boxes, const Record& page) {
  boxes.amount("PayFromEmployment", page.money(kPay));
  boxes.amount("TaxTakenOffPay", page.money(kTaxDeducted));
  boxes.amount("TotalClass1NICableEarnings", page.money(kEarningsForNic));
  boxes.amount("TipsAndOtherPayments", page.sum({kTips, kOtherPay}));
  boxes.amount("PensionContributionPaymentFromHMRC", page.money(kPensionPaymentFromHmrc));
}

void fill_employer(PersonalTaxReturn& filler, const EntryGroup& boxes, const BusinessData& employer) {
  constexpr std::size_t kLengthOfReference = 17;
  const std::string reference = filler.cleanupString(employer.paye_reference, kLengthOfReference);
  if (filler.m_internetReturn && trim(reference).empty()) {
    filler.refuse("The employment with " + employer.name +
                  " has no PAYE reference: give \"paye_reference\", or \"None\" for an employer who has none.");
  }
  boxes.text("EmployerPAYEReference", reference);
  boxes.text("EmployersName", filler.cleanupName(employer.name, kLengthOfNames));
}

void fill_close_company(const PersonalTaxReturn& filler, const EntryGroup& boxes, const InvolvementData& employment) {
  constexpr std::size_t kLengthOfName = 160;
  CloseCompanyDA access(filler.m_clientRef, filler.m_taxYear, employment.number);
  access.Read();
  const CloseCompanyData& company = access.get_Data();
  boxes.text("CloseCompanyName", filler.cleanupName(employment.business.name, kLengthOfName));
  boxes.text("CompanyRegistrationNo", upper_case(company.get_RegistrationNumber()));
  if (company.has_dividends()) boxes.amount_or_nil("CloseCompanyDividend", company.get_Dividends());
  if (!company.has_shares()) return;
  company.get_PercentOfShares() == 0 ? boxes.nil("PercentageShareholding")
                                     : boxes.count("PercentageShareholding", company.get_PercentOfShares());
}

void fill_directorship(const PersonalTaxReturn& filler, const EntryGroup& boxes, const InvolvementData& employment) {
  boxes.flag("CompanyDirector", employment.is_directorship());
  if (!employment.is_directorship()) return;
  if (employment.ended <= filler.m_taxYearEnd) boxes.text("DateCeasedBeingADirector", iso_date(employment.ended));
  boxes.flag("CloseCompany", employment.business.is_close_company);
  if (asks_for_close_company(employment, filler.m_taxYear)) fill_close_company(filler, boxes, employment);
}

bool is_off_payroll(const PersonalTaxReturn& filler, const InvolvementData& employment) {
  EmploymentReturnDA said(filler.m_clientRef, filler.m_taxYear, employment.number);
  said.Read();
  return said.get_Data().get_OffPayroll();
}

void fill_benefits(const EntryGroup& boxes, const Record& page) {
  boxes.amount("CompanyCarsAndVansBenefit", page.sum({kCars, kVans}));
  boxes.amount("FuelForCarsAndVans", page.money(kCarFuel));
  boxes.amount("PrivateMedicalDentalInsurance", page.money(kMedicalInsurance));
  boxes.amount("VouchersCreditCardsExcessMileageAllowance", page.sum({kVouchers, kMileageAllowance}));
  boxes.amount("GoodsEtcProvidedByEmployer", page.money(kAssets));
  boxes.amount("AccommodationProvidedByEmployer", page.money(kAccommodation));
  boxes.amount("OtherBenefits", page.sum({kLoans, kOtherBenefits}));
  boxes.amount("ExpensesPaymentsReceived", page.money(kExpensesReceived));
}

void fill_expenses(const EntryGroup& boxes, const Record& page) {
  boxes.amount("BusinessTravelAndSubsistence", page.money(kTravel));
  boxes.amount("FixedExpensesDeductions", page.money(kFixedDeductions));
  boxes.amount("ProfessionalFeesAndSubscriptions", page.money(kProfessionalFees));
  boxes.amount("OtherExpensesAndCapitalAllowances", page.money(kOtherExpenses));
}

}  // namespace

void FillSA102(PersonalTaxReturn& filler) {
  InvolvementsDA employments(filler.m_clientRef);
  employments.Read(InvolvementsDA::kEmployments, filler.m_taxYearStart, filler.m_taxYearEnd);
  for (InvolvementData employment : employments.get_Employments()) {
    employment.business.name = whole_name_of_employer(filler.m_clientRef, employment);
    Record page(employment_page::layout());
    const bool has_income =
        read_return_record(page, filler.m_clientRef.id, employment_page::kRecord, employment.number);
    if (!has_income && !is_declared_without_income(employment, filler.m_taxYear)) continue;
    const EntryGroup boxes("SA102");
    boxes.open();
    fill_employer(filler, boxes.below("Employment"), employment.business);
    fill_pay(boxes.below("Employment"), page);
    boxes.below("Employment")
        .amount("PayrolledBenefits",
                to_pounds(payrolled_benefits(filler.m_clientRef, filler.m_taxYear, employment.number), kTruncate));
    fill_directorship(filler, boxes.below("Employment"), employment);
    boxes.below("Employment").flag("OffPayrollWorking", is_off_payroll(filler, employment));
    fill_benefits(boxes.below("Benefits"), page);
    fill_expenses(boxes.below("Expenses"), page);
    EmpAdditionalInfoDA notes(filler.m_clientRef, filler.m_taxYear, employment.number);
    if (notes.Read()) filler.AddInfo(employment.business.name, one_text(notes.get_Data().get_LinesList()));
  }
}

}  // namespace quay
