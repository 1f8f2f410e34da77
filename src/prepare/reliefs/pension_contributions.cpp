#include "prepare/reliefs/pension_contributions.h"

#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/pension_contributions.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

enum class Paid { InFull, AfterBasicRate };

// Adds up the contributions of one type. Answers whether there are any.
bool add_contributions(Record& main_return, YearRecordType type, Paid paid, std::initializer_list<FieldSum> sums) {
  for (const Record& record : read_year_records(type)) add_fields(main_return, sums, record);
  bool found = false;
  for (const FieldSum& sum : sums) {
    mm_buffer total = main_return.money(sum.total);
    if (paid == Paid::AfterBasicRate) total = before_basic_rate(total);
    RoundUpPounds(total);
    main_return.set_money(sum.total, total);
    found |= IsMegaSet(total);
  }
  return found;
}

bool AddRetirementAnnuityPayments(Record& main_return) {
  return add_contributions(main_return, retirement_annuity::kRecord, Paid::InFull,
                           {{page::kRetirementAnnuitiesPaid, retirement_annuity::kPaid},
                            {page::kRetirementAnnuitiesUsedEarlier, retirement_annuity::kUsedEarlier},
                            {page::kRetirementAnnuitiesCarriedBack, retirement_annuity::kCarriedBack},
                            {page::kRetirementAnnuitiesBroughtBack, retirement_annuity::kBroughtBack}});
}

// Personal pensions of the self-employed.
bool AddContributionRecords30015(Record& main_return) {
  return add_contributions(main_return, self_employed_pension::kRecord, Paid::InFull,
                           {{page::kSelfEmployedPensionsPaid, self_employed_pension::kPaid},
                            {page::kSelfEmployedPensionsUsedEarlier, self_employed_pension::kUsedEarlier},
                            {page::kSelfEmployedPensionsCarriedBack, self_employed_pension::kCarriedBack},
                            {page::kSelfEmployedPensionsBroughtBack, self_employed_pension::kBroughtBack}});
}

bool AddPersonalPensionPaymentsBefore2002(Record& main_return) {
  return add_contributions(main_return, personal_pension::kRecord, Paid::AfterBasicRate,
                           {{page::kEmployeePensionsPaid, personal_pension::kPaid},
                            {page::kEmployeePensionsUsedEarlier, personal_pension::kUsedEarlier},
                            {page::kEmployeePensionsCarriedBack, personal_pension::kCarriedBack},
                            {page::kEmployeePensionsBroughtBack, personal_pension::kBroughtBack}});
}

bool AddRegisteredSchemePayments(Record& main_return) {
  mm_buffer outside_uk, one_off;
  for (const Record& record : read_year_records(personal_pension::kRecord)) {
    outside_uk += record.money(personal_pension::kPaidOutsideUk);
    if (record.letter(personal_pension::kIsRegular) == 'N') one_off += record.money(personal_pension::kPaid);
  }
  tax_data().Unrecorded.NonUkSchemePayments = outside_uk;
  tax_data().Unrecorded.OneOffSchemePayments = before_basic_rate(one_off);
  return add_contributions(main_return, personal_pension::kRecord, Paid::AfterBasicRate,
                           {{page::kPersonalPensionsPaid, personal_pension::kPaid},
                            {page::kPersonalPensionsUsedEarlier, personal_pension::kUsedEarlier},
                            {page::kPersonalPensionsBroughtBack, personal_pension::kBroughtBack}});
}

bool AddEmployerSchemePayments(Record& main_return) {
  return add_contributions(main_return, employers_scheme_contribution::kRecord, Paid::InFull,
                           {{page::kEmployersSchemeContributions, employers_scheme_contribution::kPaid}});
}

// Free-standing voluntary contributions.
bool AddContributionRecords30017(Record& main_return) {
  return add_contributions(main_return, voluntary_contribution::kRecord, Paid::AfterBasicRate,
                           {{page::kVoluntaryContributions, voluntary_contribution::kPaid}});
}

// Contributions of one kind: what of them brings relief this year, and the limit on that by the client's earnings.
struct ContributionGroup {
  MoneyField total;
  MoneyField used_in_other_years[2];  // a form may lack the second
  MoneyField claimed;                 // none: the form has no such field
  MoneyField relief;
  MoneyField shared_limit, own_limit;
};
constexpr ContributionGroup kRetirementAnnuities{
    page::kRetirementAnnuitiesPaid,
    {page::kRetirementAnnuitiesUsedEarlier, page::kRetirementAnnuitiesCarriedBack},
    page::kRetirementAnnuitiesClaimed,
    page::kRetirementAnnuitiesRelief,
    contribution_limits::kRetirementAnnuitiesWhenShared,
    contribution_limits::kRetirementAnnuities};
