#include "return/return_text.h"

#include <glib.h>

#include <algorithm>
#include <cctype>
#include <memory>
#include <span>
#include <vector>

#include "platform/report/print_format.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr int kFirstYearWithoutPoundSign = 2010;
constexpr std::string_view kMarks = " &'()*,-./@";
constexpr std::string_view kInternetAccents = "ÀÁÈÉÌÍÒÓÙÚÝàáèéìíòóùúý";
constexpr std::string_view kPoundSign = "£";

// What HMRC's characters lack, said in them.
struct Substitute {
  std::string_view characters, said;
};
constexpr Substitute kLettersAndMarks[] = {
    {"Æ", "AE"}, {"æ", "ae"}, {"ÐĐ", "D"}, {"ðđ", "d"}, {"Ħ", "H"},     {"ħ", "h"},          {"ı", "i"},
    {"Ł", "L"},  {"ł", "l"},  {"Ŋ", "Ng"}, {"ŋ", "ng"}, {"Œ", "OE"},    {"œ", "oe"},         {"Ø", "O"},
    {"ø", "o"},  {"ẞ", "SS"}, {"ß", "ss"}, {"Ŧ", "T"},  {"ŧ", "t"},     {"Þ", "Th"},         {"þ", "th"},
    {"×", "x"},  {"[{", "("}, {"]}", ")"}, {"!", "."},  {"\\|⁄÷", "/"}, {":_‐‑‒–—−•·", "-"}, {"\"`‘’‚“”„«»‹›", "'"},
    {";", ","}};
constexpr Substitute kWords[] = {
    {"%", "per cent"}, {"+", "plus"},   {"=", "equals"},  {"<", "less than"}, {">", "more than"}, {"~≈", "about"},
    {"?", "(query)"},  {"#", "number"}, {"$", "dollars"}, {"€", "EUR"},       {"°", "degrees"},   {"§", "section"},
    {"¼", "1/4"},      {"½", "1/2"},    {"⅓", "1/3"},     {"⅔", "2/3"},       {"¾", "3/4"}};

std::vector<std::string_view> characters(std::string_view text) {
  std::vector<std::string_view> all;
  while (!text.empty()) {
    std::size_t length = 1;
    while (length < text.size() && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80) ++length;
    all.push_back(text.substr(0, length));
    text.remove_prefix(length);
  }
  return all;
}

gunichar code_of(std::string_view character) {
  return g_utf8_get_char_validated(character.data(), static_cast<gssize>(character.size()));
}

bool is_plain(std::string_view character) {
  return character.size() == 1 && (std::isalnum(static_cast<unsigned char>(character[0])) != 0 ||
                                   kMarks.find(character[0]) != std::string_view::npos);
}

const Substitute* find_substitute(std::span<const Substitute> table, std::string_view character) {
  const auto row = std::ranges::find_if(
      table, [&](const Substitute& row) { return row.characters.find(character) != std::string_view::npos; });
  return row == table.end() ? nullptr : &*row;
}

// Set off from what stands around it.
void add_word(std::string& text, std::string_view word, std::string_view next) {
  const char before = text.empty() ? ' ' : text.back();
  if (std::isspace(static_cast<unsigned char>(before)) == 0 && before != '(') text += ' ';
  text += word;
  if (next.size() > 1 || (next.size() == 1 && std::isalnum(static_cast<unsigned char>(next[0])) != 0)) text += ' ';
}

std::string in_characters_taken(std::string_view text, std::string_view accents_taken) {
  const std::vector<std::string_view> all = characters(text);
  std::string clean;
  for (std::size_t i = 0; i < all.size(); ++i) {
    const std::string_view character = all[i];
    if (is_plain(character) || character == "\n" || character == kPoundSign ||
        accents_taken.find(character) != std::string_view::npos) {
      clean += character;
    } else if (character == "\t") {
      clean += ' ';
    } else if (const Substitute* word = find_substitute(kWords, character)) {
      add_word(clean, word->said, i + 1 < all.size() ? all[i + 1] : "");
    } else {
      const std::string plain = without_accents(character);
      if (std::ranges::all_of(characters(plain), is_plain)) clean += plain;
    }
  }
  return clean;
}

}  // namespace

std::string internet_text(std::string_view text, int tax_year) {
  const std::string clean = in_characters_taken(text, kInternetAccents);
  return tax_year >= kFirstYearWithoutPoundSign ? replace_all(clean, kPoundSign, "GBP") : clean;
}

std::string letters_left_out(std::string_view text) {
  std::string left_out;
  for (const std::string_view character : characters(text)) {
    const bool is_lost = character.size() > 1 && g_unichar_isalpha(code_of(character)) != 0 &&
                         in_characters_taken(character, {}).empty();
    left_out += is_lost ? character : " ";
  }
  return std::string(trim(CollapseSpaces(left_out)));
}

std::string paper_text(std::string_view text) {
  std::string clean(text);
  std::erase_if(clean, [](unsigned char byte) { return std::iscntrl(byte) != 0 && std::isspace(byte) == 0; });
  return clean;
}

std::string document_text(std::string_view text) {
  std::string line = in_characters_taken(text, {});
  std::ranges::replace(line, '\n', ' ');
  return std::string(trim(line));
}

std::string without_accents(std::string_view text) {
  const std::unique_ptr<char, decltype(&g_free)> parted(
      g_utf8_normalize(text.data(), static_cast<gssize>(text.size()), G_NORMALIZE_ALL), g_free);
  std::string plain;
  for (const std::string_view character : characters(parted ? parted.get() : text)) {
    if (g_unichar_ismark(code_of(character))) continue;
    const Substitute* other = find_substitute(kLettersAndMarks, character);
    plain += other ? other->said : character;
  }
  return plain;
}

std::string one_text(const std::vector<std::string>& lines) {
  std::string text;
  for (const std::string& line : lines) text += (text.empty() ? "" : "\n") + line;
  return text;
}

std::string plain_amount(double amount) {
  const std::string text = figure_text(amount, "de:2 co:ye");
  return text.ends_with(".00") ? text.substr(0, text.size() - 3) : text;
}

}  // namespace quay
