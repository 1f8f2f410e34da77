#include "engine/client/client_details.h"

#include "engine/client/current_client.h"
#include "platform/text/text.h"

namespace quay {

const std::string& GetClientUTR() {
  return current_client().details.tax_reference;
}

const std::string& GetClientSecondReference() {
  return current_client().details.second_reference;
}

const std::string& GetClientNINumber() {
  return current_client().details.ni_number;
}

std::string ClientName(const ClientRecord& client) {
  const std::string& forenames = client.forenames.empty() ? client.initials : client.forenames;
  return std::string(trim(CollapseSpaces(client.title + " " + forenames + " " + client.surname)));
}

std::string ExceptionClientName(const ClientRecord& client) {
  constexpr std::size_t kMostBytes = 36;
  return std::string(cut_text(client.surname + "   " + client.title + " " + client.initials, kMostBytes));
}

bool GetContactAddress(const PMCO_INT_REF& contact, ADDRESS_BLOCK& address, std::string* country) {
  const auto found = read_contact(contact);
  address = found ? found->address : ADDRESS_BLOCK();
  if (country) *country = found ? found->country : "";
  return found.has_value();
}

bool GetContactPhone(const PMCO_INT_REF& contact, std::string& phone) {
  const auto found = read_contact(contact);
  if (!found) return false;
  for (const ContactRecord::Phone& known : found->phones) {
    if (!known.main) continue;
    phone = known.number;
    return true;
  }
  return false;
}

}  // namespace quay
