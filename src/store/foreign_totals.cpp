#include "store/foreign_totals.h"

#include <map>

#include "records/fields/foreign.h"
#include "records/fields/income_source.h"
#include "records/session_files.h"
#include "rules/foreign_pages.h"

namespace PersonalTax {

using quay::mm_buffer;

namespace Data {
namespace {

// By the kind in the source's key, and whether it pays dividends.
ForeignTypes::Type type_of(std::int32_t kind, bool dividends) {
  switch (kind) {
    case 73:
      return ForeignTypes::Property;
    case 76:
      return ForeignTypes::LeasePremium;
    case 26:
    case 100005:
      return dividends ? ForeignTypes::Company : ForeignTypes::Savings;
    case 98:
      return dividends ? ForeignTypes::Dividends : ForeignTypes::Trusts;
    case 28:
    case 83:
      return ForeignTypes::Pensions;
    case 55:
    case 100001:
    case 100003:
    case 100004:
    case 100007:
      return ForeignTypes::OtherIncome;
    case 100002:
      return ForeignTypes::SelfEmployment;
    case 182:
      return ForeignTypes::SettlorTrustNonSavings;
    case 186:
      return dividends ? ForeignTypes::SettlorTrustDividends : ForeignTypes::SettlorTrustSavings;
    case 193:
      return ForeignTypes::DiscretionaryIncome;
    case 188:
      return ForeignTypes::CapitalSums;
    case 184:
      return ForeignTypes::OffshoreFunds;
    case 190:
      return ForeignTypes::NonTradeIncome;
    case 195:
      return ForeignTypes::Benefits;
    default:
      return ForeignTypes::Unlisted;
  }
}

}  // namespace

TemporaryForeignDA::TemporaryForeignDA()
    : totals_(quay::foreign_page::layout()), property_totals_(quay::foreign_property_totals::layout()) {}

void TemporaryForeignDA::Read(std::int32_t client_id) {
  *this = TemporaryForeignDA();
  quay::read_return_record(totals_, client_id, quay::foreign_page::kRecord);
  quay::read_return_record(property_totals_, client_id, quay::foreign_property_totals::kRecord);

  std::map<std::int32_t, quay::Record> properties;  // by number
  quay::walk_return_records(quay::foreign_property_page::layout(), client_id, quay::foreign_property_page::kRecord,
                            [&](const quay::Key& key, quay::Record& property) {
                              properties.emplace(key[2], property);
                              return true;
                            });
  const quay::Record no_property(quay::foreign_property_page::layout());
  quay::walk_return_records(
      quay::income_source_page::layout(), client_id, quay::income_source_page::kRecord,
      [&](const quay::Key& key, quay::Record& source) {
        const auto type = type_of(key[3], source.integer(quay::income_source_page::kIsDividend) == 1);
        const auto property = properties.find(key[4]);
        const bool has_property = type == ForeignTypes::Property && property != properties.end();
        const TemporaryForeignData data(type, source, has_property ? property->second : no_property);
        const bool from_elsewhere = type == ForeignTypes::OtherIncome || type == ForeignTypes::SelfEmployment;
        if (type != ForeignTypes::Unlisted && (!from_elsewhere || data.get_ClaimFTCR())) sources_.push_back(data);
        return true;
      });
}

}  // namespace Data

void TemporaryForeignTotals::Populate(bool pages_needed) {
  pages_needed_ = pages_needed;
  records_.Read(client_.id);
}

bool TemporaryForeignTotals::counts(const Source& source, Selection selection) const {
  if (selection == kClaimed) return source.get_ClaimFIGRegime();
  const bool may_be_remitted =
      source.get_Type() == Data::ForeignTypes::Savings || source.get_Type() == Data::ForeignTypes::Company;
  const bool remitted = tax_year_ >= 2021 && may_be_remitted && source.get_ClaimRemittance();
  return remitted == (selection == kRemitted);
}

mm_buffer TemporaryForeignTotals::total(Data::ForeignTypes::Type type, Amount amount, Selection selection) const {
  mm_buffer sum;
  for (const Source& source : records_.get_ForeignData()) {
    if (source.get_Type() == type && counts(source, selection)) sum += (source.*amount)();
  }
  return sum;
}

mm_buffer TemporaryForeignTotals::benefits(Data::ForeignBenefit benefit, Selection selection) const {
  mm_buffer sum;
  for (const Source& source : records_.get_ForeignData()) {
    if (source.get_Type() == Data::ForeignTypes::Benefits && source.get_Benefit() == benefit &&
        counts(source, selection)) {
      sum += source.get_TaxableAmount();
    }
  }
  return sum;
}

mm_buffer TemporaryForeignTotals::GetTotalDividends() const {
  return GetForeignCompaniesTaxable() + GetOverseasDividendTaxable();
}

mm_buffer TemporaryForeignTotals::GetTotalDividendsForeignTax() const {
  return total(Data::ForeignTypes::Company, &Source::get_ForeignTax, kAll) +
         total(Data::ForeignTypes::Dividends, &Source::get_ForeignTax, kAll);
}

bool TemporaryForeignTotals::DividendsApplyToSA100() const {
  return !pages_needed_ && GetTotalDividends().amount <= quay::foreign_dividends_on_main_return(tax_year_);
}

bool TemporaryForeignTotals::InterestApplyToSA100() const {
  return !pages_needed_ && GetOverseasSavingsTaxable().amount <= quay::foreign_interest_on_main_return(tax_year_);
}

}  // namespace PersonalTax
