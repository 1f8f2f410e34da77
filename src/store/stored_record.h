#pragma once

#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "platform/records/record.h"
#include "records/clients.h"

// Record classes of the data store. One line declares a member: its getter get_X, its setter set_X, its storage, its
// name in JSON and in client files, and, for a fact that stands in a record of the practice, its field there.
//
//   class ResidenceData : public StoredRecord {
//     RECORD_CLASS(ResidenceData);
//     static constexpr RecordHome kResidence = year_record(40000, quay::fac_layout_7600_412);
//     MEMBER_IN(kResidence, 7600, Flag, UkResident, true);
//     MEMBER(Money, Remit_nominatedIncome);
//   };
//
// docs/data-store.md says how to add a class.

namespace PersonalTax::Data {

using quay::DayNumber;
using quay::mm_buffer;
using quay::PMCO_INT_REF;

enum class MemberKind { Money, Flag, OppositeFlag, Number, Real, Day, Text, Lines, Reference };

// The kinds of members.
template <MemberKind kind, typename Type>
struct KindOf {
  static constexpr MemberKind kKind = kind;
  using Value = Type;
};
using Money = KindOf<MemberKind::Money, mm_buffer>;
using Flag = KindOf<MemberKind::Flag, bool>;
using OppositeFlag = KindOf<MemberKind::OppositeFlag, bool>;  // the practice's record asks the opposite question
using Number = KindOf<MemberKind::Number, std::int32_t>;
using Real = KindOf<MemberKind::Real, double>;
using Day = KindOf<MemberKind::Day, DayNumber>;
using Text = KindOf<MemberKind::Text, std::string>;
using Lines = KindOf<MemberKind::Lines, std::vector<std::string>>;
using Reference = KindOf<MemberKind::Reference, PMCO_INT_REF>;

// Where a practice record lies that holds members of a class.
struct RecordHome {
  enum class File { Year, Business };  // client data year files; KELP2010
  File file;
  int type;
  const quay::Layout& (*layout)();
};
constexpr RecordHome year_record(int type, const quay::Layout& (*layout)()) {
  return {RecordHome::File::Year, type, layout};
}
constexpr RecordHome business_record(int type, const quay::Layout& (*layout)()) {
  return {RecordHome::File::Business, type, layout};
}

class StoredRecord;

class Member {
 public:
  std::string_view name() const { return name_; }
  MemberKind kind() const { return kind_; }
  const RecordHome* home() const { return home_; }  // null: the data store keeps it itself
  std::int32_t field() const { return field_; }
  virtual void* of(StoredRecord& record) const = 0;  // the member's value, of its kind's type

 protected:
  Member(std::string_view name, MemberKind kind, const RecordHome* home, std::int32_t field)
      : name_(name), kind_(kind), home_(home), field_(field) {}
  ~Member() = default;

 private:
  std::string_view name_;
  MemberKind kind_;
  const RecordHome* home_;
  std::int32_t field_;
};

class RecordClass {
 public:
  RecordClass(std::string_view name, std::unique_ptr<StoredRecord> (*create)());

  std::string_view name() const { return name_; }
  const std::vector<const Member*>& members() const { return members_; }
  const Member* find(std::string_view name) const;  // null when there is none
  std::unique_ptr<StoredRecord> create() const { return create_(); }

  static const RecordClass* named(std::string_view name);  // null when there is none
  static const std::vector<const RecordClass*>& all();

 private:
  template <typename Record, typename Kind>
  friend class MemberOf;
  std::string_view name_;
  std::unique_ptr<StoredRecord> (*create_)();
  std::vector<const Member*> members_;
};

// A value: copies are whole. New records read as zeros and blanks, or as the defaults that their members declare.
class StoredRecord {
 public:
  virtual ~StoredRecord() = default;
  virtual const RecordClass& record_class() const = 0;

  // Tells the records of one client and year apart: an involvement, a payer or a running number. 0 where there is one
  // only. A record that hangs under another also has that one's number.
  std::int32_t record_number() const { return record_number_; }
  std::int32_t parent_number() const { return parent_number_; }
  void set_record_number(std::int32_t number, std::int32_t parent = 0) {
    record_number_ = number;
    parent_number_ = parent;
  }

