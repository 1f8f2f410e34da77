#pragma once

#include <cstdint>

#include "platform/money/money.h"

namespace quay {

// The two payments on account of a client's tax year, from the tax account. What can't be read is reported, and is 0.
struct PaymentsOnAccount {
  mm_buffer first, second;
};
PaymentsOnAccount GetPaymentsOnAccountMade(std::int32_t client_id, int tax_year);
PaymentsOnAccount GetPaymentsOnAccountOutstanding(std::int32_t client_id, int tax_year);
PaymentsOnAccount GetPaymentsOnAccountCharged(std::int32_t client_id, int tax_year);  // before any adjustment
// Whether they were entered as HMRC asked for them, and not only posted from the computation of the year before.
bool payments_on_account_were_entered(std::int32_t client_id, int tax_year);

// Whether the account has a transaction of this type (account_type) for the year, other than one corrected to 0.
bool is_in_tax_account(std::int32_t client_id, int tax_year, int type);

}  // namespace quay
