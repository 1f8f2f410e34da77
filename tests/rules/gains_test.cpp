#include <gtest/gtest.h>

#include "rules/gains/relief_codes.h"
#include "rules/gains/year_of_gains.h"

namespace quay {
namespace {

DayNumber day(std::string_view text) {
  return read_iso_date(text).value();
}

Disposal gain_of(double gain, std::string_view sold, AssetKind kind = AssetKind::kListedShares) {
  return {.kind = kind, .sold = day(sold), .gain = gain};
}

TEST(GainOrLoss, IndexationMakesNoLossAndPoundsAreRoundedForTheClient) {
  const struct {
    const char* sold;
    double proceeds, cost, indexation, residence_relief, result;
  } cases[] = {
      {"1997-06-01", 10'000.50, 4'000, 2'500, 0, 3'500.50},
      {"1997-06-01", 5'000, 4'000, 2'500, 0, 0},
      {"1997-06-01", 3'000, 4'000, 2'500, 0, -1'000},
      {"2023-06-01", 10'000.99, 4'000, 0, 0, 6'000},
      {"2023-06-01", 3'999.99, 4'000, 0, 0, -1},
      {"2023-06-01", 90'000, 100'000, 0, 7'500, -2'500},
  };
  for (const auto& one : cases) {
    const Disposal disposal{.sold = day(one.sold),
                            .proceeds = one.proceeds,
                            .cost = one.cost,
                            .indexation = one.indexation,
                            .reliefs = {{GainsRelief::kPrivateResidence, one.residence_relief}}};
    EXPECT_DOUBLE_EQ(gain_or_loss(disposal).result, one.result) << one.proceeds;
  }
}

TEST(Taper, CountsWholeYearsFromApril1998WithABonusYear) {
  const struct {
    const char *acquired, *sold;
    bool is_business;
    double percent;
  } cases[] = {
      {"1990-01-01", "1998-03-01", true, 100},  {"1990-01-01", "1998-06-01", true, 92.5},
      {"1998-03-17", "1998-06-01", true, 100},  {"1990-01-01", "2000-04-05", true, 85},
      {"1990-01-01", "2000-04-06", true, 75},   {"2003-05-01", "2005-04-30", true, 50},
      {"2003-05-01", "2005-05-01", true, 25},   {"1998-03-16", "2000-04-06", false, 95},
      {"1998-03-17", "2000-04-06", false, 100}, {"1980-01-01", "2008-04-05", false, 60},
      {"1980-01-01", "2008-04-06", false, 100},
  };
  for (const auto& one : cases) {
    const Disposal disposal{.sold = day(one.sold), .acquired = day(one.acquired), .is_business_asset = one.is_business};
    EXPECT_EQ(percent_chargeable(disposal, GetRates(tax_year_of(disposal.sold))), one.percent)
        << one.acquired << " to " << one.sold;
  }
}

TEST(Losses, OfTheYearAreUsedInFullAndEarlierOnesDownToTheExemptAmount) {
  const struct {
    double gain, loss, earlier, trading, attributed;
    double taxable, trading_used, carried_forward;
  } cases[] = {
      {7'000, 5'000, 9'000, 0, 0, 0, 0, 9'000},
      {7'000, 8'000, 500, 0, 0, 0, 0, 1'500},
      {10'000, 1'000, 9'000, 0, 0, 0, 0, 6'000},
      {20'000, 1'000, 9'000, 0, 0, 4'000, 0, 0},
      {20'000, 1'000, 9'000, 15'000, 0, 0, 10'000, 6'000},
      {3'000, 0, 9'000, 0, 8'000, 2'000, 0, 6'000},
      {3'000, 0, 9'000, 0, 4'000, 0, 0, 8'000},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    const YearOfGains year =
        work_out_gains({.disposals = {gain_of(one.gain, "2023-06-01"), gain_of(-one.loss, "2023-06-01")},
                        .attributed_gains = one.attributed,
                        .trading_losses = one.trading,
                        .earlier_losses = one.earlier,
                        .exempt_amount = 6'000},
                       GetRates(2024));
    EXPECT_EQ(year.taxable_gains(), one.taxable);
    EXPECT_EQ(year.losses_used.of_trade, one.trading_used);
    EXPECT_EQ(year.losses_carried_forward(), one.carried_forward);
  }
}

// At 24% they save more there than on a business at 14%.
TEST(Losses, MeetTheGainsOfTrustsFrom2026) {
  const struct {
    int tax_year;
    double of_business, taxable, carried_forward;
  } cases[] = {{2025, 0, 30'000, 30'000}, {2026, 3'000, 0, 0}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.tax_year);
    const std::string sold = std::to_string(one.tax_year - 1) + "-06-01";
    Disposal business = gain_of(10'000, sold);
    business.claim = GainsClaim::kBusinessAssetDisposal;
    const YearOfGains year = work_out_gains({.disposals = {business, gain_of(-10'000, sold)},
                                             .attributed_gains = 33'000,
                                             .earlier_losses = 30'000,
                                             .exempt_amount = 3'000},
                                            GetRates(one.tax_year));
    EXPECT_EQ(year.band(GainsBand::kClaims).after_losses, one.of_business);
    EXPECT_EQ(year.taxable_gains(), one.taxable);
    EXPECT_EQ(year.losses_carried_forward(), one.carried_forward);
  }
}

TEST(Losses, SpareAGainWhoseTaxIsPaidAbroad) {
  Disposal abroad = gain_of(10'000, "2023-06-01");
  abroad.foreign_tax = abroad.foreign_tax_credit = 2'000;
  const YearOfGains year =
      work_out_gains({.disposals = {abroad, gain_of(10'000, "2023-07-01")}, .earlier_losses = 4'000}, GetRates(2024));
  EXPECT_EQ(year.disposals[0].gain_after_losses(), 10'000);
  EXPECT_EQ(year.disposals[1].gain_after_losses(), 6'000);
}

TEST(Claims, HaveTheLimitOfTheirDay) {
  Disposal in_may = gain_of(2'700'000, "2010-05-01"), in_july = gain_of(4'000'000, "2010-07-01");
  in_may.claim = in_july.claim = GainsClaim::kBusinessAssetDisposal;
  const YearOfGains year = work_out_gains(
      {.disposals = {in_july, in_may}, .claimed_before = {{GainsClaim::kBusinessAssetDisposal, 200'000}}},
      GetRates(2011));
  EXPECT_EQ(year.band(GainsBand::kBeforeJune2010).after_losses, 2'700'000 - 800'000) << "four ninths of 1,800,000";
  EXPECT_EQ(year.band(GainsBand::kClaims).after_losses, 3'000'000);
  EXPECT_EQ(year.band(GainsBand::kOrdinary).after_losses, 1'000'000);
}

TEST(ReliefCodes, NameOneClaimOrSayThatThereAreSeveral) {
  const Disposal let_home{.reliefs = {{GainsRelief::kLettings, 1}, {GainsRelief::kPrivateResidence, 1}}};
  const Disposal business{.claim = GainsClaim::kBusinessAssetDisposal};
  const ReliefCode of_home = with_claims_of(let_home, ReliefCode::kNone);
  const ReliefCode of_business = with_claims_of(business, ReliefCode::kBusinessAssetDisposal);
  EXPECT_STREQ(GetHMRCReliefsTypeCode(of_home, 2020), "LET");
  EXPECT_STREQ(GetHMRCReliefsTypeCode(of_business, 2020), "ERL");
  EXPECT_STREQ(GetHMRCReliefsTypeCode(of_business, 2021), "BAD");
  EXPECT_STREQ(GetHMRCReliefsTypeCode(with_claims_of(business, of_home), 2021), "MUL");
}

}  // namespace
}  // namespace quay
