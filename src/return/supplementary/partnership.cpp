// SA104F and SA104S. The run has chosen between them: trading/partnership_year.cpp.

#include "records/fields/partnership.h"

#include <algorithm>

#include "platform/text/text.h"
#include "records/fields/self_employment.h"
#include "return/return_text.h"
#include "return/supplementary/amount_rows.h"
#include "return/supplementary/business_dates.h"
#include "return/supplementary/national_insurance.h"
#include "return/supplementary/partners_income.h"
#include "return/supplementary/supplementary_pages.h"
#include "return/tax_return.h"
#include "rules/tax_reference.h"
#include "rules/tax_years.h"
#include "store/additional_information.h"
#include "store/page_notes.h"
#include "trading/carried_amounts.h"

namespace quay {
namespace {

using namespace partnership_page;
using namespace PersonalTax::Data;

constexpr std::size_t kDescriptionLength = 28;

// What the two kinds of page call the sections that they share.
struct PageKind {
  const char *code, *profits, *losses, *tax, *support_scheme_grant;
  bool is_full;
  int last_year_of_basis_periods;
};
constexpr PageKind kFull{"SA104F", "ShareOfProfits", "ShareOfLosses", "ShareOfPartnershipTaxPayed", "SEISSgrant",
                         true,     kTransitionYear};
constexpr PageKind kShort{"SA104S",
                          "ShareOfPartnershipTradingOrProfessionalProfits",
                          "ShareOfPartnershipTradingOrProfessionalLosses",
                          "ShareOfPartnershipsTaxPaid",
                          "SEISS",
                          false,
                          kTransitionYear - 1};

// Whole words, unless the first is too long, and no comma behind them.
std::string first_words(const std::string& text, std::size_t most_characters) {
  const std::string beginning = first_characters(text, most_characters + 1);
  const std::size_t last = beginning.find_last_not_of(" ,&-/(", beginning.rfind(' '));
  return first_characters(beginning.substr(0, last + 1), most_characters);
}

class PartnershipPage {
 public:
  PartnershipPage(PersonalTaxReturn& filler, const PartnershipYear& year, const PageKind& kind)
      : filler_(filler), year_(year), kind_(kind) {}

  void write() const {
    page_.open();
    write_details();
    write_basis();
    write_profits();
    if (kind_.is_full && tax_year_ >= kTransitionYear) write_transition();
    write_losses();
    write_national_insurance();
    if (kind_.is_full) {
      write_partners_other_income(filler_, year_);
    } else {
      page_.amount("ShareOfTaxedInterestEtc_ShareOfTaxedInterestEtc", figures_.money(kTaxedSavings));
    }
    write_tax();
    write_notes();
    OverlapReliefResultingInLossException();
  }

 private:
  bool is_in_transition() const { return share_.figures.transition.has_value(); }
  double overlap_relief() const { return is_in_transition() ? 0 : figures_.real(kOverlapReliefUsed); }
  std::string description() const {
    return filler_.cleanupName(firm_.get_Description().empty() ? share_.trade.name() : firm_.get_Description(),
                               std::string::npos);
  }

  // HMRC's document has less room than the printed page.
  bool description_is_cut() const {
    return filler_.m_internetReturn && character_count(description()) > kDescriptionLength;
  }

  // Overlap relief of untaxed income that exceeds all income from the firm has no box but that of a loss.
  double loss_from_other_overlap() const {
    return tax_year_ > kFirstYearOfNewReturn && tax_year_ < kTransitionYear ? year_.untaxed_relief.excess : 0;
  }

  double earlier_losses_left_out() const {
    const bool has_no_box = filler_.m_internetReturn && tax_year_ == kFirstYearOfNewReturn;
    return has_no_box ? losses_to_carry_forward() - figures_.amount(kLossCarriedForward) : 0;
  }
  double losses_to_carry_forward() const { return carried_forward(share_).losses; }

  // HMRC asks only for the days on which self-employment itself began or ended.
  bool was_sole_trader_before() const {
    return has_sole_trade([&](const TradeDates& trade) {
      return trade.left == share_.dates.joined || trade.left == share_.dates.joined - 1;
    });
  }
  bool is_sole_trader_after() const {
    return has_sole_trade([&](const TradeDates& trade) {
      return trade.joined == share_.dates.left || trade.joined == share_.dates.left + 1;
    });
  }
  template <typename Condition>
  bool has_sole_trade(const Condition& condition) const {
    return std::ranges::any_of(trades_of(filler_.m_clientRef), [&](const Trade& trade) {
      return !trade.is_partnership() && condition(trade.dates(tax_year_));
    });
  }

