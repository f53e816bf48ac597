/*
 * Takes a run from the payment through an open level and back to the previous screen. New runs,
 * continued runs and further floors share one path: LoadLevel publishes the run in CurrentLevel,
 * PrepareLevel opens the screen and sets up the scene, and Close undoes both behind the loading
 * screen. _phase guards this path, and a new level is only accepted while it is None. Other code
 * can run during a co_await, so the phase is checked again after several of the waits. Windows
 * queued at home are parked in _waitingWindows until ShowHome puts them back.
 */
#include "game/level/night/lifecycle/LevelManager.h"

#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/deals/Deal.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/DialogWindow.h"
#include "framework/ui/window/WindowManager.h"
#include "framework/ui/window/WindowSequenceAction.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/UnfinishedLevel.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Currencies::DealResult;
using Orvo::Modifiers::ModifierManager;
using Orvo::SequenceActions::IGlobalSequencer;
using Orvo::View::LoadingOverlay;
using Orvo::View::ScreenDefinition;
using Orvo::View::ScreenManager;
using Orvo::View::WindowManager;

namespace {

Engine::Task<> ShowLoading(bool isShown, bool immediate = false, bool force = false) {
    if (auto* overlay = AGame::Service<LoadingOverlay>()) co_await overlay->SetStateAsync(isShown, immediate, force);
}

// Hides the loading screen when the title screen behind it has been closed.
Engine::Task<> HideLoadingAfterBoot() {
    co_await Engine::Until(&AGame::IsLoaded);
    co_await ShowLoading(false);
}

// Marks the level as ending while an instance exists. The destructor resets the phase even after an exception, so that another level can be started.
class ClosingPhase {
public:
    explicit ClosingPhase(LevelPhase& phase) : _phase(phase) { _phase = LevelPhase::Ending; }
    ~ClosingPhase() { _phase = LevelPhase::None; }
    ClosingPhase(const ClosingPhase&) = delete;

private:
    LevelPhase& _phase;
};

// Holds back a task queue while an instance exists. The destructor pairs each push with one pop,
// also on an early co_return or an exception. A null queue is allowed and does nothing.
class QueueSuspension {
public:
    explicit QueueSuspension(Orvo::TaskQueue::TaskQueueDefinition* queue) : _queue(queue) {
        if (_queue) _queue->PushSuspend();
    }
    ~QueueSuspension() {
        if (_queue) _queue->PopSuspend();
    }
    QueueSuspension(const QueueSuspension&) = delete;

private:
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _queue;
};

// Awaits the hooks one after the other. A standard exception from one hook is reported and the
// next ones still run. The run comes in as a shared pointer, because the manager has already
// dropped its own by then.
Engine::Task<> NotifyClosed(std::shared_ptr<RunInstance> run) {
    for (const auto& hook : run->LevelContext().HooksOf<IRunLevelClosedHook>()) {
        try {
            if (hook) co_await hook->OnRunLevelClosed(run);
        } catch (const std::exception&) {
            Engine::ReportGuarded("A hook after closing a level", std::current_exception());
        }
    }
}

}  // namespace

Engine::Task<> LevelManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _playerVariables = std::make_shared<PlayerVariables>();
    // CurrentLevel only gets a raw pointer. _playerVariables keeps the object alive.
    CurrentLevel::SetVariables(_playerVariables.get());
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddReceiver(*_playerVariables);
    co_return;
}

// Clears the current level, so that objects which are destroyed with the game don't use it.
void LevelManager::OnQuit() { CurrentLevel::Clear(); }

void LevelManager::OnDestroy() {
    CurrentLevel::Clear();
    ALoadableServiceManager::OnDestroy();
}

Engine::Task<> LevelManager::StartLevelAsync(Context context, ScreenDefinition* returnScreen) {
    if (!context || !CanStartLevel()) {
        Debug::LogError("[LevelManager] Can't start a level: another one is open, or no level was given", this);
        co_return;
    }
    // Without a return screen, OpenLevelScreen remembers the screen that is active when the level
    // opens.
    if (returnScreen) _previousScreen = returnScreen;
    co_await LoadLevel({.Run = std::make_shared<RunInstance>(std::move(context))});
}

