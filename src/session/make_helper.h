#pragma once

#include <cstdint>
#include <string_view>

#include "engine/environment.h"
#include "session/session_blocks.h"
#include "taxdata/tax_data.h"
#include "trading/adjustments.h"

namespace quay {

// The ways by which reports and other modules have a client's tax year computed. `configuration` may be null: the one
// in use.

// Answers 1 when the figures stand in tax_data() and in the return data, and 0 when there are none: no such client or
// year, no Self Assessment data, a run that failed, or another run under way.
// The client stays the current one, unless `configuration` leads to another practice than the one in use.
//
// In the mode kReportWindow it works in the session that is open. In every other mode it brings an environment of its
// own, and the return data lasts only while the caller is connected to it as well (ConnectHelper).
int MakeHelper2(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                std::int32_t tax_year, int mode, const PersonalTax::Adjustments* adjustments,
                Telemetry::TaxCalc::TriggerSourceId trigger);

// The same for the capital gains in it, which it adds to tax_data().
int RunCGTComputation(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                      std::int32_t tax_year);

// Those two pass exceptions on. These report them, and answer that there are no figures.
extern "C" {

// MakeHelper2 without adjustments.
int MakeHelper(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
               std::int32_t tax_year, int mode, Telemetry::TaxCalc::TriggerSourceId trigger);
// RunCGTComputation, and copies the figures out; `figures` may be null.
int GetGTaxData(const sess_data* session, const TK_CONF* configuration, std::string_view client_reference,
                std::int32_t tax_year, TaxFigures* figures);

// A session for single figures: Init_VOX, then Do_VOX_Helpers for each client and year, then Free_VOX. Until then its
// practice is the one in use, also for every other call, and afterwards the one before. One inside another ends first.
// One that can't begin is ended, too: until then there are no figures.
int Init_VOX(const sess_data* session, const TK_CONF* configuration, int mode);  // answers 0
int Do_VOX_Helpers(std::string_view client_reference, std::int32_t tax_year);    // 1 when there are figures
int Free_VOX();                                                                  // answers 1
int VOX_Get_OfflineCalc_Status();  // 1 when the last run used the computation file

// The client's total tax, in a session of its own. Zero when there is none, and while another run is under way.
mm_buffer* VoxGetTotalTax_Fig_18_3(mm_buffer* total, const sess_data* session, const TK_CONF* configuration, int mode,
                                   std::string_view client_reference, std::int32_t tax_year);
}  // extern "C"

}  // namespace quay
