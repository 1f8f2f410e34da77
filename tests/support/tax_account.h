#pragma once

#include "records/tax_account.h"
#include "tests/support/practice.h"

namespace quay {

// Fills the tax account of a client with transactions and with what was paid of them.
class TestAccount {
 public:
  TestAccount(Practice& practice, std::int32_t client) : practice_(practice), client_(client) {}

  void put(std::int32_t number, int type, int tax_year, double amount) {
    const DayNumber due = date_to_int(31, 1, tax_year);
    practice_.put("KELP4002.TTL", {1, client_, due, number, type, tax_year}, fac_layout_1_124(), {{102, amount}});
  }

  void allocate(std::int32_t charge, std::int32_t payment, double amount) {
    RawRecord allocation(85);
    allocation.put_long(0, charge);
    allocation.put_long(4, payment);
    allocation.put_byte(8, 1);
    allocation.put_long(9, client_);
    allocation.put_real(13, amount);
    practice_.put_raw("KELP4003.TTL", allocation);
  }

 private:
  Practice& practice_;
  std::int32_t client_;
};

}  // namespace quay
