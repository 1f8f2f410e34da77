#include "reports/tax_computation/before_2000.h"

#include <cmath>
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/client/current_client.h"
#include "platform/text/text.h"
#include "records/fields/capital_gains.h"
#include "records/fields/main_return.h"
#include "records/fields/ministers.h"
#include "records/fields/working_sheets.h"
#include "records/session_files.h"
#include "reports/computation_report.h"
#include "reports/layouts.h"
#include "reports/report_frame.h"
#include "rules/rates.h"
#include "rules/tax_years.h"
#include "session/progress_update.h"
#include "worksheets/amounts.h"
#include "worksheets/results.h"
#include "worksheets/run_records.h"
#include "worksheets/worksheets.h"

namespace quay {
namespace {

struct Line {
  std::string_view caption;
  mm_buffer amount;
};

struct Printed {
  bool any = false;
  mm_buffer total;
};

// The working sheet rounds each of its taxes up, and the bands cut theirs.
bool differ(const mm_buffer& a, const mm_buffer& b) {
  constexpr double kRounding = 0.05;
  return is_above(std::abs((a - b).amount), kRounding);
}

class Computation {
 public:
  Computation(const WorkingSheetFigures& figures, const TaxDuePaymentsRecord& due)
      : tax_year_(current_client().tax_year),
        report_(report_of_current_year()),
        figures_(figures),
        due_(due),
        bands_(read_run_records(tax_band::layout(), tax_band::kRecord)) {}

  void print() {
    const ReportColumns columns(report_, kComputationColumns);
    const mm_buffer income = print_income();
    const mm_buffer chargeable = print_allowances(print_net_income(income));
    mm_buffer tax = print_tax_borne();
    tax -= print_rate_restricted_relief(tax);
    tax -= print_other_relief(tax);
    const mm_buffer overall = print_liability(tax);
    print_band_adjustments(1, "lower");
    print_band_adjustments(2, "basic");
    compare_with_working_sheet(chargeable, overall);
  }

 private:
  Printed print_lines(int column, std::initializer_list<Line> lines) {
    Printed printed;
    for (const Line& line : lines) {
      ComputationLine shown{.caption = line.caption};
      (column == kFirstMoney ? shown.first : shown.second) = line.amount;
      printed.any |= report_.PrintLineTwoDecimals(shown);
      printed.total += line.amount;
    }
    return printed;
  }

  void print_total(const mm_buffer& total, std::string_view caption = {}, std::string_view format = kPence) {
    report_.PrintLine({.caption = caption, .second = total, .even_zero = true}, format);
  }

  mm_buffer print_income() {
    const KeptTogether block(report_);
    const WorkingSheetFigures& f = figures_;
    const Record ministers = read_run_record(ministers_page::layout(), ministers_page::kRecord);
    const mm_buffer minister =
        ministers.money(ministers_page::kTaxableIncome) - ministers.money(ministers_page::kTaxableLumpSum);
    report_.set_title("Income");
    print_lines(kFirstMoney, {{"Employment", f.employment - minister},
                              {"Ministers", minister},
                              {"Share schemes", f.share_schemes},
                              {"Self employment", f.self_employment},
                              {"Partnership", f.partnership},
                              {"Land and property", f.property},
                              {"Foreign income", f.foreign - f.foreign_policy_gains},
                              {"Foreign life assurance policy gains", f.foreign_policy_gains},
                              {"Trusts, settlements and estates", f.trusts},
                              {"Lloyds underwriters", f.lloyds},
                              {"Lloyds dividends", f.lloyds_dividends},
                              {"UK savings and investments", f.savings},
                              {"UK Pension and state benefits", f.pensions},
                              {"Maintenance & alimony", f.maintenance_received},
                              {"UK life assurance policy gains", f.policy_gains},
                              {"Other income", f.other_income + f.pension_refunds}});
    print_total(f.total_income);
    return f.total_income;
  }

  // Payments that had basic rate relief when they were made aren't here: they widen the basic rate band.
  mm_buffer print_net_income(const mm_buffer& income) {
    const KeptTogether block(report_);
    const WorkingSheetFigures& f = figures_;
    report_.set_title("Deductions");
    const Printed deductions = print_lines(kFirstMoney, {{"Pension payments", f.pension_payments_made_gross},
                                                         {"Interest on qualifying loans", f.loan_interest},
                                                         {"Maintenance or alimony paid", f.maintenance_paid},
                                                         {"Other deductions and annuities", f.covenants_and_gifts},
                                                         {"Losses and post-cessation expenses", f.losses},
                                                         {"Trade union etc. payments", f.death_benefit_payments},
                                                         {"Lloyds underwriter losses", f.lloyds_losses}});
    print_total(minus(deductions.total));
    report_.underline({kSecondMoney});
    print_total(income - deductions.total);
    return income - deductions.total;
  }

