#include <algorithm>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/income_source.h"
#include "prepare/trusts/trusts_and_estates.h"
#include "records/fields/income_source.h"
#include "records/fields/main_return.h"
#include "records/fields/trusts.h"
#include "records/iterators.h"
#include "records/main_return.h"
#include "rules/tax_years.h"
#include "store/finance_costs.h"
#include "store/residence.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = trusts_page;
using namespace estate_payment;

constexpr int kFirstYearOfOneNonRepayableRow = 2009, kFirstYearOfOldDividendRate = 2023;
constexpr std::size_t kKeyParts = 4, kPaymentNumberPart = 3;
constexpr int kNoNote = -1;

// What kind of income a payment is: one of the rates, and any of the others.
enum EstateMask : unsigned {
  kAtBasicRate = 0x02,
  kAtSavingsRate = 0x04,
  kAtDividendRate = 0x08,
  kAtOldBasicRate = 0x20,
  kAtOldDividendRate = 0x80,
  kNonRepayable = 0x01,
  kOfForeignEstate = 0x10,
  kOfResidentialProperty = 0x40
};

unsigned rate_of(const Record& payment) {
  const char letter = payment.letter(kRate);
  if (letter == kDividendRate) return payment.yes(kIsAtLowerRate) ? kAtOldDividendRate : kAtDividendRate;
  switch (letter == 0 || letter == ' ' ? payment.letter(kIsAtLowerRate) : letter) {
    case estate_payment::kSavingsRate:
    case 'Y':
      return kAtSavingsRate;
    case kOldBasicRate:
      return kAtOldBasicRate;
    case kOldDividendRate:
      return kAtOldDividendRate;
    default:
      return kAtBasicRate;
  }
}

unsigned EstateRecordMask(const Record& of_estate, const Record& payment) {
  unsigned mask = rate_of(payment);
  if (payment.yes(kIsNonRepayable)) mask |= kNonRepayable;
  if (of_estate.yes(estate::kIsForeign)) mask |= kOfForeignEstate;
  if (payment.yes(kIsOfResidentialProperty)) mask |= kOfResidentialProperty;
  return mask;
}

struct Payment {
  Key key;
  Record record;
  unsigned mask;

  CForeignTaxReliefManager::SourceKey tracker_key() const { return {key, kKeyParts}; }
  // What a new resident has relieved isn't taxed, so no tax that it bore counts.
  bool is_relieved() const {
    return current_tax_year() >= kFirstYearOfReliefForNewResidents && record.yes(kClaimsReliefForNewResidents);
  }
};

struct Estate {
  std::string name;
  std::vector<Payment> payments;
};
using Estates = std::vector<Estate>;

// Without the payments that this pass leaves out.
Estates read_estates() {
  Estates estates;
  WELD_PC found(current_tax_year(), current_client().client_id, estate::kRecord, estate_payment::kRecord);
  while (found.next_parent()) {
    estates.push_back({found.parent().text(estate::kName), {}});
    while (found.next_child()) {
      const Payment payment{found.child_key(), found.child(), EstateRecordMask(found.parent(), found.child())};
      if (!payment.record.yes(kClaimsForeignTaxRelief) || foreign_tax_relief().HasEntry(payment.tracker_key())) {
        estates.back().payments.push_back(payment);
      }
    }
  }
  return estates;
}

// Three masks ask for a property of the payment, the others for exactly their kind.
bool belongs_to(const Payment& payment, unsigned mask) {
  const bool is_property = mask == kOfForeignEstate || mask == kAtOldBasicRate || mask == kOfResidentialProperty;
  return is_property ? (payment.mask & mask) != 0 : payment.mask == mask;
}

struct Received {
  mm_buffer gross, tax;
  bool any = false;

  void add(const Received& more) {
    gross += more.gross;
    tax += more.tax;
    any |= more.any;
  }
};

Received received(const Payment& payment) {
  return {payment.record.money(kGross), payment.is_relieved() ? mm_buffer() : payment.record.money(kTax), true};
}

void write_note(const Estate& estate, const Received& amounts, int box_index) {
  WriteBoxNote(
      strprintf("Estate name: %s  Income received: £%.2f", estate.name.c_str(), (amounts.gross - amounts.tax).amount),
      kTrustNotes, 0, 0, box_index, ReturnPage::Trusts);
}

Received SumEstateSourcesByMask(const Estates& estates, unsigned mask, int note_box = kNoNote) {
  Received all;
  for (const Estate& estate : estates) {
    Received from_estate;
    for (const Payment& payment : estate.payments) {
      if (belongs_to(payment, mask)) from_estate.add(received(payment));
    }
    if (from_estate.any && note_box != kNoNote) write_note(estate, from_estate, note_box);
    all.add(from_estate);
  }
  return all;
}

