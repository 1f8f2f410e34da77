#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <string>

#include "records/layouts.h"

namespace quay {
namespace {

// What each kind of name may stand for, as letters of FieldKind.
const std::map<std::string, std::string> kStoredAs = {{"MoneyField", "M"},  {"RealField", "D"},
                                                      {"DateField", "L"},   {"NumberField", "LSB"},
                                                      {"TextField", "TXB"}, {"AnswerField", "TXBS"}};

struct NamedRecord {
  std::vector<const Layout*> layouts;
  std::vector<std::tuple<std::string, std::string, std::int32_t>> fields;  // kind, name, number
};

// "namespace quay::employment {", "... = fac_layout_2_259;" and "inline constexpr MoneyField kPay{2};".
void read_names(const std::filesystem::path& header, std::map<std::string, NamedRecord>& records) {
  std::ifstream file(header);
  std::string record;
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line.substr(0, line.find("//")));
    std::string first, second, kind, name;
    words >> first >> second >> kind >> name;
    if (first == "namespace") record = second;
    for (const NamedLayout& layout : all_layouts()) {
      if (line.find(std::string(layout.name) + ";") != line.npos) records[record].layouts.push_back(&layout.get());
    }
    const std::size_t brace = name.find('{');
    if (!kStoredAs.contains(kind) || brace == name.npos) continue;
    records[record].fields.emplace_back(kind, name.substr(0, brace), std::atoi(name.c_str() + brace + 1));
  }
}

TEST(FieldNames, EachIsTheOnlyNameOfAFieldOfItsKindInItsLayout) {
  std::map<std::string, NamedRecord> records;
  for (const auto& header : std::filesystem::directory_iterator("src/records/fields")) read_names(header, records);
  ASSERT_FALSE(records.empty());

  for (const auto& [record, names] : records) {
    std::set<std::int32_t> named;
    for (const auto& [kind, name, number] : names.fields) {
      EXPECT_TRUE(named.insert(number).second) << record << "::" << name << " is a second name";
      // Fields that many records share stand in a namespace without a layout.
      const auto holds_it = [&](const Layout* layout) {
        const Field* field = layout->find(number);
        return field && kStoredAs.at(kind).find(static_cast<char>(field->kind)) != std::string::npos;
      };
      EXPECT_TRUE(names.layouts.empty() || std::ranges::any_of(names.layouts, holds_it))
          << record << "::" << name << " is no " << kind << " of its layout";
    }
  }
}

}  // namespace
}  // namespace quay
