#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/output/form_year.h"

namespace quay::forms {

// What the boxes of a return can't hold. Printed after the forms, section by section, each sheet from a new page.
class ContinuationSheets {
 public:
  // `body` prints on the open report when the sheet's turn comes, so it owns what it prints. The title stands behind
  // the sheet's name, which is answered: "M01A" is the main return's first.
  std::string add(FormSection section, std::string_view title, std::function<void()> body);
  std::string add(FormSection section, std::string_view title, std::vector<std::string> lines);  // as Text2Output does

  void print() const;

 private:
  struct Sheet {
    int order;
    std::string name, title;
    std::function<void()> body;
  };
  std::vector<Sheet> sheets_;
};

}  // namespace quay::forms
