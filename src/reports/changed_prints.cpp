#include "reports/changed_prints.h"

#include <optional>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/environment.h"
#include "engine/output/form_year.h"
#include "engine/output/print_files.h"
#include "platform/dates/dates.h"
#include "platform/screen/screen.h"
#include "records/client_years.h"
#include "records/session_files.h"
#include "reports/tax_computation/payments_warnings.h"
#include "reports/tax_computation/tax_computation.h"
#include "run/practice_reading.h"
#include "run/run_key.h"
#include "session/hooks.h"
#include "session/make_helper.h"
#include "store/marriages.h"
#include "store/return_dates.h"

namespace quay {
namespace {

// What a year's last print entered in the tax account, and whether the year has changed since.
struct LastPrint {
  double first_on_account, second_on_account, owed;
  bool has_changed_since;
  bool has_figures;  // an older one kept none of what was owed
  bool still_holds() const { return has_figures && !has_changed_since; }
  friend bool operator==(const LastPrint&, const LastPrint&) = default;
};

std::optional<LastPrint> last_print_of(const PMCO_INT_REF& client, int tax_year) {
  PersonalTax::Data::PostedYearDA print(client, tax_year);
  if (!print.Read()) return {};
  const auto& posted = print.get_Data();
  return LastPrint{posted.get_FirstOnAccount().amount, posted.get_SecondOnAccount().amount, posted.get_Owed().amount,
                   posted.get_ChangedSince(), !is_negative(posted.get_FirstCameOff())};
}

// Of a run that nobody asked for other modules hear nothing, nor does it serve a print that is asked for later.
struct UntoldRun {
  UntoldRun() { environment()->is_told = false; }
  ~UntoldRun() {
    environment()->is_told = true;
    InvalidateComputationCache();
  }
};

std::optional<mm_buffer> owed_for(const PMCO_INT_REF& client, int tax_year) {
  const UntoldRun beside_the_print;
  std::optional<mm_buffer> owed;
  from_one_state(client.id, tax_year, [&] {
    SetFacsformYear(tax_year);
    const std::string reference = FindClientReference(client.id).value_or("");
    if (!MakeHelper(session_globals().session, nullptr, reference, tax_year, kReportWindow,
                    Telemetry::TaxCalc::kWorkingSheets)) {
      return;
    }
    const PrintFiles files;
    const OpenYear year(tax_year);
    if (const auto due = amounts_due()) owed = due->owed;
  });
  return owed;
}

void name_later_years(const PMCO_INT_REF& client, int printed_year) {
  for (const int tax_year : years_of_client(client.id)) {
    const auto print = last_print_of(client, tax_year);
    if (tax_year <= printed_year || !print) continue;
    const auto owed = print->still_holds() ? owed_for(client, tax_year) : std::nullopt;
    const std::string change = change_since_print(client, tax_year, owed);
    if (!change.empty()) screen().warning(change);
    if (tax_year != printed_year + 1) continue;
    const std::string entered = payments_entered_otherwise(client, tax_year);
    if (!entered.empty()) screen().warning(entered);
  }
}

// Allowances may pass between them, also in the year of a divorce.
void name_spouses(const PMCO_INT_REF& client, int tax_year) {
  std::vector<PersonalTax::Data::MarriagesData> marriages;
  PersonalTax::Data::MarriagesDA().Read(client, marriages);
  for (const auto& marriage : marriages) {
    const DayNumber divorced = marriage.get_DateDivorced();
    if (divorced != kNoDate && divorced < tax_year_start(tax_year)) continue;
    const PMCO_INT_REF spouse = marriage.partner_of(client);
    const auto print = last_print_of(spouse, tax_year);
    if (!print || !print->still_holds()) continue;
    const auto owed = owed_for(spouse, tax_year);
    if (!owed || is_equal(*owed, print->owed)) continue;
    screen().warning(FindClientReference(spouse.id).value_or("") + ": " + change_since_print(spouse, tax_year, owed));
  }
}

}  // namespace

void print_from_one_state(const HostSelection& selected, const std::function<void()>& print) {
  const PracticeReading reading;
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, selected.client_id};
  const auto before = last_print_of(client, selected.tax_year);
  from_one_state(selected.client_id, selected.tax_year, print);
  if (!session_hooks().names_changed_prints) return;
  const auto now = last_print_of(client, selected.tax_year);
  if (!now || now == before) return;
  if (before && before->still_holds()) {
    const std::string change = change_by_print(client, selected.tax_year, now->owed - before->owed);
    if (!change.empty()) screen().warning(change);
  }
  name_later_years(client, selected.tax_year);
  name_spouses(client, selected.tax_year);
}

}  // namespace quay
