#pragma once

namespace quay {

// How the relief for foreign tax on income came about, source by source. True when the report was written.
bool WriteForeignTaxCreditReliefReport();

bool claims_foreign_tax_credit();
void AddForeignTaxCreditRelief();  // into a report that is open, on its narrow page

}  // namespace quay
