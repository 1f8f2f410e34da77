#pragma once

#include "session/session_blocks.h"

namespace quay {

// What a host calls. It sets the configuration (set_configuration), loads the module once, and either runs the report
// window or, for figures without a window, the black box:
//
//   LoadModule();
//   ttdllctl control{&session, &selection, frame_procedure};
//   TTVOXWinMain(&control);
//   UnloadModule();

inline constexpr const char* kModuleName = "Self Assesment Reporting";
inline constexpr const char* kModuleVersion = "8.8.9a";

void LoadModule();    // connects the rooms of the program
void UnloadModule();  // forgets every client

// None of these throws: what fails is reported (exgen_error), and the answer is then 0 or null unless said otherwise.
extern "C" {

// Opens a session, or counts one more user of the open one: then it answers how many there are, and changes nothing
// else. The first call takes over the host's selection and answers what the host's callback answers. -1 when
// there is no session, as without a configuration.
int VOXDllEntry(const ttdllctl* host);
// Answers how many users are left. The last one's call ends the session, and nothing of it stays on disk.
int VOXDllExit(const ttdllctl* host);

// Lends the host's frame window (host_window()) to the Reports menu and comes back when the user has closed it or the
// host asks for a stop: with what that request carried, if anything.
int TTVOXWinMain(const ttdllctl* host);
// The host's selection has changed.
int TTVOXCurChange(const ttdllctl* host);

// Computes the host's selected client and year, as often as the host wants between the first call and the last. The
// figures stand in tax_data(). There are none when no client is selected, or when the run fails: then no client is the
// current one either. Runs answer 0. While another computation is under way no box is given, and a run does nothing.
struct PersonalTaxCalcBlackBox;
PersonalTaxCalcBlackBox* PersonalTaxCalcBlackBoxFactory(const ttdllctl* host);
int PersonalTaxCalcRunComputation(PersonalTaxCalcBlackBox* box, bool force);  // `force`: also when nothing has changed
int PersonalTaxCalcBlackBoxCleanup(PersonalTaxCalcBlackBox* box, const ttdllctl* host);

}  // extern "C"

}  // namespace quay
