// The cases in which HMRC's own system refuses a correct return or taxes it wrongly, by its lists of exclusions and
// special cases.

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/screen/screen.h"
#include "records/fields/capital_gains.h"
#include "records/fields/property.h"
#include "return/tax_return.h"
#include "taxdata/tax_data.h"

namespace PersonalTax {
namespace {

using namespace quay;
using Aborted = ReturnAbortedException;

constexpr int kEver = std::numeric_limits<int>::max();

struct FilingTest {
  int first_year, last_year;
  enum { kByPost, kUserDecides } outcome;
  std::string_view text;
  Aborted::Action action = Aborted::kRefused;
  std::string_view title = "Internet Filing Validation Warning";
};

constexpr FilingTest kPartnershipLossesOf2013{
    2013, 2013, FilingTest::kByPost,
    "Due to a fault on the HMRC system a partnership loss carried back (boxes FPS21/SPS21) can't be\nfiled beside a "
    "loss brought forward (boxes FPS15/SPS15). Therefore this Return will have to be\nsubmitted by post under the HMRC "
    "Exclusions list ID23.\n"};
constexpr FilingTest kPartnershipLosses{
    2014, kEver, FilingTest::kByPost,
    "Due to a fault on the HMRC system a partnership loss carried back (boxes FPS23/SPS23) can't be\nfiled beside a "
    "loss brought forward (boxes FPS17/SPS17). Therefore this Return will have to be\nsubmitted by post under the HMRC "
    "Exclusions list ID23.\n"};
constexpr FilingTest kPartnershipPropertyLoss{
    0, kEver, FilingTest::kByPost,
    "Due to a fault on the HMRC system this Return will be rejected online. \nHMRC validation incorrectly prevents "
    "Returns from being filed online if the amount of UK Property loss (within a Partnership) offset \nagainst total "
    "income exceeds the UK Property loss arising in the year."};
constexpr FilingTest kSpecial56{2024, 2024, FilingTest::kUserDecides,
                                "HMRC Special ID 56\n\nDue to an error on HMRC's systems, the transitional loss is "
                                "being used\nincorrectly when the "
                                "transitional loss exceeds the standard profit and\npositive adjustments.",
                                Aborted::kSpecialCase56};
constexpr FilingTest kSpecial57{
    2024, 2024, FilingTest::kUserDecides,
    "HMRC Special ID 57\n\nDue to an error on HMRC's systems, transitional loss is being used to incorrectly reduce "
    "the\npositive adjustments when there is a positive adjustment and the transitional loss exceeds\nthe standard "
    "profit.",
    Aborted::kSpecialCase57};
constexpr FilingTest kSpecial59{
    2024, 2024, FilingTest::kUserDecides,
    "HMRC Special ID 59\n\nDue to an error on HMRC's systems, where the taxpayer is eligible to\nclaim overlap relief "
    "on foreign dividends during the transitional year of\nbasis period reform.",
    Aborted::kSpecialCase59};
constexpr FilingTest kExclusion129{
    2021, 2022, FilingTest::kUserDecides,
    "HMRC Exclusion ID 129\n\nLosses of several businesses are set against other income, and one of\nthem includes "
    "overlap relief. HMRC's systems may work out another tax."};
constexpr FilingTest kTaxAboveRents{
    2012, 2012, FilingTest::kByPost,
    "Due to a fault on the HMRC system this Return will be rejected online. \nHMRC validation incorrectly prevents "
    "Returns from being filed online\nif the amount of tax paid on Rental Income exceeds the amount of Rent "
    "received\nshown on page 2 of the Land and Property pages. This Return will have to be sent\nby post under the "
    "HMRC "
    "Exclusions list."};
constexpr FilingTest kTaxAboveRentsOf2011{
    2011, 2011, FilingTest::kByPost,
    "Due to a fault on the HMRC system entries in box PRO18 and/or PRO19,\nwill cause the HMRC calculation to be "
    "incorrect, therefore this Return must \nbe sent by post."};
constexpr FilingTest kSpecial26{2010,
                                kEver,
                                FilingTest::kByPost,
                                "HMRC Special ID 26\n\nHMRC rejects a wear and tear allowance of more than a tenth of "
                                "the rents, although\npremiums "
                                "for a lease count towards it. This Return will have to be sent by post.",
                                Aborted::kRefused,
                                "Internet rejection warning"};
constexpr FilingTest kForeignTaxOnProperty{
    2012, 2012, FilingTest::kByPost,
    "Due to a fault with HMRC validation; this Return cannot be submitted online.\nInstead this Return must be sent by "
    "post together with a covering note explaining\nthat this is being submitted under the HMRC Exclusion for foreign "
    "tax entered against\nforeign property income being claimed as a deduction rather than as foreign tax credit "
    "relief."};
constexpr FilingTest kNonResidentsForeignDividends{
    2019, kEver, FilingTest::kUserDecides,
    "The entries on this return indicate that foreign dividends have\nbeen entered for a non-resident client. "
    "According "
    "to HMRC this\nincome does not need to be disclosed.\n\nTherefore, having this entry could cause HMRC to reject "
    "the\nreturn. If it is rejected online, you can either send the return\nby post or remove the entry to continue "
    "with the online\nsubmission."};
constexpr FilingTest kEstateDividends{
    2011, 2011, FilingTest::kByPost,
    "Due to a fault on the HMRC system entries in box TRU18 will cause \nthe HMRC calculation to be incorrect, "
    "therefore this Return must \nbe sent by post."};
constexpr FilingTest kNonResidentsTrustIncome{
    2011, 2012, FilingTest::kByPost,
    "Due to a fault on the HMRC system this Return will be rejected online.\nHMRC's online service incorrectly "
    "calculates the tax due on income in boxes TRU1\nand TRU10 on the Trust pages, if the client is Non-Resident. ORYX "
    "is calculating this\ntax correctly; therefore this Return will have to be submitted by post under the HMRC "
    "Exclusions list."};
constexpr FilingTest kNonResidentsTrustDividends{
    2013, 2013, FilingTest::kByPost,
    "Due to a fault on the HMRC system this Return will be rejected online.\nWhere the non-resident calculation "
    "applies "
    "and the excluded income includes income from TRU12\non the Trust pages the HMRC's online service incorrectly "
    "calculates the tax due on the excluded\nincome. ORYX is calculating this tax correctly; therefore this Return "
    "will "
    "have to be submitted by post\nunder the Exclusions list."};
constexpr FilingTest kExclusion64{
    2017, 2017, FilingTest::kUserDecides,
    "HMRC Exclusion ID 64\n\nThe gains of the year exceed its losses only because losses are set against\nincome. "
    "HMRC's systems may work out another tax."};
constexpr int kYearOfSpecial50 = 2023;

void apply(const FilingTest& test, const PersonalTaxReturn& filler, bool is_the_case) {
  const bool is_its_year = filler.m_taxYear >= test.first_year && filler.m_taxYear <= test.last_year;
  if (!filler.m_internetReturn || !is_its_year || !is_the_case) return;
  if (test.outcome == FilingTest::kByPost) {
    screen().message(test.title, test.text);
  } else {
    const std::string question = std::string(test.text) + "\n\nDo you wish to proceed with this submission?";
    if (screen().question(question, "&Yes|&No") == 'Y') return;
  }
  throw Aborted(test.action);
}

bool transition_loss_reaches_adjustments(const PersonalTaxReturn::Special56_57TestData& figures) {
  const double transition = figures.transitionPartProfitOrLoss - figures.transitionPartOverlapRelief;
  const double adjustments = figures.changeOfAccountingPracticeAdjustment + figures.averagingAdjustment;
  return is_negative(transition) && is_positive(adjustments) &&
         is_above(-transition, figures.adjustedProfit - adjustments);
}

bool sets_off_overlap_loss_and_another(const std::map<std::int32_t, PartnershipLossFlags>& businesses) {
  const auto sets_off = [](const auto& business) { return business.second.lossSetOffAgainstOtherIncome; };
  return std::ranges::count_if(businesses, sets_off) > 1 && std::ranges::any_of(businesses, [&](const auto& business) {
           return sets_off(business) && business.second.overlapReliefUsed;
         });
}

mm_buffer tax_taken_off_rents() {
  return tax_data().PropertyRecordCopy1.money(property_page::kTaxDeducted) +
         tax_data().PropertyRecordCopy2.money(property_page::kTaxDeducted);
}

bool is_non_resident() {
  return !tax_data().Residence.get_UkResident();
}

bool tax_is_limited_as_non_resident() {
  return is_non_resident() && is_equal(tax_data().NicFigures[NicFigure::kLimitPass], 1);
}

mm_buffer gains_less_losses() {
  using namespace gains_page;
  const Record& gains = tax_data().CapitalGainsSummaryCopy;
  return gains.sum({kHomesGains, kOtherGains, kListedGains, kUnlistedGains}) -
         gains.sum({kHomesLosses, kOtherLosses, kListedLosses, kUnlistedLosses});
}

mm_buffer capital_losses_against_income() {
  return tax_data().CapitalGainsSummaryCopy.sum(
      {gains_page::kLossesAgainstIncome, gains_page::kLossesAgainstEarlierIncome});
}

}  // namespace

void PersonalTaxReturn::TestPartnershipLossEarlierYearsOffsetExclusion(double adjusted_profit,
                                                                       double loss_brought_forward_used,
                                                                       double loss_carried_back) const {
  const bool has_all = is_positive(std::min({adjusted_profit, loss_brought_forward_used, loss_carried_back}));
  apply(kPartnershipLossesOf2013, *this, has_all);
  apply(kPartnershipLosses, *this, has_all);
}

void PersonalTaxReturn::TestUKlandPropertyLossBfwdExceedsOtherIncomeIncExclusion(double loss_set_off,
                                                                                 double profit_or_loss,
                                                                                 double basis_adjustment,
                                                                                 double loss_brought_forward) const {
  apply(kPartnershipPropertyLoss, *this,
        is_above(loss_set_off, std::abs(profit_or_loss + basis_adjustment - loss_brought_forward)));
}

void PersonalTaxReturn::TestSpecial56(const Special56_57TestData& figures) const {
  apply(kSpecial56, *this, transition_loss_reaches_adjustments(figures) && is_positive(figures.lossBroughtForwardUsed));
}

void PersonalTaxReturn::TestSpecial57(const Special56_57TestData& figures) const {
  apply(kSpecial57, *this, transition_loss_reaches_adjustments(figures));
}

void PersonalTaxReturn::TestSpecial59(double overlap_relief_on_dividends) const {
  apply(kSpecial59, *this, is_positive(overlap_relief_on_dividends));
}

void PersonalTaxReturn::TestExclusion129() const {
  apply(kExclusion129, *this,
        sets_off_overlap_loss_and_another(m_selfEmploymentLossFlags) ||
            sets_off_overlap_loss_and_another(m_fullPartnershipLossFlags) ||
            sets_off_overlap_loss_and_another(m_shortPartnershipLossFlags));
}

void PersonalTaxReturn::TestTaxExceedsPropertyIncExclusion() const {
  const mm_buffer rents = tax_data().PropertyRecordCopy3.money(property_page::kRents);
  apply(kTaxAboveRents, *this, !is_zero(tax_taken_off_rents()) && is_above(tax_taken_off_rents(), rents));
}

void PersonalTaxReturn::TestTaxExceedsPropertyIncExclusionPriorTo2012Changes() const {
  const mm_buffer rents =
      tax_data().PropertyRecordCopy1.sum({property_page::kProfitFromHolidayLettings, property_page::kRents});
  apply(kTaxAboveRentsOf2011, *this, !is_zero(tax_taken_off_rents()) && is_above(tax_taken_off_rents(), rents));
}

void PersonalTaxReturn::TestSpecial26(double lease_premiums, double wear_and_tear, double rents) const {
  apply(kSpecial26, *this, is_positive(lease_premiums) && is_above(wear_and_tear, rents / 10 + 1));
}

void PersonalTaxReturn::TestForgnTaxAgainstForgnPropIncExclusion(const Data::TemporaryForeignData& property,
                                                                 double loss_to_carry_forward) const {
  apply(kForeignTaxOnProperty, *this,
        is_positive(loss_to_carry_forward) && is_positive(property.get_RentAndOtherReceipts()) &&
            is_positive(property.get_ForeignTax()) && !property.get_ClaimFTCR());
}

void PersonalTaxReturn::TestNonResidentForeignDividendsExcludedIncomeExclusion() const {
  apply(kNonResidentsForeignDividends, *this,
        tax_is_limited_as_non_resident() && is_positive(tax_data().ForeignTotals.GetForeignCompaniesTaxable()));
}

void PersonalTaxReturn::TestEstateIncomeDividendExclusion(double estate_dividends) const {
  apply(kEstateDividends, *this, is_positive(estate_dividends));
}

void PersonalTaxReturn::TestTaxDueOnTrustIncNonResExclusion(double discretionary_payments) const {
  const mm_buffer settlors_income = tax_data().IncomeChargeableOnSettlorsTotals.get_BasicTrustNetAmount();
  apply(kNonResidentsTrustIncome, *this,
        is_non_resident() && (is_positive(discretionary_payments) || is_positive(settlors_income)));
}

void PersonalTaxReturn::TestNonResidentTaxExcludedIncomeTRU12Exclusion() const {
  const mm_buffer dividends = tax_data().IncomeChargeableOnSettlorsTotals.get_DividendTrustNetAmount();
  apply(kNonResidentsTrustDividends, *this, tax_is_limited_as_non_resident() && is_positive(dividends));
}

void PersonalTaxReturn::TestCGTCapitalLossOffsetAgainstOtherIncomeExclusion() const {
  apply(kExclusion64, *this,
        !is_positive(gains_less_losses()) && is_positive(gains_less_losses() + capital_losses_against_income()));
}

bool PersonalTaxReturn::TestSpecial50() const {
  using namespace gains_page;
  if (!m_internetReturn || m_taxYear != kYearOfSpecial50) return false;
  const Record& gains = tax_data().CapitalGainsSummaryCopy;
  const mm_buffer non_residents_gains =
      gains.sum({kNonResidentGainsOnHomes, kNonResidentGainsOnOtherLand, kNonResidentIndirectGains});
  const mm_buffer taxable =
      gains_less_losses() + capital_losses_against_income() + gains.money(kLiabilityOfForeignTrusts) +
      (is_zero(non_residents_gains) ? 0 : non_residents_gains - tax_data().GetLossesAvailableAgainstNrcgtGains());
  const mm_buffer paid =
      gains.sum({kNonResidentTaxPaid, kHomesTaxPaid, kOtherTaxPaid, kListedTaxPaid, kUnlistedTaxPaid});
  return is_below(taxable, 1) && is_zero(gains.money(kAdjustmentToTax)) &&
         is_zero(gains.money(kAttributedGainsFromJune2010)) && is_positive(paid) &&
         is_positive(tax_data().result(Result::kIncomeTaxOfSpecialCase50));
}

}  // namespace PersonalTax
