#include "store/dividends.h"

#include <algorithm>
#include <memory>

#include "platform/records/record_walk.h"
#include "records/file_names.h"
#include "records/layouts.h"
#include "records/practice_files.h"

namespace PersonalTax::Data {
namespace {

using quay::Key;
using quay::Record;
using quay::RecordFile;

constexpr int kHolding = 2000, kDividend = 2020, kPortfolio = 2090;

std::unique_ptr<RecordFile> open_investments() {
  int open_status = quay::status::Ok;
  auto file = quay::open_record_file(quay::practice_directory(), quay::file_name::kSecurities, &open_status);
  if (!file && open_status != quay::status::NoFile) quay::BTError(nullptr, quay::file_name::kSecurities, __LINE__);
  return file;
}

}  // namespace

double DividendCompanyData::get_JointRatio() const {
  constexpr quay::NumberField kWholePercent{3080};
  constexpr quay::RealField kPercent{3085};
  const int whole_number = record_.integer(kWholePercent);
  return whole_number != 0 ? whole_number : record_.real(kPercent);
}

bool DividendsDA::Read() {
  dividends_.clear();
  holdings_.clear();
  const auto file = open_investments();
  if (!file) return false;

  Record record(quay::fac_layout_5000_120());
  quay::RecordWalk walk(file.get(), {kDividend, client_}, 2);
  while (walk.next(record)) dividends_.emplace_back(walk.key(), record);
  if (walk.failure() != quay::status::Ok) {
    dividends_.clear();
    return false;
  }

  for (const DividendData& dividend : dividends_) {
    const std::int32_t number = dividend.get_ParentNumber();
    if (std::ranges::find(holdings_, number, &DividendCompanyData::get_RecordNumber) != holdings_.end()) continue;
    Record holding(quay::fac_layout_3000_461());
    if (quay::RecordWalk(file.get(), {kHolding, number}, 2).next(holding)) holdings_.emplace_back(number, holding);
  }
  return true;
}

bool BRGN_IsDivEnabled(std::int32_t client) {
  constexpr quay::NumberField kWhereDividendsAre{12000};
  constexpr std::int32_t kDividendsRecorded = 12002;
  const auto file = open_investments();
  Record portfolio(quay::fac_layout_12000_4());
  return quay::RecordWalk(file.get(), {kPortfolio, client}, 2).next(portfolio) &&
         portfolio.integer(kWhereDividendsAre) == kDividendsRecorded;
}

}  // namespace PersonalTax::Data
