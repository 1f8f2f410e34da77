#include "taxdata/formulas/rules_file.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <set>

#include "platform/text/text.h"
#include "rules/rates.h"
#include "taxdata/formulas/box_writer.h"

namespace quay {
namespace {

// A definition with the indented lines that continue it.
struct Statement {
  std::string place;
  std::string note;  // the comment right above it
  std::string text;
};

std::vector<Statement> read_statements(const std::filesystem::path& path) {
  std::ifstream file(path);
  if (!file) throw FormulaError("There is no file " + path.string());
  std::vector<Statement> statements;
  std::string note;
  int number = 0;
  for (std::string line; std::getline(file, line);) {
    ++number;
    const std::size_t comment = std::min(line.find('#'), line.size());
    const std::string text(trim(std::string_view(line).substr(0, comment)));
    if (text.empty()) {
      note = comment < line.size() ? note + line.substr(comment + 1) + "\n" : "";
    } else if (std::isspace(static_cast<unsigned char>(line.front())) && !statements.empty()) {
      statements.back().text += " " + text;
    } else {
      statements.push_back({path.string() + ":" + std::to_string(number), std::move(note), text});
      note.clear();
    }
  }
  return statements;
}

std::string xml_comment(const std::string& note) {
  const std::string lines = replace_all(replace_all(std::string(trim(note)), "--", "- "), "\n", "\n        ");
  return lines.empty() ? "" : "    <!-- " + lines + " -->\n";
}

std::int32_t id_in(std::string_view text) {
  text = trim(text);
  std::int32_t id = 0;
  const auto read = std::from_chars(text.data(), text.data() + text.size(), id);
  if (read.ec != std::errc() || read.ptr != text.data() + text.size()) {
    throw FormulaError("\"" + std::string(text) + "\" is no number of a figure");
  }
  return id;
}

// Takes "from 2014 until 2015:", either half of it, or "in 2017:" off the beginning of a line, and answers whether the
// line holds in the tax year.
bool take_years(std::string& text, int tax_year) {
  const std::size_t colon = text.find(':');
  if (colon == std::string::npos || colon > text.find('=')) return true;
  const std::vector<std::string> words = split(CollapseSpaces(text.substr(0, colon)), ' ');
  bool holds = true;
  for (std::size_t at = 0; at < words.size(); at += 2) {
    const std::string& bound = words[at];
    const bool is_year = at + 1 < words.size() && words[at + 1].size() == 4 &&
                         words[at + 1].find_first_not_of("0123456789") == std::string::npos;
    if (!is_year || (bound != "from" && bound != "until" && bound != "in")) {
      throw FormulaError("Write the years of a line as from 2014:, until 2015:, from 2014 until 2015: or in 2017:");
    }
    const int year = std::stoi(words[at + 1]);
    holds = holds && (bound == "until" || tax_year >= year) && (bound == "from" || tax_year <= year);
  }
  text = std::string(trim(std::string_view(text).substr(colon + 1)));
  return holds;
}

class RulesReader {
 public:
  RulesReader(int tax_year, const FigureTables& figures) : figures_(figures), rates_(GetRates(tax_year)) {
    names_["tax year"] = {Meaning::Kind::Constant, "", static_cast<double>(tax_year), "every year", true};
  }

  void read(const std::filesystem::path& path, bool piece_holds) {
    if (!files_.insert({path, case_}).second) throw FormulaError(path.string() + " is included already");
    for (Statement& statement : read_statements(path)) {
      try {
        const bool line_holds = take_years(statement.text, rates_.tax_year());
        take(statement, path, piece_holds && line_holds);
      } catch (const std::runtime_error& error) {
        report(statement.place, error.what());
      }
    }
  }

  ComputationText finish(const std::string& source) {
    drop_unused_of_cases();
    std::string boxes;
    for (const WrittenBox& box : boxes_) boxes += box.text;

    const bool has_mistakes = !errors_.empty();
    for (const auto& [name, meaning] : names_) {
      if (meaning.kind != Meaning::Kind::Box || meaning.used || has_mistakes) continue;
      report(meaning.place, "Nothing uses \"" + name + "\". If it is only there to be looked at, write show before it");
    }
    return {"<!-- Made from " + source + " and the pieces that it includes. Change those, not this file. -->\n" +
                "<TaxComputation>\n  <Boxes>\n" + boxes + unseen_data_box() + "  </Boxes>\n  <StoreData>\n" + stores_ +
                "  </StoreData>\n</TaxComputation>\n",
            errors_, figure_numbers()};
  }

 private:
  struct WrittenBox {
    std::string name;
    std::string text;
    std::set<std::string> names;  // that stand in its formula
    bool of_case = false;
  };

  // A piece that is worked out again for another case has more boxes than the case needs.
  void drop_unused_of_cases() {
    std::set<std::string> needed = stored_;
    for (auto box = boxes_.rbegin(); box != boxes_.rend(); ++box) {
      if (box->of_case && !needed.contains(box->name)) {
        box->text.clear();
      } else {
        needed.insert(box->names.begin(), box->names.end());
      }
    }
  }

