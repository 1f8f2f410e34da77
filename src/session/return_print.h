#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "engine/output/form_year.h"
#include "platform/suite/suite.h"
#include "session/report_options.h"

namespace quay {

// Sections of the return beyond those that have forms.
enum FurtherSection { kSelfEmploymentShortPages = 17, kAdditionalInformation = 18, kCalculationSummary = 19 };

// What is to be printed of a return, and how.
struct ReturnPrintSelection : ReportOptions {
  std::array<int, kCalculationSummary + 1> pages{};  // by section: how many, or whether there are any
  std::uint32_t section_mask = 0;                    // bit n - 1 asks for section n
  int section_count = 0;
  int first_page = 0, last_page = 0;  // of the section under way

  bool print_blank = false;
  int event = 0;  // of the client's history; 0: none
};

enum ReturnPrintAnswer { kPrintReturn = 0, kNothingToPrint = 1, kNoSelfAssessmentData = 3 };

// Computes the client's year and finds out which sections its return needs. Opens the print files and the year's files:
// whatever it answers, CloseYearAndPrintFiles is due afterwards. In a batch the selection keeps how to print.
ReturnPrintAnswer PrepareReturnPrint(ReturnPrintSelection& selection, std::string_view client_reference, int tax_year,
                                     Telemetry::TaxCalc::TriggerSourceId trigger);
void CloseYearAndPrintFiles();

// The sections that the last run's figures need, of the current client and year.
void find_return_sections(ReturnPrintSelection& selection);

}  // namespace quay
