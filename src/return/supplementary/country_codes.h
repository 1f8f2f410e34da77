#pragma once

#include <string>

namespace quay {

bool IsCountryCode(const std::string& text);          // by its length alone
std::string GetCountryCode(const std::string& name);  // in any case of letters; empty for an unknown name

}  // namespace quay
