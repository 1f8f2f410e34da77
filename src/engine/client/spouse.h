#pragma once

#include <optional>

#include "records/clients.h"
#include "store/marriages.h"

namespace quay {

// The husband, wife or civil partner as at a date.
struct SPOUSE_DATA {
  enum Status { kFound = 0, kNoMarriage = 1, kNotOnFile = 2 };
  Status status = kNoMarriage;
  DayNumber end_of_marriage = kNoDate;  // by a death
  ClientRecord spouse;                  // id 0 for a person who is no client
  PersonalTax::Data::MarriagesData marriage;
};

SPOUSE_DATA GetSpouseData(std::int32_t client_id, DayNumber date);
bool lasted_into_year(const SPOUSE_DATA& couple, int tax_year);

// A client, or a spouse who is none.
std::optional<ClientRecord> read_person(const PMCO_INT_REF& person);

}  // namespace quay
