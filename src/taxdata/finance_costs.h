#pragma once

#include <cstdint>
#include <optional>

#include "records/clients.h"
#include "rules/figure_array.h"
#include "store/trade_figures.h"
#include "taxdata/figure_places.h"

namespace quay {

// Finance costs of residential property that the year's tax reduction doesn't use up are carried forward, source by
// source: what is above the allowable amount, and the source's share of what the client's income restricts.
class ResidentialFinanceCostsCalc {
 public:
  using enum FinanceCostFigure;
  using Figures = FigureArray<FinanceCostFigure, 21>;  // ResidentialFinanceCostFigures of the figures record

  ResidentialFinanceCostsCalc(const PMCO_INT_REF& client, std::int32_t tax_year, const Figures& figures)
      : client_(client), tax_year_(tax_year), figures_(figures) {}

  double UKPropertyCarriedForward() const { return UKPropertyExcess() + UKPropertyRestricted(); }
  double ForeignPropertyCarriedForward() const { return ForeignPropertyExcess() + ForeignPropertyRestricted(); }
  double TransferOfAssetsCarriedForward() const {
    return restricted(figures_[kTransferredAssets] + figures_[kTransferredAssetsFromBefore]);
  }
  double NonResidentTrustCarriedForward() const {
    return restricted(figures_[kForeignTrusts] + figures_[kForeignTrustsFromBefore]);
  }
  double TrustsCarriedForward() const { return restricted(figures_[kTrusts] + figures_[kTrustsFromBefore]); }

  using Partnership = PersonalTax::Data::TemporaryPartnershipData;
  double PartnershipPropertyCarriedForward(const Partnership& figures) const {
    return PartnershipPropertyExcess(figures) + PartnershipPropertyRestricted(figures);
  }
  double PartnershipOtherForeignCarriedForward(const Partnership& figures) const {
    return PartnershipOtherForeignExcess(figures) + PartnershipOtherForeignRestricted(figures);
  }

  // The parts of the amounts above. An excess may be negative.
  double UKPropertyExcess() const {
    return figures_[kUkCosts] + figures_[kUkCostsFromBefore] - figures_[kUkCostsAllowed];
  }
  double UKPropertyRestricted() const { return restricted(figures_[kUkCostsAllowed]); }
  // What the year didn't claim of the stored costs from before, as with the property allowance. It is carried on too.
  double UKPropertyUnclaimed(const mm_buffer& brought_forward) const {
    return excess(brought_forward, figures_[kUkCostsFromBefore]).amount;
  }
  double ForeignPropertyExcess() const {
    return figures_[kForeignCosts] + figures_[kForeignCostsFromBefore] - figures_[kForeignCostsAllowed];
  }
  // The same abroad. A new resident who claims relief for the business gives them up.
  double ForeignPropertyUnclaimed(const mm_buffer& brought_forward) const;
  double ForeignPropertyRestricted() const { return restricted(figures_[kForeignCostsAllowed]); }
  double PartnershipPropertyExcess(const Partnership& figures) const;
  double PartnershipPropertyRestricted(const Partnership& figures) const;
  double PartnershipOtherForeignExcess(const Partnership& figures) const;
  double PartnershipOtherForeignRestricted(const Partnership& figures) const;

  // What the run wrote for a partnership, and what is entered for the year. Nothing unless both exist.
  struct PartnershipYear {
    Partnership run;
    PersonalTax::Data::PartnershipTaxYearData entered;
  };
  std::optional<PartnershipYear> ReadPartnershipYearData(const PersonalTax::Data::TradeData& involvement) const;

 private:
  double restricted(double allowable) const;

  PMCO_INT_REF client_;
  std::int32_t tax_year_;
  Figures figures_;
};

}  // namespace quay
