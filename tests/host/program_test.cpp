#include "host/commands/program.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>
#include <sstream>
#include <thread>

#include "host/commands/reports_menu.h"
#include "module/report_window.h"
#include "platform/records/record_file.h"
#include "platform/settings/settings.h"
#include "records/clients.h"
#include "tests/support/printed_reports.h"
#include "tests/support/process.h"
#include "tests/support/program_run.h"
#include "tests/support/program_without_rules.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

// What the program answers and prints, in a practice of the test's own with the sample clients in it.
class Program : public testing::Test {
 protected:
  struct Answer {
    int status;
    std::string output, messages;
  };
  Answer run(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), {"--practice", practice_});
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const int status = run_program(arguments);
    return {status, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
  }
  // At the menu.
  Answer type(const std::string& lines) {
    std::istringstream keys(lines);
    std::streambuf* const keyboard = std::cin.rdbuf(keys.rdbuf());
    Answer window = run({});
    std::cin.rdbuf(keyboard);
    return window;
  }
  Answer import_sample_practice() {
    std::vector<std::string> arguments = {"import"};
    for (const auto& file : std::filesystem::directory_iterator("data/sample-practice")) {
      arguments.push_back(file.path());
    }
    std::sort(arguments.begin() + 1, arguments.end());
    return run(arguments);
  }
  ~Program() override {
    set_configuration(std::nullopt);
    umask(mask_);
  }

  const mode_t mask_ = umask(022);
  TemporaryDirectory folder_;
  std::string practice_ = folder_ / "practice";
};

TEST_F(Program, ImportsTheSamplePracticeAndListsIt) {
  const Answer imported = import_sample_practice();
  EXPECT_EQ(imported.status, kDone) << imported.messages;
  const Answer listed = run({"clients"});
  EXPECT_EQ(listed.status, kDone);
  EXPECT_TRUE(listed.output.starts_with("BAKER01     Mrs Ann Baker")) << listed.output;
  EXPECT_EQ(std::ranges::count(listed.output, '\n'),
            std::ranges::distance(std::filesystem::directory_iterator("data/sample-practice")));
}

TEST_F(Program, ANewPracticeInASharedFolderIsShared) {
  const std::filesystem::path shared = folder_ / "shared";
  std::filesystem::create_directory(shared);
  ASSERT_EQ(chmod(shared.c_str(), S_ISGID | 0770), 0);
  practice_ = shared / "practice";
  import_sample_practice();
  struct stat made {};
  ASSERT_EQ(stat(practice_.c_str(), &made), 0);
  EXPECT_EQ(made.st_mode & 07777, S_ISGID | 0770);
}

TEST_F(Program, PrintsEveryFigureOfAYear) {
  import_sample_practice();
  const Answer figures = run({"figures", "--client", "dawson1", "--year=2025"});
  ASSERT_EQ(figures.status, kDone) << figures.messages;
  const auto json = nlohmann::json::parse(figures.output);
  EXPECT_EQ(json["tax_year"], 2025);
  EXPECT_EQ(json["boxes"]["total income"], 36030);
  EXPECT_EQ(json["results"]["9026"], 36030);
}

TEST_F(Program, AYearWithoutBoxesHasNoFiguresOfZero) {
  const ProgramWithoutRules program;
  std::ofstream(folder_ / "client.json") << R"({ "client": { "reference": "OLD01", "surname": "Old" },
      "years": { "2023": { "employments": [ { "employer": "Harbour Tools Ltd", "pay": 30000 } ] } } })";
  run({"import", folder_ / "client.json"});
  const Answer figures = run({"figures", "--client", "OLD01", "--year", "2023"});
  EXPECT_EQ(figures.status, kFailed);
  EXPECT_NE(figures.messages.find("no computation file"), std::string::npos) << figures.messages;
  EXPECT_EQ(figures.output, "");
  const Answer report = run({"report", "tax-computation", "--client", "OLD01", "--year", "2023"});
  EXPECT_EQ(report.status, kFailed);
  EXPECT_NE(report.messages.find("There is no computation to print for 2023"), std::string::npos) << report.messages;
  EXPECT_EQ(report.output, "");
}

