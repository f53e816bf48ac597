/*
 * Measures LocalTimerManager::RefreshAll with 1000 timers, next to a floor that only reads the
 * clock and compares. Game sets up a temporary folder for content and player data, and FillFile
 * then saves the timers. The manager is created last, so that the file exists by then.
 */
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/time/DateTime.h"
#include "framework/saving/GlobalData.h"
#include "framework/scheduling/timers/LocalTimerManager.h"

namespace Orvo::Timer {
namespace {

constexpr int TimerCount = 1000;

class Game {
public:
    Game() {
        Engine::WriteFile(folder / "content/GlobalData.json", R"({"$type": "GlobalData"})");
        Engine::Content::Open(folder / "content");
        Engine::Paths::SetPersistentData(folder / "player");
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        Data::GlobalData::Instance()->Load();
    }
    // Both paths are pointed elsewhere before the folder is deleted.
    ~Game() {
        Engine::Paths::SetPersistentData({});
        Engine::Content::Open("content");
        std::filesystem::remove_all(folder);
    }

private:
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "timer-benchmark";
    Engine::Application application;
};

void FillFile() {
    Saving::JsonDocDataStorageDirty<TimeManagerSO> file("casy");
    // Spans of 1 to 1000 hours far exceed the benchmark's duration, so the timers shouldn't end
    // while it runs.
    for (int i = 0; i < TimerCount; ++i) file.Data().Put(std::make_shared<TimerInfoSO>("Timer" + std::to_string(i), "", std::chrono::hours(i + 1)));
    file.Save();
}

// Measures the check of all timers, which happens every few frames.
void TimerTick(benchmark::State& state) {
    Game game;
    FillFile();
    auto& timers = Engine::StageObject::Create("Timers").AddComponent<LocalTimerManager>();
    // Without this check, a manager that found no timers would give a misleadingly fast result.
    if (timers.GetAllActiveTimerIDs().size() != TimerCount) return state.SkipWithError("the timers are missing");
    for (auto _ : state) timers.RefreshAll();
}
BENCHMARK(TimerTick);

void TimerTick_Floor(benchmark::State& state) {
    TimeSpan earliest = (DateTime::Now() + std::chrono::hours(1)).ticks;
    // DoNotOptimize keeps the compiler from removing the comparison, whose result is otherwise
    // unused.
    for (auto _ : state) benchmark::DoNotOptimize(DateTime::Now().ticks >= earliest);
}
BENCHMARK(TimerTick_Floor);

}  // namespace
}  // namespace Orvo::Timer
