#include "platform/files/whole_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <optional>
#include <system_error>

#include "platform/files/followed_file.h"

namespace quay {
namespace {

constexpr mode_t kEverybody = 0666, kOwnerAndGroup = 0660;  // less the process's mask

std::optional<mode_t> mask_of_reports;  // without one, they have the process's

// Answers 0 or the error.
int write_and_close(int descriptor, std::string_view contents, bool to_disk) {
  int error = 0;
  while (!contents.empty() && error == 0) {
    const ssize_t written = ::write(descriptor, contents.data(), contents.size());
    if (written >= 0) {
      contents.remove_prefix(static_cast<std::size_t>(written));
    } else if (errno != EINTR) {
      error = errno;
    }
  }
  if (error == 0 && to_disk && ::fsync(descriptor) != 0) error = errno;
  if (::close(descriptor) != 0 && error == 0) error = errno;
  return error;
}

bool is_device(const std::filesystem::path& file) {
  std::error_code ignored;
  const auto status = std::filesystem::status(file, ignored);
  return std::filesystem::exists(status) && !std::filesystem::is_regular_file(status) &&
         !std::filesystem::is_directory(status);
}

int write_to(const std::filesystem::path& file, int flags, std::string_view contents, bool to_disk,
             mode_t rights = kEverybody) {
  const int descriptor = ::open(file.c_str(), O_WRONLY | O_CLOEXEC | flags, rights);
  return descriptor < 0 ? errno : write_and_close(descriptor, contents, to_disk);
}

int replace_file(const std::filesystem::path& file, std::string_view contents, mode_t rights = kEverybody) {
  if (::access(file.c_str(), F_OK) == 0 && ::access(file.c_str(), W_OK) != 0) return errno;
  const std::filesystem::path part = file.string() + "." + std::to_string(::getpid()) + ".part";
  ::unlink(part.c_str());
  int error = write_to(part, O_CREAT | O_EXCL, contents, true, rights);
  if (error == 0 && ::rename(part.c_str(), file.c_str()) != 0) error = errno;
  if (error != 0) ::unlink(part.c_str());
  return error;
}

// What the user's own mask leaves, and nothing for others. The group may write only where colleagues print in each
// other's place.
mode_t rights_of_report_in(const std::filesystem::path& folder, mode_t users_mask) {
  constexpr mode_t kGroupReads = 0640;
  return is_shared_with_group(folder, users_mask) ? kOwnerAndGroup : kGroupReads & ~users_mask;
}

std::string error_text(int error) {
  return error ? std::generic_category().message(error) : std::string();
}

}  // namespace

bool is_shared_with_group(const std::filesystem::path& folder, mode_t users_mask) {
  struct stat found {};
  if (::stat(folder.c_str(), &found) != 0 || !(found.st_mode & S_IWGRP)) return false;
  // What is made there belongs to the folder's group, or else to the user's own: not all of that may write there.
  const bool belongs_to_its_group = (found.st_mode & S_ISGID) || found.st_gid == ::getegid();
  const bool all_who_get_in_may_write = !(found.st_mode & S_IXOTH) || (found.st_mode & (S_IWOTH | S_ISVTX)) == S_IWOTH;
  return (belongs_to_its_group || all_who_get_in_may_write) && (users_mask & S_IRWXG) != S_IRWXG;
}

void set_mask_of_reports(mode_t users_mask) {
  mask_of_reports = users_mask;
}

std::string write_whole_file(const std::filesystem::path& file, std::string_view contents) {
  const FollowedFile followed(file);
  const std::filesystem::path held = followed.held();
  if (followed.is_device()) return error_text(write_to(held, 0, contents, false));
  if (S_ISDIR(followed.found.st_mode)) return error_text(EISDIR);
  const bool others_link_is_gone = S_ISLNK(followed.found.st_mode) && ::unlink(held.c_str()) == 0;
  if (!followed.objection.empty() && !others_link_is_gone) return followed.objection;
  if (!mask_of_reports) return error_text(replace_file(held, contents));
  const mode_t practices_mask = ::umask(0);
  const int error = replace_file(held, contents, rights_of_report_in(held.parent_path(), *mask_of_reports));
  ::umask(practices_mask);
  return error_text(error);
}

bool remove_whole_file(const std::filesystem::path& file) {
  const FollowedFile followed(file);
  return followed.objection.empty() && ::unlink(followed.held().c_str()) == 0;
}

std::string write_whole_own_file(const std::filesystem::path& file, std::string_view contents) {
  return error_text(replace_file(file, contents));
}

bool write_own_file(const std::filesystem::path& file, std::string_view contents) {
  ::unlink(file.c_str());
  return write_to(file, O_CREAT | O_EXCL, contents, false, kOwnerAndGroup) == 0;
}

bool append_to_own_file(const std::filesystem::path& file, std::string_view contents) {
  return !is_device(file) &&
         write_to(file, O_CREAT | O_APPEND | O_NOFOLLOW | O_NONBLOCK, contents, false, kOwnerAndGroup) == 0;
}

}  // namespace quay
