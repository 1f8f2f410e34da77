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
// What years outside the file said of a business that it removes.
void warn_of_years_of_removed_businesses(FileWarnings& warnings, const ClientImport& import);
void warn_of_marriage_left_out(FileWarnings& warnings, const ClientImport& import, const JsonValue& file);
void warn_of_new_address(FileWarnings& warnings, const ClientImport& import, const JsonValue& file);
// The practice keeps what is said of an employer once for all years.
void warn_of_changed_employments(FileWarnings& warnings, const ClientImport& import);
// Each word and each entry that an import takes out, ready to be copied into the file. `typed` is what stood in it.
void warn_of_what_goes(FileWarnings& warnings, const ClientImport& import, const JsonValue& typed);
// What a year newly has exactly as the year before, though it is seldom so again.
void warn_of_copied_words(FileWarnings& warnings, const ClientImport& import, const JsonValue& typed);
void warn_of_shared_numbers(FileWarnings& warnings, const ClientImport& import, const JsonValue& file);
void warn_of_changed_prints(FileWarnings& warnings, const ClientImport& import);

}  // namespace quay
