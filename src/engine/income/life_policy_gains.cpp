#include "engine/income/life_policy_gains.h"

#include <algorithm>
#include <utility>

#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "platform/records/record_walk.h"
#include "records/fields/life_policies.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "rules/rates.h"

namespace quay {
namespace {

bool is_declined(char answer) {
  return answer == 'N' || answer == 'n';
}

struct Withdrawal {
  DayNumber date;
  double amount;
};

// The part surrenders of a policy up to a day, in order of their dates. What can't be read is reported.
std::vector<Withdrawal> read_withdrawals(std::int32_t client, std::int32_t policy_number, DayNumber last_day) {
  constexpr std::size_t kDate = 4;
  const auto file = open_record_file(practice_directory(), file_name::kBusinessRecords);
  if (!file) BTError(nullptr, "ComputeLifePolicyGain", 0);
  std::vector<Withdrawal> withdrawals;
  Record record(policy_withdrawal::layout());
  RecordWalk walk(file.get(), {client, policy_withdrawal::kRecord, policy_number}, 3);
  while (walk.next(record) && walk.key()[kDate] <= last_day) {
    withdrawals.push_back({walk.key()[kDate], record.amount(policy_withdrawal::kAmount)});
  }
  return withdrawals;
}

// The law also allows 5% for the year under way, and dates the gain at its end: ITTOIA 2005 s507, s509.
void warn_of_insurers_figure(const Record& policy, bool has_ended) {
  warn_about_return(
      "Life policy with " + policy.text(life_policy::kCompany) +
      ": withdrawals exceed 5% of the premiums for each completed year. The insurer also counts the year under way, so "
      "its gain may differ: enter its certificate in place of the policy, in the tax year of the event that it names." +
      (has_ended
           ? ""
           : " If the insurer says that there is none for this tax year, there is no gain in it: leave the policy "
             "out."));
}

}  // namespace

bool ComputeLifePolicyGain(std::int32_t client, const Record& policy, DayNumber period_start, DayNumber period_end,
                           LifePolicyGainItem& item, std::int32_t policy_number) {
  constexpr double kYearlyAllowance = 0.05;
  constexpr int kMostYears = 20;  // then all premiums have been allowed
  const double premiums = policy.amount(life_policy::kPremiums);
  const DayNumber inception = policy.date(life_policy::kTakenOut), final_event = policy.date(life_policy::kFinalEvent);
  double withdrawn = 0, earlier_excess = 0, unused_allowance = 0;
  int age = 0, age_at_excess = 0;  // of the policy, in whole years
  bool has_item = false;
  item.gain = {};

  for (const Withdrawal& withdrawal : read_withdrawals(client, policy_number, period_end)) {
    const int age_before = std::exchange(age, WholeYearsBetween(inception - 1, withdrawal.date));
    const int years_allowed = std::min(age, kMostYears) - std::min(age_before, kMostYears);
    withdrawn += withdrawal.amount;
    unused_allowance += years_allowed * kYearlyAllowance * premiums - withdrawal.amount;
    if (ttdoubcmp(unused_allowance, 0) >= 0) continue;
    if (withdrawal.date < period_start) {
      earlier_excess -= unused_allowance;
    } else {
      item.gain.amount -= unused_allowance;
      if (age > age_at_excess) item.years = age - age_at_excess;
      has_item = true;
    }
    age_at_excess = age;
    unused_allowance = 0;
  }

  const bool has_ended = final_event >= period_start && final_event <= period_end;
  if (has_item || (has_ended && is_positive(earlier_excess))) warn_of_insurers_figure(policy, has_ended);
  if (!has_ended) return has_item;
  const double gain = policy.amount(life_policy::kProceeds) + withdrawn - earlier_excess - premiums;
  if (ttdoubcmp(gain, 0) > 0) {
    item.gain.amount = gain;
    item.years = std::max(1, WholeYearsBetween(inception, final_event));
  }
  return true;
}

YearItemReader::YearItemReader(int tax_year, std::int32_t client)
    : tax_year_(tax_year),
      client_(client),
      policies_(tax_year, client, life_policy::kRecord),
      entered_gains_(tax_year, client, policy_certificate::kRecord),
      void_accounts_(tax_year, client, void_isa_policy::kRecord) {}

double policy_notional_tax_percent(int tax_year) {
  return GetRates(tax_year).GetTaxPercents()[tax_year < 2005 ? kBasicRate : kPolicyGainNotionalRate];
}

bool YearItemReader::NextYearItem(LifePolicyGainItem& item) {
  if (!next_policy(item) && !next_entered_gain(item) && !next_void_account(item)) return false;
  if (item.notional_tax_applies) {
    item.notional_tax = item.gain;
    item.notional_tax.amount = ttround(item.gain.amount * policy_notional_tax_percent(tax_year_) / 100, 2, kTruncate);
  }
  if (item.years == 0 && ttdoubcmp(item.gain.amount, 0) != 0) item.years = 1;
  return true;
}

bool YearItemReader::next_policy(LifePolicyGainItem& item) {
  while (policies_.get()) {
    const Record& policy = policies_.record();
    item = {};
    if (!ComputeLifePolicyGain(client_, policy, tax_year_start(tax_year_), tax_year_end(tax_year_), item,
                               policies_.key()[2])) {
      continue;
    }
    item.first_text = policy.text(life_policy::kCompany);
    item.second_text = policy.text(life_policy::kPolicyNumber);
    item.second_amount = policy.money(life_policy::kDeficiency);
    item.notional_tax_applies = !is_declined(policy.letter(life_policy::kHasNotionalTax));
    return true;
  }
  return false;
}

bool YearItemReader::next_entered_gain(LifePolicyGainItem& item) {
  if (!entered_gains_.get()) return false;
  const Record& entered = entered_gains_.record();
  item = {};
  item.first_text = entered.text(policy_certificate::kCompany);
  item.second_text = entered.text(policy_certificate::kPolicyNumber);
  item.gain = entered.money(policy_certificate::kGain);
  item.years = entered.integer(policy_certificate::kYears);
  item.second_amount = entered.money(policy_certificate::kDeficiency);
  item.trustees_tax = entered.money(policy_certificate::kTrusteesTax);
  item.notional_tax_applies = !is_declined(entered.letter(policy_certificate::kHasNotionalTax));
  item.further_number = entered.integer(policy_certificate::kFurtherNumber);
  item.is_from_certificate = true;
  return true;
}

bool YearItemReader::next_void_account(LifePolicyGainItem& item) {
  if (!void_accounts_.get()) return false;
  const Record& policy = void_accounts_.record();
  item = {};
  item.first_text = policy.text(void_isa_policy::kCompany);
  item.gain = policy.money(void_isa_policy::kGain);
  item.years = policy.integer(void_isa_policy::kYears);
  item.second_amount = policy.money(void_isa_policy::kDeficiency);
  item.notional_tax_applies = true;
  item.is_of_void_account = true;
  return true;
}

}  // namespace quay
