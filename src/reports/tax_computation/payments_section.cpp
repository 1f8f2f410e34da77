#include <cmath>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/repayment_account.h"
#include "platform/text/text.h"
#include "reports/tax_computation/sections.h"
#include "rules/tax_years.h"
#include "worksheets/amounts.h"
#include "worksheets/marriage_allowance_status.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

// What the client owes for the year, and what of it is settled already or elsewhere.
struct YearAccount {
  mm_buffer tax;  // without gains tax
  mm_buffer gains_tax;
  mm_buffer already_refunded, earlier_years_underpaid;
  mm_buffer earlier_years_overpaid;
  mm_buffer first_payment, second_payment;  // on account of the year
  mm_buffer reclaimed_now;
  mm_buffer through_tax_code;

  mm_buffer owed() const { return tax + gains_tax + already_refunded + earlier_years_underpaid; }
  mm_buffer credits() const {
    return earlier_years_overpaid + first_payment + second_payment + reclaimed_now + through_tax_code;
  }
};

YearAccount account_of_2000(const ComputationYear& year) {
  const TaxDuePaymentsRecord& due = year.due_2000;
  return {due.balance,
          year.gains_tax,
          due.already_refunded,
          due.earlier_years_underpaid,
          due.earlier_years_overpaid,
          due.first_outstanding,
          due.second_outstanding,
          due.reclaimed_now,
          due.collected_through_tax_code};
}

// Online, HMRC collects a balance below the limit through the tax code of a client who has one.
mm_buffer through_tax_code(const ComputationYear& year, const mm_buffer& owed) {
  constexpr double kLimit = 3000;
  if (!year.is_online) {
    return year.has_file ? result_figure(Result::kCollectedThroughATaxCode) : year.payments.collected_through_tax_code;
  }
  if (data_figure(Datum::kUnderpaymentMayGoIntoTheTaxCode) == 0) return year.payments.collected_through_tax_code;
  const mm_buffer left = owed - data_figure(Datum::kPaymentsOnAccountForTheYear) - year.online("niC2Amount");
  return is_positive(left) && is_above(kLimit, left) ? left : 0;
}

YearAccount account_of(const ComputationYear& year, const mm_buffer& total) {
  if (year.tax_year == 2000) return account_of_2000(year);
  const PaymentsResult& payments = year.payments;
  const auto brought_forward = [&](const mm_buffer& offline, std::string_view key) -> mm_buffer {
    return year.is_online ? std::abs(year.online_in({"extensions", "taxBf"}, key)) : offline;
  };
  YearAccount account;
  account.tax = year.has_file ? total - year.gains_tax : year.liability.balance;
  account.gains_tax = year.gains_tax;
  account.already_refunded = year.figure(payments.already_refunded, "taxAlreadyRefunded");
  account.earlier_years_underpaid = brought_forward(payments.earlier_years_underpaid, "unpaidTaxBf");
  account.earlier_years_overpaid = brought_forward(payments.earlier_years_overpaid, "overpaidTaxBf");
  account.first_payment = year.next_year.first_outstanding;
  account.second_payment = year.next_year.second_outstanding;
  account.reclaimed_now = year.next_year.reclaimed_now;
  account.through_tax_code = through_tax_code(year, account.owed());
  return account;
}

// How the client's claim changes the payments of the next year, and its text for the page.
struct ClaimText {
  mm_buffer reduction;  // of the first
  std::string text;
};

ClaimText GetPaymentsOnAccountClaim(const PaymentsOnAccount& charged, int tax_year) {
  const auto claim = find_payments_claim(current_client().client_id, tax_year + 1);
  if (!claim) return {};
  if (!is_above(charged.first, claim->reduced.first) && !is_above(charged.second, claim->reduced.second)) return {};
  const auto change = [](const char* payment, const mm_buffer& from, const mm_buffer& to) {
    return strprintf("%s payment OAC reduced from £%.2f to £%.2f\n", payment, from.amount, to.amount);
  };
  return {charged.first - claim->reduced.first, change("1st", charged.first, claim->reduced.first) +
                                                    change("2nd", charged.second, claim->reduced.second) +
                                                    "\nReason for claim:\n" + claim->reason};
}

std::string payment_status(const mm_buffer& paid, const mm_buffer& due, const char* in_part) {
  if (!is_positive(paid)) return {};
  return is_above(due, paid) ? in_part : "(Paid)";
}

class PaymentsDue {
 public:
  PaymentsDue(ComputationYear& year, const mm_buffer& total)
      : year_(year),
        report_(year.report),
        this_year_(year.tax_year),
        account_(account_of(year, total)),
        next_(next_payments().due),
        claim_(GetPaymentsOnAccountClaim(next_payments().without_claim, year.tax_year)) {}

