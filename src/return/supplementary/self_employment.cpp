// SA103F and SA103S. The run has chosen between them: trading/sole_trade_step.cpp.

#include "records/fields/self_employment.h"

#include <algorithm>
#include <map>
#include <utility>

#include "platform/text/text.h"
#include "return/return_text.h"
#include "return/supplementary/amount_rows.h"
#include "return/supplementary/business_assets.h"
#include "return/supplementary/business_dates.h"
#include "return/supplementary/national_insurance.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "rules/tax_years.h"
#include "store/additional_information.h"
#include "store/business_details.h"
#include "store/page_notes.h"
#include "trading/sole_trade_year.h"

namespace quay {
namespace {

using namespace trade_accounts;
using namespace PersonalTax::Data;

constexpr std::size_t kNameLength = 28, kDescriptionLength = 42, kAddressLength = 28;

struct Expense {
  MoneyField total, disallowable;
  const char *full_box, *disallowable_box, *short_box;
};
// Expenses that share a box are added up.
// clang-format off
constexpr Expense kExpenseBoxes[] = {
    {kCostOfGoods, kDisallowableCostOfGoods, "CostOfGoods", "DisallowableCostOfGoods", "CostOfGoods"},
    {kOtherDirectCosts, kDisallowableOtherDirectCosts, "CostOfGoods", "DisallowableCostOfGoods", "CostOfGoods"},
    {kSubcontractors, kDisallowableSubcontractors, "SubcontractorCosts", "DisallowableSubcontractorCosts",
     "WagesSalariesAndStaffCosts"},
    {kWages, kDisallowableWages, "WagesSalariesAndStaffCosts", "DisallowableStaffCosts", "WagesSalariesAndStaffCosts"},
    {kMotor, kDisallowableMotor, "CarVanAndTravelExpenses", "DisallowableCarAndTravelExpenses",
     "CarVanAndTravelExpenses"},
    {kTravel, kDisallowableTravel, "CarVanAndTravelExpenses", "DisallowableCarAndTravelExpenses",
     "CarVanAndTravelExpenses"},
    {kPremises, kDisallowablePremises, "RentAndOtherPropertyCosts", "DisallowableRentAndOtherPropertyCosts",
     "RentAndOtherPropertyCosts"},
    {kRepairs, kDisallowableRepairs, "RepairsAndMaintenanceCosts", "DisallowableRepairsAndMaintenanceCosts",
     "RepairsAndMaintenanceCosts"},
    {kOffice, kDisallowableOffice, "PhoneAndOtherOfficeCosts", "DisallowablePhoneAndOtherOfficeCosts",
     "PhoneAndOtherOfficeCosts"},
    {kAdvertising, kDisallowableAdvertising, "AdvertisingAndEntertainmentCosts",
     "DisallowableAdvertisingAndEntertainmentCosts", "OtherAllowableBusinessExpenses"},
    {kEntertainment, kDisallowableEntertainment, "AdvertisingAndEntertainmentCosts",
     "DisallowableAdvertisingAndEntertainmentCosts", "OtherAllowableBusinessExpenses"},
    {kInterest, kDisallowableInterest, "BankAndLoanInterest", "DisallowableBankAndLoanInterest",
     "InterestAndFinanceCharges"},
    {kFinanceCharges, kDisallowableFinanceCharges, "OtherFinanceCharges", "DisallowableOtherFinanceCharges",
     "InterestAndFinanceCharges"},
    {kBadDebts, kDisallowableBadDebts, "DebtsWrittenOff", "DisallowableDebtsWrittenOff",
     "OtherAllowableBusinessExpenses"},
    {kProfessionalFees, kDisallowableProfessionalFees, "AccountancyAndLegalFees", "DisallowableAccountancyAndLegalFees",
     "AccountancyAndLegalFees"},
    {kDepreciation, kDisallowableDepreciation, "DepreciationAndLossProfitOnSale",
     "DisallowableDepreciationAndLossProfitOnSale", "OtherAllowableBusinessExpenses"},
    {kOtherExpenses, kDisallowableOtherExpenses, "OtherBusinessExpenses", "DisallowableOtherBusinessExpenses",
     "OtherAllowableBusinessExpenses"},
};
// clang-format on

// The pages can't show a result without the accounts that led to it: a profit stands as turnover, a loss as expenses.
TradeAccounts as_shown(TradeAccounts accounts, const Trade& trade) {
  if (!accounts.has_only_result) return accounts;
  warn_about_pages("The accounts of " + trade.name() + " to " + long_date(accounts.period.end) +
                   " were entered by their result alone, so the self-employment pages show a profit as turnover and a "
                   "loss as expenses. HMRC asks for the true figures.");
  accounts.turnover = std::exchange(accounts.additions, 0);
  accounts.total_expenses = std::exchange(accounts.deductions, 0);
  return accounts;
}

// All accounts that the year's profit comes from, as in the second year of a trade whose first accounts end in it.
bool stood_on_last_return(const SoleTradeYear& year) {
  const auto before = ComputeTradeBasisPeriods(year.trade, year.tax_year() - 1);
  if (!before || before->lacks_accounts) return false;
  const auto had_it = [&](const TradeAccounts& accounts) {
    return std::ranges::any_of(before->periods_on_return(), [&](const TradeAccounts& earlier) {
      return earlier.period.number == accounts.period.number;
    });
  };
  return std::ranges::all_of(year.periods, had_it);
}

// Of one set of accounts.
class TradePage {
 public:
  TradePage(PersonalTaxReturn& filler, const SoleTradeYear& year, const TradeAccounts& accounts, const char* code)
      : filler_(filler), year_(year), accounts_(as_shown(accounts, year.trade)), page_(code) {
    page_.open();
  }

