#pragma once

#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Assets.h"
#include "engine/Content.h"
#include "engine/Files.h"
#include "engine/Paths.h"
#include "engine/StageObject.h"
#include "engine/Time.h"
#include "framework/core/DefaultGame.h"
#include "framework/saving/GlobalData.h"
#include "framework/scheduling/timers/LocalTimerManager.h"

namespace Orvo::Timer {

// A game with a timer service, whose wall clock goes on only when the test says so.
class TimerFixture : public testing::Test {
protected:
    TimerFixture() {
        std::filesystem::remove_all(folder);
        Engine::WriteFile(folder / "content/GlobalData.json", R"({"$type": "GlobalData"})");
        Engine::Content::SetRoot(folder / "content");
        Engine::Assets::Forget();
        Engine::Paths::SetPersistentData(folder / "player");
        Engine::Time::SetWallClock([this] { return now; });
        StartGame();
    }
    ~TimerFixture() override {
        Engine::Time::UseSystemClocks();
        Engine::Paths::SetPersistentData({});
        Engine::Content::SetRoot("content");
    }

    void StartGame() {
        application.emplace();
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        Data::GlobalData::Instance()->Load();
        timers = &Engine::StageObject::Create("Timers").AddComponent<LocalTimerManager>();
    }
    void Pass(Engine::Time::WallTime::duration time) { now += time; }
    // The timers have a turn in every tenth.
    void Frames(int count = 10) {
        while (count-- > 0) application->Frame(0.1);
    }

    std::filesystem::path folder = testing::TempDir() + "timer-tests";
    Engine::Time::WallTime now = std::chrono::sys_days(std::chrono::May / 1 / 2024) + std::chrono::hours(12);
    std::optional<Engine::Application> application;
    ITimerManager* timers = nullptr;
};

}  // namespace Orvo::Timer