  AmountsDue print() {
    report_.set_title("Payments due");
    const bool owes_more = print_liabilities();
    const bool has_credits = print_credits();
    balance_ = account_.owed();
    if (owes_more || has_credits) settle_credits();
    if (is_positive(balance_) && !is_positive(next_.first)) {
      print_balancing_payment();
    } else if (!is_positive(next_.first)) {
      if (has_credits || (owes_more && this_year_ > 2000)) print_tax_due();
    } else if (is_negative(balance_)) {
      print_overpayment();
    } else {
      print_payments_on_account(has_credits);
    }
    report_.set_title("");
    return {to_pence(balance_, kTruncate), account_.gains_tax, next_.first, next_.second, account_.owed()};
  }

 private:
  bool line(const std::string& caption, const mm_buffer& figure, bool even_zero = false) {
    return report_.PrintLineTwoDecimals({.caption = caption, .second = figure, .even_zero = even_zero});
  }
  bool credit(const std::string& caption, const mm_buffer& figure) {
    return report_.PrintLineTwoDecimals({.caption = caption, .first = figure});
  }
  void text(const std::string& words) { report_.PrintLineTwoDecimals({.caption = words, .even_zero = true}); }
  void total(const std::string& caption, const mm_buffer& figure, bool even_zero = false) {
    if (line(caption, figure, even_zero)) report_.double_underline({kSecondMoney});
  }
  static std::string years(int first) { return strprintf("%d-%d", first, first + 1); }

  // Only when there is more to settle than the year's tax itself.
  bool print_liabilities() {
    const bool is_needed = !is_equal(account_.owed(), account_.tax) || is_positive(account_.credits()) ||
                           year_.has_marriage_allowance_credit();
    if (!is_needed) return false;
    const std::string this_year = years(this_year_ - 1);
    const bool has_class_4 = is_positive(year_.class_4());
    bool printed = line((has_class_4 ? "Total tax and Class 4 NIC for " : "Total tax for ") + this_year, account_.tax);
    printed |= line(this_year + " Tax already refunded", account_.already_refunded);
    printed |= line("Previous years tax due", account_.earlier_years_underpaid);
    printed |= line("Capital gains tax due", account_.gains_tax);
    return printed;
  }

  bool print_credits() {
    const PaymentsOnAccount paid = GetPaymentsOnAccountMade(current_client().client_id, this_year_);
    bool printed = credit("Previous years overpaid tax", account_.earlier_years_overpaid);
    printed |= print_marriage_allowance();
    printed |= credit(strprintf("Payment on account due 31 January %d  %s", this_year_,
                                payment_status(paid.first, account_.first_payment, "(Part paid)").c_str()),
                      account_.first_payment);
    printed |= credit(strprintf("Payment on account due 31 July %d     %s", this_year_,
                                payment_status(paid.second, account_.second_payment, "(Part  paid)").c_str()),
                      account_.second_payment);
    printed |= credit(years(this_year_) + " tax reclaiming now", account_.reclaimed_now);
    printed |= credit("Amount to be collected via " + years(this_year_ + 1) + " PAYE code", account_.through_tax_code);
    return printed;
  }

  bool print_marriage_allowance() {
    if (!year_.has_marriage_allowance_credit()) return false;
    const mm_buffer received = year_.marriage_allowance_received();
    const mm_buffer reduction = result_figure(Result::kReliefForTheSpousesAllowance);
    constexpr std::string_view kCaptionText = "Marriage Allowance Transfer";
    marriage_allowance_ = marriage_allowance_still_to_come_off();
    if (is_above(reduction, marriage_allowance_)) {
      report_.PrintLineTwoDecimals({.caption = kCaptionText, .first = marriage_allowance_, .even_zero = true});
    } else {
      report_.print_title();
      report_.PrintByCaption(kCaptionText, received, "@%s %um %@ %lf%%@%um\n", kCaption, kCaptionText, received, kPence,
                             year_.percent(kBasicRate), kFirstMoney, reduction, kPence);
    }
    return true;
  }

  void settle_credits() {
    const mm_buffer credits = minus(account_.credits() + marriage_allowance_);
    line("", credits);
    report_.underline({kSecondMoney});
    balance_ += credits;
    balance_ = to_pence(balance_, kTruncate);
  }

  void print_balancing_payment() {
    total(strprintf("Balancing payment due by 31 January %d", this_year_ + 1), balance_, true);
    print_reasons();
  }

  void print_tax_due() {
    total(is_zero(balance_) ? "Tax due" : "Tax refund", balance_, true);
    print_reasons();
  }

