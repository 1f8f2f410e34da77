#pragma once

namespace quay::forms {

// For every run: the notes of the printed main return that come from the client's details, and not from a step.
void write_main_return_notes();

}  // namespace quay::forms
