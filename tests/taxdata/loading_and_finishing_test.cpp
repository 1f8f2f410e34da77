#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/client/current_client.h"
#include "engine/client/hmrc_service.h"
#include "platform/errors/errors.h"
#include "platform/screen/screen.h"
#include "records/session_files.h"
#include "store/finance_costs.h"
#include "store/hmrc_allowances.h"
#include "store/involvements.h"
#include "store/national_insurance.h"
#include "store/property.h"
#include "store/special_income.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

constexpr PMCO_INT_REF kClient{PMCO_INT_REF::kClient, 7};

class ClientYear : public testing::Test {
 protected:
  ClientYear() {
    reset_engine();
    current_client().client_id = kClient.id;
    open(2024);
  }
  ~ClientYear() override {
    hmrc_service() = {};
    tax_data().Reset();
  }
  void open(int tax_year) { SetReportTaxYear(tax_year); }

  std::vector<std::string> warnings() const {
    std::vector<std::string> texts;
    walk_return_records(fac_layout_49200_491(), kClient.id, 126, [&](const Key&, const Record& warning) {
      texts.push_back(warning.text(49220));
      return true;
    });
    return texts;
  }

  Practice practice;
  TaxData& figures = tax_data();
};

using LoadingTest = ClientYear;

TEST_F(LoadingTest, TakesWhatTheDataStoreHoldsOfTheYear) {
  ResidenceData residence;
  residence.set_UkResident(false);
  ResidenceDA(kClient, 2020).Write(residence);
  TaxpayerStatusRateOfIncomeTaxData status;
  status.set_TaxpayerStatus(TaxpayerStatusRateOfIncomeTaxData::kScottish);
  TaxpayerStatusRateOfIncomeTaxDA(kClient, 2020).Write(status);
  DisguisedRemunerationData income;
  income.set_EarlierYearIncome(300);
  for (const int year : {2020, 2022}) DisguisedRemunerationDA(kClient, year).Write(income);
  AllocationOfAllowancesData allocation;
  allocation.set_AllowancesOverride(true);
  allocation.set_DividendsOverride(1000);
  AllocationOfAllowancesDA(kClient, 2020).Write(allocation);

  open(2020);
  figures.Load(kClient, 2020);
  EXPECT_EQ(figures.Rates.tax_year(), 2020);
  EXPECT_FALSE(figures.Residence.get_UkResident());
  EXPECT_EQ(figures.TaxpayerStatus.get_TaxpayerStatus(), TaxpayerStatusRateOfIncomeTaxData::kScottish);
  EXPECT_EQ(figures.DisguisedRemuneration.EarlierYearIncome, 300);
  EXPECT_TRUE(figures.AllowancesOverride);
  EXPECT_EQ(figures.AllowanceAllocation.by_number()[12], 1000);
  EXPECT_FALSE(figures.Ministers.has_value());

  figures.Reset();
  figures.Load(kClient, 2022);
  EXPECT_TRUE(figures.Residence.get_UkResident());
  EXPECT_EQ(figures.DisguisedRemuneration.EarlierYearIncome, 0) << "not after 2021";
}

TEST_F(LoadingTest, WorksOutClass2FromTheWeeksInTrade) {
  figures.Load(kClient, 2024);
  EXPECT_EQ(figures.Class2AmountDue, 0);
  EXPECT_TRUE(figures.Class2AmountDueFlag);
  EXPECT_EQ(figures.NicFigures[NicFigure::kClass2FullYearRate], 179.4);
  EXPECT_TRUE(Class4NICDA(kClient).Read(2024) == nullptr) << "nothing is kept of an amount of 0";

  InvolvementData trade;
  trade.kind = 2;
  trade.business.kind = BusinessData::kSoleTrade;
  trade.started = date_to_int(1, 6, 2010);
  InvolvementsDA(kClient).Write(trade);
  figures.Load(kClient, 2024);
  EXPECT_EQ(figures.Class2AmountDue, 179.4);
  EXPECT_FALSE(Class4NICDA(kClient).Read(2024) == nullptr);

  Class4NICData settings;
  settings.set_Sharefisherman(true);
  settings.set_C2AmountDue(55);
  Class4NICDA(kClient).Create(2024, settings);
  figures.Load(kClient, 2024);
  EXPECT_EQ(figures.Class2AmountDue, 55) << "an entered amount stands";
  EXPECT_FALSE(figures.Class2AmountDueFlag);
  EXPECT_EQ(figures.NicFigures[NicFigure::kClass2FullYearRate], 213.2);
}

