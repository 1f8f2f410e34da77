#include "platform/forms/box_size.h"

#include "platform/errors/errors.h"
#include "platform/text/text.h"

namespace quay {
namespace {

using Format = taxi_b::Format;

int whole(double measure) {
  return static_cast<int>(measure);
}

int decimal_places(const Format& format) {
  const std::size_t at = format.text.find("de:");
  const char digit = at == std::string::npos ? 0 : format.text[at + 3];
  return digit >= '0' && digit <= '9' ? digit - '0' : 2;
}

int characters_of(const taxi_b& box, const taxi_b::Fill& fill, const Format& format) {
  constexpr double kCentimetresOfInch = 2.54;
  const int places = decimal_places(format);
  const bool is_money = format.flags & Format::kMoney, has_reserve = format.flags & Format::kWidthReserve;
  if (format.flags & Format::kFixedSize) return format.columns + (is_money ? places + 1 : 0);
  if (is_money && places + format.columns == 0) return 0;

  int width = whole(box.width) - whole(box.margin * 2) - whole(fill.inset_across);
  if (has_reserve) width += whole(box.margin) - whole(format.width_reserve);
  if (is_money) width = whole(format.columns * (box.width - format.figure_reserve) / (places + format.columns));
  return whole(width / kCentimetresOfInch) * whole(fill.pitch) + (is_money ? places : has_reserve ? places + 1 : 0);
}

int lines_of(const taxi_b& box, const taxi_b::Fill& fill, const Format& format) {
  if (format.flags & Format::kFixedSize) return 1;
  if (format.flags & Format::kFixedLines) return format.lines;
  const int below_first = whole(box.height) - whole(box.margin * 2) - whole(fill.inset_down) - whole(fill.font_height);
  const int line_height = whole(fill.line_gap) + whole(fill.font_height);
  return below_first < 1 || line_height < 1 ? 0 : below_first / line_height + 1;
}

}  // namespace

void els_taxi_boxsize(taxi_b* box, short fill, short* lines, short* characters) noexcept {
  if (!box || !lines || !characters) return exgen_error(0, "There is no box, or no place for its size");
  if (fill < 0 || fill >= std::ssize(box->fills)) return;
  const taxi_b::Fill& chosen = box->fills[static_cast<std::size_t>(fill)];
  const Format format = box->format.value_or(Format());
  *lines = static_cast<short>(lines_of(*box, chosen, format));
  *characters = static_cast<short>(characters_of(*box, chosen, format));
  if (*lines > 0 && *characters > 0) return;
  *lines = *characters = 0;
  exgen_error(
      0,
      strprintf("box->id: %d\nbox->page: %d\nfill->id: %d\nThis box has either 0 lines or 0 columns and needs fixing",
                box->id, box->page, box->fill_id));
}

}  // namespace quay
