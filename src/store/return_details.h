#pragma once

#include "store/data_access.h"

// What only the return asks for: none of it changes the tax.
namespace PersonalTax::Data {

class ReturnDetailsData : public StoredRecord {
  RECORD_CLASS(ReturnDetailsData);
  MEMBER(Money, NextYearsLoss);  // for which tax is reclaimed now, as a relief of this year
};
using ReturnDetailsDA = RecordDA<ReturnDetailsData>;

// Of a director of a close company, from 2026. The record number is the involvement's.
class CloseCompanyData : public StoredRecord {
  RECORD_CLASS(CloseCompanyData);
  MEMBER(Text, RegistrationNumber);
  MEMBER(Money, Dividends);
  MEMBER(Number, PercentOfShares);
};
using CloseCompanyDA = RecordDA<CloseCompanyData>;

}  // namespace PersonalTax::Data
