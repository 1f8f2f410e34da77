#include "prepare/foreign/foreign_income.h"

#include <algorithm>
#include <vector>

#include "engine/client/current_client.h"
#include "engine/client/told_of_year.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/foreign/foreign_entities.h"
#include "prepare/foreign/foreign_life_policies.h"
#include "prepare/foreign/foreign_pensions.h"
#include "prepare/foreign/foreign_property.h"
#include "prepare/foreign/foreign_securities.h"
#include "prepare/income_source.h"
#include "prepare/other_income.h"
#include "prepare/property/eea_holiday_lettings.h"
#include "prepare/year_sources.h"
#include "records/fields/foreign.h"
#include "records/fields/foreign_property.h"
#include "records/fields/foreign_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/partnership.h"
#include "records/fields/residence.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/foreign_pages.h"
#include "rules/tax_years.h"
#include "store/foreign_claims.h"
#include "taxdata/foreign_tax_relief.h"
#include "taxdata/numbered_figures.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = main_return_page;
using namespace PersonalTax::Data;

bool finish_main_return(ForeignIncome& income) {
  income.other_income_sources = WriteOtherIncomeAndMainReturn(income.relief_claimed);
  return income.other_income_sources > 0;
}

bool claim_relief_for_holiday_lettings(ForeignIncome& income) {
  FurnHolLettingEEAHelper& lettings = FurnHolLettingEEAHelper::Instance();
  if (lettings.Read(current_client().client_id, current_client().tax_year) == 0) return false;
  int any_claim = 0;
  income.other_income_sources = lettings.CalcFTCR(foreign_tax_relief(), income.other_income_sources, any_claim);
  income.relief_claimed |= any_claim != 0;
  return any_claim != 0;
}

// What the client says of the pages as a whole needs them, even without any income.
bool HasForeignAdditionalInformation(ForeignIncome&) {
  const auto said = data_of<ForeignAdditionalInfoDA>(current_client().int_ref(), current_client().tax_year);
  return said.get_IncomeOmitted() || said.get_UnableToTransfer() || !is_zero(said.get_TransferAmount()) ||
         entered_foreign_tax_credit() || !said.get_LinesList().empty();
}

constexpr ForeignSubStep kSubSteps[] = {
    {PrepareForeignLifePolicies, true},
    {PrepareForeignSecurities, false},
    {PrepareForeignPensions, true},
    {PrepareForeignBenefits, true},
    {PrepareForeignOtherAmounts, true},
    {PrepareForeignPropertyData, false},
    {HasForeignAdditionalInformation, true},
    {PrepareForeignEntityIncome, false},
    {ReadForeignPropertyTransferOfAssetsBfwd, true, kFirstYearOfRestrictedFinanceCosts + 1},
    {PrepareForeignEntityIncome2026, true, kFirstYearOfReliefForNewResidents},
    {ReadForeignPropertyNonResTrustBfwd, true, kFirstYearOfReliefForNewResidents},
    {finish_main_return, true},
    {claim_relief_for_holiday_lettings, true},
};

// By the client's last residence record.
bool IsRemittanceCandidate() {
  const std::vector<Record> residence = read_year_records(residence::kRecord);
  if (residence.empty() || !residence.back().yes(residence::kIsResident)) return false;
  return residence.back().letter(residence::kIsOrdinarilyResident) == 'N' ||
         residence.back().yes(residence::kIsNotDomiciled);
}

void delete_records_of_earlier_pass() {
  for (const ReturnRecordType type :
       {foreign_page::kRecord, foreign_property_page::kRecord, foreign_property_totals::kRecord}) {
    delete_return_records(current_client().client_id, type, type);
  }
  delete_income_sources({kForeignSecuritySource, kPooledForeignPropertySource, foreign_security::kRecord.number,
                         foreign_pension::kRecord.number, foreign_benefit::kRecord.number,
                         foreign_property::kRecord.number, foreign_lease::kRecord.number,
                         foreign_entity::kRecord.number, settlor_trust::kRecord.number,
                         settlor_trust_investment::kRecord.number, offshore_fund::kRecord.number,
                         capital_sum_trust::kRecord.number, foreign_non_trade_source::kRecord.number,
                         foreign_discretionary_trust::kRecord.number, benefit_from_abroad::kRecord.number});
}

void run_sub_steps(ForeignIncome& income) {
  const int tax_year = current_client().tax_year;
  for (const ForeignSubStep& step : foreign_sub_steps()) {
    if (tax_year < step.first_tax_year || tax_year > step.last_tax_year || !step.prepare(income)) continue;
    income.found = true;
    income.pages_needed = income.pages_needed || step.needs_pages;
  }
}

