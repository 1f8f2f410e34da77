#include "session/shared_sources.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "platform/money/money.h"
#include "platform/text/text.h"
#include "store/told_year.h"

namespace quay {
namespace {

// Entries of the same name are of one thing, if they also agree in a second word where there is one: two people may
// well have accounts with the same bank.
struct SharedList {
  const char *list, *name;
  const char* second = "";
};
constexpr SharedList kSharedLists[] = {
    {"uk_properties", "address"},
    {"eea_holiday_lettings", "address"},
    {"foreign_properties", "address"},
    {"foreign_lease_premiums", "address"},
    {"disposals", "asset", "date"},
    {"uk_interest", "payer", "gross"},
    {"taxed_interest", "payer", "net"},
    {"national_savings", "kind", "interest"},
    {"unit_trust_interest", "payer", "gross"},
    {"purchased_annuities", "payer", "gross"},
    {"gilt_interest", "security", "gross"},
    {"securities_interest", "security", "gross"},
    {"private_loan_interest", "borrower", "gross"},
    {"other_interest", "payer", "gross"},
    {"foreign_interest", "payer", "gross"},
    {"foreign_dividends", "payer", "gross"},
    {"foreign_entity_income", "entity", "gross"},
    {"other_income", "source", "amount"},
    {"income_taxed_abroad", "source", "amount"},
};

// Both may well hold shares of one company, and sell them on the same day. Those of their own company are each one's.
bool are_holdings_apart(const JsonValue& one, const JsonValue& other) {
  const std::string kind = text_in(one, "kind");
  if (kind == "unlisted_shares" || kind == "carried_interest") return true;
  const auto differ = [&](const char* word) { return pounds_in(one, word) != pounds_in(other, word); };
  return (kind == "listed_shares" || kind == "cryptoassets") && (differ("proceeds") || differ("gain"));
}

// One file may add the town, and the other not. But "Flat 1" isn't "Flat 12".
bool begins_with(const std::string& name, const std::string& shorter) {
  const std::size_t size = shorter.size();
  return size > 0 && name.starts_with(shorter) &&
         (name.size() == size || !std::isdigit(static_cast<unsigned char>(name[size])));
}

bool are_same(const SharedList& row, const JsonValue& one, const JsonValue& other) {
  const std::string ones = letters_in(one, row.name), others = letters_in(other, row.name);
  if (!begins_with(ones, others) && !begins_with(others, ones)) return false;
  const auto differ = [&](const char* word) { return one.member(word)->value != other.member(word)->value; };
  const auto both_say = [&](const char* word) { return one.member(word) && other.member(word); };
  if (*row.second && (!both_say(row.second) || differ(row.second))) return false;
  if (are_holdings_apart(one, other)) return false;
  return !both_say("account") || letters_in(one, "account") == letters_in(other, "account");
}

// Who says 100, where nothing else is known of the other, means that each has entered the own part.
bool is_above_whole(const JsonValue& one, const JsonValue& other) {
  constexpr double kWhole = 100;
  const auto share = [](const JsonValue& entry) { return entry.member("share") ? pounds_in(entry, "share") : kWhole; };
  const double ones = share(one), others = share(other);
  const bool says_whole = ones == kWhole && others == kWhole && (one.member("share") || other.member("share"));
  return is_above(ones + others, kWhole) && !says_whole;
}

std::vector<std::string> shares_above_whole(const JsonValue& clients, const JsonValue& spouses) {
  std::vector<std::string> doubts;
  std::set<std::string> told;
  for (const SharedList& row : kSharedLists) {
    for (const JsonValue& one : entries_of(clients, row.list)) {
      const bool is_told_twice = std::ranges::any_of(entries_of(spouses, row.list), [&](const JsonValue& other) {
        return are_same(row, one, other) && is_above_whole(one, other);
      });
      if (!is_told_twice || !told.insert(row.list + letters_in(one, row.name)).second) continue;
      doubts.push_back(
          text_in(one, row.name) + ": by \"" + row.list +
          "\" of both, this client and the spouse together have more than 100% of it. Enter the whole "
          "amounts with each one's \"share\", such as 50. If each has entered only what is his or her own, say 100 "
          "in one of the files.");
    }
  }
  return doubts;
}

// Rents

bool have_same_rent(const JsonValue& one, const JsonValue& other) {
  constexpr double kRounding = 1;
  return std::abs(pounds_in(one, "rent") - pounds_in(other, "rent")) <= kRounding;
}

// One file may say "Street", and the other "St", but hardly any two properties bring the same rent.
std::vector<const JsonValue*> same_lettings(const JsonValue& letting, const JsonValue& year) {
  const std::string address = letters_in(letting, "address");
  std::vector<const JsonValue*> same;
  for (const char* list : kLettings) {
    for (const JsonValue& other : entries_of(year, list)) {
      const std::string others = letters_in(other, "address");
      if (begins_with(others, address) || begins_with(address, others) || have_same_rent(letting, other)) {
        same.push_back(&other);
      }
    }
  }
  return same;
}

// Those of which somebody else has a part, too.
std::vector<const JsonValue*> shared_lettings(const JsonValue& year) {
  std::vector<const JsonValue*> shared;
  for (const char* list : kLettings) {
    for (const JsonValue& letting : entries_of(year, list)) {
      const bool is_shared = letting.member("share") && !says(&letting, "share", 0) && !says(&letting, "share", 100);
      if (is_shared && amount_in(&letting, "rent")) shared.push_back(&letting);
    }
  }
  return shared;
}

// The part of the other may be taxed on nobody.
std::vector<std::string> lettings_of_one(const JsonValue& ones, const JsonValue& others, const char* one,
                                         const char* other) {
  std::vector<std::string> doubts;
  for (const JsonValue* letting : shared_lettings(ones)) {
    if (!same_lettings(*letting, others).empty()) continue;
    doubts.push_back(text_in(*letting, "address") + ": " + one + " has " + letting->member("share")->value.dump() +
                     "% of the rent, but " + other +
                     " doesn't have that letting. Enter it there too, with the whole rent and the \"share\"; 0 if the "
                     "rest belongs to somebody else.");
  }
  return doubts;
}

std::vector<std::string> unequal_rents(const JsonValue& clients, const JsonValue& spouses) {
  std::vector<std::string> doubts;
  const auto spouses_lettings = shared_lettings(spouses);
  for (const JsonValue* letting : shared_lettings(clients)) {
    const auto same = same_lettings(*letting, spouses);
    const auto differs = [&](const JsonValue* other) {
      return std::ranges::count(spouses_lettings, other) > 0 && !have_same_rent(*letting, *other);
    };
    if (same.empty() || !std::ranges::all_of(same, differs)) continue;
    doubts.push_back(
        strprintf("%s: the \"rent\" is £%.2f with this client, and £%.2f with the spouse. Enter the whole rent with "
                  "both, and each one's \"share\".",
                  text_in(*letting, "address").c_str(), pounds_in(*letting, "rent"), pounds_in(*same.front(), "rent")));
  }
  return doubts;
}

}  // namespace

std::vector<std::string> doubts_about_shares(const PMCO_INT_REF& client, const PMCO_INT_REF& spouse, int tax_year) {
  const auto clients = PersonalTax::Data::told_year(client, tax_year);
  const auto spouses = clients ? PersonalTax::Data::told_year(spouse, tax_year) : std::nullopt;
  if (!spouses) return {};
  std::vector<std::string> doubts;
  for (const auto& more :
       {shares_above_whole(*clients, *spouses), lettings_of_one(*clients, *spouses, "this client", "the spouse"),
        lettings_of_one(*spouses, *clients, "the spouse", "this client"), unequal_rents(*clients, *spouses)}) {
    doubts.insert(doubts.end(), more.begin(), more.end());
  }
  return doubts;
}

}  // namespace quay
