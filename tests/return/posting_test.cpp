#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

#include "platform/records/record_walk.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/file_names.h"
#include "records/tax_account.h"
#include "reports/data_mining.h"
#include "session/hooks.h"
#include "session/report_options.h"
#include "store/practice_access.h"
#include "store/return_dates.h"
#include "tests/return/filed_return.h"
#include "tests/support/almost_full_disk.h"
#include "tests/support/printed_reports.h"
#include "tests/support/test_host.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

class Posting : public testing::Test {
 protected:
  // A pension of 32,570 bears 4,000 of tax.
  void import(int pension, const std::string& more = "", const std::string& other_years = "") {
    const auto answer = practice.import({strprintf(
        R"({"client": {"reference": "A", "surname": "Baker", "utr": "1234567895"},
            "years": {"2025": {"state_pension": {"amount": %d} %s} %s}})",
        pension, more.c_str(), other_years.c_str())});
    ASSERT_TRUE(answer.is_done) << answer.messages;
  }
  void file(const char* status) {
    const FiledReturn filed = practice.file("A", 2025, {"--status", status});
    EXPECT_TRUE(filed.is_done) << filed.messages;
  }
  std::string computation(const std::string& year = "2025", const std::string& status = "draft") {
    return practice.run({"report", "tax-computation", "--client", "A", "--year", year, "--status", status}).printed;
  }

  // "type/year #number amount allocated" of each transaction, by year and type.
  std::string account() {
    const auto transactions = PersonalTax::Data::open_practice_file(file_name::kTransactions);
    std::string lines;
    Record row(account_transaction::layout());
    for (RecordWalk walk(transactions.get(), {1, client()}, 2, {.key_number = 2}); walk.next(row);) {
      lines += strprintf("%d/%d #%d %.2f %.0f; ", row.integer(4), row.integer(5), row.integer(3), row.real(102),
                         row.real(105));
    }
    return lines;
  }
  double balance() {
    Record summary(account_summary::layout());
    const auto file = PersonalTax::Data::open_practice_file(file_name::kProgress);
    file->key = {3, client(), 0};
    EXPECT_EQ(file->read(op::Equal, &summary), status::Ok);
    return summary.real(1001);
  }
  static std::int32_t client() { return clients_of_practice().at(0).id; }
  ReturnDatesData marks() { return data_of<ReturnDatesDA>({1, client()}, 2025); }

  FilingPractice practice;
};

TEST_F(Posting, ADraftPostsNothingAndAFinalReturnOnce) {
  import(32570);
  const std::string before = computation();
  file("draft");
  EXPECT_EQ(account(), "");
  file("interim");
  EXPECT_EQ(marks().GetFinalReturnELS(), kNoDate);
  file("final");
  EXPECT_EQ(account(), "3/2025 #1 4000.00 0; 1/2026 #2 2000.00 0; 2/2026 #3 2000.00 0; ");
  EXPECT_DOUBLE_EQ(balance(), 8000);
  EXPECT_EQ(marks().GetFinalReturnELS(), today());
  EXPECT_EQ(marks().GetFinalReturn(), kNoDate);
  EXPECT_EQ(computation(), before);
}

TEST_F(Posting, AChangedLiabilityReplacesTheRowsAndKeepsPayments) {
  const std::string paid = R"(, "payments_on_account": {"january": 1000, "july": 1000, "january_paid": 1000})";
  const std::string entered = "1/2025 #1 1000.00 1000; 2/2025 #3 1000.00 0; ", payment = "4/2025 #2 -1000.00 -1000; ";
  import(32570, paid);
  file("final");
  import(27570, paid);
  file("final");
  EXPECT_EQ(account(), entered + "3/2025 #4 1000.00 0; " + payment + "1/2026 #5 1500.00 0; 2/2026 #6 1500.00 0; ");
  import(15070, paid);
  file("final");
  EXPECT_EQ(account(), entered + payment + "13/2025 #7 -1500.00 0; ");
  EXPECT_DOUBLE_EQ(balance(), -500);
}

// The first was paid before a claim lowered both.
TEST_F(Posting, MoreThanOnePaymentOnAccountSettlesTheOther) {
  const auto entered = [&](const char* payments) {
    import(32570, strprintf(R"(, "payments_on_account": {%s})", payments));
    return account();
  };
  EXPECT_EQ(entered(R"("january": 1425, "july": 1425, "january_paid": 1850, "july_paid": 1000)"),
            "1/2025 #1 1425.00 1425; 2/2025 #3 1425.00 1425; 4/2025 #2 -1850.00 -1850; 4/2025 #4 -1000.00 -1000; ");
  EXPECT_EQ(entered(R"("january": 1850, "july": 1850, "january_paid": 1850, "july_paid": 1000)"),
            "1/2025 #1 1850.00 1850; 2/2025 #3 1850.00 1000; 4/2025 #2 -1850.00 -1850; 4/2025 #4 -1000.00 -1000; ");
}

TEST_F(Posting, LeavesWhatWasEnteredAsAskedFor) {
  import(32570, "", R"(, "2026": {"payments_on_account": {"january": 700, "july": 700}})");
  file("final");
  EXPECT_EQ(account(), "3/2025 #3 4000.00 0; 1/2026 #1 700.00 0; 2/2026 #2 700.00 0; ");
}

