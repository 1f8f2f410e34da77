#pragma once

#include <string_view>

namespace quay {

// Commands of the Reports menu whose work is done by the return's printer and by other modules. Their answers say
// nothing.
int PrintTaxReturnCommand();
int PrintTaxReturnWithoutDialogs();
int ProduceElectronicTaxReturn();
bool is_producing_electronic_return();
void RunAllComputationsPrint();

// False while the program lacks the part that does a command's work.
bool can_run(int (*handler)());
void tell_not_available(std::string_view command);

}  // namespace quay
