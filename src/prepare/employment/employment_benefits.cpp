#include <array>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/employment/company_cars.h"
#include "prepare/employment/employment.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/beneficial_loan.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

using Summary = PersonalTax::Data::HMRCBenefitsSummaryData;

constexpr int kFirstYearOfPayrolledBenefits = 2018;
constexpr std::int32_t kCars = 31050, kCarFuel = 31055, kLoans = 31065;
constexpr std::int32_t kTravel = 31125, kProfessionalFees = 31135, kOtherExpenses = 31140;

// HMRC has one figure for each of these.
enum HmrcCategory { kCarsAndVans, kFuel, kMedical, kVouchers, kGoods, kAccommodation, kOther, kExpenses, kNone };

struct HmrcFigure {
  const bool& (Summary::*is_used)() const;
  const mm_buffer& (Summary::*figure)() const;
  std::int32_t field;
  std::int32_t included_field;  // 0: none
};
constexpr std::array<HmrcFigure, kNone> kHmrcFigures = {{
    {&Summary::get_UseHMRC_CompanyCarsAndVans, &Summary::get_CompanyCarsAndVans, kCars, 31060},
    {&Summary::get_UseHMRC_Fuel, &Summary::get_Fuel, kCarFuel, 0},
    {&Summary::get_UseHMRC_PrivateMedical, &Summary::get_PrivateMedical, 31075, 0},
    {&Summary::get_UseHMRC_VouchersCreditCardsMileage, &Summary::get_VouchersCreditCardsMileage, 31035, 31045},
    {&Summary::get_UseHMRC_GoodsProvidedByEmployer, &Summary::get_GoodsProvidedByEmployer, 31030, 0},
    {&Summary::get_UseHMRC_Accomodation, &Summary::get_Accomodation, 31040, 0},
    {&Summary::get_UseHMRC_OtherBenefits, &Summary::get_OtherBenefits, 31080, kLoans},
    {&Summary::get_UseHMRC_Expenses, &Summary::get_Expenses, 31085, 0},
}};

// What a kind of benefit counts as, and its field of the employment record.
struct BenefitKind {
  HmrcCategory category = kNone;
  std::int32_t field = 31080;
  std::int32_t field_until_2007 = 0;  // 0: the same
  std::int32_t expense = kOtherExpenses;
};
constexpr std::array<BenefitKind, 35> kBenefitKinds = {{
    {},
    {kOther},                               // 1 loan without interest
    {kOther},                               // 2 loan with interest
    {kExpenses, 31085},                     // 3
    {kGoods, 31030},                        // 4 assets given
    {kOther, 31080, 31030},                 // 5 payments made for the client
    {kGoods, 31030, 31080},                 // 6 assets lent
    {kAccommodation, 31040},                // 7
    {kOther},                               // 8
    {kOther},                               // 9
    {kOther},                               // 10
    {kVouchers, 31035},                     // 11
    {kVouchers, 31035},                     // 12
    {kOther},                               // 13
    {kVouchers, 31045, 0, kTravel},         // 14 mileage allowance
    {kCarsAndVans, 31060},                  // 15 van
    {kMedical, 31075},                      // 16
    {kOther},                               // 17
    {kOther, 31080, 0, kProfessionalFees},  // 18 subscriptions
    {kExpenses, 31085, 0, kTravel},         // 19 travel and subsistence
    {kExpenses, 31085},                     // 20
    {kExpenses, 31085},                     // 21
    {kNone, 31070},                         // 22 mobile telephone
    {kExpenses, 31085},                     // 23
    {kExpenses, 31085},                     // 24
    {kOther},                               // 25
    {kOther},                               // 26
    {kExpenses, 31085},                     // 27
    {kOther},                               // 28
    {kCarsAndVans, kCars},                  // 29
    {kFuel, kCarFuel},                      // 30
    {kOther},                               // 31
    {kExpenses, 31085, 0, kTravel},         // 32
    {kGoods, 31030},                        // 33
    {kFuel, kCarFuel},                      // 34
}};
constexpr int kInterestFreeLoan = 1, kLoanWithInterest = 2, kAssetsGiven = 4, kPaymentsMade = 5, kTravelSince2008 = 32,
              kOtherAssetsGiven = 33;

