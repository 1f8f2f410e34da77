#include "platform/files/followed_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <pwd.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <system_error>
#include <utility>

namespace quay {
namespace {

constexpr int kNothing = -1;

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

// The first part of the way is "." or "/", so that there is a folder to hold.
FollowedFile::FollowedFile(const std::filesystem::path& file) : place_(AT_FDCWD), folder_(kNothing) {
  std::error_code ignored;
  if (file.is_relative()) path = std::filesystem::current_path(ignored);
  follow("." / file);
}

void FollowedFile::follow(const std::filesystem::path& way) {
  for (const std::filesystem::path& part : way) {
    if (objection.empty() && place_.number() == kNothing) objection = std::generic_category().message(ENOENT);
    if (!objection.empty()) {
      found = {};
      return;
    }
    const std::string name = part.empty() ? "." : part.string();  // behind a final slash
    path = (path / name).lexically_normal();
    folder_ = std::move(place_);
    open_place(name, O_NOFOLLOW);
    if (S_ISLNK(found.st_mode)) follow_link(name);
  }
}

void FollowedFile::open_place(const std::string& name, int flags) {
  place_ = PlaceHandle(::openat(folder_.number(), name.c_str(), O_PATH | O_CLOEXEC | flags));
  if (place_.number() == kNothing) return end_at(errno);
  ::fstat(place_.number(), &found);
}

void FollowedFile::follow_link(const std::string& name) {
  const std::filesystem::path target = target_of(place_);
  if (is_made_by_kernel(place_)) {
    open_place(name, 0);
    if (is_device() || found.st_nlink == 0) return;  // it may have no name
  } else if (found.st_uid != 0 && found.st_uid != ::geteuid()) {
    const std::string owner = name_of(found.st_uid);
    objection = path.string() + " is a link that " + owner + " made to " + target.string() +
                ". Only your own links and root's are followed: name the place that you mean, or ask " + owner;
    return;
  } else if (::faccessat(folder_.number(), name.c_str(), F_OK, 0) != 0) {
    return end_at(errno);
  }
  path = path.parent_path();
  place_ = std::move(folder_);
  follow(target);
}

void FollowedFile::end_at(int error) {
  place_ = PlaceHandle(kNothing);
  found = {};
  if (error != ENOENT) objection = std::generic_category().message(error);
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
