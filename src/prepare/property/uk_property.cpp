#include "prepare/property/uk_property.h"

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <string>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/client/year_records.h"
#include "engine/output/warnings.h"
#include "platform/text/text.h"
#include "prepare/area_fields.h"
#include "prepare/property/eea_holiday_lettings.h"
#include "prepare/property/lettings.h"
#include "prepare/property/page_totals.h"
#include "prepare/year_sources.h"
#include "records/fields/main_return.h"
#include "records/fields/planner.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "store/finance_costs.h"
#include "store/property.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

namespace page = property_page;
using namespace PersonalTax::Data;

constexpr int kFirstYearOfAskingForEnd = 2001;
constexpr int kFirstYearOfShowingLossesUsed = 2016;  // before, the return showed all that were brought forward

// UK holiday lettings, those in the EEA, or all others.
struct Business {
  Letting lettings;
  bool exists = false;
  std::optional<mm_buffer> allowance;  // the property allowance, when it is claimed
  bool deducts_expenses = false;
  bool forces_pages = false;
  bool period_of_grace = false;
  bool traditional_accounting = false;
  bool nil_after_allowance = false;

  mm_buffer allowance_claimed() const { return exists ? allowance.value_or(0) : 0; }
  bool needs_pages() const { return exists && (forces_pages || !nil_after_allowance); }
};

class PropertyStep {
 public:
  PropertyStep(const CurrentClientContext& client, TaxData& figures, MainReturnAreas& areas)
      : client_(client.int_ref()),
        tax_year_(client.tax_year),
        year_end_(client.year_end),
        figures_(figures),
        areas_(areas) {}

  void run() {
    if (tax_year_ >= kFirstYearOfPropertyAllowance) read_allowance_claims();
    read_uk_lettings();
    read_finance_costs_brought_forward();
    read_eea_lettings();
    if (tax_year_ >= kFirstYearOfPropertyAllowance) check_allowance_claims();
    total_pages();
    read_losses();
    keeps_businesses_apart() ? work_out_each_business() : work_out_one_business();
    check_loss_against_income();
    fill_planner();
    write_pages();
    keep_flags();
  }

 private:
  bool keeps_businesses_apart() const { return tax_year_ >= kFirstYearOfSeparateHolidayLettings; }
  Record& other_page() { return other_.lettings.page; }
  Record& eea_page() { return eea_.lettings.page; }

  void read_allowance_claims() {
    const auto uk = data_of<UKPropertyAllowanceDA>(client_, tax_year_);
    if (uk.get_ClaimUKFhlPropertyIncomeAllowance()) holiday_.allowance = uk.get_UKFhlPropertyIncomeAllowanceClaimed();
    if (uk.get_ClaimUKOtherPropertyIncomeAllowance()) other_.allowance = uk.get_UKOtherPropertyIncomeAllowanceClaimed();
    holiday_.forces_pages = other_.forces_pages = uk.get_ForceUkPropertyPages();
    foreign_claims_ = data_of<ForeignPropertyAllowanceDA>(client_, tax_year_);
    eea_.forces_pages = foreign_claims_.get_ForceUKPropertyPages();
  }

  void read_uk_lettings() {
    all_.set_integer(page::kRentARoom, page::kNothingWhollyExempt);
    all_.set_yes(page::kAllLettingsEnded, true);
    for (const LetProperty& property : read_uk_properties(client_.id, tax_year_)) {
      note_answers(property.record);
      add_letting(property);
    }
    Letting all{all_, {}, {}};
    all += holiday_.lettings;
    all += other_.lettings;
    all_ = all.page;
    all_.set_integer(page::kHolidayLettings, holiday_.exists ? page::kPresent : page::kAbsent);
  }

  void note_answers(const Record& property) {
    holiday_.period_of_grace |= property.yes(uk_property::kElectsPeriodOfGrace);
    all_ceased_ &= property.yes(uk_property::kIncomeCeased);
    if (property.yes(uk_property::kLetJointly)) all_.set_yes(page::kLetJointly, true);
    const DayNumber end = property.date(uk_property::kLetUntil);
    if (tax_year_ >= kFirstYearOfAskingForEnd && (end == kNoDate || end > year_end_)) {
      all_.set_yes(page::kAllLettingsEnded, false);
    }
  }

