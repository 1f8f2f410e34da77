#include "host/mistakes/contribution_checks.h"

namespace quay {

void check_employers_schemes(const JsonValue& year, FileMistakes& mistakes) {
  for (const JsonValue& contribution : entries_of(year, "employers_scheme")) {
    if (!says_yes(&contribution, "deducted_from_pay")) continue;
    mistakes.add(
        *contribution.member("deducted_from_pay"),
        "must be false here. What the payroll took before tax is off the P60's pay already, which is the \"pay\" "
        "here, not the payslips' gross pay: leave the entry out. What it took after tax (relief at source, such as "
        "NEST) is \"personal_pensions\"");
  }
}

}  // namespace quay
