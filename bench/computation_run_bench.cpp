#include <benchmark/benchmark.h>
#include <time.h>

#include <fstream>

#include "bench/sample_clients.h"
#include "host/import/client_file.h"
#include "tests/support/test_host.h"

// Whole computations of many clients, one after the other, as a batch does them: each client is new to the session, so
// nothing of an earlier run helps. Copies of the sample practice's clients.

namespace quay {
namespace {

constexpr int kTaxYear = 2025;

double processor_seconds() {
  timespec time{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

double megabytes_in_use() {
  constexpr double kPagesInMegabyte = 256;
  long total = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> total >> resident;
  return static_cast<double>(resident) / kPagesInMegabyte;
}

// Where the time of the runs goes: the processor time from each step's announcement to the next one's.
class StepTimes : public ConsoleScreen {
 public:
  StepTimes() : in_use_(*this) {}
  std::map<std::string, double> seconds;

  void status(std::string_view text) override { begin(text.empty() ? "between runs" : "before the steps"); }
  void progress(int percent, std::string_view text) override {
    std::string number = std::to_string(percent);
    number.insert(0, 3 - number.size(), '0');
    begin(number + " " + std::string(text));
  }
  void start_progress(std::string_view) override {}
  void end_progress() override { begin("after the steps"); }

 private:
  void begin(std::string step) {
    const double now = processor_seconds();
    seconds[step_] += now - began_;
    began_ = now;
    step_ = std::move(step);
  }
  ScreenInUse in_use_;
  std::string step_ = "between runs";
  double began_ = processor_seconds();
};

std::vector<std::string> import_clients(const std::filesystem::path& directory, int count, std::string_view having) {
  std::vector<std::string> references;
  std::set<std::string> imported;
  for (const CopiedClient& client : copy_sample_clients(directory, static_cast<std::size_t>(count), having)) {
    import_client_file(client.file, imported);
    references.push_back(client.reference);
  }
  return references;
}

// Of the samples whose file has this text.
void compute_clients(benchmark::State& state, std::string_view having) {
  const int count = static_cast<int>(state.range(0));
  TestHost host(kTaxYear);
  const std::vector<std::string> clients = import_clients(host.practice.directory(), count, having);
  for (auto _ : state) {
    host.in_session([&] {
      host.compute(clients.front());
      const double memory_before = megabytes_in_use(), start = processor_seconds();
      StepTimes steps;
      for (const std::string& client : clients) {
        if (host.compute(client) != 1) state.SkipWithError("a client has no figures");
      }
      const double per_client = 1000.0 / count;
      state.counters["ms a client"] = (processor_seconds() - start) * per_client;
      state.counters["more MB"] = megabytes_in_use() - memory_before;
      for (const auto& [step, seconds] : steps.seconds) state.counters["ms " + step] = seconds * per_client;
    });
  }
}
BENCHMARK_CAPTURE(compute_clients, all, "\"2025\": {")
    ->Arg(200)
    ->Arg(2000)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(compute_clients, trader_of_one_year, "Maths tuition")->Arg(200)->Iterations(1);
BENCHMARK_CAPTURE(compute_clients, trader_of_three_years, "Joinery")->Arg(200)->Iterations(1);

}  // namespace
}  // namespace quay
