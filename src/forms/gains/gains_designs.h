#pragma once

#include "forms/core/return_print.h"

namespace quay::forms::gains {

void PrintCapitalGains1997Section(ReturnPrint& print);  // and 1998: two pages, and a schedule for many disposals
void PrintCapitalGains1999Section(ReturnPrint& print);  // four pages
void PrintCapitalGainsSection(ReturnPrint& print);      // from 2000: eight

}  // namespace quay::forms::gains
