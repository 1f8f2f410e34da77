#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/income/life_policy_gains.h"
#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "rules/tax_years.h"
#include "store/allowances.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/surplus_given.h"
#include "worksheets/amounts.h"
#include "worksheets/steps.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

constexpr int kAgeOfNoCredit = 16;
constexpr double kCommunityInvestmentRate = 5;

mm_buffer childrens_tax_credit(const Worksheet& sheet) {
  if (sheet.tax_year < 2002) return {};
  const CurrentClientContext& client = current_client();
  PersonalTax::Data::CTCAllowanceDA access(client.int_ref(), sheet.tax_year);
  if (!access.Read()) return {};
  const auto& claim = access.get_Data();
  const DayNumber born = claim.get_ChildDateOfBirth();
  if (WholeYearsBetween(born, client.year_start) >= kAgeOfNoCredit) {
    warn_about_return(
        "Children's Tax Credit may only be claimed where the child is under 16 at the start of the tax year");
    return {};
  }
  if (claim.claims_nothing()) return {};

  mm_buffer credit = claim.get_ClaimAmt();
  if (!is_positive(credit)) {
    credit = sheet.allowance(kChildrensTaxCredit);
    if (sheet.tax_year >= 2003 && born >= client.year_start) {
      credit += sheet.allowance(kChildrensTaxCreditBirthAddition);
    }
  }
  switch (has_allowances() ? claim.get_Share() : -1) {
    case 0:
      break;
    case 1:
      credit = tax_at(credit, 50);  // half of it
      break;
    case 3:
      credit = claim.get_ChildAmtWithClient();
      break;
    default:
      credit = {};
  }
  const TaxByBandResult& by_band = sheet.by_band;
  mm_buffer taper = by_band.at_higher_rate + by_band.savings_in_higher_band + by_band.dividends_in_higher_band;
  taper.amount = ttround(taper.amount * 2 / 3, 0, kTruncate);
  return excess(credit, taper) + claim.get_UnusedAmtToClient();
}

mm_buffer couples_allowance_kept(const AllowancesResult& allowances) {
  return allowances.married_couples_allowance + allowances.married_couples_allowance_transfer;
}

// A client who can claim both gets the larger.
mm_buffer allowances_at_ten_percent(Worksheet& sheet) {
  AllowancesResult& allowances = sheet.allowances;
  const mm_buffer couples = couples_allowance_kept(allowances);
  const mm_buffer others = allowances.widows_bereavement_allowance + allowances.maintenance_payments;
  const mm_buffer credit = allowances.childrens_tax_credit = childrens_tax_credit(sheet);
  if (is_above(credit, couples) && is_positive(couples)) {
    warn("MCA has been ignored as it is not possible to claim both MCA and CTC.");
    return others + credit;
  }
  if (couples_allowance_replaces_credit(allowances)) {
    warn("CTC has been ignored as it is not possible to claim both MCA and CTC.");
    return others + couples;
  }
  return others + couples + credit;
}

mm_buffer investment_relief(const Worksheet& sheet) {
  const AllowancesResult& reliefs = sheet.allowances;
  mm_buffer relief = percent_of(reliefs.venture_capital_trusts, sheet.percent(kVentureCapitalTrustRelief)) +
                     percent_of(reliefs.enterprise_shares, sheet.percent(kEnterpriseInvestmentRelief)) +
                     percent_of(reliefs.seed_enterprise_shares, sheet.percent(kSeedEnterpriseInvestmentRelief));
  RoundUpForYear(relief);
  return relief;
}

}  // namespace

bool couples_allowance_replaces_credit(const AllowancesResult& allowances) {
  const mm_buffer couples = couples_allowance_kept(allowances), credit = allowances.childrens_tax_credit;
  return is_positive(couples) && is_positive(credit) && !is_above(credit, couples);
}

mm_buffer vocational_training_relieved(const FurtherFiguresResult& further) {
  const CurrentClientContext& client = current_client();
  const DayNumber born = client.client.date_of_birth;
  const bool is_65 = born != kNoDate && WholeYearsBetween(born, client.year_start) >= 65;
  return is_65 || client.tax_year < kFirstYearOfTaxCalculationGuide ? mm_buffer() : further.vocational_training;
}

mm_buffer foreign_tax_credit(const Worksheet& sheet) {
  return entered_foreign_tax_credit().value_or(sheet.allowances.foreign_tax_credit);
}

void check_surplus_given(const Worksheet& sheet, const mm_buffer& income_tax, const mm_buffer& reductions) {
  const AllowancesResult& allowances = sheet.allowances;
  const mm_buffer couples = allowances.married_couples_allowance,
                  left = couples + allowances.married_couples_allowance_transfer;
  const double rate = sheet.rates.GetMiscellaneous().married_couples_relief_percent;
  const mm_buffer tax = excess(income_tax, reductions - tax_at(left, rate));
  warn_of_surplus_given(-allowances.married_couples_transfer_claimed.amount,
                        to_pounds(excess(couples, tax.amount * 100 / rate), kRoundUp).amount);
}

void reduce_tax(Worksheet& sheet) {
  const AllowancesResult& reliefs = sheet.allowances;
  // Relief for investments leaves the tax that charities get back on the client's gifts: FA 1990 s25(7).
  const mm_buffer open_to_investments = excess(sheet.by_band.income_tax, sheet.tax(sheet.gifts_before_tax, kBasicRate));
  const mm_buffer investments = smaller(investment_relief(sheet), open_to_investments);
  const mm_buffer community_investments =
      smaller(tax_at(reliefs.community_investment, kCommunityInvestmentRate), open_to_investments - investments);
  sheet.notional_policy_tax =
      tax_at(sheet.income.taxable_taxed_policy_gains, policy_notional_tax_percent(sheet.tax_year));
  mm_buffer reductions;
  for (const mm_buffer& reduction : {sheet.further.top_slicing_relief, investments,
                                     sheet.tax(vocational_training_relieved(sheet.further), kBasicRate),
                                     sheet.tax(allowances_at_ten_percent(sheet), kStartingRate),
                                     sheet.notional_policy_tax, sheet.tax_paid.notional_tax}) {
    foreign_tax_relief().SubtractPassTax(reduction);
    reductions += reduction;
  }
  reductions += foreign_tax_credit(sheet) + reliefs.widows_pension_relief + reliefs.bonus_securities_relief +
                reliefs.share_schemes_tax + community_investments;
  foreign_tax_relief().AddPassTax(sheet.by_band.income_tax - credits_within_foreign_sources(sheet));
  sheet.tax_after_reductions = excess(sheet.by_band.income_tax, reductions);
  if (sheet.tax_year < kFirstYearOfNewReturn) {
    check_surplus_given(sheet, sheet.by_band.income_tax, reductions - foreign_tax_credit(sheet));
  }
}

}  // namespace quay
