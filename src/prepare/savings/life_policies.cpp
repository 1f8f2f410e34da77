#include "prepare/savings/life_policies.h"

#include <string>

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/year_sources.h"
#include "records/session_files.h"

namespace quay {
namespace {

constexpr std::int32_t kQuestion = 30300, kPolicyCount = 30309, kSecondAmounts = 30310;

int tax_year() {
  return current_client().tax_year;
}

double percent_of_year(TaxPercentEntry entry) {
  return year_rates().GetTaxPercents()[entry];
}

std::string whole_pounds(const mm_buffer& amount) {
  const std::string text = Mega2Text(amount);
  return text.substr(0, text.find('.'));
}

std::string FormatPolicyGainHeading(bool has_notional_tax) {
  return std::string("%LAP Company\tTerm\t") + (has_notional_tax ? "Notional tax" : "") + "\tTaxable gain";
}

std::string FormatPolicyGainLine(const LifePolicyGainItem& policy) {
  return "%LAP " + CollapseSpaces(policy.first_text) + "\t" + std::to_string(policy.years) + "\t" +
         (policy.notional_tax_applies ? Mega2Text(policy.notional_tax) : " ") + "\t" + whole_pounds(policy.gain);
}

// Where the main return shows the gains of one kind.
struct GainFields {
  int box_index;
  std::int32_t years;  // of the only policy; 0 when there are several
  std::int32_t gain;
  std::int32_t notional_tax;  // 0: the kind has none
};
constexpr GainFields kUntaxedGains{6, 30304, 30305, 0};
constexpr GainFields kTaxedGains{9, 30306, 30308, 30307};
constexpr GainFields kVoidAccountGains{17, 30314, 30316, 30315};

void fill_gains(Record& main_return, const GainFields& fields, const std::vector<LifePolicyGainItem>& policies) {
  for (const LifePolicyGainItem& policy : policies) {
    main_return.add(fields.gain, policy.gain);
    if (fields.notional_tax) main_return.add(fields.notional_tax, policy.notional_tax);
  }
  main_return.set_integer(fields.years, policies.size() == 1 ? policies.front().years : 0);
  add_count(main_return, kPolicyCount, static_cast<std::int32_t>(policies.size()));
  if (!policies.empty()) main_return.set_yes(kQuestion, true);
  write_policy_notes({kMainReturnNotes, ReturnPage::OtherIncomeQuestion12, fields.box_index, fields.notional_tax != 0},
                     policies);
}

void add_second_amount(Record& main_return, mm_buffer amount) {
  if (tax_year() >= 2008) RoundUpPounds(amount);
  main_return.add(kSecondAmounts, amount);
}

LifePolicyGainItem MakePolicyGainItem(const Record& policy) {
  LifePolicyGainItem item;
  item.years = policy.integer(8602);
  item.notional_tax_applies = true;
  item.gain = policy.money(8601);
  item.second_amount = policy.money(8603);
  item.first_text = policy.text(8600);
  const double rate = percent_of_year(tax_year() < 2005 ? kBasicRate : kPolicyGainNotionalRate);
  item.notional_tax = item.gain.amount * rate / 100;
  RoundUpForYear(item.notional_tax);
  return item;
}

}  // namespace

void write_policy_notes(const PolicyBox& box, const std::vector<LifePolicyGainItem>& policies) {
  if (policies.size() < 2) return;
  const auto write = [&](const std::string& line) { WriteBoxNote(line, box.note_type, 0, 0, box.box_index, box.page); };
  write(FormatPolicyGainHeading(box.has_notional_tax));
  for (const LifePolicyGainItem& policy : policies) write(FormatPolicyGainLine(policy));
}

void PrepareBoxes12_1To12_3(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const YearSource& payer : read_year_sources(57, 58)) {
    for (const Record& payment : payer.entries) {
      add_fields(main_return, {{30301, 2500}, {30302, 2503}}, payment);
      main_return.set_yes(kQuestion, true);
    }
  }
  round_fields(main_return, {30301}, TruncateForYear);
  round_fields(main_return, {30302}, RoundUpPounds);
  main_return.set_money(30303, main_return.money(30301) - main_return.money(30302));
  round_fields(main_return, {30303}, TruncateForYear);
}

void PrepareLifePolicyGains(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  std::vector<LifePolicyGainItem> untaxed, taxed;
  YearItemReader gains(tax_year(), current_client().client_id);
  for (LifePolicyGainItem policy; gains.NextYearItem(policy);) {
    if (policy.is_foreign) continue;  // those of void accounts have boxes of their own
    const bool has_gain = ttdoubcmp(policy.gain.amount, 0) > 0;
    const bool has_second_amount = tax_year() >= 2008 && ttdoubcmp(policy.second_amount.amount, 0) > 0;
    if (!has_gain && !has_second_amount) continue;
    add_second_amount(main_return, policy.second_amount);
    main_return.set_yes(kQuestion, true);
    if (!policy.notional_tax_applies) {
      untaxed.push_back(policy);
    } else if (has_gain) {
      taxed.push_back(policy);
    }
  }
  fill_gains(main_return, kUntaxedGains, untaxed);
  fill_gains(main_return, kTaxedGains, taxed);
  round_fields(main_return, {30305, 30308}, TruncateForYear);
  round_fields(main_return, {30307}, RoundUpForYear);
}

void PrepareBoxes12_6To12_8(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  std::vector<LifePolicyGainItem> policies;
  for (const Record& policy : read_year_records(97)) {
    policies.push_back(MakePolicyGainItem(policy));
    add_second_amount(main_return, policies.back().second_amount);
  }
  fill_gains(main_return, kVoidAccountGains, policies);
  if (tax_year() >= 2019) round_fields(main_return, {30316}, TruncatePounds);
}

void PrepareBoxes12_10To12_12(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const std::vector<Record> refunds = read_year_records(51);
  for (const Record& refund : refunds) {
    mm_buffer amount = refund.money(2001);
    RoundUpFrom2008(amount);
    mm_buffer notional_tax = amount.amount * percent_of_year(kBasicRate) / 100;
    RoundUpForYear(notional_tax);
    main_return.add(30312, notional_tax);
    main_return.add(30313, amount);
  }
  main_return.set_money(30311, main_return.money(30313) - main_return.money(30312));
  round_fields(main_return, {30311}, TruncateForYear);
  if (!refunds.empty()) main_return.set_yes(kQuestion, true);
}

}  // namespace quay
