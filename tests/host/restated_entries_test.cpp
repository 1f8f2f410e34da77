#include "host/entries/restated_entries.h"

#include <gtest/gtest.h>

#include "platform/text/text.h"
#include "tests/support/program_run.h"

namespace quay {
namespace {

// Of the entries of a year's one list.
double sum_of(const JsonValue& year, const std::string& word) {
  double sum = year.name == word ? year.value.get<double>() : 0;
  for (const JsonValue& part : year.members) sum += sum_of(part, word);
  return sum;
}

TEST(RestatedEntries, ReliefCarriedBackCountsOnce) {
  const std::string gift = R"("gift_aid": {"charity": "A", "amount": 800, "counts_in": "year_before"})";
  const std::string shares = R"("enterprise_investments": {"company": "A", "amount": 900, "carried_back": 200})";
  const std::string premium = R"("retirement_annuities": {"paid": 900, "used_in_year_before": 500})";
  const struct {
    std::string before, after, word;
    double relieved_before;
    std::size_t notes = 0;
  } cases[] = {
      {"", gift, "amount", 800},
      {R"("gift_aid": {"charity": "A", "amount": 800, "date": "2005-01-01"})", gift, "amount", 1600},
      {R"("gift_aid": {"charity": "A", "amount": 800, "date": "2005-06-01"})", gift, "amount", 800},
      {R"("enterprise_investments": [{"company": "A", "amount": 300}])", shares, "amount", 500},
      {R"("enterprise_investments": [{"company": "A", "amount": 200}])", shares, "amount", 200, 1},
      {R"("enterprise_investments": [{"company": "A", "amount": 200, "carried_back": 10}])", shares, "amount", 400, 1},
      {R"("retirement_annuities": {"paid": 100, "brought_back": 500})", premium, "paid", 600},
      {R"("retirement_annuities": {"paid": 100, "brought_back": 500})", "", "paid", 600},
  };
  for (const auto& one : cases) {
    JsonValue years = read_json_text(R"({"2005": {)" + one.before + R"(}, "2006": {)" + one.after + "}}");
    EXPECT_EQ(restate_entries(years).size(), one.notes) << one.before;
    EXPECT_EQ(sum_of(years.members[0], one.word), one.relieved_before) << one.before << one.after;
  }
}

TEST(RestatedEntries, AYearImportedAloneKeepsWhatItsNeighbourCarriedBack) {
  const std::pair<int, const char*> cases[] = {
      {2025, R"("gift_aid": {"charity": "A", "amount": 800, "counts_in": "year_before"})"},
      {2025, R"("enterprise_investments": {"company": "A", "amount": 900, "carried_back": 200})"},
      {2025, R"("seed_enterprise_investments": {"company": "A", "amount": 900, "carried_back": 200})"},
      {2020, R"("social_investments": {"amount": 900, "carried_back": 200})"},
      {2006, R"("personal_pensions": {"paid": 900, "used_in_year_before": 500})"},
      {2001, R"("personal_pensions_paid_in_full": {"paid": 900, "used_in_year_before": 500})"},
      {2006, R"("retirement_annuities": {"paid": 900, "used_in_year_before": 500})"},
  };
  ProgramInPractice program;
  int clients = 0;
  for (const auto& [year, relief] : cases) {
    SCOPED_TRACE(relief);
    const std::string reference = "C" + std::to_string(++clients), earlier_year = std::to_string(year - 1);
    const auto import = [&](const std::string& years) {
      const auto answer = program.import(
          {R"({"client": {"reference": ")" + reference + R"(", "surname": "B"}, "years": {)" + years + "}}"});
      EXPECT_TRUE(answer.is_done) << answer.messages;
      return answer.messages;
    };
    const auto page = [&] {
      return program.run({"report", "tax-computation", "--client", reference, "--year", earlier_year}).printed;
    };
    const std::string earlier = '"' + earlier_year + R"(": {"employments": {"employer": "A", "pay": 70000}})";
    import(earlier);
    const std::string without_relief = page();
    import(earlier + strprintf(R"(, "%d": {%s})", year, relief));
    const std::string with_relief = page();
    EXPECT_NE(with_relief, without_relief);
    import(earlier);
    EXPECT_EQ(page(), with_relief);

    EXPECT_NE(import(strprintf(R"("%d": {})", year)).find("Import " + earlier_year + " again"), std::string::npos);
    import(earlier);
    EXPECT_EQ(page(), without_relief);
  }
}

TEST(RestatedEntries, TheReturnNamesTheInvestmentsCarriedBackToItsYear) {
  const std::string shares = R"("enterprise_investments": {"company": "A", "amount": 900)",
                    later = R"("2025": {)" + shares + R"(, "carried_back": 900, "reference": "U1",
                        "issued": "2024-06-01"}})",
                    none = "\"2024\": {}";
  const auto of_2024 = [&](const char* issued) {
    return R"("2024": {)" + shares + R"(, "issued": ")" + issued + "\"}}";
  };
  const struct {
    std::vector<std::string> imports;
    const char* note;
  } cases[] = {
      {{none + ", " + later}, "A, U1, issued 01/06/2024: £900."},
      {{later, none}, "A, U1, issued 01/06/2024: £900."},
      {{of_2024("2023-06-01") + ", " + later}, "A, issued 01/06/2023: £900. A, U1, issued 01/06/2024: £900."},
      {{of_2024("2024-06-01") + ", " + later}, "A, issued 01/06/2024: £900."},
  };
  for (const auto& [imports, note] : cases) {
    ProgramInPractice program;
    for (const std::string& years : imports) {
      const auto answer =
          program.import({R"({"client": {"reference": "A", "surname": "B"}, "years": {)" + years + "}}"});
      EXPECT_TRUE(answer.is_done) << answer.messages;
      EXPECT_EQ(answer.messages.find("taken to be this one"), std::string::npos) << answer.messages;
    }
    const auto page = program.run({"report", "tax-return", "--client", "A", "--year", "2024"}).printed;
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "- " + std::string(note) + " SA101",
                        CollapseSpaces(replace_all(page, "\n", " ")));
  }
}

