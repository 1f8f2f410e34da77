#pragma once

#include <string_view>
#include <vector>

#include "return/document.h"

namespace quay {

// Into the open report: the entries of the current client's return, page by page, with captions in plain words.
void print_return_entries(const DocumentElement& document, std::string_view title);

// A return in the same shape where it needs no format of HMRC's: pages, their sections and their entries as given.
DocumentElement paper_document(const std::vector<ReturnEntry>& entries);

}  // namespace quay
