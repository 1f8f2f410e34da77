#include <algorithm>
#include <array>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/employment/company_cars.h"
#include "prepare/employment/employment.h"
#include "records/fields/employment.h"
#include "records/fields/planner.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/beneficial_loan.h"
#include "rules/tax_years.h"
#include "taxdata/employment_earnings.h"

namespace quay {
namespace {

namespace page = employment_page;

using Summary = PersonalTax::Data::HMRCBenefitsSummaryData;

constexpr int kFirstYearOfPayrolledBenefits = 2018;

// HMRC has one figure for each of these.
enum HmrcCategory { kCarsAndVans, kFuel, kMedical, kVouchers, kGoods, kAccommodation, kOther, kExpenses, kNone };

struct HmrcFigure {
  const bool& (Summary::*is_used)() const;
  const mm_buffer& (Summary::*figure)() const;
  MoneyField field;
  MoneyField included_field = {};  // where the figure covers a second one
};
constexpr std::array<HmrcFigure, kNone> kHmrcFigures = {{
    {&Summary::get_UseHMRC_CompanyCarsAndVans, &Summary::get_CompanyCarsAndVans, page::kCars, page::kVans},
    {&Summary::get_UseHMRC_Fuel, &Summary::get_Fuel, page::kCarFuel},
    {&Summary::get_UseHMRC_PrivateMedical, &Summary::get_PrivateMedical, page::kMedicalInsurance},
    {&Summary::get_UseHMRC_VouchersCreditCardsMileage, &Summary::get_VouchersCreditCardsMileage, page::kVouchers,
     page::kMileageAllowance},
    {&Summary::get_UseHMRC_GoodsProvidedByEmployer, &Summary::get_GoodsProvidedByEmployer, page::kAssets},
    {&Summary::get_UseHMRC_Accomodation, &Summary::get_Accomodation, page::kAccommodation},
    {&Summary::get_UseHMRC_OtherBenefits, &Summary::get_OtherBenefits, page::kOtherBenefits, page::kLoans},
    {&Summary::get_UseHMRC_Expenses, &Summary::get_Expenses, page::kExpensesReceived},
}};

// What a kind of benefit counts as, and its field of the employment record.
struct BenefitKind {
  HmrcCategory category = kNone;
  MoneyField field = page::kOtherBenefits;
  MoneyField field_until_2007 = {};  // none: the same
  MoneyField expense = page::kOtherExpenses;
};
constexpr std::array<BenefitKind, 35> kBenefitKinds = {{
    {},
    {kOther},                                                     // 1 loan without interest
    {kOther},                                                     // 2 loan with interest
    {kExpenses, page::kExpensesReceived},                         // 3 expenses payments
    {kGoods, page::kAssets},                                      // 4 assets given
    {kOther, page::kOtherBenefits, page::kAssets},                // 5 payments made for the client
    {kGoods, page::kAssets, page::kOtherBenefits},                // 6 assets lent
    {kAccommodation, page::kAccommodation},                       // 7 living accommodation
    {kOther},                                                     // 8
    {kOther},                                                     // 9
    {kOther},                                                     // 10
    {kVouchers, page::kVouchers},                                 // 11 vouchers
    {kVouchers, page::kVouchers},                                 // 12 credit cards
    {kOther},                                                     // 13
    {kVouchers, page::kMileageAllowance, {}, page::kTravel},      // 14 mileage allowance
    {kCarsAndVans, page::kVans},                                  // 15 van
    {kMedical, page::kMedicalInsurance},                          // 16 medical or dental insurance
    {kOther},                                                     // 17 anything else
    {kOther, page::kOtherBenefits, {}, page::kProfessionalFees},  // 18 subscriptions
    {kExpenses, page::kExpensesReceived, {}, page::kTravel},      // 19 travel and subsistence
    {kExpenses, page::kExpensesReceived},                         // 20
    {kExpenses, page::kExpensesReceived},                         // 21
    {kNone, page::kMobileTelephones},                             // 22 mobile telephone
    {kExpenses, page::kExpensesReceived},                         // 23
    {kExpenses, page::kExpensesReceived},                         // 24
    {kOther},                                                     // 25
    {kOther},                                                     // 26
    {kExpenses, page::kExpensesReceived},                         // 27
    {kOther},                                                     // 28
    {kCarsAndVans, page::kCars},                                  // 29 car
    {kFuel, page::kCarFuel},                                      // 30 fuel for a car
    {kOther},                                                     // 31
    {kExpenses, page::kExpensesReceived, {}, page::kTravel},      // 32
    {kGoods, page::kAssets},                                      // 33
    {kFuel, page::kCarFuel},                                      // 34 fuel for a van
}};
constexpr int kInterestFreeLoan = 1, kLoanWithInterest = 2, kAssetsGiven = 4, kPaymentsMade = 5,
              kTravelOnNewReturn = 32, kOtherAssetsGiven = 33;
constexpr int kEnteredCar = 29, kEnteredCarFuel = 30;

BenefitKind benefit_kind(int kind) {
  const bool is_old_return = GetFacsformYear() < kFirstYearOfNewReturn;
  BenefitKind found = kind > 0 && kind < static_cast<int>(kBenefitKinds.size()) ? kBenefitKinds[kind] : BenefitKind();
  if (is_old_return && found.field_until_2007) found.field = found.field_until_2007;
  if (is_old_return && kind == kTravelOnNewReturn) found = {kNone, found.field};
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
  const char has_cash_equivalent = item.letter(employment_benefit::kHasCashEquivalent);
  if (has_cash_equivalent != 'N' && has_cash_equivalent != 'n') return item.money(employment_benefit::kCashEquivalent);
  BeneficialLoan loan{item.amount(employment_benefit::kOpeningBalance),
                      item.amount(employment_benefit::kClosingBalance), 0, item.date(employment_benefit::kTakenOut),
                      item.date(employment_benefit::kRepaid)};
  if (item.integer(employment_benefit::kKind) == kLoanWithInterest) {
    loan.interest_paid = item.amount(employment_benefit::kInterestPaid);
  }
  return beneficial_loan_benefit(loan, current_client().tax_year, year_rates().GetTaxPercents()[kOfficialLoanRate]);
}

// With HMRC's figure for the benefit the client's own deduction no longer counts.
void deduct_benefit(Employment& employment, const BenefitKind& kind, const mm_buffer& amount) {
  if (!uses_hmrc_figure(employment, kind.category)) employment.deductible_benefits.add(kind.expense, amount);
  planner().add(planner_page::kEmploymentDeductions, amount);
}

// What bears Class 1 contributions also bears the repayment of student loans.
bool bears_class_1(int kind_number) {
  const HmrcCategory category = benefit_kind(kind_number).category;
  return category == kVouchers || category == kExpenses || kind_number == kPaymentsMade;
}

void add_benefit(Employment& employment, const Record& item) {
  const int kind_number = item.integer(employment_benefit::kKind);
  const BenefitKind kind = benefit_kind(kind_number);
  const bool is_payrolled = item.yes(employment_benefit::kIsPayrolled);
  const bool is_deductible = item.yes(employment_benefit::kIsDeductible);
  mm_buffer amount = excess(item.money(employment_benefit::kCashEquivalent), item.money(employment_benefit::kMadeGood));
  if (is_payrolled && !bears_class_1(kind_number)) {
    employment.payrolled_benefits += amount + item.money(employment_benefit::kFurtherAmount);
  }
  if (is_payrolled && current_client().tax_year >= kFirstYearOfPayrolledBenefits) amount = mm_buffer();
  if (is_deductible) {
    RoundUpPounds(amount);
    deduct_benefit(employment, kind, amount);
  }
  if (is_payrolled) return;

  if (kind_number == kInterestFreeLoan || kind_number == kLoanWithInterest) {
    const mm_buffer benefit = excess(loan_benefit(item), item.money(employment_benefit::kMadeGood));
    employment.record.add(page::kLoans, benefit);
    planner().add(planner_page::kEmploymentIncome, benefit);
    return;
  }
  Record& target = is_deductible ? employment.deductible_benefits : employment.record;
  target.add(kind.field, amount);
  planner().add(planner_page::kEmploymentIncome, amount);
  if (kind_number == kAssetsGiven || kind_number == kPaymentsMade || kind_number == kOtherAssetsGiven) {
    target.add(kind.field, item.money(employment_benefit::kFurtherAmount));
  }
  if (kind_number == kPaymentsMade) {
    planner().add(planner_page::kEmploymentIncome, item.money(employment_benefit::kFurtherAmount));
  }
}

// Cars that are worked out replace the cars that were entered as benefits, and so does their fuel. Vans replace
// nothing.
bool is_replaced(const Employment& employment, const Record& item) {
  const int kind = item.integer(employment_benefit::kKind);
  if (kind != kEnteredCar && kind != kEnteredCarFuel) return false;
  return std::ranges::any_of(employment.year_records(company_vehicle::kRecord), [&](const Record& vehicle) {
    return !vehicle.yes(company_vehicle::kIsVan) &&
           (kind == kEnteredCar || vehicle.yes(company_vehicle::kHasPrivateFuel));
  });
}

// Payroll taxed it with the pay, so that it stands on no page, and its deduction neither.
void warn_of_payrolled_deduction(const Employment& employment, const Record& item) {
  using namespace employment_benefit;
  const mm_buffer amount = excess(item.money(kCashEquivalent), item.money(kMadeGood));
  const bool is_left_out = item.yes(kIsPayrolled) && current_client().tax_year >= kFirstYearOfPayrolledBenefits;
  if (!is_left_out || !item.yes(kIsDeductible) || is_zero(amount)) return;
  warn_about_return(
      strprintf("%s: a payrolled benefit is \"deductible\", but its £%.2f isn't deducted. Enter it among "
                "the employment's \"expenses\" instead.",
                employment.involvement.business.name.c_str(), amount.amount));
}

// Two balances don't tell the highest one of the year, so the benefit stands.
void warn_of_small_loans(const Employment& employment, const std::vector<Record>& items) {
  using namespace employment_benefit;
  mm_buffer highest;
  for (const Record& item : items) highest += larger(item.money(kOpeningBalance), item.money(kClosingBalance));
  const double limit = small_loans_limit(current_client().tax_year);
  if (is_zero(highest) || is_above(highest, limit) || is_zero(employment.record.money(page::kLoans))) return;
  warn_about_return(strprintf("The loans from %s are taxed. Leave them out if together they were never above £%.0f.",
                              employment.involvement.business.name.c_str(), limit));
}

// A car can outlast the job, so the job's dates don't cut its days.
void warn_of_car_without_dates(const Employment& employment, const Record& car) {
  const int tax_year = current_client().tax_year;
  const auto& job = employment.involvement;
  const auto warn = [&](const char* event, DayNumber day, const char* word) {
    warn_about_return(
        strprintf("The employment with %s %s on %s, but its vehicle %s has no \"%s\": days outside the "
                  "employment count too.",
                  job.business.name.c_str(), event, long_date(day).c_str(),
                  car.text(company_vehicle::kMakeAndModel).c_str(), word));
  };
  if (car.date(company_vehicle::kAvailableFrom) == kNoDate &&
      job.started > std::max(tax_year_start(tax_year), car.date(company_vehicle::kFirstRegistered))) {
    warn("began", job.started, "from");
  }
  if (car.date(company_vehicle::kAvailableUntil) == kNoDate && job.ended != kNoDate &&
      job.ended < tax_year_end(tax_year)) {
    warn("ended", job.ended, "until");
  }
}

}  // namespace

bool PrepareBenefits(Employment& employment) {
  const std::vector<Record> items = employment.year_records(employment_benefit::kRecord);
  for (const Record& item : items) {
    if (is_replaced(employment, item)) {
      warn_about_return(
          strprintf("A benefit of £%.2f for a car or its fuel is left out: the cars of %s are worked out. If it is "
                    "another car's, enter that car among the \"cars\" in its place.",
                    item.amount(employment_benefit::kCashEquivalent), employment.involvement.business.name.c_str()));
    } else {
      add_benefit(employment, item);
      warn_of_payrolled_deduction(employment, item);
    }
  }
  warn_of_small_loans(employment, items);
  return !items.empty();
}

bool PrepareCompanyCars(Employment& employment) {
  const std::vector<Record> cars = employment.year_records(company_vehicle::kRecord);
  for (const Record& car : cars) {
    const CarBenefit benefit = CalcCompanyCarBenefit(car);
    const int tax_year = current_client().tax_year;
    const bool is_payrolled = car.yes(company_vehicle::kIsPayrolled) && tax_year >= kFirstYearOfPayrolledBenefits;
    if (!is_payrolled || tax_year >= kFirstYearOfPayrolledBenefitsInPay) warn_of_car_without_dates(employment, car);
    if (is_payrolled) {
      employment.payrolled_benefits += benefit.car + benefit.fuel;
      continue;
    }
    employment.record.add(page::kCars, benefit.car);
    employment.record.add(page::kCarFuel, benefit.fuel);
    planner().add(planner_page::kEmploymentIncome, benefit.car + benefit.fuel);
  }
  return !cars.empty();
}

void use_hmrc_benefits(Employment& employment) {
  if (!employment.hmrc_benefits) return;
  for (const HmrcFigure& hmrc : kHmrcFigures) {
    if (!((*employment.hmrc_benefits).*hmrc.is_used)()) continue;
    employment.record.set_money(hmrc.field, ((*employment.hmrc_benefits).*hmrc.figure)());
    if (hmrc.included_field) employment.record.set_money(hmrc.included_field, {});
  }
}

}  // namespace quay
