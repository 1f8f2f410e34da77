#include "return/supplementary/country_codes.h"

#include "platform/text/text.h"
#include "return/document_format.h"

namespace quay {
namespace {

constexpr std::size_t kCodeLength = 3;

}  // namespace

bool IsCountryCode(const std::string& text) {
  return text.size() == kCodeLength;
}

std::string GetCountryCode(const std::string& name) {
  if (name.empty()) return "";
  for (const std::string& line : lines_of_return_table("countries.txt")) {
    if (equal_ignoring_case(line.substr(kCodeLength + 1), name)) return line.substr(0, kCodeLength);
  }
  return "";
}

}  // namespace quay
