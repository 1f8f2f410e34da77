#pragma once

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

namespace quay {

struct CopiedClient {
  std::string reference;
  std::filesystem::path file;
};

// Writes client files into the directory: copies, in turn, of those sample clients whose file has this text.
inline std::vector<CopiedClient> copy_sample_clients(const std::filesystem::path& directory, std::size_t count,
                                                     std::string_view having) {
  std::vector<std::string> samples;
  for (const auto& entry : std::filesystem::directory_iterator("data/sample-practice")) {
    std::ifstream file(entry.path());
    const std::string text(std::istreambuf_iterator<char>(file), {});
    const bool names_another_client = text.find("spouse") != text.npos;
    if (!names_another_client && text.find(having) != text.npos) samples.push_back(text);
  }
  std::ranges::sort(samples);

  constexpr std::string_view kBeforeReference = "\"reference\": \"";
  std::vector<CopiedClient> clients;
  for (std::size_t i = 0; i < count; ++i) {
    const std::string reference = "C" + std::to_string(100'000 + i);
    std::string text = samples.at(i % samples.size());
    const auto start = text.find(kBeforeReference) + kBeforeReference.size();
    text.replace(start, text.find('"', start) - start, reference);
    clients.push_back({reference, directory / (reference + ".json")});
    std::ofstream(clients.back().file) << text;
  }
  return clients;
}

}  // namespace quay
