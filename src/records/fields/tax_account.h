#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What fell due or was paid. Key {account's kind, client, due date, number, type, tax year}, also held as fields.
namespace quay::account_transaction {

inline constexpr auto& layout = fac_layout_1_124;
inline constexpr int kByAccount = 0, kByNumber = 1;
inline constexpr int kByYear = 2;  // {kind, client, tax year, type, due date, number}

inline constexpr NumberField kNumber{3};
inline constexpr NumberField kType{4};
inline constexpr RealField kAmount{102};
inline constexpr RealField kGainsTax{104};  // within a balancing payment
inline constexpr RealField kAllocated{105};
inline constexpr NumberField kIsComputed{107};  // 1: posted from a return or a computation

}  // namespace quay::account_transaction

// The balance of an account. In the progress file.
namespace quay::account_summary {

inline constexpr auto& layout = fac_layout_1001_14;

inline constexpr RealField kBalance{1001};
inline constexpr NumberField kPostingsInProgress{1002};

}  // namespace quay::account_summary
