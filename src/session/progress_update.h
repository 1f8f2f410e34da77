#pragma once

#include <cstdint>

namespace quay {

// What a finished print leaves in the client's records.

enum ProgressFlag : std::uint8_t {
  CPT_TR = 1,    // the return was printed
  CPT_COMP = 2,  // the computation was printed
  CPT_ELS = 4,   // the electronic return was made
  CPT_TRSENT = 8,
  CPT_TOTEM = 16,
  CPT_CLEAR_TOTEM = 32,
  CPT_EVENT_AIS_CREATED = 64,         // the file of the Internet return was written
  CPT_EVENT_AIS_CREATED_ALWAYS = 128  // the same, also for the status 'U'
};

struct ProgressUpdateRequest {
  std::int32_t client_id = 0;
  int tax_year = 0;
  char status = 'U';  // 'F' final, 'I' interim; 'U' leaves no trace
};

// Notes the print with today's date. Unless its status is 'U', the year then goes on its way: losses into the next one,
// the liability into the client's tax account, and after a final return the client's job to its next stage. Does
// nothing while the progress file is closed.
void update_cpt_latestX(std::uint8_t flags, const ProgressUpdateRequest& print);

// Whether an interim or final print has entered the year in the tax account, even if it came to nothing.
bool was_posted_by_a_print(std::int32_t client_id, int tax_year);

}  // namespace quay
