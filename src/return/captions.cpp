#include "return/captions.h"

#include <vector>

#include "platform/text/text.h"
#include "return/document_format.h"

namespace quay {
namespace {

constexpr std::string_view kBlocks = "each ", kEndOfNames = ": ", kLastYear = " until ";

struct Captions {
  std::map<std::string, std::string, std::less<>> titles;  // of the pages
  std::map<std::string, EntryCaption> entries;             // by their paths
};

class CaptionReader {
 public:
  Captions read() && {
    for (const std::string& line : lines_of_return_table("captions.txt")) {
      const std::size_t indent = line.find_first_not_of(' ');
      const std::string words = line.substr(indent);
      ++place_;
      indent == 0   ? read_page(words)
      : indent == 2 ? read_heading(words)
      : indent == 4 ? read_line(words)
                    : read_code(words);
    }
    return std::move(captions_);
  }

 private:
  // A heading, and the group of its entries.
  struct Group {
    std::shared_ptr<const CaptionHeading> heading;
    std::string path;
  };

  void read_page(const std::string& words) {
    page_ = words.substr(0, words.find(' '));
    captions_.titles[page_] = words.substr(page_.size() + 1);
  }

  void read_heading(const std::string& words) {
    if (line_) groups_.clear();
    line_.reset();
    const bool has_blocks = words.starts_with(kBlocks);
    const std::string rest = words.substr(has_blocks ? kBlocks.size() : 0);
    const std::size_t end = rest.find(kEndOfNames);
    const bool has_path = end != std::string::npos;
    groups_.push_back(
        {std::make_shared<CaptionHeading>(has_path ? rest.substr(end + kEndOfNames.size()) : rest, has_blocks, place_),
         has_path ? page_ + rest.substr(0, end) : page_});
  }

  void read_line(const std::string& words) {
    const std::size_t end = words.find(kEndOfNames);
    line_ = std::make_shared<CaptionLine>(words.substr(end + kEndOfNames.size()), std::map<std::string, std::string>(),
                                          place_);
    int place = 0;
    for (const std::string& name : split(words.substr(0, end), '|')) {
      ++place;
      for (const Group& group : groups_) {
        const std::string path = name.starts_with('/') ? name : group.path + name;
        captions_.entries[run_together(path)] = {group.heading, line_, place};
      }
    }
  }

  void read_code(const std::string& words) {
    if (words.ends_with(".txt")) {
      for (const std::string& line : lines_of_return_table(words.c_str())) read_code(line);
    } else {
      const std::size_t end = words.find(' ');
      line_->codes.emplace(words.substr(0, end), words.substr(end + 1));
    }
  }

  Captions captions_;
  std::string page_;
  std::vector<Group> groups_;
  std::shared_ptr<CaptionLine> line_;
  int place_ = 0;
};

const Captions& captions() {
  static const Captions all = CaptionReader().read();
  return all;
}

std::string path_of_entry(const std::string& group, const std::string& element, int tax_year) {
  std::string in_document;
  for (const ElementFormat* step : place_of_entry(group, element, tax_year).value_or(ElementPath())) {
    in_document += step->name;
  }
  if (!in_document.empty()) return in_document;
  for (const std::string& path : spellings_of_entry(group, element)) {
    if (captions().entries.contains(path)) return path;
  }
  return run_together(group + element);
}

}  // namespace

std::optional<EntryCaption> find_caption(const std::string& path) {
  const auto found = captions().entries.find(path);
  return found == captions().entries.end() ? std::nullopt : std::optional(found->second);
}

std::string path_of_caption(const std::string& group, const std::string& element, int tax_year) {
  const std::string path = path_of_entry(group, element, tax_year), of_earlier_years = path + std::string(kLastYear);
  const auto earlier = captions().entries.lower_bound(of_earlier_years + std::to_string(tax_year));
  return earlier != captions().entries.end() && earlier->first.starts_with(of_earlier_years) ? earlier->first : path;
}

std::string words_for_entry(const std::string& path) {
  const auto caption = find_caption(path);
  return caption ? caption->heading->words + ", " + caption->line->words : path;
}

std::string words_for_group(const std::string& path) {
  const auto first = captions().entries.lower_bound(path);
  return first != captions().entries.end() && first->first.starts_with(path) ? first->second.heading->words : path;
}

std::string_view title_of_page(std::string_view code) {
  const auto found = captions().titles.find(code);
  return found == captions().titles.end() ? std::string_view() : found->second;
}

}  // namespace quay