  void write_full_accounts() const {
    const EntryGroup details = page_.below("BusinessDetails");
    write_details(details);
    details.text("BusinessName", name(kNameLength));
    details.text("BusinessAddressFirstLine", filler_.cleanupName(place_.get_Address(), kAddressLength));
    details.text("DateAccountingPeriodStarts", iso_date(accounts_.period.start));
    details.text("DateAccountingPeriodEnds", iso_date(accounts_.period.end));
    page_.below("OtherInformation").flag("InformationProvidedLastYear", stood_on_last_return(year_));
    write_income();

    const EntryGroup total = page_.below("BusinessExpenses/TotalExpenses");
    const EntryGroup disallowed = page_.below("BusinessExpenses/DisallowableExpenses");
    write_expenses(total, &Expense::full_box, [&](const Expense& expense) { return spent(expense.total); });
    write_expenses(disallowed, &Expense::disallowable_box,
                   [&](const Expense& expense) { return spent(expense.disallowable); });
    total.amount("TotalExpenses", expenses());
    disallowed.amount("TotalDisallowableExpenses", accounts_.disallowable);
    page_.amount("NetProfitLoss", accounts_.net_profit());
    write_capital_allowances(page_.below("CapitalAllowances"), year_, accounts_, true);
    write_amounts(profit_, tax_year_,
                  {{"OwnGoodsAndServices", accounts_.additions},
                   {"AdditionsToNetProfitDeductionsFromNetLoss",
                    accounts_.disallowable + accounts_.balancing_charges + accounts_.additions},
                   {"NonTaxableBusinessIncome", accounts_.deductions},
                   {"DeductionsFromNetProfitAdditionsToNetLoss", accounts_.capital_allowances + accounts_.deductions},
                   {"SEISSgrant", entered(kSupportSchemeGrant), 2021, 2022},
                   {"NetBusinessProfitLossForTax", result_for_tax()}});
    write_balance_sheet(page_.below("BalanceSheet"), year_, accounts_);
  }

  // HMRC taxes what each page comes to, so accounts whose result counts on another page are adjusted to nothing.
  void write_as_counted_elsewhere() const { write_adjustment(-accounts_.result()); }

