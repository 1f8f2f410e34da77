#include "engine/output/box_notes.h"
#include "records/tax_account.h"
#include "taxdata/ceased_sources.h"
#include "tests/support/tax_account.h"
#include "tests/worksheets/worksheet_year.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

constexpr std::int32_t kClient = ClientYear::kClient;

TEST(PaymentsOnAccount, ComeFromTheAccountOfTheYear) {
  WorksheetYear year(2024);
  TestAccount account(year.practice(), kClient);
  account.put(1, account_type::FirstPaymentOnAccount, 2024, 1000);
  account.put(2, account_type::SecondPaymentOnAccount, 2024, 1000);
  account.put(3, account_type::FirstPaymentOnAccount, 2025, 700);
  account.put(4, account_type::Payment, 2024, -600);
  account.put(5, account_type::AdjustmentDown, 2024, -250);
  account.allocate(1, 4, 600);
  account.allocate(2, 5, 250);

  const PaymentsOnAccount made = GetPaymentsOnAccountMade(kClient, 2024);
  expect_amount(made.first, 600);
  expect_amount(made.second, 0);
  const PaymentsOnAccount outstanding = GetPaymentsOnAccountOutstanding(kClient, 2024);
  expect_amount(outstanding.first, 1000);
  expect_amount(outstanding.second, 750);
  expect_amount(GetPaymentsOnAccountOutstanding(kClient, 2023).first, 0);  // though later years have some
}

TEST(PaymentsOnAccount, AreDueFromABalanceOf500AndAFifthOfTheTax) {
  const struct {
    double tax, deducted, payment;
  } cases[] = {{499.99, 0, 0}, {500, 0, 250}, {5000, 4000.01, 0}, {5000, 4000, 500}};
  for (const int tax_year : {2000, 2006}) {
    for (const auto& expected : cases) {
      SCOPED_TRACE(expected.deducted);
      WorksheetYear year(tax_year);
      year.put_run_record(2, fac_layout_31005_356(), {{31025, expected.deducted}}, 1);
      year.work_out(expected.tax);
      const mm_buffer payment = tax_year == 2000 ? year.result<TaxDuePaymentsRecord>().payment_on_account
                                                 : year.result<NextYearPaymentsResult>().payment_on_account;
      expect_amount(payment, expected.payment);
    }
  }
}

TEST(PaymentsOnAccount, AClaimAppliesWhenItReducesThem) {
  const struct {
    double first, second;
    bool applies;
  } cases[] = {{1000, 1000, false}, {999.99, 1000, true}, {1000, 999.99, true}};
  for (const auto& expected : cases) {
    WorksheetYear year(2007);
    year.practice().put("KELP4000.TTL", {4, kClient, 2008}, fac_layout_2001_376(),
                        {{2001, 4},
                         {2004, "Fewer orders"},
                         {2008, "and a longer holiday"},
                         {2006, expected.first},
                         {2007, expected.second}});
    EXPECT_EQ(ApplyPaymentsOnAccountClaim(1000).is_claimed, expected.applies);
    EXPECT_EQ(tax_data().IncomeTaxResults[IncomeTaxFigure::kReductionIsClaimed], expected.applies ? 1 : 0);
    EXPECT_EQ(tax_data().ClaimReason,
              expected.applies ? "Reason for claim:\nFewer orders\nand a longer holiday\n" : "");
  }
}

TEST(PaymentsOnAccount, AClientWhoseTradeCeasedIsAskedForAClaim) {
  const struct {
    const char* what;
    DayNumber ceased;
    bool other_source;
    std::size_t warnings;
  } cases[] = {{"still trading", kNoDate, false, 0},
               {"ceased in the year", date_to_int(5, 4, 2006), false, 1},
               {"ceased later", date_to_int(6, 4, 2006), false, 0},
               {"another source ended", kNoDate, true, 1}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    WorksheetYear year(2006);
    RawRecord business(61);
    business.put_long(0, 33);
    business.put_long(53, expected.ceased);
    year.practice().put_raw("kelp1201.ttl", business);
    year.put_run_record(4, fac_layout_33000_398(), {{33000, 33}, {33061, 30000.0}}, 33);
    SetSourceCeasedInYear(expected.other_source);
    year.work_out();
    year.run(warn_of_ceased_trade);
    SetSourceCeasedInYear(false);
    EXPECT_EQ(year.warnings().size(), expected.warnings);
  }
}

}  // namespace
}  // namespace quay
