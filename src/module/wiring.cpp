#include "module/wiring.h"

#include "engine/client/current_client.h"
#include "forms/facsimile.h"
#include "forms/main_return/notes.h"
#include "module/print_commands.h"
#include "prepare/hooks.h"
#include "rules/tax_years.h"
#include "session/hooks.h"

namespace quay {
namespace {

void PrintTaxReturnForms(ReturnPrintSelection& selection) {
  if (current_client().tax_year < kFirstYearOfNewReturn) return PrintFacsimileReturn(selection);
  tell_not_available("Print Tax Return");
}

}  // namespace

// What isn't built yet has no line here, and its hook keeps its neutral answer.
void connect_rooms() {
  prepare_hooks().write_main_return_notes = forms::write_main_return_notes;
  session_hooks().print_tax_return_forms = PrintTaxReturnForms;
}

}  // namespace quay
