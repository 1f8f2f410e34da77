#include <gtest/gtest.h>

#include <fstream>
#include <set>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "host/client_file.h"
#include "store/involvements.h"
#include "taxdata/tax_data.h"
#include "tests/support/test_host.h"
#include "trading/sole_trade_year.h"

// What the step leaves for the return.

namespace quay {
namespace {

using PersonalTax::Data::InvolvementsDA;

// Looks at the client's year after its run.
void compute(int tax_year, const std::string& trades, const std::function<void()>& look) {
  TestHost host(tax_year);
  const auto file = host.practice.directory() / "client.json";
  std::ofstream(file) << R"({"client": {"reference": "T1", "surname": "Trader", "trades": [)" << trades
                      << R"(]}, "years": {")" << tax_year << R"(": {}}})";
  std::set<std::string> imported;
  import_client_file(file, imported);
  host.in_session([&] {
    ASSERT_EQ(host.compute("T1"), 1);
    ASSERT_TRUE(OpenClient("T1", tax_year, 1));
    look();
  });
}

const std::string kShop = R"({"name": "Shop", "started": "2021-01-01", "accounts": [
    {"from": "2021-01-01", "until": "2021-06-30", "profit": -1810},
    {"from": "2021-07-01", "until": "2022-06-30", "profit": 123456789, "capital_allowances": 123420289}]})";

TEST(SoleTradeStep, NotesHowTheProfitIsMadeUp) {
  compute(2022, kShop, [] {
    const Trade trade = trades_of(current_client().int_ref()).at(0);
    std::vector<std::string> lines;
    read_box_notes(53, trade.business(), trade.number(), [&](const BoxNoteLine& line) {
      lines.push_back(line.text);
      return true;
    });
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "%TRC Period end\t  Profit\t C/allow\tB/Charge\t   Total\t   Days",
                         "%TRC 30/06/2021\t   (1810)\t       0 \t       0 \t   (1810)\t86/181\t    (860)",
                         "%TRC 30/06/2022\t*********\t*********\t       0 \t   36500 \t184/365\t   18400 ",
                         "%TRC \t\t\t\t\t\t----------",
                         "%TRC \t\t\t\t\t\t   17540 ",
                         "Adjustment to profit is 17540 - 36500, i.e £(18960)",
                     }));
  });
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