bool savings_are_too_much_for_main_return(const Record& record) {
  using namespace foreign_page;
  const auto& remitted = tax_data().IncomeTaxResults;
  return DoWeTriggerForeignPages(current_client().tax_year, record.amount(kDividendsForMainReturn),
                                 record.amount(kInterestForMainReturn), record.amount(kTaxOnInterestForMainReturn),
                                 record.amount(kUkTaxOnDividends), record.amount(kUkTaxOnEntityDividends),
                                 remitted[IncomeTaxFigure::kForeignDividendsOfKindD],
                                 remitted[IncomeTaxFigure::kOtherForeignSecurities]) != 0;
}

void apply_foreign_details(const Record& details, ForeignIncome& income, Record& main_return) {
  if (details.yes(foreign_details::kOmitsTransferredIncome))
    income.record.set_yes(foreign_page::kOmitsTransferredIncome, true);
  if (details.yes(foreign_details::kQuestion6_1)) main_return.set_yes(page::kForeignQuestion6_1, true);
  const auto& results = tax_data().IncomeTaxResults;
  const bool has_dividends = is_positive(income.record.amount(foreign_page::kDividendsForMainReturn) +
                                         results[IncomeTaxFigure::kForeignDividendsOfKindD]);
  const bool has_interest = is_positive(income.record.amount(foreign_page::kInterestForMainReturn) +
                                        results[IncomeTaxFigure::kOtherForeignSecurities]);
  if ((details.yes(foreign_details::kWantsPagesForDividends) && has_dividends) ||
      (details.yes(foreign_details::kWantsPagesForInterest) && has_interest))
    income.pages_needed = true;
  if (entered_foreign_tax_credit()) main_return.set_yes(page::kClaimsForeignTaxRelief, true);
}

bool claims_relief_of_new_resident() {
  return current_client().tax_year >= kFirstYearOfReliefForNewResidents && claims_foreign_regime(tax_data().Residence);
}

// What a new resident has relieved is entered all the same: the claim needs it.
void warn_of_income_of_time_abroad(const ForeignIncome& income) {
  using namespace foreign_page;
  const CurrentClientContext& client = current_client();
  const std::string abroad(
      time_abroad(PersonalTax::Data::data_of<PersonalTax::Data::ResidenceDA>(client.int_ref(), client.tax_year)));
  const mm_buffer taxed = claims_relief_of_new_resident()
                              ? income.not_relieved + income.record.money(kPolicyGains)
                              : income.record.sum({kInterest, kDividends, kEntityDividends, foreign_page::kOtherIncome,
                                                   kOffshoreGainsAndTrustIncome, kPolicyGains});
  if (abroad.empty() || !is_positive(taxed)) return;
  warn_about_return("Foreign Income\n" + abroad + ", but all of it is taxed" +
                    (claims_relief_of_new_resident() ? " that isn't relieved" : "") +
                    ": leave out what isn't chargeable");
}

// Then no source of the foreign pages was forgotten. For lettings one answer holds for all.
bool every_source_says_whether_it_is_relieved() {
  constexpr const char* kAnswer = "claims_foreign_income_relief";
  const auto told = told_of_year();
  if (!told) return false;
  for (const char* list :
       {"foreign_interest", "foreign_dividends", "foreign_pensions", "foreign_benefits", "foreign_entity_income",
        "settlor_trusts_abroad", "settlor_trust_investments_abroad", "discretionary_trusts_abroad",
        "capital_sums_from_trusts_abroad", "offshore_fund_gains", "foreign_non_trade_income", "benefits_from_abroad"}) {
    const auto says = [&](const JsonValue& entry) { return entry.member(kAnswer) != nullptr; };
    if (!std::ranges::all_of(entries_of(*told, list), says)) return false;
  }
  const JsonValue* claims = told->member("foreign_property_claims");
  return entries_of(*told, "foreign_properties").empty() || (claims && claims->member(kAnswer));
}

