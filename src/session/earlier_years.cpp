#include "session/earlier_years.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <vector>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "prepare/foreign/carried_amounts.h"
#include "prepare/gains/capital_losses.h"
#include "prepare/lloyds/lloyds.h"
#include "prepare/property/carried_amounts.h"
#include "prepare/trusts/trusts_and_estates.h"
#include "records/client_years.h"
#include "records/fields/calculation_details.h"
#include "records/payments_on_account.h"
#include "rules/tax_years.h"
#include "run/computation_run.h"
#include "run/run_key.h"
#include "session/averaging.h"
#include "session/other_year.h"
#include "session/progress_update.h"
#include "session/spouses_year.h"
#include "session/year_before.h"
#include "store/marriages.h"
#include "store/return_dates.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "trading/averaging/averaging_records.h"
#include "trading/carried_amounts.h"
#include "trading/missing_facts.h"
#include "worksheets/payments_on_account.h"
#include "worksheets/results.h"

namespace quay {
namespace {

// clang-format off
const CarriedAmount* const kCarriedAmounts[] = {
    &kAmountsOfSoleTrades,
    &kAmountsOfPartnerships,
    &kUkPropertyLosses,
    &kEeaHolidayLettingLosses,
    &kUkPropertyFinanceCosts,
    &kForeignPropertyLosses,
    &kForeignFinanceCosts,
    &kTrustFinanceCosts,
    &kLloydsLosses,
    &kCapitalLosses,
};
// clang-format on

// From one of the client's years to the next that the practice holds.
struct Passage {
  int from_year;
  int to_year;
  std::vector<const CarriedAmount*> amounts;
  std::vector<EnteredInstead> entered_instead = {};  // by the later year, of what the earlier had too
};

// One year is looked at only when the one before it has passed its amounts on: so they go through a year without the
// source.
Passage passage_between(const PMCO_INT_REF& client, int from_year, int to_year) {
  Passage passage{from_year, to_year, {}};
  for (const CarriedAmount* amount : kCarriedAmounts) {
    if (amount->concerns(client, from_year) || amount->concerns(client, to_year)) {
      passage.amounts.push_back(amount);
    }
  }
  return passage;
}

// What a year leaves to be paid later, by its own figures: it may never have been printed.
struct LeftToPay {
  bool has_income = true;  // it may stand there only for what it brings forward
  bool may_be_on_account = true;
  mm_buffer each_on_account;
  mm_buffer through_tax_code;
};

// By tax year, for the earlier years that the last run needed.
std::map<int, LeftToPay>& left_to_pay() {
  static std::map<int, LeftToPay> by_year;
  return by_year;
}

// By the run that was the last, which asks for payments of the next year unless it says otherwise.
bool last_run_asks_for_payments() {
  if (tax_data().ComputationFileFound) return is_positive(result_figure(Result::kPaymentOnAccountWithoutAClaim));
  const auto payment = payment_on_account_of_worksheets();
  return !payment || is_positive(*payment);
}

LeftToPay left_to_pay_by_last_run() {
  const bool asks = last_run_asks_for_payments();
  IncomeResult income;
  const bool has_income = !read_result(income) || is_positive(income.total_income);
  if (tax_data().ComputationFileFound) {
    return {has_income, asks, result_figure(Result::kPaymentOnAccount),
            tax_data().result(Result::kCollectedThroughATaxCode)};
  }
  PaymentsResult payments;
  NextYearPaymentsResult next_year;
  if (!read_result(payments) || !read_result(next_year)) {
    const bool is_posted = current_client().tax_year == kFirstYearOfWorksheets;  // by a final print
    return {has_income, asks, is_posted ? payment_on_account_of_worksheets().value_or(mm_buffer()) : mm_buffer(), {}};
  }
  return {has_income, asks, next_year.reduction_claimed ? next_year.reduced_payment : next_year.payment_on_account,
          payments.collected_through_tax_code};
}

bool pass_on(Passage& passage) {
  const OtherYear earlier(passage.from_year);
  // What the year leaves depends on its averaged profit, but not on the tax of the years before it.
  const PMCO_INT_REF client = current_client().int_ref();
  StoreAveragingAdjustments(client, read_averaging_claims(client, passage.from_year));
  InvalidateComputationCache();
  // For no command that may go online: the online calculation doesn't say what a year leaves.
  if (!RunFullComputation(nullptr, Telemetry::TaxCalc::kWorkingSheets)) return false;
  left_to_pay()[passage.from_year] = left_to_pay_by_last_run();
  for (const CarriedAmount* amount : passage.amounts) {
    as_one_step([&] {
      take_amounts_entered_instead();  // those of the run, or of a first attempt
      amount->carry(client, passage.from_year, passage.to_year);
    });
    const std::vector<EnteredInstead> entered = take_amounts_entered_instead();
    if (entered.empty() || !amount->concerns(client, passage.from_year)) continue;
    std::ranges::copy(entered, std::back_inserter(passage.entered_instead));
  }
  return true;
}

using Doubts = std::vector<std::string>;

void doubt_missing_years(Doubts& doubts, const Passage& passage) {
  const PMCO_INT_REF client = current_client().int_ref();
  const auto was_there = [&](const CarriedAmount* amount) { return amount->concerns(client, passage.from_year); };
  if (passage.to_year - passage.from_year == 1 || std::ranges::none_of(passage.amounts, was_there)) return;
  doubts.push_back(
      strprintf("The practice holds no year between %d and %d. Losses and other amounts that %d leaves are "
                "brought forward to %d as if none were used in between.",
                passage.from_year, passage.to_year, passage.from_year, passage.to_year));
}

void doubt_entered_amounts(Doubts& doubts, const Passage& passage) {
  if (passage.to_year != current_client().tax_year || passage.to_year - passage.from_year > 1) return;
  for (const EnteredInstead& amount : passage.entered_instead) {
    const std::string on_losses = strprintf(
        "If %d lacks older ones, enter them there; else leave the word out, and what is left comes by itself.",
        passage.from_year);
    doubts.push_back(strprintf("%d enters £%.2f as %s, but %d leaves £%.2f of it. ", passage.to_year, amount.entered,
                               amount.word.c_str(), passage.from_year, amount.left) +
                     (amount.advice.empty() ? on_losses : amount.advice));
  }
}

// It may be the spouse, on whose figures the client's marriage allowance rests.
std::string no_figures_for(int tax_year) {
  return strprintf("There are no figures of %s for %d without ", ClientName(current_client().client).c_str(), tax_year);
}

bool run_wanted_year(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  const int tax_year = current_client().tax_year;
  const MissingTradeFacts missing = missing_trade_facts(current_client().int_ref(), tax_year);
  if (!missing.accounts.empty()) {
    std::string message;
    for (const std::string& problem : missing.accounts) message += problem + "\n";
    screen().message(
        "Personal Tax",
        message + no_figures_for(tax_year) +
            "these accounts. An estimate will do: then say \"provisional_figures\" in the year's "
            "\"additional_information\". A business that began later or has ended needs its \"started\" or \"ended\" "
            "instead.");
    return false;
  }
  if (!RunFullComputation(adjustments, trigger)) return false;
  for (const std::string& doubt : missing.doubts) warn(doubt);
  warn_of_trades_after_run();
  warn_of_amounts_from_before_a_break(current_client().int_ref(), tax_year);
  return true;
}

// Answers what is doubtful about the amounts. None when a year fails.
std::optional<Doubts> pass_on_in_order() {
  const PMCO_INT_REF client = current_client().int_ref();
  const int wanted_year = current_client().tax_year;
  const std::size_t errors_before = reported_error_count();
  const std::vector<int> years = years_of_client(client.id);
  left_to_pay().clear();
  Doubts doubts;
  for (std::size_t next = 1; next < years.size() && years[next] <= wanted_year; ++next) {
    Passage passage = passage_between(client, years[next - 1], years[next]);
    const bool is_done = passage.amounts.empty() || pass_on(passage);
    if (!is_done || reported_error_count() != errors_before) {
      InvalidateComputationCache();
      screen().message("Personal Tax",
                       no_figures_for(wanted_year) + strprintf("the amounts that %d leaves.", passage.from_year));
      return std::nullopt;
    }
    doubt_missing_years(doubts, passage);
    doubt_entered_amounts(doubts, passage);
  }
  return doubts;
}

// A year that passes no amounts on is computed for this alone.
bool learn_what_is_left_by(int tax_year) {
  Passage passage{tax_year, current_client().tax_year, {}};
  return left_to_pay().contains(tax_year) || pass_on(passage);
}

Record payment_details_of(int tax_year) {
  const OtherYear year(tax_year);
  return read_year_record(calculation_details::kRecord);
}

bool holds_year(int tax_year) {
  return std::ranges::count(years_of_client(current_client().client_id), tax_year) > 0;
}

// What earlier years have put into the wanted year's tax code, when that year doesn't tell of it: HMRC collects an
// underpayment that it foresees a year later, and a small balance after two.
Doubts find_untold_tax_in_code() {
  using namespace calculation_details;
  const int wanted_year = current_client().tax_year, year_before = wanted_year - 1, year_of_balance = wanted_year - 2;
  if (is_positive(payment_details_of(wanted_year).money(kEarlierUnderpaymentInCode))) return {};
  mm_buffer sum;
  std::string years, corrections;
  const auto add = [&](int tax_year, const mm_buffer& amount, const char* word) {
    if (!is_positive(amount)) return;
    const bool is_first = years.empty();
    sum += amount;
    years = is_first ? strprintf("%d has", tax_year) : strprintf("%d and %d have", year_of_balance, tax_year);
    corrections += strprintf("%s\"%s\" in %d", is_first ? "" : " or ", word, tax_year);
  };
  if (holds_year(year_of_balance) && payment_details_of(year_of_balance).yes(kCollectThroughTaxCode) &&
      learn_what_is_left_by(year_of_balance)) {
    add(year_of_balance, left_to_pay()[year_of_balance].through_tax_code, "takes_small_balance");
  }
  if (holds_year(year_before)) {
    add(year_before, payment_details_of(year_before).money(kUnderpaymentForLaterCode), "later_underpayment");
  }
  if (years.empty()) return {};
  return {
      strprintf("%s put £%.2f into this year's tax code. Without \"earlier_underpayment\" in \"tax_code\" it "
                "counts as paid for this year. Enter it there, or correct %s.",
                years.c_str(), sum.amount, corrections.c_str())};
}

std::string advice_on_entered_payments(int year_before, const mm_buffer& left, bool is_printed, bool are_nothing) {
  const PaymentsOnAccount payments = in_pence(left.amount);
  const std::string asks =
      is_printed
          ? strprintf("asks for £%.2f. Leave out \"payments_on_account\", and those of its final print come off. ",
                      left.amount)
          : strprintf(
                "asks for £%.2f and £%.2f. Enter these, or print %d as final and leave out "
                "\"payments_on_account\". ",
                payments.first.amount, payments.second.amount, year_before);
  if (are_nothing) return asks + kAdviceIfNoneWereAsked;
  if (!is_printed) return asks + "If HMRC asked for others, add what was paid, as \"january_paid\" and \"july_paid\".";
  return asks + strprintf("If others were paid before %d was amended, say so with \"january_paid\" and \"july_paid\".",
                          year_before);
}

// The payments on account that come off the year's tax are those of a print of the year before, or the user's own. That
// year may leave others.
Doubts find_other_payments_on_account() {
  const CurrentClientContext& client = current_client();
  const int year_before = client.tax_year - 1;
  if (year_before < kFirstYearOfTaxCalculationGuide) return {};
  const bool is_printed = was_posted_by_a_print(client.client_id, year_before);
  if (!is_printed && !holds_year(year_before)) return {};
  const PaymentsOnAccount charged = GetPaymentsOnAccountCharged(client.client_id, client.tax_year);
  const auto payments = told_of_year("payments_on_account");
  const bool none_was_entered = payments && is_zero(charged.first),
             are_entered = none_was_entered || payments_on_account_were_entered(client.client_id, client.tax_year);
  if (are_entered && payments && payments->member("january_paid") && payments->member("july_paid")) return {};
  if (is_printed) {
    const auto posted = PersonalTax::Data::data_of<PersonalTax::Data::PostedYearDA>(client.int_ref(), year_before);
    if (is_zero(charged.first) && is_zero(posted.get_FirstOnAccount()) && !posted.get_ChangedSince()) return {};
  } else if (!are_entered || !has_all_accounts(client.int_ref(), year_before)) {
    return {};
  }
  // Few who pay nothing on account should. Whether this one may, the year's own run tells first.
  if (none_was_entered && !is_printed && !left_to_pay().contains(year_before)) return {};
  if (!learn_what_is_left_by(year_before)) return {};
  constexpr double kRounding = 1;
  const LeftToPay& year_left = left_to_pay()[year_before];
  const mm_buffer left = year_left.each_on_account;
  if (std::abs((charged.first - left).amount) < kRounding || (!is_printed && !year_left.has_income)) return {};
  if (are_entered) {
    const std::string after_a_claim =
        strprintf(" If a claim has lowered them, enter it as \"reduced_payments_on_account\" of %d.", year_before);
    return {strprintf("%d enters a first payment on account of £%.2f, but %d ", client.tax_year, charged.first.amount,
                      year_before) +
            advice_on_entered_payments(year_before, left, is_printed, is_zero(charged.first + charged.second)) +
            (is_below(charged.first, left) ? after_a_claim : "")};
  }
  return {
      strprintf("%d has changed since it was printed. It asks for payments on account of £%.2f each, but £%.2f each "
                "come off this year's tax. Print %d again with \"--status final\".",
                year_before, left.amount, charged.first.amount, year_before)};
}

// Most clients have no payments on account, or their year before was computed anyway. Only the others pay for this.
bool learn_payment_asked(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger,
                         Doubts& doubts) {
  const CurrentClientContext& client = current_client();
  const int year_before = client.tax_year - 1;
  const bool matters = !left_to_pay().contains(year_before) && last_run_asks_for_payments() &&
                       misses_payments_on_account(client.client_id, client.tax_year);
  if (!matters) return true;
  if (!learn_what_is_left_by(year_before) || !run_wanted_year(adjustments, trigger)) return false;
  std::ranges::copy(find_other_payments_on_account(), std::back_inserter(doubts));
  return true;
}

bool run_years_in_order(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  std::optional<Doubts> doubts = pass_on_in_order();
  if (!doubts) return false;
  std::ranges::copy(find_untold_tax_in_code(), std::back_inserter(*doubts));
  std::ranges::copy(find_other_payments_on_account(), std::back_inserter(*doubts));
  FarmersAveraging averaging(trigger);
  averaging.Calculate();
  require_one_state();
  averaging_of_last_run() = averaging.calc();
  if (!run_wanted_year(adjustments, trigger) || !learn_payment_asked(adjustments, trigger, *doubts)) return false;
  // An import between two of the years takes away what was brought forward.
  require_one_state();
  averaging.save_warnings();
  for (const std::string& doubt : *doubts) warn(doubt);
  return true;
}

// Another run under way refuses this one, and a current one is enough.
bool needs_no_earlier_years(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  return computation_is_under_way() || (!adjustments && last_run_serves(trigger));
}

void warn_of_barred_marriage_allowance() {
  const TaxData& figures = tax_data();
  if (is_positive(figures.result(Result::kAllowanceForTheSpouse))) {
    warn_about_return(
        "The client gives up marriage allowance, but by the spouse's own figures the spouse can't receive it. Say "
        "\"marriage_allowance\": \"none\", and the client keeps the whole allowance.");
  } else if (figures.MarriageAllowanceTransfer == PersonalTax::Data::MCATransferData::kToClient) {
    warn_about_return(
        "Marriage allowance is claimed, but by the spouse's own figures the spouse can't give it. Say "
        "\"marriage_allowance\": \"none\".");
  }
}

}  // namespace

bool misses_payments_on_account(std::int32_t client_id, int tax_year) {
  const auto year_before = left_to_pay().find(tax_year - 1);
  const bool none_was_asked = year_before != left_to_pay().end() && !year_before->second.may_be_on_account;
  return !none_was_asked && !was_posted_by_a_print(client_id, tax_year - 1) &&
         payments_on_account_are_unknown(client_id, tax_year);
}

bool year_before_asks_for_payments(int tax_year) {
  const auto year_before = left_to_pay().find(tax_year - 1);
  return year_before != left_to_pay().end() && is_positive(year_before->second.each_on_account);
}

bool may_have_carried_amounts(const PMCO_INT_REF& client, int tax_year) {
  return std::ranges::any_of(years_of_client(client.id), [&](int year) {
    return year <= tax_year && !passage_between(client, year, tax_year).amounts.empty();
  });
}

bool pass_on_earlier_years() {
  const bool is_done = compute_from_one_state([] { return pass_on_in_order().has_value(); });
  InvalidateComputationCache();  // whoever asks for one of those years is still to be handed its figures
  return is_done;
}

bool run_own_years(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (needs_no_earlier_years(adjustments, trigger)) return RunFullComputation(nullptr, trigger);
  const bool has_figures = compute_from_one_state([&] {
    InvalidateComputationCache();
    return run_years_in_order(adjustments, trigger);
  });
  if (!has_figures) InvalidateComputationCache();
  return has_figures;
}

bool run_after_earlier_years(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (needs_no_earlier_years(adjustments, trigger)) return RunFullComputation(nullptr, trigger);
  const std::optional<SpousesYear> spouse = spouses_year_in_question(trigger);
  if (!run_own_years(adjustments, trigger)) return false;
  if (child_benefit_may_stand_with_wrong_spouse()) {
    const std::optional<double> spouses_income = spouses_adjusted_net_income(trigger);
    if (!run_own_years(adjustments, trigger)) return false;
    if (spouses_income) warn_of_child_benefit(*spouses_income);
  }
  if (spouse && spouse->passing && !is_positive(spouse->passing->passed)) {
    warn_of_barred_marriage_allowance();
  } else if (spouse && spouse->passing) {
    warn_of_marriage_allowance_to_wrong_partner(*spouse);
  }
  warn_of_what_the_year_before_had(spouse);
  warn_of_shares(spouse);
  hand_over_figures();
  return true;
}

}  // namespace quay
