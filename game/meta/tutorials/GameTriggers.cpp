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
    _isTriggered = false;
    if (scene->StateController()->CurrentStateType() == _stateType) return TryStartTutorial();
    HearWhileShown(scene->StateController()->OnCurrentStateChangedSignal(), {this, &TriggerTutorialOnBattleStart::OnStateChanged});
}

void TriggerTutorialOnBattleStart::OnStateChanged(Level::ALevelState* state) {
    if (!state || state->StateType() != _stateType || std::exchange(_isTriggered, true)) return;
    // Waits one frame, because another tutorial that ends with the same change may be notified after this one.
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
    _heardWhileEnabled.Hear(scene->EnemySpawnerController()->EnemySpawnedSignal(), {this, &TriggerTutorialOnUnitSpawn::OnUnitSpawned});
}

void TriggerTutorialOnUnitSpawn::OnUnitSpawned(Level::EnemyController&, Level::EnemyClassDefinition* enemyClass) {
    if (enemyClass && Engine::Holds(_triggeringEnemyClasses, enemyClass)) TryStartTutorial();
}

void TriggerTutorialOnUnitSpawn::OnDisable() {
    _heardWhileEnabled.End();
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
