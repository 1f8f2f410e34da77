#include <gtest/gtest.h>

#include <utility>

#include "engine/client/one_state.h"
#include "records/client_changes.h"
#include "records/fields/self_employment.h"
#include "tests/support/clients.h"
#include "tests/support/process.h"
#include "tests/support/test_host.h"
#include "trading/trades.h"

// Several processes leave their figures in the records of one trade.

namespace quay {
namespace {

class TradeOfSeveralUsers : public testing::Test {
 protected:
  void SetUp() override {
    import_client_text(R"({"client": {"reference": "A", "surname": "Baker", "trades": {"name": "Farm", "accounts":
        {"from": "2024-04-06", "until": "2025-04-05", "profit": 9000}}}, "years": {"2025": {}}})");
  }
  static PMCO_INT_REF client() { return {PMCO_INT_REF::kClient, FindClientIdByReference("A").value()}; }
  static void set(MoneyField field, double amount, const std::function<void()>& meanwhile = {}) {
    trades_of(client()).at(0).change(trade_year::layout(), trade_year::kRecord, 2025, [&](Record& year) {
      if (meanwhile) meanwhile();
      year.set_money(field, amount);
    });
  }
  static double amount(MoneyField field) { return trades_of(client()).at(0).entered_for(2025).amount(field); }

  // Once only, in a process of its own.
  std::function<void()> by_a_colleague(std::function<void()> work) {
    return [this, work = std::move(work)] {
      if (std::exchange(colleague_has_worked_, true)) return;
      EXPECT_EQ(exit_status(start_process([&] {
                  work();
                  return HasFailure() ? 1 : 0;
                })),
                0);
    };
  }

  TestHost host_{2025};
  bool colleague_has_worked_ = false;
};

TEST_F(TradeOfSeveralUsers, KeepsWhatIsWrittenBetweenReadingAndWriting) {
  set(trade_year::kAveragingAdjustment, -25'000, by_a_colleague([] { set(trade_year::kLossBroughtForward, 2'000); }));
  EXPECT_EQ(amount(trade_year::kAveragingAdjustment), -25'000);
  EXPECT_EQ(amount(trade_year::kLossBroughtForward), 2'000);
}

TEST_F(TradeOfSeveralUsers, TakesNoFiguresFromBeforeAnImport) {
  const auto import = by_a_colleague([] { EXPECT_EQ(note_client_change(client().id), status::Ok); });
  std::vector<double> stored_before;
  double figure = 100;
  host_.in_session([&] {
    from_one_state(client().id, 2025, [&] {
      stored_before.push_back(amount(trade_year::kLossBroughtForward));
      set(trade_year::kLossBroughtForward, figure++, import);
    });
  });
  EXPECT_EQ(stored_before, (std::vector<double>{0, 0}));
  EXPECT_EQ(amount(trade_year::kLossBroughtForward), 101);
}

}  // namespace
}  // namespace quay
