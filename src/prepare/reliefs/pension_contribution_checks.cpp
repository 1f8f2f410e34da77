#include "prepare/reliefs/pension_contribution_checks.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/told_of_year.h"
#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "platform/text/text.h"
#include "prepare/reliefs/pension_contributions.h"
#include "prepare/year_sources.h"
#include "records/fields/employment.h"
#include "records/fields/main_return.h"
#include "records/fields/ministers.h"
#include "records/fields/partnership.h"
#include "records/fields/pension_contributions.h"
#include "records/fields/planner.h"
#include "records/fields/property.h"
#include "records/fields/self_employment.h"
#include "records/fields/share_schemes.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kFirstYearOfRegisteredSchemes = 2007;
constexpr int kFirstYearOfEeaLettings = 2012;  // holiday lettings have records of their own
constexpr int kFirstYearOfChargesByScheme = 2026;
constexpr const char* kChargesByScheme = "pension_scheme_charges";

// Of all the client's return-data records of a type.
template <typename Earnings>
double sum_of_records(const Layout& layout, ReturnRecordType type, const Earnings& earnings) {
  double sum = 0;
  walk_return_records(layout, current_client().client_id, type, [&](const Key&, const Record& record) {
    sum += earnings(record);
    return true;
  });
  return sum;
}

// From 2007 no loss lowers the earnings, and compensation is among them: FA 2004 s189.
bool are_relevant_uk_earnings() {
  return current_tax_year() >= kFirstYearOfRegisteredSchemes;
}

double EmploymentEarningsForCheck() {
  using namespace employment_page;
  return sum_of_records(layout(), kRecord, [](const Record& job) {
    const mm_buffer earnings = job.sum(kRelevantEarnings) - job.sum(kRelevantDeductions);
    return are_relevant_uk_earnings() ? (not_below_zero(earnings) + job.money(kTaxableCompensation)).amount
                                      : earnings.amount;
  });
}

double SelfEmploymentEarningsForCheck() {
  using namespace trade_page;
  return sum_of_records(layout(), kRecord, [](const Record& business) {
    const double profit = not_below_zero(business.money(kTradingProfit)).amount;
    return are_relevant_uk_earnings()
               ? profit + business.sum({kLossBroughtForwardUsed, kLossAgainstTransitionProfit}).amount
               : profit - business.amount(kLossAgainstIncome);
  });
}

double PartnershipEarningsForCheck() {
  using namespace partnership_page;
  return data_figure(Datum::kTransitionProfitOfPartnerships) +
         sum_of_records(layout(), kRecord, [](const Record& partnership) {
           return partnership.amount(kTaxableProfit) + (are_relevant_uk_earnings()
                                                            ? partnership.amount(kLossBroughtForwardUsed)
                                                            : -partnership.amount(kLossAgainstIncome));
         });
}

// Only furnished holiday lettings count.
double PropertyEarningsForCheck() {
  using namespace property_page;
  const TaxData& figures = tax_data();
  if (current_tax_year() >= kFirstYearOfEeaLettings) {
    return figures.PropertyRecordCopy1.amount(kAdjustedProfit) + figures.PropertyRecordCopy2.amount(kAdjustedProfit);
  }
  if (current_tax_year() >= kFirstYearOfNewReturn) {
    return figures.PropertyRecordCopy1.amount(kHolidayProfit);
  }
  Record property(layout());
  if (!read_return_record(property, current_client().client_id, kRecord)) return 0;
  return property.amount(kHolidayProfit) -
         (are_relevant_uk_earnings() ? 0 : property.amount(kHolidayLossAgainstIncome));
}

// Earnings of an employment that have pages of their own.
double minister_and_share_earnings() {
  const Record& post = tax_data().MinistersRecordCopy;
  return not_below_zero(post.money(ministers_page::kNetEarnings)).amount +
         (are_relevant_uk_earnings() ? post.amount(ministers_page::kTaxableLumpSum) : 0) +
         tax_data().ShareSchemesRecordCopy.amount(share_schemes_page::kTaxableAmount);
}

double NetRelevantEarnings() {
  return EmploymentEarningsForCheck() + minister_and_share_earnings() + SelfEmploymentEarningsForCheck() +
         PartnershipEarningsForCheck() + PropertyEarningsForCheck() +
         main_return_areas().other_income_kind_1.amount(casual_earnings_page::kTotal);
}

double ReadRetirementAnnuityRelief() {
  return main_return_areas().main_return.amount(page::kRetirementAnnuitiesRelief);
}

// What employers paid into personal pensions.
double SumContributionField4712() {
  double sum = 0;
  for (const Record& contribution : read_year_records(personal_pension::kRecord)) {
    sum += contribution.amount(personal_pension::kPaidByEmployer);
  }
  return sum;
}

// From 2007 the client's contributions of every kind share one limit, and an employer's have none: FA 2004 s190.
double contributions_that_joined_the_limit() {
  return ReadRetirementAnnuityRelief() + main_return_areas().main_return.amount(page::kVoluntaryContributions);
}

double ReadPensionContributionsForCheck() {
  const MoneyField personal_pensions = current_tax_year() < kFirstYearOfStakeholderPensions
                                           ? page::kEmployeePensionsRelief
                                           : page::kPersonalPensionsRelief;
  return main_return_areas()
             .main_return
             .sum({page::kEmployersSchemeContributions, personal_pensions, page::kSelfEmployedPensionsRelief})
             .amount +
         (current_tax_year() < kFirstYearOfRegisteredSchemes ? SumContributionField4712()
                                                             : contributions_that_joined_the_limit());
}