TEST_F(Posting, ChangesNoComputationOfItsYear) {
  const std::string year =
      R"({"state_pension": {"amount": 40000}, "reduced_payments_on_account": {"each": 900, "reason": "Less"}})";
  import(32570, "", R"(, "2000": )" + year + R"(, "2005": )" + year + R"(, "2020": )" + year);
  for (const char* tax_year : {"2000", "2005", "2020"}) {
    const std::string before = computation(tax_year);
    EXPECT_EQ(computation(tax_year, "final"), before);
    EXPECT_EQ(computation(tax_year), before);
  }
  EXPECT_NE(account().find("1/2021 #8 900.00"), std::string::npos) << account();
}

TEST_F(Posting, NothingIsPostedWithoutAFile) {
  import(32570);
  const auto answer = practice.run(
      {"report", "electronic-return", "--client", "A", "--year", "2025", "--status", "final", "--to", "/no/such.xml"});
  EXPECT_FALSE(answer.is_done);
  EXPECT_EQ(answer.printed + account(), "");
  EXPECT_EQ(marks().GetFinalReturnELS(), kNoDate);
}

// The disk fills up when all is written but the practice itself.
TEST_F(Posting, NoFileStaysOfAReturnThatTheRecordsDontKnow) {
  constexpr int kAlmostFull = 1 << 16;
  import(32570);
  ASSERT_GT(std::filesystem::file_size(practice.folder() / "practice" / kPracticeFileName), kAlmostFull);
  std::optional<AlmostFullDisk> disk;
  suite().mark_for_data_mining = [&](std::int32_t) { disk.emplace(kAlmostFull); };
  const FiledReturn filed = practice.file("A", 2025, {"--status", "interim"});
  suite().mark_for_data_mining = nullptr;
  ASSERT_TRUE(disk);
  disk.reset();
  EXPECT_FALSE(filed.is_done);
  EXPECT_EQ(filed.xml, "");
  EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "The return is in", filed.messages);
  EXPECT_EQ(account(), "");
}

TEST(PrintedEntries, TheCommandsThatAskNothingPrintAsInterimAndAsFinal) {
  constexpr int kWithoutDialogs = 3015, kWithoutOptions = 3016;
  TestHost host(2025);
  const PrintedReports reports;
  const auto final_return = [] { return data_of<ReturnDatesDA>({1, TestHost::kClient}, 2025).GetFinalReturn(); };
  host.in_session([&] { host.command(kWithoutOptions); });
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "This is not HMRC's form", reports.contents());
  host.in_session([&] {
    EXPECT_EQ(final_return(), kNoDate);
    host.command(kWithoutDialogs);
    EXPECT_EQ(final_return(), today());
  });
}

TEST(PaymentsOfAComputation, ArePrintedWhateverTheOptionsOnceDataWasMined) {
  constexpr int kPrintComputation = 3002;
  TestHost host(2025);
  host.put(24, 1, 0, {{950, "Loan to a friend"}});
  host.put(25, 1, 1, {{1000, 40'000.0}});
  const PrintedReports reports;
  const auto printed = [&](bool with_payments) {
    session_hooks().choose_report_options = [=](std::string_view, ReportOptions& options) {
      options.payments_on_account = with_payments;
      return true;
    };
    host.in_session([&] { host.command(kPrintComputation); });
    session_hooks().choose_report_options = nullptr;
    return reports.contents();
  };
  const std::string whole = printed(true);
  EXPECT_NE(printed(false), whole);
  ASSERT_EQ(pt_init_data_mining(), 1);
  pt_free_data_mining();
  EXPECT_EQ(printed(false), whole);
}

using DataMining = Posting;

TEST_F(DataMining, KeepsTheTotalsOfEachYearAndPostsNothing) {
  import(32570, "", R"(, "2005": {"state_pension": {"amount": 9000}})");
  EXPECT_EQ(pt_set_data_mining_year(client(), 2025), 0);
  ASSERT_EQ(pt_init_data_mining(), 1);
  EXPECT_EQ(pt_set_data_mining(client()), 2);
  EXPECT_EQ(pt_set_data_mining_year(client(), 2024), 0);
  EXPECT_EQ(pt_set_data_mining_DEcomplete(client()), 0);
  ReturnDatesData complete;
  complete.SetDataEntryComplete(true);
  ReturnDatesDA({1, client()}, 2025).Write(complete);
  EXPECT_EQ(pt_set_data_mining_DEcomplete(client()), 1);
  EXPECT_EQ(pt_free_data_mining(), 1);
  EXPECT_EQ(pt_free_data_mining(), 0);
  for (const auto begin : {pt_init_MTD_data_mining, init_standalone_pt_taxcomp_run}) {
    ASSERT_EQ(begin(), 1);
    EXPECT_EQ(pt_set_data_mining_year(client(), 2025), 1);
    EXPECT_EQ(free_standalone_pt_taxcomp_run(), 1);
  }
  EXPECT_EQ(account(), "");
  Record totals(fac_layout_1001_1256());
  const auto file = PersonalTax::Data::open_practice_file("KELP1460.TTL");
  file->key = {2, 1, client(), 2025, 0};
  ASSERT_EQ(file->read(op::Equal, &totals), status::Ok);
  EXPECT_DOUBLE_EQ(totals.amount(1306), 20000);  // the taxable income
}

}  // namespace
}  // namespace quay
