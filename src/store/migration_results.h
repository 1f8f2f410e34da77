#pragma once

#include "store/data_access.h"

// What the run worked out, kept for whoever takes the client over.

namespace PersonalTax::Data {

// Company cars and their fuel. The record number is the employment's.
class MigrationCarBenefitCalcData : public StoredRecord {
  RECORD_CLASS(MigrationCarBenefitCalcData);
  PLAIN_MEMBER(Money, CarBenefit);
  PLAIN_MEMBER(Money, FuelBenefit);
};
using MigrationCarBenefitCalcDA = RecordDA<MigrationCarBenefitCalcData>;

// The same of a minister of religion.
class MigrationMoRCarBenefitCalcData : public StoredRecord {
  RECORD_CLASS(MigrationMoRCarBenefitCalcData);
  PLAIN_MEMBER(Money, CarBenefit);
  PLAIN_MEMBER(Money, FuelBenefit);
};
using MigrationMoRCarBenefitCalcDA = RecordDA<MigrationMoRCarBenefitCalcData>;

// Trades around the change to the tax-year basis. A record is numbered by its place within the business, under the
// business's number.

class MigrationBasisPeriodCalcData : public StoredRecord {
  RECORD_CLASS(MigrationBasisPeriodCalcData);
  PLAIN_MEMBER(Number, BusinessType);
  PLAIN_MEMBER(Number, AccountPeriodRecNo);
  PLAIN_MEMBER(Flag, PermanentAccountPeriodChange);
  PLAIN_MEMBER(Flag, MultipleAccountPeriodChanges);
  PLAIN_MEMBER(Day, BasisPeriodStartDate);
  PLAIN_MEMBER(Day, BasisPeriodEndDate);
  PLAIN_MEMBER(Money, BasisPeriodAdjustment);
  PLAIN_MEMBER(Money, OverlapProfitArising);
  PLAIN_MEMBER(Money, OverlapProfitBroughtForward);
  PLAIN_MEMBER(Money, OverlapReliefUsed);
};
using MigrationBasisPeriodCalcDA = RecordListDA<MigrationBasisPeriodCalcData>;

class MigrationTransitionPeriodCalcData : public StoredRecord {
  RECORD_CLASS(MigrationTransitionPeriodCalcData);
  PLAIN_MEMBER(Number, BusinessType);
  PLAIN_MEMBER(Number, AccountPeriodRecNo);
  PLAIN_MEMBER(Money, Step2ApportionedProfitLoss);
  PLAIN_MEMBER(Money, OverlapProfit);
  PLAIN_MEMBER(Money, TPPTaxable);
  PLAIN_MEMBER(Money, ProfitArising);
  PLAIN_MEMBER(Money, LossBfwdUsedAgainstTPP);
  PLAIN_MEMBER(Money, LossBfwdUsedThisYear);
  PLAIN_MEMBER(Money, OverlapReliefUsedUKUntaxedSavings);
  PLAIN_MEMBER(Money, OverlapReliefUsedForUntaxedSavings);
  PLAIN_MEMBER(Money, OverlapReliefUsedUntaxedIncome);
  PLAIN_MEMBER(Money, OverlapReliefUsedOtherIncome);
};
using MigrationTransitionPeriodCalcDA = RecordListDA<MigrationTransitionPeriodCalcData>;

}  // namespace PersonalTax::Data
