#include "taxdata/formulas/formula.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>

#include "platform/text/text.h"

namespace quay {
namespace {

constexpr std::string_view kComparisonSigns[] = {">=", "<=", "<>", ">", "<", "="};

struct Function {
  std::string_view name;
  std::size_t least, most;  // parts
};
constexpr Function kFunctions[] = {{"IF", 3, 3},   {"AND", 2, 99},      {"OR", 2, 99},    {"MIN", 2, 99},
                                   {"MAX", 2, 99}, {"ROUNDDOWN", 2, 2}, {"ROUNDUP", 2, 2}};

bool is_letter(char c) {
  return std::isalpha(static_cast<unsigned char>(c)) != 0;
}
bool is_digit(char c) {
  return std::isdigit(static_cast<unsigned char>(c)) != 0;
}

class Parser {
 public:
  Parser(std::string_view text, const NamedFunctions& functions) : text_(text), functions_(functions) {}

  Formula parse() {
    Formula formula = sum();
    if (!at_end()) throw FormulaError("Nothing was expected where \"" + std::string(text_.substr(at_)) + "\" begins");
    return formula;
  }

 private:
  bool at_end() {
    while (at_ < text_.size() && std::isspace(static_cast<unsigned char>(text_[at_]))) ++at_;
    return at_ == text_.size();
  }

  bool take(std::string_view symbol) {
    if (at_end() || !text_.substr(at_).starts_with(symbol)) return false;
    at_ += symbol.size();
    return true;
  }

  void expect(std::string_view symbol) {
    if (!take(symbol)) throw FormulaError("\"" + std::string(symbol) + "\" is missing" + where());
  }

  std::string where() { return at_end() ? " at the end" : " before \"" + std::string(text_.substr(at_)) + "\""; }

  Formula condition() {
    Formula left = sum();
    for (const std::string_view comparison : kComparisonSigns) {
      if (take(comparison)) return operation(comparison, {std::move(left), sum()});
    }
    return left;
  }

  Formula sum() {
    Formula left = product();
    while (true) {
      const std::string_view word = take("+") ? "+" : take("-") ? "-" : "";
      if (word.empty()) return left;
      left = operation(word, {std::move(left), product()});
    }
  }

  Formula product() {
    Formula left = factor();
    while (true) {
      const std::string_view word = take("*") ? "*" : take("/") ? "/" : "";
      if (word.empty()) return left;
      left = operation(word, {std::move(left), factor()});
    }
  }

  Formula factor() {
    if (++depth_ > 100) throw FormulaError("There are too many brackets in one another");
    Formula formula = single_factor();
    --depth_;
    return formula;
  }

  Formula single_factor() {
    if (take("(")) {
      Formula inner = sum();
      expect(")");
      return inner;
    }
    if (take("-")) return operation("-", {number(0), factor()});
    if (at_end()) throw FormulaError("Something is missing at the end");
    if (is_digit(text_[at_])) return literal();
    if (!is_letter(text_[at_])) throw FormulaError("Something is missing" + where());
    const std::string name = take_name();
    return take("(") ? call(name) : Formula{Formula::Kind::Name, name, 0, {}};
  }

  // A word that follows directly on a hyphen belongs to the name; a minus sign has a blank before it.
  std::string take_name() {
    const std::size_t start = at_;
    while (at_ < text_.size()) {
      const char c = text_[at_];
      const bool hyphen = c == '-' && text_[at_ - 1] != ' ' && at_ + 1 < text_.size() && text_[at_ + 1] != ' ';
      if (!is_letter(c) && !is_digit(c) && !hyphen && c != ' ' && c != '\'') break;
      ++at_;
    }
    return CollapseSpaces(trim(text_.substr(start, at_ - start)));
  }

  Formula literal() {
    const std::size_t start = at_;
    while (at_ < text_.size() && (is_digit(text_[at_]) || text_[at_] == '.')) ++at_;
    std::string digits(text_.substr(start, at_ - start));
    if (at_ + 1 < text_.size() && text_[at_] == ',' && is_digit(text_[at_ + 1])) {
      throw FormulaError("Write thousands without a comma, and a blank after a comma that separates two figures");
    }
    if (take("%")) digits += "e-2";
    double value = 0;
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (read.ec != std::errc() || read.ptr != digits.data() + digits.size()) {
      throw FormulaError("\"" + digits + "\" is no number");
    }
    return number(value);
  }

