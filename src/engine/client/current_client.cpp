#include "engine/client/current_client.h"

#include "platform/errors/errors.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/fields/client.h"
#include "records/session_files.h"
#include "rules/tax_years.h"

namespace quay {

void SetReportTaxYear(int tax_year) {
  CurrentClientContext& current = current_client();
  current.tax_year = tax_year;
  current.year_start = tax_year_start(tax_year);
  current.year_end = tax_year_end(tax_year);
  current.next_year_start = tax_year_start(tax_year + 1);
  current.next_year_end = tax_year_end(tax_year + 1);
}

bool OpenClient(std::string_view client_reference, int tax_year, int run_kind) {
  CurrentClientContext& current = current_client();
  current = {};
  current.run_kind = run_kind;
  SetReportTaxYear(tax_year);

  const auto id = FindClientIdByReference(client_reference);
  const auto client = id ? read_client(*id) : std::nullopt;
  const auto details = client ? read_client_details(*id) : std::nullopt;
  if (!details) {
    exgen_error(878, "Client " + std::string(client_reference) + " can't be opened: not found, or not readable");
    return false;
  }
  current.client_id = *id;
  current.client_reference = strip_tail(client_reference);
  current.client = *client;
  current.details = *details;
  return true;
}

bool IsSelfAssessmentData(std::int32_t client_id, int tax_year) {
  return tax_year > kFirstTaxYear || RecordWalk(year_file(), {client_id, self_assessment_mark::kRecord}, 2).next();
}

}  // namespace quay