  void write_details() const {
    const EntryGroup details = page_.below("PartnershipDetails");
    if (filler_.m_internetReturn && !ValidUTR(firm_.get_TaxReference())) {
      filler_.refuse("The partnership " + share_.trade.name() + " needs a sound \"utr\" in its \"firm\".");
    }
    details.text("PartnershipReferenceNumber", firm_.get_TaxReference());
    details.text("PartnershipDescription",
                 description_is_cut() ? first_words(description(), kDescriptionLength) : description());
    write_event_of_year(filler_, details, "DidYouJoinThePartnership", "DateJoinedPartnership",
                        was_sole_trader_before() ? kNoDate : share_.dates.joined);
    write_event_of_year(filler_, details, "DidYouLeaveThePartnership", "DateLeftPartnership",
                        is_sole_trader_after() ? kNoDate : share_.dates.left);
    if (tax_year_ < kFirstYearOfTaxYearBasis) details.flag("CashBasis", is_on_cash_basis(share_));
  }

  void write_basis() const {
    profits_.amount_or_nil("ShareOfPartnershipProfitOrLoss", figures_.money(kShare));
    if (tax_year_ >= kFirstYearOfTaxYearBasis) profits_.amount("TaxYearAdjustment", figures_.money(kBasisAdjustment));
    if (tax_year_ > kind_.last_year_of_basis_periods) return;
    profits_.text("DateBasisPeriodBegan", iso_date(figures_.date(kBasisStart)));
    profits_.text("DateBasisPeriodEnded", iso_date(figures_.date(kBasisEnd)));
    profits_.amount("AdjustmentForBasisPeriod", figures_.money(kBasisAdjustment));
    write_amounts(profits_, tax_year_,
                  {{"OverlapReliefUsed", overlap_relief(), 0, kTransitionYear - 1},
                   {"OverlapReliefNotPreviouslyDeducted", overlap_relief(), kTransitionYear},
                   {"OverlapProfitCarriedForward", figures_.real(kOverlapCarriedForward), 0, kTransitionYear - 1}});
  }

  void write_profits() const {
    write_amounts(profits_, tax_year_,
                  {{kind_.support_scheme_grant, figures_.money(kSupportSchemeGrant), 2021, 2023},
                   {"ChangeOfAccountingPracticeAdjustment", share_.change_of_basis.of_year()},
                   {"AveragingAdjustment", figures_.money(kAveragingAdjustment)},
                   {"ForeignTaxClaimedAsDeduction", share_.foreign_tax_as_expense},
                   {"PartnersShareOfBPRA", figures_.money(kPremisesRenovationAllowance), 0, kTransitionYear - 1},
                   {"AdjustedProfitForYear", figures_.money(kAdjustedProfit)},
                   {"LossesBroughtForward", share_.result.loss_against_profit},
                   {"OtherBusinessIncome", figures_.money(kOtherBusinessIncome)}});
    const bool is_averaged_away =
        is_negative(figures_.money(kAveragingAdjustment)) && is_zero(figures_.money(kAdjustedProfit));
    if (is_averaged_away) profits_.nil("AdjustedProfitForYear");
    if (figures_.yes(kHasDisguisedRemuneration)) profits_.flag("DisguisedRemuneration", true);
    profits_.amount_or_nil("TaxableProfitsAfterLosses", figures_.money(kProfitAfterLosses));
    profits_.amount_or_nil("TotalTaxableBusinessProfits", figures_.money(kTaxableProfit));
  }

  void write_transition() const {
    const TradeYear& result = share_.result;
    if (is_in_transition()) {
      profits_.amount_or_nil("ProfitOrLossOfTheTransitionPart", figures_.money(kTransitionPartProfit));
      profits_.amount("OverlapReliefOfTheTransitionPart", figures_.money(kOverlapAgainstTransitionPart));
    }
    profits_.amount("SpreadTransitionProfitTreatedAsArising", result.transition_profit);
    profits_.amount("LossBroughtForwardUsedAgainstSpreadTransitionProfit", result.loss_against_transition_profit);
    profits_.amount("TotalTaxableBusinessProfitsFIGclaim", figures_.money(kProfitUnderForeignIncomeClaim));
    losses_.amount("AdjustedLossForYearFIGclaim", figures_.money(kLossUnderForeignIncomeClaim));

    const PersonalTaxReturn::Special56_57TestData tested{share_.change_of_basis.of_year(),
                                                         figures_.amount(kAveragingAdjustment),
                                                         figures_.amount(kAdjustedProfit),
                                                         figures_.amount(kTransitionPartProfit),
                                                         figures_.amount(kOverlapAgainstTransitionPart),
                                                         result.loss_against_profit};
    filler_.TestSpecial56(tested);
    filler_.TestSpecial57(tested);
  }

  void write_losses() const {
    const LossUses& uses = share_.result.loss_uses;
    write_amounts(
        losses_, tax_year_,
        {{"AdjustedLossForYear", figures_.money(kLoss) + loss_from_other_overlap()},
         {"LossSetOffAgainstOtherIncome", figures_.money(kLossAgainstIncome)},
         {"LossToBeCarriedBack", uses.carried_back + uses.otherwise},  // the box takes in losses against gains
         {"TotalLossToCarryForward", losses_to_carry_forward() - earlier_losses_left_out()}});
    auto& flags = kind_.is_full ? filler_.m_fullPartnershipLossFlags : filler_.m_shortPartnershipLossFlags;
    flags[share_.trade.number()] = {is_positive(overlap_relief()), is_positive(figures_.money(kLossAgainstIncome))};
    filler_.TestPartnershipLossEarlierYearsOffsetExclusion(figures_.amount(kAdjustedProfit),
                                                           share_.result.loss_against_profit, uses.carried_back);
  }