  void write_full_year() const {
    if (tax_year_ < kFirstYearOfTaxYearBasis) write_basis_period();
    write_adjustment(year_.figures.adjustment);
    const TradeYear& result = year_.result;
    write_amounts(profit_, tax_year_,
                  {{"ChangeOfAccountingPracticeAdjustment", year_.change_of_basis.of_year()},
                   {"AveragingAdjustment", year_.claims.averaging_adjustment},
                   {"DisguisedRemuneration", year_.claims.disguised_remuneration, 2019, 2021},
                   {"AdjustedProfitForTheYear", adjusted_profit()},
                   {"SpreadTransitionProfitTreatedAsArising", result.transition_profit, kTransitionYear},
                   {"LossBroughtForwardUsedAgainstSpreadTransitionProfit", result.loss_against_transition_profit,
                    kTransitionYear},
                   {"LossBroughtForward", result.loss_against_profit},
                   {"AnyOtherBusinessIncome", year_.claims.other_business_income},
                   {"TotalTaxableBusinessProfitsFIGclaim", year_.profit_under_foreign_income_claim,
                    kFirstYearOfReliefForNewResidents}});
    page_.below("OtherInformation").flag("SpecialArrangementsApply", !is_zero(year_.claims.averaging_adjustment));
    const bool is_averaged_away = is_negative(year_.claims.averaging_adjustment) && is_zero(adjusted_profit());
    if (is_averaged_away) profit_.nil("AdjustedProfitForTheYear");
    profit_.amount_or_nil("TotalTaxableBusinessProfits", taxable_profit());
    const EntryGroup losses = page_.below("Losses"), tax = page_.below("TaxTakenOff");
    write_amounts(losses, tax_year_,
                  {{"AdjustedLossForTheYear", result.loss},
                   {"AdjustedLossForTheYearFIGclaim", result.loss_uses.under_foreign_income_claim,
                    kFirstYearOfReliefForNewResidents}});
    write_use_of_losses(losses);
    tax.amount("SubContractorsTaxDeduction", to_pounds(year_.deducted_by_contractors, kRoundUp));
    tax.amount("OtherTaxTakenOffTradingIncome", to_pounds(year_.other_tax_deducted, kRoundUp));
    offer_national_insurance_boxes(filler_, page_.below("NICs"), Class4NicPage::kSelfEmployment);
    page_.text("OtherInformationSpace", filler_.cleanupString(notes_with_name()));
  }

  void write_short() const {
    const EntryGroup details = page_.below("BusinessDetails"), allowable = page_.below("AllowableBusinessExpenses");
    write_details(details);
    details.flag("FosterEtcCarerIndicator", business_.get_FosterCarer());
    details.text("DateBusinessBooksAreMadeUpTo", iso_date(accounts_.period.end));
    write_income();
    write_expenses(allowable, &Expense::short_box,
                   [&](const Expense& expense) { return spent(expense.total) - spent(expense.disallowable); });
    allowable.amount("TotalAllowableExpenses", expenses() - accounts_.disallowable);
    page_.amount("NetProfitOrLoss", accounts_.net_profit() + accounts_.disallowable);
    write_capital_allowances(page_.below("CapitalAllowances"), year_, accounts_, false);
    write_amounts(page_.below("TaxableProfits"), tax_year_,
                  {{"OwnGoodsAndServices", accounts_.additions},
                   {"SEISSgrant", entered(kSupportSchemeGrant), 2021, 2022},
                   {"NetBusinessProfitForTax", adjusted_profit()},
                   {"LossBroughtForward", year_.result.loss_against_profit},
                   {"AnyOtherBusinessIncome", year_.claims.other_business_income}});
    const EntryGroup outcome = page_.below("ProfitsLossesNICsAndCIS");
    outcome.amount_or_nil("TotalTaxableBusinessProfits", taxable_profit());
    outcome.amount("NetBusinessLossForTax", year_.result.loss);
    write_use_of_losses(outcome);
    offer_national_insurance_boxes(filler_, outcome, Class4NicPage::kSelfEmployment, false);
    filler_.AddInfo(year_.trade.name(), notes());  // the short pages have no space for them
  }

