#include "engine/income/claim_reasons.h"

#include <gtest/gtest.h>

#include <fstream>

#include "tests/support/practice.h"

namespace quay {
namespace {

TEST(ClaimReasons, AreTheSystemsThePracticesOrTheUsersOwn) {
  Practice practice;
  EXPECT_EQ(PracticeCategoryName(101), "") << "without settings";
  std::ofstream(practice.directory() / "TT.INI") << "[Compliance]\nROAC01=Parental leave\nROAC03=\n";
  const std::pair<int, const char*> cases[] = {{0, "None Entered"},
                                               {5, "My other income has gone down"},
                                               {4, "Sold the shop"},
                                               {101, "Parental leave"},
                                               {103, "Practice defined no. 3"},
                                               {110, "Practice defined no. 10"},
                                               {111, ""},
                                               {6, ""}};
  for (const auto& [code, text] : cases) EXPECT_EQ(PracticeCategoryName(code, "Sold the shop"), text) << code;
}

}  // namespace
}  // namespace quay
