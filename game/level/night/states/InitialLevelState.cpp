/*
 * Carries the level from its start to the battle: both states here end in a request for the Battle
 * state. InitialLevelState fills the first grid slot on entry, then lets a click on the button or
 * a countdown make that request, whichever comes first; OnExit signals the countdown to stop.
 * BuildLevelState watches the grid instead and keeps its button in step with the towers on it.
 * Listeners are registered through WhileCurrent(), and the references to buttons, toggles and the
 * view may be empty, hence the null checks.
 */
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/sound/MusicChange.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// The state before the battle. Places the hero's weapon, and waits until the player starts the battle or automatic play does so.
class InitialLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<InitialLevelState>& type) {
        type.Base<ALevelState>();
        type.Fields<&InitialLevelState::_continueButton, &InitialLevelState::_mostSignificantWeaknessView, &InitialLevelState::_hasWeaknessToggle,
                    &InitialLevelState::_music>();
    }
    LevelStateType StateType() const override { return LevelStateType::Initial; }
    // The listener only reports later changes of auto-play, so TryAutoStart is also called
    // directly. Without that call, a run that enters with auto-play already on would wait for a
    // click.
    void OnEnter() override {
        if (_continueButton) WhileCurrent().Listen(_continueButton->Clicked, {this, [this] { RequestExit(LevelStateType::Battle, false); }});
        CreateAndEquipDefaultTower();
        DisplayMostSignificantWeakness();
        if (auto* autoPlay = AGame::Service<AutoPlayManager>())
            WhileCurrent().Listen(autoPlay->AutoPlayActiveChanged(), {this, &InitialLevelState::TryAutoStart});
        TryAutoStart();
        _music.TryApply();
    }

private:
    void OnExit() override { _autoStart.request_stop(); }
    void CreateAndEquipDefaultTower() {
        // Missing settings or a missing condition count as permission. Only a condition that
        // evaluates to false keeps the tower out.
        auto* settings = GameplayGlobalData::Instance();
        if (settings && settings->SpawnDefaultTowerCondition && !settings->SpawnDefaultTowerCondition->Evaluate()) return;
        auto* loadout = AGame::Service<ILoadout>();
        ATowerDefinition* definition = loadout ? loadout->HeroTower() : nullptr;
        CellController* cell = SceneHandler()->Get<GridController>()->TryGetSlotCell(0);
        // An occupied slot 0 is left as it is, so a tower that already stands there is neither
        // replaced nor doubled.
        if (!definition || !cell || cell->IsOccupied()) return;
        auto tower = std::make_shared<TowerInstance>(definition);
        // The look depends on the cell, so it is set on the instance before a controller is
        // created from it.
        tower->SetPrefabVisualID(cell->TowerVisualID());
        SceneHandler()->Get<TowersManager>()->TryInstantiateTowerController(tower, *cell, TowerPlacementSource::InitialSpawn);
    }
    void DisplayMostSignificantWeakness() {
        std::optional<AccumulatedAffinity> weakness = Run()->MostSignificantWeakness();
        // The toggle is set in both cases, so it also goes to false if the run has no weakness.
        // The view is then left untouched and keeps its last preset.
        if (_hasWeaknessToggle) _hasWeaknessToggle->SetState(weakness.has_value());
        if (weakness && _mostSignificantWeaknessView) _mostSignificantWeaknessView->ApplyPresets(&weakness->DamageType->Visual());
    }
    void TryAutoStart() {
        // Every change of auto-play first stops the countdown in progress. That covers switching
        // off, where the method returns below, and keeps two countdowns from running side by side.
        // If auto-play is still on, the full delay starts again.
        _autoStart.request_stop();
        auto* autoPlay = AGame::Service<AutoPlayManager>();
        if (!autoPlay || !autoPlay->IsAutoPlayActiveForRun(Run().get())) return;
        // A stop_source can't be reset after a stop request. Without a new one, the next countdown
        // would get a token that is already stopped.
        _autoStart = {};
        AutoStartAfterDelay(autoPlay->Settings().LevelStartDelay, _autoStart.get_token());
    }
    // Starts the battle after delay seconds of real time. The time in which the level is still loading or a window is open doesn't count.
    Engine::Task<> AutoStartAfterDelay(float delay, std::stop_token) {
        auto isCovered = [] {
            auto* overlay = AGame::Service<Orvo::View::LoadingOverlay>();
            auto* windows = AGame::Service<Orvo::View::WindowManager>();
            return (overlay && overlay->IsVisible()) || (windows && !windows->OpenedWindows().empty());
        };
        while (delay > 0) {
            co_await Engine::NextFrame();
            // A covered frame pauses the countdown and doesn't restart it. With a delay of 2 and a
            // window that opens after 1 second and stays for 3, the exit is requested after about
            // 5 seconds. A delay of zero or less skips the loop.
            if (!isCovered()) delay -= static_cast<float>(Engine::Time::UnscaledDelta());
        }
        RequestExit(LevelStateType::Battle, false);
    }

    Engine::Ref<Engine::Button> _continueButton;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _mostSignificantWeaknessView;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasWeaknessToggle;
    Orvo::Audio::MusicChange _music;
    std::stop_source _autoStart;
};

// The state in which the player builds towers before the battle. At least one tower must be able to attack.
class BuildLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<BuildLevelState>& type) {
        type.Base<ALevelState>();
        type.Fields<&BuildLevelState::_battleButton, &BuildLevelState::_battleEnabledToggle>();
    }
    LevelStateType StateType() const override { return LevelStateType::Build; }
    void OnEnter() override {
        if (_battleButton) WhileCurrent().Listen(_battleButton->Clicked, {this, &BuildLevelState::OnBattleButtonClicked});
        // The event covers towers placed or removed later; the direct call below sets the button
        // for the towers that are already there.
        WhileCurrent().Listen(SceneHandler()->Get<GridController>()->CellContentChanged(), {this, &BuildLevelState::UpdateStartBattleButton});
        UpdateStartBattleButton();
    }

private:
    bool CanStartBattle() const {
        // An empty grid gives false. Empty entries and towers without a definition are skipped,
        // and other tower types don't count: three of those give false, and adding one Offensive
        // tower gives true.
        return std::ranges::any_of(SceneHandler()->Get<GridController>()->CurrentTowers(), [](const auto& tower) {
            return tower && tower->Definition() && tower->Definition()->TowerType() == TowerType::Offensive;
        });
    }
    void UpdateStartBattleButton() {
        bool canStart = CanStartBattle();
        if (_battleButton) _battleButton->SetInteractable(canStart);
        if (_battleEnabledToggle) _battleEnabledToggle->SetState(canStart);
    }
    void OnBattleButtonClicked() {
        // Checks the grid again at the click, so the rule holds even if the button was not
        // disabled in time.
        if (CanStartBattle()) RequestExit(LevelStateType::Battle, false);
        else Debug::LogError("Cannot start battle, do not have offensive tower equipped");
    }

    Engine::Ref<Engine::Button> _battleButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _battleEnabledToggle;
};

}  // namespace Entities::Level
