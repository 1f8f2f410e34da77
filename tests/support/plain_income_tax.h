#pragma once

#include <array>
#include <vector>

#include "rules/rates.h"

namespace quay {

double cut_to_pence(double pounds);

// Income tax as the law puts it, written for nothing but to check the tax rules. It knows no best order for allowances:
// it tries every way to give them that could save the most. Until 2016 dividends include their tax credit.
class PlainIncomeTax {
 public:
  enum Kind { kNonSavings, kSavings, kDividends, kLumpSums, kKinds };
  using Amounts = std::array<double, kKinds>;  // in the order in which income is taxed

  struct Client {
    Amounts income{};
    double policy_gains = 0;  // on top of it all: allowances come off them last
    double deductions = 0;
    double gifts_and_pensions = 0;  // paid after basic rate tax, with that tax: they widen the bands
    double blind_persons_allowance = 0;
    int age = 40;  // in 2013 and later years: at the end of 2013, since the date of birth decides
    bool gives_marriage_allowance = false;
    bool is_scottish = false;
  };
  struct Band {
    double top, rate;
  };
  using Bands = std::vector<Band>;

  PlainIncomeTax(const RatesData& rates, const Client& client);

  static double tax_on(const Bands& bands, double from, double to);
  static double age_addition(const RatesData& rates, int age);  // to the personal allowance, before income lowers it

  double adjusted_net_income() const { return adjusted_net_income_; }
  double age_addition_lost() const { return age_addition_lost_; }
  double basic_rate_limit() const { return dividends_.front().top; }
  double taxable_policy_gains() const { return taxable_gains_; }
  double taxable_income() const { return taxable_ + taxable_gains_; }

  // These three are after the credit on dividends, and not rounded.
  double least_tax() const;
  // The same with deductions and allowances split in steps of so many pounds: never less than the least tax.
  double least_tax_in_steps(double step) const;
  double tax_when_left(const Amounts& taxable) const;  // after deductions and allowances

  double tax_charged(const Amounts& taxable) const;  // before the credit, each band cut to whole pence
  double dividend_credit(const Amounts& taxable) const { return taxable[kDividends] * credit_rate_; }

 private:
  void set_bands(const RatesData& rates);
  double personal_allowance(const RatesData& rates);
  double tax_on_all_but_dividends(const Amounts& taxable) const;
  double tax_on_dividends(const Amounts& taxable, double top) const;  // on those below that height
  void find_bends();
  std::vector<double> ends_of(int kind, double height) const;
  void try_kinds_from(int kind, double height, Amounts& taxable, double& least) const;

  const Client client_;
  Bands non_savings_, savings_, dividends_;
  double starting_limit_, savings_allowance_, dividend_allowance_, credit_rate_;
  double adjusted_net_income_ = 0;
  double age_addition_lost_ = 0;
  Amounts free_{};                                 // of each kind, above the starting rate
  std::array<std::vector<double>, kKinds> bends_;  // heights at which a kind may end
  double to_deduct_ = 0;
  double taxable_ = 0;  // below the policy gains
  double taxable_gains_ = 0;
  double spared_ = 0;  // what the gains don't need of the savings allowance
};

}  // namespace quay
