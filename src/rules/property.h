#pragma once

#include <cstdint>
#include <string_view>

#include "platform/money/money.h"

namespace quay {

// The law of letting property, at home and abroad.

inline constexpr int kFirstYearOfEeaHolidayLettings = 2010;
// Holiday lettings in the UK, those in the EEA and other lettings each keep their losses to themselves.
inline constexpr int kFirstYearOfSeparateHolidayLettings = 2012;
inline constexpr int kLastYearOfHolidayLettings = 2025;  // FA 2025 Sch 5
inline constexpr int kLastYearOfEnergySaving = 2015;     // ITTOIA 2005 s312
inline constexpr int kLastYearOfWearAndTear = 2016;
inline constexpr int kFirstYearOfPropertyAllowance = 2018;  // ITTOIA 2005 s783B

// The categories of expenses, as the records of UK and foreign property number them.
enum class PropertyExpense : std::int32_t {
  kOther = 0,
  kTenantsCosts = 1,  // council tax, water and what else a tenant would normally bear
  kWages = 2,
  kInsurance = 3,
  kAdvertising = 4,
  kRepairs = 5,
  kMaintenance = 6,
  kAgentsFees = 7,
  kGroundRent = 8,
  kDecoration = 9,
  kCapitalAllowances = 10,
  kRenewals = 11,
  kLegalFees = 12,
  kAccountancyFees = 13,
  kCleaning = 14,
  kGardening = 15,
  kFinanceCosts = 16,
  kResidentialFinanceCosts = 17,
  kEnergySavingItems = 18,
  kWearAndTear = 19,  // an allowance that the user worked out
  kZeroEmissionGoodsVehicles = 20,
  kReplacingDomesticItems = 21,
  kStructuresAndBuildings = 22,
  kElectricChargePoints = 23,
  kServices = 24,
  kTravel = 25,
  kFreeportStructures = 26,
  kZeroEmissionCars = 27,
  kAnnualInvestment = 28,  // the suite has it among the capital allowances
};

// What is taxed as rent of the premium for a lease of at most 50 years: all of it, less 2% for each year after the
// first (ITTOIA 2005 s277).
mm_buffer taxable_lease_premium(const mm_buffer& premium, int years_of_lease);

// A tenth of the rent of a furnished home, after the costs that its tenant would normally bear (ITTOIA 2005 s308C).
mm_buffer wear_and_tear_allowance(const mm_buffer& rent, const mm_buffer& tenants_costs);

// What comes off the profit of the costs of loans on homes. The rest reduces the tax instead.
mm_buffer deductible_finance_costs(const mm_buffer& residential_costs, int tax_year);

// What the costs of letting save in a year: tax at the rate that the rents bear, and at the basic rate what a home's
// finance costs take off the tax, which is no more than the profit allows (ITTOIA 2005 s274A).
struct LettingCosts {
  mm_buffer off_profit, off_tax;

  mm_buffer total() const { return off_profit + off_tax; }
  void add(const LettingCosts& other) {
    off_profit += other.off_profit;
    off_tax += other.off_tax;
  }
};
LettingCosts costs_of_letting(const mm_buffer& receipts, const mm_buffer& expenses,
                              const mm_buffer& residential_finance_costs, int tax_year);

// Of costs whose place an exempt amount takes. They save more where the rents bear less than this rate, in whole
// percent: 0 when they never do, and kAnyRate when they always do.
inline constexpr double kAnyRate = 100;
double rate_up_to_which_costs_save_more(const LettingCosts& costs, const mm_buffer& exempt, int tax_year);

// A property business carries its losses forward against its own profits (ITA 2007 s118).
struct PropertyLosses {
  mm_buffer used;  // of those brought forward
  mm_buffer taxable_profit;
  mm_buffer of_year;
  mm_buffer carried_forward;
};
// `result` is negative for a loss, of which `against_income` is relieved otherwise.
PropertyLosses set_off_property_losses(const mm_buffer& result, const mm_buffer& brought_forward,
                                       const mm_buffer& against_income = {});

// By the three letters of ISO 3166.
bool isEEACountryCode(std::string_view country);

}  // namespace quay
