// What only the records of the suite's other modules can say: client files have no words for it, or are refused.
#include <gtest/gtest.h>

#include "records/client_years.h"
#include "store/residence.h"
#include "store/trade_figures.h"
#include "tests/return/filed_return.h"
#include "trading/trades.h"

namespace quay {
namespace {

using testing::IsNotSubstring;
using testing::IsSubstring;

class TraderOfTheSuite : public testing::Test {
 protected:
  static constexpr std::int32_t kFirstPeriod = 1;

  void SetUp() override {
    const auto answer = practice.import({R"({"client": {"reference": "A", "surname": "Baker", "utr": "1234567895",
        "trades": {"name": "Odd jobs", "started": "2024-04-06", "accounts":
          {"from": "2024-04-06", "until": "2025-04-05", "turnover": 9000, "trading_allowance": 1000}}},
        "years": {"2025": {}}})"});
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }
  static Trade trade() { return trades_of({PMCO_INT_REF::kClient, clients_of_practice().at(0).id}).at(0); }
  std::string filed() {
    const FiledReturn answer = practice.file("A", 2025);
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return answer.xml;
  }

  FilingPractice practice;
};

TEST_F(TraderOfTheSuite, ShowsNoExpensesBesideTheTradingAllowance) {
  trade().change(fac_layout_50_834(), 2, kFirstPeriod, [](Record& accounts) { accounts.set_money(107, 300); });
  const std::string xml = filed();
  EXPECT_PRED_FORMAT2(IsSubstring, "<SA103S>", xml);
  EXPECT_PRED_FORMAT2(IsNotSubstring, "Expenses", xml);
}

TEST_F(TraderOfTheSuite, HasTheFullPagesForAccountsThatWereOnTheLastReturn) {
  PersonalTax::Data::SoleTradeAccountPeriodData period;
  period.set_OnLastReturn(true);
  write_record(period, {trade().client(), kFirstPeriod, trade().number()});
  EXPECT_PRED_FORMAT2(IsSubstring, "<SA103F>", filed());
}

// Its box went with 2025.
TEST(ResidenceOfTheSuite, HasNoPageForADomicileAbroadAlone) {
  FilingPractice practice;
  ASSERT_TRUE(practice
                  .import({R"({"client": {"reference": "A", "surname": "Baker", "utr": "1234567895"},
      "years": {"2026": {"uk_interest": {"payer": "B", "gross": 9000}}}})"})
                  .is_done);
  PersonalTax::Data::ResidenceDA residence({PMCO_INT_REF::kClient, clients_of_practice().at(0).id}, 2026);
  PersonalTax::Data::ResidenceData answers;
  answers.set_DomiciledInUk(false);
  residence.Update(answers);
  const FiledReturn filed = practice.file("A", 2026);
  EXPECT_TRUE(filed.is_done) << filed.messages;
  EXPECT_PRED_FORMAT2(IsNotSubstring, "ResidenceFIGschedule", filed.xml);
}

}  // namespace
}  // namespace quay
