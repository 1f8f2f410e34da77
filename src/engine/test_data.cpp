#include "engine/test_data.h"

#include <algorithm>
#include <array>

#include "engine/engine_state.h"

namespace quay {
namespace {

// Data ids, as computation files name them.
constexpr std::array kTestableIds = {1005, 1011, 8001, 8002, 8003, 8017, 8035, 8036, 8037, 8038, 8039, 8040,
                                     8043, 8044, 8045, 8046, 8047, 8053, 8054, 8072, 8073, 8074, 8075, 10084};

}  // namespace

void SetTestData(int data_id, double value) {
  engine_state().test_data[data_id] = value;
}

void ClearAllTestData() {
  engine_state().test_data.clear();
}

double GetTestData(int data_id) {
  if (!std::binary_search(kTestableIds.begin(), kTestableIds.end(), data_id)) return 0;
  const auto& values = engine_state().test_data;
  const auto found = values.find(data_id);
  return found == values.end() ? 0 : found->second;
}

}  // namespace quay
