#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/print_files.h"
#include "platform/settings/settings.h"
#include "records/session_files.h"
#include "store/involvements.h"
#include "store/migration_results.h"
#include "store/trade_basis.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/test_host.h"
#include "trading/national_insurance.h"
#include "trading/sole_trade_year.h"
#include "trading/tax_year_basis.h"

// What the step leaves for the return.

namespace quay {
namespace {

using PersonalTax::Data::InvolvementsDA;

// Looks at the client's year after its run.
void compute(int tax_year, const std::string& trades, const std::function<void()>& look,
             const std::string& kind = "trades", const char* year = "{}") {
  TestHost host(tax_year);
  import_client_text(R"({"client": {"reference": "T1", "surname": "Trader", ")" + kind + R"(": [)" + trades +
                     R"(]}, "years": {")" + std::to_string(tax_year) + R"(": )" + year + "}}");
  host.in_session([&] {
    ASSERT_EQ(host.compute("T1"), 1);
    ASSERT_TRUE(OpenClient("T1", tax_year, 1));
    look();
  });
}

const std::string kShop = R"({"name": "Shop", "started": "2021-01-01", "accounts": [
    {"from": "2021-01-01", "until": "2021-06-30", "profit": -1810},
    {"from": "2021-07-01", "until": "2022-06-30", "profit": 123456789, "capital_allowances": 123420289}]})";

std::vector<std::string> notes_of_type(int type) {
  const Trade trade = trades_of(current_client().int_ref()).at(0);
  std::vector<std::string> lines;
  read_box_notes(type, trade.business(), trade.number(), [&](const BoxNoteLine& line) {
    lines.push_back(line.text);
    return true;
  });
  return lines;
}

TEST(SoleTradeStep, NotesHowTheProfitIsMadeUp) {
  compute(2022, kShop, [] {
    EXPECT_EQ(notes_of_type(53), (std::vector<std::string>{
                                     "%TRC Period end\t  Profit\t C/allow\tB/Charge\t   Total\t   Days",
                                     "%TRC 30/06/2021\t   (1810)\t       0 \t       0 \t   (1810)\t86/181\t    (860)",
                                     "%TRC 30/06/2022\t*********\t*********\t       0 \t   36500 \t184/365\t   18400 ",
                                     "%TRC \t\t\t\t\t\t----------",
                                     "%TRC \t\t\t\t\t\t   17540 ",
                                     "Adjustment to profit is 17540 - 36500, i.e £(18960)",
                                 }));
  });
}

TEST(SoleTradeStep, NotesTheCatchUpChargeOfTraderAndPartner) {
  const std::string business = R"({"name": "A", "catch_up_charge": {"total": 12000, "first_year": 2000},
      "accounts": {"from": "1999-04-06", "until": "2000-04-05", "profit": 50000}})";
  compute(2000, business, [] {
    EXPECT_EQ(notes_of_type(53),
              (std::vector<std::string>{
                  "%WCB Adjustment on withdrawal of cash basis", "%WCB Total adjustment\t    12,000",
                  "%WCB Charged to tax in earlier years\t       Nil", "%WCB Charged to tax this year\t     1,200",
                  "%WCB To be charged to tax in future years\t    10,800"}));
  });
  const auto of_partner = [] {
    EXPECT_EQ(notes_of_type(54),
              (std::vector<std::string>{
                  "%WCB Adjustment on withdrawal of cash basis", "%WCB Share of adjustment\t    12,000",
                  "%WCB Charged to tax in earlier years\t       Nil", "%WCB Charged to tax this year\t     1,200"}));
  };
  compute(2000, business, of_partner, "partnerships");
}

TEST(SoleTradeStep, LeavesItsWorkingsForSupport) {
  compute(2022, kShop, [] {
    std::ostringstream text;
    text << std::ifstream(config_read().value().system_directory / "diag.vox").rdbuf();
    for (const char* lines :
         {"Client is T1\r\nResults for Shop\r\n  Profit             17540\r\n",
          "no. 1 is 1/1/2021 to 31/12/2021\r\nBasis period type is second year\r\nOverlap is 95 days",
          "  Days used 184/365\r\n"}) {
      EXPECT_NE(text.str().find(lines), std::string::npos) << lines << text.str();
    }
  });
}

