#include "return/supplementary/supplementary_pages.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "engine/client/current_client.h"
#include "platform/records/record_file.h"
#include "platform/text/text.h"
#include "records/practice_files.h"
#include "return/entry_store.h"
#include "return/main_pages/main_pages.h"
#include "return/return_text.h"
#include "return/tax_return.h"
#include "store/data_access.h"
#include "taxdata/tax_data.h"
#include "tests/return/filed_return.h"
#include "tests/return/hmrc_checks.h"
#include "tests/support/client_year.h"
#include "tests/support/clients.h"
#include "tests/support/rates_of_2028.h"
#include "tests/support/test_host.h"
#include "trading/trades.h"

namespace quay {
namespace {

struct PageCase {
  int tax_year = 0;
  std::string name, year, client;
  std::vector<std::string> expectations;
};

std::string with_years(std::string words, int tax_year) {
  words = std::regex_replace(words, std::regex(R"(\$Y)"), std::to_string(tax_year));
  return std::regex_replace(words, std::regex(R"(\$P)"), std::to_string(tax_year - 1));
}

std::vector<PageCase> read_cases(const char* path) {
  std::vector<PageCase> cases;
  std::size_t first = 0;  // of the years of the case that is being read
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.starts_with('#')) continue;
    if (line.starts_with("20")) {
      first = cases.size();
      std::istringstream years(line);
      for (int year = 0; years >> year;) cases.push_back({year, line, "", "", {}});
      continue;
    }
    for (std::size_t i = first; i < cases.size(); ++i) {
      const std::string rest = with_years(line.substr(line.find(' ')), cases[i].tax_year);
      if (line.starts_with("year ")) {
        cases[i].year += rest;
      } else if (line.starts_with("client ")) {
        cases[i].client += rest;
      } else {
        cases[i].expectations.push_back(line);
      }
    }
  }
  return cases;
}

void expect(const FiledReturn& filed, const std::string& expectation) {
  const std::string word = expectation.substr(0, expectation.find(' ')), rest = expectation.substr(word.size() + 1);
  if (word == "says" || word == "refused") {
    EXPECT_NE(filed.messages.find(rest), std::string::npos) << filed.messages;
  } else if (word == "omits") {
    EXPECT_EQ(filed.messages.find(rest), std::string::npos) << filed.messages;
  } else if (word == "holds") {
    EXPECT_NE(filed.xml.find(rest), std::string::npos) << rest;
  } else {
    EXPECT_EQ(values_at(filed.xml, word), trim(std::string_view(rest).substr(1))) << word;
  }
}

TEST(SupplementaryPages, GoFromClientFilesToReturnsThatHmrcTakes) {
  const std::vector<PageCase> cases = read_cases("tests/return/supplementary_cases.txt");
  ASSERT_FALSE(cases.empty());
  FilingPractice practice;
  for (const PageCase& page : cases) {
    SCOPED_TRACE(std::to_string(page.tax_year) + " of " + page.name);
    const FiledReturn filed = practice.file_year(page.tax_year, page.year, page.client);
    const bool is_refused = page.expectations.front().starts_with("refused ");
    EXPECT_EQ(filed.is_done, !is_refused) << filed.messages;
    if (filed.is_done == is_refused) continue;
    for (const std::string& expectation : page.expectations) expect(filed, expectation);
    if (filed.is_done) expect_no_hmrc_objections(filed.xml, page.tax_year);
  }
}

TEST(SupplementaryPages, OfEarlierYearsGoFromClientFilesToPrintedEntries) {
  const std::vector<PageCase> cases = read_cases("tests/return/earlier_years_cases.txt");
  ASSERT_FALSE(cases.empty());
  FilingPractice practice;
  for (const PageCase& page : cases) {
    SCOPED_TRACE(std::to_string(page.tax_year) + " of " + page.name);
    const auto answer = practice.print_year(page.tax_year, page.year, page.client);
    EXPECT_TRUE(answer.is_done) << answer.messages;
    for (const std::string& line : page.expectations) {
      EXPECT_PRED_FORMAT2(testing::IsSubstring, '\n' + line + '\n', CollapseSpaces(answer.printed));
    }
  }
}

// HMRC's document cuts it: the cases above.
TEST(SupplementaryPages, PrintAFirmsWholeDescriptionOnce) {
  FilingPractice practice;
  for (const char* has_full_pages : {"false", "true"}) {
    const auto answer = practice.print_year(
        2025, R"("state_pension": {"amount": 9000})",
        R"("partnerships": {"name": "A", "firm": {"description": "Ecclesiastical embroiderers, etc"},
        "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": 9000, "full_pages": )" +
            std::string(has_full_pages) + "}}");
    const std::string page = CollapseSpaces(answer.printed), description = "Ecclesiastical embroiderers, etc";
    EXPECT_NE(page.find(description), page.npos) << answer.messages;
    EXPECT_EQ(page.find(description), page.rfind(description)) << page;
  }
}

