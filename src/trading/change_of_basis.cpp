#include "trading/change_of_basis.h"

#include <algorithm>

#include "engine/output/warnings.h"
#include "prepare/brought_forward.h"
#include "records/fields/self_employment.h"
#include "records/session_files.h"
#include "rules/trades/spread_amounts.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

double pounds(const mm_buffer& amount) {
  return to_pounds(amount, kRoundNearest).amount;
}

template <typename TaxedIn>
SpreadAdjustment spread_until(int tax_year, double total, int first_year, int most_years, const TaxedIn& taxed_in) {
  SpreadAdjustment adjustment{total, first_year};
  for (int year = first_year; year < std::min(tax_year, first_year + most_years); ++year) {
    adjustment.taxed_earlier.push_back(pounds(taxed_in(year)));
  }
  return adjustment;
}

double worked_out(ChangeOfBasis& change, const SpreadAdjustment& spread, double part) {
  if (is_zero(part)) return 0;
  for (int i = 0; i < std::ssize(spread.taxed_earlier); ++i) change.earlier_years.insert(spread.first_year + i);
  return part;
}

void add_catch_up_charge(ChangeOfBasis& change, const Trade& trade, int tax_year, double profit) {
  const CatchUpCharge& terms = trade.involvement().catch_up;
  if (tax_year < terms.first_year) return;
  const auto charge_of = [&](int year) { return trade.entered_for(year).money(trade_year::kCatchUpCharge); };
  const mm_buffer entered = charge_of(tax_year);
  if (!is_positive(pounds(terms.total))) {
    change.catch_up_lacks_total = is_entered(entered) && !is_zero(entered);
    return;
  }
  const auto charge = spread_until(tax_year, pounds(terms.total), terms.first_year, kYearsOfCatchUp, charge_of);
  const int years = terms.years > 0 ? terms.years : kYearsOfCatchUp;
  change.catch_up_total = charge.total;
  change.catch_up_earlier = charge.taxed_so_far();
  change.catch_up_charge = is_entered(entered)
                               ? pounds(entered)
                               : worked_out(change, charge, catch_up_charge(charge, years, tax_year, profit));
}

double get_UITF40Adjustment(ChangeOfBasis& change, const Trade& trade, int tax_year, double profit) {
  const auto adjustment_of = [&](int year) { return trade.basis_data(year).GetUITF40Adjustment(); };
  if (const mm_buffer entered = adjustment_of(tax_year); is_entered(entered)) return pounds(entered);
  UITF40DA access(trade.client(), 0, trade.number());
  if (!access.Read()) return 0;
  const UITF40Data& terms = access.get_Data();
  const auto spread =
      spread_until(tax_year, pounds(terms.GetTotal()), terms.GetFirstTaxYear(), kYearsOfUitf40, adjustment_of);
  return worked_out(change, spread, uitf_40_adjustment(spread, tax_year, profit));
}

void write_back(const Trade& trade, int tax_year, const ChangeOfBasis& change) {
  trade.change(trade_year::layout(), trade.year_record(), tax_year,
               [&](Record& year) { bring_forward(year, trade_year::kCatchUpCharge, change.catch_up_charge); });
  TradeBasisData basis = trade.basis_data(tax_year);
  mm_buffer adjustment = basis.GetUITF40Adjustment();
  if (!bring_forward(adjustment, change.uitf_40_adjustment)) return;
  basis.SetUITF40Adjustment(adjustment);
  TradeBasisDA(trade.client(), tax_year, trade.number()).Write(basis);
}

}  // namespace

ChangeOfBasis ComputeCatchUpCharge(const Trade& trade, int tax_year, double profit_before_capital_allowances) {
  ChangeOfBasis change;
  add_catch_up_charge(change, trade, tax_year, profit_before_capital_allowances);
  change.uitf_40_adjustment = get_UITF40Adjustment(change, trade, tax_year, profit_before_capital_allowances);
  return change;
}

void write_change_of_basis(const Trade& trade, int tax_year, const ChangeOfBasis& change, bool writes_back) {
  using namespace catch_up_page;
  if (change.catch_up_lacks_total) {
    warn_about_return(
        "A catch up charge has been entered in the basis period, but no total catch up charge has been entered.");
  }
  if (writes_back) write_back(trade, tax_year, change);
  if (is_zero(change.catch_up_total) && is_zero(change.uitf_40_adjustment)) return;
  Record page(layout());
  page.set_money(kTotal, change.catch_up_total);
  page.set_money(kTaxedEarlier, change.catch_up_earlier);
  page.set_money(kTaxedThisYear, change.catch_up_charge);
  page.set_money(kTaxedLater, change.catch_up_later());
  page.set_money(kUitf40Adjustment, change.uitf_40_adjustment);
  write_return_record(page, trade.client().id, kRecord, trade.number());
}

ChangeOfBasis change_of_basis_in_run(std::int32_t client_id, std::int32_t involvement) {
  using namespace catch_up_page;
  Record page(layout());
  if (!read_return_record(page, client_id, kRecord, involvement)) return {};
  return {page.amount(kTotal), page.amount(kTaxedEarlier), page.amount(kTaxedThisYear), page.amount(kUitf40Adjustment)};
}

}  // namespace quay
