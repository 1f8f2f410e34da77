#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "forms/core/information.h"
#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "records/fields/ministers.h"
#include "store/page_notes.h"
#include "taxdata/tax_data.h"

namespace quay::forms {
namespace {

namespace stipend = ministers_stipend;
namespace benefits = ministers_benefits;
namespace expenses = ministers_expenses;
namespace other = ministers_other_income;
namespace page = ministers_page;

constexpr int kInformation = 29;

constexpr BoxRow kPage1[] = {
    heading("The post"),
    {1, "", "Nature of the post", stipend::kPost},
    {0, "", "PAYE reference", stipend::kPayeReference},

    grid("Money received", "Tax deducted|Before tax"),
    {2, "1M.1", "Salary or stipend", stipend::kTaxOnStipend},
    {3, "1M.2", kBeside, stipend::kStipend},
    {4, "1M.3", "Fees and offerings", stipend::kFees, 1},
    {5, "1M.4", "Payments for repairs of the house", stipend::kDilapidations, 1},
    {6, "1M.5", "Gifts and grants", stipend::kTaxOnGiftsAndGrants},
    {7, "1M.6", kBeside, stipend::kGiftsAndGrants},
    {8, "1M.7", "Bills of the house paid for the taxpayer", page::kServicesPaid, 1},
    {9, "1M.8", "Personal expenses paid for the taxpayer", stipend::kPersonalExpensesPaid, 1},
    {10, "1M.9", "Round sums and rent allowances", stipend::kTaxOnAllowances},
    {11, "1M.10", kBeside, stipend::kAllowances},
    {12, "1M.11", "Balancing charges", stipend::kBalancingCharges, 1},
    {13, "1M.12", "Other income of the post", stipend::kTaxOnOtherIncome},
    {14, "1M.13", kBeside, stipend::kOtherIncome},
    {15, "1M.14", "Total", page::kTaxOnEarnings},
    {16, "1M.15", kBeside, page::kEarnings},

    heading("Benefits and expenses received"),
    {17, "1M.16", "Cars", page::kCars},
    {18, "1M.17", "Fuel for them", page::kCarFuel},
    {19, "1M.18", "Services and furniture provided for the house", page::kServicesProvided},
    {20, "1M.19", "Loans free of interest or at low interest", benefits::kLoans},
    {21, "1M.20", "Other benefits", benefits::kOtherBenefits},
    {22, "1M.21", "Expenses payments received", benefits::kExpensesReceived},
    {23, "1M.22", "Total (boxes 1M.16 to 1M.21)", page::kBenefits},
    {24, "1M.23", "Earnings, with bills and benefits where these are taxable", page::kTaxedEarnings},
};

constexpr BoxRow kPage2[] = {
    heading("Expenses"),
    {0, "1M.24", "Travel", expenses::kTravel},
    {1, "1M.25", "Maintenance, repairs and insurance of the house", expenses::kUpkeep},
    {2, "1M.26", "Rent", expenses::kRent},
    {3, "1M.27", "Secretarial help", expenses::kSecretarialHelp},
    {4, "1M.28", "Other expenses", expenses::kOtherExpenses},
    {5, "1M.29", "Capital allowances", expenses::kCapitalAllowances},
    {6, "1M.30", "Further expenses", expenses::kBox1M30},
    {7, "1M.31 2003:-", "Services above their limit", page::kServicesAdjustment},
    {8, "1M.32 2003:1M.31", "Further deductions", expenses::kBox1M31},
    {9, "1M.33 2003:1M.32", "Total of the boxes above", page::kExpenses},
    {7, "- 2003:1M.33", "Services above their limit", page::kServicesAdjustment},
    {10, "1M.34", "Box 1M.23 after these", page::kNetEarnings},

    grid("Income outside the post", "Tax deducted|Before tax"),
    {11, "1M.35", "Chaplaincies", other::kTaxOnChaplaincy},
    {12, "1M.36", kBeside, other::kChaplaincy},
    {13, "1M.37", "Honoraria", other::kTaxOnHonoraria},
    {14, "1M.38", kBeside, other::kHonoraria},
    {15, "1M.39", "Other posts", other::kTaxOnOtherPosts},
    {16, "1M.40", kBeside, other::kOtherPosts},
    {17, "1M.41", "Total", page::kTaxOnOtherIncome},
    {18, "1M.42", kBeside, page::kOtherIncome},

    grid("Lump sums and compensation", "Tax deducted|Taxable"),
    {19, "1M.43", "Lump sums taxed in full", page::kLumpSumsTaxedInFull, 1},
    {20, "1M.44", "Lump sums from a retirement scheme", page::kRetirementLumpSums, 1},
    {21, "1M.45", "Compensation after reliefs", page::kTaxableLumpSum, 1},
    {22, "1M.46", "Total", page::kTaxOnLumpSums},
    {23, "1M.47", kBeside, page::kLumpSums},

    heading("Taxable income"),
    {24, "1M.48", "Foreign earnings not taxable in the UK", other::kForeignEarningsNotTaxed},
    {25, "1M.49", "Foreign tax for which no credit is claimed", other::kForeignTaxDeducted},
    {26, "1M.50", "Tax deducted (boxes 1M.14 and 1M.41)", page::kTaxDeducted},
    {27, "1M.51", "Taxable income as a minister", page::kTaxableIncome},
    {28, "- 2001:1M.52", "Student loan repayments deducted by the employer", other::kStudentLoanDeducted},

    heading("Additional information"),
    {kInformation, "1M.53", "About the post", sized(kText, 8, kWidestBox)},
};

constexpr PagePart kParts[] = {{1, ReturnPage::Ministers1, kPage1}, {2, ReturnPage::Ministers2, kPage2}};

// The two deductions are shown as the taxable income has them.
Record other_income() {
  Record income = read_year_record(other::kRecord);
  for (const MoneyField field : {other::kForeignEarningsNotTaxed, other::kForeignTaxDeducted})
    income.set_money(field, to_pounds(income.money(field), kRoundUp));
  return income;
}

void print_minister_pages(ReturnPrint& print) {
  using namespace PersonalTax::Data;
  Form form = print.form();
  Boxes &first = form[ReturnPage::Ministers1], &second = form[ReturnPage::Ministers2];
  first.copy(read_year_record(stipend::kRecord));
  first.copy(read_year_record(benefits::kRecord));
  first.copy(tax_data().MinistersRecordCopy);
  second.copy(read_year_record(expenses::kRecord));
  second.copy(other_income());
  second.copy(tax_data().MinistersRecordCopy);

  const auto note = data_of<MinistersAdditionalInfoDA>(current_client().int_ref(), current_client().tax_year);
  put_information(second, kInformation, information_lines({note.get_Lines()}, {}),
                  "Ministers of Religion Additional Information");
  print.print(form);
}

}  // namespace

const ReturnSection kMinisterSection{kMinisterPages, kParts, print_minister_pages};

}  // namespace quay::forms
