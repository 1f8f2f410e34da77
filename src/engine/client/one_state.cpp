#include "engine/client/one_state.h"

#include <utility>

#include "engine/client/current_client.h"
#include "platform/errors/errors.h"
#include "records/client_changes.h"

namespace quay {
namespace {

struct BrokenOff {};  // no std::exception, so that nobody on the way takes it for a failure of their own

class Attempt {
 public:
  explicit Attempt(std::int32_t client_id) : client_id_(client_id), outer_(std::exchange(innermost, this)) {}
  ~Attempt() { innermost = outer_; }
  Attempt(const Attempt&) = delete;
  Attempt& operator=(const Attempt&) = delete;

  bool client_has_changed() const { return GetNewestChangeStamp(client_id_) != change_; }
  bool met_errors() const { return reported_error_count() != errors_before_; }

  static inline const Attempt* innermost = nullptr;

 private:
  const std::int32_t client_id_;
  const std::size_t errors_before_ = reported_error_count();
  const FileTime change_ = GetNewestChangeStamp(client_id_);
  const Attempt* const outer_;
};

}  // namespace

bool from_one_state(std::int32_t client_id, const std::function<void()>& work) {
  constexpr int kMostAttempts = 50;
  for (int tried = 0; tried < kMostAttempts; ++tried) {
    const Attempt attempt(client_id);
    try {
      work();
      return true;
    } catch (const BrokenOff&) {
      if (attempt.met_errors()) return false;
    }
  }
  exgen_error(0, "Somebody keeps changing this client. Try again when they have finished");
  return false;
}

bool compute_from_one_state(const std::function<bool()>& compute) {
  const CurrentClientContext opened = current_client();
  bool is_first = true, has_figures = false;
  from_one_state(opened.client_id, [&] {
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

}  // namespace quay