  void add_letting(const LetProperty& property) {
    const int kind = property.record.integer(uk_property::kKind);
    if (kind < uk_property::kLetting || kind > uk_property::kRentARoom) return;
    warn_of_answers_for_another_kind(property.record);
    Business& business = kind == uk_property::kHolidayLetting ? holiday_ : other_;
    const bool claims_allowance = business.allowance.has_value();
    business.exists = true;
    business.traditional_accounting |= property.record.yes(uk_property::kTraditionalAccounting);
    const Letting letting = kind == uk_property::kHolidayLetting
                                ? read_holiday_letting(property, claims_allowance, tax_year_)
                                : read_other_letting(property, claims_allowance, tax_year_);
    business.lettings += letting;
    business.deducts_expenses |= !property.expenses.empty() && !claims_allowance && kind != uk_property::kRentARoom;
    if (kind == uk_property::kRentARoom) {
      room_balancing_charges_ += letting.page.money(page::kBalancingCharges);
      if (!claims_allowance) room_costs_.add(costs_of_room(property, tax_year_));
    }
    if (!property.income.empty() || (!property.expenses.empty() && !claims_allowance)) {
      properties_ += std::max(property.record.integer(uk_property::kNumberOfProperties), 1);
    }
    if (kind == uk_property::kRentARoom) return MarkRentARoomClaim(property.record);
    has_more_than_rooms_ = true;
    income_rows_ += static_cast<int>(property.income.size());
  }

  void MarkRentARoomClaim(const Record& property) {
    has_rooms_ = true;
    // Whoever has the other share has rent from the same home: ITTOIA 2005 s789, s790.
    const bool is_shared = property.yes(uk_property::kRentARoomShared) || client_share(property) < 1;
    for (Record* record : {&all_, &other_page()}) {
      record->set_integer(page::kRentARoom, page::kOnlyExemptRooms);
      if (is_shared) record->set_integer(page::kRentARoomShared, 1);
    }
  }

  // The year of a claim to the property allowance has no relief for finance costs.
  void read_finance_costs_brought_forward() {
    mm_buffer unused;
    if (tax_year_ > kFirstYearOfRestrictedFinanceCosts) {
      unused = data_of<UKPropertyResidentialFinanceCostsDA>(client_, tax_year_).get_UKPropResidFinCostsBfwd();
    }
    other_.exists |= is_positive(unused);
    figures_.Unrecorded.UnusedResidentialFinanceCostsBroughtForward = other_.allowance ? mm_buffer() : unused;
  }

  void read_eea_lettings() {
    FurnHolLettingEEAHelper& lettings = FurnHolLettingEEAHelper::Instance();
    lettings.SetNeedUpdate();
    if (lettings.Read(client_.id, tax_year_) == 0) return;
    // So that the UK's figures come back when these are taken off again.
    round_holiday_lettings(all_, tax_year_);
    if (keeps_businesses_apart()) round_running_costs_of_holiday_lettings(all_);
    for (Record* record : {&all_, &eea_page()}) {
      mm_buffer total;
      lettings.CalcIncome(*record, total);
      lettings.CalcExpenses(*record, total);
    }
    lettings.warn_of_expenses_left_out();
    if (lettings.GetAnyPropertiesLetJointly()) {
      (keeps_businesses_apart() ? eea_page() : all_).set_yes(page::kLetJointly, true);
    }
    eea_.exists = true;
    eea_.allowance = lettings.property_allowance();
    eea_.lettings.receipts = eea_page().sum({page::kHolidayIncome, page::kHolidayBalancingCharges});
    eea_.period_of_grace = lettings.GetMakeGracePeriodElection();
    eea_.traditional_accounting = lettings.GetTraditionalAccounting();
    all_ceased_ &= lettings.GetAllForeignPropertiesIncomeHasCeased();
    properties_ += lettings.GetIncomesCount() + lettings.GetExpensesOnlyCount();
    ++income_rows_;
  }

  static void warn_of_claim(const mm_buffer& amount, const std::string& problem) {
    warn_about_return(strprintf("Client has claimed Property Income Allowance of £%.0f", amount.amount) + problem);
  }

  // Answers the claim.
  static mm_buffer check_claim(const Business& business, const std::string& name) {
    if (is_above(business.allowance_claimed(), business.lettings.receipts)) {
      warn_of_claim(
          business.allowance_claimed(),
          " for " + name + " but property income totals including balancing charges are lower than this amount");
    }
    return business.allowance_claimed();
  }

  mm_buffer allowance_claimed_abroad() const {
    if (!foreign_claims_.get_ClaimForeignOtherPropertyIncomeAllowance()) return {};
    const bool has_other_lettings = !std::ranges::all_of(read_foreign_properties(client_.id, tax_year_),
                                                         is_eea_holiday_letting, &LetProperty::record);
    return has_other_lettings ? foreign_claims_.get_ForeignOtherPropertyIncomeAllowanceClaimed() : mm_buffer();
  }