void LevelManager::SuspendWindowQueue() {
    auto* sequencer = AGame::Service<IGlobalSequencer>();
    auto isWaiting = [](const Orvo::SequenceActions::ASequenceAction& action) {
        return Engine::Is<Orvo::View::WindowSequenceAction>(&action) && !action.IsPlaying();
    };
    // Removing the action that was found is what lets this loop end. New windows are added behind
    // those already parked, so repeated calls during one transition lose nothing.
    while (auto window = sequencer ? sequencer->FindAction(isWaiting, false) : nullptr) {
        sequencer->MainSequence().RemoveAction(*window, false);
        _waitingWindows.push_back(std::move(window));
    }
}

// Closes windows that were opened during the transition. They would cover the battle and block its cards.
void LevelManager::CloseWindowsOfHome() {
    if (auto* windows = AGame::Service<WindowManager>()) windows->CloseAllWindowsImmediately();
    SuspendWindowQueue();
}

Engine::Task<> LevelManager::ShowHome() {
    co_await ShowLoading(false);
    auto* sequencer = AGame::Service<IGlobalSequencer>();
    // The exchange leaves an empty list behind, so a second call doesn't queue the same windows
    // again.
    if (sequencer) sequencer->Append(std::exchange(_waitingWindows, {}));
}

Engine::Task<> LevelManager::LoadLevel(LevelBeginning beginning) {
    // Set before the first wait, so that CanStartLevel refuses a second start from here on.
    _phase = LevelPhase::Beginning;
    SuspendWindowQueue();
    _currentRun = beginning.Run;
    CurrentLevel::SetRun(_currentRun.get());
    // The exception is stored because C++ doesn't allow co_await inside a catch block, and Close
    // must finish before the error reaches the caller.
    std::exception_ptr error;
    try {
        AGame::The<SkillManager>().ResetState();
        co_await PrepareLevel(std::move(beginning));
    } catch (const Engine::Cancelled&) {
        throw;
    } catch (...) {
        error = std::current_exception();
    }
    if (!error) {
        _phase = LevelPhase::Open;
        co_return;
    }
    co_await Close(false);
    std::rethrow_exception(error);
}

Engine::Task<> LevelManager::PrepareLevel(LevelBeginning beginning) {
    co_await ShowLoading(true, beginning.Unfinished != nullptr);
    Engine::Input::MultiTouchEnabled = false;
    const ALevelContext& context = beginning.Run->LevelContext();
    // Selects the stage only now, because Home shows it immediately.
    auto* world = context.CampaignMode() && !context.IsTest() ? AGame::Service<IWorldProgress>() : nullptr;
    // World is null for tests and for levels without a campaign mode, so these leave the selected
    // stage as it is.
    if (world) world->SetCurrentStage(world->GetStageInstance(context.CampaignStageIndex()), *context.CampaignMode());
    Orvo::View::ScreenStay stay = co_await OpenLevelScreen();
    // Campaign levels use the preset that this manager holds for their mode. Other levels bring
    // their own.
    auto* difficulty = context.CampaignMode() ? GetDifficultyScalingPresetForMode(*context.CampaignMode()) : context.DifficultyScalingPreset();
    // The scene can be dereferenced here, because OpenLevelScreen throws if there is none.
    co_await LevelSetup::SetUp(*CurrentLevel::Scene(), beginning, difficulty);
    // A run that is only opened to show its result must not be announced as started.
    if (!beginning.IsOver) NotifyStarted(beginning);
    co_await _setup.PreloadWindows(*beginning.Run);
    if (!beginning.Unfinished) CloseWindowsOfHome();  // closes windows that were opened while the level was loading
    // Starts the battle only now, because CloseWindowsOfHome would also close the window with the first cards.
    if (context.BeginsInBattle()) CurrentLevel::States()->SetState(LevelStateType::Battle, true);
    if (beginning.Unfinished) HideLoadingAfterBoot();  // doesn't wait, because the boot waits for this function
    else co_await ShowLoading(false);
    // LoadLevel sets the phase to Open only after this, so listeners that run now still see
    // Beginning. IsLevelOpen is true in both phases.
    CurrentLevel::Loaded().Dispatch();
}

