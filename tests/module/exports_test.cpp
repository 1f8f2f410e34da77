// Other modules find the exports by their names. This file doesn't link when one is gone, has lost its C linkage, or
// has become a file's own.
#include <gtest/gtest.h>

#include <functional>

#include "module/averaging_black_box.h"
#include "platform/errors/errors.h"
#include "platform/forms/box_size.h"
#include "platform/settings/settings.h"
#include "prepare/property/eea_holiday_lettings.h"
#include "prepare/property/income_dialog.h"
#include "records/session_files.h"
#include "records/tax_account.h"
#include "reports/data_mining.h"
#include "reports/tax_return/posting.h"
#include "return/supplementary/foreign_sources.h"
#include "return/tax_return.h"
#include "rules/foreign_pages.h"
#include "session/environment.h"
#include "session/make_helper.h"
#include "session/return_data_file.h"
#include "store/account_posting.h"
#include "taxdata/tax_computation.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/test_host.h"
#include "trading/national_insurance.h"
#include "trading/tax_year_basis.h"

// clang-format off
#define PLAIN_EXPORTS(X) \
  X(VOXDllEntry) X(VOXDllExit) X(TTVOXWinMain) X(TTVOXCurChange) \
  X(Init_VOX) X(Do_VOX_Helpers) X(Free_VOX) X(VOX_Get_OfflineCalc_Status) X(VoxGetTotalTax_Fig_18_3) \
  X(ConnectHelper) X(DisconnectHelper) X(MakeHelper) X(GetGTaxData) X(SetTestData) X(ClearAllTestData) \
  X(PersonalTaxCalcBlackBoxFactory) X(PersonalTaxCalcRunComputation) X(PersonalTaxCalcBlackBoxCleanup) \
  X(FarmersAveragingBlackBoxFactory) X(FarmersAveragingBlackBoxCleanup) X(FarmersAveragingBlackBoxGetCalc) \
  X(FarmersAveragingBlackBoxSetPeriodLength) X(FarmersAveragingBlackBoxSetLossCarriedBack) \
  X(FarmersAveragingBlackBoxSetCalcAveraging) X(FarmersAveragingBlackBoxProcessInvolvements) \
  X(FarmersAveragingBlackBoxRefreshCalculation) \
  X(pt_init_MTD_data_mining) X(pt_init_data_mining) X(pt_set_data_mining) X(pt_set_data_mining_year) \
  X(pt_set_data_mining_DEcomplete) X(pt_free_data_mining) \
  X(init_standalone_pt_taxcomp_run) X(free_standalone_pt_taxcomp_run) \
  X(els_taxi_boxsize)
// clang-format on

namespace quay {

#define BY_SYMBOL(name) void symbol_##name() asm(#name);
PLAIN_EXPORTS(BY_SYMBOL)

namespace {

// The optimiser can't drop what is kept here.
template <typename Pointer>
bool is_linked(Pointer pointer) {
  const volatile Pointer kept = pointer;
  return kept != nullptr;
}

TEST(Exports, PlainFunctionsGoByTheirBareNames) {
#define IS_LINKED(name) EXPECT_TRUE(is_linked(symbol_##name));
  PLAIN_EXPORTS(IS_LINKED)
}

TEST(Exports, ClassesAndFunctionsOfCpp) {
  EXPECT_TRUE(is_linked(MakeHelper2));
  EXPECT_TRUE(is_linked(RunCGTComputation));
  EXPECT_TRUE(is_linked(&TaxComputation::RunComputation));
  EXPECT_TRUE(is_linked(TaxData::SetTaxDataCallback));
  EXPECT_TRUE(is_linked(FurnHolLettingEEAHelper::Instance));
  EXPECT_TRUE(is_linked(&FurnHolLettingEEAHelper::CalcLosses));
  EXPECT_TRUE(is_linked(&PropertyIncomeUIValidation::IsOKToCloseDialog));
  EXPECT_TRUE(is_linked(DoWeTriggerForeignPages));
  EXPECT_TRUE(is_linked(PersonalTax::GetLastAPEndDateForBPs));
  using namespace PersonalTax::Trades::TaxYearBasis::TransitionPeriod;
  EXPECT_TRUE(is_linked(SetCurrencyFields) && is_linked(GetTransitionBPData) && is_linked(GetTaxYearBasis) &&
              is_linked(CreateTPPCalculationFromBasisData) && is_linked(OverwriteAPDaysUsedAndFactorForTransitionBP) &&
              is_linked(OverwriteAPDaysUsedAndFactorForTransitionAP));
  EXPECT_TRUE(is_linked(Generate4002_FinalTR));
  EXPECT_TRUE(is_linked(&ForeignIncomeSourceHelper::write_income));
  EXPECT_TRUE(dynamic_cast<PersonalTax::PersonalTaxReturn2009*>(PersonalTax::PersonalTaxReturn::Create(2025).get()));
}

TEST(Exports, AStandaloneRunLeavesNationalInsuranceAndPagesToBeRead) {
  TestHost host(2023);
  import_client_text(R"({
    "client": { "reference": "COLE01", "surname": "Cole", "date_of_birth": "1980-01-01",
      "trades": [ { "name": "Tuition", "started": "2022-04-06",
                    "accounts": [ { "from": "2022-04-06", "until": "2023-04-05", "turnover": 20000 } ] },
                  { "name": "Marking", "started": "2022-04-06",
                    "accounts": [ { "from": "2022-04-06", "until": "2023-04-05", "turnover": 10000 } ] },
                  { "name": "Books", "started": "2022-04-06",
                    "accounts": [ { "from": "2022-04-06", "until": "2023-04-05", "turnover": 2000, "capital_allowances": 3000 } ] } ] },
    "years": { "2023": { "trades": [ { "name": "Books", "loss_against_income": 1000 } ] } } })");
  const std::int32_t client = FindClientIdByReference("COLE01").value();

