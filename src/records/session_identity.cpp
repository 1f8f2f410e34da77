#include "records/session_identity.h"

#include <fcntl.h>
#include <unistd.h>

#include <map>
#include <random>

namespace quay {
namespace {

// Every process locks the byte of its number in a file that all share. The system drops the lock when the process ends,
// however it ends. It would also drop it when this process closed the file, so the file stays open.
struct Presence {
  int file = -1;
  SessionIdentity identity;
};

struct flock one_byte(short type, std::int32_t number) {
  struct flock lock {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  lock.l_start = number;
  lock.l_len = 1;
  return lock;
}

Presence enter(const std::filesystem::path& practice) {
  Presence presence;
  presence.file = ::open((practice / "sessions.lock").c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0660);
  presence.identity.process = static_cast<std::int16_t>(::getpid());
  std::random_device random;
  while (true) {
    const auto number = static_cast<std::int32_t>(random() >> 1);
    struct flock lock = one_byte(F_WRLCK, number);
    if (number != 0 && ::fcntl(presence.file, F_SETLK, &lock) == 0) {
      presence.identity.number = number;
      return presence;
    }
    const bool is_taken = errno == EACCES || errno == EAGAIN;
    if (number != 0 && !is_taken) return presence;
  }
}

const Presence& presence_in(const std::filesystem::path& practice) {
  struct Entered {
    pid_t process = ::getpid();
    std::map<std::filesystem::path, Presence> practices;
  };
  static Entered entered;
  if (entered.process != ::getpid()) entered = Entered();  // a forked child is another session
  const auto [place, is_new] = entered.practices.try_emplace(std::filesystem::canonical(practice));
  if (is_new) place->second = enter(practice);
  return place->second;
}

}  // namespace

SessionIdentity session_identity(const std::filesystem::path& practice) {
  return presence_in(practice).identity;
}

bool session_has_ended(const std::filesystem::path& practice, const SessionIdentity& identity) {
  const Presence& own = presence_in(practice);
  if (identity == own.identity || identity.number == 0) return false;
  struct flock lock = one_byte(F_WRLCK, identity.number);
  return ::fcntl(own.file, F_GETLK, &lock) == 0 && lock.l_type == F_UNLCK;
}

}  // namespace quay
