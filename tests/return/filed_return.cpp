#include "tests/return/filed_return.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

namespace quay {

FiledReturn FilingPractice::file(const std::string& reference, int tax_year, const std::vector<std::string>& options) {
  const std::filesystem::path file = returns_ / "return.xml";
  std::filesystem::remove(file);
  std::vector<std::string> arguments = {"report", "electronic-return",      "--client", reference,
                                        "--year", std::to_string(tax_year), "--to",     file};
  arguments.insert(arguments.end(), options.begin(), options.end());
  FiledReturn filed{run(arguments), ""};
  std::ostringstream xml;
  xml << std::ifstream(file).rdbuf();
  filed.xml = xml.str();
  return filed;
}

std::string FilingPractice::new_client(int tax_year, const std::string& words_of_year,
                                       const std::string& words_of_client) {
  const std::string reference = "FILED" + std::to_string(++clients_);
  nlohmann::json client = {{"reference", reference}, {"forenames", "Ann"}, {"surname", "Baker"}, {"utr", "1234567895"}};
  client.merge_patch(nlohmann::json::parse('{' + words_of_client + '}'));
  nlohmann::json whole = {{"client", client}};
  whole["years"][std::to_string(tax_year)] = nlohmann::json::parse('{' + words_of_year + '}');
  const Answer imported = import({whole.dump()});
  EXPECT_TRUE(imported.is_done) << imported.messages;
  return reference;
}

FiledReturn FilingPractice::file_year(int tax_year, const std::string& words_of_year,
                                      const std::string& words_of_client) {
  return file(new_client(tax_year, words_of_year, words_of_client), tax_year);
}

FilingPractice::Answer FilingPractice::print_year(int tax_year, const std::string& words_of_year,
                                                  const std::string& words_of_client) {
  const std::string reference = new_client(tax_year, words_of_year, words_of_client);
  return run({"report", "tax-return", "--client", reference, "--year", std::to_string(tax_year)});
}

}  // namespace quay
