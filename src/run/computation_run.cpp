#include "run/computation_run.h"

#include <charconv>
#include <ctime>
#include <limits>

#include "engine/client/current_client.h"
#include "engine/client/one_state.h"
#include "engine/client/year_records.h"
#include "engine/environment.h"
#include "engine/output/warnings.h"
#include "engine/output/warnings_report.h"
#include "engine/remembered_values.h"
#include "platform/errors/errors.h"
#include "platform/files/whole_file.h"
#include "platform/records/record_walk.h"
#include "platform/screen/screen.h"
#include "platform/settings/settings.h"
#include "platform/suite/suite.h"
#include "platform/text/text.h"
#include "records/fields/residence.h"
#include "records/fields/warnings.h"
#include "records/file_manager.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "rules/tax_years.h"
#include "run/online_switch.h"
#include "run/practice_reading.h"
#include "run/run_key.h"
#include "run/run_steps.h"
#include "run/tax_figure.h"
#include "run/taxpayer_status.h"
#include "run/treaty_relief.h"
#include "taxdata/computation_file.h"
#include "taxdata/employment_earnings.h"
#include "taxdata/tax_data.h"
#include "trading/migration_records.h"
#include "trading/national_insurance.h"
#include "worksheets/payments_on_account.h"

namespace quay {
namespace {

bool under_way = false;
bool last_run_could_go_online = false;

struct UnderWay {
  UnderWay() { under_way = true; }
  ~UnderWay() { under_way = false; }
};

// Nothing of a run counts until its figures are complete.
class RunUnderWay {
 public:
  explicit RunUnderWay(std::int32_t client_id) : client_id_(client_id) {
    note_new_run();
    BeginRunKey();
    computed_boxes().clear();
    Open_KELP2010();
    if (IsRunningStandalonePersonalTaxCalc()) return;
    screen().start_progress("Calculating Tax Details");
    screen().progress(0, "Reading tax year data");
  }
  ~RunUnderWay() {
    if (!IsRunningStandalonePersonalTaxCalc()) screen().end_progress();
    Close_KELP2010();
    FreeMainReturnAreas();
    if (!is_complete_) forget_figures();
  }
  RunUnderWay(const RunUnderWay&) = delete;
  RunUnderWay& operator=(const RunUnderWay&) = delete;
  void complete() { is_complete_ = true; }

