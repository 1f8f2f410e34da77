#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// Of the married couple's allowance. One a year, like all records here.
namespace quay::couples_allowance_details {

inline constexpr YearRecordType kRecord{30001};
inline constexpr auto& layout = fac_layout_4400_6;

inline constexpr AnswerField kMaintainsSeparatedWife{4400};     // of a couple who separated before 6 April 1990
inline constexpr AnswerField kDisclaimsInYearOfMarriage{4402};  // for the additional personal allowance

}  // namespace quay::couples_allowance_details

// The additional personal allowance, for who brings up a child alone.
namespace quay::additional_allowance_claim {

inline constexpr YearRecordType kRecord{30002};
inline constexpr auto& layout = fac_layout_4450_697;

inline constexpr NumberField kChild{4450};
inline constexpr TextField kChildsSurname{4451};
inline constexpr AnswerField kSpouseIsIncapacitated{4460};
inline constexpr TextField kIsShared{4461};
inline constexpr RealField kSharePercent{4480};
inline constexpr TextField kThirdClaimant{4485};
inline constexpr TextField kFourthClaimant{4489};
inline constexpr TextField kChildsForenames{4452};
inline constexpr DateField kChildsDateOfBirth{4453};
inline constexpr AnswerField kChildLivesWithClaimant{4454};
inline constexpr AnswerField kChildIsInEducation{4462};
inline constexpr TextField kPlaceOfEducation[] = {TextField{4510}, TextField{4511}};
// Of each other claimant the name and two lines of address.
inline constexpr TextField kOtherClaimants[3][3] = {{TextField{4481}, TextField{4482}, TextField{4483}},
                                                    {kThirdClaimant, TextField{4486}, TextField{4487}},
                                                    {kFourthClaimant, TextField{4490}, TextField{4491}}};
inline constexpr NumberField kDaysWithClaimant{4493};
inline constexpr NumberField kDaysWithOthers{4494};

}  // namespace quay::additional_allowance_claim

// For the blind person's allowance.
namespace quay::blind_registration {

inline constexpr YearRecordType kRecord{30003};
inline constexpr auto& layout = fac_layout_4550_45;

inline constexpr TextField kAuthority{4550};
inline constexpr DateField kRegistered{4551};

}  // namespace quay::blind_registration

// To transfer what the client can't use of the married couple's allowance.
namespace quay::surplus_allowance_claim {

inline constexpr YearRecordType kRecord{30004};
inline constexpr auto& layout = fac_layout_4600_16;

inline constexpr AnswerField kIsClaimed{4600};

}  // namespace quay::surplus_allowance_claim

// Given when wives came to be taxed by themselves.
namespace quay::wifes_transitional_allowance {

inline constexpr YearRecordType kRecord{30013};
inline constexpr auto& layout = fac_layout_6600_10;

inline constexpr MoneyField kAmount{6600};

}  // namespace quay::wifes_transitional_allowance

// What the return says of a claim to children's tax credit, beyond CTCAllowanceData.
namespace quay::childrens_credit_claim {

inline constexpr YearRecordType kRecord{30021};
inline constexpr auto& layout = fac_layout_9449_160;

inline constexpr TextField kPartnersClientReference{9449};
inline constexpr TextField kPartnersSurname{9451};  // of a partner who is no client, like the next
inline constexpr TextField kPartnersNiNumber{9452};
inline constexpr AnswerField kIsOnlyClaim{9456};  // 'N': somebody else claims for the child too
inline constexpr AnswerField kTransfersUnusedCredit{9462};

}  // namespace quay::childrens_credit_claim

// For other modules, of a client who claims the married couple's allowance from 2001: the marriage that brings it.
namespace quay::couples_marriage_page {

inline constexpr ReturnRecordType kRecord{120};
inline constexpr auto& layout = fac_layout_47000_8;

inline constexpr NumberField kSecondPartner{47000};
inline constexpr DateField kMarried{47005};

}  // namespace quay::couples_marriage_page

// For other modules: what the return says of the married couple's allowance.
namespace quay::couples_allowance_page {

inline constexpr ReturnRecordType kRecord{127};
inline constexpr auto& layout = fac_layout_50050_16;

inline constexpr NumberField kIsEntitled{50050};  // 1 or 0, like the next
inline constexpr NumberField kTransfersSurplus{50055};
inline constexpr DateField kMarriedInYear{50060};
inline constexpr DateField kElderlySpouseBorn{50065};

}  // namespace quay::couples_allowance_page