void add_to_row(Record& income, const TaxedRow& row, const Received& amounts) {
  income.add(row.gross, amounts.gross);
  income.add(row.tax, amounts.tax);
  if (amounts.any) ask_for_trust_pages();
}

struct Category {
  unsigned mask;
  TaxedRow row;
  int note_box;
  int first_tax_year = 0, last_tax_year = 9999;
};
constexpr Category kCategories[] = {
    {kAtBasicRate, page::kEstateNonSavingsRow, 17},
    {kAtOldBasicRate, page::kEstateNonSavingsRow, 17, kFirstYearOfOldDividendRate},
    {kAtBasicRate | kNonRepayable, page::kNonRepayableBasicRateRow, 32},
    {kAtSavingsRate, page::kEstateSavingsRow, 23},
    {kAtSavingsRate | kNonRepayable, page::kNonRepayableLowerRateRow, kNoNote, 0, kFirstYearOfOneNonRepayableRow - 1},
    {kAtSavingsRate | kNonRepayable, page::kNonRepayableBasicRateRow, kNoNote, kFirstYearOfOneNonRepayableRow},
    {kAtOldBasicRate, page::kNonRepayableLowerRateRow, 32, kFirstYearOfOneNonRepayableRow,
     kFirstYearOfOldDividendRate - 1},
    {kAtOldDividendRate, page::kOldDividendRateRow, kNoNote, kFirstYearOfOldDividendRate},
    {kAtDividendRate, page::kEstateDividendsRow, 26},
    {kAtDividendRate | kNonRepayable, page::kNonPayableDividendRateRow, 38},
};

void add_uk_estates(Record& income, const Estates& estates) {
  for (const Category& category : kCategories) {
    if (current_tax_year() < category.first_tax_year || current_tax_year() > category.last_tax_year) continue;
    add_to_row(income, category.row, SumEstateSourcesByMask(estates, category.mask, category.note_box));
  }
  for (const TaxedRow& row : page::kEstateRows)
    income.set_money(row.net, income.money(row.gross) - income.money(row.tax));
  round_fields(income, {page::kEstateNonSavingsNet}, TruncateForYear);

  CForeignTaxReliefManager& tracker = foreign_tax_relief();
  for (const TaxedRow& row : {page::kEstateSavingsRow, page::kOldDividendRateRow, page::kEstateDividendsRow,
                              page::kNonPayableDividendRateRow}) {
    tracker.AddNonResidentAmountB(income.amount(row.tax));
    tracker.AddNonResidentAmountA(income.amount(row.gross));
  }
  // Its tax isn't among the tax deducted, so the limit has none to add back.
  tracker.AddNonResidentAmountA(income.amount(page::kNonRepayableLowerRate));
  tracker.AddNonResidentAmountD(income.amount(page::kNonPayableDividendRate));
}

// The return had a row for each pair of answers, and a note for each payment.
void add_estates_until_1999(Record& income, const Estates& estates) {
  struct Place {
    TaxedRow row;
    int note_box;
  };
  constexpr Place kByLowerRateAndNonRepayable[2][2] = {
      {{page::kEstateNonSavingsRow, 17}, {page::kNonRepayableBasicRateRow, 32}},
      {{page::kEstateSavingsTo1999Row, 20}, {page::kNonRepayableLowerRateTo1999Row, 29}}};
  for (const Estate& estate : estates) {
    for (const Payment& payment : estate.payments) {
      const Place& place =
          kByLowerRateAndNonRepayable[payment.record.yes(kIsAtLowerRate)][payment.record.yes(kIsNonRepayable)];
      add_to_row(income, place.row, received(payment));
      write_note(estate, received(payment), place.note_box);
    }
  }
  for (const TaxedRow& row : page::kEstateRows) {
    round_fields(income, {row.tax}, RoundUpPence);
    round_fields(income, {row.gross}, TruncatePence);
    income.set_money(row.net, to_pence(income.money(row.gross) - income.money(row.tax), kTruncate));
  }
}

// They stand in the tax figures, not in the record.
void add_foreign_estates(const Estates& estates) {
  const Received foreign = SumEstateSourcesByMask(estates, kOfForeignEstate);
  if (foreign.any) ask_for_trust_pages();
  auto& figures = tax_data().SundryFigures;
  figures[SundryFigure::kForeignEstates] = foreign.gross.amount;
  figures[SundryFigure::kUkTaxOnForeignEstates] = foreign.tax.amount;
  if (current_tax_year() < kFirstYearOfReliefForNewResidents) return;
  mm_buffer relieved;
  for (const Estate& estate : estates) {
    for (const Payment& payment : estate.payments) {
      if (payment.is_relieved()) relieved += payment.record.money(kGross);
    }
  }
  figures[SundryFigure::kEstatesRelievedAsForeignIncome] = to_pounds(relieved, kTruncate).amount;
}

