#pragma once

#include <chrono>
#include <functional>

namespace Engine {

// The clocks of the game. Each frame advances the game's own time. The real clock, the boot clock and the wall clock can be replaced, so that a test
// can simulate a day in a millisecond.
class Time {
public:
    using WallTime = std::chrono::system_clock::time_point;

    // The duration of the current frame and the time since the start, in seconds, multiplied by the scale.
    static double Delta() { return _delta; }
    static double Now() { return _now; }
    static double UnscaledDelta() { return _unscaledDelta; }
    static double UnscaledNow() { return _unscaledNow; }
    static std::int64_t FrameCount() { return _frameCount; }

    static double Scale() { return _scale; }
    static void SetScale(double scale) { _scale = scale; }
    static double FixedDelta() { return _fixedDelta; }
    static double FixedNow() { return _fixedNow; }

    // These clocks also advance during a frame, while all others only advance between two frames.
    static double RealSinceStart() { return _realClock(); }
    // Returns the seconds since the device was started. The player can't change this clock, and it also counts the time in which the device sleeps.
    static double SinceBoot() { return _bootClock(); }
    static WallTime UtcNow() { return _wallClock(); }

    static void SetRealClock(std::function<double()> clock);
    static void SetBootClock(std::function<double()> clock);
    static void SetWallClock(std::function<WallTime()> clock);
    static void UseSystemClocks();

private:
    friend class Application;
    static void Restart();
    static void BeginFrame(double seconds);

    static double _delta, _now, _unscaledDelta, _unscaledNow, _scale, _fixedDelta, _fixedNow;
    static std::int64_t _frameCount;
    static std::function<double()> _realClock, _bootClock;
    static std::function<WallTime()> _wallClock;
};

}  // namespace Engine
