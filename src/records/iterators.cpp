#include "records/iterators.h"

#include <algorithm>

#include "platform/errors/errors.h"
#include "platform/records/record_walk.h"
#include "records/practice_files.h"
#include "records/session_files.h"

namespace quay {
namespace {

constexpr int kOpenFailed = 3079, kNoChildLink = 120, kNoGrandchildLink = 130;

std::unique_ptr<RecordFile> open_year(int tax_year, const std::source_location& where) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), year_file_name(tax_year), &open_status);
  if (!file && open_status != status::NoFile) BTError(nullptr, "", kOpenFailed, where);
  return file;
}

bool is_blank(const Record& record) {
  const std::uint8_t* bytes = record.bytes();
  return std::all_of(bytes, bytes + record.layout().length(), [](std::uint8_t byte) { return byte == 0; });
}

// The number by which parent and child know each other.
std::int32_t link_number(const YearRecords::Entry& entry, NumberField field) {
  return entry.record.has_field(field) ? entry.record.integer(field) : entry.key[2];
}

void require_link(YearRecordType parent_type, YearRecordType child_type, int code, std::string_view iterator,
                  const std::source_location& where) {
  if (find_year_link(parent_type, child_type)) return;
  exgen_error(code, "Application error: Invalid parent recno datatype. Check " + std::string(iterator) + " constructor",
              0, where);
}

}  // namespace

YearRecords::YearRecords(int tax_year, std::int32_t client, YearRecordType type, const Layout& layout,
                         const std::source_location& where)
    : type_(type), current_{{client, type}, Record(layout)} {
  const auto file = open_year(tax_year, where);
  Record record(layout);
  RecordWalk walk(file.get(), current_.key, 2, where);
  while (walk.next(record)) entries_.push_back({walk.key(), record});
}

void YearRecords::drop_blank() {
  std::erase_if(entries_, [](const Entry& entry) { return is_blank(entry.record); });
}

bool YearRecords::restart() {
  next_ = 0;
  started_ = false;
  return true;
}

// Looked up once: every parent goes through all children.
void YearRecords::note_links(const YearLink& link) {
  for (const Entry& entry : entries_) links_.push_back(link_number(entry, NumberField(link.field)));
}

bool YearRecords::next(int operation, const YearRecords* parent) {
  const YearLink* link = parent ? find_year_link(parent->type_, type_) : nullptr;
  if (link && links_.empty()) note_links(*link);
  const std::int32_t number = link && parent->started_ ? link_number(parent->current_, NumberField(link->field)) : 0;
  if (parent && number == 0) return false;
  if (operation == op::Equal) next_ = 0;
  while (next_ < entries_.size()) {
    const std::size_t position = next_++;
    if (link && links_[position] != number) continue;
    current_ = entries_[position];
    started_ = true;
    return true;
  }
  return false;
}

WELD_SINGLE::WELD_SINGLE(int tax_year, std::int32_t client, YearRecordType type, const std::source_location& where)
    : WELD_SINGLE(tax_year, client, type, year_layout(type), where) {}

WELD_SINGLE::WELD_SINGLE(int tax_year, std::int32_t client, YearRecordType type, const Layout& layout,
                         const std::source_location& where)
    : records_(tax_year, client, type, layout, where) {
  records_.drop_blank();
}

bool WELD_SINGLE::get(int operation) {
  return records_.next(operation);
}

WELD_PC::WELD_PC(int tax_year, std::int32_t client, YearRecordType parent_type, YearRecordType child_type,
                 const std::source_location& where)
    : parents_(tax_year, client, parent_type, year_layout(parent_type), where),
      children_(tax_year, client, child_type, year_layout(child_type), where) {
  require_link(parent_type, child_type, kNoChildLink, "WELD_PC", where);
}

bool WELD_PC::next_parent(int operation) {
  return parents_.next(operation) && children_.restart();
}
bool WELD_PC::next_child(int operation) {
  return children_.next(operation, &parents_);
}

WELD_GPC::WELD_GPC(int tax_year, std::int32_t client, YearRecordType grandparent_type, YearRecordType parent_type,
                   YearRecordType child_type, const std::source_location& where)
    : grandparents_(tax_year, client, grandparent_type, year_layout(grandparent_type), where),
      parents_(tax_year, client, parent_type, year_layout(parent_type), where),
      children_(tax_year, client, child_type, year_layout(child_type), where) {
  require_link(grandparent_type, parent_type, kNoGrandchildLink, "WELD_GPC", where);
  require_link(parent_type, child_type, kNoGrandchildLink, "WELD_GPC", where);
}

bool WELD_GPC::next_gparent(int operation) {
  return grandparents_.next(operation) && parents_.restart();
}
bool WELD_GPC::next_parent(int operation) {
  return parents_.next(operation, &grandparents_) && children_.restart();
}
bool WELD_GPC::next_child(int operation) {
  return children_.next(operation, &parents_);
}

}  // namespace quay
