#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// An account or holding abroad that pays interest or dividends.
namespace quay::foreign_security {

inline constexpr YearRecordType kRecord{26};
inline constexpr auto& layout = fac_layout_1050_284;

inline constexpr TextField kName{1050};
inline constexpr DateField kBegan{1054};
inline constexpr DateField kEnded{1055};
inline constexpr MoneyField kPriorYearIncome{1057};
inline constexpr MoneyField kPriorYearTax{1058};
inline constexpr AnswerField kTaxpayerElection{1059};
inline constexpr AnswerField kRevenueElection{1060};
inline constexpr TextField kCountryUntil2007{1061};
inline constexpr TextField kCountry{1065};
inline constexpr AnswerField kClaimsForeignTaxRelief{1062};
inline constexpr AnswerField kKind{1063};
inline constexpr AnswerField kHasNoTaxCredit{1066};  // of dividends, from 2009 to 2016
inline constexpr AnswerField kIsRemitted{1067};
inline constexpr AnswerField kClaimsReliefForNewResidents{1069};

enum Kind : char {
  kInterest = '1',
  kDividends = '2',
  kRemittedInterest = '3',
  kRemittedDividends = '4',
  // Of older records: remitted when the client may use the remittance basis.
  kInterestByResidence = 'I',
  kDividendsByResidence = 'D'
};

}  // namespace quay::foreign_security

namespace quay::foreign_security_income {

inline constexpr YearRecordType kRecord{27};
inline constexpr auto& layout = fac_layout_1105_66;

inline constexpr MoneyField kGross{1100};
inline constexpr MoneyField kForeignTax{1101};
inline constexpr MoneyField kUkTax{1104};
inline constexpr AnswerField kAroseWithTaxCredit{1106};  // a dividend that was remitted later

}  // namespace quay::foreign_security_income

namespace quay::foreign_pension {

inline constexpr YearRecordType kRecord{28};
inline constexpr auto& layout = fac_layout_1150_284;

inline constexpr TextField kName{1150};
inline constexpr DateField kBegan{1154};
inline constexpr DateField kEnded{1155};
inline constexpr MoneyField kPriorYearIncome{1157};
inline constexpr MoneyField kPriorYearTax{1158};
inline constexpr AnswerField kTaxpayerElection{1159};
inline constexpr AnswerField kRevenueElection{1160};
inline constexpr TextField kCountryUntil2007{1161};
inline constexpr TextField kCountry{1164};
inline constexpr AnswerField kClaimsForeignTaxRelief{1162};
inline constexpr AnswerField kHasTenthDeducted{1163};  // unless it says 'N'
inline constexpr AnswerField kClaimsReliefForNewResidents{1166};

}  // namespace quay::foreign_pension

namespace quay::foreign_pension_payment {

inline constexpr YearRecordType kRecord{29};
inline constexpr auto& layout = fac_layout_1200_66;

inline constexpr MoneyField kGross{1200};
inline constexpr MoneyField kForeignTax{1201};
inline constexpr MoneyField kUkTax{1204};

}  // namespace quay::foreign_pension_payment

// Of social security.
namespace quay::foreign_benefit {

inline constexpr YearRecordType kRecord{83};
inline constexpr auto& layout = fac_layout_6800_284;

inline constexpr TextField kName{6800};
inline constexpr DateField kBegan{6804};
inline constexpr DateField kEnded{6805};
inline constexpr MoneyField kPriorYearIncome{6807};
inline constexpr MoneyField kPriorYearTax{6808};
inline constexpr AnswerField kTaxpayerElection{6809};
inline constexpr AnswerField kRevenueElection{6810};
inline constexpr TextField kCountryUntil2007{6811};
inline constexpr TextField kCountry{6813};
inline constexpr AnswerField kClaimsForeignTaxRelief{6812};
inline constexpr AnswerField kClaimsReliefForNewResidents{6814};

}  // namespace quay::foreign_benefit

namespace quay::foreign_benefit_payment {

inline constexpr YearRecordType kRecord{84};
inline constexpr auto& layout = fac_layout_6850_66;

inline constexpr MoneyField kGross{6850};
inline constexpr MoneyField kForeignTax{6851};
inline constexpr MoneyField kUkTax{6854};

}  // namespace quay::foreign_benefit_payment

// An offshore fund or a trust abroad, until 2025.
namespace quay::offshore_source {

inline constexpr YearRecordType kRecord{85};
inline constexpr auto& layout = fac_layout_6900_232;

inline constexpr TextField kName{6900};

}  // namespace quay::offshore_source

namespace quay::offshore_amount {

inline constexpr YearRecordType kRecord{86};
inline constexpr auto& layout = fac_layout_6950_28;

inline constexpr MoneyField kAmount{6951};

}  // namespace quay::offshore_amount

// A trust or company abroad whose income is taxed on the client, who transferred assets to it.
namespace quay::foreign_entity {

inline constexpr YearRecordType kRecord{98};
inline constexpr auto& layout = fac_layout_8650_284;

inline constexpr TextField kCountryUntil2007{8657};
inline constexpr TextField kCountry{8660};
inline constexpr AnswerField kClaimsForeignTaxRelief{8658};
inline constexpr AnswerField kKind{8659};
inline constexpr AnswerField kClaimsReliefForNewResidents{8662};

enum Kind : char { kDividends = 'D', kBenefit = 'B' };  // any other letter: other income

}  // namespace quay::foreign_entity

