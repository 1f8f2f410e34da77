#include "store/stored_record.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

namespace PersonalTax::Data {
namespace {

using nlohmann::json;

std::vector<const RecordClass*>& classes() {
  static std::vector<const RecordClass*> known;
  return known;
}

template <typename Kind>
typename Kind::Value& value_of(StoredRecord& record, const Member& member) {
  return *static_cast<typename Kind::Value*>(member.of(record));
}

// A plain amount is a number; one with a marker or flags is [amount, marker, flags].
mm_buffer money_from(const json& value) {
  if (!value.is_array()) return value.get<double>();
  return {value.at(0).get<double>(), static_cast<char>(value.at(1).get<int>()), value.at(2).get<std::uint8_t>()};
}

json money_value(const mm_buffer& money) {
  if (!money.marker && !money.flags) return money.amount;
  return json::array({money.amount, static_cast<int>(money.marker), money.flags});
}

bool is_money(const json& value) {
  return value.is_number() || (value.is_array() && value.size() == 3 && value[0].is_number() &&
                               value[1].is_number_integer() && value[2].is_number_integer());
}

bool is_number(const json& value) {
  return value.is_number_integer() && value.get<double>() >= std::numeric_limits<std::int32_t>::min() &&
         value.get<double>() <= std::numeric_limits<std::int32_t>::max();
}

bool is_lines(const json& value) {
  return value.is_array() && std::all_of(value.begin(), value.end(), [](const json& line) { return line.is_string(); });
}

[[noreturn]] void refuse(const StoredRecord& record, std::string_view member, const char* problem) {
  throw MemberError(std::string(record.record_class().name()) + ": " + std::string(member) + " " + problem);
}

}  // namespace

RecordClass::RecordClass(std::string_view name, std::unique_ptr<StoredRecord> (*create)())
    : name_(name), create_(create) {
  classes().push_back(this);
}

const Member* RecordClass::find(std::string_view name) const {
  const auto found =
      std::find_if(members_.begin(), members_.end(), [name](const Member* member) { return member->name() == name; });
  return found == members_.end() ? nullptr : *found;
}

const RecordClass* RecordClass::named(std::string_view name) {
  const auto found = std::find_if(classes().begin(), classes().end(),
                                  [name](const RecordClass* known) { return known->name() == name; });
  return found == classes().end() ? nullptr : *found;
}

const std::vector<const RecordClass*>& RecordClass::all() {
  return classes();
}

void set_member(StoredRecord& record, const Member& member, const json& value) {
  const auto require = [&](bool fits, const char* problem) {
    if (!fits) refuse(record, member.name(), problem);
  };
  switch (member.kind()) {
    case MemberKind::Money:
      require(is_money(value), "must be an amount");
      value_of<Money>(record, member) = money_from(value);
      return;
    case MemberKind::Flag:
    case MemberKind::OppositeFlag:
      require(value.is_boolean(), "must be true or false");
      value_of<Flag>(record, member) = value.get<bool>();
      return;
    case MemberKind::Number:
      require(is_number(value), "must be a whole number");
      value_of<Number>(record, member) = value.get<std::int32_t>();
      return;
    case MemberKind::Real:
      require(value.is_number(), "must be a number");
      value_of<Real>(record, member) = value.get<double>();
      return;
    case MemberKind::Day: {
      const auto day = value.is_string() ? quay::read_iso_date(value.get_ref<const std::string&>()) : std::nullopt;
      require(day.has_value(), "must be a date such as \"2025-04-05\"");
      value_of<Day>(record, member) = *day;
      return;
    }
    case MemberKind::Text:
      require(value.is_string(), "must be a text");
      value_of<Text>(record, member) = value.get<std::string>();
      return;
    case MemberKind::Lines:
      require(is_lines(value), "must be a list of texts");
      value_of<Lines>(record, member) = value.get<std::vector<std::string>>();
      return;
    case MemberKind::Reference:
      require(value.is_array() && value.size() == 2 && is_number(value[0]) && is_number(value[1]),
              "must be a kind and a number");
      value_of<Reference>(record, member) = {value[0].get<std::uint8_t>(), value[1].get<std::int32_t>()};
      return;
  }
}

json member_value(const StoredRecord& record, const Member& member) {
  auto& source = const_cast<StoredRecord&>(record);  // read only
  switch (member.kind()) {
    case MemberKind::Money:
      return money_value(value_of<Money>(source, member));
    case MemberKind::Flag:
    case MemberKind::OppositeFlag:
      return value_of<Flag>(source, member);
    case MemberKind::Number:
      return value_of<Number>(source, member);
    case MemberKind::Real:
      return value_of<Real>(source, member);
    case MemberKind::Day:
      return quay::iso_date(value_of<Day>(source, member));
    case MemberKind::Text:
      return value_of<Text>(source, member);
    case MemberKind::Lines:
      return value_of<Lines>(source, member);
    case MemberKind::Reference: {
      const PMCO_INT_REF& reference = value_of<Reference>(source, member);
      return json::array({reference.kind, reference.id});
    }
  }
  return {};
}

}  // namespace PersonalTax::Data
