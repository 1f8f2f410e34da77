#pragma once

#include <string>
#include <vector>

#include "platform/forms/form_box.h"

// The pages of a form: numbered boxes with captions, under headings. They are set by rule, one line below the other,
// and printed on the open report, so no box can lie on another.
namespace quay {

inline constexpr int kFormPlaces = 100;  // characters across a page
inline constexpr int kWidestBox = kFormPlaces - 2;

enum class BoxKind { kMoney, kTick, kDate, kInteger, kNumber, kText };
inline constexpr const char* kTickMark = "X";

struct FormBox {
  BoxKind kind = BoxKind::kMoney;
  std::string label;  // its number on the form; may be empty
  std::string caption;
  int lines = 1;
  int width = 0;
  int column = 0;  // of a grid
  std::vector<BoxValue> values = {};

  BOX_ENTRY entry();                         // for the box writers; valid while the box stays where it is
  std::string text(std::size_t line) const;  // as printed
};
int usual_width(BoxKind kind);

struct FormBlock {
  enum Arrangement {
    kList,  // a box on each line
    kGrid,  // a box stands beside the one before it when its column is further right
    kTable  // every box is a column with its caption on top; what is too wide for the page goes on below
  };
  std::string heading;
  Arrangement arrangement = kList;
  std::vector<std::string> column_headings = {};  // of a grid
  std::vector<FormBox> boxes = {};
};

struct FormPage {
  int number = 0;
  std::vector<FormBlock> blocks = {};
  std::vector<int> barcode = {};  // above the blocks
};

// What keeps the page from being printed well, in words. None for a sound page.
std::vector<std::string> layout_faults(const FormPage& page);

// Prints the page's body. What a sheet of paper can't take goes on on the next.
void taxi(const FormPage& page);

}  // namespace quay
