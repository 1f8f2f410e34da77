#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// A bank or the like that pays interest without tax; below it its accounts, and below those their interest.
namespace quay::savings_institution {

inline constexpr YearRecordType kRecord{20};
inline constexpr auto& layout = fac_layout_750_275;

inline constexpr TextField kName{750};
inline constexpr TextField kSortCode{758};

}  // namespace quay::savings_institution

namespace quay::building_society {

inline constexpr YearRecordType kRecord{21};
inline constexpr auto& layout = fac_layout_800_296;

inline constexpr TextField kName{800};
inline constexpr TextField kReference{808};
inline constexpr TextField kSortCode{809};

}  // namespace quay::building_society

// Here and below, the prior year's income and the elections matter until 1997: prepare/assessed_income.h.
namespace quay::untaxed_account {

inline constexpr YearRecordType kRecord{22};
inline constexpr auto& layout = fac_layout_757_171;

inline constexpr TextField kNumber{4854};
inline constexpr DateField kOpened{4852};
inline constexpr DateField kClosed{4853};
inline constexpr MoneyField kPriorYearIncome{4855};
inline constexpr AnswerField kTaxpayerElection{4856};
inline constexpr AnswerField kRevenueElection{4857};

}  // namespace quay::untaxed_account

namespace quay::untaxed_account_interest {

inline constexpr YearRecordType kRecord{67};
inline constexpr auto& layout = fac_layout_757_36;

inline constexpr MoneyField kAmount{902};

}  // namespace quay::untaxed_account_interest

// An account whose interest is taxed at source, unless it says otherwise.
namespace quay::taxed_account {

inline constexpr YearRecordType kOfBank{32};
inline constexpr YearRecordType kOfBuildingSociety{33};
inline constexpr YearRecordType kOfDepositTaker{34};
inline constexpr YearRecordType kOfOtherPayer{35};
inline constexpr auto& layout = fac_layout_757_179;

inline constexpr AnswerField kIsPaidGross{1304};

}  // namespace quay::taxed_account

namespace quay::taxed_account_interest {

inline constexpr YearRecordType kOfBank{79};
inline constexpr YearRecordType kOfBuildingSociety{80};
inline constexpr YearRecordType kOfDepositTaker{81};
inline constexpr YearRecordType kOfOtherPayer{82};
inline constexpr auto& layout = fac_layout_757_54;

inline constexpr MoneyField kNet{1302};
inline constexpr MoneyField kTax{1306};
inline constexpr MoneyField kPaidGross{1305};

}  // namespace quay::taxed_account_interest

namespace quay::unit_trust {

inline constexpr YearRecordType kRecord{40};

}  // namespace quay::unit_trust

namespace quay::unit_trust_interest {

inline constexpr YearRecordType kRecord{47};
inline constexpr auto& layout = fac_layout_1600_40;

inline constexpr MoneyField kGross{1601};
inline constexpr MoneyField kTax{1602};

}  // namespace quay::unit_trust_interest

// An account or bond of National Savings.
namespace quay::national_savings {

inline constexpr YearRecordType kRecord{19};
inline constexpr auto& layout = fac_layout_850_181;

inline constexpr TextField kName{850};
inline constexpr TextField kNumber{855};
inline constexpr NumberField kKind{851};
inline constexpr DateField kOpened{852};
inline constexpr DateField kClosed{853};
inline constexpr MoneyField kPriorYearIncome{856};
inline constexpr AnswerField kTaxpayerElection{857};
inline constexpr AnswerField kRevenueElection{858};

enum Kind { kOrdinaryAccount = 1, kTaxedBonds = 6 };  // any other pays without tax

}  // namespace quay::national_savings

namespace quay::national_savings_interest {

inline constexpr YearRecordType kRecord{66};
inline constexpr auto& layout = fac_layout_4802_42;

inline constexpr MoneyField kAmount{4800};  // of taxed bonds, after tax
inline constexpr MoneyField kTax{4803};

}  // namespace quay::national_savings_interest

// A purchased life annuity.
namespace quay::life_annuity {

inline constexpr YearRecordType kRecord{43};

}  // namespace quay::life_annuity

namespace quay::life_annuity_payment {

inline constexpr YearRecordType kRecord{50};
inline constexpr auto& layout = fac_layout_2200_32;

inline constexpr MoneyField kGross{2201};
inline constexpr MoneyField kTax{2202};

}  // namespace quay::life_annuity_payment

namespace quay::interest_security {

inline constexpr YearRecordType kOfGovernment{42};
inline constexpr YearRecordType kOfOtherIssuer{77};

}  // namespace quay::interest_security

namespace quay::security_interest {

inline constexpr YearRecordType kOfGovernment{49};
inline constexpr YearRecordType kOfOtherIssuer{78};
inline constexpr auto& layout = fac_layout_1800_40;

inline constexpr MoneyField kGross{1801};
inline constexpr MoneyField kTax{1802};

}  // namespace quay::security_interest

// A loan on which the client receives interest.
namespace quay::loan_made {

inline constexpr YearRecordType kRecord{41};

}  // namespace quay::loan_made

namespace quay::loan_made_interest {

inline constexpr YearRecordType kRecord{48};
inline constexpr auto& layout = fac_layout_1700_32;

inline constexpr MoneyField kGross{1701};
inline constexpr MoneyField kTax{1702};

}  // namespace quay::loan_made_interest

// Any other source of interest that is paid without tax.
namespace quay::untaxed_source {

inline constexpr YearRecordType kRecord{24};
inline constexpr auto& layout = fac_layout_950_249;

inline constexpr TextField kName{950};
inline constexpr DateField kBegan{954};
inline constexpr DateField kEnded{955};
inline constexpr MoneyField kPriorYearIncome{957};
inline constexpr AnswerField kTaxpayerElection{958};
inline constexpr AnswerField kRevenueElection{959};

}  // namespace quay::untaxed_source

namespace quay::untaxed_source_interest {

inline constexpr YearRecordType kRecord{25};
inline constexpr auto& layout = fac_layout_1002_32;

inline constexpr MoneyField kAmount{1000};

}  // namespace quay::untaxed_source_interest

// Interest that had accrued on securities when they changed hands. Both amounts count.
namespace quay::accrued_income_charge {

inline constexpr YearRecordType kRecord{64};
inline constexpr auto& layout = fac_layout_3150_58;

inline constexpr MoneyField kAmount{3152};
inline constexpr MoneyField kFurtherAmount{3153};

}  // namespace quay::accrued_income_charge

namespace quay::accrued_income_relief {

inline constexpr YearRecordType kRecord{10014};
inline constexpr auto& layout = fac_layout_3250_54;

inline constexpr MoneyField kAmount{3252};
inline constexpr MoneyField kFurtherAmount{3253};

}  // namespace quay::accrued_income_relief
