#pragma once

#include "reports/tax_computation/amounts_due.h"

namespace quay {

// Of payments on account that the page takes off without knowing that they were paid, or doesn't take off although they
// may have been, and of those that it asks for after a death. For the current client and year.
void warn_of_payments_on_account(const AmountsDue& due);

// For the return: a refund that it doesn't claim, since nothing says where it goes.
void warn_of_unclaimed_refund(const AmountsDue& due);

}  // namespace quay
