#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "records/clients.h"

namespace quay::forms {

// Those that aren't blank, without blanks at their ends.
std::string joined_texts(std::initializer_list<std::string_view> texts, std::string_view between);

ADDRESS_BLOCK address_in(const Record& record, const TextField (&lines)[5], TextField postcode);

enum class Postcode { kLeftOut, kIncluded };
// "1 High Street, Bath, Somerset." Empty for an empty address.
std::string JoinAddressText(const ADDRESS_BLOCK& address, Postcode postcode = Postcode::kLeftOut);
// A line for each part, without the postcode.
std::string address_lines(const ADDRESS_BLOCK& address);

}  // namespace quay::forms
