#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// The client's references. Key {kind, client}.
namespace quay::client_tax_details {

inline constexpr TextField kTaxReference{101};
inline constexpr TextField kSecondReference{102};
inline constexpr TextField kTaxOffice{103};
inline constexpr TextField kTaxOfficeSuffix{104};
inline constexpr TextField kNiNumber{105};

}  // namespace quay::client_tax_details

// The moment of a change to the client's data, as the halves of 64 bits.
namespace quay::client_change {

inline constexpr BusinessRecordType kRecord{700};
inline constexpr auto& layout = fac_layout_3200_277;

inline constexpr NumberField kTimeLow{3200};
inline constexpr NumberField kTimeHigh{3201};

}  // namespace quay::client_change

// A year before 1998 holds Self Assessment data only when it has this record.
namespace quay::self_assessment_mark {

inline constexpr YearRecordType kRecord{40009};

}  // namespace quay::self_assessment_mark

// How far the work on a client's year has come. In the progress file: key {kKind, client, tax year}.
namespace quay::year_progress {

inline constexpr int kKind = 2;
inline constexpr auto& layout = fac_layout_301_517;

inline constexpr DateField kReturnIssued{301};
inline constexpr DateField kReturnPrinted{304};
inline constexpr NumberField kReturnIsFinal{305};
inline constexpr DateField kComputationPrinted{306};
inline constexpr NumberField kComputationIsFinal{307};
inline constexpr DateField kReturnSent{310};
inline constexpr DateField kElectronicReturnMade{312};
inline constexpr NumberField kElectronicReturnIsFinal{313};
inline constexpr DateField kTotemDate{316};
inline constexpr DateField kInternetReturnWritten{323};
inline constexpr TextField kInternetReturnFile{327};

}  // namespace quay::year_progress
