#pragma once

#include <array>
#include <cstddef>

namespace quay {

// Figures at numbered places, all 0 at first, which only the names of `Place` reach: the name of a place in another
// array doesn't compile.
template <typename Place, std::size_t N>
class FigureArray {
 public:
  double& operator[](Place place) { return figures_.at(static_cast<std::size_t>(place)); }
  double operator[](Place place) const { return figures_.at(static_cast<std::size_t>(place)); }

  // For the tables that bind numbers to meanings, and for tests.
  std::array<double, N>& by_number() { return figures_; }
  const std::array<double, N>& by_number() const { return figures_; }

 private:
  std::array<double, N> figures_{};
};

}  // namespace quay