BenefitKind benefit_kind(int kind) {
  const bool before_2008 = GetFacsformYear() < kFirstYearInPounds;
  BenefitKind found = kind > 0 && kind < static_cast<int>(kBenefitKinds.size()) ? kBenefitKinds[kind] : BenefitKind();
  if (before_2008 && found.field_until_2007 != 0) found.field = found.field_until_2007;
  if (before_2008 && kind == kTravelSince2008) found = {kNone, found.field};
  return found;
}

bool uses_hmrc_figure(const Employment& employment, HmrcCategory category) {
  return category != kNone && employment.hmrc_benefits &&
         ((*employment.hmrc_benefits).*kHmrcFigures[category].is_used)();
}

Record& planner() {
  return main_return_areas().planner;
}

mm_buffer loan_benefit(const Record& item) {
  const std::string worked_out = item.text(171);
  if (worked_out != "N" && worked_out != "n") return item.money(155);
  BeneficialLoan loan{item.amount(162), item.amount(163), 0, item.integer(166), item.integer(167)};
  if (item.integer(154) == kLoanWithInterest) loan.interest_paid = item.amount(165);
  return beneficial_loan_benefit(loan, current_client().tax_year, year_rates().GetTaxPercents()[kOfficialLoanRate]);
}

// With HMRC's figure for the benefit the client's own deduction no longer counts.
void deduct_benefit(Employment& employment, const BenefitKind& kind, const mm_buffer& amount) {
  if (!uses_hmrc_figure(employment, kind.category)) employment.deductible_benefits.add(kind.expense, amount);
  planner().add(42042, amount);
}

void add_benefit(Employment& employment, const Record& item) {
  const int kind_number = item.integer(154);
  const BenefitKind kind = benefit_kind(kind_number);
  const bool is_payrolled = item.yes(185);
  const bool is_deductible = item.yes(157);
  mm_buffer amount = item.money(155) - item.money(158);
  if (is_payrolled && current_client().tax_year >= kFirstYearOfPayrolledBenefits) amount = mm_buffer();
  if (is_deductible) {
    RoundUpPounds(amount);
    deduct_benefit(employment, kind, amount);
  }
  if (is_payrolled) return;

  if (kind_number == kInterestFreeLoan || kind_number == kLoanWithInterest) {
    const mm_buffer benefit = loan_benefit(item) - item.money(158);
    employment.record.add(kLoans, benefit);
    planner().add(42038, benefit);
    return;
  }
  Record& target = is_deductible ? employment.deductible_benefits : employment.record;
  target.add(kind.field, amount);
  planner().add(42038, amount);
  if (kind_number == kAssetsGiven || kind_number == kPaymentsMade || kind_number == kOtherAssetsGiven) {
    target.add(kind.field, item.money(168));
  }
  if (kind_number == kPaymentsMade) planner().add(42038, item.money(168));
}

// Cars that are worked out replace what was entered as a benefit.
void forget_entered_cars(Record& record) {
  planner().set_money(42038, planner().money(42038) - record.money(kCars) - record.money(kCarFuel));
  record.set_money(kCars, {});
  record.set_money(kCarFuel, {});
}

}  // namespace

bool PrepareBenefits(Employment& employment) {
  const std::vector<Record> items = employment.year_records(3);
  for (const Record& item : items) add_benefit(employment, item);
  return !items.empty();
}

bool PrepareCompanyCars(Employment& employment) {
  const std::vector<Record> cars = employment.year_records(4);
  if (!cars.empty()) forget_entered_cars(employment.record);
  for (const Record& car : cars) {
    const CarBenefit benefit = CalcCompanyCarBenefit(car);
    if (car.yes(232) && current_client().tax_year >= kFirstYearOfPayrolledBenefits) continue;
    employment.record.add(kCars, benefit.car);
    employment.record.add(kCarFuel, benefit.fuel);
    planner().add(42038, benefit.car + benefit.fuel);
  }
  return !cars.empty();
}

void use_hmrc_benefits(Employment& employment) {
  if (!employment.hmrc_benefits) return;
  for (const HmrcFigure& hmrc : kHmrcFigures) {
    if (!((*employment.hmrc_benefits).*hmrc.is_used)()) continue;
    employment.record.set_money(hmrc.field, ((*employment.hmrc_benefits).*hmrc.figure)());
    if (hmrc.included_field != 0) employment.record.set_money(hmrc.included_field, {});
  }
}

}  // namespace quay
