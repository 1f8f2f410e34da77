#pragma once

#include <string_view>

#include "forms/core/form.h"

// Question 16, as allowances.cpp and couples_allowance.cpp share it.
namespace quay::forms::main_return {
namespace allowance_box {

struct SpouseBoxes {
  int spouse, married, spouses_reference, all, half;
};
inline constexpr SpouseBoxes kOfHusband{6, 7, 10, 11, 9}, kOfWife{13, 12, 15, 16, 14};

enum Entry {
  kBlindSince = 2,
  kBlindAuthority,
  kClaimsTransitional,
  kTransitionalAmount,
  kSpouseBorn = 8,
  kChild = 17,
  kChildBorn,
  kChildAtHome,
  kChildsEducation,
  kOtherClaimant,
  kSharePercent,
  kDaysWithTaxpayer,
  kDaysWithOthers,
  kCreditChildBorn = 25,
  kCreditClaimed,
  kOnlyClaim,
  kAgreedAmount,
  kPartnersSurname,
  kPartnersNiNumber,
  kHasHigherIncome,
  kPartnerHasHigherIncome,
  kHigherRate,
  kAllToHigherIncome,
  kHalfEach,
  kAllToLowerIncome,
  kPartYearAmount,
  kTakesUnusedCredit,
  kGivesUnusedCredit,
  kUnusedCredit,
  kMarriedInYear = 41,
  kGivesSurplus,
  kTakesSurplus,
  kSurplusBlind,
  kSurplusCouples,
  kSpouseIncapacitated,
  kBornBefore1935 = 47,
  kOlderSpouseBorn,
  kFormerSpouseBorn,
  kNoStudentLoan,
  kStudentLoan
};

}  // namespace allowance_box

void write_allowance_note(int entry, std::string_view text);

// The married couple's allowance, and what spouses transfer. True when something is claimed.
bool fill_couples_allowance(Boxes& boxes);
void write_partner_note();   // for the transitional allowance
void write_transfer_note();  // for surplus allowances

}  // namespace quay::forms::main_return
