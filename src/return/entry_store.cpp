#include "return/entry_store.h"

#include <algorithm>
#include <cctype>
#include <regex>

#include "platform/text/text.h"

namespace quay {
namespace {

struct PageName {
  std::string_view code, title;
};
constexpr PageName kPages[] = {{"SA100", "Tax return"},
                               {"SA101", "Additional information"},
                               {"SA102", "Employment"},
                               {"SA102M", "Minister of religion"},
                               {"SA103F", "Self-employment (full)"},
                               {"SA103S", "Self-employment (short)"},
                               {"SA103L", "Lloyd's underwriter"},
                               {"SA104F", "Partnership (full)"},
                               {"SA104S", "Partnership (short)"},
                               {"SA105", "UK property"},
                               {"SA106", "Foreign"},
                               {"SA107", "Trusts and estates"},
                               {"SA108", "Capital gains"},
                               {"SA109", "Residence"},
                               {"SA110", "Tax calculation summary"}};

// Where the words of an element's name don't say what it is.
struct Caption {
  std::string_view element, words;
};
constexpr Caption kCaptions[] = {{"TotalTaxEtcDue", "Total due for the year; below 0 overpaid"},
                                 {"YourTaxReturn", "Further pages of this return"},
                                 {"EmployersName", "Employer's name"},
                                 {"SpousesName", "Spouse's name"},
                                 {"SpouseNINO", "Spouse's National Insurance number"},
                                 {"IncomeContingentStudentLoanNotification", "Repays a student or postgraduate loan"},
                                 {"TaxOwedNotToBeCodedOut", "Tax owed is not to go into a tax code"},
                                 {"TotalClass1NICableEarnings", "Earnings that bore Class 1 contributions"},
                                 {"UntaxedUKinterestEtc", "Untaxed UK interest"},
                                 {"TaxedBankBuildingSocietyEtcInterest", "Taxed UK interest, after tax"},
                                 {"TaxTakenOfOtherIncome", "Tax taken off other income"},
                                 {"ChargeableEventGains", "Gains of all life policies"},
                                 {"OtherInformationSpace", "Other information"},
                                 {"AnyOtherInformationSpace", "Other information"},
                                 {"ClaimToFTCR", "Claims foreign tax credit relief"},
                                 {"SWTOrUKTax", "Special withholding tax or UK tax"},
                                 {"TaxableAmountOnInterestAndOtherSavings", "Taxable amount"}};

// A group that names no page is of the main return.
const PageName* page_of(std::string_view group) {
  const PageName* found = kPages;
  for (const PageName& page : kPages) {
    if (group.starts_with(page.code)) found = &page;
  }
  return found;
}

void replace_or_add(std::vector<ReturnEntry>& entries, const ReturnEntry& entry) {
  for (auto earlier = entries.rbegin(); earlier != entries.rend() && !entry.is_opening(); ++earlier) {
    if (earlier->is_opening() && entry.group.starts_with(earlier->group)) break;
    if (earlier->group == entry.group && earlier->element == entry.element) {
      *earlier = entry;
      return;
    }
  }
  entries.push_back(entry);
}

bool is_capital(char letter) {
  return std::isupper(static_cast<unsigned char>(letter)) != 0;
}

}  // namespace

bool ReturnEntry::says_something() const {
  if (const auto* flag = std::get_if<bool>(&value)) return *flag;
  if (const auto* amount = std::get_if<double>(&value)) return !is_zero(to_pence(*amount, kRoundNearest));
  if (const auto* count = std::get_if<std::int32_t>(&value)) return *count != 0;
  if (const auto* text = std::get_if<std::string>(&value)) return !trim(*text).empty();
  return !is_opening();
}

CElectronicTaxReturnDataAccess& CElectronicTaxReturnDataAccess::instance() {
  static CElectronicTaxReturnDataAccess store;
  return store;
}

void CElectronicTaxReturnDataAccess::OpenRepeatingGroup(const std::string& group) {
  entries_.push_back({group, "", ReturnEntry::Opening{}});
}

void CElectronicTaxReturnDataAccess::AddFlag(const std::string& group, const std::string& element, bool value) {
  entries_.push_back({group, element, value});
}

void CElectronicTaxReturnDataAccess::AddAmount(const std::string& group, const std::string& element,
                                               const mm_buffer& value) {
  entries_.push_back({group, element, value.amount});
}

void CElectronicTaxReturnDataAccess::AddCount(const std::string& group, const std::string& element,
                                              std::int32_t value) {
  entries_.push_back({group, element, value});
}

void CElectronicTaxReturnDataAccess::AddText(const std::string& group, const std::string& element,
                                             const std::string& value) {
  entries_.push_back({group, element, value});
}

void CElectronicTaxReturnDataAccess::AddNil(const std::string& group, const std::string& element) {
  entries_.push_back({group, element, ReturnEntry::Nil{}});
}

std::vector<FilledPage> filled_pages(const std::vector<ReturnEntry>& entries) {
  std::vector<FilledPage> pages;
  for (const PageName& name : kPages) {
    pages.push_back({name.code, name.title, {}});
    for (const ReturnEntry& entry : entries) {
      if (page_of(entry.group) != &name) continue;
      if (entry.is_opening() && entry.group == name.code) {
        pages.push_back({name.code, name.title, {}});
      } else {
        replace_or_add(pages.back().entries, entry);
      }
    }
  }
  std::erase_if(
      pages, [](const FilledPage& page) { return std::ranges::none_of(page.entries, &ReturnEntry::says_something); });
  for (FilledPage& page : pages) {
    std::erase_if(page.entries,
                  [](const ReturnEntry& entry) { return !entry.is_opening() && !entry.says_something(); });
  }
  return pages;
}

std::string_view title_of_page(std::string_view code) {
  return page_of(code)->code == code ? page_of(code)->title : "";
}

std::string caption_of(std::string_view element) {
  // HMRC runs some abbreviations into the next word without a capital.
  static const std::regex kWord(
      "(UK|NICs|NICable|NINO|NIC|PAYE|FIG|FTCR|SWT|FHL|EEA|NRCGT|CGT|RTT|SEISS|SEIS|EIS|ESS|BADR|QAHC|DTA|OWR|TRF|NRSI|"
      "ISAs|CIS|OTC|TOAA|ToAA)|[A-Z]+(?![a-z])|[A-Z]?[a-z]+|[0-9]+");
  const std::string name(element.substr(element.find_last_of("_/") + 1));
  if (const auto* plain = std::ranges::find(kCaptions, name, &Caption::element); plain != std::end(kCaptions)) {
    return std::string(plain->words);
  }
  std::string caption;
  for (std::sregex_iterator word(name.begin(), name.end(), kWord), end; word != end; ++word) {
    const std::string text = word->str();
    const bool is_abbreviation = (*word)[1].matched || (text.size() > 1 && is_capital(text[1]));
    caption += caption.empty() ? text : ' ' + (is_abbreviation ? text : lower_case(text));
  }
  return caption;
}

}  // namespace quay
