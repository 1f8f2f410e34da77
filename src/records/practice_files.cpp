#include "records/practice_files.h"

#include <stdexcept>

#include "platform/settings/settings.h"
#include "platform/text/text.h"
#include "records/file_names.h"

namespace quay {
namespace {

struct Row {
  const char* name;
  std::uint32_t length;  // of plain bytes; kFields for records with fields
  const char* keys;
};
constexpr std::uint32_t kFields = 0;
constexpr std::uint32_t kAnyLength = 0xFFFFFFFF;

constexpr Row kPracticeFiles[] = {
    {file_name::kLocks, 108, "u16@0 t64@2"},
    {file_name::kCounties, 83, "t21@0"},
    {file_name::kRates, 90, "u32@0 u32@4"},
    {file_name::kTaxOffices, 301, "t31@0"},
    {file_name::kCounters, 1002, "u16@0"},
    {file_name::kIndex, 28, "t11@0; u8@11 u32@12"},
    {file_name::kContacts, 4604, "u8@0 u32@1"},
    {file_name::kAddresses, 275, "u8@0 u32@1"},
    {file_name::kClients, 171, "u32@0"},
    {file_name::kBusinesses, 61, "u32@0"},
    {file_name::kAccountingDates, 14, "u32@0 u32@4 i16@8"},
    {file_name::kBusinessOptions, kFields, "u32@0 u32@4 u32@8 u32@12"},
    {file_name::kLongNotes, 16010, "u16@0 u16@2 u32@4 u16@8"},
    {file_name::kSecurities, kFields,
     "u32@0 u32@4 u32@8 u32@12 u32@16 u32@20; u32@0 u32@4 u32@8 u32@12 u32@16 u32@20;;;;"
     "u32@0 u32@4 u32@8 u32@16 u32@12 u32@20"},
    {file_name::kJobStages, kFields, "u8@0 u32@1 u32@5 u32@9"},
    {file_name::kComputationTotals, kFields, "u32@0 u8@4 u32@5 u32@9 u32@13"},
    {file_name::kPracticeOptions, kFields, "u32@0 u16@4"},
    {file_name::kBatchClients, 10, "u32@0 u32@4"},
    {file_name::kBusinessRecords, kFields, "u32@0 u32@4 u32@8 u32@12 u32@16"},
    {file_name::kClientTaxDetails, kFields, "u8@0 u32@1"},
    {file_name::kClientNumbers, 14, "t10@0 u32@10"},
    {file_name::kInvolvements, 302, "u8@5 u32@6 i16@10 u32@12 u32@16; u8@0 u32@1 u32@12; u32@12"},
    {file_name::kProgress, kFields, "u16@0 u32@2 u32@6"},
    {file_name::kTransactions, kFields,
     "u8@0=1 u32@1=1 u32@5=2 u32@9=3 u8@13=4 u32@14=5; u32@9; u8@0 u32@1 u32@14 u8@13 u32@5 u32@9"},
    {file_name::kAllocations, 85, "u32@0 u32@4; u32@4 u32@0; u8@8 u32@9 u32@0 u32@4"},
    {kDataStoreFile, kAnyLength, "t40@0 u8@40 u32@41 u32@45 u32@49 u32@53; t40@0 u32@49 u8@40 u32@41 u32@45 u32@53"},
};

constexpr const char* kYearFileKeys = "u32@0 u32@4 u32@8 u32@12";
constexpr const char* kReturnDataKeys = "u32@0 u32@4 u32@8 u32@12 u32@16";

}  // namespace

std::filesystem::path practice_directory() {
  const auto configuration = config_read();
  if (!configuration) throw std::logic_error("no practice is chosen");
  return configuration->data_directory;
}

bool is_same_practice(const std::filesystem::path& one, const std::filesystem::path& other) {
  std::error_code ignored;
  return one == other || std::filesystem::equivalent(one, other, ignored);
}

const std::vector<FileDefinition>& practice_files() {
  static const std::vector<FileDefinition> files = [] {
    std::vector<FileDefinition> made;
    for (const Row& row : kPracticeFiles) {
      const std::uint32_t length = row.length == kAnyLength ? 0 : row.length;
      made.push_back({row.name, row.length == kFields, length, keys_from_text(row.keys)});
    }
    return made;
  }();
  return files;
}

int create_empty_practice(const std::filesystem::path& directory) {
  return create_practice(directory, practice_files());
}

int ensure_year_file(const std::filesystem::path& directory, int tax_year) {
  const std::string name = year_file_name(tax_year);
  if (record_file_exists(directory, name)) return status::Ok;
  return create_practice(directory, {{name, true, 0, keys_from_text(kYearFileKeys)}});
}

std::string year_file_name(int tax_year) {
  std::string name = "WELDyyyy.TTL";
  return SetYearFileName(name, static_cast<unsigned>(tax_year));
}

std::string& SetYearFileName(std::string& name, unsigned number) {
  constexpr std::size_t kPrefix = 4;
  constexpr unsigned kNumbers = 10'000;
  name.resize(kPrefix);
  return name += strprintf("%04u.ttl", number % kNumbers);
}

FileDefinition return_data_definition(std::string name) {
  return {std::move(name), true, 0, keys_from_text(kReturnDataKeys)};
}

}  // namespace quay
