#pragma once

#include "host/entries/entry_records.h"
#include "host/warnings/file_warnings.h"

namespace quay {

// What the practice has of the client from earlier imports, and this file leaves out or changes. For a file that is
// stored.

// A trade's accounts are replaced as a whole, though years of the practice may rest on them.
void warn_of_accounts_left_out(FileWarnings& warnings, const ClientImport& import);
// What the file names nowhere, though it is taxed in one of its years.
void warn_of_businesses_left_out(FileWarnings& warnings, const ClientImport& import);
void warn_of_marriage_left_out(FileWarnings& warnings, const ClientImport& import, const JsonValue& file);
// The practice keeps what is said of an employer once for all years.
void warn_of_changed_employments(FileWarnings& warnings, const ClientImport& import);
void warn_of_words_left_out(FileWarnings& warnings, const ClientImport& import);
void warn_of_shared_numbers(FileWarnings& warnings, const ClientImport& import, const JsonValue& file);
void warn_of_changed_prints(FileWarnings& warnings, const ClientImport& import);

}  // namespace quay
