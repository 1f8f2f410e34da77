#include "records/fields/repayment.h"

#include "engine/client/agent.h"
#include "engine/client/current_client.h"
#include "engine/client/repayment_account.h"
#include "engine/client/year_records.h"
#include "forms/core/addresses.h"
#include "forms/core/page_frame.h"
#include "forms/main_return/pages.h"
#include "platform/text/text.h"
#include "records/fields/practice.h"

namespace quay::forms::main_return {
namespace {

enum RepaymentBox {
  kNoClaim = 17,
  kClaim,
  kOwnAccount,
  kOwnCheque,
  kToNominee,
  kBank,
  kSortCode,
  kAccountNumber,
  kAccountHolder,
  kSocietyReference,
  kNomineeName,
  kNomineeIsAgent,
  kAgentFrom2003,
  kAgentsReference,
  kNomineeAddress,
  kNomineePostcode,
  kDonates = 49,
  kDonatesAll,
  kDonatedAmount,
  kCharity,
  kGiftAid,
  kNamesDonor,
  kHasPayee
};
// Until 2001 the box said that the nominee is the agent; from 2002 that the nominee gets a cheque.
constexpr int kNomineesCheque = kNomineeIsAgent;

constexpr BoxRow kDonation[] = {
    heading("Question 19A: giving a repayment to charity"),
    {kDonates, "19A.0", "A charity is to have the repayment, or a part of it", kTick},
    {kDonatesAll, "19A.1", "All of it", kTick},
    {kDonatedAmount, "19A.2", "Or no more than", kMoney},
    {kCharity, "19A.3", "The charity's code", sized(kText, 1, 14)},
    {kGiftAid, "19A.4", "The gift is under Gift Aid", kTick},
    {kNamesDonor, "19A.5", "The charity may be told the taxpayer's name and address", kTick},
};

constexpr BoxRow kRepayment[] = {
    grid("Question 19: repayment", "No|Yes"),
    {kNoClaim, "2003:-", "Is tax that was overpaid to be repaid?", kTick},
    {kClaim, "19.0", kBeside, kTick},

    heading(""),
    {kHasPayee, "- 2004:19B.0", "It is to be paid to the taxpayer or a nominee", kTick},
    {kOwnAccount, "19.1 2000:-", "To the taxpayer by cheque", kTick},
    {kOwnAccount, "- 2000:19.1A 2002:19.1 2004:19B.1", "To the taxpayer's account", kTick},
    {kOwnCheque, "- 2000:19.1B 2002:19.8A 2004:19B.8", "To the taxpayer by cheque", kTick},
    {kToNominee, "19.2 2002:-", "To the account or the nominee below", kTick},
    {kToNominee, "- 2002:19.2 2004:19B.2", "To a nominee's account", kTick},
    {kNomineesCheque, "- 2002:19.8B 2004:19B.9", "To a nominee by cheque", kTick},
    {kBank, "19.3 2004:19B.3", "Bank or building society", kText},
    {kAccountHolder, "19.6 2004:19B.4", "Name of the account", kText},
    {kSortCode, "19.4 2004:19B.5", "Sort code", kText},
    {kAccountNumber, "19.5 2004:19B.6", "Account number", kText},
    {kSocietyReference, "19.7 2004:19B.7", "Building society reference", kText},
    {kNomineeIsAgent, "19.9 2000:19.8 2002:-", "The nominee is the taxpayer's agent", kTick},
    {kAgentFrom2003, "- 2003:19.9A 2004:19B.10", "The nominee is the taxpayer's agent", kTick},
    {kAgentsReference, "19.10 2000:19.9 2004:19B.11", "The agent's reference for the taxpayer", kText},
    {kNomineeName, "19.8 2000:19.10 2004:19B.12", "The nominee's name", kText},
    {kNomineeAddress, "19.11 2004:19B.13", "The nominee's address", sized(kText, 5, 41)},
    {kNomineePostcode, "", "Postcode", sized(kText, 1, 14)},
};

bool is_worth_repaying(const mm_buffer& tax_due) {
  return is_above(minus(tax_due), kSmallestRepayment);
}

namespace claim = repayment_claim;

// True when all of the repayment is given.
bool fill_donation(Boxes& boxes, const Record& record) {
  const char choice = record.letter(claim::kDonation);
  if (!boxes.has(kDonates) || (choice != claim::kDonatesPart && choice != claim::kDonatesAll)) return false;
  boxes.tick(kDonates);
  boxes.text(kCharity, record.text(claim::kCharityCode));
  boxes.tick(kGiftAid, record.yes(claim::kDonationIsGiftAid));
  boxes.tick(kNamesDonor, record.letter(claim::kDonationIsAnonymous) == 'N');
  boxes.tick(kDonatesAll, choice == claim::kDonatesAll);
  if (choice == claim::kDonatesAll) return true;

  const mm_buffer refund = not_below_zero(minus(total_tax_due())), wanted = record.money(claim::kAmountToDonate);
  boxes.money(kDonatedAmount, smaller(wanted, refund));
  if (is_above(wanted, refund))
    warn_about_print("Amount of donation to charity exceeds actual refund. Entry in box 19A.2 has been restricted");
  return false;
}

void fill_nominee(Boxes& boxes, const std::string& name, const ADDRESS_BLOCK& address) {
  const bool has_address = !JoinAddressText(address, Postcode::kIncluded).empty();
  if (name.empty() == has_address) {
    return warn_about_print(
        "Repayment claim: Both nominee name AND nominee address must be provided together\nor both left blank");
  }
  boxes.text(kNomineeName, name);
  boxes.text(kNomineeAddress, address_lines(address));
  boxes.text(kNomineePostcode, address.postcode);
}

void fill_agent_as_nominee(Boxes& boxes) {
  const Agent agent = ReadAgent();
  boxes.tick(kAgentFrom2003);
  if (agent.name.empty()) {
    warn_about_print("Repayment claim: Agent name is required for repayments to agent");
  } else {
    boxes.tick(kNomineeIsAgent, GetFacsformYear() < 2002);
    boxes.text(kAgentsReference, current_client().client_reference);
  }
  fill_nominee(boxes, agent.name, agent.address);
}

int payee_box(bool is_to_client, bool has_account) {
  const int year = GetFacsformYear();
  if (year < 2000) return is_to_client && !has_account ? kOwnAccount : kToNominee;
  if (is_to_client) return has_account ? kOwnAccount : kOwnCheque;
  return year < 2002 || has_account ? kToNominee : kNomineesCheque;
}

void warn_of_missing_account() {
  warn_about_print("Repayment Claim:Bank details not provided");
}

void fill_account(Boxes& boxes, const Record& record) {
  const auto account = read_repayment_account(record);
  if (!account) return warn_of_missing_account();
  boxes.text(kBank, account->bank);
  boxes.text(kSortCode, account->sort_code);
  boxes.text(kSocietyReference, account->roll_number);
  boxes.text(kAccountNumber, account->number);
  boxes.text(kAccountHolder, account->holder);
}

void fill_clients_claim(Boxes& boxes, const Record& record) {
  boxes.tick(kClaim);
  if (fill_donation(boxes, record)) return;
  const int payee = payee_of_repayment(record);
  const bool has_account = record.integer(claim::kAccountKind) != 0;
  boxes.tick(kHasPayee);
  boxes.tick(payee_box(payee == claim::kToClient, has_account));
  if (has_account) fill_account(boxes, record);
  if (payee == claim::kToAgent) {
    fill_agent_as_nominee(boxes);
  } else if (payee != claim::kToClient) {
    fill_nominee(boxes, record.text(claim::kNominee),
                 address_in(record, claim::kNomineeAddressLines, claim::kNomineePostcode));
  }
}

namespace usual = practice_repayments;

void fill_practices_claim(Boxes& boxes, const Record& options) {
  const char payee = options.letter(usual::kPayee) ? options.letter(usual::kPayee) : usual::kToClient;
  boxes.tick(kClaim);
  boxes.tick(kHasPayee);
  if (payee < usual::kToClient || payee > usual::kToPracticesAccount) return;
  boxes.tick(payee_box(payee == usual::kToClient, payee == usual::kToPracticesAccount));
  if (payee != usual::kToClient) fill_agent_as_nominee(boxes);
  if (payee != usual::kToPracticesAccount) return;
  if (options.text(usual::kSortCode).empty() || options.text(usual::kAccountNumber).empty()) warn_of_missing_account();
  boxes.text(kBank, options.text(usual::kBank));
  boxes.text(kAccountHolder, options.text(usual::kAccountHolder));
  boxes.text(kAccountNumber, options.text(usual::kAccountNumber));
  boxes.text(kSortCode, options.text(usual::kSortCode));
  boxes.text(kSocietyReference, options.text(usual::kReference));
}

void WarnRepaymentNotClaimed(const mm_buffer& tax_due) {
  if (!is_worth_repaying(tax_due)) return;
  warn_about_print(
      strprintf("There is a repayment of £%.2f in box 18.3, but Q19 has not been filled in.", -tax_due.amount));
}

}  // namespace

constexpr Rows kDonationRows = kDonation, kRepaymentRows = kRepayment;

void fill_repayment(Boxes& boxes) {
  if (const auto record = find_year_record(claim::kRecord)) return fill_clients_claim(boxes, *record);
  const Record options = practice_options(usual::kKind, usual::layout());
  const char when = options.letter(usual::kWhenToClaim);
  const mm_buffer tax_due = total_tax_due();
  if (when == usual::kAlwaysClaim || (when == usual::kClaimWhenOverpaid && is_worth_repaying(tax_due)))
    return fill_practices_claim(boxes, options);
  boxes.tick(kNoClaim);
  WarnRepaymentNotClaimed(tax_due);
}

}  // namespace quay::forms::main_return
