#include "prepare/reliefs/pension_contribution_checks.h"

#include <algorithm>
#include <span>
#include <string>

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "platform/text/text.h"
#include "prepare/year_sources.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

int tax_year() {
  return current_client().tax_year;
}

double sum_of(const Record& record, std::initializer_list<std::int32_t> fields) {
  double sum = 0;
  for (const std::int32_t field : fields) sum += record.amount(field);
  return sum;
}

// Of all the client's return-data records of a type.
template <typename Earnings>
double sum_of_records(const Layout& layout, int type, const Earnings& earnings) {
  double sum = 0;
  walk_return_records(layout, current_client().client_id, type, [&](const Key&, const Record& record) {
    sum += earnings(record);
    return true;
  });
  return sum;
}

double EmploymentEarningsForCheck() {
  return sum_of_records(fac_layout_31005_356(), 2, [](const Record& employment) {
    const double pay_and_benefits = sum_of(employment, {31010, 31015, 31020, 31030, 31035, 31040, 31045, 31050, 31055,
                                                        31060, 31065, 31070, 31075, 31080, 31085, 31100});
    return pay_and_benefits - sum_of(employment, {31120, 31125, 31130, 31135, 31140});
  });
}

double SelfEmploymentEarningsForCheck() {
  return sum_of_records(fac_layout_33000_398(), 4, [](const Record& business) {
    return std::max(business.amount(33061), 0.0) - business.amount(33056);
  });
}

double PartnershipEarningsForCheck() {
  return sum_of_records(fac_layout_33500_1102(), 5, [](const Record& partnership) {
    return partnership.amount(33525) - partnership.amount(33518);
  });
}

double PropertyEarningsForCheck() {
  const TaxData& figures = tax_data();
  if (tax_year() >= 2012) return figures.PropertyRecordCopy1.amount(34230) + figures.PropertyRecordCopy2.amount(34230);
  if (tax_year() >= 2008) return figures.PropertyRecordCopy1.amount(34085) - figures.PropertyRecordCopy1.amount(34090);
  Record property(fac_layout_34010_595());
  if (!read_return_record(property, current_client().client_id, 6)) return 0;
  return property.amount(34085) - property.amount(34095);
}

double NetRelevantEarnings() {
  return EmploymentEarningsForCheck() + SelfEmploymentEarningsForCheck() + PartnershipEarningsForCheck() +
         PropertyEarningsForCheck() + main_return_areas().other_income_kind_1.amount(43500);
}

double ReadRetirementAnnuityRelief() {
  return main_return_areas().main_return.amount(30506);
}

double SumContributionField4712() {
  double sum = 0;
  for (const Record& contribution : read_year_records(30014)) sum += contribution.amount(4712);
  return sum;
}

double ReadPensionContributionsForCheck() {
  const std::int32_t personal_pensions = tax_year() < 2002 ? 30518 : 30524;
  return sum_of(main_return_areas().main_return, {30519, personal_pensions, 30512}) + SumContributionField4712();
}

// The part of the earnings that may be contributed, by the client's age when the tax year began.
struct AgeBand {
  int from_age;
  double percent;
};
constexpr AgeBand kRetirementAnnuities[] = {{61, 27.5}, {56, 22.5}, {51, 20}, {0, 17.5}};
constexpr AgeBand kPersonalPensions[] = {{61, 40}, {56, 35}, {51, 30}, {46, 25}, {36, 20}, {0, 17.5}};

bool birthday_is_known() {
  return current_client().client.date_of_birth != kNoDate;
}

double percent_for_age(std::span<const AgeBand> bands) {
  const int age = WholeYearsBetween(current_client().client.date_of_birth, tax_year_start(tax_year()));
  const auto band = std::ranges::find_if(bands, [&](const AgeBand& band) { return age >= band.from_age; });
  return band == bands.end() ? bands.back().percent : band->percent;
}

constexpr const char* kAssumed =
    "  This is not a definitive test, this warning is based on assumed net relevant earnings of £%.2f";

}  // namespace

void ValidateRetirementAnnuityPremiums() {
  if (!birthday_is_known()) return;
  const double earnings = NetRelevantEarnings();
  const double premiums = ReadRetirementAnnuityRelief();
  const double percent = percent_for_age(kRetirementAnnuities);
  if (ttdoubcmp(earnings, 0) <= 0 || ttdoubcmp(premiums, earnings * percent / 100) <= 0) return;
  if (ttdoubcmp(premiums, earnings) > 0) {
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
  if (tax_year() < 2008 && !birthday_is_known()) return;
  const double earnings = std::max(NetRelevantEarnings(), 0.0);
  const double percent = tax_year() >= 2008 ? 100 : percent_for_age(kPersonalPensions);
  double limit = earnings * percent / 100;
  if (tax_year() >= 2002) limit = std::max(limit, year_rates().GetMiscellaneous().least_pension_contribution_limit);
  if (ttdoubcmp(ReadPensionContributionsForCheck(), limit) <= 0) return;
  warn_about_return(strprintf("Warning: pension contributions exceed %g%% of net relevant earnings.  Please check the "
                              "contributions.",
                              percent) +
                    strprintf(kAssumed, earnings));
}

}  // namespace quay
