#include "engine/client/one_state.h"

#include <optional>
#include <string>
#include <utility>

#include "engine/client/current_client.h"
#include "engine/client/spouse.h"
#include "platform/errors/errors.h"
#include "platform/records/record_file.h"
#include "platform/screen/screen.h"
#include "records/payments_on_account.h"
#include "records/practice_files.h"
#include "store/return_dates.h"

namespace quay {
namespace {

std::size_t runs_begun = 0;

struct BrokenOff {};  // no std::exception, so that nobody on the way takes it for a failure of their own

class Attempt {
 public:
  Attempt(std::int32_t client_id, int tax_year)
      : client_id_(client_id), tax_year_(tax_year), outer_(std::exchange(innermost, this)) {}
  ~Attempt() { innermost = outer_; }
  Attempt(const Attempt&) = delete;
  Attempt& operator=(const Attempt&) = delete;

  bool client_has_changed() const { return state_of_client(client_id_, tax_year_) != state_; }
  bool met_errors() const { return reported_error_count() != errors_before_; }

  // For the user, who may have been asked something already; else nothing.
  std::string change_for_user() const {
    const ClientState now = state_of_client(client_id_, tax_year_);
    if (!last_run_ || now == state_) return {};
    return now.change != state_.change     ? "changed this client"
           : now.spouses != state_.spouses ? "changed the client's spouse"
                                           : "printed another year of this client";
  }

  void rest_on_last_run() { last_run_ = runs_begun; }
  bool has_lost_its_run() const {
    const CurrentClientContext& current = current_client();
    return last_run_ && (last_run_ != runs_begun || current.client_id != client_id_ || current.tax_year != tax_year_);
  }

  static inline Attempt* innermost = nullptr;

 private:
  const std::int32_t client_id_;
  const int tax_year_;
  const std::size_t errors_before_ = reported_error_count();
  const ClientState state_ = state_of_client(client_id_, tax_year_);
  Attempt* const outer_;
  std::optional<std::size_t> last_run_;  // that the work rests on
};

struct Computation {
  Computation() { is_under_way = true; }
  ~Computation() { is_under_way = false; }
  static inline bool is_under_way = false;
};

std::vector<ClientState::Spouse> spouses_of(const PMCO_INT_REF& client) {
  std::vector<PersonalTax::Data::MarriagesData> marriages;
  PersonalTax::Data::MarriagesDA().Read(client, marriages);
  std::vector<ClientState::Spouse> spouses;
  for (const auto& marriage : marriages) {
    const ClientRecord spouse = read_person(marriage.partner_of(client)).value_or(ClientRecord());
    spouses.push_back({spouse.date_of_birth, spouse.id == 0 ? 0 : GetNewestChangeStamp(spouse.id)});
  }
  return spouses;
}

}  // namespace

ClientState state_of_client(std::int32_t client_id, int tax_year) {
  const JoinedReads reads(practice_directory());
  const PMCO_INT_REF client{PMCO_INT_REF::kClient, client_id};
  const PaymentsOnAccount made = GetPaymentsOnAccountMade(client_id, tax_year),
                          outstanding = GetPaymentsOnAccountOutstanding(client_id, tax_year);
  PersonalTax::Data::ReturnDatesDA next_return(client, tax_year + 1);
  next_return.Read();
  PersonalTax::Data::PostedYearDA print_before(client, tax_year - 1);
  const bool was_printed = print_before.Read();
  return {GetNewestChangeStamp(client_id),
          spouses_of(client),
          {made.first.amount, made.second.amount, outstanding.first.amount, outstanding.second.amount},
          was_printed ? std::optional(print_before.get_Data().get_FirstOnAccount().amount) : std::nullopt,
          next_return.GetReturnDates().is_final()};
}

bool from_one_state(std::int32_t client_id, int tax_year, const std::function<void()>& work) {
  constexpr int kMostAttempts = 50;
  for (int tried = 0; tried < kMostAttempts; ++tried) {
    const Attempt attempt(client_id, tax_year);
    try {
      work();
      return true;
    } catch (const BrokenOff&) {
      if (attempt.met_errors()) return false;
      const std::string change = attempt.change_for_user();
      if (!change.empty()) screen().message("", "Somebody has just " + change + ", so the report begins anew.");
    }
  }
  exgen_error(0, "Somebody keeps changing this client. Try again when they have finished");
  return false;
}

bool compute_from_one_state(const std::function<bool()>& compute) {
  if (Computation::is_under_way) return compute();
  const Computation this_one;
  const CurrentClientContext opened = current_client();
  bool is_first = true, has_figures = false;
  from_one_state(opened.client_id, opened.tax_year, [&] {
    const bool is_open =
        std::exchange(is_first, false) || OpenClient(opened.client_reference, opened.tax_year, opened.run_kind);
    has_figures = is_open && compute();
  });
  return has_figures;
}

void require_one_state() {
  const Attempt* attempt = Attempt::innermost;
  if (attempt && (attempt->client_has_changed() || attempt->met_errors())) throw BrokenOff();
}

void as_one_step(const std::function<void()>& change) {
  const int done = do_as_one_step(practice_directory(), change, [] {
    if (Attempt::innermost && Attempt::innermost->client_has_changed()) throw BrokenOff();
  });
  if (done != status::Ok) throw PersonalTax::Data::DataException("the practice can't be written", 0, done);
}

void note_new_run() {
  ++runs_begun;
}

void rest_on_last_run() {
  if (Attempt::innermost) Attempt::innermost->rest_on_last_run();
}

void require_last_run() {
  if (Attempt::innermost && Attempt::innermost->has_lost_its_run()) throw BrokenOff();
}

}  // namespace quay
