#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/records/record.h"
#include "records/clients.h"
#include "rules/trades/class_4.h"
#include "store/national_insurance.h"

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
// partnerships: its return data must still be open. Its figures hold after Reset, the three Init operations,
// CalcChargeableProfit and CalcC4Amounts, in this order. They are 0 for a year that isn't the client's last run. Other
// modules of the suite use it too.
class CalcClass4Nic {
 public:
  explicit CalcClass4Nic(std::int32_t client_id = -1, int tax_year = -1)
      : client_{PMCO_INT_REF::kClient, client_id}, tax_year_(tax_year) {}
  void set_ClientNo(std::int32_t client_id) { client_.id = client_id; }
  void set_TaxYear(int tax_year) { tax_year_ = tax_year; }

  void Reset();  // leaves the list of involvements as it is
  void InitSelfEmpFigures();
  void InitLloydsFigures();
  void InitPartnerFigures();
  void CalcChargeableProfit();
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
  bool GetIsNonResident() const { return figures_.non_resident; }
  double GetTotalProfit() const { return figures_.charge.above_lower_limit; }
  double GetChargeableBasic() const { return figures_.charge.at_main_rate; }
  double GetChargeableAdditional() const { return figures_.charge.at_additional_rate; }
  double GetBasicCharge() const { return figures_.charge.main; }
  double GetAdditionalCharge() const { return figures_.charge.additional; }
  const std::vector<EMPLOYMENTDETAILS>& GetEmpContainer() const { return figures_.businesses; }
  double lloyds_profit() const { return figures_.lloyds_profit; }

  // Of the sole trades together.
  double GetSelfEmpProfit() const { return figures_.sole_trades.profit; }
  double GetSelfEmpTaxableProfit() const { return figures_.sole_trades.taxable_profit; }  // without transition profit
  double GetSelfEmpAdjCashBasis() const { return figures_.sole_trades.change_of_basis; }
  double GetSelfEmpSpreadTransitionProfitTreatedAsArising() const { return figures_.sole_trades.transition_profit; }
  double GetSelfEmpLossBroughtForwardUsedAgainstSpreadTransitionProfit() const {
    return figures_.sole_trades.loss_against_transition_profit;
  }
  double GetSelfEmpAmountClaimedFIGRegime() const { return figures_.sole_trades.under_foreign_income_claim; }
  double GetSubContractors() const { return figures_.sole_trades.deducted_by_contractors; }
  double GetTaxOffTradeIncome() const { return figures_.sole_trades.other_tax_deducted; }

  double GetPartAdjCashBasis() const { return figures_.partnerships_change_of_basis; }
  double GetLossOffset() const { return figures_.loss_offset; }

  // For whoever prints the pages of several partnerships, of which only the first has the boxes.
  bool IsFirstPartner() const { return !figures_.first_partner_done; }
  void DoneFirstPartner() { figures_.first_partner_done = true; }

  void reset_InvolvementTotalOffsetList() { involvements_.clear(); }
  // The setters do nothing for an involvement that isn't in the list, and the getters answer false.
  void set_InvolvementTotalOffsetFullFormsRequired(std::int32_t number, bool on);
  void set_InvolvementTotalOffsetTradingAllowanceClaimed(std::int32_t number, bool on);
  void set_InvolvementTotalOffsetTradingAllowanceFormsRequired(std::int32_t number, bool on);
  bool get_InvolvementTotalOffsetFullFormsRequired(std::int32_t number) const;
  bool get_InvolvementTotalOffsetTradingAllowanceFormsClaimed(std::int32_t number) const;
  bool get_InvolvementTotalOffsetTradingAllowanceFormsRequired(std::int32_t number) const;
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
  double change_of_basis() const { return GetSelfEmpAdjCashBasis() + GetPartAdjCashBasis(); }
  int count_pages(bool full) const;
  InvolvementTotalOffset entry_of(std::int32_t number) const;  // an empty one when it isn't in the list
  void set_flag(std::int32_t number, bool InvolvementTotalOffset::*flag, bool on);

  struct SoleTradeTotals {
    double profit = 0;
    double taxable_profit = 0;
    double change_of_basis = 0;
    double transition_profit = 0;
    double loss_against_transition_profit = 0;
    double under_foreign_income_claim = 0;
    double deducted_by_contractors = 0;
    double other_tax_deducted = 0;
  };
  struct Figures {
    Class4NicPage page = Class4NicPage::kAny;
    bool has_clients_details = false;
    bool pensioner = false, exempt_by_age = false, non_resident = false;
    bool excepted = false, deferred = false, first_partner_done = false;
    SoleTradeTotals sole_trades;
    double lloyds_profit = 0, partnerships_profit = 0, partnerships_change_of_basis = 0;
    double loss_offset = 0, entered_adjustment = 0, adjusted_profit = 0;
    std::map<std::int32_t, double> catch_up_charges;  // by involvement
    std::vector<EMPLOYMENTDETAILS> businesses;
    Class4Charge charge;
  };
  PMCO_INT_REF client_;
  int tax_year_;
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
// Once the tax is known: whoever didn't say the sex counts as a man.
void warn_of_contributions_as_a_man();

// Class 2 as the tax rules of the last run worked it out. Its amounts are 0 for any but the current client and year.
class CalcClass2Nic {
 public:
  CalcClass2Nic(std::int32_t client_id, int tax_year);
  static PersonalTax::Data::Class4NICData GetData(std::int32_t client_id, int tax_year);  // the client's settings
  const mm_buffer& get_TotalProfits() const { return total_profits_; }
  const mm_buffer& get_NicDue() const { return due_; }
  bool get_VoluntaryPayments() const { return is_voluntary_; }

 private:
  mm_buffer total_profits_;
  mm_buffer due_;
  bool is_voluntary_ = false;
};

// For which the current client can pay Class 2, at least voluntarily.
bool has_weeks_of_class_2();
// One that gives the current client the whole year.
bool has_job_for_state_pension();

}  // namespace quay
