#include "engine/output/box_notes.h"

#include <map>
#include <optional>
#include <utility>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "platform/records/layout.h"
#include "platform/text/text.h"
#include "records/session_files.h"

namespace quay {
namespace {

constexpr ReturnRecordType kFirstPrintedNotes{150}, kLastPrintedNotes{161};
constexpr int kBoxesOfPage = 250;
constexpr TextField kText{50000};
constexpr std::size_t kMostBytes = 2037;
constexpr int kMostItems = 254;

const Layout& note_layout() {
  static const Layout layout("note", kMostBytes + 1, "50000 T2038 at 0");
  return layout;
}

// Notes are stored in the order of these ids.
int box_id(ReturnPage page, int box_index) {
  return (static_cast<int>(page) + 1) * kBoxesOfPage + box_index;
}
ReturnPage page_of(int box_id) {
  return static_cast<ReturnPage>(box_id / kBoxesOfPage - 1);
}

// The last word of a note's key. The text of a box goes over as many items as it needs.
std::int32_t sequence_word(int box_id, int item) {
  constexpr int kContext = 1;
  return kContext << 28 | box_id << 8 | item;
}
int box_of(std::int32_t sequence) {
  return sequence >> 8 & 0xFFFFF;
}
int item_of(std::int32_t sequence) {
  return sequence & 0xFF;
}

struct Item {
  int number = 1;
  std::string text;
};

// The one to go on with. Nothing when the notes can't be read.
std::optional<Item> last_item(const Key& box_key, int box) {
  RecordFile& file = return_data();
  Record note(note_layout());
  file.key = box_key;
  file.key.set(4, sequence_word(box, kMostItems));
  const int found = file.read(op::LessOrEqual, &note);
  if (found != status::Ok && !ends_search(found)) {
    BTError(&file, "WriteBoxNote", 3064);
    return std::nullopt;
  }
  if (found != status::Ok || !file.key.starts_like(box_key, 4) || box_of(file.key[4]) != box) return Item();
  return Item{item_of(file.key[4]), note.text(kText)};
}

}  // namespace

void WriteBoxNote(std::string_view text, int note_type, std::int32_t source_1, std::int32_t source_2, int box_index,
                  ReturnPage page) {
  const std::int32_t client = current_client().client_id;
  const int box = box_id(page, box_index);
  const auto last = last_item({client, note_type, source_1, source_2}, box);
  if (!last) return;
  std::string rest = last->text;
  if (!rest.empty() || text.empty() || text.front() == '\n') rest += '\n';
  rest += replace_all(std::string(text), "\r", " ");

  for (int item = last->number; !rest.empty(); ++item) {
    if (item > kMostItems) {
      exgen_error(4021, "Too many Addinfo items.");
      return;
    }
    const std::string part(cut_text(rest, kMostBytes));
    Record note(note_layout());
    note.set_text(kText, part);
    write_return_record(note, client, ReturnRecordType(note_type), source_1, source_2, sequence_word(box, item));
    rest.erase(0, part.size());
  }
}

void read_box_notes(int note_type, std::int32_t source_1, std::int32_t source_2,
                    const std::function<bool(const BoxNoteLine&)>& visit) {
  std::map<int, std::string> notes_of_boxes;
  walk_return_records(note_layout(), current_client().client_id, ReturnRecordType(note_type),
                      [&](const Key& key, const Record& note) {
                        if (key[2] == source_1 && key[3] == source_2)
                          notes_of_boxes[box_of(key[4])] += note.text(kText);
                        return true;
                      });
  for (const auto& [box, notes] : notes_of_boxes) {
    bool first = true;
    for (const std::string& line : split(notes, '\n')) {
      if (!visit({page_of(box), box % kBoxesOfPage, std::exchange(first, false), line})) return;
    }
  }
}

void delete_printed_notes() {
  delete_return_records(current_client().client_id, kFirstPrintedNotes, kLastPrintedNotes);
}

}  // namespace quay
