#include <iostream>
#include <nlohmann/json.hpp>
#include <variant>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/output/warnings.h"
#include "engine/output/warnings_report.h"
#include "host/commands/host_session.h"
#include "host/commands/program.h"
#include "host/commands/trade_figures.h"
#include "run/computation_run.h"
#include "run/run_key.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "worksheets/results.h"

namespace quay {
namespace {

// The module computes the selected client's year for as long as this lives.
class BlackBox {
 public:
  explicit BlackBox(const HostSession& host) : host_(host), box_(PersonalTaxCalcBlackBoxFactory(host.control())) {}
  ~BlackBox() { PersonalTaxCalcBlackBoxCleanup(box_, host_.control()); }
  BlackBox(const BlackBox&) = delete;
  BlackBox& operator=(const BlackBox&) = delete;
  bool compute() {
    bool has_figures = false;
    const bool is_whole = from_one_state(host_selection().client_id, host_selection().tax_year, [&] {
      PersonalTaxCalcRunComputation(box_, true);
      has_figures = IsComputationCurrent();
      require_one_state();
    });
    return is_whole && has_figures;
  }

 private:
  const HostSession& host_;
  PersonalTaxCalcBlackBox* box_;
};

nlohmann::ordered_json last_figures(const HostSelectionBlock& selection) {
  nlohmann::ordered_json figures;
  figures["client"] = selection.first_reference;
  figures["tax_year"] = selection.tax_year;
  auto& warnings = figures["warnings"] = nlohmann::ordered_json::array();
  for (const Warning& warning : read_warnings()) warnings.push_back(warning.text);
  if (ComputedBoxValues().empty() && !tax_data().OnlineResultTaken) {
    for (const NamedFigure& figure : read_all_results()) {
      std::visit([&](auto value) { figures["worksheets"][figure.result][figure.name] = value; }, figure.value);
    }
    return figures;
  }
  auto& boxes = figures["boxes"] = nlohmann::ordered_json::object();
  for (const auto& [name, value] : ComputedBoxValues()) boxes[name] = value;
  auto& results = figures["results"] = nlohmann::ordered_json::object();
  for (const ResultStoreRow& row : result_store_table()) {
    const Result id{row.id};
    if (id != Result::kKeptByNobody) results[std::to_string(row.id)] = result_figure(id);
  }
  figures["trades"] = figures_of_trades(current_client().client_id);
  figures["partnerships"] = figures_of_partnerships(current_client().client_id);
  return figures;
}

}  // namespace

int print_figures(const Request& request) {
  HostSession host;
  host.select(request.client(), request.tax_year());
  BlackBox box(host);
  if (!box.compute()) throw std::runtime_error("there are no figures of this client and tax year");
  if (!tax_data().has_tax_figure(request.tax_year())) {
    throw std::runtime_error("there are no figures by box: this program has no computation file for tax year " +
                             std::to_string(request.tax_year()));
  }
  show_warnings();
  std::cout << last_figures(host.selection()).dump(2) << "\n";
  return kDone;
}

}  // namespace quay
