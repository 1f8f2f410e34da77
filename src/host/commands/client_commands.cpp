#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <iostream>
#include <iterator>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "host/commands/program.h"
#include "host/import/client_file.h"
#include "host/reading/json_text.h"
#include "host/words/word_list.h"
#include "host/words/word_search.h"
#include "platform/screen/screen.h"
#include "platform/text/printable.h"
#include "platform/text/text.h"
#include "records/client_years.h"
#include "records/clients.h"
#include "records/practice_files.h"
#include "store/data_access.h"

namespace quay {
namespace {

using PersonalTax::Data::DataException;

// The process's mask says whether the group shares the folder, and a shared one around it hands on whose group it is.
void make_practice() {
  const std::filesystem::path directory = practice_directory();
  std::error_code error;
  std::filesystem::create_directories(directory, error);
  if (error) throw std::runtime_error("the folder " + directory.string() + " can't be made: " + error.message());
  if (const int made = create_empty_practice(directory); made != status::Ok) {
    throw std::runtime_error("the practice can't be opened or made: " + failure_reason(made));
  }
}

void require_written(int record_status) {
  if (record_status != status::Ok) throw DataException("the practice can't be written", 0, record_status);
}

// Writing to the disk takes longer than importing a client, so the files of half a second are written together. Each is
// still imported whole or not at all.
class WrittenTogether {
 public:
  explicit WrittenTogether(std::function<void()> when_written) : when_written_(std::move(when_written)) {}

  void before_next_file() {
    constexpr auto kLongest = std::chrono::milliseconds(500);
    if (!step_ || std::chrono::steady_clock::now() - begun_ >= kLongest) {
      write();
      step_.emplace(practice_directory());
      require_written(step_->begin_status());
      reads_.emplace(practice_directory());
      begun_ = std::chrono::steady_clock::now();
    }
    ++files_;
  }
  void write() {
    reads_.reset();
    const int committed = step_ ? step_->commit() : status::Ok;
    step_.reset();
    require_written(committed);
    written_ = files_;
    when_written_();
  }
  std::size_t files_written() const { return written_; }

 private:
  const std::function<void()> when_written_;
  std::size_t files_ = 0, written_ = 0;
  std::optional<Transaction> step_;
  std::optional<JoinedReads> reads_;
  std::chrono::steady_clock::time_point begun_;
};

// The name as it is printed beside the reference.
std::string full_name(const ClientRecord& client) {
  return CollapseSpaces(trim(client.title + " " + client.forenames + " " + client.surname));
}

std::string joined(const std::vector<int>& years) {
  std::string text;
  for (const int year : years) text += (text.empty() ? "" : " ") + std::to_string(year);
  return text;
}

// A column of text, counted in characters.
std::string column(const std::string& text, std::size_t width) {
  const std::size_t length = character_count(text);
  return text + std::string(length < width ? width - length : 0, ' ');
}

// The files of one command. What fails in the practice itself would fail for every other file as well, so it ends the
// import.
class FilesToImport {
 public:
  explicit FilesToImport(const std::vector<std::string>& files) : files_(files), is_tried_(files.size()) {}

  // One that a spouse's file has brought along is passed over.
  void import(std::size_t file) {
    if (!is_tried_[file]) take(file);
  }
  std::size_t imported() const { return references_.size(); }
  std::size_t refused() const { return refused_; }
  // What came of the files since the last call. For when nothing can undo it any more.
  void tell_outcomes() {
    for (const Outcome& outcome : std::exchange(outcomes_, {})) {
      for (const CouplesWarning& warning : outcome.client.couples_warnings) tell_or_wait(outcome.file, warning);
      for (const std::string& text : outcome.client.warnings) tell(outcome.file, text);
      end_waiting_for(outcome.file, outcome.client.years);
    }
  }

 private:
  struct Outcome {
    std::size_t file;
    ImportResult client;  // without a reference when the file is refused: then the warning says why
  };

  // Spouses may name each other, so that neither can be the first. Then this one brings the other along: both are
  // imported, or this one isn't.
  bool take(std::size_t file) {
    const std::size_t outcomes_before = outcomes_.size();
    is_tried_[file] = true;
    Transaction with_spouse(practice_directory());
    require_written(with_spouse.begin_status());
    std::optional<std::size_t> spouse;
    const auto introduce_spouse = [&](const std::string& reference) {
      spouse = file_of(reference);
      if (spouse) introduce_client(reference, files_[*spouse]);
    };
    ImportResult client;
    try {
      client = import_client_file(files_[file], references_, introduce_spouse);
    } catch (const DataException&) {
      throw;
    } catch (const std::runtime_error& error) {
      const auto partner = partner_to_come(file);
      if (!partner) return refuse(file, error.what());
      require_written(with_spouse.commit());  // it has written nothing
      is_tried_[file] = false;
      const std::string its_spouse = std::exchange(people_[file].spouse, "");  // or three in a circle wait for ever
      take(*partner);
      people_[file].spouse = its_spouse;
      return is_tried_[file] ? references_.contains(people_[file].client) : take(file);
    }
    const bool has_refused_spouse = spouse && (is_tried_[*spouse] || !take(*spouse));
    if (has_refused_spouse) {
      references_.erase(client.reference);
      take_back_since(outcomes_before);
      return refuse(file, "isn't imported yet, since it names the client of " + files_[*spouse] +
                              " as the spouse. Nothing is wrong in it: correct that file, and import both again");
    }
    require_written(with_spouse.commit());
    for (CouplesWarning& warning : client.couples_warnings) {  // those whose spouse's file has come don't wait for it
      const auto partner = file_of(warning.spouse);
      if (partner && is_tried_[*partner]) warning.spouse.clear();
    }
    outcomes_.push_back({file, std::move(client)});
    return true;
  }

