#include "host/entries/account_facts.h"

#include <optional>
#include <stdexcept>
#include <string>

#include "engine/income/claim_reasons.h"
#include "records/fields/repayment.h"
#include "records/file_names.h"
#include "store/account_posting.h"
#include "store/practice_access.h"
#include "store/return_dates.h"

namespace quay {
namespace {

using PersonalTax::Data::check_written, PersonalTax::Data::open_practice_file;

Key key_of_claim(const PMCO_INT_REF& client, int tax_year) {
  return {payments_claim::kRecord, client.id, tax_year + 1};
}

}  // namespace

std::int32_t store_payments_on_account(ClientImport& import, const nlohmann::json& facts) {
  const auto paid = [&](const char* name) {
    return facts.contains(name) ? std::optional(facts.at(name).get<double>()) : std::nullopt;
  };
  std::string lacking;
  for (const char* name : {"january", "july"}) {
    if (!facts.contains(name)) lacking += (lacking.empty() ? "\"" : ", \"") + std::string(name) + '"';
  }
  PersonalTax::Data::PostedYearDA print(import.client, import.tax_year - 1);
  if (!print.Read() && !lacking.empty()) throw std::invalid_argument("lacks " + lacking);
  AskedAndPaid first{facts.value("january", print.get_Data().get_FirstOnAccount().amount), paid("january_paid")},
      second{facts.value("july", print.get_Data().get_SecondOnAccount().amount), paid("july_paid")};
  AccountBeingPosted account(import.client);
  const bool leaves_out_both = !facts.contains("january") && !facts.contains("july");
  if (leaves_out_both && is_more_paid_than_asked(first, second)) {
    // As an earlier print asked. That has stayed in the account.
    first.asked = account.charged(account_type::FirstPaymentOnAccount, import.tax_year);
    second.asked = account.charged(account_type::SecondPaymentOnAccount, import.tax_year);
  }
  account.charge_on_account(import.tax_year, first, second);
  return 0;
}

void store_no_payments_on_account(const PMCO_INT_REF& client, int tax_year) {
  AccountBeingPosted(client).charge_on_account(tax_year, {}, {});
}

void withdraw_payments_on_account(const PMCO_INT_REF& client, int tax_year) {
  PersonalTax::Data::PostedYearDA print(client, tax_year - 1);
  if (!print.Read()) return;
  AccountBeingPosted account(client);
  account.charge_as_computed(account_type::FirstPaymentOnAccount, tax_year,
                             print.get_Data().get_FirstOnAccount().amount);
  account.charge_as_computed(account_type::SecondPaymentOnAccount, tax_year,
                             print.get_Data().get_SecondOnAccount().amount);
}

std::int32_t store_payments_claim(ClientImport& import, const nlohmann::json& facts) {
  Record claim(payments_claim::layout());
  claim.set_real(payments_claim::kFirstPayment, facts.value("each", 0.0));
  claim.set_real(payments_claim::kSecondPayment, facts.value("each", 0.0));
  claim.set_integer(payments_claim::kReason, kUserSpecifiedReason);
  claim.set_text(payments_claim::kOwnReason, facts.value("reason", ""));
  const auto file = open_practice_file(file_name::kProgress);
  file->key = key_of_claim(import.client, import.tax_year);
  check_written(*file, op::Insert, insert_or_update(*file, claim));
  return 0;
}

void remove_payments_claim(const PMCO_INT_REF& client, int tax_year) {
  const auto file = open_practice_file(file_name::kProgress);
  file->key = key_of_claim(client, tax_year);
  const int found = file->read(op::Equal + op::KeyOnly);
  if (!ends_search(found)) check_written(*file, op::Delete, found == status::Ok ? file->erase() : found);
}

}  // namespace quay
