#include "platform/forms/code_128.h"

#include <sstream>
#include <string>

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

constexpr int kCharactersOfBothSets = 64, kCharacters = 96, kPairsOfDigits = 100;

// They follow the other characters of set A.
constexpr std::string_view kControlCharacters[] = {
    "NUL", "SOH", "STX", "ETX", "EOT", "ENQ", "ACK", "BEL", "BS",  "HT", "LF",  "VT",  "FF", "CR", "SO", "SI",
    "DLE", "DC1", "DC2", "DC3", "DC4", "NAK", "SYN", "ETB", "CAN", "EM", "SUB", "ESC", "FS", "GS", "RS", "US"};
// After the characters, in the sets A, B and C. Pairs of digits take the first places in C.
constexpr std::string_view kFunctions[][3] = {
    {"FNC3", "FNC3"},           {"FNC2", "FNC2"},           {"SHIFT", "SHIFT"},      {"CODEC", "CODEC"},
    {"CODEB", "FNC4", "CODEB"}, {"FNC4", "CODEA", "CODEA"}, {"FNC1", "FNC1", "FNC1"}};

int place_of(CodeSet set) {
  return static_cast<int>(set);
}

std::string item_of(int value, CodeSet set) {
  if (set == CodeSet::kC && value < kPairsOfDigits) return strprintf("%02d", value);
  if (value >= kCharacters) return std::string(kFunctions[value - kCharacters][place_of(set)]);
  if (set == CodeSet::kA && value >= kCharactersOfBothSets)
    return std::string(kControlCharacters[value - kCharactersOfBothSets]);
  return value == 0 ? "SP" : value == kCharacters - 1 ? "DEL" : std::string(1, static_cast<char>(' ' + value));
}

std::optional<int> FindCode128Item(const std::string& item, CodeSet set) {
  for (int value = 0; value < kStartA; ++value) {
    if (item_of(value, set) == item) return value;
  }
  exgen_error(0, strprintf("Item not found in Code Set! item = %s, Code Set = %c", item.c_str(), 'A' + place_of(set)));
  return std::nullopt;
}

CodeSet set_after(std::string_view item, CodeSet set) {
  return item == "CODEA" ? CodeSet::kA : item == "CODEB" ? CodeSet::kB : item == "CODEC" ? CodeSet::kC : set;
}

}  // namespace

std::optional<std::vector<int>> EncodeCode128(std::string_view items, CodeSet set) {
  std::vector<int> values{kStartA + place_of(set)};
  int check = values.front();
  std::istringstream text{std::string(items)};
  for (std::string item; text >> item; set = set_after(item, set)) {
    const auto value = FindCode128Item(item, set);
    if (!value) return std::nullopt;
    check = (check + static_cast<int>(values.size()) * *value) % kCheckModulus;
    values.push_back(*value);
  }
  if (values.size() == 1) {
    exgen_error(0, "A barcode without a text");
    return std::nullopt;
  }
  values.insert(values.end(), {check, kStop});

  std::vector<int> widths;
  for (const int value : values) {
    for (const char digit : kPatterns[value]) widths.push_back(digit - '0');
  }
  return widths;
}

}  // namespace quay
