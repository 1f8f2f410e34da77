#pragma once

#include <string>
#include <string_view>

namespace quay {

// Where the text first breaks the rules of JSON, and what is wrong there, for somebody who writes it by hand. Empty
// when its brackets, commas and quotation marks stand where they should.
std::string syntax_mistake(std::string_view text);

// What is wrong with an amount that is written as accounts print a loss: (5000) or –5000. Empty for any other.
std::string mistake_in_loss(std::string_view amount);

// 58000 for 58.000, as some write it abroad. Empty for any number that can't be meant so.
std::string without_points_between_thousands(std::string_view number);

}  // namespace quay
