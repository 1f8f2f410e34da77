#pragma once

namespace quay {

// The step for UK property and for holiday lettings in the EEA. It fills several pages of records/fields/property.h:
//
//   page                                     return data   copy in the tax figures
//   all lettings                             kRecord       PropertyRecordCopy1 until 2011
//   all but those in the EEA, from 2012      kUkRecord     PropertyRecordCopy1, with the UK holiday lettings' result
//   holiday lettings in the EEA, from 2012   kEeaRecord    PropertyRecordCopy2
//   all but holiday lettings, from 2012                    PropertyRecordCopy3
//
// From 2012 only the copies have the taxable profits and the losses to carry forward. The first two together hold all
// tax deducted. The EEA page says kPresent when the client has such lettings.
void PreparePropertyData();

}  // namespace quay
