// SA107: income from trusts and estates, after the tax that they have paid.

#include "records/fields/trusts.h"

#include <cmath>

#include "engine/output/warnings.h"
#include "records/session_files.h"
#include "return/return_text.h"
#include "return/supplementary/amount_rows.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "rules/tax_years.h"
#include "store/page_notes.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace trusts_page;

void write_trusts(const Record& income, int year) {
  write_amounts(EntryGroup("SA107DiscretionaryIncomePayment"), year,
                {{"DiscretionaryIncomePaymentNetAmount", income.money(kDiscretionaryNet)},
                 {"PaymentsFromSettlorInterestedTrusts", tax_data().SettlorInterestedTrustTotals.get_GrossAmount()}});
  const EntryGroup entitlement("SA107NondiscretionaryIncomeEntitlementFromTrusts");
  write_amounts(entitlement, year,
                {{"NonDiscretionaryIncomeTaxedAtBasicRate", income.money(kNonSavingsNet)},
                 {"NonDiscretionaryIncomeTaxedAtLowerRate", income.money(kSavingsNet)},
                 {"NonDiscretionaryIncomeTaxedAtDividendRate", income.money(kDividendsNet)}});
  entitlement.flag("IncomeFromTrustsEtcNonResidentTrustees", income.yes(kHasNonResidentTrustees));
}

void write_settlors_income(int year) {
  const PersonalTax::TrustSettlementTotals& income = tax_data().IncomeChargeableOnSettlorsTotals;
  const mm_buffer at_trust_rate = income.get_BasicTrustNetAmount(), savings = income.get_SavingsTrustNetAmount();
  write_amounts(
      EntryGroup("SA107IncomeChargeableOnSettlors"), year,
      {{"NetSettlorIncomeTaxedAtBasicRate", income.get_BasicNetAmount()},
       {"NetSettlorIncomeTaxedAtLowerRate", income.get_SavingsNetAmount()},
       {"NetSettlorIncomeTaxedAtDividendRate", income.get_DividendNetAmount()},
       {"NetSettlorIncomeTaxedAtTrustRate", at_trust_rate + savings, 2008, 2008},
       {"NetSettlorIncomeTaxedAtTrustRate", at_trust_rate, 2009},
       {"SavingsIncomeAtTrustRate", savings, 2009},
       {"NetSettlorIncomeTaxedAtDividendTrustRate", income.get_DividendTrustNetAmount()},
       {"GrossSettlorIncomeToBeTaxedAtBasicRate", income.get_GrossBasicAmount()},
       {"GrossSettlorIncomeToBeTaxedAtLowerRate", income.get_GrossSavingsAmount()},
       {"AmountOfUKLifeInsurancePolicy", tax_data().IncomeTaxResults[IncomeTaxFigure::kTrustTaxOnPolicyGains]}});
}

void write_estates(const Record& income, int year) {
  // From 2023 dividends whose tax isn't repaid have no box of their own.
  const bool has_box = year < 2023;
  const mm_buffer non_payable = income.money(kNonPayableDividendRateNet);
  write_amounts(EntryGroup("SA107UKEstates"), year,
                {{"EstateIncomeTaxedAtBasicRate", income.money(kEstateNonSavingsNet)},
                 {"EstateIncomeTaxedAtLowerRate", income.money(kEstateSavingsNet)},
                 {"EstateIncomeTaxedAtDividendRate", income.money(kEstateDividendsNet) + (has_box ? 0 : non_payable)},
                 {"EstateIncomeTaxedAtNonrepayableBasicRate", income.money(kNonRepayableBasicRateNet)},
                 {"IncomeTaxedAtNonrepayableLowerRate", income.money(kNonRepayableLowerRateNet), 2008, 2022},
                 {"EstateIncomeAlreadyTaxedAt75dividendRate", income.money(kOldDividendRateNet), 2023},
                 {"IncomeTaxedAtNonpayableDividendRate", has_box ? non_payable : 0}});
  const auto& foreign = tax_data().SundryFigures;
  write_amounts(EntryGroup("SA107ForeignEstates"), year,
                {{"ForeignEstateIncome", foreign[SundryFigure::kForeignEstates]},
                 {"ReliefForUKTaxAccountedFor", to_pounds(foreign[SundryFigure::kUkTaxOnForeignEstates], kRoundUp)},
                 {"ForeignEstateIncomeFIGclaim", foreign[SundryFigure::kEstatesRelievedAsForeignIncome], 2026}});
}

