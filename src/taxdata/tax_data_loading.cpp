#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "engine/environment.h"
#include "rules/state_pension_age.h"
#include "rules/tax_years.h"
#include "store/foreign_claims.h"
#include "store/national_insurance.h"
#include "store/return_dates.h"
#include "store/special_income.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace PersonalTax;
using namespace PersonalTax::Data;

void download_from_hmrc(const PMCO_INT_REF& client, int tax_year) {
  if (current_client().run_kind != kReportWindow || tax_year < 2017 || hmrc_has_annual_summary(tax_year)) return;
  if (!hmrc_service().download_year || !hmrc_serves(client)) return;
  ReturnDatesDA dates(client, tax_year);
  dates.Read();
  if (dates.GetReturnDates().GetDataEntryComplete()) return;
  const OthersMayWrite waiting;
  hmrc_service().download_year(client, tax_year);
}

// Those who reach pension age only during the year aren't charged. Without a date of birth an entered charge stands.
bool pays_winter_charge(const PMCO_INT_REF& client, int tax_year) {
  const auto person = read_client(client.id);
  return !person || person->date_of_birth < first_born_without_winter_payment(tax_year);
}

void load_allocation(TaxFigures& figures, const PMCO_INT_REF& client, int tax_year) {
  const AllocationOfAllowancesData data = data_of<AllocationOfAllowancesDA>(client, tax_year);
  figures.AllowancesOverride = data.get_AllowancesOverride();
  auto& allocation = figures.AllowanceAllocation;
  allocation[AllocationFigure::kOwnToNonSavings] = data.get_NonSavingsOverride().amount;
  allocation[AllocationFigure::kOwnToSavings] = data.get_SavingsOverride().amount;
  allocation[AllocationFigure::kOwnToDividends] = data.get_DividendsOverride().amount;
  allocation[AllocationFigure::kOwnToLumpSums] = data.get_LumpsumsOverride().amount;
  allocation[AllocationFigure::kOwnToPolicyGains] = data.get_CEGsOverride().amount;
}

// Who is under 18 all year bears no remittance basis charge: ITA 2007 s809H(1).
bool is_minor(const PMCO_INT_REF& client, std::int32_t tax_year) {
  constexpr int kAgeOfMajority = 18;
  return read_client(client.id).value_or(ClientRecord()).date_of_birth > tax_year_end(tax_year - kAgeOfMajority);
}

}  // namespace

void TaxData::Load(const PMCO_INT_REF& client, std::int32_t tax_year) {
  download_from_hmrc(client, tax_year);
  Rates = GetRates(tax_year);
  if (tax_year >= kFirstYearOfReliefForNewResidents) {
    SA109FigClaimDependencies(client, tax_year).CheckDependenciesAndUpdateResidenceForFIGRegime();
  }
  Residence = data_of<ResidenceDA>(client, tax_year);
  if (Residence.get_ClaimingRemittanceBasis() && is_minor(client, tax_year)) Residence.set_Under18atYearEnd(true);
  if (tax_year >= kFirstYearOfScottishRates) {
    TaxpayerStatus = data_of<TaxpayerStatusRateOfIncomeTaxDA>(client, tax_year);
  }

  TrustSettlement settlements(client, tax_year);
  settlements.CalculateTotals();
  SettlorInterestedTrustTotals = settlements.get_SetlorInteretedTustTotals();
  IncomeChargeableOnSettlorsTotals = settlements.get_IncomeChargeableOnSettlorsTotals();

  const CTCAllowance childrens_credit(client, tax_year);
  CtcAllowance = childrens_credit.get_Data();
  CtcAllowanceCalc = childrens_credit.get_Calc();

  MinistersDA minister(client, tax_year);
  Ministers = minister.Read() ? std::optional(minister.get_Data()) : std::nullopt;

  ForeignTotals = TemporaryForeignTotals(client, tax_year);
  Hicbc = data_of<HighIncomeChildBenefitChargeDA>(client, tax_year);
  HicbcNumberOfChildren = Hicbc.getNumOfChildren();
  if (tax_year >= kFirstYearOfWinterPaymentCharge && pays_winter_charge(client, tax_year)) {
    WinterPaymentCharges = data_of<WinterPaymentChargesDA>(client, tax_year);
  }
  if (tax_year >= 2019 && tax_year <= 2021) {
    const DisguisedRemunerationData income = data_of<DisguisedRemunerationDA>(client, tax_year);
    DisguisedRemuneration = {income.get_NonPAYEEmploymentIncome().amount, income.get_CurrentYearTaxableIncome().amount,
                             income.get_EarlierYearIncome().amount, income.get_EarlierYearIncomeTaxYear()};
  }
  load_allocation(*this, client, tax_year);
  CappedReliefs = CappedReliefsTotals(client, tax_year);
  LoadClass2(client, tax_year, false);

  const IncorrectGrantClaimsData grants = data_of<IncorrectGrantClaimsDA>(client, tax_year);
  CoronavirusSupport = {grants.get_HMRCCoronavirusSupportScheme().amount,
                        grants.get_SelfEmployedIncomeSupportScheme().amount};
}

// A client without settings gets them with the first amount that is due.
void TaxData::LoadClass2(const PMCO_INT_REF& client, std::int32_t tax_year, bool is_underwriter) {
  Class4NICDA access(client);
  const Class4NICData* stored = access.Read(tax_year);
  Class4NICData settings = stored ? *stored : Class4NICData();
  settings.set_TaxYear(tax_year);
  const mm_buffer amount_due = Class2NicLogic::Get(client.id, settings, is_underwriter).GetAmountDue();
  Class2Voluntary = settings.get_C2Voluntary();
  ShareFisherman = settings.get_Sharefisherman();
  Class2AmountDue = amount_due.amount;
  Class2AmountDueFlag = (amount_due.flags & mm_buffer::kComputed) != 0;
  const mm_buffer entered = settings.get_C2AmountDue();
  Class2AmountEntered = (entered.flags & mm_buffer::kComputed) ? 0 : entered.amount;
  NicFigures[NicFigure::kClass2FullYearRate] =
      Rates.GetNICs()[ShareFisherman ? kClass2FullYearShareFisherman : kClass2FullYear];
  if (!stored && amount_due.amount != 0) {
    settings.set_C2AmountDue(amount_due);
    access.Create(tax_year, settings);
  }
}

}  // namespace quay
