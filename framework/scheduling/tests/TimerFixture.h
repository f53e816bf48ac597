#pragma once

#include <gmock/gmock.h>

#include "engine/content/Assets.h"
#include "framework/saving/tests/SavingTest.h"
#include "framework/scheduling/timers/LocalTimerManager.h"

namespace Orvo::Timer {

// Starts a game with a timer service. The wall clock is only advanced by Pass.
class TimerFixture : public Saving::SavingTest {
protected:
    TimerFixture() {
        Engine::Assets::Forget();
        Engine::Time::SetWallClock([this] { return wallClock; });
        StartTimers();
    }
    void StartTimers() { timers = &Engine::StageObject::Create("Timers").AddComponent<LocalTimerManager>(); }
    void RestartGame() {
        Restart();
        StartTimers();
    }
    void Pass(Engine::Time::WallTime::duration time) { wallClock += time; }
    // Timers are updated every 10 frames.
    void Frames(int count = 10) {
        while (count-- > 0) Frame();
    }

    Engine::Time::WallTime wallClock = std::chrono::sys_days(std::chrono::May / 1 / 2024) + std::chrono::hours(12);
    ITimerManager* timers = nullptr;
};

}  // namespace Orvo::Timer
