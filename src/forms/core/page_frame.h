#pragma once

#include <string_view>

#include "engine/output/form_year.h"
#include "platform/records/record.h"

// What stands above and below every page of the printed return.
namespace quay::forms {

void start_form_page(FormSection section, int page, std::string_view subtitle, int form_year);
void print_form_footer();

// One of the practice's options, all zero when it has never been set.
Record practice_options(int kind, const Layout& layout);

}  // namespace quay::forms
