#include "prepare/reliefs/pension_contributions.h"

#include <algorithm>
#include <span>

#include "engine/client/year_records.h"
#include "engine/output/form_year.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

enum class Paid { InFull, AfterBasicRate };

// Adds up the contributions of one type. Answers whether there are any.
bool add_contributions(Record& main_return, int type, Paid paid, std::initializer_list<FieldSum> sums) {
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
  return add_contributions(main_return, 30016, Paid::InFull,
                           {{30501, 4910}, {30502, 4916}, {30503, 4917}, {30504, 4918}});
}

bool AddContributionRecords30015(Record& main_return) {
  return add_contributions(main_return, 30015, Paid::InFull,
                           {{30507, 5210}, {30508, 5218}, {30509, 5219}, {30510, 5220}});
}

bool AddPersonalPensionPaymentsBefore2002(Record& main_return) {
  return add_contributions(main_return, 30014, Paid::AfterBasicRate,
                           {{30513, 4710}, {30514, 4718}, {30515, 4719}, {30516, 4720}});
}

bool AddRegisteredSchemePayments(Record& main_return) {
  mm_buffer outside_uk, one_off;
  for (const Record& record : read_year_records(30014)) {
    outside_uk += record.money(4721);
    if (record.letter(4722) == 'N') one_off += record.money(4710);
  }
  tax_data().Unrecorded.NonUkSchemePayments = outside_uk;
  tax_data().Unrecorded.OneOffSchemePayments = before_basic_rate(one_off);
  return add_contributions(main_return, 30014, Paid::AfterBasicRate, {{30521, 4710}, {30522, 4718}, {30523, 4720}});
}

bool AddEmployerSchemePayments(Record& main_return) {
  return add_contributions(main_return, 30019, Paid::InFull, {{30519, 7381}});
}

bool AddContributionRecords30017(Record& main_return) {
  return add_contributions(main_return, 30017, Paid::AfterBasicRate, {{30520, 5010}});
}

// Contributions of one kind: what of them brings relief this year, and the limit on that by the client's earnings.
struct ContributionGroup {
  std::int32_t total;
  std::int32_t used_in_other_years[2];
  std::int32_t claimed;  // 0: the form has no such field
  std::int32_t relief;
  std::int32_t shared_limit, own_limit;
};
constexpr std::int32_t kSharedLimit = 8560;
constexpr ContributionGroup kGroupsUntil2001[] = {
    {30501, {30502, 30503}, 30505, 30506, 8561, 8572},
    {30507, {30508, 30509}, 30511, 30512, kSharedLimit, 8571},
    {30513, {30514, 30515}, 30517, 30518, kSharedLimit, 8570},
};
constexpr ContributionGroup kGroups[] = {
    {30501, {30502, 30503}, 30505, 30506, 8561, 8572},
    {30521, {30522, 30523}, 0, 30524, kSharedLimit, 8570},
};

void DeriveContributionReliefs(Record& main_return, const ContributionGroup& group) {
  const auto& [first, second] = group.used_in_other_years;
  mm_buffer relief = main_return.money(group.total) - main_return.money(first);
  if (group.claimed) relief -= main_return.money(second);
  RoundUpPounds(relief);
  if (group.claimed) main_return.set_money(group.claimed, relief);
  main_return.set_money(group.relief, relief);
}

// A limit of nothing is marked as entered.
bool is_limit(const mm_buffer& limit) {
  return ttdoubcmp(limit.amount, 0) != 0 || limit.marker == 'N';
}

// Groups with the shared limit take what those before them left of it.
void ApplyEarningsLimit(Record& main_return, const ContributionGroup& group, Record& limits) {
  const bool shares = limits.letter(8550) == 'Y' || limits.letter(8550) == 'y';
  const std::int32_t limit_field = shares ? group.shared_limit : group.own_limit;
  const mm_buffer limit = limits.money(limit_field);
  if (!is_limit(limit)) return;
  const auto& [first, second] = group.used_in_other_years;
  const mm_buffer excess =
      main_return.money(group.total) - limit - main_return.money(first) - main_return.money(second);
  if (ttdoubcmp(excess.amount, 0) > 0) {
    main_return.set_money(group.total, main_return.money(group.total) - excess);
    main_return.set_money(group.relief, main_return.money(group.relief) - excess);
  }
  if (limit_field == kSharedLimit) {
    limits.set_money(limit_field, {limit.amount - main_return.amount(group.relief), 'N', limit.flags});
  }
}

void relieve(Record& main_return, std::span<const ContributionGroup> groups) {
  Record limits = read_year_record(10038);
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
  if (GetFacsformYear() < 2002) {
    found |= AddContributionRecords30015(main_return);
    found |= AddPersonalPensionPaymentsBefore2002(main_return);
    relieve(main_return, kGroupsUntil2001);
  } else {
    found |= AddRegisteredSchemePayments(main_return);
    relieve(main_return, kGroups);
  }
  found |= AddEmployerSchemePayments(main_return);
  found |= AddContributionRecords30017(main_return);
  main_return.set_yes(30500, found);

  double& one_off = unrecorded.OneOffSchemePayments.amount;
  one_off = std::min(one_off, main_return.amount(30521) + main_return.amount(30520));
}

}  // namespace quay
