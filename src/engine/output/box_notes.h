#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace quay {

// Free text for one box of a return page, or for the whole page, that the form itself can't hold. Kept in the
// return-data file for the current client, by note type, source, page and box.

enum NoteType {
  kMainReturnNotes = 50,
  kEmploymentNotes = 51,
  kShareSchemeNotes = 52,
  kSelfEmploymentNotes = 53,
  kPartnershipNotes = 54,
  kForeignNotes = 56,
  kTrustNotes = 57,
  kCapitalGainsNotes = 58,
  kForeignPropertyNotes = 62,
  kPrintedNotes = 101  // added to a section's type: notes written while printing, gone with the next print
};

// The pages that can have notes, in the order in which their notes are read.
enum class ReturnPage : int {
  MainReturn2 = 0,
  SavingsQuestion10 = 1,
  PensionsQuestion11 = 2,
  OtherIncomeQuestion12 = 3,
  OtherIncomeQuestion13 = 4,
  ReliefsQuestion15 = 5,
  PensionContributionsQuestion14 = 6,
  MainReturn6 = 7,
  TaxCalculationQuestion18 = 8,
  MainReturn8 = 9,
  Employment1 = 10,
  Employment2 = 11,
  ShareSchemes1 = 12,
  ShareAcquisitionEvent = 13,
  ShareSchemes2 = 14,
  SelfEmployment1 = 15,
  SelfEmployment2 = 16,
  SelfEmployment3 = 17,
  SelfEmployment4 = 18,
  Partnership1 = 19,
  PartnershipFull2 = 20,
  PartnershipFull3 = 21,
  PartnershipFull4 = 22,
  PartnershipShort2 = 23,
  Property1 = 24,
  Property2 = 25,
  Foreign1 = 26,
  Foreign2 = 27,
  Foreign3 = 28,
  ForeignProperty = 29,
  Foreign5 = 30,
  Trusts = 31,
  CapitalGains1997_1 = 32,
  CapitalGains1997_2 = 33,
  CapitalGains1999_1 = 35,
  CapitalGains1999_2 = 36,
  CapitalGains1999_4 = 37,
  CapitalGains2000_1 = 38,
  CapitalGains2000_2 = 39,
  CapitalGains2000_4 = 40,
  CapitalGains2000_5 = 41,
  CapitalGains2000_6 = 42,
  CapitalGains2000_7 = 43,
  CapitalGains2000_8 = 44,
  NonResidence = 45,
  ShareSchemes2001_2 = 46,
  ShareSchemes2001_3 = 47,
  PensionsBox11_14 = 48,
  Ministers1 = 49,
  Ministers2 = 50,
  Lloyds1 = 52,
  Lloyds2 = 53,
  Lloyds3 = 54,
  Lloyds4 = 55,
  // Those that never have any.
  MainReturn1,
  PensionCharges1,
  PensionCharges2,
  WorkingSheet1,
  WorkingSheet2,
  WorkingSheet3,
  WorkingSheet4,
  WorkingSheet5,
  WorkingSheet6,
  WorkingSheet7
};

inline constexpr int kWholePage = 249;  // as a box index

// Adds lines to the box's notes. `source_1` and `source_2` number the employment, business or partnership; 0 for
// sections with one source.
void WriteBoxNote(std::string_view text, int note_type, std::int32_t source_1, std::int32_t source_2, int box_index,
                  ReturnPage page);

struct BoxNoteLine {
  ReturnPage page;
  int box_index;
  bool first_of_box;
  std::string text;
};
// Hands out the lines in the order of pages and boxes until `visit` answers false.
void read_box_notes(int note_type, std::int32_t source_1, std::int32_t source_2,
                    const std::function<bool(const BoxNoteLine&)>& visit);

// Deletes the client's notes that were written while printing.
void delete_printed_notes();

}  // namespace quay
