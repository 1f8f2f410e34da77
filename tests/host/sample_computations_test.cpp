#include <gtest/gtest.h>

#include <filesystem>

#include "platform/text/text.h"
#include "tests/support/page_sums.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

TEST(SampleComputations, AddUpLineByLine) {
  ProgramInPractice program;
  std::vector<std::string> import = {"import"};
  for (const auto& file : std::filesystem::directory_iterator("data/sample-practice")) import.push_back(file.path());
  ASSERT_TRUE(program.run(import).is_done);
  for (const std::string& line : split(program.run({"clients"}).printed, '\n')) {
    const std::vector<std::string> words = split(line, ' ');
    for (const std::string& year : words) {
      if (year.size() != 4 || !year.starts_with("20")) continue;
      const auto answer = program.run({"report", "tax-computation", "--client", words.front(), "--year", year});
      EXPECT_TRUE(answer.is_done) << line << ": " << answer.messages;
      EXPECT_EQ(wrong_sums(answer.printed), std::vector<std::string>()) << answer.printed;
    }
  }
}

// The check itself: a slip in any figure of a sum shows.
TEST(PageSums, ShowEverySlip) {
  const std::string page = R"(Personal Tax Computation
Income
Employment                 20,000
UK interest                   400
                                      20,400
Personal allowance                   (12,570)
                                ------------
                                      £7,830
                                ============
Tax Borne
Basic rate   7,430 @ 20%  1,486.00
Nil rate       400 @ 0%       0.00
                     ------------
Income Tax Due                      1,486.00
Tax deducted at source  (1,000.00)
                                ------------
Total liability                      £486.00
                                ============
CLIENT: Another report
Shares            1,000    900
Land              2,000    350
                 ------ ------
                  3,000  1,250
Less losses                 50
                        ------
Gains                    1,200
)";
  EXPECT_EQ(wrong_sums(page), std::vector<std::string>());
  const std::pair<const char*, const char*> slips[] = {
      {"20,000", "20,001"},         {"(12,570)", "(12,571)"}, {"@ 20%", "@ 21%"}, {"400 @", "300 @"},
      {"(1,000.00)", "(1,000.01)"}, {"£486.00", "  £0.00"},   {"2,000", "2,100"}, {"  50\n", "  60\n"}};
  for (const auto& [right, wrong] : slips) EXPECT_FALSE(wrong_sums(replace_all(page, right, wrong)).empty()) << wrong;
}

}  // namespace
}  // namespace quay
