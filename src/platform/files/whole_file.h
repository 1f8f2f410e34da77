#pragma once

#include <sys/types.h>

#include <filesystem>
#include <string>
#include <string_view>

namespace quay {

// Writes a file under another name and moves it into place when it is whole: after a failure the old file, or none, is
// still there. Answers what went wrong, or an empty text. A device or pipe is written to directly, and somebody else's
// link is replaced, not followed.
std::string write_whole_file(const std::filesystem::path& file, std::string_view contents);
bool remove_whole_file(const std::filesystem::path& file);  // false when it is still there

// For a process whose mask is that of the practice: the files above follow the user's own.
void set_mask_of_reports(mode_t users_mask);
// Whether the group gets what the user makes in a folder: it may write there, and the mask doesn't shut it out.
bool is_shared_with_group(const std::filesystem::path& folder, mode_t users_mask);

// For what the program keeps in a folder that others can write to: a link in the file's place is never followed, and no
// pipe waited for. The first two put a new file in place of whatever has the name. The last two answer whether
// everything was written.
std::string write_whole_own_file(const std::filesystem::path& file, std::string_view contents);  // like the above
bool write_own_file(const std::filesystem::path& file, std::string_view contents);
bool append_to_own_file(const std::filesystem::path& file, std::string_view contents);

}  // namespace quay
