#include <algorithm>
#include <string>
#include <vector>

#include "engine/output/warnings.h"
#include "platform/settings/settings.h"
#include "platform/text/text.h"
#include "worksheets/before_2000/steps.h"

namespace quay {
namespace {

struct Calculated {
  mm_buffer tax;
  const char* by;  // the rest of its line
};

bool AnyFiguresDiffer(const std::vector<Calculated>& figures) {
  constexpr double kTolerance = 1;
  const auto [least, most] =
      std::ranges::minmax(figures, {}, [](const Calculated& figure) { return figure.tax.amount; });
  return is_above(most.tax - least.tax, kTolerance);
}

std::string support_line() {
  constexpr std::size_t kLongestNumber = 20;
  const auto configuration = config_read();
  const auto settings = configuration ? IniFile::open(configuration->data_directory / "TT.INI") : std::nullopt;
  const std::string number = settings ? settings->get_string("Support", "Telephone", "", kLongestNumber) : "";
  return number.empty() ? "support" : "support on " + number;
}

void warn_if_they_differ(std::string text, const std::vector<Calculated>& figures, const std::string& computation) {
  if (!AnyFiguresDiffer(figures)) return;
  for (const Calculated& figure : figures) text += strprintf("   £%.2lf%s\n", figure.tax.amount, figure.by);
  warn(text + "Advice: fax the client's " + computation + " with this report to " + support_line() + ".");
}

}  // namespace

void CheckComputationIntegrity(const WorkingSheetFigures& figures, const WorkingSheetSA151Record& sa151,
                               const WorkingSheetSA154Record& sa154, const TaxByBandsRecord& by_bands) {
  std::vector<Calculated> income_tax = {
      {by_bands.income_tax, "by oryx personal tax"},
      {sa154.income_tax, " by the Tax calculation worksheet(SA154) - Capital gains & lump sums etc"}};
  if (!figures.needs_long_sheet) income_tax.push_back({sa151.income_tax, " by the Tax calculation worksheet (SA151)"});
  warn_if_they_differ("Computation integrity check:\n\nOryx has detected a difference in the tax due calculation.\n",
                      income_tax, "tax computation");

  if (!figures.has_gains) return;
  warn_if_they_differ(
      "Capital gains computation integrity check : \n\n Difference in the capital gains tax due figures calculated.\n",
      {{by_bands.gains_tax, " by oryx personal tax"},
       {sa154.gains_tax, " by the Tax calculation worksheet (SA154) - Capital gains & lump sums etc"}},
      "capital gains tax computation");
}

}  // namespace quay
