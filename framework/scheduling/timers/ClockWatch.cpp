/*
 * Compares the device's clock with the time it last showed and keeps a list of the amounts by
 * which it was set back. Follow does the comparison and updates both the list and the recorded
 * beginnings; the public queries call it first, so that they work on current data. SteadyNow adds
 * up all open set-backs, whereas NowSince uses the balance of a single beginning if there is one.
 * Changes are written to the preferences, and the constructor loads them again.
 */
#include "framework/scheduling/timers/ClockWatch.h"

#include <algorithm>
#include <numeric>
#include <sstream>

#include "engine/Log.h"
#include "engine/content/Preferences.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

ClockWatch::ClockWatch(std::string_view name) : _key(fmt::format("Clock {}", name)), _lastSeen(TimerUtils::UtcNow()) { Load(); }

void ClockWatch::Load() {
    std::istringstream begun(Engine::Preferences::GetString(_key + " begun"));
    std::string start;
    for (std::int64_t behind = 0, ahead = 0, before = 0; begun >> start >> behind >> ahead >> before;) {
        // The saved order is behind, ahead, before, which differs from the order of the struct's
        // members. Save has to write the same order, and its dates must not contain spaces.
        if (auto time = DateTime::Parse(start)) _begun.push_back({*time, TimeSpan(behind), TimeSpan(before), TimeSpan(ahead)});
    }
    std::istringstream saved(Engine::Preferences::GetString(_key));
    std::string lastSeen;
    saved >> lastSeen;
    _lastSeen = DateTime::Parse(lastSeen).value_or(_lastSeen);
    for (std::int64_t ticks = 0; saved >> ticks;) {
        if (ticks > 0) _setBacks.emplace_back(ticks);
    }
    // Nothing was saved yet, so the current time is stored for the next start to compare with.
    if (lastSeen.empty()) Save();
}

void ClockWatch::Save() const {
    std::string text = _lastSeen.ToText();
    for (TimeSpan time : _setBacks) text += fmt::format(" {}", time.count());
    Engine::Preferences::SetString(_key, text);
    text.clear();
    for (const Beginning& begun : _begun) {
        text += fmt::format("{} {} {} {} ", begun.Start.ToText(), begun.Behind.count(), begun.Ahead.count(), begun.BehindBefore.count());
    }
    if (!text.empty()) Engine::Preferences::SetString(_key + " begun", text);
}

// A clock that was set ahead looks like a long time without the game. It only counts as a change if it corrects a clock that was set back before.
TimeSpan ClockWatch::Follow() {
    TimeSpan passed = TimerUtils::UtcNow() - _lastSeen, change{0};
    // _lastSeen stays as it is here, so short steps add up until a minute is reached and frequent
    // calls don't save each time.
    if (passed >= TimeSpan::zero() && passed < std::chrono::minutes(1)) return change;
    _lastSeen = TimerUtils::UtcNow();
    if (passed < TimeSpan::zero()) {
        _setBacks.push_back(-passed);
        change = passed;
        for (Beginning& begun : _begun) {
            // If the clock was ahead for a while, it is right again. A smaller change doesn't revert an earlier correction.
            TimeSpan corrected = begun.BehindBefore - begun.Behind;
            // Example: Behind is 0 and the clock jumps ahead by 3 h. Setting it back by 3 h leaves
            // Behind at 0, but setting it back by 5 h makes it 5 h.
            bool revertsAll = -passed >= corrected && -passed <= begun.Ahead + corrected, wasAhead = -passed <= begun.Ahead;
            begun = {begun.Start, revertsAll ? begun.BehindBefore : wasAhead ? begun.Behind : begun.Behind - passed};
        }
    }
    TimeSpan step = passed;
    // Undoes the latest set-backs first. After a set-back of 2 h, a step of 2 h 5 min removes it
    // and leaves 5 min as passed time.
    for (; !_setBacks.empty() && passed >= _setBacks.back(); _setBacks.pop_back()) {
        passed -= _setBacks.back();
        change += _setBacks.back();
    }
    for (Beginning& begun : _begun) {
        TimeSpan corrected = std::clamp(begun.Behind, TimeSpan::zero(), std::max(change, TimeSpan::zero()));
        // Must run before Behind is reduced, because BehindBefore keeps the value from before this
        // step.
        if (step - corrected > begun.Ahead) begun = {begun.Start, begun.Behind, begun.Behind, step - corrected};
        begun.Behind -= corrected;
    }
    Save();
    if (change != TimeSpan::zero()) Engine::Guarded("Saving a change of the clock", Engine::Preferences::Save);
    return change;
}

DateTime ClockWatch::SteadyNow() {
    Follow();
    // Example: a clock set back from 12:00 to 10:00 leaves an open set-back of 2 h, so the result
    // is still 12:00.
    return TimerUtils::UtcNow() + std::accumulate(_setBacks.begin(), _setBacks.end(), TimeSpan::zero());
}

void ClockWatch::Begin(const DateTime& start) {
    constexpr std::size_t most = 8;
    std::erase_if(_begun, [&](const Beginning& begun) { return begun.Start == start; });
    if (_begun.size() == most) _begun.erase(_begun.begin());
    // Behind starts as the sum of the open set-backs, which `start` already includes. SteadyNow
    // calls Follow before the entry is added, so a change noticed only now doesn't count against
    // it.
    _begun.push_back({start, SteadyNow() - TimerUtils::UtcNow()});
    Save();
    Engine::Guarded("Saving the clock", Engine::Preferences::Save);
}

std::optional<TimeSpan> ClockWatch::SetBackSince(const DateTime& time) {
    Follow();
    TimeSpan ahead = time - TimerUtils::UtcNow(), setBackBy{0};
    // Adds set-backs from the newest until they reach `time`. With 1 h and then 2 h, a time 2.5 h
    // ahead gives 3 h, and one 4 h ahead gives nullopt. A time that isn't in the future gives
    // zero.
    for (auto change = _setBacks.rbegin(); setBackBy < ahead; ++change) {
        if (change == _setBacks.rend()) return std::nullopt;
        setBackBy += *change;
    }
    return setBackBy;
}

DateTime ClockWatch::NowSince(const std::optional<DateTime>& start) {
    Follow();
    DateTime now = TimerUtils::UtcNow();
    // Found only by an equal start, so callers must pass the same value as to Begin.
    auto begun = start ? std::ranges::find(_begun, *start, &Beginning::Start) : _begun.end();
    if (begun != _begun.end()) return now + begun->Behind;
    if (!start || *start <= now) return now;
    if (auto setBackBy = SetBackSince(*start)) return now + *setBackBy;
    // The clock of another device was ahead, or the time is damaged.
    TimeSpan unknown = *start - SteadyNow();
    // A start more than 100 years ahead is ignored and leaves the list unchanged.
    if (unknown > std::chrono::days(36525)) return now;
    // Goes in as the oldest set-back, so it is corrected last. SteadyNow now continues from
    // `start`, and later calls find the gap explained by SetBackSince.
    _setBacks.insert(_setBacks.begin(), unknown);
    Save();
    return *start;
}

}  // namespace Orvo::Timer
