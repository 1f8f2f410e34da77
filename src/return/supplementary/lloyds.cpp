// SA103L: an underwriter at Lloyd's.

#include "records/fields/lloyds.h"

#include "return/supplementary/amount_rows.h"
#include "return/supplementary/national_insurance.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace lloyds_page;

class LloydsPage {
 public:
  explicit LloydsPage(int tax_year) : year_(tax_year) {}

  void write() const {
    write_uk_income();
    write_foreign_income();
    write_receipts_and_expenses();
    write_foreign_tax();
    write_profit_or_loss();
  }

 private:
  mm_buffer of(MoneyField field) const { return figures_.money(field); }
  void section(const std::string& name, std::initializer_list<AmountRow> rows) const {
    write_amounts(page_.below(name), year_, rows);
  }

  // The box for accrued income can't be below zero, so an allowance comes off the interest itself.
  void write_uk_income() const {
    const mm_buffer tax = of(kTaxOnUkInterest), accrued = not_below_zero(of(kAccruedIncome));
    const mm_buffer paid_gross = of(kUntaxedInterest) + (is_zero(of(kNationalSavingsTax)) ? of(kNationalSavings) : 0);
    const mm_buffer untaxed = excess(paid_gross, accrued - of(kAccruedIncome));
    section("UKIncome/UKInterest",
            {{"BankEtcAndGiltUntaxedInterest", untaxed},
             {"AccruedIncomeSchemeAggregateAmount", accrued},
             {"TaxedUnitTrustEtcInterest", of(kUkInterestAfterAccruals) - untaxed - accrued - tax},
             {"TaxTakenOff", tax},
             {"TotalUKInterestAndTaxTakenOff", of(kUkInterestAfterAccruals)}});
    const mm_buffer dividends = of(kIncomeOfFunds) - figures_.sum({kUkInterestAfterAccruals, kForeignIncome});
    section("UKIncome/UKDividends",
            {{"StockDividendsAmountReceived", of(kStockDividends)},
             {"BonusIssuesOfSecuritiesAndRedeemableShares", of(kDistributionsNet)},
             {"OtherDistributionsAmountReceived", dividends - figures_.sum({kStockDividends, kDistributionsNet})},
             {"TotalUKDividendsAndDistributions", dividends}});
  }

  // The amounts are those after tax.
  void write_foreign_income() const {
    const mm_buffer foreign_tax = figures_.sum({kForeignTaxOnForeignInterest, kForeignTaxOnOtherForeignIncome});
    const mm_buffer uk_tax = figures_.sum({kUkTaxOnForeignInterest, kUkTaxOnOtherForeignIncome});
    section("ForeignIncome/Interest",
            {{"ForeignInterestEtcAmount", figures_.sum({kForeignInterest, kOtherForeignIncome}) - foreign_tax - uk_tax},
             {"ForeignTaxDeducted", foreign_tax},
             {"UKTaxDeducted", uk_tax}});
    section("ForeignIncome/Dividends", {{"NonUKDividendsAmount", of(kForeignDividendsNet)},
                                        {"ForeignTaxDeducted", of(kForeignTaxOnForeignDividends)},
                                        {"UKTaxDeducted", of(kUkTaxOnForeignDividends)},
                                        {"TotalNonUKIncome", of(kForeignIncome)}});
  }