// The part of the earnings that may be contributed, by the client's age when the tax year began.
struct AgeBand {
  int from_age;
  double percent;
};
constexpr AgeBand kAnnuityLimits[] = {{61, 27.5}, {56, 22.5}, {51, 20}, {0, 17.5}};
constexpr AgeBand kPersonalPensionLimits[] = {{61, 40}, {56, 35}, {51, 30}, {46, 25}, {36, 20}, {0, 17.5}};

bool birthday_is_known() {
  return current_client().client.date_of_birth != kNoDate;
}

double percent_for_age(std::span<const AgeBand> bands) {
  const int age = WholeYearsBetween(current_client().client.date_of_birth, tax_year_start(current_tax_year()));
  const auto band = std::ranges::find_if(bands, [&](const AgeBand& band) { return age >= band.from_age; });
  return band == bands.end() ? bands.back().percent : band->percent;
}

// FA 2004 s228ZA. Adjusted net income stands in for the threshold income.
double annual_allowance_left_by_taper(double allowance, double contributions) {
  const RatesData& rates = year_rates();
  const auto threshold = rates.find_figure("pensions.taper.threshold_income");
  const double income = tax_data().result(Result::kAdjustedNetIncome);
  if (!threshold || !is_above(income, *threshold)) return allowance;
  const double lost = excess(income + contributions, rates.figure("pensions.taper.adjusted_income")).amount *
                      rates.figure("pensions.taper.lost_per_pound_over_adjusted_income");
  return std::max(allowance - lost, rates.figure("pensions.taper.minimum_allowance"));
}

// 0 says that the unused allowance of earlier years covers all of it.
bool excess_is_told() {
  constexpr std::string_view kWord = "annual_allowance_excess";
  const auto told = told_of_year();
  if (!told) return false;
  const JsonValue* charges = told->member("pension_charges");
  return (charges && charges->member(kWord)) ||
         std::ranges::any_of(entries_of(*told, kChargesByScheme), [&](const JsonValue& scheme) {
           return std::ranges::any_of(entries_of(scheme, "charges"),
                                      [&](const JsonValue& charge) { return is_of_kind(charge, kWord); });
         });
}

// Only the client knows what earlier years left of it, and what else went into a pension.
void check_annual_allowance() {
  const TaxData& figures = tax_data();
  const std::optional<double> in_full = year_rates().find_figure("pensions.annual_allowance");
  if (!in_full || is_positive(figures.PensionCharges.get_Amt_Saved_InExcess_aa() +
                              figures.AnnualAllowanceExcessPayment.get_Amount())) {
    return;
  }
  const double contributions = ReadPensionContributionsForCheck() + SumContributionField4712();
  const double allowance = annual_allowance_left_by_taper(*in_full, contributions);
  if (!is_above(contributions, allowance) || excess_is_told()) return;
  warn_about_return(strprintf(
      "Pension contributions of £%.0f are above the annual allowance, which seems to be £%.0f, and bear no "
      "charge here. Enter as \"annual_allowance_excess\" in \"%s\" what the unused allowance of earlier years "
      "doesn't cover, be it 0.",
      contributions, allowance,
      current_tax_year() < kFirstYearOfChargesByScheme ? "pension_charges" : kChargesByScheme));
}

void check_age_of_contributor() {
  if (!birthday_is_known() || !is_positive(ReadPensionContributionsForCheck())) return;
  if (WholeYearsBetween(current_client().client.date_of_birth, current_client().year_end) < kAgeWithoutPensionRelief)
    return;
  warn_about_return("Pension contributions have no relief once the client is 75. Leave out those paid after that day.");
}

constexpr const char* kAssumed =
    "  This is not a definitive test, this warning is based on assumed net relevant earnings of £%.2f";

}  // namespace

void ValidateRetirementAnnuityPremiums() {
  if (!birthday_is_known()) return;
  const double earnings = NetRelevantEarnings();
  const double premiums = ReadRetirementAnnuityRelief();
  const double percent = percent_for_age(kAnnuityLimits);
  if (!is_positive(earnings) || !is_above(premiums, percent_of(earnings, percent))) return;
  if (is_above(premiums, earnings)) {
    warn_about_return(strprintf("The Retirement Annuity premiums of £%.2f exceeds the net relevant earnings of £%.2f",
                                premiums, earnings));
  } else {
    warn_about_return(
        strprintf("The Retirement Annuity premiums exceed %g%% of net relevant earnings.  Please check the "
                  "contributions.",
                  percent) +
        strprintf(kAssumed, earnings) + " and takes no account of any unused relief that may be available.");
  }
}

void ValidatePersonalPensionContributions() {
  if (current_tax_year() >= kFirstYearOfNewReturn) {
    check_annual_allowance();
    check_age_of_contributor();
  }
  if (current_tax_year() < kFirstYearOfNewReturn && !birthday_is_known()) return;
  const double earnings = std::max(NetRelevantEarnings(), 0.0);
  const double percent =
      current_tax_year() >= kFirstYearOfRegisteredSchemes ? 100 : percent_for_age(kPersonalPensionLimits);
  const double by_earnings = earnings * percent / 100,
               least = current_tax_year() >= kFirstYearOfStakeholderPensions
                           ? year_rates().GetMiscellaneous().least_pension_contribution_limit
                           : 0,
               limit = std::max(by_earnings, least);
  if (!is_above(ReadPensionContributionsForCheck(), limit)) return;
  warn_about_return(strprintf("Pension contributions exceed %g%% of net relevant earnings.  Please check the "
                              "contributions.",
                              percent) +
                    strprintf(kAssumed, earnings) +
                    "\nAll of them have relief here. Enter \"contribution_limits\" to cut it to what is due, " +
                    (are_relevant_uk_earnings() && is_below(earnings, least)
                         ? strprintf("for personal pensions £%.0f, ", least)
                         : "") +
                    "but under \"employers_scheme\" only what has relief.");
}

}  // namespace quay
