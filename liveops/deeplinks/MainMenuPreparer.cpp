#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Messages.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "services/ads/IAds.h"
#include "services/deeplinks/AppStatePreparers.h"

namespace Entities::DeepLinking {

// Opens the main menu, and interrupts its tutorials and the windows that open there automatically. They continue after the link. If the player is in a
// battle or in a tutorial of another screen, the link waits until the player is back in the main menu. If several links wait, only the last one is
// followed.
class MainMenuPreparer : public Orvo::DeepLinking::AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<MainMenuPreparer>& type);
    Engine::Task<bool> TryPrepareState(TargetCheck checkTarget) override;
    void OnLinkEnded() override;

private:
    bool IsAtHome() const;
    bool CanFollowLink() const;
    Engine::Task<> WaitUntilFreeAtHome() const;
    Engine::Task<bool> OpenMainMenu();
    Engine::Task<> InterruptMainMenu();

    int _links = 0;
    bool _hasInterrupted = false;  // true if the main menu must continue after the link
    // Links wait until this is met, because a new player sees the intro and the first battle before Home.
    std::unique_ptr<Orvo::Conditions::ICondition> _condition;
    Engine::Ref<Orvo::View::ScreenDefinition> _mainMenuScreen;
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _mainTaskQueue;  // the queue of windows that open automatically in the main menu
    // Messages that explain why a link opens nothing: its target isn't unlocked yet, or it has ended or hasn't begun.
    Orvo::Localization::EngineLocalizedString _lockedText, _missingText;
};

// Stops the queue before tasks with a higher priority value.
class DeepLinkInterruptTask : public Orvo::TaskQueue::AQueueableTask {
public:
    explicit DeepLinkInterruptTask(int priority) : AQueueableTask(priority) {}
    Engine::Task<> Execute(std::stop_token cancellation) override;
    bool HasRun() const { return _hasRun; }

private:
    bool _hasRun = false;
};

using Orvo::Core::AGame;
using Orvo::DeepLinking::LinkTargetState;
using Orvo::Tutorials::TutorialsManager;
using Orvo::View::ScreenManager;
using Orvo::View::WindowManager;

namespace {

constexpr double LongestWait = 5;
constexpr int BeforeAll = std::numeric_limits<int>::min(), AfterScreenIsShown = 0;  // priorities of the queue

// Waits until test returns true. Returns false if that takes longer than LongestWait.
Engine::Task<bool> WaitFor(std::function<bool()> test) {
    double end = Engine::Time::UnscaledNow() + LongestWait;
    while (!test() && Engine::Time::UnscaledNow() < end) co_await Engine::NextFrame();
    co_return test();
}

// Returns true while an ad is shown, because the player would lose its reward by leaving.
bool IsWatching() {
    using Orvo::Adverts::AdType;
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    return ads && std::ranges::any_of(Engine::EnumValues<AdType>(), [&](AdType type) { return ads->IsVisible(type); });
}

bool IsChangingScreen() {
    auto* screens = AGame::Service<ScreenManager>();
    return !screens || screens->IsChanging();
}

// Adds a task to the queue, and removes it in the destructor, whatever happens to the link.
struct Interruption {
    Interruption(Orvo::TaskQueue::TaskQueueDefinition* queue, int priority) : queue(queue), task(std::make_shared<DeepLinkInterruptTask>(priority)) {
        if (queue) queue->AddTask(task, true);
    }
    ~Interruption() {
        if (queue) queue->RemoveTask(task);
    }
    Interruption(const Interruption&) = delete;

    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> queue;
    std::shared_ptr<DeepLinkInterruptTask> task;
};

}  // namespace

bool MainMenuPreparer::IsAtHome() const {
    auto* screens = AGame::Service<ScreenManager>();
    return screens && screens->CurrentScreenID() == _mainMenuScreen->ID();
}

bool MainMenuPreparer::CanFollowLink() const {
    if (!AGame::IsLoaded()) return false;  // while the game restarts, _condition must not read saved values
    auto* levels = AGame::Service<Level::LevelManager>();
    auto* tutorials = AGame::Service<TutorialsManager>();
    bool isPlaying = levels && !levels->CanStartLevel();
    bool isLearning = tutorials && tutorials->IsTutorialActive() && !IsAtHome();
    return !isPlaying && !isLearning && !IsWatching() && Orvo::Conditions::ConditionExtensions::TryEvaluate(_condition);
}

