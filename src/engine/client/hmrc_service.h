#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "records/clients.h"

namespace quay {

// What HMRC says of a client through the suite's own service. The host fills it; by default there is no service.
struct HmrcService {
  // Whether HMRC can be asked about the client. Empty: never.
  std::function<bool(const PMCO_INT_REF& client)> serves;
  // Whether differences between HMRC's data and the client's are to be warned about. Empty: no.
  std::function<bool(const PMCO_INT_REF& client)> reports_differences;

  // Whether HMRC's pension figures of a year come payer by payer, in its annual summary, and not as totals. Empty: no.
  std::function<bool(int tax_year)> has_annual_summary;

  struct MarriageAllowance {
    std::optional<int> status;  // 0 not applicable, 1 received, 2 given; nothing when HMRC has none
    bool client_is_deceased = false;
    bool failed = false;  // nobody could be asked
  };
  // Keeps what it answers in the client's records, with the date.
  std::function<MarriageAllowance(std::string_view client_name, int tax_year)> ask_marriage_allowance;

  // Brings what HMRC holds of a client's year into the data store, and shows its own warnings. Empty: nothing comes.
  std::function<void(const PMCO_INT_REF& client, int tax_year)> download_year;
};
HmrcService& hmrc_service();

inline bool hmrc_serves(const PMCO_INT_REF& client) {
  return hmrc_service().serves && hmrc_service().serves(client);
}
inline bool hmrc_reports_differences(const PMCO_INT_REF& client) {
  return hmrc_service().reports_differences && hmrc_service().reports_differences(client);
}
inline bool hmrc_has_annual_summary(int tax_year) {
  return hmrc_service().has_annual_summary && hmrc_service().has_annual_summary(tax_year);
}

}  // namespace quay
