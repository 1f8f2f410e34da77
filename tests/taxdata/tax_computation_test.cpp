#include "taxdata/tax_computation.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/errors/errors.h"
#include "platform/screen/screen.h"
#include "taxdata/computation_program.h"
#include "taxdata/formulas/rules_file.h"
#include "tests/support/numbered_figures.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

using Telemetry::TaxCalc::kTaxComputation;

const std::string kExamples = "tests/taxdata/computation_files/";

// A computation over a file that the test writes.
class Computed {
 public:
  Computed(const std::string& xml, NumberedFigures& figures)
      : computation(write(xml), 2024, kTaxComputation, figures.tables()) {
    computation.LoadComp();
  }

  double run(const std::string& box) {
    computation.RunComputation();
    return value(box);
  }

  double value(const std::string& name) const {
    for (const TaxBox& box : *computation.GetBoxList()) {
      if (box.name == name) return box.value;
    }
    ADD_FAILURE() << "no box " << name;
    return 0;
  }

  std::string path() const { return directory_ / "TaxComp.xml"; }

 private:
  std::string write(const std::string& xml) const {
    std::ofstream(path()) << xml;
    return path();
  }

  TemporaryDirectory directory_;

 public:
  RecordingScreen screen;
  TaxComputation computation;
};

std::string with_boxes(const std::string& boxes,
                       const std::string& stores = "<Data box='a' operation='add'>9001</Data>") {
  return "<TaxComputation><Boxes>\n" + boxes + "\n</Boxes><StoreData>" + stores + "</StoreData></TaxComputation>";
}

std::string box(const std::string& name, const std::string& body, const std::string& constraint = "",
                const std::string& rounding = "") {
  return "<Box Number='" + name + "' constraint='" + constraint + "' rounding='" + rounding + "'>" + body + "</Box>\n";
}

std::string constant(const std::string& number) {
  return "<Calculation type='const' operation='add'>" + number + "</Calculation>";
}

std::string calculated(const std::string& body) {
  return "<Calculation type='calc' operation='add'>x</Calculation><ComplexCalc name='x'>" + body + "</ComplexCalc>";
}

TEST(TaxComputation, WorksOutPayLessADeduction) {
  NumberedFigures figures({{1011, 30000.99}, {1012, 0}, {1013, 0}, {10118, 500}}, {9019});
  TaxComputation computation(kExamples + "pay.xml", 2024, kTaxComputation, figures.tables());
  computation.LoadComp();
  computation.RunComputation();
  EXPECT_EQ(figures.result(9019), 29500);
  EXPECT_TRUE(computation.SignificantDataFound());
  EXPECT_FALSE(computation.Failed());
}

TEST(TaxComputation, WorksOutClass4AtTwoRates) {
  NumberedFigures figures(
      {{1031, 0}, {10412, 0}, {1131, 0}, {8013, 0}, {8043, 12570}, {8044, 50270}, {8046, 0}, {8047, 0.02}}, {9047});
  TaxComputation computation(kExamples + "class4.xml", 2024, kTaxComputation, figures.tables());
  computation.LoadComp();
  const struct {
    double profit, main_rate, due;
  } cases[] = {{60000, 0.09, 3587.60}, {60000, 0.06, 2456.60}, {30000, 0.09, 1568.70}, {12570, 0.09, 0}};
  for (const auto& expected : cases) {
    figures.set(1031, expected.profit);
    figures.set(8046, expected.main_rate);
    computation.RunComputation();
    EXPECT_DOUBLE_EQ(figures.result(9047), expected.due) << expected.profit;
  }
}

