#include "reports/tax_return/return_entries.h"

#include <algorithm>
#include <regex>
#include <string>
#include <utility>

#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "platform/text/text.h"
#include "reports/computation_report.h"
#include "return/tax_return.h"

namespace quay {
namespace {

constexpr int kValue = 1001;
constexpr RP_COLUMN kEntryColumns[] = {{kCaption, 49, 2}, {kValue, 28, 0, kPlain, 4, 2}};
constexpr RP_COLUMN kWholeWidth[] = {{kCaption, 79, 0}};
constexpr std::size_t kLongestValue = 28;

std::string for_people(const DocumentElement& entry) {
  const std::string& value = entry.value;
  if (entry.name == "TaxpayerStatus")
    return value == "S" ? "Scottish" : value == "C" ? "Welsh" : "Neither Scottish nor Welsh";
  static const std::regex kAmount(R"(-?\d+\.\d\d)");
  if (std::regex_match(value, kAmount)) return figure_text(std::stod(value), "cs:uk co:ye de:2");
  if (value == "yes" || value == "no") return value == "yes" ? "Yes" : "No";
  const auto day = read_iso_date(value);
  return day ? long_date(*day) : value;
}

void print_text(std::string_view text, int attribute = kPlain) {
  const ColumnsInUse columns(kWholeWidth);
  for (const std::string& line : split(text, '\n')) rp_print("@%a%s\n", kCaption, attribute, line);
}

void print_entry(const DocumentElement& entry) {
  const std::string value = for_people(entry);
  if (character_count(value) <= kLongestValue && value.find('\n') == std::string::npos) {
    return rp_print("@%s@%s\n", kCaption, caption_of(entry.name), kValue, value);
  }
  print_text(caption_of(entry.name) + ":");
  print_text(trim(value));
}

void print_section(const DocumentElement& section, const std::string& heading) {
  bool needs_heading = true;
  for (const DocumentElement& child : section.children) {
    if (!child.children.empty()) {
      print_section(child, (heading.empty() ? "" : heading + ": ") + caption_of(child.name));
      needs_heading = true;
    } else if (!child.value.empty()) {
      if (std::exchange(needs_heading, false)) print_text(heading.empty() ? "" : '\n' + heading, kSubheading);
      print_entry(child);
    }
  }
}

std::string written(const ReturnEntry& entry) {
  if (const auto* amount = std::get_if<double>(&entry.value)) return strprintf("%.2f", *amount);
  if (const auto* count = std::get_if<std::int32_t>(&entry.value)) return std::to_string(*count);
  if (const auto* text = std::get_if<std::string>(&entry.value)) return *text;
  return std::holds_alternative<bool>(entry.value) ? "yes" : "Nil";
}

DocumentElement& section_of(DocumentElement& parent, const std::string& name, bool is_new_instance) {
  const auto known = std::ranges::find(parent.children.rbegin(), parent.children.rend(), name, &DocumentElement::name);
  if (!is_new_instance && known != parent.children.rend()) return *known;
  return parent.children.emplace_back(DocumentElement{name, "", {}});
}

void add_to_page(DocumentElement& page, const ReturnEntry& entry) {
  std::string_view group = entry.group;
  if (group.starts_with(page.name)) group.remove_prefix(page.name.size());
  std::vector<std::string> steps = split(replace_all(std::string(group) + '/' + entry.element, "_", "/"), '/');
  std::erase(steps, "");
  DocumentElement* element = &page;
  for (const std::string& step : steps) element = &section_of(*element, step, &step == &steps.back());
  if (!entry.is_opening()) element->value = written(entry);
}

}  // namespace

DocumentElement paper_document(const std::vector<ReturnEntry>& entries) {
  DocumentElement document;
  for (const FilledPage& filled : filled_pages(entries)) {
    DocumentElement& page = section_of(document, std::string(filled.code), true);
    for (const ReturnEntry& entry : filled.entries) add_to_page(page, entry);
  }
  return document;
}

void print_return_entries(const DocumentElement& document, std::string_view title) {
  const std::string heading =
      std::string(title) + ' ' + PersonalTax::PersonalTaxReturn::TaxYearString(current_client().tax_year);
  SetClientHeaderCallback([heading](bool first_page) {
    rp_print("%a%s%s\n", kReportTitle, heading, first_page ? "" : " (Continued)");
    rp_print("These are the entries of the return. This is not HMRC's form.\n");
  });
  const ColumnsInUse columns(kEntryColumns);
  for (const DocumentElement& page : document.children) {
    const std::string_view page_title = title_of_page(page.name);
    if (page_title.empty()) continue;
    rp_print("\n");
    print_text(page.name + "  " + std::string(page_title), kSectionTitle);
    print_section(page, "");
  }
}

}  // namespace quay
