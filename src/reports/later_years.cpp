#include "reports/later_years.h"

#include <optional>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/environment.h"
#include "engine/output/form_year.h"
#include "engine/output/print_files.h"
#include "platform/screen/screen.h"
#include "records/client_years.h"
#include "records/session_files.h"
#include "reports/tax_computation/payments_warnings.h"
#include "reports/tax_computation/tax_computation.h"
#include "session/make_helper.h"
#include "store/return_dates.h"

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

std::optional<mm_buffer> owed_for(const HostSelection& selected) {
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

struct PrintsCompared {
  PrintsCompared() { environment()->compares_prints = true; }
  ~PrintsCompared() { environment()->compares_prints = false; }
};

void name_years_printed_otherwise(const HostSelection& printed) {
  const PrintsCompared compared;
  HostSelection later = printed;
  bool is_any_computed = false;
  for (const int tax_year : years_of_client(later.client_id)) {
    later.tax_year = tax_year;
    PostedYearDA print(client_of(later), tax_year);
    if (tax_year <= printed.tax_year || !print.Read()) continue;
    const bool has_figures = !print.get_Data().get_ChangedSince() && !is_negative(print.get_Data().get_FirstCameOff());
    const auto owed = has_figures ? owed_for(later) : std::nullopt;
    is_any_computed |= has_figures;
    const std::string change = change_since_print(client_of(later), tax_year, owed);
    if (!change.empty()) screen().warning(change);
    if (tax_year != printed.tax_year + 1) continue;
    const std::string entered = payments_entered_otherwise(client_of(later), tax_year);
    if (!entered.empty()) screen().warning(entered);
  }
  if (is_any_computed) owed_for(printed);  // whose figures others are to find
}

}  // namespace

void print_from_one_state(const HostSelection& selected, const std::function<void()>& print) {
  const std::vector<double> before = posted_by_print(selected);
  from_one_state(selected.client_id, selected.tax_year, print);
  if (posted_by_print(selected) != before) name_years_printed_otherwise(selected);
}

}  // namespace quay