// The same rules as a computation file, and as formulas of which one is made.
TEST(TaxComputation, WorksOutIncomeTaxByKindAndBand) {
  NumberedFigures figures({{1011, 0},
                           {1012, 0},
                           {1013, 0},
                           {1005, 0},
                           {1006, 0},
                           {10084, 0},
                           {10085, 0},
                           {10125, 0},
                           {8001, 32700},
                           {8002, 5000},
                           {8003, 12570},
                           {8037, 0.2},
                           {8038, 0.4},
                           {8040, 0.0875},
                           {8041, 0.3375}},
                          {9028});
  const struct {
    double pay, interest, dividends, deducted, allowance, tax, due;
  } cases[] = {{60000, 2000, 3000, 8000, 12570, 12707, 4707},
               {30000, 0, 0, 3486, 12570, 3486, 0},
               {10000, 8000, 5000, 0, 12570, 350, 350},
               {110000, 0, 0, 33432, 7570, 33432, 0},
               {50270, 1500, 0, 7540, 12570, 7940, 400}};
  const ComputationText made = write_computation("tests/taxdata/rules/2024.rules", 2024, figures.tables());
  ASSERT_EQ(made.errors, std::vector<std::string>());
  TemporaryDirectory directory;
  std::ofstream(directory / "made.xml") << made.xml;
  for (const std::string& file : {kExamples + "income_tax.xml", (directory / "made.xml").string()}) {
    TaxComputation computation(file, 2024, kTaxComputation, figures.tables());
    computation.LoadComp();
    for (const auto& expected : cases) {
      figures.set(1011, expected.pay);
      figures.set(1005, expected.interest);
      figures.set(10084, expected.dividends);
      figures.set(10125, expected.deducted);
      computation.RunComputation();
      EXPECT_DOUBLE_EQ(computation.RunComputationBox("allowance"), expected.allowance) << expected.pay << file;
      EXPECT_DOUBLE_EQ(computation.RunComputationBox("tax"), expected.tax) << expected.pay << file;
      EXPECT_DOUBLE_EQ(figures.result(9028), expected.due) << expected.pay << file;
    }
  }
}

TEST(TaxComputation, SettlesAndRoundsABox) {
  const struct {
    std::string sum, constraint, rounding;
    double value;
  } cases[] = {{"0.000004", "", "", 0},
               {"-0.000004", "", "", 0},
               {"-0.5", "NonNegative", "", 0},
               {"-0.5", "", "", -0.5},
               {"-0.5", "", "Trunc", 0},
               {"2.999", "", "Trunc", 2},
               {"1.239", "", "Trunc2dp", 1.23},
               {"1.23456", "", "Trunc4dp", 1.2345},
               {"1.001", "", "RoundUp", 2},
               {"1.001", "", "RoundUp2dp", 1.01},
               {"1.239", "", "Nearest", 1.239},
               {" +12.5e1 pounds", "", "", 125},
               {"0x10", "", "", 0},
               {"inf", "", "", 0},
               {"a lot", "", "", 0}};
  NumberedFigures figures({}, {9001});
  for (const auto& expected : cases) {
    Computed file(with_boxes(box("a", constant(expected.sum), expected.constraint, expected.rounding)), figures);
    EXPECT_DOUBLE_EQ(file.run("a"), expected.value) << expected.sum << expected.constraint << expected.rounding;
    EXPECT_TRUE(file.screen.messages.empty());
  }
}

std::string operation(const std::string& kind, const std::string& left, const std::string& right) {
  return "<operation type='" + kind + "'><LHS type='const'>" + left + "</LHS><RHS type='const'>" + right +
         "</RHS></operation>";
}

std::string condition(const std::string& comparison, const std::string& left, const std::string& right,
                      const std::string& result) {
  return "<if comparison='" + comparison + "'><LHS type='const'>" + left + "</LHS><RHS type='const'>" + right +
         "</RHS><result type='const'>" + result + "</result></if>";
}

