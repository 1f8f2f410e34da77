#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/json_value.h"
#include "records/layouts.h"
#include "store/data_access.h"
#include "store/involvements.h"

namespace PersonalTax::Data {

// Pay of one employment and year. The record number is the involvement's.
class EmpEarningData : public StoredRecord {
  RECORD_CLASS(EmpEarningData);
  static constexpr RecordHome kPay = year_record(1, quay::fac_layout_2_259);
  MEMBER_IN(kPay, 2, Money, Pay);
  MEMBER_IN(kPay, 30, Money, HmrcPay);
  MEMBER_IN(kPay, 32, Flag, UseHmrcPay);
  MEMBER_IN(kPay, 10, Money, Tips);
  MEMBER_IN(kPay, 19, Money, NonP60Earnings);
  MEMBER_IN(kPay, 22, Flag, TeachersScheme);  // part-time teachers, whose loans are repaid in another way
  MEMBER_IN(kPay, 44, Money, PensionContributionPaymentFromHmrc);
  MEMBER_IN(kPay, 45, Money, PayrollBenefitAffectingStudentLoanRepayments);

  const mm_buffer& get_P60Earnings() const { return get_UseHmrcPay() ? get_HmrcPay() : get_Pay(); }
};
using EmpEarningsDA = RecordDA<EmpEarningData>;  // (client, tax year, involvement number)

// Of the lump sums of one employment and year, what the practice's record has no place for.
class EmpCompensationData : public StoredRecord {
  RECORD_CLASS(EmpCompensationData);
  MEMBER(Money, OverseasPension);  // the employer's exempt contributions to a scheme abroad
};
using EmpCompensationDA = RecordDA<EmpCompensationData>;  // (client, tax year, involvement number)

// By (client, 0, involvement number): an employer's name that is too long for the practice's record of the business,
// which has its beginning.
class EmployerNameData : public StoredRecord {
  RECORD_CLASS(EmployerNameData);
  MEMBER(Text, Name);
};
using EmployerNameDA = RecordDA<EmployerNameData>;

inline std::string whole_name_of_employer(const PMCO_INT_REF& client, const InvolvementData& employment) {
  EmployerNameDA access(client, 0, employment.number);
  return access.Read() ? access.get_Data().get_Name() : employment.business.name;
}

// How a client file names an employment in one of its tax years.
struct NamedEmployment {
  std::string employer;
  quay::DayNumber started = quay::kNoDate, ended = quay::kNoDate;
};

// A client's employments and what the years' files say of them, read once for all that are looked for.
class KnownEmployments {
 public:
  explicit KnownEmployments(const PMCO_INT_REF& client);
  void put(const InvolvementData& employment);  // that was added or changed since

  // One spell with an employer is one involvement over all years; two jobs there in one year are two. An entry that
  // begins after a spell has ended, or ends before it began, is of another. None when all that it could be are `taken`
  // by other entries of the year.
  std::optional<InvolvementData> find(int tax_year, const NamedEmployment& named,
                                      const std::set<std::int32_t>& taken) const;

  // The entry of the year's client file. Null when that doesn't name the employment, or isn't known.
  const quay::JsonValue* told(const InvolvementData& employment, int tax_year);

 private:
  struct Known {
    std::string employer;
    InvolvementData employment;
  };
  struct Namesakes {
    std::map<std::int32_t, Known> known;
    std::map<int, std::map<std::int32_t, quay::JsonValue>> told;  // by year
  };
  std::map<std::int32_t, quay::JsonValue> read_told(const std::string& name, int tax_year);

  PMCO_INT_REF client_;
  // Both by the beginning of the employer's name, which all that can be taken for each other share.
  std::map<std::string, Namesakes> namesakes_;
  std::map<int, std::map<std::string, std::vector<quay::JsonValue>>> entries_;  // of each year's file
};

// The same for a single one.
std::optional<quay::JsonValue> told_of_employment(const InvolvementData& employment, int tax_year);

// "Marsh Ltd" may be "Marsh Limited" on a dividend voucher, or in another year.
std::string name_of_company(const quay::JsonValue& entry, std::string_view word);

}  // namespace PersonalTax::Data
