#include <gtest/gtest.h>

#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <optional>
#include <streambuf>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/records/record_walk.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/file_names.h"
#include "records/tax_account.h"
#include "store/practice_access.h"
#include "tests/support/printed_reports.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

namespace fs = std::filesystem;

// Somebody types the lines one by one, and before some of them something else happens.
struct TypedLine {
  std::string text;
  std::function<void()> before = nullptr;
};

class Typist : public std::streambuf {
 public:
  explicit Typist(std::vector<TypedLine> lines) : lines_(lines.begin(), lines.end()), before_(std::cin.rdbuf(this)) {}
  ~Typist() override { std::cin.rdbuf(before_); }

 private:
  int_type underflow() override {
    if (lines_.empty()) return traits_type::eof();
    const TypedLine line = lines_.front();
    lines_.pop_front();
    if (line.before) line.before();
    current_ = line.text + "\n";
    setg(current_.data(), current_.data(), current_.data() + current_.size());
    return traits_type::to_int_type(current_.front());
  }

  std::deque<TypedLine> lines_;
  std::string current_;
  std::streambuf* const before_;
};

// The report window as it stands open all day while colleagues work on the same clients. What it prints and files is
// what a process that begins at that moment would.
class LongWindow : public testing::Test {
 protected:
  // In a process of its own. Answers what it printed.
  std::string colleague(const std::string& words) {
    static const fs::path program = fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "quayvoxr";
    const fs::path printed = practice_.folder() / "printed.txt", messages = practice_.folder() / "messages.txt";
    const std::string command = program.string() + " --practice " + (practice_.folder() / "practice").string() + " " +
                                words + " >" + printed.string() + " 2>" + messages.string();
    EXPECT_EQ(std::system(command.c_str()), 0) << words << "\n" << file_contents(messages);
    return file_contents(printed);
  }
  std::string fresh(const std::string& report, const std::string& client, int year) {
    return colleague("report " + report + " --client " + client + " --year " + std::to_string(year));
  }
  // Answers the window's messages.
  std::string type(std::vector<TypedLine> lines) {
    const Typist typist(std::move(lines));
    const ProgramInPractice::Answer answer = practice_.run({});
    if (HasFailure()) std::cout << answer.printed;  // it caught the test's own words too
    return answer.messages;
  }
  std::string client_file(const std::string& text) {
    const fs::path file = practice_.folder() / ("client-" + std::to_string(++files_) + ".json");
    std::ofstream(file) << text;
    return file;
  }
  void import(const std::string& file) { ASSERT_TRUE(practice_.run({"import", file}).is_done) << file; }
  fs::path page() const { return practice_.folder() / "page.txt"; }
  // HMRC's document of the return that was made last.
  std::string document() const {
    std::string text;
    for (const fs::path& file : fs::directory_iterator(practice_.folder() / "practice")) {
      if (file.extension() == ".xml") text += file_contents(file);
    }
    return text;
  }

  ProgramInPractice practice_;
  int files_ = 0;
};

std::optional<double> find_posting(std::int32_t client, int tax_year, int type) {
  const auto transactions = PersonalTax::Data::open_practice_file(file_name::kTransactions);
  Record row(account_transaction::layout());
  RecordWalk walk(transactions.get(), {PMCO_INT_REF::kClient, client, tax_year, type}, 4,
                  {.key_number = account_transaction::kByYear});
  return walk.next(row) ? std::optional(AccountItemAmount(row)) : std::nullopt;
}

std::size_t count_of(std::string_view words, std::string_view text) {
  std::size_t count = 0;
  for (std::size_t at = text.find(words); at != std::string_view::npos; at = text.find(words, at + 1)) ++count;
  return count;
}

std::string couple(const char* reference, const char* more) {
  return strprintf(R"({"client": {"reference": "%s", "surname": "Reed", "date_of_birth": "1933-01-01"%s},
                       "years": {"2026": {"state_pension": {"amount": 25000}}}})",
                   reference, more);
}

std::string gains(int proceeds) {
  return strprintf(R"({"client": {"reference": "ANN", "surname": "Baker"}, "years": {"2025": {
                         "employments": {"employer": "Mill", "pay": 30000, "tax_deducted": 3486},
                         "disposals": {"asset": "Vase", "kind": "other", "date": "2024-06-01",
                                       "proceeds": %d, "cost": 1000}}}})",
                   proceeds);
}

