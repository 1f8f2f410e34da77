#pragma once

#include <span>

#include "store/migration_results.h"
#include "trading/sole_trade_year.h"

// What the sole-trade step leaves of the years that it worked out. All of them have figures.

namespace quay {

void write_basis_period_marker(std::int32_t client_id, int tax_year);

// The pages of the trades with their basis periods and accounting periods, in the return data.
void WriteBasisPeriodRecords(std::span<const SoleTradeYear> years);

// One basis period with its accounting periods. Answers the next sequence number.
std::int32_t write_basis_period(const SoleTradeYear& year, std::int32_t sequence);

// Into the practice's records: the year's losses and overlap relief, and the next year's overlap. What its page leaves
// of the year's own loss is given.
void write_back(const SoleTradeYear& year, const mm_buffer& loss_left);

// For whoever takes the client over.
void WriteMigrationBasisRecords(int tax_year, std::span<const SoleTradeYear> years);
PersonalTax::Data::MigrationBasisPeriodCalcData basis_for_migration(const SoleTradeYear& year,
                                                                    const TradeAccounts& accounts);
PersonalTax::Data::MigrationTransitionPeriodCalcData transition_for_migration(const SoleTradeYear& year,
                                                                              const TradeAccounts& accounts);
void UpdateTransitionPeriodStartDates(std::span<const SoleTradeYear> years);

// The notes of the return's pages that show how the profit is made up.
void WriteTradeScheduleLines(const SoleTradeYear& year);
std::string FormatAmountWithCommas(double amount);  // ten characters wide

// All that was worked out as plain text, for support: "diag.vox" in the system directory.
void WriteBasisDiagnostics(const std::string& client_reference, std::span<const SoleTradeYear> years);

// The pages as they are written.
Record trade_page_of(std::span<const SoleTradeYear> years, std::int32_t business);
Record basis_period_page_of(const SoleTradeYear& year);
Record relevant_period_page_of(const SoleTradeYear& year);
Record account_period_page_of(const TradeAccounts& accounts, int days_used);

}  // namespace quay
