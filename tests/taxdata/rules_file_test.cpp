#include "taxdata/formulas/rules_file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/screen/screen.h"
#include "taxdata/tax_computation.h"
#include "tests/support/numbered_figures.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

class RulesFile : public testing::Test {
 protected:
  ComputationText write(const std::string& rules) {
    std::ofstream(directory / "2024.rules") << rules;
    return write_computation(directory / "2024.rules", 2024, figures.tables());
  }

  // The value of the box "x".
  double value_of(const std::string& formula) {
    run("client pay = 1011 + 1012\ngiven switch = 8112\n"
        "published allowance = income_tax.dividends.allowance\n"
        "published upper rate = income_tax.dividends.upper_rate_percent\n"
        "function PART(bottom, top, limit) = MAX(0, MIN(top, limit) - bottom) * upper rate\n"
        "ten = 10\nshow noisy = ten + 0.000000001\nx = " +
        formula + "\nstore 9001 = -x\n");
    return -figures.result(9001);
  }

  std::string run(const std::string& rules) {
    const ComputationText text = write(rules);
    EXPECT_EQ(text.errors, std::vector<std::string>()) << rules;
    std::ofstream(directory / "TaxComp.xml") << text.xml;
    TaxComputation computation(directory / "TaxComp.xml", 2024, Telemetry::TaxCalc::kTaxComputation, figures.tables());
    computation.LoadComp();
    computation.RunComputation();
    EXPECT_FALSE(computation.Failed()) << rules;
    has_data = computation.SignificantDataFound();
    return text.xml;
  }

  TemporaryDirectory directory;
  NumberedFigures figures{{{1011, 30000.99}, {1012, 0.01}, {8112, 1}, {8054, 0}}, {9001, 9002}};
  bool has_data = false;
};

TEST_F(RulesFile, WorksOutFormulas) {
  const struct {
    std::string formula;
    double value;
  } cases[] = {
      {"2 + 3 * 4 - 6 / 3", 12},
      {"2 - (3 - 4) - 1", 2},
      {"(pay + 1) * 20% - ten", 5990.4},
      {"-ten + pay", 29991},
      {"ROUNDDOWN(pay / 7, 0)", 4285},
      {"ROUNDDOWN(pay / 7, 2)", 4285.85},
      {"ROUNDUP(pay / 7, 2)", 4285.86},
      {"ROUNDDOWN(MAX(0, ten - pay), 0)", 0},
      {"MAX(ten - pay, 0) + 1", 1},
      {"MAX(0, ten) * MAX(ten, 7, 11)", 110},
      {"MIN(ten, pay, 3 + 4)", 7},
      {"IF(ten > 9, 1, 2)", 1},
      {"IF(ten < 10, 1, 2)", 2},
      {"IF(noisy > ten, 1, 2)", 2},
      {"IF(noisy >= ten, 1, 2) + IF(noisy = ten, 10, 20) + IF(noisy <> ten, 100, 200)", 211},
      {"IF(switch, pay, 0) - IF(switch - 1, pay, 0)", 30001},
      {"IF(AND(switch, ten = 10, pay > ten), 1, 0) + IF(OR(ten = 9, switch = 0), 10, 20)", 21},
      {"allowance * upper rate", 337.5},
      {"PART(ten, pay / 2, 20) + PART(0, 16, ten)", 6.75},
      {"tax year", 2024},
      {"ten / 0", 0},
  };
  for (const auto& expected : cases) EXPECT_DOUBLE_EQ(value_of(expected.formula), expected.value) << expected.formula;
}

TEST_F(RulesFile, CountsAClientsFiguresAsDataWhereverTheyStand) {
  value_of("switch + 1");
  EXPECT_FALSE(has_data);
  value_of("pay");
  EXPECT_TRUE(has_data);
  value_of("MIN(pay, switch)");
  EXPECT_TRUE(has_data);
}

