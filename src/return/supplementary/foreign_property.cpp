// Land and property on the foreign pages.

#include <algorithm>
#include <utility>

#include "records/fields/foreign.h"
#include "return/supplementary/amount_rows.h"
#include "return/supplementary/lettings.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "rules/property.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;
namespace totals = foreign_property_totals;

// The lettings of one country and claim, with its lease premiums; or premiums alone.
struct Business {
  std::string country;
  bool claims_relief = false;
  const TemporaryForeignData* lettings = nullptr;
  mm_buffer premiums = {}, foreign_tax = {}, uk_tax = {};

  mm_buffer result() const {
    return premiums + (lettings ? lettings->get_AdjustedProfit() + lettings->get_AdjustedLoss() : mm_buffer());
  }
};

std::vector<Business> businesses_abroad() {
  const auto& sources = tax_data().ForeignTotals.GetDA().get_ForeignData();
  std::vector<Business> all;
  for (const TemporaryForeignData& source : sources) {
    if (source.get_Type() != ForeignTypes::Property) continue;
    all.push_back({source.get_CountryCode(), source.get_ClaimFTCR(), &source, 0, source.get_ForeignTax(),
                   source.get_SpecialWithholdingTax()});
  }
  for (const TemporaryForeignData& premium : sources) {
    if (premium.get_Type() != ForeignTypes::LeasePremium) continue;
    auto business = std::ranges::find_if(all, [&](const Business& other) {
      return other.country == premium.get_CountryCode() && other.claims_relief == premium.get_ClaimFTCR();
    });
    if (business == all.end()) business = all.insert(business, {premium.get_CountryCode(), premium.get_ClaimFTCR()});
    business->premiums += premium.get_IncomeBeforeTax();
    business->foreign_tax += premium.get_ForeignTax();
    business->uk_tax += premium.get_SpecialWithholdingTax();
  }
  std::erase_if(all, [](const Business& each) { return !each.lettings && is_zero(each.premiums + each.uk_tax); });
  return all;
}

class LandAndProperty {
 public:
  explicit LandAndProperty(PersonalTaxReturn& filler) : filler_(filler), year_(filler.m_taxYear) {}

  void write() const {
    for (const Business& business : businesses_) write_business(business);
    add_prepared_by_note(filler_, PropertyPlace::kAbroad);
    write_totals();
    if (filler_.m_internetReturn && year_ >= kFirstYearOfPropertyAllowance && !businesses_.empty()) check_claims();
  }

 private:
  mm_buffer loss_against_income() const {
    return tax_data().IncomeTaxResults[IncomeTaxFigure::kForeignPropertyLossesAgainstIncome];
  }

  void write_business(const Business& business) const {
    boxes_.open();
    if (!business.lettings || !filler_.IsClaimingRemittanceBasis()) write_accounts(business);
    if (year_ >= kFirstYearOfPropertyAllowance) boxes_.flag("TraditionalAccounting", is_business_abroad_traditional());
    boxes_.text("PropertyAbroadCountry", business.country);
    boxes_.amount_or_nil("PropertyAbroadProfitOrLoss", business.result());
    boxes_.amount("PropertyAbroadForeignTax", business.foreign_tax);
    boxes_.amount("PropertyAbroadSpecialWithholdingTax", business.uk_tax);
    boxes_.flag("PropertyAbroadClaimToFTCR", business.claims_relief);
    boxes_.amount("PropertyAbroadTotalAmount",
                  excess(business.result(), business.claims_relief ? mm_buffer() : business.foreign_tax));
    if (!business.lettings) return;
    filler_.TestForgnTaxAgainstForgnPropIncExclusion(*business.lettings, totals_.amount(totals::kLossCarriedForward));
  }

  void write_accounts(const Business& business) const {
    mm_buffer net = business.premiums;
    if (const TemporaryForeignData* lettings = business.lettings) {
      write_lettings(*lettings);
      net += lettings->get_RentAndOtherReceipts() - lettings->get_PropertyExpenses();
    }
    boxes_.amount("PremiumsPaidForLease", business.premiums);
    boxes_.amount_or_nil("NetProfitOrLoss", net);
    boxes_.amount_or_nil("AdjustedProfitOrLossForTheYear", business.result());
    if (&business != &businesses_.front()) return;
    boxes_.amount("UnusedResidentialFinanceCostsBroughtForward",
                  to_pounds(totals_.money(totals::kUnusedFinanceCosts), kRoundUp));
  }

