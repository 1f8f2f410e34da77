#include "worksheets/marriage_allowance_status.h"

#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "engine/environment.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "store/hmrc_results.h"
#include "store/return_dates.h"
#include "taxdata/numbered_figures.h"
#include "worksheets/results.h"

namespace quay {
namespace {

using PersonalTax::Data::HmrcApiCallResultData;
using PersonalTax::Data::MCATransferData;

const char* status_name(int status) {
  static constexpr const char* kNames[] = {"Not Applicable", "Recipient", "Transferor"};
  return status >= 0 && status < 3 ? kNames[status] : "";
}

void warn_of_difference(int hmrc_status, int chosen) {
  warn_about_return(
      strprintf("Exception: The value returned by HMRC for marriage status was '%s'. The user status currently "
                "selected is '%s'. Please check.",
                status_name(hmrc_status), status_name(chosen)));
}

int status_without_asking(const MCATransferData& transfer, bool last_call_succeeded) {
  const int chosen = transfer.get_MarriageAllowanceStatus();
  const int from_hmrc = transfer.get_HmrcMarriageAllowanceStatus();
  if (transfer.get_UseHmrcStatus()) return from_hmrc;
  if (chosen != from_hmrc && last_call_succeeded && hmrc_reports_differences(current_client().int_ref())) {
    warn_of_difference(from_hmrc, chosen);
  }
  return chosen;
}

int status_from_hmrc(const MCATransferData& transfer) {
  const CurrentClientContext& client = current_client();
  const int chosen = transfer.get_MarriageAllowanceStatus();
  const std::string name = client.client.forenames + " " + client.client.surname;
  const OthersMayWrite waiting;
  const auto answer = hmrc_service().ask_marriage_allowance(name, client.tax_year);
  if (!answer.status) return transfer.get_UseHmrcStatus() && !answer.failed ? 0 : chosen;

  const bool warns = hmrc_reports_differences(client.int_ref());
  if (!transfer.get_UseHmrcStatus() && *answer.status != chosen && warns) warn_of_difference(*answer.status, chosen);
  if (answer.client_is_deceased && warns) {
    warn_about_return("Exception: HMRC have indicated the client is deceased.");
  }
  return transfer.get_UseHmrcStatus() ? *answer.status : chosen;
}

bool data_entry_is_complete() {
  PersonalTax::Data::ReturnDatesDA dates(current_client().int_ref(), current_client().tax_year);
  return dates.Read() && dates.GetReturnDates().GetDataEntryComplete();
}

}  // namespace

int CheckMarriageAllowanceStatus(const MCATransferData& transfer) {
  const CurrentClientContext& client = current_client();
  if (transfer.get_MarriageAllowanceByDirection()) return transfer.get_Direction();
  const bool may_ask = client.tax_year >= 2017 && client.run_kind == kReportWindow && hmrc_serves(client.int_ref()) &&
                       hmrc_service().ask_marriage_allowance;
  if (!may_ask) return transfer.get_MarriageAllowanceStatus();

  PersonalTax::Data::HmrcApiCallResultDA last_call(client.int_ref(), 0, HmrcApiCallResultData::kMarriageAllowance);
  const bool was_asked = last_call.Read();
  if ((was_asked && last_call.get_Data().get_LastDownload() == today()) || data_entry_is_complete()) {
    return status_without_asking(transfer, was_asked && last_call.get_Data().get_LastCallResult() == 0);
  }
  return status_from_hmrc(transfer);
}

mm_buffer marriage_allowance_still_to_come_off() {
  return smaller(result_figure(Result::kReliefForTheSpousesAllowance),
                 result_figure(Result::kLimitOfReliefForTheSpousesAllowance));
}

}  // namespace quay
