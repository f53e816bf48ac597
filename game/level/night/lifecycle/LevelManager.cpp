#include "game/level/night/lifecycle/LevelManager.h"

#include "engine/Log.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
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
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/draft/progression/PlayerLevelController.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/IEquippedSkins.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelCurrencyController.h"
#include "game/level/night/lifecycle/LevelSceneHandler.h"
#include "game/level/night/lifecycle/UnfinishedLevel.h"
#include "game/level/view/events/GameplayEventsManager.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/level/view/ui/ActiveAbilityViews.h"
#include "game/level/view/ui/CellUnlockController.h"
#include "game/level/view/ui/LevelUiController.h"
#include "game/level/view/ui/MagicButton.h"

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

// Whatever goes wrong while a level is taken down, another can start afterwards.
class TakingDown {
public:
    explicit TakingDown(LevelPhase& phase) : _phase(phase) { _phase = LevelPhase::Ending; }
    ~TakingDown() { _phase = LevelPhase::None; }
    TakingDown(const TakingDown&) = delete;

private:
    LevelPhase& _phase;
};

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

Engine::Task<> TellThatItHasClosed(std::shared_ptr<RunInstance> run) {
    for (const auto& hook : run->LevelContext().HooksOf<IRunLevelClosedHook>()) {
        try {
            if (hook) co_await hook->OnRunLevelClosed(run);
        } catch (const std::exception&) {
            Engine::ReportGuarded("A level has closed", std::current_exception());
        }
    }
}

}  // namespace

Engine::Task<> LevelManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _playerVariables = std::make_shared<PlayerVariables>();
    CurrentLevel::SetVariables(_playerVariables.get());
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddReceiver(*_playerVariables);
    co_return;
}

void LevelManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(ModifierManager)); }

// What ends with the game finds no level any more, just as it finds no services.
void LevelManager::OnQuit() { CurrentLevel::Forget(); }

void LevelManager::OnDestroy() {
    CurrentLevel::Forget();
    ALoadableServiceManager::OnDestroy();
}

// Start

Engine::Task<> LevelManager::StartLevelAsync(Context context, ScreenDefinition* returnScreen) {
    if (!context || !CanStartLevel()) {
        Engine::Log::Error("[LevelManager] There is another level, or none to start", this);
        co_return;
    }
    if (returnScreen) _previousScreen = returnScreen;
    co_await BringUp({.Run = std::make_shared<RunInstance>(std::move(context))});
}

void LevelManager::LetWindowsWait() {
    auto* sequencer = AGame::Service<IGlobalSequencer>();
    auto isWaiting = [](const Orvo::SequenceActions::ASequenceAction& action) {
        return Engine::Is<Orvo::View::WindowSequenceAction>(&action) && !action.IsPlaying();
    };
    while (auto window = sequencer ? sequencer->FindAction(isWaiting, false) : nullptr) {
        sequencer->MainSequence().RemoveAction(*window, false);
        _waitingWindows.push_back(std::move(window));
    }
}

// What came up on the way would lie over the battle, and keep its cards back.
void LevelManager::CloseWindowsOfHome() {
    if (auto* windows = AGame::Service<WindowManager>()) windows->CloseAllWindowsImmediately();
    LetWindowsWait();
}

Engine::Task<> LevelManager::ShowHome() {
    co_await ShowLoading(false);
    auto* sequencer = AGame::Service<IGlobalSequencer>();
    if (sequencer) sequencer->Append(std::exchange(_waitingWindows, {}));
}