TEST_F(Program, AScriptCanReadTheWarnings) {
  std::ofstream(folder_ / "client.json") << R"({ "client": { "reference": "SHUT01", "surname": "Shut" },
      "years": { "2025": { "uk_interest": { "payer": "Harbour Bank", "gross": 3000, "closed": "2020-01-31" } } } })";
  run({"import", folder_ / "client.json"});
  const Answer figures = run({"figures", "--client", "SHUT01", "--year", "2025"});
  const auto warnings = nlohmann::json::parse(figures.output)["warnings"].get<std::vector<std::string>>();
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_NE(warnings[0].find("was left out"), std::string::npos) << warnings[0];
  for (const Answer& answer : {figures, run({"report", "tax-computation", "--client", "SHUT01", "--year", "2025"})}) {
    EXPECT_EQ(answer.status, kDone);
    EXPECT_NE(answer.messages.find(
                  "Warning: UK bank Interest not taxed before receipt\n  Harbour Bank\n  The income was left out"),
              std::string::npos)
        << answer.messages;
  }
}

TEST_F(Program, ItsMessagesCantSteerTheTerminal) {
  std::ofstream(folder_ / "client.json") << R"({ "client": { "\u001b[2J\u009b\nall\u0007": 1 } })";
  EXPECT_NE(run({"import", folder_ / "client.json"}).messages.find("client,  [2J  all : isn't"), std::string::npos);
  EXPECT_NE(run({"\x1b[2J"}).messages.find("no command \" [2J\""), std::string::npos);
  ClientRecord client;
  client.surname = "\x1b[2J";
  for (const char* reference : {"ONE", "TWO"}) {
    ++client.id;
    ASSERT_EQ(write_client(reference, client, {}), status::Ok);
  }
  EXPECT_NE(run({"clients"}).output.find("ONE          [2J"), std::string::npos);
  EXPECT_NE(type("[2J\nq\n").messages.find("ONE   [2J"), std::string::npos);
}

TEST_F(Program, PrintsAReportIntoAFile) {
  import_sample_practice();
  const std::string file = folder_ / "report";
  const std::vector<std::string> report = {"report", "tax-computation", "--client", "BAKER01", "--year", "2025"};
  const auto with = [&](std::vector<std::string> more) {
    more.insert(more.begin(), report.begin(), report.end());
    return run(more);
  };
  EXPECT_NE(run(report).output.find("Payments due"), std::string::npos);
  EXPECT_EQ(with({"--payments", "no"}).output.find("Payments due"), std::string::npos);
  EXPECT_EQ(with({"--to", file, "--output", "pdf"}).output, "");
  EXPECT_TRUE(file_contents(file).starts_with("%PDF"));
  const Answer nowhere = with({"--to", folder_ / "none" / "report"});
  EXPECT_EQ(nowhere.status, kFailed);
  EXPECT_NE(nowhere.messages.find("none/report"), std::string::npos);
}

TEST_F(Program, TheReportWindowLeadsToAReport) {
  import_sample_practice();
  const Answer window = type("jones\nlawson1\n\nbaker01\n2025\ntax-computation\n\n5\n\ny\n2024\nq\n");
  EXPECT_EQ(window.status, kDone);
  EXPECT_NE(window.output.find("Personal Tax Computation"), std::string::npos) << window.messages;
  for (const char* shown : {"JONES02  Mark Jones", "BAKER01, tax year 2025", "in the client's tax account",
                            "5 isn't the name of a .txt, .pdf or .csv file", "BAKER01, tax year 2024"}) {
    EXPECT_NE(window.messages.find(shown), std::string::npos) << window.messages;
  }
}

TEST_F(Program, ASlipAtTheMenuPrintsNothingOfTheClientBefore) {
  import_sample_practice();
  std::ofstream(folder_ / "eve.json") << R"({ "client": { "reference": "EVE", "surname": "Reedy" } })";
  run({"import", folder_ / "eve.json"});
  const struct {
    const char *keys, *answer;
  } slips[] = {
      {"c\njones\n", "JONES02  Mark Jones"},    {"c\nnobody\n", "There is no such client"},
      {"c\neve\n", "There is no tax year yet"}, {"c\nturner1\n2023\n", "There is no data of that tax year"},
      {"y\n2023-24\n", "2024-25 is 2025"},      {"C\nJONES\n", "JONES02  Mark Jones"},
  };
  for (const auto& [keys, answer] : slips) {
    SCOPED_TRACE(keys);
    const std::string slip = std::string("lawson1\n2025\n") + keys;
    const Answer slipped = type(slip + "tax-computation\nfinal\n");
    EXPECT_EQ(slipped.output, "");
    EXPECT_NE(slipped.messages.find(answer), std::string::npos) << slipped.messages;
    EXPECT_NE(slipped.messages.find("Enter goes back to LAWSON1, tax year 2025"), std::string::npos);
    EXPECT_NE(type(slip + "\ntax-computation\n\n\n").output.find("Peter Lawson"), std::string::npos);
  }
}

TEST_F(Program, ATypedNameReplacesAReportOnlyWhenTypedAgain) {
  import_sample_practice();
  const std::string file = folder_ / "tax.txt";
  const auto print = [&](const std::string& client, const std::string& names) {
    return type(client + "\n2025\ntax-computation\n\n" + names + "\nq\nq\n").messages;
  };
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "Enter prints a draft for CARTER1, tax year 2025", print("carter1", file));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "tax.txt is there already", print("hughes1", file));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "George Carter", file_contents(file));
  print("hughes1", file + "\n" + file);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "Hughes", file_contents(file));

  const std::string with_arrow = folder_ / "ta\x1b[Dx.txt";
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "An arrow", print("carter1", with_arrow));
  EXPECT_FALSE(std::filesystem::exists(with_arrow));
}

