/*
 * Lets a tutorial step wait for something that the player or the level does. Begin() subscribes to
 * an event or signal, or starts a coroutine, and the step is over when Complete() is called. The
 * waits for a level state, a spawn or the boost ability complete at once if their level object is
 * missing, so that a step shown outside a level doesn't hold up the tutorial. The wait for a stage
 * also checks the present situation in Begin(), because what it waits for may already be true.
 */
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/tutorials/GameActions.h"
#include "game/meta/tutorials/SceneSearch.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"

// Conditions of this game for which tutorial steps can wait.
namespace Entities::Tutorials {

using Orvo::Core::AGame;
using Orvo::Tutorials::ABaseWaitUntil;
using WorldProgress::StageSelectorScrollView;

// Base of steps that wait for the next event of type TEvent.
template <class TEvent>
class AWaitUntilEvent : public ABaseWaitUntil {
public:
    static void Describe(auto&) {}

protected:
    // Defined below for all event types; a derived class only has to name its event.
    void Begin() override;
};
class WaitUntilTowerUpgraded : public AWaitUntilEvent<Loadout::EventLoadoutTowerUpgraded> {};
class WaitUntilGemEquipped : public AWaitUntilEvent<Equipment::EventGemEquipped> {};

// Waits until the level enters a certain state.
class WaitUntilLevelStateChanged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilLevelStateChanged>& type) { type.Field<&WaitUntilLevelStateChanged::_stateType>(); }

protected:
    void Begin() override {
        // Only changes are handled: the state that the level has when the step begins isn't
        // compared with _stateType here.
        if (auto* states = Level::CurrentLevel::States())
            return _subscriptions.Listen(states->OnCurrentStateChangedSignal(), {this, &WaitUntilLevelStateChanged::OnStateChanged});
        Debug::LogError("No level is loaded");
        Complete();
    }

private:
    void OnStateChanged(Level::ALevelState* state) {
        if (state && state->StateType() == _stateType) Complete();
    }
    Level::LevelStateType _stateType{};
};

// Waits until an enemy of one of the listed classes spawns. Despite its name, _triggeringRanks
// holds enemy classes, and a single match is enough.
class WaitUntilUnitTypeSpawned : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilUnitTypeSpawned>& type) { type.Field<&WaitUntilUnitTypeSpawned::_triggeringRanks>().Needed(); }

protected:
    void Begin() override {
        if (auto* spawner = Level::CurrentLevel::Get<Level::EnemySpawnerController>())
            return _subscriptions.Listen(spawner->EnemySpawnedSignal(), {this, &WaitUntilUnitTypeSpawned::OnSpawned});
        Debug::LogError("No level is loaded");
        Complete();
    }

private:
    void OnSpawned(Level::EnemyController&, Level::EnemyClassDefinition* enemyClass) {
        if (enemyClass && Engine::Holds(_triggeringRanks, enemyClass)) Complete();
    }
    std::vector<Engine::Ref<Level::EnemyClassDefinition>> _triggeringRanks;
};

class WaitUntilBoostAbilityActivated : public ABaseWaitUntil {
protected:
    void Begin() override {
        auto* boost = Level::CurrentLevel::Get<Level::BoostAbilityController>();
        // A level without this controller can't send the signal, so the step is skipped without an
        // error.
        if (!boost) return Complete();
        _subscriptions.Listen(boost->BoostAbilityActivatedSignal, {this, &WaitUntilBoostAbilityActivated::Complete});
    }
};

// Waits until the stage selector shows the first stage that isn't completed yet.
class WaitUntilNextStageDisplayed : public ABaseWaitUntil {
protected:
    void Begin() override {
        auto* stages = FindInScene<StageSelectorScrollView>();
        if (!stages) return Debug::LogWarning("[WaitUntilNextStageDisplayed] No StageSelectorScrollView in the scene, this step can never complete");
        _subscriptions.Listen(stages->CurrentStageChanged, {this, &WaitUntilNextStageDisplayed::OnStageChanged});
        // The right stage may already be shown when the step begins, and then no change of stage
        // would follow to complete it.
        OnStageChanged();
    }

private:
    void OnStageChanged() {
        auto* stages = FindInScene<StageSelectorScrollView>();
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        // If the highest completed index is 4, the step completes at cell 5. Cells before or after
        // it leave the step waiting for the next change.
        if (stages && world && stages->CurrentCellIndex() == world->HighestStageIndexCompleted() + 1) Complete();
    }
};

