#include "engine/output/print_files.h"

#include "platform/settings/settings.h"
#include "records/file_manager.h"

namespace quay {
namespace {

using Request = int (*)(int flag, const std::source_location& where);
constexpr struct {
  Request open, close;
} kFiles[] = {
    {Open_KELP4000, Close_KELP4000}, {Open_KELP0502, Close_KELP0502}, {Open_KELP1000, Close_KELP1000},
    {Open_KELP1008, Close_KELP1008}, {Open_KELP1009, Close_KELP1009}, {Open_KELP1005, Close_KELP1005},
    {Open_KELP1101, Close_KELP1101}, {Open_KELP2020, Close_KELP2020}, {Open_KELP1201, Close_KELP1201},
};

}  // namespace

void OpenPrintFiles(const std::source_location& where) {
  for (const auto& file : kFiles) file.open(0, where);
}

void ClosePrintFiles(const std::source_location& where) {
  for (const auto& file : kFiles) file.close(1, where);
}

int TitleSelect() {
  constexpr int kNameAndReference = 2;
  const auto configuration = config_read();
  const auto settings = configuration ? IniFile::open(configuration->data_directory / "TT.INI") : std::nullopt;
  return settings ? settings->get_int("PTAX", "TitleSelect", kNameAndReference) : kNameAndReference;
}

}  // namespace quay
