#pragma once

#include <string>

#include "tests/support/plain_income_tax.h"

namespace quay {

// All that a resident owes for a year from 2008, as the law puts it. Like PlainIncomeTax it is only there to check the
// tax rules, and is written without a look at them.
class PlainTaxBill {
 public:
  // The deductions, and the gifts and pensions, of the base are worked out from these.
  struct Client : PlainIncomeTax::Client {
    double loan_interest = 0;
    double pension_payments = 0;  // with the basic rate tax, like gifts
    double gifts = 0;
    bool has_married_couples_allowance = false;  // of the oldest
    bool gets_marriage_allowance = false;
    double child_benefit = 0;
    double profit = 0;  // of a trade through all the year: a part of the non-savings income
    bool class_4_is_deferred = false;
    double gains = 0;  // after the exempt amount, like the others
    double gains_before_23_june_2010 = 0;
    double gains_on_business = 0;
    double gains_on_homes = 0;
  };

  PlainTaxBill(const RatesData& rates, const Client& client);

  static double class_2_for_a_year(const RatesData& rates);

  const PlainIncomeTax& income_tax() const { return income_tax_; }
  double class_4() const;
  double gains_tax() const;
  double total(const PlainIncomeTax::Amounts& taxable) const;

 private:
  double rate(const std::string& path) const { return rates_.figure(path + "_percent") / 100; }
  double relief_for_marriage() const;
  double child_benefit_charge() const;
  double class_2() const;

  const RatesData& rates_;
  const Client client_;
  const PlainIncomeTax income_tax_;
};

}  // namespace quay
