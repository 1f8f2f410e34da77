#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/text/json_value.h"
#include "records/clients.h"
#include "rules/trades/accounting_dates.h"
#include "store/employment.h"
#include "store/involvements.h"

namespace quay {

// The records of the practice that the entries of a client file fill, one word after the other.

// What the practice had of a business before this file told of it anew.
struct ReplacedAccounts {
  std::int32_t trade;
  Period days;                                // of all accounts together
  std::vector<std::pair<int, Period>> years;  // the tax years held, with the days whose profit they tax
  bool are_removed = false;                   // with the business
};

// What the two files of a couple say of a year doesn't go together, or one leaves out how the marriage ended. The
// spouse's next file may end that.
struct CouplesWarning {
  std::string spouse;  // the reference
  int tax_year;        // 0: of all years
  std::string text;
  std::function<bool()> still_holds = [] { return true; };
};

// The client and tax year that are being imported.
struct ClientImport {
  PMCO_INT_REF client;
  bool is_new = true;
  int tax_year = 0;                                     // 0: facts of all years
  std::set<std::int32_t> employments;                   // of this year, so far
  std::vector<std::int32_t> employers_dated;            // by this file: until then the dates that are known don't count
  std::vector<std::int32_t> employers_ended;            // those of which it says "ended"
  PersonalTax::Data::TradeData trade;                   // whose accounts or claims are being read
  std::set<std::pair<int, std::int32_t>> trades_named;  // so far: tax year and involvement
  std::vector<PersonalTax::Data::TradeData> new_trades;  // that the practice didn't hold
  std::vector<std::string> removed_trades;               // that it did hold
  std::vector<ReplacedAccounts> replaced_accounts;
  std::set<std::pair<int, std::int32_t>> trades_taxed;  // with all accounts, before this file: as in trades_named
  // Each employment as this file tells of it in a tax year, and under 0 as the practice had it.
  std::map<std::pair<std::int32_t, int>, PersonalTax::Data::InvolvementData> employments_told;
  std::set<int> told_again;               // the years of the file, and 0 for the client, that say nothing new
  std::map<int, JsonValue> typed_before;  // and what an earlier file said of the others
  std::vector<int> years;                 // of the file
  std::vector<int> changed_prints;        // the years that stand in the client's tax account, and that the file changes
  std::vector<std::string> warnings;      // of what only storing shows
  std::vector<CouplesWarning> couples_warnings;
  // What the practice has is read once, and then kept as this file changes it.
  std::optional<PersonalTax::Data::KnownEmployments> known_employments;
  std::optional<std::map<std::int32_t, PersonalTax::Data::TradeData>> known_trades;  // by number
  std::optional<std::multimap<std::int32_t, Key>> accounts_held;  // by the number of their trade, before this file
  AccountingDates::PeriodEnd last_accounts{};                     // of `trade`, so far
};

// Sources are numbered from here in each tax year.
inline constexpr std::int32_t kNumbersOfYear = 100'000;

// Where a record hangs: below the entry around it, or on its own. Of several beside each other, each has a number.
struct EntryPosition {
  std::optional<std::int32_t> parent;
  std::int32_t number = 0;
};

class EntryRecord {
 public:
  virtual ~EntryRecord() = default;
  // An amount, a number, a text, true or false; a date as its day number. Throws std::invalid_argument for a text that
  // the field can't hold, and std::logic_error for a field that there isn't.
  virtual void set(const std::string& field, const nlohmann::json& value) = 0;
  // Answers the number by which entries below it find it.
  virtual std::int32_t store(ClientImport& import, const EntryPosition& position) = 0;
};

// A year rests on something that "client" doesn't tell of.
class NotToldOfClient : public std::invalid_argument {
 public:
  using std::invalid_argument::invalid_argument;
};

// Throws DataException unless it could be written.
void require_stored(int write_status, const char* what);

// Throws std::invalid_argument for a text that is too long.
void require_length(const std::string& text, std::size_t most_bytes);

// By the name that the word table gives it. Throws std::logic_error when there is no such record.
std::unique_ptr<EntryRecord> make_entry_record(const std::string& name);

// Facts that go to more than one record, or to one that is found by them: what the client file says of the client, an
// employer, a marriage. The words of one entry come as an object.
struct FactKeeper {
  const char* name;
  std::vector<const char*> facts;
  std::int32_t (*store)(ClientImport& import, const nlohmann::json& facts);
};
const std::vector<FactKeeper>& fact_keepers();

}  // namespace quay
