#include <array>

#include "engine/rounding.h"
#include "records/fields/computation_totals.h"
#include "records/fields/ministers.h"
#include "reports/tax_computation/sections.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

// Before 2008 the worksheets count ministers as employees.
mm_buffer ministers_income(const ComputationYear& year) {
  const Record& ministers = tax_data().MinistersRecordCopy;
  if (year.tax_year < kFirstYearOfNewReturn) {
    return ministers.money(ministers_page::kTaxableIncome) - ministers.money(ministers_page::kTaxableLumpSum);
  }
  return not_below_zero(data_figure(Datum::kMinistersIncome));
}

mm_buffer employment(const ComputationYear& year) {
  const mm_buffer& all = year.income.employment_total;
  if (year.tax_year < kFirstYearOfNewReturn) return all - ministers_income(year);
  const Record& ministers = tax_data().MinistersRecordCopy;
  return all + ministers.money(ministers_page::kLumpSums) - ministers.money(ministers_page::kTaxableLumpSum);
}

mm_buffer foreign_income(const ComputationYear& year) {
  if (year.tax_year >= 2009) return result_figure(Result::kForeignIncome);
  return year.income.foreign_total +
         (year.tax_year < kFirstYearOfNewReturn ? data_figure(Datum::kForeignDividendsOfKindD) : 0);
}

mm_buffer interest(const ComputationYear& year) {
  mm_buffer amount = year.income.savings_total;
  TruncateForYear(amount);
  return amount;
}

mm_buffer policy_gains(const ComputationYear& year) {
  const mm_buffer gains = year.income.maintenance_and_policy_gains - year.income.maintenance_received;
  return year.tax_year < kFirstYearOfNewReturn ? gains - year.further.refunded_pension_contributions : gains;
}

mm_buffer total_income(const ComputationYear& year) {
  return year.figure(year.has_file ? result_figure(Result::kTotalIncomeOfAllSources) : year.income.total_income,
                     "incomeTotal");
}

// From 2016 the computation file works the figure out.
template <mm_buffer IncomeResult::*worksheet, Result store>
mm_buffer from_2016(const ComputationYear& year) {
  return year.tax_year >= 2016 ? result_figure(store) : year.income.*worksheet;
}
template <mm_buffer IncomeResult::*income>
mm_buffer worksheet(const ComputationYear& year) {
  return year.income.*income;
}

// Where the online result has a figure: at its top, or among the incomes of its extensions, which it may lack.
enum OnlinePlace { kNowhere, kTop, kExtensions };

struct IncomeLine {
  std::string_view caption;
  mm_buffer (*offline)(const ComputationYear&);
  OnlinePlace online = kNowhere;
  std::array<std::string_view, 3> keys = {};
  int first_year = 0, last_year = 9999;
  bool only_above_zero = false;
};

using Income = IncomeResult;
constexpr IncomeLine kIncomeLines[] = {
    {"Employment", employment, kExtensions, {"incomeEmp"}},
    {"Ministers", ministers_income, kExtensions, {"incomeMOR"}},
    {"Share schemes", worksheet<&Income::share_schemes_total>, kTop, {"incomeShares"}},
    {"Self employment",
     from_2016<&Income::self_employment_total, Result::kIncomeFromTrades>,
     kExtensions,
     {"incomeSelfEmp"}},
    {"Lump sum", [](const ComputationYear&) { return mm_buffer(); }, kExtensions, {"incomeLumpSum"}},
    {"Lloyds Underwriters", from_2016<&Income::lloyds_total, Result::kIncomeFromLloyds>, kExtensions, {"incomeLU"}},
    {"Partnership",
     from_2016<&Income::partnership_total, Result::kPartnershipIncome>,
     kTop,
     {"incomeDPTR", "incomeSPTR", "incomeDVPTR"}},
    {"Land and property", from_2016<&Income::property_total, Result::kIncomeFromUkProperty>, kTop, {"incomeIFP"}},
    {"Foreign income", foreign_income, kTop, {"incomeForeign", "foreignDividends", "foreignSavings"}},
    {"Trusts, settlements and estates",
     [](const ComputationYear& year) {
       return year.tax_year >= kFirstYearOfNewReturn ? mm_buffer(result_figure(Result::kTrustIncome))
                                                     : year.income.trust_total;
     },
     kTop,
     {"incomeTrust"}},
    {"UK dividends and tax credits", worksheet<&Income::dividends_total>, kNowhere, {}, 0, 2016},
    {"UK dividends", worksheet<&Income::dividends_total>, kTop, {"incomeF"}, 2017},
    {"UK interest", interest, kTop, {"incomeCase3"}},
    {"UK Pension and state benefits", worksheet<&Income::pensions_total>, kTop, {"incomePensions"}},
    {"Chargeable Event Gains", policy_gains, kTop, {"incomeCEG"}},
    {"Maintenance and alimony", worksheet<&Income::maintenance_received>},
    {"Refund of surplus AVCs",
     [](const ComputationYear& year) { return year.further.refunded_pension_contributions; },
     kNowhere,
     {},
     0,
     2007},
    {"Other income",
     [](const ComputationYear& year) {
       return year.has_file ? mm_buffer(result_figure(Result::kRestOfOtherIncome)) : year.income.other_income_total;
     },
     kTop,
     {"incomeOther"},
     0,
     9999,
     true},
};

bool has_extended_incomes(const ComputationYear& year) {
  return year.has_online_object({"extensions", "totalIncome"}) && year.has_online_object({"extensions", "income"});
}

mm_buffer figure_of(const IncomeLine& line, const ComputationYear& year) {
  const bool is_online =
      line.online == kTop ? year.is_online : line.online == kExtensions && has_extended_incomes(year);
  if (!is_online) return line.offline(year);
  double sum = 0;
  for (const std::string_view key : line.keys)
    sum += line.online == kTop ? year.online(key) : year.online_in({"extensions", "income"}, key);
  return sum;
}

}  // namespace

mm_buffer PrintIncomeSection(ComputationYear& year) {
  year.report.set_title("Income");
  for (const IncomeLine& line : kIncomeLines) {
    if (year.tax_year < line.first_year || year.tax_year > line.last_year) continue;
    const mm_buffer figure = figure_of(line, year);
    if (line.only_above_zero && !is_positive(figure)) continue;
    year.report.PrintLineYearFormat({.caption = line.caption, .first = figure});
  }
  const mm_buffer total = total_income(year);
  year.report.PrintLineYearFormat({.second = total, .even_zero = true, .line_id = computation_totals::kTotalIncome});
  return total;
}

}  // namespace quay
