#include "prepare/savings/life_policies.h"

#include <gtest/gtest.h>

#include "prepare/main_return_step.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

std::vector<std::string> notes() {
  std::vector<std::string> lines;
  read_box_notes(kMainReturnNotes, 0, 0, [&](const BoxNoteLine& line) {
    lines.push_back(std::to_string(line.box_index) + " " + line.text);
    return true;
  });
  return lines;
}

TEST(LifePolicies, OfAVoidAccount) {
  ClientYear year(2010);
  year.put(97, 1, 0, {{8600, "Harbour Life"}, {8601, 1234.56}, {8602, 5}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return,
                {{30316, 1234.56}, {30315, 247}, {30314, 5}, {30309, 1}, {30300, "Y"}});
  EXPECT_TRUE(notes().empty());
}

TEST(LifePolicies, SeveralAreListedInNotes) {
  ClientYear year(2010);
  year.put(91, 1, 0, {{7200, "Harbour  Life"}, {7202, 1000.50}, {7203, 5}, {7204, 'N'}});
  year.put(91, 2, 0, {{7200, "Mutual"}, {7202, 500}, {7203, 3}, {7204, 'N'}});
  year.put(91, 3, 0, {{7200, "Provident"}, {7202, 100}, {7203, 2}, {7204, 'Y'}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return,
                {{30304, 0}, {30305, 1500}, {30306, 2}, {30307, 20}, {30308, 100}, {30309, 3}});
  EXPECT_EQ(notes(), (std::vector<std::string>{"6 %LAP Company\tTerm\t\tTaxable gain",
                                               "6 %LAP Harbour Life\t5\t \t£1000", "6 %LAP Mutual\t3\t \t£500"}));
}

// A policy may give no gain but a second amount. It is no line of its own.
TEST(LifePolicies, WithoutGainAddTheirSecondAmountOnly) {
  for (const auto& [tax_year, deficiency] : {std::pair{1998, 99.10}, {2007, 99.10}, {2010, 100.0}}) {
    ClientYear year(tax_year);
    year.put(91, 1, 0, {{7200, "Harbour Life"}, {7205, 99.10}, {7204, 'Y'}});
    year.put(91, 2, 0, {{7200, "Mutual"}, {7202, 500}, {7203, 3}, {7204, 'Y'}});
    year.run(PrepareMainReturnData);
    expect_fields(main_return_areas().main_return, {{30306, 3}, {30308, 500}, {30309, 1}, {30310, deficiency}});
    EXPECT_TRUE(notes().empty());
  }
}

TEST(LifePolicies, RefundsAreShownBeforeAndAfterNotionalTax) {
  ClientYear year(2010);
  year.put(51, 1, 0, {{2001, 1000.10}});
  year.run(PrepareMainReturnData);
  expect_fields(main_return_areas().main_return, {{30313, 1001}, {30312, 201}, {30311, 800}, {30300, "Y"}});
}

}  // namespace
}  // namespace quay
