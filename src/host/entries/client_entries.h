#pragma once

#include <map>

#include "host/entries/entry_records.h"
#include "host/mistakes/file_mistakes.h"
#include "host/reading/json_text.h"
#include "host/words/word_table.h"

namespace quay {

// Stores what one part of a client file says, by the rows of the word table. Of what it can't take it notes every
// mistake and goes on; what it has stored by then is for the caller to undo.
class ClientEntries {
 public:
  ClientEntries(ClientImport& import, FileMistakes& mistakes) : import_(import), mistakes_(mistakes) {}
  void store(const Word& part, const JsonValue& said) { store_entry(part, said, {}); }

 private:
  struct EntryAround {
    std::optional<std::int32_t> number = {};
    bool is_stored = true;  // else those in it are only checked
  };

  // Answers whether it could be stored.
  bool store_entry(const Word& word, const JsonValue& entry, EntryAround around);
  void store_part(const Word& word, const JsonValue& part, EntryAround around);
  bool has_what_it_needs(const Word& word, const JsonValue& entry) const;
  bool store_records(const Word& word, const JsonValue& entry, class EntryBeingRead& records, EntryAround& around);
  std::int32_t next_number(const std::string& record);

  ClientImport& import_;
  FileMistakes& mistakes_;
  std::map<std::string, std::int32_t> numbers_;
};

}  // namespace quay
