#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <sstream>
#include <string>
#include <vector>

#include "host/reports_menu.h"
#include "module/report_window.h"
#include "platform/text/text.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "tests/return/hmrc_checks.h"
#include "tests/support/page_figure.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

constexpr int kFirstYearOfXml = 2024;

std::string text_of(const std::filesystem::path& file) {
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

nlohmann::json every_income_of(int year) {
  const std::string text = replace_all(text_of("tests/whole/every_income.json"), "THIS_YEAR", std::to_string(year));
  nlohmann::json words;
  for (const nlohmann::json& some : nlohmann::json::parse(text)) {
    if (some.value("from", year) <= year && year <= some.value("until", year)) words.update(some["words"]);
  }
  return words;
}

// Of one year: each command would work out the earlier ones again.
std::string client_with_every_income(int year) {
  const std::string began = strprintf(R"("started": "%d-04-06", "accounts": {"from": "%d-04-06", "until": "%d-04-05")",
                                      year - 1, year - 1, year);
  return R"({"client": {"reference": "WHOLE01", "forenames": "Ann", "surname": "Carter", "utr": "1234567895",
      "ni_number": "AB123456C", "sex": "female", "date_of_birth": "1965-01-01",
      "trades": {"name": "Joinery", )" +
         began + R"(, "turnover": 16000.50, "expenses": {"repairs": 2000.25}, "capital_allowances": 900}},
      "partnerships": {"name": "Quay and Co", "firm": {"utr": "1234567895"}, )" +
         began + R"(, "profit": 3000, "uk_interest": 100, "uk_property": 600}}}, "years": {")" + std::to_string(year) +
         R"(": )" + every_income_of(year).dump() + "}}";
}

constexpr int kNoEnd = 9999;

struct Command {
  const char* word;
  int from, until = kNoEnd;
  enum { kReport, kForm } kind = kReport;
  const char* declines = nullptr;  // why this client gets no page in those years either
  int first_year_added_up = 0;     // its page before that has steps that are no sums
};
const Command kCommands[] = {
    {"tax-computation", 1997},
    {"all-computations", 1997},
    {"trade-computation", 1997},
    {"capital-gains", 1997},
    {"foreign-tax-credit", 1997},
    {"foreign-tax-credit-gains", 2008},
    {"student-loan", 2012},
    {"child-benefit-charge", 2013},
    {"capped-reliefs", 2014},
    {.word = "top-slicing-relief", .from = 2014, .first_year_added_up = 2018},
    {.word = "averaging", .from = 2016, .declines = "No trade claims averaging"},
    {"finance-costs", 2018},
    {"working-sheet-sa151", 1997, 1999, Command::kForm, "not appropriate for clients with Life Assurance Gains"},
    {"working-sheet-sa154", 1998, 1999, Command::kForm},
    {"batch-returns", 1997, kNoEnd, Command::kForm},
    {"electronic-return", kFirstYearOfXml, kNoEnd, Command::kForm},
    {"tax-return", 1997, kNoEnd, Command::kForm},
};

// A line of the tax computation that another command prints too.
struct SharedFigure {
  const char *line_of_computation, *command, *line;
  int from, until = kNoEnd;
  const char* element = nullptr;  // of the electronic return
};
const SharedFigure kSharedFigures[] = {
    {"Total liability", "all-computations", "Total liability", 1997},
    {"Class 4 NIC", "trade-computation", "Total Class IV NIC", 1997},
    {"Capital gains tax", "capital-gains", "Capital Gains Tax due", 1997},
    {"Foreign tax credits", "foreign-tax-credit", "Total Foreign Tax Credit Relief", 1997},
    {"Student Loan Repayments due", "student-loan", "Student Loan Repayments due", 2012},
    {"Postgraduate Loan Repayments due", "student-loan", "Postgraduate Loan Repayments due", 2020},
    {"High Income Child Benefit", "child-benefit-charge", "Tax charge on Child Benefit", 2013},
    {"Income tax relief", "capped-reliefs", "Total allowable relief", 2016},
    {"Top slicing relief", "top-slicing-relief", "Top slicing relief due", 2014},
    {"Class 4 NIC", "working-sheet-sa154", "Plus Class 4", 1998, 1999},
    {"Tax deducted at source", "working-sheet-sa154", "Total tax deducted", 1998, 1999},
    {"Foreign tax credits", "working-sheet-sa154", "Foreign tax credit relief", 1998, 1999},
    {"Total liability", "tax-return", "Total due for the year", 2000, kNoEnd, "SA110/SelfAssessment/TotalTaxEtcDue"},
    {"1st Payment on account", "tax-return", "First payment on account", 2000, kNoEnd,
     "SA110/PaymentsOnAccount/FirstPaymentOnAccount"},
    {"Student Loan Repayments due", "tax-return", "Student loan repayment due", 2001, kNoEnd,
     "SA110/SelfAssessment/StudentLoanRepaymentDue"},
    {"Postgraduate Loan Repayments due", "tax-return", "Postgraduate loan repayment due", 2020, kNoEnd,
     "SA110/SelfAssessment/PostgraduateLoanRepaymentDue"},
    {"Class 4 NIC", "tax-return", "Class 4 NICs due", 2008, kNoEnd, "SA110/SelfAssessment/Class4NICsDue"},
    {"Class 2 NIC", "tax-return", "Class 2 NICs due", 2016, 2024, "SA110/SelfAssessment/Class2NICsDue"},
    {"Capital gains tax", "tax-return", "Capital gains tax due", 2008, kNoEnd,
     "SA110/SelfAssessment/CapitalGainsTaxDue"},
    {"Pension savings charges", "tax-return", "Pension charges due", 2008, 2025,
     "SA110/SelfAssessment/PensionChargesDue"},
    {"Foreign tax credits", "tax-return", "Foreign tax credit relief", 2008, kNoEnd, "SA106/ForeignTaxCreditRelief"},
    {"Self employment", "tax-return", "Total taxable business profits", 2008},
};