  Formula call(const std::string& name) {
    if (const auto named = functions_.find(name); named != functions_.end()) return call_named(name, named->second);
    const auto* function = std::find_if(std::begin(kFunctions), std::end(kFunctions),
                                        [&](const Function& known) { return known.name == name; });
    if (function == std::end(kFunctions)) throw FormulaError("There is no function " + name);
    const bool logical = name == "AND" || name == "OR";
    std::vector<Formula> parts;
    do {
      parts.push_back(logical || (name == "IF" && parts.empty()) ? condition() : sum());
    } while (take(","));
    expect(")");
    if (parts.size() < function->least || parts.size() > function->most) {
      throw FormulaError(name + " takes " + std::to_string(function->least) +
                         (function->most > function->least ? " parts or more" : " parts") + ", separated by commas");
    }
    return logical ? decide(name == "AND", parts) : operation(name, std::move(parts));
  }

  Formula call_named(const std::string& name, const NamedFunction& function) {
    std::map<std::string, Formula> arguments;
    std::size_t count = 0;
    do {
      Formula argument = sum();
      if (count < function.parameters.size()) arguments[function.parameters[count]] = std::move(argument);
      ++count;
    } while (take(","));
    expect(")");
    if (count != function.parameters.size()) {
      throw FormulaError(name + " takes " + std::to_string(function.parameters.size()) +
                         (function.parameters.size() == 1 ? " part" : " parts, separated by commas"));
    }
    return replace_names(function.body, arguments);
  }

  static Formula replace_names(Formula formula, const std::map<std::string, Formula>& replacements) {
    if (formula.kind == Formula::Kind::Name) {
      const auto replacement = replacements.find(formula.word);
      return replacement == replacements.end() ? formula : replacement->second;
    }
    for (Formula& part : formula.parts) part = replace_names(std::move(part), replacements);
    return formula;
  }

  // AND(a, b) is IF(a, IF(b, 1, 0), 0), and OR(a, b) is IF(a, 1, IF(b, 1, 0)).
  static Formula decide(bool all, const std::vector<Formula>& conditions) {
    Formula result = number(all ? 1 : 0);
    for (auto part = conditions.rbegin(); part != conditions.rend(); ++part) {
      result = all ? operation("IF", {*part, std::move(result), number(0)})
                   : operation("IF", {*part, number(1), std::move(result)});
    }
    return result;
  }

  const std::string_view text_;
  const NamedFunctions& functions_;
  std::size_t at_ = 0;
  int depth_ = 0;
};

int binding(const Formula& formula) {
  if (formula.kind != Formula::Kind::Operation) return 3;
  if (formula.word == "*" || formula.word == "/") return 2;
  if (formula.word == "+" || formula.word == "-") return 1;
  return is_letter(formula.word.front()) ? 3 : 0;
}

std::string bracketed(const Formula& part, int least_binding) {
  const std::string text = to_text(part);
  return binding(part) < least_binding ? "(" + text + ")" : text;
}

}  // namespace

Formula number(double value) {
  Formula formula;
  formula.number = value;
  return formula;
}

Formula operation(std::string_view word, std::vector<Formula> parts) {
  Formula formula;
  formula.kind = Formula::Kind::Operation;
  formula.word = word;
  formula.parts = std::move(parts);
  return formula;
}

Formula parse_formula(std::string_view text, const NamedFunctions& functions) {
  return Parser(text, functions).parse();
}

std::string number_text(double number) {
  std::array<char, 400> digits;
  const auto end = std::to_chars(digits.begin(), digits.end(), number, std::chars_format::fixed).ptr;
  return std::string(digits.begin(), end);
}

std::string to_text(const Formula& formula) {
  if (formula.kind == Formula::Kind::Number) return number_text(formula.number);
  if (formula.kind == Formula::Kind::Name) return formula.word;
  if (!is_letter(formula.word.front())) {
    const int own = binding(formula);
    return bracketed(formula.parts[0], own) + " " + formula.word + " " + bracketed(formula.parts[1], own + 1);
  }
  std::string text = formula.word + "(";
  for (const Formula& part : formula.parts) text += (&part == &formula.parts.front() ? "" : ", ") + to_text(part);
  return text + ")";
}

}  // namespace quay
