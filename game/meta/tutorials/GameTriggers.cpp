#include "engine/types/Type.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/ui/tutorials/TutorialReferences.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/units/EnemyDefinition.h"

// Triggers that start a tutorial in a level.
namespace Entities::Tutorials {

using Orvo::Core::AGame;
using Orvo::Tutorials::TutorialsManager;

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

// Starts the tutorial when _count rounds of skill choices are over in this run.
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
    Engine::Subscriptions _subscriptionsWhileEnabled;
};

void TriggerTutorialOnBattleStart::OnShow() {
    ATutorialStartTrigger::OnShow();
    Level::CurrentLevel::WhenSceneReady().Then({this, &TriggerTutorialOnBattleStart::OnSceneHandlerReady});
}

void TriggerTutorialOnBattleStart::OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene) {
    if (!scene || !IsVisible()) return;
    _isTriggered = false;
    if (scene->Get<Level::LevelStateController>()->CurrentStateType() == _stateType) return TryStartTutorial();
    ListenWhileShown(scene->Get<Level::LevelStateController>()->OnCurrentStateChangedSignal(), {this, &TriggerTutorialOnBattleStart::OnStateChanged});
}

void TriggerTutorialOnBattleStart::OnStateChanged(Level::ALevelState* state) {
    if (!state || state->StateType() != _stateType || std::exchange(_isTriggered, true)) return;
    // Waits one frame, because the same change of state may end another tutorial, which may be notified after this one.
    Orvo::Core::SceneComponentExtensions::InvokeNextFrame(*this, {this, &TriggerTutorialOnBattleStart::TryStartTutorial});
}

void TriggerTutorialOnSkillChoicesDone::OnFrame() {
    if (_isTriggered) return;
    auto* skills = AGame::Service<Level::SkillManager>();
    auto* tutorials = AGame::Service<TutorialsManager>();
    if (!skills || !tutorials || tutorials->IsTutorialActive()) return;
    if (skills->SkillChoiceIndex() + 1 < _count || skills->IsSkillChoiceInProgress()) return;
    _isTriggered = true;
    TryStartTutorial();
}

void TriggerTutorialOnUnitSpawn::OnEnable() {
    ATutorialStartTrigger::OnEnable();
    Level::CurrentLevel::WhenSceneReady().Then({this, &TriggerTutorialOnUnitSpawn::OnSceneHandlerReady});
}

void TriggerTutorialOnUnitSpawn::OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene) {
    if (!scene || !IsActiveAndEnabled()) return;
    _subscriptionsWhileEnabled.Listen(scene->Get<Level::EnemySpawnerController>()->EnemySpawnedSignal(),
                                      {this, &TriggerTutorialOnUnitSpawn::OnUnitSpawned});
}

void TriggerTutorialOnUnitSpawn::OnUnitSpawned(Level::EnemyController&, Level::EnemyClassDefinition* enemyClass) {
    if (enemyClass && Engine::Holds(_triggeringEnemyClasses, enemyClass)) TryStartTutorial();
}

void TriggerTutorialOnUnitSpawn::OnDisable() {
    _subscriptionsWhileEnabled.End();
    ATutorialStartTrigger::OnDisable();
}

void TriggerTutorialOnUnitSpawn::OnDestroy() {
    auto* tutorials = AGame::Service<TutorialsManager>();
    if (tutorials && TutorialPreset() && tutorials->CurrentTutorialStepList() == TutorialPreset()) tutorials->CancelCurrentTutorial();
    ATutorialStartTrigger::OnDestroy();
}

void TriggerTutorialOnBattleStart::Describe(Engine::TypeBuilder<TriggerTutorialOnBattleStart>& type) {
    type.Base<ATutorialStartTrigger>().Field("stateType", &TriggerTutorialOnBattleStart::_stateType);
}
void TriggerTutorialOnSkillChoicesDone::Describe(Engine::TypeBuilder<TriggerTutorialOnSkillChoicesDone>& type) {
    type.Base<ATutorialStartTrigger>().Field("count", &TriggerTutorialOnSkillChoicesDone::_count);
}
void TriggerTutorialOnUnitSpawn::Describe(Engine::TypeBuilder<TriggerTutorialOnUnitSpawn>& type) {
    type.Base<ATutorialStartTrigger>().Field("triggeringEnemyClasses", &TriggerTutorialOnUnitSpawn::_triggeringEnemyClasses).Needed();
}

}  // namespace Entities::Tutorials
