#pragma once

#include "platform/records/record.h"
#include "prepare/brought_forward.h"

namespace quay {

// Works out the trusts_page, which every client gets, and copies it into the tax figures.
void PrepareTrustsAndEstatesData();

// Its two halves.
void PrepareTrustIncome(Record& income);
void PrepareEstateIncome(Record& income);

void ask_for_trust_pages();

// Residential finance costs of trusts and estates that a year couldn't relieve.
extern const CarriedAmount kTrustFinanceCosts;

}  // namespace quay
