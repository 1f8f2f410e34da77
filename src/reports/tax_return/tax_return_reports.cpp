#include "reports/tax_return/tax_return_reports.h"

#include <filesystem>
#include <fstream>
#include <optional>
#include <system_error>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/output/report_output.h"
#include "engine/output/warnings.h"
#include "platform/files/whole_file.h"
#include "platform/records/record_file.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "records/practice_files.h"
#include "reports/computation_report.h"
#include "reports/tax_computation/payments_warnings.h"
#include "reports/tax_computation/tax_computation.h"
#include "reports/tax_return/return_entries.h"
#include "return/box_checks.h"
#include "return/document_format.h"
#include "return/message.h"
#include "return/tax_return.h"
#include "rules/tax_reference.h"
#include "session/hooks.h"
#include "session/print_records.h"
#include "session/progress_update.h"
#include "store/return_details.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

using Obstacles = std::vector<std::string>;

constexpr std::size_t kBeginningOfMessage = 200;
constexpr const char* kOptionsTitle = "TAX RETURN STATUS";

std::filesystem::path file_being_written;  // for the progress record

std::filesystem::path usual_file(std::int32_t client_id, int tax_year, bool is_draft = false) {
  return practice_directory() / strprintf("return-%d-%d%s.xml", client_id, tax_year, is_draft ? "-draft" : "");
}

std::string tax_reference() {
  return StripSpacesAndHyphens(GetClientUTR());
}

// True when there are any.
bool tell(const Obstacles& obstacles) {
  if (obstacles.empty()) return false;
  std::string text = "The return was not produced.";
  for (const std::string& obstacle : obstacles) text += '\n' + obstacle;
  screen().message("Personal Tax", text);
  return true;
}

Obstacles fill_return(bool internet) {
  const CurrentClientContext& client = current_client();
  excep_clear(kElectronicReturnPages | kElectronicReturnChecks);
  const auto filler = PersonalTax::PersonalTaxReturn::Create(client.tax_year);
  filler->Initialise(client.int_ref(), client.tax_year, internet);
  if (filler->Fill()) {
    if (const auto due = amounts_due()) warn_of_unclaimed_refund(*due);
  }
  return filler->obstacles();
}

Obstacles fill_for_internet() {
  const ElementFormat& format = document_format();
  if (!format.is_in(current_client().tax_year)) {
    return {
        strprintf("This version has HMRC's format for %d to %d only. \"tax-return\" prints the entries of other years.",
                  format.first_year, format.last_year)};
  }
  Obstacles obstacles = fill_return(true);
  if (tax_reference().empty()) {
    obstacles.push_back("The client has no unique taxpayer reference: give \"utr\".");
  } else if (!ValidUTR(tax_reference())) {
    obstacles.push_back("The unique taxpayer reference " + tax_reference() + " fails its check digit: mend \"utr\".");
  }
  return obstacles;
}

std::optional<DocumentElement> checked_document() {
  if (tell(fill_for_internet())) return std::nullopt;
  ReturnDocument document =
      arrange_document(CElectronicTaxReturnDataAccess::instance().entries(), current_client().tax_year);
  if (tell(document.faults) || tell(boxes_that_disagree(document.root, current_client().tax_year))) return std::nullopt;
  for (const std::string& warning : document.warnings) warn_about_pages(warning);
  return std::move(document.root);
}

bool amends_return(const CurrentClientContext& client) {
  return data_of<ReturnDetailsDA>(client.int_ref(), client.tax_year).get_AmendsReturn();
}

// What the client signs. A draft is signed too: the final print follows the client's agreement.
std::string name_of_return(const ReportOptions& options) {
  const bool is_draft = options.status == ReportOptions::kDraft, is_final = options.status == ReportOptions::kFinal;
  return std::string(is_draft   ? "This is the return, not yet sent to HMRC."
                     : is_final ? "This is the final return."
                                : "This is an interim return.") +
         (amends_return(current_client()) ? " It amends the one that HMRC has." : "");
}

