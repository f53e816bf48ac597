/*
 * Measures the CPU time of advancing and drawing one picture of a running battle, once for each of
 * two quality levels. An automatic play with a fixed stage and seed is first stepped, untimed,
 * into the battle, and the timed loop then carries on from there. Screen size and quality are
 * shared engine settings, so the end of the run sets them again.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Content.h"
#include "engine/draw/gpu/Target.h"
#include "engine/objects/Scene.h"
#include "engine/ui/ScreenDrawing.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "workshop/StagePlay.h"

namespace App {
namespace {

using namespace Entities::Level;

// Draws a night on the CPU, including the game's work between two pictures. With LP_NUM_THREADS=0, one core draws.
void DrawNight(benchmark::State& state) {
    constexpr double Frame = 1.0 / 30;
    Engine::Screen::SetSize(540, 960);
    Engine::Application::QualityLevel = static_cast<int>(state.range(0));
    Engine::Content::Open("content");
    Engine::Scene::Load(Engine::Content::FirstScene(), true);
    StagePlay play(Options{.stage = 5, .seed = 7, .automatic = true});
    Engine::Application application;
    play.Start();
    auto isFighting = [] { return CurrentLevel::States() && CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle; };
    // The cap of 3000 steps, 100 seconds of game time, ends the wait even if no battle starts.
    for (int i = 0; i < 3000 && !isFighting(); ++i) application.Frame(Frame);
    for (int i = 0; i < 1200; ++i) application.Frame(Frame);

    Engine::Gpu::Target screen;
    screen.SetSize(Engine::Screen::Width(), Engine::Screen::Height());
    auto show = [&] {
        application.Frame(Frame);
        Engine::DrawScreen(screen, ~0u, Engine::PictureUse::Video);
        // Waits until the queued GL work is done, so its cost falls inside the same iteration.
        glFinish();
    };
    for (int i = 0; i < 30; ++i) show();
    int enemies = 0;
    for (auto _ : state) {
        show();
        if (CurrentLevel::Battlefield()) enemies += CurrentLevel::Battlefield()->Enemies().Count();
    }
    // The sum is divided by the iterations: 6000 over 300 shows as 20.
    state.counters["enemies"] = benchmark::Counter(enemies, benchmark::Counter::kAvgIterations);
    Engine::Application::QualityLevel = 1;
    Engine::Screen::SetSize(1080, 1920);
}
// Process time includes the work of other threads, not just this one.
BENCHMARK(DrawNight)->ArgName("quality")->Arg(0)->Arg(1)->MeasureProcessCPUTime()->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace App
