#pragma once

#include "framework/core/sound/MusicChange.h"
#include "game/level/fight/flow/LevelStateController.h"

namespace Engine {
class Button;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}

namespace Entities::Level {

// The state before the battle. Places the hero's weapon, and waits until the player starts the battle or automatic play does so.
class InitialLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<InitialLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::Initial; }
    void OnEnter() override;

private:
    void OnExit() override { _autoStart.request_stop(); }
    void CreateAndEquipDefaultTower();
    void DisplayMostSignificantWeakness();
    void TryAutoStart();
    Engine::Task<> AutoStartAfterDelay(float delay, std::stop_token token);

    Engine::Ref<Engine::Button> _continueButton;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _mostSignificantWeaknessView;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasWeaknessToggle;
    Orvo::Audio::MusicChange _music;
    std::stop_source _autoStart;
};

// The state in which the player builds towers before the battle. At least one tower must be able to attack.
class BuildLevelState : public ALevelState {
public:
    static void Describe(Engine::TypeBuilder<BuildLevelState>& type);
    LevelStateType StateType() const override { return LevelStateType::Build; }
    void OnEnter() override;

private:
    bool CanStartBattle() const;
    void UpdateStartBattleButton();
    void OnBattleButtonClicked();

    Engine::Ref<Engine::Button> _battleButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _battleEnabledToggle;
};

}  // namespace Entities::Level
