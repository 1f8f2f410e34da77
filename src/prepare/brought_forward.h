#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/records/record.h"
#include "records/clients.h"
#include "records/record_types.h"

namespace quay {

// A loss, or another amount that one tax year leaves to the next. session/earlier_years.cpp lists them.
struct CarriedAmount {
  // Whether the client's year has the source, or such an amount brought forward, be it entered or computed. The year
  // needn't be the current one. Asked for every year of every client: a look or two, not a computation.
  bool (*concerns)(const PMCO_INT_REF& client, int tax_year);
  // Enters what `from_year` leaves in `to_year`, the next that the practice holds. `from_year` is the current one and
  // has just been computed. Also called when it leaves nothing, since what an older version of it left must go.
  void (*carry)(const PMCO_INT_REF& client, int from_year, int to_year);
};

// What the user entered wins, also an entered 0.
bool is_entered(const mm_buffer& amount);

// Puts what is left, marked as computed, in place of an amount that wasn't entered. Says whether that changed it: only
// then is there something to write. With its word, as in `"loss_brought_forward" of "lloyds"`, an amount that was
// entered is held against what is left, but for a 0 that is meant: several warnings ask for it. The advice on another
// one is that on losses, unless it is given.
bool bring_forward(mm_buffer& brought_forward, const mm_buffer& left, const std::string& word = {},
                   const std::string& advice = {}, bool is_0_meant = true);
bool bring_forward(Record& record, MoneyField brought_forward, const mm_buffer& left, const std::string& word = {},
                   const std::string& advice = {}, bool is_0_meant = true);

// The same in a record that a client has once a year, which is made when it is needed. A failure is reported.
void bring_forward(std::int32_t client_id, int to_year, YearRecordType type, MoneyField brought_forward,
                   const mm_buffer& left, const std::string& word = {});

// The amounts that were entered, though another one is left, since this was last asked.
struct EnteredInstead {
  std::string word, advice;
  double entered, left;
};
std::vector<EnteredInstead> take_amounts_entered_instead();

// Whether a client's year holds a record of this type. The year needn't be the current one.
bool has_year_record(std::int32_t client_id, int tax_year, YearRecordType type);

}  // namespace quay
