#include "taxdata/computation_file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/settings/settings.h"
#include "rules/rates.h"
#include "tests/support/program_without_rules.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

class ComputationFile : public testing::Test {
 protected:
  ComputationFile() { set_configuration(TK_CONF{practice.path(), practice.path()}); }
  ~ComputationFile() override { set_configuration(std::nullopt); }

  static std::filesystem::path put(const TemporaryDirectory& place, int tax_year) {
    const auto folder = place / "Tax Files" / "Computation Files";
    std::filesystem::create_directories(folder);
    const auto path = folder / ("TaxComp" + std::to_string(tax_year) + ".xml");
    std::ofstream(path) << "<TaxComputation/>";
    return path;
  }

  ProgramWithoutRules program;
  TemporaryDirectory practice;
};

TEST_F(ComputationFile, IsThePracticesOwnBeforeTheProgramsAndForTheNewestYearThatOfTheYearBefore) {
  const int newest = GetMaxTaxYear();
  const auto before_newest = put(program.directory, newest - 1);
  EXPECT_EQ(computation_file_path(newest), before_newest);
  EXPECT_EQ(computation_file_path(newest + 1), std::nullopt);
  EXPECT_EQ(computation_file_path(newest - 2), std::nullopt);
  const auto own = put(practice, newest - 1);
  EXPECT_EQ(computation_file_path(newest - 1), own);
  const auto of_the_year = put(program.directory, newest);
  EXPECT_EQ(computation_file_path(newest), of_the_year);
}

}  // namespace
}  // namespace quay
