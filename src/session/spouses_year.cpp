#include "session/spouses_year.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "rules/marriage_allowance.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "rules/untaxed_savings.h"
#include "run/tax_figure.h"
#include "session/earlier_years.h"
#include "session/shared_sources.h"
#include "session/year_before.h"
#include "store/benefit_charges.h"
#include "taxdata/tax_data.h"
#include "trading/missing_facts.h"

namespace quay {
namespace {

using PersonalTax::Data::MCATransferData;

struct Spouse {
  PMCO_INT_REF person;
  std::string reference;
  PersonalTax::Data::MarriagesData marriage;
  DayNumber died = kNoDate;
};

std::optional<Spouse> spouse_in_practice() {
  const CurrentClientContext& client = current_client();
  const SPOUSE_DATA couple = GetSpouseData(client.client_id, client.year_end);
  if (couple.spouse.id == 0) return {};
  const std::vector<int> years = years_of_client(couple.spouse.id);
  if (std::ranges::find(years, client.tax_year) == years.end()) return {};
  const std::optional<std::string> reference = FindClientReference(couple.spouse.id);
  if (!reference) return {};
  return Spouse{{PMCO_INT_REF::kClient, couple.spouse.id}, *reference, couple.marriage, couple.end_of_marriage};
}

// Not one from whom the client has parted by the year's end.
std::optional<Spouse> spouse_of_whole_year() {
  std::optional<Spouse> spouse = spouse_in_practice();
  if (!spouse) return {};
  const auto& marriage = spouse->marriage;
  const CurrentClientContext& client = current_client();
  for (const DayNumber end :
       {marriage.get_DateSeparated(), marriage.get_DateDivorced(), spouse->died, client.client.date_of_death}) {
    if (end != kNoDate && end <= client.year_end) return {};
  }
  return spouse;
}

// 0 when none passes.
int direction_of_allowance(const PMCO_INT_REF& person, const Spouse& spouse) {
  PersonalTax::Data::MCATransferDA transfer(person, current_client().tax_year, spouse.marriage);
  return transfer.Read() ? transfer.get_Data().get_MarriageAllowanceStatus() : 0;
}

// The client who is current now is so again when this ends.
struct ClientPutAside {
  ~ClientPutAside() { current_client() = client; }
  const CurrentClientContext client = current_client();
};

// The online calculation brings only some.
bool has_own_figures() {
  return tax_data().ComputationFileFound && !tax_data().has_online_result();
}

// What is read of the spouse's own year. Nothing when it can't be computed here.
template <typename Read>
auto computed_of(const Spouse& spouse, Telemetry::TaxCalc::TriggerSourceId trigger, Read read)
    -> std::optional<decltype(read(tax_data()))> {
  const ClientPutAside asking;
  if (!OpenClient(spouse.reference, asking.client.tax_year, asking.client.run_kind)) return {};
  if (!run_own_years(nullptr, trigger) || !has_own_figures()) return {};
  return read(tax_data());
}

PassingAllowance passing_allowance(const TaxData& figures, bool gives) {
  return {.gives = gives,
          .passed = figures.result(gives ? Result::kAllowanceForTheSpouse : Result::kAllowanceReceivedFromTheSpouse),
          .given_up = figures.result(Result::kAllowanceGivenToTheSpouse)};
}

IncomeWithSavings income_of_last_run() {
  const TaxData& figures = tax_data();
  return {.savings = figures.result(Result::kSavingsIncomeOfAllSources),
          .earnings = figures.result(Result::kNonSavingsIncomeOfAllSources),
          .total = figures.result(Result::kTotalIncomeOfAllSources),
          .adjusted_net = figures.result(Result::kAdjustedNetIncome),
          .personal_allowance = figures.result(Result::kPersonalAllowanceLeft)};
}

// By the last run. 0 without figures.
double untaxed_interest() {
  return has_own_figures() ? untaxed_savings_left(income_of_last_run(), GetRates(current_client().tax_year)) : 0;
}

// Unless all the interest that `other` may have left out would cost no tax.
void warn_of_interest(const InterestOfOne& interest, double untaxed, const char* one, const char* other) {
  if (!is_above(interest.of_the_other, std::max(untaxed, 0.0))) return;
  for (const auto& [name, share] : interest.accounts) {
    warn(strprintf(
        "%s: %s has %g%% of the interest, but %s doesn't have that account. Enter it there too, with the whole "
        "interest and the \"share\"; 0 if the rest belongs to somebody else, or is in another entry there.",
        name.c_str(), one, share, other));
  }
}

bool has_child_benefit(const PMCO_INT_REF& person) {
  using PersonalTax::Data::HighIncomeChildBenefitChargeDA;
  const int tax_year = current_client().tax_year;
  return tax_year >= kFirstYearOfChildBenefitCharge &&
         is_positive(PersonalTax::Data::data_of<HighIncomeChildBenefitChargeDA>(person, tax_year).get_Income());
}

bool bears_child_benefit_charge(double income) {
  return is_above(income, GetRates(current_client().tax_year).GetTaxPercents()[kChildBenefitChargeLimit]);
}

}  // namespace

std::optional<SpousesYear> spouses_year_in_question(Telemetry::TaxCalc::TriggerSourceId trigger) {
  const std::optional<Spouse> spouse = spouse_in_practice();
  if (!spouse) return {};
  const CurrentClientContext& client = current_client();
  const int clients = direction_of_allowance(client.int_ref(), *spouse),
            spouses = direction_of_allowance(spouse->person, *spouse);
  const bool passes =
      client.tax_year >= kFirstYearOfMarriageAllowance && clients != 0 && spouses != 0 && clients != spouses;
  const auto is_in_question = [&] {
    return leaves_out_marriage_allowance() ||
           !interest_of_one(client.int_ref(), spouse->person, client.tax_year).accounts.empty();
  };
  if (!passes && !(is_in_question() && has_all_accounts(spouse->person, client.tax_year))) return {};
  return computed_of(*spouse, trigger, [&](const TaxData& figures) {
    const bool gives = spouses == MCATransferData::kFromClient;
    return SpousesYear{.passing = passes ? std::optional(passing_allowance(figures, gives)) : std::nullopt,
                       .pays_above_basic_rate = pays_above_basic_rate(),
                       .allowance = allowance_at_stake(),
                       .untaxed_interest = untaxed_interest()};
  });
}

bool pays_above_basic_rate() {
  const TaxData& figures = tax_data();
  return is_positive(figures.result(Result::kIncomeAtTheHigherRate) + figures.result(Result::kSavingsAtTheHigherRate) +
                     figures.result(Result::kDividendsAtTheUpperRate));
}

double most_saved_by_marriage_allowance() {
  const auto& rates = GetRates(current_client().tax_year);
  return rates.GetAllowances()[kMarriageAllowanceTransfer] * rates.GetTaxPercents()[kBasicRate] / 100;
}

AllowanceAtStake allowance_at_stake() {
  const double most = most_saved_by_marriage_allowance();
  if (!has_own_figures() || is_zero(most)) return {.saving = most};  // nothing passes until 2015
  const TaxData& figures = tax_data();
  const auto& rates = GetRates(current_client().tax_year);
  IncomeWithSavings income = income_of_last_run();
  income.personal_allowance += figures.result(Result::kDeductions);
  if (const TaxBox* blind = computed_box("allowance of the blind")) income.personal_allowance += blind->value;
  const bool is_scottish = is_positive(figures.result(Result::kNonSavingsStarterRate));
  const double cost =
      tax_on_allowance_given(income, rates.GetAllowances()[kMarriageAllowanceTransfer], is_scottish, rates);
  const double charged_already = is_positive(figures.result(Result::kAllowanceGivenToTheSpouse)) ? cost : 0;
  const double reduced_already = current_client().tax_year > kFirstYearOfMarriageAllowance
                                     ? figures.result(Result::kReliefForTheSpousesAllowance)
                                     : 0;
  const double for_charities = figures.result(Result::kGiftAidBeforeTax) * rates.GetTaxPercents()[kBasicRate] / 100;
  // Below nothing where the client must pay what charities get back.
  const double own_tax = figures.result(Result::kIncomeTaxCharged) - charged_already -
                         figures.result(Result::kReductionsBeforeForeignTaxCredit) + reduced_already -
                         figures.result(Result::kCreditedTax) - for_charities;
  return {.cost = std::max(cost + std::min(own_tax, 0.0), 0.0), .saving = std::clamp(own_tax, 0.0, most)};
}

bool child_benefit_may_stand_with_wrong_spouse() {
  const CurrentClientContext& client = current_client();
  if (client.tax_year < kFirstYearOfChildBenefitCharge || !has_own_figures()) return false;
  const std::optional<Spouse> spouse = spouse_of_whole_year();
  if (!spouse) return false;
  const bool is_at_stake =
      has_child_benefit(client.int_ref()) ||
      (has_child_benefit(spouse->person) && bears_child_benefit_charge(tax_data().result(Result::kAdjustedNetIncome)));
  // A spouse whose accounts are still to come has no figures, and the client's report would ask for them.
  return is_at_stake && has_all_accounts(spouse->person, client.tax_year);
}

std::optional<double> spouses_adjusted_net_income(Telemetry::TaxCalc::TriggerSourceId trigger) {
  const std::optional<Spouse> spouse = spouse_in_practice();
  if (!spouse) return {};
  return computed_of(*spouse, trigger,
                     [](const TaxData& figures) { return figures.result(Result::kAdjustedNetIncome); });
}

void warn_of_marriage_allowance_to_wrong_partner(const SpousesYear& spouses_year) {
  constexpr double kOddRates = 15;  // Scotland's differ a little from that of the relief
  constexpr double kRounding = 1;
  if (!has_own_figures()) return;
  const PassingAllowance &spouse = *spouses_year.passing, client = passing_allowance(tax_data(), !spouse.gives);
  if (!is_positive(client.passed)) return;
  const AllowanceAtStake clients = allowance_at_stake(), &spouses = spouses_year.allowance,
                         &givers = client.gives ? clients : spouses, &receivers = client.gives ? spouses : clients;
  const bool gives_up_any = is_positive((client.gives ? client : spouse).given_up);
  const double lost = (gives_up_any ? givers.cost : 0) - receivers.saving,
               saved_the_other_way = givers.saving - receivers.cost;
  if (is_above(lost, kRounding) && !is_positive(saved_the_other_way)) {
    warn(
        strprintf("Marriage allowance costs this couple £%.0f more than it saves: say \"marriage_allowance\": \"none\" "
                  "with both, unless HMRC has the claim already: then end it for the next year.",
                  lost));
    return;
  }
  const double saved = lost + saved_the_other_way;
  if (!is_above(saved, kOddRates)) return;
  const char *giver = client.gives ? "this client" : "the spouse",
             *receiver = client.gives ? "the spouse" : "this client";
  warn(
      strprintf("Marriage allowance passes from %s to %s, who has too little tax for it. The other way round the "
                "couple would pay at least £%.0f less: say \"marriage_allowance\": \"received\" with %s, and \"given\" "
                "with %s.",
                giver, receiver, saved, giver, receiver));
}

// ITEPA 2003 s681B
void warn_of_child_benefit(double spouses_income) {
  const double income = tax_data().result(Result::kAdjustedNetIncome);
  if (!bears_child_benefit_charge(std::max(income, spouses_income))) return;
  const bool is_clients = has_child_benefit(current_client().int_ref());
  if (is_clients ? !is_above(spouses_income, income) : !is_above(income, spouses_income)) return;
  warn(
      strprintf("The charge on Child Benefit belongs to the partner with the higher adjusted net income. That "
                "is %s, with £%.0f against £%.0f: enter \"child_benefit\" there, and not with %s.",
                is_clients ? "the spouse" : "this client", std::max(income, spouses_income),
                std::min(income, spouses_income), is_clients ? "this client" : "the spouse"));
}

void warn_of_shares(const std::optional<SpousesYear>& spouses_year) {
  const std::optional<Spouse> spouse = spouse_of_whole_year();
  if (!spouse) return;
  const PMCO_INT_REF client = current_client().int_ref();
  const int tax_year = current_client().tax_year;
  for (const std::string& doubt : doubts_about_shares(client, spouse->person, tax_year)) {
    warn(doubt);
  }
  warn_of_interest(interest_of_one(client, spouse->person, tax_year), spouses_year ? spouses_year->untaxed_interest : 0,
                   "this client", "the spouse");
  warn_of_interest(interest_of_one(spouse->person, client, tax_year), untaxed_interest(), "the spouse", "this client");
}

}  // namespace quay
