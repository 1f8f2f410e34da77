#include "host/mistakes/disposal_checks.h"

#include <algorithm>

#include "store/capital_assets.h"

namespace quay {
namespace {

// Its amounts and claims can be judged together when none was refused.
bool has_other_mistakes(const JsonValue& disposal, const FileMistakes& mistakes) {
  return std::ranges::any_of(disposal.members, [&](const JsonValue& word) {
    return word.name != "date" && word.name != "acquired" && mistakes.are_in(word);
  });
}

// `disposals` ends before the first that couldn't be stored.
void check_each(const JsonValue& said, const std::vector<Disposal>& disposals, int tax_year, FileMistakes& mistakes) {
  double reinvested = 0;
  for (std::size_t i = 0; i < disposals.size(); ++i) {
    const JsonValue& entry = said.kind == JsonValue::Kind::List ? said.members.at(i) : said;
    if (has_other_mistakes(entry, mistakes)) continue;
    for (const std::string& wrong : what_is_wrong(disposals[i], tax_year)) mistakes.add(entry, wrong);
    reinvested += disposals[i].relief(GainsRelief::kSeedReinvestment);
  }
  if (reinvested <= 0) return;
  const double most = most_seed_reinvestment_relief(GetRates(tax_year));
  if (is_above(reinvested, most)) {
    mistakes.add(said, "have more \"seed_reinvestment\" relief than the year allows, " + Mega2Text(most));
  }
}

void check_losses(const JsonValue& said, const PersonalTax::Data::CapitalAssetsYearDataData& entered,
                  const std::vector<Disposal>& disposals, FileMistakes& mistakes) {
  const double losses = losses_on_unlisted_shares(disposals);
  const mm_buffer against_income = entered.get_LossesAgainstIncome() + entered.get_LossesAgainstEarlierIncome();
  if (is_above(against_income, losses)) {
    mistakes.add(said,
                 "sets more losses against income than the year's losses on unlisted shares, " + Mega2Text(losses));
  }
}

}  // namespace

void check_disposals(const JsonValue& year, const PMCO_INT_REF& client, int tax_year, FileMistakes& mistakes) {
  using namespace PersonalTax;
  const JsonValue *said = year.member("disposals"), *of_all = year.member("capital_gains");
  if (!said && !of_all) return;
  const auto disposals = disposals_of(client, tax_year);
  if (said) check_each(*said, disposals, tax_year, mistakes);
  if (!of_all || mistakes.are_in(*of_all) || (said && mistakes.are_in(*said))) return;
  check_losses(*of_all, Data::data_of<Data::CapitalAssetsYearDataDA>(client, tax_year), disposals, mistakes);
}

}  // namespace quay
