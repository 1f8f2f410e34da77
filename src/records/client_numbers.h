#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "records/clients.h"

namespace quay {

// By which clients a tax reference or National Insurance number is known, so that two with the same one are found
// without reading the whole practice.

// The first other client with that number for whom `counts` answers yes.
std::optional<std::int32_t> find_other_client(std::string_view number, std::int32_t client_id,
                                              const std::function<bool(std::int32_t)>& counts);

// Where a client's details change. Answers a record status.
[[nodiscard]] int replace_client_numbers(std::int32_t client_id, const ClientDetails& before, const ClientDetails& now);

}  // namespace quay
