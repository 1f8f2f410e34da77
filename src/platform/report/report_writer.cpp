#include "platform/report/report_writer.h"

#include <cerrno>
#include <cstdio>
#include <exception>
#include <system_error>
#include <utility>

#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/records/record_file.h"
#include "platform/report/report.h"
#include "platform/report/report_log.h"
#include "platform/screen/screen.h"

namespace quay {

ReportHooks& report_hooks() {
  static ReportHooks hooks;
  return hooks;
}

namespace {

struct Desk {
  std::unique_ptr<Report> report;
  std::vector<ReportLogEntry> log;  // of the open report
  bool stopped = false;
  std::size_t written = 0;
};

Desk& desk() {
  static Desk only;
  return only;
}

// Does something with the open report. Without one, the caller has printed where nothing can be read.
template <typename Action>
auto with_report(Action action) -> decltype(action(std::declval<Report&>())) {
  if (desk().report) return action(*desk().report);
  exgen_error(0, "A print without an open report");
  return decltype(action(std::declval<Report&>()))();
}

std::string write_to_output(const std::string& file) {
  errno = 0;
  if (std::fwrite(file.data(), 1, file.size(), stdout) == file.size() && std::fflush(stdout) == 0) return {};
  return std::generic_category().message(errno);
}

// Answers what went wrong.
std::string write_out(Report& report) {
  try {
    const std::string contents = report.finish();
    const std::filesystem::path& file = report.block().output.file;
    if (desk().stopped) return {};
    const OthersMayWrite waiting;  // the file may be a pipe that waits for its reader
    return file.empty() ? write_to_output(contents) : write_whole_file(file, contents);
  } catch (const std::exception& failure) {
    return failure.what();
  }
}

}  // namespace

bool rp_selectoutput_withdefaultfilenames(ReportBlock& report, std::string_view file_name) {
  const OthersMayWrite waiting;
  const auto choice = report_hooks().choose_output ? report_hooks().choose_output(report, file_name) : std::nullopt;
  if (choice) report.output = *choice;
  return choice.has_value();
}

void rp_openVV(const ReportBlock& report) {
  if (desk().report) exgen_error(0, "A report was opened before " + desk().report->block().title + " was closed");
  rp_abandon();
  desk().report = std::make_unique<Report>(report);
}

bool rp_close() {
  const std::string failure = with_report([](Report& report) { return write_out(report); });
  if (!desk().report) return false;
  const ReportBlock block = desk().report->block();
  const std::vector<ReportLogEntry> log = std::move(desk().log);
  rp_abandon();
  if (desk().stopped) return false;
  if (failure.empty()) {
    ++desk().written;
    write_report_log(block.title, log);
    return true;
  }
  const std::string place = block.output.file.empty() ? std::string() : " to " + block.output.file.string();
  screen().message(block.title, "The report could not be written" + place + ": " + failure);
  return false;
}

std::size_t rp_written() {
  return desk().written;
}

void rp_abandon() {
  desk().report.reset();
  desk().log.clear();
}

void rp_clearuserquit() {
  desk().stopped = false;
}
void rp_stopbyuser() {
  desk().stopped = true;
}
bool rp_userquit() {
  return desk().stopped;
}

void rp_setheader(std::function<void()> print) {
  with_report([&](Report& report) { report.set_header(std::move(print)); });
}

void rp_setfooter(std::function<void()> print) {
  with_report([&](Report& report) { report.set_footer(std::move(print)); });
}

void rp_throwpage() {
  with_report([](Report& report) { report.throw_page(); });
}

int rp_linesleft() {
  return with_report([](Report& report) { return report.pages().lines_left(); });
}

int rp_pageno() {
  return with_report([](Report& report) { return report.page_number(); });
}

void rp_bufferon() {
  with_report([](Report& report) { report.pages().start_block(); });
}

void rp_bufferoff(bool throw_away) {
  with_report([&](Report& report) { report.pages().end_block(throw_away); });
}

void rp_vprint(std::string_view format, const PrintArguments& arguments) {
  with_report([&](Report& report) { report.print(format, arguments); });
}

void rp_gotocolumn(int column) {
  with_report([&](Report& report) { report.go_to(column); });
}

void rp_flushlb() {
  with_report([](Report& report) { report.end_row(); });
}

void rp_printIBM(int kind, int width) {
  with_report([&](Report& report) { report.draw_rule(kind == 2 ? Rule::kDouble : Rule::kSingle, width); });
}

void rp_barcode(const std::vector<int>& widths) {
  with_report([&](Report& report) { report.draw_bars(widths); });
}

void rp_columnheadingon() {
  with_report([](Report& report) { report.set_heading(true); });
}

void rp_columnheadingoff() {
  with_report([](Report& report) { report.set_heading(false); });
}

void rp_log_report(const ReportLogEntry& entry) {
  with_report([&](Report&) { desk().log.push_back(entry); });
}

}  // namespace quay
