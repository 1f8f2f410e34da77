#include "host/commands/output_file.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <string_view>

#include "engine/environment.h"
#include "platform/records/record_file.h"
#include "platform/text/text.h"
#include "records/practice_files.h"

namespace quay {
namespace {

namespace fs = std::filesystem;

// Some of them are there only at times: a report in the place of the database's journal would be taken for one.
bool is_of_practice(const fs::path& file) {
  constexpr std::string_view kBeginnings[] = {kPracticeFileName, "sessions.lock", "reports.log", "tt.ini",
                                              "compfigs.txt",    "diag.vox",      "voxr.htm",    "tax files"};
  std::error_code ignored;
  if (fs::equivalent(file, practice_directory() / kPracticeFileName, ignored)) return true;
  for (fs::path at = fs::weakly_canonical(fs::absolute(file), ignored); at.has_relative_path(); at = at.parent_path()) {
    if (!fs::equivalent(at.parent_path(), practice_directory(), ignored)) continue;
    const std::string name = lower_case(at.filename().string());
    return std::ranges::any_of(kBeginnings, [&](std::string_view beginning) { return name.starts_with(beginning); });
  }
  return false;
}

// What this program writes is known by its beginning, and by a mark where others write the same format.
struct KindOfReport {
  std::string_view beginning, mark = "";
};
constexpr KindOfReport kKindsOfReport[] = {
    {"CLIENT:", "TAX REF"}, {"TAXPAYER:", "Year ended 5 April"}, {"EXCEPTION REPORT"},
    {"%PDF-", kPdfCreator}, {"<?xml", "<GovTalkMessage"},
};

bool is_report(const fs::path& file) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
  constexpr std::size_t kEnough = 32;
  std::ifstream input(file, std::ios::binary);
  std::string text(kEnough, '\0');
  input.read(text.data(), kEnough);
  if (text.starts_with(kByteOrderMark)) text.erase(0, kByteOrderMark.size());
  const auto* kind =
      std::ranges::find_if(kKindsOfReport, [&](const KindOfReport& one) { return text.starts_with(one.beginning); });
  if (kind == std::end(kKindsOfReport)) return false;
  text.append(std::istreambuf_iterator<char>(input), {});
  return text.find(kind->mark) != std::string::npos;
}

}  // namespace

ReportFormat format_by_extension(const fs::path& file) {
  const std::string extension = lower_case(file.extension().string());
  if (extension == ".pdf") return ReportFormat::kPdf;
  return extension == ".csv" ? ReportFormat::kCsv : ReportFormat::kText;
}

fs::path file_of_client(const fs::path& file, const std::string& ending, const std::string& reference) {
  std::string client;
  if (environment() && environment()->batch_printing)
    client = "-" + replace_all(std::string(trim(reference)), "/", "%2F");
  fs::path own = file;
  if (!file.empty()) own.replace_filename(file.stem().string() + client + ending + file.extension().string());
  return own;
}

std::string objection_to_output(const fs::path& file) {
  if (file.empty()) return {};
  if (is_of_practice(file)) return file.string() + " belongs to the practice; name another file";
  std::error_code ignored;
  if (!fs::is_regular_file(file, ignored) || fs::is_empty(file, ignored) || is_report(file)) return {};
  return file.string() + " is there already and is no report; name another file, or delete it first";
}

std::string objection_to_report_file(const fs::path& file) {
  constexpr std::string_view kOtherFormats[] = {".doc",  ".docx", ".odt",  ".rtf", ".xls",
                                                ".xlsx", ".ods",  ".html", ".xml"};
  std::string objection = objection_to_output(file);
  if (!objection.empty() || std::ranges::count(kOtherFormats, lower_case(file.extension().string())) == 0)
    return objection;
  return file.string() +
         " wouldn't be what its name says: a report is .txt, .pdf or .csv, and only the electronic return is .xml";
}

bool replaces_report(const fs::path& file) {
  std::error_code ignored;
  return fs::is_regular_file(file, ignored) && is_report(file);
}

}  // namespace quay
