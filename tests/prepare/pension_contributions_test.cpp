#include "prepare/reliefs/pension_contributions.h"

#include <gtest/gtest.h>

#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"

namespace quay {
namespace {

void prepare() {
  PreparePensionContributions(main_return_areas());
}

const Record& contribution_boxes() {
  return main_return_areas().main_return;
}

TEST(PensionContributions, AreGrossedUpWhenTheyWerePaidAfterTax) {
  ClientYear year(2007);  // basic rate 22
  year.put(30014, 1, 0, {{4710, 78}, {4718, 7.8}, {4722, 'Y'}});
  year.put(30014, 2, 0, {{4710, 39}, {4721, 500.5}, {4722, 'N'}});
  year.put(30016, 1, 0, {{4910, 10.2}});
  year.put(30019, 1, 0, {{7381, 20.2}});
  year.put(30017, 1, 0, {{5010, 7.8}});
  year.run(prepare);
  expect_fields(
      contribution_boxes(),
      {{30500, "Y"}, {30501, 11}, {30506, 11}, {30519, 21}, {30520, 10}, {30521, 150}, {30522, 10}, {30524, 140}});
  EXPECT_NEAR(tax_data().Unrecorded.OneOffSchemePayments.amount, 50, 0.00001);
  EXPECT_EQ(tax_data().Unrecorded.NonUkSchemePayments.amount, 500.5);
}

TEST(PensionContributions, AnswerTheQuestionEvenWithoutAny) {
  ClientYear year(2024);
  year.run(prepare);
  expect_fields(contribution_boxes(), {{30500, "N"}, {30521, 0}});
}

TEST(PensionContributions, BringReliefUpToTheLimitByEarnings) {
  struct Case {
    const char* shared;
    mm_buffer shared_limit, own_limit;
    double total, relief;
  };
  const Case cases[] = {
      {"N", {}, 1000, 1100, 1000}, {"N", {}, {0, 'N'}, 100, 0},  // a limit of nothing was entered
      {"N", 1000, {}, 1500, 1400}, {"Y", 1000, {}, 1100, 1000}, {"Y", {}, 1000, 1500, 1400},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.total);
    ClientYear year(2024);
    year.put(30014, 1, 0, {{4710, 1200}, {4718, 80}, {4720, 80}});
    year.put(10038, 0, 0, {{8550, expected.shared}, {8560, expected.shared_limit}, {8570, expected.own_limit}});
    year.run(prepare);
    expect_fields(contribution_boxes(), {{30521, expected.total}, {30524, expected.relief}});
  }
}

TEST(PensionContributions, OfTwoKindsShareOneLimitUntil2001) {
  struct Case {
    double limit, first_relief, second_relief;
  };
  for (const Case& expected :
       {Case{5000, 2000, 1000}, Case{2500, 2000, 500}, Case{2000, 2000, 0}, Case{1500, 1500, 0}, Case{0, 2000, 1000}}) {
    SCOPED_TRACE(expected.limit);
    ClientYear year(2001);  // basic rate 22
    year.put(30015, 1, 0, {{5210, 2100}, {5218, 60}, {5219, 40}});
    year.put(30014, 1, 0, {{4710, 780}});
    year.put(10038, 0, 0, {{8550, "Y"}, {8560, expected.limit}});
    year.run(prepare);
    expect_fields(contribution_boxes(), {{30512, expected.first_relief}, {30518, expected.second_relief}});
  }
}

}  // namespace
}  // namespace quay
