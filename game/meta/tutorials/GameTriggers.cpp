/*
 * Decides at which moment in a level a tutorial starts; each trigger ends in TryStartTutorial() of
 * its base class. Two of them wait for the scene through CurrentLevel::WhenSceneReady() and then
 * listen to a signal of one of its controllers, while the skill trigger polls services in
 * OnFrame(). The scene can become ready after a trigger was hidden or disabled, so the ready
 * handlers check for that before they subscribe.
 */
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
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnBattleStart>& type) {
        type.Base<ATutorialStartTrigger>().Field("stateType", &TriggerTutorialOnBattleStart::_stateType);
    }

protected:
    void OnShow() override {
        ATutorialStartTrigger::OnShow();
        Level::CurrentLevel::WhenSceneReady().Then({this, &TriggerTutorialOnBattleStart::OnSceneHandlerReady});
    }

private:
    void OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene) {
        if (!scene || !IsVisible()) return;
        // Showing the trigger again allows another start, because OnStateChanged() lets just one
        // matching change through until this flag is reset.
        _isTriggered = false;
        // The level may already be in _stateType when the scene is ready, so the current state is
        // compared before listening for changes.
        if (scene->Get<Level::LevelStateController>()->CurrentStateType() == _stateType) return TryStartTutorial();
        ListenWhileShown(scene->Get<Level::LevelStateController>()->OnCurrentStateChangedSignal(),
                         {this, &TriggerTutorialOnBattleStart::OnStateChanged});
    }
    void OnStateChanged(Level::ALevelState* state) {
        // std::exchange comes last, so a change to another state leaves _isTriggered as it is. The
        // first matching change sets it and goes on; further ones find it true and return.
        if (!state || state->StateType() != _stateType || std::exchange(_isTriggered, true)) return;
        // Waits one frame, because the same change of state may end another tutorial, which may be notified after this one.
        Orvo::Core::SceneComponentExtensions::InvokeNextFrame(*this, {this, &TriggerTutorialOnBattleStart::TryStartTutorial});
    }

    Level::LevelStateType _stateType = Level::LevelStateType::Battle;
    bool _isTriggered = false;
};

// Starts the tutorial when _count rounds of skill choices are over in this run.
class TriggerTutorialOnSkillChoicesDone : public Orvo::Tutorials::ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnSkillChoicesDone>& type) {
        type.Base<ATutorialStartTrigger>().Field("count", &TriggerTutorialOnSkillChoicesDone::_count);
    }

protected:
    void OnFrame() override {
        if (_isTriggered) return;
        auto* skills = AGame::Service<Level::SkillManager>();
        auto* tutorials = AGame::Service<TutorialsManager>();
        // While another tutorial is active, _isTriggered stays false, so the start is only
        // postponed to a later frame.
        if (!skills || !tutorials || tutorials->IsTutorialActive()) return;
        // With _count = 2, index 0 gives 1 < 2 and waits; index 1 gives 2 and passes, but not
        // before the choice in progress is over.
        if (skills->SkillChoiceIndex() + 1 < _count || skills->IsSkillChoiceInProgress()) return;
        _isTriggered = true;
        TryStartTutorial();
    }

private:
    int _count = 2;
    bool _isTriggered = false;
};

// Starts the tutorial when an enemy of a listed class spawns. It keeps no flag, so each matching
// spawn calls TryStartTutorial() again.
class TriggerTutorialOnUnitSpawn : public Orvo::Tutorials::ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialOnUnitSpawn>& type) {
        type.Base<ATutorialStartTrigger>().Field("triggeringEnemyClasses", &TriggerTutorialOnUnitSpawn::_triggeringEnemyClasses).Needed();
    }

protected:
    void OnEnable() override {
        ATutorialStartTrigger::OnEnable();
        Level::CurrentLevel::WhenSceneReady().Then({this, &TriggerTutorialOnUnitSpawn::OnSceneHandlerReady});
    }
    void OnDisable() override {
        _subscriptionsWhileEnabled.End();
        ATutorialStartTrigger::OnDisable();
    }
    void OnDestroy() override {
        auto* tutorials = AGame::Service<TutorialsManager>();
        // Cancels the current tutorial only if it runs the step list of this trigger. The null
        // check matters because a null preset would also equal a null current list.
        if (tutorials && TutorialPreset() && tutorials->CurrentTutorialStepList() == TutorialPreset()) tutorials->CancelCurrentTutorial();
        ATutorialStartTrigger::OnDestroy();
    }

private:
    void OnSceneHandlerReady(Engine::Ref<Level::LevelScene> scene) {
        if (!scene || !IsActiveAndEnabled()) return;
        _subscriptionsWhileEnabled.Listen(scene->Get<Level::EnemySpawnerController>()->EnemySpawnedSignal(),
                                          {this, &TriggerTutorialOnUnitSpawn::OnUnitSpawned});
    }
    void OnUnitSpawned(Level::EnemyController&, Level::EnemyClassDefinition* enemyClass) {
        if (enemyClass && Engine::Holds(_triggeringEnemyClasses, enemyClass)) TryStartTutorial();
    }

    std::vector<Engine::Ref<Level::EnemyClassDefinition>> _triggeringEnemyClasses;
    Engine::Subscriptions _subscriptionsWhileEnabled;
};

}  // namespace Entities::Tutorials
