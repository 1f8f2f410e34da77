#pragma once

#include <optional>

#include "platform/money/money.h"
#include "worksheets/results.h"

namespace quay {

// A non-resident's tax is at most what was deducted from excluded income, and the tax on the rest without personal
// reliefs: FA 1995 s128.
struct LimitOnLiability {
  mm_buffer deducted_from_excluded_income;
  mm_buffer tax_on_the_rest;  // before the foreign tax credit and the loan interest of the main return
};

// The end of a tax computation up to tax year 2000: from the income tax to what the client must pay.
struct PaymentsDueInput {
  mm_buffer income_tax;
  mm_buffer reliefs;                       // but for the next two and the loan interest of the main return
  mm_buffer tax_credits;                   // of dividends, and notional tax
  mm_buffer credit_on_excluded_dividends;  // a part of them, and the only one that may exceed the tax
  mm_buffer foreign_tax_credit;
  mm_buffer paid_after_tax;  // payments that were made after basic rate tax
  mm_buffer tax_on_them_covered;
  mm_buffer class_4;
  mm_buffer tax_deducted;
  mm_buffer further_liability;  // that counts for payments on account
  mm_buffer gains_tax;
  std::optional<LimitOnLiability> limit;  // only before 2000: later the limit has a pass of its own
};

// For the current client and tax year, with any claim to reduce the payments on account.
TaxDuePaymentsRecord ComputePaymentsDue(const PaymentsDueInput& input);

}  // namespace quay
