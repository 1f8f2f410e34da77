#include "taxdata/formulas/box_writer.h"

#include <map>
#include <vector>

#include "platform/text/text.h"

namespace quay {
namespace {

constexpr std::size_t kLongestName = 24;  // of a calculation that is called as its formula

// A reference as a computation file writes it: the type attribute and the text.
struct Reference {
  std::string type;
  std::string text;
};

std::string element(const std::string& name, const Reference& reference) {
  return "<" + name + " type=\"" + reference.type + "\">" + escape_xml(reference.text) + "</" + name + ">";
}

class BoxWriter {
 public:
  BoxWriter(Names& names, std::set<std::string>& unseen_data) : names_(names), unseen_data_(unseen_data) {}

  std::string write(const std::string& name, const Formula& formula) {
    const Formula* sum = &formula;
    const std::string rounding = take_rounding(sum);
    const bool non_negative = take_floor(sum);
    add_terms(*sum, true);
    return "    <Box Number=\"" + escape_xml(name) + "\" constraint=\"" + (non_negative ? "NonNegative" : "") +
           "\" rounding=\"" + rounding + "\">\n" + terms_ + calculations_ + "    </Box>\n";
  }

 private:
  static std::string take_rounding(const Formula*& formula) {
    const struct {
      std::string_view function;
      double places;
      const char* rounding;
    } roundings[] = {{"ROUNDDOWN", 0, "Trunc"},
                     {"ROUNDDOWN", 2, "Trunc2dp"},
                     {"ROUNDDOWN", 4, "Trunc4dp"},
                     {"ROUNDUP", 0, "RoundUp"},
                     {"ROUNDUP", 2, "RoundUp2dp"}};
    for (const auto& known : roundings) {
      if (!formula->is(known.function) || !formula->parts[1].is_number(known.places)) continue;
      formula = &formula->parts[0];
      return known.rounding;
    }
    return "";
  }

  // MAX(0, x) is a constraint of the format.
  static bool take_floor(const Formula*& formula) {
    if (!formula->is("MAX") || formula->parts.size() != 2) return false;
    for (const std::size_t zero : {0, 1}) {
      if (!formula->parts[zero].is_number(0)) continue;
      formula = &formula->parts[1 - zero];
      return true;
    }
    return false;
  }

  void add_terms(const Formula& formula, bool add) {
    if (formula.is("+") || formula.is("-")) {
      add_terms(formula.parts[0], add);
      add_terms(formula.parts[1], formula.is("+") == add);
    } else if (!formula.is_number(0)) {
      const Meaning* meaning = formula.kind == Formula::Kind::Name ? &find(formula.word) : nullptr;
      if (meaning && meaning->kind == Meaning::Kind::Absent) return;
      const Reference term = meaning ? named(formula.word, *meaning) : refer_to(formula);
      terms_ += "      <Calculation type=\"" + term.type + "\" operation=\"" + (add ? "add" : "minus") + "\"" +
                (meaning && meaning->kind == Meaning::Kind::Given ? " ignoreData=\"true\"" : "") + ">" +
                escape_xml(term.text) + "</Calculation>\n";
    }
  }

  Meaning& find(const std::string& name) {
    const auto found = names_.find(name);
    if (found == names_.end()) throw FormulaError("There is no \"" + name + "\" above this line");
    found->second.used = true;
    return found->second;
  }

  static Reference named(const std::string& name, const Meaning& meaning) {
    if (meaning.kind == Meaning::Kind::Box) return {"box", name};
    if (meaning.data_ids.empty()) return {"const", number_text(meaning.number)};
    return {"data", meaning.data_ids};
  }

