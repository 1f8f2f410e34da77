#include <span>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "forms/core/addresses.h"
#include "forms/core/information.h"
#include "forms/core/return_print.h"
#include "forms/sections.h"
#include "prepare/year_sources.h"
#include "records/fields/share_schemes.h"
#include "records/session_files.h"
#include "store/additional_information.h"

// A summary, and a page for each event.
namespace quay::forms {
namespace {

using namespace share_schemes_page;
namespace option = share_option;
namespace incentive = management_incentive_option;
namespace plan = share_incentive_plan;
namespace acquired = shares_acquired;

constexpr int kFirstYearOfThreePages = 2001, kLastYearOfTwoPages = 2000;

enum SummaryBox { kInformation = 33, kTaxPaidOnGrant = 43 };

constexpr BoxRow scheme_of(const Line& line, std::string_view label, std::string_view caption) {
  return {line.box_index, label, caption, sized(line.scheme, 2, 24)};
}
constexpr BoxRow unlisted_of(const Line& line, std::string_view label) {
  return {line.box_index + 1, label, kBeside, line.is_unlisted};
}
constexpr BoxRow amount_of(const Line& line, std::string_view label) {
  return {line.box_index + 2, label, kBeside, line.amount};
}

constexpr std::string_view kSummaryColumns = "Company and scheme|Unlisted|Taxable";

constexpr BoxRow kSummary[] = {
    grid("Share options", kSummaryColumns),
    scheme_of(kSavingsRelatedExercise, "2.1", "Savings-related: exercised"),
    unlisted_of(kSavingsRelatedExercise, "2.2"),
    amount_of(kSavingsRelatedExercise, "2.3"),
    scheme_of(kSavingsRelatedRelease, "2.4", "Savings-related: given up"),
    unlisted_of(kSavingsRelatedRelease, "2.5"),
    amount_of(kSavingsRelatedRelease, "2.6"),
    scheme_of(kApprovedExercise, "2.7", "Other approved: exercised"),
    unlisted_of(kApprovedExercise, "2.8"),
    amount_of(kApprovedExercise, "2.9"),
    scheme_of(kApprovedRelease, "2.10", "Other approved: given up"),
    unlisted_of(kApprovedRelease, "2.11"),
    amount_of(kApprovedRelease, "2.12"),
    scheme_of(kManagementIncentiveExercise, "- 2001:2.13", "Management incentives: exercised"),
    unlisted_of(kManagementIncentiveExercise, "- 2001:2.14"),
    amount_of(kManagementIncentiveExercise, "- 2001:2.15"),
    scheme_of(kManagementIncentiveRelease, "- 2001:2.16", "Management incentives: given up"),
    unlisted_of(kManagementIncentiveRelease, "- 2001:2.17"),
    amount_of(kManagementIncentiveRelease, "- 2001:2.18"),
    scheme_of(kUnapprovedGrant, "2.13 2001:2.19", "Unapproved: granted"),
    unlisted_of(kUnapprovedGrant, "2.14 2001:2.20"),
    amount_of(kUnapprovedGrant, "2.15 2001:2.21"),
    scheme_of(kUnapprovedExercise, "2.16 2001:2.22", "Unapproved: exercised"),
    unlisted_of(kUnapprovedExercise, "2.17 2001:2.23"),
    amount_of(kUnapprovedExercise, "2.18 2001:2.24"),
    scheme_of(kUnapprovedRelease, "2.19 2001:2.25", "Unapproved: given up"),
    unlisted_of(kUnapprovedRelease, "2.20 2001:2.26"),
    amount_of(kUnapprovedRelease, "2.21 2001:2.27"),

    grid("Shares", kSummaryColumns),
    scheme_of(kIncentivePlans, "- 2001:2.28", "Taken out of an approved plan"),
    unlisted_of(kIncentivePlans, "- 2001:2.29"),
    amount_of(kIncentivePlans, "- 2001:2.30"),
    scheme_of(kSharesAcquired, "2.22 2001:2.31", "From the employment"),
    unlisted_of(kSharesAcquired, "2.23 2001:2.32"),
    amount_of(kSharesAcquired, "2.24 2001:2.33"),
    scheme_of(kSharesAsBenefits, "2.25 2001:2.34", "As benefits"),
    unlisted_of(kSharesAsBenefits, "2.26 2001:2.35"),
    amount_of(kSharesAsBenefits, "2.27 2001:2.36"),
    scheme_of(kLaterCharges, "2.28 2001:2.37", "Later charges"),
    unlisted_of(kLaterCharges, "2.29 2001:2.38"),
    amount_of(kLaterCharges, "2.30 2001:2.39"),

    heading("Total"),
    {30, "2.31A 2001:2.40", "All taxable amounts above", kTotal},
    {31, "2.31B 2001:2.41", "Less what is in the pay on the employment pages", kInPay},
    {32, "2.31 2001:2.42", "Taxable amount", kTaxableAmount},
};

constexpr BoxRow kEnd[] = {
    heading("Of all schemes"),
    {kTaxPaidOnGrant, "- 2001:2.76", "Tax paid when options were granted", kMoney},
    {kInformation, "2.999 2001:2.77", "Additional information", sized(kText, 14, kWidestBox)},
};

// The entries of an event's page: two names, and for each column a range that begins with its number of shares.
enum EventBox { kScheme, kClassOfShare, kNature, kColumnA = 10, kColumnB = 20, kColumnC = 30, kInColumn = 9 };

constexpr BoxRow kOption[] = {
    heading("An option that was granted, exercised or given up"),
    {kScheme, "2.32 2001:2.43", "Company and scheme", option::kScheme},
    {kClassOfShare, "2.33 2001:2.44", "Class of share", option::kClassOfShare},
    grid("", "Granted|Exercised|Given up"),
    {kColumnA + 1, "2.34A 2001:2.45A", "Date of the grant", option::kGranted},
    {kColumnB + 1, "2.34B 2001:2.45B", kBeside, option::kGranted},
    {kColumnC + 1, "2.34C 2001:2.45C", kBeside, option::kGranted},
    {kColumnB + 2, "2.35 1998:2.35B 2001:2.46B", "Date of the exercise", option::kExercised, 1},
    {kColumnA, "2.36A 2001:2.47A", "Number of shares", kInteger},
    {kColumnB, "2.36B 2001:2.47B", kBeside, kInteger},
    {kColumnA + 3, "2.37A 2001:2.48A", "Exercise price of a share", option::kExercisePrice},
    {kColumnB + 3, "2.37B 2001:2.48B", kBeside, option::kExercisePrice},
    {kColumnA + 4, "2.38A 2001:2.49A", "Paid for the option", option::kPaidForOption},
    {kColumnB + 4, "2.38B 2001:2.49B", kBeside, option::kPaidForOption},
    {kColumnC + 4, "2.38C 2001:2.49C", kBeside, option::kPaidForOption},
    {kColumnA + 5, "2.39 1998:2.39A 2001:2.50A", "A share's value at grant", option::kValue},
    {kColumnB + 5, "2.40 1998:2.40B 2001:2.51B", "Its value at exercise", option::kValue, 1},
    {kColumnC + 5, "2.41 1998:2.41C 2001:2.52C", "Amount received", option::kValue, 2},
};

constexpr BoxRow kManagementIncentive[] = {
    heading("An option under the enterprise management incentives"),
    {kScheme, "2.53", "Company and scheme", sized(incentive::kScheme, 2, 52)},
    {kClassOfShare, "2.54", "Class of share", sized(incentive::kClassOfShare, 2, 52)},
    grid("", "Exercised|Given up"),
    {kColumnB + 1, "2.55B", "Date of the grant", incentive::kGranted},
    {kColumnC + 1, "2.55C", kBeside, incentive::kGranted},
    {kColumnB + 2, "2.56B", "Date of the exercise", incentive::kExercised},
    {kColumnB, "2.57B", "Number of shares", kInteger},
    {kColumnB + 3, "2.58B", "Exercise price of a share", incentive::kExercisePrice},
    {kColumnC + 3, "2.58C 2002:-", kBeside, incentive::kExercisePrice},
    {kColumnB + 4, "2.59B", "Paid for the option", incentive::kPaidForOption},
    {kColumnC + 4, "2.59C", kBeside, incentive::kPaidForOption},
    {kColumnB + 5, "2.60B", "A share's value at grant", incentive::kValueAtGrant},
    {kColumnB + 6, "2.61B", "Its value at exercise", incentive::kValueAtExercise},
    {kColumnB + 7, "2.62B", "Its value when the option ceased to qualify", incentive::kValueWhenDisqualified},
    {kColumnC + 8, "2.63C", "Amount received", incentive::kReceived, 1},
};

constexpr BoxRow kIncentivePlan[] = {
    heading("Shares that were taken out of an approved plan"),
    {kScheme, "2.64", "Company and plan", sized(plan::kScheme, 2, 52)},
    {kClassOfShare, "2.65", "Class of share", sized(plan::kClassOfShare, 2, 52)},
    {kColumnA + 1, "2.66", "Date on which they left the plan", plan::kDate},
    {kColumnA + 2, "2.67", "A share's value then", plan::kValue},
    {kColumnA, "2.68", "Number of shares", kInteger},
};

constexpr BoxRow kAcquisition[] = {
    heading("Shares that were acquired, or a later charge on them"),
    {kScheme, "2.42 2001:2.69", "Company and scheme", acquired::kScheme},
    {kClassOfShare, "2.43 2001:2.70", "Class of share", acquired::kClassOfShare},
    grid("", "Acquired|Later charge"),
    {kColumnA + 1, "2.44A 2001:2.71A", "Date", acquired::kDate},
    {kColumnB + 1, "2.44B 2001:2.71B", kBeside, acquired::kDate},
    {kColumnA, "2.45A 2001:2.72A", "Number of shares", kInteger},
    {kColumnB, "2.45B 2001:2.72B", kBeside, kInteger},
    {kColumnA + 2, "2.46 1998:2.46A 2001:2.73A", "Paid for a share", acquired::kPaid},
    {kColumnA + 3, "2.47A 2001:2.74A", "A share's value", acquired::kValue},
    {kColumnB + 3, "2.47B 2001:2.74B", kBeside, acquired::kValue},
    heading(""),
    {kNature, "2.48 2001:2.75", "What led to the later charge", sized(kText, 4, 60)},
};

constexpr PagePart kParts[] = {
    {1, ReturnPage::ShareSchemes1, kSummary},
    {1, ReturnPage::ShareSchemes1, kEnd, kFirstFormYear, kLastYearOfTwoPages},
    {2, ReturnPage::ShareSchemes2, kOption},
    {2, ReturnPage::ShareAcquisitionEvent, kAcquisition, kFirstFormYear, kLastYearOfTwoPages},
    {2, ReturnPage::ShareSchemes2001_2, kManagementIncentive, kFirstYearOfThreePages},
    {3, ReturnPage::ShareSchemes2001_3, kIncentivePlan, kFirstYearOfThreePages},
    {3, ReturnPage::ShareAcquisitionEvent, kAcquisition, kFirstYearOfThreePages},
    {3, ReturnPage::ShareSchemes1, kEnd, kFirstYearOfThreePages},
};

void fill_event(Boxes& boxes, const Record& event, EventBox column) {
  boxes.copy(event, kScheme, kClassOfShare);
  boxes.copy(event, column, column + kInColumn);
}

void fill_event(Boxes& boxes, const Record& event, EventBox column, RealField shares) {
  fill_event(boxes, event, column);
  if (event.real(shares) > 0) boxes.integer(column, static_cast<std::int32_t>(event.real(shares)));
}

void FillSharesPg2(Form& form, const Record& event) {
  Boxes& boxes = form[ReturnPage::ShareSchemes2];
  const int kind = event.integer(option::kEvent);
  if (kind == option::kRelease) return fill_event(boxes, event, kColumnC);
  fill_event(boxes, event, kind == option::kGrant ? kColumnA : kColumnB, option::kShares);
}

void fill_management_incentive(Form& form, const Record& event) {
  Boxes& boxes = form[ReturnPage::ShareSchemes2001_2];
  if (event.integer(incentive::kEvent) == option::kRelease) return fill_event(boxes, event, kColumnC);
  fill_event(boxes, event, kColumnB, incentive::kShares);
}

void fill_incentive_plan(Form& form, const Record& event) {
  fill_event(form[ReturnPage::ShareSchemes2001_3], event, kColumnA, plan::kShares);
}

void FillPostAcquisitionPage(Form& form, const Record& event) {
  Boxes& boxes = form[ReturnPage::ShareAcquisitionEvent];
  const bool is_later = event.integer(acquired::kEvent) == acquired::kLaterCharge;
  fill_event(boxes, event, is_later ? kColumnB : kColumnA, acquired::kShares);
  if (!is_later) return;

  const std::string names = joined_texts({event.text(acquired::kScheme), event.text(acquired::kClassOfShare)}, ", ");
  std::vector<std::string> lines{"(for " + names + ")"};
  std::string nature;
  for (const TextField line : acquired::kNature) nature += lines.emplace_back(event.text(line)) + " ";
  if (!boxes.try_text(kNature, nature))
    boxes.refer_to_sheet(kNature, "Tax Return (Share schemes) Nature of post acquisition event", lines);
}

class SharePages {
 public:
  SharePages(ReturnPrint& print, const Record& summary) : print_(print), summary_(summary) {
    using namespace PersonalTax::Data;
    const auto entered = data_of<SharesAdditionalInfoDA>(current_client().int_ref(), current_client().tax_year);
    information_ = information_lines(entered.get_LinesList(), {{kShareSchemeNotes}});
  }

