#include "forms/core/page_frame.h"

#include <string>

#include "engine/client/client_details.h"
#include "engine/client/current_client.h"
#include "engine/output/practice_settings.h"
#include "engine/output/print_files.h"
#include "forms/core/addresses.h"
#include "forms/sections.h"
#include "platform/forms/form_page.h"
#include "platform/report/report_writer.h"
#include "platform/text/text.h"
#include "records/fields/practice.h"
#include "records/file_manager.h"

namespace quay::forms {
namespace {

constexpr int kPageTitle = 42;
constexpr RP_COLUMN kHeadColumns[] = {{1000, 62, 1}, {1001, kFormPlaces - 63, 0, 10, 2, 2}};
constexpr RP_COLUMN kFootColumns[] = {{1000, 55, 1}, {1001, 24, 0, 10, 2, 2}};
constexpr RP_COLUMN kWholeWidth[] = {{1000, kFormPlaces, 0}};

constexpr int kNameWithoutReference = 3;  // of TitleSelect

std::string page_reference() {
  using namespace practice_return_options;
  const char option = practice_options(kKind, layout()).letter(kPageReference);
  return option == kClientReference ? current_client().client_reference : option == kNoReference ? "" : GetClientUTR();
}

std::string taxpayer_line(int form_year) {
  const CurrentClientContext& current = current_client();
  std::string line = form_year == current.tax_year ? "" : strprintf("** %4d RETURN **  ", current.tax_year);
  line += joined_texts({current.client.initials, current.client.surname}, " ");
  const std::string reference(TitleSelect() != kNameWithoutReference ? trim(page_reference()) : "");
  return reference.empty() ? line : line + " (" + reference + ")";
}

std::string deceased_banner() {
  const DayNumber died = current_client().client.date_of_death;
  return died != kNoDate && died <= current_client().year_end ? "TAXPAYER DECEASED (Died " + Date2Text(died) + ")" : "";
}

// In text the forms are wider than other reports.
void draw_line() {
  const ColumnsInUse columns(kWholeWidth);
  rp_gotocolumn(1000);
  rp_printIBM(1, -1);
  rp_flushlb();
}

}  // namespace

void start_form_page(FormSection section, int page, std::string_view subtitle, int form_year) {
  rp_throwpage();
  rp_setheader([=, subtitle = std::string(subtitle), taxpayer = taxpayer_line(form_year)] {
    const ColumnsInUse columns(kHeadColumns);
    rp_print("@TAXPAYER: %s@Year ended 5 April %d\n", 1000, taxpayer, 1001, current_client().tax_year);
    rp_print("@%a%s@%aPage %d\n", 1000, kPageTitle, SectionTitle(section), 1001, 11, page);
    const std::string banner = deceased_banner();
    if (!subtitle.empty() || !banner.empty()) rp_print("@%s@%s\n", 1000, subtitle, 1001, banner);
    draw_line();
  });
}

void print_form_footer() {
  const ColumnsInUse columns(kFootColumns);
  rp_print("@Prepared from the client's records. Not an HMRC form.@%s, sheet %d\n", 1000, 1001,
           current_client().client_reference, rp_pageno());
}

Record practice_options(int kind, const Layout& layout) {
  Record options(layout);
  Open_KELP2000();
  KELP2000().key = {kind, 0};
  const int found = KELP2000().read(op::Equal, &options);
  if (found != status::Ok && !ends_search(found)) BTError(&KELP2000(), "practice_options", found);
  Close_KELP2000();
  take_practice_settings(options);
  return options;
}

}  // namespace quay::forms
