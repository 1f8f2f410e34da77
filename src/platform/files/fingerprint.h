#pragma once

#include <cstddef>
#include <functional>
#include <istream>
#include <string_view>

namespace quay {

// Tells whether bytes have changed, at the speed of reading them. It is no defence against forgery, and holds only
// within one build of the program.
class Fingerprint {
 public:
  void add(std::string_view bytes) { value_ = value_ * kOddMultiplier + std::hash<std::string_view>()(bytes); }
  bool operator==(const Fingerprint&) const = default;

  // Of what is left in the stream.
  static Fingerprint of(std::istream& stream) {
    Fingerprint fingerprint;
    char piece[kPieceSize];
    do {
      stream.read(piece, sizeof piece);
      fingerprint.add({piece, static_cast<std::size_t>(stream.gcount())});
    } while (stream);
    return fingerprint;
  }

 private:
  static constexpr std::size_t kOddMultiplier = 0x9E3779B97F4A7C15;
  static constexpr std::size_t kPieceSize = 32 * 1024;
  std::size_t value_ = 0;
};

}  // namespace quay
