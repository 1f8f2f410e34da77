#include <algorithm>
#include <initializer_list>
#include <nlohmann/json.hpp>

#include "engine/client/hmrc_service.h"
#include "engine/client/one_state.h"
#include "engine/output/warnings.h"
#include "platform/errors/errors.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/fields/employment.h"
#include "records/fields/main_return.h"
#include "records/fields/property.h"
#include "rules/state_pension_age.h"
#include "rules/tax_years.h"
#include "store/hmrc_allowances.h"
#include "store/national_insurance.h"
#include "store/told_year.h"
#include "taxdata/surplus_given.h"
#include "taxdata/tax_data.h"
#include "taxdata/write_backs.h"

namespace quay {
namespace {

using namespace PersonalTax::Data;

std::string pounds(double amount) {
  return strprintf("£%.2f", amount);
}

// A member that isn't a number counts as missing, and is reported.
void copy_online_figure(const nlohmann::json& object, const char* name, double& figure) {
  const auto value = object.find(name);
  if (value == object.end()) return;
  if (value->is_number()) {
    figure = value->get<double>();
  } else {
    log_note(strprintf("The online calculation's \"%s\" is no number", name));
  }
}

void take_online_figures(TaxData& figures) {
  const nlohmann::json& output = *figures.OnlineCalcOutput;
  const auto extensions = output.find("extensions");
  if (extensions != output.end() && extensions->is_object()) {
    copy_online_figure(*extensions, "totalITCGClass4due", figures.result(Result::kTotalLiability));
  }
  const std::pair<const char*, double*> members[] = {
      {"studentLoan", &figures.result(Result::kStudentLoanRepayment)},
      {"postGradLoan", &figures.result(Result::kPostgraduateLoanRepayment)},
      {"niC4Amount", &figures.result(Result::kClass4)},
      {"niC2Amount", &figures.result(Result::kClass2)},
      {"totalCGDue", &figures.result(Result::kGainsTaxDue)},
      {"pensionCharges", &figures.result(Result::kPensionCharges)},
      {"allceOutTPA", &figures.result(Result::kAllowanceGivenToTheSpouse)},
      {"allceInTPA", &figures.result(Result::kAllowanceReceivedFromTheSpouse)},
  };
  for (const auto& [name, figure] : members) copy_online_figure(output, name, *figure);
}

void warn_about_reliefs_cap(TaxData& figures, int tax_year) {
  const double cut = figures.result(Result::kCappedRelief) - figures.result(Result::kCappedReliefAllowed);
  const bool exceeded =
      tax_year >= 2016 ? cut > 0 && is_above(cut, figures.CappedReliefs.GetLossesForOwnTransitionProfit())
                       : tax_year >= kFirstYearOfReliefsCap && figures.result(Result::kCappedLossesOf2014) >
                                                                   figures.result(Result::kLimitLeftForLossesOf2014);
  if (!exceeded) return;
  warn_about_return(
      "Exception: The tax computation report shows that this client has exceeded the tax reliefs cap (£50,000 or 25% "
      "of "
      "total adjusted income). In order to ensure that losses are not wasted and the carry forward losses are recorded "
      "correctly please see the Capped Allowable Trading Losses and Reliefs Report to review the position and make any "
      "necessary adjustments to the data entered.");
}

// The property step has taken the whole claim off the loss that it carries forward.
void warn_about_wasted_property_loss(const TaxData& figures) {
  const mm_buffer claimed = figures.PropertyRecordCopy3.money(property_page::kLossAgainstIncome);
  const double income = figures.result(Result::kTotalIncomeOfAllSources);
  if (!is_positive(claimed) || !is_above(claimed, income)) return;
  warn("A property loss of " + pounds(claimed.amount) + " is set against an income of only " + pounds(income) +
       ". The rest is carried forward only when the claim is cut to that.");
}

void warn_about_marriage_allowance(const TaxData& figures, int tax_year) {
  if (tax_year < kFirstYearOfMarriageAllowance || figures.MarriageAllowanceTransfer == 0) return;
  constexpr Result kTaxAboveBasicRate[] = {Result::kTaxAtTheHigherRate, Result::kTaxOnSavingsAtTheHigherRate,
                                           Result::kTaxOnDividendsAtTheUpperRate};
  if (std::ranges::none_of(kTaxAboveBasicRate, [&](Result tax) { return figures.result(tax) > 0; })) {
    if (figures.result(Result::kAllowanceGivenToTheSpouse) > 0) return;
    if (figures.result(Result::kAllowanceReceivedFromTheSpouse) > 0) return;
    if (figures.SpouseDiedInYear && figures.result(Result::kAllowanceForTheSpouse) > 0) {
      return warn_about_return(
          "The client keeps the whole personal allowance in the year in which the spouse dies, though a part of "
          "it goes to the spouse. HMRC's calculation would cut it, so the return leaves marriage allowance out: "
          "claim it for the spouse by letter or telephone, unless HMRC has the claim.");
    }
    return warn_about_return(
        "Marriage allowance is left out: the client has no personal allowance, or income would lie above the "
        "basic rate band.");
  }
  warn_about_return(
      "Exception: Client is paying tax above the basic rate, but an entry has been made for the transfer of personal "
      "allowance.In order to file this return online you will need to remove the claim for marriage allowance from: "
      "Reliefs etc. | Allowances | Married Couple - Allocation and Transfer. In a client file that is "
      "\"marriage_allowance\": say \"none\". Until then the return is made without the claim.");
}

void warn_about_class2(const TaxData& figures, int tax_year) {
  const double computed = figures.result(Result::kClass2);
  if (figures.Class2AmountEntered > 0 && computed <= 0) {
    return warn_about_return(
        "Class 2 of " + pounds(figures.Class2AmountEntered) +
        " was entered, but none is due on the client's profits, and none is charged. Take "
        "\"class_2_amount\" out, or enter \"class_2_voluntary\" for who pays it on small profits.");
  }
  const bool has_small_profits =
      is_below(figures.result(Result::kProfitForNationalInsurance), figures.Rates.GetNICs()[kClass2ProfitsThreshold]);
  if (figures.Class2Voluntary && has_small_profits && computed <= 0) {
    return warn_about_return(
        "The client wants to pay Class 2 voluntarily, but none is charged. It needs a trade, a partnership or an "
        "underwriter's figures in the year, an age below that of the state pension, and less than the yearly "
        "maximum of Class 1.");
  }
  if (tax_year < kFirstYearOfClass2InReturn || !figures.Class2AmountDueFlag || figures.Class2AmountDue <= 0 ||
      computed <= 0) {
    return;
  }
  if (tax_year >= 2020 && is_above(figures.Class2AmountDue, computed)) {
    warn(
        "Exception: Class 2 NIC amount due has been restricted based on the amount of Class 1 Earnings from P60 "
        "(earning from PT to UEL) entered in the software. This value should be confirmed against the amount requested "
        "by HMRC.");
    return;
  }
  const auto& rates = figures.Rates.GetNICs();
  warn("Exception: Class 2 NIC amount due has been calculated at " + pounds(rates[kClass2Weekly]) + " per week (" +
       pounds(rates[kClass2WeeklyShareFisherman]) +
       " for sharefisherman) based on the involvement dates entered in the software, this value should be confirmed "
       "against the amount requested by HMRC. Enter that as \"class_2_amount\" under \"national_insurance\".");
}

void warn_about_remittance_basis(const TaxData& figures, int tax_year) {
  constexpr double kLeastCap = 50000;
  const ResidenceData& residence = figures.Residence;
  if (tax_year < 2017 || !residence.get_ClaimingRemittanceBasis() ||
      figures.result(Result::kCappedRelief) <= kLeastCap ||
      !(residence.get_UKresident7out9years() || residence.get_UKresident12out14years())) {
    return;
  }
  warn(std::string(tax_year >= 2019 ? "HMRC Special ID 30:\n" : "HMRC Exclusion ID 65:\n") +
       "The amount of Remittance Basis Charge is calculated without reference to the actual and deemed nominated "
       "income. Where there is loss relief the Nominated and Deemed income will not count towards the total income "
       "that calculates the limit for loss relief and amount of loss relief used. A manual calculation will be "
       "required to identify the correct amounts.");
}

void warn_about_winter_payment(const TaxData& figures, const PMCO_INT_REF& client, int tax_year) {
  if (tax_year < kFirstYearOfWinterPaymentCharge || figures.WinterPaymentCharges.get_ChargeAmount().amount > 0) return;
  const double entered = data_of<WinterPaymentChargesDA>(client, tax_year).get_ChargeAmount().amount;
  if (entered <= 0) return;
  warn_about_return("A winter payment of " + pounds(entered) +
                    " was entered, but by the date of birth the client is too young for one, so it isn't "
                    "charged. Check \"date_of_birth\".");
}

// Nearly everybody of pension age who lives here in September has one.
void warn_about_untold_winter_payment(const TaxData& figures, const PMCO_INT_REF& client, int tax_year) {
  constexpr double kLimit = 35000;
  if (tax_year < kFirstYearOfWinterPaymentCharge || !figures.Residence.get_UkResident()) return;
  if (figures.result(Result::kTotalIncomeOfAllSources) <= kLimit) return;
  const ClientRecord person = read_client(client.id).value_or(ClientRecord());
  const DayNumber too_young = first_born_without_winter_payment(tax_year);
  if (person.date_of_birth == kNoDate || person.date_of_birth >= too_young) return;
  if (person.date_of_death != kNoDate && person.date_of_death < date_to_int(15, 9, tax_year - 1)) return;
  const auto told = told_year(client, tax_year);
  if (!told || told->member("winter_payments")) return;
  warn("Who was born before " + long_date(too_young) +
       " has usually had a winter payment of £100 to £300, and pays it back out of an income "
       "above £35,000. Enter it as \"winter_payments\", or 0 if there was none.");
}

// Differences between the client's National Insurance settings and what HMRC says.
void warn_about_hmrc_insurance(const TaxData& figures, const PMCO_INT_REF& client, int tax_year) {
  Class4NICDA access(client);
  const Class4NICData* settings = access.Read(tax_year);
  if (!settings) return;
  const double hmrc_amount = settings->get_HmrcC2AmountDue().amount;
  if (tax_year >= 2017 && hmrc_serves(client) && !settings->get_C2UseHMRCApiValue() &&
      !is_equal(hmrc_amount, figures.Class2AmountDue)) {
    warn("Exception: The Class 2 NIC figure returned by HMRC was " + pounds(hmrc_amount) +
         ". The manual value currently entered is " + pounds(figures.Class2AmountDue) + ". Please check.");
  }
  if (settings->get_HmrcClass1TotalEarnings().amount > 0) {
    warn("Exception: HMRC have provided a Class 1 Total NICable earnings figure of " +
         pounds(settings->get_HmrcClass1TotalEarnings().amount));
  }
  if (settings->get_HmrcMaximumNicReached()) {
    warn("Exception: HMRC have indicated that this client has reached the maximum NIC threshold.");
  }
}

void warn_about_hmrc_allowances(const PMCO_INT_REF& client, int tax_year) {
  HMRCPayeTaxFreeAllowancesDA allowances(client, tax_year);
  if (tax_year < 2017 || !hmrc_has_annual_summary(tax_year) || !allowances.Read()) return;
  std::string text = "Exception: HMRC have provided the following Tax Free Allowances:";
  for (const HMRCPayeTaxFreeAllowanceData& allowance : allowances.GetTaxFreeAllowances()) {
    static constexpr const char* kNames[] = {"Earlier Years Adjustment", "Flat Rate Job Expenses",
                                             "Professional Subscriptions"};
    const auto type = static_cast<std::size_t>(allowance.get_Type());
    text += "\n" + std::string(type < std::size(kNames) ? kNames[type] : "Other allowance") + " of " +
            pounds(allowance.get_Amount().amount);
  }
  warn(text);
}

// The amounts of a record, in whole pounds.
void round_fields(Record& record, std::initializer_list<MoneyField> fields, RoundingMode mode) {
  for (const MoneyField field : fields) record.set_money(field, to_pounds(record.money(field), mode));
}

}  // namespace

void TaxData::FinishComputation(const PMCO_INT_REF& client, std::int32_t tax_year, bool figures_are_sound) {
  if (has_online_result()) {
    take_online_figures(*this);
    as_one_step([&] { write_back_allowance_allocation(*this, client, tax_year); });
    return;
  }
  if (figures_are_sound) {
    as_one_step([&] {
      if (tax_year == 2014 || tax_year == 2015) write_back_nominated_income(*this, client, tax_year);
      if (tax_year >= kFirstYearOfRestrictedFinanceCosts) write_back_finance_costs(*this, client, tax_year);
      if (tax_year >= 2019) write_back_allowance_allocation(*this, client, tax_year);
    });
    warn_about_reliefs_cap(*this, tax_year);
    warn_about_wasted_property_loss(*this);
    warn_about_marriage_allowance(*this, tax_year);
    if (tax_year >= kFirstYearOfNewReturn) {
      warn_of_surplus_given(-NicFigures[NicFigure::kCouplesAllowanceTransferred],
                            result(Result::kUnusedMarriedCouplesAllowance));
    }
    warn_about_class2(*this, tax_year);
    warn_about_winter_payment(*this, client, tax_year);
    warn_about_untold_winter_payment(*this, client, tax_year);
  }
  const bool reports_differences = hmrc_reports_differences(client) && !IsRunningStandalonePersonalTaxCalc();
  if (reports_differences) warn_about_hmrc_insurance(*this, client, tax_year);
  if (figures_are_sound) warn_about_remittance_basis(*this, tax_year);
  if (reports_differences) warn_about_hmrc_allowances(client, tax_year);
}

void TaxData::RoundPensionChargeFigures(std::int32_t tax_year) {
  using namespace main_return_page;
  if (tax_year < kFirstYearInPounds) return;
  SundryFigures[SundryFigure::kExpensesOfOtherIncome] =
      ttround(SundryFigures[SundryFigure::kExpensesOfOtherIncome], 0, kRoundUp);
  round_fields(EmploymentRecordCopy,
               {employment_page::kStudentLoanDeducted, employment_page::kPostgraduateLoanDeducted}, kRoundUp);
  for (mm_buffer* amount :
       {&Unrecorded.StatePensionTax, &Unrecorded.NonUkSchemePayments, &Unrecorded.OneOffSchemePayments}) {
    *amount = to_pounds(*amount, kRoundUp);
  }
  round_fields(ReliefsAreaCopy,
               {kGiftAid, kOneOffGiftAid, kGiftAidBroughtBack, kGiftAidCarriedBack, kSharesGiven, kLandGiven,
                kAssetsGivenOutsideUk},
               kRoundUp);
  PensionCharges.set_Admin_Tax_Paid(to_pounds(PensionCharges.get_Admin_Tax_Paid(), kRoundUp));
  PensionCharges.set_UA_Payment_FTaxPaid(to_pounds(PensionCharges.get_UA_Payment_FTaxPaid(), kRoundUp));
  PensionCharges.set_OPS_Tax_Death_Ben(to_pounds(PensionCharges.get_OPS_Tax_Death_Ben(), kTruncate));
  PensionCharges.set_Foreign_Tax_Paid(to_pounds(PensionCharges.get_Foreign_Tax_Paid(), kRoundUp));
  if (tax_year >= 2017) round_fields(ReliefsAreaCopy, {kAnnualPayments}, kTruncate);
  if (tax_year < 2019) return;
  PensionCharges.set_AA_TaxPaid_Payable_On_Pension_Scheme(
      to_pounds(PensionCharges.get_AA_TaxPaid_Payable_On_Pension_Scheme(), kRoundUp));
  PensionCharges.set_OPS_Tax_Paid_On_OTC(to_pounds(PensionCharges.get_OPS_Tax_Paid_On_OTC(), kRoundUp));
}

}  // namespace quay
