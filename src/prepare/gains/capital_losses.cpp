#include "prepare/gains/capital_losses.h"

#include <algorithm>

#include "records/fields/capital_gains.h"
#include "rules/gains/gains_years.h"
#include "store/capital_assets.h"
#include "store/residence.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using PersonalTax::Data::CapitalAssetsYearDataDA;
using PersonalTax::Data::data_of;

bool has_losses(const PMCO_INT_REF& client, int tax_year) {
  const auto is_loss = [](const Disposal& disposal) { return is_negative(gain_or_loss(disposal).result); };
  return is_positive(data_of<CapitalAssetsYearDataDA>(client, tax_year).get_LossesBroughtForward()) ||
         std::ranges::any_of(PersonalTax::disposals_of(client, tax_year), is_loss);
}

// A non-resident's losses are entered apart from those that the next year of residence has again.
bool is_entered_apart(const PMCO_INT_REF& client, int tax_year) {
  return tax_year >= kFirstYearOfNonResidentsHomes &&
         !data_of<PersonalTax::Data::ResidenceDA>(client, tax_year).get_UkResident();
}

void carry_capital_losses(const PMCO_INT_REF& client, int from_year, int to_year) {
  const mm_buffer left =
      tax_data().CapitalGainsSummaryCopy.sum({gains_page::kLossesCarriedForward, gains_page::kOldLossesCarriedForward});
  auto year = data_of<CapitalAssetsYearDataDA>(client, to_year);
  mm_buffer losses = year.get_LossesBroughtForward();
  const bool are_apart = is_entered_apart(client, from_year) || is_entered_apart(client, to_year);
  if (!bring_forward(losses, left, are_apart ? "" : R"("losses_brought_forward" of "capital_gains")")) return;
  year.set_LossesBroughtForward(losses);
  CapitalAssetsYearDataDA(client, to_year).Write(year);
}

}  // namespace

const CarriedAmount kCapitalLosses{has_losses, carry_capital_losses};

}  // namespace quay
