#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace quay {

// A box that another module has drawn.
struct taxi_b {
  struct Fill {
    double inset_across = 0, inset_down = 0;
    double pitch = 0;
    double font_height = 0, line_gap = 0;
  };
  struct Format {
    static constexpr std::uint16_t kFixedLines = 0x0001, kFixedSize = 0x0600, kMoney = 0x0800, kWidthReserve = 0x1000;
    std::uint16_t flags = 0;
    int lines = 0, columns = 0;
    double width_reserve = 0, figure_reserve = 0;
    std::string text = {};  // "de:0" gives the decimal places; without it there are two
  };

  std::int16_t id = 0, page = 0, fill_id = 0;
  double width = 0, height = 0, margin = 0;
  std::vector<Fill> fills = {};
  std::optional<Format> format = {};
};

// How many lines of how many characters the box takes. Without that fill both stay as they are; a box without room is
// reported, and has 0 of both.
extern "C" void els_taxi_boxsize(taxi_b* box, short fill, short* lines, short* characters) noexcept;

}  // namespace quay
