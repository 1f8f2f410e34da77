#include "platform/files/followed_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <pwd.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <list>
#include <system_error>
#include <utility>

namespace quay {
namespace {

std::string target_of(const PlaceHandle& link) {
  std::string target(PATH_MAX, '\0');
  const ssize_t length = ::readlinkat(link.number(), "", target.data(), target.size());
  target.resize(length > 0 ? static_cast<std::size_t>(length) : 0);
  return target;
}

// Such as /proc/self/fd/1, the standard output.
bool is_made_by_kernel(const PlaceHandle& link) {
  struct statfs system {};
  return ::fstatfs(link.number(), &system) == 0 && system.f_type == PROC_SUPER_MAGIC;
}

std::string name_of(uid_t user) {
  const passwd* known = ::getpwuid(user);
  return known ? known->pw_name : "user " + std::to_string(user);
}

}  // namespace

PlaceHandle::~PlaceHandle() {
  if (number_ >= 0) ::close(number_);
}

PlaceHandle& PlaceHandle::operator=(PlaceHandle&& other) noexcept {
  std::swap(number_, other.number_);
  return *this;
}

FollowedFile::FollowedFile(const std::filesystem::path& file) : folder_(::open(".", O_PATH | O_CLOEXEC)), place_(-1) {
  std::error_code ignored;
  if (file.is_relative()) path = std::filesystem::current_path(ignored);
  std::list<std::string> rest(file.begin(), file.end());
  while (!rest.empty()) {
    const std::string part = rest.front().empty() ? "." : rest.front();  // behind a final slash
    rest.pop_front();
    const auto target = go_to(part, rest.empty());
    if (!target) return;
    rest.insert(rest.begin(), target->begin(), target->end());
  }
}

std::optional<std::filesystem::path> FollowedFile::go_to(const std::string& part, bool is_last) {
  const auto open_part = [&](int more) {
    return PlaceHandle(::openat(folder_.number(), part.c_str(), O_PATH | O_CLOEXEC | more));
  };
  const auto end_here = [&](int error) {
    path /= part;
    if (is_last && error == ENOENT) return std::nullopt;
    found = {};
    objection = std::generic_category().message(error);
    return std::nullopt;
  };

  found = {};
  PlaceHandle next = open_part(O_NOFOLLOW);
  if (next.number() < 0) return end_here(errno);
  ::fstat(next.number(), &found);
  if (!S_ISLNK(found.st_mode)) {
    path = (path / part).lexically_normal();
    (is_last ? place_ : folder_) = std::move(next);
    return std::filesystem::path();
  }

  const std::filesystem::path target = target_of(next);
  if (is_made_by_kernel(next)) {
    if (!is_last) return target;
    place_ = open_part(0);
    ::fstat(place_.number(), &found);
    const bool may_have_no_name = is_device() || found.st_nlink == 0;
    return may_have_no_name ? std::nullopt : std::optional(target);
  }
  if (found.st_uid != 0 && found.st_uid != ::geteuid()) {
    const std::string owner = name_of(found.st_uid);
    path /= part;
    objection = path.string() + " is a link that " + owner + " made to " + target.string() +
                ". Only your own links and root's are followed: name the place that you mean, or ask " + owner;
    if (!is_last) found = {};
    return std::nullopt;
  }
  if (::faccessat(folder_.number(), part.c_str(), F_OK, 0) != 0) return end_here(errno);
  return target;
}

bool FollowedFile::is_device() const {
  return found.st_mode != 0 && !S_ISREG(found.st_mode) && !S_ISDIR(found.st_mode) && !S_ISLNK(found.st_mode);
}

std::filesystem::path FollowedFile::held() const {
  const std::filesystem::path handles = "/proc/self/fd";
  return is_device() ? handles / std::to_string(place_.number())
                     : handles / std::to_string(folder_.number()) / path.filename();
}

}  // namespace quay
