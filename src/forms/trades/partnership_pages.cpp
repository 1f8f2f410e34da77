#include "engine/client/current_client.h"
#include "forms/core/information.h"
#include "forms/sections.h"
#include "forms/trades/shared_boxes.h"
#include "platform/text/text.h"
#include "records/fields/partnership.h"
#include "store/page_notes.h"
#include "trading/partnership_year.h"

// The full and the short pages share their first.
namespace quay::forms {
namespace {

using namespace partnership_page;
using enum ReturnPage;

enum FirstPageBox {
  kTaxReference,
  kDescription,
  kDateJoined,
  kDateLeft,
  kFirstDay,
  kLastDay,
  kShareOfResult,
  kAdjustment,
  kOffOtherIncome = 11,
  kEarlierLosses = 14,
  kOverlapBefore = 22,
  kOverlapUsed,
  kOverlapAfter,
  kChangeOfBasis,
  kFirmsName = 27
};

constexpr BoxRow kPage1[] = {
    heading("The partnership"),
    {kFirmsName, "", "Name", kText},
    {kTaxReference, "4.1", "Tax reference", kText},
    {kDescription, "4.2", "Trade or profession", sized(kText, 1, 42)},
    {kDateJoined, "4.3", "Date the taxpayer became a partner, if in this year", kDate},
    {kDateLeft, "4.4", "Date the taxpayer ceased to be one, if in this year", kDate},

    heading("The share of the trade"),
    {kFirstDay, "4.5", "First day of the basis period", kDate},
    {kLastDay, "4.6", "Its last day", kDate},
    {kShareOfResult, "4.7", "Share of the profit or loss of this year's accounts", kMoney},
    {kAdjustment, "4.8", "Adjustment to arrive at the basis period", kMoney},
    {kOverlapBefore, "- 1998:4.9", "Overlap profit brought forward", kMoney},
    {kOverlapUsed, "- 1998:4.10", "Less overlap relief used this year", kMoney},
    {kOverlapAfter, "- 1998:4.11", "Overlap profit carried forward", kMoney},
    {8, "4.9 1998:4.12", "Adjustment for averaging", kAveragingAdjustment},
    {kChangeOfBasis, "- 2000:4.12A", "Adjustment on a change of accounting basis", kMoney},

    heading("The year's profit or loss"),
    {9, "4.10 1998:4.13", "Net profit", kAdjustedProfit},
    {10, "4.11 1998:4.14", "Allowable loss", kLoss},
    {kOffOtherIncome, "4.12 1998:4.15", "Loss set against other income of the year", kLossAgainstIncome},
    {12, "4.13 1998:4.16", "Loss carried back", kLossCarriedBack},
    {28, "", "Loss used otherwise, such as against gains", kLossUsedOtherwise},
    {13, "4.14 1998:4.17", "Loss carried forward", kLossCarriedForward},
    {kEarlierLosses, "4.15 1998:4.18", "Loss brought forward", kMoney},
    {15, "4.16 1998:4.19", "Of that, used this year", kLossBroughtForwardUsed},
    {16, "4.17 1998:4.20", "Profit after losses brought forward", kProfitAfterLosses},
    {17, "4.18 1998:4.21", "Other business income", kOtherBusinessIncome},
    {18, "4.19 1998:4.22", "Total taxable profit of this business", kTaxableProfit},

    heading("Class 4 National Insurance"),
    {kClass4Excepted, "4.20 1998:4.23 2004:-", "Excepted, or deferred", kTick},
    {kClass4Excepted, "- 2004:4.23", "Excepted", kTick},
    {kClass4Deferred, "- 2004:4.24", "Deferred", kTick},
    {kClass4Deduction, "4.21 1998:4.24 2004:4.25", "Adjustment to the profit that bears it", kMoney},
    {kClass4Due, "4.22 1998:4.25 2004:-", "Contributions due", kMoney},
};

// A share that may be a loss, with its adjustment in the next entry.
struct SidedBoxes {
  int loss, profit;
  MoneyField share, adjustment;
};
constexpr SidedBoxes kOtherUk{10, 18, kOtherUkShare, kOtherUkAdjustment},
    kOtherForeign{14, 20, kOtherForeignShare, kOtherForeignAdjustment};
enum SecondPageBox { kIncomeFirstDay, kIncomeLastDay, kAllUntaxedSavings = 9 };

constexpr BoxRow kFullPage2[] = {
    heading("Untaxed income of the partnership"),
    {kIncomeFirstDay, "4.23 1998:4.26", "First day of its basis period", kDate},
    {kIncomeLastDay, "4.24 1998:4.27", "Its last day", kDate},

    grid("Savings", "UK|Foreign"),
    {2, "4.25 1998:4.28", "Share of the income", kUkSavingsShare},
    {4, "4.28 1998:4.31", kBeside, kForeignSavingsShare},
    {3, "4.26 1998:4.29", "Adjustment to arrive at the basis period", kUkSavingsAdjustment},
    {5, "4.29 1998:4.32", kBeside, kForeignSavingsAdjustment},
    {6, "4.30 1998:4.33", "Less foreign tax for which no credit is claimed", kForeignTaxOffSavings, 1},
    {7, "4.27 1998:4.30", "Taxable", kUkSavings},
    {8, "4.31 1998:4.34", kBeside, kForeignSavings},
    {kAllUntaxedSavings, "4.32 1998:4.35", "Both together", kMoney, 1},

    grid("Other UK income", "Loss|Profit"),
    {kOtherUk.loss, "4.33 1998:4.36", "Share", kMoney},
    {kOtherUk.profit, "4.34 1998:4.37", kBeside, kMoney},
    {kOtherUk.loss + 1, "4.35 1998:4.38", "Adjustment to arrive at the basis period", kMoney},
    {kOtherUk.profit + 1, "4.36 1998:4.39", kBeside, kMoney},
    {12, "4.37 1998:4.40", "Loss brought forward", kOtherUkLossBroughtForward},
    {13, "4.38 1998:4.41", "Loss carried forward, or taxable profit", kOtherUkLossCarriedForward},
    {23, "4.39 1998:4.42", kBeside, kOtherUkProfit},

    grid("Other foreign income", "Loss|Profit"),
    {kOtherForeign.loss, "4.40 1998:4.43", "Share", kMoney},
    {kOtherForeign.profit, "4.41 1998:4.44", kBeside, kMoney},
    {kOtherForeign.loss + 1, "4.42 1998:4.45", "Adjustment to arrive at the basis period", kMoney},
    {kOtherForeign.profit + 1, "4.43 1998:4.46", kBeside, kMoney},
    {16, "4.44 1998:4.47", "Loss brought forward", kOtherForeignLossBroughtForward},
    {22, "4.45 1998:4.48", "Less foreign tax for which no credit is claimed", kForeignTaxOffOtherForeign, 1},
    {17, "4.46 1998:4.49", "Loss carried forward, or taxable profit", kOtherForeignLossCarriedForward},
    {27, "4.47 1998:4.50", kBeside, kOtherForeignProfit},

    heading("Offshore funds"),
    {24, "4.48 1998:4.51", "Share of the income", kOffshoreFundsShare},
    {25, "4.49 1998:4.52", "Adjustment to arrive at the basis period", kOffshoreFundsAdjustment},
    {26, "4.50 1998:4.53", "Less foreign tax for which no credit is claimed", kForeignTaxOffOffshoreFunds},
    {28, "4.51 1998:4.54", "Taxable", kOffshoreFunds},
};

enum LaterBox {
  kInformation = 0,
  kTaxableDividends = 13,
  kUntaxedOverlapBefore = 27,
  kUntaxedOverlapAfter,
  kOffTradingIncome
};

constexpr BoxRow kFullPage3[] = {
    heading("UK property"),
    {0, "4.52 1998:4.55", "Share of the profit or loss", kPropertyProfitOrLoss},
    {1, "4.53 1998:4.56", "Adjustment to arrive at the basis period", kPropertyBasisAdjustment},
    {2, "4.54 1998:4.57 2002:4.57A", "Loss brought forward", kPropertyLossBroughtForward},
    {30, "- 2002:4.57B", "Loss set against other income of the year", kPropertyLossAgainstIncome},
    {3, "4.55 1998:4.58", "Loss carried forward", kPropertyLossCarriedForward},
    {4, "4.56 1998:4.59", "Taxable profit", kPropertyProfit},
    {5, "4.57 1998:4.60", "Share of a loss on furnished holiday lettings", kHolidayLettingsLoss},
    {6, "4.58 1998:4.61", "Of that, set against other income of the year", kHolidayLettingsLossAgainstIncome},
    {7, "4.59 1998:4.62", "Carried back", kHolidayLettingsLossCarriedBack},
    {8, "4.60 1998:4.63", "Set against other property income", kHolidayLettingsLossAgainstProperty},

    heading("All untaxed income"),
    {kUntaxedOverlapBefore, "- 1998:4.64", "Overlap profit brought forward", kMoney},
    {9, "4.61 1998:4.65", "Overlap relief used this year", kOverlapReliefOnUntaxedIncome},
    {kUntaxedOverlapAfter, "- 1998:4.66", "Overlap profit carried forward", kMoney},
    {10, "4.62 1998:4.67", "Taxable, other than savings", kUntaxedIncome},

    grid("Taxed income", "Share|Less foreign tax|Taxable"),
    {11, "- 2000:4.68A", "Dividends", kDividends},
    {12, "- 2000:4.69A", kBeside, kForeignTaxOffDividends},
    {kTaxableDividends, "- 2000:4.70A", kBeside, kMoney},
    {14, "4.63 1998:4.68", "Savings", kTaxedSavingsShare},
    {15, "4.64 1998:4.69", kBeside, kForeignTaxOffTaxedSavings},
    {16, "4.65 1998:4.70", kBeside, kTaxedSavings},
    {17, "4.66 1998:4.71", "Other income", kOtherTaxedIncome},
    {18, "4.67 1998:4.72", kBeside, kForeignTaxOffOtherTaxedIncome},

    heading("Total"),
    {19, "4.68 1998:4.73", "Taxable profit, and all income other than savings and dividends", kNonSavingsIncome},
};

constexpr BoxRow kShortPage2[] = {
    heading("Income"),
    {1, "4.65 1998:4.70", "Share of taxed savings income", kTaxedSavingsShare},
    {2, "4.68 1998:4.73", "Taxable profit of the trade", kTaxableProfit},
};

constexpr BoxRow kTaxPaid[] = {
    heading("Share of the tax that was taken off"),
    {20, "4.69 1998:4.74", "Income tax", kIncomeTaxDeducted},
    {21, "4.70 1998:4.75", "By contractors in the construction industry", kSubcontractorDeductions},
    {kOffTradingIncome, "- 1999:4.75A", "Off other trading income", kMoney},
    {22, "4.71 1998:4.76", "Tax credits", kDividendTaxCredits},
    {23, "4.72 1998:4.77", "All of these", kAllTaxDeducted},
    {24, "4.73 1998:4.78", "Notional tax", kNotionalTax},
    {25, "4.74 1998:-", "Tax that counts as paid under the firm's assessment for 1996-97", kTaxOf1997Box74},
    {26, "4.75 1998:-", "Other tax paid under that assessment", kTaxOf1997Box75},
};

constexpr BoxRow kLastBox[] = {
    heading("Additional information"),
    {kInformation, "4.999 1999:4.78A 2001:4.79", "About this partnership", sized(kText, 30, kWidestBox)},
};

constexpr PagePart kFullParts[] = {{1, Partnership1, kPage1},
                                   {2, PartnershipFull2, kFullPage2},
                                   {3, PartnershipFull3, kFullPage3},
                                   {3, PartnershipFull3, kTaxPaid},
                                   {4, PartnershipFull4, kLastBox}};
constexpr PagePart kShortParts[] = {{1, Partnership1, kPage1},
                                    {2, PartnershipShort2, kShortPage2},
                                    {2, PartnershipShort2, kTaxPaid},
                                    {2, PartnershipShort2, kLastBox}};

bool has_basis_period(const PartnershipYear& year) {
  return year.share.basis.rule == BasisRule::kCurrentYear;
}

void fill_firm(Boxes& boxes, const PartnershipYear& year) {
  const Trade& trade = year.share.trade;
  const auto firm = PersonalTax::Data::description_of_trade(trade.client(), trade.number());
  boxes.text(kFirmsName, trade.name());
  boxes.text(kTaxReference, firm.get_TaxReference());
  boxes.text(kDescription, firm.get_Description());
  const auto if_in_year = [&](DayNumber day) {
    return year.page.date(kYearStart) <= day && day <= year.page.date(kYearEnd) ? day : kNoDate;
  };
  boxes.date(kDateJoined, if_in_year(year.page.date(kJoined)));
  boxes.date(kDateLeft, if_in_year(year.page.date(kLeft)));
}

void fill_losses_of_partner(Boxes& boxes, const PartnershipYear& year) {
  // The run's page drops them in the partner's last year, although that year may use them.
  boxes.money(kEarlierLosses, year.share.claims.loss_brought_forward);
  if (!is_positive(year.untaxed_relief.excess)) return;
  const Trade& trade = year.share.trade;
  write_printed_note({kPartnershipNotes, trade.business(), trade.number()}, boxes, kOffOtherIncome,
                     strprintf("Includes £%.2f of overlap relief that the untaxed income is too small to take",
                               year.untaxed_relief.excess));
}

void fill_page_1(ReturnPrint& print, Boxes& boxes, const PartnershipYear& year) {
  const Record& page = year.page;
  fill_firm(boxes, year);
  boxes.copy(page);
  boxes.money(kShareOfResult, has_basis_period(year) ? page.money(kShare) : not_below_zero(page.money(kShare)));
  if (has_basis_period(year)) {
    boxes.date(kFirstDay, page.date(kBasisStart));
    boxes.date(kLastDay, page.date(kBasisEnd));
    if (!is_zero(page.money(kBasisAdjustment))) boxes.money(kAdjustment, page.money(kBasisAdjustment));
  }
  boxes.money(kOverlapBefore, page.real(kOverlapBroughtForward));
  boxes.money(kOverlapUsed, page.real(kOverlapReliefUsed));
  boxes.money(kOverlapAfter, page.real(kOverlapCarriedForward));
  boxes.money(kChangeOfBasis, year.share.change_of_basis.of_year());
  fill_losses_of_partner(boxes, year);
  fill_class_4(print, boxes, Class4NicPage::kPartnership, is_positive(page.money(kTaxableProfit)));
}

void fill_full_page_2(Boxes& boxes, const PartnershipYear& year) {
  const Record& page = year.page;
  boxes.copy(page);
  if (has_basis_period(year)) {
    boxes.date(kIncomeFirstDay, page.date(kBasisStart));
    boxes.date(kIncomeLastDay, page.date(kBasisEnd));
  }
  boxes.money(kAllUntaxedSavings, page.sum({kUkSavings, kForeignSavings}));
  for (const SidedBoxes& income : {kOtherUk, kOtherForeign}) {
    const bool is_loss = is_negative(page.money(income.share));
    const int entry = is_loss ? income.loss : income.profit;
    boxes.money(entry, is_loss ? minus(page.money(income.share)) : page.money(income.share));
    boxes.money(entry + 1, is_loss ? minus(page.money(income.adjustment)) : page.money(income.adjustment));
  }
}

// Until 1998 the run counts tax off other trading income with the contractors' deductions.
void fill_figures_with_tax(Boxes& boxes, const Record& page) {
  boxes.copy(page);
  boxes.money(kOffTradingIncome, page.money(kAllTaxDeducted) -
                                     page.sum({kIncomeTaxDeducted, kSubcontractorDeductions, kDividendTaxCredits}));
}

// Until 1999 they bore the same rate, and had no boxes of their own.
void count_dividends_as_savings(Record& page) {
  page.add(kTaxedSavingsShare, page.money(kDividends));
  page.add(kForeignTaxOffTaxedSavings, page.money(kForeignTaxOffDividends));
  page.add(kTaxedSavings, page.money(kDividends) - page.money(kForeignTaxOffDividends));
}

void fill_full_page_3(Boxes& boxes, const PartnershipYear& year) {
  Record page = year.page;
  if (!boxes.has(kTaxableDividends)) count_dividends_as_savings(page);
  fill_figures_with_tax(boxes, page);
  boxes.money(kUntaxedOverlapBefore, page.real(kUntaxedOverlapBroughtForward));
  boxes.money(kUntaxedOverlapAfter, page.real(kUntaxedOverlapCarriedForward));
  boxes.money(kTaxableDividends, page.money(kDividends) - page.money(kForeignTaxOffDividends));
}

void PrintPartnershipSection(ReturnPrint& print, bool full) {
  for (const PartnershipYear& year : partnership_years(current_client().int_ref(), current_client().tax_year)) {
    if (year.share.lacks_accounts || year.needs_full_pages != full) continue;
    Form form = print.form();
    fill_page_1(print, form[Partnership1], year);
    if (full) {
      fill_full_page_2(form[PartnershipFull2], year);
      fill_full_page_3(form[PartnershipFull3], year);
    } else {
      fill_figures_with_tax(form[PartnershipShort2], year.page);
    }
    fill_trade_information(form[full ? PartnershipFull4 : PartnershipShort2], kInformation, year.share.trade,
                           kPartnershipNotes);
    print.print(form, year.share.trade.name());
  }
}

void PrintPartnershipFullSection(ReturnPrint& print) {
  PrintPartnershipSection(print, true);
}

void PrintPartnershipShortSection(ReturnPrint& print) {
  PrintPartnershipSection(print, false);
}

}  // namespace

const ReturnSection kPartnershipFullSection{kPartnershipFullPages, kFullParts, PrintPartnershipFullSection};
const ReturnSection kPartnershipShortSection{kPartnershipShortPages, kShortParts, PrintPartnershipShortSection};

}  // namespace quay::forms
