#include "worksheets/married_couples_allowance.h"

#include <algorithm>
#include <optional>

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/dates/date_difference.h"
#include "records/fields/allowances.h"
#include "taxdata/tax_data.h"
#include "worksheets/amounts.h"
#include "worksheets/marriage_allowance_status.h"

namespace quay {
namespace {

using PersonalTax::Data::MarriagesData;
using PersonalTax::Data::MCATransferData;

constexpr int kMonthsOfYear = 12;
const DayNumber kFirstDayOfCivilPartnerships = date_to_int(5, 12, 2005);

bool happened_before(DayNumber event, DayNumber day) {
  return event != kNoDate && event < day;
}
bool happened_by(DayNumber event, DayNumber day) {
  return event != kNoDate && event <= day;
}

// A date of widowhood tells of the spouse's death, unless the client had died by then.
bool spouse_died_in_year(const SPOUSE_DATA& couple) {
  const CurrentClientContext& client = current_client();
  const DayNumber widowed = couple.marriage.get_DateWidowed();
  const DayNumber died = couple.spouse.date_of_death != kNoDate              ? couple.spouse.date_of_death
                         : happened_by(client.client.date_of_death, widowed) ? kNoDate
                                                                             : widowed;
  return client.year_start <= died && died <= client.year_end;
}

// Of two marriages in one year, the one that the year began with counts.
SPOUSE_DATA marriage_of_year(const SPOUSE_DATA& at_year_end) {
  const DayNumber start = current_client().year_start;
  const DayNumber married = at_year_end.marriage.get_DateMarried();
  if (married < start) return at_year_end;
  const SPOUSE_DATA before = GetSpouseData(current_client().client_id, married - 1);
  const bool counts = before.status != SPOUSE_DATA::kNoMarriage &&
                      lasted_into_year(before, current_client().tax_year) &&
                      !happened_by(before.marriage.get_DateSeparated(), start);
  return counts ? before : at_year_end;
}

// Couples who separated before 6 April 1990 may go on claiming.
bool is_eligible(const SPOUSE_DATA& marriage) {
  if (!lasted_into_year(marriage, current_client().tax_year)) return false;
  const DayNumber separated = marriage.marriage.get_DateSeparated();
  const bool separated_before_year = happened_by(separated, current_client().year_start);
  if (current_client().client.gender == ClientRecord::kFemale && marriage.status == SPOUSE_DATA::kNotOnFile) {
    return !separated_before_year;
  }
  const Record claim = read_year_record(couples_allowance_details::kRecord);
  if (claim.yes(couples_allowance_details::kDisclaimsInYearOfMarriage)) return false;
  return !separated_before_year ||
         (separated < tax_year_start(1991) && claim.yes(couples_allowance_details::kMaintainsSeparatedWife));
}

AllowanceBand band_of(DayNumber born, DayNumber spouse_born) {
  const CurrentClientContext& client = current_client();
  const auto is_old_enough = [](DayNumber day) { return happened_before(day, tax_year_start(1936)); };
  if (client.tax_year >= 2001 && !is_old_enough(born) && !is_old_enough(spouse_born)) return kNoAllowance;
  const auto age = [&](DayNumber day) { return day == kNoDate ? -1 : WholeYearsBetween(day, client.year_end); };
  const int older = std::max(age(born), age(spouse_born));
  return older >= 75 ? kAllowanceAt75 : older >= 65 ? kAllowanceAt65 : kOrdinaryAllowance;
}

mm_buffer part_of_year(mm_buffer amount, int months) {
  amount.amount = amount.amount * months / kMonthsOfYear;
  RoundUpPounds(amount);
  return amount;
}

McaMarriage allowance_for(const SPOUSE_DATA& marriage, const RatesData& rates) {
  McaMarriage result;
  result.marriage = marriage;
  if (marriage.status == SPOUSE_DATA::kNoMarriage || !is_eligible(marriage)) return result;
  result.band = band_of(current_client().client.date_of_birth, marriage.spouse.date_of_birth);
  if (result.band == kNoAllowance) return result;

  static constexpr AllowanceEntry kEntries[] = {kMarriedCouplesMinimum, kMarriedCouplesMinimum,
                                                kMarriedCouplesAllowance65, kMarriedCouplesAllowance75};
  const auto& allowances = rates.GetAllowances();
  result.full_year = result.allowance = allowances[kEntries[result.band]];
  result.age_part = result.allowance - allowances[kMarriedCouplesMinimum];
  const DayNumber married = marriage.marriage.get_DateMarried();
  const int months = married == kNoDate ? kMonthsOfYear : MonthsBetween(married, current_client().year_end) + 1;
  if (months < kMonthsOfYear) {
    result.allowance = part_of_year(result.allowance, months);
    result.age_part = part_of_year(result.age_part, months);
    result.months_lost = kMonthsOfYear - months;
  }
  return result;
}

void share_allowance(const McaMarriage& couple, const std::optional<MCATransferData>& transfer, double minimum,
                     CouplesAllowances& result) {
  TaxData& figures = tax_data();
  const int allocation = transfer ? transfer->get_Allocation() : 0;
  mm_buffer share;
  if (allocation == MCATransferData::kAll) {
    share = couple.ordinary_part();
    figures.AllowanceFigures[AllowanceFigure::kAllocatedToPartner] = minimum;
    figures.NicFigures[NicFigure::kAllIsAllocated] = 1;
  } else if (allocation == MCATransferData::kHalf) {
    share = couple.ordinary_part().amount / 2;
    figures.AllowanceFigures[AllowanceFigure::kAllocatedToPartner] = minimum / 2;
    figures.NicFigures[NicFigure::kHalfIsAllocated] = 1;
  }
  RoundUpPounds(share);
  if (is_receiving_partner(couple, transfer)) {
    result.allowance = share;
    figures.AllowanceFigures[AllowanceFigure::kCouplesAllowance] = 0;
  } else {
    result.allowance = couple.allowance - share;
    result.largest_reduction = couple.age_part;
  }
}

// The husband (ITA 2007 s45), and in marriages since civil partnerships began the one with the higher income (s46): a
// run knows the income of only one.
void ask_who_claims(const McaMarriage& couple, const std::optional<MCATransferData>& transfer) {
  const bool is_husbands = couple.marriage.marriage.get_DateMarried() < kFirstDayOfCivilPartnerships;
  const bool is_sex_known = current_client().client.gender != 0 || couple.marriage.spouse.gender != 0;
  const bool was_said = transfer && (transfer->get_Allocation() != 0 || !is_zero(transfer->get_SurplusMCA()));
  if (was_said || (is_husbands && is_sex_known)) return;
  warn_about_return(std::string("The married couple's allowance is that of the ") +
                    (is_husbands ? "husband" : "partner with the higher income") + ", and " +
                    (is_receiving_partner(couple, transfer) ? "the client has none here" : "the client has it here") +
                    (is_husbands ? ". Enter \"sex\"."
                                 : ". Enter \"married_couples_allowance_given\" if that is the client, else "
                                   "\"married_couples_allowance_received\", be it \"none\"."));
}

void transfer_allowances(const SPOUSE_DATA& couple, const MCATransferData& transfer, bool of_couples_allowance,
                         CouplesAllowances& result) {
  if (!ClaimsMarriedCouplesAllowance(transfer, true)) return;
  const double sign = transfer.get_Direction() == MCATransferData::kFromClient ? -1 : 1;
  if (transfer.get_Direction() == MCATransferData::kToClient ||
      transfer.get_Direction() == MCATransferData::kFromClient) {
    if (of_couples_allowance) result.transferred = sign * transfer.get_SurplusMCA().amount;
    result.blind_transferred = sign * transfer.get_SurplusBPA().amount;
  }
  const int marriage_allowance = CheckMarriageAllowanceStatus(transfer);
  if (marriage_allowance != 0 && of_couples_allowance) {
    return warn_about_return(
        "Marriage allowance is left out: a couple can't have it beside the married couple's allowance.");
  }
  tax_data().MarriageAllowanceTransfer = marriage_allowance;
  tax_data().SpouseDiedInYear = marriage_allowance != 0 && spouse_died_in_year(couple);
}

}  // namespace

// Partners of one sex, and all who married since civil partnerships began, say themselves who receives a part.
bool is_receiving_partner(const McaMarriage& couple, const std::optional<MCATransferData>& transfer) {
  const MarriagesData& marriage = couple.marriage.marriage;
  const bool partners_choose = marriage.get_DateMarried() >= kFirstDayOfCivilPartnerships ||
                               couple.marriage.spouse.gender == current_client().client.gender;
  if (transfer && partners_choose) return transfer->get_ClientReceives();
  return marriage.get_PartnerB() == current_client().int_ref();
}

McaMarriage GetMcaMarriageDetails(const RatesData& rates) {
  const CurrentClientContext& client = current_client();
  const SPOUSE_DATA at_year_end = GetSpouseData(client.client_id, client.year_end);
  if (at_year_end.status == SPOUSE_DATA::kNoMarriage) return {};
  McaMarriage couple = allowance_for(marriage_of_year(at_year_end), rates);
  if (client.tax_year >= 2001 && client.client.gender != ClientRecord::kFemale &&
      couple.marriage.marriage.get_DateMarried() != at_year_end.marriage.get_DateMarried()) {
    const McaMarriage last = allowance_for(at_year_end, rates);
    if (!is_above(couple.allowance, last.allowance)) couple = last;
  }
  if (couple.band == kNoAllowance) couple.marriage = at_year_end;
  return couple;
}

bool ClaimsMarriedCouplesAllowance(const MCATransferData& transfer, bool warn) {
  const bool transfers_blind = IsMegaSet(transfer.get_SurplusBPA());
  const bool has_status = transfer.get_MarriageAllowanceByDirection() || transfer.get_MarriageAllowanceStatus() != 0;
  if (!IsMegaSet(transfer.get_SurplusMCA()) && !transfers_blind && !has_status) return false;

  if (const auto claim = find_year_record(surplus_allowance_claim::kRecord)) {
    return claim->yes(surplus_allowance_claim::kIsClaimed) || transfer.get_MarriageAllowanceStatus() != 0;
  }
  const int gains = transfer.get_ClientReceives() ? MCATransferData::kToClient : MCATransferData::kFromClient;
  const int allocation = transfer.get_Allocation();
  if (transfer.get_Direction() == gains || transfers_blind || has_status || (allocation != 0 && allocation != 3)) {
    return true;
  }
  if (warn) warn_about_return("Cannot transfer surplus MCA to partner - allocation was zero.");
  return false;
}

CouplesAllowances ComputeMarriedCouplesAllowance(const RatesData& rates) {
  const CurrentClientContext& client = current_client();
  CouplesAllowances result;
  const McaMarriage couple = GetMcaMarriageDetails(rates);
  if (couple.marriage.status == SPOUSE_DATA::kNoMarriage) return result;

  PersonalTax::Data::MCATransferDA access(client.int_ref(), client.tax_year, couple.marriage.marriage);
  const std::optional<MCATransferData> transfer = access.Read() ? std::optional(access.get_Data()) : std::nullopt;
  if (couple.band != kNoAllowance) {
    TaxData& figures = tax_data();
    figures.AllowanceFigures[AllowanceFigure::kCouplesAllowance] = couple.full_year.amount;
    figures.AllowanceFigures[AllowanceFigure::kMonthsLost] = couple.months_lost;
    figures.ReliefFigures[ReliefFigure::kLosesMonths] = couple.months_lost > 0 ? 1 : 0;
    share_allowance(couple, transfer, rates.GetAllowances()[kMarriedCouplesMinimum], result);
    ask_who_claims(couple, transfer);
  }
  if (!transfer) return result;
  if (!lasted_into_year(couple.marriage, client.tax_year)) {  // ITA 2007 s55C(1)(a)
    warn_about_return("No allowance passes between the partners: their marriage ended before this tax year.");
    return result;
  }
  const bool has_allowance = couple.band != kNoAllowance, may_transfer = has_allowance || client.tax_year >= 2001;
  if (may_transfer) transfer_allowances(couple.marriage, *transfer, has_allowance, result);
  if ((!has_allowance && !is_zero(transfer->get_SurplusMCA())) ||
      (!may_transfer && !is_zero(transfer->get_SurplusBPA()))) {
    warn_about_return("A surplus allowance is left out: the couple has no married couple's allowance in this year.");
  }
  return result;
}

}  // namespace quay
