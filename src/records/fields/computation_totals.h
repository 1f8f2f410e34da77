#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What a client's last computation of a year printed: reports/client_totals.h.
namespace quay::computation_totals {

inline constexpr auto& layout = fac_layout_1001_1256;

inline constexpr TextField kProgressStamp{1};
inline constexpr MoneyField kPropertyIncome{2};  // gross, like the next three
inline constexpr RealField kTradingIncome{3};
inline constexpr MoneyField kForeignPropertyIncome{4};
inline constexpr MoneyField kAllIncome{5};
inline constexpr NumberField kResidence{6};
inline constexpr NumberField kTaxpayerStatus{7};
inline constexpr DateField kStoredDay{8};
inline constexpr NumberField kStoredSecond{9};

// Lines of the computation. Those that their caption finds stand in the table of reports/computation_report.cpp.
inline constexpr MoneyField kTotalIncome{1017};
inline constexpr MoneyField kCouplesAllowanceTransferred{1102};  // below zero: given to the partner
inline constexpr MoneyField kMaintenanceRelief{1108};
inline constexpr MoneyField kInvestments{1109};
inline constexpr MoneyField kPensionPayments{1207};
inline constexpr MoneyField kTotalDeductions{1213};
inline constexpr MoneyField kNetIncome{1250};
inline constexpr MoneyField kTaxableIncome{1306};
inline constexpr MoneyField kIncomeAtStartingRate{1401};
inline constexpr MoneyField kTaxAtStartingRate{1402};
inline constexpr MoneyField kIncomeAtDividendRate{1403};
inline constexpr MoneyField kTaxAtDividendRate{1404};
inline constexpr MoneyField kTaxAtSavingsRate{1406};
inline constexpr MoneyField kIncomeAtBasicRate{1407};
inline constexpr MoneyField kTaxAtBasicRate{1408};
inline constexpr MoneyField kIncomeAtDividendUpperRate{1409};
inline constexpr MoneyField kTaxAtDividendUpperRate{1410};
inline constexpr MoneyField kIncomeAtHigherRate{1411};
inline constexpr MoneyField kTaxAtHigherRate{1412};
inline constexpr MoneyField kIncomeTaxDue{1413};
inline constexpr MoneyField kIncomeAtDividendAdditionalRate{1414};
inline constexpr MoneyField kTaxAtDividendAdditionalRate{1415};
inline constexpr MoneyField kIncomeAtAdditionalRate{1416};
inline constexpr MoneyField kTaxAtAdditionalRate{1417};
inline constexpr MoneyField kTaxAtScottishRate{1419};
inline constexpr MoneyField kTaxAtScottishHigherRate{1421};
inline constexpr MoneyField kTaxAtScottishAdditionalRate{1423};
inline constexpr MoneyField kTaxCredits{1605};
inline constexpr MoneyField kBandExtendedByPensions{1802};
inline constexpr MoneyField kExtendedBand{1805};

}  // namespace quay::computation_totals
