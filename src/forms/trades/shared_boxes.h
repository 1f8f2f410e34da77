#pragma once

#include "forms/core/return_print.h"
#include "store/additional_information.h"
#include "trading/national_insurance.h"
#include "trading/trades.h"

// What the pages of a sole trade and of a partnership have in common.
namespace quay::forms {

// The same entries on every page that has them.
enum Class4Box { kClass4Excepted = 100, kClass4Deferred, kClass4Deduction, kClass4Due };

// All of it holds for the client's businesses together, so each box stands once in a return.
void fill_class_4(ReturnPrint& print, Boxes& boxes, Class4NicPage page, bool has_profit = true);

PersonalTax::Data::TradesAdditionalInfoData entered_for_pages(const Trade& trade);

// What the client has to say of the business in this year, and the notes on it.
void fill_trade_information(Boxes& boxes, int entry, const Trade& trade, NoteType notes);

}  // namespace quay::forms
