#include "engine/output/warnings.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "records/session_files.h"
#include "tests/support/clients.h"
#include "tests/support/practice.h"

namespace quay {
namespace {

class Warnings : public testing::Test {
 protected:
  Warnings() {
    TestClient().store();
    OpenClient("BAKER01", 2024, 1);
  }
  ~Warnings() override { reset_engine(); }

  Practice practice_;
};

TEST_F(Warnings, TakeTheNumberBehindTheHighest) {
  excep_save(kTaxReturnWarning, kFacsimilePrint, "first");
  excep_save(kTaxReturnWarning, kComputationReport, "second");
  excep_save(kTaxReturnWarning, kElectronicReturnPages, "third");
  excep_clear(kElectronicReturnPages | kElectronicReturnChecks);
  EXPECT_EQ(excep_count(), 2);
  excep_save(kTaxReturnWarning, kElectronicReturnPages, "fourth");
  EXPECT_EQ(excep_count(), 3);
  excep_clear(kComputationReport);
  EXPECT_EQ(excep_count(), 3);
}

TEST_F(Warnings, NameTheClientAndKeep400Bytes) {
  excep_save(kComputationWarning, kNoKind, std::string(500, 'x'));
  const Record warning = practice_.get_return({7, 126, 1, 0, 0}, fac_layout_49200_491());
  EXPECT_EQ(warning.integer(49200), 0);
  EXPECT_EQ(warning.text(49210), "BAKER01");
  EXPECT_EQ(warning.text(49215), "Baker   Mrs A");
  EXPECT_EQ(warning.text(49220), std::string(400, 'x'));
}

TEST_F(Warnings, OfNoKindStay) {
  excep_err(kComputationWarning, "Profit of %d", 12);
  excep_clear(kEveryKind);
  EXPECT_EQ(practice_.get_return({7, 126, 1, 0, 0}, fac_layout_49200_491()).text(49220), "Profit of 12");
}

TEST_F(Warnings, AreKeptOnceAndOnlyWhileSwitchedOn) {
  excep_enable(false);
  excep_save(kComputationWarning, kNoKind, "unheard");
  EXPECT_EQ(excep_count(), 0);
  excep_enable(true);
  for (int print = 0; print < 2; ++print) excep_save(kTaxReturnWarning, kNoKind, "again with every print");
  EXPECT_EQ(excep_count(), 1);
}

}  // namespace
}  // namespace quay
