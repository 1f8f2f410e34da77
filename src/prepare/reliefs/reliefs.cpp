#include "prepare/reliefs/reliefs.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/reliefs.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kFirstYearOfTrainingPaidNet = 2000;
constexpr int kFirstYearOfWidowsAndOrphansBox = 2001, kLastYearOfWidowsAndOrphansRelief = 2013;
constexpr int kFirstYearOfPreIncorporationLosses = 2014, kFirstYearOfPreIncorporationBox = 2024;
constexpr int kFirstYearOfResidentialLoans = 2019;  // a partnership's: relieved at the basic rate only

void lower_to(Record& main_return, MoneyField field, double most) {
  main_return.set_money(field, smaller(main_return.money(field), most));
}

// The basic rate on 100 pounds.
double most_widows_and_orphans_relief() {
  constexpr int kFirstYearAt20 = 2009;
  return current_tax_year() < kFirstYearAt20 ? 22 : 20;
}

// Interest that was paid after taking off its relief has had it.
bool paid_in_full(const Record& loan, AnswerField relief_taken_off) {
  return loan.letter(relief_taken_off) == 'N';
}

void AddBox15_2Records(Record& main_return, YearRecordType type) {
  for (const Record& loan : read_year_records(type)) {
    if (paid_in_full(loan, home_loan::kHadReliefAtSource)) {
      main_return.add(page::kHomeLoanInterest, loan.money(home_loan::kInterest));
    }
  }
}

void AddQualifyingLoanRecords(Record& main_return, YearRecordType type) {
  for (const Record& loan : read_year_records(type)) {
    if (paid_in_full(loan, qualifying_loan::kHadReliefAtSource)) {
      main_return.add(page::kQualifyingLoanInterest, loan.money(qualifying_loan::kInterest));
    }
  }
}

void AddLoanRecordsByKind(Record& main_return, YearRecordType type) {
  for (const Record& loan : read_year_records(type)) {
    if (current_tax_year() >= kFirstYearOfResidentialLoans &&
        loan.integer(loan_by_purpose::kPurpose) == loan_by_purpose::kResidentialProperty) {
      main_return.add(page::kResidentialLoanInterest, loan.money(loan_by_purpose::kInterest));
    } else if (paid_in_full(loan, loan_by_purpose::kHadReliefAtSource)) {
      main_return.add(page::kQualifyingLoanInterest, loan.money(loan_by_purpose::kInterest));
    }
  }
}

void add_pre_incorporation_losses(Record& main_return) {
  PersonalTax::Data::PreIncorporationLossesDA losses(current_client().int_ref(), current_tax_year());
  losses.Read();
  TaxData& figures = tax_data();
  figures.ReliefRecordList3 = losses.GetPreIncorporationLosses();
  for (const auto& loss : figures.ReliefRecordList3) figures.ReliefsMoney += loss.get_Value();
  if (current_tax_year() >= kFirstYearOfPreIncorporationBox) return;
  RoundUpPounds(figures.ReliefsMoney);
  main_return.add(page::kPostCessationAndOtherLosses, figures.ReliefsMoney);
}

}  // namespace

void PrepareBox15_1(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const Record& training : read_year_records(vocational_training::kRecord)) {
    mm_buffer paid = training.money(vocational_training::kPaid);
    if (current_tax_year() >= kFirstYearOfTrainingPaidNet) {
      if (training.yes(vocational_training::kIsLeftOut)) continue;
      paid = before_basic_rate(paid);
      RoundUpForYear(paid);
    }
    main_return.add(page::kVocationalTraining, paid);
  }
  round_fields(main_return, {page::kVocationalTraining}, TruncateForYear);
  answer_question(main_return, page::kClaimsReliefs, {page::kVocationalTraining});
}

void PrepareBox15_2(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const YearRecordType type : home_loan::kRecords) AddBox15_2Records(main_return, type);
  round_fields(main_return, {page::kHomeLoanInterest}, TruncateForYear);
  answer_question(main_return, page::kClaimsReliefs, {page::kHomeLoanInterest});
}

void PrepareLoanInterest(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const YearRecordType type : qualifying_loan::kRecords) AddQualifyingLoanRecords(main_return, type);
  for (const YearRecordType type : loan_by_purpose::kRecords) AddLoanRecordsByKind(main_return, type);
  round_fields(main_return, {page::kQualifyingLoanInterest, page::kResidentialLoanInterest}, RoundUpFrom2008);
  answer_question(main_return, page::kClaimsReliefs, {page::kQualifyingLoanInterest});
}

void PrepareOtherLosses(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  tax_data().ReliefsMoney = {};
  tax_data().ReliefRecordList3.clear();
  for (const Record& expenses : read_year_records(post_cessation_expenses::kRecord)) {
    main_return.add(page::kPostCessationAndOtherLosses, expenses.money(post_cessation_expenses::kAmount) -
                                                            expenses.money(post_cessation_expenses::kReduction) -
                                                            expenses.money(post_cessation_expenses::kFurtherReduction));
  }
  for (const Record& loss : read_year_records(discounted_security_loss::kRecord)) {
    main_return.add(page::kPostCessationAndOtherLosses, loss.money(discounted_security_loss::kAmount));
  }
  if (current_tax_year() >= kFirstYearOfPreIncorporationLosses) add_pre_incorporation_losses(main_return);
  round_fields(main_return, {page::kPostCessationAndOtherLosses}, RoundUpFrom2008);
  answer_question(main_return, page::kClaimsReliefs, {page::kPostCessationAndOtherLosses});
}

void PrepareDeathBenefitPayments(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const Record& payment : read_year_records(death_benefit_payment::kRecord)) {
    const int payee = payment.integer(death_benefit_payment::kPayee);
    if (current_tax_year() < kFirstYearOfWidowsAndOrphansBox || payee == death_benefit_payment::kTradeUnion ||
        payee == death_benefit_payment::kFriendlySociety) {
      main_return.add(page::kDeathBenefitPayments, payment.money(death_benefit_payment::kAmount));
    } else if (payee == death_benefit_payment::kWidowsAndOrphansScheme &&
               current_tax_year() <= kLastYearOfWidowsAndOrphansRelief) {
      main_return.add(page::kWidowsAndOrphansRelief, payment.money(death_benefit_payment::kAmount));
    }
  }
  lower_to(main_return, page::kWidowsAndOrphansRelief, most_widows_and_orphans_relief());
  round_fields(main_return, {page::kDeathBenefitPayments}, RoundUpFrom2008);
  if (current_tax_year() >= kFirstYearOfNewReturn) {
    lower_to(main_return, page::kDeathBenefitPayments, year_rates().get_DeathBenefitCap());
    round_fields(main_return, {page::kWidowsAndOrphansRelief}, RoundUpPounds);
  }
  answer_question(main_return, page::kClaimsReliefs, {page::kDeathBenefitPayments, page::kWidowsAndOrphansRelief});
}

void PrepareBonusSecurityRelief(MainReturnAreas& areas) {
  areas.main_return.add(page::kBonusSecuritiesRelief,
                        read_year_record(bonus_securities::kRecord).money(bonus_securities::kRelief));
  round_fields(areas.main_return, {page::kBonusSecuritiesRelief}, RoundUpFrom2008);
  answer_question(areas.main_return, page::kClaimsReliefs, {page::kBonusSecuritiesRelief});
}

}  // namespace quay