TEST(SupplementaryPages, TellWhatHasChangedOfATradeSinceTheLastReturn) {
  std::string client = R"({"client": {"reference": "A", "surname": "Baker", "utr": "1234567895", "trades": {
      "accounts": [{"from": "2023-04-06", "until": "2024-04-05", "turnover": 95000},
                   {"from": "2024-04-06", "until": "2025-04-05", "turnover": 95000},
                   {"from": "2025-04-06", "until": "2026-04-05", "turnover": 95000}], )";
  FilingPractice practice;
  const auto import = [&](const std::string& words) {
    const auto answer = practice.import({client + words});
    EXPECT_TRUE(answer.is_done) << answer.messages;
  };
  import(
      R"("name": "Old Forge", "business": {"address": "1 Mill Row", "postcode": "BA1 1AA"}}}, "years": {"2025": {}}})");
  const std::string moved =
      R"("name": "New Forge", "former_name": "Old Forge", "business": {"address": "2 Elm Road", "postcode": "BA1 1AA"}}},
         "years": {"2024": {}, "2025": {}, "2026": {}}})";
  import(moved);
  import(moved);  // it is corrected, say
  const std::string before = practice.file("A", 2025).xml, now = practice.file("A", 2026).xml;
  EXPECT_EQ(values_at(before, "SA103F/BusinessDetails/ChangeOfBusinessDetails"), "");
  EXPECT_EQ(values_at(now, "SA103F/BusinessDetails/ChangeOfBusinessDetails"), "yes");
  EXPECT_EQ(values_at(now, "SA103F/OtherInformationSpace"), "Formerly Old Forge, 1 Mill Row.");

  client = std::regex_replace(client, std::regex(R"(\}\])"), R"(, "name_or_address_changed": false}])");
  import(moved);
  EXPECT_EQ(values_at(practice.file("A", 2026).xml, "SA103F/BusinessDetails/ChangeOfBusinessDetails"), "");
}

TEST(SupplementaryPages, TellOfATradeThatMovesHomeAndBack) {
  FilingPractice practice;
  const auto changed_in = [&](int tax_year, const std::string& business) {
    const auto answer = practice.import({strprintf(
        R"({"client": {"reference": "A", "surname": "Baker", "utr": "1234567895", "address": {"postcode": "BA9 9AA"},
            "trades": {"name": "Forge", %s "accounts": [
              {"from": "2023-04-06", "until": "2024-04-05", "turnover": 95000},
              {"from": "2024-04-06", "until": "2025-04-05", "turnover": 95000},
              {"from": "2025-04-06", "until": "2026-04-05", "turnover": 95000}]}}, "years": {"%d": {}}})",
        business.c_str(), tax_year)});
    EXPECT_TRUE(answer.is_done) << answer.messages;
    return values_at(practice.file("A", tax_year).xml, "SA103F/OtherInformationSpace");
  };
  const std::string at_the_mill = R"("business": {"address": "1 Mill Row", "postcode": "BA1 1AA"},)";
  EXPECT_EQ(changed_in(2024, at_the_mill), "");
  EXPECT_EQ(changed_in(2025, ""), "Formerly 1 Mill Row, BA1 1AA.");
  EXPECT_EQ(changed_in(2026, at_the_mill), "Formerly BA9 9AA.");
  const std::string made_again = practice.file("A", 2025).xml;  // with today's address, which is that of 2024
  EXPECT_EQ(values_at(made_again, "SA103F/BusinessDetails/ChangeOfBusinessDetails"), "");
}

TEST(SupplementaryPages, ARecordThatCannotBeReadStopsTheReturn) {
  FilingPractice practice;
  const std::string words = R"("settlor_interested_trusts": {"trust": "A", "amount": 900}, "trusts_note": "Torn")";
  ASSERT_TRUE(practice.file_year(2025, words).is_done);
  {
    const auto store = open_record_file(practice_directory(), std::string(kDataStoreFile));
    const std::string_view note = "\"Torn\"";  // as the client file says it, it stands in a record of its own
    RawRecord record;
    do {
      ASSERT_EQ(store->read_raw(op::Greater, record), status::Ok);
    } while (std::string(record.bytes().begin(), record.bytes().end()).find(note) == std::string::npos);
    record.bytes().back() = '?';
    ASSERT_EQ(store->update_raw(record), status::Ok);
  }
  const FiledReturn filed = practice.file("FILED1", 2025);
  EXPECT_FALSE(filed.is_done);
  EXPECT_EQ(filed.xml, "");
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "(SA107) could not be read", filed.messages);
}

