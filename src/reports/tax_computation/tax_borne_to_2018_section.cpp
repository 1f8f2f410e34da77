#include <cmath>

#include "records/fields/computation_totals.h"
#include "reports/tax_computation/sections.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

using enum Result;

struct BandLine {
  std::string_view name;
  mm_buffer income;
  double rate = 0;  // percent
  mm_buffer tax;
  MoneyField tax_line = {};       // under which the tax is kept
  std::string_view kept_as = {};  // the income; by its name when empty
  bool even_zero = false;
  std::string_view decimals = "de:0";
};

class TaxBorne {
 public:
  explicit TaxBorne(ComputationYear& year)
      : year_(year),
        has_scottish_rate_(year.has_file && year.tax_year == kFirstYearOfScottishRates && year.is_scottish()),
        scottish_part_(has_scottish_rate_ ? year.percent(kScottishRate) : 0) {}

  void print() {
    year_.report.set_title("Tax Borne");
    year_.report.print_title();
    print_starting_band();
    if (year_.has_file) print({"dividends rate", result_figure(kFreeDividends), 0, result_figure(kTaxOnFreeDividends)});
    print_lower_bands();
    print_higher_bands();
    if (year_.has_file) print_additional_bands();
    if (has_scottish_rate_) {
      print({"Scottish rate", result_figure(kIncomeAtTheScottishRate), scottish_part_,
             result_figure(kTaxAtTheScottishRate), computation_totals::kTaxAtScottishRate});
    }
  }

 private:
  void print(const BandLine& band) {
    year_.income_tax_due += band.tax;
    if (!band.even_zero && is_zero(band.income)) return;
    year_.report.go_to(kCaption);
    year_.report.PrintByCaption(band.kept_as.empty() ? band.name : band.kept_as, band.income, "%um %@ %ulf%% %s",
                                band.income, shows_pence(band.income, year_.tax_year) ? kPence : kPounds, band.rate,
                                band.decimals, band.name);
    year_.report.go_to(kFirstMoney);
    year_.report.PrintById(band.tax_line, band.tax, "%um\n", band.tax, kPence);
  }

  mm_buffer figure(Result store, const mm_buffer& worksheet) const {
    return year_.has_file ? mm_buffer(result_figure(store)) : worksheet;
  }

  void print_starting_band() {
    const TaxByBandResult& bands = year_.by_band;
    mm_buffer income = bands.at_starting_rate + bands.savings_at_starting_rate;
    mm_buffer tax = bands.starting_rate_tax + bands.savings_starting_rate_tax;
    if (year_.has_file) {
      income = result_figure(kSavingsAtTheStartingRate) + result_figure(kIncomeAtTheStarterRate);
      tax = result_figure(kTaxOnSavingsAtTheStartingRate) + result_figure(kTaxAtTheStarterRate);
      if (year_.tax_year >= kFirstYearOfSavingsAllowance) {
        income = smaller(income, result_figure(kMostAtTheStartingRate));
      }
    }
    print({.name = "starting rate",
           .income = income,
           .rate = year_.percent(kStartingRate),
           .tax = tax,
           .tax_line = computation_totals::kTaxAtStartingRate,
           .even_zero = true});
  }

  void print_lower_bands() {
    const TaxByBandResult& bands = year_.by_band;
    const double ordinary = year_.percent(kDividendOrdinaryRate);
    print({.name = "dividends rate",
           .income = figure(kDividendsAtTheOrdinaryRate, bands.dividends_at_ordinary_rate),
           .rate = ordinary,
           .tax = figure(kTaxOnDividendsAtTheOrdinaryRate, bands.dividend_ordinary_rate_tax),
           .tax_line = computation_totals::kTaxAtDividendRate,
           .decimals = ordinary == std::floor(ordinary) ? "de:0" : "de:1"});
    print({"savings rate", figure(kSavingsAtTheBasicRate, bands.savings_at_savings_rate), year_.percent(kSavingsRate),
           figure(kTaxOnSavingsAtTheBasicRate, bands.savings_rate_tax), computation_totals::kTaxAtSavingsRate});
    print({"basic rate", figure(kIncomeAtTheBasicRate, bands.at_basic_rate), year_.percent(kBasicRate) - scottish_part_,
           figure(kTaxAtTheBasicRate, bands.basic_rate_tax), computation_totals::kTaxAtBasicRate});
    print({.name = "higher dividends rate",
           .income = figure(kDividendsAtTheUpperRate, bands.dividends_at_upper_rate),
           .rate = year_.percent(kDividendUpperRate),
           .tax = figure(kTaxOnDividendsAtTheUpperRate, bands.dividend_upper_rate_tax),
           .tax_line = computation_totals::kTaxAtDividendUpperRate,
           .decimals = "de:1"});
  }

  void print_higher_bands() {
    const TaxByBandResult& bands = year_.by_band;
    const mm_buffer income = figure(kIncomeAtTheHigherRate, bands.at_higher_rate),
                    tax = figure(kTaxAtTheHigherRate, bands.higher_rate_tax);
    const mm_buffer savings = figure(kSavingsAtTheHigherRate, bands.savings_at_higher_rate);
    const mm_buffer savings_tax = figure(kTaxOnSavingsAtTheHigherRate, bands.savings_higher_rate_tax);
    print_upper("higher rate", kHigherRate, income, tax, savings, savings_tax, "Scottish higher rate",
                computation_totals::kTaxAtHigherRate, computation_totals::kTaxAtScottishHigherRate);
  }

  void print_additional_bands() {
    print({.name = "additional dividend rate",
           .income = result_figure(kDividendsAtTheAdditionalRate),
           .rate = year_.percent(kDividendAdditionalRate),
           .tax = result_figure(kTaxOnDividendsAtTheAdditionalRate),
           .tax_line = computation_totals::kTaxAtDividendAdditionalRate,
           .decimals = "de:1"});
    print_upper("additional higher rate", kAdditionalRate, result_figure(kIncomeAtTheAdditionalRate),
                result_figure(kTaxAtTheAdditionalRate), result_figure(kSavingsAtTheAdditionalRate),
                result_figure(kTaxOnSavingsAtTheAdditionalRate), "Scottish additional higher rate",
                computation_totals::kTaxAtAdditionalRate, computation_totals::kTaxAtScottishAdditionalRate);
  }

  // Of 2017, the Scottish rate is a part of what earnings bear, and shown by itself. Savings bear the whole rate.
  void print_upper(std::string_view name, TaxPercentEntry entry, const mm_buffer& income, const mm_buffer& tax,
                   const mm_buffer& savings, const mm_buffer& savings_tax, std::string_view scottish_name,
                   MoneyField tax_line, MoneyField scottish_tax_line) {
    const double rate = year_.percent(entry);
    if (!has_scottish_rate_) return print({name, income + savings, rate, tax + savings_tax, tax_line});
    print({name, income, rate - scottish_part_, tax, scottish_tax_line, scottish_name});
    print({name, savings, rate, savings_tax, tax_line});
  }

  ComputationYear& year_;
  const bool has_scottish_rate_;
  const double scottish_part_;
};

}  // namespace

void WriteTaxBorne2000(ComputationYear& year) {
  TaxBorne(year).print();
}

}  // namespace quay
