#include "tests/support/client_year.h"

#include <gtest/gtest.h>

#include "engine/client/current_client.h"
#include "engine/output/box_notes.h"
#include "engine/output/form_year.h"
#include "records/main_return.h"
#include "records/session_files.h"
#include "taxdata/tax_data.h"

namespace quay {
namespace {

bool is_money(const Record& record, std::int32_t id) {
  for (std::size_t area = 0; area < record.area_count(); ++area) {
    if (const Field* field = record.layout(area).find(id)) return field->kind == FieldKind::Money;
  }
  return false;
}

}  // namespace

ClientYear::ClientYear(int tax_year) : tax_year_(tax_year) {
  reset_engine();
  SetReportTaxYear(tax_year);
  current_client().client_id = kClient;
  SetFacsformYear(tax_year);
  tax_data().Reset();
  AllocMainReturnAreas();
}

ClientYear::~ClientYear() {
  FreeMainReturnAreas();
  reset_engine();
}

void ClientYear::put(int type, std::int32_t a, std::int32_t b, FieldValues values) {
  practice_.put_year(tax_year_, {kClient, type, a, b}, values);
}

void ClientYear::run(const std::function<void()>& step) {
  OpenYearFile(tax_year_);
  step();
  CloseYearFile();
}

std::vector<std::string> ClientYear::warnings() const {
  constexpr int kWarningRecord = 126;
  std::vector<std::string> texts;
  walk_return_records(fac_layout_49200_491(), kClient, kWarningRecord, [&](const Key&, Record& warning) {
    texts.push_back(warning.text(49220));
    return true;
  });
  return texts;
}

std::vector<std::string> ClientYear::notes(int note_type) const {
  std::vector<std::string> lines;
  read_box_notes(note_type, 0, 0, [&](const BoxNoteLine& line) {
    lines.push_back(std::to_string(line.box_index) + ": " + line.text);
    return true;
  });
  return lines;
}

void expect_fields(const Record& record, FieldValues expected) {
  for (const FieldValue& value : expected) {
    SCOPED_TRACE("field " + std::to_string(value.id));
    if (value.is_text) {
      EXPECT_EQ(record.text(value.id), value.text);
    } else if (is_money(record, value.id)) {
      EXPECT_NEAR(record.amount(value.id), value.number, 0.00001);
    } else {
      EXPECT_EQ(record.integer(value.id), value.number);
    }
  }
}

}  // namespace quay