TEST_F(LoadingTest, ChargesWinterPaymentsOnlyToThoseOldEnough) {
  WinterPaymentChargesData charge;
  charge.set_ChargeAmount(200);
  WinterPaymentChargesDA(kClient, 2026).Write(charge);
  const std::pair<DayNumber, double> cases[] = {
      {date_to_int(21, 9, 1959), 200}, {date_to_int(22, 9, 1959), 0}, {kNoDate, 200}};
  for (const auto& [born, expected] : cases) {
    ClientRecord client;
    client.id = kClient.id;
    client.date_of_birth = born;
    ASSERT_EQ(write_client("BAKER01", client, {}), status::Ok);
    figures.Reset();
    figures.Load(kClient, 2026);
    EXPECT_EQ(figures.WinterPaymentCharges.get_ChargeAmount().amount, expected) << short_date(born);
  }
}

TEST_F(LoadingTest, AsksHmrcOnlyWhileDataEntryIsOpen) {
  int downloads = 0;
  hmrc_service().serves = [](const PMCO_INT_REF&) { return true; };
  hmrc_service().download_year = [&](const PMCO_INT_REF&, int) { ++downloads; };
  current_client().run_kind = 1;
  figures.Load(kClient, 2016);
  EXPECT_EQ(downloads, 0);
  figures.Load(kClient, 2024);
  EXPECT_EQ(downloads, 1);
  hmrc_service().has_annual_summary = [](int) { return true; };
  figures.Load(kClient, 2024);
  EXPECT_EQ(downloads, 1);
  hmrc_service().has_annual_summary = {};
  current_client().run_kind = 8;
  figures.Load(kClient, 2024);
  EXPECT_EQ(downloads, 1);
}

using FinishingTest = ClientYear;

TEST_F(FinishingTest, TakesTheFiguresOfAnOnlineResult) {
  figures.result(Result::kPostgraduateLoanRepayment) = 12;
  figures.OnlineCalcOutput = nlohmann::json::parse(
      R"({"extensions":{"totalITCGClass4due":1234.56},"niC2Amount":179.4,"studentLoan":300,"postGradLoan":null})");
  figures.CappedReliefFigures2.by_number()[31] = 1;
  const RecordingScreen notes;
  const std::size_t errors_before = reported_error_count();
  figures.FinishComputation(kClient, 2024, true);
  EXPECT_EQ(figures.result(Result::kTotalLiability), 1234.56);
  EXPECT_EQ(figures.result(Result::kClass2), 179.4);
  EXPECT_EQ(figures.result(Result::kStudentLoanRepayment), 300);
  EXPECT_EQ(figures.result(Result::kPostgraduateLoanRepayment), 12);
  EXPECT_EQ(notes.messages.size(), 1u);
  EXPECT_EQ(reported_error_count(), errors_before);
  EXPECT_TRUE(warnings().empty());
}

TEST_F(FinishingTest, WarnsAboutAComputedClass2) {
  const std::string restricted = "has been restricted based on", weekly = "£3.45 per week (£4.10 for sharefisherman)",
                    weekly_2019 = "£2.95 per week (£3.60 for sharefisherman)";
  const struct {
    int tax_year;
    double due, computed;
    std::string text;
  } cases[] = {{2024, 179.4, 100, restricted},
               {2024, 179.4, 179.4, weekly},
               {2019, 179.4, 100, weekly_2019},
               {2024, 0, 100, ""}};
  for (const auto& expected : cases) {
    delete_run_records(kClient.id);
    figures.Reset();
    figures.Rates = GetRates(expected.tax_year);
    figures.Class2AmountDueFlag = true;
    figures.Class2AmountDue = expected.due;
    figures.result(Result::kClass2) = expected.computed;
    figures.FinishComputation(kClient, expected.tax_year, true);
    ASSERT_EQ(warnings().size(), expected.text.empty() ? 0u : 1u);
    if (expected.text.empty()) continue;
    EXPECT_NE(warnings()[0].find(expected.text), std::string::npos) << warnings()[0];
  }
}

