#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <fstream>
#include <new>
#include <numeric>
#include <random>
#include <sstream>
#include <vector>

#include "platform/errors/errors.h"
#include "platform/records/checked_pages.h"
#include "platform/records/record_file.h"
#include "platform/report/report_writer.h"
#include "tests/support/process.h"
#include "tests/support/temporary_directory.h"

namespace quay {
namespace {

const Layout& amounts() {
  static const Layout layout("amounts", 1600, "1-160 160M at 0");
  return layout;
}

Record filled_with(int number) {
  Record record(amounts());
  for (const Field& field : amounts().fields()) record.set_money(field.id, number);
  return record;
}

// True when every field holds the number: the record is whole.
bool is_filled_with(const Record& record, int number) {
  for (const Field& field : amounts().fields()) {
    if (record.amount(field.id) != number) return false;
  }
  return true;
}

std::string contents(const std::filesystem::path& file) {
  std::ostringstream text;
  text << std::ifstream(file, std::ios::binary).rdbuf();
  return text.str();
}

class PracticeSafetyTest : public testing::Test {
 protected:
  void make_practice() {
    const auto keys = keys_from_text("u32@0 u32@4");
    ASSERT_EQ(create_practice(directory_.path(), {{"charges.ttl", true, 0, keys}, {"payments.ttl", true, 0, keys}}),
              status::Ok);
  }
  bool refuses_practice() {
    int open_status = status::Ok;
    EXPECT_EQ(open_record_file(directory_.path(), "charges.ttl", &open_status), nullptr);
    EXPECT_EQ(open_status, status::Damaged);
    ReportedErrors errors;
    BTError(nullptr, "", 3079);
    EXPECT_NE(errors.all()[0].text.find(file().string()), std::string::npos) << errors.all()[0].text;
    EXPECT_EQ(create_practice(directory_.path(), {{"charges.ttl", true, 0, keys_from_text("u32@0")}}), status::Damaged);
    return !HasFailure();
  }
  std::filesystem::path file() const { return directory_ / kPracticeFileName; }

