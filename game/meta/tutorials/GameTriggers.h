#pragma once

#include "framework/ui/tutorials/TutorialReferences.h"
#include "game/level/fight/flow/LevelStateController.h"

namespace Entities::Level {
class EnemyClassDefinition;
class EnemyController;
}  // namespace Entities::Level

// Triggers that start a tutorial in a level.
namespace Entities::Tutorials {

// Starts the tutorial when the level enters a certain state.
class TriggerTutorialOnBattleStart : public Orvo::Tutorials::ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnBattleStart>& type);

protected:
    void OnShow() override;

private:
    void OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene);
    void OnStateChanged(Level::ALevelState* state);

    Level::LevelStateType _stateType = Level::LevelStateType::Battle;
    bool _isTriggered = false;
};

// Starts the tutorial when the player has chosen _count skills in this run.
class TriggerTutorialOnSkillChoicesDone : public Orvo::Tutorials::ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnSkillChoicesDone>& type);

protected:
    void OnFrame() override;

private:
    int _count = 2;
    bool _isTriggered = false;
};

class TriggerTutorialOnUnitSpawn : public Orvo::Tutorials::ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnUnitSpawn>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene);
    void OnUnitSpawned(Level::EnemyController& enemy, Level::EnemyClassDefinition* enemyClass);

    std::vector<Engine::Ref<Level::EnemyClassDefinition>> _triggeringEnemyClasses;
    Engine::Subscriptions _heardWhileEnabled;
};

}  // namespace Entities::Tutorials