namespace quay::foreign_entity_income {

inline constexpr YearRecordType kRecord{99};
inline constexpr auto& layout = fac_layout_8700_66;

inline constexpr MoneyField kGross{8700};
inline constexpr MoneyField kForeignTax{8701};
inline constexpr MoneyField kUkTax{8704};
inline constexpr MoneyField kFinanceCosts{8705};  // of homes that it lets

}  // namespace quay::foreign_entity_income

// From 2026 like all that follow: a trust abroad in which the client, its settlor, has an interest.
namespace quay::settlor_trust {

inline constexpr YearRecordType kRecord{182};
inline constexpr auto& layout = fac_layout_8900_284;

inline constexpr TextField kCountry{8910};
inline constexpr AnswerField kClaimsForeignTaxRelief{8908};
inline constexpr AnswerField kClaimsReliefForNewResidents{8909};

}  // namespace quay::settlor_trust

namespace quay::settlor_trust_income {

inline constexpr YearRecordType kRecord{183};
inline constexpr auto& layout = fac_layout_8950_66;

inline constexpr MoneyField kGross{8950};
inline constexpr MoneyField kForeignTax{8951};
inline constexpr MoneyField kUkTax{8954};
inline constexpr MoneyField kFinanceCosts{8955};

}  // namespace quay::settlor_trust_income

// The savings or dividends of such a trust.
namespace quay::settlor_trust_investment {

inline constexpr YearRecordType kRecord{186};
inline constexpr auto& layout = fac_layout_12800_284;

inline constexpr TextField kCountry{12810};
inline constexpr AnswerField kKind{12811};  // foreign_entity::kDividends, else savings
inline constexpr AnswerField kClaimsForeignTaxRelief{12808};
inline constexpr AnswerField kClaimsReliefForNewResidents{12809};

}  // namespace quay::settlor_trust_investment

namespace quay::settlor_trust_investment_income {

inline constexpr YearRecordType kRecord{187};
inline constexpr auto& layout = fac_layout_12850_66;

inline constexpr MoneyField kGross{12850};
inline constexpr MoneyField kForeignTax{12851};
inline constexpr MoneyField kUkTax{12854};

}  // namespace quay::settlor_trust_investment_income

namespace quay::offshore_fund {

inline constexpr YearRecordType kRecord{184};
inline constexpr auto& layout = fac_layout_12700_284;

inline constexpr AnswerField kClaimsReliefForNewResidents{12706};

}  // namespace quay::offshore_fund

namespace quay::offshore_fund_amount {

inline constexpr YearRecordType kRecord{185};
inline constexpr auto& layout = fac_layout_12751_66;

inline constexpr MoneyField kAmount{12751};

}  // namespace quay::offshore_fund_amount

// A trust abroad that paid capital to its settlor.
namespace quay::capital_sum_trust {

inline constexpr YearRecordType kRecord{188};
inline constexpr auto& layout = fac_layout_12900_284;

inline constexpr AnswerField kClaimsReliefForNewResidents{12906};

}  // namespace quay::capital_sum_trust

namespace quay::capital_sum_trust_amount {

inline constexpr YearRecordType kRecord{189};
inline constexpr auto& layout = fac_layout_12951_66;

inline constexpr MoneyField kAmount{12951};

}  // namespace quay::capital_sum_trust_amount

namespace quay::foreign_non_trade_source {

inline constexpr YearRecordType kRecord{190};
inline constexpr auto& layout = fac_layout_14000_284;

inline constexpr AnswerField kClaimsReliefForNewResidents{14006};

}  // namespace quay::foreign_non_trade_source

namespace quay::foreign_non_trade_source_amount {

inline constexpr YearRecordType kRecord{191};
inline constexpr auto& layout = fac_layout_14051_66;

inline constexpr MoneyField kAmount{14051};

}  // namespace quay::foreign_non_trade_source_amount

namespace quay::foreign_discretionary_trust {

inline constexpr YearRecordType kRecord{193};
inline constexpr auto& layout = fac_layout_14100_284;

inline constexpr AnswerField kClaimsReliefForNewResidents{14106};

}  // namespace quay::foreign_discretionary_trust

namespace quay::foreign_discretionary_trust_amount {

inline constexpr YearRecordType kRecord{194};
inline constexpr auto& layout = fac_layout_14151_66;

inline constexpr MoneyField kAmount{14151};

}  // namespace quay::foreign_discretionary_trust_amount

// From a trust or another person abroad.
namespace quay::benefit_from_abroad {

inline constexpr YearRecordType kRecord{195};
inline constexpr auto& layout = fac_layout_14200_284;

inline constexpr NumberField kKind{14200};  // a ForeignBenefit of store/foreign_totals.h
inline constexpr AnswerField kClaimsReliefForNewResidents{14207};

}  // namespace quay::benefit_from_abroad

namespace quay::benefit_from_abroad_amount {

inline constexpr YearRecordType kRecord{196};
inline constexpr auto& layout = fac_layout_14251_66;

inline constexpr MoneyField kAmount{14251};

}  // namespace quay::benefit_from_abroad_amount
