#pragma once

#include "records/layouts.h"
#include "records/record_types.h"

// What a return says beside figures. Unless told otherwise, one record a year.

namespace quay::tax_calculation_choice {

inline constexpr YearRecordType kRecord{40001};
inline constexpr auto& layout = fac_layout_7800_4;

inline constexpr AnswerField kWorksOutTax{7800};  // 'N': HMRC is to

}  // namespace quay::tax_calculation_choice

namespace quay::personal_details_check {

inline constexpr YearRecordType kRecord{40013};
inline constexpr auto& layout = fac_layout_7800_4;

inline constexpr AnswerField kNameOrAddressIsWrong{7801};

}  // namespace quay::personal_details_check

// Who signs for the client.
namespace quay::signatory {

inline constexpr YearRecordType kRecord{40003};
inline constexpr auto& layout = fac_layout_7900_263;

inline constexpr TextField kName{7900};
inline constexpr TextField kCapacity{7901};
inline constexpr TextField kAddressLines[] = {TextField{7902}, TextField{7903}, TextField{7904}, TextField{7905},
                                              TextField{7906}};
inline constexpr TextField kPostcode{7907};

}  // namespace quay::signatory

namespace quay::marital_status_choice {

inline constexpr YearRecordType kRecord{40005};
inline constexpr auto& layout = fac_layout_8050_2;

inline constexpr AnswerField kIsShown{8050};  // also without a record

}  // namespace quay::marital_status_choice

// Whom HMRC is to ring.
namespace quay::return_contact {

inline constexpr YearRecordType kRecord{40006};
inline constexpr auto& layout = fac_layout_8100_58;

inline constexpr TextField kTelephone{8100};
inline constexpr AnswerField kWho{8101};
inline constexpr char kClient = 'C', kAgent = 'A';

}  // namespace quay::return_contact

// A disclosed tax avoidance scheme; one record for each.
namespace quay::avoidance_scheme {

inline constexpr YearRecordType kRecord{40014};
inline constexpr auto& layout = fac_layout_10500_78;

inline constexpr TextField kReference{10502};
inline constexpr NumberField kYearOfAdvantage{10503};

}  // namespace quay::avoidance_scheme

// Somebody to whom the client paid rent; one record for each.
namespace quay::landlord {

inline constexpr YearRecordType kRecord{10021};
inline constexpr auto& layout = fac_layout_3600_340;

inline constexpr TextField kName{3600};
inline constexpr AnswerField kKind{3603};
inline constexpr char kAbroad = 'R';
inline constexpr TextField kAddressLines[] = {TextField{3605}, TextField{3606}, TextField{3607}, TextField{3608},
                                              TextField{3609}};
inline constexpr TextField kPostcode{3610};

}  // namespace quay::landlord
