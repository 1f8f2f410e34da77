// Joint owners who rely on another's records name that person on their return.

#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "store/page_notes.h"

namespace quay {

void add_prepared_by_note(PersonalTaxReturn& filler, PropertyPlace place) {
  const bool is_abroad = place == PropertyPlace::kAbroad;
  PersonalTax::Data::PropertyRecordKeepersDA keepers(filler.m_clientRef, filler.m_taxYear);
  keepers.Read();
  std::string text;
  for (const auto& keeper : keepers.get_Data()) {
    if (keeper.get_Abroad() != is_abroad) continue;
    if (!text.empty()) text += '\n';
    text += "Property records for " + keeper.get_Property() + " prepared by " + keeper.get_Name();
    if (!keeper.get_Address().empty()) text += ", " + keeper.get_Address();
  }
  filler.AddInfo(is_abroad ? "Foreign Property Jointly Held" : "UK Property Jointly Held", text);
}

}  // namespace quay
