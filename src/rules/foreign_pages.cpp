#include "rules/foreign_pages.h"

namespace quay {

bool foreign_dividends_have_tax_credit(int tax_year) {
  return tax_year >= 2009 && tax_year <= 2016;
}

mm_buffer untaxed_part_of_foreign_pension(const mm_buffer& pension, int tax_year) {
  return percent_of(pension, tax_year <= 2017 ? 10 : 0);
}

double foreign_dividends_on_main_return(int tax_year) {
  if (tax_year >= 2025) return 500;
  if (tax_year == 2024) return 1000;
  if (tax_year >= 2021) return 2000;
  return tax_year >= 2008 ? 300 : 0;
}

double foreign_interest_on_main_return(int tax_year) {
  return tax_year >= 2016 ? 2000 : 0;
}

int DoWeTriggerForeignPages(int tax_year, double dividends, double interest, double tax_on_interest,
                            double uk_tax_on_dividends, double uk_tax_on_entity_dividends, double more_dividends,
                            double more_interest) {
  if (dividends + more_dividends > foreign_dividends_on_main_return(tax_year)) return 1;
  if (tax_year < 2008) return 0;
  if (uk_tax_on_dividends > 0 || uk_tax_on_entity_dividends > 0) return 1;
  if (tax_year < 2016) return 0;
  return interest + more_interest > foreign_interest_on_main_return(tax_year) || tax_on_interest > 0;
}

}  // namespace quay
