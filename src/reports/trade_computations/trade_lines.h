#pragma once

#include <string>
#include <string_view>

#include "platform/records/key.h"
#include "platform/records/record.h"
#include "platform/report/report_writer.h"
#include "records/clients.h"
#include "trading/trades.h"

// What the parts of the trade computations share. Each line selects the columns that it needs.

namespace quay::trade_report {

inline constexpr int kInner = 1001, kOuter = 1002;
inline constexpr int kPartTitle = 42, kSubtitle = 43;
inline constexpr RP_COLUMN kFigureColumns[] = {{1000, 40, 5}, {kInner, 12, 5, 10, 2, 4}, {kOuter, 12, 0, 10, 2, 4}};

inline constexpr std::string_view kWhole = "de:0 ne:br ro:ne co:ye";
inline constexpr std::string_view kWholeWithSign = "de:0 ne:br ro:ne co:ye cs:uk";
inline constexpr std::string_view kWithPence = "de:2 ne:br ro:ne co:ye";

void text(std::string_view line, int attribute = 10);
void title(std::string_view line, int attribute);  // after a blank line
void line(std::string_view caption, int column, const mm_buffer& figure, std::string_view format = kWhole);
void rule(std::initializer_list<int> columns);
void double_rule(std::initializer_list<int> columns);
void blank_line();
std::string dates_text(const Period& period);

// A basis period as the run left it.
struct PrintedBasisPeriod {
  const Trade& trade;
  int tax_year;
  bool is_partnership;  // in this basis period
  Record business;      // trade_page, or partnership_page
  Key key;
  Record page;  // basis_period_page

  std::int32_t client_id() const { return trade.client().id; }
  std::int32_t sequence() const { return key[4]; }
  Period dates() const;
  bool is_transition() const;
};

// Each prints how the profit of the basis period is made up, and answers it.
mm_buffer PrintCurrentYearBasisPeriod(const PrintedBasisPeriod& basis);
mm_buffer PrintPriorYearBasisPeriod(const PrintedBasisPeriod& basis);
mm_buffer PrintTransitionRulesBasisPeriod(const PrintedBasisPeriod& basis);

void PrintClass4NicBlock(int tax_year);
void PrintClass2NicBlock(const PMCO_INT_REF& client, int tax_year);

class OnOnePage {
 public:
  OnOnePage() { rp_bufferon(); }
  ~OnOnePage() { rp_bufferoff(); }
  OnOnePage(const OnOnePage&) = delete;
  OnOnePage& operator=(const OnOnePage&) = delete;
};

}  // namespace quay::trade_report
