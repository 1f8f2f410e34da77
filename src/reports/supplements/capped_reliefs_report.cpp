#include "reports/supplements/capped_reliefs_report.h"

#include <span>
#include <string>

#include "engine/client/current_client.h"
#include "records/fields/main_return.h"
#include "reports/report_frame.h"
#include "reports/supplements/stored_lines.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

using enum Result;

constexpr int kFirstYearOfTable = 2016, kFirstYearOfPartnersPropertyLosses = 2015;
constexpr char kCappedReliefsTitle[] = "Capped Allowable Trading Losses and Reliefs Report";

void print_section(ComputationReport& report, std::string_view title, std::span<const StoredLine> lines) {
  const KeptTogether block(report);
  if (!title.empty()) report.Print("%a%s\n", kSectionTitle, title);
  print_stored_lines(report, lines);
}

// From 2016: a table of all reliefs, with a column for what the limit does to each.
namespace table {

constexpr int kClaimed = 1001, kExcluded = 1002, kCapped = 1003, kUncapped = 1004;
constexpr RP_COLUMN kColumns[] = {{kCaption, 64, 1},
                                  {kClaimed, 13, 1, 10, 2, 4},
                                  {kExcluded, 13, 1, 10, 2, 4},
                                  {kCapped, 13, 1, 10, 2, 4},
                                  {kUncapped, 13, 1, 10, 2, 4}};

constexpr char kEarlierLoss[] = "Loss brought forward from earlier years set off against this year's profits";
constexpr char kLossOfYear[] = "Loss from this year set off against other income";
constexpr char kRenovation[] = "Business Premises Renovation Allowance";
constexpr char kOverlap[] = "Overlap relief used this year";
constexpr char kBothElements[] =
    "Capped & uncapped relief element of losses from this year set off against other income";

constexpr StoredLine kShares[] = {
    {"CGT Share loss relief used against income", kShareLossRelief, kClaimed},
    {"CGT Share loss relief attributable to EIS/SEIS relief", kShareLossReliefUncapped, kUncapped},
    {"", kShareLossReliefCapped, kCapped},
};
constexpr StoredLine kUnions[] = {{"Trade union or friendly society death benefits", kDeathBenefits, kUncapped}};
constexpr StoredLine kSoleTrades[] = {
    {kEarlierLoss, kEarlierLossesOfTrades, kUncapped},
    {kLossOfYear, kLossesOfTrades, kClaimed},
    {kRenovation, kPremisesOfTrades, kExcluded},
    {kOverlap, kOverlapReliefOfTrades, kExcluded},
    {kBothElements, kLossesOfTradesCapped, kCapped, kRowGoesOn},
    {"", kLossesOfTradesUncapped, kUncapped},
};
constexpr StoredLine kPartnerships[] = {
    {kEarlierLoss, kEarlierLossesOfPartnerships, kUncapped},
    {kLossOfYear, kLossesOfPartnerships, kClaimed},
    {kRenovation, kPremisesOfPartnerships, kExcluded},
    {kOverlap, kOverlapReliefOfPartnerships, kExcluded},
    {kBothElements, kLossesOfPartnershipsCapped, kCapped, kRowGoesOn},
    {"", kLossesOfPartnershipsUncapped, kUncapped, kSpaceBelow},
    {"Totals for trading loss relief for sole traders and partnerships", kBusinessLossesCapped, kCapped,
     kInBold | kRowGoesOn},
    {"", kBusinessLossesUncappedWithEarlierOnes, kUncapped, kInBold},
};
constexpr StoredLine kUkProperty[] = {
    {"FHL Loss brought forward and used against this year's profits", kEarlierLossesOfHolidayLettings, kUncapped},
    {"Other properties loss brought forward and used against this year's profits", kEarlierLossesOfUkProperty,
     kUncapped},
    {"Loss set off against total income", kLossesOfUkProperty, kClaimed},
    {kRenovation, kPremisesOfUkProperty, kExcluded},
    {"Capped & uncapped relief element of loss set off against total income", kLossesOfUkPropertyCapped, kCapped,
     kRowGoesOn},
    {"", kLossesOfUkPropertyUncapped, kUncapped},
};
constexpr StoredLine kForeignProperty[] = {
    {"Total loss brought forward from earlier years", kEarlierLossesOfForeignProperty, kUncapped},
    {"Loss set against other income", kLossesOfForeignProperty, kCapped},
};
constexpr StoredLine kLloyds[] = {
    {"Losses brought forward and used against this year's profits", kEarlierLossesOfLloyds, kUncapped},
    {"Loss set off against other income", kLossesOfLloyds, kCapped},
};
constexpr StoredLine kOtherReliefs[] = {
    {"Post-cessation trade relief and certain other losses", kOtherLosses, kCapped}};
constexpr StoredLine kLoans[] = {{"Qualifying loan interest payable in the year", kInterestOnLoans, kCapped}};
constexpr StoredLine kLimit[] = {
    {"Total relief", kAllRelief, kClaimed, kInBold | kSpaceBelow},
    {"Relief amount limited to £50,000 or 25% of adjusted total income", kCappedRelief, kCapped, kInBold | kSpaceBelow},
    {"Adjusted total income", kAdjustedTotalIncome, kClaimed, kInBold | kSpaceBelow},
    {"Adjusted total income x 25%", kQuarterOfAdjustedTotalIncome, kClaimed, kInBold | kSpaceBelow},
    {"Capped relief limit", kLeastLimitOnRelief, kExcluded, kInBold | kRowGoesOn},
    {"", kLimitOnRelief, kCapped, kInBold | kSpaceBelow},
    {"Uncapped relief", kCappedReliefAllowed, kCapped, kInBold | kRowGoesOn},
    {"", kUncappedReliefWithEarlierLosses, kUncapped, kInBold | kSpaceBelow},
    {"Total allowable relief", kReliefAllowed, kClaimed, kInBold},
};

constexpr struct {
  std::string_view title;
  std::span<const StoredLine> lines;
} kSections[] = {
    {"Share loss relief", kShares},
    {"Payments to trade unions or police organisations", kUnions},
    {"Trading loss relief for sole traders", kSoleTrades},
    {"Trading loss relief for partnerships", kPartnerships},
    {"Land & Property", kUkProperty},
    {"Foreign Property", kForeignProperty},
    {"Lloyd's Underwriters", kLloyds},
    {"Other tax reliefs", kOtherReliefs},
    {"Loan Interest", kLoans},
    {"", kLimit},
};

void print() {
  head_pages(kCappedReliefsTitle, [] {
    const ColumnsInUse columns(kColumns);
    rp_print("@Relief subject to limit\r£@Less exclusions\r£", kClaimed, kExcluded);
    rp_print("@Relief limit to £50,000, or if more,\r25%% of adjusted total income\r£", kCapped);
    rp_print("@Relief not subject to limit\r£\n", kUncapped);
  });
  ComputationReport report = report_of_current_year();
  const ReportColumns columns(report, kColumns);
  for (const auto& section : kSections) {
    if (&section != kSections) report.blank_line();
    print_section(report, section.title, section.lines);
  }
}

}  // namespace table

