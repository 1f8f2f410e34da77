#include "engine/client/repayment_account.h"

#include "engine/client/current_client.h"
#include "records/fields/repayment.h"
#include "records/fields/savings.h"
#include "records/iterators.h"
#include "store/return_details.h"

namespace quay {
namespace {

namespace claim = repayment_claim;
namespace bank = savings_institution;

std::optional<Record> find_institution(YearRecordType type, std::int32_t number) {
  WELD_SINGLE institutions(current_client().tax_year, current_client().client_id, type);
  while (institutions.get()) {
    if (institutions.key()[2] == number) return institutions.record();
  }
  return std::nullopt;
}

std::string with_leading_zeros(const std::string& account_number) {
  constexpr std::size_t kDigits = 8;
  return account_number.size() < kDigits ? std::string(kDigits - account_number.size(), '0') + account_number
                                         : account_number;
}

bool names_payee(const Record& record) {
  return record.integer(claim::kPayee) != 0 || !record.text(claim::kNominee).empty();
}

}  // namespace

std::optional<RepaymentAccount> read_repayment_account(const Record& record) {
  const bool is_bank = record.integer(claim::kAccountKind) == claim::kAtBank;
  const auto institution =
      find_institution(is_bank ? bank::kRecord : building_society::kRecord, record.integer(claim::kInstitution));
  if (!institution) return std::nullopt;
  PersonalTax::Data::RepaymentAccountDA further(current_client().int_ref(), current_client().tax_year);
  further.Read();
  return RepaymentAccount{
      .bank = institution->text(is_bank ? bank::kName : building_society::kName),
      .sort_code = institution->text(is_bank ? bank::kSortCode : building_society::kSortCode),
      .number = with_leading_zeros(record.text(claim::kAccountNumber)),
      .holder = record.text(claim::kAccountHolder),
      .roll_number = is_bank ? further.get_Data().get_RollNumber() : institution->text(building_society::kReference)};
}

bool says_where_repayment_goes(const Record& record) {
  return record.integer(claim::kAccountKind) != 0 || names_payee(record);
}

int payee_of_repayment(const Record& record) {
  return names_payee(record) ? record.integer(claim::kPayee) : claim::kToClient;
}

}  // namespace quay