TEST_F(FinishingTest, KeepsWhatIsCarriedForwardOnlyAfterASoundComputation) {
  AllocationOfAllowancesData allocation;
  allocation.set_TotalIncomeNonSavings(900);
  AllocationOfAllowancesDA(kClient, 2024).Write(allocation);
  const auto compute = [](std::initializer_list<std::pair<std::int32_t, double>> results) {
    for (const auto& [id, value] : results) find_store(result_store_table(), id)(value);
  };
  compute({{9700, 500}, {9701, 200}, {9703, 600}, {9717, 1000}, {9718, 600}, {9800, 30000}});
  const auto stored = [] {
    UKPropertyResidentialFinanceCostsDA costs(kClient, 2024);
    AllocationOfAllowancesDA allocated(kClient, 2024);
    costs.Read();
    allocated.Read();
    return std::pair(costs.get_Data().get_UKPropResidFinCostsCfwd().amount,
                     allocated.get_Data().get_TotalIncomeNonSavings().amount);
  };
  figures.FinishComputation(kClient, 2024, false);
  EXPECT_EQ(stored(), std::pair(0.0, 900.0));
  figures.FinishComputation(kClient, 2024, true);
  EXPECT_EQ(stored(), std::pair(100.0 + 240.0, 30000.0));
  EXPECT_FALSE(UKPropertyAllowanceDA(kClient, 2024).NeedsInsert());
  EXPECT_TRUE(ForeignPropertyAllowanceDA(kClient, 2024).NeedsInsert());

  UKPropertyResidentialFinanceCostsDA entered(kClient, 2024);
  entered.Read();
  UKPropertyResidentialFinanceCostsData costs = entered.get_Data();
  costs.set_UKPropResidFinCostsCfwdOverride(true);
  costs.set_UKPropResidFinCostsCfwd(50);
  entered.Write(costs);
  figures.FinishComputation(kClient, 2024, true);
  EXPECT_EQ(stored().first, 50) << "the user's amount stands";

  costs.set_UKPropResidFinCostsCfwdOverride(false);
  entered.Write(costs);
  figures.Reset();
  compute({{9028, 100}});
  figures.FinishComputation(kClient, 2024, true);
  EXPECT_EQ(stored(), std::pair(50.0, 30000.0)) << "rules that know nothing of finance costs";

  figures.OnlineCalcOutput = nlohmann::json{{"niC2Amount", 1}};
  figures.FinishComputation(kClient, 2024, false);
  EXPECT_EQ(stored().second, 30000) << "an online result without an allocation changes none";
}

TEST_F(FinishingTest, ListsTheAllowancesThatHmrcGives) {
  hmrc_service().reports_differences = [](const PMCO_INT_REF&) { return true; };
  hmrc_service().has_annual_summary = [](int tax_year) { return tax_year == 2024; };
  std::vector<HMRCPayeTaxFreeAllowanceData> allowances(2);
  allowances[0].set_record_number(1);
  allowances[0].set_Type(HMRCPayeTaxFreeAllowanceData::kJobExpenses);
  allowances[0].set_Amount(60);
  allowances[1].set_record_number(2);
  allowances[1].set_Type(HMRCPayeTaxFreeAllowanceData::kSubscriptions);
  allowances[1].set_Amount(120.5);
  HMRCPayeTaxFreeAllowancesDA(kClient, 2024).Write(allowances);
  figures.FinishComputation(kClient, 2024, true);
  ASSERT_EQ(warnings().size(), 1u);
  EXPECT_EQ(warnings()[0],
            "Exception: HMRC have provided the following Tax Free Allowances:\nFlat Rate Job Expenses of "
            "£60.00\nProfessional Subscriptions of £120.50");
}

TEST_F(FinishingTest, RoundsPensionChargesInWholePoundsFrom2008) {
  const auto round = [&](int tax_year) {
    figures.Reset();
    figures.Unrecorded.StatePensionTax = 10.01;
    figures.PensionCharges.set_OPS_Tax_Death_Ben(10.99);
    figures.PensionCharges.set_OPS_Tax_Paid_On_OTC(10.01);
    figures.ReliefsAreaCopy.set_money(30616, 10.99);
    figures.RoundPensionChargeFigures(tax_year);
    return std::vector{figures.Unrecorded.StatePensionTax.amount, figures.PensionCharges.get_OPS_Tax_Death_Ben().amount,
                       figures.PensionCharges.get_OPS_Tax_Paid_On_OTC().amount, figures.ReliefsAreaCopy.amount(30616)};
  };
  EXPECT_EQ(round(2007), (std::vector{10.01, 10.99, 10.01, 10.99}));
  EXPECT_EQ(round(2008), (std::vector{11.0, 10.0, 10.01, 10.99}));
  EXPECT_EQ(round(2019), (std::vector{11.0, 10.0, 11.0, 10.0}));
}

}  // namespace
}  // namespace quay
