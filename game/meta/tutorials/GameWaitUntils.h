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
namespace Entities::WorldProgress {
struct StageScrollerItemData;
}
namespace Entities::Level {
struct BoostAbilityActivatedContext;
class EnemyClassDefinition;
class EnemyController;
}  // namespace Entities::Level

// What the steps of a tutorial wait for in this game.
namespace Entities::Tutorials {

using Orvo::Tutorials::ABaseWaitUntil;

// The next event of a kind.
template <class TEvent>
class AWaitUntilEvent : public ABaseWaitUntil {
public:
    static void Describe(auto&) {}

protected:
    void Begin() override;
    void End() override;

private:
    void OnEvent(const TEvent&) { Complete(); }
};
class WaitUntilTowerUpgraded : public AWaitUntilEvent<Loadout::EventLoadoutTowerUpgraded> {};
class WaitUntilGemEquipped : public AWaitUntilEvent<Equipment::EventGemEquipped> {};
class WaitUntilEquipmentLeveledUp : public AWaitUntilEvent<Equipment::EventEquipmentLeveledUp> {};
class WaitUntilQuickUpgradeUsed : public AWaitUntilEvent<Equipment::EventQuickUpgradeUsed> {};

// The next time that the level comes to a state.
class WaitUntilLevelStateChanged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilLevelStateChanged>& type);

protected:
    void Begin() override;
    void End() override;

private:
    void OnStateChanged(Level::ALevelState* state);
    Level::LevelStateType _stateType{};
};

class WaitUntilUnitTypeSpawned : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilUnitTypeSpawned>& type);

protected:
    void Begin() override;
    void End() override;

private:
    void OnSpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition* enemyClass);
    std::vector<Engine::Ref<Level::EnemyClassDefinition>> _triggeringRanks;
};

class WaitUntilBoostAbilityActivated : public ABaseWaitUntil {
protected:
    void Begin() override;
    void End() override;

private:
    void OnActivated(const Level::BoostAbilityActivatedContext&) { Complete(); }
};

// The stage selector shows the first stage that isn't won yet.
class WaitUntilNextStageDisplayed : public ABaseWaitUntil {
protected:
    void Begin() override;
    void End() override;

private:
    void OnStageChanged(const WorldProgress::StageScrollerItemData*);
};

// The player has drawn the hero aside, or, unless the lesson outlasts it, has come to a choice of skills before that.
class WaitUntilHeroDragged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilHeroDragged>& type);

protected:
    void Begin() override { _routine = WaitForGesture(); }

private:
    Engine::Task<> WaitForGesture();

    float _minDelay = 1;          // seconds before a press counts, so that nobody passes over the text unread
    bool _unpauseOnPress = true;  // for a step that has paused the game
    float _minDistance = 1.2f;    // to either side
    bool _endsWithChoice = true;
};

}  // namespace Entities::Tutorials
