#pragma once

#include <functional>

namespace quay {

struct HostSelection;

// Prints something of the selected client's year, and starts again when somebody changes the client meanwhile. A print
// that enters the year anew in the client's tax account may change what is due for later years: those that were printed
// are then named.
void print_from_one_state(const HostSelection& selected, const std::function<void()>& print);

}  // namespace quay
