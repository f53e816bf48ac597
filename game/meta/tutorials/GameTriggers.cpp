#include "game/meta/tutorials/GameTriggers.h"

#include "engine/types/Type.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Tutorials {

using Orvo::Core::AGame;
using Orvo::Tutorials::TutorialsManager;

void TriggerTutorialOnBattleStart::OnShow() {
    ATutorialStartTrigger::OnShow();
    Level::CurrentLevel::WhenSceneReady().Then({this, &TriggerTutorialOnBattleStart::OnSceneHandlerReady});
}

void TriggerTutorialOnBattleStart::OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene) {
    if (!scene || !IsVisible()) return;
    _scene = scene;
    if (scene->StateController()->CurrentStateType() == _stateType) return TryStartTutorial();
    scene->StateController()->OnCurrentStateChangedSignal().AddListener({this, &TriggerTutorialOnBattleStart::OnStateChanged});
}

void TriggerTutorialOnBattleStart::OnStateChanged(Level::ALevelState* state) {
    if (!state || state->StateType() != _stateType) return;
    _scene->StateController()->OnCurrentStateChangedSignal().RemoveListener({this, &TriggerTutorialOnBattleStart::OnStateChanged});
    // Waits one frame, because another tutorial that ends with the same change may be notified after this one.
    Orvo::Core::SceneComponentExtensions::InvokeNextFrame(*this, {this, &TriggerTutorialOnBattleStart::TryStartTutorial});
}

void TriggerTutorialOnBattleStart::OnHide() {
    if (_scene && _scene->StateController()) {
        _scene->StateController()->OnCurrentStateChangedSignal().RemoveListener({this, &TriggerTutorialOnBattleStart::OnStateChanged});
    }
    ATutorialStartTrigger::OnHide();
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
    _scene = scene;
    scene->EnemySpawnerController()->EnemySpawnedSignal().AddListener({this, &TriggerTutorialOnUnitSpawn::OnUnitSpawned});
}

void TriggerTutorialOnUnitSpawn::OnUnitSpawned(Level::EnemyController&, Level::EnemyClassDefinition* enemyClass) {
    if (enemyClass && Engine::Holds(_triggeringEnemyClasses, enemyClass)) TryStartTutorial();
}

void TriggerTutorialOnUnitSpawn::OnDisable() {
    if (_scene && _scene->EnemySpawnerController()) {
        _scene->EnemySpawnerController()->EnemySpawnedSignal().RemoveListener({this, &TriggerTutorialOnUnitSpawn::OnUnitSpawned});
    }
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
    type.Base<ATutorialStartTrigger>().Field("triggeringEnemyClasses", &TriggerTutorialOnUnitSpawn::_triggeringEnemyClasses);
}
static const Engine::Described<TriggerTutorialOnBattleStart> battleStart;
static const Engine::Described<TriggerTutorialOnSkillChoicesDone> skillChoices;
static const Engine::Described<TriggerTutorialOnUnitSpawn> unitSpawn;

}  // namespace Entities::Tutorials
