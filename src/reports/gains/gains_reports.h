#pragma once

namespace quay {

// Of the current client and year, which have just been computed. True when the report was written; a year with nothing
// to show says so.

// Each disposal, the losses, the exempt amount, the tax band by band, and the losses that go into the next year.
bool PrintCapitalGainsComputation();
bool has_disposals();
void AddCapitalGainsComputation();  // to the open report, of a year with gains or losses

// Each gain that was taxed abroad, with that tax and the credit that is claimed for it.
bool PrintForeignTaxCreditReliefForCapitalGains();

}  // namespace quay
