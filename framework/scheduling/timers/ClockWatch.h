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
    // Records that something begins now, so that NowSince considers only later changes of the clock. `start` is calculated from SteadyNow.
    void Begin(const DateTime& start);
    // Returns the current time in UTC for something that began at `start`. Without a call of Begin, it may have begun on another device. If it is in the
    // future then, continues from there.
    DateTime NowSince(const std::optional<DateTime>& start);
    // Returns by how much the clock was set back since it showed this time, which is in the future. Returns nullopt if it never did.
    std::optional<TimeSpan> SetBackSince(const DateTime& time);

private:
    struct Beginning {
        DateTime Start;
        TimeSpan Behind;                 // by how much the clock is behind the time that has really passed
        TimeSpan BehindBefore = Behind;  // Behind before the longest time that has passed at once
        TimeSpan Ahead{};                // that time, without corrections of the clock; the clock may have been set ahead then
    };
    void Load();
    void Save() const;

    std::string _key;
    DateTime _lastSeen;               // in UTC
    std::vector<TimeSpan> _setBacks;  // changes that haven't been corrected yet, oldest first
    std::vector<Beginning> _begun;    // oldest first
};

}  // namespace Orvo::Timer