  for (const auto begin : {pt_init_MTD_data_mining, init_standalone_pt_taxcomp_run}) {
    ASSERT_EQ(begin(), 1);
    ReturnPrintSelection summary;
    EXPECT_EQ(vox_env->SetDataMiningYear(summary, client, 2023), VOX_ENVIRONMENT::kReady);
    EXPECT_EQ(summary.pages[kSelfEmploymentPages], 3) << "only the full pages have a box for the adjustment";
    EXPECT_EQ(summary.pages[kSelfEmploymentShortPages], 0);
    // 9.73% of 29,000 less 11,908, and 52 weeks at 3.15.
    EXPECT_NEAR(GetC4nicObject().GetTotalC4NIC(Class4NicPage::kAny).amount, 1663.05, 0.001);
    EXPECT_NEAR(CalcClass2Nic(client, 2023).get_NicDue().amount, 163.80, 0.001);
    EXPECT_TRUE(vox_env->IsOfflineCalc());
    EXPECT_EQ(free_standalone_pt_taxcomp_run(), 1);
  }
}

CalcClass4Nic class_4_of(std::int32_t client_id, int tax_year) {
  CalcClass4Nic class_4(client_id, tax_year);
  class_4.Reset();
  class_4.InitSelfEmpFigures();
  class_4.InitLloydsFigures();
  class_4.InitPartnerFigures();
  class_4.CalcChargeableProfit();
  class_4.CalcC4Amounts();
  return class_4;
}

TEST(Exports, ARunLeavesItsReturnAndClass4ToAHostThatOpensNoYear) {
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "COLE01", "surname": "Cole", "utr": "1234567895",
      "date_of_birth": "1980-01-01", "trades": {"name": "Tuition", "started": "2022-04-06", "accounts": [
        {"from": "2022-04-06", "until": "2023-04-05", "profit": 60270},
        {"from": "2023-04-06", "until": "2024-04-05", "profit": 60270},
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 60270}]}}, "years": {"2024": {}, "2025": {}}})");
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, FindClientIdByReference("COLE01").value()};
  ConnectHelper(&host.session, nullptr);
  for (const auto& [tax_year, main_rate] : {std::pair(2024, 9), {2025, 6}}) {
    SCOPED_TRACE(tax_year);
    ASSERT_EQ(MakeHelper(&host.session, nullptr, "COLE01", tax_year, kWhatIfRun, Telemetry::TaxCalc::kBlackBox), 1);
    const auto filler = PersonalTax::PersonalTaxReturn::Create(tax_year);
    filler->Initialise(client, tax_year, true);
    EXPECT_TRUE(filler->Fill());
    EXPECT_FALSE(PersonalTax::PersonalTaxReturn::AdditionalInfoFormRequired(client, tax_year));

    const CalcClass4Nic class_4 = class_4_of(client.id, tax_year);
    EXPECT_NEAR(class_4.GetBasicCharge(), (50'270 - 12'570) * main_rate / 100.0, 0.001);
    EXPECT_NEAR(class_4.GetAdditionalCharge(), 200, 0.001);
    const double total = class_4.GetBasicCharge() + 200;
    EXPECT_NEAR(class_4.GetTotalC4NIC(Class4NicPage::kAny).amount, total, 0.001);
    const CalcClass4Nic of_other_year = class_4_of(client.id, 4049 - tax_year);
    EXPECT_EQ(of_other_year.GetBasicCharge() + of_other_year.GetAdditionalCharge(), 0);
    EXPECT_EQ(of_other_year.GetTotalC4NIC(Class4NicPage::kAny).amount, 0);

    EXPECT_EQ(MakeHelper(&host.session, nullptr, "BAKER01", tax_year, kWhatIfRun, Telemetry::TaxCalc::kBlackBox), 1);
    EXPECT_EQ(class_4_of(client.id, tax_year).GetBasicCharge(), class_4.GetBasicCharge())
        << "the pages are still there";
    EXPECT_EQ(class_4_of(client.id, tax_year).GetTotalC4NIC(Class4NicPage::kAny).amount, 0);
    EXPECT_EQ(year_file(), nullptr) << "none is left open";
  }
  DisconnectHelper(nullptr);
}

