#include "forms/trades/shared_boxes.h"

#include <utility>

#include "engine/client/current_client.h"
#include "forms/core/information.h"
#include "forms/main_return/pages.h"

namespace quay::forms {

void fill_class_4(ReturnPrint& print, Boxes& boxes, Class4NicPage page, bool has_profit) {
  const CalcClass4Nic& class_4 = GetC4nicObject();
  const bool has_own_box = boxes.has(kClass4Deferred);  // else deferment stands with the contributions due
  const bool is_excepted = class_4.ExceptionApplies(page),
             is_deferred = class_4.DefermentApplies(page) && (has_own_box || has_profit);
  if ((is_excepted || is_deferred) && !std::exchange(print.class_4_status_shown, true)) {
    boxes.tick(kClass4Excepted, is_excepted || !has_own_box);
    boxes.tick(kClass4Deferred, is_deferred);
  }

  const mm_buffer adjustment = class_4.GetTotalAdjustment(page), due = class_4.GetTotalC4NIC(page);
  if (is_positive(adjustment) && !std::exchange(print.Class4AdjustmentShown, true))
    boxes.money(kClass4Deduction, adjustment);
  if (has_profit && is_positive(due) && main_return::client_works_out_tax() &&
      !std::exchange(print.class_4_due_shown, true))
    boxes.money(kClass4Due, due);
}

PersonalTax::Data::TradesAdditionalInfoData entered_for_pages(const Trade& trade) {
  PersonalTax::Data::TradesAdditionalInfoDA entered(trade.client(), current_client().tax_year, trade.number());
  entered.Read();
  return entered.get_Data();
}

void fill_trade_information(Boxes& boxes, int entry, const Trade& trade, NoteType notes) {
  put_information(
      boxes, entry,
      information_lines(entered_for_pages(trade).get_LinesList(), {{notes, trade.business(), trade.number()}}),
      "Additional information for " + trade.name());
}

}  // namespace quay::forms
