#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "platform/dates/date_difference.h"
#include "prepare/area_fields.h"
#include "prepare/reliefs/reliefs.h"
#include "prepare/year_sources.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

constexpr std::int32_t kQuestion = 30600;

int tax_year() {
  return current_client().tax_year;
}

void finish_relief(Record& main_return, std::int32_t relief) {
  round_fields(main_return, {relief}, RoundUpFrom2008);
  answer_question(main_return, kQuestion, {relief});
}

// Subscriptions for shares, of which a part may bring its relief in the year before. Since 2015 the return lists them.
void add_subscriptions(Record& main_return, int type, int company_type, std::int32_t relief,
                       std::vector<InvestmentReliefItem>& items) {
  items.clear();
  for (const YearSource& subscription : read_year_sources(type, company_type)) {
    const Record& record = subscription.record;
    if (record.integer(4054) != tax_year()) continue;
    main_return.add(relief, record.money(4052) - record.money(4053));
    if (tax_year() < 2015) continue;
    InvestmentReliefItem item{record.amount(4053), record.amount(4052), "", ""};
    if (!subscription.entries.empty()) {
      item.company = subscription.entries.front().text(4000);
      item.reference = subscription.entries.front().text(4008);
    }
    items.push_back(item);
  }
  finish_relief(main_return, relief);
}

}  // namespace

void PrepareVctSubscriptions(MainReturnAreas& areas) {
  for (const Record& subscription : read_year_records(10034)) {
    if (subscription.integer(6353) == tax_year()) add_fields(areas.main_return, {{30607, 6352}}, subscription);
  }
  finish_relief(areas.main_return, 30607);
}

void PrepareEisSubscriptions(MainReturnAreas& areas) {
  add_subscriptions(areas.main_return, 10029, 10028, 30608, tax_data().ReliefItems1);
}

void PrepareSeisSubscriptions(MainReturnAreas& areas) {
  add_subscriptions(areas.main_return, 10046, 10045, 30629, tax_data().ReliefItems2);
}

void PrepareSocialInvestmentRelief(MainReturnAreas& areas) {
  auto& claims = tax_data().ReliefRecordList;
  claims.clear();
  PersonalTax::Data::SocialInvestmentTaxReliefDA reliefs(current_client().int_ref(), tax_year());
  reliefs.Read();
  for (const auto& claim : reliefs.GetReliefs()) {
    if (claim.get_ClaimTaxYear() != tax_year()) continue;
    areas.main_return.add(30630, claim.get_ClaimReliefAmount() - claim.get_ClaimCarryBack());
    claims.push_back(claim);
  }
  round_fields(areas.main_return, {30630}, RoundUpPounds);
  answer_question(areas.main_return, kQuestion, {30630});
}

void PrepareCommunityInvestmentRelief(MainReturnAreas& areas) {
  constexpr std::int32_t kEarlierYears = 30614, kThisYear = 30618, kTotal = 30619;
  Record& main_return = areas.main_return;
  for (const Record& investment : read_year_records(10044)) {
    const bool this_year = DateInTaxYear(investment.integer(10301), tax_year());
    add_fields(main_return, {{this_year ? kThisYear : kEarlierYears, 10302}}, investment);
  }
  main_return.set_money(kTotal, main_return.money(kThisYear) + main_return.money(kEarlierYears));
  round_fields(main_return, {kEarlierYears, kThisYear, kTotal}, RoundUpPounds);
  answer_question(main_return, kQuestion, {kTotal});
}

}  // namespace quay
