#include "host/entries/carried_back.h"

#include "platform/dates/dates.h"
#include "records/fields/giving.h"
#include "records/fields/pension_contributions.h"
#include "records/fields/reliefs.h"
#include "records/iterators.h"
#include "store/reliefs.h"
#include "store/return_details.h"

namespace quay {
namespace {

using nlohmann::json;

json gifts(std::int32_t client, int tax_year) {
  json list = json::array();
  for (WELD_PC given(tax_year, client, gift_aid_charity::kRecord, gift_aid_payment::kRecord); given.next_parent();) {
    if (given.parent().integer(gift_aid_charity::kCountsInYear) != tax_year - 1) continue;
    while (given.next_child()) {
      json gift = {{"charity", given.parent().text(gift_aid_charity::kName)},
                   {"amount", given.child().amount(gift_aid_payment::kAmount)},
                   {"counts_in", "year_before"}};
      if (const DayNumber day = given.child().date(gift_aid_payment::kDate); day != kNoDate)
        gift["date"] = iso_date(day);
      list.push_back(gift);
    }
  }
  return list;
}

template <typename Shares>
json subscriptions(const PMCO_INT_REF& client, int tax_year, YearRecordType company, YearRecordType subscription) {
  json list = json::array();
  for (WELD_PC shares(tax_year, client.id, company, subscription); shares.next_parent();) {
    while (shares.next_child()) {
      json entry = {{"company", shares.parent().text(enterprise_company::kName)},
                    {"carried_back", shares.child().amount(enterprise_subscription::kCarriedBack)}};
      const std::string reference = shares.parent().text(enterprise_company::kReference);
      if (!reference.empty()) entry["reference"] = reference;
      const DayNumber issued = PersonalTax::Data::day_of_issue<Shares>(client, tax_year, shares.child_key());
      if (issued != kNoDate) entry["issued"] = iso_date(issued);
      list.push_back(std::move(entry));
    }
  }
  return list;
}

json social_investments(const PMCO_INT_REF& client, int tax_year) {
  json list = json::array();
  PersonalTax::Data::SocialInvestmentTaxReliefDA reliefs(client, tax_year);
  reliefs.Read();
  for (const auto& claim : reliefs.GetReliefs()) list.push_back({{"carried_back", claim.get_ClaimCarryBack().amount}});
  return list;
}

json contributions(std::int32_t client, int tax_year, YearRecordType type, MoneyField used_earlier) {
  json list = json::array();
  for (WELD_SINGLE paid(tax_year, client, type); paid.get();) {
    list.push_back({{"used_in_year_before", paid.record().amount(used_earlier)}});
  }
  return list;
}

}  // namespace

JsonValue carried_back_in_practice(const PMCO_INT_REF& client, int tax_year) {
  const std::int32_t id = client.id;
  const json year = {
      {"gift_aid", gifts(id, tax_year)},
      {"enterprise_investments", subscriptions<PersonalTax::Data::EnterpriseSharesData>(
                                     client, tax_year, enterprise_company::kOfEis, enterprise_subscription::kOfEis)},
      {"seed_enterprise_investments",
       subscriptions<PersonalTax::Data::SeedEnterpriseSharesData>(client, tax_year, enterprise_company::kOfSeis,
                                                                  enterprise_subscription::kOfSeis)},
      {"social_investments", social_investments(client, tax_year)},
      {"personal_pensions", contributions(id, tax_year, personal_pension::kRecord, personal_pension::kUsedEarlier)},
      {"personal_pensions_paid_in_full",
       contributions(id, tax_year, self_employed_pension::kRecord, self_employed_pension::kUsedEarlier)},
      {"retirement_annuities",
       contributions(id, tax_year, retirement_annuity::kRecord, retirement_annuity::kUsedEarlier)}};
  return read_json_text(json{{"the practice's year", {{std::to_string(tax_year), year}}}}.dump())
      .members.at(0)
      .members.at(0);
}

}  // namespace quay
