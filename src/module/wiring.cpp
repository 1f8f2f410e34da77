#include "module/wiring.h"

#include "engine/client/current_client.h"
#include "forms/facsimile.h"
#include "forms/main_return/notes.h"
#include "module/print_commands.h"
#include "prepare/hooks.h"
#include "reports/report_command.h"
#include "reports/tax_return/posting.h"
#include "reports/tax_return/tax_return_reports.h"
#include "return/tax_return.h"
#include "rules/tax_years.h"
#include "session/hooks.h"
#include "session/sibling_modules.h"

namespace quay {
namespace {

void PrintTaxReturnForms(ReturnPrintSelection& selection) {
  if (current_client().tax_year >= kFirstYearOfNewReturn) return ProducePdfTaxReturn(selection);
  PrintFacsimileReturn(selection);
}

bool additional_info_form_required(std::int32_t client_id, int tax_year) {
  return PersonalTax::PersonalTaxReturn::AdditionalInfoFormRequired({PMCO_INT_REF::kClient, client_id}, tax_year);
}

}  // namespace

void connect_rooms() {
  prepare_hooks().write_main_return_notes = forms::write_main_return_notes;
  prepare_hooks().is_filing_electronically = is_producing_electronic_return;

  session_hooks().print_tax_return_forms = PrintTaxReturnForms;
  session_hooks().additional_info_form_required = additional_info_form_required;
  session_hooks().post_to_tax_account = Generate4002_FinalTR;
  session_hooks().internet_return_file = internet_return_file;

  constexpr int kPrintAllComputations = 3014;
  sibling_modules()[{kReportsLibrary, kAllComputationsEntry}] = [](const ttdllctl&) {
    return PrintReport<kPrintAllComputations>();
  };
}

}  // namespace quay
