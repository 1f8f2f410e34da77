#include "host/warnings/copied_year.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>
#include <string_view>

#include "host/warnings/earlier_import.h"
#include "host/warnings/told_twice.h"
#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "store/told_year.h"

namespace quay {
namespace {

constexpr const char* kNote = "additional_information";

// At least so far off a multiple of ten. Nobody agrees on such a pay, or estimates such a turnover.
bool is_odd(double amount, double pounds_off = 1) {
  constexpr double kRound = 10;
  return !is_below(std::abs(std::remainder(amount, kRound)), pounds_off);
}

bool is_same_amount(const ToldTwice* said) {
  return said && said->before && said->now && said->now->value.is_number() && said->now->value != 0 &&
         said->before->value == said->now->value;
}

bool stands_as_it_did(const ToldTwice& said) {
  return said.before && said.now && plain_json(*said.before) == plain_json(*said.now);
}

bool has_changed(const ToldTwice& entry, std::string_view amount) {
  return pounds_in(*entry.before, amount) != pounds_in(*entry.now, amount);
}

// The rows

// Whoever has entered another has looked at the amount, too.
bool has_same_dates(const ToldTwice& entry) {
  return std::ranges::none_of(entry.inside, [](const ToldTwice& each) {
    return each.word->kind == Word::Kind::Date && each.before && each.now && each.before->value != each.now->value;
  });
}
bool is_single_payment(const ToldTwice& entry) {
  return says(entry.now, "regular", false) && has_same_dates(entry);
}
// Its date had to be changed, or the year wouldn't have taken it.
bool has_same_cost(const ToldTwice& sale) {
  return !has_changed(sale, "cost");
}
bool had_ceased(const ToldTwice& letting) {
  return says_yes(letting.before, "income_ceased");
}
bool has_other_pay(const ToldTwice& job) {
  return has_changed(job, "pay");
}
bool has_other_gross(const ToldTwice& pension) {
  return has_changed(pension, "gross");
}
bool has_taxed_odd_pay(const ToldTwice& job) {
  return is_same_amount(job.member("tax_deducted")) && is_odd(pounds_in(*job.now, "pay"));
}

// A letting's cost that comes once, unless a contract fixes it: such a price is round or small.
bool is_single_cost(const ToldTwice& expense) {
  constexpr double kLeast = 500, kPenny = 0.01;
  const std::string kind = text_in(*expense.now, "kind");
  const double amount = pounds_in(*expense.now, "amount");
  const bool is_big = (kind == "repairs" || kind == "legal_fees") && amount >= kLeast;
  return (is_big || kind == "replacing_domestic_items") && is_odd(amount, kPenny);
}

// What comes or is paid once, or is another amount each year.
struct ChangingAmount {
  std::string_view list, amount;
  bool (*is_doubtful)(const ToldTwice& entry) = has_same_dates;
};
constexpr ChangingAmount kChangingAmounts[] = {
    {"employments", "pay", has_taxed_odd_pay},
    {"employments", "tax_deducted", has_other_pay},
    {"employments", "student_loan_deducted", has_other_pay},
    {"employments", "lump_sum"},
    {"pensions", "tax_deducted", has_other_gross},
    {"pensions_exempt_by_a_tenth", "tax_deducted", has_other_gross},
    {"trades", "subcontractor_tax"},
    {"partnerships", "subcontractor_tax"},
    {"uk_properties", "rent", had_ceased},
    {"eea_holiday_lettings", "rent", had_ceased},
    {"foreign_properties", "rent", had_ceased},
    {"disposals", "proceeds", has_same_cost},
    {"life_policy_gains", "gain"},
    {"personal_pensions", "paid", is_single_payment},
    {"personal_pensions", "gross", is_single_payment},
    {"gift_aid", "amount", is_single_payment},
    {"gifts_of_shares_or_land", "value"},
    {"venture_capital_trusts", "amount"},
    {"enterprise_investments", "amount"},
    {"seed_enterprise_investments", "amount"},
    {"reduced_payments_on_account", "each"},
    {"payments_on_account", "january_paid"},
    {"payments_on_account", "july_paid"},
    {"national_insurance", "class_4_adjustment"},
    {"pension_charges", "annual_allowance_excess"},
    {"foreign_pages", "foreign_tax_credit"},
};

// Of these one may well be the same, but not all. Of interest only a round or small amount is.
constexpr std::string_view kSavings[] = {"uk_interest",          "taxed_interest",   "national_savings",
                                         "unit_trust_interest",  "foreign_interest", "uk_dividends",
                                         "unit_trust_dividends", "foreign_dividends"};
constexpr double kLeastSavings = 100, kMoreThanTenPence = 0.11;

// What the state pays. The benefits stood still for years until April 2020.
struct RisingAmount {
  std::string_view word;
  int first_year;
};
constexpr RisingAmount kRisingEachApril[] = {
    {"state_pension", 0}, {"child_benefit", 2021}, {"state_benefits", 2021}, {"jobseekers_allowance", 2021}};

class CopiedYear {
 public:
  CopiedYear(const ToldTwice& year, int tax_year) : year_(year), tax_year_(tax_year), name_(std::to_string(tax_year)) {}

