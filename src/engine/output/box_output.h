#pragma once

#include <span>
#include <string_view>

#include "engine/output/lodgement.h"
#include "platform/dates/dates.h"

namespace quay {

// Pages of the return hand every value here, with the place of its box on the page. It goes into the printed form, into
// the document that is filed, or nowhere, so that a page's logic can run without output.

enum OUTPUT_MODE { kToForm = 0, kToLodgement = 1, kNoOutput = 2 };

struct BoxPlace {
  std::span<BOX_ENTRY> boxes;  // of the page; none: texts go to the open report
  int index = 0;
  std::span<const ELSMAP> map;
  OUTPUT_MODE mode = kToForm;

  BoxPlace at(int other_index) const { return {boxes, other_index, map, mode}; }
};

// Answer what the writer below or the lodgement builder answers, and 0 without output.
int String2Output(std::string_view text, const BoxPlace& place);
int RawString2Output(std::string_view text, const BoxPlace& place);
int Mega2Output(const mm_buffer& amount, const BoxPlace& place);
int Number2Output(double number, const BoxPlace& place);
int Int2Output(std::int32_t number, const BoxPlace& place);
int Address2Output(const ADDRESS_BLOCK& address, const BoxPlace& place, int postcode_index);  // 0: no box of its own

// Store a value in a box. -1 when the box is full, has no place for such a value, or isn't on the form.
int Date2Box(DayNumber day, const BOX_ENTRY& box);
int Int2Box(std::int32_t number, const BOX_ENTRY& box);
int Number2Box(double number, const BOX_ENTRY& box);
int Mega2Box(const mm_buffer& amount, const BOX_ENTRY& box);
int RawString2Box(std::string_view text, const BOX_ENTRY& box);  // one line, as it is; -1 when it is too long
// Wraps at words. The number of lines, or -1 when the text was longer than the box: then it holds the beginning.
int String2Box(std::string_view text, const BOX_ENTRY& box);
int String2BoxIfSet(std::string_view text, const BOX_ENTRY& box);
// The lines now in the box. `postcode_box` may be null.
int String2Vox_NoWrap(const ADDRESS_BLOCK& address, const BOX_ENTRY& box, const BOX_ENTRY* postcode_box);

// A table whose rows begin on the same line in every column.
void StartOutputTable(OUTPUT_TABLE& table, const BoxPlace& first_box);
void NewOutputColumn(OUTPUT_TABLE& table, const BoxPlace& first_box);
void NextOutputRow(OUTPUT_TABLE& table, const BoxPlace& last_box);
void StopOutputTable(const OUTPUT_TABLE& table);

}  // namespace quay
