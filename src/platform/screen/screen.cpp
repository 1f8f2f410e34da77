#include "platform/screen/screen.h"

#include <unistd.h>

#include <cctype>
#include <iostream>

#include "platform/text/printable.h"
#include "platform/text/text.h"

namespace quay {
namespace {

Screen*& current_screen() {
  static ConsoleScreen console;
  static Screen* current = &console;
  return current;
}

char letter(std::string_view button) {
  const auto mark = button.find('&');
  const std::string_view name = mark == std::string_view::npos ? button : button.substr(mark + 1);
  return name.empty() ? '\0' : static_cast<char>(std::toupper(static_cast<unsigned char>(name.front())));
}

std::vector<std::string_view> split_buttons(std::string_view buttons) {
  std::vector<std::string_view> parts;
  while (true) {
    const auto bar = buttons.find('|');
    parts.push_back(buttons.substr(0, bar));
    if (bar == std::string_view::npos) return parts;
    buttons.remove_prefix(bar + 1);
  }
}

}  // namespace

Screen& screen() {
  return *current_screen();
}

ScreenInUse::ScreenInUse(Screen& replacement) : before_(current_screen()) {
  current_screen() = &replacement;
}
ScreenInUse::~ScreenInUse() {
  current_screen() = before_;
}

char safe_answer(std::string_view buttons) {
  const auto parts = split_buttons(buttons);
  for (const std::string_view wanted : {"&No", "&Cancel"}) {
    for (const auto part : parts) {
      if (equal_ignoring_case(part, wanted)) return letter(part);
    }
  }
  return letter(parts.back());
}

void ConsoleScreen::message(std::string_view caption, std::string_view text) {
  if (!caption.empty()) std::cerr << printable(caption) << ": ";
  std::cerr << printable(text) << std::endl;
}

void ConsoleScreen::warning(std::string_view text) {
  std::string lines;
  for (const std::string& line : split(printable(text), '\n')) {
    if (!IsBlank(line)) lines += (lines.empty() ? "" : "\n  ") + line;
  }
  message("Warning", lines);
}

char ConsoleScreen::question(std::string_view text, std::string_view buttons) {
  std::cerr << printable(text) << " [" << replace_all(replace_all(std::string(buttons), "&", ""), "|", "/") << "] "
            << std::flush;
  if (isatty(STDIN_FILENO)) {
    std::string line;
    while (std::getline(std::cin, line)) {
      const std::string answer = upper_case(trim(line));
      for (const auto part : split_buttons(buttons)) {
        if (!answer.empty() && answer.front() == letter(part)) return answer.front();
      }
      std::cerr << "Please answer with the first letter of one of them. " << std::flush;
    }
  }
  const char answer = safe_answer(buttons);
  std::cerr << answer << std::endl;
  return answer;
}

void ConsoleScreen::status(std::string_view text) {
  if (!text.empty()) std::cerr << printable(text) << std::endl;
}

void ConsoleScreen::start_progress(std::string_view title) {
  if (isatty(STDERR_FILENO)) std::cerr << title << std::endl;
}

void ConsoleScreen::progress(int percent, std::string_view text) {
  if (isatty(STDERR_FILENO)) std::cerr << '\r' << percent << "% " << printable(text) << "\x1b[K" << std::flush;
}

void ConsoleScreen::end_progress() {
  if (isatty(STDERR_FILENO)) std::cerr << "\r\x1b[K" << std::flush;
}

void RecordingScreen::message(std::string_view, std::string_view text) {
  messages.emplace_back(text);
}

void RecordingScreen::warning(std::string_view text) {
  warnings.emplace_back(text);
}

char RecordingScreen::question(std::string_view text, std::string_view buttons) {
  questions.emplace_back(text);
  if (answers.empty()) return safe_answer(buttons);
  const char answer = answers.front();
  answers.pop_front();
  return answer;
}

void RecordingScreen::status(std::string_view text) {
  statuses.emplace_back(text);
}
void RecordingScreen::start_progress(std::string_view title) {
  steps.emplace_back(title);
}
void RecordingScreen::progress(int percent, std::string_view text) {
  steps.push_back(std::to_string(percent) + " " + std::string(text));
}
void RecordingScreen::end_progress() {
  steps.emplace_back("end");
}

}  // namespace quay
