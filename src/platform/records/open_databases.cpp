#include "platform/records/open_databases.h"

#include <fcntl.h>
#include <pthread.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <random>
#include <utility>
#include <vector>

#include "platform/records/record_file.h"
#include "platform/text/text.h"

namespace quay {
namespace {

struct Practice {
  dev_t device = 0;
  ino_t inode = 0;
  std::filesystem::path file;  // as it was named
  std::weak_ptr<Database> database;
};

struct OpenDatabases {
  std::vector<Practice> practices;
  std::shared_ptr<Database> last_practice;  // stays open between two uses
  std::vector<std::shared_ptr<Database>> scratch;
  DatabaseFailure last_failure{status::Ok, ""};

  // The practice whose reads are joined, under the name of its directory.
  std::filesystem::path joined_directory;
  std::shared_ptr<Database> joined_practice;
};

// Never taken down: closing a connection that was opened before a fork would harm the parent's.
OpenDatabases& open_databases() {
  static OpenDatabases* databases = new OpenDatabases;
  static const int fork_is_watched = pthread_atfork(nullptr, nullptr, [] { databases = new OpenDatabases; });
  (void)fork_is_watched;
  return *databases;
}

[[noreturn]] void fail_with_errno(const std::filesystem::path& file) {
  const int error = errno;
  const bool no_right = error == EACCES || error == EPERM || error == EROFS;
  const bool absent = error == ENOENT || error == ENOTDIR;
  throw DatabaseFailure{no_right ? status::NoRight
                        : absent ? status::NoFile
                                 : status::Failed,
                        file.string() + ": " + std::strerror(error)};
}

// An empty file that is deleted unless it was given another name. Its group may write, too, unless the process's mask
// shuts it out.
class NewFile {
 public:
  explicit NewFile(std::filesystem::path file) : file_(std::move(file)) {
    constexpr mode_t kOwner = 0600, kOwnerAndGroup = 0660;
    const mode_t mask = umask(S_IRWXG | S_IRWXO);  // it doesn't count where the folder has an access control list
    umask(mask);
    const int descriptor = open(file_.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, kOwner);
    if (descriptor < 0) fail_with_errno(file_);
    const bool done = (mask & S_IRWXG) == S_IRWXG || fchmod(descriptor, kOwnerAndGroup) == 0;
    close(descriptor);
    if (!done) fail_with_errno(file_);
  }
  ~NewFile() { unlink(file_.c_str()); }
  NewFile(const NewFile&) = delete;
  NewFile& operator=(const NewFile&) = delete;

  const std::filesystem::path& path() const { return file_; }
  // When somebody else was faster, theirs stays. Some file systems can do it only the one way, some only the other.
  void name_as(const std::filesystem::path& name) const {
    if (renameat2(AT_FDCWD, file_.c_str(), AT_FDCWD, name.c_str(), RENAME_NOREPLACE) == 0 || errno == EEXIST) return;
    if (link(file_.c_str(), name.c_str()) != 0 && errno != EEXIST) fail_with_errno(name);
  }

 private:
  std::filesystem::path file_;
};

std::shared_ptr<Database> practice_database(const std::filesystem::path& file) {
  struct stat found {};
  if (stat(file.c_str(), &found) != 0) fail_with_errno(file);
  OpenDatabases& open = open_databases();
  std::erase_if(open.practices, [](const Practice& practice) { return practice.database.expired(); });
  std::shared_ptr<Database> database;
  for (const Practice& practice : open.practices) {
    if (practice.device != found.st_dev || practice.inode != found.st_ino) continue;
    database = practice.database.lock();
    if (practice.file.native() == file.native()) return open.last_practice = database;
  }
  if (database) {
    name_without_links(file);
  } else {
    database = std::make_shared<Database>(file, Database::Kind::Practice);
  }
  open.practices.push_back({found.st_dev, found.st_ino, file, database});
  return open.last_practice = database;
}

std::filesystem::path practice_file(const std::filesystem::path& directory) {
  return directory / kPracticeFileName;
}

// It gets its name only when it is whole, so that an empty practice.db is always damage.
void make_practice(const std::filesystem::path& file, const std::vector<FileDefinition>& files) {
  const NewFile made(file.string() + ".new" + std::to_string(std::random_device()()));
  {
    Database database(made.path(), Database::Kind::Practice);
    database.make_format();
    database.add_files(files);
  }
  made.name_as(file);
}

}  // namespace

std::shared_ptr<Database> open_practice(const std::filesystem::path& directory) {
  const OpenDatabases& open = open_databases();
  const auto& joined = open.joined_practice;
  // While others may write, they may also put a backup in its place.
  if (joined && joined->keeps_others_from_writing() && open.joined_directory == directory) return joined;
  auto database = practice_database(practice_file(directory));
  database->check_format();
  return database;
}

JoinedReads::JoinedReads(const std::filesystem::path& directory) {
  OpenDatabases& open = open_databases();
  if (open.joined_practice) return;
  status_of_attempt([&] {
    open.joined_practice = database_ = open_practice(directory);
    open.joined_directory = directory;
    database_->want_joined_reads(true);
    return status::Ok;
  });
}

JoinedReads::~JoinedReads() {
  if (!database_) return;
  database_->want_joined_reads(false);
  open_databases().joined_practice.reset();
}

OthersMayWrite::OthersMayWrite()
    : directory_(open_databases().joined_directory), joined_(std::exchange(open_databases().joined_practice, nullptr)) {
  if (joined_) joined_->want_joined_reads(false);
}

OthersMayWrite::~OthersMayWrite() {
  if (!joined_) return;
  joined_->want_joined_reads(true);
  open_databases().joined_directory = directory_;
  open_databases().joined_practice = joined_;
}

void make_or_complete_practice(const std::filesystem::path& directory, const std::vector<FileDefinition>& files) {
  const std::filesystem::path file = practice_file(directory);
  if (access(file.c_str(), F_OK) != 0 && errno == ENOENT) make_practice(file, files);
  practice_database(file)->add_files(files);
}

std::shared_ptr<Database> find_scratch(const std::filesystem::path& directory, std::string_view name) {
  for (const auto& scratch : open_databases().scratch) {
    std::error_code ignored;
    if (equal_ignoring_case(scratch->file().filename().string(), name) &&
        std::filesystem::equivalent(scratch->file().parent_path(), directory, ignored)) {
      return scratch;
    }
  }
  return nullptr;
}

std::shared_ptr<Database> make_scratch(const std::filesystem::path& directory, std::string_view name) {
  const std::filesystem::path file = directory / name;
  if (find_scratch(directory, name)) throw DatabaseFailure{status::Busy, file.string() + " is in use"};
  const auto scratch = std::make_shared<Database>(file, Database::Kind::Scratch);
  scratch->make_format();
  return open_databases().scratch.emplace_back(scratch);
}

void remove_scratch(const std::shared_ptr<Database>& scratch) {
  std::erase(open_databases().scratch, scratch);
}

const DatabaseFailure& last_failure() {
  return open_databases().last_failure;
}

int remember_failure(const DatabaseFailure& failure) {
  open_databases().last_failure = failure;
  return failure.status;
}

}  // namespace quay
