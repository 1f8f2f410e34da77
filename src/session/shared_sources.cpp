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
  enum Kind { kOther, kInterest, kPolicy } kind = kOther;
};
constexpr SharedList kSharedLists[] = {
    {"uk_properties", "address"},
    {"eea_holiday_lettings", "address"},
    {"foreign_properties", "address"},
    {"foreign_lease_premiums", "address"},
    {"disposals", "asset", "date"},
    {"uk_interest", "payer", "gross", SharedList::kInterest},
    {"taxed_interest", "payer", "net", SharedList::kInterest},
    {"national_savings", "kind", "interest", SharedList::kInterest},
    {"unit_trust_interest", "payer", "gross", SharedList::kInterest},
    {"purchased_annuities", "payer", "gross", SharedList::kInterest},
    {"gilt_interest", "security", "gross", SharedList::kInterest},
    {"securities_interest", "security", "gross", SharedList::kInterest},
    {"private_loan_interest", "borrower", "gross", SharedList::kInterest},
    {"other_interest", "payer", "gross", SharedList::kInterest},
    {"foreign_interest", "payer", "gross", SharedList::kInterest},
    {"life_policy_gains", "company", "gain", SharedList::kPolicy},
    {"life_policies", "company", "premiums", SharedList::kPolicy},
    {"foreign_policy_gains", "company", "gain", SharedList::kPolicy},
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

constexpr double kWhole = 100;

double share_in(const JsonValue& entry) {
  return entry.member("share") ? pounds_in(entry, "share") : kWhole;
}

// The import has taken the client's share of a policy already.
bool have_same_amount(const SharedList& row, const JsonValue& one, const JsonValue& other) {
  constexpr double kRounding = 1;
  if (row.kind != SharedList::kPolicy) return one.member(row.second)->value == other.member(row.second)->value;
  const double ones = pounds_in(one, row.second) * share_in(other),
               others = pounds_in(other, row.second) * share_in(one);
  return std::abs(ones - others) <= kRounding * kWhole;
}

bool are_same(const SharedList& row, const JsonValue& one, const JsonValue& other) {
  if (!may_be_same_name(text_in(one, row.name), text_in(other, row.name))) return false;
  const auto both_say = [&](const char* word) { return one.member(word) && other.member(word); };
  if (*row.second && !(both_say(row.second) && have_same_amount(row, one, other))) return false;
  if (are_holdings_apart(one, other)) return false;
  return std::ranges::none_of(std::array{"account", "policy"}, [&](const char* number) {
    return both_say(number) && letters_in(one, number) != letters_in(other, number);
  });
}

// Who says 100, where nothing else is known of the other, means that each has entered the own part.
bool is_above_whole(const JsonValue& one, const JsonValue& other) {
  const double ones = share_in(one), others = share_in(other);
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

// One file may leave out the pence.
bool are_same_pounds(double one, double other) {
  constexpr double kRounding = 1;
  return std::abs(one - other) <= kRounding;
}

// Joint accounts

struct Account {
  std::string name;
  double interest, share;

  double rest() const { return interest * (kWhole - share) / kWhole; }
};

std::vector<Account> accounts_in(const JsonValue& year) {
  std::vector<Account> accounts;
  for (const SharedList& row : kSharedLists) {
    if (row.kind != SharedList::kInterest) continue;
    for (const JsonValue& entry : entries_of(year, row.list)) {
      accounts.push_back({text_in(entry, row.name), pounds_in(entry, row.second), share_in(entry)});
    }
  }
  return accounts;
}

// The other file may name it otherwise, or have only the rest of it.
bool has_interest_of(const Account& joint, const Account& other) {
  return are_same_pounds(other.interest, joint.interest) || are_same_pounds(other.interest, joint.rest());
}

// Perhaps with another account at the same bank. "Barclays" may be "Barclays joint", but isn't "Barclays 4471".
bool may_hold(const Account& joint, const Account& other) {
  const std::string name = letters_and_digits(joint.name), others = letters_and_digits(other.name);
  const auto& [shorter, longer] = std::minmax(name, others);
  const bool is_of_bank = !shorter.empty() && longer.starts_with(shorter) &&
                          !std::isdigit(static_cast<unsigned char>(longer[shorter.size()]));
  return is_of_bank && (other.share < kWhole || other.interest >= joint.rest());
}

// Rents

bool have_same_rent(const JsonValue& one, const JsonValue& other) {
  return are_same_pounds(pounds_in(one, "rent"), pounds_in(other, "rent"));
}

// One file may say "Street", and the other "St", but hardly any two properties bring the same rent.
std::vector<const JsonValue*> same_lettings(const JsonValue& letting, const JsonValue& year) {
  const std::string address = text_in(letting, "address");
  std::vector<const JsonValue*> same;
  for (const char* list : kLettings) {
    for (const JsonValue& other : entries_of(year, list)) {
      if (may_be_same_name(address, text_in(other, "address")) || have_same_rent(letting, other)) {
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
    doubts.push_back(
        text_in(*letting, "address") + ": " + one + " has " + letting->member("share")->value.dump() +
        "% of the rent, but " + other +
        " doesn't have that letting. Enter it there too, with the whole rent and expenses, and the \"share\"; 0 "
        "if the rest belongs to somebody else.");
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
        strprintf("%s: the \"rent\" is £%.2f with this client, and £%.2f with the spouse. Enter the whole rent "
                  "and expenses with both, and each one's \"share\".",
                  text_in(*letting, "address").c_str(), pounds_in(*letting, "rent"), pounds_in(*same.front(), "rent")));
  }
  return doubts;
}

}  // namespace

bool may_be_same_name(const std::string& one, const std::string& other) {
  const std::string ones = letters_and_digits(one), others = letters_and_digits(other);
  if (ones == others) return !ones.empty();
  const bool is_longer = ones.size() > others.size();
  const std::string &shorter = is_longer ? others : ones, &longer = is_longer ? ones : others;
  if (shorter.empty() || !longer.starts_with(shorter)) return false;
  const std::string& whole = is_longer ? one : other;
  std::size_t end = 0;
  while (letters_and_digits(whole.substr(0, end)).size() < shorter.size()) ++end;
  const auto is_digit_at = [&](std::size_t at) { return std::isdigit(static_cast<unsigned char>(whole[at])) != 0; };
  return !is_digit_at(end - 1) || !is_digit_at(end);
}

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

InterestOfOne interest_of_one(const PMCO_INT_REF& one, const PMCO_INT_REF& other, int tax_year) {
  const auto ones = PersonalTax::Data::told_year(one, tax_year);
  const auto others = ones ? PersonalTax::Data::told_year(other, tax_year) : std::nullopt;
  InterestOfOne interest;
  if (!others) return interest;
  const std::vector<Account> entries = accounts_in(*others);
  std::vector<Account> joint = accounts_in(*ones);
  std::erase_if(joint, [](const Account& account) { return account.share >= kWhole; });
  for (const Account& account : joint) {
    // An entry with the interest of another joint account is that one, whatever its name.
    const auto is_there = [&](const Account& entry) {
      const auto has_interest = [&](const Account& one) { return has_interest_of(one, entry); };
      return has_interest(account) || (may_hold(account, entry) && std::ranges::none_of(joint, has_interest));
    };
    if (account.share == 0 || std::ranges::any_of(entries, is_there)) continue;
    interest.accounts.push_back({account.name, account.share});
    interest.of_the_other += account.rest();
  }
  return interest;
}

}  // namespace quay
