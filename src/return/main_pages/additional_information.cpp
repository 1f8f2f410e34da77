// SA101: the less common kinds of income, reliefs and charges.

#include <algorithm>
#include <utility>

#include "engine/client/year_records.h"
#include "platform/text/text.h"
#include "prepare/year_sources.h"
#include "records/fields/employment.h"
#include "records/fields/main_return.h"
#include "records/fields/ministers.h"
#include "records/fields/return_details.h"
#include "records/fields/share_schemes.h"
#include "records/session_files.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "return/main_pages/transfers.h"
#include "return/return_text.h"
#include "store/return_details.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace main_return_page;

std::string pounds(double amount) {
  return "£" + plain_amount(amount);
}

void fill_gilts_and_distributions() {
  const Record& savings = tax_data().SavingsAreaCopy;
  const EntryGroup gilts("SA101/GiltEdgeSecuritiesInterest");
  gilts.amount("NetGiltInterest", savings.money(kOtherSavingsNet));
  gilts.amount("TaxTakenOffGiltInterest", savings.money(kOtherSavingsTax));
  gilts.amount("GrossGiltInterest", savings.money(kOtherSavingsGross));
  const EntryGroup distributions("SA101/StockDistributionsAndLoansWrittenOff");
  distributions.amount("StockDividends", savings.money(kStockDividends));
  distributions.amount("BonusIssuesOfSecuritiesAndRedeemableShares", savings.money(kNonQualifyingDistributions));
  distributions.amount("CloseCompanyLoansWrittenOffOrReleased", savings.money(kCloseCompanyLoansWrittenOff));
}

// The boxes have room for the years of one policy; those of several stand in a note.
void fill_life_policies(PersonalTaxReturn& filler) {
  constexpr struct {
    const char* section;
    MoneyField gains;
    NumberField years;
  } kKinds[] = {{"LifeInsuranceGainsTaxTreatedAsPaid", kTaxedPolicyGains, kTaxedPolicyYears},
                {"LifeInsuranceGainsNoTaxTreatedAsPaid", kUntaxedPolicyGains, kUntaxedPolicyYears},
                {"LifeInsuranceGainsFromVoidedISAs", kVoidIsaPolicyGains, kVoidIsaPolicyYears}};
  const Record& policies = tax_data().LifePoliciesAreaCopy;
  const bool has_several = is_positive(filler.m_chargeableEventGains);
  const EntryGroup boxes("SA101/LifeInsuranceGains");
  for (const auto& [section, gains, years] : kKinds) {
    if (is_zero(policies.money(gains))) continue;
    boxes.below(section).amount("AmountOfGain", policies.money(gains));
    if (!has_several) boxes.below(section).count("NumberOfYears", policies.integer(years));
  }
  boxes.amount("TaxTakenOffGainsFromVoidedISAs", policies.money(kVoidIsaPolicyTax));
  boxes.amount("DeficiencyRelief", policies.money(kDeficiencyRelief));
  if (!has_several) return;

  std::string note;
  for (const GainsDataForTSR& gain : tax_data().SlicingItems) {
    note += gain.company + (gain.policy.empty() ? "" : ' ' + gain.policy) + ": gain " + pounds(gain.amount) +
            strprintf(", years %d.\n", gain.years);
  }
  filler.AddInfo("Life Insurance Gains", note);
}

void fill_receipts_of_earlier_years(PersonalTaxReturn& filler) {
  const TaxData& figures = tax_data();
  const mm_buffer receipts = figures.SundryFigures[SundryFigure::kEarlierYearsReceipts];
  if (is_zero(receipts)) return;
  const EntryGroup boxes("SA101/BusinessTaxedIncome");
  boxes.amount("PostCessationOrOtherBusinessReceipts", receipts);
  boxes.text("TaxYearIncomeToBeTaxed", PersonalTaxReturn::TaxYearString(figures.OtherIncomeValue1));
  if (figures.OtherIncomeItems.size() == 1) return;

  std::string note;
  for (const auto& [year, amount] : figures.OtherIncomeItems) {
    note += pounds(amount) + " to be taxed in " + PersonalTaxReturn::TaxYearString(year) + ".\n";
  }
  filler.AddInfo("Business Receipts Taxed as Income of an Earlier Year", note);
}

