#include "framework/core/game/GameRebootUtility.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/Content.h"
#include "engine/draw/Camera.h"
#include "engine/input/InputGate.h"
#include "engine/objects/World.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Core {

static constexpr const char* CoverScene = "Reboot";

// Blocks input during a reboot, because a touch could start something in objects that are about to be destroyed.
class InputBlocker {
public:
    InputBlocker() = default;
    ~InputBlocker() { Engine::InputGate::Forget(); }

private:
    Engine::InputGate _closed;
};

static void CoverTheScreen() {
    Engine::Scene::SetActive(Engine::Scene::Create(CoverScene));
    auto& camera = Engine::StageObject::Create("Camera").AddComponent<Engine::Camera>();
    camera.SetClear(Engine::CameraClear::SolidColor);
    camera.SetBackground(Engine::Color::Black);
    camera.SetDepth(100);
    auto& cover = Engine::StageObject::Create("Cover");
    cover.AddComponent<Engine::Canvas>().SetSortingOrder(std::numeric_limits<int>::max());
    cover.AddComponent<Engine::Image>().SetColor(Engine::Color::Black);
}

// Closes all scenes, unloads all assets and cancels all tasks, so that the game begins as after a normal start. Otherwise, data sheets and tasks could
// still refer to services, listeners and scene objects that no longer exist.
static void Unload() {
    Engine::World& world = Engine::World::Current();
    std::vector<Engine::Ref<Engine::Scene>> scenes;
    for (const auto& scene : world.scenes) {
        if (scene->Name() != CoverScene) scenes.emplace_back(scene.get());
    }
    for (const auto& scene : scenes) {
        if (scene) world.Close(*scene);
    }
    Engine::UnloadAllAssets();
    Engine::FrameQueue::Clear();
}
static const ExecuteOnReboot unload(999, Unload);  // after static state was reset, and before the remaining data sheets are restarted

// Saves everything that is pending, before the objects that save it are destroyed. Simulates a pause of the game for this, because all features save
// when the game is paused.
static void SaveAll() {
    Engine::Application::Pause(true);
    Engine::Application::Pause(false);
}

// Waits until pending requests are sent, since they need services that are about to be destroyed. Gives up after 5 seconds.
static Engine::Task<> WaitForPendingRequests() {
    constexpr double longestWait = 5;
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (Engine::WorkBeforeExit::IsAnyLeft() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
}

static Engine::Task<> RunReboot() {
    InputBlocker inputBlocker;
    co_await Engine::NextFrame();
    CoverTheScreen();
    co_await Engine::NextFrame();
    SaveAll();
    co_await WaitForPendingRequests();
    for (const RebootStep& step : ExecuteOnReboot::Steps()) {
        try {
            if (Engine::Task<> running = step.run()) co_await running;
        } catch (const Engine::Cancelled&) {
            // If the game is still running, only this step was cancelled, because the reboot has destroyed an object that the step was waiting for.
            // The reboot continues with the next step.
            if (!Engine::Application::IsPlaying()) throw;
        } catch (const std::exception& error) {
            Debug::LogException(error);
        }
    }
    co_await Engine::Scene::Load(Engine::Content::FirstScene(), true);
}

Engine::Task<> GameRebootUtility::Reboot() {
    static Engine::Task<> running;
    if (running.IsDone()) running = RunReboot();
    return running;
}

}  // namespace Orvo::Core
