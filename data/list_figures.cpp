#include <fstream>
#include <iostream>
#include <iterator>
#include <string>

#include "platform/files/whole_file.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

// list_figures FILE
// Writes the numbers that rules may use, one a line, for make_computation_file: "result 9001", "figure 1011", and
// "figure 8054 2011 2012" with the years in which it isn't 0 for a client who has nothing, as a rate isn't. A file that
// says so already is left alone, so that the build doesn't make every year's computation file again.
int main(int count, char** arguments) {
  using namespace quay;
  if (count != 2) return 2;
  std::string list;
  for (const ResultStoreRow& row : result_store_table()) list += "result " + std::to_string(row.id) + "\n";
  for (const DataGetterRow& row : data_getter_table()) {
    list += "figure " + std::to_string(row.id);
    for (int year = GetMinTaxYear(); year <= GetMaxTaxYear(); ++year) {
      tax_data().Rates = GetRates(year);
      if (row.get() != 0) list += " " + std::to_string(year);
    }
    list += "\n";
  }
  std::ifstream before(arguments[1]);
  if (std::string(std::istreambuf_iterator<char>(before), {}) == list) return 0;
  const std::string failure = write_whole_file(arguments[1], list);
  std::cerr << failure;
  return failure.empty() ? 0 : 1;
}
