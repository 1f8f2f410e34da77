// SA107: income from trusts and estates, after the tax that they have paid.

#include "records/fields/trusts.h"

#include "return/supplementary/amount_rows.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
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
  page.text("AnyOtherInformationSpace", filler.cleanupString(note.get_Lines()));

  filler.TestEstateIncomeDividendExclusion(income.amount(kEstateDividendsNet));
  filler.TestTaxDueOnTrustIncNonResExclusion(income.amount(kDiscretionaryNet));
  filler.TestNonResidentTaxExcludedIncomeTRU12Exclusion();
}

}  // namespace quay
