#include "session/return_data_file.h"

#include "records/practice_files.h"
#include "records/session_files.h"
#include "session/exported_entry.h"

namespace quay {
namespace {

struct SharedReturnData {
  int users = 0;
  std::unique_ptr<ReturnDataFile> file;
};

SharedReturnData& shared() {
  static SharedReturnData data;
  return data;
}

}  // namespace

ReturnDataFile::ReturnDataFile(std::filesystem::path directory, unsigned number)
    : directory_(std::move(directory)), name_(create_return_data_file(directory_, number)) {
  if (name_.empty()) return;
  int open_status = status::Ok;
  file_ = open_record_file(directory_, name_, &open_status);
  if (!file_) BTError(nullptr, name_, open_status);
}

ReturnDataFile::~ReturnDataFile() {
  if (file_ && return_data_is_open() && &return_data() == file_.get()) use_return_data(nullptr);
  file_.reset();
  if (!name_.empty()) DeleteSessionFiles(directory_, name_);
}

void ReturnDataFile::use() const {
  use_return_data(file_.get());
}

int ConnectHelper(const sess_data* session, const TK_CONF* configuration) try {
  if (shared().users == 0) {
    shared().file = std::make_unique<ReturnDataFile>(
        configuration ? configuration->data_directory : practice_directory(), session ? session->number : 0);
    shared().file->use();
  }
  ++shared().users;
  return 1;
} catch (...) {
  return failed_entry(0);
}

int DisconnectHelper(const TK_CONF*) {
  if (shared().users > 0 && --shared().users == 0) shared().file.reset();
  return 1;
}

}  // namespace quay