  mm_buffer print_allowances(const mm_buffer& net_income) {
    const KeptTogether block(report_);
    const WorkingSheetFigures& f = figures_;
    report_.set_title("Allowances");
    const Printed allowances = print_lines(
        kSecondMoney,
        {{"Personal allowance", minus(f.personal_allowance)},
         {"Age related allowance", minus(f.age_addition)},
         {"Blind persons relief", minus(f.full_blind_persons_allowance)},
         {"Wifes transitional allowance", minus(f.wifes_transitional_allowance)},
         {is_positive(f.blind_persons_transfer) ? "BPA transferred from partner" : "BPA transferred to partner",
          minus(f.blind_persons_transfer)}});
    const mm_buffer chargeable = not_below_zero(net_income + allowances.total);
    if (allowances.any) {
      report_.underline({kSecondMoney});
      print_total(chargeable, {}, kPenceWithSign);
    }
    report_.double_underline({kSecondMoney});
    report_.blank_line();
    return chargeable;
  }

  mm_buffer print_tax_borne() {
    using namespace tax_band;
    const KeptTogether block(report_);
    report_.set_title("Tax Borne");
    report_.print_title();
    mm_buffer tax;
    for (const Record& band : bands_) {
      if (band.integer(kNumber) != 1 && !IsMegaSet(band.money(kIncome))) continue;
      report_.Print("@%um %@ %s%% @%um\n", kCaption, band.money(kIncome),
                    shows_pence(band.money(kIncome), current_client().tax_year) ? kPence : kPounds,
                    strprintf("%g", band.real(kPercent)), kSecondMoney, band.money(kTaxOnIncome), kPence);
      tax += band.money(kTaxOnIncome);
    }
    report_.underline({kSecondMoney});
    print_total(tax);
    return tax;
  }

  mm_buffer print_relief(std::string_view caption, const mm_buffer& amount, double percent) {
    if (is_zero(amount)) return {};
    const mm_buffer relief = tax_at(amount, percent);
    report_.print_title();
    report_.Print("@%s %um %@ %s %%@%um\n", kCaption, caption, amount, kPence, strprintf("%g", percent), kFirstMoney,
                  relief, kPence);
    return relief;
  }

  mm_buffer print_rate_restricted_relief(const mm_buffer& tax) {
    using namespace main_return_page;
    const KeptTogether block(report_);
    const WorkingSheetFigures& f = figures_;
    const RatesData rates = GetRates(tax_year_);
    const double couples_rate = rates.GetMiscellaneous().married_couples_relief_percent;
    const double loan_rate = tax_year_ < kFirstYearOfOwnRateForHomeLoans
                                 ? couples_rate
                                 : rates.GetMiscellaneous().loan_interest_relief_percent;
    const double investment_rate = rates.GetTaxPercents()[kVentureCapitalTrustRelief];
    const Record claims = read_run_record(reliefs_layout(), main_return_page::kRecord);

    report_.set_title("Rate restricted relief");
    mm_buffer relief = print_relief("Married couples allowance", f.full_married_couples_allowance, couples_rate);
    relief += print_relief(
        is_positive(f.married_couples_transfer) ? "MCA transferred from partner" : "MCA transferred to partner",
        f.married_couples_transfer, couples_rate);
    relief += print_relief("MCA abatement", minus(f.married_couples_abatement), couples_rate);
    relief += print_relief("Additional personal allowance", f.additional_personal_allowance, couples_rate);
    relief += print_relief("Widow's bereavement allowance", f.widows_bereavement_allowance, couples_rate);
    relief += print_relief("Interest on loans", claims.money(kHomeLoanInterest), loan_rate);
    relief += print_relief("Maintenance and alimony", f.maintenance_relieved, couples_rate);
    const mm_buffer in_trusts = within_scheme_limit(claims.money(kVctSubscriptions), "venture_capital_trust", rates);
    relief += print_relief("Venture capital trust", in_trusts, investment_rate);
    relief += print_relief("Enterprise investment scheme", f.investments - in_trusts, investment_rate);
    relief += print_lines(kFirstMoney, {{"Unused relief", minus(excess(relief, tax))}}).total;
    if (!is_zero(relief + f.full_married_couples_allowance + f.restricted_allowances + f.investments +
                 due_.loan_interest_relief)) {
      print_total(minus(relief));
    }
    return relief;
  }

