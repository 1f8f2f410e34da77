#include "platform/text/printable.h"

#include <glib.h>

#include <memory>

#include "platform/text/text.h"

namespace quay {

std::string printable(std::string_view text) {
  if (text.empty()) return {};
  const std::unique_ptr<char, decltype(&g_free)> valid(g_utf8_make_valid(text.data(), static_cast<gssize>(text.size())),
                                                       g_free);
  const std::string lines = replace_all(replace_all(valid.get(), "\r\n", "\n"), "\r", "\n");
  std::string clean;
  for (const char *at = lines.c_str(), *next = at; *at; at = next) {
    next = g_utf8_next_char(at);
    if (*at != '\n' && g_unichar_iscntrl(g_utf8_get_char(at))) {
      clean += ' ';
    } else {
      clean.append(at, next);
    }
  }
  return clean;
}

}  // namespace quay
