#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/remembered_values.h"
#include "engine/test_data.h"
#include "tests/support/same_money.h"

namespace quay {
namespace {

TEST(RememberedValues, KeepOneValueForAKey) {
  mm_buffer value = 7;
  EXPECT_FALSE(VOX_Env_Recall(kRememberedTotalTax, value));
  EXPECT_EQ(value, mm_buffer(7));
  EXPECT_FALSE(VOX_Env_Remember(kRememberedTotalTax, 100));
  EXPECT_TRUE(VOX_Env_Remember(kRememberedTotalTax, 200));
  EXPECT_TRUE(VOX_Env_Recall(kRememberedTotalTax, value));
  EXPECT_EQ(value, mm_buffer(200));
  VOX_Env_ForgetAll();
  EXPECT_FALSE(VOX_Env_Recall(kRememberedTotalTax, value));

  REMEMBER_STUFF<int> requests;
  EXPECT_TRUE(requests.Add(0, 1));
  EXPECT_FALSE(requests.Add(0, 2));
  int request = 0;
  EXPECT_TRUE(requests.Get(0, request));
  EXPECT_EQ(request, 1);
}

TEST(TestData, AnswersOnlyTheIdsThatCanBeSet) {
  SetTestData(8001, 1);
  SetTestData(8001, 123.45);
  SetTestData(10084, 5);
  SetTestData(8004, 9);
  EXPECT_EQ(GetTestData(8001), 123.45);
  EXPECT_EQ(GetTestData(10084), 5);
  EXPECT_EQ(GetTestData(8004), 0);
  ClearAllTestData();
  EXPECT_EQ(GetTestData(8001), 0);
}

}  // namespace
}  // namespace quay
