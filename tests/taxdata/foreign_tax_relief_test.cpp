#include "taxdata/foreign_tax_relief.h"

#include <gtest/gtest.h>

#include <map>
#include <vector>

#include "engine/client/current_client.h"
#include "tests/support/practice.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

using Tracker = CForeignTaxReliefManager;

struct Source {
  int number;
  double rate, gross, foreign_tax;
};
const Source kSources[] = {{1, 0.10, 500, 50}, {2, 0.30, 200, 60}, {3, 0.30, 900, 270}};

class ForeignTaxRelief : public testing::Test {
 protected:
  ForeignTaxRelief() { SetReportTaxYear(2020); }
  ~ForeignTaxRelief() override { reset_engine(); }

  static void add(Tracker& tracker, const Source& source) {
    tracker.AddEntry({7, source.number, 0, 0}, source.rate, source.gross, source.foreign_tax, 1);
  }
};

TEST_F(ForeignTaxRelief, CreditsEachSourceWithinOnePass) {
  Practice practice;
  Tracker tracker;
  for (const Source& source : kSources) {
    add(tracker, source);
    tracker.AddToLastEntryGross(source.gross);
    tracker.AddToLastEntryTax(source.foreign_tax);
    tracker.SetLastEntryKey({7, 35, source.number, 26, 0});
  }
  tracker.SetFirstTotal(30000);
  std::vector<double> left_out;
  const std::map<double, double> tax_without = {{900, 640}, {200, 600}, {500, 500}};
  tracker.CreditSources(1000, [&](const Tracker::TrackedSource& source) {
    left_out.push_back(source.gross);
    return Tracker::BoxResult{tax_without.at(source.gross), 5};
  });
  EXPECT_EQ(left_out, (std::vector<double>{900, 200, 500}));
  EXPECT_EQ(tracker.GetBalanceFloored(), mm_buffer(270 + 40 + 50));
  EXPECT_FALSE(tracker.NeedsAnotherPass());

  tracker.WriteSourceRecords();
  const double figures[][5] = {{500, 100, 50, 50, 5}, {200, 40, 40, 60, 5}, {900, 360, 270, 270, 5}};
  for (const Source& source : kSources) {
    const Record record = practice.get_return({7, 26, source.number, 26, 0}, fac_layout_45802_70());
    const auto& expected = figures[source.number - 1];
    EXPECT_EQ(record.amount(45802), expected[0]);
    EXPECT_EQ(record.amount(45804), expected[1]);
    EXPECT_EQ(record.amount(45806), expected[2]);
    EXPECT_EQ(record.amount(45808), expected[3]);
    EXPECT_EQ(record.amount(45812), expected[4]);
    EXPECT_EQ(record.amount(45814), 30000);
  }
}

// The same tax comes out when whole passes are repeated, each of which leaves out what HasEntry tells it to.
TEST_F(ForeignTaxRelief, CreditsEachSourceOverRepeatedPasses) {
  Tracker tracker;
  const double tax_of_pass[] = {1000, 640, 600, 500, 1000};
  std::vector<int> sources_of_pass;
  int passes = 0;
  do {
    int sources = 0;
    for (const Source& source : kSources) {
      if (!tracker.HasEntry({7, source.number, 0, 0})) continue;
      if (tracker.IsCollecting()) add(tracker, source);
      tracker.AddTaxDeducted(source.foreign_tax);
      ++sources;
    }
    sources_of_pass.push_back(sources);
    ASSERT_LT(passes, 5);
    tracker.AddPassTax(tax_of_pass[passes++]);
    tracker.ClosePass();
  } while (tracker.NeedsAnotherPass());
  EXPECT_EQ(sources_of_pass, (std::vector<int>{3, 2, 1, 0, 3}));
  EXPECT_EQ(tracker.GetBalanceFloored(), mm_buffer(360));
}

TEST_F(ForeignTaxRelief, TakesOnePassWithoutSources) {
  Tracker tracker;
  tracker.ClosePass();
  EXPECT_FALSE(tracker.NeedsAnotherPass());
}

TEST_F(ForeignTaxRelief, NonResidentKeepsTheLowerLiability) {
  const struct {
    double normal, limited;
    int passes;
  } cases[] = {{5000, 4000, 2}, {3000, 4000, 3}};
  for (const auto& c : cases) {
    Tracker tracker(false);
    int passes = 0;
    do {
      ++passes;
      EXPECT_EQ(tracker.in_limit_pass(), passes == 2);
      tracker.SetLimit(tracker.in_limit_pass() ? c.limited : c.normal);
      tracker.AddNonResidentAmountA(10);
      tracker.ClosePass();
    } while (tracker.NeedsAnotherPass());
    EXPECT_EQ(passes, c.passes);
    EXPECT_EQ(tracker.GetNonResidentAmountA(), c.passes == 2 ? 10 : 0);
  }
}

TEST_F(ForeignTaxRelief, TakesLossesOffTheSourcesOfTheLowestRates) {
  Tracker tracker;
  tracker.AddEntry({1}, 0.2, 400, 80, 1);
  tracker.AddEntry({2}, 0.1, 100, 10, 1);
  tracker.AddEntry({3}, 0, -250, 0, 1);
  tracker.ReduceUnallocated(-250);
  std::vector<double> grosses;
  tracker.CreditSources(0, [&](const Tracker::TrackedSource& source) {
    grosses.push_back(source.gross);
    return Tracker::BoxResult{};
  });
  EXPECT_EQ(grosses, (std::vector<double>{250, 0, 0}));
}

TEST_F(ForeignTaxRelief, RoundsToPoundsFrom2008) {
  const struct {
    int year;
    double gross, foreign_tax;
  } cases[] = {{2007, 1234.99, 100.01}, {2008, 1234, 101}};
  for (const auto& c : cases) {
    SetReportTaxYear(c.year);
    Tracker tracker;
    tracker.AddEntry({1}, 0.1, 1234.99, 100.01, 1);
    tracker.CreditSources(5000, [&](const Tracker::TrackedSource& source) {
      EXPECT_EQ(source.gross, c.gross);
      EXPECT_EQ(source.foreign_tax, c.foreign_tax);
      return Tracker::BoxResult{};
    });
  }
}

}  // namespace
}  // namespace quay
