#include "host/entries/restated_entries.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/text/text.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

// What is made of an entry has its place in the file.
JsonValue made_of(const JsonValue& source, std::string_view name, JsonValue::Kind kind, nlohmann::json value = {}) {
  return {kind, std::string(name), source.place, source.line, std::move(value), {}};
}

void add_entry(JsonValue& year, std::string_view list, JsonValue entry) {
  if (!year.member(list)) year.members.push_back(made_of(entry, list, JsonValue::Kind::List));
  JsonValue& said = *year.member(list);
  if (said.kind != JsonValue::Kind::List) {
    JsonValue only = said;
    said.kind = JsonValue::Kind::List;
    said.members = {std::move(only)};
  }
  said.members.push_back(std::move(entry));
}

// Relief carried back

enum class Relief { kGift, kInvestment, kPension };

struct CarriedList {
  Relief relief;
  std::string_view list, name, amount;
};
constexpr CarriedList kCarriedLists[] = {
    {Relief::kGift, "gift_aid", "charity", "amount"},
    {Relief::kInvestment, "enterprise_investments", "company", "amount"},
    {Relief::kInvestment, "seed_enterprise_investments", "company", "amount"},
    {Relief::kInvestment, "social_investments", "", "amount"},
    {Relief::kPension, "personal_pensions", "scheme", "paid"},
    {Relief::kPension, "personal_pensions_paid_in_full", "scheme", "paid"},
    {Relief::kPension, "retirement_annuities", "scheme", "paid"},
};

double carried_back(const CarriedList& kind, JsonValue& entry) {
  if (kind.relief == Relief::kGift)
    return text_in(entry, "counts_in") == "year_before" ? pounds_in(entry, "amount") : 0;
  return pounds_in(entry, kind.relief == Relief::kPension ? "used_in_year_before" : "carried_back");
}

// What the entries of a year say they have from the year after. An investment can't say so.
double brought_back(const CarriedList& kind, JsonValue& entry, int tax_year) {
  if (kind.relief == Relief::kPension) return pounds_in(entry, "brought_back");
  return kind.relief == Relief::kGift && day_in(entry, "date") > tax_year_end(tax_year) ? pounds_in(entry, "amount")
                                                                                        : 0;
}

bool has_details(const CarriedList& kind, int tax_year) {
  return kind.relief == Relief::kInvestment && !kind.name.empty() && tax_year >= kFirstYearOfInvestmentDetails;
}

JsonValue entry_for(const CarriedList& kind, JsonValue& source, double amount, int tax_year) {
  JsonValue entry = made_of(source, "", JsonValue::Kind::Object);
  const auto say = [&](std::string_view word, nlohmann::json value) {
    entry.members.push_back(made_of(source, word, JsonValue::Kind::Single, std::move(value)));
  };
  if (const JsonValue* name = source.member(kind.name)) entry.members.push_back(*name);
  say(kind.amount, ttround(amount, 2, kRoundNearest));
  if (kind.relief == Relief::kPension) say("brought_back", ttround(amount, 2, kRoundNearest));
  if (kind.relief == Relief::kGift)
    say("date", iso_date(std::max(day_in(source, "date"), tax_year_start(tax_year + 1))));
  if (!has_details(kind, tax_year)) return entry;
  if (const JsonValue* reference = source.member("reference")) entry.members.push_back(*reference);
  if (tax_year_of(day_in(source, "issued")) == tax_year + 1) entry.members.push_back(*source.member("issued"));
  return entry;
}

// The entries of one list in a year that others carry back to.
class ReceivingYear {
 public:
  ReceivingYear(const CarriedList& kind, JsonValue& year, int tax_year) : kind_(kind) {
    for (JsonValue& entry : entries_of(year, kind.list)) {
      entered_ += brought_back(kind, entry, tax_year);
      const bool is_of_year =
          is_positive(carried_back(kind, entry)) || tax_year_of(day_in(entry, "issued")) == tax_year;
      if (kind.relief == Relief::kInvestment && !is_of_year) investments_.push_back(&entry);
    }
  }

  // The entry that is taken to be the same investment, or null. Each answers for one.
  const JsonValue* take_same(JsonValue& source, double amount) {
    const auto same = std::ranges::find_if(investments_, [&](JsonValue* entry) {
      return text_in(*entry, kind_.name) == text_in(source, kind_.name) &&
             is_equal(pounds_in(*entry, kind_.amount), amount);
    });
    if (same == investments_.end()) return nullptr;
    const JsonValue* entry = *same;
    investments_.erase(same);
    return entry;
  }

  // The part of an amount that the year doesn't hold yet.
  double lacks(double amount) {
    const double held = std::min(entered_, amount);
    entered_ -= held;
    return amount - held;
  }

 private:
  const CarriedList& kind_;
  double entered_ = 0;
  std::vector<JsonValue*> investments_;
};

