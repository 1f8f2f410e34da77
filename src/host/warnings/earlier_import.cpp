#include "host/warnings/earlier_import.h"

#include <algorithm>
#include <map>

#include "engine/client/spouse.h"
#include "host/entries/employments.h"
#include "host/entries/trade_facts.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "records/client_numbers.h"
#include "records/client_years.h"
#include "rules/tax_years.h"
#include "store/employment.h"
#include "store/told_year.h"
#include "trading/change_of_basis.h"
#include "trading/sole_trade_year.h"
#include "trading/trades.h"

namespace quay {
namespace {

using PersonalTax::Data::InvolvementData, PersonalTax::Data::KnownEmployments;

// Corrected dates may end a trade, or its tax year, before the days that its accounts no longer have.
bool lacks_accounts(const Trade& trade, int tax_year) {
  const auto year = year_of_business(trade, tax_year);
  return year && year->lacks_accounts;
}

// The day on which it ended, if the year's file says that. Another day after the year changes nothing of it.
std::string end_told_in(KnownEmployments& known, int tax_year, const InvolvementData& then,
                        const InvolvementData& now) {
  if (then.ended == kNoDate || then.ended == now.ended) return "";
  if (std::min(then.ended, now.ended) > tax_year_end(tax_year)) return "";
  const JsonValue* told = known.told(now, tax_year);
  return told && day_in(*told, "ended") == then.ended ? iso_date(then.ended) : "";
}

std::string changes_of_employment(KnownEmployments& known, int tax_year, const InvolvementData& then,
                                  const InvolvementData& now) {
  std::string changes;
  const auto compare = [&](const char* word, const std::string& before, const std::string& after) {
    if (before.empty() || equal_ignoring_case(before, after)) return;  // what is only now known contradicts nothing
    changes += std::string(changes.empty() ? "" : ", and ") + "\"" + word + "\" is " +
               (after.empty() ? "missing" : after) + ", not " + before;
  };
  const auto answer = [](bool yes) { return std::string(yes ? "true" : "false"); };
  compare("paye_reference", then.business.paye_reference, now.business.paye_reference);
  compare("director", answer(then.is_directorship()), answer(now.is_directorship()));
  compare("close_company", answer(then.business.is_close_company), answer(now.business.is_close_company));
  compare("ended", end_told_in(known, tax_year, then, now), iso_date(now.ended));
  return changes;
}

// No other file can tell of it. It isn't removed, since years outside this file may rest on it.
bool is_married_to_non_client(const PMCO_INT_REF& client) {
  const SPOUSE_DATA couple = GetSpouseData(client.id, today());
  return couple.status == SPOUSE_DATA::kFound && couple.spouse.id == 0 && couple.end_of_marriage == kNoDate &&
         couple.marriage.get_DateDivorced() == kNoDate;
}

// Nobody can be taken out of the practice, but whoever was entered by mistake is emptied.
bool has_return(std::int32_t client_id) {
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, client_id};
  const std::vector<int> years = years_of_client(client_id);
  const auto has_words = [&](int tax_year) {
    const auto told = PersonalTax::Data::told_year(client, tax_year);
    return !told || !told->members.empty();
  };
  return std::ranges::any_of(years, has_words) || (!years.empty() && !trades_of(client).empty());
}

}  // namespace

void warn_of_accounts_left_out(FileWarnings& warnings, const ClientImport& import) {
  for (const Trade& trade : trades_of(import.client)) {
    const auto replaced = std::ranges::find(import.replaced_accounts, trade.number(), &ReplacedAccounts::trade);
    if (replaced == import.replaced_accounts.end()) continue;
    const Period before = replaced->days, now = days_of_accounts(trade.involvement());
    const Period first = now.is_set() ? Period{before.start, std::min(before.end, now.start - 1)} : before;
    const Period last = now.is_set() ? Period{std::max(before.start, now.end + 1), before.end} : Period();
    for (const Period& left_out : {first, last}) {
      std::string needing, later;
      for (const auto& [tax_year, days] : replaced->years) {
        const bool needs =
            left_out.is_set() && days.is_set() && left_out.DaysIn(days) > 0 && lacks_accounts(trade, tax_year);
        std::string& list = needs ? needing : later;
        if (needs || !needing.empty()) list += (list.empty() ? "" : ", ") + std::to_string(tax_year);
      }
      if (needing.empty()) continue;
      warnings.add("this file leaves out the accounts of " + trade.name() + " from " + long_date(left_out.start) +
                   " to " + long_date(left_out.end) + ", so the practice no longer has them. Tax years " + needing +
                   " need them" + (later.empty() ? "" : ", and " + later + " what those carry forward") +
                   ". Import the file again with all accounts");
    }
  }
}

