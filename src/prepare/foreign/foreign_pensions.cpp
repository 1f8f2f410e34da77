#include "prepare/foreign/foreign_pensions.h"

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/foreign/foreign_source.h"
#include "records/fields/foreign.h"
#include "records/fields/foreign_sources.h"
#include "records/fields/income_source.h"
#include "records/fields/planner.h"
#include "records/main_return.h"
#include "rules/foreign_pages.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = income_source_page;

constexpr ForeignSourceFields pension_fields() {
  using namespace foreign_pension;
  namespace payment = foreign_pension_payment;
  return {"Pension",
          kRecord,
          payment::kRecord,
          kClaimsReliefForNewResidents,
          payment::kGross,
          payment::kForeignTax,
          payment::kUkTax,
          kClaimsForeignTaxRelief,
          kCountry,
          kCountryUntil2007,
          PrecedingYearFields{{kBegan, kEnded, kPriorYearIncome, kTaxpayerElection, kRevenueElection},
                              kPriorYearTax,
                              kName,
                              "Foreign Pensions"}};
}

constexpr ForeignSourceFields benefit_fields() {
  using namespace foreign_benefit;
  namespace payment = foreign_benefit_payment;
  return {"Social Security Benefits",
          kRecord,
          payment::kRecord,
          kClaimsReliefForNewResidents,
          payment::kGross,
          payment::kForeignTax,
          payment::kUkTax,
          kClaimsForeignTaxRelief,
          kCountry,
          kCountryUntil2007,
          PrecedingYearFields{{kBegan, kEnded, kPriorYearIncome, kTaxpayerElection, kRevenueElection},
                              kPriorYearTax,
                              kName,
                              "Foreign Social Security Benefits"}};
}

// Not on the remittance basis (ITEPA 2003 s575), unless the client says so: Irish pensions kept it.
bool has_tenth_deducted(const Record& pension) {
  const char answer = pension.letter(foreign_pension::kHasTenthDeducted);
  return answer == 'Y' || (answer != 'N' && !tax_data().Residence.get_ClaimingRemittanceBasis());
}

void deduct_untaxed_part(ForeignSource& pension) {
  if (!has_tenth_deducted(pension.entered.record)) return;
  mm_buffer taxable = excess(
      pension.taxable(), untaxed_part_of_foreign_pension(pension.page.money(page::kGross), current_client().tax_year));
  RoundUpForYear(taxable);
  pension.page.set_money(page::kTaxable, taxable);
}

}  // namespace

bool PrepareForeignPensions(ForeignIncome& income) {
  Record& planner = main_return_areas().planner;
  std::vector<ForeignSource> pensions = read_foreign_sources(pension_fields());
  for (ForeignSource& pension : pensions) {
    deduct_untaxed_part(pension);
    write_foreign_source(income, pension, {pension.taxable()});
    add_fields(income.record,
               {{foreign_page::kOtherIncome, page::kTaxable}, {foreign_page::kUkTaxOnOtherIncome, page::kUkTax}},
               pension.page);
    add_count(planner, planner_page::kOtherPensionCount);
    add_fields(planner,
               {{planner_page::kOtherPensions, page::kTaxable},
                {planner_page::kTaxOnOtherPensions, page::kUkTax},
                {planner_page::kForeignTaxOnPensions, page::kForeignTax}},
               pension.page);
  }
  return !pensions.empty();
}

bool PrepareForeignBenefits(ForeignIncome& income) {
  Record& planner = main_return_areas().planner;
  const std::vector<ForeignSource> benefits = read_foreign_sources(benefit_fields());
  for (const ForeignSource& benefit : benefits) {
    write_foreign_source(income, benefit, {benefit.taxable()});
    income.record.add(foreign_page::kOtherIncome, benefit.taxable());
    add_uk_tax_where_asked_for(income, benefit);
    add_count(planner, planner_page::kStatePensionCount);
    planner.add(planner_page::kStateBenefits, benefit.taxable());
  }
  return !benefits.empty();
}

}  // namespace quay
