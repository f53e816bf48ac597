#pragma once

#include "devtools/cheats/CheatList.h"
#include "framework/core/time/DateTime.h"

#ifdef CHEATS_ENABLED
namespace Orvo::Debugging::Cheats {

// Sets the game's wall clock, which continues from this time.
void SetClock(const DateTime& utc);

}  // namespace Orvo::Debugging::Cheats
#endif
