#pragma once

#include "platform/money/money.h"
#include "worksheets/worksheet.h"

namespace quay {

// What one source of income comes to, by the kinds that decide its tax: read from what the run's earlier steps left.
struct SourceTotals {
  mm_buffer non_savings;
  mm_buffer lump_sums;
  mm_buffer savings;
  mm_buffer dividends;
  mm_buffer basic_rate_paid;
  mm_buffer lower_rate_paid;
  mm_buffer taxed_policy_gains;

  mm_buffer tax_deducted;
  mm_buffer losses;  // set against other income

  mm_buffer all() const;  // of the seven kinds
};

struct EmploymentTotals : SourceTotals {
  struct Pay {
    mm_buffer income, expenses;
  };
  Pay first, others;
};
EmploymentTotals ReadEmploymentSource(const Worksheet& sheet);
void AddMinistersSource(const Worksheet& sheet, SourceTotals& employments);
SourceTotals ReadShareSchemesSource();
SourceTotals ReadSelfEmploymentSource();
SourceTotals ReadLloydsSource(const Worksheet& sheet);
SourceTotals ReadPropertySource(const Worksheet& sheet);
SourceTotals ReadForeignSource(const Worksheet& sheet);
SourceTotals ReadTrustsSource();
SourceTotals ReadSavingsSource(const Worksheet& sheet);
SourceTotals ReadPensionsSource(const Worksheet& sheet);
mm_buffer state_benefits(const Worksheet& sheet);  // a part of the pensions
SourceTotals ReadOtherIncomeSource(const Worksheet& sheet);
SourceTotals ReadReliefsSource(const Worksheet& sheet);

struct PartnershipTotals : SourceTotals {
  mm_buffer dividend_tax_paid;
  mm_buffer notional_dividend_tax;
  mm_buffer other_tax;
};
PartnershipTotals ReadPartnershipSource();

}  // namespace quay
