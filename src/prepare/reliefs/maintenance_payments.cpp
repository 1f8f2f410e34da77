#include <optional>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/reliefs/reliefs.h"
#include "records/fields/main_return.h"
#include "records/fields/maintenance.h"
#include "records/file_names.h"
#include "records/iterators.h"
#include "records/practice_files.h"
#include "records/session_files.h"

namespace quay {
namespace {

namespace page = main_return_page;

constexpr int kFirstYearOfAgeLimit = 2001;  // since then old and new arrangements bring the same relief
constexpr int kYearThatLimitsOldRules = 1989;

// Payments under the arrangements with former spouses.
class MaintenancePayments {
 public:
  MaintenancePayments() : file_(open_record_file(practice_directory(), file_name::kBusinessRecords)) {
    if (!file_) BTError(nullptr, "MaintenancePayments", 0);
  }

  // Nothing when there was none, or when it can't be read, which is reported.
  std::optional<mm_buffer> first_in_year(std::int32_t arrangement, int year) {
    const Key first{current_client().client_id, maintenance_payment::kRecord, arrangement, tax_year_start(year)};
    Record payment(maintenance_payment::layout());
    RecordWalk walk(file_.get(), first, 3);
    if (!walk.next(payment) || walk.key()[3] > tax_year_end(year)) return std::nullopt;
    return payment.money(maintenance_payment::kAmount);
  }

 private:
  std::unique_ptr<RecordFile> file_;
};

// Arrangements made before 15 March 1988 have rules of their own.
bool is_under_old_rules(const Record& arrangement) {
  return arrangement.letter(maintenance_arrangement::kRules) == maintenance_arrangement::kOldRules;
}

// Since 2001 one of the two must be old enough.
bool brings_relief(const Record& arrangement) {
  const auto is_old_enough = [](DayNumber born) { return born != kNoDate && born < date_to_int(6, 4, 1935); };
  return current_tax_year() < kFirstYearOfAgeLimit || is_old_enough(current_client().client.date_of_birth) ||
         is_old_enough(arrangement.date(maintenance_arrangement::kFormerSpousesBirthday));
}

// Relief isn't given for more than was paid in 1988-89.
void limit_to_payment_of_1989(mm_buffer& amount, const std::optional<mm_buffer>& payment) {
  if (!payment) {
    warn_about_return(
        "Could not establish relief limit for old rules maintenance payment.\nNo payment entered for year ended "
        "5/4/89.");
    return;
  }
  amount = to_pence(smaller(amount, *payment), kRoundNearest);
}

void write_note(const Record& arrangement) {
  if (arrangement.date(maintenance_arrangement::kMade) == kNoDate) {
    warn_about_return("Maintenance payments: " + arrangement.text(maintenance_arrangement::kName) +
                      "\nDate of court order could not be shown on Tax Return - it has not been entered\n");
    return;
  }
  std::string note = "Agreement or court order: " + Date2Text(arrangement.date(maintenance_arrangement::kMade));
  if (arrangement.date(maintenance_arrangement::kAmended) != kNoDate) {
    note += " (Amendment: " + Date2Text(arrangement.date(maintenance_arrangement::kAmended)) + ")";
  }
  const int box = GetFacsformYear() < kFirstYearOfAgeLimit && is_under_old_rules(arrangement) ? 6 : 5;
  WriteBoxNote(note, kMainReturnNotes, 0, 0, box, ReturnPage::ReliefsQuestion15);
}

struct MaintenanceTotals {
  double new_rules = 0, old_rules = 0;
};

MaintenanceTotals add_up_payments(Record& main_return) {
  MaintenanceTotals totals;
  MaintenancePayments payments;
  bool without_relief = false;
  WELD_SINGLE arrangements(current_tax_year(), current_client().client_id, maintenance_arrangement::kRecord);
  while (arrangements.get()) {
    const Record& arrangement = arrangements.record();
    const std::int32_t number = arrangements.key()[2];
    write_note(arrangement);
    std::optional<mm_buffer> paid = payments.first_in_year(number, current_tax_year());
    if (!paid || !IsMegaSet(*paid)) continue;
    if (!brings_relief(arrangement)) {
      without_relief = true;
      continue;
    }
    if (current_tax_year() >= kFirstYearOfAgeLimit &&
        arrangement.date(maintenance_arrangement::kFormerSpousesBirthday) != kNoDate) {
      main_return.set_date(page::kFormerSpousesBirthday,
                           arrangement.date(maintenance_arrangement::kFormerSpousesBirthday));
    }
    if (is_under_old_rules(arrangement)) {
      limit_to_payment_of_1989(*paid, payments.first_in_year(number, kYearThatLimitsOldRules));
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
  Record& main_return = areas.main_return;
  const MaintenanceTotals paid = add_up_payments(main_return);
  const double limit = year_rates().GetAllowances()[kMarriedCouplesMinimum];
  if (current_tax_year() < kFirstYearOfAgeLimit) {
    const mm_buffer within_limit = smaller(paid.old_rules, limit);
    main_return.set_money(page::kOldMaintenanceWithinLimit, within_limit);
    main_return.set_money(page::kOldMaintenanceAboveLimit, excess(paid.old_rules, limit));
    round_fields(main_return, {page::kOldMaintenanceWithinLimit, page::kOldMaintenanceAboveLimit}, TruncateForYear);
    main_return.set_money(page::kMaintenanceRelief,
                          smaller(paid.new_rules, limit - main_return.amount(page::kOldMaintenanceWithinLimit)));
  } else {
    main_return.set_money(page::kMaintenanceRelief, smaller(paid.new_rules + paid.old_rules, limit));
  }
  round_fields(main_return, {page::kMaintenanceRelief}, RoundUpFrom2008);
  answer_question(main_return, page::kClaimsReliefs,
                  {page::kMaintenanceRelief, page::kOldMaintenanceWithinLimit, page::kOldMaintenanceAboveLimit});
}

}  // namespace quay
