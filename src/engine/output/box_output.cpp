#include "engine/output/box_output.h"

#include <algorithm>
#include <vector>

#include "platform/errors/errors.h"
#include "platform/text/text.h"

namespace quay {
namespace {

enum ValueKind { kTextBox, kIntegerBox, kNumberBox, kMoneyBox, kUnknownBox };

ValueKind kind_of(int type) {
  switch (type) {
    case 0:
    case 1:
    case 6:
    case 7:
    case 100:
      return kTextBox;
    case 2:
    case 4:
      return kIntegerBox;
    case 3:
    case 5:
      return kNumberBox;
    case 8:
      return kMoneyBox;
  }
  return kUnknownBox;
}

// A day in a plain whole number's box is fine, but not the other way round.
constexpr int kDayType = 4;

void report_type(const BOX_ENTRY& box, const char* writer, int error) {
  exgen_error(error, strprintf("%s() - illegal data type (box %d, type %d)", writer, box.box_id, box.type));
}

// False when the box can't hold such a value.
bool check_type(const BOX_ENTRY& box, ValueKind kind, const char* writer, int error) {
  if (kind_of(box.type) == kind) return true;
  report_type(box, writer, error);
  return false;
}

int put(const BOX_ENTRY& box, BoxValue value) {
  if (box.room() <= 0) return -1;
  box.values->push_back(std::move(value));
  return 1;
}

// Fills lines of a box with words.
class WrappedText {
 public:
  WrappedText(int width, int most_lines)
      : width_(static_cast<std::size_t>(width)), most_lines_(static_cast<std::size_t>(most_lines)) {}

  // False when the text is longer than the lines.
  bool add_word(std::string_view word) {
    if (word.size() > room() && word.size() > width_) {
      while (word.size() > room()) {
        if (!hyphenate(word) || !next_line()) return false;
      }
    } else if (word.size() > room() && !next_line()) {
      return false;
    }
    line() += word;
    if (room() > 0) line() += ' ';
    return true;
  }

  const std::vector<std::string>& lines() {
    end_line();
    if (lines_.size() > 1 && line().empty()) lines_.pop_back();
    return lines_;
  }

 private:
  std::string& line() { return lines_.back(); }
  std::size_t room() const { return width_ - lines_.back().size(); }
  void end_line() {
    if (line().ends_with(' ')) line().pop_back();
  }
  bool next_line() {
    end_line();
    if (lines_.size() == most_lines_) return false;
    lines_.emplace_back();
    return true;
  }
  // Takes what fits from the word. False when a whole line can't take any of it.
  bool hyphenate(std::string_view& word) {
    const std::string_view part = room() > 1 ? cut_text(word, room() - 1) : std::string_view();
    if (part.empty()) return !line().empty();
    line() += std::string(part) + "-";
    word.remove_prefix(part.size());
    return true;
  }

