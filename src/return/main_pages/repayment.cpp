// Where a repayment of tax goes.

#include "records/fields/repayment.h"

#include <algorithm>

#include "engine/client/agent.h"
#include "engine/client/repayment_account.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"

namespace quay {
namespace {

namespace claim = repayment_claim;

void fill_account(const PersonalTaxReturn& filler, const EntryGroup& boxes, const RepaymentAccount& account) {
  boxes.text("BankOrBuildingSocietyName", filler.cleanupName(account.bank, kLengthOfNames));
  boxes.text("AccountHolderOrNomineeName", filler.cleanupName(account.holder, kLengthOfNames));
  boxes.text("BranchSortCode", StripSpacesAndHyphens(account.sort_code));
  boxes.text("AccountNumber", StripSpacesAndHyphens(account.number));
  boxes.text("BuildingSocietyReferenceNumber", upper_case(replace_all(account.roll_number, " ", "")));
}

struct Nominee {
  std::string name;
  std::vector<std::string> address;
  std::string postcode;
};

Nominee nominee_of(const Record& said) {
  if (payee_of_repayment(said) == claim::kToAgent) {
    const Agent agent = ReadAgent();
    return {agent.name, {agent.address.lines.begin(), agent.address.lines.end()}, agent.address.postcode};
  }
  Nominee nominee{said.text(claim::kNominee), {}, said.text(claim::kNomineePostcode)};
  for (const TextField line : claim::kNomineeAddressLines) nominee.address.push_back(said.text(line));
  return nominee;
}

// "smith" of Robert Smith, and "pike" of Pike & Co Chartered Accountants.
std::string last_name(const std::string& name) {
  constexpr std::string_view kWordsOfFirms[] = {
      "accountancy", "accountant",   "accountants", "accounting", "advisers", "advisors", "associates",
      "bookkeepers", "bookkeeping",  "certified",   "chartered",  "co",       "company",  "consultants",
      "consulting",  "group",        "limited",     "llp",        "ltd",      "partners", "partnership",
      "plc",         "professional", "services",    "solicitors", "tax"};
  std::string last;
  for (const std::string& each : split(name, ' ')) {
    const std::string word = letters_and_digits(each);
    if (word.empty() || word == "and") continue;
    const bool is_of_firm = std::ranges::count(kWordsOfFirms, word) > 0;
    if (is_of_firm && !last.empty()) break;
    if (!is_of_firm) last = word;
  }
  return last;
}

// "Mr R Smith" is Robert Smith, and "Pike & Co Client Account" that of Pike & Co Chartered Accountants.
bool is_account_of(const std::string& holder, const std::string& nominee) {
  return letters_and_digits(holder).find(last_name(nominee)) != std::string::npos;
}

void fill_nominee(PersonalTaxReturn& filler, const EntryGroup& boxes, const Record& said) {
  const bool is_agent = payee_of_repayment(said) == claim::kToAgent;
  const Nominee nominee = nominee_of(said);
  const bool has_account = said.integer(claim::kAccountKind) != 0;
  if (!has_account) {
    boxes.below("BankAccountDetails")
        .text("AccountHolderOrNomineeName", filler.cleanupName(nominee.name, kLengthOfNames));
  }
  const std::string holder = said.text(claim::kAccountHolder);
  if (has_account && !is_account_of(holder, nominee.name)) {
    warn_about_pages("The repayment is to go to " + nominee.name + ", but the \"repayment_account\" is that of " +
                     holder + ". The return has room for the account's name only.");
  }
  const EntryGroup details = boxes.below("NomineeDetails");
  details.flag("NomineeNameGiven", true);
  details.flag("NomineeIsTaxAdviser", is_agent);
  fill_address(filler, details.below("NomineeAddress"), nominee.address, nominee.postcode);
  if (!filler.m_internetReturn) return;
  if (!has_account) filler.refuse("Online HMRC repays a nominee into an account only: give \"repayment_account\".");
  if (std::ranges::all_of(nominee.address, &std::string::empty)) {
    filler.refuse(is_agent ? "The practice is to get the repayment, and HMRC wants its address: see [Agent] in TT.INI."
                           : "HMRC wants the address of whoever gets the repayment: give \"line_1\" in \"repayment\".");
  }
}

}  // namespace

void fill_repayment(PersonalTaxReturn& filler) {
  const Record said = read_year_record(claim::kRecord);
  if (!says_where_repayment_goes(said)) return;
  const bool has_account = said.integer(claim::kAccountKind) != 0;
  const EntryGroup boxes("SA100/FinishingYourTaxReturn/PaidTooMuch"), details = boxes.below("PaymentDetails");
  boxes.flag("NoBankOrBuildingSocietyAccount", !has_account);
  if (has_account) {
    const auto account = read_repayment_account(said);
    account ? fill_account(filler, details.below("BankAccountDetails"), *account)
            : warn_about_pages("The account for a repayment has no bank.");
  }
  if (payee_of_repayment(said) != claim::kToClient) fill_nominee(filler, details, said);
}

}  // namespace quay