// Of the employments and of a minister's post together.
void fill_lump_sums(const EntryGroup& boxes) {
  using namespace employment_page;
  constexpr double kMostExempt = 30000;  // that the box takes, however many employments have ended
  const Record &jobs = tax_data().EmploymentRecordCopy, &post = tax_data().MinistersRecordCopy;
  const auto& of_post = tax_data().MinistersLloydsFigures;
  const mm_buffer tax = jobs.money(kTaxOnLumpSums) + post.money(ministers_page::kTaxOnLumpSums);
  boxes.amount("LumpSums_LumpSumSalariesAndOtherPayments",
               jobs.money(kLumpSumsTaxedInFull) + post.money(ministers_page::kLumpSumsTaxedInFull));
  boxes.amount("LumpSums_LumpSumsOrBenefitsFromRetirementSchemes",
               jobs.money(kRetirementLumpSums) + post.money(ministers_page::kRetirementLumpSums));
  boxes.amount("LumpSums_RedundancyAndOtherCompensationPayments",
               jobs.money(kTaxableCompensation) + post.money(ministers_page::kTaxableLumpSum));
  boxes.amount("LumpSums_TaxTakenOff", tax);
  const bool tax_is_with_pay = jobs.yes(kLumpSumTaxIsInPay) || is_above(jobs.money(kTaxDeducted), jobs.sum(kCashPay));
  boxes.flag("TaxTakenOffLumpSumsLeftBlank", tax_is_with_pay && is_zero(tax) && is_positive(jobs.money(kTaxDeducted)));
  boxes.amount("RetirementAndOtherExemptions",
               jobs.money(kTaxFreeRetirementLumpSums) + of_post[MinistersLloydsFigure::kTaxFreeRetirementLumpSums]);
  boxes.amount("CompensationAndLumpSumExemption",
               smaller(jobs.money(kLumpSumExemption) + of_post[MinistersLloydsFigure::kLumpSumExemption], kMostExempt));
  boxes.amount("DisabilityAndForeignServiceDeduction",
               jobs.money(kForeignServiceAndDisability) + of_post[MinistersLloydsFigure::kForeignServiceAndDisability]);
}

// Those that the income of a minister's post has room for. HMRC would take more of them off other earnings.
struct MinistersDeductions {
  mm_buffer earnings_not_taxed, foreign_tax;
};

MinistersDeductions ministers_deductions() {
  namespace entered = ministers_other_income;
  const Record post = read_year_record(entered::kRecord);
  const mm_buffer income = to_pounds(
      not_below_zero(tax_data().MinistersRecordCopy.sum({ministers_page::kNetEarnings, ministers_page::kOtherIncome})),
      kTruncate);
  const mm_buffer not_taxed = smaller(to_pounds(post.money(entered::kForeignEarningsNotTaxed), kRoundUp), income);
  return {not_taxed, smaller(to_pounds(post.money(entered::kForeignTaxDeducted), kRoundUp), income - not_taxed)};
}

void fill_employment_extras(PersonalTaxReturn& filler) {
  using namespace employment_page;
  const TaxData& figures = tax_data();
  const Record& jobs = figures.EmploymentRecordCopy;
  const auto [earnings_not_taxed, foreign_tax] = ministers_deductions();
  const EntryGroup boxes("SA101/SharesEmploymentCompensationsAndDeductions");
  boxes.amount("ShareSchemesTaxableAmount", figures.ShareSchemesRecordCopy.money(share_schemes_page::kTaxableAmount));
  boxes.amount("TaxTakenOffShareSchemes", figures.ShareSchemesRecordCopy.money(share_schemes_page::kTaxPaid));
  fill_lump_sums(boxes);
  boxes.amount("SeafarersEarningsDeduction", jobs.money(kSeafarersDeduction));
  boxes.amount("NonUKTaxableForeignEarnings", jobs.money(kForeignEarningsNotTaxed) + earnings_not_taxed);
  boxes.amount("ForeignTaxNoForeignTaxCreditReliefClaim", jobs.money(kForeignTaxDeducted) + foreign_tax);
  boxes.amount("UKpatentRoyaltyPaymentsMade", figures.Unrecorded.PatentRoyaltyPayments);
  boxes.amount("DisguisedRemuneration", figures.DisguisedRemuneration.NonPAYEEmploymentIncome +
                                            figures.DisguisedRemuneration.CurrentYearTaxableIncome);
  // HMRC takes no such claim without a note.
  if (is_positive(jobs.money(kSeafarersDeduction))) {
    filler.AddInfo("Seafarers' Earnings Deduction",
                   "Deduction claimed: " + pounds(jobs.amount(kSeafarersDeduction)) + '.');
  }
}

