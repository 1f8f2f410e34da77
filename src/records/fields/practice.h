#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// How the practice wants its reports. Among its options: key {kKind, 0}.
namespace quay::practice_report_options {

inline constexpr int kKind = 19;
inline constexpr auto& layout = fac_layout_154_14;

inline constexpr AnswerField kFooterHasTime{154};

}  // namespace quay::practice_report_options

// How it wants its printed returns.
namespace quay::practice_return_options {

inline constexpr int kKind = 16;
inline constexpr auto& layout = fac_layout_965_16;

inline constexpr AnswerField kPageReference{965};  // at the top of each page; any other choice is the tax reference
inline constexpr char kClientReference = 1, kNoReference = 3;
inline constexpr AnswerField kShowsUsualIssueDate{970};
inline constexpr AnswerField kAgentIsContact{971};  // unless 'N'

}  // namespace quay::practice_return_options

// What becomes of a repayment to a client who hasn't said.
namespace quay::practice_repayments {

inline constexpr int kKind = 13;
inline constexpr auto& layout = fac_layout_901_111;

inline constexpr AnswerField kPayee{901};
inline constexpr char kToClient = 1, kToPractice = 2, kToPracticesAccount = 3;
inline constexpr TextField kBank{902};
inline constexpr TextField kAccountHolder{903};
inline constexpr TextField kAccountNumber{904};
inline constexpr TextField kSortCode{905};
inline constexpr TextField kReference{906};
inline constexpr AnswerField kWhenToClaim{907};
inline constexpr char kAlwaysClaim = 1, kClaimWhenOverpaid = 2;

}  // namespace quay::practice_repayments