  std::size_t width_, most_lines_;
  std::vector<std::string> lines_{""};
};

int hand_on(const BoxValue& value, const BoxPlace& place) {
  return lodgement_builder ? lodgement_builder->add(value, FindELSMAPEntry(place.index, place.map)) : -1;
}

template <typename Value, typename Writer>
int output(const Value& value, const BoxPlace& place, Writer write) {
  if (place.mode == kToForm) return write(value, place.boxes[static_cast<std::size_t>(place.index)]);
  return place.mode == kToLodgement ? hand_on(value, place) : 0;
}

void AlignBoxRows(std::span<BOX_ENTRY> boxes) {
  int most = 0;
  for (const BOX_ENTRY& box : boxes) most = std::max(most, box.used());
  for (const BOX_ENTRY& box : boxes)
    if (box.values) box.values->resize(static_cast<std::size_t>(most));
}

}  // namespace

int String2Output(std::string_view text, const BoxPlace& place) {
  return output(std::string(text), place, String2Box);
}
int RawString2Output(std::string_view text, const BoxPlace& place) {
  return output(std::string(text), place, RawString2Box);
}
int Mega2Output(const mm_buffer& amount, const BoxPlace& place) {
  return output(amount, place, Mega2Box);
}
int Number2Output(double number, const BoxPlace& place) {
  return output(number, place, Number2Box);
}
int Int2Output(std::int32_t number, const BoxPlace& place) {
  return output(number, place, Int2Box);
}

int Address2Output(const ADDRESS_BLOCK& address, const BoxPlace& place, int postcode_index) {
  const auto box = [&](int index) { return &place.boxes[static_cast<std::size_t>(index)]; };
  if (place.mode == kToForm)
    return String2Vox_NoWrap(address, *box(place.index), postcode_index < 1 ? nullptr : box(postcode_index));
  if (place.mode != kToLodgement) return 0;
  return lodgement_builder ? lodgement_builder->add(address, FindELSMAPEntry(place.index, place.map)) : -1;
}

int Date2Box(DayNumber day, const BOX_ENTRY& box) {
  return check_type(box, kIntegerBox, "Date2Box", 491) ? put(box, day) : -1;
}

int Int2Box(std::int32_t number, const BOX_ENTRY& box) {
  if (box.type == kDayType) report_type(box, "Int2Box", 491);
  return check_type(box, kIntegerBox, "Int2Box", 491) ? put(box, number) : -1;
}

int Number2Box(double number, const BOX_ENTRY& box) {
  return check_type(box, kNumberBox, "Number2Box", 492) ? put(box, number) : -1;
}

int Mega2Box(const mm_buffer& amount, const BOX_ENTRY& box) {
  return check_type(box, kMoneyBox, "Mega2Box", 490) ? put(box, amount) : -1;
}

int RawString2Box(std::string_view text, const BOX_ENTRY& box) {
  if (!check_type(box, kTextBox, "RawString2Box", 489) || static_cast<int>(character_count(text)) > box.width)
    return -1;
  return put(box, std::string(text));
}

int String2Box(std::string_view text, const BOX_ENTRY& box) {
  if (!check_type(box, kTextBox, "String2Box", 489) || box.room() <= 0) return -1;
  WrappedText wrapped(box.width, box.room());
  bool fits = true;
  for (const std::string& word : split(text, ' ')) {
    if (fits && !word.empty()) fits = wrapped.add_word(word);
  }
  for (const std::string& line : wrapped.lines()) put(box, line);
  return fits ? static_cast<int>(wrapped.lines().size()) : -1;
}

int String2BoxIfSet(std::string_view text, const BOX_ENTRY& box) {
  return text.empty() ? 0 : String2Box(text, box);
}

// Only the first line wraps. Others that are too long lose a character more than they must.
int String2Vox_NoWrap(const ADDRESS_BLOCK& address, const BOX_ENTRY& box, const BOX_ENTRY* postcode_box) {
  if (!check_type(box, kTextBox, "String2Vox_NoWrap", 489)) return -1;
  if (!address.lines[0].empty()) String2Box(address.lines[0], box);

  const std::string town = postcode_box ? address.lines[3] : address.lines[3] + ", " + address.postcode;
  for (const std::string& line : {address.lines[1], address.lines[2], town}) {
    const bool fits = static_cast<int>(line.size()) <= box.width;
    if (!line.empty()) put(box, fits ? line : std::string(cut_text(line, static_cast<std::size_t>(box.width - 1))));
  }
  return box.used() + (postcode_box ? String2Box(address.postcode, *postcode_box) : 0);
}

void StartOutputTable(OUTPUT_TABLE& table, const BoxPlace& first_box) {
  table = {1, first_box.index};
  if (first_box.mode == kToLodgement && lodgement_builder) lodgement_builder->start_table(table, first_box.map);
}

void NewOutputColumn(OUTPUT_TABLE& table, const BoxPlace& first_box) {
  table.first_box = first_box.index;
  if (first_box.mode == kToLodgement && lodgement_builder) lodgement_builder->next_column(table);
}

void NextOutputRow(OUTPUT_TABLE& table, const BoxPlace& last_box) {
  if (last_box.mode == kToForm) {
    const auto first = static_cast<std::size_t>(table.first_box);
    AlignBoxRows(last_box.boxes.subspan(first, static_cast<std::size_t>(last_box.index) - first + 1));
  }
  if (last_box.mode == kToLodgement && lodgement_builder) lodgement_builder->next_row(last_box.index);
  ++table.row;
}

void StopOutputTable(const OUTPUT_TABLE& table) {
  if (lodgement_builder) lodgement_builder->stop_table(table);
}

}  // namespace quay
