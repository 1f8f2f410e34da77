#include "tests/support/year_rules.h"

#include <fstream>
#include <stdexcept>

#include "platform/settings/settings.h"
#include "taxdata/formulas/rules_file.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {

YearRules::YearRules(int tax_year) {
  tax_data().Reset();
  tax_data().Rates = GetRates(tax_year);
  for (const DataGetterRow& row : data_getter_table()) usual_[row.id] = row.get();
  tax_data().Rates = {};
  std::vector<std::int32_t> stores;
  for (const ResultStoreRow& row : result_store_table()) stores.push_back(row.id);
  figures_ = std::make_unique<NumberedFigures>(usual_, stores);

  const std::string year = std::to_string(tax_year);
  const auto rules = program_data_directory() / "computation" / (year + ".rules");
  const ComputationText text = write_computation(rules, tax_year, figures_->tables());
  if (!text.errors.empty()) throw std::runtime_error(text.errors.front());
  ids_ = text.figures;
  const std::filesystem::path file = directory_ / ("TaxComp" + year + ".xml");
  std::ofstream(file) << text.xml;
  computation_ = std::make_unique<TaxComputation>(file.string(), tax_year, Telemetry::TaxCalc::kTaxComputation,
                                                  figures_->tables());
  computation_->LoadComp();
}

std::set<std::int32_t> YearRules::stored_results() const {
  std::set<std::int32_t> ids;
  for (const auto& [id, value] : figures_->stored) ids.insert(id);
  return ids;
}

void YearRules::work_out(const std::map<std::string, double>& client) {
  for (const auto& [id, value] : usual_) figures_->set(id, value);
  for (const auto& [name, value] : client) {
    const auto id = ids_.find(name);
    if (id == ids_.end()) throw std::invalid_argument("The rules know no figure \"" + name + "\"");
    figures_->set(id->second, value);
  }
  figures_->stored.clear();
  computation_->RunComputation();
  if (computation_->Failed()) throw std::runtime_error("The computation failed");
  for (const TaxBox& box : *computation_->GetBoxList()) boxes_[box.name] = box.value;
}

}  // namespace quay
