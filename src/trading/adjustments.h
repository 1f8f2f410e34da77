#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace PersonalTax {

// What a run is to change in the client's trades, to learn what the tax would be. Its owner is whoever asks for the
// run.
class VOX_Adjustment {
 public:
  virtual ~VOX_Adjustment() = default;
};
using Adjustments = std::vector<std::unique_ptr<VOX_Adjustment>>;

// What a later year's claim to averaging adds to the profit of a trade.
class FarmersAveragingAdjustment : public VOX_Adjustment {
 public:
  FarmersAveragingAdjustment(std::int32_t involvement, double amount) : involvement(involvement), amount(amount) {}
  std::int32_t involvement;
  double amount;
};

// Null when there is none, or no list.
inline const FarmersAveragingAdjustment* FindFarmersAveragingAdjustment(const Adjustments* adjustments,
                                                                        std::int32_t involvement) {
  if (!adjustments) return nullptr;
  for (const auto& adjustment : *adjustments) {
    const auto* averaging = dynamic_cast<const FarmersAveragingAdjustment*>(adjustment.get());
    if (averaging && averaging->involvement == involvement) return averaging;
  }
  return nullptr;
}

}  // namespace PersonalTax
