#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "rules/rates.h"
#include "tests/support/temporary_directory.h"

namespace quay {

// While it lives, the program has rates and rules of 2028, the first year in which savings and rents bear more than
// other income (FA 2026 s5, s6). All else is as in 2026.
class RatesOf2028 {
 public:
  RatesOf2028() {
    GetMaxTaxYear();  // looks for years only once, and this one isn't for other tests
    copy_links("");
    for (const char* folder : {"rates", "computation"}) {
      std::filesystem::remove(directory_ / folder);
      std::filesystem::create_directory(directory_ / folder);
      copy_links(folder);
    }
    nlohmann::json rates = nlohmann::json::parse(std::ifstream("data/rates/2026.json"));
    for (const char* income : {"savings", "property"}) {
      nlohmann::json& of_income = rates["income_tax"][income];
      of_income["rate_in_basic_band_percent"] = 22;
      of_income["rate_in_higher_band_percent"] = 42;
      of_income["rate_in_additional_band_percent"] = 47;
    }
    std::ofstream(directory_ / "rates/2028.json") << rates;
    std::ofstream(directory_ / "computation/2028.rules") << "include income_tax\n";
    setenv("QUAYVOXR_DATA", directory_.path().c_str(), 1);
  }
  ~RatesOf2028() { unsetenv("QUAYVOXR_DATA"); }
  RatesOf2028(const RatesOf2028&) = delete;
  RatesOf2028& operator=(const RatesOf2028&) = delete;

 private:
  void copy_links(const std::filesystem::path& folder) const {
    for (const auto& entry : std::filesystem::directory_iterator(std::filesystem::absolute("data") / folder)) {
      if (entry.path().stem() == "2028") continue;  // writing it would go through the link
      std::filesystem::create_symlink(entry, directory_ / folder / entry.path().filename());
    }
  }

  TemporaryDirectory directory_;
};

}  // namespace quay
