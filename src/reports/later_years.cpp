#include "reports/later_years.h"

#include <optional>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/engine_state.h"
#include "engine/environment.h"
#include "engine/output/form_year.h"
#include "engine/output/print_files.h"
#include "platform/screen/screen.h"
#include "records/client_years.h"
#include "records/practice_files.h"
#include "records/session_files.h"
#include "reports/tax_computation/payments_warnings.h"
#include "reports/tax_computation/tax_computation.h"
#include "run/run_key.h"
#include "run/tax_figure.h"
#include "session/make_helper.h"
#include "session/return_data_file.h"
#include "store/return_dates.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using PersonalTax::Data::PostedYearDA;

PMCO_INT_REF client_of(const HostSelection& selected) {
  return {PMCO_INT_REF::kClient, selected.client_id};
}

// What a year's last print entered in the tax account, and whether the year has changed since. Empty without a print.
std::vector<double> posted_by_print(const HostSelection& selected) {
  PostedYearDA print(client_of(selected), selected.tax_year);
  if (!print.Read()) return {};
  const auto& posted = print.get_Data();
  return {posted.get_FirstOnAccount().amount, posted.get_SecondOnAccount().amount, posted.get_Owed().amount,
          posted.get_ChangedSince() ? 1.0 : 0.0};
}

// A year that nobody asked for is computed beside the figures of the print, which other modules go on finding.
class FiguresPutAside {
 public:
  FiguresPutAside() {
    beside_them_.use();
    environment()->is_told = false;
  }
  ~FiguresPutAside() {
    static_cast<TaxFigures&>(tax_data()) = figures_;
    static_cast<LoadedFigures&>(tax_data()) = loaded_;
    tax_data().ComputationFileFound = has_file_;
    computed_boxes() = boxes_;
    engine_state() = engine_;
    use_return_data(&return_data_);
    environment()->is_told = was_told_;
    InvalidateComputationCache();  // steps and reports keep more of the last run than others can see
  }
  FiguresPutAside(const FiguresPutAside&) = delete;
  FiguresPutAside& operator=(const FiguresPutAside&) = delete;

 private:
  const TaxFigures figures_ = tax_data();
  const LoadedFigures loaded_ = tax_data();
  const bool has_file_ = tax_data().ComputationFileFound, was_told_ = environment()->is_told;
  const std::vector<TaxBox> boxes_ = computed_boxes();
  const EngineState engine_ = engine_state();
  RecordFile& return_data_ = return_data();
  const ReturnDataFile beside_them_{practice_directory(), session_globals().session->number};
};

std::optional<mm_buffer> owed_for(const HostSelection& selected) {
  const FiguresPutAside print;
  std::optional<mm_buffer> owed;
  from_one_state(selected.client_id, selected.tax_year, [&] {
    SetFacsformYear(selected.tax_year);
    if (!MakeHelper(session_globals().session, nullptr, selected.client_reference, selected.tax_year, kReportWindow,
                    Telemetry::TaxCalc::kWorkingSheets)) {
      return;
    }
    const PrintFiles files;
    const OpenYear year(selected.tax_year);
    if (const auto due = amounts_due()) owed = due->owed;
  });
  return owed;
}

void name_years_printed_otherwise(HostSelection later) {
  const int printed_year = later.tax_year;
  for (const int tax_year : years_of_client(later.client_id)) {
    later.tax_year = tax_year;
    PostedYearDA print(client_of(later), tax_year);
    if (tax_year <= printed_year || !print.Read()) continue;
    const bool has_figures = !print.get_Data().get_ChangedSince() && !is_negative(print.get_Data().get_FirstCameOff());
    const auto owed = has_figures ? owed_for(later) : std::nullopt;
    const std::string change = change_since_print(client_of(later), tax_year, owed);
    if (!change.empty()) screen().warning(change);
    if (tax_year != printed_year + 1) continue;
    const std::string entered = payments_entered_otherwise(client_of(later), tax_year);
    if (!entered.empty()) screen().warning(entered);
  }
}

}  // namespace

void print_from_one_state(const HostSelection& selected, const std::function<void()>& print) {
  const std::vector<double> before = posted_by_print(selected);
  from_one_state(selected.client_id, selected.tax_year, print);
  if (posted_by_print(selected) != before) name_years_printed_otherwise(selected);
}

}  // namespace quay
