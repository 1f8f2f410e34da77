#pragma once

#include <sys/stat.h>

#include <filesystem>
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
  // All zero when nothing is there. The only link that can be found here is somebody else's.
  struct stat found {};
  bool is_device() const;  // or a pipe
  // Another name, which nobody can make lead elsewhere while this lives.
  std::filesystem::path held() const;

 private:
  void follow(const std::filesystem::path& way);  // on from place_
  void open_place(const std::string& name, int flags);
  void follow_link(const std::string& name);
  void end_at(int error);

  PlaceHandle place_, folder_;  // what was reached, and where it lies
};

}  // namespace quay
