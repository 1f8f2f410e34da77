#pragma once

#include "engine/client/current_client.h"
#include "engine/output/form_year.h"
#include "records/session_files.h"

namespace quay {

// Another year of the current client is the current one while this lives.
class OtherYear {
 public:
  explicit OtherYear(int tax_year) : wanted_(current_client()), files_(tax_year) { select(tax_year); }
  ~OtherYear() {
    select(wanted_.tax_year);
    current_client() = wanted_;
  }
  OtherYear(const OtherYear&) = delete;
  OtherYear& operator=(const OtherYear&) = delete;

 private:
  static void select(int tax_year) {
    SetReportTaxYear(tax_year);
    SelectFormYear(kMainReturn, tax_year, true);
  }
  const CurrentClientContext wanted_;
  const OpenYear files_;
};

}  // namespace quay
