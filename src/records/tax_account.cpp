#include "records/tax_account.h"

#include "platform/errors/errors.h"
#include "platform/records/record_walk.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "records/record_lock.h"

namespace quay {
namespace {

enum AllocationKey { kAllocationsByFirst = 0, kAllocationsBySecond = 1, kAllocationsByAccount = 2 };

// An allocation names two transactions: the first is settled by the second.
constexpr std::size_t kFirstNumberAt = 0, kSecondNumberAt = 4, kKindAt = 8, kClientAt = 9, kAllocationAmountAt = 13;

struct Side {
  AllocationKey key;
  std::size_t other_number_at;
  double sign;
  int walk_failed, other_failed;  // error numbers
};
constexpr Side kSides[] = {{kAllocationsByFirst, kSecondNumberAt, 1, 4015, 4024},
                           {kAllocationsBySecond, kFirstNumberAt, -1, 4016, 4025}};

Key summary_key(const ClientAccountRef& account) {
  constexpr int kSummary = 3, kSummaryOfKind2 = 201;
  return {account.kind == 2 ? kSummaryOfKind2 : kSummary, account.id, account.kind == 5 ? 5 : 0};
}

bool is_in_mask(int type, std::uint32_t type_mask) {
  return type >= 1 && type <= 32 && ((type_mask >> (type - 1)) & 1U) != 0;
}

// Whether a transaction counts under the mask. One that can't be read counts.
bool counts(RecordFile& transactions, std::int32_t number, std::uint32_t type_mask, int failure) {
  Record transaction(account_transaction::layout());
  transactions.key = {number};
  if (transactions.read(op::Equal, &transaction, account_transaction::kByNumber) != status::Ok) {
    BTError(&transactions, "SumItemAllocations", failure);
    return true;
  }
  return is_in_mask(transaction.integer(account_transaction::kType), type_mask);
}

// Answers false when the allocations couldn't be read to their end; the sum is that of those read so far.
bool SumItemAllocations(RecordFile& allocations, RecordFile* transactions, std::int32_t number, std::uint32_t type_mask,
                        double& sum) {
  sum = 0;
  for (const Side& side : kSides) {
    RawRecord allocation;
    RecordWalk walk(&allocations, {number}, 1, {.key_number = side.key, .reports_failure = false});
    while (walk.next(allocation)) {
      const std::int32_t other = allocation.long_at(side.other_number_at);
      if (transactions && !counts(*transactions, other, type_mask, side.other_failed)) continue;
      sum += side.sign * allocation.real_at(kAllocationAmountAt);
    }
    if (walk.failure() != status::Ok) {
      BTError(&allocations, "SumItemAllocations", side.walk_failed);
      return false;
    }
  }
  return true;
}

// Rebuilds an account from its transactions. Each step answers false after a failure, which it has reported.
class Recovery {
 public:
  Recovery(const ClientAccountRef& account, RecordFile& summary, const std::filesystem::path& practice)
      : account_(account),
        summary_(summary),
        practice_(practice),
        transactions_(open_record_file(practice, file_name::kTransactions)),
        allocations_(open_record_file(practice, file_name::kAllocations)) {}

  bool run() {
    if (!transactions_ || !allocations_) {
      BTError(nullptr, "RecoverClientAccount", 4013);
      return false;
    }
    Transaction step(practice_);
    return succeeded(step.begin_status(), summary_, 4013) && delete_allocations_of_missing() &&
           correct_allocated_totals() && correct_summary() && succeeded(step.commit(), summary_, 4013);
  }
  bool changed() const { return changed_; }
  double balance() const { return balance_; }

 private:
  static bool succeeded(int answer, RecordFile& file, int number) {
    if (answer != status::Ok) BTError(&file, "RecoverClientAccount", number);
    return answer == status::Ok;
  }
  static bool was_read(int answer, RecordFile& file, int number) {
    return ends_search(answer) || succeeded(answer, file, number);
  }
  bool stored(int answer, RecordFile& file, int number) {
    changed_ = true;
    return succeeded(answer, file, number);
  }

