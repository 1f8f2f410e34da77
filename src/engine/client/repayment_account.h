#pragma once

#include <optional>
#include <string>

#include "platform/records/record.h"

namespace quay {

inline constexpr double kSmallestRepayment = 10;  // HMRC sets less off against later tax

struct RepaymentAccount {
  std::string bank;  // or building society
  std::string sort_code, number, holder;
  std::string roll_number;  // of a building society's account that has one
};
// The account that the current client's claim, a record of repayment_claim, names. Nothing when the practice lacks it.
std::optional<RepaymentAccount> read_repayment_account(const Record& claim);

// Without an account or a payee the return claims no repayment.
bool says_where_repayment_goes(const Record& claim);
// A member of repayment_claim: who isn't named is the client.
int payee_of_repayment(const Record& claim);

}  // namespace quay
