#include "forms/main_return/pages.h"
#include "records/fields/main_return.h"
#include "taxdata/tax_data.h"

namespace quay::forms::main_return {
namespace {

using namespace main_return_page;

enum ReliefBox { kReliefAtSource = 23, kOverseasScheme = 26 };

constexpr BoxRow kContributions[] = {
    grid("Question 14: pension contributions", "No|Yes"),
    {kNo, "2003:-", "Is relief claimed for any?", kTick},
    {kYes, "14.0", kBeside, kTick},

    heading(""),
    {2, "14.1 2007:-", "Retirement annuities: paid", kRetirementAnnuitiesPaid},
    {3, "14.2 2007:-", "    of which used in an earlier year", kRetirementAnnuitiesUsedEarlier},
    {4, "14.3 2007:-", "    of which now carried back", kRetirementAnnuitiesCarriedBack},
    {5, "14.4 2006:-", "    of which brought back from the next year", kRetirementAnnuitiesBroughtBack},
    {6, "14.5 2007:-", "    relief claimed", kRetirementAnnuitiesRelief},
    {7, "14.6 2002:-", "Personal pensions of the self-employed: paid", kSelfEmployedPensionsPaid},
    {8, "14.7 2002:-", "    of which used in an earlier year", kSelfEmployedPensionsUsedEarlier},
    {9, "14.8 2002:-", "    of which now carried back", kSelfEmployedPensionsCarriedBack},
    {10, "14.9 2002:-", "    of which brought back from the next year", kSelfEmployedPensionsBroughtBack},
    {11, "14.10 2002:-", "    relief claimed", kSelfEmployedPensionsRelief},
    {12, "14.11 2002:-", "Personal pensions of an employee, gross: paid", kEmployeePensionsPaid},
    {13, "14.12 2002:-", "    of which used in an earlier year", kEmployeePensionsUsedEarlier},
    {14, "14.13 2002:-", "    of which now carried back", kEmployeePensionsCarriedBack},
    {15, "14.14 2002:-", "    of which brought back from the next year", kEmployeePensionsBroughtBack},
    {16, "14.15 2002:-", "    relief claimed", kEmployeePensionsRelief},
    {17, "- 2002:14.6 2007:-", "Personal pensions, gross: paid", kPersonalPensionsPaid},
    {18, "- 2002:14.7 2007:-", "    of which carried back to the year before", kPersonalPensionsUsedEarlier},
    {19, "- 2002:14.8 2006:-", "    of which brought back from the next year", kPersonalPensionsBroughtBack},
    {20, "- 2002:14.9 2007:-", "    relief claimed", kPersonalPensionsRelief},
    {21, "14.16 2002:14.10 2007:-", "To an employer's scheme, not taken off the pay", kEmployersSchemeContributions},
    {22, "14.17 2002:14.11 2007:-", "Free-standing voluntary contributions, gross", kVoluntaryContributions},
    {kReliefAtSource, "- 2007:14.1", "Paid after basic rate tax: the gross amount", kMoney},
    {24, "- 2007:14.2", "To retirement annuity contracts, paid in full", kRetirementAnnuitiesRelief},
    {25, "- 2007:14.3", "To an employer's scheme, not taken off the pay", kEmployersSchemeContributions},
    {kOverseasScheme, "- 2007:14.4", "To a scheme outside the UK", kMoney},
};

// Gift Aid moved within this question, and in 2003 to one of its own.
constexpr BoxRow kReliefs[] = {
    grid("Question 15: reliefs", "No|Yes"),
    {kNo, "2003:-", "Is any of these claimed?", kTick},
    {kYes, "15.0", kBeside, kTick},

    heading(""),
    {2, "15.1 2002:-", "Payments for vocational training", kVocationalTraining},
    {3, "15.2 2001:-", "Interest on a loan to buy the main home, outside MIRAS", kHomeLoanInterest},
    {4, "15.3 2001:15.2 2002:15.1", "Interest on other qualifying loans", kQualifyingLoanInterest},
    {5, "15.4 2001:15.3 2002:15.2", "Maintenance or alimony paid", kMaintenanceRelief},
    {18, "- 2003:15.2A", "    the former spouse's date of birth", if_positive(kFormerSpousesBirthday)},
    {6, "15.5 2001:-", "    under the rules before 1988, up to the limit", kOldMaintenanceWithinLimit},
    {7, "15.6 2001:-", "    under the rules before 1988, above the limit", kOldMaintenanceAboveLimit},
    {8, "15.7 2001:15.4 2002:15.3", "Shares in Venture Capital Trusts", kVctSubscriptions},
    {9, "15.8 2001:15.5 2002:15.4", "Shares under the Enterprise Investment Scheme", kEisSubscriptions},
    {19, "- 2003:15.5", "Community investments: of earlier years", kCommunityInvestmentsOfEarlierYears},
    {20, "- 2003:15.6", "    of this year", kCommunityInvestmentsOfYear},
    {21, "- 2003:15.7", "    together", kCommunityInvestments},
    {10, "15.9 2001:-", "Charitable covenants or annuities", kEarlyPaymentsAndGifts},
    {11, "15.10 2001:15.6 2002:15.5 2003:-", "Gift Aid", kGiftAid},
    {12, "- 2002:15.6 2003:-", "    of which one-off payments", kOneOffGiftAid},
    {10, "- 2001:15.7 2003:-", "Gifts of investments to charities", kEarlyPaymentsAndGifts},
    {13, "15.11 2001:15.8", "Expenses after a business ceased, and other losses", kPostCessationAndOtherLosses},
    {15, "- 2001:15.9", "Annuities and annual payments made, after tax", kAnnualPayments},
    {14, "15.12 2001:15.10", "To a trade union or friendly society for death benefits", kDeathBenefitPayments},
    {16, "- 2001:15.11", "To an employer's scheme for widows and orphans", kWidowsAndOrphansRelief},
    {17, "- 2000: 2001:15.12", "Relief on the redemption of bonus shares or securities", kBonusSecuritiesRelief},
};

constexpr BoxRow kGiving[] = {
    heading("Question 15A: giving to charity"),
    {22, "15A.0", "Gifts were made", kHasGivenToCharity},
    {11, "15A.1", "Gift Aid payments made in the year", kGiftAid},
    {12, "15A.2", "    of which one-off payments", kOneOffGiftAid},
    {26, "- 2004:15A.3", "    of which treated as made in the year before", kGiftAidCarriedBack},
    {23, "15A.3 2004:15A.4", "Gift Aid paid after the year and treated as made in it", kGiftAidBroughtBack},
    {27, "- 2004:15A.5", "Gift Aid that counts for this year", kGiftAidForYear},
    {24, "15A.4 2004:15A.6", "Shares and securities given", kSharesGiven},
    {25, "15A.5 2004:15A.7", "Land and buildings given", kLandGiven},
};

}  // namespace

constexpr Rows kContributionsRows = kContributions, kReliefsRows = kReliefs, kGivingRows = kGiving;

void fill_reliefs(Form& form, const Record& figures) {
  Boxes& contributions = form[ReturnPage::PensionContributionsQuestion14];
  fill_question(contributions, figures, kHasPensionContributions);
  // The form of 2007 has no box for what is carried back, so its amounts are without that.
  contributions.money(kReliefAtSource, figures.sum({kPersonalPensionsRelief, kVoluntaryContributions}));
  contributions.money(kOverseasScheme, tax_data().Unrecorded.NonUkSchemePayments);

  fill_question(form[ReturnPage::ReliefsQuestion15], figures, kClaimsReliefs);
}

}  // namespace quay::forms::main_return
