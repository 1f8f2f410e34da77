#include "host/account_facts.h"

#include <optional>
#include <stdexcept>

#include "engine/income/claim_reasons.h"
#include "platform/records/record_walk.h"
#include "records/fields/repayment.h"
#include "records/file_names.h"
#include "records/practice_files.h"
#include "records/tax_account.h"
#include "store/data_access.h"

namespace quay {
namespace {

using PersonalTax::Data::DataException;

constexpr int kTransactionNumbers = 1252;

std::unique_ptr<RecordFile> open(const std::string& name) {
  int open_status = status::Ok;
  auto file = open_record_file(practice_directory(), name, &open_status);
  if (!file) throw DataException(name + " can't be opened", 0, open_status);
  return file;
}

void require(int record_status, const RecordFile& file) {
  if (record_status != status::Ok) throw DataException(file.name() + " can't be written", op::Insert, record_status);
}

class AccountBeingPosted {
 public:
  explicit AccountBeingPosted(const ClientAccountRef& account)
      : account_(account), summary_(open(file_name::kProgress)), transactions_(open(file_name::kTransactions)) {
    if (!OpenClientAccount(*summary_, account_, nullptr, true)) {
      throw std::invalid_argument("can't be stored: the client's tax account is in use");
    }
  }
  ~AccountBeingPosted() { ReleaseClientAccount(account_); }
  AccountBeingPosted(const AccountBeingPosted&) = delete;
  AccountBeingPosted& operator=(const AccountBeingPosted&) = delete;

  // What was paid is left as it is when nothing is said of it.
  void charge(int type, int tax_year, double amount, std::optional<double> paid) {
    if (paid && is_above(*paid, amount)) throw std::invalid_argument("tells of more paid than was due");
    const DayNumber due = TransactionDueDate(type, tax_year);
    const std::int32_t charge = post({account_.kind, account_.id, tax_year, type}, 4, due, amount);
    if (!paid) return;
    const std::int32_t payment =
        post({account_.kind, account_.id, tax_year, account_type::Payment, due}, 5, due, -*paid);
    if (charge != 0 && payment != 0 && !AllocatePayment(account_, *summary_, charge, payment, *paid)) {
      throw DataException("a payment can't be allocated", op::Insert, status::Failed);
    }
  }

 private:
  // Corrects the transaction whose key by year begins with so many parts of `wanted`, or makes it. Answers its number;
  // 0 when there is none, and no amount.
  std::int32_t post(const Key& wanted, std::size_t parts, DayNumber due, double amount) {
    Record transaction(account_transaction::layout());
    RecordWalk walk(transactions_.get(), wanted, parts,
                    {.key_number = account_transaction::kByYear, .reports_failure = false});
    const bool is_known = walk.next(transaction);
    require(walk.failure(), *transactions_);
    const double before = is_known ? AccountItemAmount(transaction) : 0;
    std::int32_t number = is_known ? transaction.integer(account_transaction::kNumber) : 0;
    if (is_equal(before, amount)) return number;

    require(PostAccountAmount(*summary_, account_, 0), *summary_);
    if (is_known) {
      transaction.set_real(account_transaction::kAmount, amount);
      require(transactions_->update(transaction), *transactions_);
    } else {
      number = insert(wanted[3], wanted[2], due, amount);
    }
    require(ReverseAccountAmount(*summary_, account_, amount - before), *summary_);
    return number;
  }

  std::int32_t insert(int type, int tax_year, DayNumber due, double amount) {
    const std::int32_t number = next_sequence_number(practice_directory(), kTransactionNumbers);
    if (number == 0) throw DataException("no number for a transaction can be had", op::Insert, status::Failed);
    Record transaction(account_transaction::layout());
    transaction.set_real(account_transaction::kAmount, amount);
    transactions_->key = {account_.kind, account_.id, due, number, type, tax_year};
    require(transactions_->insert(transaction), *transactions_);
    return number;
  }

  const ClientAccountRef account_;
  std::unique_ptr<RecordFile> summary_;
  std::unique_ptr<RecordFile> transactions_;
};

Key key_of_claim(const PMCO_INT_REF& client, int tax_year) {
  return {payments_claim::kRecord, client.id, tax_year + 1};
}

}  // namespace

std::int32_t store_payments_on_account(ClientImport& import, const nlohmann::json& facts) {
  const auto paid = [&](const char* name) {
    return facts.contains(name) ? std::optional(facts.at(name).get<double>()) : std::nullopt;
  };
  AccountBeingPosted account(import.client);
  account.charge(account_type::FirstPaymentOnAccount, import.tax_year, facts.value("january", 0.0),
                 paid("january_paid"));
  account.charge(account_type::SecondPaymentOnAccount, import.tax_year, facts.value("july", 0.0), paid("july_paid"));
  return 0;
}

std::int32_t store_payments_claim(ClientImport& import, const nlohmann::json& facts) {
  Record claim(payments_claim::layout());
  claim.set_real(payments_claim::kFirstPayment, facts.value("each", 0.0));
  claim.set_real(payments_claim::kSecondPayment, facts.value("each", 0.0));
  claim.set_integer(payments_claim::kReason, kUserSpecifiedReason);
  claim.set_text(payments_claim::kOwnReason, facts.value("reason", ""));
  const auto file = open(file_name::kProgress);
  file->key = key_of_claim(import.client, import.tax_year);
  require(insert_or_update(*file, claim), *file);
  return 0;
}

void remove_payments_claim(const PMCO_INT_REF& client, int tax_year) {
  const auto file = open(file_name::kProgress);
  file->key = key_of_claim(client, tax_year);
  const int found = file->read(op::Equal + op::KeyOnly);
  if (!ends_search(found)) require(found == status::Ok ? file->erase() : found, *file);
}

}  // namespace quay
