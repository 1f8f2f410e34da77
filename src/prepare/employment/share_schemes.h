#pragma once

namespace quay {

// Gathers the year's events in the employers' share schemes on the share_schemes_page. It is written when there are
// any, and always copied into the tax figures.
void PrepareShareSchemesData();

}  // namespace quay
