#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "store/employment.h"
#include "store/involvements.h"
#include "store/trade_figures.h"
#include "taxdata/capped_reliefs.h"
#include "taxdata/employment_earnings.h"
#include "taxdata/finance_costs.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr PMCO_INT_REF kCollectedClient{PMCO_INT_REF::kClient, 7};

InvolvementData involvement_in(const char* name, int business_kind, int kind) {
  InvolvementData involvement;
  involvement.kind = kind;
  involvement.business_reference.kind = PMCO_INT_REF::kBusiness;
  involvement.business.name = name;
  involvement.business.kind = business_kind;
  involvement.started = date_to_int(1, 6, 2010);
  return InvolvementsDA(kCollectedClient).Write(involvement);
}

class Collectors : public testing::Test {
 protected:
  Collectors() {
    reset_engine();
    current_client().client_id = kCollectedClient.id;
  }
  Practice practice;
};

TEST_F(Collectors, CountEarningsForLoanRepayments) {
  const InvolvementData school = involvement_in("Hill School", 0, 1), shop = involvement_in("Corner Shop", 0, 1);
  involvement_in("Ann Baker", BusinessData::kSoleTrade, 2);
  for (const int tax_year : {2024, 2025, 2026}) {
    EmpEarningData pay;
    pay.set_Pay(1000.99);
    pay.set_PensionContributionPaymentFromHmrc(50);
    pay.set_PayrollBenefitAffectingStudentLoanRepayments(20);
    EmpEarningsDA(kCollectedClient, tax_year, shop.number).Write(pay);
    pay = {};
    pay.set_Pay(1);
    pay.set_HmrcPay(3000);
    pay.set_UseHmrcPay(true);
    pay.set_TeachersScheme(true);
    EmpEarningsDA(kCollectedClient, tax_year, school.number).Write(pay);
  }
  practice.put_return({7, 2, shop.number}, fac_layout_31005_356(), {{31125, 60.25}, {31140, 40.25}});

  const struct {
    int tax_year;
    double earnings, net;
  } cases[] = {{2024, 1000, 899}, {2025, 1030, 929}, {2026, 980, 879}};
  for (const auto& expected : cases) {
    SetReportTaxYear(expected.tax_year);
    EmploymentEarningsList list;
    list.Load(kCollectedClient);
    ASSERT_EQ(list.items().size(), 2u) << "the trade is no employment";
    const EmploymentEarnings& item = list.items()[1];
    EXPECT_EQ(item.name, "Corner Shop");
    EXPECT_EQ(item.total_earnings.amount, expected.earnings) << expected.tax_year;
    EXPECT_EQ(item.total_deductions.amount, 101);
    EXPECT_EQ(item.net_earnings.amount, expected.net) << expected.tax_year;
    EXPECT_EQ(list.TotalEarnings(), 3000 + expected.net);
    EXPECT_EQ(list.TotalTeachersSchemeEarnings(), 3000);
  }
}

// A year's loss of 800 with 300 set against income, and overlap relief of 1,000.
TEST_F(Collectors, CapTheReliefsOfSoleTrades) {
  const InvolvementData trade = involvement_in("Baker's", BusinessData::kSoleTrade, 2);
  practice.put_return({7, 80, trade.business.number, trade.number, 1}, fac_layout_33100_406(),
                      {{33050, -800.0}, {33056, 300.0}, {33109, 1000.0}, {33059, 5000.0}});
  practice.put_return({7, 81, 1, 1, 5}, fac_layout_33200_440(), {{33204, 1}, {33051, 800.0}});
  SoleTradeAccountPeriodData period;
  period.set_Bpra_aaonly(49.5);
  write_record(period, {kCollectedClient, 5, trade.number});

  const std::pair<int, double> overlap_by_year[] = {{2021, 1000}, {2022, 1000}, {2023, 300}};
  for (const auto& [tax_year, overlap] : overlap_by_year) {
    CappedReliefsTotals reliefs(kCollectedClient, tax_year);
    EXPECT_EQ(reliefs.GetSoleTradeOverlapRelief().amount, overlap) << tax_year;
    EXPECT_EQ(reliefs.GetSoleTradeBpra().amount, 50);
    EXPECT_EQ(reliefs.GetSoleTradeUncappedLosses().amount, 300);
    EXPECT_EQ(reliefs.GetSoleTradeLossesBroughtForwardUsed().amount, 0) << "there is no profit";
  }

  // Accounts of 2,600 of which 600 fall into another year's basis period. Both are after capital allowances of 400 and
  // the trading allowance.
  practice.put_return(
      {7, 80, trade.business.number, trade.number, 1}, fac_layout_33100_406(),
      {{33050, 2000.0}, {33054, -600.0}, {33055, 150.0}, {33059, 5000.0}, {33109, 500.0}, {33065, 1}, {33066, 1000.0}});
  practice.put_return({7, 81, 1, 1, 5}, fac_layout_33200_440(),
                      {{33204, 1}, {33050, 4000.0}, {33053, 400.0}, {33065, 1}, {33066, 1000.0}});
  CappedReliefsTotals reliefs(kCollectedClient, 2022);
  EXPECT_EQ(reliefs.GetSoleTradeOverlapRelief().amount, 0) << "no loss is set against income";
  EXPECT_EQ(reliefs.GetSoleTradeLossesBroughtForwardUsed().amount, 2000 - 500 + 150);
}

