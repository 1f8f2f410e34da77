#pragma once

#include <span>
#include <string_view>

#include "platform/forms/form_box.h"
#include "records/clients.h"

namespace quay {

// Where a box of a page goes in a return that is filed electronically: its label, in the form years in which it has it.
struct ELSMAP {
  int box_index = -1;
  const char* label = nullptr;  // such as "10.32"; null for a box without one
  int type = 0;
  int first_form_year = 0, last_form_year = 9999;
  int flag = 0;  // for the builder
};

inline constexpr int kWholePageBox = 249;

// Of the current form year. A box without an entry is reported.
const ELSMAP& FindELSMAPEntry(int box_index, std::span<const ELSMAP> map);
std::string_view ELSMAPLabel(int box_index, std::span<const ELSMAP> map);  // "Unknown" without an entry

struct OUTPUT_TABLE {
  int row = 1;
  int first_box = 0;  // of the current column
};

// Builds the document that is filed. The writers hand on what it answers.
class LodgementBuilder {
 public:
  virtual ~LodgementBuilder() = default;
  virtual int add(const BoxValue& value, const ELSMAP& entry) = 0;
  virtual int add(const ADDRESS_BLOCK& address, const ELSMAP& entry) = 0;
  virtual void end_text() = 0;  // of several lines; also when nothing was written

  virtual void start_table(const OUTPUT_TABLE& table, std::span<const ELSMAP> map) = 0;
  virtual void next_column(const OUTPUT_TABLE& table) = 0;
  virtual void next_row(int last_box) = 0;
  virtual void stop_table(const OUTPUT_TABLE& table) = 0;  // also of a table that never started
};
extern LodgementBuilder* lodgement_builder;  // null while nothing is filed

}  // namespace quay
