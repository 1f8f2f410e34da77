#include "run/practice_reading.h"

#include "records/practice_files.h"

namespace quay {

PracticeReading::PracticeReading() : reads_(practice_directory()), users_(screen()), in_use_(*this) {}

void PracticeReading::message(std::string_view caption, std::string_view text) {
  let_others_write();
  users_.message(caption, text);
}

void PracticeReading::warning(std::string_view text) {
  let_others_write();
  users_.warning(text);
}

char PracticeReading::question(std::string_view text, std::string_view buttons) {
  let_others_write();
  return users_.question(text, buttons);
}

}  // namespace quay