TEST(SupplementaryPages, ClientsWhoLeftAreAskedWhetherTheyWereResidentTheYearBefore) {
  FilingPractice practice;
  for (const auto& [answer, is_asked] : {std::pair("", true), {R"(, "resident_last_year": true)", false}}) {
    ASSERT_TRUE(practice
                    .import({R"({"client": {"reference": "A", "surname": "B"}, "years": {"2024": {}, "2025": {
                        "residence": {"uk_resident": false, "days_in_uk": 9)" +
                             std::string(answer) + "}}}}"})
                    .is_done);
    const auto printed = practice.run({"report", "tax-return", "--client", "A", "--year", "2025"});
    EXPECT_EQ(printed.messages.find("Enter \"resident_last_year\"") != std::string::npos, is_asked) << printed.messages;
  }
}

TEST(SupplementaryPages, APartnershipTakesTheTaxThatItsSoleTradeSetAside) {
  TestHost host(2025);
  import_client_text(R"({"client": {"reference": "P1", "surname": "Partner", "partnerships":
      {"name": "A", "accounts": {"from": "2024-04-06", "until": "2025-04-05", "profit": 9000}}},
      "years": {"2025": {"partnerships": {"name": "A", "subcontractor_tax": 100.50}}}})");
  auto& store = CElectronicTaxReturnDataAccess::instance();
  host.in_session([&] {
    host.compute("P1");
    const auto filler = PersonalTaxReturn::Create(2025);
    filler->Initialise(current_client().int_ref(), 2025, false);
    filler->m_contractorDeductionsByInvolvement[trades_of(filler->m_clientRef).at(0).number()] = 340.75;
    store.StartReturn();
    FillSA104S(*filler);
  });
  const auto tax = std::ranges::find(store.entries(), "ShareOfTaxTakenOffByContractors", &ReturnEntry::element);
  ASSERT_NE(tax, store.entries().end());
  EXPECT_DOUBLE_EQ(std::get<double>(tax->value), 441);
}

// The years without a document have their entries only: "element=value", each between blanks.
std::string entries_of(void (*fill)(PersonalTaxReturn&), int tax_year, bool internet, void (*set_figures)(TaxData&)) {
  auto& store = CElectronicTaxReturnDataAccess::instance();
  ClientYear(tax_year).run([&] {
    tax_data().Reset();
    set_figures(tax_data());
    const auto filler = PersonalTaxReturn::Create(tax_year);
    filler->Initialise({PMCO_INT_REF::kClient, ClientYear::kClient}, tax_year, internet);
    store.StartReturn();
    fill(*filler);
  });
  std::string text = " ";
  for (const ReturnEntry& entry : store.entries()) {
    if (const auto* amount = std::get_if<double>(&entry.value))
      text += entry.element + '=' + plain_amount(*amount) + ' ';
    if (const auto* count = std::get_if<std::int32_t>(&entry.value))
      text += strprintf("%s=%d ", entry.element.c_str(), *count);
    if (const auto* words = std::get_if<std::string>(&entry.value)) text += entry.element + '=' + *words + ' ';
  }
  return text;
}

void set_claimed_gains(TaxData& figures) {
  Record& gains = figures.CapitalGainsSummaryCopy;
  for (const auto& [field, amount] :
       {std::pair{65077, 1000}, {65122, 400}, {65076, 70}, {65064, 1300}, {65011, 20}, {65006, 3}}) {
    gains.set_money(field, amount);
  }
  gains.set_integer(65037, 3);
}

void set_holiday_profit(TaxData& figures) {
  figures.PropertyRecordCopy1.set_money(34110, 500);
  figures.PropertyRecordCopy1.set_money(34115, 70);
  figures.PropertyRecordCopy3.set_money(34115, 60);
}

// A half of the tax at 22% was taken off.
void set_taxed_interest(TaxData& figures) {
  figures.SavingsAreaCopy.set_money(30102, 780);
  figures.SavingsAreaCopy.set_money(30103, 110);
}

void set_non_resident(TaxData& figures) {
  figures.Residence.set_UkResident(false);
  figures.Residence.set_ExceptionalDays(75);
}

void fill_residence(PersonalTaxReturn& filler) {
  filler.FillSA109();
}

