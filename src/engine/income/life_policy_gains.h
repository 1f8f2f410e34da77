#pragma once

#include <cstdint>
#include <string>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "records/iterators.h"

namespace quay {

// A chargeable gain on a life policy.
struct LifePolicyGainItem {
  int years = 0;  // for top slicing
  bool notional_tax_applies = false;
  mm_buffer notional_tax;
  mm_buffer gain;
  mm_buffer second_amount;
  std::string first_text;
  std::string second_text;
  bool is_of_void_account = false;
  bool is_from_certificate = false;
  std::int32_t further_number = 0;
  mm_buffer trustees_tax = {};  // paid on top by the trustees of a trust whose gain is taxed on the client
};

// The rate of the tax that is treated as paid on a gain: until 2004 the basic rate.
double policy_notional_tax_percent(int tax_year);

// The gains of a client's tax year: those worked out from policies with their part surrenders, then those entered.
//
//   YearItemReader gains(tax_year, client);
//   for (LifePolicyGainItem item; gains.NextYearItem(item);) ...
class YearItemReader {
 public:
  YearItemReader(int tax_year, std::int32_t client);

  bool NextYearItem(LifePolicyGainItem& item);  // false at the end

 private:
  bool next_policy(LifePolicyGainItem& item);
  bool next_entered_gain(LifePolicyGainItem& item);
  bool next_void_account(LifePolicyGainItem& item);

  int tax_year_;
  std::int32_t client_;
  WELD_SINGLE policies_;
  WELD_SINGLE entered_gains_;
  WELD_SINGLE void_accounts_;
};

// The gain of one policy in a period, by the rule that 5% of the premiums may be withdrawn each year. False when it had
// neither its final event nor a surrender above that in the period.
bool ComputeLifePolicyGain(std::int32_t client, const Record& policy, DayNumber period_start, DayNumber period_end,
                           LifePolicyGainItem& item, std::int32_t policy_number);

}  // namespace quay
