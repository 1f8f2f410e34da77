#include "worksheets/gains_bands.h"

#include "engine/client/current_client.h"
#include "records/layouts.h"
#include "records/session_files.h"

namespace quay {

void GainsBandWriter::write(std::string_view name, double percent, const mm_buffer& gains, const mm_buffer& tax) {
  Record band(fac_layout_41000_118());
  band.set_integer(41000, ++number_);
  band.set_real(41001, percent);
  band.set_money(41006, gains);
  band.set_money(41007, tax);
  band.set_text(41008, name);
  write_return_record(band, current_client().client_id, 39, number_);
}

}  // namespace quay