// In 2014 and 2015: business by business, and then step by step to the limit.
namespace steps {

constexpr int kDetail = 1001, kSum = 1002, kTotal = 1003;
constexpr RP_COLUMN kColumns[] = {
    {kCaption, 38, 0}, {kDetail, 13, 1, 10, 2, 4}, {kSum, 13, 1, 10, 2, 4}, {kTotal, 13, 1, 10, 2, 4}};

constexpr char kRenovation[] = "Business Premises Renovation Allowance";
constexpr char kUncappedLosses[] = "Uncapped Losses\n(Smaller of BPRA + overlap relief & losses set off)";

constexpr StoredLine kLosses[] = {
    {"Total uncapped losses from businesses etc.", kUncappedBusinessLossesOf2014, kSum},
    {"Uncapped Capital losses", kUncappedShareLossesOf2014, kSum},
    {"Total uncapped losses", kUncappedLossesOf2014, kTotal},
    {"Total losses for the year from all sources", kLossesClaimedOf2014, kTotal},
    {"Total losses that are subject to capping", kCappedLossesOf2014, kTotal, kRuleAbove | kSpaceBelow},
};
constexpr StoredLine kLimit[] = {
    {"Income", kIncomeOf2014, kDetail},
    {"Losses brought forward and used in the year", kEarlierLossesAddedBackOf2014, kDetail},
    {"Payroll Giving", kPayrollGivingOf2014, kDetail, kRuleBelow},
    {"", kIncomeBeforeLossesOf2014, kSum},
    {"Pension payments paid gross etc.", kPensionPaymentsMadeGrossOf2014, kDetail},
    {"Pension payments paid net", kPensionPaymentsMadeNetOf2014, kDetail, kRuleBelow},
    {"", kAllPensionPaymentsOf2014, kSum},
    {"", kIncomeAfterPensionsOf2014, kSum, kRuleAbove},
    {"Nominated income", kNominatedIncomeOf2014, kSum},
    {"Adjusted income", kAdjustedTotalIncomeOf2014, kSum, kRuleAbove},
    {"Adjusted income @ 25%", kQuarterOfIncomeOf2014, kSum},
    {"Deduction Cap", kLeastLimitOnReliefOf2014, kDetail},
    {"Deduction Cap\n(set by larger of Adjusted income and deduction cap)", kLimitOnReliefOf2014, kSum, kSpaceBelow},
};
constexpr StoredLine kAllowed[] = {
    {"Loan Interest payments", kLoanInterestClaimedOf2014, kDetail},
    {"Capped Loan Interest payments\n(Smaller of the deduction cap & loan interest payments)",
     kCappedLoanInterestOf2014, kSum, kSpaceBelow},
    {"Deduction cap remaining", kLimitLeftForLossesOf2014, kDetail, kSpaceBelow},
    {"Capped Losses\n(Smaller of losses subject to capping & deduction cap remaining)", kCappedLossesAllowedOf2014,
     kDetail},
    {"Allowable Losses\n(Total uncapped losses + Capped Losses)", kAllLossesAllowedOf2014, kSum, kSpaceBelow},
    {"Allowable Loan Interest Payments", kLoanInterestAllowedOf2014, kTotal, kInBold},
    {"Allowable Losses", kLossesAllowedOf2014, kTotal, kInBold},
};

// The lines of one business, on one page.
class Business {
 public:
  Business(ComputationReport& report, const std::string& title) : report_(report), block_(report) {
    print_heading(report, title, kSectionTitle);
    report.blank_line();
  }
  void detail(std::string_view caption, const mm_buffer& amount) {
    report_.Print("@%s@%um\n", kCaption, caption, kDetail, amount, kPounds);
  }
  void exempt_reliefs(const mm_buffer& renovation, const mm_buffer& overlap_relief) {
    detail(kRenovation, renovation);
    detail("Overlap relief", overlap_relief);
    report_.underline({kDetail});
    detail("", renovation + overlap_relief);
  }
  void close(std::string_view caption, const mm_buffer& uncapped_losses) {
    report_.Print("@%s@%um\n\n", kCaption, caption, kSum, uncapped_losses, kPounds);
  }

