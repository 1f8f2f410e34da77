#include "session/giving_spouse.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "records/client_years.h"
#include "rules/tax_years.h"
#include "session/earlier_years.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using PersonalTax::Data::MCATransferData;

bool allowance_goes(MCATransferData::Direction direction, std::int32_t client_id, const SPOUSE_DATA& couple) {
  PersonalTax::Data::MCATransferDA transfer({PMCO_INT_REF::kClient, client_id}, current_client().tax_year,
                                            couple.marriage);
  return transfer.Read() && transfer.get_Data().get_MarriageAllowanceStatus() == direction;
}

std::optional<std::string> reference_of_giver() {
  const CurrentClientContext& client = current_client();
  if (client.tax_year < kFirstYearOfMarriageAllowance) return {};
  const SPOUSE_DATA couple = GetSpouseData(client.client_id, client.year_end);
  if (couple.spouse.id == 0 || !allowance_goes(MCATransferData::kToClient, client.client_id, couple) ||
      !allowance_goes(MCATransferData::kFromClient, couple.spouse.id, couple)) {
    return {};
  }
  const std::vector<int> years = years_of_client(couple.spouse.id);
  if (std::ranges::find(years, client.tax_year) == years.end()) return {};
  return FindClientReference(couple.spouse.id);
}

// The client who is current now is so again when this ends.
struct ClientPutAside {
  ~ClientPutAside() { current_client() = client; }
  const CurrentClientContext client = current_client();
};

}  // namespace

bool spouse_cannot_give_allowance(Telemetry::TaxCalc::TriggerSourceId trigger) {
  const std::optional<std::string> giver = reference_of_giver();
  if (!giver) return false;
  const ClientPutAside receiver;
  if (!OpenClient(*giver, receiver.client.tax_year, receiver.client.run_kind)) return false;
  if (!run_after_earlier_years(trigger)) return false;
  const TaxData& figures = tax_data();
  return figures.ComputationFileFound && !figures.has_online_result() &&
         !is_positive(figures.result(Result::kAllowanceGivenToTheSpouse));
}

}  // namespace quay
