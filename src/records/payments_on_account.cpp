#include "records/payments_on_account.h"

#include <optional>

#include "platform/records/record_walk.h"
#include "records/file_manager.h"
#include "records/tax_account.h"

namespace quay {
namespace {

class OpenAccount {
 public:
  OpenAccount() {
    Open_KELP4002();
    Open_KELP4003();
  }
  ~OpenAccount() {
    Close_KELP4003();
    Close_KELP4002();
  }
  OpenAccount(const OpenAccount&) = delete;
  OpenAccount& operator=(const OpenAccount&) = delete;

  std::optional<Record> find(std::int32_t client_id, int tax_year, int type) const {
    Record transaction(account_transaction::layout());
    RecordWalk walk(&KELP4002(), {PMCO_INT_REF::kClient, client_id, tax_year, type}, 4,
                    {.key_number = account_transaction::kByYear, .reports_failure = false});
    if (walk.next(transaction)) return transaction;
    if (walk.failure() != status::Ok) BTError(&KELP4002(), "GetPaymentsOnAccount", 3132);
    return std::nullopt;
  }

  double allocated(const Record& transaction, std::uint32_t type_mask) const {
    return AccountItemBalance(KELP4003(), &KELP4002(), transaction.integer(account_transaction::kNumber), type_mask);
  }
};

}  // namespace

PaymentsOnAccount GetPaymentsOnAccountMade(std::int32_t client_id, int tax_year) {
  const OpenAccount account;
  const auto paid = [&](int type) -> mm_buffer {
    const auto payment = account.find(client_id, tax_year, type);
    return payment ? account.allocated(*payment, account_type::PaidOrRepaid) : 0;
  };
  return {paid(account_type::FirstPaymentOnAccount), paid(account_type::SecondPaymentOnAccount)};
}

PaymentsOnAccount GetPaymentsOnAccountOutstanding(std::int32_t client_id, int tax_year) {
  const OpenAccount account;
  const auto due = [&](int type) -> mm_buffer {
    const auto payment = account.find(client_id, tax_year, type);
    return payment ? AccountItemAmount(*payment) - account.allocated(*payment, account_type::Adjustments) : 0;
  };
  return {due(account_type::FirstPaymentOnAccount), due(account_type::SecondPaymentOnAccount)};
}

PaymentsOnAccount GetPaymentsOnAccountCharged(std::int32_t client_id, int tax_year) {
  const OpenAccount account;
  const auto charged = [&](int type) -> mm_buffer {
    const auto payment = account.find(client_id, tax_year, type);
    return payment ? AccountItemAmount(*payment) : 0;
  };
  return {charged(account_type::FirstPaymentOnAccount), charged(account_type::SecondPaymentOnAccount)};
}

bool payments_on_account_were_entered(std::int32_t client_id, int tax_year) {
  const auto first = OpenAccount().find(client_id, tax_year, account_type::FirstPaymentOnAccount);
  return first && is_positive(AccountItemAmount(*first)) && first->integer(account_transaction::kIsComputed) == 0;
}

bool is_in_tax_account(std::int32_t client_id, int tax_year, int type) {
  const auto transaction = OpenAccount().find(client_id, tax_year, type);
  return transaction && !is_zero(AccountItemAmount(*transaction));
}

}  // namespace quay