// Null mark for a return on paper.
void print_declaration(const ReportOptions& options, const IRmark* mark) {
  rp_print("\n%aDeclaration\n", kSectionTitle);
  rp_print("%s\n\n", name_of_return(options));
  if (mark) rp_print("IRmark: %s\n\n", mark->for_people);
  rp_print(
      "The information that I have given in this return is correct and complete to the best of my knowledge and "
      "belief. "
      "My agent may send it to HMRC.\n\n");
  rp_print("Signature ........................................   Date ....................\n");
}

// Such as the document of the final return, which may have been sent.
bool holds_more_than_draft(const std::filesystem::path& file) {
  std::error_code failure;
  if (!std::filesystem::is_regular_file(file, failure)) return false;
  std::string beginning(kBeginningOfMessage, ' ');
  std::ifstream stored(file);
  stored.read(beginning.data(), static_cast<std::streamsize>(beginning.size()));
  beginning.resize(static_cast<std::size_t>(stored.gcount()));
  return !beginning.empty() && !is_draft_message(beginning);
}

// Without its print the records know nothing of the return, so nobody must send it.
void take_back_document(const std::filesystem::path& file) {
  std::error_code failure;
  if (!std::filesystem::is_regular_file(file, failure) || remove_whole_file(file)) return;
  tell({"The return was not completed: delete " + file.string() + "."});
}

void note_progress(std::uint8_t flags, const ReportOptions& options) {
  update_cpt_latestX(flags, {current_client().client_id, current_client().tax_year, options.status});
}

}  // namespace

std::string internet_return_file(std::int32_t client_id, int tax_year) {
  return file_being_written.empty() ? usual_file(client_id, tax_year) : file_being_written;
}

bool WriteElectronicTaxReturn() {
  const CurrentClientContext& client = current_client();
  const std::optional<DocumentElement> document = checked_document();
  ReportOptions options;
  if (!document || !ShowReportOptions(kOptionsTitle, options)) return false;
  const bool is_draft = options.status == ReportOptions::kDraft;
  const ReturnMessage message =
      make_message(*document, client.tax_year, tax_reference(), {is_draft, amends_return(client)});

  const std::filesystem::path usual = usual_file(client.client_id, client.tax_year, is_draft);
  std::optional<std::filesystem::path> file = usual;
  const OthersMayWrite waiting;  // the document may go into a pipe, too
  if (session_hooks().choose_return_file) file = session_hooks().choose_return_file(*file);
  if (file && *file != usual && is_draft && holds_more_than_draft(*file)) {
    return !tell({"A draft doesn't take the place of " + file->string() +
                  ", which may be the final return: choose another file (--to)."});
  }
  ReportBlock report{"Electronic tax return"};
  if (!file || !OpenReport(report)) return false;
  print_return_entries(printed_pages(*document), "Electronic Tax Return",
                       [&] { print_declaration(options, &message.mark); });

  PrintRecords records(options.status);
  file_being_written = std::filesystem::absolute(*file);
  note_progress(CPT_ELS | CPT_EVENT_AIS_CREATED, options);
  file_being_written.clear();
  withdraw_unless_sound();
  const auto write = *file == usual ? write_whole_own_file : write_whole_file;
  if (const std::string failure = write(*file, message.xml); !failure.empty()) return !tell({failure});
  return CloseReport([&](bool written) {
    if (!records.settle(written)) return take_back_document(*file);
    screen().message("Personal Tax", "The return is in " + file->string() + ". It has not been sent to HMRC.");
  });
}

void ProducePdfTaxReturn(ReturnPrintSelection& selection) {
  const UnfinishedReport guard;
  ReportBlock report{"Tax return"};
  if (tell(fill_return(false)) || !ShowReportOptions(kOptionsTitle, selection) || !OpenReport(report)) return;
  const std::vector<ReturnEntry>& entries = CElectronicTaxReturnDataAccess::instance().entries();
  std::function<void()> declaration;
  if (!document_format().is_in(current_client().tax_year)) declaration = [&] { print_declaration(selection, nullptr); };
  print_return_entries(printed_pages(entries, current_client().tax_year), "Tax Return", declaration);
  PrintRecords records(selection.status);
  note_progress(CPT_TR, selection);
  CloseReport([&](bool written) { records.settle(written); });
}

}  // namespace quay