  void print() {
    const bool has_three_pages = print_.form_year() >= kFirstYearOfThreePages;
    print_summary();
    print_events(option::kRecord, option::kScheme, 2, FillSharesPg2);
    if (has_three_pages) {
      print_events(incentive::kRecord, incentive::kScheme, 2, fill_management_incentive);
      print_events(plan::kRecord, plan::kScheme, 3, fill_incentive_plan);
    }
    print_events(acquired::kRecord, acquired::kScheme, has_three_pages ? 3 : 2, FillPostAcquisitionPage);
    if (is_end_shown_ || (information_.empty() && is_zero(summary_.money(kTaxPaid)))) return;
    Form form = print_.form();
    print_page(form, 3, "");
  }

 private:
  void print_summary() {
    Form form = print_.form();
    form[ReturnPage::ShareSchemes1].copy(summary_);
    print_page(form, 1, "Share summary (page 1)");
  }

  void print_events(YearRecordType type, TextField scheme, int page, void (*fill)(Form&, const Record&)) {
    for (const Record& event : read_year_records(type)) {
      Form form = print_.form();
      fill(form, event);
      print_page(form, page, event.text(scheme));
    }
  }

  // What concerns all schemes stands on the first copy of its page only.
  void print_page(Form& form, int page, std::string_view subtitle) {
    if (!is_end_shown_ && page == (print_.form_year() >= kFirstYearOfThreePages ? 3 : 1)) {
      Boxes& boxes = form[ReturnPage::ShareSchemes1];
      if (!is_zero(summary_.money(kTaxPaid))) boxes.money(kTaxPaidOnGrant, summary_.money(kTaxPaid));
      put_information(boxes, kInformation, information_, "Share Schemes Additional Information");
      is_end_shown_ = true;
    }
    print_.print(form, page, page, subtitle);
  }

  ReturnPrint& print_;
  const Record& summary_;
  std::vector<std::string> information_;
  bool is_end_shown_ = false;
};

void PrintShareSchemesSection(ReturnPrint& print) {
  Record summary(layout());
  if (read_return_record(summary, current_client().client_id, kRecord)) SharePages(print, summary).print();
}

}  // namespace

const ReturnSection kShareSchemesSection{kShareSchemePages, kParts, PrintShareSchemesSection};

}  // namespace quay::forms
