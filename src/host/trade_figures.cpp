#include "host/trade_figures.h"

#include "records/fields/self_employment.h"
#include "store/trade_figures.h"

namespace quay {

nlohmann::ordered_json figures_of_trades(std::int32_t client_id) {
  using namespace basis_period_page;
  auto trades = nlohmann::ordered_json::array();
  for (const auto& trade : PersonalTax::Data::read_run_sole_trades(client_id)) {
    const Record& page = trade.basis_period;
    const bool is_transition = page.integer(kIsTransition) != 0;
    const mm_buffer earlier_losses_used = page.sum({kLossBroughtForwardUsed, kLossAgainstTransitionProfit});
    trades.push_back({
        {"name", PersonalTax::Data::business_name(trade.business)},
        {"basis_period", {{"from", iso_date(page.date(kStart))}, {"until", iso_date(page.date(kEnd))}}},
        {"profit", page.amount(kTradingProfit)},
        {"overlap_arising", page.real(kOverlapArising)},
        {"overlap_relief", page.real(kOverlapUsed)},
        {"transition_profit", page.amount(is_transition ? kTransitionProfitOf2024 : kTransitionProfit)},
        {"loss_against_income", page.amount(kLossAgainstIncome)},
        {"loss_carried_back", page.amount(kLossCarriedBack)},
        {"losses_brought_forward", page.amount(kLossBroughtForward)},
        {"losses_brought_forward_used", earlier_losses_used.amount},
        {"losses_carried_forward", (page.sum({kLossBroughtForward, kLossCarriedForward}) - earlier_losses_used).amount},
    });
  }
  return trades;
}

}  // namespace quay
