#include "prepare/employment/share_schemes.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <string>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/warnings.h"
#include "engine/rounding.h"
#include "prepare/area_fields.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/share_schemes.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = share_schemes_page;

constexpr int kFirstYearOfIncentivePlans = 2001, kLastYearOfTaxPaidOnGrant = 2013;

struct SchemeEvent {
  std::optional<page::Line> line;
  std::string scheme;
  bool is_unlisted;
  mm_buffer amount;
  bool is_in_pay = false;
  mm_buffer tax_paid_on_grant = {};
};

bool says_yes(const Record& record, AnswerField field) {
  return std::toupper(static_cast<unsigned char>(record.letter(field))) == 'Y';
}

// Events are numbered from 1.
std::optional<page::Line> line_of(int event, std::initializer_list<page::Line> lines) {
  if (event < 1 || event > std::ssize(lines)) return std::nullopt;
  return lines.begin()[event - 1];
}

std::optional<page::Line> line_of_option(int kind, int event) {
  switch (kind) {
    case share_option::kSavingsRelated:
      return line_of(event, {page::kSavingsRelatedExercise, page::kSavingsRelatedRelease});
    case share_option::kApproved:
      return line_of(event, {page::kApprovedExercise, page::kApprovedRelease});
    case share_option::kUnapproved:
      return line_of(event, {page::kUnapprovedExercise, page::kUnapprovedRelease, page::kUnapprovedGrant});
    default:
      return std::nullopt;
  }
}

SchemeEvent event_of_option(const Record& option) {
  using namespace share_option;
  return {line_of_option(option.integer(kKind), option.integer(kEvent)),
          option.text(kScheme),
          option.yes(kIsUnlisted),
          option.money(kAmount),
          says_yes(option, kIsInPay),
          option.yes(kIsInPay) ? mm_buffer() : option.money(kTaxPaidOnGrant)};
}

SchemeEvent event_of_management_incentive(const Record& option) {
  using namespace management_incentive_option;
  return {line_of(option.integer(kEvent), {page::kManagementIncentiveExercise, page::kManagementIncentiveRelease}),
          option.text(kScheme),
          option.yes(kIsUnlisted),
          option.money(kAmount),
          says_yes(option, kIsInPay),
          option.money(kTaxPaidOnGrant)};
}

SchemeEvent event_of_incentive_plan(const Record& shares) {
  using namespace share_incentive_plan;
  return {page::kIncentivePlans, shares.text(kScheme), shares.yes(kIsUnlisted), shares.money(kAmount)};
}

SchemeEvent event_of_shares(const Record& shares) {
  using namespace shares_acquired;
  return {line_of(shares.integer(kEvent), {page::kSharesAcquired, page::kSharesAsBenefits, page::kLaterCharges}),
          shares.text(kScheme), shares.yes(kIsUnlisted),
          shares.money(shares.yes(kHasOtherAmount) ? kOtherAmount : kAmount), says_yes(shares, kIsInPay)};
}

struct EventRecords {
  YearRecordType type;
  SchemeEvent (*event_of)(const Record&);
  int first_tax_year = 0;
};
constexpr EventRecords kEventRecords[] = {
    {share_option::kRecord, event_of_option},
    {management_incentive_option::kRecord, event_of_management_incentive},
    {share_incentive_plan::kRecord, event_of_incentive_plan, kFirstYearOfIncentivePlans},
    {shares_acquired::kRecord, event_of_shares},
};

void add_event(Record& summary, const SchemeEvent& event) {
  if (current_client().tax_year <= kLastYearOfTaxPaidOnGrant) summary.add(page::kTaxPaid, event.tax_paid_on_grant);
  if (!event.line) {
    if (is_zero(event.amount)) return;
    return warn_about_return("Share scheme " + event.scheme +
                             ": the return has no box for this event in a scheme of this kind, so " +
                             Mega2Text(event.amount) + " is left out.");
  }
  const page::Line& line = *event.line;
  if (summary.text(line.scheme).empty()) {
    summary.set_text(line.scheme, event.scheme);
  } else if (summary.text(line.scheme) != event.scheme) {
    WriteBoxNote(event.scheme, kShareSchemeNotes, 0, 0, line.box_index, ReturnPage::ShareSchemes1);
  }
  if (event.is_unlisted) summary.set_yes(line.is_unlisted, true);
  summary.add(line.amount, event.amount);
  if (event.is_in_pay) summary.add(page::kInPay, event.amount);
}

void add_up(Record& summary) {
  for (const page::Line& line : page::kLines) {
    round_fields(summary, {line.amount}, TruncateForYear);
    summary.add(page::kTotal, summary.money(line.amount));
  }
  round_fields(summary, {page::kInPay}, TruncateForYear);
  round_fields(summary, {page::kTaxPaid}, RoundUpFrom2008);
  // The lines lose their pence one by one, so all that is in pay could come to more than they do.
  summary.set_money(page::kInPay, smaller(summary.money(page::kInPay), summary.money(page::kTotal)));
  summary.set_money(page::kTaxableAmount, summary.money(page::kTotal) - summary.money(page::kInPay));
}

}  // namespace

void PrepareShareSchemesData() {
  constexpr int kMostInOneByte = 127;
  Record summary(page::layout());
  int count = 0;
  for (const EventRecords& records : kEventRecords) {
    if (current_client().tax_year < records.first_tax_year) continue;
    for (const Record& record : read_year_records(records.type)) {
      add_event(summary, records.event_of(record));
      ++count;
    }
  }
  add_up(summary);
  if (count > 0) write_return_record(summary, current_client().client_id, page::kRecord);
  main_return_areas().main_return.set_integer(main_return_page::kShareSchemePages, std::min(count, kMostInOneByte));
  tax_data().ShareSchemesRecordCopy = summary;
}

}  // namespace quay
