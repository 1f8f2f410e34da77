#pragma once

namespace quay {

// Tax years in which the law or the return changed for more than one subject. A tax year is known by the year in which
// it ends: 2024 runs from 6 April 2023 to 5 April 2024. A year that matters to one file only is named there.

inline constexpr int kFirstTaxYear = 1997;                    // of Self Assessment
inline constexpr int kFirstYearOfOwnRateForHomeLoans = 1999;  // before: that of the married couple's allowance
inline constexpr int kFirstYearOfWorksheets = 2000;           // before: the working sheets of the paper return
inline constexpr int kFirstYearOfDividendRates = 2000;        // before: the lower rate, as on savings
inline constexpr int kFirstYearOfTaxCalculationGuide = 2001;  // the worksheets follow HMRC's guide to the calculation

// The return was designed anew: whole pounds, no printed facsimile, and the tax by computation files.
inline constexpr int kFirstYearOfNewReturn = 2008;
inline constexpr int kFirstYearInPounds = kFirstYearOfNewReturn;

inline constexpr int kFirstYearOfChildBenefitCharge = 2013;
inline constexpr int kFirstYearOfReliefsCap = 2014;     // ITA 2007 s24A
inline constexpr int kFirstYearOfSplitYearDate = 2015;  // in place of the days of coming and leaving
inline constexpr int kFirstYearOfInvestmentDetails = 2015;
inline constexpr int kFirstYearOfClass2InReturn = 2016;
inline constexpr int kFirstYearOfMarriageAllowance = 2016;  // ITA 2007 s55A

// Interest is paid without tax taken off and dividends without a tax credit; both get an allowance instead.
inline constexpr int kFirstYearOfSavingsAllowance = 2017;
inline constexpr int kFirstYearOfDividendAllowance = 2017;
inline constexpr int kFirstYearOfScottishRates = 2017;
inline constexpr int kFirstYearOfRestrictedFinanceCosts = 2018;  // ITTOIA 2005 s272A
inline constexpr int kFirstYearOfScottishBands = 2019;
inline constexpr int kFirstYearOfPostgraduateLoans = 2020;

inline constexpr int kTransitionYear = 2024;  // from basis periods to the tax year: FA 2022 Sch 1
inline constexpr int kFirstYearOfTaxYearBasis = 2025;
inline constexpr int kFirstYearOfWinterPaymentCharge = 2026;
inline constexpr int kFirstYearOfReliefForNewResidents = 2026;  // in place of the remittance basis

}  // namespace quay