TEST(SupplementaryPages, FollowTheFormsOfEarlierYears) {
  const RatesOf2028 rates;
  const struct {
    void (*fill)(PersonalTaxReturn&);
    void (*figures)(TaxData&);
    int tax_year;
    bool internet;
    const char* entry;
  } cases[] = {
      {FillSA108, set_claimed_gains, 2008, true, "TotalLossesOfTheYear=20"},
      {FillSA108, set_claimed_gains, 2009, true, "TotalLossesOfTheYear=23"},
      {FillSA108, set_claimed_gains, 2011, true, "EntrepeneursRelief=300"},
      {FillSA108, set_claimed_gains, 2016, true, "TotalGainsInTheYear=1,070"},
      {FillSA108, set_claimed_gains, 2019, true, "ClaimOrElectionMade=ERL"},
      {FillSA108, set_claimed_gains, 2020, true, "ClaimOrElectionMade=MUL"},
      {FillSA108, set_claimed_gains, 2020, true, "GainsQualifyingForEntrepreneursReliefGainsOnOrAfter23june2010=600"},
      {FillSA108, set_claimed_gains, 2020, false,
       "NumberOfDisposals=3 DisposalProceeds=0 AllowableCosts=0 GainsInTheYear=0"},
      {FillSA105, set_holiday_profit, 2011, true, "TotalRentsAndOtherIncomeFromProperty=570"},
      {FillSA105, set_holiday_profit, 2012, true, "TotalRentsAndOtherIncomeFromProperty=60"},
      {FillSA100, set_taxed_interest, 2028, false, "TaxedBankBuildingSocietyEtcInterest=390 UntaxedUKinterestEtc=390"},
      {fill_residence, set_non_resident, 2009, true, "NumberOfDaysInUKSince5April2004OrLeaving=1"},
      {fill_residence, set_non_resident, 2009, false, "NumberOfDaysInUKSince5April2004OrLeaving=0"},
      {fill_residence, set_non_resident, 2022, true, "NumberOfDaysDueToExceptionalCircumstances=75"},
  };
  for (const auto& page : cases) {
    const std::string entries = entries_of(page.fill, page.tax_year, page.internet, page.figures);
    EXPECT_NE(entries.find(strprintf(" %s ", page.entry)), std::string::npos) << page.tax_year << page.entry << entries;
  }
}

TEST(SupplementaryPages, SumMoreForeignAccountsThanHmrcHasLinesFor) {
  const auto accounts = [](int count) {
    std::string list;
    for (int i = 0; i < count; ++i) {
      list += i == 0 ? "" : ", ";
      list += i < 15 ? R"({"payer": "A", "country": "FRA", "gross": 100, "foreign_tax": 10,
                           "claims_foreign_tax_relief": true})"
                     : R"({"payer": "B", "country": "DEU", "gross": 50, "foreign_tax": 5})";
    }
    return R"("foreign_interest": [)" + list + "]";
  };
  FilingPractice practice;
  EXPECT_EQ(practice.file_year(2025, accounts(20)).xml.find("ZZZ"), std::string::npos);
  const FiledReturn filed = practice.file_year(2025, accounts(21));
  ASSERT_TRUE(filed.is_done) << filed.messages;
  expect(filed, "SA106/OverseasSavings/IncomeSource/CountryCode = ZZZ|ZZZ");
  expect(filed, "SA106/OverseasSavings/IncomeSource/ForeignTax = 150.00|30.00");
  expect(filed, "SA106/OverseasSavings/Totals/TaxableAmount = 1770.00");
  expect(filed, "holds -Country FRA, Amount Before Tax 100, Foreign Tax 10, SWT 0, FTCR Yes, Amount 100- ");
  expect_no_hmrc_objections(filed.xml, 2025);
}

TEST(SupplementaryPages, AskForNotesInPlaceOfAListThatIsTooLong) {
  std::string disposals;
  for (int i = 0; i < 230; ++i) {
    disposals += std::string(i == 0 ? "" : ", ") + R"({"asset": "Shares of the old collection", "kind": "listed_shares",
        "date": "2024-06-01", "proceeds": 9000, "cost": 100})";
  }
  const std::string words = R"("disposals": [)" + disposals + "]";
  FilingPractice practice;
  const FiledReturn refused = practice.file_year(2025, words);
  EXPECT_FALSE(refused.is_done);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, R"("notes")", refused.messages);
  EXPECT_TRUE(practice.file_year(2025, words + R"(, "capital_gains": {"notes": "See the list."})").is_done);
}

}  // namespace
}  // namespace quay
