#include "taxdata/compiled_computation.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "platform/text/text.h"
#include "rules/rates.h"
#include "taxdata/box_evaluation.h"
#include "taxdata/computation_file.h"
#include "tests/support/printed_reports.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

Fingerprint fingerprint_of_text(const std::string& text) {
  std::istringstream stream(text);
  return Fingerprint::of(stream);
}

// What a program stores, and under which names it keeps its boxes, when every figure is made from its number.
std::vector<std::pair<std::string, double>> outcome_of(const ComputationProgram& program) {
  std::vector<double> values = program.values;
  for (const FigureUse& figure : program.figures) values[figure.place] = figure.id % 977 + figure.counts_as_data;
  std::size_t box = 0;
  evaluate_boxes(program, values, box, program.boxes.size());
  std::vector<std::pair<std::string, double>> outcome;
  for (box = 0; box < program.boxes.size(); ++box) outcome.emplace_back(program.boxes[box].name, values[box]);
  for (const StoreDataEntry& store : program.stores) {
    outcome.emplace_back(std::to_string(store.store_id), store.sign * values.at(static_cast<std::size_t>(store.box)));
  }
  return outcome;
}

TEST(CompiledComputation, TheBuildsCopyGivesWhatItsFileGives) {
  for (const int tax_year : {2008, GetMaxTaxYear()}) {
    const std::filesystem::path file = computation_file_path(tax_year).value();
    const std::string text = file_contents(file);
    const auto compiled = read_compiled_computation(compiled_computation_path(file), fingerprint_of_text(text));
    ASSERT_TRUE(compiled) << tax_year;
    EXPECT_EQ(outcome_of(*compiled), outcome_of(*parse_computation(file, text))) << tax_year;
  }
}

TEST(CompiledComputation, AnEditedFileIsReadItself) {
  const std::filesystem::path original = computation_file_path(2020).value();
  const TemporaryDirectory directory;
  const std::filesystem::path edited = directory.path() / original.filename();
  std::ofstream(edited) << replace_all(file_contents(original), ">9028</Data>", ">9027</Data>");
  std::filesystem::last_write_time(edited, std::filesystem::last_write_time(original));
  const auto stores_total = [](const std::filesystem::path& file) {
    return std::ranges::count(load_computation(file)->stores, 9028, &StoreDataEntry::store_id) > 0;
  };
  EXPECT_TRUE(stores_total(original));
  EXPECT_FALSE(stores_total(edited));
}

TEST(CompiledComputation, ADamagedCopyIsNotUsed) {
  const std::string text = file_contents("tests/taxdata/computation_files/pay.xml");
  const Fingerprint fingerprint = fingerprint_of_text(text);
  const std::string whole = compile_computation(*parse_computation("pay.xml", text), fingerprint);
  const TemporaryDirectory directory;
  const auto is_used = [&](const std::string& bytes) {
    std::filesystem::remove(directory / "copy");
    std::ofstream(directory / "copy", std::ios::binary) << bytes;
    return read_compiled_computation(directory / "copy", fingerprint) != nullptr;
  };
  EXPECT_TRUE(is_used(whole));
  EXPECT_FALSE(read_compiled_computation(directory / "missing", fingerprint));
  for (std::size_t place = 0; place < whole.size(); ++place) {
    std::string changed = whole;
    changed[place] ^= 4;
    EXPECT_FALSE(is_used(changed)) << place;
    EXPECT_FALSE(is_used(whole.substr(0, place))) << place;
  }
}

}  // namespace
}  // namespace quay