  bool deducts_expenses_abroad() const {
    return std::ranges::any_of(read_foreign_properties(client_.id, tax_year_), [&](const LetProperty& property) {
      const bool claims_allowance = is_eea_holiday_letting(property.record)
                                        ? eea_.allowance.has_value()
                                        : foreign_claims_.get_ClaimForeignOtherPropertyIncomeAllowance();
      return !property.expenses.empty() && !claims_allowance;
    });
  }

  // The allowance takes the place of the expenses of all lettings together: ITTOIA 2005 s783BH.
  void check_allowance_claims() const {
    mm_buffer claimed = check_claim(holiday_, "UK Furnished Holiday Lets");
    claimed += check_claim(other_, "UK Other Property");
    if (has_rooms_ && other_.allowance) {
      warn_of_claim(*other_.allowance,
                    " for UK Other Property but has income type of Rent A Room Scheme, please ensure there is "
                    "sufficient Other Property income to claim the allowance");
    }
    claimed += check_claim(eea_, "EEA Furnished Holiday Lets") + allowance_claimed_abroad();
    if (is_zero(claimed)) return;
    if (holiday_.deducts_expenses || other_.deducts_expenses || deducts_expenses_abroad()) {
      warn_of_claim(claimed,
                    " beside the expenses of other lettings. Both are deducted here: take out what saves less");
    }
    const double limit = year_rates().figure("property.property_allowance");
    if (is_above(claimed, limit))
      warn_of_claim(claimed, strprintf(", this exceeds the limit of £%.0f. Please amend", limit));
  }

  void total_pages() {
    room_receipts_ = other_page().money(page::kRentARoomExempt);
    figures_.PropertyAllowanceFigures = other_.lettings.allowances;
    for (double& allowance : figures_.PropertyAllowanceFigures.by_number()) allowance = ttround(allowance, 0, kRoundUp);
    ApplyRentARoomLimit(other_page(), has_more_than_rooms_, room_balancing_charges_);
    if (!keeps_businesses_apart()) ApplyRentARoomLimit(all_, has_more_than_rooms_, room_balancing_charges_);
    const mm_buffer limit = other_page().money(page::kRentARoomExempt);  // none when all is exempt
    warn_of_costs_of_rooms(room_costs_, is_positive(limit) ? limit : room_receipts_, tax_year_);
    for (Record* record : {&all_, &eea_page(), &other_page()}) FinalisePropertyRecord(*record, tax_year_);
  }

  void read_losses() {
    const std::optional<Record> found = find_year_record(uk_property_losses::kRecord);
    has_only_losses_ = found && properties_ == 0;
    const Record losses = found.value_or(Record(uk_property_losses::layout()));
    for (Record* record : {&all_, &other_page()}) {
      add_fields(*record,
                 {{page::kLossBroughtForward, uk_property_losses::kBroughtForward},
                  {page::kLossAgainstIncome, uk_property_losses::kAgainstIncome},
                  {page::kHolidayLossBroughtForward, uk_property_losses::kHolidayBroughtForward},
                  {page::kOtherLossAgainstHolidayLettings, uk_property_losses::kAgainstHolidayLettings}},
                 losses);
    }
    ReadFhlLossUse(all_, losses);
  }

  void work_out_one_business() {
    CalcOtherPropertyProfitAndLoss(all_, figures_.PropertyAllowanceFigures, {}, tax_year_);
    figures_.PropertyRecordCopy1 = all_;
  }

  void work_out_each_business() {
    CalcOtherPropertyProfitAndLoss(other_page(), figures_.PropertyAllowanceFigures, other_.allowance_claimed(),
                                   tax_year_);
    other_.nil_after_allowance = other_.allowance && is_zero(other_page().money(page::kAdjustedProfit));
    all_.set_money(page::kLossAgainstIncome, other_page().money(page::kLossAgainstIncome));
    FurnHolLettingEEAHelper::DeriveUKFHL_From_CombinedUKAndEEAPropertyTLD(uk_, all_, eea_page());

    set_other_losses_against_holiday_lettings();
    figures_.PropertyRecordCopy1 = with_holiday_result(
        uk_, holiday_, uk_.sum({page::kHolidayLossBroughtForward, page::kOtherLossAgainstHolidayLettings}));
    figures_.PropertyRecordCopy2 = with_holiday_result(
        eea_page(), eea_, data_of<ForeignPropertyLossDA>(client_, tax_year_).get_EEA_FHL_Loss_BroughtForward());
    const mm_buffer used = other_page().money(page::kAdjustedProfit) - other_page().money(page::kTaxableProfit);
    figures_.PropertyRecordCopy3 = other_page();
    figures_.PropertyRecordCopy3.set_money(
        page::kLossBroughtForwardUsed,
        tax_year_ >= kFirstYearOfShowingLossesUsed ? used : other_page().money(page::kLossBroughtForward));
    CombineUKPropertyResult();
    StoreLossBroughtForwardUsed(figures_.PropertyRecordCopy1.money(page::kLossBroughtForwardUsed), used);
  }

