#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/json/held_json.h"
#include "platform/records/record.h"
#include "records/layouts.h"
#include "rules/rates.h"
#include "store/allowances.h"
#include "store/benefit_charges.h"
#include "store/foreign_totals.h"
#include "store/gains_relief.h"
#include "store/ministers.h"
#include "store/pension_charges.h"
#include "store/reliefs.h"
#include "store/residence.h"
#include "store/trust_settlements.h"
#include "taxdata/capped_reliefs.h"
#include "taxdata/employment_earnings.h"
#include "taxdata/figure_ids.h"
#include "taxdata/figure_places.h"

namespace quay {

// Where the rooms of the program meet: what a run knows and finds out about a client's year. Steps leave here what the
// formulas take up by data id, the formulas answer by store id, and pages and returns are drawn from the result.
//
// A record copy holds the return-data record of its name, read by field id. Most places of the arrays are defined by
// the computation file, and reached by the name of their result; the others have names in figure_places.h.

struct CGTGainsItem {
  std::int32_t asset_number = 0;
  double gain_after_reliefs = 0, gain_after_losses = 0;
  double losses_of_year_used = 0, brought_forward_losses_used = 0;  // against this gain
};

struct CGTLossTotals {
  double income_losses_used = 0, brought_forward_losses_used = 0;
  double losses_against_income = 0, losses_against_earlier_income = 0;  // of the year, and of the one before
};

struct DisguisedRemunerationFigures {
  double NonPAYEEmploymentIncome = 0, CurrentYearTaxableIncome = 0, EarlierYearIncome = 0;
  std::int32_t EarlierYearIncomeTaxYear = 0;
};

struct CoronavirusSupportFigures {
  double HMRCSupportScheme = 0, SelfEmployedIncomeSupportScheme = 0;
};

// Amounts of the main return and of UK property that no record stores. Whoever works them out writes them here.
struct UnrecordedAmounts {
  mm_buffer StatePensionLumpSum, StatePensionTax;  // the tax is that on the lump sum
  mm_buffer BenefitKind9Amount, BenefitKind9Tax;
  mm_buffer NonUkSchemePayments, OneOffSchemePayments;
  mm_buffer PatentRoyaltiesPaidNet, PatentRoyaltyPayments;
  mm_buffer UnusedResidentialFinanceCostsBroughtForward;  // of UK property other than holiday lettings
  mm_buffer BlindPersonsAllowanceGiven;                   // to the spouse
  mm_buffer LoansAmongDistributions;                      // written off by close companies, with their tax credit
  mm_buffer AdjustmentIncomeAfterLosses;                  // of trades that have ended, among the other income
};

struct InvestmentReliefItem {  // a claim of the enterprise investment schemes
  double carried_back = 0, amount = 0;
  std::string company, reference;
  DayNumber issued = kNoDate;
};

struct PatentRoyaltyPayment {
  std::string payee;
  DayNumber date = kNoDate;
  double amount = 0;
};

struct ForeignLifePolicyGainLine {
  std::int32_t years = 1;
  bool has_notional_tax = false;
  mm_buffer notional_tax, gain;
  std::string company, second_name;
};

struct GainsDataForTSR {  // of the top slicing relief report
  int kind = 0;  // 1 certificate, 2 capital redemption, 3 life annuity, 4 life assurance, 5 foreign, 6 void ISA
  std::string company, policy;
  double amount = 0, sliced_gain = 0;
  int years = 0;
};

// Plain figures: a copy is whole and stands on its own.
struct TaxFigures {
  // Where a result of the computation file is kept.
  double& result(Result id);
  double result(Result id) const;

  bool OnlineResultTaken = false;  // the tax figure came from the online calculation

  Record EmploymentRecordCopy{fac_layout_31005_356()};  // the totals of all employments
  std::map<std::int32_t, mm_buffer> PayrolledBenefits;  // by the employment's number: see payrolled_benefits
  Record MinistersRecordCopy{fac_layout_31501_220()};
  Record ShareSchemesRecordCopy{fac_layout_32010_906()};
  FigureArray<SelfEmploymentFigure, 12> SelfEmploymentFigures;
  Record LloydsRecordCopy{fac_layout_49205_1214()};
  Record PartnershipTotals{fac_layout_33500_1102()};   // the totals of all partnerships
  Record PropertyRecordCopy1{fac_layout_34010_595()};  // UK holiday lettings; before 2012 all UK property
  Record PropertyRecordCopy2{fac_layout_34010_595()};  // holiday lettings elsewhere in Europe
  Record PropertyRecordCopy3{fac_layout_34010_595()};  // other UK property
  bool PropertyFlag = false;                           // every property has ceased
  std::int32_t PropertyCount = 0;
  std::array<bool, 10> PropertyFlags{};  // by PropertyFlagPlace
  Record TrustsRecordCopy{fac_layout_37010_461()};