TEST(TaxComputation, CalculatesWithOperationConditionAndElse) {
  const std::string otherwise = "<else><result type='const'>3</result></else>";
  const std::string seven = operation("add", "5", "2");
  const struct {
    std::string body;
    double value;
  } cases[] = {
      {operation("multiply", "3", "4"), 12},
      {operation("minus", "3", "4"), -1},
      {operation("divide", "3", "4"), 0.75},
      {operation("divide", "5", "0"), 0},
      {operation("power", "5", "2"), 0},
      {seven + otherwise, 3},
      {seven + condition("greaterThan", "2", "1", "9"), 9},
      {seven + condition("greaterThan", "1", "1", "9"), 7},
      {seven + condition("lessThan", "1", "1", "9") + otherwise, 3},
      {condition("equal", "1", "1.000001", "9"), 0},
      {condition("greaterThanOrEqual", "1", "1.000001", "9"), 9},
      {condition("lessThanOrEqual", "1.000001", "1", "9"), 9},
      {seven + condition("unlike", "1", "1", "9") + otherwise, 0},
      {"<if comparison='YN'><question>8112</question><result type='data'>8112</result></if>" + otherwise, 6},
      {"<if comparison='YN'><question>8015</question><result type='data'>8112</result></if>" + otherwise, 3},
  };
  NumberedFigures figures({{8112, 6}, {8015, 0}}, {9001});
  for (const auto& expected : cases) {
    Computed file(with_boxes(box("a", calculated(expected.body))), figures);
    EXPECT_DOUBLE_EQ(file.run("a"), expected.value) << expected.body;
    EXPECT_TRUE(file.screen.messages.empty());
  }
}

TEST(TaxComputation, FindsTheNearestBoxAboveAndStoresTheLastOfAName) {
  NumberedFigures figures({}, {9001, 9002});
  Computed file(with_boxes(box("a", constant("1")) + box("a", constant("2")) +
                               box("b",
                                   "<Calculation type='box' operation='minus'>a</Calculation>"
                                   "<Calculation type='sum' operation='add'>a+missing+a</Calculation>"
                                   "<Calculation type='box' operation=' add'>a</Calculation>") +
                               box("a", constant("4")),
                           "<Data box='a' operation='add'>9001</Data><Data box='b' operation='minus'>9002</Data>"),
                figures);
  EXPECT_EQ(file.run("b"), 2);
  EXPECT_EQ(figures.stored, (std::vector<std::pair<std::int32_t, double>>{{9001, 4}, {9002, -2}}));
}

TEST(TaxComputation, CountsOnlyAClientsOwnFiguresAsData) {
  const struct {
    std::string attributes;
    bool significant;
  } cases[] = {{"operation='add'", true}, {"operation=''", true}, {"operation='add' ignoreData='true'", false}};
  NumberedFigures figures({{1011, 500}}, {9001});
  for (const auto& expected : cases) {
    Computed file(with_boxes(box("a", "<Calculation type='data' " + expected.attributes + ">1011</Calculation>")),
                  figures);
    EXPECT_FALSE(file.computation.SignificantDataFound());
    file.run("a");
    EXPECT_EQ(file.computation.SignificantDataFound(), expected.significant) << expected.attributes;
  }
}

TEST(TaxComputation, NamesThePlaceOfALoadError) {
  const std::string self =
      "<ComplexCalc name='x'><else><result type='calc'>y</result></else></ComplexCalc>"
      "<ComplexCalc name='y'><else><result type='calc'>x</result></else></ComplexCalc>";
  const std::string use = "<Calculation type='calc' operation='add'>x</Calculation>";
  const struct {
    std::string body, text;
  } cases[] = {
      {use, "TaxComputation::CreateResult - Undefined ComplexCalc\n\nCalc name=\"x\" in TaxCompXML File"},
      {use + self, "The calculation \"x\" refers to itself"},
      {calculated("<else><result type='box'>b</result></else>"),
       "TaxComputation::CreateResult - XML is missing one of data, calc, const or box"},
      {calculated("<else/>"), "TaxComputation::CreateResult - XML is missing one of data, calc, const or box"},
      {"<Calculation type='const'>1</Calculation>", "The element Calculation has no attribute operation"},
      {"<Calculation type='data' operation='add'>1011+1012</Calculation>", "There is no figure with the data id 1012"},
  };
  NumberedFigures figures({{1011, 1}}, {9001});
  for (const auto& expected : cases) {
    Computed file(with_boxes(box("a", constant("5")) + "\n" + box("b", expected.body) + box("c", constant("1"))),
                  figures);
    ASSERT_EQ(file.screen.messages.size(), 1u) << expected.body;
    EXPECT_EQ(file.screen.messages[0], expected.text + "\n\n" + file.path() + ", line 4, box \"b\"");
    EXPECT_TRUE(file.computation.Failed());
    // What stood before the error is worked out, and nothing is stored.
    EXPECT_EQ(file.run("a"), 5);
    EXPECT_EQ(file.computation.GetBoxList()->size(), 1u);
    EXPECT_TRUE(figures.stored.empty());
  }
}

