#pragma once

#include <optional>
#include <string>

#include "records/clients.h"

namespace quay {

struct TaxOffice {
  std::string name, second_name;
  ADDRESS_BLOCK address;
  std::string phone;
};

// The office that deals with the client. Nothing when the practice doesn't know it. The print files are open.
std::optional<TaxOffice> read_tax_office(const ClientDetails& client);

}  // namespace quay
