#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <map>
#include <stdexcept>

#include "bench/sample_clients.h"
#include "tests/support/temporary_directory.h"

// The program as a person starts it: each figure is of a whole process, from loading its libraries to its end.

namespace quay {
namespace {

using Arguments = std::vector<std::string>;

struct ProcessCost {
  double milliseconds;  // of the processor, in the program and in the system
  double megabytes;     // the most that it held
};

double milliseconds_of(const timeval& time) {
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_usec) / 1e3;
}

// Throws unless the program did what it was asked.
ProcessCost run_quayvoxr(const TemporaryDirectory& folder, Arguments arguments) {
  const std::string command = arguments.front();
  arguments.insert(arguments.begin(), {QUAY_PROGRAM, "--practice", folder / "practice"});
  std::vector<char*> words;
  for (std::string& argument : arguments) words.push_back(argument.data());
  words.push_back(nullptr);

  posix_spawn_file_actions_t quiet;
  posix_spawn_file_actions_init(&quiet);
  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    posix_spawn_file_actions_addopen(&quiet, stream, "/dev/null", O_RDWR, 0);
  }
  pid_t process = 0;
  const int failure = posix_spawn(&process, QUAY_PROGRAM, &quiet, nullptr, words.data(), environ);
  posix_spawn_file_actions_destroy(&quiet);
  int status = 0;
  rusage used{};
  if (failure != 0 || wait4(process, &status, 0, &used) != process || status != 0) {
    throw std::runtime_error("quayvoxr " + command + " failed");
  }
  return {milliseconds_of(used.ru_utime) + milliseconds_of(used.ru_stime), static_cast<double>(used.ru_maxrss) / 1024};
}

double median_of(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

std::filesystem::path investor_with_sales(const TemporaryDirectory& folder, int count) {
  std::string sales;
  for (int i = 0; i < count; ++i) {
    sales += (i == 0 ? "" : ", ") + std::string(R"({"asset": "Lot )") + std::to_string(i) +
             R"(", "kind": "listed_shares", "date": "2024-08-01", "proceeds": 1000, "cost": 900})";
  }
  const std::filesystem::path file = folder / "investor.json";
  std::ofstream(file) << R"({"client": {"reference": "INVEST1", "surname": "Ames"}, "years": {"2025": {"disposals": [)"
                      << sales << "]}}}";
  return file;
}

// The commands take turns, so that a busy machine slows them alike.
void one_report(benchmark::State& state) {
  const TemporaryDirectory folder;
  run_quayvoxr(folder, {"import", "data/sample-practice/baker.json", "bench/trader_of_ten_years.json",
                        investor_with_sales(folder, 2000)});
  const std::map<std::string, Arguments> commands = {
      {"help", {"--help"}},
      {"investor", {"report", "tax-computation", "--client", "INVEST1", "--year", "2025"}},
      {"employee", {"report", "tax-computation", "--client", "BAKER01", "--year", "2025"}},
      {"trader", {"report", "tax-computation", "--client", "TRADER1", "--year", "2025"}}};
  std::map<std::string, std::vector<double>> times;
  for (auto _ : state) {
    for (const auto& [name, arguments] : commands) times[name].push_back(run_quayvoxr(folder, arguments).milliseconds);
  }
  for (const auto& [name, milliseconds] : times) {
    state.counters[name + " ms"] = median_of(milliseconds);
    if (name != "help") state.counters[name + " / help"] = median_of(milliseconds) / median_of(times["help"]);
  }
}
BENCHMARK(one_report)->Iterations(101)->Unit(benchmark::kMillisecond);

void batch_of_returns(benchmark::State& state, const std::string& extension) {
  const auto count = static_cast<std::size_t>(state.range(0));
  const TemporaryDirectory folder, returns;
  Arguments import = {"import"};
  for (const CopiedClient& client : copy_sample_clients(folder.path(), count, "\"2025\": {"))
    import.push_back(client.file);
  run_quayvoxr(folder, import);
  for (auto _ : state) {
    const ProcessCost cost =
        run_quayvoxr(folder, {"report", "batch-returns", "--year", "2025", "--to", returns / ("return" + extension)});
    state.counters["returns"] =
        static_cast<double>(std::distance(std::filesystem::directory_iterator(returns.path()), {}));
    state.counters["ms a client"] = cost.milliseconds / static_cast<double>(count);
    state.counters["most MB"] = cost.megabytes;
  }
}
BENCHMARK_CAPTURE(batch_of_returns, text, ".txt")
    ->Arg(200)
    ->Arg(2000)
    ->Arg(6000)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(batch_of_returns, pdf, ".pdf")->Arg(200)->Arg(2000)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace quay
