#include "tests/support/page_sums.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

#include "platform/text/text.h"

namespace quay {
namespace {

constexpr double kNoise = 0.001;

// What stands between blanks.
struct Token {
  std::string text;
  int end = 0;  // the place after its last letter
  int blanks_before = 0;
};

std::vector<Token> tokens_of(const std::string& line) {
  std::vector<Token> tokens;
  int place = 0, blanks = 0;
  for (const std::string& text : split(line, ' ')) {
    place += static_cast<int>(character_count(text));
    if (!text.empty()) tokens.push_back({text, place, blanks});
    blanks = text.empty() ? blanks + 1 : 1;
    ++place;
  }
  return tokens;
}

struct Figure {
  double value = 0;
  int end = 0;
  bool has_pence = false, has_sign = false;

  bool stands_at(int place) const { return std::abs(end - place) <= 2; }  // brackets hang over
  bool leaves_out_pence_at(int place) const { return !has_pence && end + 3 == place; }
};

// "(£1,234.50)". A year or a reference has neither commas nor pence.
std::optional<Figure> figure_from(const Token& token) {
  std::string digits = replace_all(token.text, "£", "");
  const bool has_sign = digits != token.text;
  const bool is_in_brackets = digits.starts_with('(') && digits.ends_with(')');
  const bool is_negative = is_in_brackets || digits.starts_with('-');
  if (is_negative) digits = digits.substr(1, digits.size() - (is_in_brackets ? 2 : 1));
  if (digits.find_first_of("0123456789") != 0 || digits.find_first_not_of("0123456789,.") != digits.npos) return {};
  const bool has_pence = digits.find('.') != digits.npos;
  if (!std::isdigit(digits.back()) || (!has_pence && digits.size() > 3 && digits[digits.size() - 4] != ',')) return {};
  return Figure{std::stod(replace_all(digits, ",", "")) * (is_negative ? -1 : 1), token.end, has_pence, has_sign};
}

struct Row {
  std::string caption;
  std::vector<Figure> figures;
  std::optional<double> amount_at_rate;
  double percent = 0;
  bool may_begin_sum = false;

  bool says(std::string_view words) const { return lower_case(caption).find(words) != std::string::npos; }
  double value_of(const Figure& figure) const {
    return lower_case(caption).starts_with("less") ? -std::abs(figure.value) : figure.value;
  }
};

Row row_from(const std::vector<Token>& tokens) {
  Row row;
  for (std::size_t i = 0; i < tokens.size(); ++i) {
    const bool is_at_rate = i + 2 < tokens.size() && (tokens[i + 1].text == "@" || tokens[i + 1].text == "x") &&
                            tokens[i + 2].text.ends_with('%');
    const auto figure = figure_from(tokens[i]);
    if (figure && is_at_rate) {
      row.amount_at_rate = figure->value;
      row.percent = std::stod(tokens[i + 2].text);
    } else if (figure && (tokens[i].blanks_before > 1 || !row.figures.empty())) {
      row.figures.push_back(*figure);
    } else {
      row.caption += tokens[i].text + " ";
      row.figures.clear();  // they were a part of the caption
    }
  }
  return row;
}

bool is_made_of(const std::vector<Token>& tokens, char letter) {
  return !tokens.empty() && std::ranges::all_of(tokens, [&](const Token& token) {
    return token.text.size() > 2 && token.text.find_first_not_of(letter) == std::string::npos;
  });
}

// The figures of some rows that may make a total.
struct Parts {
  double sum = 0, first = 0;
  bool has_pence = false;

  Parts(std::span<const Row> rows, std::optional<int> column) {
    for (const Row& row : rows) {
      for (const Figure& figure : row.figures) {
        const bool is_part =
            column ? figure.stands_at(*column) || figure.leaves_out_pence_at(*column) : &figure == &row.figures.back();
        if (!is_part) continue;
        sum += row.value_of(figure);
        if (&row == &rows.front()) first = figure.value;
        has_pence |= figure.has_pence;
      }
    }
  }
  bool give(const Figure& total, double value) const {
    return std::abs(total.value - value) < (has_pence && !total.has_pence ? 1 - kNoise : kNoise);
  }
  // Income or profit in whole pounds may stop at nothing.
  bool add_up_to(const Figure& total) const {
    return give(total, sum) || (sum < 0 && first >= 0 && total.value == 0 && !total.has_pence);
  }
  bool come_to(const Figure& total) const {
    return add_up_to(total) || give(total, -sum) || give(total, first - (sum - first));
  }
};

class Reader {
 public:
  std::vector<std::string> read(const std::string& page) {
    for (const std::string& line : split(replace_all(page, "\f", ""), '\n')) {
      line_ = line;
      read_line(tokens_of(line));
    }
    return wrong_;
  }

 private:
  void read_line(const std::vector<Token>& tokens) {
    constexpr std::size_t kAcrossThePage = 40;
    if (line_.starts_with("CLIENT:")) is_tax_computation_ = false;
    if (line_.starts_with("Personal Tax Computation")) is_tax_computation_ = true;
    if (is_tax_computation_ && line_.starts_with("Tax Borne")) in_bands_.emplace();
    if (is_made_of(tokens, '=')) return end_sum();
    if (is_made_of(tokens, '-')) {
      if (tokens.front().text.size() < kAcrossThePage) rules_ = tokens;
      return;
    }
    if (int used = 0, days = 0; std::sscanf(line_.c_str(), " Amount used is %d/%d", &used, &days) == 2) {
      double& whole = open_.at(open_.size() - 1).figures.back().value;
      whole = std::round(whole * used / days);
      return;
    }
    if (tokens.size() == 2 && tokens[0].text == "@" && !open_.empty()) return take_part(std::stod(tokens[1].text));
    Row row = row_from(tokens);
    if (!row.figures.empty()) return read_row(std::move(row));
    follows_break_ = true;
    if (tokens.empty() && (rules_.size() > 1 || !is_tax_computation_)) rules_.clear();  // it closed a table or a sum
  }

