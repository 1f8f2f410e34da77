#include "tests/support/test_host.h"

#include <gtest/gtest.h>

#include <exception>
#include <utility>

#include "engine/output/form_year.h"
#include "records/practice_files.h"
#include "session/make_helper.h"
#include "tests/support/clients.h"

namespace quay {

TestHost::TestHost(int tax_year) : selection{"BAKER01", "", tax_year, 1}, in_use_(*this) {
  LoadModule();
  TestClient().store();
  EXPECT_EQ(ensure_year_file(practice.directory(), tax_year), status::Ok);
  control = {&session, &selection,
             [this](std::uint32_t message, std::uint32_t, std::intptr_t) {
               passed_on.push_back(message);
               return 0;
             },
             nullptr};
  procedure = control.frame_procedure;
}

TestHost::~TestHost() {
  UnloadModule();
}

void TestHost::put(int type, std::int32_t a, std::int32_t b, FieldValues values) {
  practice.put_year(selection.tax_year, {kClient, type, a, b}, values);
}

void TestHost::use_computation_file(const std::filesystem::path& file) {
  const auto directory = practice.directory() / "Tax Files" / "Computation Files";
  std::filesystem::create_directories(directory);
  std::filesystem::copy_file(file, directory / ("TaxComp" + std::to_string(selection.tax_year) + ".xml"),
                             std::filesystem::copy_options::overwrite_existing);
}

// The module lets no exception out, and a test that was broken off mustn't pass.
void TestHost::in_session(const std::function<void()>& work) {
  std::exception_ptr thrown;
  work_ = [&] {
    try {
      work();
    } catch (...) {
      thrown = std::current_exception();
      throw;
    }
  };
  TTVOXWinMain(&control);
  EXPECT_FALSE(std::exchange(work_, nullptr)) << "the session didn't begin";
  if (thrown) std::rethrow_exception(thrown);
}

int TestHost::compute(std::string_view client_reference) {
  SetFacsformYear(selection.tax_year);
  return MakeHelper2(&session, nullptr, client_reference.empty() ? selection.first_reference : client_reference,
                     selection.tax_year, kReportWindow, nullptr, Telemetry::TaxCalc::kTaxComputation);
}

HostEvent TestHost::next_event() {
  if (work_) std::exchange(work_, nullptr)();
  if (events.empty()) return {HostEvent::kClose};
  const HostEvent event = events.front();
  events.pop_front();
  return event;
}

}  // namespace quay
