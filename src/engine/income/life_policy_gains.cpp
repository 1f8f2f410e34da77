#include "engine/income/life_policy_gains.h"

#include <algorithm>
#include <utility>

#include "platform/dates/date_difference.h"
#include "records/layouts.h"
#include "records/practice_files.h"
#include "rules/rates.h"

namespace quay {
namespace {

enum PolicyField {
  kPolicyFirstText = 3000,
  kPolicySecondText = 3001,
  kInception = 3002,
  kPremiums = 3003,
  kFinalEvent = 3004,
  kProceeds = 3005,
  kPolicyNotionalTax = 3007,
  kPolicySecondAmount = 3008
};
enum EnteredGainField {
  kEnteredFirstText = 7200,
  kEnteredSecondText = 7201,
  kEnteredGain = 7202,
  kEnteredYears = 7203,
  kEnteredNotionalTax = 7204,
  kEnteredSecondAmount = 7205,
  kEnteredFurtherNumber = 7209
};
enum ForeignGainField { kForeignText = 8600, kForeignGain = 8601, kForeignYears = 8602, kForeignSecondAmount = 8603 };
enum SurrenderField { kAmountWithdrawn = 2000 };

bool is_declined(std::int32_t answer) {
  return answer == 'N' || answer == 'n';
}

// Part surrenders of a policy up to a day, in order of their dates. What can't be read is reported.
class Surrenders {
 public:
  Surrenders(std::int32_t client, std::int32_t policy_number, DayNumber last_day)
      : file_(open_record_file(practice_directory(), "KELP2010.ttl")),
        start_{client, kSurrender, policy_number},
        last_day_(last_day),
        record_(fac_layout_2000_10()) {
    if (file_) {
      file_->key = start_;
    } else {
      BTError(nullptr, "ComputeLifePolicyGain", 0);
    }
  }

  bool next() {
    if (!file_) return false;
    const int answer = file_->read(op::Greater, &record_);
    if (answer != status::Ok && !ends_search(answer)) BTError(file_.get(), "ComputeLifePolicyGain", 0);
    return answer == status::Ok && file_->key.starts_like(start_, 3) && date() <= last_day_;
  }
  DayNumber date() const { return file_->key[4]; }
  double amount() const { return record_.amount(kAmountWithdrawn); }

 private:
  static constexpr int kSurrender = 200;
  std::unique_ptr<RecordFile> file_;
  Key start_;
  DayNumber last_day_;
  Record record_;
};

}  // namespace

bool ComputeLifePolicyGain(std::int32_t client, const Record& policy, DayNumber period_start, DayNumber period_end,
                           LifePolicyGainItem& item, std::int32_t policy_number) {
  constexpr double kYearlyAllowance = 0.05;
  constexpr int kMostYears = 20;  // then all premiums have been allowed
  const double premiums = policy.amount(kPremiums);
  const DayNumber inception = policy.integer(kInception), final_event = policy.integer(kFinalEvent);
  double withdrawn = 0, earlier_excess = 0, unused_allowance = 0;
  int age = 0, age_at_excess = 0;  // of the policy, in whole years
  bool has_item = false;
  item.gain = {};

  Surrenders surrenders(client, policy_number, period_end);
  while (surrenders.next()) {
    const int age_before = std::exchange(age, WholeYearsBetween(inception - 1, surrenders.date()));
    const int years_allowed = std::min(age, kMostYears) - std::min(age_before, kMostYears);
    withdrawn += surrenders.amount();
    unused_allowance += years_allowed * kYearlyAllowance * premiums - surrenders.amount();
    if (ttdoubcmp(unused_allowance, 0) >= 0) continue;
    if (surrenders.date() < period_start) {
      earlier_excess -= unused_allowance;
    } else {
      item.gain.amount -= unused_allowance;
      if (age > age_at_excess) item.years = age - age_at_excess;
      has_item = true;
    }
    age_at_excess = age;
    unused_allowance = 0;
  }

  if (final_event < period_start || final_event > period_end) return has_item;
  const double gain = policy.amount(kProceeds) + withdrawn - earlier_excess - premiums;
  if (ttdoubcmp(gain, 0) > 0) {
    item.gain.amount = gain;
    item.years = std::max(1, WholeYearsBetween(inception, final_event));
  }
  return true;
}

YearItemReader::YearItemReader(int tax_year, std::int32_t client)
    : tax_year_(tax_year),
      client_(client),
      policies_(tax_year, client, 61),
      entered_gains_(tax_year, client, 91),
      foreign_gains_(tax_year, client, 97) {}

bool YearItemReader::NextYearItem(LifePolicyGainItem& item) {
  if (!next_policy(item) && !next_entered_gain(item) && !next_foreign_gain(item)) return false;
  if (item.notional_tax_applies) {
    const TaxPercentEntry rate = tax_year_ < 2005 ? kBasicRate : kPolicyGainNotionalRate;
    item.notional_tax = item.gain;
    item.notional_tax.amount =
        ttround(item.gain.amount * GetRates(tax_year_).GetTaxPercents()[rate] / 100, 2, kTruncate);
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
    item.first_text = policy.text(kPolicyFirstText);
    item.second_text = policy.text(kPolicySecondText);
    item.second_amount = policy.money(kPolicySecondAmount);
    item.notional_tax_applies = !is_declined(policy.integer(kPolicyNotionalTax));
    return true;
  }
  return false;
}

bool YearItemReader::next_entered_gain(LifePolicyGainItem& item) {
  if (!entered_gains_.get()) return false;
  const Record& entered = entered_gains_.record();
  item = {};
  item.first_text = entered.text(kEnteredFirstText);
  item.second_text = entered.text(kEnteredSecondText);
  item.gain = entered.money(kEnteredGain);
  item.years = entered.integer(kEnteredYears);
  item.second_amount = entered.money(kEnteredSecondAmount);
  item.notional_tax_applies = !is_declined(entered.integer(kEnteredNotionalTax));
  item.further_number = entered.integer(kEnteredFurtherNumber);
  item.is_from_certificate = true;
  return true;
}

bool YearItemReader::next_foreign_gain(LifePolicyGainItem& item) {
  if (!foreign_gains_.get()) return false;
  const Record& foreign = foreign_gains_.record();
  item = {};
  item.first_text = foreign.text(kForeignText);
  item.gain = foreign.money(kForeignGain);
  item.years = foreign.integer(kForeignYears);
  item.second_amount = foreign.money(kForeignSecondAmount);
  item.notional_tax_applies = true;
  item.is_foreign = true;
  return true;
}

}  // namespace quay
