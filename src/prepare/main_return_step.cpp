#include "prepare/main_return_step.h"

#include "engine/client/current_client.h"
#include "engine/client/year_records.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "engine/output/warnings.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "prepare/hooks.h"
#include "prepare/other_income.h"
#include "prepare/pensions/other_pensions.h"
#include "prepare/pensions/state_benefits.h"
#include "prepare/reliefs/charitable_giving.h"
#include "prepare/reliefs/pension_contributions.h"
#include "prepare/reliefs/reliefs.h"
#include "prepare/savings/dividends.h"
#include "prepare/savings/life_policies.h"
#include "prepare/savings/savings_interest.h"
#include "prepare/year_sources.h"
#include "records/fields/calculation_details.h"
#include "records/fields/main_return.h"
#include "records/fields/repayment.h"
#include "records/fields/savings.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/additional_information.h"
#include "store/residence.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

constexpr MainReturnSubStep kSubSteps[] = {
    {PrepareBoxes10_1To10_4},
    {PrepareBoxes10_5To10_7},
    {PrepareNationalSavingsBoxes},
    {PrepareBoxes10_12To10_14},
    {PrepareDividends},
    {PreparePensionsAndBenefits},
    {PrepareOtherPensions},
    {PrepareBoxes12_1To12_3},
    {PrepareLifePolicyGains},
    {PrepareBoxes12_6To12_8},
    {PrepareBoxes12_10To12_12},
    {PrepareOtherIncome},
    {PreparePensionContributions},
    {PrepareBox15_1},
    {PrepareBox15_2},
    {PrepareLoanInterest},
    {PrepareMaintenancePayments},
    {PrepareVctSubscriptions},
    {PrepareEisSubscriptions},
    {PrepareSeisSubscriptions},
    {.prepare = PrepareSocialInvestmentRelief, .last_tax_year = 2023},
    {PrepareAnnualPaymentsAndGifts},
    {PrepareGiftAid},
    {PrepareOtherLosses},
    {PrepareDeathBenefitPayments},
    {.prepare = PrepareBonusSecurityRelief, .first_tax_year = 1999},
    {.prepare = PrepareCommunityInvestmentRelief, .first_tax_year = 2003},
};

const char* tax_code_box() {
  const int form_year = GetFacsformYear();
  return form_year < 2001 ? "22.2" : form_year == 2001 ? "23.2" : "23.1";
}

// A small bill can be paid through next year's tax code only when the return comes in time.
void CheckPayThroughTaxCode() {
  const auto& is_filing_electronically = prepare_hooks().is_filing_electronically;
  const bool electronic = is_filing_electronically && is_filing_electronically();
  const int year = current_client().tax_year;
  const DayNumber too_late = electronic ? date_to_int(31, 12, year) : date_to_int(1, 10, year);
  if (today() < too_late) return;
  warn_about_return(
      strprintf("You cannot pay tax through the tax code if the return is submitted after 30th %s. Box %s is not "
                "ticked, please check before sending this return to the Revenue.\n",
                electronic ? "December" : "September", tax_code_box()));
}

// Choices that HMRC never hears of, or no longer follows.
void warn_of_choices_without_effect() {
  if (current_client().tax_year >= kFirstYearOfNewReturn && tax_data().AllowancesOverride) {
    warn_about_return(
        "The return has no box for \"own_allocation\", and HMRC sets deductions and allowances where they save most "
        "(ITA 2007 s25). Leave it out, unless it does the same.");
  }
  const char donation = read_year_record(repayment_claim::kRecord).letter(repayment_claim::kDonation);
  if (donation == repayment_claim::kDonatesPart || donation == repayment_claim::kDonatesAll) {
    warn_about_return(
        "\"refund_to_charity\" has no effect: since April 2012 HMRC pays no refund of any year to a charity. It repays "
        "the client, who gives the money and can claim gift aid for it.");
  }
}

void warn_of_provisional_figures_without_text() {
  using namespace PersonalTax::Data;
  const auto said = data_of<AdditionalInformationDA>(current_client().int_ref(), current_client().tax_year);
  if (!said.get_ProvFig() || !said.get_LinesList().empty()) return;
  warn_about_return(
      "The return says that some figures are provisional, but not which. Enter in the \"text\" of "
      "\"additional_information\" which they are, why, and when the final ones will follow.");
}

// Nobody owes tax on a policy's gain of a time abroad, nor a non-resident on gilts: ITTOIA 2005 s465, s714.
void warn_of_time_abroad(const Record& main_return) {
  using namespace main_return_page;
  constexpr int kFirstYearOfExemptGilts = 1999;  // before, only some were
  const CurrentClientContext& client = current_client();
  const auto residence = PersonalTax::Data::data_of<PersonalTax::Data::ResidenceDA>(client.int_ref(), client.tax_year);
  const std::string abroad = time_abroad(residence);
  if (abroad.empty()) return;
  if (is_positive(main_return.sum({kUntaxedPolicyGains, kTaxedPolicyGains, kVoidIsaPolicyGains}))) {
    warn_about_return(abroad + ", but all gains on life policies are taxed: leave out those of the time abroad.");
  }
  if (!residence.get_UkResident() && client.tax_year >= kFirstYearOfExemptGilts &&
      !read_year_records(interest_security::kOfGovernment).empty()) {
    warn_about_return(abroad + ", but the interest on gilts is taxed: leave it out.");
  }
}

}  // namespace

std::span<const MainReturnSubStep> main_return_sub_steps() {
  return kSubSteps;
}

void PrepareMainReturnData() {
  AllocMainReturnAreas();
  const ReturnRecordType notes(kMainReturnNotes);
  delete_return_records(current_client().client_id, notes, notes);
  const int tax_year = current_client().tax_year;
  for (const MainReturnSubStep& step : main_return_sub_steps()) {
    if (tax_year >= step.first_tax_year && tax_year <= step.last_tax_year) step.prepare(main_return_areas());
  }
  warn_of_time_abroad(main_return_areas().main_return);
  if (prepare_hooks().write_main_return_notes) prepare_hooks().write_main_return_notes();
  if (GetFacsformYear() < kFirstYearOfNewReturn &&
      read_year_record(calculation_details::kRecord).yes(calculation_details::kCollectThroughTaxCode))
    CheckPayThroughTaxCode();
  warn_of_choices_without_effect();
  warn_of_provisional_figures_without_text();
}

}  // namespace quay