TEST(SoleTradeStep, LeavesAPartnersTransitionForWhoeverTakesTheClientOver) {
  using namespace PersonalTax::Data;
  const std::string firm = R"({"name": "A", "accounts": [
      {"from": "2023-01-01", "until": "2023-12-31", "profit": 30000, "uk_interest": 300, "uk_property": 100},
      {"from": "2024-01-01", "until": "2024-04-05", "profit": 5000}]})";
  const auto look = [] {
    const PMCO_INT_REF client = current_client().int_ref();
    const auto transition = data_of<MigrationTransitionPeriodCalcDA>(client, 2024).at(0);
    EXPECT_EQ(transition.GetTPPTaxable().amount, 1000);
    EXPECT_EQ(transition.GetOverlapReliefUsedUKUntaxedSavings().amount, 300);
    EXPECT_EQ(transition.GetOverlapReliefUsedUntaxedIncome().amount, 100);
    EXPECT_EQ(transition.GetOverlapReliefUsedOtherIncome().amount, 600);
    TransitionYearTradeComputationDA year(client, 2024, trades_of(client).at(0).number());
    ASSERT_TRUE(year.Read());
    EXPECT_EQ(year.get_Data().GetOtherUntaxedIncome().amount, 100);
  };
  compute(2024, firm, look, "partnerships",
          R"({"partnerships": {"name": "A", "other_overlap_brought_forward": 1000}})");
}

// 187 of 273 days: 20,549.45.
TEST(SoleTradeStep, LeavesAPartnersOverlapAsThePageHasIt) {
  const auto look = [] {
    const auto basis =
        PersonalTax::Data::data_of<PersonalTax::Data::MigrationBasisPeriodCalcDA>(current_client().int_ref(), 2022);
    EXPECT_EQ(basis.at(0).GetOverlapProfitArising().amount, 20549);
  };
  compute(2022, R"({"name": "A", "started": "2020-10-01", "accounts": [
      {"from": "2020-10-01", "until": "2021-06-30", "profit": 30000},
      {"from": "2021-07-01", "until": "2022-06-30", "profit": 30000}]})",
          look, "partnerships");
}

TEST(SoleTradeStep, RecordsTheLossThatAPartnersPageCarriesForward) {
  for (const auto& [end, left] : {std::pair("", 2500), {R"("ended": "2022-04-05", )", 0}}) {
    const auto look = [&] {
      const Trade trade = trades_of(current_client().int_ref()).at(0);
      EXPECT_EQ(trade.entered_for(2022).money(MoneyField(354)).amount, left);
    };
    compute(2022, R"({"name": "A", )" + std::string(end) + R"("accounts":
                {"from": "2021-04-06", "until": "2022-04-05", "profit": -2500}})",
            look, "partnerships");
  }
}

TEST(SoleTradeStep, ChoosesBetweenFullAndShortPages) {
  const auto trade = [](const std::string& name, const std::string& figures) {
    return R"(, {"name": ")" + name + R"(", "accounts": {"from": "2021-04-06", "until": "2022-04-05", )" + figures +
           "}}";
  };
  const std::string trades = kShop + trade("Large", R"("turnover": 85000)") + trade("Small", R"("turnover": 84999)") +
                             trade("Tiny", R"("turnover": 900, "trading_allowance": 900)");
  compute(2022, trades, [] {
    EXPECT_EQ(tax_data().MainReturnFlagsCopy.integer(30030), 2);
    EXPECT_EQ(tax_data().ReturnStatusValue, 1);
  });
}

TEST(SoleTradeStep, LeavesItsMarkerAlsoWithoutATrade) {
  compute(2022, "", [] {
    const PrintFiles files;
    RawRecord marker;
    return_data().key = {current_client().client_id, 83, 2022};
    ASSERT_EQ(return_data().read_raw(op::Equal, marker), status::Ok);
    EXPECT_EQ(marker.long_at(20), -1);
  });
}

