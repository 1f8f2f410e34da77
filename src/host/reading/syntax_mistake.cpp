#include "host/reading/syntax_mistake.h"

#include <algorithm>
#include <regex>
#include <vector>

#include "platform/text/text.h"

namespace quay {
namespace {

constexpr std::string_view kMarks = "{}[],:", kSpaces = " \t\r\n", kDigits = "0123456789";

// A bracket, comma or colon, a text with its quotation marks, or what stands without any.
struct Token {
  std::string_view text;
  int line = 1;
  std::size_t indent = 0;  // of its line
  bool begins_line = false;

  bool is(char mark) const { return text.size() == 1 && text[0] == mark; }
  bool is_text() const { return text.starts_with('"'); }
  bool is_closed_text() const { return is_text() && text.size() > 1 && text.ends_with('"'); }
  bool is_bare() const { return !is_text() && (text.size() > 1 || kMarks.find(text) == std::string_view::npos); }
  bool touches(const Token& next) const { return text.data() + text.size() == next.text.data(); }
};

std::size_t end_of_token(std::string_view text, std::size_t begin) {
  if (kMarks.find(text[begin]) != std::string_view::npos) return begin + 1;
  if (text[begin] != '"') return std::min(text.find_first_of("{}[],:\" \t\r\n", begin), text.size());
  std::size_t end = begin + 1;
  while (end < text.size() && text[end] != '"' && text[end] != '\n') end += text[end] == '\\' ? 2 : 1;
  return std::min(end < text.size() && text[end] == '"' ? end + 1 : end, text.size());
}

std::vector<Token> tokens_of(std::string_view text) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
  std::vector<Token> tokens;
  int line = 1;
  std::size_t start_of_line = text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0, indent = 0;
  bool begins_line = true;
  for (std::size_t at = start_of_line; at < text.size();) {
    if (text[at] == '\n') {
      ++line;
      start_of_line = at + 1;
      begins_line = true;
    }
    if (kSpaces.find(text[at]) != std::string_view::npos) {
      ++at;
      continue;
    }
    if (begins_line) indent = at - start_of_line;
    const std::size_t end = end_of_token(text, at);
    tokens.push_back({text.substr(at, end - at), line, indent, begins_line});
    begins_line = false;
    at = end;
  }
  return tokens;
}

bool consists_of(std::string_view text, std::string_view characters) {
  return !text.empty() && text.find_first_not_of(characters) == std::string_view::npos;
}

bool is_number(std::string_view text) {
  if (text.starts_with('-')) text.remove_prefix(1);
  const std::string_view whole = text.substr(0, text.find('.'));
  const bool has_decimals = whole.size() < text.size();
  return consists_of(whole, kDigits) && (whole == "0" || whole[0] != '0') &&
         (!has_decimals || consists_of(text.substr(whole.size() + 1), kDigits));
}

// Why it can't stand without quotation marks. Empty when it can.
std::string wrong_without_marks(const Token& token) {
  const std::string word(token.text), small = lower_case(word);
  const auto begins_with = [&](auto... signs) { return (word.starts_with(signs) || ...); };
  if (word == "true" || word == "false" || word == "null" || is_number(word)) return "";
  if (begins_with("“", "”", "„", "‘", "’", "'", "«", "`")) return "quotation marks must be straight and double: \"";
  if (begins_with("£", "$", "€")) return "amounts have no pound sign and no commas";
  if (const std::string mistake = mistake_in_loss(word); !mistake.empty()) return word + ' ' + mistake;
  if (const std::string amount = without_points_between_thousands(word); !amount.empty()) {
    return "amounts have no points between thousands: " + amount;
  }
  if (begins_with("//", "/*", "#")) return "a client file has no room for comments";
  if (small == "true" || small == "false" || small == "yes" || small == "no") return word + " must be true or false";
  if (consists_of(word, "0123456789-/.") && std::ranges::count_if(word, [](char c) { return c < '0'; }) > 1) {
    return "dates stand in quotation marks, the year first: \"2025-04-05\"";
  }
  if (consists_of(word, kDigits)) return "numbers that begin with 0 stand in quotation marks: \"" + word + "\"";
  if (static_cast<unsigned char>(word[0]) < 'A') return word + " must be a number alone, such as 1250.50";
  return "quotation marks are missing around " + word;
}

bool has_three_digits(std::string_view text) {
  const std::string_view whole = text.substr(0, text.find('.'));
  return whole.size() == 3 && consists_of(whole, kDigits);
}

bool is_pence(std::string_view text) {
  return text.size() <= 2 && consists_of(text, kDigits);
}

// "58,000" is a number, a comma and three digits; "1234,50" has a comma before the pence. Answers what was meant; empty
// when it is something else.
std::string amount_with_commas(const std::vector<Token>& tokens, std::size_t at) {
  if (at < 2 || !is_number(tokens[at - 2].text)) return "";
  std::string amount(tokens[at - 2].text);
  std::string_view last;
  for (; at < tokens.size() && tokens[at - 2].touches(tokens[at - 1]) && tokens[at - 1].touches(tokens[at]); at += 2) {
    const std::string_view group = tokens[at].text;
    if (!tokens[at - 1].is(',') || !(has_three_digits(group) || is_pence(group))) break;
    amount += group;
    last = group;
  }
  if (!is_pence(last)) return last.empty() ? "" : amount;
  amount = replace_all(amount, ".", "");
  return amount.insert(amount.size() - last.size(), ".");
}

std::string shown(const Token& token) {
  constexpr std::size_t kLongest = 40;
  return std::string(cut_text(token.text, kLongest)) + (token.text.size() > kLongest ? "..." : "");
}

// Goes through the tokens and knows at each what may follow.
class Grammar {
 public:
  explicit Grammar(const std::vector<Token>& tokens) : tokens_(tokens) {}

