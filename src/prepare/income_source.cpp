#include "prepare/income_source.h"

#include <algorithm>
#include <limits>

#include "engine/client/current_client.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "records/layouts.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {
namespace {

constexpr int kIncomeSourceRecord = 35;
constexpr std::size_t kKindPart = 3;
constexpr std::int32_t kGross = 35105, kOtherTax = 35110, kTax = 35115, kClaimsRelief = 35135, kFlaggedGross = 35196;
constexpr std::int32_t kReliefClaimed = 30061;  // of the main return

}  // namespace

std::int32_t CalcSourceRateKey(double gross, double tax) {
  if (ttdoubcmp(gross, 0) == 0) return 0;
  constexpr double kMost = std::numeric_limits<std::int32_t>::max();
  return static_cast<std::int32_t>(std::clamp(ttround(tax / gross * 100 * 10000, 0, kTruncate), 0.0, kMost));
}

std::int32_t CalcSourceRateKey(const Record& source) {
  return CalcSourceRateKey(source.amount(kGross), source.amount(kTax));
}

void RoundIncomeSourceRecord(Record& source) {
  round_fields(source, {kGross, kFlaggedGross}, TruncateForYear);
  round_fields(source, {kOtherTax, kTax}, RoundUpForYear);
}

void WriteIncomeSourceRecord(const Record& source, std::int32_t rate_key, std::int32_t kind, std::int32_t number) {
  const bool claims_relief = source.yes(kClaimsRelief);
  if (claims_relief) main_return_areas().main_return.set_yes(kReliefClaimed, true);

  RecordFile& file = return_data();
  int result;
  do {
    file.key = {current_client().client_id, kIncomeSourceRecord, rate_key, kind, number++};
    result = file.insert(source);
  } while (result == status::Duplicate);
  if (result != status::Ok) {
    BTError(&file, "WriteIncomeSourceRecord", __LINE__);
    return;
  }
  if (claims_relief && kind != kPooledForeignPropertySource && foreign_tax_relief().IsCollecting()) {
    foreign_tax_relief().SetLastEntryKey(file.key);
  }
}

void delete_income_sources(std::initializer_list<std::int32_t> kinds) {
  delete_return_records(current_client().client_id, kIncomeSourceRecord, kIncomeSourceRecord,
                        [&](const Key& key) { return std::ranges::find(kinds, key[kKindPart]) != kinds.end(); });
}

}  // namespace quay
