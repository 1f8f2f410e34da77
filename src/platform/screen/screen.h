#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// The one door to the person at the screen. Nothing in the system waits for an answer in any other way.
class Screen {
 public:
  virtual ~Screen() = default;
  virtual void message(std::string_view caption, std::string_view text) = 0;
  virtual void warning(std::string_view text) = 0;  // about a client's figures; nobody has to confirm it
  // Buttons as "&Yes|&No". Answers the first letter of the chosen one.
  virtual char question(std::string_view text, std::string_view buttons) = 0;
  virtual void status(std::string_view text) = 0;  // an empty text clears the line
  virtual void start_progress(std::string_view title) = 0;
  virtual void progress(int percent, std::string_view text) = 0;
  virtual void end_progress() = 0;
};

Screen& screen();

// Makes `replacement` the screen while it lives.
class ScreenInUse {
 public:
  explicit ScreenInUse(Screen& replacement);
  ~ScreenInUse();
  ScreenInUse(const ScreenInUse&) = delete;
  ScreenInUse& operator=(const ScreenInUse&) = delete;

 private:
  Screen* before_;
};

// The answer that changes nothing: No, Cancel, else the last button.
char safe_answer(std::string_view buttons);

// Writes to standard error, without control characters. Asks only when a person is there to answer, else takes the safe
// answer.
class ConsoleScreen : public Screen {
 public:
  void message(std::string_view caption, std::string_view text) override;
  void warning(std::string_view text) override;
  char question(std::string_view text, std::string_view buttons) override;
  void status(std::string_view text) override;
  void start_progress(std::string_view title) override;
  void progress(int percent, std::string_view text) override;
  void end_progress() override;
};

// Remembers what was shown and answers from a script, for tests.
class RecordingScreen : public Screen {
 public:
  RecordingScreen() : in_use_(*this) {}

  std::vector<std::string> messages;  // texts of message boxes
  std::vector<std::string> warnings;
  std::vector<std::string> questions;
  std::vector<std::string> statuses;
  std::vector<std::string> steps;  // "title", then "5 text" for each step, then "end"
  std::deque<char> answers;        // the safe answer when there are none left

  void message(std::string_view caption, std::string_view text) override;
  void warning(std::string_view text) override;
  char question(std::string_view text, std::string_view buttons) override;
  void status(std::string_view text) override;
  void start_progress(std::string_view title) override;
  void progress(int percent, std::string_view text) override;
  void end_progress() override;

 private:
  ScreenInUse in_use_;
};

}  // namespace quay