// Waits until the player has been free in the main menu for a while, because one battle may lead directly to the next.
Engine::Task<> MainMenuPreparer::WaitUntilFreeAtHome() const {
    constexpr double Long = 1;
    for (double start = Engine::Time::UnscaledNow(); Engine::Time::UnscaledNow() - start < Long; co_await Engine::NextFrame()) {
        if (!CanFollowLink() || !IsAtHome() || IsChangingScreen()) start = Engine::Time::UnscaledNow();
    }
}

Engine::Task<bool> MainMenuPreparer::TryPrepareState(TargetCheck checkTarget) {
    bool hasSettled = co_await WaitFor([] { return AGame::IsLoaded() && !IsChangingScreen(); });
    if (!hasSettled) co_return false;
    auto findState = [&] { return checkTarget ? checkTarget() : LinkTargetState::Available; };
    // Shows the message immediately, also during a battle, because later the player wouldn't know why it appears. New players see the intro instead.
    LinkTargetState state = findState();
    if (state != LinkTargetState::Available && Orvo::Conditions::ConditionExtensions::TryEvaluate(_condition)) {
        const auto& text = state == LinkTargetState::Locked ? _lockedText : _missingText;
        if (auto* messages = AGame::Service<Global::MessagesManager>()) messages->SpawnHintMessageBig({.Title = text.ToString()});
        co_return false;
    }
    int link = ++_links;  // not earlier, because a link that opens nothing must not replace one that waits
    if (!CanFollowLink()) {
        // Otherwise, windows would open in the main menu, and the link would close them a moment later.
        Interruption interruption(_mainTaskQueue.Get(), AfterScreenIsShown);
        co_await WaitUntilFreeAtHome();
        _hasInterrupted |= interruption.task->HasRun();
        if (link != _links || findState() != LinkTargetState::Available) co_return false;
    }
    if (!IsAtHome() && !co_await OpenMainMenu()) co_return false;
    co_await InterruptMainMenu();
    co_return CanFollowLink();
}

// Interrupts the queue and the tutorial of the main menu. If the player must answer something first, such as the presentation of a new feature, waits for
// the answer.
Engine::Task<> MainMenuPreparer::InterruptMainMenu() {
    Engine::Ref queue = _mainTaskQueue;
    if (!queue || !queue->IsExecuting()) co_return;
    _hasInterrupted = true;
    for (; queue && queue->IsExecuting(); co_await Engine::NextFrame()) {
        queue->CancelExecution();  // in each frame, because the end of another link may have resumed the queue
        if (auto* tutorials = AGame::Service<TutorialsManager>()) tutorials->CancelCurrentTutorial();
        co_await Orvo::DeepLinking::CloseAllWindowsPreparer().TryPrepareState({});
    }
}

void MainMenuPreparer::OnLinkEnded() {
    if (std::exchange(_hasInterrupted, false) && _mainTaskQueue) _mainTaskQueue->Resume();
}

Engine::Task<bool> MainMenuPreparer::OpenMainMenu() {
    Interruption interruption(_mainTaskQueue.Get(), BeforeAll);
    _hasInterrupted = true;
    if (auto* windows = AGame::Service<WindowManager>()) windows->CloseAllWindows();
    bool isMenuOpen = co_await AGame::Service<ScreenManager>()->ChangeScreenAsync(*_mainMenuScreen);
    // Gives up after LongestWait, because the queue may not run at all.
    if (isMenuOpen) co_await WaitFor([task = interruption.task] { return task->HasRun(); });
    co_return isMenuOpen;
}

Engine::Task<> DeepLinkInterruptTask::Execute(std::stop_token) {
    _hasRun = true;
    throw Orvo::TaskQueue::InterruptQueueException();
    co_return;
}

void MainMenuPreparer::Describe(Engine::TypeBuilder<MainMenuPreparer>& type) {
    type.Field<&MainMenuPreparer::_mainMenuScreen>().Needed();
    type.Fields<&MainMenuPreparer::_mainTaskQueue, &MainMenuPreparer::_condition, &MainMenuPreparer::_lockedText, &MainMenuPreparer::_missingText>();
}

}  // namespace Entities::DeepLinking