  bool delete_allocations_of_missing() {
    RawRecord allocation;
    RecordWalk walk(allocations_.get(), {account_.kind, account_.id}, 2,
                    {.key_number = kAllocationsByAccount, .reports_failure = false});
    while (walk.next(allocation)) {
      const int first = look_up(allocation.long_at(kFirstNumberAt));
      if (!was_read(first, *transactions_, 4011)) return false;
      const int second = look_up(allocation.long_at(kSecondNumberAt));
      if (!was_read(second, *transactions_, 4012)) return false;
      if (first == status::Ok && second == status::Ok) continue;
      if (!stored(allocations_->erase(), *allocations_, 4011)) return false;
    }
    return succeeded(walk.failure(), *allocations_, 4013);
  }

  int look_up(std::int32_t number) {
    transactions_->key = {number};
    return transactions_->read(op::Equal + op::KeyOnly, nullptr, account_transaction::kByNumber);
  }

  bool correct_allocated_totals() {
    Record transaction(account_transaction::layout());
    RecordWalk walk(transactions_.get(), {account_.kind, account_.id}, 2, {.reports_failure = false});
    while (walk.next(transaction)) {
      double allocated;
      if (!SumItemAllocations(*allocations_, nullptr, transaction.integer(account_transaction::kNumber), 0,
                              allocated)) {
        return false;
      }
      if (ttdoubcmp(allocated, transaction.real(account_transaction::kAllocated)) != 0) {
        transaction.set_real(account_transaction::kAllocated, allocated);
        if (!stored(transactions_->update(transaction), *transactions_, 4013)) return false;
      }
      balance_ += AccountItemAmount(transaction);
    }
    return succeeded(walk.failure(), *transactions_, 4013);
  }

  bool correct_summary() {
    Record record(account_summary::layout());
    summary_.key = summary_key(account_);
    const int answer = summary_.read(op::Equal, &record);
    if (!was_read(answer, summary_, 0)) return false;
    if (answer == status::Ok && record.integer(account_summary::kPostingsInProgress) == 0 &&
        ttdoubcmp(record.real(account_summary::kBalance), balance_) == 0) {
      return true;
    }
    record.set_real(account_summary::kBalance, balance_);
    record.set_integer(account_summary::kPostingsInProgress, 0);
    return stored(answer == status::Ok ? summary_.update(record) : summary_.insert(record), summary_, 0);
  }

