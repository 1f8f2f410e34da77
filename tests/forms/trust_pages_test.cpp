#include <gtest/gtest.h>

#include "tests/support/printed_return.h"

namespace quay {
namespace {

TEST(TrustPages, EachDesignHasItsOwnNumbers) {
  const std::string words = R"("trusts_note": "Will trust",
      "trust_income": [{"trust": "A", "kind": "savings", "gross": 1000, "tax_deducted": 200}],
      "estate_income": [{"estate": "Mrs B", "kind": "non_savings", "gross": 500, "tax_deducted": 110}])";
  const auto note = [](const std::string& box) {
    return "Will trust\n\nNOTES FOR BOX " + box + "\nEstate name: Mrs B  Income received: £390.00";
  };
  EXPECT_EQ(PrintedReturn(1999, words).filled(kTrustPages, 1),
            "7.4=800.00 7.5=200.00 7.6=1,000.00 7.7=390.00 7.8=110.00 7.9=500.00 7.999=" + note("7.7"));
  EXPECT_EQ(PrintedReturn(2000, words).filled(kTrustPages, 1),
            "7.4=800.00 7.5=200.00 7.6=1,000.00 7.7=390.00 7.8=110.00 7.9=500.00 7.999=" + note("7.7"));

  const PrintedReturn printed(2007, words + R"(, "non_resident_trustees": true,
      "discretionary_trusts": [{"trust": "C", "gross": 100, "tax_deducted": 40}])");
  EXPECT_EQ(printed.filled(kTrustPages, 1),
            "7.1=60.00 7.2=40.00 7.3=100.00 7.7=800.00 7.8=200.00 7.9=1,000.00 7.12A=X 7.13=390.00 7.14=110.00 "
            "7.15=500.00");
  EXPECT_EQ(printed.filled(kTrustPages, 2), "7.32=" + note("7.13"));
}

}  // namespace
}  // namespace quay
