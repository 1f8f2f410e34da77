#include "taxdata/compiled_computation.h"

#include <fstream>
#include <type_traits>

#include "platform/settings/settings.h"

// A copy holds the fingerprint of its text, the members of the program, and the fingerprint of those members.

namespace quay {
namespace {

template <typename Plain>
std::string_view bytes_in_memory(const Plain* first, std::size_t count = 1) {
  static_assert(std::is_trivially_copyable_v<Plain>);
  return {reinterpret_cast<const char*>(first), count * sizeof(Plain)};
}

struct CopyWriter {
  template <typename Plain>
  void plain(const Plain* first, std::size_t count) {
    bytes += bytes_in_memory(first, count);
    members.add(bytes_in_memory(first, count));
  }
  void length(const auto& list) {
    const std::size_t count = list.size();
    plain(&count, 1);
  }

  std::string bytes;
  Fingerprint members = {};
};

// After a failure of the file nothing more is read.
struct CopyReader {
  template <typename Plain>
  void plain(Plain* first, std::size_t count) {
    file.read(reinterpret_cast<char*>(first), static_cast<std::streamsize>(count * sizeof(Plain)));
    members.add(bytes_in_memory(first, count));
  }
  void length(auto& list) {
    std::size_t count = 0;
    plain(&count, 1);
    if (count > file_size) file.setstate(std::ios::failbit);
    if (file) list.resize(count);
  }
  Fingerprint fingerprint() {
    Fingerprint stored;
    file.read(reinterpret_cast<char*>(&stored), sizeof stored);
    return stored;
  }

  std::ifstream file;
  std::size_t file_size;
  Fingerprint members = {};
};

// Writing and reading go the same way through a program, so its members are listed once.
template <typename Copy>
class ProgramMembers {
 public:
  explicit ProgramMembers(Copy& copy) : copy_(copy) {}

  void pass(ComputationProgram& program) {
    // The bindings stop the build when a member is added and forgotten here.
    auto& [boxes, sums, calculations, terms, lists, values, missing_calculation, figures, stores, error] = program;
    pass_each(boxes, sums, calculations, terms, lists, values, missing_calculation, figures, stores);
  }

 private:
  void pass(BoxProgram& box) {
    auto& [name, sums, calculations, terms, rounding, non_negative, lacks_calculation] = box;
    pass_each(name, sums, calculations, terms, rounding, non_negative, lacks_calculation);
  }
  void pass(StoreDataEntry& entry) {
    auto& [box_name, box, sign, store_id, line] = entry;
    pass_each(box_name, box, sign, store_id, line);
  }
  template <typename Member>
  void pass(Member& member) {
    if constexpr (std::is_trivially_copyable_v<Member>) {
      copy_.plain(&member, 1);
    } else if constexpr (std::is_trivially_copyable_v<typename Member::value_type>) {
      copy_.length(member);
      copy_.plain(member.data(), member.size());
    } else {
      copy_.length(member);
      for (auto& item : member) pass(item);
    }
  }
  void pass_each(auto&... members) { (pass(members), ...); }

  Copy& copy_;
};

}  // namespace

std::filesystem::path compiled_computation_path(const std::filesystem::path& computation_file) {
  return built_data_directory() / "compiled" / computation_file.stem();
}

std::string compile_computation(ComputationProgram program, Fingerprint text) {
  CopyWriter copy{std::string(bytes_in_memory(&text))};
  ProgramMembers(copy).pass(program);
  return copy.bytes.append(bytes_in_memory(&copy.members));
}

std::shared_ptr<const ComputationProgram> read_compiled_computation(const std::filesystem::path& path,
                                                                    Fingerprint text) {
  std::error_code missing;
  CopyReader copy{std::ifstream(path, std::ios::binary), std::filesystem::file_size(path, missing)};
  if (missing || copy.fingerprint() != text) return nullptr;
  auto program = std::make_shared<ComputationProgram>();
  ProgramMembers(copy).pass(*program);
  return copy.fingerprint() == copy.members && copy.file ? program : nullptr;
}

}  // namespace quay
