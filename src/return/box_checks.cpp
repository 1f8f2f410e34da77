#include "return/box_checks.h"

#include <cctype>
#include <pugixml.hpp>

#include "platform/text/text.h"
#include "return/document_format.h"

namespace quay {
namespace {

pugi::xml_node add_tree(pugi::xml_node parent, const DocumentElement& element) {
  pugi::xml_node node = parent.append_child(element.name.c_str());
  if (!element.value.empty()) node.text() = element.value.c_str();
  for (const DocumentElement& child : element.children) add_tree(node, child);
  return node;
}

bool finds_fault(const std::string& check, pugi::xml_node root, int tax_year) {
  const bool has_year = std::isdigit(static_cast<unsigned char>(check.front())) != 0;
  if (has_year && std::stoi(check) != tax_year) return false;
  return root.select_node(check.substr(has_year ? check.find(' ') : 0).c_str());
}

}  // namespace

std::vector<std::string> boxes_that_disagree(const DocumentElement& document, int tax_year) {
  static const std::vector<std::string> kLines = lines_of_return_table("checks.txt");
  pugi::xml_document tree;
  const pugi::xml_node root = add_tree(tree, document);
  std::vector<std::string> faults;
  for (std::size_t line = 0; line < kLines.size(); line += 2) {
    if (finds_fault(kLines[line], root, tax_year)) faults.emplace_back(trim(kLines.at(line + 1)));
  }
  return faults;
}

}  // namespace quay
