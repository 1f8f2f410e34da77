#include "prepare/gains/foreign_tax_credits.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <vector>

#include "engine/output/warnings.h"
#include "prepare/gains/gains_records.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"
#include "store/capital_assets.h"
#include "taxdata/foreign_tax_relief.h"

namespace quay {
namespace {

using PersonalTax::ClientGains;

// By their places among the year's disposals. Of those with one rate the smaller comes first: what is left to the last
// has the exempt amount and the basic rate band, which costs a big gain the least credit. Of equal gains that is the
// one with the higher rates here.
std::vector<std::size_t> claims_by_foreign_rate(const YearOfGains& year, const RatesData& rates) {
  std::vector<std::size_t> claims;
  for (std::size_t place = 0; place < year.disposals.size(); ++place) {
    if (is_positive(year.disposals[place].facts.foreign_tax_credit)) claims.push_back(place);
  }
  std::ranges::stable_sort(claims, {}, [&](std::size_t place) {
    const WorkedDisposal& disposal = year.disposals[place];
    return std::tuple(-foreign_tax_rate(disposal.gain, disposal.facts.foreign_tax_credit), disposal.gain,
                      most_tax_on(disposal, rates));
  });
  return claims;
}

// Nothing, unless losses of the same business met the gain (TCGA 1992 s169N): they are no losses against other gains.
Disposal rest_of(const WorkedDisposal& disposal) {
  return {
      .kind = disposal.facts.kind, .sold = disposal.facts.sold, .gain = disposal.netted, .claim = disposal.facts.claim};
}

Record gains_page_without(const std::set<std::size_t>& left_out, const ClientGains& gains, int tax_year) {
  GainsFacts facts = gains.year.facts;
  facts.disposals.clear();
  for (std::size_t place = 0; place < gains.year.disposals.size(); ++place) {
    const WorkedDisposal& disposal = gains.year.disposals[place];
    facts.disposals.push_back(left_out.contains(place) ? rest_of(disposal) : disposal.facts);
  }
  return gains_page_of({gains.entered, work_out_gains(std::move(facts), GetRates(tax_year)), gains.is_resident},
                       tax_year);
}

void cut_credit(WorkedDisposal& disposal, const mm_buffer& tax_added) {
  if (!is_above(disposal.facts.foreign_tax_credit, tax_added)) return;
  disposal.credit_above_tax = disposal.facts.foreign_tax_credit - tax_added.amount;
  warn_about_gains(disposal.facts.asset + ": the credit for foreign tax has been cut to " + Mega2Text(tax_added) +
                   ", which is the tax on the gain.");
}

// Rows count the disposals from 1.
std::size_t place_of_disposal(const Record& row) {
  return static_cast<std::size_t>(row.integer(gain_row::kAssetNumber) - 1);
}

void write_credits_allowed(const YearOfGains& year, std::int32_t client_id) {
  walk_return_records(gain_row::layout(), client_id, gain_row::kRecord, [&](const Key& key, Record& row) {
    row.set_money(gain_row::kForeignTaxCredit, year.disposals.at(place_of_disposal(row)).credit_allowed());
    write_return_record(row, client_id, gain_row::kRecord, key[2], key[3], key[4]);
    return true;
  });
}

}  // namespace

std::optional<mm_buffer> limit_foreign_tax_credits_on_gains(const PMCO_INT_REF& client, int tax_year,
                                                            const std::function<double(const Record&)>& tax_on) {
  std::optional<ClientGains> gains = PersonalTax::gains_of(client, tax_year);
  const std::vector<std::size_t> claims =
      gains ? claims_by_foreign_rate(gains->year, GetRates(tax_year)) : std::vector<std::size_t>();
  if (claims.empty()) return std::nullopt;

  std::set<std::size_t> left_out;
  mm_buffer credits, tax_with_it = tax_on(gains_page_of(*gains, tax_year));
  for (const std::size_t place : claims) {
    left_out.insert(place);
    const mm_buffer tax_without_it = tax_on(gains_page_without(left_out, *gains, tax_year));
    cut_credit(gains->year.disposals[place], to_pence(excess(tax_with_it, tax_without_it), kRoundNearest));
    credits += gains->year.disposals[place].credit_allowed();
    tax_with_it = tax_without_it;
  }
  write_credits_allowed(gains->year, client.id);
  return credits;
}

void read_credits_allowed(YearOfGains& year, std::int32_t client_id) {
  walk_return_records(gain_row::layout(), client_id, gain_row::kRecord, [&](const Key&, Record& row) {
    WorkedDisposal& disposal = year.disposals.at(place_of_disposal(row));
    disposal.credit_above_tax = disposal.facts.foreign_tax_credit - row.amount(gain_row::kForeignTaxCredit);
    return true;
  });
}

}  // namespace quay
