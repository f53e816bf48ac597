/*
 * Moves the game's wall clock ahead by a fixed span, or returns it to the system clock. SetClock
 * installs a function that adds a constant offset to the system time, so the clock keeps running
 * after a jump. Repeated jumps add up.
 */
#include "devtools/cheats/pages/TimeCheats.h"

#ifdef CHEATS_ENABLED
#include "engine/Time.h"

namespace Orvo::Debugging::Cheats {

void SetClock(const DateTime& utc) {
    auto change = std::chrono::duration_cast<std::chrono::system_clock::duration>(utc - DateTime::UtcNow());
    // The new offset has to count from the system clock, so the offset already in force is added
    // to the change. If the game is 1 hour ahead and jumps by 24 hours, the total is 25 hours.
    auto previousOffset = Engine::Time::UtcNow() - std::chrono::system_clock::now();
    Engine::Time::SetWallClock([change = previousOffset + change] { return std::chrono::system_clock::now() + change; });
}

static void ListTime(CheatList& list) {
    list.Fact("It is", [] { return DateTime::Now().ToInvariantText(); });
    for (auto [name, span] :
         {std::pair("An hour later", std::chrono::hours(1)), {"A day later", std::chrono::hours(24)}, {"A week later", std::chrono::hours(24 * 7)}}) {
        list.Method(name, [span] { SetClock(DateTime::UtcNow() + span); });
    }
    list.Method("As it really is", [] { Engine::Time::SetWallClock([] { return std::chrono::system_clock::now(); }); });
}
static const CheatCategory time("Time", &ListTime, "pv_week");

}  // namespace Orvo::Debugging::Cheats
#endif
