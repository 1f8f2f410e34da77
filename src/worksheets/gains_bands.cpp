#include "worksheets/gains_bands.h"

#include "engine/client/current_client.h"
#include "records/fields/capital_gains.h"
#include "records/session_files.h"

namespace quay {

void GainsBandWriter::write(std::string_view name, double percent, const mm_buffer& gains, const mm_buffer& tax) {
  using namespace tax_band;
  Record band(tax_band::layout());
  band.set_integer(kNumber, ++number_);
  band.set_real(kPercent, percent);
  band.set_money(kGains, gains);
  band.set_money(kTaxOnGains, tax);
  band.set_text(kName, name);
  write_return_record(band, current_client().client_id, tax_band::kRecord, number_);
}

}  // namespace quay
