#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Component.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

enum class LevelStateType { Undefined = 0, Initial = 1, Build = 2, Battle = 3, AfterLevel = 4 };

// A phase of a level, such as the battle. It requests the next state from the controller. Its tasks may continue after the end of the level, so they
// must hold the run by shared_ptr.
class ALevelState : public Engine::Tracked, public std::enable_shared_from_this<ALevelState> {
public:
    static void Describe(Engine::TypeBuilder<ALevelState>& type);

    virtual LevelStateType StateType() const = 0;
    Orvo::CustomUI::MultiViewStateID* StateID() const { return _stateID.Get(); }

    void Initialize(RunInstance& run, LevelScene& scene);
    virtual void Terminate();
    virtual void OnEnter() {}
    void Exit();
    // Returns whether all units on the field are suspended.
    virtual bool IsSuspended() const { return false; }
    // Returns whether enough enemies are left to make another skill useful.
    virtual bool HasMoreToFight() const { return true; }
    // Requests the next state from the controller. If this isn't the current state, logs an error and does nothing.
    void RequestExit(LevelStateType next, bool immediate);

    using StateExitRequest = Engine::Action<LevelStateType, bool>;
    StateExitRequest StateExitRequestEvent;

protected:
    virtual void OnInitialize() {}
    virtual void OnExit() {}
    // Listeners that end when the state is left.
    Orvo::Core::Subscriptions& WhileCurrent() { return _whileCurrent; }
    const std::shared_ptr<RunInstance>& Run() const { return _run; }
    LevelScene* SceneHandler() const { return _scene.Get(); }

private:
    Engine::Ref<Orvo::CustomUI::MultiViewStateID> _stateID;
    std::shared_ptr<RunInstance> _run;
    Engine::Ref<LevelScene> _scene;
    Orvo::Core::Subscriptions _whileCurrent;
};

// Controls the states of a level, of which one is active at a time. If the state is changed again during a transition, only the newest change takes
// effect.
class LevelStateController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelStateController>& type);

    void Initialize(RunInstance& run);
    void Terminate();
    void StartFlow() { SetState(LevelStateType::Initial, true); }
    void ResumeFlow(LevelStateType state = LevelStateType::Battle) { SetState(state, true); }
    // Changes to the state of this type. If the level has no such state, the current state becomes null.
    void SetState(LevelStateType type, bool immediate = false);

    ALevelState* CurrentState() const { return _currentState.get(); }
    LevelStateType CurrentStateType() const { return _currentState ? _currentState->StateType() : LevelStateType::Undefined; }
    // Returns whether the current state is Build or Battle. Towers only fight in Battle.
    bool IsInPlay() const { return CurrentStateType() == LevelStateType::Build || CurrentStateType() == LevelStateType::Battle; }

    // Notifies listeners before the state changes. The parameter is the next state, which may be null.
    Engine::Signal<ALevelState*>& OnBeforeCurrentStateChangedSignal() { return _beforeCurrentStateChanged; }
    Engine::Signal<ALevelState*>& OnCurrentStateChangedSignal() { return _currentStateChanged; }

protected:
    void OnDestroy() override { Terminate(); }

private:
    using State = std::shared_ptr<ALevelState>;
    Engine::Task<> SwitchState(State next, bool immediate);
    void ExitCurrentState(ALevelState* next);
    void Show(Orvo::CustomUI::MultiViewStateID* view, bool immediate) const;

    Engine::Ref<LevelScene> _levelSceneHandler;
    std::vector<State> _states;  // at most one of each type
    Engine::Ref<Orvo::CustomUI::MultiViewStateID> _transitionStateID;
    float _transitionDuration = 1;
    Orvo::Tweening::TweenAnimationField _transitionAnimation;
    State _currentState;
    bool _hasLeft = false;      // the current state has ended, but the next one hasn't started yet
    std::uint32_t _switch = 0;  // number of the newest change of the state; older changes stop when they see a higher number
    Orvo::Utils::SafeSignal<ALevelState*> _beforeCurrentStateChanged;
    Orvo::Utils::SafeSignal<ALevelState*> _currentStateChanged;
};

}  // namespace Entities::Level
