#include "prepare/foreign/foreign_life_policies.h"

#include <gtest/gtest.h>

#include "tests/support/client_year.h"

namespace quay {
namespace {

TEST(ForeignLifePolicies, GainsOnOnePolicyAddUp) {
  ClientYear year(2012);
  year.put(87, 1, 0, {{7000, "Harbour Life"}, {7002, 8}});
  year.put(88, 1, 1, {{7051, 1000.0}, {7052, 'Y'}});
  year.put(88, 1, 2, {{7051, 500.0}});
  year.put(87, 2, 0, {{7000, "Northern Life"}});
  year.put(88, 2, 1, {{7051, 300.0}});

  const auto gains = ReadForeignLifePolicyGains();
  ASSERT_EQ(gains.size(), 2u);
  EXPECT_EQ(gains[0].company, "Harbour Life");
  EXPECT_EQ(gains[0].years, 8);
  EXPECT_EQ(gains[0].gain.amount, 1500);
  EXPECT_TRUE(gains[0].has_notional_tax);
  EXPECT_EQ(gains[0].notional_tax.amount, 200);
  EXPECT_EQ(gains[1].years, 1);  // not entered
  EXPECT_EQ(gains[1].gain.amount, 300);
  EXPECT_FALSE(gains[1].has_notional_tax);
}

}  // namespace
}  // namespace quay
