#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/environment.h"
#include "engine/output/print_files.h"
#include "platform/errors/errors.h"
#include "platform/suite/suite.h"
#include "records/layouts.h"
#include "records/practice_files.h"
#include "records/session_files.h"
#include "session/hooks.h"
#include "session/progress_update.h"
#include "session/return_print.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"
#include "tests/support/process.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

// Notes what is done after a print, in order.
class Followers {
 public:
  Followers() {
    SessionHooks& hooks = session_hooks();
    hooks.post_to_tax_account = [this](std::int32_t, int) { done.emplace_back("account"); };
    suite().mark_for_data_mining = [this](std::int32_t) { done.emplace_back("mark"); };
    suite().declare_event = [this](std::int32_t, int, int event) { done.push_back("event " + std::to_string(event)); };
    hooks.internet_return_file = [](std::int32_t, int) { return "BAKER01.xml"; };
    suite().job_has_next_stage = [](std::int32_t, int) { return true; };
    suite().move_job_on = [this](std::int32_t, int) { done.emplace_back("job"); };
  }
  ~Followers() {
    session_hooks() = {};
    suite() = {};
  }
  std::vector<std::string> done;
};

TEST(AfterPrint, LeavesItsTraceInTheClientsRecords) {
  const int day = today();
  const struct {
    const char* name;
    int flags, tax_year;
    char status;
    std::vector<std::pair<std::int32_t, int>> fields;
    std::vector<std::string> done;
  } cases[] = {
      {"final return", CPT_TR, 2024, 'F', {{304, day}, {305, 1}, {306, 0}}, {"account", "mark", "job"}},
      {"interim computation", CPT_COMP, 2024, 'I', {{304, 0}, {306, day}, {307, 0}}, {"account", "mark"}},
      {"final computation", CPT_COMP, 2024, 'F', {{306, day}, {307, 1}}, {"account", "mark"}},
      {"return of an early year", CPT_ELS, 2007, 'I', {{312, day}, {313, 0}}, {"account", "mark", "event 509"}},
      {"final one of that year", CPT_TR, 2007, 'F', {{305, 1}}, {"account", "mark", "event 501", "job"}},
      {"letter", CPT_TRSENT | CPT_TOTEM, 2024, 'F', {{310, day}, {316, day}}, {}},
      {"filed draft", CPT_EVENT_AIS_CREATED_ALWAYS, 2024, 'U', {{323, day}}, {}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    TestHost host(2024);
    Followers followers;
    host.practice.put("KELP4000.TTL", {2, TestHost::kClient, test.tax_year}, fac_layout_301_517(), {{308, 4711}});
    host.in_session([&] {
      const PrintFiles files;
      update_cpt_latestX(static_cast<std::uint8_t>(test.flags), {TestHost::kClient, test.tax_year, test.status});
    });
    const Record progress =
        host.practice.get("KELP4000.TTL", {2, TestHost::kClient, test.tax_year}, fac_layout_301_517());
    for (const auto& [field, value] : test.fields) EXPECT_EQ(progress.integer(field), value) << field;
    EXPECT_EQ(progress.integer(308), 4711) << "what was there before stays";
    EXPECT_EQ(progress.text(327), test.flags == CPT_EVENT_AIS_CREATED_ALWAYS ? "BAKER01.xml" : "");
    EXPECT_EQ(followers.done, test.done);
  }
}

TEST(AfterPrint, KeepsWhatAColleaguesPrintLeavesMeanwhile) {
  TestHost host(2024);
  Followers followers;
  const Key key = {2, TestHost::kClient, 2024};
  const ReportedErrors errors;
  bool colleague_has_printed = false;
  session_hooks().internet_return_file = [&](std::int32_t, int) {
    if (!std::exchange(colleague_has_printed, true)) {
      EXPECT_EQ(exit_status(start_process([&] {
                  host.practice.put("KELP4000.TTL", key, fac_layout_301_517(), {{308, 4711}});
                  return 0;
                })),
                0);
    }
    return "BAKER01.xml";
  };
  host.in_session([&] {
    const PrintFiles files;
    update_cpt_latestX(CPT_ELS | CPT_EVENT_AIS_CREATED, {TestHost::kClient, 2024, 'F'});
  });
  EXPECT_TRUE(errors.all().empty()) << errors.all().at(0).text;
  const Record progress = host.practice.get("KELP4000.TTL", key, fac_layout_301_517());
  EXPECT_EQ(progress.integer(313), 1);
  EXPECT_EQ(progress.integer(308), 4711);
}

TEST(AfterPrint, ADraftLeavesNone) {
  TestHost host(2024);
  Followers followers;
  host.in_session([&] {
    update_cpt_latestX(CPT_TR, {TestHost::kClient, 2024, 'F'});  // while the file is closed
    const PrintFiles files;
    update_cpt_latestX(CPT_TR | CPT_COMP, {TestHost::kClient, 2024, 'U'});
  });
  const auto file = host.practice.open("KELP4000.TTL");
  file->key = {2, TestHost::kClient, 2024};
  EXPECT_EQ(file->read(op::Equal), status::NotFound);
  EXPECT_EQ(followers.done, std::vector<std::string>());
}

TEST(BeforePrint, TheSuiteMayRefuseAFinalOne) {
  suite().may_be_final = [](std::int32_t, std::int32_t) { return false; };
  ReportOptions interim{ReportOptions::kInterim}, final_print{ReportOptions::kFinal};
  EXPECT_TRUE(ShowReportOptions("", interim));
  EXPECT_FALSE(ShowReportOptions("", final_print));
  suite() = {};
}

TEST(ReturnSections, FollowTheFigures) {
  const auto mask = [](std::initializer_list<int> sections) {
    std::uint32_t bits = 0;
    for (const int section : sections) bits |= 1U << (section - 1);
    return bits;
  };
  for (const int tax_year : {2007, 2010}) {
    ClientYear year(tax_year);
    ReturnPrintSelection none;
    find_return_sections(none);
    EXPECT_EQ(none.section_mask, 0u);

    year.practice().put_return({ClientYear::kClient, 1}, fac_layout_30010_47(),
                               {{30010, 3}, {30030, 1}, {30050, "Y"}, {30060, "N"}});
    tax_data().MainReturnFlagsCopy.set_integer(30030, 2);
    tax_data().ClientIsSelfAssessingFlag = true;
    ReturnPrintSelection found;
    find_return_sections(found);
    EXPECT_EQ(found.pages[kEmploymentPages], 3);
    EXPECT_EQ(found.pages[kSelfEmploymentPages], tax_year < 2008 ? 1 : 2);
    const std::uint32_t always = mask({kMainReturn, kEmploymentPages, kSelfEmploymentPages, kPropertyPages});
    EXPECT_EQ(found.section_mask, tax_year < 2008 ? always : always | mask({kCalculationSummary}));
  }
}

class ReturnPrinter {
 public:
  ReturnPrinter() {
    session_hooks().print_tax_return_forms = [this](ReturnPrintSelection& selection) { printed.push_back(selection); };
  }
  ~ReturnPrinter() { session_hooks().print_tax_return_forms = nullptr; }
  std::vector<ReturnPrintSelection> printed;
};

TEST(PrintTaxReturn, ComputesAndPrintsWhatIsSelected) {
  TestHost host(2024);
  host.use_computation_file("tests/taxdata/computation_files/income_tax.xml");
  ReturnPrinter printer;
  host.in_session([&] {
    host.command(3000);
    ASSERT_EQ(printer.printed.size(), 1u);
    EXPECT_EQ(printer.printed[0].pages[kMainReturn], 1);
    EXPECT_FALSE(environment()->no_print_dialogs);
    host.command(3015);
    ASSERT_EQ(printer.printed.size(), 2u);
    EXPECT_EQ(printer.printed[1].status, ReportOptions::kFinal);
    EXPECT_FALSE(environment()->no_print_dialogs);  // it held for that print only
  });
  EXPECT_EQ(host.screen.messages, std::vector<std::string>());
}

TEST(PrintTaxReturn, PrintsNothingWithoutFigures) {
  TestHost host(2024);
  host.use_computation_file("tests/session/after_print_test.cpp");  // no rules
  ReturnPrinter printer;
  host.in_session([&] {
    host.command(3000);
    host.selection.tax_year = 1997;
    EXPECT_EQ(ensure_year_file(host.practice.directory(), 1997), status::Ok);
    TTVOXCurChange(&host.control);
    host.command(3000);
  });
  EXPECT_TRUE(printer.printed.empty());
  EXPECT_EQ(host.screen.messages.back(), "Tax year data is NOT self assessment data!");
}

}  // namespace
}  // namespace quay