  Reference refer_to(const Formula& formula) {
    if (formula.kind == Formula::Kind::Number) return {"const", number_text(formula.number)};
    if (formula.kind == Formula::Kind::Name) {
      const Meaning& meaning = find(formula.word);
      if (meaning.kind == Meaning::Kind::Client) unseen_data_.insert(meaning.data_ids);
      return named(formula.word, meaning);
    }
    if (formula.is("+")) {
      const Reference left = refer_to(formula.parts[0]);
      const Reference right = refer_to(formula.parts[1]);
      // Boxes alone, or figures alone, are added in one reference.
      const auto is_boxes = [](const Reference& part) { return part.type == "box" || part.type == "sum"; };
      if (is_boxes(left) && is_boxes(right)) return {"sum", left.text + "+" + right.text};
      if (left.type == "data" && right.type == "data") return {"data", left.text + "+" + right.text};
    }
    const std::string text = to_text(formula);
    const auto known = names_of_calculations_.find(text);
    if (known != names_of_calculations_.end()) return {"calc", known->second};
    const std::string body = calculation(formula);
    const std::string name =
        text.size() <= kLongestName ? text : "step " + std::to_string(names_of_calculations_.size() + 1);
    names_of_calculations_[text] = name;
    calculations_ += "      <ComplexCalc name=\"" + escape_xml(name) + "\"" + body + "</ComplexCalc>\n";
    return {"calc", name};
  }

  // From the end of the name on.
  std::string calculation(const Formula& formula) {
    const Formula* inner = &formula;
    const bool non_negative = take_floor(inner);
    const std::string constraint = non_negative ? " constraint=\"NonNegative\"" : "";
    const std::pair<std::string_view, std::string> arithmetic[] = {
        {"+", "add"}, {"-", "minus"}, {"*", "multiply"}, {"/", "divide"}};
    for (const auto& [word, type] : arithmetic) {
      if (!inner->is(word)) continue;
      return constraint + "><operation type=\"" + type + "\">" + element("LHS", refer_to(inner->parts[0])) +
             element("RHS", refer_to(inner->parts[1])) + "</operation>";
    }
    if (non_negative) return constraint + "><else>" + element("result", refer_to(*inner)) + "</else>";
    if (formula.is("IF")) return choice(formula.parts[0], refer_to(formula.parts[1]), refer_to(formula.parts[2]));
    if (formula.is("MIN") || formula.is("MAX")) return extreme(formula);
    throw FormulaError(formula.word +
                       " rounds a whole formula, to 0 or 2 places (down also to 4): give this part a line of its own");
  }

  std::string extreme(const Formula& formula) {
    std::vector<Formula> others(formula.parts.begin(), formula.parts.end() - 1);
    const Reference left = refer_to(others.size() == 1 ? others.front() : operation(formula.word, others));
    const Reference right = refer_to(formula.parts.back());
    return condition(formula.is("MIN") ? "lessThan" : "greaterThan", left, right, left, right);
  }

  // Only these comparisons overlook a difference of binary noise, so the others are turned round into them.
  std::string choice(const Formula& question, const Reference& met, const Reference& otherwise) {
    if (question.is(">")) return choice(operation("<=", question.parts), otherwise, met);
    if (question.is("<")) return choice(operation(">=", question.parts), otherwise, met);
    if (question.is("<>")) return choice(operation("=", question.parts), otherwise, met);
    if (question.is(">=") || question.is("<=")) {
      return condition(question.is(">=") ? "greaterThanOrEqual" : "lessThanOrEqual", refer_to(question.parts[0]),
                       refer_to(question.parts[1]), met, otherwise);
    }
    if (!question.is("=")) return choice(operation("=", {question, number(0)}), otherwise, met);
    const Formula& left = question.parts[0];
    const Formula& right = question.parts[1];
    return condition("equal", refer_to(right.is_number(0) ? left : operation("-", {left, right})), {"const", "0"}, met,
                     otherwise);
  }

  static std::string condition(const std::string& comparison, const Reference& left, const Reference& right,
                               const Reference& met, const Reference& otherwise) {
    return "><if comparison=\"" + comparison + "\">" + element("LHS", left) + element("RHS", right) +
           element("result", met) + "</if><else>" + element("result", otherwise) + "</else>";
  }

  Names& names_;
  std::set<std::string>& unseen_data_;
  std::map<std::string, std::string> names_of_calculations_;  // by their formulas
  std::string terms_;
  std::string calculations_;
};

}  // namespace

std::string write_box(const std::string& name, const Formula& formula, Names& names,
                      std::set<std::string>& unseen_data) {
  return BoxWriter(names, unseen_data).write(name, formula);
}

std::string escape_xml(std::string text) {
  const std::pair<const char*, const char*> marks[] = {{"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}};
  for (const auto& [mark, name] : marks) text = replace_all(std::move(text), mark, name);
  return text;
}

}  // namespace quay
