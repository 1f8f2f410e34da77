#include "host/warnings/file_warnings.h"

namespace quay {
namespace {

// The return names the scheme that pays.
void warn_of_unnamed_scheme(FileWarnings& warnings, const JsonValue& scheme, const JsonValue* tax_paid) {
  if (!tax_paid || scheme.member("scheme_reference")) return;
  warnings.add(*tax_paid, "needs the tax reference of the scheme that pays it. Enter that as \"scheme_reference\"");
}

}  // namespace

void warn_of_pension_charges(FileWarnings& warnings, const JsonValue& year) {
  if (const JsonValue* charges = year.member("pension_charges")) {
    warn_of_unnamed_scheme(warnings, *charges, amount_in(charges, "paid_by_scheme"));
  }
  for (const JsonValue& scheme : entries_of(year, "pension_scheme_charges")) {
    for (const JsonValue& charge : entries_of(scheme, "charges")) {
      if (!is_of_kind(charge, "annual_allowance_excess") && !is_of_kind(charge, "transferred_abroad")) continue;
      warn_of_unnamed_scheme(warnings, scheme, amount_in(&charge, "tax_paid"));
    }
  }
}

}  // namespace quay
