#include <algorithm>
#include <string>

#include "platform/text/text.h"
#include "records/fields/computation_totals.h"
#include "reports/tax_computation/sections.h"
#include "rules/tax_years.h"
#include "run/tax_figure.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

class Deductions {
 public:
  explicit Deductions(ComputationYear& year)
      : year_(year),
        pre_incorporation_losses_(year.has_file ? ttround(data_figure(Datum::kPreIncorporationLosses), 0, kRoundUp)
                                                : 0) {}

  mm_buffer print() {
    year_.report.set_title("Deductions");
    if (year_.tax_year <= 2015) print_losses();
    print_payments();
    print_later_reliefs();
    return print_total();
  }

 private:
  bool until(int last_year) const { return year_.tax_year <= last_year; }
  bool from(int first_year) const { return year_.tax_year >= first_year; }
  mm_buffer entered(Datum figure) const { return year_.has_file ? data_figure(figure) : 0; }
  mm_buffer stored(Result store) const { return year_.has_file ? result_figure(store) : 0; }

  void line(std::string_view caption, const mm_buffer& figure, MoneyField line_id = {}) {
    year_.report.PrintLineYearFormat({.caption = caption, .first = figure, .line_id = line_id});
  }
  // Online, the total is made of these.
  void line_with_key(std::string_view caption, const mm_buffer& offline, std::string_view key) {
    const mm_buffer figure = year_.figure(offline, key);
    online_total_ += figure;
    line(caption, figure);
  }

  bool is_capped(Result claimed, Result allowed) const {
    return year_.has_file &&
           is_above(result_figure(Result::kLossesClaimedOf2014) + result_figure(Result::kLoanInterestClaimedOf2014),
                    result_figure(Result::kLeastLimitOnReliefOf2014)) &&
           is_above(result_figure(claimed), result_figure(allowed));
  }
  void capped_line(const char* what, Result claimed, Result allowed) {
    const std::string caption = strprintf("%s £%.0f reduced to maximum allowable", what, result_figure(claimed));
    year_.report.PrintLineYearFormat({.caption = caption, .first = result_figure(allowed), .even_zero = true});
  }

  void print_losses() {
    const IncomeResult& income = year_.income;
    if (is_capped(Result::kLossesClaimedOf2014, Result::kLossesAllowedOf2014)) {
      return capped_line("Losses", Result::kLossesClaimedOf2014, Result::kLossesAllowedOf2014);  // of every source
    }
    line("Losses from self employment", income.self_employment_losses);
    line("Lloyds underwriter losses", income.lloyds_losses);
    line("Losses from partnership", income.partnership_losses);
    line("Losses from land and property", income.property_losses);
    line("Losses from foreign property", entered(Datum::kForeignPropertyLossesAgainstIncome));
    line("Losses from capital gains", income.gains_losses);
    line("Post-cessation expenses and Other Losses",
         income.other_losses + entered(Datum::kOtherLossesAgainstIncome) - pre_incorporation_losses_);
  }

  void print_payments() {
    const IncomeResult& income = year_.income;
    if (until(2007)) line("Foreign tax claimed as a deduction", income.trust_foreign_tax);
    if (!year_.has_file) line("Pension payments", income.pension_contributions, computation_totals::kPensionPayments);
    if (until(2015) && is_capped(Result::kLoanInterestClaimedOf2014, Result::kLoanInterestAllowedOf2014)) {
      capped_line("Loan interest", Result::kLoanInterestClaimedOf2014, Result::kLoanInterestAllowedOf2014);
    } else if (until(2015)) {
      line("Interest on qualifying loans", income.loan_interest);
    }
    line("Maintenance and alimony paid", income.maintenance_under_old_rules);
    if (year_.has_file) line_with_key("Pension Payments", result_figure(Result::kPensionPaymentsOffIncome), "dednRAR");
    if (until(2021)) {
      line_with_key("Excluded Income", year_.has_file ? mm_buffer() : income.excluded_income, "incomeExcluded");
    }
    if (until(2000)) {
      line("Charitable covenants, annuities, etc", income.gifts_to_charity);
    } else {
      line_with_key("Gifts on qual. investments", income.gifts_to_charity, "dednGift");
      if (from(kFirstYearOfReliefForNewResidents)) line("Foreign employment relief", overseas_workday_relief());
      line_with_key("Annuities", annual_payments(), "dednAnnuity");
    }
    if (until(2015)) line("Patent royalties", to_pounds(entered(Datum::kPatentRoyaltiesPaid), kRoundUp));
    if (until(2015)) line("TU death benefit payments", income.death_benefit_contributions);
  }

  // From 2017 the rules have what was paid in whole pounds, the worksheets in pence.
  mm_buffer annual_payments() const {
    if (!year_.has_file || !from(2017)) return year_.income.annual_payments;
    return before_tax(data_figure(Datum::kAnnualPayments), year_.percent(kBasicRate));
  }

  void print_later_reliefs() {
    line("Foreign tax on estates", stored(Result::kForeignTaxOffIncome));
    if (from(2016)) {
      const double online = std::min(year_.online("dedLossRestricted"), year_.online("dedLoss"));
      const mm_buffer relief = year_.is_online ? online - pre_incorporation_losses_ : stored(Result::kIncomeTaxRelief);
      if (year_.is_online) online_total_ += relief;
      line("Income tax relief", relief);
    }
    if (from(kFirstYearOfReliefForNewResidents)) line("Foreign income relief", stored(Result::kForeignIncomeRelief));
  }

  // What was claimed, unless the year's rules tell how much of it there is income for.
  double overseas_workday_relief() const {
    if (!from(kFirstYearOfReliefForNewResidents)) return 0;
    const TaxBox* relief = computed_box("foreign employment relief");
    return relief ? relief->value : tax_data().Residence.get_OwrTotalAmtClaimedForTaxYear().amount;
  }

  mm_buffer offline_total() const {
    if (!year_.has_file) return year_.income.deductions;
    return result_figure(Result::kDeductions) + overseas_workday_relief();
  }

  // The cap of 2014 and 2015 left these losses out of the total.
  bool total_lacks_pre_incorporation_losses() const {
    return year_.is_online ||
           (until(2015) && is_above(result_figure(Result::kLossesClaimedOf2014) +
                                        result_figure(Result::kLoanInterestClaimedOf2014) + pre_incorporation_losses_,
                                    result_figure(Result::kLeastLimitOnReliefOf2014)));
  }

  // They stand on a line of their own, below the total of the others.
  mm_buffer print_total() {
    const double losses = pre_incorporation_losses_;
    mm_buffer others = year_.is_online ? online_total_ + year_.online("dednTrust") : offline_total();
    if (losses > 0 && !total_lacks_pre_incorporation_losses()) others -= losses;
    year_.report.PrintLineYearFormat(
        {.second = minus(others), .even_zero = losses <= 0, .line_id = computation_totals::kTotalDeductions});
    year_.report.PrintLineYearFormat({.caption = "Pre-incorporation losses", .second = -losses});
    return others + losses;
  }

  ComputationYear& year_;
  const double pre_incorporation_losses_;
  mm_buffer online_total_;
};

}  // namespace

mm_buffer PrintDeductionsSection(ComputationYear& year) {
  return Deductions(year).print();
}

}  // namespace quay
