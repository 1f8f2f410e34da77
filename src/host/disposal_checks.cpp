#include "host/disposal_checks.h"

#include "store/capital_assets.h"

namespace quay {
namespace {

void check_each(const JsonValue& said, const std::vector<Disposal>& disposals, int tax_year) {
  for (std::size_t i = 0; i < disposals.size(); ++i) {
    const JsonValue& entry = said.kind == JsonValue::Kind::List ? said.members.at(i) : said;
    const std::string wrong = what_is_wrong(disposals[i], tax_year);
    if (!wrong.empty()) throw ClientFileError(entry, wrong);
  }
}

void check_losses(const JsonValue& said, const PersonalTax::Data::CapitalAssetsYearDataData& entered,
                  const std::vector<Disposal>& disposals) {
  const double losses = losses_on_unlisted_shares(disposals);
  if (is_above(entered.get_LossesAgainstIncome(), losses)) {
    throw ClientFileError(
        said, "has more \"losses_against_income\" than the year's losses on unlisted shares, " + Mega2Text(losses));
  }
  if (is_above(entered.get_EnterpriseLossesAgainstIncome(), entered.get_LossesAgainstIncome())) {
    throw ClientFileError(said, "has more \"enterprise_losses_against_income\" than \"losses_against_income\"");
  }
}

}  // namespace

void check_disposals(const JsonValue& year, const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax;
  for (const JsonValue& said : year.members) {
    if (said.name == "disposals") check_each(said, disposals_of(client, tax_year), tax_year);
  }
  for (const JsonValue& said : year.members) {
    if (said.name != "capital_gains") continue;
    check_losses(said, Data::data_of<Data::CapitalAssetsYearDataDA>(client, tax_year), disposals_of(client, tax_year));
  }
}

}  // namespace quay
