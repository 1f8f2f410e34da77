#include "session/year_before.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "platform/text/text.h"
#include "prepare/reliefs/pension_contribution_checks.h"
#include "records/fields/residence.h"
#include "records/payments_on_account.h"
#include "records/session_files.h"
#include "rules/rates.h"
#include "rules/student_loans.h"
#include "rules/tax_years.h"
#include "session/shared_sources.h"
#include "store/employment.h"
#include "store/property.h"
#include "store/return_details.h"
#include "store/told_year.h"
#include "taxdata/tax_data.h"
#include "trading/national_insurance.h"
#include "trading/trades.h"
#include "worksheets/results.h"

namespace quay {
namespace {

using PersonalTax::Data::name_of_company;
using PersonalTax::Data::told_year;
using PersonalTax::Data::was_sold;

// Null when the list has none of that name.
const JsonValue* find_named(const JsonValue& part, std::string_view list, std::string_view word,
                            const std::string& name) {
  const auto entries = entries_of(part, list);
  const auto found =
      std::ranges::find_if(entries, [&](const JsonValue& entry) { return letters_in(entry, word) == name; });
  return found == entries.end() ? nullptr : &*found;
}

// Words of the year itself

IncomeResult income_of_year() {
  IncomeResult income;
  read_result(income);
  return income;
}

// As the tax rules count it for a client who says the loan.
double income_for_loans() {
  const bool is_abroad = read_year_record(residence::kRecord).letter(residence::kIsResident) == 'N';
  if (is_abroad) return 0;  // and repays the Student Loans Company
  const IncomeResult income = income_of_year();
  const mm_buffer earned =
      income.employment_total + income.lloyds_and_self_employment + income.partnership_total + income.pensions_total;
  return (earned + unearned_income_for_loans(income.total_income - earned) - income.losses -
          income.pension_contributions)
      .amount;
}

// The working sheets of years before 2000 don't leave a figure of it.
bool has_taxable_income(const JsonValue&) {
  return current_client().tax_year < kFirstYearOfWorksheets || is_positive(income_of_year().taxable_income);
}

// Scotland's intermediate rate is above it, too. Gains count, since what was paid widens their band as well.
bool bears_more_than_basic_rate() {
  if (current_client().tax_year < kFirstYearOfWorksheets) {
    WorkingSheetSA151Record sheet;
    return read_result(sheet) && is_positive(sheet.at_higher_rate);
  }
  if (!tax_data().ComputationFileFound) {
    GainsTaxResult gains;
    TaxByBandResult by_band;
    return (read_result(gains) && is_positive(gains.in_higher_band)) ||
           (read_result(by_band) &&
            is_positive(by_band.at_higher_rate + by_band.savings_at_higher_rate + by_band.dividends_at_upper_rate));
  }
  constexpr Result kAboveBasicRate[] = {
      Result::kIncomeAtTheIntermediateRate, Result::kIncomeAtTheHigherRate,   Result::kSavingsAtTheHigherRate,
      Result::kDividendsAtTheUpperRate,     Result::kLumpSumsAtTheHigherRate, Result::kPolicyGainsAtTheHigherRate,
      Result::kGainsOnHomesAboveTheBand,    Result::kOtherGainsAboveTheBand,  Result::kLaterGainsAboveTheBand,
  };
  return std::ranges::any_of(kAboveBasicRate, [](Result kind) { return is_positive(tax_data().result(kind)); });
}

bool spouse_tells(std::string_view word) {
  const ClientRecord spouse = GetSpouseData(current_client().client_id, current_client().year_end).spouse;
  const auto told = told_year({PMCO_INT_REF::kClient, spouse.id}, current_client().tax_year);
  return told && told->member(word);
}

// The charge falls on one of a couple. The spouse may have become the one.
bool pays_back_child_benefit(const JsonValue& before) {
  if (before.member("stopped")) return false;
  const double limit = year_rates().GetTaxPercents()[kChildBenefitChargeLimit];
  if (tax_data().result(Result::kAdjustedNetIncome) <= limit) return false;
  return !spouse_tells("child_benefit");
}

bool repays_student_loan(const JsonValue& plan) {
  const auto& rates = year_rates().GetTaxPercents();
  const bool is_plan_4 = plan.value == "plan_4" && current_client().tax_year >= kFirstYearOfLoanPlan4;
  return income_for_loans() > rates[is_plan_4                ? kStudentLoanPlan4Threshold
                                    : plan.value == "plan_2" ? kStudentLoanPlan2Threshold
                                                             : kStudentLoanPlan1Threshold];
}

bool repays_postgraduate_loan(const JsonValue&) {
  return income_for_loans() > year_rates().GetTaxPercents()[kPostgraduateLoanThreshold];
}

constexpr std::string_view kMarriageAllowance = "marriage_allowance";

// The spouse's file may tell of it for both.
bool may_pass_marriage_allowance(const JsonValue& direction) {
  const bool costs_as_much = !is_below(allowance_at_stake().cost, most_saved_by_marriage_allowance());
  if (direction.value == "received" ? !has_taxable_income(direction) : costs_as_much) return false;
  if (spouse_tells(kMarriageAllowance) || pays_above_basic_rate()) return false;
  const SPOUSE_DATA couple = GetSpouseData(current_client().client_id, current_client().year_end);
  return tax_data().MarriageAllowanceTransfer == 0 && couple.status != SPOUSE_DATA::kNoMarriage &&
         couple.end_of_marriage == kNoDate && couple.marriage.get_DateDivorced() == kNoDate;
}

// Who came to live here in the year before, lives here in this one.
bool lived_abroad(const JsonValue& residence) {
  return says(&residence, "uk_resident", false) || residence.member("left_uk") ||
         (says(&residence, "split_year", true) && says(&residence, "resident_last_year", true)) ||
         (says(&residence, "claims_remittance_basis", true) &&
          current_client().tax_year < kFirstYearOfReliefForNewResidents);
}

bool spouse_rules_it_out(const SpousesYear& spouse, const JsonValue& direction) {
  const AllowanceAtStake clients = allowance_at_stake(), &spouses = spouse.allowance;
  const bool receives = direction.value == "received";
  return spouse.pays_above_basic_rate ||
         !is_above((receives ? clients : spouses).saving, (receives ? spouses : clients).cost);
}

// By what the client paid and had relieved in that same year.
bool goes_on_being_paid(const JsonValue& said_before) {
  const auto goes_on = [](const JsonValue& payment) {
    const double counted = pounds_in(payment, "amount") + pounds_in(payment, "paid") +
                           pounds_in(payment, "paid_outside_uk") - pounds_in(payment, "used_in_year_before") -
                           pounds_in(payment, "brought_back");
    return is_positive(counted) && !says(&payment, "regular", false) && !payment.member("counts_in") &&
           day_in(payment, "date") < current_client().year_start;
  };
  return said_before.kind == JsonValue::Kind::List ? std::ranges::any_of(said_before.members, goes_on)
                                                   : goes_on(said_before);
}

// Relief at the basic rate is what the charity or the pension scheme claims.
bool has_relief_above_basic_rate(const JsonValue& said_before) {
  return bears_more_than_basic_rate() && goes_on_being_paid(said_before);
}

bool may_pay_into_pension(const JsonValue& contributions) {
  const CurrentClientContext& client = current_client();
  const DayNumber born = client.client.date_of_birth;
  const bool is_too_old = born != kNoDate && WholeYearsBetween(born, client.year_start) >= kAgeWithoutPensionRelief;
  return !is_too_old && has_relief_above_basic_rate(contributions);
}

struct LastingWord {
  std::string_view word;
  bool (*would_count)(const JsonValue& said_before);
  const char *without_it, *in_its_place;
};
constexpr LastingWord kLastingWords[] = {
    {"child_benefit", pays_back_child_benefit, "none is paid back", "0 if none was received"},
    {"student_loan", repays_student_loan, "nothing is repaid", "\"none\" once it is paid off"},
    {"postgraduate_loan", repays_postgraduate_loan, "nothing is repaid", "false once it is paid off"},
    {kMarriageAllowance, may_pass_marriage_allowance, "none is claimed", "\"none\""},
    {"blind_persons_allowance", has_taxable_income, "the client doesn't get it", "0"},
    {"residence", lived_abroad, "all income is taxed as a resident's", "\"uk_resident\": true in it"},
    {"personal_pensions", may_pay_into_pension, "no relief comes off", "0 if none was paid"},
    {"gift_aid", has_relief_above_basic_rate, "no relief comes off", "0 if none was paid"},
};

// Null when the year before didn't have it either.
const JsonValue* find_left_out(std::string_view word, const JsonValue& before, const JsonValue& now) {
  const JsonValue* said = before.member(word);
  return said && !now.member(word) && says_something(*said) ? said : nullptr;
}

void warn_of_lasting_words(const JsonValue& before, const JsonValue& now, const std::optional<SpousesYear>& spouse) {
  const int tax_year = current_client().tax_year;
  for (const LastingWord& lasting : kLastingWords) {
    const JsonValue* said = find_left_out(lasting.word, before, now);
    if (!said || !lasting.would_count(*said)) continue;
    if (lasting.word == kMarriageAllowance && spouse && spouse_rules_it_out(*spouse, *said)) continue;
    warn(strprintf("%d has \"%s\", but %d doesn't, so %s. Enter it, or %s.", tax_year - 1, lasting.word.data(),
                   tax_year, lasting.without_it, lasting.in_its_place));
  }
}

// Who left the course in the year before, and copies that year.
void warn_of_begun_loans(const JsonValue& before, const JsonValue& now) {
  for (const char* loan : {"student_loan", "postgraduate_loan"}) {
    const JsonValue *had = before.member(loan), *has = now.member(loan);
    if (!had || !has || says_something(*had) || says_something(*has)) continue;
    const std::string deducted = std::string(loan) + "_deducted";
    const auto is_repaid = [&](const JsonValue& job) { return amount_in(&job, deducted); };
    if (std::ranges::none_of(entries_of(now, "employments"), is_repaid) && !amount_in(now.member("minister"), deducted))
      continue;
    warn(
        strprintf("%d says by \"%s\" that none is repaid, as %d does, but repayments were taken from the pay. Change "
                  "it if the course ended before this tax year and the loan isn't paid off; else enter a \"%s\" of 0.",
                  current_client().tax_year, loan, current_client().tax_year - 1, deducted.c_str()));
  }
}

// The tax rules charge it only on a small profit.
bool would_need_voluntary_class_2() {
  const double profit = tax_data().result(Result::kProfitForNationalInsurance);
  return is_below(profit, year_rates().GetNICs()[kClass2ProfitsThreshold]) && has_weeks_of_class_2() &&
         !has_job_for_state_pension();
}

void warn_of_voluntary_class_2(const JsonValue& before, const JsonValue& now) {
  constexpr const char *kPart = "national_insurance", *kWord = "class_2_voluntary";
  const JsonValue* insurance = now.member(kPart);
  const bool is_answered = insurance && insurance->member(kWord);
  if (!says_yes(before.member(kPart), kWord) || is_answered || !would_need_voluntary_class_2()) return;
  const int tax_year = current_client().tax_year;
  warn(
      strprintf("%d has \"%s\", but %d doesn't, so none is paid, and a year of state pension may be lost unless "
                "credits give it. Enter it under \"%s\", or false.",
                tax_year - 1, kWord, tax_year, kPart));
}

// Income that seldom ends without a word

struct LastingIncome {
  std::string_view kind;
  const char* list;
  const char* amount = "";  // none for what comes only now and then
};
constexpr LastingIncome kLastingIncome[] = {
    {"pay", "employments", "pay"},
    {"pension", "pensions", "gross"},
    {"pension", "pensions_exempt_by_a_tenth", "gross"},
    {"pension", "foreign_pensions", "gross"},
    {"interest", "uk_interest", "gross"},
    {"interest", "taxed_interest", "net"},
    {"interest", "national_savings", "interest"},
    {"interest", "unit_trust_interest", "gross"},
    {"interest", "gilt_interest", "gross"},
    {"interest", "securities_interest", "gross"},
    {"interest", "private_loan_interest", "gross"},
    {"interest", "other_interest", "gross"},
    {"interest", "foreign_interest", "gross"},
    {"dividends", "uk_dividends", "amount"},
    {"dividends", "scrip_dividends"},
    {"dividends", "unit_trust_dividends", "amount"},
    {"dividends", "foreign_dividends", "gross"},
};

bool has_income_of_kind(const JsonValue& year, std::string_view kind) {
  return std::ranges::any_of(
      kLastingIncome, [&](const LastingIncome& income) { return income.kind == kind && year.member(income.list); });
}

bool may_come_again(const LastingIncome& income, const JsonValue& entry) {
  const DayNumber end = std::max(day_in(entry, "ended"), day_in(entry, "closed"));
  return pounds_in(entry, income.amount) != 0 && (end == kNoDate || end >= current_client().year_start);
}

// One may go on under the payer's new name, so only their number tells.
void warn_of_missing_pensions(const JsonValue& before, const JsonValue& now) {
  std::vector<std::string> payers;
  for (const LastingIncome& income : kLastingIncome) {
    if (income.kind != "pension") continue;
    for (const JsonValue& pension : entries_of(now, income.list)) payers.push_back(letters_in(pension, "payer"));
  }
  const std::size_t has = payers.size();
  std::size_t had = 0;
  std::string missing;
  for (const LastingIncome& income : kLastingIncome) {
    const bool has_none_left = now.member(income.list) && entries_of(now, income.list).empty();
    if (income.kind != "pension" || has_none_left) continue;
    for (const JsonValue& pension : entries_of(before, income.list)) {
      if (!may_come_again(income, pension)) continue;
      ++had;
      const auto same = std::ranges::find(payers, letters_in(pension, "payer"));
      if (same != payers.end()) {
        payers.erase(same);
      } else {
        missing += (missing.empty() ? "" : ", ") + text_in(pension, "payer");
      }
    }
  }
  if (has == 0 || has >= had) return;
  const int tax_year = current_client().tax_year;
  warn(
      strprintf("%d has %zu pensions, but %d has %zu, without that of %s. Enter what there was, with a \"gross\" of 0 "
                "for one that has ended.",
                tax_year - 1, had, tax_year, has, missing.c_str()));
}

bool had_ended(const JsonValue& job) {
  return job.member("ended") && day_in(job, "ended") < current_client().year_start;
}

// One year may say "Limited" for "Ltd", and an employer with a new name may have the same PAYE reference. Null when the
// other year has no such job.
const JsonValue* find_job(const JsonValue& year, const JsonValue& job, const JsonValue& year_of_job) {
  const std::string name = letters_in(job, "employer"), company = name_of_company(job, "employer"),
                    reference = letters_in(job, "paye_reference");
  const bool has_reference = !reference.empty() && reference != "none";
  const auto is_beside_job = [&](const JsonValue& employer) {
    return std::ranges::any_of(entries_of(year_of_job, "employments"), [&](const JsonValue& other) {
      return name_of_company(other, "employer") == name_of_company(employer, "employer");
    });
  };
  const JsonValue *of_company = nullptr, *of_reference = nullptr;
  for (const JsonValue& other : entries_of(year, "employments")) {
    if (letters_in(other, "employer") == name) return &other;
    if (name_of_company(other, "employer") == company) of_company = &other;
    const bool has_same_reference = has_reference && letters_in(other, "paye_reference") == reference;
    if (has_same_reference && !had_ended(other) && !is_beside_job(other)) of_reference = &other;
  }
  return of_company ? of_company : of_reference;
}

// The return names a close company even without income from it.
void warn_of_missing_directorships(const JsonValue& before, const JsonValue& now) {
  const int tax_year = current_client().tax_year;
  const bool has_none_left = now.member("employments") && entries_of(now, "employments").empty();
  if (tax_year < PersonalTax::Data::kFirstYearOfCloseCompanyDetails || has_none_left) return;
  for (const JsonValue& job : entries_of(before, "employments")) {
    if (!says_yes(&job, "director") || !says_yes(&job, "close_company") || had_ended(job)) continue;
    if (find_job(now, job, before)) continue;
    warn(strprintf(
        "The client was a director of %s in %d, but %d doesn't name that close company. Enter it there with "
        "\"director\" and \"close_company\", even without pay. If the client had left by then, enter \"ended\" in "
        "%d.",
        text_in(job, "employer").c_str(), tax_year - 1, tax_year, tax_year - 1));
  }
}

void warn_of_missing_income(const JsonValue& before, const JsonValue& now) {
  const CurrentClientContext& client = current_client();
  const DayNumber died = client.client.date_of_death;
  if (died != kNoDate && died < client.year_start) return;
  warn_of_missing_pensions(before, now);
  warn_of_missing_directorships(before, now);
  std::string missing;
  for (const LastingIncome& income : kLastingIncome) {
    const auto comes_again = [&](const JsonValue& entry) { return may_come_again(income, entry); };
    if (has_income_of_kind(now, income.kind) || std::ranges::none_of(entries_of(before, income.list), comes_again))
      continue;
    missing += strprintf("%s\"%s\"", missing.empty() ? "" : ", ", income.list);
  }
  if (missing.empty()) return;
  warn(strprintf("%d has %s, but %d has nothing of that kind. Enter what there was, or 0 for what has ended.",
                 client.tax_year - 1, missing.c_str(), client.tax_year));
}

// Lettings

// One year may say the town, or "Street" for "St", and the other not.
const JsonValue* find_letting(const JsonValue& year, const std::string& address) {
  const JsonValue* similar = nullptr;
  for (const char* list : kLettings) {
    for (const JsonValue& letting : entries_of(year, list)) {
      if (letters_in(letting, "address") == letters_and_digits(address)) return &letting;
      if (may_be_same_name(text_in(letting, "address"), address)) similar = &letting;
    }
  }
  return similar;
}

// Null when nothing is said of any, be it 0.
const JsonValue* find_home_loan(const JsonValue& letting) {
  return find_named(letting, "expenses", "kind", "residentialfinancecosts");
}

void warn_of_letting(const JsonValue& before, const JsonValue* now, const std::string& address) {
  const int tax_year = current_client().tax_year;
  const auto lacks = [&](const char* word, const char* in_its_place) {
    warn(strprintf("%d has \"%s\" for %s, but %d doesn't. Enter it, or %s.", tax_year - 1, word, address.c_str(),
                   tax_year, in_its_place));
  };
  if (!now) {
    warn(strprintf(
        "%d has rent from %s, but %d doesn't have that letting. Enter it, or a \"rent\" of 0 if it has ended; "
        "if it is there by another name, give it this one.",
        tax_year - 1, address.c_str(), tax_year));
    return;
  }
  if (pounds_in(*now, "rent") == 0) return;
  if (before.member("share") && !says(&before, "share", 100) && !now->member("share")) lacks("share", "100");
  const JsonValue* loan = find_home_loan(before);
  if (loan && pounds_in(*loan, "amount") != 0 && !find_home_loan(*now)) {
    lacks("residential_finance_costs", "an \"amount\" of 0");
  }
}

bool is_holiday_letting(const JsonValue& year, const JsonValue& letting) {
  return is_of_kind(letting, "holiday_letting") ||
         std::ranges::any_of(entries_of(year, "eea_holiday_lettings"),
                             [&](const JsonValue& other) { return &other == &letting; });
}

// The interest on the loan for a holiday letting comes off its profit, so it isn't entered as that on a home.
void warn_of_holiday_loan(const JsonValue& before, const JsonValue& now, const std::string& address) {
  const JsonValue* loan = find_named(before, "expenses", "kind", "financecosts");
  if (!loan || pounds_in(*loan, "amount") == 0 || pounds_in(now, "rent") == 0) return;
  if (find_home_loan(now) || find_named(now, "expenses", "kind", "financecosts")) return;
  const int tax_year = current_client().tax_year;
  warn(
      strprintf("%d has \"finance_costs\" for %s, but %d has none. Enter them as \"residential_finance_costs\", or an "
                "\"amount\" of 0.",
                tax_year - 1, address.c_str(), tax_year));
}

void warn_of_lettings(const JsonValue& before, const JsonValue& now) {
  for (const char* list : kLettings) {
    for (const JsonValue& letting : entries_of(before, list)) {
      const std::string address = text_in(letting, "address");
      const bool has_ended =
          says(&letting, "income_ceased", true) || letting.member("let_until") || was_sold(before, address);
      const JsonValue* same = find_letting(now, address);
      if (pounds_in(letting, "rent") == 0 || (!same && has_ended)) continue;
      warn_of_letting(letting, same, address);
      if (same && is_holiday_letting(before, letting) && !is_holiday_letting(now, *same)) {
        warn_of_holiday_loan(letting, *same, address);
      }
    }
  }
}

// Trades

bool goes_on(const std::string& trade_name) {
  return std::ranges::any_of(trades_of(current_client().int_ref()), [&](const Trade& trade) {
    return letters_and_digits(trade.name()) == trade_name && !trade.ended_before(current_client().tax_year);
  });
}

void warn_of_subcontractor_tax(const JsonValue& before, const JsonValue& now) {
  constexpr const char* kWord = "subcontractor_tax";
  for (const char* list : {"trades", "partnerships"}) {
    for (const JsonValue& trade : entries_of(before, list)) {
      const std::string name = letters_in(trade, "name");
      const JsonValue* same = find_named(now, list, "name", name);
      if (pounds_in(trade, kWord) == 0 || (same && same->member(kWord)) || !goes_on(name)) continue;
      warn(strprintf("%d has \"%s\" for %s, but %d doesn't, so none is set against the tax. Enter it, or 0.",
                     current_client().tax_year - 1, kWord, text_in(trade, "name").c_str(), current_client().tax_year));
    }
  }
}

// Losses of other income

// They don't come forward by themselves, and may have grown. So only a copy of what was used up is certainly wrong.
void warn_of_other_losses(const JsonValue& before, const JsonValue& now) {
  constexpr const char *kWord = "other_income_losses", *kBroughtForward = "brought_forward";
  const JsonValue *losses = before.member(kWord), *losses_now = now.member(kWord);
  if (!losses || !losses_now) return;
  const double entered = pounds_in(*losses_now, kBroughtForward), used = pounds_in(*losses, "used");
  if (used == 0 || entered == 0 || entered != pounds_in(*losses, kBroughtForward)) return;
  const int tax_year = current_client().tax_year;
  warn(strprintf("%d enters £%.2f as \"%s\" of \"%s\", as %d did, which has used £%.2f of it. Enter what was left.",
                 tax_year, entered, kBroughtForward, kWord, tax_year - 1, used));
}

// Gifts

// The year before has the relief by its date, and `counts_in` keeps it out of this one.
void warn_of_gifts_relieved_twice(const JsonValue& before, const JsonValue& now) {
  const int tax_year = current_client().tax_year;
  const auto is_carried_back = [](const JsonValue* gift) { return gift->member("counts_in") != nullptr; };
  std::vector<const JsonValue*> gifts;  // of which each answers for one
  for (const JsonValue& gift : entries_of(now, "gift_aid")) gifts.push_back(&gift);
  std::ranges::stable_partition(gifts, is_carried_back);
  for (const JsonValue& early : entries_of(before, "gift_aid")) {
    const DayNumber day = day_in(early, "date");
    const auto same = std::ranges::find_if(gifts, [&](const JsonValue* gift) {
      return letters_in(*gift, "charity") == letters_in(early, "charity") &&
             is_equal(pounds_in(*gift, "amount"), pounds_in(early, "amount")) &&
             (!gift->member("date") || day_in(*gift, "date") == day);
    });
    if (day < current_client().year_start || same == gifts.end()) continue;
    if (!is_carried_back(*same)) {
      warn(strprintf(
          "%d has relief for the gift of £%.2f to %s, too, by its date, %s. Say \"counts_in\" in %d, or leave "
          "it out of %d. If it is another gift, enter its own \"date\" in %d.",
          tax_year - 1, pounds_in(early, "amount"), text_in(early, "charity").c_str(), long_date(day).c_str(), tax_year,
          tax_year - 1, tax_year));
    }
    gifts.erase(same);
  }
}

// Payments on account

// Each is half of what the year before left to pay: TMA 1970 s59A(3). Of 1997 the first was worked out otherwise.
void warn_of_unequal_payments(const JsonValue& now) {
  constexpr double kRounding = 1;
  const CurrentClientContext& client = current_client();
  const JsonValue* payments = now.member("payments_on_account");
  if (!payments || (payments->member("january_paid") && payments->member("july_paid"))) return;
  if (client.tax_year == kFirstTaxYear) return;
  const PaymentsOnAccount asked = GetPaymentsOnAccountCharged(client.client_id, client.tax_year);
  if (std::abs((asked.first - asked.second).amount) <= kRounding) return;
  warn(
      strprintf("The payments on account of %d are £%.2f and £%.2f, though HMRC asks for two that are the same. Enter "
                "what it asked for, and what was paid as \"january_paid\" and \"july_paid\".",
                client.tax_year, asked.first.amount, asked.second.amount));
}

// Company cars and vans

struct Vehicles {
  const char *list, *what;
};
constexpr Vehicles kCars{"cars", "car"}, kVans{"vans", "van"};

DayNumber first_day_of(const JsonValue& vehicle) {
  return std::max({day_in(vehicle, "from"), day_in(vehicle, "registered"), current_client().year_start});
}

std::ptrdiff_t vehicles_on(DayNumber day, std::span<const JsonValue> vehicles) {
  return std::ranges::count_if(vehicles, [&](const JsonValue& vehicle) {
    const bool has_gone = vehicle.member("until") && day_in(vehicle, "until") < day;
    return first_day_of(vehicle) <= day && !has_gone;
  });
}

// One that has no end, though another came on that day and none had gone. Null when there is none.
const JsonValue* find_vehicle_beside(std::span<const JsonValue> vehicles, DayNumber change) {
  const JsonValue* beside = nullptr;
  DayNumber change_before = kNoDate;
  for (const JsonValue& vehicle : vehicles) {
    const DayNumber came = first_day_of(vehicle);
    if (came >= change) continue;
    change_before = std::max(change_before, came);
    if (!beside && !vehicle.member("until")) beside = &vehicle;
  }
  return vehicles_on(change, vehicles) > vehicles_on(change_before, vehicles) ? beside : nullptr;
}

void warn_of_vehicle_beside(const Vehicles& kind, const JsonValue& beside, const std::string& change) {
  warn(
      strprintf("The %s %s still counts after %s. Enter its last day as \"until\", or that of the tax year if the "
                "client had both.",
                kind.what, text_in(beside, "model").c_str(), change.c_str()));
}

// One that takes the place of another. Without an end that one counts beside it, or not at all before the change.
void warn_of_changes(const Vehicles& kind, const JsonValue& job, const JsonValue* job_before) {
  const auto vehicles = entries_of(job, kind.list);
  for (const JsonValue& next : vehicles) {
    const DayNumber change = first_day_of(next);
    if (change == current_client().year_start) continue;
    const std::string came = text_in(next, "model") + " came on " + long_date(change);
    const auto is_earlier = [&](const JsonValue& vehicle) { return first_day_of(vehicle) < change; };
    if (const JsonValue* beside = find_vehicle_beside(vehicles, change)) {
      warn_of_vehicle_beside(kind, *beside, came);
    } else if (job_before && std::ranges::none_of(vehicles, is_earlier)) {
      const auto before = entries_of(*job_before, kind.list);
      const auto lost = std::ranges::find_if(before, [](const JsonValue& vehicle) { return !vehicle.member("until"); });
      if (lost == before.end()) continue;
      const int tax_year = current_client().tax_year;
      warn(strprintf(
          "The %s %s of %d doesn't count in %d, though %s. Enter it in %d too, with its last day as "
          "\"until\"; or in %d, if that was its last year.",
          kind.what, text_in(*lost, "model").c_str(), tax_year - 1, tax_year, came.c_str(), tax_year, tax_year - 1));
    }
  }
}

// Hardly anybody has two vans of an employer, so the older one was given back.
void warn_of_two_vans(const JsonValue& job) {
  std::vector<const JsonValue*> all_year;
  for (const JsonValue& van : entries_of(job, kVans.list)) {
    if (!van.member("until") && first_day_of(van) == current_client().year_start) all_year.push_back(&van);
  }
  if (all_year.size() < 2) return;
  std::ranges::stable_sort(all_year, {}, [](const JsonValue* van) { return day_in(*van, "registered"); });
  warn_of_vehicle_beside(kVans, *all_year.front(), "the client got " + text_in(*all_year.back(), "model"));
}

// Benefits of a job

// The P11D's own amount may stand among the benefits, as "car" or "car_fuel".
bool is_for(const Vehicles& kind, const JsonValue& benefit) {
  return text_in(benefit, "kind").starts_with(kind.what);
}

bool works_out(const JsonValue& job, const Vehicles& kind, const JsonValue& benefit) {
  if (!is_for(kind, benefit)) return false;
  const auto vehicles = entries_of(job, kind.list);
  if (vehicles.empty() || !text_in(benefit, "kind").ends_with("fuel")) return job.member(kind.list);
  return std::ranges::any_of(vehicles, [](const JsonValue& vehicle) { return says_yes(&vehicle, "private_fuel"); });
}

void warn_of_missing_benefits(const JsonValue& job, const JsonValue& before) {
  constexpr int kFirstYearOfLoansWithoutBenefits = 2025;  // before, the return has no box for them
  if (job.member("payrolled_benefits")) return;
  const auto is_lost = [&](const JsonValue& benefit) {
    const bool is_worked_out = works_out(job, kCars, benefit) || works_out(job, kVans, benefit);
    return pounds_in(benefit, "amount") != 0 && !says_yes(&benefit, "payrolled") && !is_worked_out;
  };
  const auto stays = [](const JsonValue& vehicle) {
    return !vehicle.member("until") && !says_yes(&vehicle, "payrolled");
  };
  std::string missing;
  const auto add = [&](const char* list) { missing += strprintf("%s\"%s\"", missing.empty() ? "" : ", ", list); };
  if (!job.member("benefits") && std::ranges::any_of(entries_of(before, "benefits"), is_lost)) add("benefits");
  for (const Vehicles& kind : {kCars, kVans}) {
    const auto is_its_own = [&](const JsonValue& benefit) { return is_for(kind, benefit); };
    if (job.member(kind.list) || std::ranges::any_of(entries_of(job, "benefits"), is_its_own)) continue;
    if (std::ranges::any_of(entries_of(before, kind.list), stays)) add(kind.list);
  }
  if (missing.empty()) return;
  const int tax_year = current_client().tax_year;
  const bool repays_loan = std::ranges::any_of(std::array{"student_loan", "postgraduate_loan"}, [](const char* loan) {
    const auto told = told_of_year(loan);
    return told && says_something(*told);
  });
  const char* const loan = repays_loan && tax_year >= kFirstYearOfLoansWithoutBenefits
                               ? " Such pay bears no student loan: enter it as \"payrolled_benefits\"."
                               : "";
  warn(
      strprintf("%d has %s of %s, but %d doesn't. Enter them from the P11D, or 0 if there were none or the payroll has "
                "taxed them.%s",
                tax_year - 1, missing.c_str(), text_in(job, "employer").c_str(), tax_year, loan));
}

}  // namespace

bool leaves_out_marriage_allowance() {
  const CurrentClientContext& client = current_client();
  const std::optional<JsonValue> now = told_year(client.int_ref(), client.tax_year);
  const std::optional<JsonValue> before = now ? told_year(client.int_ref(), client.tax_year - 1) : std::nullopt;
  return before && find_left_out(kMarriageAllowance, *before, *now) && !spouse_tells(kMarriageAllowance);
}

void warn_of_what_the_year_before_had(const std::optional<SpousesYear>& spouse) {
  const CurrentClientContext& client = current_client();
  const std::optional<JsonValue> now = told_of_year();
  if (!now) return;
  const std::optional<JsonValue> before = told_year(client.int_ref(), client.tax_year - 1);
  for (const JsonValue& job : entries_of(*now, "employments")) {
    const JsonValue* same = before ? find_job(*before, job, *now) : nullptr;
    warn_of_changes(kCars, job, same);
    warn_of_changes(kVans, job, same);
    warn_of_two_vans(job);
    if (same) warn_of_missing_benefits(job, *same);
  }
  warn_of_unequal_payments(*now);
  if (!before) return;
  warn_of_lasting_words(*before, *now, spouse);
  warn_of_begun_loans(*before, *now);
  warn_of_voluntary_class_2(*before, *now);
  warn_of_missing_income(*before, *now);
  warn_of_lettings(*before, *now);
  warn_of_subcontractor_tax(*before, *now);
  warn_of_other_losses(*before, *now);
  warn_of_gifts_relieved_twice(*before, *now);
}

}  // namespace quay
