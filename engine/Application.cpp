#include "engine/Application.h"

#include <algorithm>
#include <ctime>
#include <optional>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/audio/Audio.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/objects/World.h"
#include "engine/physics/Physics.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Layout.h"

namespace Engine {

namespace {

// The maximum time in seconds for which missed fixed steps are caught up after a long pause. More steps would slow down the next frames.
constexpr double LongestBacklog = 1.0 / 3;

bool isRunning;
bool isPaused;
bool hasQuit;
std::optional<double> waitsUntil;  // set when the game quits: the real time at which the program ends, even if a WorkBeforeExit still exists

void SavePreferences() {
    Preferences::Save();
    Preferences::Finish();
}

// Pauses the game before it quits, because the game saves when it is paused, and may create a WorkBeforeExit for that. Waits until no WorkBeforeExit exists, but at
// most LongestWait seconds.
void End() {
    constexpr double LongestWait = 5;
    if (!waitsUntil) {
        waitsUntil = Time::RealSinceStart() + LongestWait;
        if (!isPaused) Application::Pause(true);
    }
    if (WorkBeforeExit::IsAnyLeft() && Time::RealSinceStart() < *waitsUntil) return;
    World::Current().Quit();
    isRunning = false;
}

}  // namespace

Application::Application() {
    isPaused = hasQuit = false;
    waitsUntil.reset();
    ExitStatus = 0;
    Time::Restart();
    isRunning = true;
}

Application::~Application() {
    if (isRunning && (!hasQuit || waitsUntil)) World::Current().Quit();
    isRunning = false;
    World::Current().Clear();
    Audio::Close();
    Input::Reset();
    Guarded("Saving the preferences", SavePreferences);
}

bool Application::IsPaused() { return isPaused; }
bool Application::IsPlaying() { return isRunning; }
void Application::Quit() { hasQuit = true; }
bool Application::IsQuitting() { return hasQuit; }
bool Application::HasQuit() const { return hasQuit && !(isRunning && waitsUntil); }

Signal<>& Application::BeforeFirstScene() {
    static Signal<> signal;
    return signal;
}
Signal<>& Application::AfterFirstScene() {
    static Signal<> signal;
    return signal;
}

Signal<>& Application::Drawing() {
    static Signal<> signal;
    return signal;
}

void Application::Pause(bool paused) {
    if (paused) Input::CancelAll();  // because the system doesn't report releases to a paused game
    isPaused = paused;
    tzset();  // the player may return in another time zone
    World::Current().Pause(paused);
    if (paused) Guarded("Saving the preferences", SavePreferences);  // because the system may end a paused game without a notification
    Audio::Suspend(paused && !RunInBackground);
}

void Application::Frame(double seconds) {
    World& world = World::Current();
    if (waitsUntil) Time::SetScale(0);  // stops the game's time, because the player has already left
    Time::BeginFrame(seconds);

    world.RunStarts();
    Time::_fixedNow = std::max(Time::_fixedNow, Time::_now - LongestBacklog);
    while (Time::_fixedNow + Time::_fixedDelta <= Time::_now) {
        Time::_fixedNow += Time::_fixedDelta;
        world.RunFixedStep();
        FrameQueue::Run(FramePhase::FixedStep);
        Tweens::Update(static_cast<float>(Time::_fixedDelta), static_cast<float>(Time::_fixedDelta), UpdateTime::Fixed);
        Physics::Step(static_cast<float>(Time::_fixedDelta));
        FrameQueue::Run(FramePhase::AfterPhysics);
    }

    world.RunStarts();
    world.RunFrame();
    FrameQueue::Run(FramePhase::Update);
    Tweens::Update(static_cast<float>(Time::Delta()), static_cast<float>(Time::UnscaledDelta()));

    world.RunStarts();
    world.RunLateFrame();
    FrameQueue::Run(FramePhase::LateUpdate);
    Tweens::Update(static_cast<float>(Time::Delta()), static_cast<float>(Time::UnscaledDelta()), UpdateTime::Late);
    FrameQueue::Run(FramePhase::PostLateUpdate);
    world.RunStarts();
    world.DestroyMarked();
    FrameQueue::Run(FramePhase::BeforeDrawing);
    Audio::Update(static_cast<float>(Time::UnscaledDelta()));
    Layout::RebuildDirty();
    Drawing().Dispatch();

    FrameQueue::Run(FramePhase::EndOfFrame);
    world.DestroyMarked();
    world.ReleaseDestroyed();
    Input::EndFrame();
    if (hasQuit && isRunning) End();
}

}  // namespace Engine
