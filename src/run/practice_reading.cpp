#include "run/practice_reading.h"

#include "records/practice_files.h"

namespace quay {

PracticeReading::PracticeReading() : reads_(practice_directory()), users_(screen()), in_use_(*this) {}

void PracticeReading::message(std::string_view caption, std::string_view text) {
  const OthersMayWrite waiting;
  users_.message(caption, text);
}

void PracticeReading::warning(std::string_view text) {
  const OthersMayWrite waiting;
  users_.warning(text);
}

char PracticeReading::question(std::string_view text, std::string_view buttons) {
  const OthersMayWrite waiting;
  return users_.question(text, buttons);
}

void PracticeReading::status(std::string_view text) {
  const OthersMayWrite waiting;
  users_.status(text);
}

}  // namespace quay
