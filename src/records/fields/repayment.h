#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What is to become of a repayment of tax. One a year.
namespace quay::repayment_claim {

inline constexpr YearRecordType kRecord{40007};
inline constexpr auto& layout = fac_layout_8213_440;

inline constexpr AnswerField kDonation{8215};  // to charity
inline constexpr char kDonatesPart = '2', kDonatesAll = '3';
inline constexpr MoneyField kAmountToDonate{8216};
inline constexpr TextField kCharityCode{8217};
inline constexpr AnswerField kDonationIsGiftAid{8218};
inline constexpr AnswerField kDonationIsAnonymous{8219};

inline constexpr NumberField kPayee{8200};
inline constexpr int kToClient = 1, kToAgent = 2;  // any other is a nominee
inline constexpr TextField kNominee{8201};
inline constexpr TextField kNomineeAddressLines[] = {TextField{8202}, TextField{8203}, TextField{8204}, TextField{8205},
                                                     TextField{8206}};
inline constexpr TextField kNomineePostcode{8207};

inline constexpr NumberField kAccountKind{8209};
inline constexpr int kAtBank = 1, kAtBuildingSociety = 2;  // 0: no account
inline constexpr NumberField kInstitution{8210};           // the number of its record
inline constexpr TextField kAccountHolder{8211};
inline constexpr TextField kAccountNumber{8212};

}  // namespace quay::repayment_claim

// A claim to reduce the payments on account of a year, in the progress file: key {kRecord, client, tax year}.
namespace quay::payments_claim {

inline constexpr auto& layout = fac_layout_2001_376;

inline constexpr int kRecord = 4;

inline constexpr NumberField kReason{2001};
inline constexpr RealField kFirstPayment{2006};
inline constexpr RealField kSecondPayment{2007};
inline constexpr TextField kOwnReason{2004};
inline constexpr TextField kFurtherLinesOfReason[] = {TextField{2005}, TextField{2008}, TextField{2009},
                                                      TextField{2010}};

}  // namespace quay::payments_claim
