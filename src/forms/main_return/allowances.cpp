#include "records/fields/allowances.h"

#include <optional>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "forms/core/addresses.h"
#include "forms/main_return/allowance_boxes.h"
#include "forms/main_return/pages.h"
#include "platform/text/text.h"
#include "records/fields/residence.h"
#include "records/fields/student_loan.h"
#include "store/allowances.h"
#include "worksheets/worksheets.h"

namespace quay::forms::main_return {
namespace {

using namespace allowance_box;

constexpr BoxRow k1997[] = {
    grid("Question 16: allowances", "No|Yes"),
    {kNo, "", "Is any claimed beyond the personal allowance?", kTick},
    {kYes, "16.0", kBeside, kTick},
    heading(""),
    {kBlindSince, "16.1", "Blind person's allowance: date of registration", kDate},
    {kBlindAuthority, "16.2", "    with which local authority", kText},
    {kClaimsTransitional, "16.3", "A wife claims the transitional allowance", kTick},
    {kTransitionalAmount, "16.4", "    its amount", kMoney},

    heading("Married couple's allowance: a husband"),
    {kOfHusband.spouse, "16.5", "The wife's name", kText},
    {kOfHusband.married, "16.6", "Date of marriage, if in this year", kDate},
    {kSpouseBorn, "16.7", "Her date of birth, if she is 65 or more", kDate},
    {kOfHusband.half, "16.8", "Half of the allowance is allocated to her", kTick},
    {kOfHusband.spouses_reference, "16.9 1999:-", "Her tax reference", kText},
    {kOfHusband.all, "16.10", "All of it is allocated to her", kTick},

    heading("Married couple's allowance: a wife"),
    {kOfWife.married, "16.11", "Date of marriage, if in this year", kDate},
    {kOfWife.spouse, "16.12", "The husband's name", kText},
    {kOfWife.half, "16.13", "Half of the allowance is allocated to the wife", kTick},
    {kOfWife.spouses_reference, "16.14 1999:-", "His tax reference", kText},
    {kOfWife.all, "16.15", "All of it is allocated to the wife", kTick},

    heading("Additional personal allowance"),
    {kChild, "16.16", "The child's name", kText},
    {kSpouseIncapacitated, "- 1999:16.16A", "Claimed because the spouse is incapacitated", kTick},
    {kChildBorn, "16.17", "The child's date of birth", kDate},
    {kChildAtHome, "16.18", "The child lives with the taxpayer", kTick},
    {kChildsEducation, "16.19", "Place of education or training, of a child of 16 or more", sized(kText, 2, 41)},
    {kOtherClaimant, "16.20", "Who else claims for the child", sized(kText, 3, 41)},
    {kSharePercent, "16.21", "The taxpayer's share, in per cent", kNumber},
    {kDaysWithTaxpayer, "16.22", "Or the days that the child lived with the taxpayer", kInteger},
    {kDaysWithOthers, "16.23", "    and with the other claimants", kInteger},
};

constexpr BoxRow k2001[] = {
    grid("Question 16: allowances", "No|Yes"),
    {kNo, "2003:-", "Is any claimed beyond the personal allowance?", kTick},
    {kYes, "16.0", kBeside, kTick},
    heading(""),
    {kBlindSince, "16.1", "Blind person's allowance: date of registration", kDate},
    {kBlindAuthority, "16.2", "    with which local authority", kText},

    heading("Married couple's allowance: a husband, or the partner who claims it"),
    {kBornBefore1935, "16.3", "The taxpayer's date of birth, if before 6 April 1935", kDate},
    {kOlderSpouseBorn, "16.4", "The spouse's, if earlier and before that day", kDate},
    {kOfHusband.spouse, "16.5", "The spouse's name", kText},
    {kOfHusband.married, "16.6", "Date of marriage, if in this year", kDate},
    {kOfHusband.half, "16.7", "Half of the minimum allowance is allocated to the spouse", kTick},
    {kOfHusband.all, "16.8", "All of it is allocated to the spouse", kTick},
    {kFormerSpouseBorn, "16.9", "Date of birth of a former spouse of this year", kDate},

    heading("Married couple's allowance: a wife, or the other partner"),
    {kOfWife.half, "16.10", "Half of the minimum allowance is allocated to the taxpayer", kTick},
    {kOfWife.all, "16.11", "All of it is allocated to the taxpayer", kTick},
    {kOfWife.spouse, "16.12", "The spouse's name", kText},
    {kOfWife.married, "16.13", "Date of marriage, if in this year", kDate},
};

constexpr BoxRow kChildrensCredit[] = {
    heading("Children's tax credit"),
    {kCreditChildBorn, "16.14", "Date of birth of a child under 16", kDate},
    {kCreditClaimed, "16.15", "The credit is claimed", kTick},
    {kOnlyClaim, "16.16", "Nobody else claims for the child", kTick},
    {kAgreedAmount, "16.17", "Or the amount agreed with who does", kMoney},
    {kPartnersSurname, "16.18", "The partner's surname", kText},
    {kPartnersNiNumber, "16.19", "The partner's National Insurance number", kText},
    {kHasHigherIncome, "16.20", "The taxpayer has the higher income", kTick},
    {kPartnerHasHigherIncome, "16.21", "The partner has the higher income", kTick},
    {kHigherRate, "16.22", "The one with the higher income pays tax at the higher rate", kTick},
    {kAllToHigherIncome, "16.23", "All of the credit goes to the taxpayer, who has the higher income", kTick},
    {kHalfEach, "16.24", "Half of the credit goes to each partner", kTick},
    {kAllToLowerIncome, "16.25", "All of the credit goes to the taxpayer, who has the lower income", kTick},
    {kPartYearAmount, "16.26", "Amount for a child who lived with the taxpayer for a part of the year", kMoney},
    {kTakesUnusedCredit, "16.29", "The partner's unused credit goes to the taxpayer", kTick},
    {kGivesUnusedCredit, "16.30", "The taxpayer's unused credit goes to the partner", kTick},
    {kUnusedCredit, "16.33", "Unused credit received", kMoney},
};

constexpr BoxRow kTransfers[] = {
    heading("Surplus allowances"),
    {kGivesSurplus, "16.25 2001:16.15 2002:16.27 2004:16.14", "The taxpayer's go to the spouse", kTick},
    {kTakesSurplus, "16.26 2001:16.16 2002:16.28 2004:16.15", "The spouse's go to the taxpayer", kTick},
    {kSurplusBlind, "16.27 2001:16.17 2002:16.31 2004:16.16", "    of the blind person's allowance", kMoney},
    {kSurplusCouples, "16.28 2001:16.18 2002:16.32 2004:16.17", "    of the married couple's allowance", kMoney},
    {kMarriedInYear, "16.24 2001:16.14 2002:-", "Date of a marriage in this year from which the allowance counts",
     kDate},

    grid("Question 17: student loan", "No|Yes"),
    {kNoStudentLoan, "- 2001: 2003:-", "Is the taxpayer liable to make repayments?", kTick},
    {kStudentLoan, "- 2001:17.0", kBeside, kTick},
};

// Each of the next ones answers whether something is claimed.

bool fill_blind_person(Boxes& boxes) {
  const Record registration = read_year_record(blind_registration::kRecord);
  const DayNumber registered = registration.date(blind_registration::kRegistered);
  const std::string authority = registration.text(blind_registration::kAuthority);
  boxes.date(kBlindSince, registered);
  boxes.text(kBlindAuthority, authority);
  return registered != kNoDate || !authority.empty();
}

mm_buffer transitional_allowance() {
  return read_year_record(wifes_transitional_allowance::kRecord).money(wifes_transitional_allowance::kAmount);
}

bool fill_transitional_allowance(Boxes& boxes) {
  const mm_buffer amount = transitional_allowance();
  if (!IsMegaSet(amount)) return false;
  boxes.tick(kClaimsTransitional);
  boxes.money(kTransitionalAmount, amount);
  return true;
}

namespace apa = additional_allowance_claim;

std::optional<Record> additional_allowance() {
  const auto claim = find_year_record(apa::kRecord);
  return claim && (claim->integer(apa::kChild) != 0 || !claim->text(apa::kChildsSurname).empty()) ? claim
                                                                                                  : std::nullopt;
}

// With the client.
int claimants_of(const Record& claim) {
  if (!claim.text(apa::kIsShared).starts_with('Y')) return 1;
  return 2 + !claim.text(apa::kThirdClaimant).empty() + !claim.text(apa::kFourthClaimant).empty();
}

ClientRecord child_of(const Record& claim) {
  ClientRecord child;
  child.surname = claim.text(apa::kChildsSurname);
  child.forenames = claim.text(apa::kChildsForenames);
  child.date_of_birth = claim.date(apa::kChildsDateOfBirth);
  return child.surname.empty() ? read_client(claim.integer(apa::kChild)).value_or(child) : child;
}

void fill_share_of_allowance(Boxes& boxes, const Record& claim) {
  const int claimants = claimants_of(claim);
  const double percent = claim.real(apa::kSharePercent);
  if (claimants < 2 && is_zero(percent)) return;
  const auto& [name, first_line, second_line] = apa::kOtherClaimants[0];
  if (claimants == 2)
    boxes.text(kOtherClaimant,
               JoinAddressText({{claim.text(name), claim.text(first_line), claim.text(second_line)}, ""}));
  if (is_zero(percent) && (claim.integer(apa::kDaysWithClaimant) != 0 || claim.integer(apa::kDaysWithOthers) != 0)) {
    boxes.integer(kDaysWithTaxpayer, claim.integer(apa::kDaysWithClaimant));
    boxes.integer(kDaysWithOthers, claim.integer(apa::kDaysWithOthers));
  } else {
    boxes.number(kSharePercent, ttround(is_zero(percent) ? 100.0 / claimants : percent, 0, kRoundNearest));
  }
}

bool fill_additional_allowance(Boxes& boxes) {
  const auto claim = additional_allowance();
  if (!claim) return false;
  const ClientRecord child = child_of(*claim);
  boxes.text(kChild, joined_texts({child.forenames, child.surname}, " "));
  boxes.date(kChildBorn, child.date_of_birth);
  boxes.tick(kSpouseIncapacitated, claim->yes(apa::kSpouseIsIncapacitated));
  boxes.tick(kChildAtHome, claim->yes(apa::kChildLivesWithClaimant));
  if (claim->yes(apa::kChildIsInEducation))
    boxes.text(kChildsEducation,
               joined_texts({claim->text(apa::kPlaceOfEducation[0]), claim->text(apa::kPlaceOfEducation[1])}, "\n"));
  fill_share_of_allowance(boxes, *claim);
  return true;
}

// More than one other claimant don't fit the page.
void write_claimant_notes() {
  constexpr const char* kTitles[] = {"Other Claimant", "Claimant 3", "Claimant 4"};
  const auto claim = additional_allowance();
  if (!claim || claimants_of(*claim) <= 2) return;
  for (std::size_t i = 0; i < std::size(kTitles); ++i) {
    const auto& [name, first_line, second_line] = apa::kOtherClaimants[i];
    if (claim->text(name).empty()) continue;
    write_allowance_note(kOtherClaimant,
                         strprintf("%s:-\nName   : %s\nAddress:\n%s\n%s\n", kTitles[i], claim->text(name).c_str(),
                                   claim->text(first_line).c_str(), claim->text(second_line).c_str()));
  }
}

namespace credit = childrens_credit_claim;

// False when there is no partner.
bool fill_credit_partner(Boxes& boxes, const Record& claim) {
  std::string surname = claim.text(credit::kPartnersSurname), ni_number = claim.text(credit::kPartnersNiNumber);
  if (const std::string reference = claim.text(credit::kPartnersClientReference); !reference.empty()) {
    const std::int32_t partner = FindClientIdByReference(reference).value_or(0);
    surname = read_client(partner).value_or(ClientRecord()).surname;
    ni_number = read_client_details(partner).value_or(ClientDetails()).ni_number;
  }
  boxes.text(kPartnersSurname, surname);
  boxes.text(kPartnersNiNumber, ni_number);
  return !surname.empty();
}

bool fill_childrens_credit(Boxes& boxes) {
  enum Share { kAll, kHalf, kNone, kPartOfYear };
  const PersonalTax::CTCAllowance allowance(current_client().int_ref(), current_client().tax_year);
  const auto claim = find_year_record(credit::kRecord);
  if (!boxes.has(kCreditClaimed) || !claim || !allowance.get_Calc().IsChildInAgeRange()) return false;
  AllowancesResult given;
  read_result(given);
  if (couples_allowance_replaces_credit(given)) return false;
  const PersonalTax::Data::CTCAllowanceData& data = allowance.get_Data();
  const int share = data.get_Share();
  if (is_positive(data.get_UnusedAmtToClient())) {
    boxes.tick(kTakesUnusedCredit);
    boxes.money(kUnusedCredit, data.get_UnusedAmtToClient());
  }
  if (share == kNone) return false;

  boxes.tick(kCreditClaimed);
  boxes.date(kCreditChildBorn, data.get_ChildDateOfBirth());
  boxes.tick(kGivesUnusedCredit, claim->yes(credit::kTransfersUnusedCredit));
  boxes.tick(kOnlyClaim, claim->yes(credit::kIsOnlyClaim));
  if (claim->letter(credit::kIsOnlyClaim) == 'N') boxes.money(kAgreedAmount, data.get_ClaimAmt());
  if (share == kPartOfYear) {
    boxes.money(kPartYearAmount, data.get_ChildAmtWithClient());
  } else if (fill_credit_partner(boxes, *claim)) {
    const bool partner_has_more = data.get_PartnerStatus() == 1;
    boxes.tick(kHasHigherIncome, data.get_PartnerStatus() == 0);
    boxes.tick(kPartnerHasHigherIncome, partner_has_more);
    const int all = partner_has_more ? kAllToLowerIncome : kAllToHigherIncome;
    boxes.tick(data.get_PartnerClaims() ? kHigherRate : share == kHalf ? kHalfEach : all);
  } else {
    boxes.tick(kHalfEach, share == kHalf);
  }
  return true;
}

bool is_entitled_to_allowances() {
  const Record record = read_year_record(residence::kRecord);
  return record.yes(residence::kIsResident) || record.letter(residence::kIsEntitledToAllowances) != 'N';
}

bool fill_claims(Boxes& boxes) {
  bool claims = fill_blind_person(boxes);
  if (boxes.has(kChild)) {
    claims |= fill_transitional_allowance(boxes);
    claims |= fill_additional_allowance(boxes);
  }
  claims |= fill_couples_allowance(boxes);
  claims |= fill_childrens_credit(boxes);
  return claims;
}

}  // namespace

constexpr Rows kAllowancesRows1997 = k1997, kAllowancesRows2001 = k2001, kChildrensCreditRows = kChildrensCredit,
               kTransferRows = kTransfers;

void write_allowance_note(int entry, std::string_view text) {
  WriteBoxNote(text, kNotes, 0, 0, entry, ReturnPage::MainReturn6);
}

void fill_allowances(Boxes& boxes) {
  boxes.answer(kNo, kYes, is_entitled_to_allowances() && fill_claims(boxes));
  const bool has_loan = read_year_record(student_loan_details::kRecord).yes(student_loan_details::kHasLoan);
  const bool is_non_resident = read_year_record(residence::kRecord).letter(residence::kIsResident) == 'N';
  boxes.answer(kNoStudentLoan, kStudentLoan, has_loan && !is_non_resident);
}

void write_allowance_notes() {
  if (!is_entitled_to_allowances()) return;
  if (IsMegaSet(transitional_allowance())) write_partner_note();
  write_transfer_note();
  write_claimant_notes();
}

}  // namespace quay::forms::main_return
