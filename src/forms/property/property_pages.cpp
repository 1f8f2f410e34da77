#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "records/fields/property.h"
#include "records/session_files.h"

namespace quay::forms {
namespace {

using namespace property_page;

enum Question { kNoHolidayLettings, kHasHolidayLettings, kNoExemptRooms, kHasExemptRooms };
constexpr int kEnhancedAllowancesTick = 31;

constexpr BoxRow kPage1[] = {
    grid("Kinds of letting", "No|Yes"),
    {kNoExemptRooms, "5.01 1998:5.0 2003:-", "Is rent from rooms in the home wholly exempt?", kTick},
    {kHasExemptRooms, "5.0", kBeside, kTick},
    {kNoHolidayLettings, "5.02 1998:5.01 2003:-", "Is there income from furnished holiday lettings?", kTick},
    {kHasHolidayLettings, "5.03 1998:5.01", kBeside, kTick},

    heading("Furnished holiday lettings"),
    {4, "5.1", "Income", kHolidayIncome},
    {5, "5.2", "Rent, rates and insurance", kHolidayRentRatesInsurance},
    {6, "5.3", "Repairs and maintenance", kHolidayRepairs},
    {7, "5.4", "Interest and other finance charges", kHolidayFinanceCharges},
    {8, "5.5", "Legal and professional fees", kHolidayProfessionalFees},
    {9, "5.6", "Services provided, with wages", kHolidayServices},
    {10, "5.7", "Other expenses", kHolidayOtherExpenses},
    {11, "5.8", "Total expenses (boxes 5.2 to 5.7)", kHolidayTotalExpenses},
    {12, "5.9", "Net profit (box 5.1 less box 5.8)", kHolidayNetProfit},

    heading("Adjustments for tax"),
    {13, "5.10", "Private use", kHolidayPrivateUse},
    {14, "5.11", "Balancing charges", kHolidayBalancingCharges},
    {15, "5.12", "Total additions (boxes 5.10 and 5.11)", kHolidayTotalAdjustments},
    {16, "5.13", "Capital allowances", kHolidayCapitalAllowances},
    {22, "- 2003:5.13A", "Box 5.13 includes enhanced or renovation allowances", kHolidayHasSpecialAllowances},
    {17, "5.14", "Profit for the year", kHolidayProfit},
    {18, "5.15", "Loss for the year", kHolidayLoss},

    heading("Use of the loss"),
    {19, "5.16", "Set against total income", kHolidayLossAgainstIncome},
    {20, "5.17", "Carried back", kHolidayLossCarriedBack},
    {21, "5.18", "Set against other income from property", kHolidayLossAgainstProperty},
};

constexpr BoxRow kPage2[] = {
    heading("Other income from property"),
    {0, "5.19", "Profit of furnished holiday lettings (box 5.14)", kProfitFromHolidayLettings},
    {1, "5.20", "Rents and other income", kRents},
    {2, "5.21", "Tax deducted from them", kTaxDeducted},
    {3, "5.22", "Taxable part of premiums for leases", kLeasePremiums},
    {4, "- 2000:5.22A", "Reverse premiums", kReversePremiums},
    {5, "5.23", "Total income", kTotalIncome},

    heading("Expenses"),
    {6, "5.24", "Rent, rates and insurance", kRentRatesInsurance},
    {7, "5.25", "Repairs and maintenance", kRepairs},
    {8, "5.26", "Interest and other finance charges", kFinanceCharges},
    {9, "5.27", "Legal and professional fees", kProfessionalFees},
    {10, "5.28", "Services provided, with wages", kServices},
    {11, "5.29", "Other expenses", kOtherExpenses},
    {12, "5.30", "Total expenses (boxes 5.24 to 5.29)", kTotalExpenses},
    {13, "5.31", "Net profit (box 5.23 less box 5.30)", kNetProfit},

    heading("Adjustments for tax"),
    {14, "5.32", "Private use", kPrivateUse},
    {15, "5.33", "Balancing charges", kBalancingCharges},
    {16, "5.34", "Total additions (boxes 5.32 and 5.33)", kTotalAdjustments},
    {17, "5.35", "Exempt rent from rooms in the home", kRentARoomExempt},
    {18, "5.36", "Capital allowances", kCapitalAllowances},
    {kEnhancedAllowancesTick, "- 2002:5.36A", "Box 5.36 includes enhanced allowances", kTick},
    {32, "- 2003:5.36B", "Box 5.36 includes renovation allowances", kHasRenovationAllowances},
    {33, "- 2005:5.36C", "Allowance for saving energy", kEnergySavingAllowance},
    {19, "5.37", "Wear and tear", kWearAndTear},
    {20, "5.38", "Loss of furnished holiday lettings (box 5.18)", kLossFromHolidayLettings},
    {21, "5.39", "Total deductions (boxes 5.35 to 5.38)", kTotalAllowances},

    heading("Profit or loss"),
    {22, "5.40", "Adjusted profit", kAdjustedProfit},
    {23, "5.41", "Adjusted loss", kAdjustedLoss},
    {24, "5.42", "Loss brought forward", kLossBroughtForward},
    {25, "5.43", "Taxable profit", kTaxableProfit},
    {26, "5.44", "Loss set against total income", kLossAgainstIncome},
    {27, "5.45", "Loss carried forward", kLossCarriedForward},
    {28, "5.46 2002:-", "Pooled expenses of an estate, carried forward", kPooledExpensesCarriedForward},
    {29, "5.47 2002:5.46", "Some property is let jointly", kLetJointly},
    {30, "- 2001:5.48 2002:5.47", "All lettings ended in the year", kAllLettingsEnded},
};

constexpr PagePart kParts[] = {{1, ReturnPage::Property1, kPage1}, {2, ReturnPage::Property2, kPage2}};

void fill_page_1(Boxes& boxes, const Record& figures) {
  const bool has_holiday_lettings = figures.integer(kHolidayLettings) == kPresent;
  const int rooms = figures.integer(kRentARoom);
  boxes.answer(kNoExemptRooms, kHasExemptRooms, rooms == kOnlyExemptRooms || rooms == kExemptRoomsAndMore);
  boxes.answer(kNoHolidayLettings, kHasHolidayLettings, has_holiday_lettings);
  if (has_holiday_lettings) boxes.copy(figures);
}

bool is_all_exempt(const Record& figures) {
  const MiscellaneousRates& rates = year_rates().GetMiscellaneous();
  const double limit = figures.integer(kRentARoomShared) ? rates.rent_a_room_limit_shared : rates.rent_a_room_limit;
  return figures.integer(kRentARoom) == kOnlyExemptRooms && !is_above(figures.money(kRentARoomExempt), limit);
}

void fill_page_2(Boxes& boxes, const Record& figures) {
  if (is_all_exempt(figures)) return;
  boxes.copy(figures);
  boxes.tick(kEnhancedAllowancesTick, figures.integer(kHasEnhancedAllowances) == 1);
}

void print_property_pages(ReturnPrint& print) {
  const Record figures = run_record(layout(), kRecord);
  Form form = print.form();
  fill_page_1(form[ReturnPage::Property1], figures);
  fill_page_2(form[ReturnPage::Property2], figures);
  print.print(form);
}

}  // namespace

const ReturnSection kPropertySection{kPropertyPages, kParts, print_property_pages};

}  // namespace quay::forms