  TemporaryDirectory directory_;
};

// Each writer's charge and payment of one number are one step, which it reports when it is finished.
void write_until_killed(const std::filesystem::path& directory, int writer, std::atomic<int>& finished) {
  const auto charges = open_record_file(directory, "charges.ttl"),
             payments = open_record_file(directory, "payments.ttl");
  while (charges && payments) {
    Transaction step(directory);
    const int number = finished + 1;
    charges->key = payments->key = {writer, number};
    if (step.begin_status() != status::Ok || charges->insert(filled_with(number)) != status::Ok ||
        payments->insert(filled_with(number)) != status::Ok || step.commit() != status::Ok) {
      return;
    }
    finished = number;
  }
}

void wait_for_change(const std::atomic<int>& number) {
  constexpr int kTries = 200'000;
  const int before = number;
  for (int i = 0; i < kTries && number == before; ++i) usleep(50);
}

TEST_F(PracticeSafetyTest, KilledWritersLoseNothingFinishedAndLeaveNothingHalf) {
  make_practice();
  constexpr int kWriters = 2, kRounds = 50;
  struct Shared {
    std::atomic<int> finished[kWriters];
  };
  void* memory = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  ASSERT_NE(memory, MAP_FAILED);
  Shared& shared = *new (memory) Shared{};
  std::mt19937 random(1);
  std::uniform_int_distribution<useconds_t> moment(0, 5'000);

  for (int round = 0; round < kRounds; ++round) {
    pid_t writers[kWriters];
    for (int writer = 0; writer < kWriters; ++writer) {
      writers[writer] = start_process([&] {
        write_until_killed(directory_.path(), writer, shared.finished[writer]);
        return 1;
      });
    }
    for (int writer = 0; writer < kWriters; ++writer) {
      wait_for_change(shared.finished[writer]);
      usleep(moment(random));
      kill(writers[writer], SIGKILL);
      ASSERT_EQ(exit_status(writers[writer]), -1) << "a writer gave up by itself";
    }
    for (int writer = 0; writer < kWriters; ++writer) {
      const int finished = shared.finished[writer];
      const auto charges = open_record_file(directory_.path(), "charges.ttl");
      const auto payments = open_record_file(directory_.path(), "payments.ttl");
      ASSERT_TRUE(charges && payments);
      Record charge(amounts()), payment(amounts());
      charges->key = {writer, finished};
      ASSERT_EQ(charges->read(op::Equal, &charge), status::Ok) << "a finished step is lost";
      // What follows is the step that the kill broke off: there whole, or not at all.
      int last = finished;
      while (charges->read(op::Greater, &charge) == status::Ok && charges->key[0] == writer) {
        last = charges->key[1];
        payments->key = charges->key;
        ASSERT_EQ(payments->read(op::Equal, &payment), status::Ok) << "half a step is there";
        ASSERT_TRUE(is_filled_with(charge, last) && is_filled_with(payment, last));
      }
      ASSERT_TRUE(ends_search(charges->last_status()) || charges->last_status() == status::Ok);
      shared.finished[writer] = last;
    }
  }
  munmap(memory, sizeof(Shared));
}

// From the journal, of which it knows all but the checksums.
TEST_F(PracticeSafetyTest, AnotherToolBringsBackWholePages) {
  make_practice();
  const pid_t writer = start_process([&] {
    const auto charges = open_record_file(directory_.path(), "charges.ttl");
    charges->key = {1, 1};
    if (charges->insert(filled_with(1)) != status::Ok) return 1;
    const Transaction step(directory_.path());
    constexpr int kMoreThanMemoryTakes = 2'000;  // so that the practice is written before the step ends
    for (int number = 2; number < kMoreThanMemoryTakes; ++number) {
      charges->key = {1, number};
      if (charges->insert(filled_with(number)) != status::Ok) return 1;
    }
    return raise(SIGKILL);
  });
  ASSERT_EQ(exit_status(writer), -1);

  sqlite3* other_tool = nullptr;
  sqlite3_open(file().c_str(), &other_tool);
  EXPECT_EQ(sqlite3_exec(other_tool, "SELECT * FROM files", nullptr, nullptr, nullptr), SQLITE_OK);
  sqlite3_close(other_tool);
  const auto charges = open_record_file(directory_.path(), "charges.ttl");
  ASSERT_TRUE(charges);
  charges->key = {1, 1};
  EXPECT_EQ(charges->read(op::Equal), status::Ok);
  EXPECT_EQ(charges->read(op::Greater), status::EndOfFile);
}

TEST_F(PracticeSafetyTest, OneOfTwoProcessesInsertsAKeyAndTheOtherHearsOfIt) {
  make_practice();
  constexpr int kKeys = 100;
  const auto insert_all = [&] {
    const auto file = open_record_file(directory_.path(), "charges.ttl");
    int inserted = 0;
    for (int number = 0; number < kKeys; ++number) {
      file->key = {1, number};
      const int result = file->insert(filled_with(number));
      if (result != status::Ok && result != status::Duplicate) return 255;
      inserted += result == status::Ok;
    }
    return inserted;
  };
  const pid_t one = start_process(insert_all), other = start_process(insert_all);
  EXPECT_EQ(exit_status(one) + exit_status(other), kKeys);
}

// Lets the other process take its next step.
class Signal {
 public:
  Signal() { EXPECT_EQ(pipe(ends_), 0); }
  void send() { EXPECT_EQ(write(ends_[1], "", 1), 1); }
  void wait() {
    char byte;
    EXPECT_EQ(read(ends_[0], &byte, 1), 1);
  }

 private:
  int ends_[2];
};

TEST_F(PracticeSafetyTest, JoinedReadsSeeOneStateUntilOthersMayWrite) {
  make_practice();
  Signal write, wrote, look;
  const pid_t other = start_process([&] {
    const auto file = open_record_file(directory_.path(), "charges.ttl");
    write.wait();
    file->key = {1, 2};
    const int written = file->insert(filled_with(2));
    wrote.send();
    look.wait();
    file->key = {1, 3};
    return written + file->read(op::Equal);
  });
  const JoinedReads joined(directory_.path());
  const auto file = open_record_file(directory_.path(), "charges.ttl");
  const auto read = [&](int number) {
    file->key = {1, number};
    return file->read(op::Equal);
  };
  EXPECT_EQ(read(2), status::NotFound);
  write.send();
  usleep(20'000);
  EXPECT_EQ(read(2), status::NotFound);
  {
    const OthersMayWrite meanwhile;
    read(2);  // holds nobody up
    wrote.wait();
  }
  EXPECT_EQ(read(2), status::Ok);

  file->key = {1, 3};
  EXPECT_EQ(file->insert(filled_with(3)), status::Ok);
  look.send();
  EXPECT_EQ(exit_status(other), status::Ok) << "an own write is made at once";
}

TEST_F(PracticeSafetyTest, JoinedReadsFindABackupThatWasPutBackMeanwhile) {
  make_practice();
  const std::filesystem::path backup = directory_ / "backup";
  std::filesystem::copy(file(), backup);
  const auto charge = [&](auto use) {
    const auto charges = open_record_file(directory_.path(), "charges.ttl");
    charges->key = {1, 2};
    return use(*charges);
  };
  const auto read = [](RecordFile& charges) { return charges.read(op::Equal); };
  EXPECT_EQ(charge([](RecordFile& charges) { return charges.insert(filled_with(2)); }), status::Ok);

  const JoinedReads joined(directory_.path());
  EXPECT_EQ(charge(read), status::Ok);
  {
    const OthersMayWrite meanwhile;
    std::filesystem::rename(backup, file());
  }
  EXPECT_EQ(charge(read), status::NotFound);
}

TEST_F(PracticeSafetyTest, NobodyWaitsForTheReaderOfAReport) {
  make_practice();
  const std::filesystem::path pipe = directory_ / "pipe";
  ASSERT_EQ(mkfifo(pipe.c_str(), S_IRWXU), 0);
  Signal write;
  const pid_t reader = start_process([&] {
    const auto file = open_record_file(directory_.path(), "charges.ttl");
    write.wait();
    file->key = {1, 2};
    const int written = file->insert(filled_with(2));
    return written + contents(pipe).empty();
  });
  const JoinedReads joined(directory_.path());
  const auto file = open_record_file(directory_.path(), "charges.ttl");
  file->key = {1, 2};
  EXPECT_EQ(file->read(op::Equal), status::NotFound);
  write.send();
  rp_openVV({"Charges", false, {ReportFormat::kText, pipe}});
  rp_print("None\n");
  EXPECT_TRUE(rp_close());
  EXPECT_EQ(exit_status(reader), status::Ok);
}

TEST_F(PracticeSafetyTest, NumbersAreUniqueOverAllProcesses) {
  make_practice();
  constexpr int kNumbers = 50, kProcesses = 3;
  const auto draw = [&] {
    for (int i = 0; i < kNumbers; ++i) {
      if (next_sequence_number(directory_.path(), 1) == 0) return 1;
    }
    return 0;
  };
  std::vector<pid_t> processes;
  for (int i = 0; i < kProcesses; ++i) processes.push_back(start_process(draw));
  for (const pid_t process : processes) EXPECT_EQ(exit_status(process), 0);
  EXPECT_EQ(next_sequence_number(directory_.path(), 1), kNumbers * kProcesses + 1);
}

TEST_F(PracticeSafetyTest, StepThatADiskCantTakeLeavesNothingBehind) {
  make_practice();
  EXPECT_EQ(exit_status(start_process([&] {
              signal(SIGXFSZ, SIG_IGN);
              const rlimit a_megabyte{1 << 20, 1 << 20};
              setrlimit(RLIMIT_FSIZE, &a_megabyte);
              const auto file = open_record_file(directory_.path(), "charges.ttl");
              Transaction step(directory_.path());
              int number = 0;
              do {
                file->key = {1, ++number};
              } while (file->insert(filled_with(number)) == status::Ok && number < 5'000);
              if (file->last_status() == status::Ok) return 100;
              file->key = {2, 1};  // what comes after the failure isn't done on its own
              if (file->insert(Record(amounts())) == status::Ok) return 101;
              return step.commit() == status::Ok ? 102 : 0;
            })),
            0);
  EXPECT_EQ(open_record_file(directory_.path(), "charges.ttl")->read(op::Greater), status::EndOfFile);
}

TEST_F(PracticeSafetyTest, WhatIsNoPracticeIsNamedAndLeftAlone) {
  const auto foreign_database = [&] {
    sqlite3* database = nullptr;
    sqlite3_open(file().c_str(), &database);
    sqlite3_exec(database, "CREATE TABLE recipes(name); INSERT INTO recipes VALUES('soup')", nullptr, nullptr, nullptr);
    sqlite3_close(database);
  };
  const auto text = [&] { std::ofstream(file()) << std::string(5000, 'x'); };
  const auto damaged = [&] {
    make_practice();
    std::fstream practice(file(), std::ios::in | std::ios::out | std::ios::binary);
    practice.seekp(100);
    practice << std::string(4000, '\xEE');
  };
  const auto newer = [&] {
    make_practice();
    sqlite3* database = nullptr;
    sqlite3_open(file().c_str(), &database);
    sqlite3_exec(database, "PRAGMA user_version = 99", nullptr, nullptr, nullptr);
    sqlite3_close(database);
  };
  const std::function<void()> makers[] = {foreign_database, text, damaged, newer};
  for (const auto& make : makers) {
    make();
    const std::string before = contents(file());
    EXPECT_EQ(exit_status(start_process([&] { return refuses_practice() ? 0 : 1; })), 0);
    EXPECT_EQ(contents(file()), before);
    std::filesystem::remove(file());
  }
}

TEST_F(PracticeSafetyTest, DamageFoundWhileReadingIsAFailureAndNoEnd) {
  make_practice();
  {
    const auto file = open_record_file(directory_.path(), "charges.ttl");
    for (int number = 1; number <= 20; ++number) {
      file->key = {1, number};
      ASSERT_EQ(file->insert(filled_with(number)), status::Ok);
    }
  }
  constexpr std::size_t kPage = 4096;
  const std::size_t end = std::filesystem::file_size(file());
  std::fstream practice(file(), std::ios::in | std::ios::out | std::ios::binary);
  for (std::size_t page = 10 * kPage; page < end; page += kPage) {
    practice.seekp(static_cast<std::streamoff>(page));
    practice << std::string(kPage, '\xEE');
  }
  practice.close();
  EXPECT_EQ(exit_status(start_process([&] {
              const auto file = open_record_file(directory_.path(), "charges.ttl");
              file->key = {1};
              Record record(amounts());
              while (file->read(op::Greater, &record) == status::Ok) {
              }
              return file->last_status();
            })),
            status::Damaged);
}

TEST_F(PracticeSafetyTest, SQLitesOwnBackupIsAPractice) {
  make_practice();
  const TemporaryDirectory copy;
  sqlite3 *from = nullptr, *to = nullptr;
  sqlite3_open(file().c_str(), &from);
  sqlite3_open((copy / kPracticeFileName).c_str(), &to);
  sqlite3_backup* backup = sqlite3_backup_init(to, "main", from, "main");
  EXPECT_EQ(sqlite3_backup_step(backup, -1), SQLITE_DONE);
  sqlite3_backup_finish(backup);
  sqlite3_close(from);
  sqlite3_close(to);
  EXPECT_TRUE(record_file_exists(copy.path(), "charges.ttl"));
}

// SQLite deletes what a journal names as the common one of several databases.
TEST_F(PracticeSafetyTest, APlantedJournalDeletesNothing) {
  make_practice();
  const std::filesystem::path others = directory_ / "others";
  std::ofstream(others) << "a colleague's file";
  const auto big_endian = [](std::size_t number) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    return bytes;
  };
  constexpr std::size_t kSector = 512, kLockedByte = 0x40000000;
  const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7", name = others;
  std::string head = magic + big_endian(0) + big_endian(1) +
                     big_endian(std::filesystem::file_size(file()) / kPageSize) + big_endian(kSector) +
                     big_endian(kPageSize);
  head.resize(kSector);
  const std::size_t sum = std::accumulate(name.begin(), name.end(), std::size_t{0});
  std::ofstream(file().string() + "-journal", std::ios::binary)
      << head << big_endian(kLockedByte / kPageSize + 1) << name << big_endian(name.size()) << big_endian(sum) << magic;
  EXPECT_EQ(exit_status(start_process([&] {
              record_file_exists(directory_.path(), "charges.ttl");
              return record_file_exists(directory_.path(), "charges.ttl") ? 0 : 1;
            })),
            0);
  EXPECT_TRUE(std::filesystem::exists(others));
}

TEST_F(PracticeSafetyTest, SomebodyElsesLinkLeadsIntoNoPractice) {
  make_practice();
  const auto status_through_links_of = [&](uid_t owner) {
    const TemporaryDirectory other;
    std::filesystem::create_symlink(file(), other / kPracticeFileName);
    std::filesystem::create_directory_symlink(directory_.path(), other / "practice");
    std::vector<int> answers;
    for (const auto& [link, directory] :
         {std::pair(other / kPracticeFileName, other.path()), std::pair(other / "practice", other / "practice")}) {
      if (lchown(link.c_str(), owner, getgid()) != 0) return answers;
      open_record_file(directory, "charges.ttl", &answers.emplace_back());
    }
    return answers;
  };
  const std::vector<int> opened = {status::Ok, status::Ok}, refused = {status::NoRight, status::NoRight};
  EXPECT_EQ(status_through_links_of(getuid()), opened);

  if (getuid() != 0) GTEST_SKIP() << "Only root can make somebody else's link.";
  constexpr uid_t kNobody = 65534;
  EXPECT_EQ(status_through_links_of(kNobody), refused) << "while the practice is open";
  EXPECT_NE(failure_reason(status::NoRight).find(" is a link that "), std::string::npos);
  EXPECT_EQ(exit_status(start_process([&] { return status_through_links_of(kNobody) == refused ? 0 : 1; })), 0);
}

TEST_F(PracticeSafetyTest, ADamagedRecordIsNoneOfZeros) {
  make_practice();
  const auto charges = open_record_file(directory_.path(), "charges.ttl");
  charges->key = {1};
  ASSERT_EQ(charges->insert(filled_with(5)), status::Ok);
  sqlite3* database = nullptr;
  sqlite3_open_v2(file().c_str(), &database, SQLITE_OPEN_READWRITE, checked_pages_layer());
  sqlite3_exec(database, "UPDATE \"charges.ttl\" SET data = substr(data, 1, 100)", nullptr, nullptr, nullptr);
  sqlite3_close(database);
  Record record(amounts());
  EXPECT_EQ(charges->read(op::Equal, &record), status::Damaged);
}

TEST_F(PracticeSafetyTest, WithoutRightsThereIsAStatusAndTheFileIsNamed) {
  umask(022);
  make_practice();
  EXPECT_EQ(std::filesystem::status(file()).permissions(), std::filesystem::perms(0660));
  std::filesystem::permissions(directory_.path(), std::filesystem::perms(0755));
  constexpr uid_t kNobody = 65534;
  const int result = exit_status(start_process([&] {
    if (getuid() == 0) {
      if (setgid(kNobody) != 0 || setuid(kNobody) != 0) return 100;
    } else {
      std::filesystem::permissions(file(), std::filesystem::perms::none);
    }
    int open_status = status::Ok;
    if (open_record_file(directory_.path(), "charges.ttl", &open_status)) return 101;
    ReportedErrors errors;
    BTError(nullptr, "", 3079);
    return errors.all()[0].text.find(file().string()) == std::string::npos ? 102 : open_status;
  }));
  EXPECT_EQ(result, status::NoRight);
}

}  // namespace
}  // namespace quay
