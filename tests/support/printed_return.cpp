#include "tests/support/printed_return.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "forms/core/return_print.h"
#include "platform/text/text.h"

namespace quay {
namespace {

std::string text_of(const FormBox& box) {
  std::string text;
  for (std::size_t line = 0; line < box.values.size(); ++line) text += box.text(line) + "\n";
  return text.substr(0, text.find_last_not_of('\n') + 1);
}

std::vector<FormBox> boxes_of(const FormPage& page) {
  std::vector<FormBox> boxes;
  for (const FormBlock& block : page.blocks) boxes.insert(boxes.end(), block.boxes.begin(), block.boxes.end());
  return boxes;
}

std::string client_file(int tax_year, std::string_view year_words, std::string_view client_words) {
  const auto object = [](std::string_view words) { return nlohmann::json::parse("{" + std::string(words) + "}"); };
  nlohmann::json client = object(R"("reference": "SMITH01", "title": "Mr", "forenames": "John Alan", "surname": "Smith",
      "utr": "1123456789", "ni_number": "AB123456C", "date_of_birth": "1960-03-14", "sex": "male")");
  client.update(object(client_words));
  nlohmann::json file;
  file["client"] = client;
  file["years"][std::to_string(tax_year)] = object(year_words);
  return file.dump();
}

}  // namespace

ObservedPages::ObservedPages() {
  forms::page_observer() = [this](FormSection section, const FormPage& page, std::string_view subtitle) {
    pages.push_back({section, std::string(subtitle), page});
  };
}

ObservedPages::~ObservedPages() {
  forms::page_observer() = nullptr;
}

int ObservedPages::count(FormSection section) const {
  return static_cast<int>(std::ranges::count(pages, section, &Page::section));
}

std::string ObservedPages::box(FormSection section, std::string_view name, int nth) const {
  for (const Page& page : pages) {
    if (page.section != section) continue;
    for (const FormBox& box : boxes_of(page.content)) {
      if ((box.label == name || box.caption == name) && nth-- == 0) return text_of(box);
    }
  }
  return "(no such box)";
}

std::string ObservedPages::filled(FormSection section, int number, int copy) const {
  for (const Page& page : pages) {
    if (page.section != section || page.content.number != number || copy-- > 0) continue;
    std::string all;
    for (const FormBox& box : boxes_of(page.content)) {
      const std::string text = text_of(box);
      if (!text.empty() && text != "0.00") all += (box.label.empty() ? box.caption : box.label) + "=" + text + " ";
    }
    return std::string(trim(all));
  }
  return "(no such page)";
}

PrintedReturn::PrintedReturn(int tax_year, std::string_view year_words, std::string_view client_words)
    : tax_year_(tax_year) {
  const ProgramInPractice::Answer imported = program.import({client_file(tax_year, year_words, client_words)});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  print_again();
}

ProgramInPractice::Answer PrintedReturn::print_again(std::vector<std::string> arguments) {
  pages.clear();
  arguments.insert(arguments.begin(),
                   {"report", "tax-return", "--client", "SMITH01", "--year", std::to_string(tax_year_)});
  return answer = program.run(arguments);
}

int occurrences(const std::string& text, const std::string& part) {
  int count = 0;
  for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) ++count;
  return count;
}

}  // namespace quay
