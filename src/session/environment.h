#pragma once

#include <map>
#include <memory>
#include <optional>
#include <source_location>
#include <string_view>
#include <vector>

#include "engine/environment.h"
#include "session/return_data_file.h"
#include "session/return_print.h"

namespace quay {

// The engine's environment: one for all its users, from the first to the last. It holds the switches, the manager of
// the shared files and the sets of files that were opened through it. As a session for single figures it also keeps a
// client and a tax year:
//
//   vox_env->SetClient("BAKER01");
//   vox_env->SetYear(2025);
//   if (vox_env->RunIfReady()) ... tax_data() ...
//
// With `multi_year` each tax year that is selected gets return data of its own, which stays until the end. So a walk
// through many clients and years finds what it left.
class VOX_ENVIRONMENT : public EnvironmentSwitches {
 public:
  enum State { kReady = 0, kNoFigures = 1, kNotSetUp = 2, kNotSelfAssessed = 3 };

  VOX_ENVIRONMENT(int mode, bool multi_year, const std::source_location& creator);
  ~VOX_ENVIRONMENT();
  VOX_ENVIRONMENT(const VOX_ENVIRONMENT&) = delete;
  VOX_ENVIRONMENT& operator=(const VOX_ENVIRONMENT&) = delete;

  // All answer 1. Opens nest; what is still open at the end is closed.
  int OpenCurrencySetupFiles();
  int OpenTaxReturnFiles();  // with the return data
  int OpenOtherFiles();
  int CloseCurrencySetupFiles();
  int CloseTaxReturnFiles();
  int CloseOtherFiles();

  // A client that there isn't leaves the environment without one. Each client starts with empty return data.
  void SetClient(std::string_view reference);
  void SetClient(std::int32_t client_id);
  void SetYear(int tax_year);
  State UpdateState();
  void use_return_data_of_year() const;  // in multi-year mode, after a nested run had its own

  // False without a computation: not set up, which the user is told, no Self Assessment data, or no figures.
  bool RunIfReady();
  bool IsOfflineCalc() const;

  // Selects client and year, and fills the summary with the sections of the return when they can be computed.
  State SetDataMiningYear(ReturnPrintSelection& summary, std::int32_t client_id, int tax_year);
  State GetDataMiningSummary(ReturnPrintSelection& summary, Telemetry::TaxCalc::TriggerSourceId trigger);

  void SetDrilldownYear(int form_year) { drill_down.form_year = form_year; }

 private:
  // The three sets of files, as often as they were opened.
  enum FileSet { kCurrencySetup, kTaxReturn, kOther };
  int open(FileSet set);
  int close(FileSet set);

  void take_client(bool found);
  void select_return_data(int tax_year);
  void close_year_file();

  const std::source_location creator_;
  const bool multi_year_;
  State state_ = kNotSetUp;
  bool client_set_ = false, year_set_ = false, year_file_is_open_ = false;
  std::vector<FileSet> open_sets_;
  std::optional<ReturnDataConnection> return_data_;
  std::map<int, ReturnDataFile> return_data_of_years_;
  const ReturnDataFile* return_data_of_year_ = nullptr;
};

extern std::unique_ptr<VOX_ENVIRONMENT>& vox_env;  // null while the engine has no user

// The first user makes the environment; the others only count, whatever they ask for. Free_VOX_Env answers how many
// users are left, and the last one's call ends the environment.
void New_VOX_Env(int mode, const sess_data* session, const TK_CONF* configuration,
                 const std::source_location& where = std::source_location::current());
void New_VOX_Env_Standalone(int mode, bool open_file_sets, bool multi_year,
                            const std::source_location& where = std::source_location::current());
int Free_VOX_Env();

}  // namespace quay
