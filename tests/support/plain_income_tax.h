#pragma once

#include <array>
#include <vector>

#include "rules/rates.h"

namespace quay {

// Income tax as the law puts it, written for nothing but to check the tax rules. It knows no best order for allowances:
// it tries every way to give them that could save the most.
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
    bool is_scottish = false;
  };

  PlainIncomeTax(const RatesData& rates, const Client& client);

  double deductions_and_allowances() const { return to_deduct_; }
  double least_tax() const;
  // The same with deductions and allowances split in steps of so many pounds: never less than the least tax.
  double least_tax_in_steps(double step) const;
  double tax_when_left(const Amounts& taxable) const;  // after deductions and allowances

 private:
  struct Band {
    double top, rate;
  };
  using Bands = std::vector<Band>;

  static double tax_on(const Bands& bands, double from, double to);
  void find_bends();
  std::vector<double> ends_of(int kind, double height) const;
  void try_kinds_from(int kind, double height, Amounts& taxable, double& least) const;

  const Client client_;
  Bands non_savings_, savings_, dividends_;
  double starting_limit_, savings_allowance_, dividend_allowance_;
  Amounts free_{};                                 // of each kind, above the starting rate
  std::array<std::vector<double>, kKinds> bends_;  // heights at which a kind may end
  double to_deduct_ = 0;
  double taxable_ = 0;  // below the policy gains
  double taxable_gains_ = 0;
  double spared_ = 0;  // what the gains don't need of the savings allowance
};

}  // namespace quay