  std::string first_mistake() {
    for (; at_ < tokens_.size(); ++at_) {
      if (std::string mistake = take(tokens_[at_]); !mistake.empty()) return mistake;
    }
    if (next_ == Next::Nothing) return "";
    if (open_.empty()) return "line 1: the file is empty";
    return not_closed(unclosed_ ? *unclosed_ : *open_.back());
  }

 private:
  enum class Next { Value, Word, Colon, Comma, Nothing };

  std::string take(const Token& token) {
    if (at_ == 0 && !token.is('{') && !token.is('[')) return at(token, "the file must begin with a curly bracket");
    if (token.is_text() && !token.is_closed_text()) return at(token, "a closing quotation mark is missing");
    if (next_ == Next::Nothing) return after_the_end();
    if (token.is('}') || token.is(']')) return close(token);
    if (token.is(',')) return take_comma(token);
    if (token.is(':')) return take_colon(token);
    if (next_ == Next::Comma) return lacks_comma(token);
    if (next_ == Next::Colon) return lacks_colon();
    return next_ == Next::Word ? take_word(token) : take_value(token);
  }

  std::string close(const Token& token) {
    const Token& opened = *open_.back();
    if (opened.is('{') != token.is('}')) return not_closed(opened);
    if (next_ == Next::Colon || before().is(':')) return lacks_value();
    // Whoever indents a closing bracket has the line of its opening one in mind.
    if (!unclosed_ && token.begins_line && token.indent < opened.indent) unclosed_ = &opened;
    open_.pop_back();
    return go_on();
  }

  std::string take_comma(const Token& token) {
    if (next_ == Next::Colon || before().is(':')) return lacks_value();
    if (next_ != Next::Comma) return at(token, "a comma too many");
    next_ = open_.back()->is('{') ? Next::Word : Next::Value;
    return "";
  }

  std::string take_colon(const Token& token) {
    if (next_ != Next::Colon) return stray_colon(token);
    next_ = Next::Value;
    return "";
  }

  std::string stray_colon(const Token& token) const {
    if (open_.back()->is('{')) return at(token, "a colon too many");
    const bool begins_list = at_ > 1 && tokens_[at_ - 2].is('[');
    return begins_list ? at(before(), "a curly bracket is missing before " + shown(before()))
                       : not_closed(*open_.back());
  }

