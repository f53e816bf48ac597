/*
 * Turns a level scene and a run into a level that can be played, and later takes the run out
 * again. SetUp is the way in: it spawns the UI, prepares the field and its surroundings, then
 * either starts the flow of a new run or restores an unfinished one. An unfinished run only
 * resumes its state and its enemies once the waves are preloaded. RemoveRun is the way back and
 * also undoes what SetUp has registered in global services, such as modifiers, mutators and
 * skills. PreloadWindows and ReleaseWindows are a separate pair that shares the list of preloaded
 * windows.
 */
#include "game/level/night/lifecycle/LevelSetup.h"

#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/scene/TextureScroller.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/window/WindowManager.h"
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
#include "game/level/fight/towers/ILoadout.h"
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
using Orvo::Modifiers::ModifierManager;
using Orvo::View::WindowManager;

namespace {

// A scene must contain the hero, the spawner, the towers, the grid and the states. The run gets
// its hero first, because grid and states receive the run afterwards.
void PrepareField(LevelScene& scene, RunInstance& run) {
    PlayerController& hero = *scene.Get<PlayerController>();
    run.Initialize(&hero);
    RuntimePlayerPowerMonitor::NotifyActivated();
    // Only the distance along z counts, in either direction: a start at z = -4 and a bound at z =
    // 10 give |-4 - 10| = 14.
    run.ArenaSize = std::abs(hero.GetArenaStartPosition().z - scene.Get<EnemySpawnerController>()->EnemiesSetTargetableBound());
    run.ManualAimMinZ = hero.GetFrontPosition().z;
    scene.Get<TowersManager>()->Initialize(scene);
    scene.Get<GridController>()->Initialize(run, scene);
    scene.Get<LevelStateController>()->Initialize(run);
}

void PrepareSurroundings(LevelScene& scene, RunInstance& run, const UnfinishedLevel* unfinished) {
    // A new run passes an empty list, so both cases take the same path.
    if (auto* money = scene.Get<LevelCurrencyController>()) money->Restore(unfinished ? unfinished->Money : decltype(UnfinishedLevel::Money)());
    if (auto* magicButton = scene.Get<MagicButtonController>()) magicButton->Initialize(run, unfinished ? unfinished->Trader : std::nullopt);
    if (auto* levels = scene.Get<PlayerLevelController>()) levels->Initialize(run);
    PlayerController& hero = *scene.Get<PlayerController>();
    // Must come before the health bars, which are bound to the hero below.
    hero.Initialize();
    if (auto* handler = Engine::As<LevelSceneHandler>(&scene)) {
        for (const auto& bar : handler->PlayerHealthBarDisplays()) {
            if (bar) bar->Initialize(hero);
        }
    }
    if (auto* events = scene.Get<GameplayEventsManager>()) events->Initialize(scene);
    AGame::The<LevelMutatorManager>().AddMutators(run.LevelContext().GetLevelMutators());
}

void StartFlow(LevelStateController& states, const LevelBeginning& beginning) {
    states.StartFlow();
    for (const auto& skill : beginning.CarriedSkills) AGame::The<SkillManager>().AddSkill(skill, false);
    // Set after the carried skills, so that adding them can't change the value any more. With 0,
    // the hero keeps the health from its own initialization.
    if (beginning.CarriedHealth > 0) beginning.Run->Player()->OverrideHealth(beginning.CarriedHealth);
}

// Registers the scaling of the run as a modifier provider. Without a preset, with scaling disabled
// by the test rules, or if the preset creates nothing, the run has no provider and RemoveRun has
// nothing to remove.
void StrengthenEnemies(RunInstance& run, const WorldLevelDifficultyScalingPreset* difficulty) {
    const ALevelContext& context = run.LevelContext();
    if (!difficulty || context.TestRules().DisableStageDifficultyScaling) return;
    auto* loadout = AGame::Service<ILoadout>();
    run.LevelDifficultyScaling =
        difficulty->CreateForRun(context.StageNumber() - 1, context.LevelFlowDefinition(), loadout ? loadout->ItemPower() : 0);
    if (!run.LevelDifficultyScaling) return;
    // The wave is set before the provider is added, so that the modifiers never see the scaling
    // without its wave. An unfinished run can start at a later wave here.
    run.LevelDifficultyScaling->SetWave(context.CurrentWaveIndex);
    // The manager gets a plain pointer while the run keeps the object. RemoveRun must therefore
    // take the provider out while the run still exists.
    AGame::The<ModifierManager>().AddProvider(run.LevelDifficultyScaling.get());
}

void SetUpActiveAbilities(const LevelScene& scene, const UnfinishedLevel* unfinished) {
    auto* settings = GameplayGlobalData::Instance();
    if (auto* boost = scene.Get<BoostAbilityController>()) {
        boost->Initialize(settings ? settings->DefaultBoostAbility.Get() : nullptr);
        // Sets the remaining time by adding a difference to the full duration: with a total of 10
        // seconds and 4 saved, it adds -6, which leaves 4.
        if (unfinished && unfinished->Boost) boost->AddDuration(*unfinished->Boost - boost->TotalDuration());
    }
    ActiveAbilityManager* abilities = scene.Get<ActiveAbilityManager>();
    if (!abilities) return;
    // Starts from an empty list, so that setting up again doesn't add the equipped abilities
    // twice.
    abilities->RemoveAll();
    if (auto* skins = AGame::Service<IEquippedSkins>()) {
        for (AActiveAbilityDefinition* ability : skins->ActiveAbilities()) {
            if (ability) abilities->AddAbility(ability);
        }
    }
    // Needs the abilities added above, because it only changes those it finds in the manager. The
    // bar follows, so that it starts with the restored uses and cooldowns.
    if (unfinished) unfinished->RestoreAbilities(*abilities);
    if (auto* bar = scene.Get<ActiveAbilitiesBarController>()) bar->Initialize(abilities);
}

}  // namespace