// 17,540 less the lower limit of 9,568, at 9%.
TEST(SoleTradeStep, AnotherModuleWorksClass4OutWithAnObjectOfItsOwn) {
  compute(2022, kShop, [] {
    const PrintFiles files;
    const OpenYear year(2022);
    const std::int32_t shop = trades_of(current_client().int_ref()).at(0).number();
    CalcClass4Nic class_4(current_client().client_id, 2022);
    class_4.DoneFirstPartner();
    EXPECT_FALSE(class_4.IsFirstPartner());
    class_4.Reset();
    class_4.InitSelfEmpFigures();
    class_4.CalcChargeableProfit();
    class_4.CalcC4Amounts();
    EXPECT_EQ(class_4.GetTotalProfit(), 7972);
    EXPECT_NEAR(class_4.GetBasicCharge(), 717.48, 0.001);
    EXPECT_TRUE(class_4.IsFirstPartner());
    EXPECT_FALSE(class_4.GetIsNonResident());

    for (const std::int32_t number : {shop, shop + 1}) {
      class_4.set_InvolvementTotalOffsetFullFormsRequired(number, true);
      class_4.set_InvolvementTotalOffsetTradingAllowanceClaimed(number, true);
      EXPECT_EQ(class_4.get_InvolvementTotalOffsetFullFormsRequired(number), number == shop);
      EXPECT_EQ(class_4.get_InvolvementTotalOffsetTradingAllowanceFormsClaimed(number), number == shop);
      EXPECT_FALSE(class_4.get_InvolvementTotalOffsetTradingAllowanceFormsRequired(number));
    }
  });
}

TEST(SoleTradeStep, AnotherModuleAsksForTheTransition) {
  using namespace PersonalTax::Trades::TaxYearBasis::TransitionPeriod;
  const std::string trade = R"({"name": "Shop", "accounts": [
      {"from": "2023-01-01", "until": "2023-12-31", "profit": 36500},
      {"from": "2024-01-01", "until": "2024-12-31", "profit": 36600},
      {"from": "2025-01-01", "until": "2025-12-31", "profit": 36500}]})";
  compute(2024, trade, [] {
    const PMCO_INT_REF client = current_client().int_ref();
    const Trade shop = trades_of(client).at(0);
    const Period all_days{date_to_int(1, 1, 2023), tax_year_end(2025)};
    const std::vector<AccountPeriod> periods = AttachAccountPeriods(shop.dates(2024), all_days, 2024).periods;
    current_client() = {};
    SetCurrencyFields(client.id, 2024);
    const auto model = GetTransitionBPData(shop.number());
    ASSERT_TRUE(model);
    EXPECT_EQ(model->standard_part.periods.at(0).profit, 36500);
    EXPECT_EQ(model->transition_part.periods.at(0).profit, 9600);
    EXPECT_EQ(GetTaxYearBasis(shop.number(), 2025).value().basis.periods.at(1).days_used, 95);
    EXPECT_FALSE(GetTaxYearBasis(shop.number(), 2026));  // lacks accounts

    PersonalTax::bp_defn basis{shop.number(),
                               kNoDate,
                               {periods[0].start, tax_year_end(2024)},
                               true,
                               {{periods[0]}, {periods[1], 96}, {periods[2], 7}}};
    EXPECT_EQ(CreateTPPCalculationFromBasisData(basis).value().transition_profit, 1920);
    EXPECT_EQ(PersonalTax::GetLastAPEndDateForBPs(basis, 5), date_to_int(31, 3, 2024));
    OverwriteAPDaysUsedAndFactorForTransitionBP(basis);
    EXPECT_EQ(basis.periods[0].factor, 1);
    EXPECT_EQ(basis.periods[1].days_used, 0);
    EXPECT_EQ(basis.periods[2].days_used, 7);
    OverwriteAPDaysUsedAndFactorForTransitionAP(basis, basis.periods[2]);
    EXPECT_EQ(basis.periods[2].days_used, 0);

    basis.left = basis.dates.end = tax_year_end(2023);
    EXPECT_FALSE(CreateTPPCalculationFromBasisData(basis));
    EXPECT_EQ(PersonalTax::GetLastAPEndDateForBPs(basis, -5), basis.left);
  });
}

TEST(SoleTradeStep, APartnershipIsASoleTradeWhileTheClientIsAlone) {
  compute(2022, kShop, [] {
    const PMCO_INT_REF client = current_client().int_ref();
    auto firm = trades_of(client).at(0).involvement();
    firm.business.kind = 2;
    InvolvementsDA(client).Write(firm);
    EXPECT_EQ(sole_trade_years(client, 2022).at(0).result.trading_profit, 17540);

    firm.number = 0;
    firm.started = date_to_int(1, 7, 2021);
    InvolvementsDA({PMCO_INT_REF::kNonClient, 99}).Write(firm);
    const SoleTradeYear shared = sole_trade_years(client, 2022).at(0);
    EXPECT_TRUE(shared.periods_excluded);
    EXPECT_EQ(shared.periods.size(), 1u);
    EXPECT_TRUE(sole_trade_years(client, 2023).empty());
  });
}

}  // namespace
}  // namespace quay
