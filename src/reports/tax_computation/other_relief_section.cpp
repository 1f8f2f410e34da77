#include "engine/client/year_records.h"
#include "engine/income/life_policy_gains.h"
#include "engine/rounding.h"
#include "reports/tax_computation/sections.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

class OtherRelief {
 public:
  explicit OtherRelief(ComputationYear& year) : year_(year) {}

  mm_buffer print(const mm_buffer& rate_restricted_relief) {
    year_.report.set_title("Other relief");
    if (year_.has_file) relieve("Deficiency Relief", year_.result(Result::kDeficiencyRelief, "deficiencyRelief"));
    relieve("Top slicing relief", top_slicing_relief());
    if (year_.tax_year < 2022) relieve("Notional tax", notional_tax());
    if (year_.has_file && !year_.is_online) {
      relieve("Relief for UK tax already accounted for", result_figure(Result::kReliefForTaxOfForeignEstates));
    }
    if (year_.has_file) {
      relieve("Tax credits on foreign dividends", result_figure(Result::kTaxCreditsOnForeignDividends));
    }
    relieve_foreign_tax();
    if ((year_.tax_year == 2020 || year_.tax_year == 2021) && !year_.shows_limit_on_liability()) {
      relieve("Non-repayable tax credits on dividends", year_.result(Result::kCreditedTax, "divTaxCreditsS399"));
    }
    print_non_refundable_tax(year_.income_tax_due + rate_restricted_relief);
    year_.report.set_title("");
    if (printed_ && year_.tax_year >= 2020 && !year_.shows_limit_on_liability()) year_.report.blank_line();
    return minus(total_);
  }

 private:
  void line(std::string_view caption, const mm_buffer& relief, bool even_zero = false) {
    printed_ |= year_.report.PrintLineTwoDecimals({.caption = caption, .first = minus(relief), .even_zero = even_zero});
  }
  void relieve(std::string_view caption, const mm_buffer& relief, bool even_zero = false) {
    line(caption, relief, even_zero);
    total_ += relief;
  }

  mm_buffer top_slicing_relief() const {
    return year_.has_file ? mm_buffer(year_.updated_result(Result::kTopSlicingRelief, "tsr"))
                          : year_.further.top_slicing_relief;
  }

  mm_buffer notional_tax() const {
    if (year_.has_file) return year_.notional_tax();
    return tax_at(year_.income.taxable_taxed_policy_gains, policy_notional_tax_percent(year_.tax_year)) +
           year_.tax_paid.notional_tax;
  }

  // The client's own figure for the relief is shown also when it is nothing.
  void relieve_foreign_tax() {
    const auto entered = year_.is_online ? std::nullopt : entered_foreign_tax_credit();
    mm_buffer relief = entered.value_or(year_.allowances.foreign_tax_credit);
    if (year_.has_file) relief = tax_data().TrackerBalance;
    relieve("Foreign tax credits", year_.figure(relief, "ftcr"), entered.has_value());
  }

  // Reliefs can't exceed the tax that they reduce.
  void print_non_refundable_tax(const mm_buffer& tax_left) {
    mm_buffer against_tax = total_;
    if (year_.is_online && year_.tax_year < 2022) against_tax -= year_.online("taxOnExcludedInc");
    relieve("Non refundable tax", mm_buffer() - excess(against_tax, tax_left));
  }

  ComputationYear& year_;
  mm_buffer total_;
  bool printed_ = false;
};

}  // namespace

mm_buffer WriteOtherRelief(ComputationYear& year, const mm_buffer& rate_restricted_relief) {
  return OtherRelief(year).print(rate_restricted_relief);
}

}  // namespace quay
