#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "prepare/assessed_income.h"
#include "prepare/foreign/foreign_income.h"
#include "prepare/year_sources.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {

// What all foreign sources have in common: they are read into an income-source record, which the sub-step completes
// and writes.

// Of sources that were taxed a year late until 1997.
struct PrecedingYearFields {
  BasisFields basis;
  MoneyField prior_year_tax;
  TextField name;
  const char* heading;  // of warnings
};

// Where the records of one kind of source hold it. Not every kind has the later ones.
struct ForeignSourceFields {
  const char* category;
  YearRecordType source, entry;
  AnswerField claims_relief_for_new_residents;
  MoneyField gross;
  MoneyField foreign_tax = {}, uk_tax = {};
  AnswerField claims_foreign_tax_relief = {};
  TextField country = {}, country_until_2007 = {};
  std::optional<PrecedingYearFields> preceding_year = {};
};

struct ForeignSource {
  YearSource entered;
  Record page;  // rounded. Foreign tax is a credit or has come off the taxable amount, never both

  mm_buffer taxable() const;
  bool is_relieved() const;  // as a new resident's
};

// Those that have income and count in this pass.
std::vector<ForeignSource> read_foreign_sources(const ForeignSourceFields& fields);

// How much income goes when the tracker leaves a source out, and of which kind.
struct TrackedIncome {
  mm_buffer amount;
  tracked::Kind kind = tracked::kNonSavings;
  mm_buffer finance_costs = {};  // of an entity
};

tracked::Kind kind_of_dividends_without_credit();

// A claim of either relief needs the foreign pages. `kind` is that of the record's key.
void write_foreign_source(ForeignIncome& income, const ForeignSource& source, const TrackedIncome& taxed,
                          std::optional<std::int32_t> kind = {});

// For a source that claims foreign tax credit relief, before its record is written.
void claim_foreign_tax_relief(ForeignIncome& income, const CForeignTaxReliefManager::SourceKey& key,
                              const TrackedIncome& taxed, const mm_buffer& foreign_tax);

inline constexpr int kFormWithoutUkTax = 2002;
void warn_of_uk_tax_left_out(const ForeignSource& source);
// The forms from 2002 until `last_year` have no place for UK tax on some kinds of source: then the user is warned.
void add_uk_tax_where_asked_for(ForeignIncome& income, const ForeignSource& source, int last_year = 2007);

// A code from 2008, a name before.
std::string country_of(const Record& source, TextField country, TextField country_until_2007, int tax_year);

}  // namespace quay
