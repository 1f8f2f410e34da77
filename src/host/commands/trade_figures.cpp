#include "host/commands/trade_figures.h"

#include "records/fields/partnership.h"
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

nlohmann::ordered_json figures_of_partnerships(std::int32_t client_id) {
  using namespace partnership_page;
  auto partnerships = nlohmann::ordered_json::array();
  for (const auto& firm : PersonalTax::Data::read_run_partnerships(client_id)) {
    const Record& page = firm.record();
    const mm_buffer earlier_losses_used = page.sum({kLossBroughtForwardUsed, kLossAgainstTransitionProfit});
    partnerships.push_back({
        {"name", PersonalTax::Data::business_name(firm.get_BusinessNo())},
        {"basis_period", {{"from", iso_date(page.date(kBasisStart))}, {"until", iso_date(page.date(kBasisEnd))}}},
        {"share", page.amount(kShare)},
        {"basis_adjustment", page.amount(kBasisAdjustment)},
        {"profit", page.amount(kTaxableProfit)},
        {"overlap_arising", page.real(kOverlapArising)},
        {"overlap_relief", page.real(kOverlapReliefUsed)},
        {"transition_profit", page.amount(page.integer(kIsTransition) ? kTransitionProfitOf2024 : kTransitionProfit)},
        {"loss_against_income",
         (page.money(kLossAgainstIncome) + PersonalTax::Data::overlap_relief_off_other_income(page)).amount},
        {"loss_carried_back", page.amount(kLossCarriedBack)},
        {"losses_brought_forward_used", earlier_losses_used.amount},
        {"losses_carried_forward",
         (excess(page.money(kLossBroughtForward), earlier_losses_used) + page.money(kLossCarriedForward)).amount},
        {"untaxed_savings", page.sum({kUkSavings, kForeignSavings}).amount},
        {"other_untaxed_income", page.amount(kUntaxedIncome)},
        {"other_overlap_relief", page.real(kUntaxedOverlapUsed)},
        {"other_overlap_carried_forward", page.real(kUntaxedOverlapCarriedForward)},
        {"property_losses_carried_forward",
         page.amount(kPropertyLossCarriedForward) - page.amount(kPropertyLossAgainstHolidayLettings)},
    });
  }
  return partnerships;
}

}  // namespace quay
