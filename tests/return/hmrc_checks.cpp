#include "tests/return/hmrc_checks.h"

#include <libexslt/exslt.h>
#include <libxml/catalog.h>
#include <libxml/xmlschemas.h>
#include <libxml/xpathInternals.h>

#include <algorithm>
#include <iostream>
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <regex>
#include <utility>

#include "platform/text/text.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

template <auto kFree>
struct Freed {
  template <typename T>
  void operator()(T* owned) const {
    kFree(owned);
  }
};
using Xml = std::unique_ptr<xmlDoc, Freed<xmlFreeDoc>>;
using Schema = std::unique_ptr<xmlSchema, Freed<xmlSchemaFree>>;
using Found = std::unique_ptr<xmlXPathObject, Freed<xmlXPathFreeObject>>;

const xmlChar* xml(const char* text) {
  return reinterpret_cast<const xmlChar*>(text);
}

xmlSchema* schema(const std::string& name) {
  static std::map<std::string, Schema> read;
  if (read.empty()) xmlLoadCatalog(hmrc_file("catalog.xml").c_str());
  if (!read[name]) {
    const std::unique_ptr<xmlSchemaParserCtxt, Freed<xmlSchemaFreeParserCtxt>> parser(
        xmlSchemaNewParserCtxt(hmrc_file(name).c_str()));
    read[name].reset(xmlSchemaParse(parser.get()));
  }
  return read[name].get();
}

std::string schema_objections(const std::string& name, xmlNode* element) {
  if (!schema(name)) return name + " can't be read\n";
  const std::unique_ptr<xmlSchemaValidCtxt, Freed<xmlSchemaFreeValidCtxt>> check(xmlSchemaNewValidCtxt(schema(name)));
  std::string objections;
  xmlSchemaSetValidStructuredErrors(
      check.get(), [](void* all, auto error) { *static_cast<std::string*>(all) += error->message; }, &objections);
  const bool is_valid = xmlSchemaValidateOneElement(check.get(), element) == 0;
  return is_valid || !objections.empty() ? objections : "Not valid by " + name + '\n';
}

void current_node(xmlXPathParserContext* parser, int /*arguments*/) {
  valuePush(parser, xmlXPathNewNodeSet(static_cast<xmlNode*>(parser->context->extra)));
}

constexpr int kYearOfRules = 2025;

// Another year must meet the rules that add boxes up, but for those that were different then: in 2024 overlap relief
// and the transition part came into the profit.
bool holds_in(int tax_year, pugi::xml_node rule) {
  constexpr std::string_view kDifferentIn2024[] = {"a_SA103F.15", "a_SLF1-TOTAL-TAXABLE-PROFITS.1",
                                                   "a_RIM-FPS-SHARE-PROFIT.2", "a_PTR-PROFIT-AFTER-LOSSES.1",
                                                   "a_PTR-UNTAXED-INC-LIABLE-AT-LR.1"};
  if (tax_year == kYearOfRules) return true;
  const bool has_changed =
      tax_year == kTransitionYear && std::ranges::count(kDifferentIn2024, rule.attribute("id").value()) > 0;
  return !has_changed && std::string_view(rule.attribute("test").value()).find("sum(") != std::string_view::npos;
}

// The boxes of 2024 had other names and places.
std::string in_words_of(int tax_year, const std::string& test) {
  static const std::regex kAdjustment(R"(sum\(([^()]*)MTR:TaxYearAdjustment\))");
  if (tax_year != kTransitionYear) return test;
  return replace_all(std::regex_replace(test, kAdjustment,
                                        "(sum($1MTR:BasisPeriodAdjustment | $1MTR:AdjustmentForBasisPeriod)"
                                        " - sum($1MTR:OverlapReliefNotPreviouslyDeducted))"),
                     "MTR:TotalUntaxedIncomeShare", "MTR:TotalUntaxedIncome/MTR:TotalUntaxedIncomeShare");
}