class EveryCommand : public testing::TestWithParam<int> {
 protected:
  ProgramInPractice::Answer run(const std::string& word) {
    std::vector<std::string> arguments = {"report", word, "--year", std::to_string(year_)};
    if (word != "batch-returns") arguments.insert(arguments.end(), {"--client", "WHOLE01"});
    if (word == "electronic-return") arguments.insert(arguments.end(), {"--to", xml_file()});
    return program_.run(arguments);
  }

  void expect_page_or_refusal(const Command& command) {
    SCOPED_TRACE(command.word);
    const ProgramInPractice::Answer answer = run(command.word);
    const bool is_of_year = command.from <= year_ && year_ <= command.until;
    ASSERT_EQ(answer.is_done, is_of_year && !command.declines) << answer.messages;
    if (!answer.is_done) {
      const auto says = [&](const char* words) { return answer.messages.find(words) != std::string::npos; };
      EXPECT_TRUE(is_of_year ? says(command.declines)
                             : says("not available for") || says("not valid") || says("has HMRC's format for"))
          << answer.messages;
      return;
    }
    pages_[command.word] = answer.printed;
    EXPECT_NE(answer.printed.find("Carter"), std::string::npos) << answer.printed;
    if (command.kind == Command::kForm || year_ < command.first_year_added_up) return;
    EXPECT_EQ(wrong_sums(answer.printed), std::vector<std::string>()) << answer.printed;
  }

  void expect_one_figure(const SharedFigure& shared) {
    SCOPED_TRACE(std::string(shared.command) + ": " + shared.line);
    const double computed = figure_of_line(pages_["tax-computation"], shared.line_of_computation).value_or(0);
    EXPECT_GT(computed, 0) << pages_["tax-computation"];
    EXPECT_EQ(figure_of_line(pages_[shared.command], shared.line).value_or(0), computed);
    if (!shared.element || year_ < kFirstYearOfXml) return;
    EXPECT_EQ(values_at(text_of(xml_file()), shared.element), strprintf("%.2f", computed));
  }

  std::filesystem::path xml_file() const { return program_.folder() / "return.xml"; }

  const int year_ = GetParam();
  ProgramInPractice program_;
  std::map<std::string, std::string> pages_;
};

TEST_P(EveryCommand, PrintsTheSameFiguresForAClientWithEveryIncome) {
  const auto imported = program_.import({client_with_every_income(year_)});
  ASSERT_TRUE(imported.is_done) << imported.messages;
  for (const Command& command : kCommands) expect_page_or_refusal(command);
  for (const SharedFigure& shared : kSharedFigures) {
    if (shared.from <= year_ && year_ <= shared.until) expect_one_figure(shared);
  }
  if (year_ < 2000) {
    // The working sheet, which the return follows, rounds each of its taxes up, and the bands cut theirs.
    EXPECT_NEAR(figure_of_line(pages_["tax-return"], "Total due for the year").value_or(0),
                figure_of_line(pages_["tax-computation"], "Overall liability").value_or(-1), 0.051);
  }
  if (year_ >= kFirstYearOfXml && std::filesystem::exists(hmrc_file("README.md"))) {
    EXPECT_EQ(hmrc_objections(text_of(xml_file()), year_), "");
  }
}

INSTANTIATE_TEST_SUITE_P(Years, EveryCommand, testing::Range(kFirstTaxYear, GetMaxTaxYear() + 1),
                         testing::PrintToStringParamName());

TEST(ReportsMenu, HasNoCommandThatIsNotTried) {
  for (const MenuItem& item : reports_menu()) {
    const ReportCommand* command = FindReportCommand(item.command);
    if (!command || !command->handler) continue;
    EXPECT_TRUE(std::ranges::any_of(kCommands, [&](const Command& tried) { return item.word == tried.word; }))
        << item.word;
  }
}

}  // namespace
}  // namespace quay
