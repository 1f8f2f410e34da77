#pragma once

namespace quay {

// While it lives a command can't start again: its dialogs let the host's events through.
class OnlyOnce {
 public:
  explicit OnlyOnce(bool& busy) : busy_(busy) { busy_ = true; }
  ~OnlyOnce() { busy_ = false; }
  OnlyOnce(const OnlyOnce&) = delete;
  OnlyOnce& operator=(const OnlyOnce&) = delete;

 private:
  bool& busy_;
};

}  // namespace quay