void carry_back(const CarriedList& kind, JsonValue& year, JsonValue* year_before, std::vector<std::string>& warnings) {
  const int earlier = std::atoi(year.name.c_str()) - 1;
  std::optional<ReceivingYear> receiving;
  if (year_before) receiving.emplace(kind, *year_before, earlier);
  std::vector<JsonValue> entries;
  for (JsonValue& source : entries_of(year, kind.list)) {
    const double amount = carried_back(kind, source);
    const bool lacks_needed_name = kind.relief != Relief::kPension && !kind.name.empty() && !source.member(kind.name);
    if (!is_positive(amount) || lacks_needed_name) continue;  // it is refused where it stands
    const std::string what = strprintf("%s: £%.2f brings its relief in %d", source.place.c_str(), amount, earlier);
    if (!receiving) {
      warnings.push_back(what +
                         strprintf(", which this file doesn't hold. Import %d after this file, and it is entered "
                                   "there by itself%s then it counts in none",
                                   earlier,
                                   kind.relief == Relief::kGift  // ITA 2007 s426(6)
                                       ? ", if HMRC doesn't have its return yet; else take out \"counts_in\". Until"
                                       : "; until"));
    } else if (const JsonValue* same = receiving->take_same(source, amount)) {
      if (same->member("issued")) continue;
      warnings.push_back(
          what + ". That year has an entry of the same amount, which is taken to be this one" +
          (has_details(kind, earlier) ? ". If that is another investment, enter there when it was \"issued\"" : ""));
    } else if (const double lacking = receiving->lacks(amount); is_positive(lacking)) {
      entries.push_back(entry_for(kind, source, lacking, earlier));
    }
  }
  for (JsonValue& entry : entries) add_entry(*year_before, kind.list, std::move(entry));
}

double all_carried_back(const CarriedList& kind, JsonValue& year) {
  double sum = 0;
  for (JsonValue& entry : entries_of(year, kind.list)) sum += carried_back(kind, entry);
  return sum;
}

// A year that is imported without its neighbour still has what that one gives it, and can't take back what it gave.
void meet_stored_years(JsonValue& years, const StoredYears& stored, std::vector<std::string>& warnings) {
  for (JsonValue& year : years.members) {
    const int tax_year = std::atoi(year.name.c_str());
    if (!years.member(std::to_string(tax_year + 1))) {
      JsonValue later = stored.carried_back(tax_year + 1);
      for (const CarriedList& kind : kCarriedLists) carry_back(kind, later, &year, warnings);
    }
    if (years.member(std::to_string(tax_year - 1)) || std::ranges::count(stored.held, tax_year - 1) == 0) continue;
    JsonValue replaced = stored.carried_back(tax_year);
    for (const CarriedList& kind : kCarriedLists) {
      const double before = all_carried_back(kind, replaced);
      if (!is_above(before, all_carried_back(kind, year))) continue;
      warnings.push_back(strprintf("%s, %s: £%.2f was carried back until now. Import %d again, or it keeps that relief",
                                   year.place.c_str(), std::string(kind.list).c_str(), before, tax_year - 1));
    }
  }
}

// The steps give relief only for what was paid, so what is brought back becomes a payment that says where it is from.
void relieve_payments_brought_back(const CarriedList& kind, JsonValue& year) {
  std::vector<JsonValue> entries;
  for (JsonValue& source : entries_of(year, kind.list)) {
    const double amount = brought_back(kind, source, 0);
    if (!is_positive(amount)) continue;
    entries.push_back(entry_for(kind, source, amount, 0));
    source.member("brought_back")->value = 0;
  }
  for (JsonValue& entry : entries) add_entry(year, kind.list, std::move(entry));
}

// Maintenance

// The steps read the first payment of a year. The others stay, with their dates.
void add_up_payments(JsonValue& arrangement) {
  std::vector<JsonValue*> payments;
  for (JsonValue& payment : entries_of(arrangement, "payments")) {
    const JsonValue* amount = payment.member("amount");
    if (amount && amount->value.is_number() && pounds_in(payment, "amount") >= 0) payments.push_back(&payment);
  }
  std::ranges::stable_sort(payments, {}, [](JsonValue* payment) { return day_in(*payment, "date"); });
  for (auto first = payments.begin(); first != payments.end();) {
    const int tax_year = tax_year_of(day_in(**first, "date"));
    const auto end = std::find_if(
        first, payments.end(), [&](JsonValue* payment) { return tax_year_of(day_in(*payment, "date")) != tax_year; });
    double sum = 0;
    for (auto payment = first; payment != end; ++payment) {
      sum += pounds_in(**payment, "amount");
      (*payment)->member("amount")->value = 0.0;
    }
    (*first)->member("amount")->value = sum;
    first = end;
  }
}

// Company cars and vans

void say_private_fuel(JsonValue& vehicle) {
  const JsonValue* until = vehicle.member("private_fuel_until");
  if (!until || vehicle.member("private_fuel")) return;
  vehicle.members.push_back(made_of(*until, "private_fuel", JsonValue::Kind::Single, true));
}

}  // namespace

std::vector<std::string> restate_entries(JsonValue& years, const StoredYears& stored) {
  std::vector<std::string> warnings;
  for (const CarriedList& kind : kCarriedLists) {
    if (kind.relief != Relief::kPension) continue;
    for (JsonValue& year : years.members) relieve_payments_brought_back(kind, year);
  }
  if (stored.carried_back) meet_stored_years(years, stored, warnings);
  for (const CarriedList& kind : kCarriedLists) {
    for (JsonValue& year : years.members) {
      carry_back(kind, year, years.member(std::to_string(std::atoi(year.name.c_str()) - 1)), warnings);
    }
  }
  for (JsonValue& year : years.members) {
    for (JsonValue& arrangement : entries_of(year, "maintenance")) add_up_payments(arrangement);
    for (const char* payer : {"employments", "minister"}) {
      for (JsonValue& job : entries_of(year, payer)) {
        for (const char* list : {"cars", "vans"}) std::ranges::for_each(entries_of(job, list), say_private_fuel);
      }
    }
  }
  return warnings;
}

}  // namespace quay