// Waits until the player has dragged the hero sideways. If _endsWithChoice is true, a skill choice also ends the step.
class WaitUntilHeroDragged : public ABaseWaitUntil {
public:
    static void Describe(Engine::TypeBuilder<WaitUntilHeroDragged>& type) {
        type.Field<&WaitUntilHeroDragged::_minDelay>().AtLeast(0);
        type.Field<&WaitUntilHeroDragged::_unpauseOnPress>();
        type.Field<&WaitUntilHeroDragged::_minDistance>().AtLeast(0);
        type.Field<&WaitUntilHeroDragged::_endsWithChoice>();
    }

protected:
    void Begin() override { _routine = WaitForGesture(); }

private:
    // Works in two phases: first it waits for a press after the delay, then for the hero to move
    // far enough from where it was. A skill choice in progress ends either phase if
    // _endsWithChoice is set.
    Engine::Task<> WaitForGesture() {
        auto isChoosing = [ends = _endsWithChoice] {
            auto* skills = AGame::Service<Level::SkillManager>();
            return ends && skills && skills->IsSkillChoiceInProgress();
        };
        auto isPressed = [] {
            auto* aim = Level::CurrentLevel::Get<Level::ManualAimInputDetection>();
            return aim && aim->IsPointerDown();
        };
        double start = Engine::Time::UnscaledNow();
        // Unscaled time goes on even if the time scale is 0. The pointer only has to be down once
        // the delay is over: with a start at 10 and a delay of 1, a press at 10.4 that is still
        // held counts at 11.
        co_await Engine::Until([=, this] { return isChoosing() || (isPressed() && Engine::Time::UnscaledNow() >= start + _minDelay); });
        // Also reached if a skill choice ended the first phase without a press.
        if (_unpauseOnPress) TutorialPause::Release();

        std::optional<float> from;
        // The lambda is mutable because it stores the starting position in its own copy of from;
        // the local variable stays empty.
        co_await Engine::Until([=, this]() mutable {
            auto* orbs = AGame::Service<Level::XpOrbsController>();
            std::optional<Engine::Vector3> hero = orbs ? orbs->TryGetCollectTargetPosition() : std::nullopt;
            // The first known position becomes the starting point. This has to precede the
            // comparison below, which reads *from whenever hero has a value.
            if (hero && !from) from = hero->x;
            // Measures the distance from the starting point, not the length of the path. From x =
            // 0.5 with 1.2 units, the step ends at about 1.7 or -0.7, while moving 0.8 to the
            // right and back brings it no closer.
            return isChoosing() || (hero && std::abs(hero->x - *from) >= _minDistance);
        });
        Complete();
    }

    float _minDelay = 1;          // seconds in which touches are ignored, so that the player reads the text
    bool _unpauseOnPress = true;  // if the tutorial step has paused the game, a touch continues it
    float _minDistance = 1.2f;    // minimum distance of the drag to the left or right, in world units
    bool _endsWithChoice = true;
};

// Completes the step on the next TEvent, whatever the event contains.
template <class TEvent>
void AWaitUntilEvent<TEvent>::Begin() {
    _subscriptions.ListenToEvent<TEvent>({this, &AWaitUntilEvent::Complete});
}

// Names the classes without fields of their own; those with fields have a Describe() that takes a
// TypeBuilder.
static const Engine::Described<WaitUntilTowerUpgraded, WaitUntilGemEquipped, WaitUntilBoostAbilityActivated, WaitUntilNextStageDisplayed> described;

}  // namespace Entities::Tutorials
