#include "workshop/LongFrames.h"

#include <fmt/format.h>

#include <ctime>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Preferences.h"
#include "engine/objects/Scene.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/SavingManager.h"
#include "workshop/Shortcuts.h"

namespace App {

using namespace Engine;

namespace {

// tools/long-frames counts the instructions between calls of these two functions.
[[gnu::noinline]] double StartCounting() { return CpuMilliseconds(); }
[[gnu::noinline]] void ReportLongFrame(double milliseconds) {
    const StageObject* window = TopWindow();
    fmt::print("long frame {} at {:.1f} s: {:.1f} ms, {}{}\n", Time::FrameCount(), Time::UnscaledNow(), milliseconds,
               Scene::All().empty() ? "" : Scene::All().back()->Name(), window ? ", " + window->Name() : "");
    std::fflush(stdout);
}

}  // namespace

double CpuMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void LongFrames::RunUncounted(const std::function<void()>& work) {
    double start = CpuMilliseconds();
    work();
    _begin += CpuMilliseconds() - start;
}

void LongFrames::Start() {
    Orvo::Saving::SavingManager::WritesInBackground = Preferences::WritesInBackground = true;  // as if a player watched
    _screen.SetSize(Screen::Width(), Screen::Height());
    _subscriptions.Listen(Application::Drawing(), [this] { OnDrawing(); });
    _begin = StartCounting();
    Time::SetRealClock([this] { return _frameAt + SecondsInFrame(); });
}

// Returns the time that a phone would have needed for the current frame until now.
double LongFrames::SecondsInFrame() const { return (CpuMilliseconds() - _begin) / _limit / 60; }

void LongFrames::OnDrawing() {
    DrawScreen(_screen, ~0u, PictureUse::Video);
    _frameAt += std::max(SecondsInFrame(), Time::UnscaledDelta());
    double passed = CpuMilliseconds() - _begin;
    bool isLoading = !Orvo::Core::AGame::IsLoaded();  // while the loading screen covers the game
    // The speed of the CPU varies, so this also reports shorter frames. tools/long-frames ignores those that have fewer instructions than the limit.
    if (passed > _limit * 0.5 && !isLoading) ReportLongFrame(passed);
    if (_isQuick && !isLoading) Application::TargetFrameRate = 20;
    _begin = StartCounting();
}

}  // namespace App
