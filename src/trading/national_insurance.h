#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/records/record.h"
#include "records/clients.h"
#include "rules/trades/class_4.h"

namespace quay {

// Class 4 stands on one page of the return: the first of these with a profit. The others read 0.
enum class Class4NicPage { kSelfEmployment = 1, kLloyds = 2, kPartnership = 3, kAny = 4 };

struct EMPLOYMENTDETAILS {  // of a trade or a partnership
  std::string name;
  double profit = 0;
};

// What decides between the full and the short pages of a trade.
struct InvolvementTotalOffset {
  std::int32_t involvement = 0;
  bool is_partnership = false;
  double loss_offset = 0;
  double class_4_profit = 0;
  bool full_forms_required = false;
  bool trading_allowance_claimed = false;
  bool trading_allowance_forms_required = false;
};

// The Class 4 National Insurance of a client's year, from the pages that the run wrote for trades, Lloyd's and
// partnerships. Its figures hold after Reset, the three Init operations and CalcC4Amounts, in this order.
class CalcClass4Nic {
 public:
  void set_ClientNo(std::int32_t client_id) { client_.id = client_id; }
  void set_TaxYear(int tax_year) { tax_year_ = tax_year; }

  void Reset();  // leaves the list of involvements as it is
  void InitSelfEmpFigures();
  void InitLloydsFigures();
  void InitPartnerFigures();
  void CalcC4Amounts();

  // From 2016 the total of all pages is that of the tax rules, which know of Class 1 and Class 2.
  mm_buffer GetTotalC4NIC(Class4NicPage page) const;
  mm_buffer GetTotalAdjustment(Class4NicPage page) const;  // what comes off the profits
  bool DefermentApplies(Class4NicPage page) const { return is_shown_on(page) && figures_.deferred; }
  bool ExceptionApplies(Class4NicPage page) const { return is_shown_on(page) && figures_.excepted; }
  bool AutoExceptionApplied() const { return figures_.exempt_by_age || figures_.non_resident; }
  bool is_pensioner() const { return figures_.pensioner; }
  double GetPreAdjustedProfit() const;
  double GetClassOneNicPaid() const;
  const Class4Charge& charge() const { return figures_.charge; }
  const std::vector<EMPLOYMENTDETAILS>& GetEmpContainer() const { return figures_.businesses; }
  double lloyds_profit() const { return figures_.lloyds_profit; }

  struct SoleTradeTotals {
    double profit = 0;
    double taxable_profit = 0;  // without transition profit
    double change_of_basis = 0;
    double transition_profit = 0;
    double loss_against_transition_profit = 0;
    double under_foreign_income_claim = 0;
    double deducted_by_contractors = 0;
    double other_tax_deducted = 0;
  };
  const SoleTradeTotals& sole_trades() const { return figures_.sole_trades; }
  double GetPartAdjCashBasis() const { return figures_.partnerships_change_of_basis; }
  double GetLossOffset() const { return figures_.loss_offset; }

  void reset_InvolvementTotalOffsetList() { involvements_.clear(); }
  InvolvementTotalOffset& involvement(std::int32_t number);  // adds it when it is new
  double GetInvolvementAdjustments(std::int32_t involvement) const;
  // A loss set against income needs the full pages of a trade with a profit, which have the box for the adjustment.
  void CheckInvolvementTotalOffsetFullFormsProperties();
  bool has_pages(const InvolvementTotalOffset& sole_trade, bool full) const;
  int get_InvolvementTotalOffsetFullFormsCount() const { return count_pages(true); }
  int get_InvolvementTotalOffsetShortFormsCount() const { return count_pages(false); }

 private:
  bool is_shown_on(Class4NicPage page) const { return page == Class4NicPage::kAny || page == figures_.page; }
  void claim_page(Class4NicPage page, double profit);
  void take_details(const Record& details);
  void take_details_of_business(std::int32_t involvement, bool is_partnership);
  void add_basis_period(const Record& page, std::int32_t involvement);
  void add_partnership(const Record& page, std::int32_t involvement);
  double change_of_basis() const { return sole_trades().change_of_basis + GetPartAdjCashBasis(); }
  int count_pages(bool full) const;

  struct Figures {
    Class4NicPage page = Class4NicPage::kAny;
    bool has_clients_details = false;
    bool pensioner = false, exempt_by_age = false, non_resident = false;
    bool excepted = false, deferred = false;
    SoleTradeTotals sole_trades;
    double lloyds_profit = 0, partnerships_profit = 0, partnerships_change_of_basis = 0;
    double loss_offset = 0, entered_adjustment = 0;
    std::map<std::int32_t, double> catch_up_charges;  // by involvement
    std::vector<EMPLOYMENTDETAILS> businesses;
    Class4Charge charge;
  };
  PMCO_INT_REF client_{PMCO_INT_REF::kClient, 0};
  int tax_year_ = 0;
  Figures figures_;
  std::vector<InvolvementTotalOffset> involvements_;
};

// The one that the run fills, set to the current client and tax year.
CalcClass4Nic& GetC4nicObject();
inline mm_buffer class_4_total() {
  return GetC4nicObject().GetTotalC4NIC(Class4NicPage::kAny);
}

// The run's step: works Class 4 out, and hands the trades' figures to the tax rules.
void compute_class_4();

// Class 2 as the tax rules of the last run worked it out. Its amounts are 0 for any but the current client and year.
class CalcClass2Nic {
 public:
  CalcClass2Nic(std::int32_t client_id, int tax_year);
  const mm_buffer& get_TotalProfits() const { return total_profits_; }
  const mm_buffer& get_NicDue() const { return due_; }
  bool get_VoluntaryPayments() const { return is_voluntary_; }

 private:
  mm_buffer total_profits_;
  mm_buffer due_;
  bool is_voluntary_ = false;
};

}  // namespace quay
