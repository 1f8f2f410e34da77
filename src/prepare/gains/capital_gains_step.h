#pragma once

#include "records/clients.h"

namespace quay {

// Works out the client's gains and leaves them in the return data: gains_page, gain_row, loss_row and disposal_details.
// A year without any leaves nothing. True when the return needs its pages for gains, which earlier losses alone don't.
bool prepare_capital_gains(const PMCO_INT_REF& client, int tax_year);

class Record;
// Those of the main return until 2007.
void answer_gains_questions(Record& main_return, const PMCO_INT_REF& client, int tax_year);

}  // namespace quay
