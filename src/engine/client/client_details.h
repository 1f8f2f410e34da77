#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "records/clients.h"

namespace quay {

// Of the current client.
const std::string& GetClientUTR();
const std::string& GetClientSecondReference();
const std::string& GetClientNINumber();

std::string ClientName(const ClientRecord& client);  // "Mrs Ann Baker"
// "Surname   Title Initials", up to 36 bytes.
std::string ExceptionClientName(const ClientRecord& client);

// Clear what they fill and answer false when the address book has no entry. `country` may be null.
bool GetContactAddress(const PMCO_INT_REF& contact, ADDRESS_BLOCK& address, std::string* country = nullptr);
// False, with `phone` left alone, when no number is marked as the main one.
bool GetContactPhone(const PMCO_INT_REF& contact, std::string& phone);

}  // namespace quay