  // HMRC wants the results of all syndicates as one profit or one loss.
  void write_receipts_and_expenses() const {
    const mm_buffer set_off = smaller(of(kSyndicateProfits), of(kSyndicateLosses));
    section("OtherReceipts", {{"AggregateSyndicateProfits", of(kSyndicateProfits) - set_off},
                              {"SpecialReserveFundNetWithdrawalRelease", of(kReserveFundWithdrawal)},
                              {"StopLossRecoveries", of(kStopLossRecoveries)},
                              {"CompensationReceipts", of(kCompensation)},
                              {"RepaymentOfForeignTaxDeduction", of(kForeignTaxRepaid)},
                              {"OtherNonsyndicateIncome", figures_.sum({kOtherReceipts, kBox3L58D})},
                              {"TotalOtherLloydsReceipts", of(kReceipts) - set_off}});
    page_.amount("TotalLloydsIncome", of(kIncome) - set_off);
    section("LossesAndExpenses",
            {{"AggregateSyndicateLosses", of(kSyndicateLosses) - set_off},
             {"SpecialReserveFundNetTransfer", of(kReserveFundTransfer)},
             {"StopLossPremiumsPaid", of(kStopLossPremiums)},
             {"PersonalQuotaShareAndExeatPremiums", of(kQuotaSharePremiums)},
             {"EstateProtectionPlanPremiums", of(kEstateProtectionPremiums)},
             {"UnderwritingLoanInterest", of(kLoanInterest)},
             {"LloydsMembersAssociationExpenses", of(kAssociationExpenses)},
             {"MembersAgentProfitCommissionAndSalaries", figures_.sum({kAgentsCommission, kAgentsCommissionOf1997})},
             {"BankGuaranteelettersOfCreditFees", of(kGuaranteeFees)},
             {"AccountancyFees", of(kAccountancyFees)},
             {"OtherLloydsExpenses", figures_.sum({kOtherExpenses, kBox3L65})},
             {"TotalLossesAndExpenses", of(kExpenses) - set_off}});
  }

  void write_foreign_tax() const {
    section("ForeignTax", {{"ForeignTaxOnPersonalFundIncome", of(kForeignTaxOnFunds)},
                           {"USIncomeTaxPaid", of(kUnitedStatesTax)},
                           {"CanadianTaxPaid", of(kCanadianTax)},
                           {"SyndicateForeignTax", of(kSyndicatesForeignTax)},
                           {"AdditionalPaymentsOfForeignTax", of(kFurtherForeignTax)},
                           {"TotalForeignTax", of(kForeignTax)}});
  }

  void write_profit_or_loss() const {
    write_amounts(page_, year_, {{"ProfitAmount", of(kProfit)}, {"LossAmount", of(kLoss)}});
    section("TaxableProfits", {{"ProfitAmount", of(kProfit)},
                               {"ForeignTaxClaimedAsDeduction", smaller(of(kForeignTaxDeducted), of(kProfit))},
                               {"UnusedLossesBroughtForward", of(kLossBroughtForwardUsed)}});
    page_.below("TaxableProfits").amount_or_nil("TotalTaxableProfits", of(kTaxableProfit));
    section("AllowableLosses", {{"LossAmount", of(kLoss)},
                                {"ForeignTaxClaimedAsDeduction", of(kForeignTaxInLoss)},
                                {"LossForTheYear", of(kAllowableLoss)},
                                {"LossOffsetAgainstOtherIncome", of(kLossAgainstIncome)},
                                {"LossCarriedBack", of(kLossCarriedBack)},
                                {"UnusedLossesToCarryForward", of(kLossLeft)}});
    const mm_buffer earlier = tax_data().MinistersLloydsFigures[MinistersLloydsFigure::kLloydsLossBroughtForward];
    section("LossesReconciliation",
            {{"LossesBroughtForward", earlier},
             {"LossesUsedAgainstProfitsOfYear", of(kLossBroughtForwardUsed)},
             {"UnusedLossFromTheYear", of(kLossLeft)},
             {"TotalLossToCarryForward", earlier + of(kLossLeft) - of(kLossBroughtForwardUsed)}});
  }

  const int year_;
  const Record& figures_ = tax_data().LloydsRecordCopy;
  const EntryGroup page_{"SA103L"};
};

}  // namespace

void FillSA103L(PersonalTaxReturn& filler) {
  LloydsPage(filler.m_taxYear).write();
  offer_national_insurance_boxes(filler, EntryGroup("SA103L/NICs"), Class4NicPage::kLloyds);
}

}  // namespace quay
