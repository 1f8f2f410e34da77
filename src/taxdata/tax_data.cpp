#include "taxdata/tax_data.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "records/fields/capital_gains.h"
#include "records/practice_files.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"

namespace quay {
namespace {

TaxData::Callback& callback() {
  static TaxData::Callback registered = nullptr;
  return registered;
}

}  // namespace

TaxData& tax_data() {
  static TaxData the_record;
  return the_record;
}

void TaxData::Reset() {
  static_cast<TaxFigures&>(*this) = TaxFigures();
  static_cast<LoadedFigures&>(*this) = LoadedFigures();
}

void TaxData::begin_run() {
  Reset();
  LastRun = {practice_directory(), current_client().int_ref(), current_client().tax_year};
}

bool TaxData::is_of(const PMCO_INT_REF& client, int tax_year) const {
  return LastRun && LastRun->client == client && LastRun->tax_year == tax_year && !is_of_other_practice();
}

bool TaxData::is_of_other_practice() const {
  return LastRun && !is_same_practice(LastRun->practice, practice_directory());
}

bool TaxData::has_tax_figure(int tax_year) const {
  return tax_year < kFirstYearOfNewReturn || ComputationFileFound || has_online_result();
}

bool TaxData::has_online_result() const {
  return OnlineCalcOutput->is_object() && !OnlineCalcOutput->empty();
}

void TaxData::ClearAccumulatedResults() {
  clear_added_results(*this);
  AccumulatedResults2 = {};
}

void TaxData::LoadStudentLoanEarnings(const PMCO_INT_REF& client) {
  EmploymentEarningsList earnings;
  earnings.Load(client);
  EmploymentEarningsItems = earnings.items();
  LoanAndSlicingFigures[LoanFigure::kEarnings] = earnings.TotalEarnings();
  LoanAndSlicingFigures[LoanFigure::kEarningsInTeachersScheme] = earnings.TotalTeachersSchemeEarnings();
}

void TaxData::CreateCgtFtcr(std::int32_t client_id, double annual_exempt_amount) {
  CgtFtcr.emplace(client_id, CapitalGainsSummaryCopy, Rates, annual_exempt_amount);
}

double TaxData::GetTotalFtcrOnGains() const {
  constexpr double kAsksForTotalOfGains = -1;
  const double credit = CapitalGainsSummaryCopy.amount(gains_page::kForeignTaxCredit);
  return CgtFtcr && is_equal(credit, kAsksForTotalOfGains) ? CgtFtcr->GetTotalFTCRonGains() : credit;
}

double TaxData::GetLossesAvailableAgainstNrcgtGains() const {
  using namespace gains_page;
  const auto total = [this](std::initializer_list<MoneyField> fields) {
    return CapitalGainsSummaryCopy.sum(fields).amount;
  };
  const double gains = total({kNonResidentGainsOnHomes, kNonResidentGainsOnOtherLand, kNonResidentIndirectGains}),
               losses_of_non_residents = total({kNonResidentEarlierLosses, kNonResidentLosses});
  const double losses_of_residents = total({kHomesLosses, kOtherLosses, kListedLosses, kUnlistedLosses});
  const double gains_of_residents = total({kHomesGains, kOtherGains, kListedGains, kUnlistedGains});
  const double set_elsewhere = losses_of_non_residents >= gains ? 0 : std::min(losses_of_residents, gains_of_residents);
  return std::max(total({kNonResidentEarlierLosses, kNonResidentLosses, kLossesUsed}) - set_elsewhere, 0.0);
}

void TaxData::SetTaxDataCallback(Callback to_call) {
  callback() = to_call;
}

void TaxData::NotifyTaxDataCallback() {
  if (callback() && run_is_told()) callback()(*this);
}

}  // namespace quay
