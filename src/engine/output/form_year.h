#pragma once

#include <optional>
#include <span>

namespace quay {

// The printed forms were redesigned most years up to 2007. Which boxes exist and what they mean follows the design in
// use, the form year, and not the tax year.
int GetFacsformYear();  // reports one outside 1900 to 2100, and answers it all the same
void SetFacsformYear(int year);

enum FormSection {
  kMainReturn = 1,
  kEmploymentPages,
  kShareSchemePages,
  kSelfEmploymentPages,
  kPartnershipFullPages,
  kPartnershipShortPages,
  kPropertyPages,
  kForeignPages,
  kTrustPages,
  kCapitalGainsPages,
  kNonResidencePages,
  kMinisterPages,
  kLloydsPages,
  kPensionPages,
  kWorkingSheetSA151,
  kWorkingSheetSA154
};

struct FormRow {
  int form_id;
  int section;
  int form_year;
};
std::span<const FormRow> FORM_TABLE();

int FindFormRow(int section, int form_year);  // its place in the table, or -1
int LatestFormYear(int section);              // 0 for a section without forms

// Sets the form year for a section and tax year: its own design, else that of the year before; from 2008 the tax year
// itself. Answers the row, 0 from 2008, or -1 when there is no form; then the form year stays, and the user is told
// unless `silent`.
int SelectFormYear(int section, int tax_year, bool silent);

}  // namespace quay
