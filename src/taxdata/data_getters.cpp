#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/client/current_client.h"
#include "records/fields/capital_gains.h"
#include "records/fields/foreign.h"
#include "records/fields/lloyds.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/property.h"
#include "rules/remittance_charge.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

// Each getter reads one figure at the moment of the call. Most are a line of the table: where the figure stands.

using Foreign = PersonalTax::TemporaryForeignTotals;
using Settlements = PersonalTax::TrustSettlementTotals;
using Residence = PersonalTax::Data::ResidenceData;
using PensionCharges = PersonalTax::Data::PensionChargesData;
using PensionPayment = PersonalTax::Data::PensionPaymentTotals;
using ChildrensCredit = PersonalTax::Data::CTCAllowanceData;
using ChildrensCreditTests = PersonalTax::CTCAllowanceCalc;
using TaxpayerStatus = PersonalTax::Data::TaxpayerStatusRateOfIncomeTaxData;

// Record copies.

constexpr auto kEmployment = &TaxData::EmploymentRecordCopy;
constexpr auto kMinisters = &TaxData::MinistersRecordCopy;
constexpr auto kShareSchemes = &TaxData::ShareSchemesRecordCopy;
constexpr auto kPartnerships = &TaxData::PartnershipTotals;
constexpr auto kProperty1 = &TaxData::PropertyRecordCopy1;
constexpr auto kProperty2 = &TaxData::PropertyRecordCopy2;
constexpr auto kProperty3 = &TaxData::PropertyRecordCopy3;
constexpr auto kTrusts = &TaxData::TrustsRecordCopy;
constexpr auto kLloyds = &TaxData::LloydsRecordCopy;
constexpr auto kGainsSummary = &TaxData::CapitalGainsSummaryCopy;
constexpr auto kLifePolicies = &TaxData::LifePoliciesAreaCopy;
constexpr auto kPensionContributions = &TaxData::PensionContributionsAreaCopy;
constexpr auto kReliefs = &TaxData::ReliefsAreaCopy;
constexpr auto kSavings = &TaxData::SavingsAreaCopy;
constexpr auto kPensionsBenefits = &TaxData::PensionsBenefitsAreaCopy;
constexpr auto kOtherIncome = &TaxData::OtherIncomeAreaCopy;

double read_number(const Record& record, std::int32_t id) {
  const Field* field = record.layout().find(id);
  if (field && field->kind == FieldKind::Long) return record.integer(NumberField(id));
  if (field && field->kind == FieldKind::Double) return record.real(RealField(id));
  return record.amount(MoneyField(id));
}

template <auto record, std::int32_t id>
double field() {
  return read_number(tax_data().*record, id);
}
template <auto amount>
double unrecorded() {
  return (tax_data().Unrecorded.*amount).amount;
}

// Arrays and single members.

constexpr auto kIncomeTax = &TaxData::IncomeTaxResults;
constexpr auto kAccumulated = &TaxData::AccumulatedResults;
constexpr auto kNic = &TaxData::NicFigures;
constexpr auto kForeignLloyds = &TaxData::ForeignLloydsFigures;
constexpr auto kLoanAndSlicing = &TaxData::LoanAndSlicingFigures;
constexpr auto kSundry = &TaxData::SundryFigures;
constexpr auto kRelief = &TaxData::ReliefFigures;
constexpr auto kMinistersLloyds = &TaxData::MinistersLloydsFigures;
constexpr auto kAllocation = &TaxData::AllowanceAllocation;
constexpr auto kAllowance = &TaxData::AllowanceFigures;
constexpr auto kSelfEmployment = &TaxData::SelfEmploymentFigures;
constexpr auto kPropertyAllowances = &TaxData::PropertyAllowanceFigures;

template <auto array, std::size_t place>
double element() {
  return std::get<place>((tax_data().*array).by_number());
}
template <auto member>
double value() {
  return tax_data().*member;
}
template <auto member, int wanted>
double is() {
  return tax_data().*member == wanted;
}

// Rates. Percentages are handed out as fractions.

template <std::size_t entry>
double percent_entry() {
  return std::get<entry>(tax_data().Rates.GetTaxPercents().by_number());
}
template <std::size_t entry>
double rate() {
  return percent_entry<entry>() / 100;
}
template <std::size_t entry>
double rate_without_scottish() {
  return (percent_entry<entry>() - tax_data().Rates.GetTaxPercents()[kScottishRate]) / 100;
}
template <std::size_t entry>
double allowance_entry() {
  return std::get<entry>(tax_data().Rates.GetAllowances().by_number());
}
template <std::size_t entry>
double nic_entry() {
  return std::get<entry>(tax_data().Rates.GetNICs().by_number());
}
template <std::size_t entry>
double nic_rate() {
  return nic_entry<entry>() / 100;
}

// Objects of the data store and of the logic.

template <auto total>
double foreign() {
  return (tax_data().ForeignTotals.*total)().amount;
}
template <std::int32_t id>
double foreign_field() {
  return read_number(tax_data().ForeignTotals.GetDA().get_ForeignTotals(), id);
}
template <std::int32_t id>
double foreign_property_field() {
  return read_number(tax_data().ForeignTotals.GetDA().get_PropertyTotals(), id);
}
template <auto amount>
double residence() {
  return (tax_data().Residence.*amount)().amount;
}
template <auto answer>
double residence_answer() {
  return (tax_data().Residence.*answer)();
}
template <auto amount>
double settlor() {
  return (tax_data().IncomeChargeableOnSettlorsTotals.*amount)().amount;
}
template <auto amount>
double settlor_interested() {
  return (tax_data().SettlorInterestedTrustTotals.*amount)().amount;
}
template <auto amount>
double pension_charge() {
  return (tax_data().PensionCharges.*amount)().amount;
}
template <auto amount>
double childrens_credit() {
  return (tax_data().CtcAllowance.*amount)().amount;
}
template <auto answer>
double childrens_credit_answer() {
  return (tax_data().CtcAllowance.*answer)();
}
template <auto test>
double childrens_credit_test() {
  return (tax_data().CtcAllowanceCalc.*test)();
}
template <auto total>
double capped() {
  return (tax_data().CappedReliefs.*total)().amount;
}
template <std::int32_t status>
double taxpayer_status() {
  return tax_data().TaxpayerStatus.get_TaxpayerStatus() == status;
}

constexpr auto kAnnualAllowance = &TaxData::AnnualAllowanceExcessPayment;
constexpr auto kOverseasTransfer = &TaxData::OverseasPensionTransferPayment;
constexpr auto kUnauthorised = &TaxData::UnauthorisedPayment;
constexpr auto kOverseasContributions = &TaxData::OverseasPensionContributionsPayment;
constexpr auto kAmount = &PensionPayment::get_Amount;
constexpr auto kSurchargeable = &PensionPayment::get_SurchargeableAmount;
constexpr auto kTaxPaid = &PensionPayment::get_TaxPaid;
constexpr auto kSecondTaxPaid = &PensionPayment::get_SecondTaxPaid;