void warn_of_businesses_left_out(FileWarnings& warnings, const ClientImport& import) {
  for (const Trade& trade : trades_of(import.client)) {
    const auto is_named = [&](const auto& named) { return named.second == trade.number(); };
    if (std::ranges::any_of(import.trades_named, is_named)) continue;
    std::string taxed;
    for (const int tax_year : import.years) {
      if (is_taxed_in(trade, tax_year)) taxed += (taxed.empty() ? "" : ", ") + std::to_string(tax_year);
    }
    if (taxed.empty()) continue;
    warnings.add("this file doesn't name " + trade.name() + ", but that of an earlier import stays, and counts in " +
                 taxed + ". Name it under \"" + (trade.is_partnership() ? "partnerships" : "trades") +
                 "\" with all its accounts, and with \"ended\" if it has; as the \"former_name\" of what it is called "
                 "now; or with \"removed\": true if the client never had it");
  }
}

void warn_of_marriage_left_out(FileWarnings& warnings, const ClientImport& import, const JsonValue& file) {
  if (file.member("client")->member("marriage") || !is_married_to_non_client(import.client)) return;
  warnings.add(
      "this file has no \"marriage\", but that of an earlier import stays, with its allowances. If it has ended, tell "
      "of it with the date of its end");
}

void warn_of_new_address(FileWarnings& warnings, const ClientImport& import, const JsonValue& file) {
  const auto told = import.typed_before.find(0);
  const JsonValue* now = file.member("client")->member("address");
  const JsonValue* before = told == import.typed_before.end() ? nullptr : told->second.member("address");
  if (!before || !now) return;
  const std::string postcode = letters_in(*now, "postcode"), postcode_before = letters_in(*before, "postcode");
  const DayNumber moved_in = day_in(*now, "moved_in");
  if (postcode.empty() || postcode_before.empty() || postcode == postcode_before) return;
  if (moved_in != kNoDate && moved_in != day_in(*before, "moved_in")) return;
  warnings.add(*now->member("postcode"),
               "is a new one. If the client has moved, enter the day as \"moved_in\", or the return tells HMRC of no "
               "new address. A correction needs none, and this isn't told again");
}

void warn_of_changed_employments(FileWarnings& warnings, const ClientImport& import) {
  PersonalTax::Data::InvolvementsDA involvements(import.client);
  involvements.Read(PersonalTax::Data::InvolvementsDA::kEmployments, kNoDate, kNoDate);
  KnownEmployments known(import.client);
  for (const InvolvementData& now : involvements.get_Employments()) {
    std::map<std::string, std::string> years_with;  // by the changes
    for (const int tax_year : years_of_client(import.client.id)) {
      auto told = import.employments_told.find({now.number, tax_year});
      if (told == import.employments_told.end()) told = import.employments_told.find({now.number, 0});
      if (told == import.employments_told.end() || !has_income(known, now, tax_year)) continue;
      std::string& years = years_with[changes_of_employment(known, tax_year, told->second, now)];
      years += (years.empty() ? "" : ", ") + std::to_string(tax_year);
    }
    years_with.erase("");
    for (const auto& [changes, years] : years_with) {
      warnings.add("what this file last says of " + now.business.name + " holds for all years. So on the return of " +
                   years + " " + changes +
                   ". To keep both, make them two employments: the earlier with \"ended\", the later with "
                   "\"started\"");
    }
  }
}

void warn_of_changed_prints(FileWarnings& warnings, const ClientImport& import) {
  for (const int tax_year : import.changed_prints) {
    const auto told = PersonalTax::Data::told_year(import.client, tax_year);
    const bool may_amend = tax_year >= kFirstYearOfNewReturn && told && !told->member("amends_return");
    warnings.add(
        strprintf("%d was printed, and is in the client's tax account. This file changes it: if that is right, "
                  "print its computation and its return again with \"--status final\"",
                  tax_year) +
        (may_amend ? ". Say \"amends_return\" there, too: true if HMRC has a return of that year, else false" : ""));
  }
}

void warn_of_shared_numbers(FileWarnings& warnings, const ClientImport& import, const JsonValue& file) {
  const JsonValue& client = *file.member("client");
  for (const char* word : {"utr", "ni_number"}) {
    const std::string number = text_in(client, word);
    const auto other = find_other_client(number, import.client.id, has_return);
    if (!other || !has_return(import.client.id)) continue;
    warnings.add(*client.member(word), "is also that of the client " + FindClientReference(*other).value_or("") +
                                           ", so two returns go out under it. Correct it where it is wrong");
  }
}

}  // namespace quay
