#include "engine/client/current_client.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/dates/date_difference.h"
#include "prepare/area_fields.h"
#include "prepare/reliefs/reliefs.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/reliefs.h"
#include "rules/tax_years.h"
#include "store/return_details.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;
using PersonalTax::Data::EnterpriseSharesData;
using PersonalTax::Data::SeedEnterpriseSharesData;

void finish_relief(Record& main_return, MoneyField relief) {
  round_fields(main_return, {relief}, RoundUpFrom2008);
  answer_question(main_return, page::kClaimsReliefs, {relief});
}

// Subscriptions for shares, of which a part may bring its relief in the year before. Since 2015 the return lists them.
template <typename Shares>
void add_subscriptions(Record& main_return, YearRecordType type, YearRecordType company_type, MoneyField relief,
                       std::vector<InvestmentReliefItem>& items) {
  items.clear();
  for (const YearSource& subscription : read_year_sources(type, company_type)) {
    const Record& record = subscription.record;
    if (record.integer(enterprise_subscription::kTaxYear) != current_tax_year()) continue;
    main_return.add(
        relief, record.money(enterprise_subscription::kAmount) - record.money(enterprise_subscription::kCarriedBack));
    if (current_tax_year() < kFirstYearOfInvestmentDetails) continue;
    InvestmentReliefItem item{
        record.amount(enterprise_subscription::kCarriedBack), record.amount(enterprise_subscription::kAmount), "", "",
        PersonalTax::Data::day_of_issue<Shares>(current_client().int_ref(), current_tax_year(), subscription.key)};
    if (!subscription.entries.empty()) {
      item.company = subscription.entries.front().text(enterprise_company::kName);
      item.reference = subscription.entries.front().text(enterprise_company::kReference);
    }
    items.push_back(item);
  }
  finish_relief(main_return, relief);
}

// It does in its own year and the next four: ITA 2007 s335.
bool brings_community_relief(const Record& investment) {
  constexpr int kFurtherYears = 4;
  const DayNumber made = investment.date(community_investment::kDate);
  if (made == kNoDate || made >= tax_year_start(current_tax_year() - kFurtherYears)) return true;
  warn_about_return("The community investment of " + long_date(made) +
                    " is left out: its five years of relief are over.");
  return false;
}

}  // namespace

void PrepareVctSubscriptions(MainReturnAreas& areas) {
  for (const Record& subscription : read_year_records(vct_subscription::kRecord)) {
    if (subscription.integer(vct_subscription::kTaxYear) == current_tax_year()) {
      areas.main_return.add(page::kVctSubscriptions, subscription.money(vct_subscription::kAmount));
    }
  }
  finish_relief(areas.main_return, page::kVctSubscriptions);
}

void PrepareEisSubscriptions(MainReturnAreas& areas) {
  add_subscriptions<EnterpriseSharesData>(areas.main_return, enterprise_subscription::kOfEis,
                                          enterprise_company::kOfEis, page::kEisSubscriptions, tax_data().ReliefItems1);
}

void PrepareSeisSubscriptions(MainReturnAreas& areas) {
  add_subscriptions<SeedEnterpriseSharesData>(areas.main_return, enterprise_subscription::kOfSeis,
                                              enterprise_company::kOfSeis, page::kSeisSubscriptions,
                                              tax_data().ReliefItems2);
}

void PrepareSocialInvestmentRelief(MainReturnAreas& areas) {
  auto& claims = tax_data().ReliefRecordList;
  claims.clear();
  PersonalTax::Data::SocialInvestmentTaxReliefDA reliefs(current_client().int_ref(), current_tax_year());
  reliefs.Read();
  for (const auto& claim : reliefs.GetReliefs()) {
    if (claim.get_ClaimTaxYear() != current_tax_year()) continue;
    areas.main_return.add(page::kSocialInvestments, claim.get_ClaimReliefAmount() - claim.get_ClaimCarryBack());
    claims.push_back(claim);
  }
  round_fields(areas.main_return, {page::kSocialInvestments}, RoundUpPounds);
  answer_question(areas.main_return, page::kClaimsReliefs, {page::kSocialInvestments});
}

void PrepareCommunityInvestmentRelief(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const Record& investment : read_year_records(community_investment::kRecord)) {
    if (!brings_community_relief(investment)) continue;
    const bool this_year = DateInTaxYear(investment.date(community_investment::kDate), current_tax_year());
    main_return.add(this_year ? page::kCommunityInvestmentsOfYear : page::kCommunityInvestmentsOfEarlierYears,
                    investment.money(community_investment::kAmount));
  }
  main_return.set_money(page::kCommunityInvestments, main_return.money(page::kCommunityInvestmentsOfYear) +
                                                         main_return.money(page::kCommunityInvestmentsOfEarlierYears));
  round_fields(
      main_return,
      {page::kCommunityInvestmentsOfEarlierYears, page::kCommunityInvestmentsOfYear, page::kCommunityInvestments},
      RoundUpPounds);
  answer_question(main_return, page::kClaimsReliefs, {page::kCommunityInvestments});
}

}  // namespace quay
