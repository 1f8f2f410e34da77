#include "prepare/reliefs/charitable_giving.h"

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/basic_rate.h"
#include "prepare/year_sources.h"
#include "records/fields/giving.h"
#include "records/fields/main_return.h"
#include "rules/tax_years.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kFirstYearOfModernGiftAid = 2001;  // it took in covenants, and annual payments got a box of their own
constexpr int kFirstYearOfOneOffBox = 2002;
constexpr int kFirstYearOfGivingQuestion = 2003;  // with gifts of land, and gifts brought back
constexpr int kFirstYearOfGiftAidOutsideUk = 2011, kLastYearOfGiftsOutsideUk = 2024;

bool tax_year_is_in(int first, int last) {
  return current_tax_year() >= first && current_tax_year() <= last;
}

// Royalties paid after tax are told apart from this day until tax year 2013.
bool is_patent_royalty(const Record& payment) {
  constexpr int kLastYear = 2013;
  return (payment.integer(annual_payment::kFlags) & annual_payment::kPatentRoyalty) != 0 &&
         payment.date(annual_payment::kDate) >= date_to_int(5, 12, 2012) && current_tax_year() <= kLastYear;
}

void add_annual_payment(Record& main_return, const std::string& payee, const Record& payment) {
  if (current_tax_year() < kFirstYearOfModernGiftAid) {
    main_return.add(page::kEarlyPaymentsAndGifts, payment.money(annual_payment::kAmount));
    return;
  }
  const bool gross = payment.letter(annual_payment::kStatedAs) == annual_payment::kGross;
  const mm_buffer net =
      gross ? after_basic_rate(payment.money(annual_payment::kAmount)) : payment.money(annual_payment::kAmount);
  main_return.add(page::kAnnualPayments, net);
  if (!is_patent_royalty(payment)) return;
  tax_data().Unrecorded.PatentRoyaltiesPaidNet += net;
  tax_data().ReliefRecordList2.push_back({payee, payment.date(annual_payment::kDate), net.amount});
}

void add_gift(Record& main_return, const Record& gift) {
  const mm_buffer value =
      gift.money(gift_of_assets::kValue) + gift.money(gift_of_assets::kCosts) - gift.money(gift_of_assets::kReceived);
  if (current_tax_year() < kFirstYearOfGivingQuestion) {
    main_return.add(page::kEarlyPaymentsAndGifts, value);
    return;
  }
  main_return.add(gift.letter(gift_of_assets::kKind) == gift_of_assets::kShares ? page::kSharesGiven : page::kLandGiven,
                  value);
  if (gift.letter(gift_of_assets::kCharityPlace) == gift_of_assets::kOutsideUk &&
      tax_year_is_in(kFirstYearOfNewReturn, kLastYearOfGiftsOutsideUk))
    main_return.add(page::kAssetsGivenOutsideUk, value);
}

void add_donation(Record& main_return, MoneyField total, const mm_buffer& amount, bool outside_uk) {
  main_return.add(total, amount);
  if (outside_uk && tax_year_is_in(kFirstYearOfGiftAidOutsideUk, kLastYearOfGiftsOutsideUk)) {
    main_return.add(page::kGiftAidOutsideUk, amount);
  }
}

// A gift made after the year may count as one of the year, and then not as one of its own.
void add_gift_aid(Record& main_return, const Record& charity, const Record& gift) {
  const mm_buffer amount = gift.money(gift_aid_payment::kAmount);
  if (current_tax_year() >= kFirstYearOfGivingQuestion &&
      gift.date(gift_aid_payment::kDate) > tax_year_end(current_tax_year())) {
    main_return.add(page::kGiftAidBroughtBack, amount);
  } else {
    add_donation(main_return, page::kGiftAid, amount,
                 gift.letter(gift_aid_payment::kCharityPlace) == gift_aid_payment::kOutsideUk);
    if (current_tax_year() >= kFirstYearOfOneOffBox && charity.letter(gift_aid_charity::kIsRegular) == 'N') {
      main_return.add(page::kOneOffGiftAid, amount);
    }
  }
  if (charity.integer(gift_aid_charity::kCountsInYear) == current_tax_year() - 1) {
    main_return.add(page::kGiftAidCarriedBack, amount);
  }
}

}  // namespace

void PrepareAnnualPaymentsAndGifts(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  UnrecordedAmounts& unrecorded = tax_data().Unrecorded;
  unrecorded.PatentRoyaltiesPaidNet = unrecorded.PatentRoyaltyPayments = {};
  tax_data().ReliefRecordList2.clear();
  for (const YearSource& payee : read_year_sources(annual_payee::kRecord, annual_payment::kRecord)) {
    for (const Record& payment : payee.entries) {
      add_annual_payment(main_return, payee.record.text(annual_payee::kName), payment);
    }
  }
  for (const YearSource& payee : read_year_sources(royalty_payee::kRecord, royalty_payment::kRecord)) {
    unrecorded.PatentRoyaltyPayments += payee.total(royalty_payment::kAmount);
  }
  for (const Record& gift : read_year_records(gift_of_assets::kRecord)) add_gift(main_return, gift);
  if (current_tax_year() >= kFirstYearInPounds) {
    round_fields(main_return, {page::kSharesGiven, page::kLandGiven, page::kAssetsGivenOutsideUk}, RoundUpPounds);
  }
  answer_question(main_return, page::kClaimsReliefs, {page::kAnnualPayments});
}

void PrepareGiftAid(MainReturnAreas& areas) {
  Record& main_return = areas.main_return;
  for (const YearSource& charity : read_year_sources(gift_aid_charity::kRecord, gift_aid_payment::kRecord)) {
    for (const Record& gift : charity.entries) add_gift_aid(main_return, charity.record, gift);
  }
  for (const YearSource& payee : read_year_sources(covenant::kRecord, covenant_payment::kRecord)) {
    if (payee.record.letter(covenant::kPayee) != covenant::kCharity) continue;
    const MoneyField total =
        current_tax_year() >= kFirstYearOfModernGiftAid ? page::kGiftAid : page::kEarlyPaymentsAndGifts;
    for (const Record& payment : payee.entries) {
      add_donation(main_return, total, payment.money(covenant_payment::kAmount),
                   payee.record.letter(covenant::kCharityPlace) == covenant::kOutsideUk);
    }
  }
  main_return.set_money(page::kGiftAidForYear, main_return.money(page::kGiftAid) +
                                                   main_return.money(page::kGiftAidBroughtBack) -
                                                   main_return.money(page::kGiftAidCarriedBack));
  round_fields(main_return,
               {page::kGiftAid, page::kOneOffGiftAid, page::kGiftAidBroughtBack, page::kGiftAidCarriedBack,
                page::kGiftAidOutsideUk},
               RoundUpFrom2008);
  round_fields(main_return, {page::kEarlyPaymentsAndGifts, page::kGiftAidForYear}, TruncateForYear);
  if (current_tax_year() >= kFirstYearOfGivingQuestion) {
    answer_question(
        main_return, page::kHasGivenToCharity,
        {page::kGiftAid, page::kGiftAidBroughtBack, page::kSharesGiven, page::kLandGiven, page::kGiftAidCarriedBack});
  } else {
    answer_question(main_return, page::kClaimsReliefs, {page::kGiftAid, page::kEarlyPaymentsAndGifts});
  }
}

}  // namespace quay