TEST_F(Program, ABatchAtTheMenuAsksOnceForAllClients) {
  for (const std::string reference : {"ANN", "BEA", "CAL", "DEE"}) {
    std::ofstream(folder_ / "client.json") << R"({ "client": { "reference": ")" + reference + R"(", "surname": "Reed" },
        "years": { "2025": { "employments": { "employer": "Harbour Tools Ltd", "pay": 9000 } } } })";
    run({"import", folder_ / "client.json"});
  }
  const std::string batch = "ann\n2025\nbatch-returns\n\n", letter = folder_ / "return-CAL.txt";
  const Answer cancelled = type(batch + "q\nc\nbea\n2025\n");
  for (const char* shown : {"in each client's tax account", "BEA, tax year 2025"}) {
    EXPECT_NE(cancelled.messages.find(shown), std::string::npos) << cancelled.messages;
  }

  std::ofstream(letter) << "Dear Cal";
  const Answer window = type(batch + (folder_ / "none/return.txt").string() + "\n" + (folder_ / "return.txt").string() +
                             "\n" + (folder_ / "other.txt").string() + "\n");
  EXPECT_EQ(file_contents(letter), "Dear Cal");
  for (const std::string client : {"return-ANN", "return-BEA", "other-CAL", "other-DEE"}) {
    const std::string printed = file_contents(folder_ / (client + ".txt"));
    EXPECT_NE(printed.find(client.substr(client.size() - 3)), std::string::npos) << window.messages;
  }

  const std::string again = (folder_ / "return.txt").string() + "\n";
  const std::string kept = type(batch + again + "q\n").messages,
                    replaced = type(batch + again + again + "q\n").messages;
  for (const char* shown : {"for all clients, tax year 2025", "return-ANN.txt and 1 more are there already",
                            "No return was printed for ANN, BEA, CAL, DEE"}) {
    EXPECT_PRED_FORMAT2(testing::IsSubstring, shown, kept);
  }
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "No return was printed for CAL, DEE", replaced);
}

TEST_F(Program, KeepsThePracticeFromOthers) {
  umask(0);
  import_sample_practice();
  run({"figures", "--client", "BAKER01", "--year", "2025"});
  std::size_t files = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder_.path())) {
    ++files;
    EXPECT_EQ(file.status().permissions() & std::filesystem::perms::others_all, std::filesystem::perms::none)
        << file.path();
  }
  EXPECT_GT(files, 1u);
}

TEST_F(Program, TheMaskOfItsMakerSaysWhetherTheGroupSharesAPractice) {
  const struct {
    mode_t folders_rights, makers, users;
    bool is_shared;
  } masks[] = {{0770, 0, 077, true},   {0770, 027, 077, true}, {0770, 077, 022, false},
               {0770, 0177, 0, false}, {0770, 070, 0, false},  {0755, 0, 0, false}};
  for (const auto& [folders_rights, makers, users, is_shared] : masks) {
    SCOPED_TRACE(testing::Message() << std::oct << folders_rights << ", " << makers << ", then " << users);
    ASSERT_EQ(chmod(folder_.path().c_str(), folders_rights), 0);
    practice_ = folder_ / ("made with " + std::to_string(makers) + " in " + std::to_string(folders_rights));
    umask(makers);
    run({"import", "data/sample-practice/baker.json"});
    umask(users);
    run({"report", "tax-computation", "--client", "BAKER01", "--year", "2025", "--status", "final"});
    const auto groups_rights = [](const std::filesystem::path& file) {
      return static_cast<mode_t>(std::filesystem::status(file).permissions()) & S_IRWXG;
    };
    EXPECT_EQ(groups_rights(practice_), is_shared ? 070u : 0u);
    for (const std::filesystem::path& file : std::filesystem::directory_iterator(practice_)) {
      EXPECT_EQ(groups_rights(file), is_shared ? 060u : 0u) << file;
    }
  }
}