  Record MainReturnFlagsCopy{fac_layout_30010_47()};
  Record LifePoliciesAreaCopy{fac_layout_30300_133()};
  Record PensionContributionsAreaCopy{fac_layout_30500_261()};
  Record ReliefsAreaCopy{fac_layout_30600_316()};
  Record SavingsAreaCopy{fac_layout_30100_331()};
  Record PensionsBenefitsAreaCopy{fac_layout_30200_183()};
  Record OtherIncomeAreaCopy{fac_layout_30400_82()};
  UnrecordedAmounts Unrecorded;

  Record CapitalGainsSummaryCopy{fac_layout_65000_1359()};
  std::vector<CGTGainsItem> CgtGainsRecords;
  CGTLossTotals CgtTotalsRecord;

  std::int32_t ReturnStatusValue = 0;  // accounting periods that may use the short pages
  bool AdditionalInfoRequired = false;
  bool ClientIsSelfAssessingFlag = false;

  FigureArray<AllowanceFigure, 6> AllowanceFigures;
  std::int32_t MarriageAllowanceTransfer = 0;  // 1 received, 2 given
  bool SpouseDiedInYear = false;               // of a client with such a transfer
  FigureArray<ReliefFigure, 8> ReliefFigures;
  bool Class2Voluntary = false;
  double Class2AmountDue = 0;
  bool Class2AmountDueFlag = false;  // worked out, not entered
  double Class2AmountEntered = 0;    // whether it is due or not
  bool ShareFisherman = false;
  FigureArray<NicFigure, 34> NicFigures;
  std::int32_t RateSelector = 0;  // the student loan plan: 1, 2, or 3 for plan 4
  bool RerunFlag = false;         // the box computation runs its second pass

  FigureArray<SundryFigure, 24> SundryFigures;
  std::int32_t OtherIncomeValue1 = 0;                             // the latest year of the earlier years' receipts
  std::int32_t OtherIncomeValue2 = 0;                             // their number
  std::vector<std::pair<std::int32_t, double>> OtherIncomeItems;  // year and amount of each
  std::vector<InvestmentReliefItem> ReliefItems1, ReliefItems2;   // enterprise and seed enterprise shares
  std::int32_t HicbcNumberOfChildren = 0;
  bool PensionChargesFlag = false;

  DisguisedRemunerationFigures DisguisedRemuneration;
  CoronavirusSupportFigures CoronavirusSupport;
  FigureArray<PropertyAllowanceFigure, 10> PropertyAllowanceFigures;

  FigureArray<OnlyResults, 12> AccumulatedResults;
  FigureArray<OnlyResults, 8> AccumulatedResults2;
  double TrackerBalance = 0;  // foreign tax credit relief on income
  bool TrackerBalanceFromYearData = false;
  double AccumulatedResult9033 = 0;
  FigureArray<OnlyResults, 88> ReturnCalcFigures;
  FigureArray<FinanceCostFigure, 21> ResidentialFinanceCostFigures;
  bool AllowancesOverride = false;
  FigureArray<AllocationFigure, 16> AllowanceAllocation;
  FigureArray<IncomeTaxFigure, 111> IncomeTaxResults;
  std::string ClaimReason;
  FigureArray<MinistersLloydsFigure, 7> MinistersLloydsFigures;
  std::vector<std::string> OtherIncomeTexts1, OtherIncomeTexts2;
  FigureArray<ForeignLloydsFigure, 5> ForeignLloydsFigures;
  bool NoReturnPagesFlag = false;  // the client has no figures at all
  FigureArray<OnlyResults, 12> HicbcFigures;
  mm_buffer ReliefsMoney;  // losses of a trade before it became a company's
  FigureArray<OnlyResults, 27> CappedReliefFigures;
  FigureArray<OnlyResults, 39> CappedReliefFigures2;
  FigureArray<LoanFigure, 70> LoanAndSlicingFigures;
  double RunFigure1 = 0, RunFigure2 = 0;
  bool Exclusion131 = false, Exclusion143 = false;  // of a non-resident: HMRC would work out another tax
  std::bitset<512> StoredResults;                   // see result_was_stored in numbered_figures.h
};

// What is loaded for a client's year, and lists that only reports and returns read.
struct LoadedFigures {
  struct Run {
    std::filesystem::path practice;
    PMCO_INT_REF client;
    int tax_year;
  };
  std::optional<Run> LastRun;
  HeldJson OnlineCalcOutput;  // an object with members, or null
  HeldJson OnlineRates;

  std::vector<PersonalTax::Data::SocialInvestmentTaxReliefData> ReliefRecordList;
  std::vector<PatentRoyaltyPayment> ReliefRecordList2;
  std::vector<PersonalTax::Data::PreIncorporationLossesData> ReliefRecordList3;
  std::vector<ForeignLifePolicyGainLine> ForeignLifePolicyGainLines;
  std::vector<GainsDataForTSR> SlicingItems;
  std::vector<EmploymentEarnings> EmploymentEarningsItems;