  mm_buffer print_other_relief(const mm_buffer& tax) {
    const KeptTogether block(report_);
    const mm_buffer top_slicing = GetTopSlicingResults().relief;
    const mm_buffer all = top_slicing + figures_.notional_tax + due_.foreign_tax_credit + due_.relief_by_limit;
    report_.set_title("Other relief");
    const Printed relief = print_lines(kFirstMoney, {{"Top slicing relief", top_slicing},
                                                     {"Notional tax", figures_.notional_tax},
                                                     {"Foreign tax credits", due_.foreign_tax_credit},
                                                     {"Tax above the limit for non-residents", due_.relief_by_limit},
                                                     {"Non refundable tax", minus(excess(all, tax))}});
    report_.set_title({});
    if (relief.any) {
      print_total(minus(relief.total));
      report_.blank_line();
    }
    return relief.total;
  }

  // Answers what is left to pay after all.
  mm_buffer print_liability(mm_buffer total) {
    const KeptTogether block(report_);
    total +=
        print_lines(kSecondMoney, {{"Tax retained", due_.tax_relieved_at_source}, {"Class 4 NIC", figures_.class_4}})
            .total;
    print_total(minus(figures_.tax_deducted), "Tax deducted at source & tax credits");
    const mm_buffer in_codes = due_.underpayments_in_tax_code - due_.underpayment_for_later_code;
    total += print_lines(kSecondMoney, {{"PAYE adjustments", in_codes}}).total - figures_.tax_deducted;
    TruncatePence(total);
    if (!differ(total, due_.balance))
      total += print_lines(kSecondMoney, {{"Rounding of the working sheet", due_.balance - total}}).total;

    const std::initializer_list<Line> further = {
        {"Capital gains tax", GetWorksheetCapitalGainsTax()},
        {"Tax underpaid from earlier years", due_.earlier_years_underpaid},
        {"Tax overpaid from earlier years", minus(due_.earlier_years_overpaid)},
        {"Tax paid on account", minus(due_.paid_on_account)},
        {"Tax already refunded", due_.already_refunded}};
    mm_buffer overall = total;
    for (const Line& line : further) overall += line.amount;
    report_.underline({kSecondMoney});
    print_total(total, is_negative(total) ? "Total refund" : "Total liability",
                is_equal(total, overall) ? kPenceWithSign : kPence);
    if (print_lines(kSecondMoney, further).any) {
      report_.underline({kSecondMoney});
      print_total(overall, is_negative(overall) ? "Overall refund" : "Overall liability", kPenceWithSign);
    }
    report_.double_underline({kSecondMoney});
    report_.Print("\n\n");
    return overall;
  }

  void print_band_adjustments(int number, const std::string& name) {
    std::vector<Record> adjustments = read_run_records(band_adjustment::layout(), band_adjustment::kRecord);
    std::erase_if(adjustments, [&](const Record& made) { return made.integer(band_adjustment::kBand) != number; });
    if (adjustments.empty()) return;

    const KeptTogether block(report_);
    const Record& band = bands_.at(static_cast<std::size_t>(number - 1));
    report_.set_title(strprintf("Adjustments to %s rate (%g%%) band", name.c_str(), band.real(tax_band::kPercent)));
    print_lines(kFirstMoney, {{upper_case(name) + " RATE BAND", band.real(tax_band::kSizeBeforeAdjustments)}});
    for (const Record& made : adjustments) {
      print_lines(kFirstMoney, {{made.text(band_adjustment::kReason), made.money(band_adjustment::kAmount)}});
    }
    report_.underline({kFirstMoney});
    report_.PrintLineTwoDecimals({.first = band.real(tax_band::kSize), .even_zero = true});
    report_.double_underline({kFirstMoney});
  }

  void compare_with_working_sheet(const mm_buffer& chargeable, const mm_buffer& overall) {
    const KeptTogether block(report_);
    if (!figures_.has_policy_gains && !figures_.has_gains && differ(figures_.taxable_income, chargeable)) {
      report_.Print("The chargeable income calculated by the TCWS and this computation do not agree\n");
      report_.Print("Calculation worksheet chargeable income: %um\n", figures_.taxable_income, kPoundsWithSign);
    }
    if (const mm_buffer balance = due_.balance_payable - due_.balance_repayable; differ(balance, overall)) {
      report_.Print(
          "The overall liability calculated by this computation and the calculation worksheet do not agree\n");
      report_.Print("Calculation worksheet overall liability: %um\n", balance, kPenceWithSign);
    }
  }

  const int tax_year_;
  ComputationReport report_;
  const WorkingSheetFigures figures_;
  const TaxDuePaymentsRecord due_;
  const std::vector<Record> bands_;
};

}  // namespace

std::function<void(const ReportOptions&)> tax_computation_before_2000() {
  WorkingSheetFigures figures;
  TaxDuePaymentsRecord due;
  if (!read_result(figures) || !read_result(due)) return {};
  return [figures, due](const ReportOptions& options) {
    head_pages("Personal Tax Computation", print_pound_signs);
    Computation(figures, due).print();
    update_cpt_latestX(CPT_COMP, {current_client().client_id, current_client().tax_year, options.status});
  };
}

}  // namespace quay
