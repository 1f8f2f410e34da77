#include "reports/gains/gains_statement.h"

#include <cmath>
#include <map>
#include <tuple>

#include "platform/report/print_format.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "taxdata/numbered_figures.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

std::string pounds(const mm_buffer& amount) {
  const bool has_pence = !is_equal(amount, to_pounds(amount, kTruncate));
  return figure_text(amount.amount, has_pence ? kPenceWithSign : kPoundsWithSign);
}

GainsAccount account_headed_by(const Disposal& disposal) {
  GainsAccount account(disposal.asset);
  const std::string sold = long_date(disposal.sold);
  account.note(disposal.acquired == kNoDate ? "Disposed of " + sold
                                            : "Held " + long_date(disposal.acquired) + " to " + sold);
  if (disposal.share_percent < 100) account.note(strprintf("The client's share of %g%%", disposal.share_percent));
  if (disposal.is_estimated) account.note("With an estimate or a valuation");
  return account;
}

GainsAccount account_of(const WorkedDisposal& disposal, int tax_year) {
  const auto& [facts, figures] = std::tie(disposal.facts, disposal.figures);
  const bool is_loss = is_negative(figures.before_reliefs);
  GainsAccount account = account_headed_by(facts);
  if (facts.gain) {
    account.start("As entered", figures.before_reliefs + figures.indexation + figures.foreign_tax);
  } else {
    account.start("Proceeds", figures.proceeds);
    account.deduct("Cost", figures.cost);
  }
  account.deduct("Foreign tax", figures.foreign_tax);
  account.deduct("Indexation allowance", figures.indexation);
  if (!facts.reliefs.empty()) account.subtotal("Before reliefs");
  for (const Disposal::Relief& relief : facts.reliefs) {
    account.add(std::string(name_of(relief.kind)), is_loss ? relief.amount : -relief.amount);
  }
  account.add("To whole pounds", mm_buffer(figures.result) - account.total());
  account.add(is_loss ? "Set against gains of the business" : "Losses of the business",
              is_loss ? disposal.netted : -disposal.netted);
  const std::string claim = std::string(name_of(facts.claim, tax_year)) + " on " + pounds(disposal.claimed);
  account.deduct(claim, disposal.four_ninths);
  account.close(is_loss ? "Loss" : "Gain");
  if (is_positive(disposal.claimed) && is_zero(disposal.four_ninths)) account.note(claim);
  return account;
}

GainsAccount taxable_gains(const YearOfGains& year) {
  GainsAccount account("Gains of the year");
  account.start("Gains", year.gains);
  account.add("Attributed gains", year.attributed.gain);
  account.deduct("Losses of the year", year.losses_used.of_year);
  account.deduct("Trading losses", year.losses_used.of_trade);
  account.deduct("Losses brought forward", year.losses_used.earlier);
  for (const WorkedDisposal& disposal : year.disposals) {
    account.deduct(strprintf("Taper relief of %g%% on %s", 100 - disposal.percent_chargeable,
                             pounds(disposal.gain_after_losses()).c_str()),
                   disposal.gain_after_losses() - disposal.tapered_gain);
  }
  account.add("Attributed gains", year.attributed_gains_apart());
  account.subtotal("Net gains");
  account.deduct("Annual exempt amount", smaller(year.facts.exempt_amount, account.total()));
  account.close("Taxable gains");
  return account;
}

GainsAccount tax_on_gains(const PersonalTax::ClientGains& gains, const GainsTax& tax) {
  mm_buffer credit, paid;
  for (const WorkedDisposal& disposal : gains.year.disposals) {
    credit += disposal.credit_allowed();
    paid += disposal.facts.tax_paid.value_or(0);
  }
  GainsAccount account("Tax");
  if (tax.bands.empty()) account.start("On the gains", {});
  for (const GainsTax::Band& band : tax.bands) {
    account.start(strprintf("%s at %g%%", pounds(band.gains).c_str(), band.percent), band.tax);
  }
  account.add("Rounding of the working sheet", tax.rounding);
  account.add("Liability for trusts abroad", gains.entered.get_LiabilityOfForeignTrusts());
  account.add("Adjustment", larger(gains.entered.get_Adjustment(), minus(account.total())));
  account.deduct("Foreign tax credit relief", smaller(credit, account.total()));
  if (is_positive(paid)) account.subtotal("Tax of the year");
  account.deduct("Charged on returns during the year", paid);
  account.close(is_negative(account.total()) ? "Capital Gains Tax overpaid" : "Capital Gains Tax due");
  return account;
}