Engine::Task<Orvo::View::ScreenStay> LevelManager::OpenLevelScreen() {
    Engine::Ref<ScreenManager> screens = &co_await AGame::WaitForService<ScreenManager>();
    co_await Engine::While([screens] { return screens && screens->IsChanging(); });  // another change of the screen may be running
    // The wait above also ends when the reference has become null, so it is checked before its
    // first use.
    if (!screens) throw std::runtime_error("[LevelManager] The game was closed");
    Orvo::View::IScreenDetail* activeScreen = screens->ActiveScreen();
    auto* activeDefinition = activeScreen ? Engine::As<ScreenDefinition>(activeScreen->ScreenDefinition()) : nullptr;
    if (!_levelScreen) throw std::runtime_error("[LevelManager] levelScreen is not set");
    // On a further floor the level screen is already active. It isn't opened again then, and
    // _previousScreen keeps the screen from before the run.
    if (activeDefinition != _levelScreen.Get()) {
        if (!_previousScreen) _previousScreen = activeDefinition;
        if (!co_await screens->ChangeScreenAsync(*_levelScreen)) throw std::runtime_error("[LevelManager] The screen for levels can't be opened");
        CloseWindowsOfHome();
    }
    Orvo::View::ScreenStay stay(*screens);
    // LevelSceneHandler registers itself when it is enabled. The frame gives it time for that
    // before the check.
    co_await Engine::NextFrame();
    if (!CurrentLevel::Scene()) throw std::runtime_error("[LevelManager] The scene of the level has no handler");
    co_return stay;
}

void LevelManager::NotifyStarted(const LevelBeginning& beginning) {
    if (beginning.Unfinished) _night.SaveProgress();
    RunStartedEvent event;
    event.Run = beginning.Run;
    event.Loadout = GetUnlockedTowers();
    event.IsContinued = beginning.Unfinished != nullptr;
    Orvo::Core::Announce("A run has begun", event);
}

Engine::Task<bool> LevelManager::TryContinueUnfinishedLevel() {
    std::shared_ptr<UnfinishedLevel> level = CanStartLevel() ? _night.Unfinished() : nullptr;
    if (!level) co_return false;
    if (level->Run->ID().empty()) {  // the player has paid, but the game was closed before the run started, so the price is refunded
        _night.ReturnPriceOfUnfinished(level->Run->LevelContext());
        co_return false;
    }
    // IsOver stays true if the run already has an outcome. Otherwise the answer of the player
    // decides.
    LevelBeginning beginning{.Run = level->Run, .Unfinished = level, .IsOver = true};
    if (!level->Outcome) {
        auto* windows = AGame::Service<WindowManager>();
        auto* question = windows ? windows->OpenWindowOnRoot(_dialogWindow.Get(), _continueUnfinishedLevelDialog) : nullptr;
        Orvo::View::WindowReturnData answer = co_await Orvo::View::AnswerOf(question);
        // An answer without a window decides nothing: no level is opened and no price is returned
        // here.
        if (!answer.windowDefinition) co_return false;
        const bool* continues = answer.TryCastResult<bool>();
        // Only an explicit yes continues the run. A result that isn't a bool counts as no.
        beginning.IsOver = !continues || !*continues;
    }
    // A recorded outcome is kept. A run that the player declined has none and counts as
    // surrendered.
    if (beginning.IsOver) level->Run->Result = level->Outcome.value_or(RunResultType::Surrender);
    // Another level may have been started while the question was open.
    if (!CanStartLevel()) co_return false;
    try {
        co_await LoadLevel(std::move(beginning));
        co_return true;
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("The unfinished level can't be continued: {}", error.what()), this);
        // LoadLevel has already closed the level before it passes the error on, so only the price
        // is left to return.
        _night.ReturnPriceOfUnfinished(level->Run->LevelContext());
        co_return false;
    }
}

Engine::Task<> LevelManager::CloseLevelAsync() {
    if (_phase == LevelPhase::Beginning) co_await Engine::While([this] { return _phase == LevelPhase::Beginning; });
    // Comes before the check of the phase, so the saved run is also deleted if no level is open or
    // another call is already closing it.
    _night.DeleteSavedRun();
    // With the phase None this wait ends at once.
    if (_phase != LevelPhase::Open) co_return co_await Engine::While([this] { return _phase == LevelPhase::Ending; });
    _night.ReturnPrice();  // refunds the price if the run hasn't started yet, otherwise does nothing
    co_await Close(false);
}

