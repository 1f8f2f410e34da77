#pragma once

#include <string>
#include <string_view>

namespace quay {

// docs/client-files.md: every word of client files, by subject, and those of bygone years at the end.
std::string list_of_words();

// The tables and rows of that page that mention the topic, in which hyphens and underscores count as spaces. Empty when
// none does.
std::string words_about(std::string_view topic);

}  // namespace quay
