#include "return/supplementary/national_insurance.h"

#include "records/session_files.h"
#include "return/tax_return.h"
#include "rules/tax_years.h"

namespace quay {

void offer_national_insurance_boxes(PersonalTaxReturn& filler, const EntryGroup& boxes, Class4NicPage page,
                                    bool has_box_for_adjustment) {
  using enum Class4NicPage;
  if (filler.m_nicEntriesWritten) return;
  const CalcClass4Nic& class_4 = GetC4nicObject();
  mm_buffer adjustment;
  for (const Class4NicPage owner : {kSelfEmployment, kLloyds, kPartnership}) {
    const mm_buffer of_owner = class_4.GetTotalAdjustment(owner);
    if (!is_zero(of_owner) && (owner > page || !has_box_for_adjustment)) return;
    adjustment += of_owner;
  }
  if (filler.m_taxYear >= kFirstYearOfClass2InReturn) {
    const CalcClass2Nic class_2(filler.m_clientRef.id, filler.m_taxYear);
    const bool has_small_profits =
        is_below(class_2.get_TotalProfits(), year_rates().GetNICs()[kClass2ProfitsThreshold]);
    boxes.flag("PayClass2NICvoluntarily",
               class_2.get_VoluntaryPayments() && has_small_profits && is_positive(class_2.get_NicDue()));
    boxes.amount("Class2NICamount", class_2.get_NicDue());
  } else {
    boxes.flag("Class4NICDeferment", class_4.DefermentApplies(kAny));
  }
  boxes.flag("Class4NICexempt", class_4.ExceptionApplies(kAny));
  if (has_box_for_adjustment) boxes.amount("AdjustmentToClass4NICProfits", to_pounds(adjustment, kRoundUp));
  filler.m_nicEntriesWritten = true;
}

}  // namespace quay