  // Of the figure above, which it replaces. The next line may show it in whole pounds.
  void take_part(double percent) {
    open_.back().figures.back().value *= percent / 100;
    rate_was_taken_ = true;
  }

  void read_row(Row row) {
    if (row.amount_at_rate) check_rate(row);
    if (std::exchange(rate_was_taken_, false) && row.figures.back().value == std::floor(row.figures.back().value)) {
      open_.back().figures.back().value = std::floor(open_.back().figures.back().value + kNoise);
    }
    const bool is_choice = (is_tax_computation_ || !rules_.empty()) && (row.says("lower of") || row.says("higher of"));
    const bool is_total = !rules_.empty() || (row.caption.empty() && !row.amount_at_rate && row.figures.size() == 1) ||
                          (is_tax_computation_ && row.says("liability (1)"));
    if (is_choice) {
      check_choice(row);
    } else if (is_total) {
      check_bands();
      check_total(row);
    } else if (is_tax_computation_ && row.figures.size() == 1 && row.figures[0].has_sign) {
      return;  // for information only
    }
    row.may_begin_sum = is_total || is_choice || follows_break_ || open_.empty() ||
                        !open_.back().figures.back().stands_at(row.figures.back().end);
    follows_break_ = is_total;
    rules_.clear();
    open_.push_back(std::move(row));
  }

  void check_rate(const Row& row) {
    const double figure = std::abs(row.figures.back().value), exact = std::abs(*row.amount_at_rate) * row.percent / 100;
    const bool has_pence = *row.amount_at_rate != std::floor(*row.amount_at_rate);  // and may hide half a penny
    const double rounding = figure == std::floor(figure) ? 1 : 0.01 + (has_pence ? row.percent / 10'000 : 0);
    if (std::abs(figure - exact) >= rounding) refuse(strprintf("the rate gives %.2f", exact));
    // The Scottish rate of 2017 is a second tax on income that has its band above.
    if (in_bands_ && !row.says("scottish rate")) in_bands_->push_back(*row.amount_at_rate);
  }

  void check_bands() {
    if (!in_bands_) return;
    const double taxable = ended_.empty() ? 0 : std::max(0.0, ended_.back().figures.back().value);
    const double held = std::accumulate(in_bands_->begin(), in_bands_->end(), 0.0);
    if (std::abs(held - taxable) > 0.01 + kNoise) {
      refuse(strprintf("the bands hold %.2f of %.2f", held, taxable));
    }
    in_bands_.reset();
  }

  void check_choice(const Row& row) {
    if (open_.empty()) open_ = ended_;
    if (open_.size() < 2) return refuse("there aren't two figures to choose from");
    const auto [lower, higher] = std::minmax(open_.back().figures.back().value, open_.rbegin()[1].figures.back().value);
    double chosen = row.says("lower of") ? lower : higher;
    if (!row.figures.back().has_pence) chosen = std::floor(chosen);
    if (std::abs(chosen - row.figures.back().value) > kNoise) refuse(strprintf("the choice is %.2f", chosen));
    open_.resize(open_.size() - 2);
  }

  bool is_total_of(const Row& total, std::span<const Row> rows) const {
    if (total.figures.size() == 1) {
      Figure figure = total.figures[0];
      if (total.says("repayments due"))
        figure.has_pence = figure.value != 0;  // what employers took too much isn't repaid here
      return Parts(rows, {}).come_to(figure) || (!is_tax_computation_ && Parts(rows, figure.end).come_to(figure));
    }
    return std::ranges::all_of(total.figures, [&](const Figure& figure) {
      const bool is_ruled = std::ranges::any_of(rules_, [&](const Token& rule) { return figure.stands_at(rule.end); });
      return !is_ruled || Parts(rows, figure.end).come_to(figure);
    });
  }

  // The total takes the place of the rows that make it.
  void check_total(const Row& total) {
    const Parts all(open_, {});
    if (is_tax_computation_ && total.figures.size() == 1 && total.figures[0].has_sign) {
      const bool is_no_income = total.caption.empty() && all.sum < 0 && total.figures[0].value == 0;
      if (!is_no_income && !all.add_up_to(total.figures[0])) refuse(strprintf("the lines give %.2f", all.sum));
      return open_.clear();
    }
    for (std::size_t first = open_.size() + 1; first-- > 0;) {
      const bool may_begin =
          first == open_.size() ? (follows_break_ && rules_.empty()) || open_.empty() : open_[first].may_begin_sum;
      if (may_begin && is_total_of(total, std::span(open_).subspan(first))) return open_.resize(first);
    }
    refuse(strprintf("no lines above it give that; all that are open give %.2f", all.sum));
    open_.clear();
  }

  void end_sum() {
    ended_ = std::move(open_);
    open_.clear();
    rules_.clear();
  }

  void refuse(const std::string& why) { wrong_.push_back(CollapseSpaces(trim(line_)) + ": " + why); }

  std::string line_;
  std::vector<Row> open_;     // that no total has taken in yet
  std::vector<Row> ended_;    // by the last double rule
  std::vector<Token> rules_;  // above the row that comes next
  bool follows_break_ = false;
  bool rate_was_taken_ = false;
  bool is_tax_computation_ = false;
  std::optional<std::vector<double>> in_bands_;
  std::vector<std::string> wrong_;
};

}  // namespace

std::vector<std::string> wrong_sums(const std::string& page) {
  return Reader().read(page);
}

}  // namespace quay