  std::vector<CopiedWord> find() {
    for (const ChangingAmount& row : kChangingAmounts) {
      visit(row.list, [&](const ToldTwice& entry, const std::string& place) {
        if (row.is_doubtful(entry)) add_amounts(entry, row.amount, place);
      });
    }
    for (const char* word : {"tax_code", "earlier_years_tax_overpaid"}) add_amounts(year_, word, name_);
    add_used_limit("business_asset_disposal", "relief_claimed_before");
    add_used_limit("investors", "investors_relief_claimed_before");
    for (const char* lettings : {"uk_properties", "eea_holiday_lettings", "foreign_properties"}) {
      visit(lettings, [&](const ToldTwice& letting, const std::string& place) { add_costs(letting, place); });
    }
    const ToldTwice* residence = year_.member("residence");
    const bool is_frozen_abroad = residence && says(residence->now, "uk_resident", false);
    for (const auto& [word, first_year] : kRisingEachApril) {
      if (is_frozen_abroad || tax_year_ < first_year) continue;
      visit(word, [&](const ToldTwice& entry, const std::string& place) { add_amounts(entry, "amount", place); });
    }
    for (const std::string_view list : kSavings) add_savings(list);
    const ToldTwice* note = year_.member(kNote);
    if (note && stands_as_it_did(*note)) add(place_of(*note->word), *note->now);
    return std::move(found_);
  }

 private:
  std::string place_of(const Word& word) const { return name_ + ", \"" + word.name + '"'; }

  std::string all_entries_of(const Word& list) const { return place_of(list) + ": all entries"; }

  void add(const std::string& text, const JsonValue& said) { found_.push_back({text, &said}); }

  // Each entry that both years have; or the one part.
  template <typename Visit>
  void visit(std::string_view list, const Visit& visit) {
    const ToldTwice* both = year_.member(list);
    if (!both || !both->before || !both->now) return;
    const std::string place = place_of(*both->word);
    if (both->word->kind == Word::Kind::Part) return visit(*both, place);
    for (const ToldTwice& entry : both->inside) {
      if (!entry.now) continue;
      const std::string name = name_of_entry(*both->word, *entry.now),
                        place_of_entry = place + (name.empty() ? "" : ", " + name);
      if (entry.before) {
        visit(entry, place_of_entry);
      } else if (list == "employments") {
        visit_renamed(entry, *both, [&](const ToldTwice& renamed) { visit(renamed, place_of_entry); });
      }
    }
  }

  // A new employer's name may be typed over the old, and last year's redundancy pay stay.
  template <typename Visit>
  void visit_renamed(const ToldTwice& job, const ToldTwice& jobs, const Visit& visit) {
    const auto is_same_part = [](const ToldTwice& each) { return each.word->has_words() && stands_as_it_did(each); };
    for (const ToldTwice& other : jobs.inside) {
      if (other.now) continue;
      const ToldTwice renamed = hold_together(*jobs.word, *other.before, *job.now, tax_year_);
      if (std::ranges::any_of(renamed.inside, is_same_part)) visit(renamed);
    }
  }

  // Of one word, or of all when it has no name.
  void add_amounts(const ToldTwice& around, std::string_view word, const std::string& place) {
    for (const ToldTwice& each : around.inside) {
      const std::string& name = each.word->name;
      if (!word.empty() && name != word) continue;
      add_amounts(each, "", place + ", \"" + name + '"');
      if (is_same_amount(&each)) add(place + ": \"" + name + "\": " + each.now->value.dump(), *each.now);
    }
  }

  // What the year before claimed itself is missing in it, also in a 0.
  void add_used_limit(std::string_view claim, std::string_view word) {
    const ToldTwice *sales = year_.member("disposals"), *gains = year_.member("capital_gains"),
                    *used = gains ? gains->member(word) : nullptr;
    if (!sales || !used || !stands_as_it_did(*used)) return;
    const auto has_claim = [&](const ToldTwice& sale) {
      return sale.before && text_in(*sale.before, "claim") == claim;
    };
    if (!std::ranges::any_of(sales->inside, has_claim)) return;
    add(place_of(*gains->word) + ": \"" + used->word->name + "\": " + used->now->value.dump(), *used->now);
  }

  void add_costs(const ToldTwice& letting, const std::string& place) {
    const ToldTwice* expenses = letting.member("expenses");
    if (!expenses) return;
    for (const ToldTwice& expense : expenses->inside) {
      if (!expense.now || !is_single_cost(expense)) continue;
      add_amounts(expense, "amount", place + ", \"expenses\", " + name_of_entry(*expenses->word, *expense.now));
    }
  }

