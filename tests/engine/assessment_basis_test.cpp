#include "engine/income/assessment_basis.h"

#include <gtest/gtest.h>

#include "engine/output/warnings.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

using enum AssessmentBasis;

TEST(AssessmentBasis, FollowsTheYearTheSourcesDatesAndTheElections) {
  const struct {
    int tax_year;
    DayNumber commenced, ceased;
    char s66_election, s67_election;
    AssessmentBasis basis;
  } cases[] = {
      {1997, date_to_int(1, 1, 1990), kNoDate, 0, 0, Transitional},
      {1997, date_to_int(6, 4, 1993), kNoDate, 'Y', 0, Transitional},
      {1997, date_to_int(1, 6, 1993), kNoDate, 0, 0, TransitionalOrActual},
      {1997, date_to_int(1, 6, 1993), kNoDate, 'Y', 0, Actual},
      {1997, date_to_int(1, 6, 1993), kNoDate, 'N', 0, Transitional},
      {1997, date_to_int(6, 4, 1994), kNoDate, 0, 0, Actual},
      {1997, date_to_int(1, 1, 1990), date_to_int(6, 4, 1996), 0, 0, Actual},
      {1997, date_to_int(1, 1, 1990), date_to_int(5, 4, 1998), 0, 0, PenultimateYear},
      {1997, date_to_int(1, 1, 1990), date_to_int(6, 4, 1998), 0, 0, Transitional},
      {1998, date_to_int(1, 1, 1990), kNoDate, 0, 0, Actual},
      {1996, date_to_int(6, 4, 1994), kNoDate, 0, 0, Actual},
      {1995, date_to_int(1, 1, 1990), date_to_int(30, 6, 1995), 0, 0, PenultimateYear},
      {1995, date_to_int(1, 1, 1990), date_to_int(30, 6, 1995), 0, 'N', PriorYear},
      {1995, date_to_int(1, 1, 1990), date_to_int(30, 6, 1995), 0, 'Y', Actual},
      {1995, date_to_int(1, 1, 1990), date_to_int(5, 4, 1995), 0, 0, Actual},
      {1995, date_to_int(1, 1, 1990), date_to_int(5, 4, 1994), 0, 0, NotAssessable},
      {1995, date_to_int(6, 4, 1992), kNoDate, 0, 0, PriorYear},
      {1995, date_to_int(1, 5, 1992), kNoDate, 0, 0, SecondOrThirdYear},
      {1995, date_to_int(1, 5, 1992), kNoDate, 'Y', 0, Actual},
      {1995, date_to_int(1, 5, 1992), kNoDate, 'N', 0, PriorYear},
      {1995, date_to_int(1, 5, 1993), kNoDate, 0, 0, Actual},
      {1995, date_to_int(6, 4, 1995), kNoDate, 0, 0, NotAssessable},
  };
  for (const auto& expected : cases) {
    EXPECT_EQ(ClassifyAssessmentBasis(expected.tax_year, expected.commenced, expected.ceased, expected.s66_election,
                                      expected.s67_election),
              expected.basis)
        << expected.tax_year << ", " << long_date(expected.commenced) << " to " << long_date(expected.ceased) << ", "
        << expected.s66_election << expected.s67_election;
  }
}

TEST(AssessmentBasis, ElectionsFavourWhoeverMakesThem) {
  const struct {
    AssessmentBasis undecided;
    double actual;
    AssessmentBasis basis;
    const char* explanation;
  } cases[] = {
      {SecondOrThirdYear, 800, Actual, "s66 election made - 'actual' basis gives least taxable income"},
      {SecondOrThirdYear, 900, PriorYear, "s66 election declined - 'prior year' basis gives least taxable income"},
      {PenultimateYear, 900, Actual, "s67 election made - 'actual' basis gives I.R. most taxable income"},
      {PenultimateYear, 800, PriorYear, "s67 election declined - 'prior year' basis gives I.R. most taxable income"},
      {TransitionalOrActual, 899, Transitional,
       "s66 election declined - 'transitional' basis gives least taxable income"},
      {TransitionalOrActual, 897, Actual, "s66 election made - 'actual' basis gives least taxable income"},
  };
  for (const auto& expected : cases) {
    std::string explanation;
    EXPECT_EQ(ResolveBasisElection(expected.undecided, 900, expected.actual, &explanation), expected.basis);
    EXPECT_EQ(explanation, expected.explanation);
  }
}

TEST(AssessmentBasis, GivesTheAssessableAmountAndWarns) {
  Practice practice;
  AssessmentBasisSource source;
  source.tax_year = 1997;
  source.commenced = date_to_int(1, 1, 1990);
  source.actual_income = 1001;
  source.prior_year_income = 1000;
  source.text = "Bank interest";
  EXPECT_EQ(ChooseAssessmentBasis(source), Transitional);
  EXPECT_EQ(source.assessable.amount, 1000);
  EXPECT_EQ(excep_count(), 0);

  source.commenced = date_to_int(1, 6, 1993);
  source.prior_year_income = {};
  EXPECT_EQ(ChooseAssessmentBasis(source), Transitional);
  EXPECT_EQ(source.assessable.amount, 500);
  EXPECT_EQ(excep_count(), 2);

  source.ceased = date_to_int(5, 4, 1996);
  EXPECT_EQ(ChooseAssessmentBasis(source), NotAssessable);
  EXPECT_EQ(source.assessable.amount, 0);
}

}  // namespace
}  // namespace quay
