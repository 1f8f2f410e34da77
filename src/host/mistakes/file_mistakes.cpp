#include "host/mistakes/file_mistakes.h"

#include <algorithm>
#include <map>

namespace quay {
namespace {

// Many mistakes may name the same words, such as all that are known in a part: "a", "b", "c". Those of an earlier line
// aren't named again.
std::string with_words_named_once(std::string text, int line, std::map<std::string, int>& lines_naming) {
  constexpr std::string_view kBetween = "\", \"";
  constexpr std::size_t kShort = 60;
  const std::size_t second = text.find(kBetween);
  if (second == std::string::npos || second == 0) return text;
  const std::size_t begin = text.rfind('"', second - 1);
  std::size_t end = second;
  while (end != std::string::npos && text.compare(end, kBetween.size(), kBetween) == 0) {
    end = text.find('"', end + kBetween.size());
  }
  if (begin == std::string::npos || end == std::string::npos || end - begin < kShort) return text;
  const std::string words = text.substr(begin, end + 1 - begin);
  const auto [named, is_first] = lines_naming.try_emplace(words, line);
  return is_first ? text : text.replace(begin, words.size(), "those of line " + std::to_string(named->second));
}

}  // namespace

void FileMistakes::add(const ClientFileError& mistake) {
  const std::string_view text = mistake.what();
  if (std::ranges::find(found_, text, &ClientFileError::what) == found_.end()) found_.push_back(mistake);
}

void FileMistakes::add_once(const JsonValue& where, std::string_view problem) {
  const auto is_same = [&](const ClientFileError& told) { return std::string_view(told.what()).ends_with(problem); };
  if (std::ranges::none_of(found_, is_same)) add(where, problem);
}

bool FileMistakes::are_in(std::string_view place) const {
  return std::ranges::any_of(found_, [&](const ClientFileError& mistake) {
    const std::string& found = mistake.place();
    return place.empty() || (found.starts_with(place) && (found.size() == place.size() || found[place.size()] == ',' ||
                                                          found[place.size()] == ' '));
  });
}

bool FileMistakes::are_in(const JsonValue& part) const {
  return are_in(part.place);
}

void FileMistakes::refuse_file() const {
  constexpr std::size_t kMostShown = 25;
  if (found_.empty()) return;
  if (found_.size() == 1) throw found_.front();
  std::vector<ClientFileError> in_order = found_;
  std::ranges::stable_sort(in_order, {}, &ClientFileError::line);
  std::string text = std::to_string(in_order.size()) + " mistakes";
  std::map<std::string, int> lines_naming;
  for (std::size_t i = 0; i < std::min(in_order.size(), kMostShown); ++i) {
    text += "\n  " + with_words_named_once(in_order[i].what(), in_order[i].line(), lines_naming);
  }
  if (in_order.size() > kMostShown) text += "\n  and " + std::to_string(in_order.size() - kMostShown) + " more";
  throw ClientFileError(text);
}

}  // namespace quay
