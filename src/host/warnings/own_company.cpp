#include <algorithm>

#include "host/warnings/file_warnings.h"
#include "platform/text/text.h"
#include "store/employment.h"

// What the return tells of a director and his or her company. None of it changes the tax.

namespace quay {
namespace {

using PersonalTax::Data::name_of_company;

// Many employees have shares of such a company, and few people own one.
bool is_public(const std::string& company) {
  return company.ends_with("plc") || company.ends_with("publiccompany");
}

bool pays_dividends(const std::string& company, const JsonValue& year) {
  return std::ranges::any_of(entries_of(year, "uk_dividends"), [&](const JsonValue& dividend) {
    return amount_in(&dividend, "amount") && name_of_company(dividend, "payer") == company;
  });
}

// By a later year of the file, whose word holds in this one, too.
bool is_said_later(const JsonValue& job, const JsonValue& year, const JsonValue& file) {
  return std::ranges::any_of(years_in_file(file), [&](const JsonValue& other) {
    return other.name > year.name && std::ranges::any_of(entries_of(other, "employments"), [&](const JsonValue& later) {
             return later.member("close_company") &&
                    equal_ignoring_case(text_in(later, "employer"), text_in(job, "employer"));
           });
  });
}

}  // namespace

void warn_of_own_company(FileWarnings& warnings, const JsonValue& year, const JsonValue& file) {
  for (const JsonValue& job : entries_of(year, "employments")) {
    const std::string employer = name_of_company(job, "employer");
    if (!job.member("director") && !is_public(employer) && pays_dividends(employer, year)) {
      warnings.add(
          job,
          "the employer has paid the client dividends, too, but by the return the client is no director of it. "
          "Say \"director\", true or false");
    }
    if (says_yes(&job, "director") && !job.member("close_company") && !is_public(employer) &&
        !is_said_later(job, year, file)) {
      warnings.add(job,
                   "by the return the director's company is no close company, though nearly all that belong to a few "
                   "people are. Say \"close_company\", true or false");
    }
  }
}

}  // namespace quay