template <auto payments, auto amount>
double payment() {
  return ((tax_data().*payments).*amount)().amount;
}

// Getters made of getters.

template <DataGetter... parts>
double sum() {
  return (parts() + ...);
}
template <DataGetter from, DataGetter less>
double difference() {
  return from() - less();
}
template <DataGetter figure>
double above_zero() {
  return std::max(figure(), 0.0);
}
template <int year, DataGetter then, DataGetter otherwise>
double in_year() {
  return current_tax_year() == year ? then() : otherwise();
}
template <int first_year, DataGetter then, DataGetter before>
double year_from() {
  return current_tax_year() >= first_year ? then() : before();
}

constexpr DataGetter kBasicTrustNet = settlor<&Settlements::get_BasicTrustNetAmount>;
constexpr DataGetter kBasicTrustTax = settlor<&Settlements::get_BasicTrustTaxDeducted>;
constexpr DataGetter kSavingsTrustNet = settlor<&Settlements::get_SavingsTrustNetAmount>;
constexpr DataGetter kSavingsTrustTax = settlor<&Settlements::get_SavingsTrustTaxDeducted>;
constexpr DataGetter kDividendTax = settlor<&Settlements::get_DividendTaxDeducted>;
constexpr DataGetter kDividendTrustTax = settlor<&Settlements::get_DivTrustTaxDeducted>;

double other_pensions() {
  const Record& pensions = tax_data().PensionsBenefitsAreaCopy;
  return pensions.amount(main_return_page::kOtherPensionsGross) -
         pensions.amount(main_return_page::kOtherPensionsDeduction);
}

double pre_incorporation_losses() {
  return tax_data().ReliefsMoney.amount;
}

double disguised_remuneration() {
  const DisguisedRemunerationFigures& figures = tax_data().DisguisedRemuneration;
  return figures.NonPAYEEmploymentIncome + figures.CurrentYearTaxableIncome;
}

double hmrc_support_scheme() {
  return tax_data().CoronavirusSupport.HMRCSupportScheme;
}
double self_employed_support_scheme() {
  return tax_data().CoronavirusSupport.SelfEmployedIncomeSupportScheme;
}
double child_benefit_received() {
  return tax_data().Hicbc.get_Income().amount;
}
double winter_payment_charge() {
  return tax_data().WinterPaymentCharges.get_ChargeAmount().amount;
}

// In 2024 the overlap relief of untaxed savings comes off.
double partnership_savings() {
  using namespace partnership_page;
  const Record& totals = tax_data().PartnershipTotals;
  const double income = totals.sum({kUkSavings, kForeignSavings}).amount;
  if (current_tax_year() != kTransitionYear) return income;
  return std::max(income - (totals.real(kOverlapReliefOnUkSavings) + totals.real(kOverlapReliefOnForeignSavings)), 0.0);
}

double partnership_tax_other() {
  using namespace partnership_page;
  const Record& totals = tax_data().PartnershipTotals;
  return totals.amount(kAllTaxDeducted) -
         totals.sum({kIncomeTaxDeducted, kSubcontractorDeductions, kDividendTaxCredits}).amount;
}

template <auto property>
double property_losses_used() {
  const Record& page = tax_data().*property;
  return std::max(page.amount(property_page::kAdjustedProfit), 0.0) -
         std::max(page.amount(property_page::kTaxableProfit), 0.0);
}
double holiday_letting_losses_used() {
  return property_losses_used<kProperty1>() + property_losses_used<kProperty2>();
}

double losses_brought_forward_used() {
  const Record& abroad = tax_data().ForeignTotals.GetDA().get_PropertyTotals();
  return capped<&CappedReliefsTotals::GetSoleTradeLossesBroughtForwardUsed>() +
         capped<&CappedReliefsTotals::GetPartnershipLossesBroughtForwardUsed>() +
         tax_data().LloydsRecordCopy.amount(lloyds_page::kLossBroughtForwardUsed) + holiday_letting_losses_used() +
         property_losses_used<kProperty3>() +
         excess(abroad.money(foreign_property_totals::kProfitOrLoss),
                abroad.money(foreign_property_totals::kTaxableProfit))
             .amount;
}

// Foreign income stands on the foreign pages, or in small amounts on the main return.

bool has_foreign_pages() {
  return tax_data().MainReturnFlagsCopy.yes(main_return_page::kHasForeignPages);
}

template <DataGetter figure>
double unless_on_main_return() {
  return !has_foreign_pages() && tax_data().ForeignTotals.DividendsApplyToSA100() ? 0 : figure();
}
template <auto total>
double foreign_dividends_on_return() {
  return has_foreign_pages() || !tax_data().ForeignTotals.DividendsApplyToSA100() ? 0 : foreign<total>();
}
double foreign_interest_on_return() {
  return has_foreign_pages() || !tax_data().ForeignTotals.InterestApplyToSA100()
             ? 0
             : foreign<&Foreign::GetOverseasSavingsTaxable>();
}
double foreign_interest_on_foreign_pages() {
  return current_tax_year() >= 2016 && !has_foreign_pages() ? 0 : foreign<&Foreign::GetOverseasSavingsTaxable>();
}
double foreign_companies_on_foreign_pages() {
  return has_foreign_pages() ? foreign<&Foreign::GetForeignCompaniesTaxable>() : 0;
}

double foreign_property_profits() {
  mm_buffer profits;
  for (const auto& source : tax_data().ForeignTotals.GetDA().get_ForeignData()) {
    if (source.get_Type() == PersonalTax::Data::ForeignTypes::Property) {
      profits += source.get_AdjustedProfit() + source.get_AdjustedLoss();
    } else if (source.get_Type() == PersonalTax::Data::ForeignTypes::LeasePremium) {
      profits += source.get_IncomeBeforeTax();
    }
  }
  return profits.amount;
}

// -1 asks for a relief that isn't worked out yet.
double relief_on_gains() {
  return std::max(tax_data().GetTotalFtcrOnGains(), 0.0);
}

// Residence.

bool claims_remittance_basis_in_full(const Residence& residence) {
  return residence.get_ClaimingRemittanceBasis() && !residence.get_IncomeCapGainLessThan2000();
}

double no_residence_record() {
  return !tax_data().MainReturnFlagsCopy.yes(main_return_page::kHasNonResidencePages);
}

double remittance_basis() {
  if (current_tax_year() >= 2009) return tax_data().Residence.get_ClaimingRemittanceBasis();
  const auto& figures = tax_data().IncomeTaxResults;
  return figures[IncomeTaxFigure::kForeignDividendsOfKindD] + figures[IncomeTaxFigure::kOtherForeignSecurities] > 0;
}

