#include "prepare/reliefs/charitable_giving.h"

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

constexpr std::int32_t kReliefsQuestion = 30600, kGivingQuestion = 30623;
constexpr std::int32_t kEarlyPayments = 30609, kAnnualPayments = 30616;
constexpr std::int32_t kShares = 30621, kLand = 30622, kGiftsOutsideUk = 30627;
constexpr std::int32_t kGiftAid = 30610, kOneOffGiftAid = 30617, kBroughtBack = 30620, kCarriedBack = 30625;
constexpr std::int32_t kNetGiftAid = 30626, kDonationsOutsideUk = 30628;

int tax_year() {
  return current_client().tax_year;
}
bool tax_year_is_in(int first, int last) {
  return tax_year() >= first && tax_year() <= last;
}

// Royalties paid after tax are told apart from this day until tax year 2013.
bool is_patent_royalty(const Record& payment) {
  constexpr int kPatentRoyalty = 0x01;
  return (payment.integer(3854) & kPatentRoyalty) != 0 && payment.integer(3850) >= date_to_int(5, 12, 2012) &&
         tax_year() < 2014;
}

void add_annual_payment(Record& main_return, const std::string& payee, const Record& payment) {
  if (tax_year() < 2001) {
    add_fields(main_return, {{kEarlyPayments, 3851}}, payment);
    return;
  }
  const bool gross = payment.letter(3853) == 'G';
  const mm_buffer net = gross ? after_basic_rate(payment.money(3851)) : payment.money(3851);
  main_return.add(kAnnualPayments, net);
  if (!is_patent_royalty(payment)) return;
  tax_data().Unrecorded.PatentRoyaltiesPaidNet += net;
  tax_data().ReliefRecordList2.push_back({payee, payment.integer(3850), net.amount});
}

void add_gift(Record& main_return, const Record& gift) {
  const mm_buffer value = gift.money(9350) + gift.money(9352) - gift.money(9351);
  if (tax_year() < 2003) {
    main_return.add(kEarlyPayments, value);
    return;
  }
  main_return.add(gift.letter(9354) == 'S' ? kShares : kLand, value);
  if (gift.letter(9355) == 'F' && tax_year_is_in(2008, 2024)) main_return.add(kGiftsOutsideUk, value);
}

void add_donation(Record& main_return, std::int32_t total, const mm_buffer& amount, bool outside_uk) {
  main_return.add(total, amount);
  if (outside_uk && tax_year_is_in(2011, 2024)) main_return.add(kDonationsOutsideUk, amount);
}

// A gift made after the year may count as one of the year, and then not as one of its own.
void add_gift_aid(Record& main_return, const Record& charity, const Record& gift) {
  const mm_buffer amount = gift.money(3550);
  if (tax_year() >= 2003 && gift.integer(3551) > tax_year_end(tax_year())) {
    main_return.add(kBroughtBack, amount);
  } else {
    add_donation(main_return, kGiftAid, amount, gift.letter(3553) == 'F');
    if (tax_year() >= 2002 && charity.letter(3502) == 'N') main_return.add(kOneOffGiftAid, amount);
  }
  if (charity.integer(3503) == tax_year() - 1) main_return.add(kCarriedBack, amount);
}

}  // namespace

void PrepareAnnualPaymentsAndGifts(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  unrecorded.PatentRoyaltiesPaidNet = unrecorded.PatentRoyaltyPayments = {};
  tax_data().ReliefRecordList2.clear();
  for (const YearSource& payee : read_year_sources(10025, 10026)) {
    for (const Record& payment : payee.entries) add_annual_payment(main_return, payee.record.text(3800), payment);
  }
  for (const YearSource& payee : read_year_sources(166, 167)) {
    unrecorded.PatentRoyaltyPayments += payee.total(11111);
  }
  for (const Record& gift : read_year_records(10040)) add_gift(main_return, gift);
  if (tax_year() >= 2008) round_fields(main_return, {kShares, kLand, kGiftsOutsideUk}, RoundUpPounds);
  answer_question(main_return, kReliefsQuestion, {kAnnualPayments});
}

void PrepareGiftAid(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const YearSource& charity : read_year_sources(10019, 10020)) {
    for (const Record& gift : charity.entries) add_gift_aid(main_return, charity.record, gift);
  }
  for (const YearSource& payee : read_year_sources(10015, 10016)) {
    if (payee.record.letter(3301) != 'C') continue;
    const std::int32_t total = tax_year() >= 2001 ? kGiftAid : kEarlyPayments;
    for (const Record& payment : payee.entries) {
      add_donation(main_return, total, payment.money(3350), payee.record.letter(3305) == 'F');
    }
  }
  main_return.set_money(
      kNetGiftAid, main_return.money(kGiftAid) + main_return.money(kBroughtBack) - main_return.money(kCarriedBack));
  round_fields(main_return, {kGiftAid, kOneOffGiftAid, kBroughtBack, kCarriedBack, kDonationsOutsideUk},
               RoundUpFrom2008);
  round_fields(main_return, {kEarlyPayments, kNetGiftAid}, TruncateForYear);
  if (tax_year() >= 2003) {
    answer_question(main_return, kGivingQuestion, {kGiftAid, kBroughtBack, kShares, kLand, kCarriedBack});
  } else {
    answer_question(main_return, kReliefsQuestion, {kGiftAid, kEarlyPayments});
  }
}

}  // namespace quay
