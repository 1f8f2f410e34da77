#include "prepare/reliefs/reliefs.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

constexpr std::int32_t kQuestion = 30600;

int tax_year() {
  return current_client().tax_year;
}

void lower_to(Record& main_return, std::int32_t field, double most) {
  mm_buffer amount = main_return.money(field);
  amount.amount = std::min(amount.amount, most);
  main_return.set_money(field, amount);
}

// Interest that was paid after taking off its relief has had it.
bool paid_in_full(const Record& loan, std::int32_t relief_taken_off) {
  return loan.letter(relief_taken_off) == 'N';
}

void AddBox15_2Records(Record& main_return, int type) {
  for (const Record& loan : read_year_records(type)) {
    if (paid_in_full(loan, 2752)) add_fields(main_return, {{30602, 2766}}, loan);
  }
}

void AddQualifyingLoanRecords(Record& main_return, int type) {
  for (const Record& loan : read_year_records(type)) {
    if (paid_in_full(loan, 2852)) add_fields(main_return, {{30603, 2858}}, loan);
  }
}

void AddLoanRecordsByKind(Record& main_return, int type) {
  constexpr int kResidentialProperty = 8;  // of a partnership: relieved at the basic rate since 2019
  for (const Record& loan : read_year_records(type)) {
    if (tax_year() >= 2019 && loan.integer(2953) == kResidentialProperty) {
      add_fields(main_return, {{30631, 2959}}, loan);
    } else if (paid_in_full(loan, 2952)) {
      add_fields(main_return, {{30603, 2959}}, loan);
    }
  }
}

void add_pre_incorporation_losses(Record& main_return) {
  PersonalTax::Data::PreIncorporationLossesDA losses(current_client().int_ref(), tax_year());
  losses.Read();
  TaxData& figures = tax_data();
  figures.ReliefRecordList3 = losses.GetPreIncorporationLosses();
  for (const auto& loss : figures.ReliefRecordList3) figures.ReliefsMoney += loss.get_Value();
  if (tax_year() >= 2024) return;  // the figure stands on its own
  RoundUpPounds(figures.ReliefsMoney);
  main_return.add(30611, figures.ReliefsMoney);
}

}  // namespace

void PrepareBox15_1(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const Record& training : read_year_records(10032)) {
    mm_buffer paid = training.money(5950);
    if (tax_year() >= 2000) {
      if (training.yes(5952)) continue;
      paid = before_basic_rate(paid);
      RoundUpForYear(paid);
    }
    main_return.add(30601, paid);
  }
  round_fields(main_return, {30601}, TruncateForYear);
  answer_question(main_return, kQuestion, {30601});
}

void PrepareBox15_2(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const int type : {10002, 10003, 10004}) AddBox15_2Records(main_return, type);
  round_fields(main_return, {30602}, TruncateForYear);
  answer_question(main_return, kQuestion, {30602});
}

void PrepareLoanInterest(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const int type : {10006, 10007, 10008}) AddQualifyingLoanRecords(main_return, type);
  for (const int type : {10010, 10011, 10012}) AddLoanRecordsByKind(main_return, type);
  round_fields(main_return, {30603, 30631}, RoundUpFrom2008);
  answer_question(main_return, kQuestion, {30603});
}

void PrepareOtherLosses(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  tax_data().ReliefsMoney = {};
  tax_data().ReliefRecordList3.clear();
  for (const Record& expenses : read_year_records(10036)) {
    main_return.add(30611, expenses.money(7407) - expenses.money(7408) - expenses.money(7409));
  }
  for (const Record& loss : read_year_records(10037)) add_fields(main_return, {{30611, 7456}}, loss);
  if (tax_year() >= 2014) add_pre_incorporation_losses(main_return);
  round_fields(main_return, {30611}, RoundUpFrom2008);
  answer_question(main_return, kQuestion, {30611});
}

void PrepareDeathBenefitPayments(MainReturnAreas& areas) {
  enum Payee { kTradeUnion = 1, kFriendlySociety = 2, kEmployersScheme = 3 };
  Record& main_return = areas.main_return;
  for (const Record& payment : read_year_records(30005)) {
    const int payee = payment.integer(4651);
    if (tax_year() < 2001 || payee == kTradeUnion || payee == kFriendlySociety) {
      add_fields(main_return, {{30612, 4652}}, payment);
    } else if (payee == kEmployersScheme && tax_year() < 2014) {
      add_fields(main_return, {{30615, 4652}}, payment);
    }
  }
  lower_to(main_return, 30615, tax_year() < 2009 ? 22 : 20);
  round_fields(main_return, {30612}, RoundUpFrom2008);
  if (tax_year() >= 2008) {
    lower_to(main_return, 30612, year_rates().get_DeathBenefitCap());
    round_fields(main_return, {30615}, RoundUpPounds);
  }
  answer_question(main_return, kQuestion, {30612, 30615});
}

void PrepareBonusSecurityRelief(MainReturnAreas& areas) {
  add_fields(areas.main_return, {{30613, 9200}}, read_year_record(30020));
  round_fields(areas.main_return, {30613}, RoundUpFrom2008);
  answer_question(areas.main_return, kQuestion, {30613});
}

}  // namespace quay
