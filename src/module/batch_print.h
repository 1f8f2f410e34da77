#pragma once

namespace quay {

// Prints the return of every client who has data of the selected tax year, each as a report of its own and all with the
// same options. A client whose return fails is named, and doesn't stop the others; at the end that is a reported error.
int BatchReturnPrint();

}  // namespace quay