constexpr ContributionGroup kSelfEmployedPensions{
    page::kSelfEmployedPensionsPaid,
    {page::kSelfEmployedPensionsUsedEarlier, page::kSelfEmployedPensionsCarriedBack},
    page::kSelfEmployedPensionsClaimed,
    page::kSelfEmployedPensionsRelief,
    contribution_limits::kSharedByPersonalPensions,
    contribution_limits::kSelfEmployedPensions};
constexpr ContributionGroup kEmployeePensions{page::kEmployeePensionsPaid,
                                              {page::kEmployeePensionsUsedEarlier, page::kEmployeePensionsCarriedBack},
                                              page::kEmployeePensionsClaimed,
                                              page::kEmployeePensionsRelief,
                                              contribution_limits::kSharedByPersonalPensions,
                                              contribution_limits::kPersonalPensions};
constexpr ContributionGroup kPersonalPensions{page::kPersonalPensionsPaid,
                                              {page::kPersonalPensionsUsedEarlier, {}},
                                              {},
                                              page::kPersonalPensionsRelief,
                                              contribution_limits::kSharedByPersonalPensions,
                                              contribution_limits::kPersonalPensions};

mm_buffer left_for_year(const Record& main_return, const ContributionGroup& group) {
  const auto& [first, second] = group.used_in_other_years;
  return main_return.money(group.total) - main_return.money(first) - (second ? main_return.money(second) : mm_buffer());
}

void DeriveContributionReliefs(Record& main_return, const ContributionGroup& group) {
  mm_buffer relief = left_for_year(main_return, group);
  RoundUpPounds(relief);
  if (group.claimed) main_return.set_money(group.claimed, relief);
  main_return.set_money(group.relief, relief);
}

// A limit of nothing is marked as entered.
bool is_limit(const mm_buffer& limit) {
  return !is_zero(limit) || limit.marker == 'N';
}

// Groups with the shared limit take what those before them left of it.
void ApplyEarningsLimit(Record& main_return, const ContributionGroup& group, Record& limits) {
  const bool shares =
      limits.letter(contribution_limits::kIsShared) == 'Y' || limits.letter(contribution_limits::kIsShared) == 'y';
  const MoneyField limit_field = shares ? group.shared_limit : group.own_limit;
  const mm_buffer limit = limits.money(limit_field);
  if (!is_limit(limit)) return;
  const mm_buffer too_much = left_for_year(main_return, group) - limit;
  if (is_positive(too_much)) {
    main_return.set_money(group.total, main_return.money(group.total) - too_much);
    main_return.set_money(group.relief, main_return.money(group.relief) - too_much);
  }
  if (limit_field == contribution_limits::kSharedByPersonalPensions) {
    limits.set_money(limit_field, {limit.amount - main_return.amount(group.relief), 'N', limit.flags});
  }
}

void relieve(Record& main_return, std::initializer_list<ContributionGroup> groups) {
  Record limits = read_year_record(contribution_limits::kRecord);
  for (const ContributionGroup& group : groups) {
    DeriveContributionReliefs(main_return, group);
    ApplyEarningsLimit(main_return, group, limits);
  }
}

}  // namespace

void PreparePensionContributions(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  unrecorded.NonUkSchemePayments = unrecorded.OneOffSchemePayments = {};

  bool found = AddRetirementAnnuityPayments(main_return);
  if (GetFacsformYear() < kFirstYearOfStakeholderPensions) {
    found |= AddContributionRecords30015(main_return);
    found |= AddPersonalPensionPaymentsBefore2002(main_return);
    relieve(main_return, {kRetirementAnnuities, kSelfEmployedPensions, kEmployeePensions});
  } else {
    found |= AddRegisteredSchemePayments(main_return);
    relieve(main_return, {kRetirementAnnuities, kPersonalPensions});
  }
  found |= AddEmployerSchemePayments(main_return);
  found |= AddContributionRecords30017(main_return);
  main_return.set_yes(page::kHasPensionContributions, found);

  mm_buffer& one_off = unrecorded.OneOffSchemePayments;
  one_off = smaller(one_off, main_return.sum({page::kPersonalPensionsPaid, page::kVoluntaryContributions}));
}

}  // namespace quay