 private:
  double entered(MoneyField field) const { return to_pounds(entered_.money(field), kRoundNearest).amount; }
  // The trading allowance takes the place of expenses that were entered beside it.
  double spent(MoneyField field) const { return accounts_.trading_allowance ? 0 : entered(field); }
  double expenses() const { return accounts_.direct_costs + accounts_.total_expenses; }
  double result_for_tax() const { return accounts_.adjusted_result - accounts_.net_allowances(); }

  std::string name(std::size_t most_characters) const {
    return filler_.cleanupName(year_.trade.name(), most_characters);
  }

  std::string notes() const {
    TradesAdditionalInfoDA said(filler_.m_clientRef, tax_year_, year_.trade.number());
    said.Read();
    std::vector<std::string> lines = said.get_Data().get_LinesList();
    if (!given_up_.empty()) lines.push_back("Formerly " + given_up_ + ".");
    return one_text(lines);
  }
  // The page may have only the beginning of the name.
  std::string notes_with_name() const {
    const std::string whole = name(std::string::npos), said = notes();
    if (whole == name(kNameLength)) return said;
    return "The business is " + whole + (said.empty() ? "." : ".\n" + said);
  }

  // Without the transition profit, which has boxes of its own.
  double taxable_profit() const {
    const TradeYear& result = year_.result;
    return result.trading_profit - (result.transition_profit - result.loss_against_transition_profit);
  }
  // Of the standard part: a loss of the transition part comes off it in later boxes.
  double adjusted_profit() const {
    const double transition_loss =
        year_.figures.transition ? std::max(-year_.figures.transition->after_overlap, 0.0) : 0;
    return taxable_profit() + transition_loss + year_.result.loss_against_profit - year_.claims.other_business_income -
           year_.claims.disguised_remuneration;
  }

  void write_details(const EntryGroup& details) const {
    const std::string& described = business_.get_Description();
    details.text("BusinessDescription",
                 filler_.cleanupName(described.empty() ? year_.trade.name() : described, kDescriptionLength));
    details.text("BusinessAddressPostcode", filler_.cleanupString(place_.get_Postcode()));
    details.flag("ChangeOfBusinessDetails",
                 !given_up_.empty() || details_.yes(business_details::kNameOrAddressChanged));
    write_event_of_year(filler_, details, "DidYourBusinessStart", "DateBusinessStarted", year_.dates.joined);
    write_event_of_year(filler_, details, "DidYourBusinessCease", "DateBusinessCeased", year_.dates.left);

    tax_year_ < kFirstYearOfTaxYearBasis ? details.flag("CashBasis", is_on_cash_basis(year_))
                                         : details.flag("ElectionToOptOutOfCashBasis", !is_on_cash_basis(year_));
  }

  void write_income() const {
    const EntryGroup income = page_.below("BusinessIncome");
    income.amount_or_nil("Turnover", accounts_.turnover);
    income.amount("OtherBusinessIncome", accounts_.other_income);
    income.amount("TradingIncomeAllowance",
                  smaller(accounts_.trading_allowance.value_or(0), not_below_zero(result_for_tax())));
  }

  template <typename AmountOf>
  static void write_expenses(const EntryGroup& group, const char* Expense::*box, AmountOf amount_of) {
    std::map<std::string, double> boxes;
    for (const Expense& expense : kExpenseBoxes) group.amount(expense.*box, boxes[expense.*box] += amount_of(expense));
  }

  void write_adjustment(double amount) const {
    profit_.amount(tax_year_ < kFirstYearOfTaxYearBasis ? "BasisPeriodAdjustment" : "TaxYearAdjustment", amount);
  }

  void write_basis_period() const {
    profit_.text("DateBasisPeriodBegan", iso_date(year_.basis.dates.start));
    profit_.text("DateBasisPeriodEnded", iso_date(year_.basis.dates.end));
    const BasisProfit& figures = year_.figures;
    if (figures.transition) profit_.amount_or_nil("ProfitOrLossOfTheTransitionPart", figures.transition->result);
    profit_.amount(figures.transition ? "OverlapReliefOfTheTransitionPart" : "OverlapReliefNotPreviouslyDeducted",
                   figures.overlap_used.profit);
    if (tax_year_ < kTransitionYear)
      profit_.amount("OverlapProfitCarriedForward", figures.overlap_carried_forward.profit);
  }

