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

// Of a command whose handler isn't built.
void tell_not_available(std::string_view command);

}  // namespace quay
