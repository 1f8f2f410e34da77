#include "host/entries/trust_certificates.h"

#include "platform/money/money.h"

namespace quay {
namespace {

void restate_net(JsonValue& entry, FileMistakes& mistakes) {
  if (!entry.member("net")) return;
  const double net = pounds_in(entry, "net");
  JsonValue gross = *entry.member("net");
  if (!is_zero(pounds_in(entry, "gross"))) {
    if (!is_zero(net)) mistakes.add(gross, "stands in place of \"gross\": say one of them");
    return;
  }
  if (!entry.member("tax_deducted")) mistakes.add(gross, "needs \"tax_deducted\" beside it, if only 0");
  gross.name = "gross";
  gross.value = ttround(net + pounds_in(entry, "tax_deducted"), 2, kRoundNearest);
  std::erase_if(entry.members, [](const JsonValue& said) { return said.name == "gross"; });
  entry.members.push_back(std::move(gross));
}

}  // namespace

void restate_net_income(JsonValue& file, FileMistakes& mistakes) {
  for (JsonValue& year : years_in_file(file)) {
    for (const char* list : kCertifiedLists) {
      for (JsonValue& entry : entries_of(year, list)) restate_net(entry, mistakes);
    }
  }
}

}  // namespace quay
