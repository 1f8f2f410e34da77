#include "reports/tax_return/posting.h"

#include <stdexcept>
#include <string>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "records/payments_on_account.h"
#include "records/practice_files.h"
#include "reports/tax_computation/tax_computation.h"
#include "store/account_posting.h"
#include "store/return_dates.h"
#include "store/told_year.h"
#include "taxdata/tax_data.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

void post(const AmountsDue& due, const CurrentClientContext& client) {
  using namespace account_type;
  AccountBeingPosted account(client.int_ref());
  account.post_computed(BalancingPayment, client.tax_year, not_below_zero(due.balance).amount, due.gains_tax.amount);
  account.post_computed(OverpaidBalance, client.tax_year, smaller(due.balance, 0).amount);
  const PaymentsOnAccount asked = next_payments().computed;
  // The next year's file may have told of others before, which stayed until now.
  const bool replaces_payments = next_file_takes_payments_of_print(asked);
  const auto told = PersonalTax::Data::told_year(client.int_ref(), client.tax_year + 1);
  const JsonValue* entered = told ? told->member("payments_on_account") : nullptr;
  const auto post_payment = [&](int type, const mm_buffer& payment, const char* word) {
    // An entered 0 may have no transaction that would keep it.
    const bool is_entered = entered && (entered->kind != JsonValue::Kind::Object || entered->member(word));
    if (replaces_payments) {
      account.charge_as_computed(type, client.tax_year + 1, payment.amount);
    } else {
      account.post_computed(type, client.tax_year + 1, is_entered ? 0 : payment.amount);
    }
  };
  post_payment(FirstPaymentOnAccount, asked.first, "january");
  post_payment(SecondPaymentOnAccount, asked.second, "july");
  PersonalTax::Data::PostedYearData posted;
  posted.set_FirstOnAccount(asked.first.amount);
  posted.set_SecondOnAccount(asked.second.amount);
  posted.set_Owed(due.owed.amount);
  const PaymentsOnAccount come_off = GetPaymentsOnAccountOutstanding(client.client_id, client.tax_year);
  posted.set_FirstCameOff(come_off.first.amount);
  posted.set_SecondCameOff(come_off.second.amount);
  PersonalTax::Data::PostedYearDA(client.int_ref(), client.tax_year).Write(posted);
}

}  // namespace

void Generate4002_FinalTR(std::int32_t client_id, int tax_year) try {
  const CurrentClientContext& client = current_client();
  if (client.client_id != client_id || client.tax_year != tax_year || !tax_data().is_of(client.int_ref(), tax_year)) {
    throw std::logic_error("the year has not been computed");
  }
  const std::optional<AmountsDue> due = amounts_due();
  if (!due) return;
  const std::size_t errors_before = reported_error_count();
  Transaction changes(practice_directory());
  post(*due, client);
  if (reported_error_count() == errors_before && changes.commit() != status::Ok) {
    throw std::runtime_error("the practice can't be written");
  }
} catch (const std::exception& failure) {
  exgen_error(0, std::string("The tax was not posted to the client's account: ") + failure.what());
}

}  // namespace quay
