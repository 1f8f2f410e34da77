#pragma once

#include <array>

#include "forms/foreign/source_table.h"
#include "records/fields/foreign.h"
#include "records/fields/income_source.h"

// The boxes of the five foreign pages.
namespace quay::forms::foreign {

inline constexpr int kFirstYearOfDividendTables = 2000, kFirstYearOfPage5 = 2000;
inline constexpr int kFirstYearOfPremiumsTable = 2001, kFirstYearOfNotesOnPage5 = 2001;

constexpr Content amount(MoneyField field) {
  return sized(field, 1, 12);
}
inline constexpr Content kCountryColumn = sized(income_source_page::kCountry, 1, 22);

// The last two are labels: they tell in which years the table has these columns.
constexpr std::array<BoxRow, 8> income_table(std::string_view title, int lines, int first_entry,
                                             std::string_view uk_tax = "", std::string_view unremittable = "") {
  using namespace income_source_page;
  return {{table(title, lines),
           {first_entry, "", "Country", kCountryColumn},
           {first_entry + 1, unremittable, "Blocked", kIsUnremittable},
           {first_entry + 2, "", "Before tax", amount(kGross)},
           {first_entry + 3, uk_tax, "UK tax", amount(kUkTax)},
           {first_entry + 4, "", "Foreign tax", amount(kForeignTax)},
           {first_entry + 5, "", "Chargeable", amount(kTaxable)},
           {first_entry + 6, "", "Credit", kClaimsForeignTaxRelief}}};
}

// Page 1. The form of 2003 has no place for UK tax, but the computation credits it: so its total stands without a
// number, and schedules have a column for it.
inline constexpr int kYearOfUkTaxWithoutBox = 2003;

inline constexpr auto kSavingsRows = income_table("Savings income", 14, 0, "- 1997: 2002:- 2004:");
inline constexpr BoxRow kSavingsTotals[] = {
    {7, "6.1 2002:- 2003: 2004:6.1A", "UK tax on this income", foreign_page::kUkTaxOnInterest},
    {8, "6.2 2002:6.1", "Savings income chargeable", foreign_page::kInterest},
};
inline constexpr auto kDividendRows = income_table("Dividends", 14, 9, "- 2000: 2002:- 2004:");
inline constexpr BoxRow kDividendTotals[] = {
    {16, "6.1A 2002:- 2003: 2004:6.2A", "UK tax on these dividends", foreign_page::kUkTaxOnDividends},
    {17, "6.2A 2002:6.2", "Dividends chargeable", foreign_page::kDividends},
};

// Page 2

inline constexpr auto kRemittedRows =
    income_table("Savings income and dividends taxed as remitted", 2, 35, "- 1998: 2002:- 2006:", "-");
inline constexpr auto kPensionRows = income_table("Pensions", 2, 0);
inline constexpr auto kBenefitRows = income_table("Social security benefits", 2, 7, "- 1997: 2002:-");
inline constexpr auto kPropertyRows = income_table("Land and property", 2, 14, "", "- 1997: 2002:-");
inline constexpr auto kPremiumRows = income_table("Chargeable premiums", 2, 21);
inline constexpr auto kEntityRows =
    income_table("Income of a trust, company or other entity abroad", 2, 42, "- 1997: 2002:- 2003:", "-");
inline constexpr auto kEntityDividendRows =
    income_table("Dividends of such an entity", 2, 49, "- 2000: 2002:- 2003:", "-");

enum SecondPageBox { kWithoutRemittedDividends = 29, kWithRemittedDividends = 58, kRemittedDividends };
inline constexpr BoxRow kOtherIncomeTotals[] = {
    heading("All the income above"),
    {28, "6.3", "UK tax", foreign_page::kUkTaxOnOtherIncome},
    {kWithRemittedDividends, "- 2007:6.2B", "Total chargeable", foreign_page::kOtherIncome},
    {kRemittedDividends, "- 2007:6.2C", "Of that, remitted dividends", kMoney},
    {kWithoutRemittedDividends, "6.4", "Chargeable as other income", kMoney},
};
inline constexpr BoxRow kEntityDividendTotals[] = {
    {56, "6.3A 2002: 2003:6.3A", "UK tax on these dividends", foreign_page::kUkTaxOnEntityDividends},
    {57, "6.4A", "Dividends chargeable", foreign_page::kEntityDividends},
};
inline constexpr BoxRow kOffshoreRows[] = {
    heading("Offshore funds, trusts and life policies"),
    {30, "6.5", "Gains on offshore funds, and income and benefits from trusts",
     foreign_page::kOffshoreGainsAndTrustIncome},
    {31, "- 1999:6.5A", "Income of transferred assets is left out as exempt", foreign_page::kOmitsTransferredIncome},
    {32, "6.6", "Life policies: number of years", if_positive(foreign_page::kPolicyYears)},
    {33, "6.7", "Life policies: tax treated as paid", foreign_page::kPolicyNotionalTax},
    {34, "6.8", "Life policies: gains", foreign_page::kPolicyGains},
};

// Page 3

inline constexpr BoxRow kIncomeElsewhereRows[] = {
    table("Foreign tax on income that stands elsewhere in the return", 14),
    {0, "", "Page", sized(income_source_page::kCode, 1, 8)},
    {1, "", "Country", kCountryColumn},
    {2, "- 1997: 1998:-", "Blocked", income_source_page::kIsUnremittable},
    {3, "", "Foreign tax", amount(income_source_page::kForeignTax)},
    {4, "", "Chargeable", amount(income_source_page::kTaxable)},
    {5, "", "Credit", income_source_page::kClaimsForeignTaxRelief},
};
enum ThirdPageBox { kRelief = 6, kEarlyInformation };
inline constexpr BoxRow kReliefRows[] = {
    heading("Tax credit relief"),
    {kRelief, "6.9", "Relief for foreign tax on all income", kMoney},
    heading("Additional information"),
    {kEarlyInformation, "6.999 2001:-", "About the foreign income", sized(kText, 18, kWidestBox)},
};

// Page 4

enum PropertyBox { kAddress = 21, kPropertyCountry, kSeveralProperties };
inline constexpr BoxRow kOnePropertyRows[] = {
    heading("Land and property abroad"),
    {kAddress, "6.101", "Address", sized(kText, 3, 41)},
    {kPropertyCountry, "", "Country", foreign_property_page::kCountry},
    {0, "6.11", "Rents and other receipts", foreign_property_page::kRents},
    {kSeveralProperties, "- 2000:6.11A", "They are from more than one property", kTick},

    heading("Expenses"),
    {1, "6.12", "Rent, rates and insurance", foreign_property_page::kRentRatesInsurance},
    {2, "6.13", "Repairs, maintenance and renewals", foreign_property_page::kRepairs},
    {3, "6.14", "Finance charges, with interest", foreign_property_page::kFinanceCharges},
    {4, "6.15", "Legal and professional costs", foreign_property_page::kProfessionalFees},
    {5, "6.16", "Services provided, with wages", foreign_property_page::kServices},
    {6, "6.17", "Other expenses", foreign_property_page::kOtherExpenses},
    {7, "6.18", "Total expenses", foreign_property_page::kExpenses},
    {8, "6.19", "Net profit or loss", foreign_property_page::kNetIncome},

    heading("Adjustments for tax"),
    {9, "6.20", "Private use", foreign_property_page::kPrivateUse},
    {10, "6.21", "Balancing charges", foreign_property_page::kBalancingCharges},
    {11, "6.22", "Total additions", foreign_property_page::kAdditions},
    {12, "6.23", "Capital allowances", foreign_property_page::kCapitalAllowances},
    {25, "- 2003:6.23A", "They include enhanced allowances", foreign_property_page::kHasEnhancedAllowances},
    {26, "- 2005:6.23B", "Landlord's energy saving allowance", foreign_property_page::kEnergySavingAllowance},
    {13, "6.24", "Wear and tear", foreign_property_page::kWearAndTear},
    {14, "6.25", "Total deductions", foreign_property_page::kAllowances},
    {15, "6.26", "Adjusted profit", foreign_property_page::kProfit},
    {16, "6.27", "Adjusted loss", foreign_property_page::kLoss},

    heading("Losses and foreign tax"),
    {17, "6.28 2000:-", "Loss brought forward", foreign_property_page::kLossBroughtForward},
    {18, "6.29 2000:-", "Profit after losses", foreign_property_page::kProfitAfterLosses},
    {19, "6.30 2000:-", "Foreign tax", foreign_property_page::kForeignTax},
    {20, "- 1998:6.31 2000:-", "Loss to carry forward", foreign_property_page::kLossCarriedForward},
};

// Page 5 has one part for lettings that are taken together, and one for those whose relief goes by country.

enum FifthPageBox {
  kFirstOfPool = 0,
  kPoolAgainstIncome = 3,
  kLastOfPool = 5,
  kFirstOfCountries = 10,
  kCountriesAgainstIncome = 16,
  kLastOfCountries = 17,
  kInformation = 18
};
inline constexpr BoxRow kPoolRows[] = {
    heading("All property abroad: in one country, or without foreign tax"),
    {kFirstOfPool, "6.28", "Profit or loss, with chargeable premiums", foreign_property_totals::kProfitOrLoss},
    {1, "6.29", "Loss brought forward", foreign_property_totals::kLossBroughtForward},
    {2, "6.30", "Taxable profit", foreign_property_totals::kTaxableProfit},
    {kPoolAgainstIncome, "- 2006:6.30A", "Loss set against total income", kMoney},
    {4, "6.31", "Loss to carry forward", foreign_property_totals::kLossCarriedForward},
    {kLastOfPool, "6.32", "Foreign tax", foreign_property_totals::kForeignTaxByCountry},
};
inline constexpr BoxRow kCountryRows[] = {
    table("All property abroad: in several countries, with foreign tax", 6),
    {6, "", "Country", kCountryColumn},
    {7, "", "Profit or loss", sized(income_source_page::kProfitOrLoss, 1, 14)},
    {8, "", "Foreign tax", amount(income_source_page::kForeignTax)},
    {9, "", "Chargeable", amount(income_source_page::kTaxable)},
};
inline constexpr BoxRow kCountryTotals[] = {
    {kFirstOfCountries, "6.33", "Profit or loss, with chargeable premiums", foreign_property_totals::kProfitOrLoss},
    {11, "6.34", "Loss brought forward", foreign_property_totals::kLossBroughtForward},
    {12, "6.35", "Taxable profit", foreign_property_totals::kTaxableProfit},
    {14, "6.36", "Foreign tax", foreign_property_totals::kForeignTax},
    {15, "6.37", "Amount chargeable", foreign_property_totals::kChargeable},
    {kCountriesAgainstIncome, "- 2006:6.37A", "Loss set against total income", kMoney},
    {kLastOfCountries, "6.38", "Loss to carry forward", foreign_property_totals::kLossCarriedForward},
    heading("Additional information"),
    {kInformation, "6.999 2001:6.39", "About the foreign income", sized(kText, 16, kWidestBox)},
};

inline constexpr PagePart kParts[] = {
    {1, ReturnPage::Foreign1, kSavingsRows},
    {1, ReturnPage::Foreign1, kSavingsTotals},
    {1, ReturnPage::Foreign1, kDividendRows, kFirstYearOfDividendTables},
    {1, ReturnPage::Foreign1, kDividendTotals, kFirstYearOfDividendTables},
    {2, ReturnPage::Foreign2, kRemittedRows, 1998},
    {2, ReturnPage::Foreign2, kPensionRows},
    {2, ReturnPage::Foreign2, kBenefitRows},
    {2, ReturnPage::Foreign2, kPropertyRows},
    {2, ReturnPage::Foreign2, kPremiumRows, kFirstYearOfPremiumsTable},
    {2, ReturnPage::Foreign2, kEntityRows},
    {2, ReturnPage::Foreign2, kOtherIncomeTotals},
    {2, ReturnPage::Foreign2, kEntityDividendRows, kFirstYearOfDividendTables},
    {2, ReturnPage::Foreign2, kEntityDividendTotals, kFirstYearOfDividendTables},
    {2, ReturnPage::Foreign2, kOffshoreRows},
    {3, ReturnPage::Foreign3, kIncomeElsewhereRows},
    {3, ReturnPage::Foreign3, kReliefRows},
    {4, ReturnPage::ForeignProperty, kOnePropertyRows},
    {5, ReturnPage::Foreign5, kPoolRows, kFirstYearOfPage5},
    {5, ReturnPage::Foreign5, kCountryRows, kFirstYearOfPage5},
    {5, ReturnPage::Foreign5, kCountryTotals, kFirstYearOfPage5},
};

}  // namespace quay::forms::foreign
