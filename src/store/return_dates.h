#pragma once

#include "store/data_access.h"

namespace PersonalTax::Data {

// How far the client's return of a year has come.
class ReturnDatesData : public StoredRecord {
  RECORD_CLASS(ReturnDatesData);
  PLAIN_MEMBER(Flag, DataEntryComplete);
  PLAIN_MEMBER(Day, FinalReturn);     // when it was printed
  PLAIN_MEMBER(Day, FinalReturnELS);  // when it was made for filing
  bool is_final() const { return GetFinalReturn() != quay::kNoDate || GetFinalReturnELS() != quay::kNoDate; }
};

class ReturnDatesDA : public RecordDA<ReturnDatesData> {
 public:
  using RecordDA::RecordDA;
  const ReturnDatesData& GetReturnDates() const { return GetData(); }
};

// What the last final or interim print of a year entered in the client's tax account. Without a print there is none.
class PostedYearData : public StoredRecord {
  RECORD_CLASS(PostedYearData);
  MEMBER(Flag, ChangedSince);  // the year's data
  MEMBER(Money, FirstOnAccount);
  MEMBER(Money, SecondOnAccount);  // both of the next year
  MEMBER(Money, Owed);             // for the year itself
  // What came off it as paid on account. -1: an older print kept neither this nor what was owed.
  MEMBER(Money, FirstCameOff, -1);
  MEMBER(Money, SecondCameOff);
};
using PostedYearDA = RecordDA<PostedYearData>;

}  // namespace PersonalTax::Data
