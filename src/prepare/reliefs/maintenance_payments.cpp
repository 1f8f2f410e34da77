#include <algorithm>
#include <optional>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/reliefs/reliefs.h"
#include "records/iterators.h"
#include "records/practice_files.h"
#include "records/session_files.h"

namespace quay {
namespace {

int tax_year() {
  return current_client().tax_year;
}

// Payments under the arrangements with former spouses.
class MaintenancePayments {
 public:
  MaintenancePayments() : file_(open_record_file(practice_directory(), "KELP2010.ttl")) {
    if (!file_) BTError(nullptr, "MaintenancePayments", 0);
  }

  // Nothing when there was none, or when it can't be read, which is reported.
  std::optional<mm_buffer> first_in_year(std::int32_t arrangement, int year) {
    if (!file_) return std::nullopt;
    const Key first{current_client().client_id, kPayment, arrangement, tax_year_start(year)};
    Record payment(fac_layout_2050_10());
    file_->key = first;
    const int answer = file_->read(op::GreaterOrEqual, &payment);
    if (answer != status::Ok && !ends_search(answer)) BTError(file_.get(), "MaintenancePayments", 0);
    if (answer != status::Ok || !file_->key.starts_like(first, 3) || file_->key[3] > tax_year_end(year)) {
      return std::nullopt;
    }
    return payment.money(2050);
  }

 private:
  static constexpr int kPayment = 201;
  std::unique_ptr<RecordFile> file_;
};

// Arrangements made before 15 March 1988 have rules of their own.
bool is_under_old_rules(const Record& arrangement) {
  return arrangement.letter(3406) == 'O';
}

// Since 2001 one of the two must be old enough.
bool brings_relief(const Record& arrangement) {
  const auto is_old_enough = [](DayNumber born) { return born != kNoDate && born < date_to_int(6, 4, 1935); };
  return tax_year() < 2001 || is_old_enough(current_client().client.date_of_birth) ||
         is_old_enough(arrangement.integer(3415));
}

// Relief isn't given for more than was paid in 1988-89.
void limit_to_payment_of_1989(mm_buffer& amount, const std::optional<mm_buffer>& payment) {
  if (!payment) {
    warn_about_return(
        "Could not establish relief limit for old rules maintenance payment.\nNo payment entered for year ended "
        "5/4/89.");
    return;
  }
  amount.amount = ttround(std::min(amount.amount, payment->amount), 2, kRoundNearest);
}

void write_note(const Record& arrangement) {
  if (arrangement.integer(3404) == kNoDate) {
    warn_about_return("Maintenance payments: " + arrangement.text(3400) +
                      "\nDate of court order could not be shown on Tax Return - it has not been entered\n");
    return;
  }
  std::string note = "Agreement or court order: " + Date2Text(arrangement.integer(3404));
  if (arrangement.integer(3410) != kNoDate) note += " (Amendment: " + Date2Text(arrangement.integer(3410)) + ")";
  const int box = GetFacsformYear() < 2001 && is_under_old_rules(arrangement) ? 6 : 5;
  WriteBoxNote(note, kMainReturnNotes, 0, 0, box, ReturnPage::ReliefsQuestion15);
}

struct MaintenanceTotals {
  double new_rules = 0, old_rules = 0;
};

MaintenanceTotals add_up_payments(Record& main_return) {
  MaintenanceTotals totals;
  MaintenancePayments payments;
  bool without_relief = false;
  WELD_SINGLE arrangements(tax_year(), current_client().client_id, 10017);
  while (arrangements.get()) {
    const Record& arrangement = arrangements.record();
    const std::int32_t number = arrangements.key()[2];
    write_note(arrangement);
    std::optional<mm_buffer> paid = payments.first_in_year(number, tax_year());
    if (!paid || !IsMegaSet(*paid)) continue;
    if (!brings_relief(arrangement)) {
      without_relief = true;
      continue;
    }
    if (tax_year() >= 2001 && arrangement.integer(3415) != kNoDate) {
      main_return.set_integer(30624, arrangement.integer(3415));
    }
    if (is_under_old_rules(arrangement)) {
      limit_to_payment_of_1989(*paid, payments.first_in_year(number, 1989));
      totals.old_rules += paid->amount;
    } else {
      totals.new_rules += paid->amount;
    }
  }
  if (without_relief) {
    warn_about_return(
        "Cannot claim relief for maintenance payments unless the client or\nex-spouse was born prior to 6/4/1935.");
  }
  return totals;
}

}  // namespace

void PrepareMaintenancePayments(MainReturnAreas& areas) {
  constexpr std::int32_t kRelief = 30604, kOldRulesWithinLimit = 30605, kOldRulesAboveLimit = 30606;
  Record& main_return = areas.main_return;
  const MaintenanceTotals paid = add_up_payments(main_return);
  const double limit = year_rates().GetAllowances()[kMarriedCouplesMinimum];
  if (tax_year() < 2001) {
    const double within_limit = std::min(paid.old_rules, limit);
    main_return.set_money(kOldRulesWithinLimit, within_limit);
    main_return.set_money(kOldRulesAboveLimit, paid.old_rules - within_limit);
    round_fields(main_return, {kOldRulesWithinLimit, kOldRulesAboveLimit}, TruncateForYear);
    main_return.set_money(kRelief, std::min(paid.new_rules, limit - main_return.amount(kOldRulesWithinLimit)));
  } else {
    main_return.set_money(kRelief, std::min(paid.new_rules + paid.old_rules, limit));
  }
  round_fields(main_return, {kRelief}, RoundUpFrom2008);
  answer_question(main_return, 30600, {kRelief, kOldRulesWithinLimit, kOldRulesAboveLimit});
}

}  // namespace quay
