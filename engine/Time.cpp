#include "engine/Time.h"

#include <ctime>

namespace Engine {

namespace {

double SystemRealClock() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double SystemBootClock() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

}  // namespace

double Time::_delta, Time::_now, Time::_unscaledDelta, Time::_unscaledNow, Time::_fixedNow;
double Time::_scale = 1;
double Time::_fixedDelta = 0.02;
std::int64_t Time::_frameCount;
std::function<double()> Time::_realClock = SystemRealClock;
std::function<double()> Time::_bootClock = SystemBootClock;
std::function<Time::WallTime()> Time::_wallClock = std::chrono::system_clock::now;

void Time::SetRealClock(std::function<double()> clock) { _realClock = std::move(clock); }
void Time::SetBootClock(std::function<double()> clock) { _bootClock = std::move(clock); }
void Time::SetWallClock(std::function<WallTime()> clock) { _wallClock = std::move(clock); }

void Time::UseSystemClocks() {
    _realClock = SystemRealClock;
    _bootClock = SystemBootClock;
    _wallClock = std::chrono::system_clock::now;
}

// Doesn't reset the frame count but skips some frames, so that a static value from the previous game never seems to belong to the current or the last
// frame.
void Time::Restart() {
    _frameCount += 10;
    _delta = _now = _unscaledDelta = _unscaledNow = _fixedNow = 0;
    _scale = 1;
    _fixedDelta = 0.02;
}

void Time::BeginFrame(double seconds) {
    _unscaledDelta = seconds;
    _unscaledNow += seconds;
    _delta = seconds * _scale;
    _now += _delta;
    ++_frameCount;
    tzset();  // otherwise localtime_r doesn't notice that the device's time zone has changed
}

}  // namespace Engine
