#include "host/warnings/file_warnings.h"
#include "platform/text/text.h"
#include "rules/tax_reference.h"

namespace quay {
namespace {

void warn_of_wrong_reference(FileWarnings& warnings, const JsonValue& of) {
  const std::string reference = text_in(of, "utr");
  if (reference.empty() || ValidUTR(StripSpacesAndHyphens(reference))) return;
  warnings.add(*of.member("utr"),
               reference + " can't be right, as it fails its check digit. Enter it as HMRC's letters have it");
}

}  // namespace

void warn_of_tax_references(FileWarnings& warnings, const JsonValue& client) {
  warn_of_wrong_reference(warnings, client);
  for (const JsonValue& partnership : entries_of(client, "partnerships")) {
    if (const JsonValue* firm = partnership.member("firm")) warn_of_wrong_reference(warnings, *firm);
  }
}

}  // namespace quay
