#pragma once

#include <array>

#include "records/layouts.h"
#include "records/record_types.h"

// A loan for the client's home, until 2000. Here and below, three types share a layout and count alike.
namespace quay::home_loan {

inline constexpr std::array kRecords{YearRecordType{10002}, YearRecordType{10003}, YearRecordType{10004}};
inline constexpr auto& layout = fac_layout_2750_109;

inline constexpr MoneyField kInterest{2766};
inline constexpr AnswerField kHadReliefAtSource{2752};

}  // namespace quay::home_loan

namespace quay::qualifying_loan {

inline constexpr std::array kRecords{YearRecordType{10006}, YearRecordType{10007}, YearRecordType{10008}};
inline constexpr auto& layout = fac_layout_2850_93;

inline constexpr MoneyField kInterest{2858};
inline constexpr AnswerField kHadReliefAtSource{2852};

}  // namespace quay::qualifying_loan

// A qualifying loan that tells what it is for.
namespace quay::loan_by_purpose {

inline constexpr std::array kRecords{YearRecordType{10010}, YearRecordType{10011}, YearRecordType{10012}};
inline constexpr auto& layout = fac_layout_2950_146;

inline constexpr MoneyField kInterest{2959};
inline constexpr AnswerField kHadReliefAtSource{2952};
inline constexpr NumberField kPurpose{2953};

inline constexpr int kResidentialProperty = 8;  // of a partnership

}  // namespace quay::loan_by_purpose

// For shares of a venture capital trust.
namespace quay::vct_subscription {

inline constexpr YearRecordType kRecord{10034};
inline constexpr auto& layout = fac_layout_6352_22;

inline constexpr MoneyField kAmount{6352};
inline constexpr NumberField kTaxYear{6353};

}  // namespace quay::vct_subscription

// A company of the enterprise investment scheme, or of the seed scheme; below it the subscriptions for its shares.
namespace quay::enterprise_company {

inline constexpr YearRecordType kOfEis{10028};
inline constexpr YearRecordType kOfSeis{10045};
inline constexpr auto& layout = fac_layout_4000_125;

inline constexpr TextField kName{4000};
inline constexpr TextField kReference{4008};

}  // namespace quay::enterprise_company

namespace quay::enterprise_subscription {

inline constexpr YearRecordType kOfEis{10029};
inline constexpr YearRecordType kOfSeis{10046};
inline constexpr auto& layout = fac_layout_4050_32;

inline constexpr MoneyField kAmount{4052};
inline constexpr MoneyField kCarriedBack{4053};  // part of it that counts in the year before
inline constexpr NumberField kTaxYear{4054};

}  // namespace quay::enterprise_subscription

namespace quay::community_investment {

inline constexpr YearRecordType kRecord{10044};
inline constexpr auto& layout = fac_layout_10300_64;

inline constexpr DateField kDate{10301};
inline constexpr MoneyField kAmount{10302};

}  // namespace quay::community_investment

// Of a trade that has ended.
namespace quay::post_cessation_expenses {

inline constexpr YearRecordType kRecord{10036};
inline constexpr auto& layout = fac_layout_7400_210;

inline constexpr MoneyField kAmount{7407};
inline constexpr MoneyField kReduction{7408};
inline constexpr MoneyField kFurtherReduction{7409};

}  // namespace quay::post_cessation_expenses

namespace quay::discounted_security_loss {

inline constexpr YearRecordType kRecord{10037};
inline constexpr auto& layout = fac_layout_7450_186;

inline constexpr MoneyField kAmount{7456};

}  // namespace quay::discounted_security_loss

namespace quay::death_benefit_payment {

inline constexpr YearRecordType kRecord{30005};
inline constexpr auto& layout = fac_layout_4654_73;

inline constexpr NumberField kPayee{4651};
inline constexpr MoneyField kAmount{4652};

enum Payee { kTradeUnion = 1, kFriendlySociety = 2, kWidowsAndOrphansScheme = 3 };

}  // namespace quay::death_benefit_payment

// Relief on their redemption. One a year.
namespace quay::bonus_securities {

inline constexpr YearRecordType kRecord{30020};
inline constexpr auto& layout = fac_layout_9200_14;

inline constexpr MoneyField kRelief{9200};

}  // namespace quay::bonus_securities

namespace quay::vocational_training {

inline constexpr YearRecordType kRecord{10032};
inline constexpr auto& layout = fac_layout_5950_16;

inline constexpr MoneyField kPaid{5950};
inline constexpr AnswerField kIsLeftOut{5952};  // from 2000

}  // namespace quay::vocational_training
