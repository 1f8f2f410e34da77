#include "forms/sections.h"

#include <algorithm>
#include <stdexcept>

#include "platform/text/text.h"

namespace quay::forms {
namespace {

struct SectionRow {
  FormSection number;
  std::string_view title;
  std::string_view sheet_prefix;
  const ReturnSection* pages;
};

constexpr SectionRow kSections[] = {
    {kMainReturn, "Tax return", "M", &kMainReturnSection},
    {kEmploymentPages, "Employment", "E", &kEmploymentSection},
    {kShareSchemePages, "Share schemes", "S", &kShareSchemesSection},
    {kSelfEmploymentPages, "Self-employment", "SE", &kSelfEmploymentSection},
    {kPartnershipFullPages, "Partnership - full", "P", &kPartnershipFullSection},
    {kPartnershipShortPages, "Partnership - short", "P", &kPartnershipShortSection},
    {kPropertyPages, "Land and property", "L", &kPropertySection},
    {kForeignPages, "Foreign", "F", &kForeignSection},
    {kTrustPages, "Trusts", "T", &kTrustsSection},
    {kCapitalGainsPages, "Capital gains", "CG", &kCapitalGainsSection},
    {kNonResidencePages, "Non-residence & non-domicile", "NR", &kNonResidenceSection},
    {kMinisterPages, "Ministers of Religion", "E", &kMinisterSection},
    {kLloydsPages, "Lloyds Underwriters", "SE", &kLloydsSection},
    {kPensionPages, "Pension savings charges", "M", &kPensionChargesSection},
    {kWorkingSheetSA151, "Tax calculation working sheet (SA151)", "M", &kWorkingSheetSA151Section},
    {kWorkingSheetSA154, "Tax calculation working sheet (SA154)", "M", &kWorkingSheetSA154Section},
};

const SectionRow& row_of(int section) {
  const auto* row = std::ranges::find(kSections, section, &SectionRow::number);
  if (row == std::end(kSections)) throw std::logic_error(strprintf("the old return has no section %d", section));
  return *row;
}

}  // namespace

const ReturnSection& find_section(int section) {
  return *row_of(section).pages;
}

std::string_view SectionTitle(int section) {
  return row_of(section).title;
}

std::string_view sheet_prefix(FormSection section) {
  return row_of(section).sheet_prefix;
}

std::string_view box_label(ReturnPage page, int entry, int form_year) {
  for (const SectionRow& section : kSections) {
    for (const PagePart& part : section.pages->parts) {
      if (part.boxes != page || !part.is_in(form_year)) continue;
      for (const BoxRow& row : part.rows) {
        if (const auto label = row.entry == entry ? label_in(row, form_year) : std::nullopt) return *label;
      }
    }
  }
  return {};
}

}  // namespace quay::forms
