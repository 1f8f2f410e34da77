#include "host/warnings/file_warnings.h"

namespace quay {

// Of whatever the client has together with somebody else.
void warn_of_small_shares(FileWarnings& warnings, const JsonValue& year) {
  for (const JsonValue& source : year.members) {
    for (const JsonValue& entry : entries_of(year, source.name)) {
      const JsonValue* share = amount_in(&entry, "share");
      if (share && pounds_in(entry, "share") < 1) warnings.add(*share, "is less than one per cent; a half is 50");
    }
  }
}

}  // namespace quay