double treaty_claim_or_regime() {
  const Residence& residence = tax_data().Residence;
  const bool treaty = !residence.get_UkResident() && residence.get_ClaimPAonDoubleTaxationAreement();
  if (current_tax_year() < kFirstYearOfReliefForNewResidents) return treaty && !residence.get_ClaimPersonalAllowance();
  return (treaty && residence.get_ClaimPersonalAllowance()) || PersonalTax::Data::claims_foreign_regime(residence);
}

// Whether the client has no personal allowance.
double allowance_withheld() {
  const Residence& residence = tax_data().Residence;
  const bool entitled = residence.get_UkResident() || residence.get_ClaimPAonDoubleTaxationAreement() ||
                        residence.get_ClaimPersonalAllowance();
  if (tax_data().NicFigures[NicFigure::kLimitPass] != 0 || !entitled) return 1;
  if (current_tax_year() >= kFirstYearOfReliefForNewResidents)
    return PersonalTax::Data::claims_foreign_regime(residence);
  const bool lost_by_claim = claims_remittance_basis_in_full(residence) &&
                             (current_tax_year() < 2011 || !residence.get_ClaimPersonalAllowance());
  return lost_by_claim;
}

double annual_exempt_amount() {
  return PersonalTax::exempt_amount(tax_data().Residence, tax_data().Rates);
}

double remittance_charge() {
  const Residence& residence = tax_data().Residence;
  if (!claims_remittance_basis_in_full(residence) || residence.get_Under18atYearEnd()) return 0;
  return remittance_basis_charge(current_tax_year(), {.seven_of_nine = residence.get_UKresident7out9years(),
                                                      .twelve_of_fourteen = residence.get_UKresident12out14years(),
                                                      .seventeen_of_twenty = residence.get_UKresident17out20years()});
}
double remittance_charge_applies() {
  return remittance_charge() > 0;
}

// Capital gains.

double of_gains_summary(std::initializer_list<MoneyField> fields) {
  return tax_data().CapitalGainsSummaryCopy.sum(fields).amount;
}

double has_gains() {
  using namespace gains_page;
  return of_gains_summary({kGainsBeforeJune2010, kGainsWithClaims, kOrdinaryGains, kGainsAtRatesOfHomes,
                           kLiabilityOfForeignTrusts}) > 0;
}
double gains_on_other_things() {
  using namespace gains_page;
  return of_gains_summary({kOtherGains, kCryptoGains, kListedGains, kUnlistedGains}) -
         of_gains_summary({kGainsWithClaims});
}
double earlier_losses_used() {
  return of_gains_summary({gains_page::kEarlierLossesUsed, gains_page::kOldLossesUsed}) -
         of_gains_summary({gains_page::kNonResidentEarlierLosses});
}
double losses_on_other_things() {
  using namespace gains_page;
  return of_gains_summary({kOtherLosses, kListedLosses, kUnlistedLosses}) -
         of_gains_summary({kLossesAgainstIncome, kLossesAgainstEarlierIncome});
}
double losses_for_non_resident_gains() {
  return tax_data().GetLossesAvailableAgainstNrcgtGains();
}

// National Insurance, loans and payments.

double class2_amount_due() {
  return tax_data().Class2AmountDue;
}
double class2_weekly_rate() {
  return tax_data().ShareFisherman ? tax_data().Rates.GetNICs()[kClass2WeeklyShareFisherman]
                                   : tax_data().Rates.GetNICs()[kClass2Weekly];
}

double student_loan_threshold() {
  switch (tax_data().RateSelector) {
    case 1:
      return tax_data().Rates.GetTaxPercents()[kStudentLoanPlan1Threshold];
    case 2:
      return tax_data().Rates.GetTaxPercents()[kStudentLoanPlan2Threshold];
    case 3:
      return tax_data().Rates.GetTaxPercents()[kStudentLoanPlan4Threshold];
    default:
      return 0;
  }
}

double normal_liability_pass() {
  return tax_data().NicFigures[NicFigure::kLimitPass] > 0 || tax_data().NicFigures[NicFigure::kNormalLiabilityPass] > 0;
}

// An underpayment can go into a later tax code only of a living client with pay or a pension to code.
double underpayment_into_code() {
  const Record& flags = tax_data().MainReturnFlagsCopy;
  if (tax_data().IncomeTaxResults[IncomeTaxFigure::kMayUseTaxCode] == 0) return 0;
  if (current_client().client.date_of_death != kNoDate) return 0;
  return flags.integer(main_return_page::kEmploymentPages) > 0 ||
         flags.letter(main_return_page::kHasMinisterPages) > 0 || other_pensions() > 0;
}

