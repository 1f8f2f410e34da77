#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/output/form_year.h"
#include "platform/forms/form_page.h"
#include "tests/support/program_run.h"

namespace quay {

// The pages of the returns that are printed while it lives, as the layout engine got them.
class ObservedPages {
 public:
  ObservedPages();
  ~ObservedPages();
  ObservedPages(const ObservedPages&) = delete;
  ObservedPages& operator=(const ObservedPages&) = delete;

  struct Page {
    FormSection section;
    std::string subtitle;
    FormPage content;
  };
  std::vector<Page> pages;

  int count(FormSection section) const;  // of pages
  // What a box holds as printed, its lines joined by line breaks: "1,234.00", "X", "01/05/2001". It is named by its
  // number ("1.8") or else by its caption; `nth` counts from 0 through all boxes of that name, over copies too.
  // "(no such box)" when there is none.
  std::string box(FormSection section, std::string_view name, int nth = 0) const;
  // A page's boxes that are neither empty nor 0.00: "1.8=20,000.00 1.6=X", with the caption where a number is lacking.
  std::string filled(FormSection section, int page, int copy = 0) const;
};

// From a client file to the pages:
//
//   PrintedReturn printed(2002, R"("employments": [{"employer": "A", "pay": 20000}])");
//   EXPECT_EQ(printed.box(kEmploymentPages, "1.8"), "20,000.00");
class PrintedReturn : public ObservedPages {
 public:
  // Of Mr John Alan Smith, SMITH01, born 14 March 1960. `client_words` add to his details, or replace them.
  PrintedReturn(int tax_year, std::string_view year_words, std::string_view client_words = "");

  ProgramInPractice::Answer print_again(std::vector<std::string> further_arguments = {});

  ProgramInPractice program;
  ProgramInPractice::Answer answer;  // with the return as text, and the warnings

 private:
  int tax_year_;
};

int occurrences(const std::string& text, const std::string& part);

}  // namespace quay
