#pragma once

#include "framework/ui/tutorials/TutorialWaitUntils.h"
#include "game/level/fight/flow/LevelStateController.h"

namespace Entities::Equipment {
struct EventEquipmentLeveledUp;
struct EventGemEquipped;
struct EventQuickUpgradeUsed;
}  // namespace Entities::Equipment
namespace Entities::Loadout {
struct EventLoadoutTowerUpgraded;
}
namespace Entities::Level {
class EnemyClassDefinition;
class EnemyController;
}  // namespace Entities::Level

// Conditions of this game for which tutorial steps can wait.
namespace Entities::Tutorials {

using Orvo::Tutorials::ABaseWaitUntil;

// Waits for the next TEvent.
template <class TEvent>
class AWaitUntilEvent : public ABaseWaitUntil {
public:
    static void Describe(auto&) {}

protected:
    void Begin() override;
};
class WaitUntilTowerUpgraded : public AWaitUntilEvent<Loadout::EventLoadoutTowerUpgraded> {};
class WaitUntilGemEquipped : public AWaitUntilEvent<Equipment::EventGemEquipped> {};
class WaitUntilEquipmentLeveledUp : public AWaitUntilEvent<Equipment::EventEquipmentLeveledUp> {};
class WaitUntilQuickUpgradeUsed : public AWaitUntilEvent<Equipment::EventQuickUpgradeUsed> {};

// Waits until the level enters a certain state.
class WaitUntilLevelStateChanged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilLevelStateChanged>& type);

protected:
    void Begin() override;

private:
    void OnStateChanged(Level::ALevelState* state);
    Level::LevelStateType _stateType{};
};

class WaitUntilUnitTypeSpawned : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilUnitTypeSpawned>& type);

protected:
    void Begin() override;

private:
    void OnSpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition* enemyClass);
    std::vector<Engine::Ref<Level::EnemyClassDefinition>> _triggeringRanks;
};

class WaitUntilBoostAbilityActivated : public ABaseWaitUntil {
protected:
    void Begin() override;
};

// Waits until the stage selector shows the first stage that isn't completed yet.
class WaitUntilNextStageDisplayed : public ABaseWaitUntil {
protected:
    void Begin() override;

private:
    void OnStageChanged();
};

// Waits until the player has dragged the hero sideways. If _endsWithChoice is true, a skill choice also ends the step.
class WaitUntilHeroDragged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilHeroDragged>& type);

protected:
    void Begin() override { _routine = WaitForGesture(); }

private:
    Engine::Task<> WaitForGesture();

    float _minDelay = 1;          // seconds in which presses are ignored, so that the player reads the text
    bool _unpauseOnPress = true;  // ends the pause of a step that has paused the game
    float _minDistance = 1.2f;    // to the left or right
    bool _endsWithChoice = true;
};

}  // namespace Entities::Tutorials
