#pragma once

#include <cstdint>
#include <vector>

#include "rules/trades/basis_period.h"
#include "store/data_access.h"

// What decides the basis periods of a sole trader or a partner, and what changes of basis leave to be taxed later.

namespace PersonalTax::Data {

// Of a business, in order. Like the next ones it throws DataException when the practice can't be read or written.
std::vector<quay::AccountingDates::PeriodEnd> read_accounting_dates(std::int32_t business);
void add_accounting_date(std::int32_t business, const quay::AccountingDates::PeriodEnd& end);
void delete_accounting_dates(std::int32_t business);

// The bits of trade_options.
std::int32_t read_trade_options(std::int32_t business);
void write_trade_options(std::int32_t business, std::int32_t bits);

// By (client, tax year, involvement number). Amounts that a computation put here are marked as computed.
class TradeBasisData : public StoredRecord {
  RECORD_CLASS(TradeBasisData);
  PLAIN_MEMBER(Flag, OptOutOfLateAccountingDateRules);
  PLAIN_MEMBER(Money, TransitionProfitBroughtForward);
  PLAIN_MEMBER(Money, AcceleratedTransitionProfit);
  PLAIN_MEMBER(Money, UITF40Adjustment);
};
using TradeBasisDA = RecordDA<TradeBasisData>;

// By (client, 0, involvement number).
class UITF40Data : public StoredRecord {
  RECORD_CLASS(UITF40Data);
  PLAIN_MEMBER(Money, Total);
  PLAIN_MEMBER(Number, FirstTaxYear);
};
using UITF40DA = RecordDA<UITF40Data>;

// By (client, 2024, involvement number).
class TransitionYearTradeComputationData : public StoredRecord {
  RECORD_CLASS(TransitionYearTradeComputationData);
  PLAIN_MEMBER(Day, TransitionPeriodStartDate);
  PLAIN_MEMBER(Money, AdjustedUKSavingsIncome);  // these of a partner, before overlap relief
  PLAIN_MEMBER(Money, AdjustedForeignSavingsIncome);
  PLAIN_MEMBER(Money, OtherUntaxedIncome);
};
using TransitionYearTradeComputationDA = RecordDA<TransitionYearTradeComputationData>;

}  // namespace PersonalTax::Data
