#include "tests/support/plain_tax_bill.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <numeric>

namespace quay {
namespace {

constexpr double kNoLimit = std::numeric_limits<double>::infinity();

// ITA 2007 s24A.
double limit_on_reliefs(int year, const PlainTaxBill::Client& client) {
  if (year < 2014) return kNoLimit;
  const double income = std::accumulate(client.income.begin(), client.income.end(), client.policy_gains);
  return std::max(50000.0, std::floor((income - client.pension_payments) / 4));
}

PlainIncomeTax::Client with_reliefs(int year, PlainTaxBill::Client client) {
  client.deductions = std::min(client.loan_interest, limit_on_reliefs(year, client));
  client.gifts_and_pensions = client.gifts + client.pension_payments;
  return client;
}

}  // namespace

PlainTaxBill::PlainTaxBill(const RatesData& rates, const Client& client)
    : rates_(rates), client_(client), income_tax_(rates, with_reliefs(rates.tax_year(), client)) {}

// ITA 2007 s45 and s55B.
double PlainTaxBill::relief_for_marriage() const {
  if (client_.gets_marriage_allowance) return rates_.figure("allowances.marriage_allowance_transfer") * 0.2;
  if (!client_.has_married_couples_allowance) return 0;
  const auto figure = [&](const std::string& name) { return rates_.figure("allowances.married_couples." + name); };
  const double half_over = std::floor(std::max(0.0, income_tax_.adjusted_net_income() - figure("income_limit")) / 2);
  return std::max(figure("minimum"), figure("age_75_and_over") - (half_over - income_tax_.age_addition_lost())) * 0.1;
}

// ITEPA 2003 s681C.
double PlainTaxBill::child_benefit_charge() const {
  const bool is_later = rates_.tax_year() >= 2025;
  const double percent =
      std::floor((income_tax_.adjusted_net_income() - (is_later ? 60000 : 50000)) / (is_later ? 200 : 100));
  return std::floor(std::floor(client_.child_benefit) * std::clamp(percent, 0.0, 100.0) / 100);
}

double PlainTaxBill::class_2_for_a_year(const RatesData& rates) {
  return 52 * rates.figure("national_insurance.class2.weekly_rate");
}

// SSCBA 1992 s11. It is paid with the tax from 2016.
double PlainTaxBill::class_2() const {
  const int year = rates_.tax_year();
  if (year < 2016 || year > 2024) return 0;
  const bool is_due = year <= 2022
                          ? client_.profit >= rates_.figure("national_insurance.class2.small_profits_threshold")
                          : client_.profit > rates_.figure("national_insurance.class4.lower_profits_limit");
  return is_due ? class_2_for_a_year(rates_) : 0;
}

// SSCBA 1992 s15. Who defers it still pays the lower rate on all of it.
double PlainTaxBill::class_4() const {
  const double lower = rates_.figure("national_insurance.class4.lower_profits_limit");
  const double upper =
      client_.class_4_is_deferred ? lower : rates_.figure("national_insurance.class4.upper_profits_limit");
  return cut_to_pence(std::max(0.0, std::min(client_.profit, upper) - lower) *
                      rate("national_insurance.class4.main_rate")) +
         cut_to_pence(std::max(0.0, client_.profit - upper) * rate("national_insurance.class4.rate_above_upper_limit"));
}

// TCGA 1992 s4, later s1H and s1I. Gains lie on top of the income, those on a business lowest, the others as is best.
double PlainTaxBill::gains_tax() const {
  const std::string period =
      rates_.tax_year() == 2011 ? "capital_gains.rates_by_date.1." : "capital_gains.rates_by_date.0.";
  const auto tax_on = [&](const std::string& kind, double from, double gains) {
    if (gains == 0) return 0.0;
    PlainIncomeTax::Bands bands = {{income_tax_.basic_rate_limit(), rate(period + kind + ".within_basic_rate_band")},
                                   {kNoLimit, rate(period + kind + ".above_basic_rate_limit")}};
    if (rates_.tax_year() == 2008)
      bands.insert(bands.begin(), {rates_.figure("income_tax.bands.starting.up_to_taxable_income"), 0.1});
    return PlainIncomeTax::tax_on(bands, from, from + gains);
  };
  const double from = income_tax_.taxable_income() + client_.gains_on_business;
  const double homes = client_.gains_on_homes, others = client_.gains;
  double tax = std::min(tax_on("residential_property", from, homes) + tax_on("ordinary", from + homes, others),
                        tax_on("ordinary", from, others) + tax_on("residential_property", from + others, homes));
  if (client_.gains_on_business > 0) tax += client_.gains_on_business * rate(period + "business_asset_disposal_relief");
  return tax + client_.gains_before_23_june_2010 * 0.18;
}

// Neither the tax that counts as paid on policy gains (ITTOIA 2005 s530) nor the credit on dividends is repaid. Only
// the credit pays the tax that a charity gets back (ITA 2007 s423 to s425).
double PlainTaxBill::total(const PlainIncomeTax::Amounts& taxable) const {
  const double reduced = income_tax_.tax_charged(taxable) - relief_for_marriage() -
                         income_tax_.taxable_policy_gains() * rate("income_tax.savings.rate_in_basic_band");
  const double for_gifts = client_.gifts * rate("income_tax.bands.basic.rate") - gains_tax();
  const double income_tax = std::max(0.0, std::max(reduced, for_gifts) - income_tax_.dividend_credit(taxable));
  return income_tax + child_benefit_charge() + class_2() + class_4() + gains_tax();
}

}  // namespace quay
