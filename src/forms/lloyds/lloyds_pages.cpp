#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "forms/core/information.h"
#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "forms/trades/shared_boxes.h"
#include "records/fields/lloyds.h"
#include "records/session_files.h"
#include "store/page_notes.h"

namespace quay::forms {
namespace {

using namespace lloyds_page;
using namespace PersonalTax::Data;

enum FourthPageBox { kFirstOfLoss = 5, kLastOfLoss = 10, kFirstOfProfit, kLastOfProfit = 14, kInformation = 18 };

constexpr std::string_view kWithCredit = "Dividend|Tax credit|Together";
constexpr std::string_view kWithNotionalTax = "Dividend|Notional tax|Together";

// So that four fit on a line.
constexpr Content narrow(MoneyField field) {
  return sized(field, 1, 10);
}

constexpr BoxRow kPage1[] = {
    {0, "- 1997: 2004:-", "Member", sized(lloyds_notes::kFirstLine, 1, 75)},

    grid("Personal funds: UK interest", "After tax|Tax|Before tax"),
    {1, "3L.1", "Paid without tax", kUntaxedInterest, 2},
    {2, "3L.2", "Banks and others", kTaxedInterestNet},
    {3, "3L.3", kBeside, kTaxedInterestTax},
    {4, "3L.4", kBeside, kTaxedInterest},
    {5, "- 2001:3L.5A", "National Savings", kNationalSavingsNet},
    {6, "- 2001:3L.5B", kBeside, kNationalSavingsTax},
    {7, "3L.8 1998:3L.5", kBeside, kNationalSavings},
    {8, "3L.5 1998:3L.6", "Unit trusts", kUnitTrustInterestNet},
    {9, "3L.6 1998:3L.7", kBeside, kUnitTrustInterestTax},
    {10, "3L.7 1998:3L.8", kBeside, kUnitTrustInterest},
    {11, "3L.9", "Gilts and other securities", kSecuritiesNet},
    {12, "3L.10", kBeside, kSecuritiesTax},
    {13, "3L.11", kBeside, kSecurities},
    {14, "3L.12", "Total", kTaxOnUkInterest, 1},
    {15, "3L.13", kBeside, kUkInterest},

    heading("Accrued income scheme"),
    {16, "3L.14", "Charges", kAccruedCharges},
    {17, "3L.15", "Reliefs", kAccruedReliefs},
    {18, "3L.16", "Charges less reliefs", kAccruedIncome},
    {19, "3L.17", "UK interest with accrued income", kUkInterestAfterAccruals},

    grid("UK dividends", kWithCredit),
    {20, "3L.18", "Companies", kCompanyDividendsNet},
    {21, "3L.19", kBeside, kCompanyDividendsTax},
    {22, "3L.20", kBeside, kCompanyDividends},
    {23, "3L.21", "Unit trusts", kUnitTrustDividendsNet},
    {24, "3L.22", kBeside, kUnitTrustDividendsTax},
    {25, "3L.23", kBeside, kUnitTrustDividends},
    {26, "3L.24", "Total", kTaxCredits, 1},
    {27, "3L.25", kBeside, kDividends},

    grid("Paid before 6 April 1999", kWithCredit),
    {28, "- 2000:3L.18A 2001:-", "Companies", kEarlierCompanyDividendsNet},
    {29, "- 2000:3L.19A 2001:-", kBeside, kEarlierCompanyDividendsTax},
    {30, "- 2000:3L.20A 2001:-", kBeside, kEarlierCompanyDividends},
    {31, "- 2000:3L.21A 2001:-", "Unit trusts", kEarlierUnitTrustDividendsNet},
    {32, "- 2000:3L.22A 2001:-", kBeside, kEarlierUnitTrustDividendsTax},
    {33, "- 2000:3L.23A 2001:-", kBeside, kEarlierUnitTrustDividends},
    {34, "- 2000:3L.24A 2001:-", "Total", kTaxOnEarlierDividends, 1},
    {35, "- 2000:3L.25A 2001:-", kBeside, kEarlierDividends},
};

constexpr BoxRow kPage2[] = {
    grid("Dividends with notional tax", kWithNotionalTax),
    {1, "3L.26", "Stock dividends", kStockDividendsNet},
    {2, "3L.27", kBeside, kStockDividendsTax},
    {3, "3L.28", kBeside, kStockDividends},
    {4, "3L.29 2001:-", "Foreign income dividends", kForeignIncomeDividendsNet},
    {5, "3L.30 2001:-", kBeside, kForeignIncomeDividendsTax},
    {6, "3L.31 2001:-", kBeside, kForeignIncomeDividends},
    {7, "3L.32 2001:-", "The same of unit trusts", kUnitTrustForeignIncomeDividendsNet},
    {8, "3L.33 2001:-", kBeside, kUnitTrustForeignIncomeDividendsTax},
    {9, "3L.34 2001:-", kBeside, kUnitTrustForeignIncomeDividends},
    {10, "3L.35 2000:-", "Other distributions", kDistributionsNet},
    {11, "3L.36", kBeside, kDistributionsTax},
    {12, "3L.37", kBeside, kDistributions},
    {13, "3L.38", "Total", kNotionalTax, 1},
    {14, "3L.39", kBeside, kDividendsWithNotionalTax},

    grid("Paid before 6 April 1999", kWithNotionalTax),
    {15, "- 2000:3L.26A 2001:-", "Stock dividends", kEarlierStockDividendsNet},
    {16, "- 2000:3L.27A 2001:-", kBeside, kEarlierStockDividendsTax},
    {17, "- 2000:3L.28A 2001:-", kBeside, kEarlierStockDividends},
    {18, "- 2000:3L.36A 2001:-", "Other distributions", kEarlierDistributionsTax, 1},
    {19, "- 2000:3L.37A 2001:-", kBeside, kEarlierDistributions},
    {20, "- 2000:3L.38A 2001:-", "Total", kEarlierNotionalTax, 1},
    {21, "- 2000:3L.39A 2001:-", kBeside, kEarlierDividendsWithNotionalTax},

    grid("From abroad", "After tax|Foreign tax|UK tax|Before tax"),
    {22, "3L.40", "Interest", narrow(kForeignInterestNet)},
    {23, "3L.41", kBeside, narrow(kForeignTaxOnForeignInterest)},
    {24, "3L.42", kBeside, narrow(kUkTaxOnForeignInterest)},
    {25, "3L.43", kBeside, narrow(kForeignInterest)},
    {26, "3L.48 2000:3L.44", "Other income", narrow(kOtherForeignIncomeNet)},
    {27, "3L.49 2000:3L.45", kBeside, narrow(kForeignTaxOnOtherForeignIncome)},
    {28, "3L.50 2000:3L.46", kBeside, narrow(kUkTaxOnOtherForeignIncome)},
    {29, "3L.51 2000:3L.47", kBeside, narrow(kOtherForeignIncome)},
    {30, "3L.44 2000:3L.48", "Dividends", narrow(kForeignDividendsNet)},
    {31, "3L.45 2000:3L.49", kBeside, narrow(kForeignTaxOnForeignDividends)},
    {32, "3L.46 2000:3L.50", kBeside, narrow(kUkTaxOnForeignDividends)},
    {33, "3L.47 2000:3L.51", kBeside, narrow(kForeignDividends)},
    {34, "- 2000:3L.48A 2001:-", "Before 6 April 1999", narrow(kEarlierForeignDividendsNet)},
    {35, "- 2000:3L.49A 2001:-", kBeside, narrow(kForeignTaxOnEarlierForeignDividends)},
    {36, "- 2000:3L.50A 2001:-", kBeside, narrow(kUkTaxOnEarlierForeignDividends)},
    {37, "- 2000:3L.51A 2001:-", kBeside, narrow(kEarlierForeignDividends)},
    {38, "3L.52", "Total", narrow(kForeignTaxOnFunds), 1},
    {39, "3L.53", kBeside, narrow(kUkTaxOnForeignIncome)},
    {40, "3L.54", kBeside, narrow(kForeignIncome)},

    heading("Personal funds"),
    {41, "3L.55", "Total income of the funds", kIncomeOfFunds},
};

constexpr BoxRow kReceiptRows[] = {
    heading("Other receipts"),
    {1, "3L.56 2006:", "Profits of syndicates", kSyndicateProfits},
    {2, "3L.57", "Net withdrawal from the special reserve fund", kReserveFundWithdrawal},
    {3, "3L.58", "Stop loss recoveries", kStopLossRecoveries},
    {4, "3L.58A", "Compensation", kCompensation},
    {5, "- 1998:3L.58B", "Syndicates' foreign tax, which is not in the total", kSyndicatesForeignTax},
    {6, "- 1998:3L.58C", "Foreign tax repaid", kForeignTaxRepaid},
    {7, "- 1998:3L.58D", "Further receipts", kBox3L58D},
    {8, "- 1998:3L.58E", "Any other receipts", kOtherReceipts},
    {9, "3L.59", "Total receipts", kReceipts},
    {10, "3L.60", "Total Lloyd's income, with that of the funds", kIncome},
};

constexpr BoxRow kExpenseRows[] = {
    heading("Losses and expenses"),
    {11, "3L.61", "Losses of syndicates", kSyndicateLosses},
    {12, "3L.62", "Net transfer to the special reserve fund", kReserveFundTransfer},
    {13, "3L.63", "Stop loss premiums", kStopLossPremiums},
    {14, "3L.64", "Quota share premiums", kQuotaSharePremiums},
    {15, "3L.65 1999:-", "Further premiums", kBox3L65},
    {16, "3L.66", "Estate protection premiums", kEstateProtectionPremiums},
    {17, "3L.67", "Interest on loans that fund the underwriting", kLoanInterest},
    {18, "3L.68", "Members' associations", kAssociationExpenses},
    {19, "- 1998:3L.68A", "Commission and salaries of the members' agent", kAgentsCommission},
    {20, "3L.68A 1998:-", "Commission and salaries of the members' agent", kAgentsCommissionOf1997},
    {21, "3L.69", "Bank guarantees and letters of credit", kGuaranteeFees},
    {22, "3L.70", "Accountancy fees", kAccountancyFees},
    {23, "3L.71", "Other expenses", kOtherExpenses},
    {24, "3L.72", "Total losses and expenses", kExpenses},

    heading("Foreign tax"),
    {25, "- 1998:3L.73", "On the personal funds", kForeignTaxOnFundsAgain},
    {26, "- 1998:3L.74", "United States income tax", kUnitedStatesTax},
    {27, "- 1998:3L.75", "Canadian tax", kCanadianTax},
    {28, "- 1998:3L.76", "Syndicates' foreign tax", kSyndicatesForeignTaxAgain},
    {29, "- 1998:3L.77", "Further payments", kFurtherForeignTax},
    {30, "3L.73 1998:3L.78", "Total foreign tax", kForeignTax},
    {31, "- 1998:3L.79", "Foreign tax that is not in the total", kBox3L79},
};

constexpr BoxRow kPage4[] = {
    heading("Income and expenses"),
    {1, "3L.74 1998:-", "Total Lloyd's income", kIncome},
    {4, "3L.77 1998:-", "Total losses and expenses", kExpenses},

    heading("If there is a loss"),
    {kFirstOfLoss, "3L.82", "Loss", kLoss},
    {6, "3L.83", "Foreign tax", kForeignTaxInLoss},
    {7, "3L.84", "Allowable loss", kAllowableLoss},
    {8, "3L.85", "Set against other income of the year", kLossAgainstIncome},
    {9, "3L.86", "Carried back", kLossCarriedBack},
    {kLastOfLoss, "3L.87", "Left to carry forward", kLossLeft},

    heading("If there is a profit"),
    {kFirstOfProfit, "3L.88", "Profit", kProfit},
    {12, "3L.89", "Losses of earlier years set against it", kLossBroughtForwardUsed},
    {13, "3L.90", "Foreign tax for which no credit is claimed", if_positive(kForeignTaxDeducted)},
    {kLastOfProfit, "3L.91", "Taxable profit", kTaxableProfit},

    heading("Class 4 National Insurance"),
    {kClass4Excepted, "3L.92", "Excepted, or until 2003 deferred", kTick},
    {kClass4Deferred, "- 2004:3L.93", "Deferred", kTick},
    {kClass4Deduction, "3L.93 2004:3L.94", "Adjustment to the profit", kMoney},
    {kClass4Due, "3L.94 2004:-", "Contributions due", kMoney},
};

constexpr BoxRow kNotes[] = {
    heading("Additional information"),
    {kInformation, "3L.999 2000:3L.95", "About the underwriting", sized(kText, 16, kWidestBox)},
};

constexpr PagePart kParts[] = {{1, ReturnPage::Lloyds1, kPage1},
                               {2, ReturnPage::Lloyds2, kPage2},
                               {2, ReturnPage::Lloyds3, kReceiptRows, kFirstFormYear, 1999},
                               {3, ReturnPage::Lloyds3, kReceiptRows, 2000},
                               {3, ReturnPage::Lloyds3, kExpenseRows},
                               {3, ReturnPage::Lloyds4, kNotes, kFirstFormYear, 1999},
                               {4, ReturnPage::Lloyds4, kPage4},
                               {4, ReturnPage::Lloyds4, kNotes, 2000}};

void fill_result(Boxes& boxes, const Record& figures) {
  boxes.copy(figures, 0, kFirstOfLoss - 1);
  if (is_above(figures.money(kExpenses), figures.money(kIncome))) {
    boxes.copy(figures, kFirstOfLoss, kLastOfLoss);
  } else {
    boxes.copy(figures, kFirstOfProfit, kLastOfProfit);
  }
}

void PrintLloydsSection(ReturnPrint& print) {
  const CurrentClientContext& client = current_client();
  Record figures(layout());
  if (!read_return_record(figures, client.client_id, kRecord)) return;

  Form form = print.form();
  form[ReturnPage::Lloyds1].copy(read_year_record(lloyds_notes::kRecord));
  for (const ReturnPage page : {ReturnPage::Lloyds1, ReturnPage::Lloyds2, ReturnPage::Lloyds3})
    form[page].copy(figures);
  Boxes& last_page = form[ReturnPage::Lloyds4];
  fill_result(last_page, figures);
  fill_class_4(print, last_page, Class4NicPage::kLloyds);
  const auto entered = data_of<LloydsAdditionalInfoDA>(client.int_ref(), client.tax_year);
  put_information(last_page, kInformation, information_lines({entered.get_Lines()}, {}),
                  "Tax Return (Lloyd's pages) Additional Information");
  print.print(form);
}

}  // namespace

const ReturnSection kLloydsSection{kLloydsPages, kParts, PrintLloydsSection};

}  // namespace quay::forms
