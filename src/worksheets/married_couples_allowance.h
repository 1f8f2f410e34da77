#pragma once

#include <optional>

#include "engine/client/spouse.h"
#include "platform/money/money.h"
#include "rules/rates.h"

namespace quay {

// The married couple's allowance of the current client's tax year, and what partners transfer to each other.

enum AllowanceBand { kNoAllowance, kOrdinaryAllowance, kAllowanceAt65, kAllowanceAt75 };

// The marriage that counts for the allowance, and the allowance that the couple has for it.
struct McaMarriage {
  AllowanceBand band = kNoAllowance;
  SPOUSE_DATA marriage;
  mm_buffer full_year;  // the allowance of a couple who were married all year
  mm_buffer allowance;
  mm_buffer age_part;  // what is restricted for high income
  int months_lost = 0;

  mm_buffer ordinary_part() const { return allowance - age_part; }
};
McaMarriage GetMcaMarriageDetails(const RatesData& rates);

// The allowance is the spouse's, and the client has only what is allocated.
bool is_receiving_partner(const McaMarriage& couple, const std::optional<PersonalTax::Data::MCATransferData>& transfer);

// The record says that the client gains or gives by a transfer. With `warn`, a transfer that can't be is warned about.
bool ClaimsMarriedCouplesAllowance(const PersonalTax::Data::MCATransferData& transfer, bool warn);

struct CouplesAllowances {
  mm_buffer allowance;  // the client's part
  mm_buffer largest_reduction;
  mm_buffer transferred;  // surplus allowances: below zero what the client gives away
  mm_buffer blind_transferred;
};
CouplesAllowances ComputeMarriedCouplesAllowance(const RatesData& rates);

}  // namespace quay