  RatesData Rates;  // the run may change its entries
  PersonalTax::Data::ResidenceData Residence;
  PersonalTax::Data::TaxpayerStatusRateOfIncomeTaxData TaxpayerStatus;
  PersonalTax::TrustSettlementTotals SettlorInterestedTrustTotals, IncomeChargeableOnSettlorsTotals;
  PersonalTax::Data::HighIncomeChildBenefitChargeData Hicbc;
  PersonalTax::Data::WinterPaymentChargesData WinterPaymentCharges;
  PersonalTax::Data::PensionChargesData PensionCharges;
  PersonalTax::Data::PensionChargesPayerParentData PensionChargesPayerParent;
  PersonalTax::Data::AnnualAllowanceExcessPaymentChildData AnnualAllowanceExcessPayment;
  PersonalTax::Data::OverseasPensionTransferPaymentChildData OverseasPensionTransferPayment;
  PersonalTax::Data::UnauthorisedPaymentChildData UnauthorisedPayment;
  PersonalTax::Data::OverseasPensionContributionsPaymentChildData OverseasPensionContributionsPayment;
  PersonalTax::Data::CTCAllowanceData CtcAllowance;
  PersonalTax::CTCAllowanceCalc CtcAllowanceCalc;
  PersonalTax::TemporaryForeignTotals ForeignTotals;
  std::optional<PersonalTax::Data::MinistersData> Ministers;  // none for a client who is no minister
  CappedReliefsTotals CappedReliefs;
  std::optional<PersonalTax::CGT_FTCR> CgtFtcr;  // once the run knows the gains
};

class TaxData : public TaxFigures, public LoadedFigures {
 public:
  TaxData() = default;
  TaxData(const TaxData&) = delete;
  TaxData& operator=(const TaxData&) = delete;

  bool ComputationFileFound = false;  // set before Load

  void begin_run();  // of the current client and year
  // Whether that was the last run.
  bool is_of(const PMCO_INT_REF& client, int tax_year) const;
  bool is_of_other_practice() const;  // which may have a client of the same number

  // An online result counts only when it has members.
  bool has_online_result() const;
  // After a run. The worksheets know the tax of 2000 to 2007; other years need a computation file or the online
  // calculation.
  bool has_tax_figure(int tax_year) const;

  // As new: nothing of the last client is left.
  void Reset();
  // Before the box computation is repeated: sets what adding stores gathered to 0, and nothing else.
  void ClearAccumulatedResults();

  void Load(const PMCO_INT_REF& client, std::int32_t tax_year);
  // A part of it, and again once the run knows that the client underwrites at Lloyd's.
  void LoadClass2(const PMCO_INT_REF& client, std::int32_t tax_year, bool is_underwriter);
  // After the figures of a run are known. `figures_are_sound`: a computation ran, and no file, box or store failed.
  // Without that nothing is written to the client's records and no computed figure is warned about.
  void FinishComputation(const PMCO_INT_REF& client, std::int32_t tax_year, bool figures_are_sound);
  void RoundPensionChargeFigures(std::int32_t tax_year);
  void LoadStudentLoanEarnings(const PMCO_INT_REF& client);
  const std::vector<EmploymentEarnings>& GetStudentLoanEarnings() const { return EmploymentEarningsItems; }

  void CreateCgtFtcr(std::int32_t client_id, double annual_exempt_amount);  // from the gains summary and the rates
  double GetTotalFtcrOnGains() const;
  double GetCgtExemptionEntrepBand() const { return CgtFtcr ? CgtFtcr->GetExemptionEntrepBand() : 0; }
  double GetCgtExemptionLowerBand() const { return CgtFtcr ? CgtFtcr->GetExemptionLowerBand() : 0; }
  double GetCgtExemptionBasicBand() const { return CgtFtcr ? CgtFtcr->GetExemptionBasicBand() : 0; }
  double GetCgtExemptionResPropBand() const { return CgtFtcr ? CgtFtcr->GetExemptionResPropBand() : 0; }
  double GetCgtExemptionCarriedInterestBand() const { return CgtFtcr ? CgtFtcr->GetExemptionCarriedInterestBand() : 0; }
  double GetLossesAvailableAgainstNrcgtGains() const;

  // Whoever registers is handed the record when a client's year has been computed, but not for the other years and the
  // spouse that this took. No run can begin meanwhile. Null unregisters.
  using Callback = void (*)(TaxData&);
  static void SetTaxDataCallback(Callback callback);
  void NotifyTaxDataCallback();
};

TaxData& tax_data();

}  // namespace quay