  std::map<std::string, std::int32_t> figure_numbers() const {
    std::map<std::string, std::int32_t> numbers;
    for (const auto& [name, meaning] : names_) {
      if (!meaning.data_ids.empty()) numbers[name] = std::stoi(meaning.data_ids);
    }
    return numbers;
  }

  void report(const std::string& place, const std::string& text) { errors_.push_back(place + ": " + text); }

  void take(const Statement& statement, const std::filesystem::path& path, bool holds) {
    const std::string& text = statement.text;
    const std::string keyword = text.substr(0, text.find(' '));
    if (keyword == "include") return include(std::string(trim(text.substr(keyword.size()))), path, holds);
    const std::size_t equals = text.find('=');
    if (equals == std::string::npos) throw FormulaError("This line gives no name a value: it has no \"=\"");
    const std::string value(trim(std::string_view(text).substr(equals + 1)));
    const std::string left(trim(std::string_view(text).substr(0, equals)));
    const std::string rest(trim(std::string_view(left).substr(std::min(keyword.size(), left.size()))));
    const bool is_figure = keyword == "client" || keyword == "given" || keyword == "official" || keyword == "published";
    const std::string& name = is_figure || keyword == "show" ? rest : left;
    if (keyword == "function") {
      define_function(rest, value);
    } else if (!holds) {
      if (!is_figure) note_use_in_other_years(value);
      if (keyword != "store") define_absent(name, statement.place);
    } else if (is_figure) {
      define(name, figure(keyword, value, statement.place));
    } else if (keyword == "store") {
      if (case_.empty()) add_store(id_in(rest), value);
    } else {
      add_box(name, value, statement, keyword == "show");
    }
  }

  Meaning figure(const std::string& keyword, const std::string& value, const std::string& place) const {
    if (keyword == "published") return {Meaning::Kind::Constant, "", published(value), place};
    const std::string ids = data_ids(value);
    if (keyword == "official") check_year_has_rates(ids);
    return {keyword == "client" ? Meaning::Kind::Client : Meaning::Kind::Given, ids, 0, place};
  }

  // The program hands out 0 for a rate that the year's figures lack.
  void check_year_has_rates(const std::string& ids) const {
    for (const std::string& id : split(ids, '+')) {
      if (find_getter(figures_.data, id_in(id))() == 0) report_missing("rate " + id);
    }
  }

  [[noreturn]] void report_missing(const std::string& what) const {
    throw FormulaError("The year " + std::to_string(rates_.tax_year()) + " has no " + what +
                       ". If that is right, write the years that have it before the line");
  }

  // A box that only other years need is no forgotten amount.
  void note_use_in_other_years(const std::string& value) {
    std::set<std::string> used;
    collect_names(in_case(parse_formula(value, functions_)), used);
    for (const std::string& name : used) {
      const auto known = names_.find(name);
      if (known != names_.end() && known->second.kind == Meaning::Kind::Box) known->second.used = true;
    }
  }

  // In another case the name goes on standing for what it is in the client's own.
  void define_absent(const std::string& name, const std::string& place) {
    if (!case_.empty() && names_.contains(CollapseSpaces(name))) return;
    names_.emplace(CollapseSpaces(name) + case_, Meaning{Meaning::Kind::Absent, "", 0, place});
  }

  // "tax", or "tax with the gain" for the same rules in another case.
  void include(const std::string& what, const std::filesystem::path& path, bool holds) {
    const std::size_t blank = std::min(what.find(' '), what.size());
    const std::string outer = case_;
    if (blank < what.size()) {
      if (!what.substr(blank).starts_with(" with "))
        throw FormulaError("Write include PIECE, or include PIECE with CASE");
      case_ = what.substr(blank);
    }
    try {
      read(path.parent_path() / (what.substr(0, blank) + ".rules"), holds);
    } catch (...) {
      case_ = outer;
      throw;
    }
    case_ = outer;
  }

  // In another case a name stands for what that case has by it, if it has any.
  Formula in_case(Formula formula) const {
    if (formula.kind == Formula::Kind::Name && names_.contains(formula.word + case_)) formula.word += case_;
    for (Formula& part : formula.parts) part = in_case(std::move(part));
    return formula;
  }

  void define(const std::string& name, const Meaning& meaning) {
    const Formula parsed = parse_formula(name);
    if (parsed.kind != Formula::Kind::Name) throw FormulaError("\"" + name + "\" can't be a name");
    const auto [known, is_new] = names_.emplace(parsed.word + case_, meaning);
    if (is_new) return;
    if (known->second.kind != Meaning::Kind::Absent || known->second.used) {
      throw FormulaError("\"" + known->first + "\" has a value already, from " + known->second.place);
    }
    known->second = meaning;
  }

