#pragma once

#include <span>

#include "taxdata/figure_ids.h"
#include "taxdata/figure_tables.h"

namespace quay {

struct TaxFigures;

// The numbers by which a computation file reads and writes the figures of tax_data().
std::span<const DataGetterRow> data_getter_table();
std::span<const ResultStoreRow> result_store_table();
// Figures of a caller's own choosing, see engine/test_data.h. The first row serves every other number.
std::span<const DataGetterRow> test_getter_table();
FigureTables figure_tables();  // all three, for the box computation

// What a data getter reads, or a result store wrote. Throws std::out_of_range for a number that there isn't.
double data_figure(Datum id);
double result_figure(Result id);
// Whether a computation stored the result since the figures were reset. A year's file needn't know every result, and
// one that it doesn't know is no 0.
bool result_was_stored(const TaxFigures& figures, Result id);

// Sets what adding stores gathered to 0.
void clear_added_results(TaxFigures& figures);

}  // namespace quay