constexpr DataGetterRow kRows[] = {

    // Employments
    {1011, field<kEmployment, 31010>},
    {1012, field<kEmployment, 31015>},
    {1013, field<kEmployment, 31020>},
    {1014, field<kEmployment, 31030>},
    {1015, field<kEmployment, 31035>},
    {1016, field<kEmployment, 31040>},
    {1017, field<kEmployment, 31045>},
    {1018, field<kEmployment, 31050>},
    {1019, field<kEmployment, 31055>},
    {10110, field<kEmployment, 31060>},
    {10111, field<kEmployment, 31065>},
    {10112, field<kEmployment, 31075>},
    {10113, field<kEmployment, 31080>},
    {10114, field<kEmployment, 31085>},
    {10115, sum<field<kEmployment, 31100>, field<kMinisters, 31517>>},
    {10116, sum<field<kEmployment, 31105>, field<kMinisters, 31518>>},
    {10117, field<kEmployment, 31110>},
    {10118, field<kEmployment, 31120>},
    {10119, field<kEmployment, 31125>},
    {10120, field<kEmployment, 31130>},
    {10121, field<kEmployment, 31135>},
    {10122, field<kEmployment, 31140>},
    {10123, field<kEmployment, 31150>},
    {10124, field<kEmployment, 31155>},
    {10125, field<kEmployment, 31025>},
    {10126, sum<field<kEmployment, 31115>, field<kMinisters, 31520>>},
    {10127, sum<field<kEmployment, 31160>, element<kNic, 13>>},
    {10128, field<kOtherIncome, 30409>},
    {10129, unrecorded<&UnrecordedAmounts::PatentRoyaltyPayments>},
    {10130, pre_incorporation_losses},
    {10131, disguised_remuneration},
    {10132, field<kReliefs, 30631>},
    {10133, sum<field<kEmployment, 31170>, element<kNic, 14>>},

    // Share schemes, and earnings that Class 1 was paid on
    {1021, field<kShareSchemes, 32165>},
    {1022, field<kShareSchemes, 32215>},
    {1023, sum<field<kEmployment, 31168>, field<kMinisters, 31521>>},
    {1024, sum<field<kEmployment, 31169>, field<kMinisters, 31522>>},
    {1025, field<kEmployment, 31171>},

    // Self-employment
    {1031, element<kSelfEmployment, 0>},
    {1032, element<kSelfEmployment, 1>},
    {1033, element<kSelfEmployment, 2>},
    {1034, element<kSelfEmployment, 3>},
    {1035, element<kSelfEmployment, 4>},
    {1036, capped<&CappedReliefsTotals::GetSoleTradeBpra>},
    {1037, capped<&CappedReliefsTotals::GetSoleTradeOverlapRelief>},
    {1038, capped<&CappedReliefsTotals::GetSoleTradeLossesBroughtForwardUsed>},
    {1039, element<kSelfEmployment, 10>},
    {10310, element<kSelfEmployment, 9>},
    {10311, element<kSelfEmployment, 11>},

    // Partnerships
    {1041, field<kPartnerships, 33564>},
    {1042, partnership_savings},
    {1043, field<kPartnerships, 33561>},
    {1044, difference<field<kPartnerships, 33583>, field<kPartnerships, 33584>>},
    {1045, field<kPartnerships, 33518>},
    {1046, field<kPartnerships, 33585>},
    {1047, field<kPartnerships, 33554>},
    {1048, field<kPartnerships, 33565>},
    {1049, field<kPartnerships, 33566>},
    {10410, partnership_tax_other},
    {10411, field<kPartnerships, 33567>},
    {10412, field<kPartnerships, 33525>},
    {10413, element<kSelfEmployment, 7>},
    {10414, field<kPartnerships, 33569>},
    {10415, capped<&CappedReliefsTotals::GetPartnershipOverlapRelief>},
    {10416, capped<&CappedReliefsTotals::GetPartnershipBpra>},
    {10417, capped<&CappedReliefsTotals::GetPartnershipLossesBroughtForwardUsed>},
    {10418, field<kPartnerships, 33550>},
    {10419, field<kPartnerships, 33535>},
    {10420, field<kPartnerships, 33541>},
    {10421, field<kPartnerships, 33594>},
    {10422, field<kPartnerships, 33595>},
    {10423, field<kPartnerships, 33592>},
    {10424, field<kPartnerships, 33593>},
    {10425, field<kPartnerships, 33597>},
    {10426, field<kPartnerships, 33598>},
    {10427, field<kPartnerships, 33611>},
    {10428, field<kPartnerships, 33557>},
    {10429, year_from<2025, field<kPartnerships, 33608>, field<kPartnerships, 33610>>},
    {10430, sum<field<kPartnerships, 33617>, field<kPartnerships, 33620>, field<kPartnerships, 33621>,
                field<kPartnerships, 33623>>},
    {10431, field<kPartnerships, 33619>},
    {10432, field<kPartnerships, 33622>},

    // UK property
    {1051, field<kProperty1, 34230>},
    {1052, field<kProperty1, 34095>},
    {1053, field<kProperty1, 34235>},
    {1054, sum<field<kProperty1, 34120>, field<kProperty2, 34120>>},
    {1055, field<kProperty1, 34125>},
    {1056, field<kProperty1, 34085>},
    {1057, field<kProperty1, 34230>},
    {1058, field<kProperty2, 34230>},
    {1059, field<kProperty3, 34230>},
    {10510, field<kProperty3, 34235>},
    {10511, element<kPropertyAllowances, 1>},
    {10512, holiday_letting_losses_used},
    {10513, property_losses_used<kProperty3>},
    {10514, above_zero<field<kProperty3, 34215>>},
    {10515, field<kProperty3, 34146>},
    {10516, unrecorded<&UnrecordedAmounts::UnusedResidentialFinanceCostsBroughtForward>},

    // Foreign income
    {1061, foreign_field<35015>},
    {1062, foreign_field<35020>},
    {1063, foreign_field<35005>},
    {1064, foreign_field<35035>},
    {1065, foreign_field<35030>},
    {1066, foreign_field<35006>},
    {1067, foreign_field<35016>},
    {1068, foreign_field<35000>},
    {1069, foreign_field<35001>},
    {10610, foreign_field<35010>},
    {10611, foreign_field<35011>},
    {10612, foreign_field<35025>},
    {10613, relief_on_gains},
    {10614, element<kIncomeTax, 100>},
    {10615, sum<foreign_field<35015>, element<kIncomeTax, 108>>},
    {10616, element<kIncomeTax, 108>},
    {10617, foreign_field<35015>},
    {10618, field<kGainsSummary, 65063>},
    {10619, remittance_basis},
    {10620, foreign<&Foreign::GetOverseasSavingsUKTaxEtc>},
    {10621, foreign_interest_on_foreign_pages},
    {10622, foreign<&Foreign::GetForeignCompaniesUKTaxEtc>},
    {10623, foreign_companies_on_foreign_pages},
    {10624, foreign<&Foreign::GetOverseasPensionsUKTaxEtc>},
    {10625, foreign<&Foreign::GetOverseasPensionsTaxable>},
    {10626, unless_on_main_return<foreign<&Foreign::GetOverseasDividendUKTaxEtc>>},
    {10627, unless_on_main_return<foreign<&Foreign::GetOverseasDividendTaxable>>},
    {10628, foreign<&Foreign::GetOverseasTrustUKTaxEtc>},
    {10629, foreign<&Foreign::GetOverseasTrustTaxable>},
    {10630, foreign_property_field<35565>},
    {10631, foreign_property_field<35555>},
    {10632, foreign<&Foreign::GetOverseasTrustBenefits>},
    {10633, unless_on_main_return<element<kForeignLloyds, 1>>},
    {10634, student_loan_threshold},
    {10635, foreign_property_field<35545>},
    {10636, foreign_property_field<35570>},
    {10637, foreign_property_field<35580>},
    {10638, foreign_property_profits},
    {10639, foreign_field<35054>},
    {10640, foreign_property_field<35550>},
    {10641, foreign_property_field<35585>},
    {10642, foreign_field<35056>},
    {10643, foreign<&Foreign::GetOverseasSavingsRemittedUKSWTax>},
    {10644, foreign<&Foreign::GetOverseasSavingsRemittedTaxable>},
    {10645, foreign<&Foreign::GetOverseasDividendRemittedUKSWTax>},
    {10646, foreign<&Foreign::GetOverseasDividendRemittedTaxable>},
    {10647, foreign<&Foreign::GetOverseasDividendRemittedTaxableSubjToDivTaxCredit>},
    {10648, foreign<&Foreign::GetOverseasOtherIncAndGainsNonSavNRSITrustsTaxableAmount>},
    {10649, foreign<&Foreign::GetOverseasOtherIncAndGainsDiscretionaryIncomeNRSITrustsTaxableAmount>},
    {10650, foreign<&Foreign::GetOverseasOtherIncAndGainsCapitalSumsPaidNRTrustsTaxableAmount>},
    {10651, foreign<&Foreign::GetGainsDisposalsOfHoldingsInOffshoreFundsTaxableAmount>},
    {10652, foreign<&Foreign::GetOverseasOtherIncAndGainsNonTradeIncomeTaxableAmount>},
    {10653, foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedByNonTransferorsUnderToAATaxableAmount>},
    {10654,
     foreign<
         &Foreign::
             GetOverseasOtherIncAndGainsBenefitsReceivedByTransferorMatchedToTPIorPFSItaxableUnderToAATaxableAmount>},
    {10655, foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsChargeableUnderCloseFamilyMemberRulesTaxableAmount>},
    {10656,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsChargeableUnderOnwardGiftsRulesUnderToAATaxableAmount>},
    {10657, foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedBySettlorMatchedToTTIorPFSITaxableAmount>},
    {10658,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedByCloseFamilyMemberMatchedToTTIorPFSITaxableAmount>},
    {10659,
     foreign<
         &Foreign::GetOverseasOtherIncAndGainsBenefitsChargeableUnderOnwardGiftsRulesUnderSettlementsTaxableAmount>},
    {10660, foreign<&Foreign::GetOverseasOtherIncAndGainsSavingsNRSITrustsTaxableAmount>},
    {10661, foreign<&Foreign::GetOverseasOtherIncAndGainsDividendsNRSITrustsTaxableAmount>},
    {10662, foreign<&Foreign::GetOverseasPensionsTotalClaimedFigRegime>},
    {10663, foreign<&Foreign::GetOverseasDividendTotalClaimedFIGRegime>},
    {10664, foreign<&Foreign::GetOverseasTrustTotalClaimedFIGRegime>},
    {10665, foreign_property_field<35586>},
    {10666, foreign<&Foreign::GetOverseasOtherIncAndGainsNonSavNRSITrustsTotalClaimedFIGRegime>},
    {10667, foreign<&Foreign::GetOverseasOtherIncAndGainsDiscretionaryIncomeNRSITrustsTotalClaimedFIGRegime>},
    {10668, foreign<&Foreign::GetOverseasOtherIncAndGainsCapitalSumsPaidNRTrustsTotalClaimedFIGRegime>},
    {10669, foreign<&Foreign::GetGainsDisposalsOfHoldingsInOffshoreFundsTotalClaimedFigRegime>},
    {10670, foreign<&Foreign::GetOverseasOtherIncAndGainsNonTradeIncomeTotalClaimedFIGRegime>},
    {10671,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedByNonTransferorsUnderToAATotalClaimedFIGRegime>},
    {10672,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedByTransferorMatchedToTPIorPFSITotalClaimedFIGRegime>},
    {10673,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsChargeableUnderCloseFamilyMemberRulesTotalClaimedFIGRegime>},
    {10674,
     foreign<
         &Foreign::GetOverseasOtherIncAndGainsBenefitsChargeableUnderOnwardGiftsRulesUnderToAATotalClaimedFIGRegime>},
    {10675,
     foreign<&Foreign::GetOverseasOtherIncAndGainsBenefitsReceivedBySettlorMatchedToTTIorPFSITotalClaimedFIGRegime>},
    {10676,
     foreign<
         &Foreign::
             GetOverseasOtherIncAndGainsBenefitsReceivedByCloseFamilyMemberMatchedToTTIorPFSITotalClaimedFIGRegime>},
    {10677,
     foreign<
         &Foreign::
             GetOverseasOtherIncAndGainsBenefitsChargeableUnderOnwardGiftsRulesUnderSettlementsTotalClaimedFIGRegime>},
    {10678, foreign<&Foreign::GetOverseasSavingsTotalClaimedFigRegime>},
    {10679, foreign<&Foreign::GetOverseasOtherIncAndGainsSavingsNRSITrustsTotalClaimedFIGRegime>},
    {10680, foreign<&Foreign::GetForeignCompaniesDividendTotalClaimedFigRegime>},
    {10681, foreign<&Foreign::GetOverseasOtherIncAndGainsDividendsNRSITrustsTotalClaimedFIGRegime>},
    {10682, foreign<&Foreign::GetOverseasOtherIncAndGainsNonSavNRSITrustsUKTax>},
    {10683, foreign<&Foreign::GetOverseasOtherIncAndGainsSavingsNRSITrustsUKTax>},
    {10684, foreign<&Foreign::GetOverseasOtherIncAndGainsDividendsNRSITrustsUKTax>},
    {10685, foreign_field<35055>},
    {10686, foreign_field<35057>},

    // Trusts, estates and settlements
    {1071, field<kTrusts, 37035>},
    {1072, field<kTrusts, 37020>},
    {1073, field<kTrusts, 37095>},
    {1074, field<kTrusts, 37065>},
    {1075, field<kTrusts, 37125>},
    {1076, field<kTrusts, 37185>},
    {1077, field<kTrusts, 37080>},
    {1078, field<kTrusts, 37140>},
    {1079, field<kTrusts, 37200>},
    {10710, field<kTrusts, 37170>},
    {10711, field<kTrusts, 37205>},
    {10712, field<kTrusts, 37030>},
    {10713, field<kTrusts, 37015>},
    {10714, field<kTrusts, 37060>},
    {10715, field<kTrusts, 37090>},
    {10716, field<kTrusts, 37120>},
    {10717, field<kTrusts, 37135>},
    {10718, settlor_interested<&Settlements::get_GrossAmount>},
    {10719, field<kTrusts, 37075>},
    {10720, field<kTrusts, 37010>},
    {10721, field<kTrusts, 37085>},
    {10722, field<kTrusts, 37025>},
    {10723, field<kTrusts, 37055>},
    {10724, field<kTrusts, 37115>},
    {10725, field<kTrusts, 37175>},
    {10726, field<kTrusts, 37070>},
    {10727, field<kTrusts, 37190>},
    {10728, field<kTrusts, 37130>},
    {10729, field<kTrusts, 37160>},
    {10730, settlor<&Settlements::get_BasicNetAmount>},
    {10731, settlor<&Settlements::get_SavingsNetAmount>},
    {10732, settlor<&Settlements::get_DividendNetAmount>},
    {10733, sum<kBasicTrustNet, kSavingsTrustNet>},
    {10734, settlor<&Settlements::get_DividendTrustNetAmount>},
    {10735, settlor<&Settlements::get_GrossBasicAmount>},
    {10736, settlor<&Settlements::get_GrossSavingsAmount>},
    {10737, element<kSundry, 4>},
    {10738, element<kSundry, 5>},
    {10739, sum<settlor<&Settlements::get_BasicNetAmount>, settlor<&Settlements::get_BasicTaxDeducted>>},
    {10740, sum<settlor<&Settlements::get_SavingsNetAmount>, settlor<&Settlements::get_SavingsTaxDeducted>>},
    {10741, sum<settlor<&Settlements::get_DividendNetAmount>, kDividendTax>},
    {10742, sum<kBasicTrustNet, kSavingsTrustNet, kBasicTrustTax, kSavingsTrustTax>},
    {10743, sum<settlor<&Settlements::get_DividendTrustNetAmount>, kDividendTrustTax>},
    {10744, settlor<&Settlements::get_BasicTrustNetAmount>},
    {10745, settlor<&Settlements::get_SavingsTrustNetAmount>},
    {10746, sum<kBasicTrustNet, kBasicTrustTax>},
    {10747, sum<kSavingsTrustNet, kSavingsTrustTax>},
    {10748, element<kIncomeTax, 85>},
    {10749, sum<field<kTrusts, 37075>, kDividendTax, field<kTrusts, 37195>, field<kTrusts, 37135>, kDividendTrustTax>},
    {10750, settlor<&Settlements::get_DivTrustTaxDeducted>},
    {10751, sum<field<kTrusts, 37075>, kDividendTax, field<kTrusts, 37135>>},
    {10752, field<kTrusts, 37210>},
    {10753, field<kTrusts, 37220>},
    {10754, field<kTrusts, 37230>},
    {10755, rate<18>},
    {10756, field<kTrusts, 37226>},
    {10757, element<kSundry, 6>},

    // Capital gains
    {1081, field<kGainsSummary, 65014>},
    {1082, field<kGainsSummary, 65009>},
    {1083, field<kGainsSummary, 65010>},
    {1084, field<kGainsSummary, 65081>},
    {1085, field<kGainsSummary, 65091>},
    {1086, field<kGainsSummary, 65107>},
    {1087, field<kGainsSummary, 65108>},
    {1088, field<kGainsSummary, 65109>},
    {1089, field<kGainsSummary, 65110>},
    {10810, field<kGainsSummary, 65127>},
    {10811, field<kGainsSummary, 65147>},

    // Residence
    {1091, element<kNic, 7>},
    {1092, residence<&Residence::get_DTNonResRelief>},
    {1093, residence<&Residence::get_DTDualResRelief>},
    {1094, residence<&Residence::get_Remit_adjustments>},
    {1095, residence<&Residence::get_DTPartialRelief>},
    {1096, residence<&Residence::get_Remit_nominatedCapGains>},
    {1097, residence_answer<&Residence::get_ClaimPersonalAllowance>},
    {1098, treaty_claim_or_regime},
    {10910, no_residence_record},
    {10911, residence<&Residence::get_Remit_nominatedIncome>},
    {10912, residence_answer<&Residence::get_FigMakeClaimOnIncome>},
    {10913, residence_answer<&Residence::get_FigMakeClaimOnGains>},
    {10914, residence_answer<&Residence::get_OwrMakeElection>},
    {10915, residence<&Residence::get_OwrTotalAmtClaimedForTaxYear>},
    {10916, residence<&Residence::get_TrfAmtPersonal>},
    {10917, residence<&Residence::get_TrfAmtCapitalPaymentsAndBenefits>},

    // Collected through the tax code, and Class 2
    {1101, element<kNic, 19>},
    {1102, class2_amount_due},

    // Ministers of religion, and student loans
    {1111, element<kMinistersLloyds, 5>},
    {1112, field<kMinisters, 31519>},
    {1113, field<kMinisters, 31514>},
    {1114, element<kNic, 11>},
    {1115, element<kNic, 12>},
    {1116, field<kMinisters, 31506>},
    {1117, element<kNic, 13>},
    {1118, element<kNic, 15>},

    // Lloyd's underwriting
    {1131, field<kLloyds, 49950>},
    {1132, field<kLloyds, 49920>},
    {1133, field<kLloyds, 49270>},
    {1134, field<kLloyds, 49585>},
    {1135, field<kLloyds, 49370>},
    {1136, field<kLloyds, 49480>},
    {1137, field<kLloyds, 49560>},
    {1138, field<kLloyds, 49510>},
    {1139, field<kLloyds, 49530>},
    {11310, field<kLloyds, 49380>},
    {11311, field<kLloyds, 49460>},
    {11312, in_year<2017, field<kLloyds, 49305>, field<kLloyds, 49300>>},
    {11313, in_year<2017, field<kLloyds, 49335>, field<kLloyds, 49330>>},
    {11314, field<kLloyds, 49390>},
    {11315, field<kLloyds, 49450>},
    {11316, field<kLloyds, 49540>},
    {11317, field<kLloyds, 49550>},
    {11318, element<kForeignLloyds, 0>},
    {11319, field<kLloyds, 49940>},
    {11320, field<kLloyds, 49310>},
    {11321, field<kLloyds, 49340>},

    // Pension charges
    {1251, pension_charge<&PensionCharges::get_Lumpsum_InExcess_ala>},
    {1252, pension_charge<&PensionCharges::get_NonLumpsum_InExcess_ala>},
    {1253, pension_charge<&PensionCharges::get_Admin_Tax_Paid>},
    {1254,
     year_from<2026, payment<kAnnualAllowance, kAmount>, pension_charge<&PensionCharges::get_Amt_Saved_InExcess_aa>>},
    {1255, year_from<2026, payment<kUnauthorised, kAmount>, pension_charge<&PensionCharges::get_UA_Payment_Nosurch>>},
    {1256,
     year_from<2026, payment<kUnauthorised, kSurchargeable>, pension_charge<&PensionCharges::get_UA_Payment_Surch>>},
    {1257, year_from<2026, sum<payment<kUnauthorised, kTaxPaid>, payment<kUnauthorised, kSecondTaxPaid>>,
                     pension_charge<&PensionCharges::get_UA_Payment_FTaxPaid>>},
    {1258, year_from<2026, payment<kOverseasContributions, kAmount>,
                     pension_charge<&PensionCharges::get_OPS_TSS_Refund_Contrib>>},
    {1259, pension_charge<&PensionCharges::get_OPS_Tax_Death_Ben>},
    {12510,
     year_from<2026, payment<kOverseasContributions, kTaxPaid>, pension_charge<&PensionCharges::get_Foreign_Tax_Paid>>},
    {12511, year_from<2026, payment<kOverseasContributions, kAmount>,
                      pension_charge<&PensionCharges::get_OPS_Tax_Refund_Contrib>>},
    {12512, pension_charge<&PensionCharges::get_Amt_Saved_InExcess_sa>},
    {12513, pension_charge<&PensionCharges::get_Amt_Saved_InExcess_sa_Taxed30Percent>},
    {12514, year_from<2026, payment<kAnnualAllowance, kTaxPaid>,
                      pension_charge<&PensionCharges::get_AA_TaxPaid_Payable_On_Pension_Scheme>>},
    {12515, year_from<2026, payment<kOverseasTransfer, kAmount>,
                      pension_charge<&PensionCharges::get_OPS_Pension_Benefit_Subject_To_OTC>>},
    {12516,
     year_from<2026, payment<kOverseasTransfer, kTaxPaid>, pension_charge<&PensionCharges::get_OPS_Tax_Paid_On_OTC>>},

    // The main return, reliefs and allowances
    {1001, field<kLifePolicies, 30310>},
    {1002, field<kPensionContributions, 30524>},
    {1003, field<kPensionContributions, 30520>},
    {1004, field<kReliefs, 30626>},
    {1005, field<kSavings, 30101>},
    {1006, field<kSavings, 30104>},
    {1007, field<kSavings, 30107>},
    {1008, field<kSavings, 30108>},
    {1009, field<kSavings, 30111>},
    {10010, field<kSavings, 30114>},
    {10011, field<kSavings, 30134>},
    {10012, field<kSavings, 30137>},
    {10013, field<kSavings, 30140>},
    {10014, field<kSavings, 30149>},
    {10015, field<kPensionsBenefits, 30201>},
    {10016, field<kPensionsBenefits, 30202>},
    {10017, field<kPensionsBenefits, 30203>},
    {10018, field<kPensionsBenefits, 30204>},
    {10019, field<kPensionsBenefits, 30205>},
    {10020, field<kPensionsBenefits, 30206>},
    {10021, field<kPensionsBenefits, 30207>},
    {10022, field<kPensionsBenefits, 30209>},
    {10023, field<kPensionsBenefits, 30212>},
    {10024, field<kPensionsBenefits, 30213>},
    {10025, field<kLifePolicies, 30305>},
    {10026, field<kLifePolicies, 30316>},
    {10027, field<kLifePolicies, 30308>},
    {10028, field<kLifePolicies, 30313>},
    {10029, field<kOtherIncome, 30403>},
    {10030, field<kOtherIncome, 30405>},
    {10031, field<kReliefs, 30611>},
    {10032, field<kPensionContributions, 30506>},
    {10033, field<kPensionContributions, 30519>},
    {10034, field<kReliefs, 30603>},
    {10035, field<kReliefs, 30616>},
    {10036, field<kReliefs, 30621>},
    {10037, field<kReliefs, 30622>},
    {10038, field<kReliefs, 30612>},
    {10039, element<kAllowance, 0>},
    {10040, field<kSavings, 30103>},
    {10041, field<kSavings, 30106>},
    {10042, field<kSavings, 30110>},
    {10043, field<kSavings, 30113>},
    {10044, field<kPensionsBenefits, 30208>},
    {10045, field<kPensionsBenefits, 30211>},
    {10046, field<kLifePolicies, 30315>},
    {10047, field<kOtherIncome, 30402>},
    {10048, field<kReliefs, 30607>},
    {10049, field<kReliefs, 30608>},
    {10050, field<kReliefs, 30619>},
    {10051, field<kReliefs, 30604>},
    {10052, element<kNic, 8>},
    {10053, value<&TaxData::TrackerBalance>},
    {10054, field<kReliefs, 30615>},
    {10055, element<kNic, 9>},
    {10056, element<kNic, 16>},
    {10057, element<kNic, 18>},
    {10058, field<kLifePolicies, 30304>},
    {10059, field<kLifePolicies, 30306>},
    {10060, field<kLifePolicies, 30314>},
    {10061, field<kReliefs, 30613>},
    {10062, element<kNic, 10>},
    {10063, field<kPensionContributions, 30501>},
    {10064, field<kPensionContributions, 30519>},
    {10065, unrecorded<&UnrecordedAmounts::NonUkSchemePayments>},
    {10066, sum<field<kPensionContributions, 30521>, field<kPensionContributions, 30520>>},
    {10067, unrecorded<&UnrecordedAmounts::StatePensionTax>},
    {10068, unrecorded<&UnrecordedAmounts::StatePensionLumpSum>},
    {10069, field<kReliefs, 30610>},
    {10070, field<kReliefs, 30620>},
    {10071, childrens_credit<&ChildrensCredit::get_ClaimAmt>},
    {10072, childrens_credit_answer<&ChildrensCredit::get_ChildLivesWithClient>},
    {10073, childrens_credit<&ChildrensCredit::get_ChildAmtWithClient>},
    {10074, childrens_credit_test<&ChildrensCreditTests::IsChildBornInYear>},
    {10075, childrens_credit_test<&ChildrensCreditTests::IsChildInAgeRange>},
    {10076, childrens_credit_test<&ChildrensCreditTests::CanClaimAll>},
    {10077, childrens_credit_test<&ChildrensCreditTests::CanClaimHalf>},
    {10078, childrens_credit<&ChildrensCredit::get_UnusedAmtToClient>},
    {10079, field<kReliefs, 30609>},
    {10080, field<kSavings, 30102>},
    {10081, field<kSavings, 30105>},
    {10082, field<kSavings, 30109>},
    {10083, field<kSavings, 30112>},
    {10084, field<kSavings, 30131>},
    {10085, field<kSavings, 30135>},
    {10086, field<kSavings, 30138>},
    {10087, field<kSavings, 30147>},
    {10088, field<kReliefs, 30625>},
    {10089, foreign_dividends_on_return<&Foreign::GetTotalDividends>},
    {10090, foreign_dividends_on_return<&Foreign::GetTotalDividendsForeignTax>},
    {10091, element<kSundry, 9>},
    {10092, element<kSundry, 10>},
    {10093, other_pensions},
    {10094, field<kPensionsBenefits, 30215>},
    {10095, unrecorded<&UnrecordedAmounts::BenefitKind9Amount>},
    {10096, unrecorded<&UnrecordedAmounts::BenefitKind9Tax>},
    {10097, field<kReliefs, 30629>},
    {10098, child_benefit_received},
    {10099, percent_entry<33>},
    {10100, unrecorded<&UnrecordedAmounts::PatentRoyaltiesPaidNet>},
    {10101, field<kReliefs, 30630>},
    {10102, is<&TaxData::MarriageAllowanceTransfer, 2>},
    {10103, is<&TaxData::MarriageAllowanceTransfer, 1>},
    {10104, foreign_interest_on_return},
    {100100, field<kSavings, 30150>},
    {100101, percent_entry<51>},
    {100102, hmrc_support_scheme},
    {100103, self_employed_support_scheme},
    {100104, element<kNic, 24>},
    {100105, pre_incorporation_losses},
    {100106, winter_payment_charge},
    {100107, unrecorded<&UnrecordedAmounts::LoansAmongDistributions>},

    // Rates, allowances and figures of the run
    {8001, percent_entry<8>},
    {8002, percent_entry<14>},
    {8003, allowance_entry<4>},
    {8004, element<kAllowance, 1>},
    {8005, element<kAllowance, 2>},
    {8006, element<kAllowance, 3>},
    {8007, element<kAllowance, 4>},
    {8008, element<kAllowance, 5>},
    {8009, element<kRelief, 5>},
    {8010, element<kRelief, 6>},
    {8011, element<kNic, 5>},
    {8012, element<kNic, 6>},
    {8013, element<kSelfEmployment, 8>},
    {8014, element<kRelief, 7>},
    {8015, element<kAccumulated, 10>},
    {8016, element<kNic, 21>},
    {8017, element<kNic, 22>},
    {8018, element<kNic, 26>},
    {8019, element<kNic, 27>},
    {8020, element<kNic, 28>},
    {8021, element<kNic, 29>},
    {8022, element<kNic, 30>},
    {8023, element<kNic, 31>},
    {8024, element<kIncomeTax, 68>},
    {8025, element<kIncomeTax, 69>},
    {8026, element<kIncomeTax, 70>},
    {8027, element<kIncomeTax, 71>},
    {8028, element<kIncomeTax, 72>},
    {8029, element<kIncomeTax, 73>},
    {8030, element<kIncomeTax, 74>},
    {8031, element<kIncomeTax, 75>},
    {8032, element<kIncomeTax, 81>},
    {8033, element<kIncomeTax, 82>},
    {8034, element<kNic, 32>},
    {8035, allowance_entry<2>},
    {8036, rate<13>},
    {8037, rate<0>},
    {8038, rate<5>},
    {8039, rate<17>},
    {8040, rate<19>},
    {8041, rate<20>},
    {8042, allowance_entry<9>},
    {8043, nic_entry<0>},
    {8044, nic_entry<1>},
    {8045, difference<nic_entry<1>, nic_entry<0>>},
    {8046, nic_rate<2>},
    {8047, nic_rate<4>},
    {8048, rate<25>},
    {8049, rate<26>},
    {8050, rate<23>},
    {8051, remittance_charge_applies},
    {8052, allowance_withheld},
    {8053, percent_entry<7>},
    {8054, rate<6>},
    {8055, rate<21>},
    {8056, rate<24>},
    {8057, field<kGainsSummary, 65070>},
    {8058, field<kGainsSummary, 65071>},
    {8059, field<kGainsSummary, 65072>},
    {8060, rate<22>},
    {8061, field<kGainsSummary, 65074>},
    {8062, has_gains},
    {8063, remittance_charge},
    {8064, underpayment_into_code},
    {8065, rate<27>},
    {8066, capped<&CappedReliefsTotals::GetSoleTradeUncappedLosses>},
    {8067, capped<&CappedReliefsTotals::GetPartnershipUncappedLosses>},
    {8068, element<kLoanAndSlicing, 0>},
    {8069, rate<35>},
    {8070, losses_brought_forward_used},
    {8071, value<&TaxData::Class2Voluntary>},
    {8072, element<kNic, 2>},
    {8073, nic_entry<7>},
    {8074, nic_rate<10>},
    {8075, allowance_entry<29>},
    {8076, taxpayer_status<TaxpayerStatus::kScottish>},
    {8077, rate_without_scottish<0>},
    {8078, rate_without_scottish<5>},
    {8079, rate_without_scottish<6>},
    {8080, rate<36>},
    {8081, field<kGainsSummary, 65073>},
    {8082, rate<37>},
    {8083, rate<38>},
    {8084, percent_entry<39>},
    {8085, percent_entry<40>},
    {8086, percent_entry<41>},
    {8087, percent_entry<42>},
    {8088, percent_entry<43>},
    {8089, rate<45>},
    {8090, rate<46>},
    {8091, rate<47>},
    {8092, rate<48>},
    {8093, rate<50>},
    {8094, normal_liability_pass},
    {8095, element<kIncomeTax, 83>},
    {8096, element<kIncomeTax, 84>},
    {8097, value<&TaxData::AllowancesOverride>},
    {8098, element<kAllocation, 10>},
    {8099, element<kAllocation, 11>},
    {8100, element<kAllocation, 12>},
    {8101, element<kAllocation, 13>},
    {8102, element<kAllocation, 14>},
    {8103, taxpayer_status<TaxpayerStatus::kWelsh>},
    {8104, element<kNic, 33>},
    {8105, nic_entry<11>},
    {8106, nic_entry<12>},
    {8107, class2_weekly_rate},
    {8108, value<&TaxData::Class2AmountDueFlag>},
    {8109, value<&TaxData::RunFigure1>},
    {8110, value<&TaxData::RunFigure2>},
    {8111, element<kSundry, 7>},
    {8112, value<&TaxData::RerunFlag>},
    {8113, element<kSundry, 1>},
    {8114, percent_entry<44>},
    {8115, rate<49>},
    {8116, rate<53>},
    {8117, rate<54>},
    {8118, field<kGainsSummary, 65138>},
    {8119, field<kGainsSummary, 65136>},
    {8120, field<kGainsSummary, 65096>},
    {8121, field<kGainsSummary, 65118>},
    {8122, sum<field<kGainsSummary, 65119>, field<kGainsSummary, 65120>>},
    {8123, gains_on_other_things},
    {8124, field<kGainsSummary, 65077>},
    {8125, earlier_losses_used},
    {8126, sum<field<kGainsSummary, 65099>, field<kGainsSummary, 65143>>},
    {8127, losses_on_other_things},
    {8128, field<kGainsSummary, 65006>},
    {8129, losses_for_non_resident_gains},
    {8130, field<kGainsSummary, 65003>},
    {8131, annual_exempt_amount},
    {8132, field<kGainsSummary, 65152>},
    {8133, element<kSundry, 13>},
    {8134, element<kSundry, 15>},
    {8135, element<kSundry, 14>},
    {8136, element<kSundry, 16>},
    {8137, element<kForeignLloyds, 2>},
    {8138, value<&TaxData::SpouseDiedInYear>},
    {8139, capped<&CappedReliefsTotals::GetLossesForOwnTransitionProfit>},
};

}  // namespace

std::span<const DataGetterRow> data_getter_table() {
  return kRows;
}

double data_figure(Datum id) {
  const auto data_id = static_cast<std::int32_t>(id);
  const DataGetter get = find_getter(kRows, data_id);
  if (!get) throw std::out_of_range("no figure has the number " + std::to_string(data_id));
  return get();
}

}  // namespace quay