TEST(TaxComputation, ReportsAFileThatCantGiveAFigure) {
  const struct {
    std::string xml, text;
  } cases[] = {
      {"", "The file isn't well-formed XML: No document element found"},
      {"<TaxComputation>\n<Boxes>\n</TaxComputation>", "The file isn't well-formed XML: Start-end tags mismatch"},
      {"<TaxComputations/>", "The file has no boxes"},
      {with_boxes(box("a", constant("5")), ""), "The file stores no result"},
      {with_boxes(box("a", constant("5")), "<Data box='a' operation='add'>9002</Data>"),
       "There is no result with the store id 9002"}};
  NumberedFigures figures({}, {9001});
  for (const auto& expected : cases) {
    Computed file(expected.xml, figures);
    ASSERT_EQ(file.screen.messages.size(), 1u) << expected.xml;
    EXPECT_TRUE(file.screen.messages[0].starts_with(expected.text + "\n\n" + file.path())) << file.screen.messages[0];
    EXPECT_TRUE(file.computation.Failed());
  }
}

TEST(TaxComputation, EndsOnCalculationsThatLeadToOneAnother) {
  // Each of them reads the next one twice: taken one by one that would be 2 to the power of 60 steps.
  std::string doubling = "<ComplexCalc name='x60'><else><result type='const'>1</result></else></ComplexCalc>";
  std::string endless;
  for (int i = 0; i < 10000; ++i) {
    const std::string name = "<ComplexCalc name='x" + std::to_string(i) + "'>";
    const std::string next = " type='calc'>x" + std::to_string(i + 1);
    endless += name + "<else><result" + next + "</result></else></ComplexCalc>";
    if (i >= 60) continue;
    doubling += name + "<operation type='add'><LHS" + next + "</LHS><RHS" + next + "</RHS></operation></ComplexCalc>";
  }
  const std::string use = "<Calculation type='calc' operation='add'>x0</Calculation>";
  NumberedFigures figures({}, {9001});
  EXPECT_EQ(Computed(with_boxes(box("a", use + doubling)), figures).run("a"), std::pow(2, 60));
  Computed file(with_boxes(box("a", use + endless)), figures);
  ASSERT_EQ(file.screen.messages.size(), 1u);
  EXPECT_TRUE(file.screen.messages[0].starts_with("The calculations of the box lead to one another too deeply"));
}

TEST(TaxComputation, GoesOnAfterABoxThatFails) {
  const std::string tolerated = "c7.10 x (HR_rate-BR_rate)";
  const std::string missing = "<Calculation type='calc' operation='add'>\"" + tolerated + "\" </Calculation>";
  NumberedFigures figures({}, {9001, 9002});
  Computed file(
      with_boxes(box("later", constant("3") + "<Calculation type='box' operation='add'>b</Calculation>") +
                     box("tolerated", missing) +
                     box("inside", calculated("<else><result type='calc'>" + tolerated + "</result></else>")) +
                     box("a", "<Calculation type='box' operation='add'>later</Calculation>"),
                 "<Data box='nobody' operation='add'>9002</Data><Data box='a' operation='add'>9001</Data>"),
      figures);
  EXPECT_FALSE(file.computation.Failed());
  EXPECT_EQ(file.run("a"), 3);
  EXPECT_EQ(
      file.screen.messages,
      (std::vector<std::string>{"There is a problem with box: later",
                                "Calculation Problem: Tax Box \"tolerated\"\n\nTaxBox Problem: Missing complexCalc",
                                "Calculation Problem: Tax Box \"inside\"\n\nResult has no ComplexCalc attached",
                                "There is a problem getting results from comp: nobody"}));
  EXPECT_TRUE(file.computation.Failed());
  EXPECT_EQ(figures.stored.size(), 1u);
  EXPECT_ANY_THROW(file.computation.RunComputationBox("later"));
}

