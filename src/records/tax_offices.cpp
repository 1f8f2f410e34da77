#include "records/tax_offices.h"

#include "records/file_manager.h"

namespace quay {
namespace {

std::string MakeAgentKey(const ClientDetails& client) {
  constexpr std::size_t kPartWidth = 4;
  std::string key = client.tax_office[0];
  if (!client.tax_office[1].empty()) key.resize(kPartWidth, ' ');
  return key + client.tax_office[1];
}

}  // namespace

std::optional<TaxOffice> read_tax_office(const ClientDetails& client) {
  const std::string key = MakeAgentKey(client);
  if (key.empty()) return std::nullopt;
  RawRecord office;
  KELP0502().key = {key};
  const int found = KELP0502().read_raw(op::Equal, office);
  if (found != status::Ok) {
    if (!ends_search(found)) BTError(&KELP0502(), "read_tax_office", 3095);
    return std::nullopt;
  }
  return TaxOffice{
      office.text_at(4, 31),
      office.text_at(35, 41),
      {{office.text_at(76, 41), office.text_at(117, 41), "", office.text_at(158, 26), office.text_at(184, 21)},
       office.text_at(205, 9)},
      office.text_at(214, 21)};
}

}  // namespace quay
