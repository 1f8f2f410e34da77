// SA100, the main return.

#include "records/fields/main_return.h"

#include <algorithm>
#include <cctype>
#include <ranges>

#include "engine/client/after_death.h"
#include "engine/client/agent.h"
#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/fields/allowances.h"
#include "records/fields/calculation_details.h"
#include "records/fields/return_details.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "return/main_pages/transfers.h"
#include "return/return_text.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "store/additional_information.h"
#include "store/people.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "trading/sole_trade_year.h"

namespace quay {
namespace {

using namespace main_return_page;
using namespace PersonalTax::Data;

constexpr int kLastYearOfCharitiesAbroad = 2024;
constexpr std::size_t kLengthOfFullNames = 56;

std::string plain_reference(const std::string& text) {
  return upper_case(StripSpacesAndHyphens(text));
}

std::string telephone_digits(const std::string& as_entered) {
  constexpr std::size_t kMostDigits = 20;
  std::string number = replace_all(as_entered, "+", "00");
  std::erase_if(number, [](unsigned char digit) { return std::isdigit(digit) == 0; });
  return number.substr(0, kMostDigits);
}

void fill_personal_details(PersonalTaxReturn& filler) {
  std::string telephone;
  GetContactPhone(filler.m_clientRef, telephone);
  EntryGroup("").text("TaxpayerName", filler.cleanupName(filler.m_clientData.full_name, kLengthOfFullNames));
  const EntryGroup boxes("SA100/YourPersonalDetails");
  boxes.text("DateOfBirth", iso_date(current_client().client.date_of_birth));
  boxes.text("TelephoneNumber", telephone_digits(telephone));
  boxes.text("NationalInsuranceNumber", plain_reference(GetClientNINumber()));
  if (filler.m_taxYear < kFirstYearOfScottishRates) return;
  using Status = TaxpayerStatusRateOfIncomeTaxData;
  const int status = tax_data().TaxpayerStatus.get_TaxpayerStatus();
  boxes.text("TaxpayerStatus", status == Status::kScottish ? "S" : status == Status::kWelsh ? "C" : "U");
}

void fill_student_loans() {
  constexpr const char* kPlans[] = {"", "01", "02", "04"};
  const bool has_loan = tax_data().NicFigures[NicFigure::kHasStudentLoan] > 0;
  const bool has_postgraduate_loan = tax_data().NicFigures[NicFigure::kHasPostgraduateLoan] > 0;
  const EntryGroup boxes("SA100/StudentLoanRepayments");
  boxes.flag("IncomeContingentStudentLoanNotification", has_loan || has_postgraduate_loan);
  if (has_loan) {
    boxes.amount("StudentLoanRepaymentDeductedAmount", data_figure(Datum::kStudentLoanTakenByEmployers));
    boxes.text("PlanType", kPlans[tax_data().RateSelector]);
  }
  if (has_postgraduate_loan) {
    boxes.amount("PostgraduateLoanRepaymentDeductedAmount", data_figure(Datum::kPostgraduateLoanTakenByEmployers));
    boxes.text("PostgraduateLoanPlanType", "03");
  }
}

mm_buffer untaxed_interest_of_funds(const Record& savings, int tax_year) {
  if (tax_year >= kFirstYearOfSavingsAllowance) return savings.money(kUnitTrustInterestGross);
  const mm_buffer taxed = savings.sum({kUnitTrustInterestNet, kUnitTrustInterestTax});
  return to_pounds(excess(savings.money(kUnitTrustInterestGross), taxed), kTruncate);
}

// HMRC takes the tax on taxed interest to be at the year's rate. Where less was taken off, the rest of the interest
// counts as untaxed.
void fill_uk_interest(PersonalTaxReturn& filler, const EntryGroup& boxes) {
  constexpr double kRounding = 1;
  const double percent = GetRates(filler.m_taxYear).GetTaxPercents()[kSavingsRate];
  const double tax_for_each_pound = percent / (100 - percent);
  const Record& savings = tax_data().SavingsAreaCopy;
  const mm_buffer net = savings.sum({kTaxedInterestNet, kUnitTrustInterestNet, kNationalSavingsNet});
  const mm_buffer tax = savings.sum({kTaxedInterestTax, kUnitTrustInterestTax, kNationalSavingsTax});
  const mm_buffer expected_tax = times(net, tax_for_each_pound);
  const mm_buffer taxed =
      is_above(expected_tax, tax + kRounding) ? to_pounds(times(tax, 1 / tax_for_each_pound), kTruncate) : net;
  boxes.amount("TaxedBankBuildingSocietyEtcInterest", taxed);
  boxes.amount("UntaxedUKinterestEtc", savings.sum({kUntaxedInterest, kUntaxedNationalSavings}) + net - taxed +
                                           untaxed_interest_of_funds(savings, filler.m_taxYear));
  if (is_above(tax, expected_tax + kRounding)) {
    filler.AddInfo("Taxed UK Interest",
                   "Tax of £" + plain_amount(tax.amount) + " was taken off, more than the basic rate.");
  }
}

void fill_interest_and_dividends(PersonalTaxReturn& filler) {
  const Record& savings = tax_data().SavingsAreaCopy;
  const EntryGroup boxes("SA100/Income/UKInterestAndDividends");
  fill_uk_interest(filler, boxes);
  boxes.amount("UntaxedForeignInterest", data_figure(Datum::kForeignInterestOnMainReturn));
  boxes.amount("CompanyDividends", savings.money(kCompanyDividends));
  boxes.amount("UnitTrustEtcDividends", savings.money(kUnitTrustDividends));
  boxes.amount("ForeignDividends", data_figure(Datum::kForeignDividendsOnMainReturn));
  boxes.amount("TaxTakenOffForeignDividends", data_figure(Datum::kTaxOnForeignDividendsOnMainReturn));
}

void fill_pensions_and_benefits() {
  const Record& received = tax_data().PensionsBenefitsAreaCopy;
  const UnrecordedAmounts& further = tax_data().Unrecorded;
  const EntryGroup boxes("SA100/Income/StateBenefits");
  boxes.amount("AnnualStatePension", received.money(kStatePension));
  boxes.amount("StatePensionLumpSum", to_pounds(further.StatePensionLumpSum, kTruncate));
  boxes.amount("TaxTakenOffPensionLumpSum", further.StatePensionTax);
  boxes.amount("OtherPensionsAndRetirementAnnuities",
               excess(received.money(kOtherPensionsGross), received.money(kOtherPensionsDeduction)));
  boxes.amount("TaxTakenOffPensionsAndRetirementAnnuities", received.money(kOtherPensionsTax));
  boxes.amount("IncapacityBenefit", received.money(kIncapacityBenefit) + further.BenefitKind9Amount);
  boxes.amount("TaxTakenOffIncapacityBenefit", received.money(kIncapacityBenefitTax) + further.BenefitKind9Tax);
  boxes.amount("JobseekersAllowance", received.money(kJobseekersAllowance));
  boxes.amount("OtherStatePensionsAndBenefits",
               received.sum({kBereavementAllowance, kWidowedParentsAllowance, kIndustrialDeathBenefit, kCarersAllowance,
                             kStatutoryPay, kFurtherStatePension}));
}

std::string description_of_other_income() {
  std::string description;
  for (const auto* texts : {&tax_data().OtherIncomeTexts1, &tax_data().OtherIncomeTexts2}) {
    for (const std::string& text : *texts) description += (description.empty() ? "" : ", ") + text;
  }
  return description;
}

void fill_other_income(PersonalTaxReturn& filler) {
  constexpr std::size_t kLengthOfDescription = 240;
  const Record& other = tax_data().OtherIncomeAreaCopy;
  const mm_buffer benefits = data_figure(Datum::kOtherIncomeCountedApart);
  const EntryGroup boxes("SA100/Income/OtherUKIncome");
  boxes.amount("OtherTaxableIncomeDetails_OtherTaxableIncome", other.money(kOtherIncomeGross));
  boxes.amount("OtherTaxableIncomeDetails_TaxTakenOffOtherTaxableIncome", other.money(kOtherIncomeTax));
  boxes.amount("AllowableExpenses",
               smaller(data_figure(Datum::kExpensesOfOtherIncome), other.money(kOtherIncomeGross)));
  boxes.amount("DeemedIncomeOrBenefits", benefits);
  if (is_zero(other.money(kOtherIncomeGross)) && is_zero(benefits)) return;

  const std::string whole = filler.cleanupName(description_of_other_income(), std::string::npos);
  const std::string description = filler.cleanupString(whole, kLengthOfDescription);
  boxes.text("DescriptionOfOtherIncome", trim(description).empty() ? "Other income" : description);
  if (description != whole) filler.AddInfo("Other UK Income", whole);
}

void fill_pension_payments() {
  const Record& paid = tax_data().PensionContributionsAreaCopy;
  const mm_buffer to_registered_schemes = paid.sum({kPersonalPensionsRelief, kVoluntaryContributions});
  const EntryGroup boxes("SA100/TaxReliefs/Pensions");
  boxes.amount("PaymentsToRegisteredPensionSchemes", to_registered_schemes);
  boxes.amount("OneOffRegisteredPensionSchemesPayments",
               smaller(tax_data().Unrecorded.OneOffSchemePayments, to_registered_schemes));
  boxes.amount("RetirementAnnuityContractPayments", paid.money(kRetirementAnnuitiesRelief));
  boxes.amount("EmployerPensionSchemePayments", paid.money(kEmployersSchemeContributions));
  boxes.amount("NonUKOverseasPensionSchemePayments", tax_data().Unrecorded.NonUkSchemePayments);
}

void fill_blind_persons_allowance(PersonalTaxReturn& filler) {
  const std::string authority = read_year_record(blind_registration::kRecord).text(blind_registration::kAuthority);
  const bool receives = is_positive(tax_data().AllowanceFigures[AllowanceFigure::kBlindPersonsReceived]);
  const mm_buffer given = tax_data().Unrecorded.BlindPersonsAllowanceGiven;
  const EntryGroup boxes("SA100/TaxReliefs/BlindPersonsAllowance");
  boxes.flag("BlindPersonsAllowanceDetails_RegisteredBlind", !authority.empty());
  boxes.text("BlindPersonsAllowanceDetails_LocalAuthorityName", filler.cleanupName(authority, kLengthOfNames));
  boxes.flag("BlindPersonsAllowanceDetails_SurplusBlindPersonsAllowanceToSpouse", is_positive(given));
  boxes.flag("SurplusBlindPersonsAllowanceFromSpouse", receives);
  note_surplus_given(filler, "Blind Person's Allowance", given);
}

void fill_benefit_charges() {
  const TaxData& figures = tax_data();
  if (is_positive(figures.Hicbc.get_Income())) {
    const EntryGroup boxes("SA100/HighIncomeChildBenefitCharge");
    boxes.amount("AmountReceived", to_pounds(figures.Hicbc.get_Income(), kTruncate));
    boxes.count("NumberOfChildren", figures.HicbcNumberOfChildren);
    boxes.text("DateStoppedReceivingAllChildBenefitPayments", iso_date(figures.Hicbc.get_Stopped()));
  }
  EntryGroup("SA100").amount("WinterFuelPaymentOrPensionsAgeWinterHeatingPaymentReceived",
                             figures.WinterPaymentCharges.get_ChargeAmount());
}

std::string ni_number_of_spouse(const MarriagesData& marriage, const PMCO_INT_REF& client) {
  const PMCO_INT_REF spouse = marriage.partner_of(client);
  return spouse.kind == PMCO_INT_REF::kNonClient ? data_of<PersonNonClientDA>(spouse, 0).get_NINumber()
                                                 : read_client_details(spouse.id).value_or(ClientDetails()).ni_number;
}

void fill_marriage_allowance(PersonalTaxReturn& filler) {
  constexpr std::size_t kLengthOfName = 35;
  if (filler.m_taxYear < kFirstYearOfMarriageAllowance) return;
  const bool gives = is_positive(result_figure(Result::kAllowanceGivenToTheSpouse));
  const EntryGroup ticks("SA100");
  ticks.flag("MarriageAllowanceTransferredIn", is_positive(result_figure(Result::kAllowanceReceivedFromTheSpouse)));
  ticks.flag("MarriageAllowanceTransferredOut", gives);
  if (!gives) return;

  const SPOUSE_DATA couple = GetSpouseData(filler.m_clientRef.id, filler.m_taxYearEnd);
  const EntryGroup boxes("SA100/MarriageAllowance");
  boxes.text("SpouseFirstName", filler.cleanupName(couple.spouse.forenames, kLengthOfName));
  boxes.text("SpouseLastName", filler.cleanupName(couple.spouse.surname, kLengthOfName));
  boxes.text("SpouseNINO", plain_reference(ni_number_of_spouse(couple.marriage, filler.m_clientRef)));
  boxes.text("SpouseDateOfBirth", iso_date(couple.spouse.date_of_birth));
  boxes.text("DateOfMarriageOrCivilPartnership", iso_date(couple.marriage.get_DateMarried()));
}

void fill_tax_adviser(const PersonalTaxReturn& filler) {
  const Agent agent = ReadAgent();
  if (agent.name.empty()) return;
  constexpr std::size_t kLengthOfReference = 20;
  const EntryGroup boxes("SA100/FinishingYourTaxReturn/TaxAdviser");
  boxes.text("TaxAdviser", filler.cleanupName(agent.name, kLengthOfFullNames));
  boxes.text("TaxAdviserPhoneNumber", telephone_digits(agent.phone));
  fill_address(filler, boxes.below("TaxAdviserAddress"), {agent.address.lines.begin(), agent.address.lines.end()},
               agent.address.postcode);
  boxes.text("TaxAdvisersReference", filler.cleanupName(current_client().client_reference, kLengthOfReference));
}

// Of somebody who signs for the client.
void fill_signatory(const PersonalTaxReturn& filler) {
  if (const std::string_view warning = missing_signatory(); !warning.empty()) warn_about_pages(warning);
  const Record signer = read_year_record(signatory::kRecord);
  if (signer.text(signatory::kName).empty()) return;
  const EntryGroup boxes("SA100/FinishingYourTaxReturn/SigningYourForm");
  boxes.text("CapacityOfPersonSigning", filler.cleanupName(signer.text(signatory::kCapacity), kLengthOfNames));
  boxes.text("NameOfPersonSignedFor", filler.cleanupName(filler.m_clientData.full_name, kLengthOfNames));
  boxes.text("NameOfPersonSigning", filler.cleanupName(signer.text(signatory::kName), kLengthOfNames));
  std::vector<std::string> lines;
  for (const TextField line : signatory::kAddressLines) lines.push_back(signer.text(line));
  fill_address(filler, boxes.below("AddressOfPersonSigning"), lines, signer.text(signatory::kPostcode));
}

void fill_finishing(PersonalTaxReturn& filler) {
  const auto& figures = tax_data().IncomeTaxResults;
  const EntryGroup boxes("SA100/FinishingYourTaxReturn");
  boxes.amount("TaxRefundedOrSetOff", figures[IncomeTaxFigure::kAlreadyRefunded]);
  // Unless it is told not to, HMRC collects a small balance through the tax code.
  boxes.flag("NotPaidEnough_TaxOwedNotToBeCodedOut",
             is_positive(result_figure(Result::kTotalLiability)) && is_zero(figures[IncomeTaxFigure::kMayUseTaxCode]));
  boxes.flag(
      "NotPaidEnough_NonPAYEIncomeNotToBeCodedOut",
      read_year_record(calculation_details::kRecord).letter(calculation_details::kCollectOtherIncomeThroughTaxCode) ==
          'N');
  filler.m_chargeableEventGains = figures[IncomeTaxFigure::kSlicesOfSeveralPolicies];
  EntryGroup("SA100").amount("ChargeableEventGains", filler.m_chargeableEventGains);
  EntryGroup("Declaration").flag("AgentDeclaration", filler.m_internetReturn);
}

void tick_pages(int tax_year) {
  constexpr int kLastYearOfRemittancePages = kFirstYearOfReliefForNewResidents - 1;
  const struct {
    std::string_view code;
    std::string name;
    bool is_counted = false;
  } schedules[] = {
      {"SA102", "EmploymentSchedule", true},
      {"SA102M", "MinisterOfReligionSchedule", true},
      {"SA103F", "FullSelfEmploymentSchedule", true},
      {"SA103S", "ShortSelfEmploymentSchedule", true},
      {"SA103L", "LloydsUnderwriterSchedule"},
      {"SA104F", "FullPartnershipSchedule", true},
      {"SA104S", "ShortPartnershipSchedule", true},
      {"SA105", "UKPropertySchedule"},
      {"SA106", "ForeignSchedule"},
      {"SA107", "TrustsSchedule"},
      {"SA108", "CapitalGainsSchedule"},
      {"SA109", tax_year <= kLastYearOfRemittancePages ? "ResidentRemittanceSchedule" : "ResidenceFIGschedule"},
      {"SA101", "AdditionalInformationSchedule"}};
  const std::vector<FilledPage> pages = filled_pages(CElectronicTaxReturnDataAccess::instance().entries());
  const EntryGroup boxes("SA100/YourTaxReturn");
  for (const auto& [code, name, is_counted] : schedules) {
    const auto count = static_cast<std::int32_t>(std::ranges::count(pages, code, &FilledPage::code));
    boxes.flag(name, count > 0);
    if (is_counted) boxes.count("NumberOf" + name + 's', count);
  }
}

// They can't have been drawn up yet.
void warn_of_accounts_to_come(const PersonalTaxReturn& filler) {
  for (const Trade& trade : trades_of(filler.m_clientRef)) {
    const auto year = year_of_business(trade, filler.m_taxYear);
    if (!year || year->lacks_accounts) continue;
    const DayNumber end = year->periods.back().period.end;
    if (end <= today()) continue;
    warn_about_pages("The accounts of " + trade.name() + " run to " + long_date(end) +
                     ", which is still to come, so the return has to say that its figures are provisional: give "
                     "\"provisional_figures\": true in \"additional_information\".");
  }
}

}  // namespace

void fill_address(const PersonalTaxReturn& filler, const EntryGroup& boxes, std::vector<std::string> lines,
                  const std::string& postcode) {
  constexpr std::size_t kMostLines = 3, kLengthOfShortLine = 18, kLengthOfPostcode = 8;
  std::erase_if(lines, [&](const std::string& line) { return trim(filler.cleanupName(line, kLengthOfNames)).empty(); });
  if (lines.empty()) return;
  for (const std::string& line : lines | std::views::take(kMostLines)) {
    boxes.below("Line").open();
    boxes.below("Line").text("", filler.cleanupName(line, kLengthOfNames));
  }
  if (lines.size() > kMostLines) boxes.text("ShortLine", filler.cleanupName(lines.back(), kLengthOfShortLine));
  boxes.text("PostCode", filler.cleanupString(postcode, kLengthOfPostcode));
}

void FillSA100(PersonalTaxReturn& filler) {
  fill_personal_details(filler);
  fill_new_address(filler);
  fill_student_loans();
  fill_interest_and_dividends(filler);
  fill_pensions_and_benefits();
  fill_other_income(filler);
  fill_pension_payments();
  fill_blind_persons_allowance(filler);
  fill_benefit_charges();
  fill_marriage_allowance(filler);
  fill_finishing(filler);
  fill_repayment(filler);
  fill_tax_adviser(filler);
  fill_signatory(filler);
}

void FillSA100Charity(PersonalTaxReturn& filler) {
  const Record& given = tax_data().ReliefsAreaCopy;
  const EntryGroup boxes("SA100/TaxReliefs/CharitableGiving");
  boxes.amount("GiftAidPaymentsMadeInYear", given.money(kGiftAid));
  boxes.amount("OneOffGiftAidPayments", given.money(kOneOffGiftAid));
  boxes.amount("GiftAidPaymentsCarriedBackToPreviousYear", given.money(kGiftAidCarriedBack));
  boxes.amount("GiftAidPaymentsBroughtBackFromLaterYear", given.money(kGiftAidBroughtBack));
  boxes.amount("SharesGiftedToCharity", given.money(kSharesGiven));
  boxes.amount("LandAndBuildingsGiftedToCharity", given.money(kLandGiven));
  if (filler.m_taxYear > kLastYearOfCharitiesAbroad) return;
  boxes.amount("InvestmentsGiftedToNonUKCharities", given.money(kAssetsGivenOutsideUk));
  boxes.amount("DonationsToNonUKCharities", given.money(kGiftAidOutsideUk));
}

void FillAdditionalInformation(PersonalTaxReturn& filler) {
  tick_pages(filler.m_taxYear);
  const AdditionalInformationData entered = data_of<AdditionalInformationDA>(filler.m_clientRef, filler.m_taxYear);
  filler.AddInfo("", one_text(entered.get_LinesList()));
  const EntryGroup boxes("SA100/FinishingYourTaxReturn/SigningYourForm");
  boxes.text("OtherInformationSpace", filler.m_additionalInfo);
  boxes.flag("ProvisionalFigures", entered.get_ProvFig());
  if (!entered.get_ProvFig()) warn_of_accounts_to_come(filler);
}

}  // namespace quay
