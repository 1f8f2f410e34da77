#pragma once

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "records/file_manager.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"
#include "tests/support/client_year.h"
#include "worksheets/results.h"
#include "worksheets/worksheets.h"

namespace quay {

// A client's year as the steps before the worksheets leave it: fill the main return and the run's records, and work it
// out. The client is a man born in 1960 unless a test says otherwise.
class WorksheetYear : public ClientYear {
 public:
  explicit WorksheetYear(int tax_year) : ClientYear(tax_year) {
    CreateFileOpenClose(practice().directory(), true, "");
    current_client().client.gender = ClientRecord::kMale;
    current_client().client.date_of_birth = date_to_int(1, 6, 1960);
  }
  ~WorksheetYear() { FreeFileOpenClose(); }

  void fill_main_return(FieldValues values) {
    for (const FieldValue& value : values) main_return_areas().main_return.set_money(value.id, value.money);
  }
  void put_run_record(int type, const Layout& layout, FieldValues values, std::int32_t number = 0) {
    practice().put_return({kClient, type, number}, layout, values);
  }
  void work_out(double class_4 = 0) {
    run([=] { RunWorksheetComputation(class_4); });
  }

  template <typename Result>
  Result result() const {
    Result found;
    EXPECT_TRUE(read_result(found));
    return found;
  }
};

inline void expect_amount(const mm_buffer& amount, double expected) {
  EXPECT_NEAR(amount.amount, expected, 0.001);
}

}  // namespace quay
