#pragma once

#include <sys/stat.h>

#include <filesystem>
#include <optional>
#include <string>

namespace quay {

// An open place in the file system, with no right to read or write it.
class PlaceHandle {
 public:
  explicit PlaceHandle(int number) : number_(number) {}
  ~PlaceHandle();
  PlaceHandle(const PlaceHandle&) = delete;
  PlaceHandle& operator=(PlaceHandle&& other) noexcept;
  int number() const { return number_; }

 private:
  int number_;
};

// Where a name leads. Whoever may write to a folder can put a link into it that leads anywhere, and can do so between
// two looks. So links are followed one by one, and only those of the user and of the system (root).
class FollowedFile {
 public:
  explicit FollowedFile(const std::filesystem::path& file);

  std::string objection;       // why it can't be reached, or whose link it is
  std::filesystem::path path;  // without links
  // All zero when nothing is there. A link is found where it leads nowhere, and where it is somebody else's.
  struct stat found {};
  bool is_device() const;  // or a pipe
  // Another name, which nobody can make lead elsewhere while this lives.
  std::filesystem::path held() const;

 private:
  // Answers what is still to be followed, a link's target or nothing; without a value, this is the end.
  std::optional<std::filesystem::path> go_to(const std::string& part, bool is_last);

  PlaceHandle folder_, place_;
};

}  // namespace quay
