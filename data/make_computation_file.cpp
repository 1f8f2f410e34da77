#include <cstdlib>
#include <exception>
#include <fstream>
#include <iostream>
#include <sstream>

#include "platform/files/whole_file.h"
#include "taxdata/compiled_computation.h"
#include "taxdata/formulas/rules_file.h"

namespace {

// The program's figures as list_figures wrote them down. A getter tells only whether the year has such a rate.
struct ListedFigures {
  ListedFigures(const char* path, int tax_year) {
    std::ifstream list(path);
    for (std::string line; std::getline(list, line);) {
      std::istringstream words(line);
      std::string kind;
      std::int32_t id = 0;
      words >> kind >> id;
      bool is_rate = false;
      for (int year = 0; words >> year;) is_rate = is_rate || year == tax_year;
      if (kind == "result") {
        results.push_back({id, [](double) {}});
      } else {
        data.push_back({id, is_rate ? +[] { return 1.0; } : +[] { return 0.0; }});
      }
    }
  }

  std::vector<quay::DataGetterRow> data;
  std::vector<quay::ResultStoreRow> results;
};

void write_file(const std::string& path, std::string_view contents) {
  const std::string failure = quay::write_whole_file(path, contents);
  if (!failure.empty()) throw std::runtime_error(path + ": " + failure);
}

}  // namespace

// make_computation_file YEAR.rules FIGURES TaxCompYEAR.xml COMPILED
int main(int count, char** arguments) {
  if (count != 5) return 2;
  const std::filesystem::path rules = arguments[1];
  try {
    const int tax_year = std::atoi(rules.stem().c_str());
    const ListedFigures figures(arguments[2], tax_year);
    const quay::ComputationText written = quay::write_computation(rules, tax_year, {figures.data, figures.results, {}});
    for (const std::string& error : written.errors) std::cerr << error << "\n";
    if (!written.errors.empty()) return 1;
    const auto program = quay::parse_computation(rules.string(), written.xml);
    if (program->error) throw *program->error;
    std::istringstream text(written.xml);
    write_file(arguments[3], written.xml);
    write_file(arguments[4], quay::compile_computation(*program, quay::Fingerprint::of(text)));
    return 0;
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
