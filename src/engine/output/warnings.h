#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quay {

// Warnings for the user about the current client. They are kept in the return-data file until a report offers them.
// Each pass of a run begins without any, so a step warns in every pass: only the last one's are seen.

enum WarningCode : std::uint32_t {
  kComputationWarning = 0,
  kTaxReturnWarning = 1,
  kR40Warning = 2,
  kDraftReturnWarning = 3,
  kPensionPlannerWarning = 4,
  kCapitalAssetsWarning = 5,
  kDataMiningWarning = 6,
  kStaxWarning = 7
};

// Kinds say which report's next run clears the warning; a new command clears them all. One of no kind belongs to the
// computation, and stays as long as that is current.
enum WarningKind : std::uint32_t {
  kNoKind = 0,
  kFacsimilePrint = 0x01,
  kComputationReport = 0x02,
  kElectronicReturnPages = 0x10,
  kElectronicReturnChecks = 0x40,
  kEveryKind = 0xFFFFFFFF
};

void excep_save(std::uint32_t code, std::uint32_t kind_mask, std::string_view text);  // keeps 400 bytes of it

// What steps and reports call. The first is for the client's figures.
inline void warn(std::string_view text) {
  excep_save(kComputationWarning, kNoKind, text);
}
// For what only the printing of the computation shows.
inline void warn_on_print(std::string_view text) {
  excep_save(kComputationWarning, kComputationReport, text);
}
inline void warn_about_gains(std::string_view text) {
  excep_save(kCapitalAssetsWarning, kNoKind, text);
}
inline void warn_about_return(std::string_view text) {
  excep_save(kTaxReturnWarning, kNoKind, text);
}
// For what only the filling of its pages shows.
inline void warn_about_pages(std::string_view text) {
  excep_save(kTaxReturnWarning, kElectronicReturnPages, text);
}

// Without the client's reference and name, and of no kind.
[[gnu::format(printf, 2, 3)]] void excep_err(std::uint32_t code, const char* format, ...);

void excep_enable(bool on);
void excep_clear(std::uint32_t kind_mask);  // deletes those that share a kind
std::int32_t excep_count();                 // the highest number in use, 0 when there are none

struct Warning {
  std::uint32_t code = 0;
  std::string heading;  // in place of the code's own
  std::string text;     // with line breaks
};
std::vector<Warning> read_warnings();  // by their numbers

}  // namespace quay
