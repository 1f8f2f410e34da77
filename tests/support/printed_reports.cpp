#include "tests/support/printed_reports.h"

#include <fstream>
#include <iterator>

namespace quay {

std::string file_contents(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

PrintedReports::PrintedReports(ReportFormat format)
    : output_{format, directory_ / "report"}, before_(report_hooks().choose_output) {
  report_hooks().choose_output = [this](const ReportBlock&, std::string_view) { return output_; };
}

PrintedReports::~PrintedReports() {
  rp_abandon();
  report_hooks().choose_output = before_;
}

void PrintedReports::open() const {
  rp_openVV({"Computation", false, output_});
}
std::string PrintedReports::contents() const {
  return file_contents(output_.file);
}

}  // namespace quay
