#pragma once

#include "platform/records/record_file.h"
#include "platform/screen/screen.h"

namespace quay {

// Reads the practice as one while it lives (JoinedReads), but never while the user is shown or asked something: the
// practice isn't held up by somebody's lunch.
class PracticeReading : public Screen {
 public:
  PracticeReading();

  void message(std::string_view caption, std::string_view text) override;
  void warning(std::string_view text) override;
  char question(std::string_view text, std::string_view buttons) override;
  void status(std::string_view text) override;
  void start_progress(std::string_view title) override { users_.start_progress(title); }
  void progress(int percent, std::string_view text) override { users_.progress(percent, text); }
  void end_progress() override { users_.end_progress(); }

 private:
  JoinedReads reads_;
  Screen& users_;
  ScreenInUse in_use_;
};

}  // namespace quay