TEST(TaxComputation, StartsEveryRunAfreshAndCountsIt) {
  NumberedFigures figures({{1011, 500}}, {9001});
  std::vector<std::int32_t> counted;
  suite().count_computation = [&](std::int32_t year, Telemetry::TaxCalc::TriggerSourceId) { counted.push_back(year); };
  Computed file(with_boxes(box("a", "<Calculation type='data' operation='add'>1011</Calculation>")), figures);
  EXPECT_EQ(file.run("a"), 500);
  figures.set(1011, 0);
  EXPECT_EQ(file.run("a"), 0);
  EXPECT_FALSE(file.computation.SignificantDataFound());
  suite().standalone_calculator = true;
  file.run("a");
  suite() = Suite();
  EXPECT_EQ(counted, (std::vector<std::int32_t>{2024, 2024}));
}

TEST(TaxComputation, ReadsTestDataInPlaceOfTheClients) {
  NumberedFigures figures({{1011, 500}}, {9019});
  const DataGetterRow test_data[] = {{-1, [] { return 0.0; }}, {1011, [] { return 7.0; }}};
  TaxComputation computation(kExamples + "pay.xml", 2024, kTaxComputation,
                             {figures.tables().data, figures.tables().results, test_data});
  computation.SetUseTestData(true);
  computation.LoadComp();
  EXPECT_FALSE(computation.Failed());
  EXPECT_EQ(computation.RunComputationBox("pay"), 7);
}

TEST(TaxComputation, ReadsAFileAgainOnlyWhenItChanged) {
  TemporaryDirectory directory;
  const std::string path = directory / "TaxComp.xml";
  const auto long_ago = std::filesystem::file_time_type::clock::now() - std::chrono::hours(2);
  const auto write = [&](const std::string& value) {
    std::ofstream(path) << with_boxes(box("a", constant(value)));
    std::filesystem::last_write_time(path, long_ago);
  };
  write("1");
  const auto first = load_computation(path);
  EXPECT_EQ(load_computation(path), first);
  write("2");
  EXPECT_EQ(load_computation(path)->values.back(), 2) << "though size and date are the same";
}

TEST(TaxComputation, ReportsAFileThatCantBeRead) {
  RecordingScreen screen;
  NumberedFigures figures({});
  TaxComputation computation("tests", 2024, kTaxComputation, figures.tables());
  computation.LoadComp();
  EXPECT_EQ(screen.messages, std::vector<std::string>{"The file can't be read\n\ntests"});
  EXPECT_TRUE(computation.Failed());
}

TEST(TaxComputation, HasNothingToSayAboutAMissingFile) {
  RecordingScreen screen;
  NumberedFigures figures({});
  TaxComputation computation("no such file.xml", 2024, kTaxComputation, figures.tables());
  computation.LoadComp();
  computation.RunComputation();
  EXPECT_TRUE(screen.messages.empty());
  EXPECT_TRUE(computation.GetBoxList()->empty());
  EXPECT_TRUE(computation.Failed());
}

TEST(TaxComputation, SavesItsBoxes) {
  NumberedFigures figures({}, {9001});
  Computed file(with_boxes(box("a b", constant("12.5")) + box("a", constant("-1"))), figures);
  file.run("a");
  TemporaryDirectory directory;
  file.computation.SaveTaxBoxResultsToFile(directory.path().string() + "/", "boxes.txt");
  std::stringstream written;
  written << std::ifstream(directory / "boxes.txt").rdbuf();
  EXPECT_EQ(written.str(), "a b\t\t\t\t12.500000\t\t\t\t0\na\t\t\t\t-1.000000\t\t\t\t0\n");
  ReportedErrors errors;
  file.computation.SaveTaxBoxResultsToFile(directory.path().string() + "/nowhere/", "boxes.txt");
  EXPECT_EQ(errors.all().size(), 1u);
}

}  // namespace
}  // namespace quay