void note_investments(PersonalTaxReturn& filler, const std::string& scheme,
                      const std::vector<InvestmentReliefItem>& investments) {
  std::string note;
  for (const InvestmentReliefItem& investment : investments) {
    note += investment.company + (investment.reference.empty() ? "" : ", " + investment.reference) +
            (investment.issued == kNoDate ? "" : ", issued " + short_date(investment.issued)) + ": " +
            pounds(investment.amount) +
            (is_zero(investment.carried_back) ? "" : ", carried back " + pounds(investment.carried_back)) + ".\n";
  }
  filler.AddInfo(scheme, note);
}

void note_patent_royalties(PersonalTaxReturn& filler) {
  std::string note;
  for (const PatentRoyaltyPayment& payment : tax_data().ReliefRecordList2) {
    note += payment.payee + ' ' + short_date(payment.date) + ": " + pounds(payment.amount) + " net.\n";
  }
  filler.AddInfo("Patent Royalties", note);
}

// The boxes take no more than has relief.
mm_buffer subscribed(MoneyField shares, const std::string& scheme) {
  const mm_buffer paid = tax_data().ReliefsAreaCopy.money(shares);
  return smaller(paid, year_rates().find_figure("investment_reliefs." + scheme + "_limit").value_or(paid.amount));
}

void fill_other_reliefs(PersonalTaxReturn& filler) {
  const TaxData& figures = tax_data();
  const Record& reliefs = figures.ReliefsAreaCopy;
  const EntryGroup boxes("SA101/OtherTaxReliefs");
  boxes.amount("VentureCapitalTrustShareSubscriptions", subscribed(kVctSubscriptions, "venture_capital_trust"));
  boxes.amount("EnterpriseInvestmentSchemeShareSubscriptions", subscribed(kEisSubscriptions, "enterprise_investment"));
  boxes.amount("CommunityInvestmentTrustRelief", reliefs.money(kCommunityInvestments));
  boxes.amount("AnnuitiesAndAnnualPayments", reliefs.money(kAnnualPayments));
  boxes.amount("QualifyingLoanInterest", reliefs.money(kQualifyingLoanInterest));
  boxes.amount("PostCessationAndOtherLosses", reliefs.money(kPostCessationAndOtherLosses) +
                                                  figures.OtherIncomeAreaCopy.money(kOtherLossesAgainstIncome));
  boxes.amount("PreincorporationLosses", figures.ReliefsMoney);
  boxes.amount("MaintenanceOrAlimonyPayments", reliefs.money(kMaintenanceRelief));
  boxes.amount("TradeUnionEtcDeathBenefitPayments", reliefs.money(kDeathBenefitPayments));
  boxes.amount("EmployersWidowsOrphansEtcBenefitScheme", reliefs.money(kWidowsAndOrphansRelief));
  boxes.amount("BonusSecurityRedemptionDistributionRelief", reliefs.money(kBonusSecuritiesRelief));
  boxes.amount("SeedEnterpriseInvestmentSchemeAmount", subscribed(kSeisSubscriptions, "seed_enterprise_investment"));
  boxes.amount("SocialInvestmentTaxRelief", reliefs.money(kSocialInvestments));
  boxes.amount("NondeductibleLoanInterest", reliefs.money(kResidentialLoanInterest));
  note_investments(filler, "Enterprise Investment Scheme", figures.ReliefItems1);
  note_investments(filler, "Seed Enterprise Investment Scheme", figures.ReliefItems2);
  note_patent_royalties(filler);
}

void fill_losses(PersonalTaxReturn& filler) {
  using namespace PersonalTax::Data;
  const TaxData& figures = tax_data();
  const EntryGroup boxes("SA101/OtherInformation/IncomeTaxLosses");
  boxes.amount("EarlierYearsIncomeTaxLosses", figures.OtherIncomeAreaCopy.money(kOtherLossesUsed));
  boxes.amount("UnusedIncomeTaxLossesCarriedForward",
               larger(figures.OtherIncomeAreaCopy.money(kOtherLossesCarriedForward),
                      figures.ForeignLloydsFigures[ForeignLloydsFigure::kOtherIncomeLoss]));

  const mm_buffer loss = data_of<ReturnDetailsDA>(filler.m_clientRef, filler.m_taxYear).get_NextYearsLoss();
  const double reclaimed = figures.IncomeTaxResults[IncomeTaxFigure::kReclaimedNow];
  if (is_positive(loss)) {
    boxes.amount("NextYearsTradingAndCapitalLossesRelief", loss);
    boxes.text("YearForWhichReliefClaimed", PersonalTaxReturn::TaxYearString(filler.m_taxYear));
    filler.AddInfo("Relief for a Loss of " + PersonalTaxReturn::TaxYearString(filler.m_taxYear + 1),
                   "Loss " + pounds(loss.amount) + ", tax reclaimed now " + pounds(reclaimed) + '.');
  } else if (is_positive(reclaimed) && filler.m_internetReturn) {
    filler.refuse("Tax is reclaimed now for the next year, and HMRC wants to know the loss: give \"next_years_loss\".");
  }
}