void add_residential_property(Record& income, const Estates& estates) {
  if (current_tax_year() < kFirstYearOfRestrictedFinanceCosts) {
    income.add(page::kResidentialProperty, SumEstateSourcesByMask(estates, kOfResidentialProperty).gross);
  } else {
    PersonalTax::Data::ResidentialPropDA rows(current_client().int_ref(), current_tax_year());
    if (rows.Read()) ask_for_trust_pages();
    for (const auto& row : rows.get_Data()) income.add(page::kResidentialProperty, row.get_Amount());
  }
  round_fields(income, {page::kResidentialProperty}, RoundUpFrom2008);
}

// The kind of income among which the tax rules have it.
tracked::Kind tracked_kind(const Payment& payment) {
  if (payment.mask & kOfForeignEstate) return tracked::kForeignEstate;
  if (payment.mask & (kAtDividendRate | kAtOldDividendRate)) return tracked::kFurtherDividends;
  const bool is_among_other_income =
      (payment.mask & kNonRepayable) && current_tax_year() >= kFirstYearOfOneNonRepayableRow;
  return (payment.mask & kAtSavingsRate) && !is_among_other_income ? tracked::kFurtherSavings : tracked::kNonSavings;
}

// Until 2016 that on dividends is their credit, which the tax rules know by themselves.
bool has_tax_that_is_never_repaid(const Payment& payment) {
  if (payment.mask & kOfForeignEstate) return true;
  if (payment.mask & kAtOldBasicRate) return current_tax_year() < kFirstYearOfOldDividendRate;
  if ((payment.mask & kAtDividendRate) && current_tax_year() < kFirstYearOfDividendAllowance) return false;
  return (payment.mask & kNonRepayable) != 0;
}

void write_income_source(const Payment& payment) {
  const Record& entered = payment.record;
  const Received taxed = payment.is_relieved() ? Received() : received(payment);
  track_source(payment.tracker_key(), taxed.gross, entered.money(kForeignTax), tracked_kind(payment),
               has_tax_that_is_never_repaid(payment) ? taxed.tax.amount : 0);
  Record source(income_source_page::layout());
  source.set_text(income_source_page::kCode, "T1");
  source.set_text(income_source_page::kCategory, "Estates");
  source.set_text(income_source_page::kCountry, entered.text(kCountry));
  source.set_yes(income_source_page::kClaimsForeignTaxRelief, true);
  source.set_money(income_source_page::kForeignTax, entered.money(kForeignTax));
  source.set_money(income_source_page::kGross, entered.money(kGross));
  source.set_money(income_source_page::kTaxable, entered.money(kGross));
  RoundIncomeSourceRecord(source);
  const std::int32_t rate_key =
      CalcSourceRateKey(source.amount(income_source_page::kTaxable), source.amount(income_source_page::kForeignTax));
  WriteIncomeSourceRecord(source, rate_key, estate::kRecord.number, payment.key[kPaymentNumberPart]);
  main_return_areas().main_return.set_yes(main_return_page::kHasForeignPages, true);
}

// Without a claim for credit it comes off the income.
void relieve_foreign_tax(Record& income, const Estates& estates) {
  delete_income_sources({estate::kRecord.number});
  for (const Estate& estate : estates) {
    for (const Payment& payment : estate.payments) {
      if (payment.record.yes(kClaimsForeignTaxRelief)) {
        write_income_source(payment);
      } else if (!payment.is_relieved()) {
        income.add(page::kEstateForeignTax, payment.record.money(kForeignTax));
      }
    }
  }
}

void warn_of_savings_that_are_not_disregarded(const Estates& estates) {
  using namespace PersonalTax::Data;
  if (current_tax_year() < kFirstYearOfOneNonRepayableRow) return;
  const auto is_such = [](const Payment& payment) { return payment.mask == (kAtSavingsRate | kNonRepayable); };
  const auto has_such = [&](const Estate& estate) { return std::ranges::any_of(estate.payments, is_such); };
  if (std::ranges::none_of(estates, has_such)) return;
  if (data_of<ResidenceDA>(current_client().int_ref(), current_tax_year()).get_UkResident()) return;
  warn_about_return(
      "An estate's non-repayable savings share a box with its other income, so the limit on a non-resident's tax "
      "doesn't disregard them. The tax may be too high: please check it by hand.");
}

}  // namespace

void PrepareEstateIncome(Record& income) {
  const Estates estates = read_estates();
  relieve_foreign_tax(income, estates);
  if (current_tax_year() < kFirstYearOfDividendRates) {
    add_estates_until_1999(income, estates);
    round_fields(income, {page::kEstateForeignTax}, RoundUpPence);
  } else {
    add_uk_estates(income, estates);
    warn_of_savings_that_are_not_disregarded(estates);
    add_foreign_estates(estates);
    add_residential_property(income, estates);
  }
}

}  // namespace quay
