#include "prepare/employment/share_schemes.h"

#include <gtest/gtest.h>

#include "records/main_return.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

TEST(ShareSchemes, EachEventHasItsLine) {
  ClientYear year(2013);
  const int options[][3] = {{1, 1, 1}, {1, 2, 2}, {2, 1, 3}, {2, 2, 4}, {3, 3, 5}, {3, 1, 6}, {3, 2, 7}};
  for (const auto& [kind, event, amount] : options) {
    year.put(92, amount, 0,
             {{7253, kind}, {7254, event}, {7261, amount + 0.9}, {7264, 10.1}, {7363, amount == 7 ? "Y" : "N"}});
  }
  year.put(93, 1, 0, {{7303, 1}, {7313, 8}});
  year.put(93, 2, 0, {{7303, 2}, {7313, 9}, {7314, "y"}});
  year.put(93, 3, 0, {{7303, 3}, {7313, 99}, {7315, "Y"}, {7317, 10}});
  year.put(104, 1, 0, {{9103, 1}, {9117, 11}, {9113, 100}});
  year.put(104, 2, 0, {{9103, 2}, {9117, 12}});
  year.put(105, 1, 0, {{9157, 13}});
  year.run(PrepareShareSchemesData);

  const Record page = year.practice().get_return({ClientYear::kClient, 3}, fac_layout_32010_906());
  expect_fields(page, {{32020, 1},
                       {32035, 2},
                       {32050, 3},
                       {32065, 4},
                       {32080, 5},
                       {32095, 6},
                       {32110, 7},
                       {32130, 8},
                       {32145, 9},
                       {32160, 10},
                       {32180, 11},
                       {32195, 12},
                       {32210, 13}});
  expect_fields(tax_data().ShareSchemesRecordCopy, {{32162, 91}, {32163, 16}, {32165, 75}, {32215, 161}});
  expect_fields(main_return_areas().main_return, {{30020, 13}});
}

TEST(ShareSchemes, SecondSchemeOfALineIsNamedInANote) {
  ClientYear year(2025);
  year.put(92, 1, 0, {{7250, "A"}, {7253, 1}, {7254, 2}, {7261, 100}});
  year.put(92, 2, 0, {{7250, "B"}, {7252, "Y"}, {7253, 1}, {7254, 2}, {7261, 200}, {7264, 50}});
  year.run(PrepareShareSchemesData);
  expect_fields(tax_data().ShareSchemesRecordCopy, {{32025, "A"}, {32030, "Y"}, {32035, 300}, {32215, 0}});
  EXPECT_EQ(year.notes(52), std::vector<std::string>{"3: B"});
}

TEST(ShareSchemes, EventWithoutALineIsWarnedOf) {
  ClientYear year(2025);
  year.put(92, 1, 0, {{7250, "A"}, {7253, 2}, {7254, 3}, {7261, 100}});
  year.run(PrepareShareSchemesData);
  expect_fields(tax_data().ShareSchemesRecordCopy, {{32162, 0}});
  EXPECT_EQ(year.warnings().size(), 1u);
}

}  // namespace
}  // namespace quay
