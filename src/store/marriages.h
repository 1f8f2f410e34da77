#pragma once

#include <vector>

#include "records/layouts.h"
#include "store/data_access.h"

namespace PersonalTax::Data {

// A marriage or civil partnership. It belongs to both partners and is kept once.
class MarriagesData : public StoredRecord {
  RECORD_CLASS(MarriagesData);
  static constexpr std::int32_t kMarried = 2;  // counts even without a date or a second partner
  MEMBER(Reference, PartnerA);
  MEMBER(Reference, PartnerB);  // id 0 when not known
  MEMBER(Number, Status, kMarried);
  MEMBER(Day, DateMarried);
  MEMBER(Day, DateSeparated);
  MEMBER(Day, DateDivorced);
  MEMBER(Day, DateWidowed);
  PMCO_INT_REF partner_of(const PMCO_INT_REF& person) const {
    return get_PartnerA() == person ? get_PartnerB() : get_PartnerA();
  }
};

class MarriagesDA {
 public:
  // The person's marriages, whichever partner he or she is, in the order in which they were stored. False: none.
  bool Read(const PMCO_INT_REF& person, std::vector<MarriagesData>& marriages);
  // Adds it; one that was read replaces itself.
  void Write(const MarriagesData& marriage);
  void Delete(const MarriagesData& marriage);
};

// How a couple shares its allowances in a tax year, as one partner's record says it.
class MCATransferData : public StoredRecord {
  RECORD_CLASS(MCATransferData);
  static constexpr RecordHome kTransfer = business_record(600, quay::fac_layout_2350_36);
  enum Direction { kToClient = 1, kFromClient = 2 };
  enum Share { kAll = 1, kHalf = 2 };  // any other number: nothing
  MEMBER_IN(kTransfer, 2350, Money, SurplusMCA);
  MEMBER_IN(kTransfer, 2354, Money, SurplusBPA);  // blind person's allowance
  MEMBER_IN(kTransfer, 2351, Number, Direction);
  MEMBER_IN(kTransfer, 2352, Number, Allocation);  // of the married couple's allowance to the receiving partner
  MEMBER_IN(kTransfer, 2355, Flag, ClientReceives);
  MEMBER_IN(kTransfer, 2357, Flag, MarriageAllowanceByDirection);
  MEMBER_IN(kTransfer, 2358, Flag, UseHmrcStatus);
  MEMBER_IN(kTransfer, 2359, Number, MarriageAllowanceStatus);
  MEMBER_IN(kTransfer, 2360, Number, HmrcMarriageAllowanceStatus);
  MEMBER(Text, SaidInOwnFile);  // as JSON; the rest comes from the files of both partners
};

// The client's record for this marriage and tax year. Without one it reads as new.
class MCATransferDA {
 public:
  MCATransferDA(const PMCO_INT_REF& client, std::int32_t tax_year, const MarriagesData& marriage)
      : key_{client, tax_year, marriage.get_PartnerB().id, marriage.get_PartnerA().id} {}
  bool Read() { return read_record(data_, key_); }
  const MCATransferData& get_Data() const { return data_; }
  void Write(const MCATransferData& data) { write_record(data, key_); }
  void Delete() { delete_record(MCATransferData::stored_class(), key_); }

 private:
  StoreKey key_;
  MCATransferData data_;
};

}  // namespace PersonalTax::Data