TEST(RestatedEntries, ACertificateMayTellAnotherAmount) {
  const auto policy = [](const char* gain) {
    return R"("life_policy_gains": {"company": "A", "years": 5, "tax_treated_as_paid": true, )" + std::string(gain) +
           "}";
  };
  const auto pension = [](const char* words) { return R"("personal_pensions": {)" + std::string(words) + "}"; };
  // The basic rate was 23%, 22% and 20%.
  const struct {
    int tax_year;
    std::string certificate, own;
  } cases[] = {
      {1999, pension(R"("gross": 5000)"), pension(R"("paid": 3850)")},
      {2006, pension(R"("gross": 5000)"), pension(R"("paid": 3900)")},
      {2025, pension(R"("gross": 5000)"), pension(R"("paid": 4000)")},
      {2025, policy(R"("gain": 40000, "share": 50)"), policy(R"("gain": 20000)")},
  };
  const auto page = [](int tax_year, const std::string& words) {
    ProgramInPractice program;
    const auto imported =
        program.import({strprintf(R"({"client": {"reference": "A", "surname": "B"}, "years": {"%d": {%s,
            "employments": {"employer": "A", "pay": 70000}}}})",
                                  tax_year, words.c_str())});
    EXPECT_TRUE(imported.is_done) << imported.messages;
    return program.run({"report", "tax-computation", "--client", "A", "--year", std::to_string(tax_year)}).printed;
  };
  for (const auto& [tax_year, certificate, own] : cases) {
    const std::string printed = page(tax_year, certificate);
    EXPECT_FALSE(printed.empty());
    EXPECT_EQ(printed, page(tax_year, own)) << certificate;
  }
  const std::string both = R"({"client": {"reference": "A", "surname": "B"}, "years": {"2025": {)" +
                           pension(R"("gross": 5000, "paid": 4000)") + "}}}";
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "in place of \"paid\"", ProgramInPractice().import({both}).messages);
}

// A car of 120g is taxed on 29% of 30,000, and its fuel on 29% of 27,800 for 179 of 365 days: 8,700 and 3,953. A van
// adds 3,960, and its fuel 757 for those days.
TEST(RestatedEntries, TheLastDayOfPrivateFuelSaysThatThereWasSome) {
  const auto page = [](const std::string& words) {
    ProgramInPractice program;
    const auto imported = program.import({R"({"client": {"reference": "A", "surname": "B"}, "years": {"2025": {)" +
                                          words + R"("model": "C", "registered": "2015-01-01", "fuel": "petrol",
        "private_fuel_until": "2024-10-01"}}}}})"});
    EXPECT_TRUE(imported.is_done) << imported.messages;
    return program.run({"report", "tax-computation", "--client", "A", "--year", "2025"}).printed;
  };
  const std::string job = R"("employments": {"employer": "A", "pay": 30000, )",
                    car = R"("cars": {"list_price": 30000, "co2": 120, )";
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "£6,016.60", page(job + car));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "£6,016.60", page(R"("minister": {"post": "A", "stipend": 30000, )" + car));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "£4,352.20", page(job + R"("vans": {)"));
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "£5,226.00", page(job + car + R"("private_fuel": false, )"));
}

TEST(RestatedEntries, TellOfAYearThatTheFileLacks) {
  JsonValue years =
      read_json_text(R"({"2025": {"gift_aid": {"charity": "A", "amount": 800, "counts_in": "year_before"}}})");
  const std::vector<std::string> notes = restate_entries(years);
  ASSERT_EQ(notes.size(), 1u);
  EXPECT_NE(notes[0].find("£800.00 brings its relief in 2024, which this file doesn't hold"), std::string::npos);
}

}  // namespace
}  // namespace quay
