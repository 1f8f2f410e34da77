#include "host/warnings/import_warnings.h"

#include "host/warnings/earlier_import.h"
#include "host/warnings/file_warnings.h"

namespace quay {
namespace {

// What the practice had until now, and this file leaves out or changes.
void warn_of_changes(FileWarnings& warnings, const ClientImport& import, const JsonValue& file,
                     const JsonValue& typed) {
  warn_of_accounts_left_out(warnings, import);
  warn_of_businesses_left_out(warnings, import);
  warn_of_years_of_removed_businesses(warnings, import);
  warn_of_marriage_left_out(warnings, import, file);
  warn_of_new_address(warnings, import, file);
  warn_of_changed_employments(warnings, import);
  warn_of_what_goes(warnings, import, typed);
  warn_of_copied_words(warnings, import, typed);
  warn_of_shared_numbers(warnings, import, file);
  warn_of_changed_prints(warnings, import);
}

// What the file shows by itself.
void warn_of_file(FileWarnings& warnings, const JsonValue& file) {
  const JsonValue& client = *file.member("client");
  warn_of_tax_references(warnings, client);
  warn_of_trade_accounts(warnings, file);
  for (const JsonValue& year : years_in_file(file)) {
    warn_of_pay(warnings, year);
    warn_of_own_company(warnings, year, file);
    warn_of_state_payments(warnings, client, year);
    warn_of_trusts_and_estates(warnings, year);
    warn_of_savings_after_tax(warnings, year);
    warn_of_small_shares(warnings, year);
    warn_of_lettings(warnings, year);
    warn_of_non_residents_property(warnings, year);
    warn_of_pension_charges(warnings, year);
    warn_of_gifts(warnings, year);
    warn_of_exempt_income(warnings, client, year);
    warn_of_what_is_abroad(warnings, year);
  }
  warn_of_residence_abroad(warnings, file);
}

}  // namespace

std::vector<std::string> warnings_of_import(const ClientImport& import, const JsonValue& file, const JsonValue& typed) {
  FileWarnings warnings;
  for (const std::string& text : import.warnings) warnings.add(text);
  warn_of_changes(warnings, import, file, typed);
  warn_of_file(warnings, file);
  return warnings.texts();
}

}  // namespace quay
