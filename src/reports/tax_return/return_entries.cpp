#include "reports/tax_return/return_entries.h"

#include <algorithm>
#include <limits>
#include <regex>
#include <tuple>

#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "platform/text/text.h"
#include "reports/computation_report.h"
#include "return/captions.h"
#include "return/tax_return.h"

namespace quay {
namespace {

constexpr int kValue = 1001;
constexpr RP_COLUMN kEntryColumns[] = {{kCaption, 49, 2}, {kValue, 28, 0, kPlain, 4, 2}};
constexpr RP_COLUMN kWholeWidth[] = {{kCaption, 79, 0}};
constexpr std::size_t kLongestValue = 28;
constexpr int kLast = std::numeric_limits<int>::max();

std::string for_people(const std::string& value, const CaptionLine& caption) {
  if (const auto code = caption.codes.find(value); code != caption.codes.end()) return code->second;
  static const std::regex kAmount(R"(-?\d+\.\d\d)");
  if (std::regex_match(value, kAmount)) return figure_text(std::stod(value), "cs:uk co:ye de:2");
  if (value == "yes" || value == "no") return value == "yes" ? "Yes" : "No";
  const auto day = read_iso_date(value);
  return day ? long_date(*day) : value;
}

struct PrintedEntry {
  EntryCaption caption;
  int block = 0;
  std::string value;

  auto place() const { return std::tuple(caption.heading->place, block, caption.line->place, caption.place); }
  bool is_in_line_of(const PrintedEntry& other) const {
    return caption.heading == other.caption.heading && block == other.block && caption.line == other.caption.line;
  }
};

// An entry that has been forgotten in the table is still printed, by its name.
EntryCaption caption_or_name(const std::string& path) {
  static const auto kOthers = std::make_shared<CaptionHeading>("Other entries", false, kLast);
  if (const auto caption = find_caption(path)) return *caption;
  return {kOthers, std::make_shared<CaptionLine>(path, std::map<std::string, std::string>(), kLast), 0};
}

// What doesn't belong to one instance, such as a total, comes after all of them.
std::vector<PrintedEntry> in_order(const PrintedPage& page) {
  std::vector<PrintedEntry> entries;
  for (const auto& [key, value] : page.values) {
    const auto& [path, instance] = key;
    const EntryCaption caption = caption_or_name(path);
    const int block = instance == 0 ? kLast : instance;
    entries.push_back({caption, caption.heading->has_blocks ? block : 0, for_people(value, *caption.line)});
  }
  std::ranges::stable_sort(entries, {}, &PrintedEntry::place);
  return entries;
}

void print_text(std::string_view text, int attribute = kPlain) {
  const ColumnsInUse columns(kWholeWidth);
  for (const std::string& line : split(text, '\n')) rp_print("@%a%s\n", kCaption, attribute, line);
}

void print_value(const std::string& caption, const std::string& value) {
  if (character_count(value) <= kLongestValue && value.find('\n') == std::string::npos) {
    return rp_print("@%s@%s\n", kCaption, caption, kValue, value);
  }
  print_text(caption + ":");
  print_text(trim(value));
}

// What goes on when a new sheet begins.
struct Continued {
  std::string page, heading;
};

// A page that is kept whole leaves its block of rows open, for what belongs to it.
void print_page(const PrintedPage& page, Continued& continued, bool is_kept_whole) {
  const std::string title = page.code + "  " + std::string(title_of_page(page.code));
  continued = {};
  rp_print("\n");
  print_text(title, kSectionTitle);
  const std::vector<PrintedEntry> entries = in_order(page);
  const PrintedEntry* before = nullptr;
  rp_bufferon();
  for (auto entry = entries.begin(); entry != entries.end();) {
    const PrintedEntry& first = *entry;
    const bool has_heading = !before || before->caption.heading != first.caption.heading;
    if (before && (has_heading || before->block != first.block)) {
      if (!is_kept_whole) {
        rp_bufferoff();
        continued = {title, has_heading ? "" : first.caption.heading->words};
      }
      rp_print("\n");
      rp_bufferon();
    }
    if (has_heading) print_text((before ? "" : "\n") + first.caption.heading->words, kSubheading);
    std::string value = first.value;
    while (++entry != entries.end() && entry->is_in_line_of(first)) value += ", " + entry->value;
    print_value(first.caption.line->words, value);
    before = &first;
  }
  if (!is_kept_whole) rp_bufferoff();
}

std::string written(const ReturnEntry& entry) {
  if (const auto* amount = std::get_if<double>(&entry.value)) return strprintf("%.2f", *amount);
  if (const auto* count = std::get_if<std::int32_t>(&entry.value)) return std::to_string(*count);
  if (const auto* text = std::get_if<std::string>(&entry.value)) return *text;
  return std::holds_alternative<bool>(entry.value) ? "yes" : "Nil";
}

void add_values(const DocumentElement& element, const std::string& path, int instance, PrintedPage& page) {
  if (!element.value.empty()) page.values[{path, instance}] = element.value;
  for (const DocumentElement& child : element.children) {
    add_values(child, path + child.name, child.instance == 0 ? instance : child.instance, page);
  }
}

}  // namespace

std::vector<PrintedPage> printed_pages(const DocumentElement& document) {
  std::vector<PrintedPage> pages;
  for (const DocumentElement& element : document.children) {
    const bool is_page = !title_of_page(element.name).empty();  // the few that are none belong to the first
    if (is_page) pages.push_back({element.name});
    add_values(element, element.name, 0, is_page ? pages.back() : pages.front());
  }
  return pages;
}

std::vector<PrintedPage> printed_pages(const std::vector<ReturnEntry>& entries, int tax_year) {
  std::vector<PrintedPage> pages;
  for (const FilledPage& filled : filled_pages(entries)) {
    PrintedPage& page = pages.emplace_back(PrintedPage{std::string(filled.code)});
    std::map<std::string, int> instances;  // that have been opened, by their group
    for (const ReturnEntry& entry : filled.entries) {
      if (entry.is_opening()) {
        ++instances[entry.group];
        continue;
      }
      int instance = 0;
      for (const auto& [group, opened] : instances) {
        if (entry.group.starts_with(group)) instance = opened;  // of several the longest comes last
      }
      page.values[{path_of_caption(entry.group, entry.element, tax_year), instance}] = written(entry);
    }
  }
  return pages;
}

void print_return_entries(const std::vector<PrintedPage>& pages, std::string_view title,
                          const std::function<void()>& print_end) {
  const std::string heading =
      std::string(title) + ' ' + PersonalTax::PersonalTaxReturn::TaxYearString(current_client().tax_year);
  const auto continued = std::make_shared<Continued>();
  SetClientHeaderCallback([heading, continued](bool first_page) {
    rp_print("%a%s%s\n", kReportTitle, heading, first_page ? "" : " (Continued)");
    rp_print("These are the entries of the return. This is not HMRC's form.\n");
    if (!continued->page.empty()) rp_print("\n%a%s (continued)\n", kSectionTitle, continued->page);
    if (!first_page) rp_print("\n");
    if (!continued->heading.empty()) rp_print("%a%s (continued)\n", kSubheading, continued->heading);
  });
  {
    const ColumnsInUse columns(kEntryColumns);
    for (const PrintedPage& page : pages) print_page(page, *continued, print_end && &page == &pages.back());
  }
  *continued = {};
  if (!print_end) return;
  print_end();
  rp_bufferoff();
}

}  // namespace quay
