#pragma once

#include <cstdint>

namespace quay {

// Posts to the client's tax account what the computation's payments section says of the year that was just computed:
// the balancing payment or overpayment, and the next year's payments on account. All of it, or nothing with an error
// reported, as when the last computation was of another client, year or practice. Posting again replaces what was
// posted, and keeps what was paid. It needs the session of VOXDllEntry or Init_VOX, opened before the computation.
void Generate4002_FinalTR(std::int32_t client_id, int tax_year);

}  // namespace quay
