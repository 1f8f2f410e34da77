#include <set>
#include <sstream>

#include "engine/environment.h"
#include "platform/files/whole_file.h"
#include "platform/settings/settings.h"
#include "platform/text/text.h"
#include "records/fields/self_employment.h"
#include "trading/sole_trade_records.h"

namespace quay {
namespace {

constexpr const char* kLineEnd = "\r\n";

std::string dates_text(const Period& period) {
  const CalendarDate from = int_to_date(period.start), to = int_to_date(period.end);
  return strprintf("%d/%d/%d to %d/%d/%d", from.day, from.month, from.year, to.day, to.month, to.year);
}

const char* year_text(YearOfTrade year) {
  switch (year) {
    case YearOfTrade::kFirst:
      return "first year";
    case YearOfTrade::kSecond:
      return "second year";
    case YearOfTrade::kCurrent:
      return "current year";
    case YearOfTrade::kClosing:
      return "closing year";
    default:
      return "unknown";
  }
}

void write_money(std::ostream& out, const Record& page, const mm_buffer& other_tax_deducted = {}) {
  using namespace trade_figures;
  constexpr std::pair<const char*, MoneyField> kLines[] = {{"Profit", kProfit},
                                                           {"Loss", kLoss},
                                                           {"Cap allowances", kCapitalAllowances},
                                                           {"Bal. charge", kBalancingCharges},
                                                           {"Adjustments", kBasisAdjustment},
                                                           {"Farmers avge", kAveragingAdjustment},
                                                           {"Loss offset other", kLossAgainstIncome},
                                                           {"Loss carried back", kLossCarriedBack},
                                                           {"Loss carried fwd", kLossCarriedForward},
                                                           {"Loss brought fwd", kLossBroughtForward},
                                                           {"Loss b/f used", kLossBroughtForwardUsed},
                                                           {"Other income", kOtherBusinessIncome},
                                                           {"Trading profit", kTradingProfit},
                                                           {"Subcon deduct", kDeductedByContractors}};
  const auto line = [&](const char* label, double amount) {
    out << strprintf("  %-17s % .0f", label, amount) << kLineEnd;
  };
  for (const auto& [label, field] : kLines) line(label, page.amount(field));
  out << kLineEnd;
  line("Other tax deduct", other_tax_deducted.amount);
  out << kLineEnd;
}

void WriteAccountPeriodDiagnostics(std::ostream& out, const TradeAccounts& accounts, int days_used) {
  out << "  No. " << accounts.period.number << " is " << dates_text(accounts.period) << kLineEnd;
  out << "  Days used " << days_used << "/" << accounts.period.days() << kLineEnd;
  write_money(out, account_period_page_of(accounts, days_used));
}

void write_overlap(std::ostream& out, const BasisProfit& figures) {
  const Overlap &used = figures.overlap_used, &arising = figures.overlap_arising;
  if (!is_zero(used.profit)) {
    out << strprintf("  Overlap relief used: %d days, % .0f", used.days, used.profit) << kLineEnd << kLineEnd;
  }
  if (!is_zero(arising.profit)) {
    out << strprintf("  Overlap is %d days; overlap profit is % .0f", arising.days, arising.profit) << kLineEnd
        << kLineEnd;
  }
}

void WriteBasisPeriodDiagnostics(std::ostream& out, const SoleTradeYear& year, int number) {
  const BasisPeriod& basis = year.basis;
  out << "Basis period no. " << number << " is " << dates_text(basis.dates) << kLineEnd;
  out << "Basis period type is " << year_text(basis.year_of_trade) << kLineEnd;
  const int overlap_days = Period{basis.dates.start, basis.previous_end}.days();
  out << (overlap_days > 0 ? strprintf("Overlap is %d days", overlap_days) : "There is no overlap") << kLineEnd;
  write_money(out, basis_period_page_of(year), year.other_tax_deducted);
  write_overlap(out, year.figures);
  out << "Accounting period(s):" << kLineEnd;
  for (std::size_t i = 0; i < year.periods.size(); ++i) {
    WriteAccountPeriodDiagnostics(out, year.periods[i], year.figures.days_used[i]);
  }
  if (!basis.relevant_period) return;
  out << "Relevant period is " << dates_text(*basis.relevant_period) << kLineEnd;
  write_money(out, relevant_period_page_of(year));
  out << "Accounting period(s):" << kLineEnd;
  for (const TradeAccounts& accounts : year.relevant_periods) {
    WriteAccountPeriodDiagnostics(out, accounts, accounts.period.DaysIn(*basis.relevant_period));
  }
}

void write_trade(std::ostream& out, std::span<const SoleTradeYear> years, const Trade& trade) {
  const Record page = trade_page_of(years, trade.business());
  out << "Results for " << trade.name() << kLineEnd;
  write_money(out, page, page.money(trade_page::kOtherTaxDeducted));
  int number = 0;
  for (const SoleTradeYear& year : years) {
    if (year.trade.business() == trade.business()) WriteBasisPeriodDiagnostics(out, year, ++number);
  }
}

}  // namespace

void WriteBasisDiagnostics(const std::string& client_reference, std::span<const SoleTradeYear> years) {
  const auto configuration = config_read();
  if (!configuration || years.empty() || !run_is_told()) return;
  std::ostringstream out;
  out << "Client is " << client_reference << kLineEnd;
  std::set<std::int32_t> businesses;
  for (const SoleTradeYear& year : years) {
    if (businesses.insert(year.trade.business()).second) write_trade(out, years, year.trade);
  }
  write_own_file(configuration->system_directory / "diag.vox", out.str());
}

}  // namespace quay
