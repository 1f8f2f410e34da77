#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "records/tax_account.h"

namespace quay {

struct AskedAndPaid {
  double asked = 0;
  std::optional<double> paid = {};
};
bool is_more_paid_than_asked(const AskedAndPaid& first, const AskedAndPaid& second);

// A client's tax account, which no other session can post to while this lives. What can't be read or written throws
// DataException, and an account that is in use std::invalid_argument. A transaction that is corrected keeps its number,
// and with it its allocations.
class AccountBeingPosted {
 public:
  explicit AccountBeingPosted(const ClientAccountRef& account);
  ~AccountBeingPosted() { ReleaseClientAccount(account_); }
  AccountBeingPosted(const AccountBeingPosted&) = delete;
  AccountBeingPosted& operator=(const AccountBeingPosted&) = delete;

  double charged(int type, int tax_year);  // 0 for nothing
  // The payments on account that HMRC asked for. What was paid is left as it is when nothing is said of it. More than
  // one of them, as after a claim to pay less, settles the other.
  void charge_on_account(int tax_year, const AskedAndPaid& first, const AskedAndPaid& second);
  // Instead of what was entered as asked for, what a print asked for counts again.
  void charge_as_computed(int type, int tax_year, double amount);
  // What a return or a computation says is due, in place of what the last one said; 0 takes that away. It never
  // replaces what was entered as asked for.
  void post_computed(int type, int tax_year, double amount, double gains_tax = 0);

 private:
  // The first whose key by year begins with so many parts of `wanted`. It becomes the current record.
  std::optional<Record> find(const Key& wanted, std::size_t parts);
  // The current record, when it is known, with what was computed.
  void replace(const std::optional<Record>& known, int type, int tax_year, double amount, double gains_tax);
  void allocate(std::int32_t charge, std::int32_t payment, double amount);
  std::int32_t post_entered(const Key& wanted, std::size_t parts, DayNumber due, double amount);
  // Corrects the current record when `before` has its amount, and otherwise makes a new one. Answers its number.
  std::int32_t post(const Record& transaction, std::optional<double> before, int type, int tax_year, DayNumber due);

  const ClientAccountRef account_;
  std::unique_ptr<RecordFile> summary_;
  std::unique_ptr<RecordFile> transactions_;
};

}  // namespace quay