  // UK holiday lettings are part of the UK property business, so its losses can meet what their own losses leave of
  // their profit: ITA 2007 s118, s119. The user says how much.
  void set_other_losses_against_holiday_lettings() {
    const mm_buffer profit = to_pounds(excess(holiday_result(uk_), holiday_.allowance_claimed()), kTruncate);
    const mm_buffer own_losses = to_pounds(uk_.money(page::kHolidayLossBroughtForward), kRoundUp);
    const mm_buffer most = smaller(excess(profit, own_losses), other_page().money(page::kLossCarriedForward));
    const mm_buffer claimed = to_pounds(uk_.money(page::kOtherLossAgainstHolidayLettings), kRoundUp);
    if (!is_equal(claimed, most)) {
      warn_about_return(
          strprintf("Losses of other UK property of £%.0f can be set against the profit of holiday lettings, but "
                    "\"loss_against_holiday_lettings\" is £%.0f. The smaller amount is relieved",
                    most.amount, claimed.amount));
    }
    const mm_buffer used = smaller(claimed, most);
    uk_.set_money(page::kOtherLossAgainstHolidayLettings, used);
    other_page().add(page::kLossCarriedForward, minus(used));
  }

  static Record with_holiday_result(Record record, Business& business, const mm_buffer& brought_forward) {
    mm_buffer result = holiday_result(record) - record.money(page::kHolidayForeignTaxAsExpense);
    if (business.allowance) {
      result = to_pounds(excess(result, *business.allowance), kTruncate);
      business.nil_after_allowance = is_zero(result);
    }
    const PropertyLosses losses = set_off_property_losses(result, to_pounds(brought_forward, kRoundUp));
    record.set_money(page::kAdjustedProfit, not_below_zero(result));
    record.set_money(page::kLossBroughtForwardUsed, losses.used);
    record.set_money(page::kTaxableProfit, losses.taxable_profit);
    record.set_money(page::kHolidayLossOfYear, losses.of_year);
    record.set_money(page::kLossCarriedForward, losses.carried_forward);
    return record;
  }

  void CombineUKPropertyResult() {
    const mm_buffer profits =
        not_below_zero(uk_.money(page::kHolidayNetProfit)) + other_page().money(page::kAdjustedProfit);
    const mm_buffer loss = figures_.PropertyRecordCopy1.money(page::kHolidayLossOfYear);
    uk_.set_money(page::kAdjustedProfit, excess(profits, loss));
    uk_.set_money(page::kAdjustedLoss, excess(loss, profits));
  }

  void StoreLossBroughtForwardUsed(const mm_buffer& holiday, const mm_buffer& other) const {
    as_one_step([&] {
      PropertyLossData stored = data_of<PropertyLossDA>(client_, tax_year_);
      if (is_equal(stored.get_fhl_uk_loss_bfwd_used(), holiday) &&
          is_equal(stored.get_other_property_loss_bfwd_used(), other)) {
        return;
      }
      stored.set_fhl_uk_loss_bfwd_used(holiday.amount);
      stored.set_other_property_loss_bfwd_used(other.amount);
      PropertyLossDA(client_, tax_year_).Update(stored);
    });
  }

  void check_loss_against_income() {
    const mm_buffer allowances = other_page().money(page::kCapitalAllowances) +
                                 figures_.PropertyAllowanceFigures[PropertyAllowanceFigure::kGoodsVehicles];
    warn_of_loss_that_may_not_qualify("UK property", all_.money(page::kLossAgainstIncome),
                                      excess(allowances, other_page().money(page::kBalancingCharges)),
                                      tax_year_ >= kFirstYearOfPropertyAllowance && !other_.traditional_accounting &&
                                          !holiday_.traditional_accounting);
  }