// The beginning is taken by value, so the coroutine keeps run and save alive across its waits.
// Scene and preset aren't copied and must exist until the task has finished.
Engine::Task<> LevelSetup::SetUp(LevelScene& scene, LevelBeginning beginning, const WorldLevelDifficultyScalingPreset* difficulty) {
    RunInstance& run = *beginning.Run;
    ALevelContext& context = run.LevelContext();
    const UnfinishedLevel* unfinished = beginning.Unfinished.get();
    if (auto* ui = scene.Get<LevelUiController>()) co_await ui->Spawn(context.LevelUiOverride());
    if (auto* visuals = scene.Get<Orvo::VisualPresets::VisualPresetDisplay>()) visuals->ApplyPresets(context.GetVisualBundle());
    if (auto* background = scene.Get<Utils::TextureScroller>()) background->SetCurrentPreset(context.GetBackgroundScrollerPreset());
    // A global switch, set before the hero is initialized. RemoveRun turns it off again.
    AGame::The<ModifierManager>().SuppressAccountModifiers(context.TestRules().SuppressAccountModifiers);
    PrepareField(scene, run);
    PrepareSurroundings(scene, run, unfinished);

    // The two branches exclude each other: carried skills and health only apply to a new run,
    // while an unfinished run brings its own and doesn't enter a state yet.
    if (unfinished) unfinished->Restore();
    else StartFlow(*scene.Get<LevelStateController>(), beginning);
    StrengthenEnemies(run, difficulty);
    Engine::Guarded("Preparing the active abilities", [&] { SetUpActiveAbilities(scene, unfinished); });
    if (auto* rubble = AGame::Service<CellUnlockController>()) rubble->Initialize(run);
    co_await scene.Get<EnemySpawnerController>()->PreloadAllWaves(beginning.Run);
    if (!unfinished) co_return;
    // Waits for the preloaded waves, because RestoreField spawns enemies immediately. A decided
    // run goes straight to AfterLevel and gets no enemies back.
    scene.Get<LevelStateController>()->ResumeFlow(beginning.IsOver ? LevelStateType::AfterLevel : LevelStateType::Battle);
    if (!beginning.IsOver) unfinished->RestoreField();
}

// Works on the current scene and skips that part if there is none. The global services are cleaned
// up in both cases, and run may be null.
void LevelSetup::RemoveRun(RunInstance* run) {
    if (LevelScene* scene = CurrentLevel::Scene()) {
        scene->Get<LevelStateController>()->Terminate();
        if (auto* levels = scene->Get<PlayerLevelController>()) levels->Terminate();
        if (auto* rubble = AGame::Service<CellUnlockController>()) rubble->Terminate();
        scene->Get<TowersManager>()->Terminate();
        if (auto* money = scene->Get<LevelCurrencyController>()) money->Reset();
        // Copies the list, because it changes with each removed tower.
        for (const auto& tower : std::vector(scene->Get<GridController>()->CurrentTowers())) TowerFactory::DestroyTowerController(tower.Get());
        // The grid ends after the towers are destroyed, because their list comes from it.
        scene->Get<GridController>()->Terminate();
    }
    if (auto* mutators = AGame::Service<LevelMutatorManager>()) mutators->ClearMutators();
    if (auto* skills = AGame::Service<SkillManager>()) skills->ResetState();
    auto* modifiers = AGame::Service<ModifierManager>();
    if (modifiers && run && run->LevelDifficultyScaling) modifiers->RemoveProvider(run->LevelDifficultyScaling.get());
    if (modifiers) modifiers->SuppressAccountModifiers(false);
    if (auto* pools = AGame::Service<LevelPools>()) pools->ClearAsync();
    RuntimeDifficultyMonitor::NotifyLevelEnded();
    // Counterpart of NotifyActivated in PrepareField.
    RuntimePlayerPowerMonitor::NotifyReset();
}

Engine::Task<> LevelSetup::PreloadWindows(const RunInstance& run) {
    auto& windows = AGame::The<WindowManager>();
    std::vector<Orvo::View::WindowDefinition*> definitions;
    MagicButtonController* magicButton = CurrentLevel::Get<MagicButtonController>();
    AGame::The<SkillManager>().CollectRunWindowDefinitions(run, magicButton ? magicButton->ChoiceOnSale() : std::nullopt, definitions);
    std::vector<Engine::Task<>> loading;
    for (auto* definition : definitions) {
        // Noted before the wait, so that ReleaseWindows also covers windows that are still
        // loading. Each entry stands for one override, even if a definition occurs twice.
        _preloadedWindows.emplace_back(definition);
        loading.push_back(windows.AddPreloadOverride(definition));
    }
    if (!loading.empty()) co_await Engine::WhenAll(std::move(loading));
}

void LevelSetup::ReleaseWindows() {
    auto* windows = AGame::Service<WindowManager>();
    // The list is emptied before the overrides are removed, so a second call does nothing and no
    // override is removed twice.
    for (const auto& definition : std::exchange(_preloadedWindows, {})) {
        if (windows && definition) windows->RemovePreloadOverride(definition.Get());
    }
}

}  // namespace Entities::Level
