#include "prepare/assessed_income.h"

#include "engine/client/current_client.h"
#include "engine/output/warnings.h"

namespace quay {

AssessedIncome assess_income(const YearSource& source, const BasisFields& fields, const mm_buffer& income,
                             std::string_view description) {
  AssessmentBasisSource block;
  block.tax_year = current_client().tax_year;
  block.commenced = source.record.date(fields.began);
  block.ceased = source.record.date(fields.ceased);
  block.s66_election = source.record.letter(fields.taxpayer_election);
  block.s67_election = source.record.letter(fields.revenue_election);
  block.actual_income = income;
  block.prior_year_income = times(source.record.money(fields.prior_year_income), source.share);
  block.text = description;
  const AssessmentBasis basis = ChooseAssessmentBasis(block);
  if (basis == AssessmentBasis::NotAssessable && IsMegaSet(income)) {
    warn(block.text + "\nThe income was left out, because its source ended before the tax year or began after it");
  }
  return {block.assessable, basis};
}

std::string describe_untaxed_account(const std::string& bank, const std::string& number) {
  return "UK bank Interest not taxed before receipt\n" + bank + "\n" +
         (number.empty() ? "" : "Bank Account no: " + number + "\n");
}

}  // namespace quay
