#include "taxdata/tax_data.h"

#include <algorithm>
#include <nlohmann/json.hpp>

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

bool TaxData::has_tax_figure(int tax_year) const {
  const bool has_worksheets = tax_year >= 2000 && tax_year < 2008;
  return has_worksheets || ComputationFileFound || has_online_result();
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

void TaxData::CreateCgtFtcr(double annual_exempt_amount) {
  CgtFtcr.emplace(CapitalGainsSummaryCopy, Rates, annual_exempt_amount);
}

double TaxData::GetLossesAvailableAgainstNrcgtGains() const {
  const auto total = [this](std::initializer_list<std::int32_t> fields) {
    double sum = 0;
    for (const std::int32_t field : fields) sum += CapitalGainsSummaryCopy.amount(field);
    return sum;
  };
  const double gains = total({65118, 65119, 65120}), losses_of_non_residents = total({65124, 65123});
  const double losses_brought_forward = total({65099, 65100, 65101, 65102});
  const double losses_used = total({65096, 65053, 65051, 65052});
  const double set_elsewhere = losses_of_non_residents >= gains ? 0 : std::min(losses_brought_forward, losses_used);
  return std::max(total({65124, 65123, 65012}) - set_elsewhere, 0.0);
}

void TaxData::SetTaxDataCallback(Callback to_call) {
  callback() = to_call;
}

void TaxData::NotifyTaxDataCallback() {
  if (callback()) callback()(*this);
}

}  // namespace quay