TEST_F(Program, AReportIsItsUsersAndTheGroupsOnlyWhereThatMayWrite) {
  import_sample_practice();
  const struct {
    mode_t folders_rights, mask, reports_rights;
  } cases[] = {{0755, 022, 0640}, {0755, 0, 0640}, {0755, 077, 0600}, {0770, 022, 0660}, {0770, 077, 0600}};
  for (const auto& [folders_rights, mask, reports_rights] : cases) {
    SCOPED_TRACE(testing::Message() << std::oct << folders_rights << ", " << mask);
    ASSERT_EQ(chmod(folder_.path().c_str(), folders_rights), 0);
    umask(mask);
    run({"report", "tax-computation", "--client", "BAKER01", "--year", "2025", "--to", folder_ / "report.txt"});
    EXPECT_EQ(std::filesystem::status(folder_ / "report.txt").permissions(), std::filesystem::perms(reports_rights));
  }
}

TEST_F(Program, TheMaskCountsWhereAnAccessControlListLetsEverybodyIn) {
  constexpr char kList[] = "\2\0\0\0\1\0\7\0\xFF\xFF\xFF\xFF\4\0\7\0\xFF\xFF\xFF\xFF\40\0\7\0\xFF\xFF\xFF\xFF";
  if (setxattr(folder_.path().c_str(), "system.posix_acl_default", kList, sizeof kList - 1, 0) != 0)
    GTEST_SKIP() << "There are no such lists here.";
  umask(077);
  run({"import", "data/sample-practice/baker.json"});
  run({"report", "tax-computation", "--client", "BAKER01", "--year", "2025", "--to", folder_ / "report.txt"});
  for (const std::filesystem::path& file : {folder_ / "practice/practice.db", folder_ / "report.txt"}) {
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600)) << file;
  }
}

TEST_F(Program, FailsWithAReason) {
  EXPECT_NE(run({"clients"}).messages.find("import makes one"), std::string::npos);
  import_sample_practice();
  const struct {
    std::vector<std::string> arguments;
    int status;
    const char* message;
  } cases[] = {
      {{"paint"}, kWronglyAsked, "there is no command \"paint\""},
      {{"clients", "--year", "2025"}, kWronglyAsked, "there is no option --year here"},
      {{"clients", "BAKER01"}, kWronglyAsked, "\"BAKER01\" isn't expected here"},
      {{"import"}, kWronglyAsked, "needs the files"},
      {{"import", "no.json"}, kFailed, "no.json: there is no such file"},
      {{"figures", "--year", "2025"}, kWronglyAsked, "--client REF"},
      {{"figures", "--client", "BAKER01", "--year"}, kWronglyAsked, "lacks its value"},
      {{"figures", "--client", "NOBODY", "--year", "2025"}, kFailed, "there is no client NOBODY"},
      {{"figures", "--client", "BAKER01", "--year", "2001"}, kFailed, "but for 2024, 2025, 2026"},
      {{"report", "poem", "--client", "BAKER01", "--year", "2025"}, kWronglyAsked, "report --help lists them"},
      {{"report", "transmit", "--client", "BAKER01", "--year", "2025"}, kFailed, "no report was printed"},
  };
  for (const auto& wrong : cases) {
    const Answer answer = run(wrong.arguments);
    EXPECT_EQ(answer.status, wrong.status) << answer.messages;
    EXPECT_NE(answer.messages.find(wrong.message), std::string::npos) << answer.messages;
    EXPECT_EQ(answer.output, "");
  }
}

TEST_F(Program, SaysWhichDataItLacks) {
  setenv("QUAYVOXR_DATA", (folder_ / "moved").c_str(), 1);
  const Answer answer = import_sample_practice();
  unsetenv("QUAYVOXR_DATA");
  EXPECT_EQ(answer.status, kFailed);
  EXPECT_NE(answer.messages.find((folder_ / "moved").string()), std::string::npos) << answer.messages;
  EXPECT_NE(answer.messages.find("QUAYVOXR_DATA"), std::string::npos) << answer.messages;
}

TEST_F(Program, SaysWhatIsWrongWithThePractice) {
  std::filesystem::create_directory(practice_);
  const std::string file = std::filesystem::path(practice_) / kPracticeFileName;
  std::ofstream(file) << std::string(5000, 'x');
  const std::vector<std::vector<std::string>> commands = {
      {"clients"}, {"import", "data/sample-practice/baker.json"}, {"figures", "--client", "BAKER01", "--year", "2025"}};
  for (const auto& command : commands) {
    const Answer answer = run(command);
    EXPECT_EQ(answer.status, kFailed);
    EXPECT_NE(answer.messages.find(file + " isn't a practice"), std::string::npos) << answer.messages;
  }
}

