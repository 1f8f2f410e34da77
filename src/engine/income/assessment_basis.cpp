#include "engine/income/assessment_basis.h"

#include "engine/output/warnings.h"
#include "platform/text/text.h"

namespace quay {
namespace {

DayNumber april_6(int year) {
  return date_to_int(kTaxYearStartDay, kApril, year);
}

AssessmentBasis by_election(char election, AssessmentBasis declined, AssessmentBasis undecided) {
  if (election == 'Y') return AssessmentBasis::Actual;
  return election == 'N' ? declined : undecided;
}

mm_buffer average(const mm_buffer& prior_year_income, const mm_buffer& actual_income) {
  mm_buffer result = actual_income + prior_year_income;
  result.amount = ttround(result.amount / 2, 0, kTruncate);
  return result;
}

}  // namespace

AssessmentBasis ClassifyAssessmentBasis(int tax_year, DayNumber commenced, DayNumber ceased, char s66_election,
                                        char s67_election) {
  using enum AssessmentBasis;
  if (ceased != kNoDate && ceased < tax_year_start(tax_year)) return NotAssessable;
  if (commenced > tax_year_end(tax_year)) return NotAssessable;

  const bool is_old_source = commenced < april_6(1994);
  const bool ceased_in_transition = ceased >= april_6(1996) && ceased < april_6(1998);
  if (tax_year == 1997 && is_old_source && !ceased_in_transition) {
    return commenced > april_6(1993) ? by_election(s66_election, Transitional, TransitionalOrActual) : Transitional;
  }
  if (tax_year >= 1998 || (tax_year >= 1996 && !is_old_source)) return Actual;
  if (ceased != kNoDate && ceased < april_6(tax_year + 1)) {
    return ceased < april_6(tax_year) ? Actual : by_election(s67_election, PriorYear, PenultimateYear);
  }
  if (commenced <= april_6(tax_year - 3)) return PriorYear;
  if (commenced <= april_6(tax_year - 2)) return by_election(s66_election, PriorYear, SecondOrThirdYear);
  return Actual;
}

AssessmentBasis ResolveBasisElection(AssessmentBasis undecided, const mm_buffer& prior_year_income,
                                     const mm_buffer& actual_income, std::string* explanation) {
  using enum AssessmentBasis;
  const bool is_transitional = undecided == TransitionalOrActual, is_revenues = undecided == PenultimateYear;
  const mm_buffer otherwise = is_transitional ? average(prior_year_income, actual_income) : prior_year_income;
  // The taxpayer elects for the lower income, the Revenue for the higher one.
  const bool is_lower = ttdoubcmp(actual_income, otherwise) < 0;
  const bool is_made = is_revenues ? !is_lower : is_lower;
  if (explanation) {
    const char* choice = is_made           ? "made - 'actual' basis"
                         : is_transitional ? "declined - 'transitional' basis"
                                           : "declined - 'prior year' basis";
    *explanation = strprintf("%s election %s gives %s taxable income", is_revenues ? "s67" : "s66", choice,
                             is_revenues ? "I.R. most" : "least");
  }
  if (is_made) return Actual;
  return is_transitional ? Transitional : PriorYear;
}

AssessmentBasis ChooseAssessmentBasis(AssessmentBasisSource& source) {
  using enum AssessmentBasis;
  AssessmentBasis basis = ClassifyAssessmentBasis(source.tax_year, source.commenced, source.ceased, source.s66_election,
                                                  source.s67_election);
  if (basis != Actual && basis != NotAssessable && !IsMegaSet(source.prior_year_income)) {
    warn(source.text + "\nPrior year total is required, but it has not been entered");
  }
  if (basis == SecondOrThirdYear || basis == PenultimateYear || basis == TransitionalOrActual) {
    std::string explanation;
    basis = ResolveBasisElection(basis, source.prior_year_income, source.actual_income, &explanation);
    warn(source.text + "\n" + explanation);
  }
  switch (basis) {
    case Actual:
      source.assessable = source.actual_income;
      break;
    case PriorYear:
      source.assessable = source.prior_year_income;
      break;
    case Transitional:
      source.assessable = average(source.prior_year_income, source.actual_income);
      break;
    default:
      source.assessable = {};
  }
  return basis;
}

}  // namespace quay