TEST_F(RulesFile, NamesThePlaceOfAMistake) {
  const std::string file = directory / "2024.rules";
  const struct {
    std::string rules;
    std::vector<std::string> errors;
  } cases[] = {
      {"x = y + 1", {":1: There is no \"y\" above this line"}},
      {"# note\n\nx = 1\n  + (2\nstore 9001 = x", {":3: \")\" is missing at the end"}},
      {"x = MAX(0, 12,570)",
       {":1: Write thousands without a comma, and a blank after a comma that separates two figures"}},
      {"x = 1\nx = 2\nstore 9001 = x", {":2: \"x\" has a value already, from " + file + ":1"}},
      {"x = 1 + ROUNDUP(2, 0)",
       {":1: ROUNDUP rounds a whole formula, to 0 or 2 places (down also to 4): give this part a line of its own"}},
      {"client pay = 1011 + 4242", {":1: There is no figure with the number 4242"}},
      {"store 4242 = x\nx = 3", {":1: There is no \"x\" worked out above this line"}},
      {"x = 1\nstore 4242 = x", {":2: There is no result with the number 4242"}},
      {"published x = scotland.bands.advanced.rate_percent",
       {":1: The year 2024 has no scotland.bands.advanced.rate_percent. If that is right, write the years that have it "
        "before the line"}},
      {"official x = 8054",
       {":1: The year 2024 has no rate 8054. If that is right, write the years that have it before the line"}},
      {"since 2020: x = 1",
       {":1: Write the years of a line as from 2014:, until 2015:, from 2014 until 2015: or in 2017:"}},
      {"from 2020: x = 1\nuntil 2024: x = 2", {":2: \"x\" has a value already, from " + file + ":1"}},
      {"until 2020: x = 1\nshow y = x\nfrom 2021: x = 2", {":3: \"x\" has a value already, from " + file + ":1"}},
      {"include 2024", {":1: " + file + " is included already"}},
      {"include income tax", {":1: Write include PIECE, or include PIECE with CASE"}},
      {"x = 1", {":1: Nothing uses \"x\". If it is only there to be looked at, write show before it"}},
      {"function HALF(a) = b / 2", {":1: There is no \"b\" above this line"}},
      {"function HALF = 1", {":1: Write the name and parts of a function as NAME(a, b)"}},
      {"function HALF(a) = a / 2\nfunction HALF(a) = a\nx = HALF(1, 2)\ny = x",
       {":2: HALF is a function already", ":3: HALF takes 1 part"}},
      {"income 3\nx = POWER(2, 3)\ny = x",
       {":1: This line gives no name a value: it has no \"=\"", ":2: There is no function POWER"}},
  };
  for (const auto& expected : cases) {
    std::vector<std::string> errors;
    for (const std::string& error : expected.errors) errors.push_back(file + error);
    EXPECT_EQ(write(expected.rules).errors, errors) << expected.rules;
  }
}

TEST_F(RulesFile, WorksOutAPieceAgainForAnotherCase) {
  std::ofstream(directory / "tax.rules") << "function TAXED(amount) = amount * rate\n"
                                            "tax before relief = TAXED(income)\n"
                                            "tax = tax before relief - MIN(tax before relief, 5)\n"
                                            "show half of it = tax / 2\n"
                                            "store 9001 = tax\n";
  const std::string xml =
      run("rate = 20%\nincome = 100\ninclude tax\n"
          "income with a bonus = 300\ninclude tax with a bonus\nstore 9002 = tax with a bonus\n");
  EXPECT_EQ(figures.stored, (std::vector<std::pair<std::int32_t, double>>{{9001, 15}, {9002, 55}}));
  EXPECT_EQ(xml.find("half of it with a bonus"), std::string::npos);
}

TEST_F(RulesFile, TakesALineOnlyInItsYearsAndCountsItsNameAsZeroInOthers) {
  std::ofstream(directory / "surcharge.rules") << "official surcharge rate = 8054\n"
                                                  "surcharge = base * surcharge rate + 1000\nstore 9002 = surcharge\n";
  run("base = 7\nuntil 2023: include surcharge\n"
      "until 2023: a = 1\nfrom 2024: a = 2\nfrom 2025: b = 30\nfrom 2020 until 2024: b = 40\n"
      "in 2024: c = 500\nin 2023: d = 600\nfrom 2025: published e = scotland.bands.advanced.rate_percent\n"
      "x = a + b + c + d + MAX(e, -1) + surcharge\nstore 9001 = x\nstore 9002 = d\nin 2025: store 9002 = x\n");
  EXPECT_EQ(figures.stored, (std::vector<std::pair<std::int32_t, double>>{{9001, 542}}));
}

TEST_F(RulesFile, NamesThePieceOfAMistake) {
  std::ofstream(directory / "income.rules") << "pay = 1\nincome = pay + interest\n";
  EXPECT_EQ(
      write("include income\nstore 9001 = income\n").errors,
      std::vector<std::string>{(directory / "income.rules").string() + ":2: There is no \"interest\" above this line"});
}

TEST(RulesFileManual, ShowsAnExampleThatWorks) {
  std::ifstream manual("docs/computation-files.md");
  std::string rules;
  for (std::string line; std::getline(manual, line) && !line.starts_with("## Lines");) {
    if (line.starts_with("    ")) rules += line.substr(4) + "\n";
  }
  NumberedFigures figures(
      {{1031, 60000}, {10412, 0}, {1131, 0}, {8043, 12570}, {8044, 50270}, {8046, 0.06}, {8047, 0.02}}, {9047});
  TemporaryDirectory directory;
  std::ofstream(directory / "2025.rules") << rules;
  const ComputationText text = write_computation(directory / "2025.rules", 2025, figures.tables());
  EXPECT_EQ(text.errors, std::vector<std::string>());
  std::ofstream(directory / "TaxComp.xml") << text.xml;
  TaxComputation computation(directory / "TaxComp.xml", 2025, Telemetry::TaxCalc::kTaxComputation, figures.tables());
  computation.LoadComp();
  computation.RunComputation();
  EXPECT_DOUBLE_EQ(figures.result(9047), 2456.60);
}

}  // namespace
}  // namespace quay
