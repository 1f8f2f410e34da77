#pragma once

#include "records/main_return.h"

namespace quay {

// Reliefs that the client claims: question 15 of the main return, without charitable giving and annual payments.
void PrepareBox15_1(MainReturnAreas& areas);  // vocational training
void PrepareBox15_2(MainReturnAreas& areas);  // loans for the client's home, until 2000
void PrepareLoanInterest(MainReturnAreas& areas);
void PrepareMaintenancePayments(MainReturnAreas& areas);
void PrepareOtherLosses(MainReturnAreas& areas);
void PrepareDeathBenefitPayments(MainReturnAreas& areas);
void PrepareBonusSecurityRelief(MainReturnAreas& areas);

// Investments.
void PrepareVctSubscriptions(MainReturnAreas& areas);
void PrepareEisSubscriptions(MainReturnAreas& areas);
void PrepareSeisSubscriptions(MainReturnAreas& areas);
void PrepareSocialInvestmentRelief(MainReturnAreas& areas);
void PrepareCommunityInvestmentRelief(MainReturnAreas& areas);

}  // namespace quay
