#pragma once

#include <span>

#include "forms/core/return_print.h"

// The parts of the main return, each with its rows and with what fills them. main_return_section.cpp puts them on
// pages.
namespace quay::forms::main_return {

using Rows = std::span<const BoxRow>;

inline constexpr NoteType kNotes = kMainReturnNotes;

extern const Rows kFrontRows;
void fill_front(Form& form);

// `figures` is the run's record of the main return, with all its areas.
extern const Rows kFurtherPagesRows;
void fill_further_pages(Boxes& boxes, const Record& figures);

// Questions 10 to 15 are boxes of the record's fields behind a No and a Yes.
enum QuestionBox { kNo, kYes };
void fill_question(Boxes& boxes, const Record& figures, AnswerField answer);

extern const Rows kSavingsRows, kPensionsRows, kPensionPayersRows, kPolicyGainsRows, kOtherIncomeRows;
void fill_income(Form& form, const Record& figures);

extern const Rows kContributionsRows, kReliefsRows, kGivingRows;
void fill_reliefs(Form& form, const Record& figures);

extern const Rows kAllowancesRows1997, kAllowancesRows2001, kChildrensCreditRows, kTransferRows;
void fill_allowances(Boxes& boxes);

extern const Rows kTaxCalculationRows, kRefundRows, kPersonalDetailsRows;
void fill_tax_calculation(Boxes& boxes);
void fill_personal_details(Boxes& boxes, const Record& figures);
bool client_works_out_tax();
mm_buffer total_tax_due();  // box 18.3; below zero what is overpaid

extern const Rows kDonationRows, kRepaymentRows;
void fill_repayment(Boxes& boxes);

// Last of all, since it prints the notes that the others write.
extern const Rows kOtherInformationRows, kInformationRows1997, kInformationRows2002, kContinuationRows,
    kDeclarationRows;
void fill_last_pages(Boxes& boxes, const Record& figures);

// Notes that come from the client's details.
void record_couples_allowance();  // in the return data, also from 2008; warns of a spouse who isn't on file
void write_allowance_notes();
void WriteAgentNote();
void write_last_page_notes();

}  // namespace quay::forms::main_return
