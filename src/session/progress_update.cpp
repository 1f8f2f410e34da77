#include "session/progress_update.h"

#include <algorithm>

#include "engine/client/one_state.h"
#include "platform/suite/suite.h"
#include "records/fields/client.h"
#include "records/file_manager.h"
#include "records/file_names.h"
#include "rules/tax_years.h"
#include "run/capital_gains.h"
#include "session/hooks.h"
#include "store/return_dates.h"

namespace quay {
namespace {

using namespace year_progress;

constexpr std::int32_t kFinalReturnEvent = 501, kInterimReturnEvent = 509;  // of the client's history

// The day of a print, and whether it was final.
struct PrintFields {
  std::uint8_t flag;
  DateField day;
  NumberField is_final;
};
constexpr PrintFields kPrints[] = {{CPT_TR, kReturnPrinted, kReturnIsFinal},
                                   {CPT_COMP, kComputationPrinted, kComputationIsFinal},
                                   {CPT_ELS, kElectronicReturnMade, kElectronicReturnIsFinal}};

constexpr struct {
  std::uint8_t flags;
  DateField day;
} kDays[] = {{CPT_TRSENT, kReturnSent},
             {CPT_TOTEM, kTotemDate},
             {CPT_EVENT_AIS_CREATED | CPT_EVENT_AIS_CREATED_ALWAYS, kInternetReturnWritten}};

void apply(std::uint8_t flags, const ProgressUpdateRequest& print, Record& progress) {
  const bool is_final = print.status == 'F';
  for (const PrintFields& fields : kPrints) {
    if (!(flags & fields.flag)) continue;
    progress.set_date(fields.day, today());
    progress.set_integer(fields.is_final, is_final);
  }
  for (const auto& [any_flag, day] : kDays) {
    if (flags & any_flag) progress.set_date(day, today());
  }
  if (flags & CPT_CLEAR_TOTEM) progress.set_date(kTotemDate, kNoDate);
  if ((flags & (CPT_EVENT_AIS_CREATED | CPT_EVENT_AIS_CREATED_ALWAYS)) && session_hooks().internet_return_file) {
    progress.set_text(kInternetReturnFile, session_hooks().internet_return_file(print.client_id, print.tax_year));
  }
}

RecordFile* progress_file() {
  return go_file_open_close ? go_file_open_close->file(file_name::kProgress) : nullptr;
}

void update_progress_record(RecordFile& file, std::uint8_t flags, const ProgressUpdateRequest& print) {
  as_one_step([&] {
    const Key key = {kKind, print.client_id, print.tax_year};
    Record progress(layout());
    file.key = key;
    const int found = file.read(op::Equal, &progress);
    if (found != status::Ok && found != status::NotFound) return BTError(&file, "update_cpt_latestX", __LINE__);
    apply(flags, print, progress);
    file.key = key;
    const int written = found == status::Ok ? file.update(progress) : file.insert(progress);
    if (written != status::Ok) BTError(&file, "update_cpt_latestX", __LINE__);
  });
}

void count_final_returns(std::uint8_t flags, const ProgressUpdateRequest& print) {
  if (print.status != 'F' || !suite().count_final_return) return;
  for (const std::uint8_t flag : {CPT_TR, CPT_ELS}) {
    if (flags & flag) suite().count_final_return(print.tax_year);
  }
}

void mark_final_return(std::uint8_t flags, const ProgressUpdateRequest& print) {
  as_one_step([&] {
    PersonalTax::Data::ReturnDatesDA access({PMCO_INT_REF::kClient, print.client_id}, print.tax_year);
    access.Read();
    PersonalTax::Data::ReturnDatesData dates = access.GetReturnDates();
    if (flags & CPT_TR) dates.SetFinalReturn(today());
    if (flags & CPT_ELS) dates.SetFinalReturnELS(today());
    access.Write(dates);
  });
}

template <typename Hook, typename... Arguments>
void call(const Hook& hook, Arguments... arguments) {
  if (hook) hook(arguments...);
}

void UpdateJobStage(const ProgressUpdateRequest& print) {
  const Suite& jobs = suite();
  if (jobs.job_has_next_stage && jobs.job_has_next_stage(print.client_id, print.tax_year)) {
    call(jobs.move_job_on, print.client_id, print.tax_year);
  }
}

}  // namespace

void update_cpt_latestX(std::uint8_t flags, const ProgressUpdateRequest& print) {
  RecordFile* file = progress_file();
  if (!file || (print.status == 'U' && !(flags & CPT_EVENT_AIS_CREATED_ALWAYS))) return;
  update_progress_record(*file, flags, print);
  count_final_returns(flags, print);
  if (print.status == 'U' || !(flags & (CPT_TR | CPT_COMP | CPT_ELS))) return;

  BringForwardCapitalLosses();
  call(session_hooks().post_to_tax_account, print.client_id, print.tax_year);
  call(suite().mark_for_data_mining, print.client_id);
  if (flags & CPT_COMP) return;
  if (print.tax_year < kFirstYearOfNewReturn) {
    call(suite().declare_event, print.client_id, print.tax_year,
         print.status == 'I' ? kInterimReturnEvent : kFinalReturnEvent);
  }
  if (print.status != 'F') return;
  mark_final_return(flags, print);
  UpdateJobStage(print);
}

bool was_posted_by_a_print(std::int32_t client_id, int tax_year) {
  RecordFile* file = progress_file();
  if (!file) return false;
  Record progress(layout());
  file->key = {kKind, client_id, tax_year};
  const int found = file->read(op::Equal, &progress);
  if (found != status::Ok && found != status::NotFound) BTError(file, "was_posted_by_a_print", __LINE__);
  return found == status::Ok &&
         std::ranges::any_of(kPrints, [&](const PrintFields& fields) { return progress.date(fields.day) != kNoDate; });
}

}  // namespace quay
