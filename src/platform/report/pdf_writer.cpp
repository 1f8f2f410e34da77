#include <cairo-pdf.h>
#include <pango/pangocairo.h>

#include <algorithm>
#include <stdexcept>

#include "platform/report/report_pages.h"
#include "platform/text/text.h"

namespace quay {
namespace {

constexpr double kShortSide = 595.28, kLongSide = 841.89;  // A4, in points
constexpr double kLineHeight = 12.25;
constexpr double kDescent = 0.28;  // of a line, below its letters' feet

struct Colour {
  double red, green, blue;
};
constexpr Colour kInk{0.1, 0.1, 0.12}, kTitleInk{0.1, 0.2, 0.36}, kQuietInk{0.4, 0.4, 0.43}, kPaleInk{0.62, 0.62, 0.66};

struct Type {
  int attribute;
  double points;
  double space_before;  // in lines
  PangoWeight weight;
  Colour colour;
  const char* family = "Noto Sans";
};

constexpr double kPoints = 9;
constexpr Type kPlain{10, kPoints, 0, PANGO_WEIGHT_NORMAL, kInk};
constexpr Type kTypes[] = {
    {2, kPoints, 0, PANGO_WEIGHT_BOLD, kInk},
    {3, kPoints, 0, PANGO_WEIGHT_BOLD, kInk},
    {11, kPoints, 0, PANGO_WEIGHT_BOLD, kInk},
    {12, 10.5, 0.25, PANGO_WEIGHT_BOLD, kTitleInk},
    {13, kPoints, 0, PANGO_WEIGHT_BOLD, kInk},
    {32, 14, 0.25, PANGO_WEIGHT_BOLD, kTitleInk},
    {41, 10.5, 0.25, PANGO_WEIGHT_BOLD, kTitleInk},
    {42, 12, 0.75, PANGO_WEIGHT_BOLD, kTitleInk},
    {43, kPoints, 0, PANGO_WEIGHT_BOLD, kTitleInk},
    {51, kPoints, 0, PANGO_WEIGHT_BOLD, kInk},
    {kTyped, kPoints, 0, PANGO_WEIGHT_NORMAL, kInk, "DejaVu Sans Mono"},
    {kTypedPale, kPoints, 0, PANGO_WEIGHT_NORMAL, kPaleInk, "DejaVu Sans Mono"},
};

const Type& type_of(int attribute) {
  const auto* found = std::ranges::find(kTypes, attribute, &Type::attribute);
  return found == std::end(kTypes) ? kPlain : *found;
}

struct Release {
  void operator()(PangoContext* context) const { g_object_unref(context); }
  void operator()(PangoLayout* layout) const { g_object_unref(layout); }
  void operator()(PangoFontDescription* font) const { pango_font_description_free(font); }
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
  void operator()(cairo_t* canvas) const { cairo_destroy(canvas); }
  void operator()(cairo_font_options_t* options) const { cairo_font_options_destroy(options); }
};
template <typename T>
using Owned = std::unique_ptr<T, Release>;

// Sets single lines of text. The widths are those of the printed page, whatever a screen would round them to.
class Typesetter {
 public:
  Typesetter() : context_(pango_font_map_create_context(pango_cairo_font_map_get_default())) {
    const Owned<cairo_font_options_t> options(cairo_font_options_create());
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context_.get(), options.get());
    pango_cairo_context_set_resolution(context_.get(), 72);
    pango_context_set_round_glyph_positions(context_.get(), false);
    layout_.reset(pango_layout_new(context_.get()));
    pango_layout_set_single_paragraph_mode(layout_.get(), true);
  }

  PangoLayout* set(std::string_view text, const Type& type, double size) const {
    const Owned<PangoFontDescription> font(pango_font_description_from_string(type.family));
    pango_font_description_set_weight(font.get(), type.weight);
    pango_font_description_set_absolute_size(font.get(), type.points * size * PANGO_SCALE);
    pango_layout_set_font_description(layout_.get(), font.get());
    pango_layout_set_text(layout_.get(), text.data(), static_cast<int>(text.size()));
    return layout_.get();
  }

