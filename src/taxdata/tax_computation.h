#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/suite/suite.h"
#include "taxdata/figure_tables.h"
#include "taxdata/numbered_figures.h"

namespace quay {

struct ComputationProgram;

struct TaxBox {
  std::string name;
  double value = 0;
};

// The tax of one client and year, worked out box by box as the year's computation file says. Construct, LoadComp once,
// then RunComputation as often as the figures change: each run starts every box from 0 and stores every result again.
//
// What goes wrong is shown as a message titled "Computation error!" and the object stays usable. Figures of a
// computation that Failed are not to be kept, posted or filed.
class TaxComputation {
 public:
  TaxComputation(std::string path, std::int32_t tax_year, Telemetry::TaxCalc::TriggerSourceId trigger_source,
                 const FigureTables& figures = figure_tables());
  ~TaxComputation();
  TaxComputation(const TaxComputation&) = delete;
  TaxComputation& operator=(const TaxComputation&) = delete;

  // Reads ids from the table of test data. Only before LoadComp.
  void SetUseTestData(bool use) { use_test_data_ = use; }
  void LoadComp();

  void RunComputation();
  // Works out the boxes of that name again and answers the last one's value. Throws what goes wrong, stores nothing.
  double RunComputationBox(const std::string& name);

  // In the order of the file. The list is the computation's own.
  const std::vector<TaxBox>* GetBoxList() const { return &boxes_; }
  // Whether the last run read a client's figure that isn't 0.
  bool SignificantDataFound() const { return significant_data_found_; }
  // Whether the file is missing or faulty, or any box or result of any run failed.
  bool Failed() const { return failed_; }

  // One line a box. The directory ends with a separator. A file that can't be written is reported as an error.
  void SaveTaxBoxResultsToFile(const std::string& directory, const std::string& file_name) const;

 private:
  void bind_boxes();
  void bind_stores();
  void read_figures();
  void store_results();
  void report(const std::string& text);

  const std::string path_;
  const std::int32_t tax_year_;
  const Telemetry::TaxCalc::TriggerSourceId trigger_source_;
  const FigureTables figures_;
  std::shared_ptr<const ComputationProgram> program_;
  std::vector<double> values_;       // constants, figures and boxes, as the program places them
  std::vector<DataGetter> getters_;  // of the program's figures, in their order
  std::vector<ResultStore> stores_;
  std::vector<TaxBox> boxes_;
  bool use_test_data_ = false;
  bool significant_data_found_ = false;
  bool failed_ = false;
};

}  // namespace quay
