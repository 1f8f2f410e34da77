#include "session/return_print.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "engine/output/print_files.h"
#include "platform/errors/errors.h"
#include "records/fields/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "session/hooks.h"
#include "session/make_helper.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr std::pair<int, NumberField> kCounted[] = {{kEmploymentPages, page::kEmploymentPages},
                                                    {kShareSchemePages, page::kShareSchemePages},
                                                    {kSelfEmploymentPages, page::kSelfEmploymentPages},
                                                    {kPartnershipFullPages, page::kPartnershipFullPages},
                                                    {kPartnershipShortPages, page::kPartnershipShortPages},
                                                    {kLloydsPages, page::kLloydsPages}};
constexpr std::pair<int, AnswerField> kAnswered[] = {{kPropertyPages, page::kHasPropertyPages},
                                                     {kForeignPages, page::kHasForeignPages},
                                                     {kTrustPages, page::kHasTrustPages},
                                                     {kCapitalGainsPages, page::kHasCapitalGainsPages},
                                                     {kNonResidencePages, page::kHasNonResidencePages},
                                                     {kMinisterPages, page::kHasMinisterPages}};

void forget_sections(ReturnPrintSelection& selection) {
  ReturnPrintSelection kept;
  if (environment() && environment()->batch_printing) {
    kept = selection;
    kept.section_mask = 0;
    kept.section_count = kept.first_page = kept.last_page = 0;
  }
  selection = kept;
}

// Sections that came with the redesign of the forms.
void find_sections_from_2008(ReturnPrintSelection& selection) {
  const CurrentClientContext& current = current_client();
  TaxData& figures = tax_data();
  selection.pages[kSelfEmploymentPages] = figures.MainReturnFlagsCopy.integer(page::kSelfEmploymentPages);
  selection.pages[kSelfEmploymentShortPages] = figures.ReturnStatusValue;
  const auto& is_required = session_hooks().additional_info_form_required;
  figures.AdditionalInfoRequired = is_required && is_required(current.client_id, current.tax_year);
  selection.pages[kAdditionalInformation] = figures.AdditionalInfoRequired;
  selection.pages[kCalculationSummary] = figures.ClientIsSelfAssessingFlag;
}

}  // namespace

void find_return_sections(ReturnPrintSelection& selection) {
  const CurrentClientContext& current = current_client();
  Record flags(page::pages_layout());
  auto& pages = selection.pages;
  pages[kMainReturn] = read_return_record(flags, current.client_id, page::kRecord);
  if (pages[kMainReturn]) {
    for (const auto& [section, field] : kCounted) pages[section] = flags.integer(field);
    for (const auto& [section, field] : kAnswered) pages[section] = flags.yes(field);
    pages[kPensionPages] = tax_data().PensionChargesFlag;
    if (current.tax_year >= kFirstYearOfNewReturn) find_sections_from_2008(selection);
  }
  for (int section = kMainReturn; section <= kCalculationSummary; ++section) {
    if (pages[section] > 0) selection.section_mask |= 1U << (section - 1);
  }
}

namespace {

ReturnPrintAnswer prepare(ReturnPrintSelection& selection, bool computed, bool year_is_open) {
  if (!year_is_open) {
    exgen_error(3106, "Could not open year file");
    return kNothingToPrint;
  }
  const CurrentClientContext& current = current_client();
  if (!IsSelfAssessmentData(current.client_id, current.tax_year)) return kNoSelfAssessmentData;
  if (!computed) return kNothingToPrint;

  find_return_sections(selection);
  const auto& pages = selection.pages;
  const bool has_further_pages =
      std::any_of(&pages[kEmploymentPages], &pages[kCalculationSummary], [](int count) { return count > 0; });
  if (current.tax_year >= kFirstYearOfNewReturn && has_further_pages) tax_data().NoReturnPagesFlag = false;
  return kPrintReturn;
}

}  // namespace

ReturnPrintAnswer PrepareReturnPrint(ReturnPrintSelection& selection, std::string_view client_reference, int tax_year,
                                     Telemetry::TaxCalc::TriggerSourceId trigger) {
  forget_sections(selection);
  const bool computed =
      MakeHelper(session_globals().session, nullptr, client_reference, tax_year, kReportWindow, trigger);
  OpenClient(client_reference, tax_year, kReportWindow);
  OpenPrintFiles();
  const bool year_is_open = OpenYearFile(tax_year);
  try {
    return prepare(selection, computed, year_is_open);
  } catch (...) {
    CloseYearAndPrintFiles();
    throw;
  }
}

void CloseYearAndPrintFiles() {
  CloseYearFile();
  ClosePrintFiles();
}

}  // namespace quay