  // Those imported since then have their turn again.
  void take_back_since(std::size_t outcomes_before) {
    const auto undone =
        std::ranges::stable_partition(outcomes_.begin() + static_cast<std::ptrdiff_t>(outcomes_before), outcomes_.end(),
                                      [](const Outcome& outcome) { return outcome.client.reference.empty(); });
    for (const Outcome& outcome : undone) {
      is_tried_[outcome.file] = false;
      references_.erase(outcome.client.reference);
    }
    outcomes_.erase(undone.begin(), undone.end());
  }

  // Whose file tells of a marriage that this one doesn't, and on which its years may rest. Unless the practice knows
  // this client, it brings this file along.
  std::optional<std::size_t> partner_to_come(std::size_t file) {
    const auto& [client, spouse] = people()[file];
    if (client.empty()) return std::nullopt;
    for (std::size_t other = 0; other < people_.size(); ++other) {
      const bool is_told_here = people_[other].client == spouse;
      if (!is_tried_[other] && !is_told_here && people_[other].spouse == client) return other;
    }
    return std::nullopt;
  }

  // The spouse's file tells by itself what still holds of the years that it has.
  void tell_or_wait(std::size_t file, const CouplesWarning& warning) {
    if (const auto spouse = warning.spouse.empty() ? std::nullopt : file_of(warning.spouse)) {
      waiting_.push_back({*spouse, file, warning});
    } else if (warning.still_holds()) {
      tell(file, "Warning: " + warning.text);
    }
  }
  void end_waiting_for(std::size_t spouse, const std::vector<int>& its_years) {
    for (const Waiting& each : waiting_) {
      const bool holds = each.spouse == spouse && std::ranges::count(its_years, each.warning.tax_year) == 0 &&
                         each.warning.still_holds();
      if (holds) tell(each.file, "Warning: " + each.warning.text);
    }
    std::erase_if(waiting_, [&](const Waiting& each) { return each.spouse == spouse; });
  }

  std::optional<std::size_t> file_of(const std::string& reference) {
    const auto found = std::ranges::find(people(), reference, &PeopleInFile::client);
    return found == people_.end() ? std::nullopt : std::optional<std::size_t>(found - people_.begin());
  }
  const std::vector<PeopleInFile>& people() {
    if (people_.empty()) std::ranges::transform(files_, std::back_inserter(people_), people_in);
    return people_;
  }
  static PeopleInFile people_in(const std::string& file) {
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(file, ignored)) return {};  // a pipe can't be read twice
    try {
      return people_in_client_file(file);
    } catch (const ClientFileError&) {
      return {};
    }
  }

  bool refuse(std::size_t file, const std::string& objection) {
    ++refused_;
    outcomes_.push_back({file, {}});
    outcomes_.back().client.warnings = {objection};
    return false;
  }
  void tell(std::size_t file, const std::string& text) {
    screen().end_progress();
    screen().message(files_[file], text);
  }

  struct Waiting {
    std::size_t spouse, file;
    CouplesWarning warning;
  };

  const std::vector<std::string>& files_;
  std::vector<bool> is_tried_;
  std::vector<PeopleInFile> people_;  // once somebody asks
  std::set<std::string> references_;  // of the clients imported
  std::vector<Outcome> outcomes_;     // not told yet
  std::vector<Waiting> waiting_;
  std::size_t refused_ = 0;
};

void import_files(FilesToImport& import, std::size_t count, WrittenTogether& together) {
  for (std::size_t file = 0; file < count; ++file) {
    together.before_next_file();
    import.import(file);
    screen().progress(static_cast<int>((file + 1) * 100 / count), strprintf("%zu of %zu files", file + 1, count));
  }
  together.write();
}

int print_words(const std::vector<std::string>& operands) {
  std::string topic;
  for (const std::string& operand : operands) topic += (topic.empty() ? "" : " ") + operand;
  const std::string words = topic.empty() ? list_of_words() : words_about(topic);
  if (words.empty()) throw std::runtime_error("no word of client files mentions \"" + topic + "\"");
  std::cout << words;
  return kDone;
}

}  // namespace

int import_clients(const Request& request) {
  if (request.options.contains("words")) return print_words(request.operands);
  if (request.operands.empty()) throw WrongRequest("import needs the files to import");
  make_practice();
  FilesToImport files(request.operands);
  WrittenTogether together([&] { files.tell_outcomes(); });
  screen().start_progress("Importing clients");
  try {
    import_files(files, request.operands.size(), together);
  } catch (const DataException& failure) {
    screen().end_progress();
    const std::size_t done = together.files_written();
    throw std::runtime_error(failure.what() + (done ? strprintf("\nThe import ended after the first %zu of %zu files; "
                                                                "those that weren't refused are imported.",
                                                                done, request.operands.size())
                                                    : "\nNothing was imported."));
  }
  screen().end_progress();
  std::cerr << files.imported() << (files.imported() == 1 ? " client" : " clients") << " imported";
  if (files.refused())
    std::cerr << ", " << files.refused() << (files.refused() == 1 ? " file" : " files") << " refused";
  std::cerr << "\n";
  return files.refused() ? kFailed : kDone;
}

int list_clients(const Request&) {
  constexpr std::size_t kReferences = 12, kNames = 40;
  for (const ClientOfPractice& client : clients_of_practice()) {
    const auto record = read_client(client.id);
    const std::string line = column(client.reference, kReferences) + column(record ? full_name(*record) : "", kNames) +
                             joined(years_of_client(client.id));
    std::cout << printable(strip_tail(line)) << "\n";
  }
  return kDone;
}

}  // namespace quay
