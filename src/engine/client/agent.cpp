#include "engine/client/agent.h"

#include "platform/settings/settings.h"
#include "records/practice_files.h"

namespace quay {

Agent ReadAgent() {
  constexpr std::size_t kLongest = 200;
  const auto settings = IniFile::open(practice_directory() / "TT.INI");
  const auto value = [&](const std::string& key) {
    return settings ? settings->get_string("Agent", key, "", kLongest) : std::string();
  };
  Agent agent{value("Name"), {{}, value("Postcode")}, value("Phone")};
  for (std::size_t i = 0; i < agent.address.lines.size(); ++i)
    agent.address.lines[i] = value("Address" + std::to_string(i + 1));
  return agent;
}

}  // namespace quay
