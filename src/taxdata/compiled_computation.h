#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "platform/files/fingerprint.h"
#include "taxdata/computation_program.h"

namespace quay {

// A year's computation file takes longer to read than the rest of a report takes, so the build also keeps each as it
// lies in memory. Such a copy belongs to the build that made it, and stands for one text only: the computation file
// alone says what the rules are.

// Where the build keeps its copy for a computation file of this name.
std::filesystem::path compiled_computation_path(const std::filesystem::path& computation_file);

// Of a program without an error, which was read from the text with this fingerprint.
std::string compile_computation(ComputationProgram program, Fingerprint text);

// Null when the copy is missing, damaged, or of another text.
std::shared_ptr<const ComputationProgram> read_compiled_computation(const std::filesystem::path& path,
                                                                    Fingerprint text);

}  // namespace quay
