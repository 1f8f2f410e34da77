#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/records/record_file.h"
#include "records/record_types.h"
#include "rules/trades/basis_period.h"
#include "store/involvements.h"
#include "store/trade_basis.h"
#include "trading/adjustments.h"

namespace quay {

inline constexpr int kFirstYearOfTradingAllowance = 2018;  // ITTOIA 2005 Part 6A
inline constexpr double kMostTradingAllowance = 1000;
// Such payments cost the whole allowance, also that on rents: ITTOIA 2005 s783BN to s783BP.
inline constexpr const char* kPaymentsWithoutAllowance =
    "; 0 also if the client's or the spouse's employer, or a firm or company of the family, pays any of it";

// A client's part in a sole trade or a partnership, with the records that the practice keeps of it. What can't be read
// or written throws DataException.
class Trade {
 public:
  explicit Trade(PersonalTax::Data::TradeData involvement);

  const PersonalTax::Data::TradeData& involvement() const { return involvement_; }
  const PMCO_INT_REF& client() const { return involvement_.involved; }
  std::int32_t number() const { return involvement_.number; }
  std::int32_t business() const { return involvement_.business.number; }
  const std::string& name() const { return involvement_.business.name; }
  bool is_partnership() const { return involvement_.business.kind != PersonalTax::Data::BusinessData::kSoleTrade; }

  // With the elections that matter in this tax year.
  TradeDates dates(int tax_year) const;
  bool ended_before(int tax_year) const;  // for the client

  // Business records by the number of an accounting period or by a tax year. One that isn't there reads as zeros.
  std::optional<Record> find(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year) const;
  Record read(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year) const;
  RecordFile& business_records() const { return *business_records_; }
  void write(const Record& record, BusinessRecordType type, std::int32_t period_or_year) const;
  // Changes some fields of a record, or adds it, as one step: `edit` may be asked twice. Writes nothing when nothing
  // changes.
  void change(const Layout& layout, BusinessRecordType type, std::int32_t period_or_year,
              const std::function<void(Record&)>& edit) const;

  BusinessRecordType year_record() const;     // of the fields of trade_year
  BusinessRecordType overlap_record() const;  // of those of trade_overlap
  Record entered_for(int tax_year) const;
  PersonalTax::Data::TradeBasisData basis_data(int tax_year) const;

 private:
  DayNumber left() const;

  PersonalTax::Data::TradeData involvement_;
  std::shared_ptr<RecordFile> business_records_;
};

// Sole trades and partnerships of all years, but for those that are to be left out.
std::vector<Trade> trades_of(const PMCO_INT_REF& client);

// Whether no two people are in the business at the same time within these days: then it is a sole trade.
bool InvolvementsDoNotOverlap(const Trade& trade, const Period& days);

// Whether a run may leave its figures in the practice's records. One that only asks what the tax would be may not.
bool run_writes_back(const PersonalTax::Adjustments* adjustments);

}  // namespace quay
