#pragma once

#include "platform/records/key.h"
#include "store/data_access.h"
#include "store/employment.h"
#include "store/involvements.h"
#include "store/told_year.h"

// What only the return asks for: none of it changes the tax.
namespace PersonalTax::Data {

class ReturnDetailsData : public StoredRecord {
  RECORD_CLASS(ReturnDetailsData);
  MEMBER(Money, NextYearsLoss);  // for which tax is reclaimed now, as a relief of this year
  MEMBER(Flag, AmendsReturn);    // HMRC has one already
};
using ReturnDetailsDA = RecordDA<ReturnDetailsData>;

// Of the account that takes a repayment, what the practice's record of a bank has no place for.
class RepaymentAccountData : public StoredRecord {
  RECORD_CLASS(RepaymentAccountData);
  MEMBER(Text, RollNumber);  // with a building society
};
using RepaymentAccountDA = RecordDA<RepaymentAccountData>;

// The record number is the involvement's.
class EmploymentReturnData : public StoredRecord {
  RECORD_CLASS(EmploymentReturnData);
  MEMBER(Flag, OffPayroll);  // the rules for workers' own companies apply to the pay
};
using EmploymentReturnDA = RecordDA<EmploymentReturnData>;

// By (client, tax year, subscription).
class EnterpriseSharesData : public StoredRecord {
  RECORD_CLASS(EnterpriseSharesData);
  MEMBER(Day, Issued);
};
class SeedEnterpriseSharesData : public StoredRecord {
  RECORD_CLASS(SeedEnterpriseSharesData);
  MEMBER(Day, Issued);
};

template <typename Shares>
DayNumber day_of_issue(const PMCO_INT_REF& client, int tax_year, const quay::Key& subscription) {
  constexpr int kNumberPart = 3;
  RecordDA<Shares> shares(client, tax_year, subscription[kNumberPart]);
  shares.Read();
  return shares.get_Data().get_Issued();
}

// Of a director of a close company. The record number is the involvement's.
inline constexpr int kFirstYearOfCloseCompanyDetails = 2026;
class CloseCompanyData : public StoredRecord {
  RECORD_CLASS(CloseCompanyData);
  MEMBER(Text, RegistrationNumber);
  MEMBER(Money, Dividends, mm_buffer(0, 0, mm_buffer::kComputed));  // until they are entered, be they 0
  MEMBER(Number, PercentOfShares, -1);                              // likewise

  bool has_dividends() const { return !(get_Dividends().flags & mm_buffer::kComputed); }
  bool has_shares() const { return get_PercentOfShares() >= 0; }
  bool is_complete() const { return !get_RegistrationNumber().empty() && has_dividends() && has_shares(); }
};
using CloseCompanyDA = RecordDA<CloseCompanyData>;

// A director has to tell of it even without any pay.
inline bool asks_for_close_company(const InvolvementData& employment, int tax_year) {
  return employment.business.is_close_company && employment.is_directorship() &&
         tax_year >= kFirstYearOfCloseCompanyDetails;
}
// Unless the year's file is known, and doesn't name it.
inline bool is_declared_without_income(const InvolvementData& employment, int tax_year) {
  return asks_for_close_company(employment, tax_year) &&
         (!told_year(employment.involved, tax_year) || told_of_employment(employment, tax_year));
}

}  // namespace PersonalTax::Data
