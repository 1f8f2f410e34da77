#include "host/words/word_table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "host/entries/entry_records.h"
#include "host/words/word_guesses.h"
#include "host/words/word_list.h"
#include "host/words/word_search.h"
#include "platform/text/text.h"
#include "tests/support/printed_reports.h"

namespace quay {
namespace {

nlohmann::json sample(const Word& word) {
  switch (word.kind) {
    case Word::Kind::Text:
    case Word::Kind::Country:
      return "x";
    case Word::Kind::Answer:
      return true;
    case Word::Kind::Choice:
      return word.choices.front();
    case Word::Kind::Date:
      return 738000;
    default:
      return 1;
  }
}

void expect_fields(const Word& part, std::string path) {
  path += part.name + " ";
  const auto expect_field = [&](const FieldPlace& place, const nlohmann::json& value) {
    EXPECT_NO_THROW(make_entry_record(place.record)->set(place.field, value)) << path << place.record << place.field;
  };
  const auto expect_settings = [&](const std::vector<Word::Setting>& settings) {
    for (const auto& [place, value] : settings) {
      expect_field(place, value == "parent" || value == "year" || value == "year before" ? nlohmann::json(1) : value);
    }
  };
  expect_settings(part.settings);
  for (const std::string& record : part.records) EXPECT_NO_THROW(make_entry_record(record)) << path << record;
  for (const Word& word : part.words) {
    EXPECT_FALSE(word.meaning.empty()) << path << word.name;
    for (const FieldPlace& place : word.places) expect_field(place, sample(word));
    for (const auto& [choice, stored] : word.choices.items()) {
      if (stored.is_object()) expect_settings(settings_from(stored));
    }
    expect_settings(word.settings);
    if (word.has_words()) expect_fields(word, path);
  }
}

TEST(WordTable, EveryWordLeadsToAField) {
  expect_fields(word_table().client, "");
  expect_fields(word_table().year, "");
}

// "limits" in place of "limit" would let every amount pass.
TEST(WordTable, AMisspeltColumnIsRefusedByName) {
  const auto rows = nlohmann::ordered_json::parse(R"({
      "lettings": {"part": [], "words": {"allowance": [{"amount": "15.662", "limit": 1000}, {"limits": 1000}]}}})");
  try {
    words_from(rows);
    ADD_FAILURE() << "was taken";
  } catch (const std::logic_error& refusal) {
    EXPECT_STREQ(refusal.what(), R"(The word table: "allowance" can't have a "limits")");
  }
}

const Word* word_in(const Word& part, const std::string& path) {
  const Word* found = &part;
  if (path.empty()) return found;
  for (const std::string& name : split(path, '.')) {
    const auto word = std::ranges::find(found->words, name, &Word::name);
    if (word == found->words.end()) return nullptr;
    found = &*word;
  }
  return found;
}

// A misspelt word would make a check refuse everything, or nothing.
void expect_checks_to_fit(const Word& part, bool has_tax_year) {
  for (const Word& word : part.words) {
    SCOPED_TRACE(part.name + " " + word.name);
    for (const auto& others : {word.at_most, word.not_before}) {
      for (const std::string& path : others) {
        const Word* other = word_in(part, path);
        EXPECT_TRUE(other && other->kind == word.kind) << path;
      }
    }
    for (const auto& of_entry : {word.for_kinds, word.negative_kinds}) {
      for (const std::string& kind : of_entry) {
        const Word* kinds = word_in(part, "kind");
        EXPECT_TRUE(word.kind == Word::Kind::Amount && kinds && kinds->choices.contains(kind)) << kind;
      }
    }
    const bool is_date = word.kind == Word::Kind::Date, is_text = word.kind == Word::Kind::Text;
    const bool is_tax_year = word.when == Word::When::SixYearsBefore;
    EXPECT_TRUE(!is_tax_year || word.kind == Word::Kind::Number);
    EXPECT_TRUE(is_date ? word.at_most.empty()
                        : word.not_before.empty() && (is_tax_year || word.when == Word::When::Any));
    EXPECT_TRUE(is_text ? word.at_most.empty() : word.form.empty());
    EXPECT_TRUE(has_tax_year || word.when == Word::When::Any || word.when == Word::When::Past);
    expect_checks_to_fit(word, has_tax_year);
  }
}

TEST(WordTable, ChecksOfSenseCompareLikeWithLike) {
  expect_checks_to_fit(word_table().client, false);
  expect_checks_to_fit(word_table().year, true);
}

// Records that a client has once a year. Two parts that filled the same one would wipe out each other's fields, unless
// it is a year record, which is known by a number, or a listed one.
void collect_single_records(const Word& part, std::multiset<std::string>& singles) {
  std::set<std::string> of_part;
  if (part.kind == Word::Kind::Part) of_part.insert(part.records.begin(), part.records.end());
  for (const Word& word : part.words) {
    for (const FieldPlace& place : word.places) {
      if (std::ranges::find(part.records, place.record) == part.records.end()) of_part.insert(place.record);
    }
    if (word.has_words()) collect_single_records(word, singles);
  }
  singles.insert(of_part.begin(), of_part.end());
}

TEST(WordTable, ASingleRecordIsFilledByOnePart) {
  std::multiset<std::string> singles;
  collect_single_records(word_table().year, singles);
  EXPECT_GT(singles.size(), 10u);
  std::erase_if(singles, [](const std::string& record) { return record.find_first_of("0123456789") == 0; });
  for (const ListedRecord& listed : word_table().listed_records) singles.erase(listed.name);
  for (const char* of_each_business : {"TradeBasisData", "TradesAdditionalInfoData"}) singles.erase(of_each_business);
  for (const std::string& record : singles) EXPECT_EQ(singles.count(record), 1u) << record;
}

void collect_names(const Word& part, std::set<std::string>& names) {
  for (const Word& word : part.words) {
    names.insert(word.name);
    for (const auto& [choice, stored] : word.choices.items()) names.insert(choice);
    collect_names(word, names);
  }
}

TEST(WordTable, PapersNameOnlyWordsThatExist) {
  std::set<std::string> names;
  for (const Word* root : {&word_table().client, &word_table().year}) collect_names(*root, names);
  std::size_t named = 0;
  for (const WordSubject& subject : word_table().subjects) {
    for (const Paper& paper : subject.papers) {
      for (const auto& [line, words] : paper.lines) {
        const std::vector<std::string> pieces = split(words, '`');
        for (std::size_t i = 1; i < pieces.size(); i += 2, ++named) EXPECT_TRUE(names.contains(pieces[i])) << pieces[i];
      }
    }
  }
  EXPECT_GT(named, 0u);
}

void expect_probable_expenses(const Word& part) {
  for (const std::string& name : part.probably) {
    EXPECT_TRUE(part.choices.contains(name) || word_in(part, name)) << part.name << " " << name;
  }
  for (const Word& word : part.words) expect_probable_expenses(word);
}

TEST(WordTable, GuessesNameOnlyWordsThatExist) {
  std::set<std::string> names;
  for (const Word* root : {&word_table().client, &word_table().year}) {
    collect_names(*root, names);
    expect_probable_expenses(*root);
  }
  for (const WordSubject& subject : word_table().subjects) names.insert(subject.name);
  for (const std::string& name : split(other_names().lowers_tax, ',')) {
    EXPECT_TRUE(names.contains(std::string(trim(name)))) << name;
  }
}

// What people look for who haven't read the word list.
TEST(WordTable, ATopicFindsItsWordFirst) {
  const std::pair<const char*, const char*> topics[] = {
      {"Company_car", "`cars` in `employments`"},
      {"double cab", "`cars` in `employments`"},
      {"SA105", "`uk_properties` in a year"},
      {"buy-to-lets", "`uk_properties` in a year"},
      {"contributions to a pension", "`personal_pensions` in a year"},
      {"accountants fee", "`professional_fees` in `client`, `trades`, `accounts`, `expenses`"},
      {"bitcoin", "`kind` `cryptoassets` in `disposals`"},
      {"CGT paid", "`tax_paid` in `disposals`"},
      {"overseas dividends", "`foreign_dividends` in a year"},
      {"dividens", "`uk_dividends` in a year"},
      {"distribution in specie", "`uk_dividends` in a year"},
      {"MVL", "`disposals` in a year"},
      {"nurse's uniform", "`kind` `fixed_deduction` in `employments`, `expenses`"},
      {"losses brought forward", "`loss_brought_forward` in `trades`"},
      {"annuity", "`pensions` in a year"},
      {"subscriptions", "`expenses` in `employments`"},
      {"working from home", "work at home that the job requires is \"other\""},
      {"council tax", "`tenants_costs`"},
      {"vicarage council tax", "minister's post isn't taxed"},
      {"mortgage interest", "`residential_finance_costs` in `uk_properties`"},
      {"mileage allowance", "a P11D's is the benefit"},
      {"relocation", "else leave it out"},
      {"overlap b/f", "\"overlap_brought_forward\""},
      {"BTL mortgage interest", "`residential_finance_costs` in `uk_properties`"},
      {"how do I enter dividends?", "`uk_dividends` in a year"},
      {"where does the client's redundancy pay go", "`redundancy` in `employments`, `lump_sum`"},
      {"union subs 2024-25", "only what HMRC's list of approved bodies allows"},
      {"are premium bonds taxable", "\"are premium bonds taxable\": it isn't taxed"},
      {"client lunches", "`entertainment` in"},
      {"client received loan interest", "`private_loan_interest`"},
      {"client received a gift", "a gift of money isn't taxed"},
      {"1982 value", "`cost` in `disposals`"},
      {"deferred gain", "is taxed once they are sold"},
  };
  for (const auto& [topic, word] : topics) {
    const std::string found = words_about(topic);
    EXPECT_LT(found.find(word), found.find("\n", found.find("\n") + 1)) << topic << ":\n" << found;
  }
  EXPECT_TRUE(words_about("pension from the moon").starts_with("No word has all of \"pension from the moon\""));
  EXPECT_EQ(words_about("xylophone"), "");
}

// Also by its other names, but not where a line of it is looked for.
TEST(WordTable, APaperIsGoneThroughLineByLine) {
  const auto begins_with = [](const char* topic, const char* paper) {
    return words_about(topic).starts_with(std::string(paper) + ", line by line:\n\n- ");
  };
  EXPECT_TRUE(begins_with("letting agents' statements", "Letting agent's statement"));
  EXPECT_TRUE(begins_with("consolidated tax voucher", "Tax pack of an investment manager or platform"));
  for (const char* title : {"p60", "P 60", "P60 2025", "P60 (2024/25)", "P60 24–25", "what is a P60",
                            "P60 End of Year Certificate: tax year to 5 April 2025"}) {
    EXPECT_TRUE(begins_with(title, "P60 and P45")) << title;
  }
  EXPECT_NE(words_about("p60").find("\n\nP60 of a pension, line by line:\n"), std::string::npos);
  const std::string accounts = words_about("profit and loss account");
  EXPECT_TRUE(accounts.starts_with("Profit and loss account of a sole trader, line by line:\n"));
  EXPECT_NE(accounts.find("\n\nVehicle of a business, line by line:\n"), std::string::npos);
  EXPECT_TRUE(words_about("P60 tax code").starts_with("- `"));
  EXPECT_EQ(words_about("state pension").find("line by line"), std::string::npos);
}

// Else the nearest word would be taken for it, and it would be taxed.
TEST(WordTable, WhatHasNoWordIsToldSo) {
  const Word& year = word_table().year;
  const std::string untaxed = "it isn't taxed, so leave it out";
  for (const char* thing :
       {"premium bonds", "Premium Bond prizes", "injury award", "interest on a tax refund", "pension credit"}) {
    EXPECT_EQ(words_about(thing).find("\"" + std::string(thing) + "\": " + untaxed + ".\n"), 0u) << words_about(thing);
    EXPECT_EQ(instead_of_word(thing, year, 2025), ": " + untaxed);
  }
  EXPECT_TRUE(instead_of_choice("maternity_allowance", *word_in(year, "state_benefits.kind"), 2025).ends_with(untaxed));
  EXPECT_TRUE(
      instead_of_choice("classic car", *word_in(year, "disposals.kind"), 2025).ends_with("so leave the sale out"));
  const std::tuple<const char*, const char*, std::vector<const char*>> with_advice[] = {
      {"employments", "pension_contributions", {"off the P60's pay already", "\"personal_pensions\""}},
      {"employments", "teachers_pension", {"not the payslips' gross pay", "\"personal_pensions\""}},
      {"employments", "employer_pension_contributions", {"\"paid_by_employer\"", "changes no tax"}},
      {"", "nhs_pension", {"off the P60's pay already", "\"pensions\""}},
      {"state_benefits", "bereavement_support", {"isn't taxed"}},
      {"tax_code", "in_year_adjustment", {"P60's tax already", "\"later_underpayment\""}},
      {"", "DLA", {"isn't taxed", "\"loans\""}},
      {"", "bed_and_isa", {"\"disposals\""}},
      {"", "sharesave", {"isn't taxed", "\"share_schemes\"", "\"disposals\""}},
      {"", "government_pension", {"\"pensions\"", "\"state_pension\""}},
      {"state_pension", "dta", {"\"claims_foreign_tax_relief\"", "\"tax_relieved_by_treaty\""}},
      {"", "self_employment_grant", {"\"support_scheme_grant\""}},
      {"foreign_dividends", "usd", {"in pounds"}},
      {"", "gift_to_husband", {"its cost as the \"proceeds\""}},
      {"", "flat_transferred_to_wife", {"its cost as the \"proceeds\""}},
      {"", "pension_lump_sum", {"tax-free part", "\"gross\" of the \"pensions\""}},
      {"employments", "relocation_expenses", {"else leave it out", "can't be deducted"}},
      {"employments", "union_subs", {"of most other unions nothing"}},
      {"employments", "telephone_allowance", {"in the \"pay\" of the P60"}},
      {"employments", "laptop", {"what the P11D has", "\"benefits\""}},
      {"employments", "business_miles", {"in pounds: 45p a mile", "20p on a bicycle", "\"travel\""}},
      {"", "online_sales", {"\"turnover\""}},
      {"", "mileage", {"\"travel\"", "a trade's is \"motor\""}},
      {"", "our house", {"leave its sale out", "\"private_residence\""}},
      {"", "paid into my wife's pension", {"no relief"}},
      {"uk_properties", "sofa", {"only what replaces an old item"}},
      {"pensions", "total for year", {"an earlier job"}},
      {"", "own_salary", {"\"pay\" of the job", "can't be deducted"}},
      {"employments", "holiday_purchase", {"off the P60's pay already"}},
      {"employments.lump_sum", "tax_free_amount", {"all \"redundancy\""}},
      {"employments.lump_sum", "excess over £30,000", {"all \"redundancy\""}},
      {"pensions", "amount_paid_in", {"\"personal_pensions\""}},
      {"disposals", "unrealised_gains", {"leave it out"}},
      {"", "contract_work", {"\"turnover\""}},
      {"", "emi", {"leave the exercise out", "\"in_pay\""}},
      {"", "self_employed_pension", {"\"personal_pensions\""}},
      {"trades", "contracting", {"\"turnover\""}},
  };
  for (const auto& [part, thing, advice] : with_advice) {
    const std::string answer = instead_of_word(thing, *word_in(year, part), 2025);
    for (const char* told : advice) EXPECT_NE(answer.find(told), std::string::npos) << thing << answer;
  }
  EXPECT_TRUE(words_about("train fares").starts_with("- \"train fares\" in `employments`, `expenses`: of a job only"));
  for (const char* taxed : {"gilts", "void ISA policy gains", "company car"}) {
    EXPECT_TRUE(words_about(taxed).starts_with("- `")) << words_about(taxed);
  }
}

TEST(WordTable, ARefusalLeadsToTheWordThatWasMeant) {
  struct {
    const char *part, *typed, *answer;
  } const cases[] = {
      {"employments", "bonus", "; perhaps \"pay\" ("},
      {"employments", "grossPay", "; perhaps \"pay\" ("},
      {"employments", "medical_insurance",
       R"(; perhaps "benefits": [ { "kind": "medical_insurance" } ] (Benefits in kind, if the P11D has them)?)"},
      {"", "rent",
       R"(; perhaps "uk_properties": [ { "rent": ... } ] (Of the year and the whole property, before tax)?)"},
      {"", "mortgage_interest",
       R"(; perhaps "uk_properties": [ { "expenses": [ { "kind": "residential_finance_costs" } ] } ])"},
      {"uk_interest", "interest", "; perhaps \"gross\" ("},
      {"", "losses_brought_forward", R"(; perhaps "capital_gains": { "losses_brought_forward": ... } ()"},
      {"client.trades.accounts", "cis_deductions",
       R"(; perhaps "trades": [ { "subcontractor_tax": ... } ] in the year (What contractors)"},
      {"trades", "turnover", R"(; perhaps "trades": [ { "accounts": [ { "turnover": ... } ] } ] under "client" ()"},
      {"employments", "net_pay", "; look for it with: quayvoxr import --words \"net pay\""},
      {"", "accounts", R"(; perhaps "trades": [ ... ] under "client" ()"},
      {"", "gains", "; perhaps \"disposals\" ("},
      {"uk_properties", "loss_brought_forward",
       R"(; perhaps "uk_property_claims": { "loss_brought_forward": ... } in)"},
      {"client.partnerships.accounts", "bank_interest", "; perhaps \"uk_interest\" (Untaxed)?"},
      {"foreign_properties", "foreign_tax_credit", "; perhaps \"foreign_tax\" ("},
      {"client.trades.accounts", "drinks_taken", "; perhaps \"additions\" ("},
      {"client.partnerships.accounts", "salary", "; perhaps \"profit\" (The client's share of the trade's profit, a"},
      {"client.trades.accounts", "delinked_payments", "; perhaps \"other_income\""},
      {"client.trades.accounts", "hay",
       "; what customers paid is \"turnover\"; what was paid, if it can be deducted, perhaps"},
      {"client.trades", "stopped", "; perhaps \"ended\""},
      {"", "contract_notes", "; perhaps \"disposals\""},
      {"client.partnerships.accounts", "grants", "; perhaps \"profit\""},
      {"uk_properties", "airbnb",
       "; perhaps \"rent\" (Of the year and the whole property, before tax), or \"kind\": \"rent_a_room\""},
      {"", "chf_dividends", "; perhaps \"foreign_dividends\""},
      {"payments_on_account", "reduced", "; perhaps \"january\" (What HMRC now asks for"},
      {"employments.loans", "opening", "; perhaps \"balance_at_start\""},
      {"", "usd_dividends", "; perhaps \"foreign_dividends\" (Dividends of foreign companies"},
      {"", "legacy_interest", "; perhaps \"other_interest\""},
      {"", "dividend_tax", ": tax is worked out"},
      {"", "net_dividends", "; perhaps \"uk_dividends\""},
      {"", "honorarium", "; perhaps \"other_income\" ("},
      {"", "staking_rewards", R"(; perhaps "other_income": [ { "kind": "casual_earnings" } ])"},
      {"", "one_off_freelance_work", R"(; perhaps "other_income": [ { "kind": "casual_earnings" } ])"},
      {"", "political_donation", ": it can't be deducted"},
      {"uk_properties", "profit", ": the profit of a letting is worked out"},
      {"uk_properties", "bad_debts", "; known are"},
      {"uk_properties.expenses", "flights", "; if it can be deducted, perhaps \"kind\": \"repairs\""},
      {"", "gift_to_daughter", ": a gift of money isn't taxed and can't be deducted"},
      {"own_voluntary_contributions", "gross", "; perhaps \"paid\" (What the client paid, without the relief"},
      {"pensions", "tax_free", ": it isn't taxed, so leave it out: the \"gross\" of a pension"},
      {"uk_dividends", "date", R"(; known are "payer", "amount")"},
      {"foreign_dividends", "net", R"(; known are "payer")"},
      {"state_pension", "weekly", R"(; known are "amount")"},
      {"employments", "colour", "; look for it with: quayvoxr import --words \"colour\""},
      {"pension_scheme_charges.charges", "paid_by_scheme", "; perhaps \"tax_paid\""},
      {"uk_dividends", "share", ": the amounts are the client's own share"},
      {"client.trades.accounts", "balancing_allowance", ": add it to the sum in \"capital_allowances\""},
      {"client.trades.accounts", "gift vouchers", "; what customers paid is \"turnover\""},
      {"client.trades.accounts", "adjusted_profit", "; perhaps \"profit\""},
      {"client.trades.accounts", "assets sold", "; perhaps \"balancing_charges\""},
      {"client.trades.accounts", "tax paid", ": of a sole trader's tax, enter only what HMRC asked for"},
      {"client.trades.accounts", "closing_stock", ": on the cash basis, the usual one from 2025, stock doesn't count"},
      {"trades", "losses carried forward", ": this year's goes on by itself"},
      {"uk_properties", "paid to landlord", ": the \"rent\" is all that tenants paid"},
      {"client.partnerships.accounts", "residential finance costs",
       R"(; perhaps "partnerships": [ { "uk_property": { "residential_finance_costs": ... } } ] in the year)"},
      {"client.trades.accounts.expenses", "newCar", ": of a car the year's allowance, not the price"},
      {"employment_shares", "colour", R"(; known are "scheme", "unlisted", "amount", "in_pay", "event")"},
      {"", "bank_interest_2024_25", "; perhaps \"uk_interest\""},
      {"", "rent June 2025", "; look for it with"},
      {"employments", "Total pay for year 2024-25", ": it may have that of an earlier job in it"},
      {"employments", "colour 2025", "; look for it with: quayvoxr import --words \"colour 2025\""},
      {"uk_properties", "repairs 2023-24", "; known are"},
      {"disposals", "2025 value", "; look for it with"},
      {"tax_code", "unpaid tax 2024-25", "; known are"},
      {"client.trades.accounts.expenses", "yearly phone bill 2023", "; perhaps \"office\""},
      {"client.trades.accounts.expenses", "bank charges 2024-25", "; perhaps \"finance_charges\""},
      {"client.trades.accounts.expenses", "service charge invoice", "; perhaps \"premises\""},
      {"client.trades.accounts.expenses", "Uber service charge 2024-25", ": it is \"other_direct\""},
      {"client.trades.accounts.expenses", "monthly bank charges", "; perhaps \"finance_charges\""},
      {"client.trades.accounts.expenses", "rent receipts", "; if it can be deducted"},
  };
  for (const auto& [part, typed, answer] : cases) {
    const std::string path = part;
    const bool is_of_client = path.starts_with("client.");
    const Word& root = is_of_client ? word_table().client : word_table().year;
    const Word* place = word_in(root, is_of_client ? path.substr(path.find('.') + 1) : path);
    EXPECT_TRUE(instead_of_word(typed, *place, 2025).starts_with(answer))
        << part << " " << typed << instead_of_word(typed, *place, 2025);
  }
  const std::string successor = perhaps_meant("pension_charges", word_table().year, 2026);
  EXPECT_TRUE(successor.starts_with("; perhaps \"pension_scheme_charges\"")) << successor;
  const std::string holiday_loss =
      perhaps_meant("holiday_loss_brought_forward", *word_in(word_table().year, "uk_property_claims"), 2026);
  EXPECT_TRUE(holiday_loss.ends_with("from 2026 a part of \"loss_brought_forward\" there")) << holiday_loss;
  const Word* kind = word_in(word_table().year, "uk_properties.expenses.kind");
  EXPECT_TRUE(instead_of_choice("new_boiler", *kind, 2025).ends_with("; perhaps \"repairs\"?"));
  const std::tuple<const char*, const char*, const char*> choices[] = {
      {"employments.benefits.kind", "loan", "; perhaps \"loans\": [ ... ] in \"employments\""},
      {"employments.benefits.kind", "company_van", "; perhaps \"van\"?"},
      {"employments.benefits.kind", "medical insurance 2024-25", "; perhaps \"medical_insurance\"?"},
      {"employments.benefits.kind", "medical insurance 2023-24", "; look for it with"},
      {"employments.benefits.kind", "gifts", "; perhaps \"assets_given\"?"},
      {"employments.benefits.kind", "cars and car fuel", "not both"},
      {"uk_properties.expenses.kind", "total expenses", ": left out if its parts stand here"},
      {"uk_properties.expenses.kind", "annual gas bill", "; perhaps \"tenants_costs\"?"},
      {"eea_holiday_lettings.expenses.kind", "residential_finance_costs", "as \"finance_costs\""},
      {"student_loan", "plan 5", ": repaid only from tax year 2027"},
      {"disposals.kind", "investments", "; perhaps \"listed_shares\"?"},
      {"disposals.kind", "sold Mum's house", ": what the executors sold is the estate's"},
      {"disposals.kind", "former home", "\"private_residence\" among the \"reliefs\""},
      {"state_benefits.kind", "Statutory Sick Pay", ": it is in the pay of the P60; only what HMRC itself paid"},
      {"state_benefits.kind", "maternity pay from HMRC", "; perhaps \"statutory_pay\"?"},
      {"state_benefits.kind", "winter fuel", "in the year, for tax years from 2026"},
      {"state_benefits.kind", "jsa", "; perhaps \"jobseekers_allowance\": [ ... ] in the year"},
  };
  for (const auto& [place, typed, answer] : choices) {
    const std::string told = instead_of_choice(typed, *word_in(word_table().year, place), 2025);
    EXPECT_NE(told.find(answer), std::string::npos) << told;
  }
  const Word* benefit = word_in(word_table().year, "employments.benefits.kind");
  // It isn't the client's own expense.
  EXPECT_EQ(instead_of_choice("parking", *benefit, 2025).find("perhaps"), std::string::npos);
  EXPECT_TRUE(instead_of_choice("relocation", *benefit, 2025).ends_with("; perhaps \"other\"?"));
}

// A part of a name may be called something else: nobody is led to it, but to a search that can be run.
TEST(WordTable, ARefusalProposesOnlyWhatIsCalledExactlyThat) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"", "sipp_income", "; look for it with: quayvoxr import --words \"sipp income\""},
      {"", "interest before tax", "; look for it with: quayvoxr import --words \"interest before tax\""},
      {"uk_dividends", "£ held", R"(; known are "payer", "amount"; look for it with: quayvoxr import --words "held")"},
      {"disposals", "agent's fees", "; perhaps \"cost\""},  // aren't those of a letting
      {"", "eBay fees", "; perhaps \"trades\": [ { \"accounts\": [ { \"expenses\": { \"other_direct\": ..."},
      {"employments", "total pay", "; perhaps \"pay\""},
  };
  for (const auto& [part, typed, answer] : cases) {
    const std::string told = instead_of_word(typed, *word_in(word_table().year, part), 2025);
    EXPECT_TRUE(told.starts_with(answer)) << part << " " << typed << told;
  }
  const Word& loan = *word_in(word_table().year, "student_loan");
  EXPECT_TRUE(instead_of_choice("plan2", loan, 2025).ends_with("; perhaps \"plan_2\"?"));
  EXPECT_FALSE(instead_of_choice("plan_3", loan, 2025).ends_with("?"));
  const std::string found = words_about("sipp income");
  EXPECT_LT(found.find("`pensions`"), found.find("`personal_pensions`")) << found;
}

