#pragma once

#include "devtools/cheats/CheatList.h"
#include "framework/core/time/DateTime.h"

#ifdef CHEATS_ENABLED
namespace Orvo::Debugging::Cheats {

// The game takes it for that moment, and goes on from there.
void SetClock(const DateTime& utc);

}  // namespace Orvo::Debugging::Cheats
#endif
