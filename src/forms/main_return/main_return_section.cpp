#include "engine/client/current_client.h"
#include "forms/main_return/notes.h"
#include "forms/main_return/pages.h"
#include "forms/sections.h"
#include "records/fields/main_return.h"
#include "records/main_return.h"
#include "records/session_files.h"

namespace quay::forms {
namespace {

using namespace main_return;
using enum ReturnPage;

const PagePart kParts[] = {
    {1, MainReturn1, kFrontRows},
    {2, MainReturn2, kFurtherPagesRows},
    {3, SavingsQuestion10, kSavingsRows},
    {4, PensionsQuestion11, kPensionsRows},
    {4, PensionsBox11_14, kPensionPayersRows},
    {4, OtherIncomeQuestion12, kPolicyGainsRows},
    {4, OtherIncomeQuestion13, kOtherIncomeRows},
    {5, PensionContributionsQuestion14, kContributionsRows},
    {5, ReliefsQuestion15, kReliefsRows},
    {5, ReliefsQuestion15, kGivingRows, 2003},

    {6, MainReturn6, kAllowancesRows1997, 1997, 2000},
    {6, MainReturn6, kAllowancesRows2001, 2001},
    {6, MainReturn6, kChildrensCreditRows, 2002, 2003},
    {6, MainReturn6, kTransferRows},

    {7, TaxCalculationQuestion18, kTaxCalculationRows},
    {7, TaxCalculationQuestion18, kDonationRows, 2004},
    {7, TaxCalculationQuestion18, kRepaymentRows, 1997, 2003},
    {8, TaxCalculationQuestion18, kRepaymentRows, 2004},
    {7, TaxCalculationQuestion18, kRefundRows, 1997, 2001},
    {8, TaxCalculationQuestion18, kRefundRows, 2002},
    {8, TaxCalculationQuestion18, kPersonalDetailsRows},

    {8, MainReturn8, kOtherInformationRows, 1997, 2001},
    {8, MainReturn8, kInformationRows1997, 1997, 2001},
    {8, MainReturn8, kDeclarationRows, 1997, 2001},
    {9, MainReturn8, kOtherInformationRows, 2002},
    {9, MainReturn8, kInformationRows2002, 2002, 2004},
    {10, MainReturn8, kContinuationRows, 2002},
    {10, MainReturn8, kDeclarationRows, 2002},
};

void PrintMainReturnSection(ReturnPrint& print) {
  Record figures = empty_main_return();
  read_return_record(figures, current_client().client_id, main_return_page::kRecord);
  Form form = print.form();
  fill_front(form);
  fill_further_pages(form[MainReturn2], figures);
  fill_income(form, figures);
  fill_reliefs(form, figures);
  fill_allowances(form[MainReturn6]);
  fill_tax_calculation(form[TaxCalculationQuestion18]);
  fill_repayment(form[TaxCalculationQuestion18]);
  fill_personal_details(form[TaxCalculationQuestion18], figures);
  fill_last_pages(form[MainReturn8], figures);
  print.print(form);
}

}  // namespace

const ReturnSection kMainReturnSection{kMainReturn, kParts, PrintMainReturnSection};

void write_main_return_notes() {
  record_couples_allowance();
  if (current_client().tax_year > kLastFormYear) return;
  write_allowance_notes();
  WriteAgentNote();
  write_last_page_notes();
}

}  // namespace quay::forms
