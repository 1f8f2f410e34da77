#include "rules/tax_reference.h"

#include <iterator>

namespace quay {

bool ValidUTR(std::string_view reference) {
  constexpr int kWeights[] = {6, 7, 8, 9, 10, 5, 4, 3, 2};
  if (reference.size() != std::size(kWeights) + 1 || reference.find_first_not_of("0123456789") != reference.npos)
    return false;
  int sum = 0;
  for (std::size_t i = 0; i < std::size(kWeights); ++i) sum += kWeights[i] * (reference[i + 1] - '0');
  const int check = 11 - sum % 11;
  return reference[0] - '0' == (check > 9 ? check - 9 : check);
}

}  // namespace quay
