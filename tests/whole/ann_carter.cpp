#include "tests/whole/ann_carter.h"

#include <algorithm>
#include <map>
#include <vector>

#include "platform/text/text.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "tests/support/printed_reports.h"

namespace quay {
namespace {

using nlohmann::json;

json facts_of(int year, const std::vector<std::string>& files) {
  json facts;
  for (const std::string& file : files) {
    const std::string text = replace_all(file_contents("tests/whole/" + file), "THIS_YEAR", std::to_string(year));
    for (const json& row : json::parse(replace_all(text, "LAST_YEAR", std::to_string(year - 1)))) {
      const bool is_named = std::ranges::count(row.value("in", std::vector{year}), year) > 0;
      if (is_named && row.value("from", year) <= year && year <= row.value("until", year)) facts.merge_patch(row);
    }
  }
  return facts;
}

json client_file_of(int first_year, int last_year, const std::vector<std::string>& files) {
  json file = json::parse(R"({"client": {"forenames": "Ann", "surname": "Carter", "utr": "1234567895",
      "ni_number": "AB123456C", "sex": "female", "date_of_birth": "1965-01-01"}})");
  file["client"]["reference"] = kAnnCarter;
  std::map<std::string, json> accounts;
  for (int year = first_year; year <= last_year; ++year) {
    const json facts = facts_of(year, files);
    file["years"][std::to_string(year)] = facts["words"];
    for (const auto& [business, of_year] : facts["accounts"].items()) accounts[business].push_back(of_year);
  }
  for (const auto& [name, periods] : accounts) {
    json business = {{"name", name}, {"started", periods[0]["from"]}, {"accounts", periods}};
    const bool is_firm = name.ends_with(" and Co");
    if (is_firm) business["firm"]["utr"] = "1234567895";
    file["client"][is_firm ? "partnerships" : "trades"].push_back(business);
  }
  return file;
}

}  // namespace

json ann_carter_in(int year) {
  return client_file_of(year, year, {"every_income.json"});
}

json ann_carter_until(int last_year) {
  return client_file_of(kFirstTaxYear, last_year, {"every_income.json", "thirty_years.json"});
}

}  // namespace quay
