#include "engine/rounding.h"
#include "records/fields/computation_totals.h"
#include "records/fields/main_return.h"
#include "reports/tax_computation/sections.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

mm_buffer gift_aid(const ComputationYear& year) {
  if (year.has_file) return year.result(Result::kGiftAidBeforeTax, "giftExtender");
  if (year.tax_year < 2001) return {};  // they were deducted from income
  const Record& main_return = year.main_return;
  return before_tax(year.tax_year >= 2004
                        ? main_return.money(main_return_page::kGiftAidForYear)
                        : main_return.sum({main_return_page::kGiftAid, main_return_page::kGiftAidBroughtBack}),
                    year.percent(kBasicRate));
}

class BandAdjustments {
 public:
  explicit BandAdjustments(ComputationYear& year)
      : year_(year), shows_scottish_band_(year.tax_year >= 2018 && year.is_scottish()) {}

  void print() {
    const mm_buffer& voluntary = year_.further.voluntary_pension_contributions;
    const mm_buffer pensions =
        year_.is_online ? excess(year_.online("pprExtender"), voluntary) : year_.further.pension_payments;
    const mm_buffer gifts = gift_aid(year_);
    // The tax rules give it as a reduction of tax.
    const mm_buffer deficiency = year_.has_file ? mm_buffer() : year_.further.deficiency_relief;
    const mm_buffer extension = deficiency + pensions + voluntary + gifts;
    if (is_zero(year_.income_tax_due) || is_zero(extension)) return;

    const mm_buffer band = year_.percent(kBasicBand) + (year_.tax_year >= 2009 ? year_.percent(kStartingBand) : 0);
    const mm_buffer scottish_band =
        year_.percent(kScottishBandToHigherRate) + (year_.tax_year == 2018 ? year_.percent(kStartingBand) : 0);
    print_title();
    line("Corresponding deficiency relief", deficiency, deficiency);
    line("Pension payments", pensions, pensions, computation_totals::kBandExtendedByPensions);
    line("Free standing additional voluntary contributions", voluntary, voluntary);
    line("Gift aid", gifts, gifts);
    line("Basic rate band", scottish_band, band);
    print_total(scottish_band + extension, year_.figure(band + extension, "extendedBR"));
  }

 private:
  void print_title() {
    if (!shows_scottish_band_) return year_.report.Print("%aBasic rate band adjustments\n", kSectionTitle);
    year_.report.Print("%aBasic rate band adjustments@%aNon-Savings    @%aOther    \n", kSectionTitle, kFirstMoney,
                       kSectionTitle, kSecondMoney, kSectionTitle);
  }

  void line(std::string_view caption, const mm_buffer& scottish, const mm_buffer& other, MoneyField line_id = {}) {
    const auto first = shows_scottish_band_ ? std::optional(scottish) : std::nullopt;
    year_.report.PrintLineTwoDecimals({.caption = caption, .first = first, .second = other, .line_id = line_id});
  }

  void print_total(const mm_buffer& scottish, const mm_buffer& other) {
    std::vector<int> columns = {kSecondMoney};
    if (shows_scottish_band_) columns.push_back(kFirstMoney);
    year_.report.underline(columns);
    line("", scottish, other, computation_totals::kExtendedBand);
    year_.report.double_underline(columns);
    year_.report.blank_line();
  }

  ComputationYear& year_;
  const bool shows_scottish_band_;
};

}  // namespace

void PrintBasicRateBandAdjustments(ComputationYear& year) {
  BandAdjustments(year).print();
}

}  // namespace quay
