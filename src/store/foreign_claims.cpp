#include "store/foreign_claims.h"

#include <algorithm>
#include <sstream>

#include "records/fields/foreign_sources.h"
#include "records/iterators.h"
#include "rules/tax_years.h"
#include "store/capital_assets.h"
#include "store/property.h"
#include "store/residence.h"

namespace PersonalTax {
namespace {

using namespace quay;

struct Claim {
  YearRecordType source;
  AnswerField answer;
};

constexpr Claim kOfEntities{foreign_entity::kRecord, foreign_entity::kClaimsReliefForNewResidents};
constexpr Claim kOfSettlorsTrusts{settlor_trust::kRecord, settlor_trust::kClaimsReliefForNewResidents};
constexpr Claim kClaims[] = {
    {foreign_security::kRecord, foreign_security::kClaimsReliefForNewResidents},
    {foreign_pension::kRecord, foreign_pension::kClaimsReliefForNewResidents},
    {foreign_benefit::kRecord, foreign_benefit::kClaimsReliefForNewResidents},
    kOfEntities,
    kOfSettlorsTrusts,
    {settlor_trust_investment::kRecord, settlor_trust_investment::kClaimsReliefForNewResidents},
    {offshore_fund::kRecord, offshore_fund::kClaimsReliefForNewResidents},
    {capital_sum_trust::kRecord, capital_sum_trust::kClaimsReliefForNewResidents},
    {foreign_non_trade_source::kRecord, foreign_non_trade_source::kClaimsReliefForNewResidents},
    {foreign_discretionary_trust::kRecord, foreign_discretionary_trust::kClaimsReliefForNewResidents},
    {benefit_from_abroad::kRecord, benefit_from_abroad::kClaimsReliefForNewResidents},
};

bool is_made(const Claim& claim, const PMCO_INT_REF& client, int tax_year, bool (*counts)(const Record&) = nullptr) {
  if (tax_year < kFirstYearOfReliefForNewResidents) return false;
  for (WELD_SINGLE sources(tax_year, client.id, claim.source); sources.get();) {
    if (sources.record().yes(claim.answer) && (!counts || counts(sources.record()))) return true;
  }
  return false;
}

}  // namespace

std::vector<std::string> Data::ForeignAdditionalInfoData::get_LinesList() const {
  std::vector<std::string> lines;
  std::istringstream notes(get_Lines());
  for (std::string line; std::getline(notes, line);) lines.push_back(line);
  return lines;
}

void Data::SA109FigClaimDependencies::CheckDependenciesAndUpdateResidenceForFIGRegime() const {
  const bool is_claimed =
      ForeignLogic(client_, tax_year_).isFigClaimedForeignProperty() ||
      std::ranges::any_of(kClaims, [&](const Claim& claim) { return is_made(claim, client_, tax_year_); });
  if (is_claimed) make_claim();

  if (std::ranges::none_of(disposals_of(client_, tax_year_), &Disposal::has_relief_of_new_resident)) return;
  ResidenceData residence = data_of<ResidenceDA>(client_, tax_year_);
  if (residence.get_FigMakeClaimOnGains()) return;
  residence.set_FigMakeClaimOnGains(true);
  ResidenceDA(client_, tax_year_).Write(residence);
}

void Data::SA109FigClaimDependencies::make_claim() const {
  ResidenceData residence = data_of<ResidenceDA>(client_, tax_year_);
  if (residence.get_FigMakeClaimOnIncome()) return;
  residence.set_FigMakeClaimOnIncome(true);
  ResidenceDA(client_, tax_year_).Write(residence);
}

bool ForeignLogic::isFigClaimedForeignProperty() const {
  return tax_year_ >= kFirstYearOfReliefForNewResidents &&
         Data::data_of<Data::ForeignPropertyAllowanceDA>(client_, tax_year_).get_ClaimFigRelief();
}

bool ForeignLogic::forfeits_foreign_property_reliefs() const {
  return isFigClaimedForeignProperty() ||
         (tax_year_ >= kFirstYearOfReliefForNewResidents &&
          Data::claims_foreign_regime(Data::data_of<Data::ResidenceDA>(client_, tax_year_)));
}

bool ForeignLogic::isFigClaimedForeignPropertyChargeableTransferOfAssets(const PMCO_INT_REF& client,
                                                                         std::int32_t tax_year) {
  return is_made(kOfEntities, client, tax_year, [](const Record& entity) {
    return entity.letter(foreign_entity::kKind) != foreign_entity::kDividends;
  });
}

bool ForeignLogic::isFigClaimedForeignPropertyNRTrusts(const PMCO_INT_REF& client, std::int32_t tax_year) {
  return is_made(kOfSettlorsTrusts, client, tax_year);
}

}  // namespace PersonalTax
