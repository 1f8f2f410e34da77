#pragma once

#include <array>

#include "records/layouts.h"
#include "records/record_types.h"

// Something that happened to an option on the employer's shares.
namespace quay::share_option {

inline constexpr YearRecordType kRecord{92};
inline constexpr auto& layout = fac_layout_7250_194;

inline constexpr TextField kScheme{7250};
inline constexpr AnswerField kIsUnlisted{7252};  // the shares
inline constexpr NumberField kKind{7253};
inline constexpr NumberField kEvent{7254};
inline constexpr MoneyField kAmount{7261};          // taxable
inline constexpr AnswerField kIsInPay{7363};        // so it is taxed with the employment
inline constexpr MoneyField kTaxPaidOnGrant{7264};  // until 2013

// How the amount came about, for the printed return.
inline constexpr TextField kClassOfShare{7251};
inline constexpr DateField kGranted{7255};
inline constexpr DateField kExercised{7256};
inline constexpr RealField kShares{7257};
inline constexpr MoneyField kExercisePrice{7258};
inline constexpr MoneyField kPaidForOption{7259};
inline constexpr MoneyField kValue{7260};  // of a share at the event; of a release, what was received

enum Kind { kSavingsRelated = 1, kApproved = 2, kUnapproved = 3 };
enum Event { kExercise = 1, kRelease = 2, kGrant = 3 };

}  // namespace quay::share_option

// The same under the enterprise management incentives. Its events are those of share_option, without the grant.
namespace quay::management_incentive_option {

inline constexpr YearRecordType kRecord{104};
inline constexpr auto& layout = fac_layout_9100_336;

inline constexpr TextField kScheme{9100};
inline constexpr AnswerField kIsUnlisted{9102};
inline constexpr NumberField kEvent{9103};
inline constexpr MoneyField kAmount{9117};
inline constexpr AnswerField kIsInPay{9115};
inline constexpr MoneyField kTaxPaidOnGrant{9113};  // until 2013

// How the amount came about, for the printed return.
inline constexpr TextField kClassOfShare{9101};
inline constexpr DateField kGranted{9104};
inline constexpr DateField kExercised{9107};
inline constexpr RealField kShares{9108};
inline constexpr MoneyField kExercisePrice{9105};
inline constexpr MoneyField kPaidForOption{9106};
inline constexpr MoneyField kValueAtGrant{9109};
inline constexpr MoneyField kValueAtExercise{9110};
inline constexpr MoneyField kValueWhenDisqualified{9111};
inline constexpr MoneyField kReceived{9112};

}  // namespace quay::management_incentive_option

// Shares that left an approved plan early. From 2001.
namespace quay::share_incentive_plan {

inline constexpr YearRecordType kRecord{105};
inline constexpr auto& layout = fac_layout_9150_276;

inline constexpr TextField kScheme{9150};
inline constexpr AnswerField kIsUnlisted{9152};
inline constexpr MoneyField kAmount{9157};

// How the amount came about, for the printed return.
inline constexpr TextField kClassOfShare{9151};
inline constexpr DateField kDate{9153};
inline constexpr RealField kShares{9154};
inline constexpr MoneyField kValue{9155};

}  // namespace quay::share_incentive_plan

// Shares that came from the employment without an option.
namespace quay::shares_acquired {

inline constexpr YearRecordType kRecord{93};
inline constexpr auto& layout = fac_layout_7300_539;

inline constexpr TextField kScheme{7300};
inline constexpr AnswerField kIsUnlisted{7302};
inline constexpr NumberField kEvent{7303};
inline constexpr MoneyField kAmount{7313};
inline constexpr AnswerField kHasOtherAmount{7315};  // which counts instead
inline constexpr MoneyField kOtherAmount{7317};
inline constexpr AnswerField kIsInPay{7314};

// How the amount came about, for the printed return.
inline constexpr TextField kClassOfShare{7301};
inline constexpr DateField kDate{7304};
inline constexpr RealField kShares{7305};
inline constexpr MoneyField kPaid{7306};
inline constexpr MoneyField kValue{7307};
inline constexpr std::array kNature{TextField(7308), TextField(7309), TextField(7310), TextField(7311),
                                    TextField(7312)};

enum Event { kAcquired = 1, kAsBenefit = 2, kLaterCharge = 3 };

}  // namespace quay::shares_acquired

// Taxable amounts from share schemes and options, of all employments.
namespace quay::share_schemes_page {

inline constexpr ReturnRecordType kRecord{3};
inline constexpr auto& layout = fac_layout_32010_906;

// A line of the summary. It has room for the name of one scheme.
struct Line {
  TextField scheme;
  AnswerField is_unlisted;
  MoneyField amount;
  int box_index;
};
constexpr Line line(int scheme, int box_index) {
  return {TextField(scheme), AnswerField(scheme + 5), MoneyField(scheme + 10), box_index};
}
inline constexpr Line kSavingsRelatedExercise = line(32010, 0);
inline constexpr Line kSavingsRelatedRelease = line(32025, 3);
inline constexpr Line kApprovedExercise = line(32040, 6);
inline constexpr Line kApprovedRelease = line(32055, 9);
inline constexpr Line kUnapprovedGrant = line(32070, 12);
inline constexpr Line kUnapprovedExercise = line(32085, 15);
inline constexpr Line kUnapprovedRelease = line(32100, 18);
inline constexpr Line kSharesAcquired = line(32120, 21);
inline constexpr Line kSharesAsBenefits = line(32135, 24);
inline constexpr Line kLaterCharges = line(32150, 27);
inline constexpr Line kManagementIncentiveExercise = line(32170, 34);
inline constexpr Line kManagementIncentiveRelease = line(32185, 37);
inline constexpr Line kIncentivePlans = line(32200, 40);
inline constexpr std::array kLines{
    kSavingsRelatedExercise,      kSavingsRelatedRelease,      kApprovedExercise, kApprovedRelease,  kUnapprovedGrant,
    kUnapprovedExercise,          kUnapprovedRelease,          kSharesAcquired,   kSharesAsBenefits, kLaterCharges,
    kManagementIncentiveExercise, kManagementIncentiveRelease, kIncentivePlans};

inline constexpr MoneyField kTotal{32162};
inline constexpr MoneyField kInPay{32163};
inline constexpr MoneyField kTaxableAmount{32165};
inline constexpr MoneyField kTaxPaid{32215};  // on the grant of options

}  // namespace quay::share_schemes_page