GainsAccount losses(const YearOfGains& year) {
  GainsAccount account("Losses");
  account.add("Brought forward", year.facts.earlier_losses);
  account.add("Of the year", year.losses);
  account.deduct("Set against income", year.facts.losses_against_income);
  account.deduct("Set against the income of the year before", year.facts.losses_against_earlier_income);
  account.deduct("Set against gains", year.losses_used.of_year + year.losses_used.earlier);
  account.close("Losses carried forward");
  return account;
}

}  // namespace

GainsTax gains_tax_of_last_run(std::int32_t client_id, int tax_year) {
  std::map<double, GainsTax::Band> by_rate;
  walk_return_records(tax_band::layout(), client_id, tax_band::kRecord, [&](const Key&, Record& stored) {
    if (is_zero(stored.money(tax_band::kGains))) return true;
    GainsTax::Band& band = by_rate[stored.real(tax_band::kPercent)];
    band.percent = stored.real(tax_band::kPercent);
    band.gains += stored.money(tax_band::kGains);
    band.tax += stored.money(tax_band::kTaxOnGains);
    return true;
  });
  GainsTax tax;
  for (const auto& [percent, band] : by_rate) tax.bands.push_back(band);
  tax.due =
      tax_year < kFirstYearOfNewReturn ? GetWorksheetCapitalGainsTax() : mm_buffer(result_figure(Result::kGainsTaxDue));
  if (TaxByBandsRecord by_bands; tax_year < kFirstYearOfWorksheets && read_result(by_bands)) {
    const mm_buffer difference = tax.due - by_bands.gains_tax;
    if (std::abs(difference.amount) < 1) tax.rounding = difference;
  }
  return tax;
}

std::optional<GainsStatement> capital_gains_statement(const PersonalTax::ClientGains& gains, const GainsTax& tax,
                                                      int tax_year) {
  const YearOfGains& year = gains.year;
  const GainsAccount taxable = taxable_gains(year), due = tax_on_gains(gains, tax);
  mm_buffer in_bands;
  for (const GainsTax::Band& band : tax.bands) in_bands += band.gains;
  // A few pence of gains bear no tax, and have no band.
  const bool bands_hold_gains = std::abs((in_bands - taxable.total()).amount) < 1;
  if (!bands_hold_gains || !is_equal(not_below_zero(due.total()), tax.due)) return std::nullopt;

  GainsStatement statement;
  for (const WorkedDisposal& disposal : year.disposals) statement.push_back(account_of(disposal, tax_year));
  statement.push_back(taxable);
  statement.push_back(due);
  if (is_positive(year.losses + year.facts.earlier_losses)) statement.push_back(losses(year));
  for (const std::string& trust : {gains.entered.get_UKTrustName(), gains.entered.get_OtherTrustName()}) {
    if (gains.entered.get_AttribGains() && !trust.empty()) statement.emplace_back("Gains attributed by").note(trust);
  }
  if (gains.entered.get_AddInfoYN()) statement.emplace_back("Notes").note(gains.entered.get_AdditionalInfo());
  return statement;
}

GainsStatement foreign_tax_statement(const YearOfGains& year) {
  GainsStatement statement;
  GainsAccount all("All gains");
  for (const WorkedDisposal& disposal : year.disposals) {
    const Disposal& facts = disposal.facts;
    if (is_zero(facts.foreign_tax)) continue;
    GainsAccount& account = statement.emplace_back(account_headed_by(facts));
    account.note("Gain under UK rules " + pounds(disposal.gain));
    account.start("Foreign tax paid", facts.foreign_tax);
    account.deduct(is_zero(facts.foreign_tax_credit) ? "Taken off the gain" : "Not claimed",
                   facts.foreign_tax - facts.foreign_tax_credit);
    account.deduct("Above the tax on the gain", disposal.credit_above_tax);
    account.close("Credit claimed");
    all.add(facts.asset, disposal.credit_allowed());
  }
  all.close("Foreign tax credit relief claimed");
  if (!statement.empty()) statement.push_back(all);
  return statement;
}

}  // namespace quay