  double width(std::string_view text, const Type& type) const {
    int width = 0;
    pango_layout_get_size(set(text, type, 1), &width, nullptr);
    return static_cast<double>(width) / PANGO_SCALE;
  }

 private:
  Owned<PangoContext> context_;
  Owned<PangoLayout> layout_;
};

class PdfWriter : public PageWriter, private Typography {
 public:
  explicit PdfWriter(const ReportBlock& report)
      : title_(report.title),
        places_(report.wide ? kWidePagePlaces : kPagePlaces),
        width_(report.wide ? kLongSide : kShortSide),
        height_(report.wide ? kShortSide : kLongSide),
        side_margin_(report.wide ? 44 : 50),
        lines_(report.wide ? 42 : 62) {}

  double page_height() const override { return lines_; }
  std::vector<Line> lines_of(const Row& row) const override { return lay_out(row, *this); }

  std::string write(const std::vector<Page>& pages) const override {
    std::string file;
    const Owned<cairo_surface_t> surface(cairo_pdf_surface_create_for_stream(append, &file, width_, height_));
    cairo_pdf_surface_restrict_to_version(surface.get(), CAIRO_PDF_VERSION_1_4);  // later ones may hide the creator
    cairo_pdf_surface_set_metadata(surface.get(), CAIRO_PDF_METADATA_TITLE, title_.c_str());
    cairo_pdf_surface_set_metadata(surface.get(), CAIRO_PDF_METADATA_CREATOR, kPdfCreator);
    {
      const Owned<cairo_t> canvas(cairo_create(surface.get()));
      for (std::size_t i = 0; i < pages.size(); ++i) {
        draw(canvas.get(), pages[i]);
        if (!pages[i].prints_its_number)
          draw_number(canvas.get(), strprintf("Page %zu of %zu", i + 1, pages.size()), pages[i].foot.back());
        cairo_show_page(canvas.get());
      }
    }
    cairo_surface_finish(surface.get());
    const cairo_status_t status = cairo_surface_status(surface.get());
    if (status != CAIRO_STATUS_SUCCESS) throw std::runtime_error(cairo_status_to_string(status));
    return file;
  }

 private:
  static cairo_status_t append(void* file, const unsigned char* data, unsigned length) {
    static_cast<std::string*>(file)->append(reinterpret_cast<const char*>(data), length);
    return CAIRO_STATUS_SUCCESS;
  }

  double page_width() const override { return places_; }
  bool fits_page() const override { return true; }
  double text_width(std::string_view text, int attribute) const override {
    return typesetter_.width(text, type_of(attribute)) / place_width();
  }
  double text_height(int attribute) const override { return type_of(attribute).points / kPoints; }
  double space_before(int attribute) const override { return type_of(attribute).space_before; }
  double rule_height() const override { return 0.4; }
  double blank_height() const override { return 0.75; }
  double space_before_frame() const override { return 0.15; }
  double bars_height() const override { return 3; }

  double place_width() const { return (width_ - 2 * side_margin_) / places_; }
  double x_of(double place) const { return side_margin_ + place * place_width(); }
  double top() const { return (height_ - lines_ * kLineHeight) / 2; }
  double bottom() const { return height_ - top(); }

  void draw(cairo_t* canvas, const Page& page) const {
    double y = top();
    for (const auto* part : {&page.head, &page.body})
      for (const Line& line : *part) draw(canvas, line, y);
    y = bottom();
    for (const Line& line : page.foot) y -= line.height * kLineHeight;
    for (const Line& line : page.foot) draw(canvas, line, y);
  }

