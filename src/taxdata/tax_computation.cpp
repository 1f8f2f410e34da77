#include "taxdata/tax_computation.h"

#include "engine/environment.h"
#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/money/money.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "taxdata/box_evaluation.h"
#include "taxdata/computation_program.h"

namespace quay {
namespace {

void show_error(const std::string& text) {
  screen().message("Computation error!", text);
}

}  // namespace

TaxComputation::TaxComputation(std::string path, std::int32_t tax_year,
                               Telemetry::TaxCalc::TriggerSourceId trigger_source, const FigureTables& figures)
    : path_(std::move(path)), tax_year_(tax_year), trigger_source_(trigger_source), figures_(figures) {}

TaxComputation::~TaxComputation() = default;

void TaxComputation::LoadComp() {
  program_ = load_computation(path_);
  failed_ = program_->boxes.empty();
  boxes_.clear();
  stores_.clear();
  try {
    bind_boxes();
    bind_stores();
    if (program_->error) throw *program_->error;
  } catch (const LoadCompException& error) {
    failed_ = true;
    show_error(error.what());
  }
}

void TaxComputation::bind_boxes() {
  values_ = program_->values;
  getters_.clear();
  std::size_t usable = program_->boxes.size();
  const FigureUse* unknown = nullptr;
  for (const FigureUse& figure : program_->figures) {
    if (figure.box >= usable) break;
    getters_.push_back(use_test_data_ ? find_test_getter(figures_.test_data, figure.id)
                                      : find_getter(figures_.data, figure.id));
    if (getters_.back()) continue;
    getters_.pop_back();
    unknown = &figure;
    usable = figure.box;
  }
  for (std::size_t box = 0; box < usable; ++box) boxes_.push_back({program_->boxes[box].name, 0});
  if (unknown) {
    throw LoadCompException(strprintf("There is no figure with the data id %d", unknown->id), path_, unknown->line,
                            program_->boxes[usable].name);
  }
}

void TaxComputation::bind_stores() {
  for (const StoreDataEntry& entry : program_->stores) {
    const ResultStore store = find_store(figures_.results, entry.store_id);
    if (!store) {
      throw LoadCompException(strprintf("There is no result with the store id %d", entry.store_id), path_, entry.line,
                              entry.box_name);
    }
    stores_.push_back(store);
  }
}

void TaxComputation::RunComputation() {
  if (suite().count_computation && IsRunningStandalonePersonalTaxCalc() != 1 && run_is_told()) {
    suite().count_computation(tax_year_, trigger_source_);
  }
  significant_data_found_ = false;
  if (!program_) return;
  read_figures();
  for (std::size_t box = 0; box < boxes_.size(); ++box) {
    try {
      evaluate_boxes(*program_, values_, box, boxes_.size());
    } catch (const TaxBoxException& error) {
      report("Calculation Problem: Tax Box \"" + error.box() + "\"\n\n" + error.what());
    } catch (const std::exception&) {
      report("There is a problem with box: " + boxes_[box].name);
    }
  }
  for (std::size_t box = 0; box < boxes_.size(); ++box) boxes_[box].value = values_[box];
  store_results();
}

// No figure changes while the boxes are worked out, so each is read once.
void TaxComputation::read_figures() {
  for (std::size_t i = 0; i < getters_.size(); ++i) {
    const FigureUse& figure = program_->figures[i];
    double& value = values_[figure.place];
    try {
      value = getters_[i]();
    } catch (const std::exception&) {
      value = 0;
      report("There is a problem with box: " + boxes_[figure.box].name);
    }
    if (figure.counts_as_data && !significant_data_found_) significant_data_found_ = !is_zero(value);
  }
}

void TaxComputation::store_results() {
  for (std::size_t i = 0; i < stores_.size(); ++i) {
    const StoreDataEntry& entry = program_->stores[i];
    try {
      if (entry.box < 0) throw std::logic_error("There is no such box");
      stores_[i](entry.sign * boxes_[static_cast<std::size_t>(entry.box)].value);
    } catch (const std::exception&) {
      report("There is a problem getting results from comp: " + entry.box_name);
    }
  }
}

double TaxComputation::RunComputationBox(const std::string& name) {
  double value = 0;
  read_figures();
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    if (boxes_[i].name != name) continue;
    std::size_t box = i;
    evaluate_boxes(*program_, values_, box, i + 1);
    value = boxes_[i].value = values_[i];
  }
  return value;
}

void TaxComputation::report(const std::string& text) {
  failed_ = true;
  show_error(text);
}

void TaxComputation::SaveTaxBoxResultsToFile(const std::string& directory, const std::string& file_name) const {
  std::string lines;
  for (const TaxBox& box : boxes_) lines += box.name + strprintf("\t\t\t\t%f\t\t\t\t%d\n", box.value, 0);
  const std::string path = directory + file_name;
  const std::string failure = write_whole_file(path, lines);
  if (!failure.empty()) exgen_error(0, "The box results can't be written to " + path + ": " + failure);
}

}  // namespace quay