  void add_savings(std::string_view name) {
    const ToldTwice* list = year_.member(name);
    if (!list || !list->before || !list->now) return;
    if (!stands_as_it_did(*list)) return add_interest(*list);
    double sum = 0;
    bool has_odd_amount = false;
    for (const ToldTwice& entry : list->inside) {
      const std::vector<double> amounts = amounts_in(*list->word, *entry.now);
      if (amounts.empty()) continue;
      sum += amounts.front();
      has_odd_amount = has_odd_amount || is_odd(amounts.front(), kMoreThanTenPence);
    }
    if (sum >= kLeastSavings && has_odd_amount) add(all_entries_of(*list->word), *list->now);
  }

  void add_interest(const ToldTwice& list) {
    if (list.word->name.ends_with("dividends")) return;
    visit(list.word->name, [&](const ToldTwice& account, const std::string& place) {
      const auto amount = std::ranges::find_if(account.inside, [](const ToldTwice& each) {
        return each.word->kind == Word::Kind::Amount && is_same_amount(&each);
      });
      if (amount == account.inside.end() || !stands_as_it_did(account)) return;
      const double pounds = amount->now->value.get<double>();
      if (pounds < kLeastSavings || !is_odd(pounds, kMoreThanTenPence)) return;
      add(place + ": \"" + amount->word->name + "\": " + amount->now->value.dump(), *account.now);
      found_.back().text_of_list = all_entries_of(*list.word);
    });
  }

  const ToldTwice& year_;
  const int tax_year_;
  const std::string name_;
  std::vector<CopiedWord> found_;
};

// Of accounts that follow each other.
std::vector<CopiedWord> copied_turnover(const JsonValue& client) {
  std::vector<CopiedWord> found;
  for (const JsonValue& trade : entries_of(client, "trades")) {
    const JsonValue* before = nullptr;
    for (const JsonValue& accounts : entries_of(trade, "accounts")) {
      const double turnover = pounds_in(accounts, "turnover");
      if (before && is_odd(turnover) && pounds_in(*before, "turnover") == turnover) {
        found.push_back({text_in(trade, "name") + ", accounts to " + long_date(day_in(accounts, "until")) +
                             ": \"turnover\": " + accounts.member("turnover")->value.dump(),
                         &accounts});
      }
      before = &accounts;
    }
  }
  return found;
}

// Without what the practice had so already.
std::vector<CopiedWord> new_ones(std::vector<CopiedWord> copied, const std::vector<CopiedWord>& known) {
  std::set<std::string_view> texts;
  for (const CopiedWord& word : known) texts.insert(word.text);
  std::erase_if(copied,
                [&](const CopiedWord& word) { return texts.contains(word.text) || texts.contains(word.text_of_list); });
  return copied;
}

std::vector<CopiedWord> newly_copied_words(const ClientImport& import, const JsonValue& typed, const JsonValue& year) {
  const int tax_year = std::stoi(year.name);
  const auto had = import.typed_before.find(tax_year);
  const bool is_known = had != import.typed_before.end();
  if (import.told_again.contains(tax_year)) return {};
  std::vector<CopiedWord> copied = copied_words(import, typed, tax_year, year);
  if (is_known) copied = new_ones(std::move(copied), copied_words(import, typed, tax_year, had->second));
  const bool has_only_note = copied.size() == 1 && copied[0].said->name == kNote;
  return has_only_note ? std::vector<CopiedWord>() : copied;
}

}  // namespace

std::vector<CopiedWord> copied_words(const ClientImport& import, const JsonValue& typed, int tax_year,
                                     const JsonValue& year) {
  const auto find = [&](const JsonValue& before) {
    return CopiedYear(hold_together(word_table().year, before, year, tax_year), tax_year).find();
  };
  if (const JsonValue* in_file = typed.member("years")->member(std::to_string(tax_year - 1))) return find(*in_file);
  const auto in_practice = PersonalTax::Data::year_as_told(import.client, tax_year - 1);
  return in_practice ? find(in_practice->typed.value_or(in_practice->words)) : std::vector<CopiedWord>();
}

void warn_of_copied_words(FileWarnings& warnings, const ClientImport& import, const JsonValue& typed) {
  const JsonValue& client = *typed.member("client");
  std::vector<CopiedWord> copied;
  if (!import.told_again.contains(0)) copied = copied_turnover(client);
  if (const auto had = import.typed_before.find(0); had != import.typed_before.end()) {
    copied = new_ones(copied, copied_turnover(had->second));
  }
  for (const JsonValue& year : years_in_file(typed)) {
    std::ranges::move(newly_copied_words(import, typed, year), std::back_inserter(copied));
  }
  if (copied.empty()) return;
  std::ranges::stable_sort(copied, {}, [](const CopiedWord& word) { return word.said->line; });
  std::string lines;
  for (const CopiedWord& word : copied) lines += "\n  " + word.text;
  warnings.add(
      "this stands in the file exactly as in the year before. Hold it against the year's own papers, correct "
      "what has changed, and take out what there wasn't again. Leave what is right: the next import doesn't tell it "
      "again" +
      lines);
}

}  // namespace quay
