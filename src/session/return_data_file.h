#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "platform/records/record_file.h"
#include "session/session_blocks.h"

namespace quay {

// A return-data file of this process, from its making to its deletion.
class ReturnDataFile {
 public:
  // When there is a file of this number, it takes the next free one. What fails is reported.
  ReturnDataFile(std::filesystem::path directory, unsigned number);
  ~ReturnDataFile();
  ReturnDataFile(const ReturnDataFile&) = delete;
  ReturnDataFile& operator=(const ReturnDataFile&) = delete;

  void use() const;  // return_data() is this file from now on

 private:
  std::filesystem::path directory_;
  std::string name_;
  std::unique_ptr<RecordFile> file_;
};

// The session's own file exists, and return_data() is open, while somebody is connected: the first to connect makes it,
// and it is deleted with the last one's leaving. `configuration` may be null: the one in use. Both answer 1;
// a connection that fails is reported and answers 0.
extern "C" int ConnectHelper(const sess_data* session, const TK_CONF* configuration);
extern "C" int DisconnectHelper(const TK_CONF* configuration);

class ReturnDataConnection {
 public:
  ReturnDataConnection() { ConnectHelper(session_globals().session, nullptr); }
  ~ReturnDataConnection() { DisconnectHelper(nullptr); }
  ReturnDataConnection(const ReturnDataConnection&) = delete;
  ReturnDataConnection& operator=(const ReturnDataConnection&) = delete;
};

}  // namespace quay
