#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "platform/text/text.h"
#include "records/practice_files.h"
#include "reports/data_mining.h"
#include "reports/tax_return/posting.h"
#include "session/environment.h"
#include "session/make_helper.h"
#include "store/account_posting.h"
#include "taxdata/tax_data.h"
#include "tests/support/clients.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

constexpr auto kTrigger = Telemetry::TaxCalc::kBlackBox;

void import_pensioner(int pension, int on_account = 0) {
  import_client_text(strprintf(R"({"client": {"reference": "REED01", "surname": "Reed"},
      "years": {"2025": {"state_pension": {"amount": %d}, "payments_on_account": {"january": %d, "july": %d}}}})",
                               pension, on_account, on_account));
}

// Both practices have a client REED01, with the same number.
class TwoPractices : public testing::Test {
 protected:
  TwoPractices() {
    import_pensioner(22'570, 300);
    client_ = FindClientIdByReference("REED01").value();
    EXPECT_EQ(create_empty_practice(directory_.path()), status::Ok);
    const SessionInUse in_other(nullptr, &other_);
    TestClient().store();
    import_pensioner(32'570);
    EXPECT_EQ(FindClientIdByReference("REED01"), client_);
  }
  double posted() const {
    return AccountBeingPosted({PMCO_INT_REF::kClient, client_}).charged(account_type::BalancingPayment, 2025);
  }
  double posted_in_other() const {
    const SessionInUse in_other(nullptr, &other_);
    return posted();
  }
  int compute(const TK_CONF* practice) {
    return MakeHelper(&host_.session, practice, "REED01", 2025, kWhatIfRun, kTrigger);
  }

  TestHost host_{2025};
  TemporaryDirectory directory_;
  const TK_CONF own_ = config_read().value(), other_{directory_.path(), directory_.path()};
  std::int32_t client_ = 0;
};

TEST_F(TwoPractices, TheTaxOfOneIsNeverPostedInTheOther) {
  VOXDllEntry(&host_.control);
  mm_buffer total;
  EXPECT_EQ(VoxGetTotalTax_Fig_18_3(&total, &host_.session, &other_, 9, "REED01", 2025)->amount, 4000);
  EXPECT_EQ(compute(&other_), 1);
  {
    const ReportedErrors errors;
    Generate4002_FinalTR(client_, 2025);
    EXPECT_EQ(errors.all().size(), 1u);
  }
  EXPECT_EQ(posted(), 0);

  // The same practice by other names.
  const std::filesystem::path link = directory_ / "link";
  std::filesystem::create_directory_symlink(own_.data_directory, link);
  for (const std::filesystem::path& name : {own_.data_directory / "", link}) {
    const TK_CONF renamed{name, name};
    import_pensioner(name == link ? 17'570 : 22'570);
    EXPECT_EQ(compute(&renamed), 1);
    Generate4002_FinalTR(client_, 2025);
    EXPECT_EQ(posted(), name == link ? 1000 : 2000);
  }
  VOXDllExit(&host_.control);
}

// Nothing tells them apart but the practice: both were written by a host that notes no changes.
TEST_F(TwoPractices, FiguresOfOneDontServeTheOther) {
  host_.put(68, 1, 0, {{5356, 22'570.0}});
  ConnectHelper(&host_.session, nullptr);
  for (const auto& [practice, total] : {std::pair(&own_, 2000), {&other_, 0}, {&own_, 2000}}) {
    EXPECT_EQ(MakeHelper(&host_.session, practice, "BAKER01", 2025, kWhatIfRun, kTrigger), 1);
    EXPECT_EQ(tax_data().result(Result::kTotalLiability), total);
  }
  DisconnectHelper(nullptr);
}

TEST_F(TwoPractices, EachSessionForSingleFiguresWorksInItsOwn) {
  const auto total = [&] { return Do_VOX_Helpers("REED01", 2025) ? tax_data().result(Result::kTotalLiability) : -1; };
  for (int again = 0; again < 2; ++again) {
    Init_VOX(&host_.session, &own_, kWhatIfRun);
    EXPECT_EQ(total(), 2000);
    Init_VOX(&host_.session, &other_, kWhatIfRun);
    EXPECT_EQ(total(), 4000);
    Generate4002_FinalTR(client_, 2025);
    Free_VOX();
    EXPECT_EQ(posted(), 0);
    EXPECT_EQ(posted_in_other(), 4000) << "without the payments on account of the other client";
    EXPECT_EQ(total(), 2000);
    Free_VOX();
  }
  EXPECT_EQ(vox_env, nullptr);
  Init_VOX(&host_.session, &other_, kWhatIfRun);
  Free_VOX();
  EXPECT_EQ(config_read(), own_);
}

TEST_F(TwoPractices, ASessionInTheOtherLeavesTheCurrentClient) {
  Init_VOX(&host_.session, &own_, kWhatIfRun);
  EXPECT_EQ(Do_VOX_Helpers("REED01", 2025), 1);
  Init_VOX(&host_.session, &other_, kWhatIfRun);
  Free_VOX();
  Generate4002_FinalTR(client_, 2025);
  EXPECT_EQ(posted(), 1400) << "less two payments on account of 300";
  Free_VOX();
}

TEST_F(TwoPractices, ASessionThatCantBeginAnswersForNoOther) {
  const TemporaryDirectory empty;
  const TK_CONF damaged{empty.path(), empty.path()};
  Init_VOX(&host_.session, &own_, kWhatIfRun);
  EXPECT_EQ(Do_VOX_Helpers("REED01", 2025), 1);
  {
    const ReportedErrors errors;
    Init_VOX(&host_.session, &damaged, kWhatIfRun);
    EXPECT_EQ(errors.all().size(), 2u);
  }
  EXPECT_EQ(Do_VOX_Helpers("REED01", 2025), 0);
  Free_VOX();
  EXPECT_EQ(Do_VOX_Helpers("REED01", 2025), 1);
  Free_VOX();
}

TEST_F(TwoPractices, ARunKeepsItsPractice) {
  static bool has_begun;
  has_begun = false;
  VOXDllEntry(&host_.control);
  host_.while_waiting = [&] {
    if (!std::exchange(has_begun, true)) Init_VOX(&host_.session, &other_, kWhatIfRun);
  };
  EXPECT_EQ(compute(nullptr), 1);
  EXPECT_EQ(tax_data().result(Result::kTotalLiability), 2000);
  EXPECT_EQ(Do_VOX_Helpers("REED01", 2025), 0) << "not this practice's";
  Free_VOX();
  VOXDllExit(&host_.control);
}

TEST_F(TwoPractices, ASessionThatIsNoPartOfAnotherOutlastsIt) {
  const struct {
    const char* name;
    std::function<void()> begin, end;
  } sessions[] = {
      {"report window", [&] { VOXDllEntry(&host_.control); }, [&] { VOXDllExit(&host_.control); }},
      {"data mining", [] { pt_init_data_mining(); }, [] { pt_free_data_mining(); }},
  };
  for (const auto& [name, begin, end] : sessions) {
    SCOPED_TRACE(name);
    Init_VOX(&host_.session, &other_, kWhatIfRun);
    begin();
    const ttdllctl* control = session_globals().control;
    Free_VOX();
    Free_VOX();
    ASSERT_NE(vox_env, nullptr);
    EXPECT_EQ(session_globals().control, control);
    EXPECT_EQ(config_read(), other_);
    end();
    EXPECT_EQ(config_read(), own_);

    begin();
    Init_VOX(&host_.session, &other_, kWhatIfRun);
    end();
    EXPECT_EQ(config_read(), other_);
    Free_VOX();
    EXPECT_EQ(config_read(), own_);
    EXPECT_EQ(vox_env, nullptr);
  }
}

TEST_F(TwoPractices, TheHostMayChooseTheOtherInTheMiddle) {
  VOXDllEntry(&host_.control);
  EXPECT_EQ(compute(nullptr), 1);
  set_configuration(other_);
  const ReportedErrors errors;
  Generate4002_FinalTR(client_, 2025);
  EXPECT_EQ(posted(), 0);
  VOXDllExit(&host_.control);
  EXPECT_EQ(config_read(), other_);
}

}  // namespace
}  // namespace quay
