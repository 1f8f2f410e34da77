#pragma once

namespace quay {

// Tax years in which the tax on gains, or its pages of the return, changed.

inline constexpr int kFirstYearOfSettlorsGainsApart = 2004;  // before, the return asks where the trust is
inline constexpr int kFirstYearOfEntrepreneursRelief = 2009;
inline constexpr int kFirstYearOfGainsBands = 2011;  // from 23 June 2010 the rate depends on what was sold, and when
inline constexpr int kFirstYearOfSeedReinvestment = 2013;
inline constexpr int kFirstYearOfNonResidentsHomes = 2016;
inline constexpr int kFirstYearOfRatesForHomes = 2017;
inline constexpr int kFirstYearOfNonResidentsLand = 2020;             // before, they were taxed on homes alone
inline constexpr int kFirstYearOfInvestorsRelief = 2020;              // three years after the first shares were issued
inline constexpr int kFirstYearOfBusinessAssetDisposalRelief = 2021;  // entrepreneurs' relief by a new name
inline constexpr int kFirstYearOfPropertyReturns = 2021;
inline constexpr int kFirstYearOfCarriedInterestApart = 2025;
inline constexpr int kFirstYearOfCryptoassetsApart = 2025;
inline constexpr int kLastYearOfAttributedGainsApart = 2025;  // later ones join other property, and losses meet them
inline constexpr int kYearOfOctoberRates = 2025;  // from 30 October 2024 every gain bears the rates of homes

}  // namespace quay
