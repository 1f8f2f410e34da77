// SA109: the client's answers about residence, domicile and the remittance basis.

#include <algorithm>

#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "return/supplementary/amount_rows.h"
#include "return/tax_return.h"
#include "rules/tax_years.h"
#include "store/page_notes.h"
#include "taxdata/tax_data.h"

namespace PersonalTax {
namespace {

using namespace quay;
using Data::ResidenceData;

constexpr int kFirstYearOfStatutoryTest = 2014;  // FA 2013 Sch 45
constexpr std::int32_t kMostExceptionalDays = 60;

void write_each(const std::string& name, const std::string& element, std::initializer_list<std::string> codes) {
  const EntryGroup group(name);
  for (const std::string& code : codes) {
    if (code.empty()) continue;
    group.open();
    group.text(element, code);
  }
}

void write_status(const ResidenceData& answers, int year) {
  const EntryGroup status("SA109ResidenceStatus");
  status.flag("NotResidentInUK", !answers.get_UkResident());
  status.flag("RequestForSplitYearTreatment", answers.get_SplitYear() || answers.get_RequestForSplitYearTreatment());
  if (year >= kFirstYearOfStatutoryTest) {
    status.flag("ClaimForOverseasWorkdayRelief", answers.get_ClaimForOverseasWorkdayRelief());
    status.flag("ClaimForOverseasWorkdayReliefWhichIncludesPYamount",
                answers.get_ClaimForOverseasWorkdayReliefWhichIncludesPYamount());
    status.flag("HadAHomeOverseas", answers.get_HadAHomeOverseas());
  }
  if (year >= kFirstYearOfSplitYearDate) {
    status.text("SplitYearTreatmentDateFromWhichTheUKpartYearBeginsOrEnds",
                iso_date(answers.get_SplitYearTreatmentDateFromWhichTheUKpartYearBeginsOrEnds()));
    status.flag("MeetTheThirdAutomaticOverseasTest", answers.get_MeetsTheThirdAutomaticOverseasTest());
    status.flag("MoreThanOneCaseOfSplitYearTreatmentApplies", answers.get_MoreThanOneCaseOfSplitYearTreatmentApplies());
  } else {
    status.text("ArrivedInUKInTheYear", iso_date(answers.get_DateArrivedUK()));
    status.text("LeftUKInTheYear", iso_date(answers.get_DateDepartUK()));
  }
  status.flag("NotOrdinarilyResidentInUK", !answers.get_OrdinarilyUkResident());
  status.flag("ResidentInUKForPreviousYear", answers.get_ResidentLastYear());
  status.flag("OrdinarilyResidentInUKForPreviousYear", answers.get_OrdinarilyResLastYear());
  status.flag("LiveOrRemainInUKForExtendedPeriod",
              !answers.get_OrdinarilyUkResident() && answers.get_StayApply() && answers.get_Stay3Years());

  // One box of the form, which has asked three questions over the years.
  const bool earlier_answer = year <= 2015 && answers.get_FulltimeEmployment();
  const bool later_answer = year >= 2014 && answers.get_ResidentInUKinAnyOfThePreviousThreeTaxYears();
  status.flag(year <= 2014   ? "FullTimeEmploymentAbroad"
              : year <= 2016 ? "ResidentInUKinAnyOfThePreviousThreeTaxYears"
                             : "HadAGapBetweenEmploymentsInThisTaxYear",
              earlier_answer || later_answer);
}

bool is_special_case_29(const PersonalTaxReturn& filler, const ResidenceData& answers) {
  return filler.m_taxYear == 2009 && filler.m_internetReturn && !answers.get_UkResident() &&
         answers.get_DaysInUkSince() < 1;
}

void write_time_in_uk(const PersonalTaxReturn& filler, const ResidenceData& answers) {
  const int year = filler.m_taxYear;
  const EntryGroup time("SA109TimeSpentInUK");
  const auto write_days = [&](const std::string& element, std::int32_t days) {
    if (days > 0) return time.count(element, days);
    if (!answers.get_UkResident()) time.nil(element);
  };
  const std::int32_t exceptional = answers.get_ExceptionalDays();
  write_days("NumberOfDaysSpentInUK", answers.get_DaysInUkThisYear());
  write_days("NumberOfDaysDueToExceptionalCircumstances",
             year >= 2023 ? std::min(exceptional, kMostExceptionalDays) : exceptional);
  if (year >= 2023) write_days("NumberOfDaysInUKwhileInTransit", answers.get_MidnightInTransit());
  write_days("NumberOfWorkdaysInUKForEmployment", answers.get_NumberOfWorkdays());
  if (year == 2021) write_days("NumberOfDaysWorkingOnCOVID19", answers.get_CoronavirusDays());
  if (year >= kFirstYearOfStatutoryTest) {
    time.count("HowManyTiesToUK", answers.get_TiesToUK());
    time.count("NumberOfWorkdaysSpentOverseas", answers.get_DaysOverseas());
  } else {
    time.count("NumberOfSeparateOccasions", answers.get_NumberOfVisits());
    time.count("NumberOfDaysInUKSince5April2004OrLeaving",
               is_special_case_29(filler, answers) ? 1 : answers.get_DaysInUkSince());
  }
}

void write_allowances_and_treaties(const ResidenceData& answers, int year) {
  const EntryGroup allowances("SA109PersonalAllowances");
  allowances.flag("PersonalAllowancesClaimDueToDTA", answers.get_ClaimPAonDoubleTaxationAreement());
  allowances.flag("PersonalAllowancesClaimOnOtherBasis", answers.get_ClaimPersonalAllowance());
  write_each("SA109PersonalAllowancesCountryCode", "Code",
             {answers.get_CCNational1(), answers.get_CCNational2(), answers.get_CCNational3()});
  write_each("SA109ResidenceInOtherCountriesCode", "Code", {answers.get_CCResident1(), answers.get_CCResident2()});
  write_each("SA109ResidenceInOtherCountriesCodePrev", "Code",
             {answers.get_CCResidentPrev1(), answers.get_CCResidentPrev2()});
  write_amounts(EntryGroup("SA109ResidenceInOtherCountries"), year,
                {{"AmountOfDTAincomeForWhichPartialReliefIsClaimed", answers.get_DTPartialRelief()},
                 {"DTAReliefClaimResidenceInAnotherCountry", answers.get_DTNonResRelief()},
                 {"DTAReliefClaimOtherProvisions", answers.get_DTDualResRelief()}});
}

void write_domicile(const ResidenceData& answers, int year) {
  const EntryGroup domicile("SA109Domicile");
  domicile.flag("DomiciledOutsideTheUKForTax", !answers.get_DomiciledInUk());
  if (year >= 2018) {
    domicile.flag("ConditionA", answers.get_UKDomConditionA());
    domicile.flag("ConditionB", answers.get_UKDomConditionB());
    domicile.count("YearsUKresident", answers.get_YearsResidentInUk());
  }
  domicile.flag("FirstYearOrAlwaysDomiciledOutsideUK", answers.get_FirstYearOrAlwaysDomiciledOutsideUK());
  domicile.text("DateDomicileChanged", iso_date(answers.get_DateDomicileChanged()));
  domicile.flag("BornInUKButNonUKDomicile", answers.get_BornInUk());
  domicile.text("DateOfComingToLiveInUK", iso_date(answers.get_DateOfComingToLiveInUK()));
}

void write_new_residents_claims(const ResidenceData& answers, int year) {
  const EntryGroup arrival("SA109FIGOWRTRF"), relief("SA109ForeignIncomeAndGainsFIGrelief");
  arrival.text("DateOfArrivalInTheUK", iso_date(answers.get_FigDateOfArrivalInUK()));
  if (const int earlier = answers.get_FigResidentTaxYearPriorRecentArrival(); earlier > 0) {
    arrival.text("UKresidentPriorToRecentArrival", PersonalTaxReturn::TaxYearString(earlier));
  }
  relief.flag("ClaimForReliefOnForeignIncomeUnderFIG", answers.get_FigMakeClaimOnIncome());
  relief.flag("ClaimForReliefOnForeignGainsUnderFIG", answers.get_FigMakeClaimOnGains());
  relief.flag("QAHCincomeOrGains", answers.get_DeemedForeignUnderAssetHoldingCoRules());

  const EntryGroup workdays("SA109OverseasWorkdayReliefOWR"), facility("SA109TemporaryRepatriationFacilityTRF");
  workdays.flag("OWRelection", answers.get_OwrMakeElection());
  workdays.flag("OWRclaim", answers.get_OwrMakeClaim());
  workdays.flag("OWRtransitionalProvisionsClaim", answers.get_OwrQualifyTransProv());
  write_amounts(workdays, year,
                {{"QualifyingEmploymentIncomeAfterDeductions", answers.get_OwrQualEmpIncAfterDed()},
                 {"QualifyingForeignEmploymentIncomeAfterDeductions", answers.get_OwrQualEmpForeignIncAfterDed()},
                 {"MaximumRelief", answers.get_OwrMaxReliefAvail()},
                 {"OWRclaimed", answers.get_OwrClaimedOnQualEmpInc()},
                 {"TotalAmountReliefClaimed", answers.get_OwrTotalAmtClaimedForTaxYear()}});
  facility.flag("ElectionUnderTRF", answers.get_TrfMakeElection());
  write_amounts(facility, year,
                {{"PersonalTRFdesignationAmount", answers.get_TrfAmtPersonal()},
                 {"CapitalPaymentsAndBenefitsReceivedFromTrusts", answers.get_TrfAmtCapitalPaymentsAndBenefits()},
                 {"PersonalTRFdesignationRemittedAmount", answers.get_TrfAmtRemitted()}});
}

void write_remittance_basis(const ResidenceData& answers, int year) {
  const EntryGroup basis("SA109Remittance");
  basis.flag("Remittancebasisclaim", answers.get_ClaimingRemittanceBasis());
  basis.flag("UnremitedIncomeAndGainsUnremittedIncomeAndGainsUnder2000", answers.get_IncomeCapGainLessThan2000());
  if (year >= 2018) {
    basis.flag("DeemedUKdomicileAndPreviouslyClaimedRemitanceBasis", answers.get_RemittedForeignIncomeToUK());
  }
  // HMRC takes only the longest residence, which decides the charge.
  const bool twelve_years = year >= 2013 && answers.get_UKresident12out14years();
  if (year >= 2013) basis.flag("UKResidentFor12OutOf14Years", twelve_years);
  if (year == 2016 || year == 2017) basis.flag("UKResidentFor17OutOf20Years", answers.get_UKresident17out20years());
  basis.flag("UKResidentFor7OutOf9YearsUKResident", answers.get_UKresident7out9years() && !twelve_years);
  basis.flag("LessThan18Years", answers.get_Under18atYearEnd());
  basis.amount("NominatedIncomeAmount", answers.get_OverridesRemittanceBasis()
                                            ? answers.get_Remit_OverridenNominatedIncome()
                                            : answers.get_Remit_nominatedIncome());
  basis.amount("NominatedCapitalGainsAmount", answers.get_Remit_nominatedCapGains());
  basis.amount("AdjustmentToPaymentsOnAccount", answers.get_Remit_adjustments());
  if (year >= 2023) basis.flag("QAHCincomeOrGains", answers.get_DeemedForeignUnderAssetHoldingCoRules());
}

void write_remittances(const ResidenceData& answers) {
  const EntryGroup remittances("SA109Remittance");
  remittances.flag("RemittedIncomeOrGains", answers.get_IncomeOrGainsRemitted());
  remittances.flag("PreviousInvestmentNoLongerQualifies", answers.get_ReliefPreviouslyClaimed());
  remittances.amount("AmountOfReliefClaimedForInv", answers.get_TotalAmtInvestedClaimingRelief());
  write_each("SA109RemittanceInvestmentInQualifyingBusiness", "CompanyRegistrationNumber",
             {answers.get_CompanyRegistrationNo1(), answers.get_CompanyRegistrationNo2(),
              answers.get_CompanyRegistrationNo3()});
}

// Answers that HMRC refuses, and that only the client can mend.
void check_answers(PersonalTaxReturn& filler, const ResidenceData& answers) {
  if (!filler.m_internetReturn || filler.m_taxYear < kFirstYearOfSplitYearDate) return;
  const auto refuse_if = [&](bool is_wrong, const std::string& why) {
    if (is_wrong) filler.refuse("On the residence pages " + why + '.');
  };
  const bool is_split = answers.get_SplitYear() || answers.get_RequestForSplitYearTreatment();
  const bool has_date = answers.get_SplitYearTreatmentDateFromWhichTheUKpartYearBeginsOrEnds() != kNoDate;
  refuse_if(is_split != has_date, "a split year needs its \"split_year_date\", and that date \"split_year\"");
  refuse_if(is_split && !answers.get_UkResident(), "only a resident can have a split year");
  refuse_if(answers.get_MoreThanOneCaseOfSplitYearTreatmentApplies() && !is_split, "the year isn't said to be split");
  refuse_if(answers.get_MeetsTheThirdAutomaticOverseasTest() && answers.get_UkResident(),
            is_split ? "the client of a split year is a resident: leave out \"works_full_time_abroad\""
                     : "full-time work abroad makes the client a non-resident");
  if (filler.m_taxYear >= kFirstYearOfReliefForNewResidents) return;
  const bool claims = answers.get_ClaimingRemittanceBasis();
  const bool is_long_resident = answers.get_UKresident7out9years() || answers.get_UKresident12out14years();
  refuse_if(claims && answers.get_DomiciledInUk(), "the remittance basis needs a domicile abroad");
  refuse_if(claims && is_long_resident && !answers.get_IncomeCapGainLessThan2000() && !answers.get_Under18atYearEnd() &&
                !is_positive(answers.get_Remit_nominatedIncome() + answers.get_Remit_nominatedCapGains()),
            "the remittance basis charge needs nominated income or gains");
  refuse_if(!answers.get_DomiciledInUk() && answers.get_DateDomicileChanged() == kNoDate && !answers.get_BornInUk() &&
                answers.get_DateOfComingToLiveInUK() == kNoDate,
            "a client domiciled abroad needs \"born_in_uk\", \"came_to_live_in_uk\" or \"domicile_changed\"; if the "
            "domicile changes no tax, leave out \"domiciled_in_uk\"");
}

void warn_of_days_not_entered(const ResidenceData& answers) {
  const bool is_abroad = !time_abroad(answers).empty();
  if (!is_abroad || answers.get_SaysDaysInUk() || answers.get_DaysInUkThisYear() > 0) return;
  warn_about_pages(answers.get_UkResident()
                       ? "The return doesn't say how many days of the split year the client spent in the UK. Enter "
                         "\"days_in_uk\"."
                       : "The return declares that the client spent no day of the year in the UK. Enter "
                         "\"days_in_uk\", which may be 0.");
}

bool was_resident_last_year(const PersonalTaxReturn& filler) {
  const int year_before = filler.m_taxYear - 1;
  return std::ranges::count(years_of_client(filler.m_clientRef.id), year_before) > 0 &&
         Data::data_of<Data::ResidenceDA>(filler.m_clientRef, year_before).get_UkResident();
}

void warn_of_missing_answers(const PersonalTaxReturn& filler, const ResidenceData& answers) {
  warn_of_days_not_entered(answers);
  if (!answers.get_ResidentLastYear() && was_resident_last_year(filler)) {
    warn_about_pages(
        strprintf("The return says that the client wasn't resident in the UK in %d, but by that year's entries the "
                  "client was. Enter \"resident_last_year\", or mend that year's \"uk_resident\".",
                  filler.m_taxYear - 1));
  }
  const bool has_nationality =
      !(answers.get_CCNational1() + answers.get_CCNational2() + answers.get_CCNational3()).empty();
  if (!answers.get_UkResident() && answers.get_ClaimAllowance() && !has_nationality) {
    warn_about_pages(
        "The return claims allowances for a non-resident, but doesn't say of which country the client is a national or "
        "resident. Enter \"nationality\".");
  }
  if (claims_foreign_regime(answers) && answers.get_FigDateOfArrivalInUK() == kNoDate) {
    warn_about_pages(
        "The return claims a new resident's relief, but doesn't say when the client came to the UK. Enter "
        "\"new_resident_since\".");
  }
}

}  // namespace

void PersonalTaxReturn::FillSA109() {
  const ResidenceData& answers = tax_data().Residence;
  check_answers(*this, answers);
  warn_of_missing_answers(*this, answers);
  write_status(answers, m_taxYear);
  write_time_in_uk(*this, answers);
  write_allowances_and_treaties(answers, m_taxYear);
  if (m_taxYear >= kFirstYearOfReliefForNewResidents) {
    write_new_residents_claims(answers, m_taxYear);
  } else {
    write_domicile(answers, m_taxYear);
  }

  std::string note = Data::data_of<Data::ResidenceAdditionalInfoDA>(m_clientRef, m_taxYear).get_Lines();
  if (is_special_case_29(*this, answers)) {
    note.insert(0,
                "Number of days in the UK in box 14 on page NR1 should be zero,  but has been entered as 1, this is in "
                "accordance to HMRC online filing special case number 29.");
  }
  EntryGroup("SA109").text("AnyOtherInformationSpace", cleanupString(note));
}

bool PersonalTaxReturn::IsClaimingRemittanceBasis() const {
  const auto& figures = tax_data().IncomeTaxResults;
  return is_positive(figures[IncomeTaxFigure::kForeignDividendsOfKindD] +
                     figures[IncomeTaxFigure::kOtherForeignSecurities]);
}

void PersonalTaxReturn2009::FillSA109() {
  PersonalTaxReturn::FillSA109();
  const ResidenceData& answers = tax_data().Residence;
  EntryGroup("SA109ResidenceStatus").flag("LiveOrRemainInUKForExtendedPeriod", answers.get_Stay3Years());
  write_remittance_basis(answers, m_taxYear);
  write_remittances(answers);
}

bool PersonalTaxReturn2009::IsClaimingRemittanceBasis() const {
  return tax_data().Residence.get_ClaimingRemittanceBasis();
}

}  // namespace PersonalTax
