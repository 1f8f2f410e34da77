#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>

namespace quay {

// For "quayvoxr figures": each basis period of the last run with its profit, overlap, transition profit and losses.
nlohmann::ordered_json figures_of_trades(std::int32_t client_id);
nlohmann::ordered_json figures_of_partnerships(std::int32_t client_id);

}  // namespace quay