 private:
  ComputationReport& report_;
  KeptTogether block_;
};

void print_sole_trade(ComputationReport& report, const CappedSoleTradeItem& trade) {
  Business business(report, "Self Employment - " + trade.name);
  business.exempt_reliefs(trade.bpra, trade.overlap_relief);
  business.detail("Losses set against income", trade.losses_against_income);
  business.close(kUncappedLosses, trade.uncapped_losses);
}

void print_partnership(ComputationReport& report, const CappedPartnershipItem& firm) {
  Business business(report, "Partnership - " + firm.name);
  business.exempt_reliefs(firm.bpra, firm.overlap_relief);
  business.detail("Trading losses set against income", firm.trading_losses_against_income);
  if (current_client().tax_year >= kFirstYearOfPartnersPropertyLosses) {
    business.detail("Property losses set against income", firm.property_losses_against_income);
  }
  business.close(kUncappedLosses, firm.uncapped_losses);
}

void print_uk_property(ComputationReport& report) {
  Business business(report, "UK Property");
  business.detail(kRenovation, data_figure(Datum::kRenovatedPremisesOfUkProperty));
  business.detail("Losses set against income", data_figure(Datum::kUkPropertyLossesAgainstIncome));
  business.close("Uncapped Losses\n(Smaller of BPRA & losses set off)", result_figure(kUncappedPropertyLossesOf2014));
}

void print_businesses(ComputationReport& report) {
  CappedReliefsTotals& businesses = tax_data().CappedReliefs;
  businesses.EnsureLoaded();
  const bool has_property = tax_data().MainReturnFlagsCopy.yes(main_return_page::kHasPropertyPages);
  for (const CappedSoleTradeItem& trade : businesses.sole_trades()) print_sole_trade(report, trade);
  for (const CappedPartnershipItem& firm : businesses.partnerships()) print_partnership(report, firm);
  if (has_property) print_uk_property(report);
  if (has_property || !businesses.sole_trades().empty() || !businesses.partnerships().empty()) report.underline({kSum});
}

void print() {
  head_pages(kCappedReliefsTitle, [] {
    const ColumnsInUse columns(kColumns);
    rp_print("@£@£@£\n", kDetail, kSum, kTotal);
  });
  ComputationReport report = report_of_current_year();
  const ReportColumns columns(report, kColumns);
  print_businesses(report);
  print_section(report, "", kLosses);
  print_section(report, "Calculation of the deductions cap\n", kLimit);
  print_section(report, "Deductions that are subject to capping\n", kAllowed);
  report.Print("\n\n");
  print_heading(
      report,
      "NOTE: The amounts of allowable loan interest payments and losses can alter if the Remittance Basis is claimed.",
      kPlain);
}

}  // namespace steps
}  // namespace

bool WriteCappedReliefsReport() {
  require_stored(kReliefAllowed);
  const bool is_table = current_client().tax_year >= kFirstYearOfTable;
  return print_on_its_own({.title = "Capped Allowable Trading Losses and Reliefs", .wide = is_table},
                          is_table ? table::print : steps::print);
}

}  // namespace quay
