#include "taxdata/finance_costs.h"

#include "store/foreign_claims.h"

namespace quay {

double ResidentialFinanceCostsCalc::restricted(double allowable) const {
  const double all_allowable = figures_[kAllAllowed], relieved = figures_[kAllRelieved];
  if (all_allowable <= 0) return 0;
  return ttround(allowable / all_allowable * (all_allowable - relieved), 0, kRoundNearest);
}

double ResidentialFinanceCostsCalc::PartnershipPropertyExcess(const Partnership& figures) const {
  return (figures.get_PropertyResidentialFinanceCosts() + figures.get_PropertyResidentialFinanceCostsBFwd() -
          figures.get_PropertyAllowableResidentialFinanceCosts())
      .amount;
}

double ResidentialFinanceCostsCalc::PartnershipPropertyRestricted(const Partnership& figures) const {
  return restricted(figures.get_PropertyAllowableResidentialFinanceCosts().amount);
}

double ResidentialFinanceCostsCalc::ForeignPropertyUnclaimed(const mm_buffer& brought_forward) const {
  if (PersonalTax::ForeignLogic(client_, tax_year_).forfeits_foreign_property_reliefs()) return 0;
  return excess(brought_forward, figures_[kForeignCostsFromBefore]).amount;
}

double ResidentialFinanceCostsCalc::PartnershipOtherForeignExcess(const Partnership& figures) const {
  return (figures.get_OtherForeignResidentialFinanceCosts() + figures.get_OtherForeignResidentialFinanceCostsBFwd() -
          figures.get_OtherForeignAllowableResidentialFinanceCosts())
      .amount;
}

double ResidentialFinanceCostsCalc::PartnershipOtherForeignRestricted(const Partnership& figures) const {
  return restricted(figures.get_OtherForeignAllowableResidentialFinanceCosts().amount);
}

std::optional<ResidentialFinanceCostsCalc::PartnershipYear> ResidentialFinanceCostsCalc::ReadPartnershipYearData(
    const PersonalTax::Data::TradeData& involvement) const {
  PersonalTax::Data::PartnershipTaxYearDA entered(client_, tax_year_, involvement.number);
  if (!entered.Read()) return std::nullopt;
  for (const Partnership& run : PersonalTax::Data::read_run_partnerships(client_.id)) {
    if (run.get_BusinessNo() == involvement.get_Business().number && run.get_InvolvementNo() == involvement.number) {
      return PartnershipYear{run, entered.get_Data()};
    }
  }
  return std::nullopt;
}

}  // namespace quay