// The page has no boxes for the tax: HMRC works it out from the income after tax, at the rates of the year.
std::string note_of_tax_at_other_rates(const Record& income) {
  const auto rate = [](const std::string& name) { return year_rates().figure("income_tax." + name + "_percent"); };
  const double basic = rate("bands.basic.rate"), savings = rate("savings.rate_in_basic_band");
  const double dividend = rate("dividends.ordinary_rate");
  const double trust = rate("trusts.trust_rate"), trust_dividend = rate("trusts.dividend_trust_rate");
  const PersonalTax::TrustSettlementTotals& settled = tax_data().IncomeChargeableOnSettlorsTotals;
  const struct {
    mm_buffer net, tax;
    double percent;
  } boxes[] = {{income.money(kDiscretionaryNet), income.money(kDiscretionaryTax), trust},
               {income.money(kNonSavingsNet), income.money(kNonSavingsTax), basic},
               {income.money(kSavingsNet), income.money(kSavingsTax), savings},
               {income.money(kDividendsNet), income.money(kDividendsTax), dividend},
               {income.money(kEstateNonSavingsNet), income.money(kEstateNonSavingsTax), basic},
               {income.money(kEstateSavingsNet), income.money(kEstateSavingsTax), savings},
               {income.money(kEstateDividendsNet), income.money(kEstateDividendsTax), dividend},
               {settled.get_BasicNetAmount(), settled.get_BasicTaxDeducted(), basic},
               {settled.get_SavingsNetAmount(), settled.get_SavingsTaxDeducted(), savings},
               {settled.get_DividendNetAmount(), settled.get_DividendTaxDeducted(), dividend},
               {settled.get_BasicTrustNetAmount(), settled.get_BasicTrustTaxDeducted(), trust},
               {settled.get_SavingsTrustNetAmount(), settled.get_SavingsTrustTaxDeducted(), trust},
               {settled.get_DividendTrustNetAmount(), settled.get_DivTrustTaxDeducted(), trust_dividend}};
  std::string note;
  for (const auto& [net, tax, percent] : boxes) {
    if (!is_above(std::abs((percent_of(net + tax, percent) - tax).amount), 1)) continue;
    const std::string line = "The tax on the net income of £" + plain_amount(net.amount) +
                             " from trusts or estates was £" + plain_amount(tax.amount) +
                             ", which is not at the rate of " + plain_amount(percent) + " per cent.";
    warn_about_pages(line + " HMRC will assume that rate, and so work out another tax.");
    note += '\n' + line;
  }
  return note;
}

}  // namespace

void FillSA107(PersonalTaxReturn& filler) {
  const Record& income = tax_data().TrustsRecordCopy;
  const int year = filler.m_taxYear;
  write_trusts(income, year);
  write_settlors_income(year);
  write_estates(income, year);
  const EntryGroup page("SA107");
  page.amount("ForeignTax", income.money(kEstateForeignTax));
  write_amounts(EntryGroup("SA107ResidentialProperty"), year,
                {{"ResidentialPropertyIncomeOrRestrictedFinanceCosts", income.money(kResidentialProperty), 2018},
                 {"UnusedResidentialFinanceCostsBroughtForward", income.money(kFinanceCostsBroughtForward), 2019}});
  const auto note = PersonalTax::Data::data_of<PersonalTax::Data::TrustsAdditionalInfoDA>(filler.m_clientRef, year);
  page.text("AnyOtherInformationSpace",
            filler.cleanupString(note.get_Lines() +
                                 (year >= kFirstYearOfDividendAllowance ? note_of_tax_at_other_rates(income) : "")));

  filler.TestEstateIncomeDividendExclusion(income.amount(kEstateDividendsNet));
  filler.TestTaxDueOnTrustIncNonResExclusion(income.amount(kDiscretionaryNet));
  filler.TestNonResidentTaxExcludedIncomeTRU12Exclusion();
}

}  // namespace quay