  void draw(cairo_t* canvas, const Line& line, double& y) const {
    const double middle = y + line.height * kLineHeight / 2;
    y += line.height * kLineHeight;
    for (const PlacedText& text : line.texts)
      draw(canvas, text.text, type_of(text.attribute), line.type_size, x_of(text.left), y - kDescent * kLineHeight);
    for (const PlacedRule& rule : line.rules) draw(canvas, rule, middle);
    for (const PlacedFrame& frame : line.frames)
      draw(canvas, frame, y - (frame.is_first ? 1 : line.height) * kLineHeight, y);
    draw_bars(canvas, line.bars, y);
  }

  void draw(cairo_t* canvas, const PlacedFrame& frame, double top, double bottom) const {
    constexpr double kPadding = 2.5;
    const double left = x_of(frame.left) - kPadding, right = x_of(frame.left + frame.width) + kPadding;
    const auto stroke = [canvas](double x1, double y1, double x2, double y2) {
      cairo_move_to(canvas, x1, y1);
      cairo_line_to(canvas, x2, y2);
    };
    cairo_set_source_rgb(canvas, kPaleInk.red, kPaleInk.green, kPaleInk.blue);
    cairo_set_line_width(canvas, 0.5);
    stroke(left, top, left, bottom);
    stroke(right, top, right, bottom);
    if (frame.is_first) stroke(left, top, right, top);
    if (frame.is_last) stroke(left, bottom, right, bottom);
    cairo_stroke(canvas);
  }

  // The page's margin is the quiet zone before them.
  void draw_bars(cairo_t* canvas, const std::vector<int>& widths, double bottom) const {
    constexpr double kModule = 1, kHeight = 2.5 * kLineHeight;
    double x = x_of(0);
    for (std::size_t i = 0; i < widths.size(); x += widths[i++] * kModule) {
      if (i % 2 != 0) continue;
      cairo_set_source_rgb(canvas, 0, 0, 0);
      cairo_rectangle(canvas, x, bottom - kHeight, widths[i] * kModule, kHeight);
      cairo_fill(canvas);
    }
  }

  void draw(cairo_t* canvas, std::string_view text, const Type& type, double size, double x, double y) const {
    cairo_set_source_rgb(canvas, type.colour.red, type.colour.green, type.colour.blue);
    cairo_move_to(canvas, x, y);
    pango_cairo_show_layout_line(canvas, pango_layout_get_line_readonly(typesetter_.set(text, type, size), 0));
  }

  void draw(cairo_t* canvas, const PlacedRule& rule, double y) const {
    cairo_set_source_rgb(canvas, kInk.red, kInk.green, kInk.blue);
    cairo_set_line_width(canvas, 0.6);
    for (double offset : {-1.0, 1.0}) {
      if (rule.rule == Rule::kSingle) offset = 0;
      cairo_move_to(canvas, x_of(rule.left), y + offset);
      cairo_line_to(canvas, x_of(rule.left + rule.width), y + offset);
    }
    cairo_stroke(canvas);
  }

  // In the middle of the last line, or below it when that is taken.
  void draw_number(cairo_t* canvas, const std::string& number, const Line& last) const {
    constexpr Type kNumber{0, 8, 0, PANGO_WEIGHT_NORMAL, kQuietInk};
    const double width = typesetter_.width(number, kNumber);
    const double left = (width_ - width) / 2;
    const bool taken = std::ranges::any_of(last.texts, [&](const PlacedText& text) {
      return x_of(text.left) < left + width && left < x_of(text.left + text.width);
    });
    draw(canvas, number, kNumber, 1, left, bottom() + (taken ? kLineHeight : 0) - kDescent * kLineHeight);
  }

  std::string title_;
  double places_;
  double width_;
  double height_;
  double side_margin_;
  double lines_;
  Typesetter typesetter_;
};

}  // namespace

std::unique_ptr<PageWriter> pdf_writer(const ReportBlock& report) {
  return std::make_unique<PdfWriter>(report);
}

}  // namespace quay
