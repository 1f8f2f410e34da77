#pragma once

namespace quay {

// Works out the ministers_page, which every client gets, and copies it into the tax figures.
void PrepareMinistersOfReligionData();

}  // namespace quay