TEST_F(Program, AnImportThatCantGoOnSaysHowFarItCame) {
  ASSERT_EQ(import_sample_practice().status, kDone);
  const auto size = std::filesystem::file_size(std::filesystem::path(practice_) / kPracticeFileName);
  EXPECT_EQ(exit_status(start_process([&] {
              std::signal(SIGXFSZ, SIG_IGN);
              const rlimit most{size, size};
              setrlimit(RLIMIT_FSIZE, &most);
              std::string entries;
              for (int i = 0; i < 5000; ++i) entries += std::string(i ? "," : "") + R"({ "payer": "A", "gross": 5 })";
              std::ofstream(folder_ / "big.json") << R"({ "client": { "reference": "BIG1", "surname": "Big" },
                  "years": { "2025": { "uk_interest": [)"
                                                  << entries << "] } } }";
              const Answer at_once = run({"import", folder_ / "big.json", "data/sample-practice/baker.json"});
              const std::string empty = folder_ / "empty.json";
              ::mkfifo(empty.c_str(), 0600);
              std::thread slow([&] {  // what was read before is written by then
                const std::ofstream pipe(empty);
                std::this_thread::sleep_for(std::chrono::milliseconds(600));
              });
              const Answer later = run({"import", empty, folder_ / "big.json"});
              slow.join();
              const bool is_told =
                  at_once.messages.find("\nNothing was imported") != std::string::npos &&
                  later.messages.find("\nThe import ended after the first 1 of 2 files") != std::string::npos;
              return is_told && at_once.status == later.status ? later.status : 100;
            })),
            kFailed);
  EXPECT_EQ(run({"clients"}).output.find("BIG1"), std::string::npos);
}

TEST_F(Program, FailsWhenNobodyGetsItsAnswer) {
  import_sample_practice();
  EXPECT_EQ(exit_status(start_process([&] {
              const int full = ::open("/dev/full", O_WRONLY);
              return ::dup2(full, STDOUT_FILENO) < 0 ? 100 : run_program({"--practice", practice_, "clients"});
            })),
            kFailed);
}

TEST_F(Program, LeavesNoElectronicReturnWhoseEntriesCouldNotBePrinted) {
  import_sample_practice();
  const std::filesystem::path document = folder_ / "return.xml";
  const auto make_return = [&] {
    return run_program({"--practice", practice_, "report", "electronic-return", "--client", "BAKER01", "--year", "2025",
                        "--to", document});
  };
  const auto status_when_printing_to = [&](const char* device) {
    return exit_status(
        start_process([&] { return ::dup2(::open(device, O_WRONLY), STDOUT_FILENO) < 0 ? 100 : make_return(); }));
  };
  EXPECT_EQ(status_when_printing_to("/dev/full"), kFailed);
  EXPECT_FALSE(std::filesystem::exists(document));
  EXPECT_EQ(status_when_printing_to("/dev/null"), kDone);
  EXPECT_TRUE(std::filesystem::exists(document));
}

TEST_F(Program, HelpNamesEveryReport) {
  const std::string help = run({"report", "--help"}).output;
  for (const MenuItem& item : reports_menu()) {
    const ReportCommand* command = FindReportCommand(item.command);
    EXPECT_TRUE(!command || !command->handler || help.find(" " + std::string(item.word)) != std::string::npos)
        << item.word;
  }
}

TEST(ProgramImport, TheClientInItsHelpGetsAReturn) {
  ProgramInPractice program;
  const std::string help = program.run({"import", "--help"}).printed;
  const std::size_t start = help.find('{');
  ASSERT_EQ(program.import({help.substr(start, help.rfind('}') + 1 - start)}).messages, "1 client imported\n");
  const auto answer = program.run({"report", "electronic-return", "--client", "BAKER01", "--year", "2025"});
  EXPECT_TRUE(answer.is_done) << answer.messages;
}

TEST_F(Program, HelpsWithEveryCommand) {
  const std::string all = run({"--help"}).output;
  for (const HostCommand& command : host_commands()) {
    EXPECT_NE(all.find(command.purpose), std::string::npos) << command.name;
    if (command.name.empty()) continue;
    const Answer help = run({std::string(command.name), "--help"});
    EXPECT_EQ(help.status, kDone);
    EXPECT_NE(help.output.find(command.help), std::string::npos) << help.output;
  }
}

}  // namespace
}  // namespace quay