  void write_lettings(const TemporaryForeignData& lettings) const {
    boxes_.count("NumberOfProperties", lettings.get_NumberOfProperties());
    write_amounts(boxes_, year_,
                  {{"TotalRentsAndOtherPropertyReceipts", lettings.get_RentAndOtherReceipts()},
                   {"PropertyIncomeAllowance", lettings.get_PropertyIncomeAllowance()},
                   {"PropertyExpenses", lettings.get_PropertyExpenses()},
                   {"PrivateUseAdjustment", lettings.get_PrivateUseAdjustment()},
                   {"BalancingCharges", lettings.get_BalancingCharges()},
                   {"CapitalAllowances", lettings.get_CapitalAllowances()},
                   {"LandlordsEnergySavingAllowance", lettings.get_LandlordsEnergySave()},
                   {"TenPercentWearAndTearAllowance", lettings.get_10PercentWearTear()},
                   {"ZeroEmissionCarAllowance", lettings.get_ZeroEmissionCarAllowance()},
                   {"ZeroEmissionGoodsVehicleAllowance", lettings.get_ZeroEmissionGoodsVehicleAllowance()},
                   {"CostsOfReplacingDomesticItems", lettings.get_ReplacingDomesticItems()},
                   {"TheStructuresAndBuildingsAllowance", lettings.get_StructuresAndBuildingsAllowance()},
                   {"ElectricChargePointAllowance", lettings.get_ElectricChargePointsAllowance()},
                   {"ResidentialFinanceCosts", lettings.get_ExcessFinanceCosts()}});
  }

  void write_totals() const {
    if (businesses_.empty()) return;
    const EntryGroup page("SA106");
    page.amount_or_nil("TotalAdjustedProfitOrLoss", totals_.money(totals::kProfitOrLoss));
    page.amount_or_nil("TotalTaxableAmount", totals_.money(totals::kChargeable));
    write_amounts(page, year_,
                  {{"LossBroughtForward", totals_.money(totals::kLossBroughtForward)},
                   {"TotalTaxableProfit", totals_.money(totals::kTaxableProfit)},
                   {"TotalForeignTaxTakenOff", totals_.money(totals::kForeignTax)},
                   {"TotalSpecialWithholdingTax", totals_.money(totals::kUkTax)},
                   {"PropertyAbroadTotalClaimedFIGregime", totals_.money(totals::kRelievedForNewResidents)},
                   {"LossSetOffAgainstTotalIncome", loss_against_income()},
                   {"LossToCarryForward", totals_.money(totals::kLossCarriedForward)}});
  }

  // What the law doesn't allow together, and HMRC refuses.
  void check_claims() const {
    auto [allowance, has_expenses] = claims_on_property_pages(filler_);
    for (const Business& business : businesses_) {
      const TemporaryForeignData* lettings = business.lettings;
      if (!lettings) continue;
      allowance += lettings->get_PropertyIncomeAllowance();
      has_expenses |= is_positive(lettings->get_PropertyExpenses() + lettings->get_CapitalAllowances() +
                                  lettings->get_ReplacingDomesticItems() + lettings->get_ExcessFinanceCosts());
    }
    if (has_expenses && is_positive(allowance)) {
      filler_.refuse("The property allowance can't be claimed beside the expenses of any letting, here or abroad.");
    }
    if (is_positive(loss_against_income()) && !is_business_abroad_traditional()) {
      filler_.refuse("A loss of property abroad can be set against income only with \"traditional_accounting\".");
    }
  }

  PersonalTaxReturn& filler_;
  const int year_;
  const Record& totals_ = tax_data().ForeignTotals.GetDA().get_PropertyTotals();
  const std::vector<Business> businesses_ = businesses_abroad();
  const EntryGroup boxes_{"SA106OverseasLandAndPropertyIncomeDetails"};
};

}  // namespace

bool is_business_abroad_traditional() {
  const auto& flags = tax_data().PropertyFlags;
  return flags[kForeignTraditionalAccounting] || flags[kEeaHolidayTraditionalAccounting];
}

void write_land_and_property_abroad(PersonalTaxReturn& filler) {
  LandAndProperty(filler).write();
}

}  // namespace quay
