#include "trading/partnership_year.h"

#include <algorithm>

#include "platform/text/text.h"
#include "prepare/brought_forward.h"
#include "records/fields/partnership.h"
#include "records/fields/self_employment.h"
#include "rules/tax_years.h"
#include "trading/partners_trade_boxes.h"
#include "trading/taxed_income.h"

namespace quay {
namespace {

using namespace partnership_page;
namespace claims = partner_income_year;
namespace taxed = partner_taxed_income;

constexpr int kFirstYearOfReliefAgainstTrade = 2009;  // of the overlap of untaxed income

struct UntaxedBoxes {
  MoneyField entered_share, entered_adjustment, share, adjustment;
};
constexpr UntaxedBoxes kUntaxedBoxes[] = {  // by UntaxedKind
    {partner_untaxed_income::kUkSavings, claims::kUkSavingsAdjustment, kUkSavingsShare, kUkSavingsAdjustment},
    {partner_untaxed_income::kForeignSavings, claims::kForeignSavingsAdjustment, kForeignSavingsShare,
     kForeignSavingsAdjustment},
    {partner_untaxed_income::kOtherUk, claims::kOtherUkAdjustment, kOtherUkShare, kOtherUkAdjustment},
    {partner_untaxed_income::kOtherForeign, claims::kOtherForeignAdjustment, kOtherForeignShare,
     kOtherForeignAdjustment},
    {partner_untaxed_income::kOffshoreFunds, claims::kOffshoreFundsAdjustment, kOffshoreFundsShare,
     kOffshoreFundsAdjustment},
    {partner_untaxed_income::kProperty, claims::kPropertyAdjustment, kPropertyProfitOrLoss, kPropertyBasisAdjustment}};

// What goes onto the page as it was entered.
struct EnteredBox {
  MoneyField entered, box;
  bool keeps_pence = false;
};
constexpr bool kWithPence = true;
constexpr EnteredBox kClaimBoxes[] = {
    {claims::kForeignTaxOffSavings, kForeignTaxOffSavings, kWithPence},
    {claims::kForeignTaxOffOtherForeign, kForeignTaxOffOtherForeign, kWithPence},
    {claims::kForeignTaxOffOffshoreFunds, kForeignTaxOffOffshoreFunds, kWithPence},
    {claims::kOtherUkLossBroughtForward, kOtherUkLossBroughtForward},
    {claims::kOtherForeignLossBroughtForward, kOtherForeignLossBroughtForward},
    {claims::kPropertyLossBroughtForward, kPropertyLossBroughtForward},
    {claims::kPropertyLossAgainstIncome, kPropertyLossAgainstIncome},
    {claims::kForeignFinanceCosts, kForeignFinanceCosts},
    {claims::kForeignFinanceCostsBroughtForward, kForeignFinanceCostsBroughtForward},
    {claims::kPropertyFinanceCosts, kPropertyFinanceCosts},
    {claims::kPropertyFinanceCostsBroughtForward, kPropertyFinanceCostsBroughtForward},
    {claims::kHolidayLettingsLoss, kHolidayLettingsLoss},
    {claims::kHolidayLettingsLossAgainstIncome, kHolidayLettingsLossAgainstIncome},
    {claims::kHolidayLettingsLossCarriedBack, kHolidayLettingsLossCarriedBack},
    {claims::kHolidayLettingsProfit, kHolidayLettingsProfit},
    {claims::kHolidayLettingsAdjustment, kHolidayLettingsAdjustment},
    {claims::kPropertyLossAgainstHolidayLettings, kPropertyLossAgainstHolidayLettings},
    {claims::kSavingsUnderForeignIncomeClaim, kSavingsUnderForeignIncomeClaim},
    {claims::kOtherForeignUnderForeignIncomeClaim, kOtherForeignUnderForeignIncomeClaim},
    {claims::kOffshoreFundsUnderForeignIncomeClaim, kOffshoreFundsUnderForeignIncomeClaim}};
constexpr EnteredBox kTaxedBoxes[] = {
    {taxed::kDividends, kDividends, kWithPence},
    {taxed::kForeignTaxOffDividends, kForeignTaxOffDividends, kWithPence},
    {taxed::kDividendsUnderForeignIncomeClaim, kDividendsUnderForeignIncomeClaim, kWithPence},
    {taxed::kSavings, kTaxedSavingsShare},
    {taxed::kForeignTaxOffSavings, kForeignTaxOffTaxedSavings, kWithPence},
    {taxed::kOther, kOtherTaxedIncome, kWithPence},
    {taxed::kForeignTaxOffOther, kForeignTaxOffOtherTaxedIncome, kWithPence},
    {taxed::kOtherUnderForeignIncomeClaim, kOtherTaxedUnderForeignIncomeClaim, kWithPence}};
constexpr EnteredBox kBoxesOf1997[] = {{partner_tax_of_1997::kBox74, kTaxOf1997Box74, kWithPence},
                                       {partner_tax_of_1997::kBox75, kTaxOf1997Box75, kWithPence}};

constexpr MoneyField kOnlyOnFullPages[] = {kUkSavingsShare,
                                           kUkSavings,
                                           kForeignSavingsShare,
                                           kForeignSavings,
                                           kOtherUkShare,
                                           kOtherForeignShare,
                                           kOffshoreFundsShare,
                                           kPropertyProfitOrLoss,
                                           kPropertyBasisAdjustment,
                                           kUntaxedIncome,
                                           kHolidayLettingsLoss,
                                           kHolidayLettingsProfit,
                                           kHolidayLettingsAdjustment,
                                           kPropertyLossAgainstIncome,
                                           kPropertyLossAgainstHolidayLettings,
                                           kPropertyFinanceCostsBroughtForward,
                                           kForeignFinanceCostsBroughtForward,
                                           kDividends,
                                           kForeignTaxOffDividends,
                                           kDividendTaxCredits,
                                           kNotionalTax,
                                           kForeignTaxOffTaxedSavings,
                                           kOtherTaxedIncome,
                                           kForeignTaxOffOtherTaxedIncome,
                                           kProfitUnderForeignIncomeClaim,
                                           kLossUnderForeignIncomeClaim,
                                           kSavingsUnderForeignIncomeClaim,
                                           kOffshoreFundsUnderForeignIncomeClaim,
                                           kOtherForeignUnderForeignIncomeClaim,
                                           kDividendsUnderForeignIncomeClaim,
                                           kOtherTaxedUnderForeignIncomeClaim,
                                           kTransitionProfit};

mm_buffer pounds(const Record& record, MoneyField field) {
  return to_pounds(record.money(field), kRoundNearest);
}

Record year_record(const PartnershipYear& year, const Layout& layout, BusinessRecordType type) {
  return year.share.trade.read(layout, type, year.share.tax_year());
}

void copy_boxes(Record& page, const Record& entered, std::span<const EnteredBox> boxes) {
  for (const EnteredBox& each : boxes) {
    page.set_money(each.box, each.keeps_pence ? entered.money(each.entered) : pounds(entered, each.entered));
  }
}

// Untaxed income

UntaxedShares shares_in(const Record& entered) {
  UntaxedShares shares;
  std::ranges::transform(kUntaxedBoxes, shares.begin(),
                         [&](const UntaxedBoxes& boxes) { return pounds(entered, boxes.entered_share).amount; });
  return shares;
}

std::vector<UntaxedAccounts> untaxed_accounts(const SoleTradeYear& share) {
  std::vector<UntaxedAccounts> periods;
  for (const TradeAccounts& accounts : share.periods) {
    periods.push_back(
        {accounts.period, shares_in(share.trade.read(partner_untaxed_income::layout(), partner_untaxed_income::kRecord,
                                                     accounts.period.number))});
  }
  return periods;
}

// The page starts from the accounts that end in the tax year. None when no accounts do.
std::optional<UntaxedShares> shares_ending_in(int tax_year, const std::vector<UntaxedAccounts>& periods) {
  std::optional<UntaxedShares> sum;
  for (const UntaxedAccounts& accounts : periods) {
    if (tax_year_of(accounts.period.end) != tax_year) continue;
    if (!sum) sum = UntaxedShares{};
    std::ranges::transform(*sum, accounts.shares, sum->begin(), std::plus());
  }
  return sum;
}

// Answers the overlap relief that is due.
double set_untaxed_shares(PartnershipYear& year, const Record& entered) {
  const SoleTradeYear& share = year.share;
  const Overlap brought_forward = untaxed_overlap_brought_forward(share.trade, share.tax_year());
  UntaxedIncome income{shares_in(entered), {}, brought_forward};
  UntaxedShares shown = income.of_basis_period;
  if (share.basis.rule == BasisRule::kCurrentYear) {
    const std::vector<UntaxedAccounts> periods = untaxed_accounts(share);
    income = untaxed_income_of(share.dates, share.basis, periods, brought_forward);
    shown = shares_ending_in(share.tax_year(), periods).value_or(income.of_basis_period);
  }
  for (std::size_t kind = 0; kind < shown.size(); ++kind) {
    const UntaxedBoxes& boxes = kUntaxedBoxes[kind];
    const mm_buffer adjustment = entered.money(boxes.entered_adjustment);
    year.page.set_money(boxes.share, shown[kind]);
    year.page.set_money(boxes.adjustment, is_entered(adjustment) ? to_pounds(adjustment, kRoundNearest).amount
                                                                 : income.of_basis_period[kind] - shown[kind]);
  }
  year.page.set_real(kUntaxedOverlapBroughtForward, brought_forward.profit);
  year.page.set_real(kUntaxedOverlapUsed, income.overlap_used.profit);
  year.page.set_real(kUntaxedOverlapCarriedForward, income.overlap_carried_forward.profit);
  year.untaxed_overlap_carried_forward = income.overlap_carried_forward;
  return income.overlap_used.profit;
}

void set_after_losses(Record& page, const mm_buffer& result, MoneyField brought_forward, MoneyField taxable,
                      MoneyField carried_forward) {
  const IncomeAfterLosses income = after_earlier_losses(result.amount, page.amount(brought_forward));
  page.set_money(taxable, income.taxable);
  page.set_money(carried_forward, income.losses_left);
}

// Cuts a claim to what there is, and answers the rest of that.
mm_buffer cut_claim(PartnershipYear& year, MoneyField claim, const mm_buffer& most,
                    const char* what = "relief is claimed for a property loss of") {
  const mm_buffer claimed = year.page.money(claim);
  if (is_above(claimed, most)) {
    warn(year.share, strprintf("%s £%.0f, but only £%.0f can be relieved.", what, claimed.amount, most.amount));
    year.page.set_money(claim, most);
  }
  return excess(most, claimed);
}

// Answers the taxable profit of the firm's UK property and holiday lettings.
mm_buffer work_out_property(PartnershipYear& year) {
  Record& page = year.page;
  set_after_losses(page, page.sum({kPropertyProfitOrLoss, kPropertyBasisAdjustment}), kPropertyLossBroughtForward,
                   kPropertyProfit, kPropertyLossCarriedForward);
  page.set_money(
      kPropertyFinanceCostsAllowed,
      smaller(page.money(kPropertyProfit), page.sum({kPropertyFinanceCosts, kPropertyFinanceCostsBroughtForward})));
  page.set_money(kPropertyLossCarriedForward,
                 cut_claim(year, kPropertyLossAgainstIncome, page.money(kPropertyLossCarriedForward)));

  mm_buffer holiday_loss = cut_claim(year, kHolidayLettingsLossAgainstIncome, page.money(kHolidayLettingsLoss));
  holiday_loss = cut_claim(year, kHolidayLettingsLossCarriedBack, holiday_loss);
  page.set_money(kHolidayLettingsLossAgainstProperty, smaller(holiday_loss, page.money(kPropertyProfit)));

  const mm_buffer holiday_result = page.sum({kHolidayLettingsProfit, kHolidayLettingsAdjustment});
  if (is_negative(holiday_result)) {
    warn(year.share,
         strprintf("the loss of £%.0f on holiday lettings doesn't pass to the next year by itself. Enter it there.",
                   -holiday_result.amount));
  }
  cut_claim(year, kPropertyLossAgainstHolidayLettings,
            smaller(page.money(kHolidayLettingsProfit), page.money(kPropertyLossCarriedForward)));
  return page.money(kPropertyProfit) - page.money(kHolidayLettingsLossAgainstProperty) +
         excess(holiday_result, page.money(kPropertyLossAgainstHolidayLettings));
}

// For income that can't be a loss: the adjustment makes up for what it lacks.
mm_buffer income_without_loss(PartnershipYear& year, UntaxedKind kind, const mm_buffer& foreign_tax, const char* what) {
  const UntaxedBoxes& boxes = kUntaxedBoxes[kind];
  const mm_buffer income = year.page.sum({boxes.share, boxes.adjustment}) - foreign_tax;
  if (!is_negative(income)) return income;
  warn(year.share, strprintf("the share of %s would be £%.0f below nothing, and counts as nothing. Please check its "
                             "adjustment and foreign tax.",
                             what, -income.amount));
  year.page.add(boxes.adjustment, minus(income));
  return {};
}

void work_out_untaxed_income(PartnershipYear& year) {
  Record& page = year.page;
  page.set_money(kUkSavings, income_without_loss(year, kUkSavingsKind, {}, "UK interest"));
  page.set_money(kForeignSavings,
                 income_without_loss(year, kForeignSavingsKind, page.money(kForeignTaxOffSavings), "foreign interest"));
  page.set_money(kOffshoreFunds,
                 income_without_loss(year, kOffshoreKind, page.money(kForeignTaxOffOffshoreFunds), "offshore funds"));
  set_after_losses(page, page.sum({kOtherUkShare, kOtherUkAdjustment}), kOtherUkLossBroughtForward, kOtherUkProfit,
                   kOtherUkLossCarriedForward);
  set_after_losses(page,
                   page.sum({kOtherForeignShare, kOtherForeignAdjustment}) - page.money(kForeignTaxOffOtherForeign),
                   kOtherForeignLossBroughtForward, kOtherForeignProfit, kOtherForeignLossCarriedForward);
  page.set_money(
      kForeignFinanceCostsAllowed,
      smaller(page.money(kOtherForeignProfit), page.sum({kForeignFinanceCosts, kForeignFinanceCostsBroughtForward})));
  page.set_money(kUntaxedIncome,
                 work_out_property(year) + page.sum({kOtherUkProfit, kOtherForeignProfit, kOffshoreFunds}));
}

void take_off(Record& page, double amount, std::initializer_list<MoneyField> boxes) {
  for (const MoneyField box : boxes) page.add(box, -amount);
}

// The return of 2024 has boxes for the relief against savings, and for what is left for the client's other income.
void give_relief_of_2024(PartnershipYear& year) {
  const UntaxedOverlapRelief& relief = year.untaxed_relief;
  year.page.set_real(kOverlapReliefOnUkSavings, relief.uk_savings);
  year.page.set_real(kOverlapReliefOnForeignSavings, relief.foreign_savings);
  year.page.set_money(kOverlapReliefOnUntaxedIncome, relief.excess);
}

void give_untaxed_overlap_relief(PartnershipYear& year, double due) {
  Record& page = year.page;
  const int tax_year = year.share.tax_year();
  const bool meets_trade = tax_year >= kFirstYearOfReliefAgainstTrade && tax_year < kTransitionYear;
  const UntaxedOverlapRelief& relief = year.untaxed_relief =
      share_out_overlap_relief(due, {page.amount(kUntaxedIncome), page.amount(kUkSavings), page.amount(kForeignSavings),
                                     meets_trade ? page.amount(kProfitAfterLosses) : 0});
  take_off(page, relief.other_income, {kUntaxedIncome});
  if (tax_year == kTransitionYear) return give_relief_of_2024(year);
  page.set_money(kOverlapReliefOnUntaxedIncome, relief.other_income);
  take_off(page, relief.uk_savings, {kUkSavingsAdjustment, kUkSavings});
  take_off(page, relief.foreign_savings, {kForeignSavingsAdjustment, kForeignSavings});
  take_off(page, relief.trade, {kAdjustedProfit, kProfitAfterLosses, kTaxableProfit});
  page.add(kLossAgainstIncome, relief.excess);
  if (meets_trade) page.set_real(kOverlapReliefUsed, page.real(kOverlapReliefUsed) + relief.trade + relief.excess);
}

// The return's boxes, from which HMRC works the tax out, know no better.
void check_effects_of_overlap_relief(PartnershipYear& year) {
  const UntaxedOverlapRelief& relief = year.untaxed_relief;
  if (is_positive(relief.trade)) {
    warn(year.share,
         strprintf("£%.0f of the overlap relief of the untaxed income comes off the trade's profit, and so lowers "
                   "the profit for Class 4 too. Please check.",
                   relief.trade));
  }
  const mm_buffer allowed = year.page.sum({kPropertyFinanceCostsAllowed, kForeignFinanceCostsAllowed});
  if (is_positive(relief.other_income) && is_above(allowed, year.page.money(kUntaxedIncome))) {
    warn(year.share,
         "residential finance costs are relieved against rents that overlap relief takes away. Please check.");
  }
}

// Income from abroad

void cut_claims_of_new_resident(PartnershipYear& year) {
  const Record& page = year.page;
  const std::pair<MoneyField, mm_buffer> incomes[] = {
      {kSavingsUnderForeignIncomeClaim, page.money(kForeignSavings)},
      {kOtherForeignUnderForeignIncomeClaim, page.money(kOtherForeignProfit)},
      {kOffshoreFundsUnderForeignIncomeClaim, page.money(kOffshoreFunds)},
      {kDividendsUnderForeignIncomeClaim, page.money(kDividends) - page.money(kForeignTaxOffDividends)},
      {kOtherTaxedUnderForeignIncomeClaim, page.money(kOtherTaxedIncome) - page.money(kForeignTaxOffOtherTaxedIncome)}};
  for (const auto& [claim, income] : incomes) {
    cut_claim(year, claim, not_below_zero(income), "a new resident's relief is claimed for");
  }
}

void check_income_taxed_abroad(PartnershipYear& year) {
  const Record& page = year.page;
  const TaxedAbroad abroad = taxed_abroad(year.share.trade, year.share.tax_year());
  if (is_positive(abroad.unrelieved_tax)) {
    warn(year.share,
         strprintf("foreign tax of £%.2f is neither claimed as a credit nor taken off the income. Please check.",
                   abroad.unrelieved_tax.amount));
  }
  const auto check = [&](const char* kind, const mm_buffer& part, const mm_buffer& share) {
    if (!is_above(to_pounds(part, kTruncate), not_below_zero(share))) return;
    warn(year.share,
         strprintf("a credit is claimed for £%.0f of %s taxed abroad, but the client's share is £%.0f. Only the "
                   "share is taxed. Please check.",
                   part.amount, kind, share.amount));
  };
  check("interest", abroad.with_credit.interest,
        page.sum({kForeignSavingsShare, kForeignSavingsAdjustment, kTaxedSavingsShare}));
  check("dividends", abroad.with_credit.dividends, page.money(kDividends));
}

// Tax, and the kind of pages

void set_tax_deducted(PartnershipYear& year) {
  using namespace partner_tax_deducted;
  const int tax_year = year.share.tax_year();
  const Record entered = year_record(year, partner_tax_deducted::layout(), partner_tax_deducted::kRecord);
  const auto tax = [&](MoneyField field) {
    return tax_year >= kFirstYearOfNewReturn ? to_pounds(entered.money(field), kRoundUp) : entered.money(field);
  };
  Record& page = year.page;
  const bool has_own_box = tax_year > kYearOfTransitionalBasis + 1;
  page.set_money(kIncomeTaxDeducted, tax(kIncomeTax));
  page.set_money(kSubcontractorDeductions, tax(kByContractors) + (has_own_box ? 0 : tax(kOffTradingIncome)));
  if (tax_year < kFirstYearOfDividendAllowance) {
    page.set_money(partnership_page::kDividendTaxCredits, tax(partner_tax_deducted::kDividendTaxCredits));
    page.set_money(partnership_page::kNotionalTax, tax(partner_tax_deducted::kNotionalTax));
  }
  page.set_money(kAllTaxDeducted,
                 page.sum({kIncomeTaxDeducted, kSubcontractorDeductions, partnership_page::kDividendTaxCredits}) +
                     (has_own_box ? tax(kOffTradingIncome) : 0));
  copy_boxes(page, year_record(year, partner_tax_of_1997::layout(), partner_tax_of_1997::kRecord), kBoxesOf1997);
}

bool SetPartnershipFullPages(const PartnershipYear& year) {
  const Record& page = year.page;
  const int tax_year = year.share.tax_year();
  const bool has_transition_boxes = !is_zero(page.real(kOverlapReliefUsed)) || !is_zero(page.money(kBasisAdjustment)) ||
                                    page.integer(kIsTransition) != 0;
  return std::ranges::any_of(kOnlyOnFullPages, [&](MoneyField box) { return !is_zero(page.money(box)); }) ||
         year.share.periods.back().asks_for_full_pages || (tax_year == kTransitionYear && has_transition_boxes) ||
         (tax_year >= kFirstYearOfSavingsAllowance && is_positive(page.money(kIncomeTaxDeducted)));
}

void ComputePartnershipBasisFigures(PartnershipYear& year) {
  Record& page = year.page;
  set_partners_trade_boxes(page, year.share);
  const Record entered = year_record(year, claims::layout(), claims::kRecord);
  copy_boxes(page, entered, kClaimBoxes);
  const double overlap_relief = set_untaxed_shares(year, entered);
  work_out_untaxed_income(year);
  give_untaxed_overlap_relief(year, overlap_relief);
  check_effects_of_overlap_relief(year);

  copy_boxes(page, year_record(year, taxed::layout(), taxed::kRecord), kTaxedBoxes);
  page.set_money(kTaxedSavings, page.money(kTaxedSavingsShare) - page.money(kForeignTaxOffTaxedSavings));
  page.set_money(kNonSavingsIncome, page.sum({kTaxableProfit, kUntaxedIncome, kOtherTaxedIncome}) -
                                        page.money(kForeignTaxOffOtherTaxedIncome));
  cut_claims_of_new_resident(year);
  check_income_taxed_abroad(year);
  set_tax_deducted(year);
  year.needs_full_pages = SetPartnershipFullPages(year);
}

}  // namespace

Overlap untaxed_overlap_brought_forward(const Trade& trade, int tax_year) {
  const Record overlap = trade.read(trade_overlap::layout(), trade.overlap_record(), tax_year);
  return {overlap.integer(trade_overlap::kUntaxedDaysBroughtForward),
          pounds(overlap, trade_overlap::kUntaxedBroughtForward).amount};
}

std::optional<PartnershipYear> partnership_year(const Trade& trade, int tax_year,
                                                const PersonalTax::Adjustments* adjustments) {
  auto share = partners_trade_year(trade, tax_year, adjustments);
  if (!share) return std::nullopt;
  PartnershipYear year{std::move(*share), Record(layout())};
  if (!year.share.lacks_accounts) ComputePartnershipBasisFigures(year);
  return year;
}

std::vector<PartnershipYear> partnership_years(const PMCO_INT_REF& client, int tax_year,
                                               const PersonalTax::Adjustments* adjustments) {
  std::vector<PartnershipYear> years;
  for (const Trade& trade : trades_of(client)) {
    if (auto year = partnership_year(trade, tax_year, adjustments)) years.push_back(std::move(*year));
  }
  return years;
}

}  // namespace quay
