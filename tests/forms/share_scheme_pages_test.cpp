#include <gtest/gtest.h>

#include "platform/text/text.h"
#include "tests/support/printed_return.h"

namespace quay {
namespace {

constexpr const char* kEvents = R"("share_schemes_note": "Value agreed", "share_schemes": [
    {"scheme": "Mill", "kind": "unapproved", "event": "exercise", "amount": 3000, "unlisted": true, "shares": 1500,
     "granted": "1995-01-02", "exercised": "1999-06-01", "exercise_price": 1, "value": 3, "tax_paid_on_grant": 70},
    {"scheme": "Forge", "kind": "unapproved", "event": "exercise", "amount": 500, "in_pay": true},
    {"scheme": "Kiln", "kind": "approved", "event": "release", "amount": 200, "granted": "1996-03-04", "value": 200}],
    "employment_shares": [{"scheme": "Loom", "event": "later_charge", "amount": 40, "value": 2, "nature": "Converted"},
                          {"scheme": "Loom", "event": "acquired", "amount": 10, "paid": 1}])";

TEST(ShareSchemePages, EachEventHasAPageAndTheColumnOfItsKind) {
  const PrintedReturn printed(2000, replace_all(kEvents, R"(, "tax_paid_on_grant": 70)", ""));
  ASSERT_EQ(printed.count(kShareSchemePages), 6) << printed.answer.messages;
  EXPECT_EQ(printed.filled(kShareSchemePages, 1),
            "2.10=Kiln 2.12=200.00 2.16=Mill 2.17=X 2.18=3,500.00 2.22=Loom 2.24=10.00 2.28=Loom 2.30=40.00 "
            "2.31A=3,750.00 2.31B=500.00 2.31=3,250.00 2.999=Value agreed\n\nNOTES FOR BOX 2.16\nForge");
  EXPECT_EQ(printed.filled(kShareSchemePages, 2),
            "2.32=Mill 2.34B=02/01/1995 2.35B=01/06/1999 2.36B=1500 2.37B=1.00 2.40B=3.00");
  EXPECT_EQ(printed.filled(kShareSchemePages, 2, 2), "2.32=Kiln 2.34C=04/03/1996 2.41C=200.00");
  EXPECT_EQ(printed.filled(kShareSchemePages, 2, 3), "2.42=Loom 2.47B=2.00 2.48=Converted");
}

TEST(ShareSchemePages, From2001TheEndStandsOnceOnAThirdPage) {
  const PrintedReturn printed(2003, kEvents);
  EXPECT_EQ(printed.filled(kShareSchemePages, 3),
            "2.69=Loom 2.74B=2.00 2.75=Converted 2.76=70.00 2.77=Value agreed\n\nNOTES FOR BOX 2.22\nForge");
  EXPECT_EQ(printed.filled(kShareSchemePages, 3, 1), "2.69=Loom 2.73A=1.00");

  const std::string option = R"("management_incentive_options": {"scheme": "Mill", "event": "release", "amount": 90)";
  EXPECT_EQ(PrintedReturn(2003, option + "}").count(kShareSchemePages), 2);
  EXPECT_EQ(PrintedReturn(2003, option + R"(, "tax_paid_on_grant": 5})").filled(kShareSchemePages, 3), "2.76=5.00");
}

}  // namespace
}  // namespace quay