  void print_reasons() {
    report_.blank_line();
    if (!is_positive(claim_.reduction)) PrintNoPaymentsOnAccountNote();
    report_.blank_line();
    text(claim_.text);
  }

  void print_payments_on_account(bool has_credits) {
    const std::string next_year = years(this_year_);
    if (is_positive(balance_) || has_credits) {
      line("Balancing payment due for " + years(this_year_ - 1), balance_, true);
    }
    line("1st Payment on account for " + next_year, next_.first);
    report_.underline({kSecondMoney});
    total(strprintf("Total payment due by 31 January %d", this_year_ + 1), balance_ + next_.first);
    print_second_payment();
    text(claim_.text);
  }

  void print_second_payment() {
    report_.blank_line();
    total(strprintf("2nd Payment on account for %s due by 31 July %d", years(this_year_).c_str(), this_year_ + 1),
          next_.second);
    report_.blank_line();
  }

  // Set against the first payment of the next year, unless the Revenue repays it.
  void print_overpayment() {
    const mm_buffer payment = next_.first + balance_;
    const bool may_be_repaid = is_above(-kSmallestRepayment, balance_) && is_positive(payment);
    const std::string caption = may_be_repaid ? "Overpayment *" : "Overpayment";
    if (is_negative(payment)) {
      total(caption, balance_, true);
      report_.blank_line();
      total(strprintf("Payment on account due by 31 January %d", this_year_ + 1), next_.first);
    } else {
      line(caption, balance_);
      line("1st Payment on account for " + years(this_year_), next_.first);
      report_.underline({kSecondMoney});
      total(strprintf("Total payment due by 31 January %d", this_year_ + 1), payment, true);
    }
    print_second_payment();
    text(claim_.text);
    text(may_be_repaid
             ? strprintf("* If the Revenue repays this amount, the payment due on the 31st January %d will be "
                         "£%.2f",
                         this_year_ + 1, next_.first.amount)
             : "");
  }

  // Loans and gains tax are never paid on account.
  mm_buffer due_for_payments_on_account() const {
    if (this_year_ == 2000) return year_.due_2000.balance_for_test;
    if (this_year_ < kFirstYearOfNewReturn || !year_.has_file) return year_.next_year.balance_for_test;
    const mm_buffer paid_by_gains_tax =
        result_figure(Result::kGainsTaxOverpaid) - result_figure(Result::kGainsTaxStillOverpaid);
    const mm_buffer due =
        account_.tax + paid_by_gains_tax - student_loan() - postgraduate_loan() - account_.through_tax_code;
    return this_year_ >= kFirstYearOfClass2InReturn ? due - year_.result(Result::kClass2, "niC2Amount") : due;
  }
  mm_buffer student_loan() const { return year_.result(Result::kStudentLoanRepayment, "studentLoan"); }
  mm_buffer postgraduate_loan() const { return year_.result(Result::kPostgraduateLoanRepayment, "postGradLoan"); }

  std::string ignored_taxes() const {
    const bool gains = !is_zero(account_.gains_tax);
    const bool student = this_year_ >= kFirstYearOfNewReturn && !is_zero(student_loan());
    const bool postgraduate = this_year_ >= kFirstYearOfNewReturn && !is_zero(postgraduate_loan());
    if (!gains && !student && !postgraduate) return {};
    std::string taxes = gains ? "capital gains tax" : "";
    if (gains && (student || postgraduate)) taxes += student && postgraduate ? ", " : " and ";
    if (student && postgraduate) {
      taxes += "student and postgraduate loan repayments";
    } else if (student || postgraduate) {
      taxes += student ? "student  loan repayments" : "postgraduate  loan repayments";
    }
    return "(ignoring " + taxes + ") ";
  }

  void PrintNoPaymentsOnAccountNote() {
    const int threshold = this_year_ < 2009 ? 500 : 1000;
    const std::string next_year = years(this_year_);
    text(is_above(threshold, due_for_payments_on_account())
             ? strprintf("There are no payments on account for %s as the amount due %sis less than £%d",
                         next_year.c_str(), ignored_taxes().c_str(), threshold)
             : "Payments on account for " + next_year +
                   " are not necessary as more than 80% of the tax due has been deducted at source");
  }

  ComputationYear& year_;
  ComputationReport& report_;
  const int this_year_;
  const YearAccount account_;
  const PaymentsOnAccount next_;
  const ClaimText claim_;
  mm_buffer marriage_allowance_;
  mm_buffer balance_;
};

}  // namespace

AmountsDue PrintPaymentsDue(ComputationYear& year, const mm_buffer& total) {
  return PaymentsDue(year, total).print();
}

}  // namespace quay
