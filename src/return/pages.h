#pragma once

#include <span>
#include <string_view>

namespace PersonalTax {
class PersonalTaxReturn;
}

namespace quay {

using PersonalTax::PersonalTaxReturn;

// A step in filling a return.
struct ReturnPage {
  std::string_view name;  // for the user
  bool (*is_needed)();    // by the figures of the last run
  void (*fill)(PersonalTaxReturn&);
};
std::span<const ReturnPage> return_pages();  // in order

}  // namespace quay
