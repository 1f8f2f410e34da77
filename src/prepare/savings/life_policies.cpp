#include "prepare/savings/life_policies.h"

#include <string>

#include "engine/client/current_client.h"
#include "engine/income/life_policy_gains.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/year_sources.h"
#include "records/fields/life_policies.h"
#include "records/fields/main_return.h"
#include "records/fields/maintenance.h"
#include "records/session_files.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kFirstYearOfVoidIsaGainsInPounds = 2019;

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
  NumberField years;  // of the only policy; 0 when there are several
  MoneyField gain;
  MoneyField notional_tax = {};  // none: the kind has none
};
constexpr GainFields kUntaxedGains{6, page::kUntaxedPolicyYears, page::kUntaxedPolicyGains};
constexpr GainFields kTaxedGains{9, page::kTaxedPolicyYears, page::kTaxedPolicyGains, page::kTaxedPolicyNotionalTax};
constexpr GainFields kVoidIsaGains{17, page::kVoidIsaPolicyYears, page::kVoidIsaPolicyGains, page::kVoidIsaPolicyTax};

void fill_gains(Record& main_return, const GainFields& fields, const std::vector<LifePolicyGainItem>& policies) {
  for (const LifePolicyGainItem& policy : policies) {
    main_return.add(fields.gain, policy.gain);
    if (fields.notional_tax) main_return.add(fields.notional_tax, policy.notional_tax);
  }
  main_return.set_integer(fields.years, policies.size() == 1 ? policies.front().years : 0);
  add_count(main_return, page::kPolicyGainCount, static_cast<std::int32_t>(policies.size()));
  if (!policies.empty()) main_return.set_yes(page::kHasPolicyGainsOrRefunds, true);
  write_policy_notes({kMainReturnNotes, ReturnPage::OtherIncomeQuestion12, fields.box_index, bool(fields.notional_tax)},
                     policies);
}

void add_deficiency(Record& main_return, mm_buffer amount) {
  if (current_tax_year() >= kFirstYearInPounds) RoundUpPounds(amount);
  main_return.add(page::kDeficiencyRelief, amount);
}

mm_buffer tax_on_void_isa_gain(const mm_buffer& gain) {
  mm_buffer tax = gain.amount * policy_notional_tax_percent(current_tax_year()) / 100;
  RoundUpForYear(tax);
  return tax;
}

LifePolicyGainItem MakePolicyGainItem(const Record& policy) {
  LifePolicyGainItem item;
  item.years = policy.integer(void_isa_policy::kYears);
  item.notional_tax_applies = true;
  item.gain = policy.money(void_isa_policy::kGain);
  item.second_amount = policy.money(void_isa_policy::kDeficiency);
  item.first_text = policy.text(void_isa_policy::kCompany);
  item.notional_tax = tax_on_void_isa_gain(item.gain);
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
  for (const YearSource& payer : read_year_sources(maintenance_payer::kRecord, maintenance_received::kRecord)) {
    for (const Record& payment : payer.entries) {
      add_fields(main_return,
                 {{page::kMaintenanceReceived, maintenance_received::kAmount},
                  {page::kMaintenanceExempt, maintenance_received::kExempt}},
                 payment);
      main_return.set_yes(page::kHasPolicyGainsOrRefunds, true);
    }
  }
  round_fields(main_return, {page::kMaintenanceReceived}, TruncateForYear);
  round_fields(main_return, {page::kMaintenanceExempt}, RoundUpPounds);
  main_return.set_money(page::kMaintenanceTaxable,
                        main_return.money(page::kMaintenanceReceived) - main_return.money(page::kMaintenanceExempt));
  round_fields(main_return, {page::kMaintenanceTaxable}, TruncateForYear);
}

void PrepareLifePolicyGains(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  std::vector<LifePolicyGainItem> untaxed, taxed;
  YearItemReader gains(current_tax_year(), current_client().client_id);
  for (LifePolicyGainItem policy; gains.NextYearItem(policy);) {
    if (policy.is_of_void_account) continue;  // they have boxes of their own
    const bool has_gain = is_positive(policy.gain);
    if (!has_gain && !is_positive(policy.second_amount)) continue;
    add_deficiency(main_return, policy.second_amount);
    main_return.set_yes(page::kHasPolicyGainsOrRefunds, true);
    if (!policy.notional_tax_applies) {
      untaxed.push_back(policy);
    } else if (has_gain) {
      taxed.push_back(policy);
    }
  }
  fill_gains(main_return, kUntaxedGains, untaxed);
  fill_gains(main_return, kTaxedGains, taxed);
  round_fields(main_return, {page::kUntaxedPolicyGains, page::kTaxedPolicyGains}, TruncateForYear);
  round_fields(main_return, {page::kTaxedPolicyNotionalTax}, RoundUpForYear);
}

void PrepareBoxes12_6To12_8(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  std::vector<LifePolicyGainItem> policies;
  for (const Record& policy : read_year_records(void_isa_policy::kRecord)) {
    policies.push_back(MakePolicyGainItem(policy));
    add_deficiency(main_return, policies.back().second_amount);
  }
  fill_gains(main_return, kVoidIsaGains, policies);
  if (current_tax_year() >= kFirstYearOfVoidIsaGainsInPounds && !policies.empty()) {
    // HMRC takes the tax rounded up once, not for each policy.
    main_return.set_money(page::kVoidIsaPolicyTax, tax_on_void_isa_gain(main_return.money(page::kVoidIsaPolicyGains)));
    round_fields(main_return, {page::kVoidIsaPolicyGains}, TruncatePounds);
  }
}

void PrepareBoxes12_10To12_12(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  const std::vector<Record> refunds = read_year_records(pension_refund::kRecord);
  for (const Record& refund : refunds) {
    mm_buffer amount = refund.money(pension_refund::kGross);
    RoundUpFrom2008(amount);
    mm_buffer notional_tax = amount.amount * year_rates().GetTaxPercents()[kBasicRate] / 100;
    RoundUpForYear(notional_tax);
    main_return.add(page::kPensionRefundsTax, notional_tax);
    main_return.add(page::kPensionRefundsGross, amount);
  }
  main_return.set_money(page::kPensionRefundsNet,
                        main_return.money(page::kPensionRefundsGross) - main_return.money(page::kPensionRefundsTax));
  round_fields(main_return, {page::kPensionRefundsNet}, TruncateForYear);
  if (!refunds.empty()) main_return.set_yes(page::kHasPolicyGainsOrRefunds, true);
}

}  // namespace quay