  // An adjustment to the profits for Class 4 waits for a page that has a profit.
  void write_national_insurance() const {
    const bool has_profit = is_positive(figures_.money(kTaxableProfit) + share_.result.transition_profit);
    if (!has_profit && !is_zero(GetC4nicObject().GetTotalAdjustment(Class4NicPage::kPartnership))) return;
    offer_national_insurance_boxes(filler_, page_.below("NICs"), Class4NicPage::kPartnership);
  }

  void write_tax() const {
    const mm_buffer of_firm = figures_.money(kSubcontractorDeductions), all = figures_.money(kAllTaxDeducted);
    const mm_buffer by_contractors =
        to_pounds(of_firm + filler_.m_contractorDeductionsByInvolvement[share_.trade.number()], kTruncate);
    const EntryGroup tax = page_.below(kind_.tax);
    constexpr int kLastYearOfTaxCredits = 2016;
    tax.amount("ShareOfTaxTakenOffByContractors", by_contractors);
    tax.amount("ShareOfTaxTakenOffTradingIncome",
               all - of_firm - figures_.sum({kIncomeTaxDeducted, kDividendTaxCredits}));
    if (kind_.is_full || tax_year_ <= kLastYearOfTaxCredits) {
      tax.amount("ShareOfIncomeTaxTakenOffPartnershipIncome", figures_.money(kIncomeTaxDeducted));
    }
    if (!kind_.is_full) return;
    write_amounts(tax, tax_year_,
                  {{"ShareOfTaxCredits", figures_.money(kDividendTaxCredits), 0, kLastYearOfTaxCredits},
                   {"ShareOfTotalTaxTakenOff", all - of_firm + by_contractors},
                   {"ShareOfNotionalIncomeTax", figures_.money(kNotionalTax), 0, kLastYearOfTaxCredits}});
  }

  // The short page has a space of its own for them.
  void write_notes() const {
    TradesAdditionalInfoDA said(filler_.m_clientRef, tax_year_, share_.trade.number());
    said.Read();
    std::string notes = one_text(said.get_Data().get_LinesList());
    if (description_is_cut()) {
      const std::string box = "In full, the trade or profession in box 2",
                        whole = " is " + description() + (description().ends_with('.') ? "" : ".");
      if (kind_.is_full) {
        filler_.AddInfo("", box + " of the partnership pages" + whole);
      } else {
        notes += (notes.empty() ? "" : "\n") + box + whole;
      }
    }
    if (is_positive(earlier_losses_left_out())) {
      notes += strprintf(
          "\nDue to HMRC online filing restrictions, unused losses brought forward (GBP%s%.2f) are excluded from box "
          "22",
          kind_.is_full ? "" : " ", earlier_losses_left_out());
    }
    kind_.is_full ? filler_.AddInfo("Partnership of " + description(), notes)
                  : page_.text("AnyOtherInformationSpace", filler_.cleanupString(notes));
  }

  void OverlapReliefResultingInLossException() const {
    if (!is_positive(loss_from_other_overlap())) return;
    excep_save(kTaxReturnWarning, kElectronicReturnChecks,
               strprintf("£%.0f will be shown as a partnership loss on the tax computation and in boxes 12 and 20 of "
                         "the partnership pages. This loss must be offset against the income of this tax year and "
                         "cannot be carried forward as it relates to Other Income Overlap Relief. These boxes are "
                         "completed as per instruction of HMRC to enable the Return to be filed online.",
                         loss_from_other_overlap()));
  }

  PersonalTaxReturn& filler_;
  const PartnershipYear& year_;
  const PageKind& kind_;
  const SoleTradeYear& share_ = year_.share;
  const Record& figures_ = year_.page;
  const int tax_year_ = share_.tax_year();
  const TradeDescriptionData firm_ = description_of_trade(share_.trade.client(), share_.trade.number());
  const EntryGroup page_{kind_.code}, profits_ = page_.below(kind_.profits), losses_ = page_.below(kind_.losses);
};

void fill_pages(PersonalTaxReturn& filler, const PageKind& kind) {
  std::vector<PartnershipYear> years = partnership_years(filler.m_clientRef, filler.m_taxYear);
  std::erase_if(years, [&](const PartnershipYear& year) {
    return year.share.lacks_accounts || year.needs_full_pages != kind.is_full;
  });
  if (years.empty()) filler.refuse("The partnerships that the computation taxed could not be read again.");
  for (const PartnershipYear& year : years) PartnershipPage(filler, year, kind).write();
}

}  // namespace

void FillSA104F(PersonalTaxReturn& filler) {
  fill_pages(filler, kFull);
}

void FillSA104S(PersonalTaxReturn& filler) {
  fill_pages(filler, kShort);
}

}  // namespace quay