// The rules are Schematron of the plainest sort, a path and tests at it, so XPath alone runs them.
std::string rule_objections(int tax_year, xmlDoc* message, const xmlNs* names_of_year) {
  static pugi::xml_document read;
  const std::filesystem::path file = hmrc_file(strprintf("MTR-%d.sch", kYearOfRules));
  if (!read.first_child() && !read.load_file(file.c_str())) return file.string() + " can't be read\n";
  const pugi::xml_node rules = read.document_element();

  const std::unique_ptr<xmlXPathContext, Freed<xmlXPathFreeContext>> xpath(xmlXPathNewContext(message));
  for (const pugi::xml_node name : rules.children("sch:ns")) {
    xmlXPathRegisterNs(xpath.get(), xml(name.attribute("prefix").value()), xml(name.attribute("uri").value()));
  }
  xmlXPathRegisterNs(xpath.get(), xml("MTR"), names_of_year->href);
  exsltDateXpathCtxtRegister(xpath.get(), xml("date"));
  exsltMathXpathCtxtRegister(xpath.get(), xml("math"));
  xmlXPathRegisterFunc(xpath.get(), xml("current"), current_node);

  std::string objections;
  for (const pugi::xml_node pattern : rules.children("sch:pattern")) {
    const pugi::xml_node rule = pattern.child("sch:rule");
    const Found places(xmlXPathEval(xml(rule.attribute("context").value()), xpath.get()));
    for (int place = 0; place < xmlXPathNodeSetGetLength(places->nodesetval); ++place) {
      xmlNode* element = places->nodesetval->nodeTab[place];
      xpath->extra = element;
      for (const pugi::xml_node test : rule.children("sch:assert")) {
        if (!holds_in(tax_year, test)) continue;
        const std::string question = in_words_of(tax_year, test.attribute("test").value());
        const Found answer(xmlXPathNodeEval(element, xml(question.c_str()), xpath.get()));
        if (answer && xmlXPathCastToBoolean(answer.get()) != 0) continue;
        objections += strprintf("%s: %s (%s)\n", reinterpret_cast<const char*>(element->name), test.child_value(),
                                test.attribute("id").value());
      }
    }
  }
  return objections;
}

}  // namespace

std::filesystem::path hmrc_file(const std::string& name) {
  return std::filesystem::path("../shared/facts/electronic-return") / name;
}

bool has_hmrc_files() {
  return std::filesystem::exists(hmrc_file("envelope-v2-0-HMRC.xsd"));
}

std::string hmrc_objections(const std::string& message, int tax_year) {
  const Xml read(xmlReadMemory(message.data(), static_cast<int>(message.size()), nullptr, nullptr, XML_PARSE_NONET));
  if (!read) return "The message is no XML\n";
  xmlNode* root = xmlDocGetRootElement(read.get());
  xmlNode* content = xmlFirstElementChild(xmlLastElementChild(root));
  std::string objections = schema_objections("envelope-v2-0-HMRC.xsd", root);
  objections += schema_objections(strprintf("MTR-%d.xsd", tax_year), content);
  return objections + rule_objections(tax_year, read.get(), content->ns);
}

void expect_no_hmrc_objections(const std::string& message, int tax_year) {
  if (has_hmrc_files()) {
    EXPECT_EQ(hmrc_objections(message, tax_year), "");
    return;
  }
  static bool was_said = false;
  if (!std::exchange(was_said, true)) {
    std::cout << "Left out: the checks against HMRC's files, which are not in " << hmrc_file("") << '\n';
  }
}

std::string values_at(const std::string& message, const std::string& path) {
  pugi::xml_document read;
  read.load_string(message.c_str());
  std::string values;
  for (const pugi::xpath_node& found : read.select_nodes((path.empty() ? "//MTR" : "//MTR/" + path).c_str())) {
    std::string value = found.node().child_value();
    for (const pugi::xml_node child : found.node().children()) value += std::string(" ") + child.name();
    values += (values.empty() ? "" : "|") + std::string(trim(value));
  }
  return values;
}

}  // namespace quay
