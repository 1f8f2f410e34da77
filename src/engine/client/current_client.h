#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/dates/dates.h"
#include "records/clients.h"

namespace quay {

// The client and tax year that every step, report and form works on. A plain value: keep a copy to put it back.
struct CurrentClientContext {
  int run_kind = 0;            // the mode of the run that opened the client; 1 is the report window
  std::int32_t client_id = 0;  // 0: no client is current
  std::string client_reference;
  int tax_year = 0;
  DayNumber year_start = kNoDate;
  DayNumber year_end = kNoDate;
  DayNumber next_year_start = kNoDate;
  DayNumber next_year_end = kNoDate;
  ClientRecord client;
  ClientDetails details;

  PMCO_INT_REF int_ref() const { return {PMCO_INT_REF::kClient, client_id}; }
};

CurrentClientContext& current_client();
inline int current_tax_year() {
  return current_client().tax_year;
}

// Makes the client and year current. False, with an error reported, when there is no such client: then no client is
// current, and nothing of the last one is left.
bool OpenClient(std::string_view client_reference, int tax_year, int run_kind);

// Sets the current tax year and its four dates.
void SetReportTaxYear(int tax_year);

// Whether a client's year, whose year file is open, holds Self Assessment data. Always so after 1997.
bool IsSelfAssessmentData(std::int32_t client_id, int tax_year);

// What is selected in the host. The current client may be another while a nested run works.
struct HostSelection {
  std::string client_reference;
  std::int32_t client_id = 0;
  int tax_year = 0;
  bool client_selected = false;
  bool year_selected = false;
};
HostSelection& host_selection();

// Forgets client, selection, form year, remembered values and test data, and switches warnings on: as at start-up.
void reset_engine();

}  // namespace quay