 protected:
  StoredRecord() = default;
  StoredRecord(const StoredRecord&) = default;
  StoredRecord& operator=(const StoredRecord&) = default;

 private:
  std::int32_t record_number_ = 0;
  std::int32_t parent_number_ = 0;
};

// Names the class, the member and what is wrong.
class MemberError : public std::invalid_argument {
 public:
  using std::invalid_argument::invalid_argument;
};

// Sets a member from JSON: a number, true or false, a text, a list of texts, a Day as "2025-04-05". Throws
// MemberError for a value of another type; the record is then unchanged.
void set_member(StoredRecord& record, const Member& member, const nlohmann::json& value);
nlohmann::json member_value(const StoredRecord& record, const Member& member);

template <typename Record, typename Kind>
class MemberOf final : public Member {
 public:
  MemberOf(std::string_view name, typename Kind::Value Record::*place, const RecordHome* home, std::int32_t field)
      : Member(name, Kind::kKind, home, field), place_(place) {
    Record::stored_class().members_.push_back(this);
  }
  void* of(StoredRecord& record) const override { return &(static_cast<Record&>(record).*place_); }

 private:
  typename Kind::Value Record::*place_;
};

template <typename Record>
std::unique_ptr<StoredRecord> create_record() {
  // make_unique would make a unique_ptr of each class, at a second for every file that includes the store.
  return std::unique_ptr<StoredRecord>(new Record());
}

}  // namespace PersonalTax::Data

// First line of a record class.
#define RECORD_CLASS(name)                                                                                    \
 public:                                                                                                      \
  using ThisRecord = name;                                                                                    \
  static ::PersonalTax::Data::RecordClass& stored_class() {                                                   \
    static ::PersonalTax::Data::RecordClass the_class(#name, ::PersonalTax::Data::create_record<ThisRecord>); \
    return the_class;                                                                                         \
  }                                                                                                           \
  const ::PersonalTax::Data::RecordClass& record_class() const override {                                     \
    return stored_class();                                                                                    \
  }

// Members make themselves known in one translation unit only, which the build makes of all headers of the store: in
// every file that includes one, they would cost seconds.
#ifdef QUAY_REGISTERS_MEMBERS
#define REGISTER_MEMBER(kind, name, home, field)                                                                  \
  inline static const ::PersonalTax::Data::MemberOf<ThisRecord, kind> name##_member_{#name, &ThisRecord::name##_, \
                                                                                     home, field};
#else
#define REGISTER_MEMBER(kind, name, home, field)
#endif

#define DECLARE_MEMBER(kind, name, getter, setter, home, field, ...) \
 public:                                                             \
  const kind::Value& getter() const {                                \
    return name##_;                                                  \
  }                                                                  \
  void setter(kind::Value value) {                                   \
    name##_ = std::move(value);                                      \
  }                                                                  \
                                                                     \
 private:                                                            \
  kind::Value name##_{__VA_ARGS__};                                  \
  REGISTER_MEMBER(kind, name, home, field)                           \
                                                                     \
 public:

// MEMBER(kind, name[, default]): kept by the data store itself.
#define MEMBER(kind, name, ...) DECLARE_MEMBER(kind, name, get_##name, set_##name, nullptr, 0, __VA_ARGS__)
// MEMBER_IN(home, field, kind, name[, default]): field `field` of a record of the practice.
#define MEMBER_IN(home, field, kind, name, ...) \
  DECLARE_MEMBER(kind, name, get_##name, set_##name, &home, field, __VA_ARGS__)
// For accessors with names of their own.
#define NAMED_MEMBER(kind, name, getter, setter, ...) \
  DECLARE_MEMBER(kind, name, getter, setter, nullptr, 0, __VA_ARGS__)
// For the classes whose accessors are called GetX and SetX.
#define PLAIN_MEMBER(kind, name, ...) DECLARE_MEMBER(kind, name, Get##name, Set##name, nullptr, 0, __VA_ARGS__)
#define PLAIN_MEMBER_IN(home, field, kind, name, ...) \
  DECLARE_MEMBER(kind, name, Get##name, Set##name, &home, field, __VA_ARGS__)
