#include "session/environment.h"

#include <algorithm>
#include <span>
#include <utility>

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "engine/remembered_values.h"
#include "platform/screen/screen.h"
#include "platform/settings/settings.h"
#include "records/fields/main_return.h"
#include "records/file_manager.h"
#include "records/practice_files.h"
#include "records/session_files.h"
#include "records/session_identity.h"
#include "session/earlier_years.h"
#include "taxdata/tax_data.h"
#include "trading/national_insurance.h"

namespace quay {

// A host may exit in the middle of a session, and what that would end with is gone by then. So nothing destroys it, nor
// the sessions that use it.
std::unique_ptr<VOX_ENVIRONMENT>& vox_env = *new std::unique_ptr<VOX_ENVIRONMENT>;

namespace {

int users = 0;

using Request = int (*)(int flag, const std::source_location& where);
struct SharedFile {
  Request open, close;
};
#define SHARED(name) \
  { Open_##name, Close_##name }
constexpr SharedFile kCurrencySetupFiles[] = {SHARED(KELP1005), SHARED(KELP1101), SHARED(KELP2020), SHARED(KELP0501)};
constexpr SharedFile kTaxReturnFiles[] = {SHARED(KELP0502), SHARED(KELP1000), SHARED(KELP1008),
                                          SHARED(KELP1009), SHARED(KELP1201), SHARED(KELP4000)};
constexpr SharedFile kOtherFiles[] = {SHARED(KELP1202), SHARED(KELP1203), SHARED(KELP1213), SHARED(KELP2000),
                                      SHARED(KELP2010), SHARED(KELP4002), SHARED(KELP4003)};
#undef SHARED
constexpr std::span<const SharedFile> kFileSets[] = {kCurrencySetupFiles, kTaxReturnFiles, kOtherFiles};

// The short pages of a trade have no box for it.
void put_class_4_adjustment_on_full_pages() {
  using main_return_page::kSelfEmploymentPages;
  if (!is_positive(GetC4nicObject().GetTotalAdjustment(Class4NicPage::kSelfEmployment))) return;
  Record& flags = tax_data().MainReturnFlagsCopy;
  flags.set_integer(kSelfEmploymentPages,
                    flags.integer(kSelfEmploymentPages) + std::exchange(tax_data().ReturnStatusValue, 0));
}

}  // namespace

VOX_ENVIRONMENT::VOX_ENVIRONMENT(int mode, bool multi_year, const std::source_location& creator)
    : creator_(creator), multi_year_(multi_year) {
  this->mode = mode;
  const ttdllctl* control = session_globals().control;
  if (mode == kReportWindow && control && control->selection) drill_down.form_year = control->selection->tax_year;
  CreateFileOpenClose(practice_directory(), true, "voxr.htm", creator);
  use_environment(this);
}

VOX_ENVIRONMENT::~VOX_ENVIRONMENT() {
  use_environment(nullptr);
  while (!open_sets_.empty()) close(open_sets_.back());
  close_year_file();
  return_data_.reset();
  return_data_of_years_.clear();
  Ref_Counter_Dump(creator_);
  FreeFileOpenClose();
  VOX_Env_ForgetAll();
}

int VOX_ENVIRONMENT::open(FileSet set) {
  for (const SharedFile& file : kFileSets[set]) file.open(0, creator_);
  open_sets_.push_back(set);
  return 1;
}

int VOX_ENVIRONMENT::close(FileSet set) {
  const auto last = std::find(open_sets_.rbegin(), open_sets_.rend(), set);
  if (last == open_sets_.rend()) return 1;
  open_sets_.erase(std::next(last).base());
  for (const SharedFile& file : kFileSets[set]) file.close(1, creator_);
  return 1;
}

int VOX_ENVIRONMENT::OpenCurrencySetupFiles() {
  return open(kCurrencySetup);
}

int VOX_ENVIRONMENT::OpenTaxReturnFiles() {
  if (!multi_year_ && !return_data_) return_data_.emplace();
  return open(kTaxReturn);
}

int VOX_ENVIRONMENT::OpenOtherFiles() {
  return open(kOther);
}

int VOX_ENVIRONMENT::CloseCurrencySetupFiles() {
  return close(kCurrencySetup);
}

int VOX_ENVIRONMENT::CloseTaxReturnFiles() {
  close(kTaxReturn);
  if (std::ranges::count(open_sets_, kTaxReturn) == 0) return_data_.reset();
  return 1;
}

int VOX_ENVIRONMENT::CloseOtherFiles() {
  return close(kOther);
}

void VOX_ENVIRONMENT::SetClient(std::string_view reference) {
  take_client(OpenClient(reference, current_client().tax_year, mode));
}

void VOX_ENVIRONMENT::SetClient(std::int32_t client_id) {
  SetClient(FindClientReference(client_id).value_or("number " + std::to_string(client_id)));
}

void VOX_ENVIRONMENT::take_client(bool found) {
  client_set_ = found;
  if (!multi_year_) {
    return_data_.reset();
    return_data_.emplace();
  }
  UpdateState();
}

void VOX_ENVIRONMENT::SetYear(int tax_year) {
  SetReportTaxYear(tax_year);
  SelectFormYear(kMainReturn, tax_year, true);
  if (multi_year_) select_return_data(tax_year);
  close_year_file();
  OpenYearFile(tax_year);
  year_file_is_open_ = year_set_ = true;
  UpdateState();
}

void VOX_ENVIRONMENT::select_return_data(int tax_year) {
  const unsigned session_number = session_globals().session ? session_globals().session->number : 0;
  const auto number = session_number + static_cast<unsigned>(tax_year);
  return_data_of_year_ = &return_data_of_years_.try_emplace(tax_year, practice_directory(), number).first->second;
  use_return_data_of_year();
}

void VOX_ENVIRONMENT::use_return_data_of_year() const {
  if (return_data_of_year_) return_data_of_year_->use();
}

void VOX_ENVIRONMENT::close_year_file() {
  if (year_file_is_open_) CloseYearFile();
  year_file_is_open_ = false;
}

VOX_ENVIRONMENT::State VOX_ENVIRONMENT::UpdateState() {
  const CurrentClientContext& current = current_client();
  state_ = client_set_ && year_set_ ? kReady : kNotSetUp;
  if (current.tax_year > 1900 && current.client_id > 0 && !IsSelfAssessmentData(current.client_id, current.tax_year)) {
    state_ = kNotSelfAssessed;
  }
  return state_;
}

bool VOX_ENVIRONMENT::RunIfReady() {
  if (state_ == kNotSetUp) screen().message("MakeHelper", "Currency not setup!");
  return state_ == kReady && run_after_earlier_years(nullptr, trigger_source);
}

bool VOX_ENVIRONMENT::IsOfflineCalc() const {
  return !tax_data().OnlineResultTaken;
}

VOX_ENVIRONMENT::State VOX_ENVIRONMENT::SetDataMiningYear(ReturnPrintSelection& summary, std::int32_t client_id,
                                                          int tax_year) {
  SetClient(client_id);
  SetYear(tax_year);
  return state_ == kReady ? GetDataMiningSummary(summary, Telemetry::TaxCalc::kWorkingSheets) : state_;
}

VOX_ENVIRONMENT::State VOX_ENVIRONMENT::GetDataMiningSummary(ReturnPrintSelection& summary,
                                                             Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (trigger != Telemetry::TaxCalc::kWorkingSheets) trigger_source = trigger;
  if (!batch_printing) summary = {};
  if (!RunIfReady()) return state_ == kReady ? kNoFigures : state_;
  put_class_4_adjustment_on_full_pages();
  find_return_sections(summary);
  return kReady;
}

void New_VOX_Env(int mode, const sess_data* session, const TK_CONF* configuration, const std::source_location& where) {
  if (!vox_env) {
    if (session) session_globals().session = session;
    if (configuration) set_configuration(*configuration);
    vox_env = std::make_unique<VOX_ENVIRONMENT>(mode, false, where);
  }
  ++users;
}

void New_VOX_Env_Standalone(int mode, bool open_file_sets, bool multi_year, const std::source_location& where) {
  if (!vox_env) {
    if (!config_read()) FatalConfigMessage("Failure to read config file");
    static sess_data own_session;
    own_session.number = static_cast<std::uint16_t>(session_identity(practice_directory()).number);
    session_globals() = {&own_session, nullptr};
    vox_env = std::make_unique<VOX_ENVIRONMENT>(mode, multi_year, where);
    if (open_file_sets) {
      vox_env->OpenCurrencySetupFiles();
      vox_env->OpenTaxReturnFiles();
    }
  }
  ++users;
}

int Free_VOX_Env() {
  if (users > 0 && --users == 0) vox_env.reset();
  return users;
}

}  // namespace quay