// With hasNextLevel the loading screen stays up, and neither ShowHome nor the hooks run. The
// caller must take care of both if no further level opens.
Engine::Task<> LevelManager::Close(bool hasNextLevel) {
    // Ending lasts until this coroutine is finished, including the listeners of Unloaded and the
    // hooks. A hook that asks CanStartLevel therefore still gets false.
    ClosingPhase end(_phase);
    // ClearRun releases _currentRun, but the hooks at the end still need the run.
    SharedRun closedRun = _currentRun;
    LevelSetup::RemoveRun(_currentRun.get());
    co_await ShowLoading(true, true, true);
    Engine::Input::MultiTouchEnabled = true;
    // Stored before the screen changes, so that the previous screen can already read them when it
    // opens.
    PreviousLevelResult = closedRun->Result;
    PreviousLevelStageIndex = closedRun->LevelContext().CampaignStageIndex();
    co_await ReturnToPreviousScreen();
    // Must come after ReturnToPreviousScreen, which still reads the context of the current run.
    ClearRun();
    _setup.ReleaseWindows();
    if (!hasNextLevel) co_await ShowHome();
    CurrentLevel::Unloaded().Dispatch();
    if (!hasNextLevel) co_await NotifyClosed(closedRun);
}

Engine::Task<> LevelManager::ReturnToPreviousScreen() {
    // The exchange forgets the screen, so that the next level remembers its own.
    Engine::Ref<ScreenDefinition> previousScreen = std::exchange(_previousScreen, nullptr);
    Engine::Ref<ScreenDefinition> challengeScreen = _currentRun->LevelContext().IsChallenge() ? _challengeScreen : nullptr;
    auto* screens = AGame::Service<ScreenManager>();
    // Tries the candidates in this order and skips those that aren't set. If a change of screen
    // fails, the next candidate gets its turn.
    for (const auto& screen : {previousScreen, challengeScreen, _menuScreen}) {
        if (!screens || !screen) continue;
        co_await Engine::While([screens = Engine::Ref(screens)] { return screens && screens->IsChanging(); });
        // Nothing has to change if loading failed before the level screen was opened.
        if (screens->ActiveScreen() && screens->ActiveScreen()->ScreenDefinition() == screen.Get()) co_return;
        if (co_await screens->ChangeScreenAsync(*screen)) co_return;
    }
    Debug::LogError("[LevelManager] No screen could be opened after the level", this);
}

void LevelManager::ClearRun() {
    _currentRun = nullptr;
    CurrentLevel::Clear();
    if (auto* skills = AGame::Service<SkillManager>()) skills->ResetState();
}

Engine::Task<DealResult> LevelManager::PlayAsync(Context level, ScreenDefinition* returnScreen) {
    Engine::Ref<LevelManager> levels = AGame::Service<LevelManager>();
    // A second tap while a level starts must not cost anything.
    if (!level || !levels || !levels->CanStartLevel()) co_return DealResult::Refused;
    Orvo::Currencies::CurrencyAmount price = LevelPlayHelper::GetPlayCost(*level);
    DealResult result = Orvo::Currencies::MakeDeal({.Prices = {price}, .MayBeRefunded = true});
    if (result != DealResult::Done) co_return result;
    bool canStart = levels && levels->CanStartLevel();  // a listener of the payment may have started another level
    try {
        // Thrown only to reach the shared refund below.
        if (!canStart) throw std::runtime_error("another level has been started");
        // The task is awaited only after the payment has been recorded, so the record exists while
        // the level may still be loading. If the game is closed before the run starts,
        // TryContinueUnfinishedLevel uses it to refund the price.
        Engine::Task<> start = levels->StartLevelAsync(std::move(level), returnScreen);
        levels->_night.RecordPayment(price);
        co_await start;
        co_return DealResult::Done;
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("The level didn't start: {}", error.what()));
    }
    // If this call started the level, the price was recorded in _night and is returned from there.
    // If another level came first, the record may belong to that one, so this price is refunded
    // directly.
    if (canStart && levels) levels->_night.ReturnPrice();
    else PaidNight::Refund(price);
    co_return DealResult::Refused;
}

