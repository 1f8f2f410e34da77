#include "platform/report/report_log.h"

#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/settings/settings.h"
#include "platform/text/text.h"

namespace quay {

void write_report_log(const std::string& title, const std::vector<ReportLogEntry>& entries) {
  const auto practice = config_read();
  if (entries.empty() || !practice) return;
  std::string lines;
  const ClockTime time = now();
  for (const ReportLogEntry& entry : entries)
    lines +=
        strprintf("%s %02d:%02d  %s (%08X)  client %d  year to %s\n", short_date(time.day).c_str(), time.hour,
                  time.minute, title.c_str(), entry.report_code, entry.client_id, short_date(entry.year_end).c_str());
  if (!append_to_own_file(practice->data_directory / "reports.log", lines))
    exgen_error(0, "The log of final reports could not be written");
}

}  // namespace quay
