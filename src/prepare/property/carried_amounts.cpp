#include "prepare/property/carried_amounts.h"

#include <algorithm>
#include <array>

#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "records/fields/foreign_property.h"
#include "records/fields/property.h"
#include "rules/property.h"
#include "store/finance_costs.h"
#include "store/property.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;
using property_page::kLossCarriedForward;

bool has_uk_property_or_losses(const PMCO_INT_REF& client, int tax_year) {
  return has_year_record(client.id, tax_year, uk_property::kRecord) ||
         has_year_record(client.id, tax_year, uk_property_losses::kRecord) ||
         (tax_year < kFirstYearOfSeparateHolidayLettings &&
          has_year_record(client.id, tax_year, foreign_property::kRecord));
}

// When holiday lettings end, their losses become those of the whole property business.
void carry_uk_losses(const PMCO_INT_REF& client, int from_year, int to_year) {
  const TaxData& figures = tax_data();
  mm_buffer holiday = figures.PropertyRecordCopy1.money(kLossCarriedForward);
  mm_buffer other = figures.PropertyRecordCopy3.money(kLossCarriedForward);
  if (from_year < kFirstYearOfSeparateHolidayLettings || to_year > kLastYearOfHolidayLettings) {
    other += holiday;
    holiday = {};
  }
  bring_forward(client.id, to_year, uk_property_losses::kRecord, uk_property_losses::kBroughtForward, other,
                R"("loss_brought_forward" of "uk_property_claims")");
  bring_forward(client.id, to_year, uk_property_losses::kRecord, uk_property_losses::kHolidayBroughtForward, holiday,
                R"("holiday_loss_brought_forward" of "uk_property_claims")");
}

bool has_foreign_property_or_eea_losses(const PMCO_INT_REF& client, int tax_year) {
  return has_year_record(client.id, tax_year, foreign_property::kRecord) ||
         IsMegaSet(data_of<ForeignPropertyLossDA>(client, tax_year).get_EEA_FHL_Loss_BroughtForward());
}

void carry_eea_losses(const PMCO_INT_REF& client, int, int to_year) {
  ForeignPropertyLossData losses = data_of<ForeignPropertyLossDA>(client, to_year);
  mm_buffer amount = losses.get_EEA_FHL_Loss_BroughtForward();
  const bool have_ended = to_year > kLastYearOfHolidayLettings;  // then the loss is one of the other lettings abroad
  const mm_buffer left = have_ended ? mm_buffer() : tax_data().PropertyRecordCopy2.money(kLossCarriedForward);
  if (!bring_forward(amount, left, R"("holiday_loss_brought_forward" of "foreign_property_claims")")) return;
  losses.set_EEA_FHL_Loss_BroughtForward(amount);
  ForeignPropertyLossDA(client, to_year).Write(losses);
}

bool has_uk_property_or_finance_costs(const PMCO_INT_REF& client, int tax_year) {
  return has_year_record(client.id, tax_year, uk_property::kRecord) ||
         UKPropertyResidentialFinanceCostsDA(client, tax_year).Read();
}

void carry_finance_costs(const PMCO_INT_REF& client, int from_year, int to_year) {
  auto costs = data_of<UKPropertyResidentialFinanceCostsDA>(client, to_year);
  mm_buffer amount = costs.get_UKPropResidFinCostsBfwd();
  const mm_buffer left = data_of<UKPropertyResidentialFinanceCostsDA>(client, from_year).get_UKPropResidFinCostsCfwd();
  if (!bring_forward(amount, left, R"("finance_costs_brought_forward" of "uk_property_claims")")) return;
  costs.set_UKPropResidFinCostsBfwd(amount);
  UKPropertyResidentialFinanceCostsDA(client, to_year).Write(costs);
}

}  // namespace

const CarriedAmount kUkPropertyLosses{has_uk_property_or_losses, carry_uk_losses};
const CarriedAmount kEeaHolidayLettingLosses{has_foreign_property_or_eea_losses, carry_eea_losses};
const CarriedAmount kUkPropertyFinanceCosts{has_uk_property_or_finance_costs, carry_finance_costs};

// They go only against the same business: ITA 2007 s118, ITTOIA 2005 s274AA. Whether a break ended it is a matter of
// fact.
void warn_of_amounts_from_before_a_break(const PMCO_INT_REF& client, int tax_year) {
  if (!has_year_record(client.id, tax_year, uk_property::kRecord) ||
      has_year_record(client.id, tax_year - 1, uk_property::kRecord)) {
    return;
  }
  const Record losses = read_year_record(uk_property_losses::kRecord);
  const std::array amounts{
      losses.money(uk_property_losses::kBroughtForward), losses.money(uk_property_losses::kHolidayBroughtForward),
      data_of<UKPropertyResidentialFinanceCostsDA>(client, tax_year).get_UKPropResidFinCostsBfwd()};
  if (std::ranges::none_of(amounts, [](const mm_buffer& amount) { return is_positive(amount) && !is_entered(amount); }))
    return;
  warn(
      "Losses or finance costs of UK property come forward over a year without a letting. They are lost if that "
      "business ended: enter what is brought forward in \"uk_property_claims\", be it 0.");
}

}  // namespace quay
