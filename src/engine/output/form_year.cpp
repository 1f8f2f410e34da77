#include "engine/output/form_year.h"

#include <algorithm>
#include <vector>

#include "engine/engine_state.h"
#include "platform/errors/errors.h"
#include "platform/screen/screen.h"
#include "platform/text/text.h"
#include "rules/tax_years.h"

namespace quay {
namespace {

constexpr int kNoForm = -1;

// Ids of sections 1 to 12 follow one another.
struct YearOfForms {
  int year;
  int main_return;
  int lloyds;
  int pensions = kNoForm;
  int sa151 = kNoForm;
  int sa154 = kNoForm;
};
constexpr YearOfForms kYears[] = {
    {1997, 0, 86, kNoForm, 12, 13},
    {1998, 14, 87, kNoForm, 26, 27},
    {1999, 28, 88, kNoForm, 40, 41},
    {2000, 42, 89, kNoForm, 54, 55},
    {2001, 56, 90},
    {2002, 68, 91},
    {2003, 100, 112},
    {2004, 113, 125},
    {2005, 126, 138},
    {2006, 139, 151},
    {2007, 152, 164, 165},
};

std::vector<FormRow> form_rows() {
  std::vector<FormRow> rows;
  for (const YearOfForms& forms : kYears) {
    for (int section = kMainReturn; section <= kMinisterPages; ++section) {
      rows.push_back({forms.main_return + section - kMainReturn, section, forms.year});
    }
    const int others[] = {forms.lloyds, forms.pensions, forms.sa151, forms.sa154};
    for (int i = 0; i < 4; ++i) {
      if (others[i] != kNoForm) rows.push_back({others[i], kLloydsPages + i, forms.year});
    }
  }
  return rows;
}

}  // namespace

int GetFacsformYear() {
  const int year = engine_state().form_year;
  if (year < 1900 || year > 2100) exgen_error(3203, strprintf("facsform_year invalid (= %d)", year), 1);
  return year;
}

void SetFacsformYear(int year) {
  engine_state().form_year = year;
}

std::span<const FormRow> FORM_TABLE() {
  static const std::vector<FormRow> rows = form_rows();
  return rows;
}

int FindFormRow(int section, int form_year) {
  const auto rows = FORM_TABLE();
  const auto found = std::find_if(rows.begin(), rows.end(), [&](const FormRow& row) {
    return row.section == section && row.form_year == form_year;
  });
  return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

int LatestFormYear(int section) {
  int latest = 0;
  for (const FormRow& row : FORM_TABLE()) {
    if (row.section == section) latest = std::max(latest, row.form_year);
  }
  return latest;
}

int SelectFormYear(int section, int tax_year, bool silent) {
  if (tax_year >= kFirstYearOfNewReturn) {
    SetFacsformYear(tax_year);
    return 0;
  }
  int row = FindFormRow(section, tax_year);
  if (row < 0) row = FindFormRow(section, tax_year - 1);
  if (row >= 0) {
    SetFacsformYear(FORM_TABLE()[static_cast<std::size_t>(row)].form_year);
  } else if (!silent) {
    screen().message("", "Form not available for this tax year");
  }
  return row;
}

}  // namespace quay
