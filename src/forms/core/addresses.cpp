#include "forms/core/addresses.h"

#include "platform/text/text.h"

namespace quay::forms {
namespace {

std::string joined_lines(const ADDRESS_BLOCK& address, std::string_view last, std::string_view between) {
  const auto& lines = address.lines;
  return joined_texts({lines[0], lines[1], lines[2], lines[3], lines[4], last}, between);
}

}  // namespace

std::string joined_texts(std::initializer_list<std::string_view> texts, std::string_view between) {
  std::string joined;
  for (const std::string_view text : texts) {
    if (trim(text).empty()) continue;
    if (!joined.empty()) joined += between;
    joined += trim(text);
  }
  return joined;
}

ADDRESS_BLOCK address_in(const Record& record, const TextField (&lines)[5], TextField postcode) {
  ADDRESS_BLOCK address{{}, record.text(postcode)};
  for (std::size_t i = 0; i < address.lines.size(); ++i) address.lines[i] = record.text(lines[i]);
  return address;
}

std::string JoinAddressText(const ADDRESS_BLOCK& address, Postcode postcode) {
  const std::string joined = joined_lines(address, postcode == Postcode::kIncluded ? address.postcode : "", ", ");
  return joined.empty() ? joined : joined + ".";
}

std::string address_lines(const ADDRESS_BLOCK& address) {
  return joined_lines(address, "", "\n");
}

}  // namespace quay::forms
