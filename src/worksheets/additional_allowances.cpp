#include "worksheets/additional_allowances.h"

#include <algorithm>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "records/fields/allowances.h"
#include "worksheets/amounts.h"

namespace quay {
namespace {

constexpr int kDaysOfYear = 365;

enum class Claim { Fails, Holds, MarriedInYear, SeparatedInYear };

// Of what may end a marriage, the first day that lies in a period.
bool happened(DayNumber event, DayNumber from, DayNumber to) {
  return event != kNoDate && event >= from && event <= to;
}

Claim judge_claim(const Record& claim) {
  const CurrentClientContext& client = current_client();
  const SPOUSE_DATA couple = GetSpouseData(client.client_id, client.year_end);
  if (couple.status == SPOUSE_DATA::kNoMarriage) return Claim::Holds;
  const bool is_woman = client.client.gender == ClientRecord::kFemale;
  if (couple.marriage.get_DateMarried() >= client.year_start) return is_woman ? Claim::Holds : Claim::MarriedInYear;

  const DayNumber separated = couple.marriage.get_DateSeparated();
  const DayNumber divorced = couple.marriage.get_DateDivorced();
  const auto ended = [&](DayNumber from, DayNumber to) {
    return happened(divorced, from, to) || happened(couple.end_of_marriage, from, to);
  };
  const DayNumber last_counted = is_woman ? client.year_end : client.year_start - 1;
  if (happened(separated, 1, last_counted) || ended(1, last_counted)) return Claim::Holds;
  if (!is_woman && happened(separated, client.year_start, client.year_end)) return Claim::SeparatedInYear;
  if (!is_woman && ended(client.year_start, client.year_end)) return Claim::Fails;
  return claim.yes(additional_allowance_claim::kSpouseIsIncapacitated) ? Claim::Holds : Claim::Fails;
}

double part_by_days(int with_claimant, int with_others) {
  constexpr const char* kNotEntered =
      "APA claim: Allowance shared between two or more claimants, but days spent with %s not entered.";
  if (with_others == 0 && with_claimant < kDaysOfYear) {
    with_others = kDaysOfYear - with_claimant;
    warn_about_return(strprintf(kNotEntered, "other claimants"));
  } else if (with_claimant == 0) {
    with_claimant = std::max(kDaysOfYear - with_others, 0);
    warn_about_return(strprintf(kNotEntered, "claimant"));
  }
  return static_cast<double>(with_claimant) / (with_claimant + with_others);
}

double part_of_allowance(const Record& claim) {
  using namespace additional_allowance_claim;
  if (claim.real(kSharePercent) != 0) return claim.real(kSharePercent) / 100;
  if (claim.integer(kDaysWithClaimant) != 0 || claim.integer(kDaysWithOthers) != 0) {
    return part_by_days(claim.integer(kDaysWithClaimant), claim.integer(kDaysWithOthers));
  }
  if (upper_case(claim.text(kIsShared)) != "Y") return 1;
  const int claimants =
      2 + (claim.text(kThirdClaimant).empty() ? 0 : 1) + (claim.text(kFourthClaimant).empty() ? 0 : 1);
  return 1.0 / claimants;
}

// The allowance ended with bereavements after 5 April 2000.
bool was_widowed_lately() {
  const CurrentClientContext& client = current_client();
  if (client.client.gender != ClientRecord::kFemale) return false;
  for (DayNumber day = client.year_end;;) {
    const SPOUSE_DATA couple = GetSpouseData(client.client_id, day);
    if (couple.status == SPOUSE_DATA::kNoMarriage) return false;
    const DayNumber widowed = couple.end_of_marriage;
    const bool is_too_late = client.tax_year == 2001 && widowed >= client.year_start;
    if (widowed != kNoDate && !is_too_late) {
      const DayNumber died = client.client.date_of_death;
      return widowed >= tax_year_start(client.tax_year - 1) && widowed <= client.year_end &&
             (died == kNoDate || died > widowed);
    }
    day = couple.marriage.get_DateMarried() - 1;
  }
}

}  // namespace

mm_buffer GetAdditionalPersonalAllowance(const mm_buffer& full_allowance, const mm_buffer& married_couples_allowance) {
  const auto claim = find_year_record(additional_allowance_claim::kRecord);
  if (!is_positive(full_allowance) || !claim ||
      (claim->integer(additional_allowance_claim::kChild) == 0 &&
       claim->text(additional_allowance_claim::kChildsSurname).empty())) {
    return {};
  }
  const Claim judged = judge_claim(*claim);
  if (judged == Claim::Fails) {
    warn_about_return("APA claim (client married throughout year): allowance cannot be claimed");
    return {};
  }
  const mm_buffer allowance = full_allowance.amount * part_of_allowance(*claim);
  if (judged == Claim::MarriedInYear) {
    warn_about_return(
        "APA claim (client married in tax year): Remember to check which is most beneficial - claiming or "
        "disclaiming MCA");
    const Record details = read_year_record(couples_allowance_details::kRecord);
    return details.yes(couples_allowance_details::kDisclaimsInYearOfMarriage) ? allowance : mm_buffer();
  }
  const mm_buffer beside_couples_allowance = excess(full_allowance, married_couples_allowance);
  if (judged == Claim::SeparatedInYear && is_above(allowance, beside_couples_allowance)) {
    warn_about_return(
        strprintf("APA claim (client separated in tax year): allowance reduced from £%.0lf to £%.0lf due to MCA",
                  allowance.amount, beside_couples_allowance.amount));
    return beside_couples_allowance;
  }
  return allowance;
}

mm_buffer GetWidowsBereavementAllowance(const mm_buffer& full_allowance) {
  return was_widowed_lately() ? full_allowance : mm_buffer();
}

}  // namespace quay
