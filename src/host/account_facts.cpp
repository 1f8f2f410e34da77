#include "host/account_facts.h"

#include <stdexcept>

#include "platform/records/record_walk.h"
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

  void charge(int type, int tax_year, double amount) {
    Record charge(account_transaction::layout());
    RecordWalk walk(transactions_.get(), {account_.kind, account_.id, tax_year, type}, 4,
                    {.key_number = account_transaction::kByYear, .reports_failure = false});
    const bool is_known = walk.next(charge);
    require(walk.failure(), *transactions_);
    const double before = is_known ? AccountItemAmount(charge) : 0;
    if (ttdoubcmp(before, amount) == 0) return;

    require(PostAccountAmount(*summary_, account_, 0), *summary_);
    if (is_known) {
      charge.set_real(account_transaction::kAmount, amount);
      require(transactions_->update(charge), *transactions_);
    } else {
      insert(type, tax_year, amount);
    }
    require(ReverseAccountAmount(*summary_, account_, amount - before), *summary_);
  }

 private:
  void insert(int type, int tax_year, double amount) {
    const std::int32_t number = next_sequence_number(practice_directory(), kTransactionNumbers);
    if (number == 0) throw DataException("no number for a transaction can be had", op::Insert, status::Failed);
    Record charge(account_transaction::layout());
    charge.set_real(account_transaction::kAmount, amount);
    transactions_->key = {account_.kind, account_.id, TransactionDueDate(type, tax_year), number, type, tax_year};
    require(transactions_->insert(charge), *transactions_);
  }

  const ClientAccountRef account_;
  std::unique_ptr<RecordFile> summary_;
  std::unique_ptr<RecordFile> transactions_;
};

}  // namespace

std::int32_t store_payments_on_account(ClientImport& import, const nlohmann::json& facts) {
  AccountBeingPosted account(import.client);
  account.charge(account_type::FirstPaymentOnAccount, import.tax_year, facts.value("january", 0.0));
  account.charge(account_type::SecondPaymentOnAccount, import.tax_year, facts.value("july", 0.0));
  return 0;
}

}  // namespace quay