TEST(Exports, APostingWorksInASessionForSingleFigures) {
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "REED01", "surname": "Reed"},
      "years": {"2025": {"state_pension": {"amount": 32570}}}})");
  const std::int32_t client = FindClientIdByReference("REED01").value();
  Init_VOX(&host.session, nullptr, kWhatIfRun);
  MakeHelper(&host.session, nullptr, "REED01", 2025, kWhatIfRun, Telemetry::TaxCalc::kBlackBox);
  Generate4002_FinalTR(client, 2025);
  Free_VOX();
  // 20% of 32,570 less 12,570.
  EXPECT_EQ(AccountBeingPosted({PMCO_INT_REF::kClient, client}).charged(account_type::BalancingPayment, 2025), 4000);
}

// 2024 is computed first, and 2025 lacks the shop's accounts.
TEST(Exports, NoYearIsPostedInPlaceOfOneThatFails) {
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "COLE01", "surname": "Cole", "trades": {"name": "Shop",
      "started": "2010-01-01", "accounts": {"from": "2023-04-06", "until": "2024-04-05", "profit": 30000}}},
      "years": {"2024": {}, "2025": {}}})");
  const std::int32_t client = FindClientIdByReference("COLE01").value();
  const auto make = [&](int tax_year) {
    return MakeHelper(&host.session, nullptr, "COLE01", tax_year, kWhatIfRun, Telemetry::TaxCalc::kBlackBox);
  };
  const ReportedErrors errors;
  Init_VOX(&host.session, nullptr, kWhatIfRun);
  for (const int tax_year : {2025, 2019}) {
    EXPECT_EQ(make(2024), 1);
    EXPECT_EQ(make(tax_year), 0);
    Generate4002_FinalTR(client, tax_year);
    EXPECT_EQ(class_4_of(client, tax_year).GetBasicCharge(), 0);
    EXPECT_EQ(AccountBeingPosted({PMCO_INT_REF::kClient, client}).charged(account_type::BalancingPayment, tax_year), 0);
  }
  EXPECT_EQ(errors.all().size(), 2u);
  Free_VOX();
}

TEST(Exports, WhatAHostLeavesOutIsReported) {
  TestHost host(2025);
  short size = 0;
  const struct {
    const char* name;
    std::function<bool()> fails;
  } cases[] = {
      {"VOXDllEntry", [] { return VOXDllEntry(nullptr) == -1; }},
      {"TTVOXWinMain", [] { return TTVOXWinMain(nullptr) == 0; }},
      {"TTVOXCurChange",
       [&] {
         VOXDllEntry(&host.control);
         const int answer = TTVOXCurChange(nullptr);
         VOXDllExit(&host.control);
         return answer == 0;
       }},
      {"PersonalTaxCalcBlackBoxFactory", [] { return !PersonalTaxCalcBlackBoxFactory(nullptr); }},
      {"FarmersAveragingBlackBoxFactory", [] { return !FarmersAveragingBlackBoxFactory(nullptr); }},
      {"VoxGetTotalTax_Fig_18_3",
       [] { return !VoxGetTotalTax_Fig_18_3(nullptr, nullptr, nullptr, 9, "BAKER01", 2025); }},
      {"MakeHelper",
       [] { return MakeHelper(nullptr, nullptr, {}, 2025, kWhatIfRun, Telemetry::TaxCalc::kBlackBox) == 0; }},
      {"GetGTaxData", [] { return GetGTaxData(nullptr, nullptr, {}, 2025, nullptr) == 0; }},
      {"els_taxi_boxsize",
       [&] {
         els_taxi_boxsize(nullptr, 0, &size, &size);
         return size == 0;
       }},
  };
  for (const auto& [name, fails] : cases) {
    SCOPED_TRACE(name);
    const ReportedErrors errors;
    EXPECT_TRUE(fails());
    EXPECT_EQ(errors.all().size(), 1u);
    EXPECT_EQ(vox_env, nullptr) << "no session is left open";
  }
}

TEST(Exports, WithoutAConfigurationAStandaloneRunSaysSo) {
  RecordingScreen screen;
  const ReportedErrors errors;
  set_configuration(std::nullopt);
  EXPECT_EQ(init_standalone_pt_taxcomp_run(), 0);
  EXPECT_EQ(screen.messages, std::vector<std::string>{"Failure to read config file"});
}

}  // namespace
}  // namespace quay
