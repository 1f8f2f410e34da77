#pragma once

#include <cstdint>
#include <string>

#include "platform/dates/dates.h"
#include "platform/records/record_file.h"
#include "records/clients.h"
#include "records/fields/tax_account.h"

namespace quay {

// A client's tax account with HMRC: what fell due and what was paid (KELP4002.TTL), which payment settled which charge
// (KELP4003.TTL), and a summary with the balance (KELP4000.TTL). Charges are positive, payments and credits negative.
//
//   if (!OpenClientAccount(summary, account, nullptr, false)) return;
//   PostAccountAmount(summary, account, 0);
//   ... insert the transactions ...
//   ReverseAccountAmount(summary, account, total);
//   ReleaseClientAccount(account);
//
// A posting that broke off between the two leaves its mark in the summary, and the next to open the account repairs it.

using ClientAccountRef = PMCO_INT_REF;

namespace account_type {
inline constexpr int FirstPaymentOnAccount = 1, SecondPaymentOnAccount = 2, BalancingPayment = 3, Payment = 4,
                     AdjustmentUp = 5, AdjustmentDown = 6, Penalty = 7, Repayment = 10, OverpaidBalance = 13;
// A type mask has bit (type - 1) for each type.
inline constexpr std::uint32_t PaidOrRepaid = 520, Adjustments = 48;
}  // namespace account_type

// True when the account is open for posting. Until ReleaseClientAccount no other session can open it. When another has
// it, the user is told unless `quiet`; every failure is reported. `balance` may be null.
[[nodiscard]] bool OpenClientAccount(RecordFile& summary, const ClientAccountRef& account, double* balance, bool quiet);
void ReleaseClientAccount(const ClientAccountRef& account);  // does nothing to another session's lock

// Each adds the amount to the balance. The first begins a posting and the second ends it. They answer a record status.
[[nodiscard]] int PostAccountAmount(RecordFile& summary, const ClientAccountRef& account, double amount);
[[nodiscard]] int ReverseAccountAmount(RecordFile& summary, const ClientAccountRef& account, double amount);

// Deletes allocations of missing transactions, and works out the allocated totals and the balance anew. True when that
// changed anything. When a file can't be read, it reports that, leaves everything as it was and answers false.
bool RecoverClientAccount(const ClientAccountRef& account, RecordFile& summary, double* balance);

// Says how much of a payment settles a charge, if any, in an account that is open. A failure is reported, and answers
// false.
[[nodiscard]] bool AllocatePayment(const ClientAccountRef& account, RecordFile& summary, std::int32_t charge,
                                   std::int32_t payment, double amount);

inline double AccountItemAmount(const Record& transaction) {
  return transaction.real(account_transaction::kAmount);
}

// What other transactions are allocated to this one. With a mask, only those of its types; that needs `transactions`,
// which may be null otherwise. Their current record changes, their key doesn't.
double AccountItemBalance(RecordFile& allocations, RecordFile* transactions, std::int32_t number,
                          std::uint32_t type_mask);
bool TransHasAllocations(std::int32_t number, RecordFile& allocations);

inline bool IsBalancingTransaction(int type) {
  return type == account_type::BalancingPayment;
}
// "Balancing payment due 2024", or "BAL/24" when `size` bytes, with the closing one, are too few for every description.
std::string TransactionTypeName(int type, int tax_year, std::size_t size);
DayNumber TransactionDueDate(int type, int tax_year);  // kNoDate for a type without a fixed one

}  // namespace quay