TEST_F(LongWindow, SeesWhatAColleagueHasChanged) {
  const std::string husband = couple("TOM", R"(, "sex": "male", "marriage": {"spouse": "EVE", "date": "1960-06-16"})"),
                    wife = couple("EVE", R"(, "sex": "female")"),
                    late_wife = couple("EVE", R"(, "sex": "female", "date_of_death": "2024-11-01")");
  const struct {
    const char* change;
    std::vector<std::string> clients;
    const char* client;
    int year;
    std::string work;  // the colleague's
    std::vector<const char*> reports;
    const char* expected;
  } cases[] = {
      // His tax of 2025 is 8,197.80, and 2024 asks for 4,513.85 twice on account of it.
      {"payments on account are posted",
       {"data/sample-practice/oakley.json"},
       "OAKLEY1",
       2025,
       "report tax-computation --client OAKLEY1 --year 2024 --status final",
       {"tax-computation", "all-computations"},
       "(829.90)"},
      // A widower has no married couple's allowance from the year after her death on.
      {"the spouse has died",
       {client_file(wife), client_file(husband)},
       "TOM",
       2026,
       "import " + client_file(late_wife),
       {"tax-computation"},
       "Total liability                                                     £2,486.00"},
      // A husband who married again on 10 December has 4 of 12 months, unless his first wife lived into the year.
      {"the first wife had died earlier",
       {client_file(couple("EVE", R"(, "sex": "female", "date_of_death": "2025-06-01")")), client_file(husband),
        client_file(couple("PAM", R"(, "sex": "female")")),
        client_file(couple("TOM", R"(, "sex": "male", "marriage": {"spouse": "PAM", "date": "2025-12-10"})"))},
       "TOM",
       2026,
       "import " + client_file(late_wife),
       {"tax-computation"},
       "Total liability                                                     £2,110.30"},
      // Of 40,000 less 3,000, 20,270 are in the basic rate band and bear 10 per cent; the others bear 20.
      {"the gains are others",
       {client_file(gains(21'000))},
       "ANN",
       2025,
       "import " + client_file(gains(41'000)),
       {"capital-gains", "all-computations", "tax-computation"},
       "5,373.00"},
  };
  for (const auto& test : cases) {
    for (const std::string report : test.reports) {
      std::vector<std::string> answers = {report, "final", page()};
      if (report == "capital-gains") answers.erase(answers.begin() + 1);
      for (std::size_t moment = 0; moment < answers.size(); ++moment) {
        SCOPED_TRACE(strprintf("%s before answer %zu of %s", test.change, moment, report.c_str()));
        fs::remove_all(practice_.folder() / "practice");
        for (const std::string& file : test.clients) import(file);
        std::vector<TypedLine> lines = {{test.client}, {std::to_string(test.year)}, {"tax-computation"}, {""}, {""}};
        for (const std::string& answer : answers) lines.push_back({answer});
        lines[5 + moment].before = [&] { colleague(test.work); };
        // It asks again when the change came in between.
        for (std::size_t again = 1; moment > 0 && again < answers.size(); ++again) lines.push_back({answers[again]});
        lines.push_back({"q"});
        const std::string messages = type(lines);
        EXPECT_EQ(file_contents(page()), fresh(report, test.client, test.year)) << messages;
        EXPECT_PRED_FORMAT2(testing::IsSubstring, test.expected, file_contents(page()));
        fs::remove(page());
      }
    }
  }
}

TEST_F(LongWindow, PostsWhatIsLeftAfterAColleaguesPosting) {
  import("data/sample-practice/oakley.json");
  type({{"OAKLEY1"},
        {"2025"},
        {"tax-computation"},
        {""},
        {""},
        {"tax-computation", [&] { colleague("report tax-return --client OAKLEY1 --year 2024 --status final"); }},
        {"final"},
        {""},
        {"q"}});
  const std::int32_t client = clients_of_practice().at(0).id;
  EXPECT_FALSE(find_posting(client, 2025, account_type::BalancingPayment));
  EXPECT_EQ(find_posting(client, 2025, account_type::OverpaidBalance), -829.90);
}

TEST_F(LongWindow, WarnsOfPaymentsThatAColleaguesPrintDoesNotAskFor) {
  const std::string pension = R"("state_pension": {"amount": 32570})";
  import(client_file(R"({"client": {"reference": "ANN", "surname": "Baker", "date_of_birth": "1940-01-01"},
      "years": {"2024": {)" +
                     pension + R"(}, "2025": {)" + pension +
                     R"(, "payments_on_account": {"january": 900, "july": 900}}}})"));
  const auto print_2024 = [&] { colleague("report tax-computation --client ANN --year 2024 --status final"); };
  const std::string messages = type({{"ANN"},
                                     {"2025"},
                                     {"tax-computation"},
                                     {""},
                                     {page()},
                                     {"tax-computation", print_2024},
                                     {""},
                                     {page()},
                                     {page()},
                                     {"q"}});
  EXPECT_EQ(count_of("Leave out \"payments_on_account\", and those of its final print come off", messages), 1u)
      << messages;
}

// The tax on a gain of 37,000 is 5,373, and of 17,000 it is 1,700.
TEST_F(LongWindow, KeepsWhatWasChosenWhenAColleagueImportsTheClient) {
  import(client_file(gains(21'000)));
  const std::string more = client_file(gains(41'000));
  const auto import_while_asked = [&] {
    EXPECT_EQ(clients_of_practice().size(), 1u);  // other modules may read meanwhile
    colleague("import " + more);
  };
  const std::string messages =
      type({{"ANN"}, {"2025"}, {"tax-computation"}, {"final"}, {page(), import_while_asked}, {""}, {""}, {"q"}});
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "Somebody has just changed this client", messages);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "Enter keeps \"final\"", messages);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "5,373.00", file_contents(page()));
  EXPECT_EQ(find_posting(clients_of_practice().at(0).id, 2025, account_type::BalancingPayment), 5373);
}

// One whose return is printed again is asked to sign the same, and hears of no other report's warnings.
TEST_F(LongWindow, PrintsAndFilesWhatAFreshProcessWould) {
  const std::string two_classes =
      client_file(R"({"client": {"reference": "ANN", "surname": "Baker", "utr": "1234567895"},
      "years": {"2025": {"state_pension": {"amount": 9000}, "residence": {"uk_resident": false}, "disposals": [
          {"asset": "Vase", "kind": "other", "date": "2024-06-01", "proceeds": 60000, "cost": 60000},
          {"asset": "Plc", "kind": "listed_shares", "date": "2024-06-01", "proceeds": 900, "cost": 900}]}}})");
  for (const std::string& file : {two_classes, std::string("data/sample-practice/oakley.json"),
                                  std::string("data/sample-practice/yeoman.json")}) {
    import(file);
  }
  const struct {
    const char* client;
    int year;
    std::vector<std::string> reports;
  } selections[] = {
      {"ANN", 2025, {"electronic-return", "electronic-return", "tax-return", "capital-gains"}},
      {"YEOMAN1", 2024, {"tax-computation", "electronic-return", "trade-computation"}},
      {"OAKLEY1", 2025, {"tax-return", "all-computations", "trade-computation", "tax-computation", "tax-return"}},
      {"YEOMAN1", 2025, {"electronic-return", "averaging", "tax-computation"}},
      {"ANN", 2025, {"electronic-return"}},
  };
  std::vector<TypedLine> lines;
  std::function<void()> compare;
  for (const auto& [client, year, reports] : selections) {
    if (!lines.empty()) lines.push_back({"c", std::exchange(compare, nullptr)});
    lines.insert(lines.end(), {{client}, {std::to_string(year)}});
    for (const std::string& report : reports) {
      lines.push_back({report, std::exchange(compare, nullptr)});
      const bool asks_status = report != "capital-gains" && report != "trade-computation" && report != "averaging";
      if (asks_status) lines.push_back({""});
      lines.push_back({page()});
      compare = [=, this] {
        SCOPED_TRACE(strprintf("%s of %s for %d", report.c_str(), client, year));
        const std::string printed = file_contents(page()), filed = document();
        EXPECT_EQ(printed, fresh(report, client, year));
        EXPECT_EQ(filed, document());
        fs::remove(page());
      };
    }
  }
  lines.push_back({"q", compare});
  const std::string messages = type(std::move(lines));
  constexpr std::string_view kOfItsTwoComputations = "No payments on account of 2025 are known";
  EXPECT_EQ(count_of(kOfItsTwoComputations, messages), 2u) << messages;
  constexpr std::string_view kOfItsFourReturns = "no day of the year in the UK";
  EXPECT_EQ(count_of(kOfItsFourReturns, messages), 4u) << messages;
}

}  // namespace
}  // namespace quay
