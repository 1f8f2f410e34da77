#include "engine/client/spouse.h"

#include <optional>

#include "store/people.h"

namespace quay {
namespace {

using PersonalTax::Data::MarriagesData;

// The last one entered into by then.
std::optional<MarriagesData> marriage_at(const PMCO_INT_REF& client, DayNumber date) {
  std::vector<MarriagesData> marriages;
  PersonalTax::Data::MarriagesDA().Read(client, marriages);
  std::optional<MarriagesData> latest;
  for (const MarriagesData& marriage : marriages) {
    if (marriage.get_DateMarried() > date) continue;
    if (!latest || marriage.get_DateMarried() >= latest->get_DateMarried()) latest = marriage;
  }
  return latest;
}

bool counts(const MarriagesData& marriage) {
  constexpr int kPerhapsMarried = 1;
  if (marriage.get_Status() == MarriagesData::kMarried) return true;
  return marriage.get_Status() == kPerhapsMarried && (marriage.get_DateDivorced() || marriage.get_DateWidowed() ||
                                                      marriage.get_DateMarried() || marriage.get_PartnerB().id);
}

}  // namespace

std::optional<ClientRecord> read_person(const PMCO_INT_REF& person) {
  if (person.kind != PMCO_INT_REF::kNonClient) return read_client(person.id);
  PersonalTax::Data::PersonNonClientDA access(person);
  if (!access.Read()) return std::nullopt;
  const auto& data = access.get_Data();
  return ClientRecord{0,
                      data.get_Surname(),
                      data.get_Initials(),
                      data.get_Title(),
                      data.get_Forenames(),
                      data.get_Salutation(),
                      static_cast<std::uint8_t>(data.get_Gender()),
                      data.get_DateOfBirth(),
                      data.get_DateOfDeath()};
}

SPOUSE_DATA GetSpouseData(std::int32_t client_id, DayNumber date) {
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, client_id};
  SPOUSE_DATA result;
  const auto marriage = marriage_at(client, date);
  if (!marriage) return result;
  result.marriage = *marriage;
  if (!counts(*marriage)) return result;

  const PMCO_INT_REF partner = marriage->partner_of(client);
  const auto spouse = read_person(partner);
  result.status = spouse ? SPOUSE_DATA::kFound : SPOUSE_DATA::kNotOnFile;
  if (spouse) {
    result.spouse = *spouse;
  } else if (partner.kind != PMCO_INT_REF::kNonClient) {
    result.spouse.id = partner.id;
  }
  result.end_of_marriage = marriage->get_DateWidowed() ? marriage->get_DateWidowed() : result.spouse.date_of_death;
  return result;
}

bool lasted_into_year(const SPOUSE_DATA& couple, int tax_year) {
  const DayNumber start = tax_year_start(tax_year), divorced = couple.marriage.get_DateDivorced();
  return (divorced == kNoDate || divorced > start) &&
         (couple.end_of_marriage == kNoDate || couple.end_of_marriage >= start);
}

}  // namespace quay
