#pragma once

namespace quay {

// Figures of a caller's own choosing, with which the box computation can be tried without a client.
extern "C" void SetTestData(int data_id, double value);
extern "C" void ClearAllTestData();

// What the box computation reads under test: the stored value of an id that can be set, and 0 for every other id.
double GetTestData(int data_id);

}  // namespace quay
