#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/money/money.h"
#include "records/payments_on_account.h"

namespace quay {

// None are due for a smaller balance.
inline constexpr double kLeastForPaymentsOnAccount = 500;

// Whether the practice holds the year before, but the tax account knows neither its outcome nor such payments.
bool payments_on_account_are_unknown(std::int32_t client_id, int tax_year);

// A client's claim to pay less on account of a tax year than was computed.
struct PaymentsClaim {
  PaymentsOnAccount reduced;
  std::string reason;
};
std::optional<PaymentsClaim> find_payments_claim(std::int32_t client_id, int tax_year);

// A claim to pay less than the computed payment on account of the next year.
struct ReducedPayment {
  bool is_claimed = false;
  mm_buffer payment;
};
// Also tells the tax figures and the printed return of it, with the client's reason.
ReducedPayment ApplyPaymentsOnAccountClaim(const mm_buffer& computed_payment);

// Each payment on account of the next year by the last run's worksheets, before any claim. None without such a run.
std::optional<mm_buffer> payment_on_account_of_worksheets();

// The two payments, each of which is this much. The second is a penny more when their sum is odd.
PaymentsOnAccount in_pence(double each);

// Whether the next year's client file says nothing of what HMRC asked for, so that a print of the current client's year
// does, which asks for these. But not when it tells of more that was paid: that may still be with HMRC.
bool next_file_takes_payments_of_print(const PaymentsOnAccount& asked);

// What the current client's year, computed last, leaves to be paid on account of the next.
struct NextPayments {
  PaymentsOnAccount without_claim;
  PaymentsOnAccount due;       // until 2007 as the next year's file enters them, if it does
  PaymentsOnAccount computed;  // always by the year itself
};
NextPayments next_payments();

// Warns a client with such payments whose trade or other source has ceased, and who makes no claim to pay less, that
// one may be due.
void warn_of_ceased_trade();

}  // namespace quay
