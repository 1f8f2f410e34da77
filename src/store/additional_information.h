#pragma once

#include "store/data_access.h"

namespace PersonalTax::Data {

// What the client has to say on the main return beyond its boxes.
class AdditionalInformationData : public StoredRecord {
  RECORD_CLASS(AdditionalInformationData);
  MEMBER(Flag, ProvFig);      // some figures are provisional
  MEMBER(Flag, TickBox22_5);  // relief is claimed now for the next year's losses
  MEMBER(Flag, TickBox23_5);  // receipts after a business ceased, or the like, are to be taxed in an earlier year
  // Business premises renovation allowances and their balancing charges, of all the further pages together.
  MEMBER(Money, RenovationAllowances);
  MEMBER(Money, RenovationCharges);
  MEMBER(Lines, LinesList);
};
using AdditionalInformationDA = RecordDA<AdditionalInformationData>;

// The same for one employment.
class EmpAdditionalInfoData : public StoredRecord {
  RECORD_CLASS(EmpAdditionalInfoData);
  MEMBER(Lines, LinesList);
};
using EmpAdditionalInfoDA = RecordDA<EmpAdditionalInfoData>;  // (client, tax year, involvement number)

// For the share schemes pages.
class SharesAdditionalInfoData : public StoredRecord {
  RECORD_CLASS(SharesAdditionalInfoData);
  MEMBER(Lines, LinesList);
};
using SharesAdditionalInfoDA = RecordDA<SharesAdditionalInfoData>;

// For the pages of a sole trade or a partnership. The flags are a sole trade's, until 2007.
class TradesAdditionalInfoData : public StoredRecord {
  RECORD_CLASS(TradesAdditionalInfoData);
  MEMBER(Lines, LinesList);
  MEMBER(Flag, AccountsOnLastReturn);
  MEMBER(Flag, SpecialArrangements);
  MEMBER(Flag, Provisional);
};
using TradesAdditionalInfoDA = RecordDA<TradesAdditionalInfoData>;  // (client, tax year, involvement number)

}  // namespace PersonalTax::Data
