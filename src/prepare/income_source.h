#pragma once

#include <cstdint>
#include <initializer_list>

#include "platform/records/record.h"
#include "records/fields/income_source.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {

// One record for each source of income that later steps look at one by one, above all for foreign tax credit relief.
// Key {client, type, rate key, kind, number}: in key order the sources stand by their rate of tax, the lowest first.
//
//   Record source(income_source_page::layout());
//   ... fill it ...
//   RoundIncomeSourceRecord(source);
//   WriteIncomeSourceRecord(source, CalcSourceRateKey(source), kEmploymentSource, number);

// The tax as a percentage of the gross amount, times 10,000.
std::int32_t CalcSourceRateKey(double gross, double tax);
std::int32_t CalcSourceRateKey(const Record& source);  // of its gross amount and foreign tax

// Its gross amounts and its taxes. The amount chargeable is the writer's to round.
void RoundIncomeSourceRecord(Record& source);

// Tells the tracker of a source that claims foreign tax credit relief, in every pass that doesn't leave it out. The
// kind says which income the box computation takes it from.
void track_source(const CForeignTaxReliefManager::SourceKey& key, const mm_buffer& gross, const mm_buffer& foreign_tax,
                  int kind, double extra = 0);

// Takes the next free number when the key is taken. A source that claims foreign tax credit relief marks the
// return, and the tracker's last entry learns its key: add that entry first.
void WriteIncomeSourceRecord(const Record& source, std::int32_t rate_key, std::int32_t kind, std::int32_t number);

// For a step's start: it may run again in the same computation. Steps that share a kind have numbers apart.
void delete_income_sources(std::initializer_list<std::int32_t> kinds, std::int32_t first_number = 0);

}  // namespace quay
