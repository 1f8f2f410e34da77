#include "session/make_helper.h"

#include <optional>
#include <stack>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/output/print_files.h"
#include "engine/remembered_values.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/session_files.h"
#include "run/capital_gains.h"
#include "run/computation_run.h"
#include "run/practice_reading.h"
#include "run/run_key.h"
#include "session/earlier_years.h"
#include "session/environment.h"
#include "session/exported_entry.h"

namespace quay {
namespace {

struct EnvironmentUser {
  explicit EnvironmentUser(int mode) { New_VOX_Env(mode, session_globals().session, nullptr); }
  ~EnvironmentUser() {
    vox_env->use_return_data_of_year();
    Free_VOX_Env();
  }
};

// What a run outside the report window brings along.
class OwnSession {
 public:
  OwnSession(const sess_data* session, const TK_CONF* configuration, int tax_year, int mode)
      : blocks_(session, configuration), user_(mode) {
    SelectFormYear(kMainReturn, tax_year, true);
  }

 private:
  SessionInUse blocks_;
  EnvironmentUser user_;
  ReturnDataConnection return_data_;
};

class SingleFigureSession {
 public:
  SingleFigureSession(const sess_data* session, const TK_CONF* configuration, int mode)
      : blocks_(session ? session : session_globals().session, configuration), user_(mode) {
    using namespace Telemetry::TaxCalc;
    vox_env->OpenCurrencySetupFiles();
    vox_env->OpenTaxReturnFiles();
    if (mode == 9) vox_env->trigger_source = kFigureOfMode9;
    if (mode == 5) vox_env->trigger_source = kFigureOfMode5;
  }
  ~SingleFigureSession() {
    vox_env->CloseCurrencySetupFiles();
    vox_env->CloseTaxReturnFiles();
  }

 private:
  SessionInUse blocks_;
  EnvironmentUser user_;
};

// One that can't begin is empty. It stands in the way of the session before until its Free_VOX.
std::stack<std::optional<SingleFigureSession>>& sessions_of_init_vox =
    *new std::stack<std::optional<SingleFigureSession>>;

struct StatusLine {
  ~StatusLine() { screen().status(""); }
};

// Works on the current client. The year's files stay open until it returns.
bool run_computation(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger,
                     bool any_data) {
  const CurrentClientContext& current = current_client();
  const PrintFiles files;
  const OpenYear year(current.tax_year);
  const StatusLine status_line;
  if (!year.has_file() || !return_data_is_open()) return false;
  if (!any_data && !IsSelfAssessmentData(current.client_id, current.tax_year)) {
    screen().status("Tax year data is NOT self assessment data!");
    return false;
  }
  screen().status("Calculations for client. Please wait...");
  return run_after_earlier_years(adjustments, trigger);
}

}  // namespace

int MakeHelper(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
               std::int32_t tax_year, int mode, Telemetry::TaxCalc::TriggerSourceId trigger) try {
  return MakeHelper2(session, configuration, client_reference, tax_year, mode, nullptr, trigger);
} catch (...) {
  return failed_entry(0);
}

int MakeHelper2(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                std::int32_t tax_year, int mode, const PersonalTax::Adjustments* adjustments,
                Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (computation_is_under_way()) return 0;
  std::optional<OwnSession> own;
  if (mode != kReportWindow) {
    own.emplace(session, configuration, tax_year, mode);
  } else if (!CheckVoxEnv()) {
    return 0;
  }
  const PracticeReading reading;
  return OpenClient(client_reference, tax_year, mode) && run_computation(adjustments, trigger, false);
}

int RunCGTComputation(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                      std::int32_t tax_year) {
  if (computation_is_under_way()) return 0;
  const OwnSession own(session, configuration, tax_year, kGainsRun);
  if (!OpenClient(client_reference, tax_year, kGainsRun)) return 0;
  if (!run_computation(nullptr, Telemetry::TaxCalc::kWorkingSheets, true)) return 0;
  list_gains(tax_data(), current_client().client_id);
  return 1;
}

int GetGTaxData(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                std::int32_t tax_year, TaxFigures* figures) try {
  const int computed = RunCGTComputation(session, configuration, client_reference, tax_year);
  if (computed && figures) *figures = tax_data();
  return computed;
} catch (...) {
  return failed_entry(0);
}

int Init_VOX(const sess_data* session, const TK_CONF* configuration, int mode) try {
  auto& own = sessions_of_init_vox.emplace();
  // A run that is under way keeps its practice.
  if (configuration && *configuration != config_read() && computation_is_under_way()) return 0;
  own.emplace(session, configuration, mode);
  return 0;
} catch (...) {
  return failed_entry(0);
}

int Do_VOX_Helpers(std::string_view client_reference, std::int32_t tax_year) try {
  if (computation_is_under_way() || !CheckVoxEnv()) return 0;
  if (!sessions_of_init_vox.empty() && !sessions_of_init_vox.top()) return 0;
  vox_env->SetYear(tax_year);
  vox_env->SetClient(client_reference);
  return vox_env->RunIfReady();
} catch (...) {
  return failed_entry(0);
}

int Free_VOX() {
  if (!sessions_of_init_vox.empty()) sessions_of_init_vox.pop();
  return 1;
}

int VOX_Get_OfflineCalc_Status() {
  return !tax_data().OnlineResultTaken;
}

mm_buffer* VoxGetTotalTax_Fig_18_3(mm_buffer* total, const sess_data* session, const TK_CONF* configuration, int mode,
                                   std::string_view client_reference, std::int32_t tax_year) try {
  if (!total) throw std::logic_error("there is no place for the total tax");
  ZeroMega(*total);
  if (computation_is_under_way()) return total;
  Init_VOX(session, configuration, mode);
  const struct End {
    ~End() { Free_VOX(); }
  } end;
  InvalidateComputationCache();  // a run may outlast the environment, which forgets its total
  if (Do_VOX_Helpers(client_reference, tax_year)) {
    if (tax_data().has_tax_figure(tax_year)) {
      VOX_Env_Recall(kRememberedTotalTax, *total);
    } else {
      screen().message("Personal Tax",
                       strprintf("There is no total tax for %d: the year has neither a computation file "
                                 "nor an online result.",
                                 tax_year));
    }
  }
  return total;
} catch (...) {
  return failed_entry(total);
}

}  // namespace quay