  // The planner keeps rooms in the client's home apart from all other lettings.
  void fill_planner() {
    const Record& other = other_page();
    const mm_buffer taxed_rooms = is_positive(other.money(page::kRentARoomExempt)) ? room_receipts_ : mm_buffer();
    Record& record = areas_.planner;
    record.add(planner_page::kPropertyIncome, all_.sum({page::kHolidayIncome, page::kHolidayBalancingCharges}) +
                                                  other.sum({page::kTotalIncome, page::kTotalAdjustments}) -
                                                  to_pounds(taxed_rooms, kTruncate));
    record.add(
        planner_page::kPropertyExpenses,
        all_.sum({page::kHolidayTotalExpenses, page::kHolidayCapitalAllowances, page::kTotalExpenses,
                  page::kCapitalAllowances, page::kWearAndTear, page::kLossBroughtForward, page::kLossAgainstIncome}) -
            all_.money(page::kHolidayPrivateUse));
    add_count(record, planner_page::kPropertyIncomeRows, income_rows_);
    if (!has_rooms_) return;
    record.add(planner_page::kRentARoomReceipts, room_receipts_);
    record.set_integer(planner_page::kHasRentARoom, 1);
    record.set_integer(planner_page::kRentARoomShared, other.integer(page::kRentARoomShared));
  }

  bool has_anything_to_return() const {
    return has_rooms_ ||
           any_set(all_, {page::kHolidayIncome, page::kHolidayTotalExpenses, page::kHolidayTotalAdjustments,
                          page::kHolidayCapitalAllowances, page::kHolidayChargePointAllowance,
                          page::kHolidayZeroEmissionCarAllowance, page::kTotalIncome, page::kTotalExpenses,
                          page::kTotalAdjustments, page::kCapitalAllowances, page::kEnergySavingAllowance,
                          page::kTotalAllowances, page::kResidentialFinanceCosts, page::kLossBroughtForward}) ||
           IsMegaSet(figures_.Unrecorded.UnusedResidentialFinanceCostsBroughtForward) || carries_losses_forward();
  }

  bool carries_losses_forward() const {
    const auto copies = {&figures_.PropertyRecordCopy1, &figures_.PropertyRecordCopy2, &figures_.PropertyRecordCopy3};
    return std::ranges::any_of(copies, [](const Record* copy) { return any_set(*copy, {page::kLossCarriedForward}); });
  }

  void write_pages() {
    if (!has_anything_to_return()) return;
    const bool needs_pages = tax_year_ < kFirstYearOfPropertyAllowance || carries_losses_forward() ||
                             holiday_.needs_pages() || other_.needs_pages() || eea_.needs_pages();
    areas_.main_return.set_yes(main_return_page::kHasPropertyPages, needs_pages);
    write_return_record(all_, client_.id, page::kRecord);
    if (!keeps_businesses_apart()) return;
    write_return_record(uk_, client_.id, page::kUkRecord);
    write_return_record(eea_page(), client_.id, page::kEeaRecord);
  }

  void keep_flags() {
    figures_.PropertyFlag = all_ceased_;
    figures_.PropertyCount = properties_;
    auto& flags = figures_.PropertyFlags;
    flags[kOnlyPropertyLosses] = has_only_losses_;
    flags[kUkHolidayNilAfterAllowance] = holiday_.nil_after_allowance;
    flags[kUkOtherNilAfterAllowance] = other_.nil_after_allowance;
    flags[kEeaHolidayNilAfterAllowance] = eea_.nil_after_allowance;
    flags[kUkPeriodOfGrace] = holiday_.period_of_grace;
    flags[kEeaPeriodOfGrace] = eea_.period_of_grace;
    if (tax_year_ < kFirstYearOfPropertyAllowance) return;
    flags[kEeaHolidayTraditionalAccounting] = eea_.traditional_accounting;
    flags[kUkHolidayTraditionalAccounting] = holiday_.traditional_accounting;
    flags[kUkOtherTraditionalAccounting] = other_.traditional_accounting;
  }

  const PMCO_INT_REF client_;
  const int tax_year_;
  const DayNumber year_end_;
  TaxData& figures_;
  MainReturnAreas& areas_;

  Business holiday_, eea_, other_;
  Record all_{page::layout()}, uk_{page::layout()};
  ForeignPropertyAllowanceData foreign_claims_;
  mm_buffer room_receipts_, room_balancing_charges_;
  LettingCosts room_costs_;
  int properties_ = 0, income_rows_ = 0;
  bool has_rooms_ = false, has_more_than_rooms_ = false, all_ceased_ = true, has_only_losses_ = false;
};

}  // namespace

void PreparePropertyData() {
  PropertyStep(current_client(), tax_data(), main_return_areas()).run();
}

}  // namespace quay