 private:
  void forget_figures() const {
    tax_data().Reset();
    computed_boxes().clear();
    delete_return_records(client_id_, kFirstRunRecord, kLastRunRecord,
                          [](const Key& key) { return key[1] != saved_warning::kRecord.number; });
  }
  const UnderWay no_other_run_;
  std::int32_t client_id_;
  bool is_complete_ = false;
};

void load_figures(const PMCO_INT_REF& client, int tax_year, const std::string& computation_file) {
  TaxData& figures = tax_data();
  figures.begin_run();
  figures.ComputationFileFound = !computation_file.empty();
  if (figures.ComputationFileFound) figures.Load(client, tax_year);
}

bool is_resident() {
  return read_year_record(residence::kRecord).letter(residence::kIsResident) != 'N';
}

// A non-resident's liability has a limit, unless the client claims the allowances of a resident.
bool liability_is_limited(int tax_year, bool resident) {
  const PersonalTax::Data::ResidenceData& residence = tax_data().Residence;
  return !resident || (tax_year > kFirstYearOfNewReturn && !residence.get_UkResident() &&
                       !residence.get_ClaimPersonalAllowance() && !residence.get_ClaimPAonDoubleTaxationAreement());
}

// Residence was forgotten: a resident has no such claims. But new residents and those on the remittance basis, who lose
// their allowances, may have them back by one.
void warn_of_non_residents_claim(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  const auto residence = data_of<ResidenceDA>(client, tax_year);
  const bool claims_allowances =
      residence.get_ClaimAllowance() && !residence.get_ClaimingRemittanceBasis() && !claims_foreign_regime(residence);
  if (!claims_allowances && !is_positive(residence.get_DTDualResRelief())) return;
  warn_about_return(strprintf(
      "The client claims %s as a non-resident, but counts and is taxed as a resident. Enter \"uk_resident\" as "
      "false, or %s.",
      claims_allowances ? "allowances" : "relief under a double taxation agreement",
      claims_allowances ? "take the claim out"
                        : "the relief of a resident of two countries as \"tax_relieved_as_resident_elsewhere\""));
}

void warn_of_residents_claim(const PMCO_INT_REF& client, int tax_year) {
  using namespace PersonalTax::Data;
  if (!is_positive(data_of<ResidenceDA>(client, tax_year).get_DTNonResRelief())) return;
  warn_about_return(
      "The client claims the relief of a resident of two countries, but counts and is taxed as a non-resident. Leave "
      "out \"uk_resident\", or enter the relief as \"tax_relieved_by_treaty\".");
}

void warn_of_loans_on_payrolled_benefits(int tax_year) {
  const TaxData& figures = tax_data();
  mm_buffer benefits;
  for (const auto& [employment, amount] : figures.PayrolledBenefits) benefits += amount;
  const double repaid =
      figures.result(Result::kStudentLoanRepayment) + figures.result(Result::kPostgraduateLoanRepayment);
  if (tax_year >= kFirstYearOfPayrolledBenefitsInPay || is_zero(benefits) || !is_positive(repaid)) return;
  warn_about_return(
      strprintf("Student loans are repaid on £%.2f of payrolled benefits too, though they bear none: the return of "
                "this year can't tell them from the pay. Take them out of \"pay\", and say \"payrolled\" as false.",
                benefits.amount));
}

void DeleteClientYearType2110Records(const PMCO_INT_REF& client, int tax_year) {
  constexpr int kRunRecord = 2110;
  Open_KELP1213();
  RecordFile& file = KELP1213();
  RecordWalk walk(&file, {kRunRecord, client.id, tax_year}, 3);
  while (walk.next()) {
    if (const int erased = file.erase(); erased != status::Ok)
      BTError(&file, "DeleteClientYearType2110Records", erased);
  }
  Close_KELP1213();
}

// As "%f" writes it, in a tenth of the time: a run has hundreds of boxes.
std::string with_six_decimals(double value) {
  constexpr int kDecimals = 6, kLongest = std::numeric_limits<double>::max_exponent10 + kDecimals + 3;
  char text[kLongest];
  return {text, std::to_chars(text, text + kLongest, value, std::chars_format::fixed, kDecimals).ptr};
}

void write_box_values(double seconds) {
  const auto configuration = config_read();
  if (!configuration || !run_is_told()) return;
  std::string lines;
  for (const TaxBox& box : computed_boxes()) {
    lines.append(box.name).append("\t\t\t\t").append(with_six_decimals(box.value)).push_back('\n');
  }
  write_own_file(configuration->system_directory / "compfigs.txt",
                 lines + strprintf("Time Taken to run comp : %f\n", seconds));
}

// The worksheets left theirs. That of the boxes or of the online calculation is the better one, and from 2008 the only
// one.
void remember_total_tax(int tax_year) {
  const TaxData& figures = tax_data();
  if (tax_year < kFirstYearOfNewReturn && !figures.ComputationFileFound && !figures.OnlineResultTaken) return;
  VOX_Env_Remember(kRememberedTotalTax, figures.result(Result::kTotalLiability));
}

void do_passes(ComputationRun& run) {
  const std::clock_t start = std::clock();
  while (!run.last_pass) {
    DeleteClientYearType2110Records(run.client, run.tax_year);
    delete_run_records(run.client.id);
    migration_records() = {};
    do_steps(pass_steps(), run);
  }
  if (environment()->mode != kShortRun) run.tracker.WriteSourceRecords();
  write_box_values(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

bool compute(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  const CurrentClientContext& current = current_client();
  const std::size_t errors_before = reported_error_count();
  const PracticeReading reading;
  RunUnderWay this_run(current.client_id);
  environment()->recalculate_figures = false;

  const std::string computation_file = computation_file_path(current.tax_year).value_or("").string();
  ensure_taxpayer_status(current.int_ref(), current.tax_year);
  load_figures(current.int_ref(), current.tax_year, computation_file);
  const bool resident = is_resident();
  if (liability_is_limited(current.tax_year, resident)) tax_data().NicFigures[NicFigure::kLimitPass] = 1;

  const ForeignTaxReliefRun tracking(resident);
  ComputationRun run{current.int_ref(), current.tax_year, adjustments, trigger, computation_file, foreign_tax_relief()};
  do_passes(run);
  if (resident) {
    warn_of_missing_taxpayer_status(run.client, run.tax_year);
    warn_of_non_residents_claim(run.client, run.tax_year);
  } else {
    warn_of_residents_claim(run.client, run.tax_year);
    warn_of_scottish_status_of_non_resident(run.client, run.tax_year);
  }
  warn_of_treaty_relief_above_tax(run.tax_year);
  if (environment()->mode != kShortRun) warn_of_ceased_trade();
  warn_of_loans_on_payrolled_benefits(run.tax_year);
  warn_of_contributions_as_a_man();
  // Steps go on after a record that can't be read, and it was reported.
  const auto is_sound = [&] { return run.has_figures && reported_error_count() == errors_before; };
  if (is_sound() && run.is_to_be_finished) tax_data().FinishComputation(run.client, run.tax_year, true);
  do_steps(closing_steps(), run);
  if (!adjustments) {
    store_migration_records(is_sound() ? migration_records() : MigrationRecords(), run.client, run.tax_year);
  }
  if (!is_sound()) return false;
  require_one_state();

  remember_total_tax(run.tax_year);
  this_run.complete();
  if (!adjustments && environment()->mode != kShortRun) StoreLastRunKey();
  last_run_could_go_online = may_go_online(trigger, current.run_kind);
  return true;
}

void refresh_linked_records() {
  const auto& refresh = suite().refresh_linked_records;
  if (!refresh) return;
  const OthersMayWrite waiting;
  if (refresh(current_client().client_id, current_client().tax_year)) environment()->recalculate_figures = true;
}

}  // namespace

bool RunFullComputation(const PersonalTax::Adjustments* adjustments, Telemetry::TaxCalc::TriggerSourceId trigger) {
  if (under_way) return false;
  excep_clear(kEveryKind);  // what an earlier report warned of is no matter of the next
  if (last_run_serves(trigger) && !adjustments) return true;
  if (!compute_from_one_state([&] { return compute(adjustments, trigger); })) {
    const CurrentClientContext& current = current_client();
    show_warnings();
    screen().message("Personal Tax", strprintf("The tax of %s for %d could not be worked out. There are no figures.",
                                               current.client_reference.c_str(), current.tax_year));
    return false;
  }
  return true;
}

bool last_run_serves(Telemetry::TaxCalc::TriggerSourceId trigger) {
  refresh_linked_records();
  return last_run_could_go_online == may_go_online(trigger, current_client().run_kind) && IsComputationCurrent();
}

bool computation_is_under_way() {
  return under_way;
}

void hand_over_figures() {
  const UnderWay no_other_run;
  tax_data().NotifyTaxDataCallback();
}

std::vector<TaxBox>& computed_boxes() {
  static std::vector<TaxBox> boxes;
  return boxes;
}

const TaxBox* computed_box(std::string_view name) {
  const auto box = std::ranges::find(computed_boxes(), name, &TaxBox::name);
  return box == computed_boxes().end() ? nullptr : &*box;
}

std::map<std::string, double> ComputedBoxValues() {
  std::map<std::string, double> values;
  for (const TaxBox& box : computed_boxes()) values[box.name] = box.value;
  return values;
}

}  // namespace quay
