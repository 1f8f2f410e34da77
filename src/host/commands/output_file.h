#pragma once

#include <filesystem>
#include <string>

#include "engine/client/current_client.h"
#include "platform/report/report_writer.h"

namespace quay {

// The file that a user names for a report.

ReportFormat format_by_extension(const std::filesystem::path& file);  // text, unless it is .pdf or .csv

// In a batch each client has files of its own: `report.pdf` becomes report-BAKER01.pdf. `ending` stands behind that.
std::filesystem::path file_of_client(const std::filesystem::path& file, const std::string& ending = "",
                                     const std::string& reference = current_client().client_reference);

// Why nothing may be written there, or an empty text. Output takes the place of an earlier report and of nothing else,
// and never has the name of one of the practice's own files, however the path is spelt or linked.
std::string objection_to_output(const std::filesystem::path& file);
// The same for a printed report, whose name must not promise a format that it doesn't have.
std::string objection_to_report_file(const std::filesystem::path& file);

// Whether output to this file would take the place of an earlier report.
bool replaces_report(const std::filesystem::path& file);

}  // namespace quay
