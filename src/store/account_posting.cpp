#include "store/account_posting.h"

#include <algorithm>
#include <stdexcept>

#include "platform/records/record_walk.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "store/data_access.h"
#include "store/practice_access.h"

namespace quay {
namespace {

using PersonalTax::Data::check_written, PersonalTax::Data::DataException, PersonalTax::Data::open_practice_file;
using namespace account_transaction;

constexpr int kTransactionNumbers = 1252;

std::optional<double> amount_of(const std::optional<Record>& transaction) {
  return transaction ? std::optional(AccountItemAmount(*transaction)) : std::nullopt;
}

}  // namespace

bool is_more_paid_than_asked(const AskedAndPaid& first, const AskedAndPaid& second) {
  return is_above(first.paid.value_or(0) + second.paid.value_or(0), first.asked + second.asked);
}

AccountBeingPosted::AccountBeingPosted(const ClientAccountRef& account)
    : account_(account),
      summary_(open_practice_file(file_name::kProgress)),
      transactions_(open_practice_file(file_name::kTransactions)) {
  if (!OpenClientAccount(*summary_, account_, nullptr, true)) {
    throw std::invalid_argument("can't be stored: the client's tax account is in use");
  }
}

double AccountBeingPosted::charged(int type, int tax_year) {
  return amount_of(find({account_.kind, account_.id, tax_year, type}, 4)).value_or(0);
}

void AccountBeingPosted::charge_on_account(int tax_year, const AskedAndPaid& first, const AskedAndPaid& second) {
  if (is_more_paid_than_asked(first, second)) {
    throw std::invalid_argument(
        "tells of more paid than was due: enter what HMRC has kept as \"january\" and \"july\", too");
  }
  struct Numbers {
    std::int32_t charge = 0, payment = 0;
  };
  const auto post = [&](int type, const AskedAndPaid& own) {
    const DayNumber due = TransactionDueDate(type, tax_year);
    const Key by_year{account_.kind, account_.id, tax_year, type};
    Numbers numbers{post_entered(by_year, 4, due, own.asked)};
    if (own.paid) {
      const Key by_day{account_.kind, account_.id, tax_year, account_type::Payment, due};
      numbers.payment = post_entered(by_day, 5, due, -*own.paid);
    }
    return numbers;
  };
  const Numbers firsts = post(account_type::FirstPaymentOnAccount, first),
                seconds = post(account_type::SecondPaymentOnAccount, second);
  const auto settle = [&](const AskedAndPaid& own, const Numbers& numbers, const Numbers& others) {
    const double paid = own.paid.value_or(0), of_own = std::min(paid, own.asked);
    allocate(numbers.charge, numbers.payment, of_own);
    allocate(others.charge, numbers.payment, paid - of_own);
  };
  settle(first, firsts, seconds);
  settle(second, seconds, firsts);
}

void AccountBeingPosted::allocate(std::int32_t charge, std::int32_t payment, double amount) {
  if (charge != 0 && payment != 0 && !AllocatePayment(account_, *summary_, charge, payment, amount)) {
    throw DataException("a payment can't be allocated", op::Insert, status::Failed);
  }
}

void AccountBeingPosted::charge_as_computed(int type, int tax_year, double amount) {
  replace(find({account_.kind, account_.id, tax_year, type}, 4), type, tax_year, amount, 0);
}

void AccountBeingPosted::post_computed(int type, int tax_year, double amount, double gains_tax) {
  const std::optional<Record> known = find({account_.kind, account_.id, tax_year, type}, 4);
  if (!known || known->integer(kIsComputed) != 0) replace(known, type, tax_year, amount, gains_tax);
}

void AccountBeingPosted::replace(const std::optional<Record>& known, int type, int tax_year, double amount,
                                 double gains_tax) {
  if (!known && is_zero(amount)) return;
  if (is_zero(amount)) {
    check_written(*transactions_, op::Delete, transactions_->erase());
    RecoverClientAccount(account_, *summary_, nullptr);
    return;
  }
  Record transaction = known.value_or(Record(account_transaction::layout()));
  transaction.set_real(kAmount, amount);
  transaction.set_real(kGainsTax, gains_tax);
  transaction.set_integer(kIsComputed, 1);
  post(transaction, amount_of(known), type, tax_year, TransactionDueDate(type, tax_year));
}

std::optional<Record> AccountBeingPosted::find(const Key& wanted, std::size_t parts) {
  Record transaction(account_transaction::layout());
  RecordWalk walk(transactions_.get(), wanted, parts, {.key_number = kByYear, .reports_failure = false});
  const bool is_known = walk.next(transaction);
  check_written(*transactions_, op::Greater, walk.failure());
  return is_known ? std::optional(transaction) : std::nullopt;
}

// Answers 0 when there is no such transaction, and no amount.
std::int32_t AccountBeingPosted::post_entered(const Key& wanted, std::size_t parts, DayNumber due, double amount) {
  const std::optional<Record> known = find(wanted, parts);
  if (!known && is_zero(amount)) return 0;
  Record transaction = known.value_or(Record(account_transaction::layout()));
  transaction.set_real(kAmount, amount);
  transaction.set_integer(kIsComputed, 0);
  return post(transaction, amount_of(known), wanted[3], wanted[2], due);
}

std::int32_t AccountBeingPosted::post(const Record& transaction, std::optional<double> before, int type, int tax_year,
                                      DayNumber due) {
  check_written(*summary_, op::Update, PostAccountAmount(*summary_, account_, 0));
  const std::int32_t number =
      before ? transaction.integer(kNumber) : next_sequence_number(practice_directory(), kTransactionNumbers);
  if (number == 0) throw DataException("no number for a transaction can be had", op::Insert, status::Failed);
  if (!before) transactions_->key = {account_.kind, account_.id, due, number, type, tax_year};
  check_written(*transactions_, before ? op::Update : op::Insert,
                before ? transactions_->update(transaction) : transactions_->insert(transaction));
  check_written(*summary_, op::Update,
                ReverseAccountAmount(*summary_, account_, AccountItemAmount(transaction) - before.value_or(0)));
  return number;
}

}  // namespace quay
