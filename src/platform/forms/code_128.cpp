#include "platform/forms/code_128.h"

#include "platform/errors/errors.h"
#include "platform/text/text.h"

namespace quay {
namespace {

// By symbol value.
constexpr std::string_view kPatterns[] = {
    "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212", "221213", "221312",
    "231212", "112232", "122132", "122231", "113222", "123122", "123221", "223211", "221132", "221231", "213212",
    "223112", "312131", "311222", "321122", "321221", "312212", "322112", "322211", "212123", "212321", "232121",
    "111323", "131123", "131321", "112313", "132113", "132311", "211313", "231113", "231311", "112133", "112331",
    "132131", "113123", "113321", "133121", "313121", "211331", "231131", "213113", "213311", "213131", "311123",
    "311321", "331121", "312113", "312311", "332111", "314111", "221411", "431111", "111224", "111422", "121124",
    "121421", "141122", "141221", "112214", "112412", "122114", "122411", "142112", "142211", "241211", "221114",
    "413111", "241112", "134111", "111242", "121142", "121241", "114212", "124112", "124211", "411212", "421112",
    "421211", "212141", "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311",
    "113141", "114131", "311141", "411131", "211412", "211214", "211232", "2331112"};
constexpr int kStartA = 103, kStop = 106, kCheckModulus = 103;

// The control characters come after the others.
int value_in_set_a(unsigned char character) {
  constexpr int kFirstControlValue = 64;
  return character < ' ' ? kFirstControlValue + character : character <= '_' ? character - ' ' : -1;
}

}  // namespace

std::optional<std::vector<int>> EncodeCode128(std::string_view text) {
  if (text.empty()) {
    exgen_error(0, "A barcode without a text");
    return std::nullopt;
  }
  std::vector<int> values{kStartA};
  int check = kStartA;
  for (const char character : text) {
    const int value = value_in_set_a(static_cast<unsigned char>(character));
    if (value < 0) {
      exgen_error(0, strprintf("Item not found in Code Set! item = %c, Code Set = A", character));
      return std::nullopt;
    }
    check = (check + static_cast<int>(values.size()) * value) % kCheckModulus;
    values.push_back(value);
  }
  values.insert(values.end(), {check, kStop});

  std::vector<int> widths;
  for (const int value : values) {
    for (const char digit : kPatterns[value]) widths.push_back(digit - '0');
  }
  return widths;
}

}  // namespace quay
