#include <benchmark/benchmark.h>

#include <fstream>

#include "host/import/client_file.h"
#include "taxdata/compiled_computation.h"
#include "taxdata/computation_file.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_computation.h"
#include "taxdata/tax_data.h"
#include "tests/support/printed_reports.h"
#include "tests/support/test_host.h"

// The program's own rules of one year: working them out, and the three ways in which a run comes by them.

namespace quay {
namespace {

constexpr int kTaxYear = 2025;

std::string rules_of_the_year() {
  return computation_file_path(kTaxYear).value();
}

void work_out_boxes(benchmark::State& state) {
  constexpr double kBakersTax = 5661;  // (40,000 - 12,570) at 20%, and 2,000 of dividends at 8.75%
  TestHost host(kTaxYear);
  std::set<std::string> imported;
  import_client_file("data/sample-practice/baker.json", imported);
  host.in_session([&] {
    host.compute("BAKER01");
    TaxComputation boxes(rules_of_the_year(), kTaxYear, Telemetry::TaxCalc::kTaxComputation, figure_tables());
    boxes.LoadComp();
    for (auto _ : state) {
      tax_data().ClearAccumulatedResults();
      boxes.RunComputation();
    }
    state.counters["boxes"] = static_cast<double>(boxes.GetBoxList()->size());
    if (boxes.Failed() || ttdoubcmp(result_figure(Result::kIncomeTaxCharged), kBakersTax) != 0) {
      state.SkipWithError("wrong tax");
    }
  });
}
BENCHMARK(work_out_boxes)->Unit(benchmark::kMicrosecond);

void load_again(benchmark::State& state) {
  const std::string file = rules_of_the_year();
  for (auto _ : state) {
    TaxComputation boxes(file, kTaxYear, Telemetry::TaxCalc::kTaxComputation, figure_tables());
    boxes.LoadComp();
    if (boxes.Failed()) state.SkipWithError("the file isn't loaded");
  }
}
BENCHMARK(load_again)->Unit(benchmark::kMicrosecond);

void read_compiled_copy(benchmark::State& state) {
  std::ifstream file(rules_of_the_year());
  const Fingerprint text = Fingerprint::of(file);
  const std::filesystem::path copy = compiled_computation_path(rules_of_the_year());
  for (auto _ : state) {
    if (!read_compiled_computation(copy, text)) state.SkipWithError("the copy isn't of the file");
  }
}
BENCHMARK(read_compiled_copy)->Unit(benchmark::kMicrosecond);

void read_xml(benchmark::State& state) {
  const std::string file = rules_of_the_year(), text = file_contents(file);
  for (auto _ : state) {
    if (parse_computation(file, text)->error) state.SkipWithError("the file is faulty");
  }
}
BENCHMARK(read_xml)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quay