  std::string take_word(const Token& token) {
    if (const std::string amount = amount_with_commas(tokens_, at_); !amount.empty()) {
      return at(token, "amounts have no commas: " + amount);
    }
    if (!token.is_bare() && !token.is_text())
      return at(token, "a word must stand before this bracket, such as \"2025\":");
    const std::string wrong = token.is_bare() ? wrong_without_marks(token) : "";
    if (!wrong.empty()) return at(token, wrong);
    if (token.is_bare()) return at(token, "quotation marks are missing around " + shown(token));
    next_ = Next::Colon;
    return "";
  }

  std::string take_value(const Token& token) {
    if (token.is('{') || token.is('[')) {
      open_.push_back(&token);
      next_ = token.is('{') ? Next::Word : Next::Value;
      return "";
    }
    const std::string wrong = token.is_text() ? "" : wrong_without_marks(token);
    return wrong.empty() ? go_on() : at(token, wrong);
  }

  std::string lacks_comma(const Token& token) const {
    const bool is_number_apart = before().is_bare() && has_three_digits(token.text);
    if (is_number_apart) return at(token, "amounts have no spaces: " + std::string(before().text) + shown(token));
    if (runs_on(before())) return at(before(), "a quotation mark is missing before or after " + shown(before()));
    if (before().is_text() && token.is_bare() && before().touches(token)) {
      return at(token, "a quotation mark inside a text needs a backslash before it: \\\"");
    }
    return at(before(), "a comma is missing between " + shown(before()) + " and " + shown(token));
  }

  std::string lacks_colon() const {
    if (runs_on(before())) return at(before(), "a quotation mark is missing before or after " + shown(before()));
    return at(before(), "a colon is missing after " + shown(before()));
  }

  // A text that went on to the next quotation mark, since its own was missing.
  static bool runs_on(const Token& token) {
    const std::string_view said = token.is_text() ? trim(token.text.substr(1, token.text.size() - 2)) : "";
    return said.ends_with(',') || said.ends_with(':') || said.starts_with(',') || said.starts_with(':');
  }

  std::string lacks_value() const {
    const Token& word = next_ == Next::Colon ? before() : tokens_[at_ - 2];
    return at(word, shown(word) + " has no value");
  }

  std::string after_the_end() const {
    return at(before(), "this bracket closes the whole file, but more follows: a closing bracket is one too many");
  }

  std::string not_closed(const Token& opened) const {
    return at(opened, "the bracket " + shown(opened) + " isn't closed");
  }

  std::string go_on() {
    next_ = open_.empty() ? Next::Nothing : Next::Comma;
    return "";
  }

  const Token& before() const { return tokens_[at_ - 1]; }
  static std::string at(const Token& token, const std::string& problem) {
    return "line " + std::to_string(token.line) + ": " + problem;
  }

  const std::vector<Token>& tokens_;
  std::size_t at_ = 0;
  std::vector<const Token*> open_;
  const Token* unclosed_ = nullptr;
  Next next_ = Next::Value;
};

}  // namespace

std::string syntax_mistake(std::string_view text) {
  const bool is_utf_16 = text.find('\0') != std::string_view::npos;
  if (is_utf_16) return "line 1: save the file with the encoding UTF-8";
  const std::vector<Token> tokens = tokens_of(text);
  return Grammar(tokens).first_mistake();
}

std::string mistake_in_loss(std::string_view amount) {
  const auto begins_with = [&](auto... signs) { return (amount.starts_with(signs) || ...); };
  const bool is_loss = begins_with("(", "–", "—", "−") && consists_of(amount, "0123456789.,£()–—− ");
  return is_loss ? "must be a number without brackets or a long dash: a loss is -5000, a cost or a tax 5000" : "";
}

std::string without_points_between_thousands(std::string_view number) {
  static const std::regex kWithPoints(R"(-?[1-9]\d{0,2}(\.\d{3}){1,4})");
  const std::string written(number);
  return std::regex_match(written, kWithPoints) ? replace_all(written, ".", "") : "";
}

}  // namespace quay
