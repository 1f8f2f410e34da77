#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/money/money.h"
#include "records/clients.h"

namespace PersonalTax {

namespace Data {
class TemporaryForeignData;
}

// A filing test says that HMRC would refuse the return or tax it wrongly, and the user was told or asked.
class ReturnAbortedException : public std::runtime_error {
 public:
  // After the first the later pages are still filled, so that the user hears of all that stands in the way.
  enum Action { kRefused = 0, kSpecialCase56 = 9, kSpecialCase57 = 10, kSpecialCase59 = 11 };
  explicit ReturnAbortedException(Action action)
      : std::runtime_error("The return was not produced: it can't be filed online as it stands."), action_(action) {}
  Action action() const { return action_; }

 private:
  Action action_;
};

struct PartnershipLossFlags {
  bool overlapReliefUsed = false, lossSetOffAgainstOtherIncome = false;
};

// Fills a client's return of a tax year from 2008 into the entry store, from the figures of the last run, whose return
// data must still be open (ConnectHelper).
//
//   const auto filler = PersonalTaxReturn::Create(2025);
//   filler->Initialise(client, 2025, true);
//   if (!filler->Fill()) ... filler->obstacles() ...
class PersonalTaxReturn {
 public:
  static std::unique_ptr<PersonalTaxReturn> Create(int tax_year);
  virtual ~PersonalTaxReturn() = default;

  // `internet`: for filing online, with HMRC's characters, lengths and filing tests. Otherwise for paper.
  void Initialise(const quay::PMCO_INT_REF& client, int tax_year, bool internet);
  // False when the return is not produced: what the store holds then is not the whole of it.
  bool Fill();
  const std::vector<std::string>& obstacles() const { return m_obstacles; }  // in words for the user
  // Whether the figures of the last run, which was of this client and year, need the page SA101.
  static bool AdditionalInfoFormRequired(const quay::PMCO_INT_REF& client, int tax_year);

  virtual void FillSA109();  // residence
  virtual bool IsClaimingRemittanceBasis() const;

  // For the pages.
  std::string cleanupString(const std::string& text) const;
  std::string cleanupString(const std::string& text, std::size_t most_characters) const;  // cuts only online
  // The same for a name, which online loses its accents but none of its letters.
  std::string cleanupName(const std::string& name, std::size_t most_characters) const;
  static std::string formatFBI_date(quay::DayNumber day) { return quay::iso_date(day); }
  static std::string TaxYearString(int tax_year);  // "2024-25"
  // A note in the main return's space for other information. Nothing for an empty text.
  void AddInfo(const std::string& title, const std::string& text);
  // The return will not be produced; the page may go on. `why` says what to mend.
  void refuse(std::string why) { m_obstacles.push_back(std::move(why)); }

  // HMRC's exclusions and special cases: filing_tests.cpp. Each acts online and in its own years only, and throws
  // ReturnAbortedException unless the user may go on and does.
  struct Special56_57TestData {
    double changeOfAccountingPracticeAdjustment = 0, averagingAdjustment = 0, adjustedProfit = 0;
    double transitionPartProfitOrLoss = 0, transitionPartOverlapRelief = 0, lossBroughtForwardUsed = 0;
  };
  void TestPartnershipLossEarlierYearsOffsetExclusion(double adjusted_profit, double loss_brought_forward_used,
                                                      double loss_carried_back) const;
  void TestUKlandPropertyLossBfwdExceedsOtherIncomeIncExclusion(double loss_set_off, double profit_or_loss,
                                                                double basis_adjustment,
                                                                double loss_brought_forward) const;
  void TestSpecial56(const Special56_57TestData& figures) const;
  void TestSpecial57(const Special56_57TestData& figures) const;
  void TestSpecial59(double overlap_relief_on_dividends) const;
  void TestExclusion129() const;
  void TestTaxExceedsPropertyIncExclusion() const;
  void TestTaxExceedsPropertyIncExclusionPriorTo2012Changes() const;
  void TestSpecial26(double lease_premiums, double wear_and_tear, double rents) const;
  void TestForgnTaxAgainstForgnPropIncExclusion(const Data::TemporaryForeignData& property,
                                                double loss_to_carry_forward) const;
  void TestNonResidentForeignDividendsExcludedIncomeExclusion() const;
  void TestEstateIncomeDividendExclusion(double estate_dividends) const;
  void TestTaxDueOnTrustIncNonResExclusion(double discretionary_payments) const;
  void TestNonResidentTaxExcludedIncomeTRU12Exclusion() const;
  void TestCGTCapitalLossOffsetAgainstOtherIncomeExclusion() const;
  bool TestSpecial50() const;  // shows nothing

  quay::PMCO_INT_REF m_clientRef;
  int m_taxYear = 0;
  quay::DayNumber m_taxYearStart = quay::kNoDate, m_taxYearEnd = quay::kNoDate;
  bool m_internetReturn = false;
  struct ClientData {
    std::string full_name, tax_reference;
  } m_clientData;

  // What the pages leave for each other. Fill begins with none of it.
  std::string m_additionalInfo;
  bool m_nicEntriesWritten = false;  // Class 2 and Class 4 stand on one page only
  // The maps are by the number of the involvement.
  std::map<std::int32_t, double> m_contractorDeductionsByInvolvement;
  std::map<std::int32_t, PartnershipLossFlags> m_selfEmploymentLossFlags, m_fullPartnershipLossFlags,
      m_shortPartnershipLossFlags;
  double m_chargeableEventGains = 0;  // one year's part, of several life policies together

 private:
  void begin();
  bool fill_pages();

  std::vector<std::string> m_obstacles;
};

// From 2009 the remittance basis is claimed on the residence pages.
class PersonalTaxReturn2009 : public PersonalTaxReturn {
 public:
  void FillSA109() override;
  bool IsClaimingRemittanceBasis() const override;
};

}  // namespace PersonalTax
