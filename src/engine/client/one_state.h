#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "platform/dates/dates.h"
#include "records/client_changes.h"

namespace quay {

// Somebody else may import a client or a spouse again at any moment, or print another year of theirs. Figures of two
// such states must never meet.

// What others may change of that which a computation of a year reads. The year's own prints don't change it.
struct ClientState {
  struct Spouse {
    DayNumber date_of_birth = kNoDate;
    FileTime change = 0;
    friend bool operator==(const Spouse&, const Spouse&) = default;
  };
  FileTime change = 0;
  std::vector<Spouse> spouses;  // former ones too: allowances may rest on the one whom a year began with
  std::array<double, 4> payments_on_account{};  // of the year: paid and outstanding
  std::optional<double> asked_by_print;         // the first of them, by the last print of the year before
  bool next_return_is_final = false;
  friend bool operator==(const ClientState&, const ClientState&) = default;
};
ClientState state_of_client(std::int32_t client_id, int tax_year);

// Does the work, and starts it again when require_one_state() breaks it off because that state has changed. False when
// it was broken off for good, by an error that was reported.
bool from_one_state(std::int32_t client_id, int tax_year, const std::function<void()>& work);
// The same for the current client, who is opened anew for each further attempt. Answers whether there are figures. What
// it computes on the way, such as an earlier year, is a part of it: then the whole starts again.
bool compute_from_one_state(const std::function<bool()>& compute);

// For the moment when the work has read everything and shown nothing. Throws, to the innermost from_one_state(), when
// the state has changed or an error was reported since the work began. Outside of such work it does nothing.
void require_one_state();

// Does `change`, which reads records of the practice, changes them and writes them back, as one step (do_as_one_step).
// Before it writes, it breaks off work whose state has changed: others may already rest on the new one. A failure
// throws DataException.
void as_one_step(const std::function<void()>& change);

// There are only the figures of the last run, and while the user is asked other modules may want one of theirs. So work
// that asks says before that it rests on the last run, and afterwards it starts again when that is no longer the last,
// or its client no longer the current one.
void note_new_run();
void rest_on_last_run();
void require_last_run();

}  // namespace quay