  const ClientAccountRef account_;
  RecordFile& summary_;
  const std::filesystem::path& practice_;
  std::unique_ptr<RecordFile> transactions_;
  std::unique_ptr<RecordFile> allocations_;
  bool changed_ = false;
  double balance_ = 0;
};

int AdjustAccountSummary(RecordFile& summary, const ClientAccountRef& account, double amount, int count_change) {
  Record record(account_summary::layout());
  summary.key = summary_key(account);
  int answer = summary.read(op::Equal, &record);
  if (answer == status::Ok) {
    record.set_real(account_summary::kBalance, record.real(account_summary::kBalance) + amount);
    record.set_integer(account_summary::kPostingsInProgress,
                       record.integer(account_summary::kPostingsInProgress) + count_change);
    answer = summary.update(record);
  }
  if (answer != status::Ok) BTError(&summary, "AdjustAccountSummary", 0);
  return answer;
}

bool read_locked_account(RecordFile& summary, const ClientAccountRef& account, double* balance) {
  Record record(account_summary::layout());
  summary.key = summary_key(account);
  const int inserted = summary.insert(record);
  if (inserted != status::Ok && inserted != status::Duplicate) BTError(&summary, "OpenClientAccount", 4009);
  summary.key = summary_key(account);
  if (summary.read(op::Equal, &record) != status::Ok) {
    BTError(&summary, "OpenClientAccount", 4010);
    return false;
  }
  if (balance) *balance = record.real(account_summary::kBalance);
  // A recovery that succeeds changes at least the count.
  return record.integer(account_summary::kPostingsInProgress) <= 0 || RecoverClientAccount(account, summary, balance);
}

}  // namespace

bool OpenClientAccount(RecordFile& summary, const ClientAccountRef& account, double* balance, bool quiet) {
  RecordLock lock(account.id);
  const int holder = lock.take();
  if (holder == status::Ok) {
    if (!quiet) screen().status("Account currently in use. Please try later.");
    return false;
  }
  if (holder != status::NotFound) {
    BTError(lock.file(), "OpenClientAccount", 4010);
    return false;
  }
  if (read_locked_account(summary, account, balance)) return true;
  ReleaseClientAccount(account);
  return false;
}

void ReleaseClientAccount(const ClientAccountRef& account) {
  if (RecordLock(account.id).release() != status::Ok) BTError(nullptr, "ReleaseClientAccount", 0);
}

int PostAccountAmount(RecordFile& summary, const ClientAccountRef& account, double amount) {
  return AdjustAccountSummary(summary, account, amount, 1);
}

int ReverseAccountAmount(RecordFile& summary, const ClientAccountRef& account, double amount) {
  return AdjustAccountSummary(summary, account, amount, -1);
}

bool RecoverClientAccount(const ClientAccountRef& account, RecordFile& summary, double* balance) {
  const auto practice = practice_directory();
  screen().status(strprintf("Please wait. Recovering account for client %d...", account.id));
  Recovery recovery(account, summary, practice);
  const bool done = recovery.run();
  screen().status("");
  if (done && balance) *balance = recovery.balance();
  return done && recovery.changed();
}

bool AllocatePayment(const ClientAccountRef& account, RecordFile& summary, std::int32_t charge, std::int32_t payment,
                     double amount) {
  constexpr std::size_t kAllocationBytes = 85;
  RawRecord allocation(kAllocationBytes);
  allocation.put_long(kFirstNumberAt, charge);
  allocation.put_long(kSecondNumberAt, payment);
  allocation.put_byte(kKindAt, account.kind);
  allocation.put_long(kClientAt, account.id);
  allocation.put_real(kAllocationAmountAt, amount);
  int answer = status::NoFile;
  const auto allocations = open_record_file(practice_directory(), file_name::kAllocations, &answer);
  if (allocations) {
    allocations->key = {charge, payment};
    const int found = allocations->read(op::Equal + op::KeyOnly);
    if (ends_search(found) && is_zero(amount)) return true;
    answer = found == status::Ok ? allocations->erase() : found;
    if ((answer == status::Ok || ends_search(answer)) && !is_zero(amount)) answer = allocations->insert_raw(allocation);
  }
  if (answer != status::Ok) BTError(allocations.get(), "AllocatePayment", 0);
  return answer == status::Ok && Recovery(account, summary, practice_directory()).run();  // for the allocated totals
}

double AccountItemBalance(RecordFile& allocations, RecordFile* transactions, std::int32_t number,
                          std::uint32_t type_mask) {
  if (type_mask != 0 && !transactions) exgen_error(4014, "Software error: 4002 TCB not provided");
  if (type_mask == 0) transactions = nullptr;
  const Key before = transactions ? transactions->key : Key();
  double sum;
  SumItemAllocations(allocations, transactions, number, type_mask, sum);
  if (transactions) transactions->key = before;
  return sum;
}

bool TransHasAllocations(std::int32_t number, RecordFile& allocations) {
  for (const Side& side : kSides) {
    RecordWalk walk(&allocations, {number}, 1, {.key_number = side.key, .reports_failure = false});
    if (RawRecord allocation; walk.next(allocation)) return true;
    if (walk.failure() != status::Ok) BTError(&allocations, "TransHasAllocations", side.walk_failed);
  }
  return false;
}

}  // namespace quay
