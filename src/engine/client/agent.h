#pragma once

#include <string>

#include "records/clients.h"

namespace quay {

// The practice, as the agent of its clients.
struct Agent {
  std::string name;
  ADDRESS_BLOCK address;
  std::string phone;
};

// From the section [Agent] of the practice's TT.INI: Name, Address1 to Address5, Postcode, Phone. Empty without it.
Agent ReadAgent();

}  // namespace quay
