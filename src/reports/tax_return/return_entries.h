#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "return/document.h"

namespace quay {

// What one page of the return says. A value is known by the path of its caption, and by the instance of the group that
// it belongs to; 0 where that doesn't repeat.
struct PrintedPage {
  std::string code;  // "SA102"
  std::map<std::pair<std::string, int>, std::string> values = {};
};
std::vector<PrintedPage> printed_pages(const DocumentElement& document);
// Of a return that needs no document.
std::vector<PrintedPage> printed_pages(const std::vector<ReturnEntry>& entries, int tax_year);

// Into the open report, under the captions and in the order of data/return/captions.txt. What `print_end` prints stands
// on one sheet with the last page, the tax calculation.
void print_return_entries(const std::vector<PrintedPage>& pages, std::string_view title,
                          const std::function<void()>& print_end);

}  // namespace quay