Engine::Task<> LevelManager::CloseLevelAndStartNext(Context finished, bool isAutomatic, Orvo::TaskQueue::TaskQueueDefinition* queueToSuspend) {
    if (_phase != LevelPhase::Open) co_return;
    Context nextContext = _currentRun->IsWin() ? LevelPlayHelper::NextStage(*finished) : LevelPlayHelper::SameStage(*finished);
    // Checked before anything is closed, so that a player who can't go on gets the ordinary way
    // back through CloseLevelAsync.
    if (!nextContext || !LevelPlayHelper::CanPay(*nextContext)) {
        co_await CloseLevelAsync();
        // Opens the shop for the missing currency.
        if (nextContext) Orvo::Currencies::IShopping::TryOpenShop(LevelPlayHelper::GetPlayCost(*nextContext).Definition());
        co_return;
    }
    nextContext->WasAutoNextStageStarted = isAutomatic;
    // Close releases _currentRun, but the hooks below need the run if no further level starts.
    SharedRun closedRun = _currentRun;
    {
        // The block ends before ShowHome, so the queue is released again by the time
        // TryStartExecution is called.
        QueueSuspension queueSuspension(queueToSuspend);
        Orvo::View::PreloadSuspension suspension;
        if (auto* screens = AGame::Service<ScreenManager>()) suspension = co_await screens->SuspendPreload();
        if (_phase != LevelPhase::Open) co_return;  // other code has closed the level in the meantime
        co_await Close(true);
        // Close(true) has left the loading screen up. PrepareLevel hides it if the level opens,
        // otherwise ShowHome below does.
        if (co_await PlayAsync(std::move(nextContext)) == DealResult::Done) co_return;
        co_await suspension.Release();
    }
    co_await ShowHome();
    co_await NotifyClosed(closedRun);
    if (queueToSuspend) queueToSuspend->TryStartExecution();  // shows the windows that were suspended
}

// Exchanges the run while the level screen stays open, so Close isn't involved unless loading the
// floor fails.
Engine::Task<> LevelManager::StartNextFloor() {
    // Remembered because the phase alone proves too little after the wait: it could be Open again
    // for a different run.
    SharedRun finishedRun = _currentRun;
    co_await ShowLoading(true);
    if (_phase != LevelPhase::Open || _currentRun != finishedRun) co_return;  // other code has closed the level in the meantime
    // Skills and choices are taken out now, because LoadLevel resets the SkillManager.
    Skills skills = AGame::The<SkillManager>().CurrentSkills();
    std::vector<PromisedSkillChoice> choices = AGame::The<SkillManager>().Choices().Promised();
    float health = finishedRun->Player() ? finishedRun->Player()->CurrentHealth() : 0;
    finishedRun->DispatchRunEndedEvent(nullptr);
    // The next run gets its context from this one, so the floor may only advance after the event.
    // Its listeners would otherwise see the next floor instead of the finished one.
    finishedRun->LevelContext().ProceedToNextFloor();
    LevelSetup::RemoveRun(_currentRun.get());
    // LoadLevel sets Beginning without a wait in between, so no other start can slip in during a
    // co_await here.
    _phase = LevelPhase::None;
    auto nextRun = std::make_shared<RunInstance>(finishedRun->SharedContext());
    // Both values continue from the level reached so far. A hero who finished at level 7 begins
    // the floor with 7 as current and as first level.
    nextRun->PlayerInGameLevel = nextRun->FirstInGameLevel = finishedRun->PlayerInGameLevel;
    co_await LoadLevel({.Run = nextRun, .CarriedSkills = std::move(skills), .CarriedHealth = health});
    // Opened only after loading, because PrepareLevel closes the windows that were opened before.
    for (const PromisedSkillChoice& choice : choices) AGame::The<SkillManager>().OpenSkillChoiceWindow(choice.Context, choice.Source, true);
}

void LevelManager::Describe(Engine::TypeBuilder<LevelManager>& type) {
    using Self = LevelManager;
    type.Base<ABaseServiceManager>();
    // The name is given as text, so renaming the member doesn't change it.
    type.Field("unfinishedLevel", &Self::_night);
    type.Fields<&Self::_levelScreen, &Self::_menuScreen, &Self::_challengeScreen, &Self::_dialogWindow, &Self::_continueUnfinishedLevelDialog,
                &Self::_difficultyScalingPreset, &Self::_hardModeDifficultyScalingPreset>();
}

// Continues an unfinished level directly after loading.
class ContinueUnfinishedLevelLoadFinalizer : public Orvo::Loader::ILoadFinalizer {
public:
    // True only if an unfinished level was opened. The boot waits for this result, so nothing
    // awaited in here may wait for the end of the boot.
    Engine::Task<bool> TryFinalizeLoad() override {
        auto* levels = AGame::Service<LevelManager>();
        co_return levels&& co_await levels->TryContinueUnfinishedLevel();
    }
};
static const Engine::Described<ContinueUnfinishedLevelLoadFinalizer> described;

}  // namespace Entities::Level
