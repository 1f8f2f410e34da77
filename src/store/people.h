#pragma once

#include "store/data_access.h"

namespace PersonalTax::Data {

// A person who is no client of the practice, such as a client's spouse. Found by a reference of kind kNonClient.
class PersonNonClientData : public StoredRecord {
  RECORD_CLASS(PersonNonClientData);
  MEMBER(Text, Surname);
  MEMBER(Text, Initials);
  MEMBER(Text, Title);
  MEMBER(Text, Forenames);
  MEMBER(Text, Salutation);
  MEMBER(Number, Gender);  // as in the client files
  MEMBER(Day, DateOfBirth);
  MEMBER(Day, DateOfDeath);
  MEMBER(Text, NINumber);
};
using PersonNonClientDA = RecordDA<PersonNonClientData>;

// What the practice's record of a client's address has no place for.
class ClientHomeData : public StoredRecord {
  RECORD_CLASS(ClientHomeData);
  MEMBER(Day, MovedIn);
};
using ClientHomeDA = RecordDA<ClientHomeData>;

}  // namespace PersonalTax::Data