  // "NAME(part, another part)"
  void define_function(const std::string& head, const std::string& body) {
    if (!case_.empty()) return;  // known already, and its names take their values where it is used
    const std::size_t bracket = std::min(head.find('('), head.size());
    const std::string name(trim(std::string_view(head).substr(0, bracket)));
    if (name.empty() || !head.ends_with(')'))
      throw FormulaError("Write the name and parts of a function as NAME(a, b)");
    NamedFunction function;
    for (const std::string& part : split(head.substr(bracket + 1, head.size() - bracket - 2), ',')) {
      function.parameters.push_back(CollapseSpaces(trim(part)));
    }
    function.body = parse_formula(body, functions_);
    check_names(function.body, function.parameters);
    if (!functions_.emplace(name, std::move(function)).second) throw FormulaError(name + " is a function already");
  }

  static void collect_names(const Formula& formula, std::set<std::string>& names) {
    if (formula.kind == Formula::Kind::Name) names.insert(formula.word);
    for (const Formula& part : formula.parts) collect_names(part, names);
  }

  void check_names(const Formula& formula, const std::vector<std::string>& parameters) const {
    const bool is_name = formula.kind == Formula::Kind::Name;
    if (is_name && !names_.contains(formula.word) &&
        std::find(parameters.begin(), parameters.end(), formula.word) == parameters.end()) {
      throw FormulaError("There is no \"" + formula.word + "\" above this line");
    }
    for (const Formula& part : formula.parts) check_names(part, parameters);
  }

  void add_box(const std::string& name, const std::string& value, const Statement& statement, bool shown) {
    // Known only from here on, and also when its formula is faulty, so that one mistake is reported once.
    WrittenBox box{CollapseSpaces(name) + case_, "", {}, !case_.empty()};
    std::string fault;
    try {
      const Formula formula = in_case(parse_formula(value, functions_));
      collect_names(formula, box.names);
      box.text = (box.of_case ? "" : xml_comment(statement.note)) + write_box(box.name, formula, names_, unseen_data_);
    } catch (const FormulaError& error) {
      fault = error.what();
    }
    define(name, {Meaning::Kind::Box, "", 0, statement.place, shown || box.of_case || !fault.empty()});
    if (!fault.empty()) throw FormulaError(fault);
    boxes_.push_back(std::move(box));
  }

  void add_store(std::int32_t id, std::string_view value) {
    const bool negative = value.starts_with('-');
    const std::string name = CollapseSpaces(trim(value.substr(negative ? 1 : 0)));
    const auto box = names_.find(name);
    if (box != names_.end() && box->second.kind == Meaning::Kind::Absent) return;
    if (box == names_.end() || box->second.kind != Meaning::Kind::Box) {
      throw FormulaError("There is no \"" + name + "\" worked out above this line");
    }
    if (!find_store(figures_.results, id))
      throw FormulaError("There is no result with the number " + std::to_string(id));
    box->second.used = true;
    stored_.insert(name);
    stores_ += "    <Data box=\"" + escape_xml(name) + "\" operation=\"" + (negative ? "minus" : "add") + "\">" +
               std::to_string(id) + "</Data>\n";
  }

  std::string data_ids(const std::string& value) const {
    std::string ids;
    for (const std::string& part : split(value, '+')) {
      const std::int32_t id = id_in(part);
      if (!find_getter(figures_.data, id))
        throw FormulaError("There is no figure with the number " + std::to_string(id));
      ids += (ids.empty() ? "" : "+") + std::to_string(id);
    }
    return ids;
  }

  // Percentages become fractions.
  double published(const std::string& path) const {
    const auto figure = rates_.find_figure(path);
    if (!figure) report_missing(path);
    const bool percent = path.find("percent", path.rfind('.') + 1) != std::string::npos;
    return parse_formula(number_text(*figure) + (percent ? "%" : "")).number;
  }

  std::string unseen_data_box() const {
    if (unseen_data_.empty()) return "";
    std::string ids;
    for (const std::string& some : unseen_data_) ids += (ids.empty() ? "" : "+") + some;
    return "    <!-- Adds nothing. These figures stand only inside calculations, where they wouldn't count as data of "
           "the\n"
           "         client. -->\n"
           "    <Box Number=\"other figures of the client\" constraint=\"\" rounding=\"\">\n"
           "      <Calculation type=\"data\" operation=\"none\">" +
           ids + "</Calculation>\n    </Box>\n";
  }

  const FigureTables& figures_;
  const RatesData rates_;
  Names names_;
  NamedFunctions functions_;
  std::set<std::pair<std::filesystem::path, std::string>> files_;  // with the case for which they were read
  std::string case_;                                               // what its names end in; empty for the client's own
  std::set<std::string> unseen_data_;
  std::vector<WrittenBox> boxes_;
  std::string stores_;
  std::set<std::string> stored_;  // the boxes whose value they take
  std::vector<std::string> errors_;
};

}  // namespace

ComputationText write_computation(const std::filesystem::path& rules, int tax_year, const FigureTables& figures) {
  RulesReader reader(tax_year, figures);
  reader.read(rules, true);
  return reader.finish(rules.filename().string());
}

}  // namespace quay
