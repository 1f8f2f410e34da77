#include "engine/client/current_client.h"
#include "forms/core/information.h"
#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "records/fields/trusts.h"
#include "store/page_notes.h"
#include "taxdata/tax_data.h"

namespace quay::forms {
namespace {

using namespace trusts_page;
using namespace PersonalTax::Data;

enum Box { kSettlorInterested = 16, kInformation = 42 };

constexpr std::string_view kWithTax = "Received|Tax|Taxable";

// The notes on estates are stored under the entry of a line's first box.
constexpr BoxRow kIncome[] = {
    grid("Trusts and settlements", kWithTax),
    {0, "- 2000:7.1", "Taxed at the trust rate", kDiscretionaryNet},
    {1, "- 2000:7.2", kBeside, kDiscretionaryTax},
    {2, "- 2000:7.3", kBeside, kDiscretionary},
    {kSettlorInterested, "- 2007:7.3A", "From trusts in which the settlor has an interest", kMoney, 2},
    {3, "7.1 2000:7.1A 2001:7.4", "Other than savings", kNonSavingsNet},
    {4, "7.2 2000:7.2A 2001:7.5", kBeside, kNonSavingsTax},
    {5, "7.3 2000:7.3A 2001:7.6", kBeside, kNonSavings},
    {6, "7.4 2000:-", "Taxed at the lower rate", kSavingsNetTo1999},
    {7, "7.5 2000:-", kBeside, kSavingsTaxTo1999},
    {8, "7.6 2000:-", kBeside, kSavingsTo1999},
    {9, "- 2000:7.4 2001:7.7", "Savings", kSavingsNet},
    {10, "- 2000:7.5 2001:7.8", kBeside, kSavingsTax},
    {11, "- 2000:7.6 2001:7.9", kBeside, kSavings},
    {12, "- 2000:7.4A 2001:7.10", "Dividends", kDividendsNet},
    {13, "- 2000:7.5A 2001:7.11", kBeside, kDividendsTax},
    {14, "- 2000:7.6A 2001:7.12", kBeside, kDividends},
    heading(""),
    {15, "- 2003:7.12A", "Some of it is from trustees who aren't resident in the UK", kHasNonResidentTrustees},

    grid("Estates of the deceased", kWithTax),
    {17, "7.7 2001:7.13", "Taxed at the basic rate", kEstateNonSavingsNet},
    {18, "7.8 2001:7.14", kBeside, kEstateNonSavingsTax},
    {19, "7.9 2001:7.15", kBeside, kEstateNonSavings},
    {20, "7.10 2000:-", "Taxed at the lower rate", kEstateSavingsNetTo1999},
    {21, "7.11 2000:-", kBeside, kEstateSavingsTaxTo1999},
    {22, "7.12 2000:-", kBeside, kEstateSavingsTo1999},
    {23, "- 2000:7.10 2001:7.16", "Savings", kEstateSavingsNet},
    {24, "- 2000:7.11 2001:7.17", kBeside, kEstateSavingsTax},
    {25, "- 2000:7.12 2001:7.18", kBeside, kEstateSavings},
    {26, "- 2000:7.13 2001:7.19", "Dividends", kEstateDividendsNet},
    {27, "- 2000:7.14 2001:7.20", kBeside, kEstateDividendsTax},
    {28, "- 2000:7.15 2001:7.21", kBeside, kEstateDividends},

    grid("Estates: tax not repayable", kWithTax),
    {29, "7.13 2000:-", "At the lower rate", kNonRepayableLowerRateNetTo1999},
    {30, "7.14 2000:-", kBeside, kNonRepayableLowerRateTaxTo1999},
    {31, "7.15 2000:-", kBeside, kNonRepayableLowerRateTo1999},
    {32, "7.16 2001:7.22", "At the basic rate", kNonRepayableBasicRateNet},
    {33, "7.17 2001:7.23", kBeside, kNonRepayableBasicRateTax},
    {34, "7.18 2001:7.24", kBeside, kNonRepayableBasicRate},
    {35, "- 2000:7.19 2001:7.25", "At the lower rate", kNonRepayableLowerRateNet},
    {36, "- 2000:7.20 2001:7.26", kBeside, kNonRepayableLowerRateTax},
    {37, "- 2000:7.21 2001:7.27", kBeside, kNonRepayableLowerRate},
    {38, "- 2000:7.22 2001:7.28", "At the dividend rate", kNonPayableDividendRateNet},
    {39, "- 2000:7.23 2001:7.29", kBeside, kNonPayableDividendRateTax},
    {40, "- 2000:7.24 2001:7.30", kBeside, kNonPayableDividendRate},

    heading("Estates: foreign tax"),
    {41, "7.19 2000:7.25 2001:7.31", "Foreign tax for which no credit is claimed", kEstateForeignTax},
};

constexpr BoxRow kNotes[] = {
    heading("Additional information"),
    {kInformation, "7.999 2001:7.32", "About the trusts and estates", sized(kText, 18, kWidestBox)},
};

constexpr PagePart kParts[] = {{1, ReturnPage::Trusts, kIncome},
                               {1, ReturnPage::Trusts, kNotes, kFirstFormYear, 2001},
                               {2, ReturnPage::Trusts, kNotes, 2002}};

void PrintTrustsSection(ReturnPrint& print) {
  Form form = print.form();
  Boxes& boxes = form[ReturnPage::Trusts];
  boxes.copy(run_record(layout(), kRecord));
  boxes.money(kSettlorInterested, tax_data().SettlorInterestedTrustTotals.get_GrossAmount());
  const auto entered = data_of<TrustsAdditionalInfoDA>(current_client().int_ref(), current_client().tax_year);
  put_information(boxes, kInformation, information_lines({entered.get_Lines()}, {{kTrustNotes}}),
                  "Tax Return (Schedule 7) Additional Information");
  print.print(form);
}

}  // namespace

const ReturnSection kTrustsSection{kTrustPages, kParts, PrintTrustsSection};

}  // namespace quay::forms