// A claim is only for the income that it names: ITTOIA 2005 s845A.
void warn_of_income_beside_claim(const mm_buffer& on_foreign_pages) {
  if (!claims_relief_of_new_resident()) return;
  using namespace partnership_page;
  const Record& firms = tax_data().PartnershipTotals;
  const auto& figures = tax_data().SundryFigures;
  const struct {
    mm_buffer not_relieved;
    const char *of, *how;
  } incomes[] = {
      {every_source_says_whether_it_is_relieved() ? mm_buffer() : on_foreign_pages, " from abroad",
       "Say \"claims_foreign_income_relief\" beside each source that is to be, and for lettings in "
       "\"foreign_property_claims\"."},
      {firms.sum({kForeignSavings, kOtherForeignProfit, kOffshoreFunds}) -
           firms.sum({kSavingsUnderForeignIncomeClaim, kOtherForeignUnderForeignIncomeClaim,
                      kOffshoreFundsUnderForeignIncomeClaim}),
       " of a firm's income from abroad",
       "Enter what is to be as \"relieved_for_new_resident\" in the year's \"partnerships\"."},
      {to_pounds(figures[SundryFigure::kForeignEstates] - figures[SundryFigure::kEstatesRelievedAsForeignIncome],
                 kTruncate),
       " of estates abroad", "Say \"claims_relief_for_new_residents\" beside each that is to be."},
  };
  for (const auto& income : incomes) {
    if (!is_positive(income.not_relieved)) continue;
    warn_about_return("Foreign Income\nA new resident's claim costs the allowances, but " +
                      Mega2Text(income.not_relieved) + income.of + " isn't relieved. " + income.how);
  }
}

void RoundForeignIncomeRecord(Record& record) {
  round_fields(record,
               {foreign_page::kUkTaxOnInterest, foreign_page::kUkTaxOnOtherIncome, foreign_page::kPolicyNotionalTax},
               RoundUpForYear);
  round_fields(record,
               {foreign_page::kInterest, foreign_page::kOtherIncome, foreign_page::kOffshoreGainsAndTrustIncome,
                foreign_page::kPolicyGains},
               TruncateForYear);
  round_fields(record, {foreign_page::kForeignTaxRelief, foreign_page::kForeignTaxReliefOnGains}, RoundUpPounds);
}

// Question 6.1 of the return until 2007.
bool has_offshore_arrangements(const Record& income) {
  return is_positive(income.money(foreign_page::kOffshoreGainsAndTrustIncome)) ||
         income.yes(foreign_page::kOmitsTransferredIncome) || !read_year_records(foreign_entity::kRecord).empty();
}

void InsertForeignIncomeRecord(ForeignIncome& income, Record& main_return) {
  Record details(foreign_details::layout());
  if (ReadYearRecord101(details)) apply_foreign_details(details, income, main_return);
  if (has_offshore_arrangements(income.record)) main_return.set_yes(page::kForeignQuestion6_1, true);
  if (income.relief_claimed) main_return.set_yes(page::kClaimsForeignTaxRelief, true);
  if (!main_return.yes(page::kClaimsForeignTaxRelief)) main_return.set_yes(page::kClaimsForeignTaxRelief, false);
  if (income.pages_needed) main_return.set_yes(page::kHasForeignPages, true);

  RoundForeignIncomeRecord(income.record);
  if (foreign_tax_relief().final_pass()) {
    income.record.add(foreign_page::kForeignTaxRelief, foreign_tax_relief().GetBalanceFloored());
  }
  write_return_record(income.record, current_client().client_id, foreign_page::kRecord);
}

}  // namespace

std::span<const ForeignSubStep> foreign_sub_steps() {
  return kSubSteps;
}

void take_new_residents_other_claims() {
  const CurrentClientContext& client = current_client();
  if (client.tax_year < kFirstYearOfReliefForNewResidents) return;
  const mm_buffer partners_savings_and_dividends = tax_data().PartnershipTotals.sum(
      {partnership_page::kSavingsUnderForeignIncomeClaim, partnership_page::kDividendsUnderForeignIncomeClaim});
  if (!is_positive(partners_savings_and_dividends + data_figure(Datum::kTradesOfNewResident) +
                   data_figure(Datum::kPartnershipsOfNewResident) + data_figure(Datum::kEstatesOfNewResident)))
    return;
  SA109FigClaimDependencies(client.int_ref(), client.tax_year).make_claim();
  tax_data().Residence.set_FigMakeClaimOnIncome(true);
}

void PrepareForeignIncomeData() {
  delete_records_of_earlier_pass();
  Record& main_return = main_return_areas().main_return;
  ForeignIncome income{Record(foreign_page::layout())};
  income.record.set_yes(foreign_page::kMayUseRemittanceBasis, IsRemittanceCandidate());
  income.found = income.pages_needed = main_return.yes(page::kClaimsForeignTaxRelief);
  run_sub_steps(income);
  warn_of_income_of_time_abroad(income);
  warn_of_income_beside_claim(income.not_relieved);
  income.pages_needed |= savings_are_too_much_for_main_return(income.record);
  if (income.found) InsertForeignIncomeRecord(income, main_return);
  TaxData& figures = tax_data();
  if (figures.ComputationFileFound) figures.ForeignTotals.Populate(income.pages_needed);
}

}  // namespace quay