TEST(WordTable, AnExpenseStaysAmongExpenses) {
  const Word& expenses = *word_in(word_table().client, "trades.accounts.expenses");
  const Word& of_letting = *word_in(word_table().year, "uk_properties.expenses.kind");
  const std::pair<std::string, const char*> cases[] = {
      {instead_of_word("crayons", expenses, 2025), "; if it can be deducted, perhaps \"cost_of_goods\" (Goods"},
      {instead_of_word("contract_work", expenses, 2025), "; if it can be deducted, perhaps \"cost_of_goods\" (Goods"},
      {instead_of_word("total_administrative_expenses", expenses, 2025), ": a sum of costs that stand here already"},
      {instead_of_word("total_costs", expenses, 2025), "; perhaps \"total\""},
      {instead_of_word("timber", expenses, 2025), "; perhaps \"cost_of_goods\""},
      {instead_of_word("pension", expenses, 2025), ": the client's own contributions are \"personal_pensions\""},
      {instead_of_word("ladders", expenses, 2025), ": on the cash basis, the usual one from 2025"},
      {instead_of_word("staff_party", expenses, 2025), "; perhaps \"wages\""},
      {instead_of_word("prizes", expenses, 2025), "; if it can be deducted"},
      {instead_of_word("tips", expenses, 2025), "; perhaps \"wages\""},
      {instead_of_word("goods_taken", expenses, 2025), "; perhaps \"additions\": ... in \"accounts\""},
      {instead_of_word("mileage", expenses, 2025), ": it is \"motor\" among the \"expenses\", in pounds: 45p a mile"},
      {instead_of_word("groceries", expenses, 2025), "; perhaps \"cost_of_goods\""},
      {instead_of_word("commission", expenses, 2025), "; perhaps \"other_direct\""},
      {instead_of_word("uber_fees", expenses, 2025), "; perhaps \"other_direct\""},
      {instead_of_word("sales_commission", expenses, 2025), "; perhaps \"other_direct\""},
      {instead_of_word("fares", expenses, 2025), "; perhaps \"travel\""},
      {instead_of_word("sales", expenses, 2025), "; perhaps \"turnover\": ... in \"accounts\""},
      {instead_of_word("sundry_income", expenses, 2025), "; perhaps \"other_income\": ... in \"accounts\""},
      {instead_of_word("subsidies", expenses, 2025), "; perhaps \"other_income\": ... in \"accounts\""},
      {instead_of_word("parking_fine", expenses, 2025), ": it can't be deducted"},
      {instead_of_word("gift_boxes", expenses, 2025), "; if it can be deducted"},
      {instead_of_word("hair_extensions", expenses, 2025), "; if it can be deducted"},
      {instead_of_word("drawing_paper", expenses, 2025), "; if it can be deducted"},
      {instead_of_word("fine_liners", expenses, 2025), "; if it can be deducted"},
      {instead_of_word("rental_income", expenses, 2025), "; if it can be deducted"},
      {instead_of_choice("cleaning_income", of_letting, 2025), "; if it can be deducted"},
      {instead_of_word("van_depreciation", expenses, 2025), ": it doesn't change the tax"},
      {instead_of_choice("halifax_interest", of_letting, 2025), ": only the interest and the fees for the loan count"},
      {instead_of_choice("tax_deducted", of_letting, 2025), ": it is the property's \"tax_deducted\""},
      {instead_of_choice("pest_control", of_letting, 2025), "; if it can be deducted, perhaps \"repairs\""},
      {instead_of_choice("loft_conversion", of_letting, 2025), ": it improves the property"},
      {instead_of_choice("cheap_loan", of_letting, 2025), ": only the interest and the fees for the loan count"},
  };
  for (const auto& [answer, expected] : cases)
    EXPECT_NE(answer.find(expected), std::string::npos) << expected << answer;
}

TEST(WordTable, ThePageOfWordsIsUpToDate) {
  EXPECT_EQ(file_contents("docs/client-files.md"), list_of_words())
      << "Make it anew: build/dev/quayvoxr import --words > docs/client-files.md";
}

}  // namespace
}  // namespace quay