  void write_use_of_losses(const EntryGroup& group) const {
    const LossUses& uses = year_.result.loss_uses;
    write_amounts(group, tax_year_,
                  {{"LossOfYearSetAgainstOtherIncome", uses.against_income},
                   {"LossToCarryBack", uses.carried_back + uses.otherwise},  // the box takes in losses against gains
                   {"TotalLossToCarryForward", year_.result.losses_carried_forward}});
    filler_.m_selfEmploymentLossFlags[year_.trade.number()] = {is_positive(year_.figures.overlap_used.profit),
                                                               is_positive(uses.against_income)};
  }

  PersonalTaxReturn& filler_;
  const SoleTradeYear& year_;
  const TradeAccounts accounts_;
  const EntryGroup page_, profit_ = page_.below("TaxableProfitOrLoss");
  const int tax_year_ = year_.tax_year();
  const Record entered_ = year_.trade.read(layout(), kRecord, accounts_.period.number);
  const Record details_ =
      year_.trade.read(business_details::layout(), business_details::kRecord, accounts_.period.number);
  const TradeDescriptionData business_ = description_of_trade(year_.trade.client(), year_.trade.number());
  const BusinessDetailsData place_ = details_of_business(year_.trade.involvement());
  const std::string given_up_ = details_.letter(business_details::kNameOrAddressChanged) == 'N'
                                    ? std::string()
                                    : business_details_given_up(year_.trade.involvement(), tax_year_);
};

std::vector<SoleTradeYear> trades_on(bool full_pages, PersonalTaxReturn& filler) {
  std::vector<SoleTradeYear> years = sole_trade_years(filler.m_clientRef, filler.m_taxYear);
  if (filler.m_internetReturn && claims_allowance_beside_expenses(years)) {
    filler.refuse("The trading allowance can't be claimed beside the expenses of another trade.");
  }
  CalcClass4Nic& class_4 = GetC4nicObject();
  std::erase_if(years, [&](const SoleTradeYear& year) {
    return year.lacks_accounts || !class_4.has_pages(class_4.involvement(year.trade.number()), full_pages);
  });
  if (years.empty()) filler.refuse("The trades that the computation taxed could not be read again.");
  return years;
}

// HMRC takes no more than one allowance on the pages of all trades.
double allowance_left_for_earlier_accounts(const PersonalTaxReturn& filler) {
  double left = kMostTradingAllowance;
  for (const SoleTradeYear& year : sole_trade_years(filler.m_clientRef, filler.m_taxYear)) {
    if (!year.lacks_accounts) left -= year.periods[year.figures.deciding].allowance_used();
  }
  return std::max(left, 0.0);
}

}  // namespace

void FillSA103F(PersonalTaxReturn& filler) {
  double allowance_left = allowance_left_for_earlier_accounts(filler);
  for (const SoleTradeYear& year : trades_on(true, filler)) {
    for (std::size_t period = 0; period <= year.figures.deciding; ++period) {
      TradeAccounts accounts = year.periods[period];
      if (period < year.figures.deciding && accounts.trading_allowance) {
        accounts.trading_allowance = std::min(*accounts.trading_allowance, allowance_left);
        allowance_left -= accounts.allowance_used();
      }
      const TradePage page(filler, year, accounts, "SA103F");
      page.write_full_accounts();
      const bool has_the_year = period == year.figures.deciding && !year.periods_excluded;
      has_the_year ? page.write_full_year() : page.write_as_counted_elsewhere();
    }
    if (year.periods_excluded) {
      filler.m_contractorDeductionsByInvolvement[year.trade.number()] += year.deducted_by_contractors.amount;
    }
  }
}

void FillSA103S(PersonalTaxReturn& filler) {
  for (const SoleTradeYear& year : trades_on(false, filler)) {
    TradePage(filler, year, year.periods[year.figures.deciding], "SA103S").write_short();
  }
}

}  // namespace quay