Engine::Task<> LevelManager::BringUp(Beginning beginning) {
    _phase = LevelPhase::Beginning;
    LetWindowsWait();
    _currentRun = beginning.Run;
    CurrentLevel::SetRun(_currentRun.get());
    const ALevelContext& context = _currentRun->LevelContext();
    auto* world = context.CampaignMode() && !context.IsTest() ? AGame::Service<IWorldProgress>() : nullptr;
    if (world) world->SetCurrentStage(world->GetStageInstance(context.CampaignStageIndex()), *context.CampaignMode());
    if (auto* skills = AGame::Service<SkillManager>()) skills->ResetState();
    std::exception_ptr error;
    try {
        co_await LoadLevel(std::move(beginning));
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

Engine::Task<> LevelManager::LoadLevel(Beginning beginning) {
    co_await ShowLoading(true, beginning.Before != nullptr);
    Engine::Input::MultiTouchEnabled = false;
    Orvo::View::ScreenStay stay = co_await OpenLevelScreen();
    co_await SetUpScene(beginning);
    co_await PreloadLevelWindows(beginning.Run);
    if (!beginning.Before) CloseWindowsOfHome();  // those that were still on their way
    co_await ShowLoading(false);
    CurrentLevel::Loaded().Dispatch();
}

Engine::Task<Orvo::View::ScreenStay> LevelManager::OpenLevelScreen() {
    Engine::Ref<ScreenManager> screens = &co_await AGame::WaitForService<ScreenManager>();
    co_await Engine::While([screens] { return screens && screens->IsChanging(); });  // another finger was on its way somewhere else
    if (!screens) throw std::runtime_error("[LevelManager] The game has ended");
    Orvo::View::IScreenDetail* active = screens->ActiveScreen();
    auto* from = active ? Engine::As<ScreenDefinition>(active->ScreenDefinition()) : nullptr;
    if (!_levelScreen) throw std::runtime_error("[LevelManager] There is no screen for levels");
    if (from != _levelScreen.Get()) {
        if (!_previousScreen) _previousScreen = from;
        if (!co_await screens->ChangeScreenAsync(*_levelScreen)) throw std::runtime_error("[LevelManager] The screen for levels can't be opened");
        CloseWindowsOfHome();
    }
    Orvo::View::ScreenStay stay(*screens);
    co_await Engine::NextFrame();
    if (!CurrentLevel::Scene()) throw std::runtime_error("[LevelManager] The scene of the level has no handler");
    co_return stay;
}

Engine::Task<> LevelManager::SetUpScene(Beginning beginning) {
    SharedRun run = beginning.Run;
    ALevelContext& context = run->LevelContext();
    LevelScene& scene = *CurrentLevel::Scene();
    if (auto* ui = scene.Get<LevelUiController>()) co_await ui->Spawn(context.LevelUiOverride());
    if (auto* looks = scene.VisualSwitcher()) looks->ApplyPresets(context.GetVisualBundle());
    if (auto* background = scene.BackgroundScroller()) background->SetCurrentPreset(context.GetBackgroundScrollerPreset());

    PlayerController& hero = *scene.PlayerController();
    run->Initialize(&hero);
    RuntimePlayerPowerMonitor::NotifyActivated();
    run->ArenaSize = std::abs(hero.GetArenaStartPosition().z - scene.EnemySpawnerController()->EnemiesSetTargetableBound());
    run->ManualAimMinZ = hero.GetFrontPosition().z;
    scene.TowersManager()->Initialize(scene);
    scene.GridController()->Initialize(*run, scene);
    scene.StateController()->Initialize(*run);
    if (auto* money = scene.Get<LevelCurrencyController>()) money->Restore(beginning.Before ? beginning.Before->Money : decltype(UnfinishedLevel::Money)());
    if (auto* magic = scene.Get<MagicButtonController>()) magic->Initialize(*run);
    if (auto* levels = scene.Get<PlayerLevelController>()) levels->Initialize(*run);
    hero.Initialize();
    if (auto* handler = Engine::As<LevelSceneHandler>(&scene)) {
        for (const auto& bar : handler->PlayerHealthBarDisplays()) {
            if (bar) bar->Initialize(hero);
        }
    }
    if (auto* events = scene.Get<GameplayEventsManager>()) events->Initialize(scene);
    if (auto* mutators = AGame::Service<LevelMutatorManager>()) mutators->AddMutators(context.GetLevelMutators());

    if (beginning.Before) beginning.Before->TakeUpAgain();
    else StartFlow(beginning);
    run->LevelDifficultyScaling = CreateDifficultyScaling(context);
    if (run->LevelDifficultyScaling) {
        run->LevelDifficultyScaling->SetWave(context.CurrentWaveIndex);
        if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddProvider(run->LevelDifficultyScaling.get());
    }
    Engine::Guarded("[LevelManager] Failed to initialize active abilities", [&] { SetUpActiveAbilities(beginning.Before.get()); });
    if (auto* rubble = AGame::Service<CellUnlockController>()) rubble->Initialize(*run);
    co_await scene.EnemySpawnerController()->PreloadAllWaves(run);
    if (beginning.Before) scene.StateController()->ResumeFlow(beginning.IsOver ? LevelStateType::AfterLevel : LevelStateType::Battle);
    if (beginning.Before && !beginning.IsOver) {
        beginning.Before->BringBackTheField();
        RememberUnfinishedLevel();
    }

    RunStartedEvent event;
    event.Run = run;
    event.Loadout = GetUnlockedTowers();
    event.GoesOn = beginning.Before != nullptr;
    if (!beginning.IsOver) Orvo::Core::Announce("A run has begun", event);
}

void LevelManager::StartFlow(const Beginning& beginning) {
    LevelStateController& states = *CurrentLevel::Scene()->StateController();
    states.StartFlow();
    auto* skills = AGame::Service<SkillManager>();
    for (const auto& skill : beginning.CarriedSkills) {
        if (skills) skills->AddSkill(skill, false);
    }
    if (beginning.Run->LevelContext().BeginsInBattle()) states.SetState(LevelStateType::Battle);
}

void LevelManager::SetUpActiveAbilities(const UnfinishedLevel* before) {
    auto* settings = GameplayGlobalData::Instance();
    const LevelScene& scene = *CurrentLevel::Scene();
    if (auto* boost = scene.Get<BoostAbilityController>()) {
        boost->Initialize(settings ? settings->DefaultBoostAbility.Get() : nullptr);
        if (before && before->Boost) boost->AddDuration(*before->Boost - boost->TotalDuration());
    }
    ActiveAbilityManager* abilities = scene.Get<ActiveAbilityManager>();
    if (!abilities) return;
    abilities->RemoveAll();
    if (auto* skins = AGame::Service<IEquippedSkins>()) {
        for (AActiveAbilityDefinition* ability : skins->ActiveAbilities()) {
            if (ability) abilities->AddAbility(ability);
        }
    }
    if (before) before->TakeUpAbilities(*abilities);
    if (auto* bar = scene.Get<ActiveAbilitiesBarController>()) bar->Initialize(abilities);
}

std::shared_ptr<ALevelDifficultyScaling> LevelManager::CreateDifficultyScaling(const ALevelContext& context) const {
    if (context.TestRules().DisableStageDifficultyScaling) return nullptr;
    auto* preset = context.CampaignMode() ? GetDifficultyScalingPresetForMode(*context.CampaignMode()) : context.DifficultyScalingPreset();
    auto* loadout = AGame::Service<ILoadout>();
    return preset ? preset->CreateForRun(context.StageNumber() - 1, context.LevelFlowDefinition(), loadout ? loadout->ItemPower() : 0) : nullptr;
}

Engine::Task<> LevelManager::PreloadLevelWindows(SharedRun run) {
    auto* skills = AGame::Service<SkillManager>();
    auto* windows = AGame::Service<WindowManager>();
    if (!skills || !windows) co_return;
    std::vector<Orvo::View::WindowDefinition*> definitions;
    const LevelScene* scene = CurrentLevel::Scene();
    MagicButtonController* magic = scene ? scene->Get<MagicButtonController>() : nullptr;
    skills->CollectRunWindowDefinitions(*run, magic ? magic->ChoiceOnSale() : std::nullopt, definitions);
    std::vector<Engine::Task<>> loading;
    for (auto* definition : definitions) {
        _preloadedLevelWindows.emplace_back(definition);
        loading.push_back(windows->AddPreloadOverride(definition));
    }
    if (!loading.empty()) co_await Engine::WhenAll(std::move(loading));
}

void LevelManager::ReleaseLevelWindows() {
    auto* windows = AGame::Service<WindowManager>();
    for (const auto& definition : std::exchange(_preloadedLevelWindows, {})) {
        if (windows && definition) windows->RemovePreloadOverride(definition.Get());
    }
}

// An unfinished one

void LevelManager::RememberUnfinishedLevel(std::optional<RunResultType> outcome) {
    bool hasBegun = _currentRun && !_currentRun->ID().empty();
    if (hasBegun) CountPrice();  // who comes back from here goes on
    if (_unfinishedLevel && _currentRun && _currentRun->LevelContext().CanBeContinued()) _unfinishedLevel->Remember(UnfinishedLevel::Record(_currentRun, outcome));
}

void LevelManager::ForgetUnfinishedLevel() {
    if (_unfinishedLevel) _unfinishedLevel->Forget();
}

Engine::Task<bool> LevelManager::TryContinueUnfinishedLevel() {
    Unfinished level = _unfinishedLevel && CanStartLevel() ? _unfinishedLevel->Read() : nullptr;
    if (!level) co_return false;
    auto returnPrice = [&] {
        ForgetUnfinishedLevel();
        ReturnPrice(LevelPlayHelper::GetPlayCost(level->Run->LevelContext()));
    };
    if (level->Run->ID().empty()) {  // paid for, but it never began
        returnPrice();
        co_return false;
    }
    Beginning beginning{.Run = level->Run, .Before = level, .IsOver = true};
    if (!level->Outcome) {
        auto* windows = AGame::Service<WindowManager>();
        auto* question = windows ? windows->OpenWindowOnRoot(_dialogWindow.Get(), _continueUnfinishedLevelDialog) : nullptr;
        Orvo::View::WindowReturnData answer = co_await Orvo::View::AnswerOf(question);
        if (!answer.windowDefinition) co_return false;
        const bool* goesOn = answer.TryCastResult<bool>();
        beginning.IsOver = !goesOn || !*goesOn;
    }
    if (beginning.IsOver) level->Run->Result = level->Outcome.value_or(RunResultType::Surrender);
    if (!CanStartLevel()) co_return false;
    try {
        co_await BringUp(std::move(beginning));
        co_return true;
    } catch (const std::exception& error) {
        Engine::Log::Error(fmt::format("The unfinished level can't go on: {}", error.what()), this);
        returnPrice();
        co_return false;
    }
}

// End

Engine::Task<> LevelManager::CloseLevelAsync() {
    ForgetUnfinishedLevel();
    if (_phase != LevelPhase::Open) co_return co_await Engine::While([this] { return _phase == LevelPhase::Ending; });
    ReturnPrice(std::exchange(_price, {}));  // he leaves before it has begun
    co_await Close(false);
}

Engine::Task<> LevelManager::Close(bool goesOn) {
    TakingDown end(_phase);
    SharedRun closed = _currentRun;
    TerminateLevel();
    co_await ShowLoading(true, true, true);
    Engine::Input::MultiTouchEnabled = true;
    PreviousLevelResult = closed->Result;
    PreviousLevelStageIndex = closed->LevelContext().CampaignStageIndex();
    co_await ReturnToPreviousScreen();
    ForgetRun();
    ReleaseLevelWindows();
    if (!goesOn) co_await ShowHome();
    CurrentLevel::Unloaded().Dispatch();
    if (!goesOn) co_await TellThatItHasClosed(closed);
}

Engine::Task<> LevelManager::ReturnToPreviousScreen() {
    Engine::Ref<ScreenDefinition> previous = std::exchange(_previousScreen, nullptr);
    auto* screens = AGame::Service<ScreenManager>();
    for (const auto& target : {previous, _menuScreen}) {
        if (!screens || !target) continue;
        co_await Engine::While([screens = Engine::Ref(screens)] { return screens && screens->IsChanging(); });
        if (screens->ActiveScreen() && screens->ActiveScreen()->ScreenDefinition() == target.Get()) co_return;
        if (co_await screens->ChangeScreenAsync(*target)) co_return;
    }
    Engine::Log::Error("[LevelManager] There is no way back from the level", this);
}

void LevelManager::ForgetRun() {
    _currentRun = nullptr;
    CurrentLevel::Forget();
    if (auto* skills = AGame::Service<SkillManager>()) skills->ResetState();
}

void LevelManager::TerminateLevel() {
    if (LevelScene* scene = CurrentLevel::Scene()) {
        scene->StateController()->Terminate();
        if (auto* levels = scene->Get<PlayerLevelController>()) levels->Terminate();
        if (auto* rubble = AGame::Service<CellUnlockController>()) rubble->Terminate();
        scene->TowersManager()->Terminate();
        if (auto* money = scene->Get<LevelCurrencyController>()) money->Reset();
        // Removing one writes the list anew.
        for (const auto& tower : std::vector(scene->GridController()->CurrentTowers())) TowerFactory::DestroyTowerController(tower.Get());
        scene->GridController()->Terminate();
    }
    if (auto* mutators = AGame::Service<LevelMutatorManager>()) mutators->ClearMutators();
    if (auto* skills = AGame::Service<SkillManager>()) skills->ResetState();
    if (_currentRun && _currentRun->LevelDifficultyScaling) {
        if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->RemoveProvider(_currentRun->LevelDifficultyScaling.get());
    }
    if (auto* pools = AGame::Service<LevelPools>()) pools->ClearAsync();
    RuntimeDifficultyMonitor::NotifyLevelEnded();
    RuntimePlayerPowerMonitor::NotifyReset();
}

// What comes next

void LevelManager::ReturnPrice(const Orvo::Currencies::CurrencyAmount& price) {
    Orvo::Currencies::UncountedChanges back;
    if (price.ExactValue() <= 0) return;
    if (auto* wallet = AGame::Service<Orvo::Currencies::ICurrencyManager>()) wallet->AddCurrency(price);
}

void LevelManager::CountPrice() {
    Orvo::Currencies::CurrencyAmount price = std::exchange(_price, {});
    auto* wallet = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* pocket = wallet ? wallet->GetCurrencyPocket(price.Definition()) : nullptr;
    if (pocket && price.ExactValue() > 0) pocket->CountSpent(price.ExactValue());
}

Engine::Task<DealResult> LevelManager::PlayAsync(Context level, ScreenDefinition* returnScreen) {
    Engine::Ref<LevelManager> levels = AGame::Service<LevelManager>();
    // A second tap while a level comes up must not cost anything.
    if (!level || !levels || !levels->CanStartLevel()) co_return DealResult::Refused;
    Orvo::Currencies::CurrencyAmount price = LevelPlayHelper::GetPlayCost(*level);
    DealResult result = Orvo::Currencies::MakeDeal({.Prices = {price}, .IsOnTrial = true});
    if (result != DealResult::Done) co_return result;
    bool begins = levels && levels->CanStartLevel();  // whoever has heard of the payment may have started another
    try {
        if (!begins) throw std::runtime_error("there is another one");
        Engine::Task<> start = levels->StartLevelAsync(std::move(level), returnScreen);
        levels->_price = price;
        levels->RememberUnfinishedLevel();  // in one save with the price
        co_await start;
        co_return DealResult::Done;
    } catch (const std::exception& error) {
        Engine::Log::Error(fmt::format("The level didn't start: {}", error.what()));
    }
    if (begins && levels) {
        levels->ForgetUnfinishedLevel();
        levels->_price = {};
    }
    ReturnPrice(price);
    co_return DealResult::Refused;
}

Engine::Task<> LevelManager::CloseLevelAndStartNext(Context finished, bool isAutomatic, Orvo::TaskQueue::TaskQueueDefinition* queueToSuspend) {
    if (_phase != LevelPhase::Open) co_return;
    Context next = _currentRun->IsWin() ? LevelPlayHelper::NextStage(*finished) : LevelPlayHelper::SameStage(*finished);
    if (!next || !LevelPlayHelper::CanPay(*next)) {
        co_await CloseLevelAsync();
        if (next) Orvo::Currencies::IShopping::TryOpenShop(LevelPlayHelper::GetPlayCost(*next).Definition());  // it says why it opened
        co_return;
    }
    next->WasAutoNextStageStarted = isAutomatic;
    SharedRun closed = _currentRun;
    {
        QueueSuspension quiet(queueToSuspend);
        Orvo::View::PreloadSuspension suspension;
        if (auto* screens = AGame::Service<ScreenManager>()) suspension = co_await screens->SuspendPreload();
        if (_phase != LevelPhase::Open) co_return;  // somebody else has left it meanwhile
        co_await Close(true);
        if (co_await PlayAsync(std::move(next)) == DealResult::Done) co_return;
        co_await suspension.Release();
    }
    co_await ShowHome();
    co_await TellThatItHasClosed(closed);
    if (queueToSuspend) queueToSuspend->TryStartExecution();  // home greets him after all
}

Engine::Task<> LevelManager::StartNextFloor() {
    SharedRun finished = _currentRun;
    auto* skillManager = AGame::Service<SkillManager>();
    Skills skills = skillManager ? skillManager->CurrentSkills() : Skills();
    float health = finished->Player() ? finished->Player()->CurrentHealth() : 0;
    finished->DispatchRunEndedEvent(nullptr);
    finished->LevelContext().ProceedToNextFloor(*finished);
    TerminateLevel();
    _phase = LevelPhase::None;
    auto next = std::make_shared<RunInstance>(finished->SharedContext());
    next->PlayerInGameLevel = next->FirstInGameLevel = finished->PlayerInGameLevel;
    co_await BringUp({.Run = next, .CarriedSkills = std::move(skills)});
    if (CurrentLevel::Scene() && health > 0) CurrentLevel::Scene()->PlayerController()->OverrideHealth(health);
}

void LevelManager::Describe(Engine::TypeBuilder<LevelManager>& type) {
    using Self = LevelManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_levelScreen, &Self::_menuScreen, &Self::_unfinishedLevel, &Self::_dialogWindow, &Self::_continueUnfinishedLevelDialog,
                &Self::_difficultyScalingPreset, &Self::_hardModeDifficultyScalingPreset>();
}
static const Engine::Described<LevelManager> manager;

}  // namespace Entities::Level
