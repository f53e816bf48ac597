#pragma once

#include <string>
#include <vector>

#include "framework/core/time/DateTime.h"

namespace Orvo::Timer {

// Recognizes changes of the device's clock, so that paid time neither ends early nor lasts longer, and no change of the clock grants a reward again.
// The state is saved in the preferences of the device.
class ClockWatch {
public:
    // Each owner needs a name of its own.
    explicit ClockWatch(std::string_view name);

    // Returns by how much the clock was changed since the last call, also if the game was closed meanwhile. Returns zero if only time has passed.
    TimeSpan Follow();

    // Returns the current time in UTC. If the clock was set back, continues from the time before that until the clock is corrected.
    DateTime SteadyNow();
    // Returns the current time in UTC for something that began at `start`. If `start` is in the future, the clock was set back since. Then continues
    // from the time before that.
    DateTime NowSince(const std::optional<DateTime>& start);
    // Returns by how much the clock was set back since it showed this time, which is in the future. Returns nullopt if it never did.
    std::optional<TimeSpan> SetBackSince(const DateTime& time);

private:
    void Save() const;

    std::string _key;
    DateTime _lastSeen;               // in UTC
    std::vector<TimeSpan> _setBacks;  // changes that haven't been corrected yet, oldest first
};

}  // namespace Orvo::Timer
