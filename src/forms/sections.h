#pragma once

#include <string_view>

#include "forms/core/rows.h"

namespace quay::forms {

extern const ReturnSection kMainReturnSection;
extern const ReturnSection kEmploymentSection;
extern const ReturnSection kShareSchemesSection;
extern const ReturnSection kSelfEmploymentSection;
extern const ReturnSection kPartnershipFullSection;
extern const ReturnSection kPartnershipShortSection;
extern const ReturnSection kForeignSection;
extern const ReturnSection kTrustsSection;
extern const ReturnSection kLloydsSection;
extern const ReturnSection kWorkingSheetSA151Section;
extern const ReturnSection kWorkingSheetSA154Section;
extern const ReturnSection kPropertySection;
extern const ReturnSection kCapitalGainsSection;
extern const ReturnSection kNonResidenceSection;
extern const ReturnSection kMinisterSection;
extern const ReturnSection kPensionChargesSection;

const ReturnSection& find_section(int section);
std::string_view SectionTitle(int section);
std::string_view sheet_prefix(FormSection section);

// The number of a box on the form of a year. Empty when it has none.
std::string_view box_label(ReturnPage page, int entry, int form_year);

}  // namespace quay::forms
