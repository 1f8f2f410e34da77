#pragma once

#include <string>
#include <string_view>

#include "platform/dates/dates.h"
#include "platform/money/money.h"

namespace quay {

// Which year's income of a source is assessed, by the preceding-year rules of the tax years before 1998.

enum class AssessmentBasis {
  Actual = 0,
  PriorYear = 1,
  SecondOrThirdYear = 2,    // the taxpayer's election is undecided
  PenultimateYear = 3,      // the Revenue's election is undecided
  NotAssessable = 4,        // ceased before the year began, or commenced after it ended
  Transitional = 5,         // of 1997: the average of both years
  TransitionalOrActual = 6  // the taxpayer's election is undecided
};

struct AssessmentBasisSource {
  int tax_year = 0;
  DayNumber commenced = kNoDate;
  DayNumber ceased = kNoDate;
  char s66_election = 0;  // the taxpayer's for the second and third years: 'Y' made, 'N' declined, else undecided
  char s67_election = 0;  // the Revenue's on cessation
  mm_buffer actual_income;
  mm_buffer prior_year_income;
  std::string text;  // names the source in warnings

  mm_buffer assessable;  // the result
};

// Fills the assessable amount. An undecided election goes to whom it favours, with a warning. Never answers an
// undecided basis.
AssessmentBasis ChooseAssessmentBasis(AssessmentBasisSource& source);

AssessmentBasis ClassifyAssessmentBasis(int tax_year, DayNumber commenced, DayNumber ceased, char s66_election,
                                        char s67_election);
// Decides an undecided election. `explanation` may be null.
AssessmentBasis ResolveBasisElection(AssessmentBasis undecided, const mm_buffer& prior_year_income,
                                     const mm_buffer& actual_income, std::string* explanation);

}  // namespace quay
