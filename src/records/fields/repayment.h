#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What is to become of a repayment of tax. One a year.
namespace quay::repayment_claim {

inline constexpr YearRecordType kRecord{40007};
inline constexpr auto& layout = fac_layout_8213_440;

inline constexpr AnswerField kDonation{8215};  // to charity: '2' a part, '3' all of it
inline constexpr MoneyField kAmountToDonate{8216};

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