void fill_pension_charges() {
  constexpr std::pair<const char*, Datum> kCharges[] = {
      {"LumpSumPensionBenefitsInExcessOfALA", Datum::kLumpSumsAboveTheLifetimeAllowance},
      {"NonlumpSumPensionBenefitsExceedingALA", Datum::kPensionsAboveTheLifetimeAllowance},
      {"LifetimeAllowanceTaxPaid", Datum::kLifetimeAllowanceChargePaid},
      {"AmountSavedExceedingAnnualAllowance", Datum::kPensionSavingsAboveTheAllowance},
      {"AnnualAllowanceTaxPaidByPensionScheme", Datum::kAnnualAllowanceChargePaid},
      {"AmountSavedExceedingSpecialAnnualAllowance", Datum::kPensionSavingsAboveTheSpecialAllowance},
      {"AmountExceedingSpecialAnnualAllowanceAt30Percent", Datum::kSuchSavingsRelievedAtTheAdditionalRate},
      {"PensionBenefitTransferredSubjectToOTC", Datum::kPensionsTransferredAbroad},
      {"TaxPaidByPensionSchemeOnOTC", Datum::kOverseasTransferChargePaid},
      {"UnauthorisedPaymentNotSubjectToSurcharge", Datum::kUnauthorisedPensionPayments},
      {"UnauthorisedPaymentSubjectToSurcharge", Datum::kUnauthorisedPensionPaymentsWithSurcharge},
      {"ForeignTaxPaidOnUnauthorisedPayment", Datum::kForeignTaxOnUnauthorisedPayments},
      {"OverseasPensionContributionShortServiceRefund", Datum::kRefundedPensionContributions},
      {"TaxableLumpSumDeathBenefit", Datum::kPensionLumpSumsForADeath},
      {"ForeignTaxPaid", Datum::kForeignTaxOnPaymentsFromAbroad}};
  const EntryGroup boxes("SA101/OtherInformation/PensionTaxAndLumpSums");
  for (const auto& [element, figure] : kCharges) boxes.amount(element, data_figure(figure));
  const std::string& of_payer = tax_data().PensionChargesPayerParent.get_PayerSchemeReference();
  boxes.text("PensionSchemeTaxRef",
             StripSpacesAndHyphens(of_payer.empty() ? tax_data().PensionCharges.get_Pension_Tax_Ref_No() : of_payer));
}

void fill_avoidance_schemes() {
  const EntryGroup boxes("SA101/OtherInformation/TaxAvoidanceSchemes");
  for (const Record& scheme : read_year_records(avoidance_scheme::kRecord)) {
    boxes.open();
    boxes.text("TaxAvoidanceSchemeReferenceNumber", scheme.text(avoidance_scheme::kReference));
    if (const int year = scheme.integer(avoidance_scheme::kYearOfAdvantage); year != 0) {
      boxes.text("ExpectedAdvantageTaxYear", PersonalTaxReturn::TaxYearString(year));
    }
  }
}

}  // namespace

void FillSA101(PersonalTaxReturn& filler) {
  fill_gilts_and_distributions();
  fill_life_policies(filler);
  fill_receipts_of_earlier_years(filler);
  fill_employment_extras(filler);
  fill_other_reliefs(filler);
  fill_married_couples_allowance(filler);
  fill_losses(filler);
  fill_pension_charges();
  fill_avoidance_schemes();
}

}  // namespace quay

bool PersonalTax::PersonalTaxReturn::AdditionalInfoFormRequired(const quay::PMCO_INT_REF& client, int tax_year) {
  using namespace quay;
  CElectronicTaxReturnDataAccess& store = CElectronicTaxReturnDataAccess::instance();
  CElectronicTaxReturnDataAccess of_return = std::exchange(store, {});
  const auto filler = Create(tax_year);
  filler->Initialise(client, tax_year, false);
  const OpenYear year(tax_year);
  FillSA101(*filler);
  return std::ranges::any_of(std::exchange(store, std::move(of_return)).entries(), &ReturnEntry::says_something);
}