TEST_F(Collectors, CapTheReliefsOfPartnerships) {
  const InvolvementData trade = involvement_in("Baker & Co", BusinessData::kPartnership, 2);
  const struct {
    double loss, property_offset, brought_forward, profit, adjustment;
    double overlap_relief, brought_forward_used;
  } cases[] = {{0, 200, 800, 500, -600, 200, 0}, {-50, 0, 800, 500, 0, 0, 500}, {700, 0, 400, 500, 0, 500, 400}};
  for (const auto& expected : cases) {
    practice.put_return({7, 5, trade.business.number, trade.number, 1}, fac_layout_33500_1102(),
                        {{33518, expected.loss},
                         {33585, expected.property_offset},
                         {33550, expected.brought_forward},
                         {33548, expected.profit},
                         {33549, expected.adjustment},
                         {33511, 500.0}});
    CappedReliefsTotals reliefs(kCollectedClient, 2023);
    EXPECT_EQ(reliefs.GetPartnershipOverlapRelief().amount, expected.overlap_relief) << expected.loss;
    EXPECT_EQ(reliefs.GetPartnershipLossesBroughtForwardUsed().amount, expected.brought_forward_used) << expected.loss;
  }
}

TEST_F(Collectors, LeaveAPartnershipsBasisPeriodToThePartnerships) {
  const InvolvementData trade = involvement_in("Baker & Co", BusinessData::kPartnership, 2);
  practice.put_return({7, 80, trade.business.number, trade.number, 1000}, fac_layout_33100_406(), {{33050, 700.0}});
  practice.put_return({7, 81, 1000, 1, 5}, fac_layout_33200_440(), {{33050, 700.0}});
  practice.put_return({7, 5, trade.business.number, trade.number, 1}, fac_layout_33500_1102(), {{33548, 700.0}});
  CappedReliefsTotals reliefs(kCollectedClient, 2023);
  reliefs.EnsureLoaded();
  EXPECT_TRUE(reliefs.sole_trades().empty());
  EXPECT_EQ(reliefs.partnerships().size(), 1u);
}

TEST_F(Collectors, ReadTheDataStoreOnceUntilReset) {
  CappedReliefsTotals reliefs(kCollectedClient, 2023);
  EXPECT_EQ(reliefs.GetPartnershipBpra().amount, 0);
  const InvolvementData trade = involvement_in("Baker & Co", BusinessData::kPartnership, 2);
  practice.put_return({7, 5, trade.business.number, trade.number, 1}, fac_layout_33500_1102(), {{33590, 70.0}});
  EXPECT_EQ(reliefs.GetPartnershipBpra().amount, 0);
  reliefs.Reset();
  EXPECT_EQ(reliefs.GetPartnershipBpra().amount, 70);
}

TEST(FinanceCosts, CarryForwardWhatIsNotRelieved) {
  ResidentialFinanceCostsCalc::Figures figures{};
  figures.by_number()[0] = 500;
  figures.by_number()[1] = 200;
  figures.by_number()[3] = 600;
  figures.by_number()[8] = 250;
  EXPECT_EQ(ResidentialFinanceCostsCalc(kCollectedClient, 2024, figures).UKPropertyCarriedForward(), 100);
  EXPECT_EQ(ResidentialFinanceCostsCalc(kCollectedClient, 2024, figures).TransferOfAssetsCarriedForward(), 0);
  figures.by_number()[19] = 1000;
  figures.by_number()[20] = 600;
  const ResidentialFinanceCostsCalc costs(kCollectedClient, 2024, figures);
  EXPECT_EQ(costs.UKPropertyCarriedForward(), 100 + 240);
  EXPECT_EQ(costs.TransferOfAssetsCarriedForward(), 100);
}

}  // namespace
}  // namespace quay
